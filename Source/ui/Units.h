#pragma once

#include <cstdint>

class CCounter;

// Numbers of scripts and settings in the units of the game: frames (60 a second), 256 for one whole, 65536
// for a full turn.

// An ease word holds a duration in hundredths of a second and, in its high half, how the value runs. Exactly
// 1 is one frame.
int HundredthsToFrames(int easeWord);
// The high half as a CounterMode.
int GetEaseMode(int easeWord);
// Runs a counter from its present value for as long and in the way that the word says.
void StartEased(CCounter& counter, int easeWord, int to);

// Durations as the player's speed settings have them.
int ScaleEffectDuration(int frames); // transitions, stands; scripts can fix it
int ScaleWindowFrames(int frames);   // windows; at least 1
int MenuFrames(int frames);          // bars, chips, menus; at least 1

// A part of a value; 256 is all of it.
constexpr int GetShare(int value, int share)
{
    return static_cast<int>(std::int64_t{value} * share / 256);
}

constexpr int FromPercent(int percent)
{
    return static_cast<int>(std::int64_t{percent} * 256 / 100);
}

constexpr int FromDegrees(int degrees)
{
    return static_cast<int>(std::int64_t{degrees} * 65536 / 360);
}

// 0xRRGGBB from the low bytes of the three.
constexpr int PackColor(int red, int green, int blue)
{
    return (red & 255) << 16 | (green & 255) << 8 | (blue & 255);
}

// Scripts number the ways to draw from 0 to 6: as it is, dark, light, alpha, add, subtract, alpha and add. Others
// count as 0.
int ToDrawMode(int number);
