#pragma once

#include <string>

// The desktop around the program. Main thread.
namespace host
{

// Shows a web page in the player's browser. Only http and https addresses; false for others, and when there is
// nothing to open them with.
bool OpenWebAddress(const std::string& address);

// Shows a text, a page or a picture in whichever program the player has for it. False for files of other kinds, which
// the desktop might run, and for those that do not exist. `path` in the game's form.
bool OpenDocument(const std::string& path);

// What the player has copied, in whichever program; characters that the game does not know are left out.
std::string GetClipboardText();
void SetClipboardText(const std::string& text);

} // namespace host
