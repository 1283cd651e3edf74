#pragma once

// A unit's tension level, 0 to 7, scales how the computer plays it: 4 is neutral, higher is harder.
inline constexpr int kTensionLevels = 8;
inline constexpr int kNeutralTension = 4;
inline constexpr int kTensionColumns = 15;

// Percent modifiers by tension level.
extern const int g_tensionTable[kTensionLevels][kTensionColumns];

int ClampTensionLevel(int level);

// How much less damage, in percent, a computer enemy does to a map object.
int GetTensionColumn7(int level);
// The chance, in percent, that a computer attack allows its timed follow-ups.
int GetTensionColumn13(int level);
// The weight of a choice of a computer enemy.
int ApplyTensionColumn14(int value, int level);

// The difficulty that tension builds on: practice has its own.
int GetTensionBase();

// The level of a field enemy on the two hardest difficulties.
int AddGameLevelBonus(int value, int gameLevel);
