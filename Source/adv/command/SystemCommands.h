#pragma once

// The commands by which a script asks about the player and his settings, and ends the game. The program signs
// them up at its start.
void AddSystemCommands();

// The definition of the game that a loaded scene was played with.
void RebuildDefinition();
