#pragma once

#include <string>

// The commands that tell the story: messages and their windows, waits, and the ways from script to script. The
// program signs them up at its start.

void AddMessageCommands();
void AddJumpCommands();

// A replay that looks for the next choice goes no further than here; `place` tells the player where that is.
void StopLookahead(std::string place);

// The row of WaitWord::MessageBox: the player has clicked the box away.
bool HasMessageBoxEnded();
