#pragma once

#include "base/FixedMath.h"

#include <cstdint>

// The numbers of the battle field.
//
// Places and speeds are held times 1024; x grows to the right, y upwards and z into the depth, so that the screen
// row of a place is -(y + z). Angles are degrees times 1024: 0 is down, 90 left, 180 up and 270 right. Scales
// count 256 to 1, rates are percent.

struct Vector3
{
    int x = 0;
    int y = 0;
    int z = 0;

    Vector3& operator+=(const Vector3& other) { return *this = *this + other; }
    Vector3 operator+(const Vector3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vector3 operator-(const Vector3& other) const { return {x - other.x, y - other.y, z - other.z}; }
    bool operator==(const Vector3&) const = default;
};

constexpr int kFullScale = 256;
constexpr int kFaceLeft = 90 * kFixedOne;
constexpr int kFaceRight = 270 * kFixedOne;
constexpr int kHalfTurn = 180 * kFixedOne;

// In place of a number: leave it as it is.
constexpr int kKeepValue = -998;
// In place of a number: not set, or take it from the unit's data.
constexpr int kNoValue = -999;
// In place of an angle correction, in whole degrees: any angle; a quarter turn ahead; a quarter turn back.
constexpr int kRandomAngle = -9999;
constexpr int kTurnForward = -9998;
constexpr int kTurnBackward = -9997;
// Any turn speed below 0 has no limit.
constexpr int kUnlimitedTurn = -kFixedOne;
constexpr int kNoMinimumHeight = -99999;

// Pixels or whole degrees times 1024, and back to the nearest.
constexpr int ToFixed(int whole)
{
    return whole * kFixedOne;
}
constexpr int ToWhole(int fixed)
{
    return static_cast<int>((std::int64_t{fixed} + kFixedOne / 2) >> 10);
}
constexpr Vector3 ToFixed(const Vector3& v)
{
    return {ToFixed(v.x), ToFixed(v.y), ToFixed(v.z)};
}
constexpr Vector3 ToWhole(const Vector3& v)
{
    return {ToWhole(v.x), ToWhole(v.y), ToWhole(v.z)};
}

// The nearest number that an int can hold.
constexpr int Saturate(std::int64_t value)
{
    return value > INT32_MAX ? INT32_MAX : value < INT32_MIN ? INT32_MIN : static_cast<int>(value);
}
constexpr int SaturatedSum(int a, int b)
{
    return Saturate(std::int64_t{a} + b);
}
constexpr int SaturatedProduct(int a, int b)
{
    return Saturate(std::int64_t{a} * b);
}
// value x part / whole, cut towards zero, without overflow; 0 for a whole of 0.
constexpr int MulDiv(int value, int part, int whole)
{
    return whole == 0 ? 0 : Saturate(std::int64_t{value} * part / whole);
}
constexpr int Percent(int value, int rate)
{
    return rate == 100 ? value : MulDiv(value, rate, 100);
}
constexpr Vector3 Percent(const Vector3& v, int rate)
{
    return {Percent(v.x, rate), Percent(v.y, rate), Percent(v.z, rate)};
}

// Into 0 to `period` - 1.
constexpr int Wrap(int value, int period)
{
    const int rest = value % period;
    return rest < 0 ? rest + period : rest;
}
constexpr int WrapAngle(int angle)
{
    return Wrap(angle, kFixedTurn);
}
// The nearest whole degree, 0 to 359.
constexpr int ToDegrees(int angle)
{
    return Wrap(ToWhole(angle), 360);
}
// Into `low` to `high` - 1.
void WrapValue(int& value, int low, int high);

constexpr bool IsFacingRight(int angle)
{
    return ToDegrees(angle) >= 180;
}
// kFaceLeft or kFaceRight.
constexpr int GetFacingSide(int angle)
{
    return IsFacingRight(angle) ? kFaceRight : kFaceLeft;
}

// The entry of the sine and cosine tables for an angle, and for whole degrees: 65536 steps to a turn.
constexpr int ToTableAngle(int angle)
{
    return static_cast<int>(std::int64_t{angle} * 64 / 360 & 0xFFFF);
}
constexpr int DegreesToTableAngle(int degrees)
{
    return static_cast<int>(std::int64_t{degrees} * 65536 / 360 & 0xFFFF);
}
// `value` times the sine or cosine of an angle.
inline int TimesSin(int value, int angle)
{
    return static_cast<int>(std::int64_t{g_sinTable[ToTableAngle(angle)]} * value >> 10);
}
inline int TimesCos(int value, int angle)
{
    return static_cast<int>(std::int64_t{g_cosTable[ToTableAngle(angle)]} * value >> 10);
}

// The angle from the first point to the second, from -90 degrees on. 0 is the way of growing y: up between places of
// the field, down between rows of the screen. (The GetAngle of a term, in TermReadings.h, has 0 for down.)
int GetAngle(int x1, int y1, int x2, int y2);
// The same for points that are held times 1024.
int GetFixedAngle(int x1, int y1, int x2, int y2);
// Turns such an angle into a direction of the field, where up is 180 degrees, and back.
constexpr int SwapUpAndDown(int angle)
{
    return WrapAngle(kHalfTurn - angle);
}
// The way of that length along an angle, in the units of the length; 0 degrees leads to growing y.
Vector3 FixedAngleVector(int angle, int length);
int GetLength(const Vector3& v);
// Between pixels, to the nearest pixel.
int GetDistance(int dx, int dy);

// One step of `angle` towards base + correction, the shorter way round, by at most a tenth of `speed`. The two
// quarter-turn corrections count from `angle` itself, so they keep it turning; `swapsQuarterTurns` exchanges them.
int TurnTowards(int angle, int base, int correction, int speed, bool swapsQuarterTurns = false);
bool IsQuarterTurn(int correction);
// kTurnForward becomes either of the two quarter turns, by chance; all else stays.
int DrawQuarterTurn(int correction);
// A place up to `radius` pixels away, by chance; nothing is drawn for a radius below 1.
Vector3 DrawScatter(int radius);

// Whole degrees and whole numbers.

// Between two directions, 0 to 180.
int GetAngleDifference(int a, int b);

// The way of the shortest turn: 1 towards growing angles, -1 the other way, 0 for none.
int GetTurnSign(int start, int end);

// The digit of a number as it is written, counted from the right; a minus sign reads as 0. In front of the number
// there are zeros with `keepsZeros`, else -1.
int GetDecimalDigit(int number, int position, bool keepsZeros);
