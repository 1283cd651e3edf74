#pragma once

#include "host/window/Display.h"

#include <string>
#include <vector>

// What SDL does not tell about an X server, over a connection of its own. For this folder only; main thread.
namespace host::x11
{

// False on other displays, where the other functions have nothing to say.
bool IsThere();

// The X server was there and has gone, or goes within so many milliseconds: it closes its connections one after
// another. Also while other connections to it hold their locks.
bool IsLost(int patience);

// As they are at this moment, the main one first.
std::vector<Monitor> GetMonitors();

// True once after the desktop got another size.
bool HasDesktopChanged();

// The settings that a desktop shares with its programs, as host/window/DesktopSettings.h reads them.
std::string GetDesktopSettings();

} // namespace host::x11
