#pragma once

// In the floor challenge the player's unit speaks with the voice of the unit group that it looks like: that group, and
// its group of the battle voice table. -1 for none, and then nobody speaks there.
inline int g_diraviUnitGroup = -1;
inline int g_diraviUnitVoice = -1;

// The voice that a unit group has for a category of lines; with a negative `line` one is drawn by chance. -1 without
// one.
int GetGroupVoiceValue(int group, int category, int line);
