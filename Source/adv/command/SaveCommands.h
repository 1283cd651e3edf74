#pragma once

// The commands by which a script saves, loads and marks the places to go back to. The program signs them up at its
// start.
void AddSaveCommands();
