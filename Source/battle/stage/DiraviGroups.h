#pragma once

#include <string>

// In the dungeon-floor challenge the heroine fights in the shape, with the voice and with the moves of others.
// Main thread only.

// The unit group whose shape the leader has, and its group of the battle voice table; -1 none.
inline int g_diraviUnitGroup = -1;
inline int g_diraviUnitVoice = -1;

// Loads the group that belongs to the unit file of her model, in place of the former one; only during the challenge.
void LoadDiraviUnitGroup(const std::string& unitFile);
void ReleaseDiraviUnitGroup();

// The move groups of all shapes.
void LoadDiraviWazaGroups();
void ReleaseDiraviWazaGroups();
// The item that she holds for the moves of a group; -1 none.
int GetDiraviWazaGroupValue(int group);

// The voice with which a unit group says a line of a category; with a negative `column` one is drawn by chance.
// -1 none.
int GetGroupVoiceValue(int group, int line, int column);
