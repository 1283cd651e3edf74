/*
 * Angle, distance, random and digit helpers for battle objects. Most angles and lengths here are
 * values times 1024, while the last angle helpers take whole degrees. Sums that could overflow are
 * made in 64 bits and saturated where a helper takes arbitrary input.
 */
#include "battle/object/BattleMath.h"

#include "base/Random.h"

#include <cmath>
#include <cstdlib>
#include <string>

void WrapValue(int& value, int low, int high)
{
    const std::int64_t span = std::int64_t{high} - low;
    if (span <= 0)
        return;
    // The remainder has the sign of the value, so a negative one is lifted by one span: -30 in 0
    // to 360 becomes 330. The result never reaches high.
    const std::int64_t rest = (std::int64_t{value} - low) % span;
    value = static_cast<int>(low + (rest < 0 ? rest + span : rest));
}

int GetAngle(int x1, int y1, int x2, int y2)
{
    const auto fixedWay = [](int from, int to) { return Saturate((std::int64_t{to} - from) * kFixedOne); };
    return FixedAtan2(fixedWay(x1, x2), fixedWay(y1, y2)) - kFaceLeft;
}

int GetFixedAngle(int x1, int y1, int x2, int y2)
{
    return FixedAtan2(x2 - x1, y2 - y1) - kFaceLeft;
}

Vector3 FixedAngleVector(int angle, int length)
{
    return {TimesSin(length, -angle), TimesCos(length, -angle), 0};
}

int GetLength(const Vector3& v)
{
    // Dropping 10 bits keeps each square at the scale of 1024, and the root restores it: 3072 and
    // 4096 give 9216 + 16384, and the result is 5120, 5 pixels.
    const auto square = [](std::int64_t value) { return value * value >> 10; };
    return Saturate(static_cast<std::int64_t>(std::sqrt(1024.0 * (square(v.x) + square(v.y) + square(v.z)))));
}

int GetDistance(int dx, int dy)
{
    return ToWhole(FixedLength(dx, dy));
}

bool IsQuarterTurn(int correction)
{
    const int degrees = ToWhole(correction);
    return degrees == kTurnForward || degrees == kTurnBackward;
}

int TurnTowards(int angle, int base, int correction, int speed, bool swapsQuarterTurns)
{
    angle = WrapAngle(angle);
    const bool isQuarterTurn = IsQuarterTurn(correction);
    int target = base + correction;
    // A quarter turn is counted from the present angle, not from the base.
    if (isQuarterTurn)
        target = angle + ToFixed((ToWhole(correction) == kTurnForward) != swapsQuarterTurns ? 90 : -90);

    // Brought to the shorter way round: from 350 to 10 is -340, which becomes 20.
    int difference = WrapAngle(target) - angle;
    if (difference > kHalfTurn)
        difference -= kFixedTurn;
    else if (difference < -kHalfTurn)
        difference += kFixedTurn;

    const int step = speed < 0 ? kFixedTurn : speed / 10;
    // The rest is cut to whole degrees first, so 5.9 left with a step of 5.5 already lands on the
    // target. Speed 0 never turns.
    if (std::abs(difference) / kFixedOne * kFixedOne < step)
        return WrapAngle(base + (isQuarterTurn ? difference : correction));
    return WrapAngle(angle + (difference < 0 ? -step : step));
}

int DrawQuarterTurn(int correction)
{
    if (ToWhole(correction) != kTurnForward)
        return correction;
    return ToFixed(Rand() % 2 == 0 ? kTurnForward : kTurnBackward);
}

Vector3 DrawScatter(int radius)
{
    if (radius < 1)
        return {};
    const int distance = Rand() % radius;
    const int angle = DegreesToTableAngle(-(Rand() % 360));
    return {distance * g_cosTable[angle], -distance * g_sinTable[angle], 0};
}

int GetAngleDifference(int a, int b)
{
    const int difference = static_cast<int>(std::llabs(static_cast<long long>(a) - b) % 360);
    return difference <= 180 ? difference : 360 - difference;
}

int GetTurnSign(int start, int end)
{
    // One correction is enough only for angles within the same turn.
    int turn = end - start;
    if (turn > 180)
        turn -= 360;
    if (turn < -180)
        turn += 360;
    return (turn > 0) - (turn < 0);
}

int GetDecimalDigit(int number, int position, bool keepsZeros)
{
    const std::string text = std::to_string(number);
    if (static_cast<std::size_t>(position) >= text.size())
        return keepsZeros ? 0 : -1;
    const char digit = text[text.size() - 1 - position];
    // A minus sign takes up a place and reads as 0: -12 at position 2.
    return digit == '-' ? 0 : digit - '0';
}
