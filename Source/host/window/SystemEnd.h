#pragma once

#include <functional>

namespace host
{

// Not only the player ends the program, but the system, too.
//
// From now on the signals SIGTERM, SIGINT and SIGHUP ask for the end: open dialogs close, and the main loop ends. A
// second one ends the program at once. When the display goes away, nothing that has a window can be taken down any
// more: `keep` saves what is worth keeping, without the display, and the program ends there and then. Main thread.
void WatchSystemEnd(std::function<void()> keep);

// A signal has come.
bool IsEndAsked();

} // namespace host
