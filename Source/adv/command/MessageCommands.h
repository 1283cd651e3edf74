#pragma once

// The commands that tell the story: messages and their windows, waits, and the ways from script to script. The
// program signs them up at its start.

void AddMessageCommands();
void AddJumpCommands();
