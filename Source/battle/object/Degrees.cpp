/*
 * Plain integer arithmetic without shared state, for comparing angles and picking out digits.
 */
#include "battle/object/Degrees.h"

#include <cstdlib>
#include <string>

int GetAngleDifference(int a, int b)
{
    // Widening keeps the subtraction from overflowing; 350 and 10 give 340, then 20.
    const int difference = static_cast<int>(std::llabs(static_cast<long long>(a) - b) % 360);
    return difference <= 180 ? difference : 360 - difference;
}

int GetTurnSign(int start, int end)
{
    int turn = end - start;
    // One correction is enough while both angles lie within the same full turn: 350 to 10 gives
    // -340, then 20.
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
    return digit == '-' ? 0 : digit - '0';
}
