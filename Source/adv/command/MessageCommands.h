#pragma once

// The commands that tell the story: messages and their windows, waits, and the ways from script to script. The
// program signs them up at its start.

void AddMessageCommands();
void AddJumpCommands();

// The row of WaitWord::MessageBox: the player has clicked the box away.
bool HasMessageBoxEnded();
