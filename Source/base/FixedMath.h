#pragma once

#include "base/Geometry.h"

#include <cstdint>

// Fixed-point numbers: lengths, sines and directions in degrees are held times 1024.
//
// The tables are full before main() starts. Angles count clockwise on the screen, from the right.

constexpr int kFixedOne = 1024;
constexpr int kFixedTurn = 360 * kFixedOne;

// Sine and cosine × 1024 of an angle of 65536 steps a turn: index with `angle & 0xFFFF`.
extern std::int32_t g_sinTable[65536];
extern std::int32_t g_cosTable[65536];

// Direction in degrees × 1024, and length × 1024, of the vector (x, y), both 0 to 255: [y][x].
extern std::int32_t g_atanTable[256][256];
extern std::int32_t g_hypotTable[256][256];

// Direction of a vector in degrees × 1024, 0 to 360 × 1024 (just above the x axis).
int FixedAtan2(int x, int y);

// Length of a vector × 1024; the largest int when it is longer than that.
int FixedLength(int x, int y);

// How far a way of that length along an angle, 65536 a turn, leads to the right and down.
Point MoveAlong(int length, int angle);

// Turns a vector by an angle in radians.
void RotateVector(double angle, PointF& vector);
