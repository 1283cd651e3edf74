/*
 * Pins the integer tables and functions to exact results, including the largest and smallest
 * inputs. Angles come in two units: FixedAtan2 gives 1024 to a degree, while the sine tables and
 * MoveAlong divide the circle into 65536.
 */
#include "base/FixedMath.h"

#include <climits>
#include <gtest/gtest.h>

TEST(FixedMath, TablesAreCutNotRounded)
{
    EXPECT_EQ(g_sinTable[0], 0);
    EXPECT_EQ(g_sinTable[16384], 1024);
    EXPECT_EQ(g_cosTable[0], 1024);
    EXPECT_EQ(g_cosTable[32768], -1024);
    EXPECT_EQ(g_sinTable[8192], 724); // 724.077
    EXPECT_EQ(g_sinTable[3000], 290); // 290.84
    // Cut towards zero; rounding down would give -291.
    EXPECT_EQ(g_sinTable[65536 - 3000], -290);
    EXPECT_EQ(g_hypotTable[1][1], 1448); // 1448.15
    EXPECT_EQ(g_atanTable[2][1], 64957); // 64957.4
}

TEST(FixedMath, Directions)
{
    // 45 degrees are 45 * 1024 = 46080. Just below the axis the result is a full turn, 368640, and
    // not 0.
    const struct
    {
        int x, y, angle;
    } cases[] = {
        {0, 0, 0},
        {1, 0, 0},
        {1, 1, 46080},
        {0, 1, 92160},
        {-1, 0, 184320},
        {0, -1, 276480},
        {1, -1, 322560},
        {10000, -1, 368640},
        {10000, 1, 0},
        {-300, -300, 230400},
        {INT_MIN, 0, 184320},
        {0, INT_MIN, 276480},
        {INT_MAX, INT_MAX, 46080},
        {INT_MIN, INT_MIN, 230400},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FixedAtan2(c.x, c.y), c.angle) << c.x << ", " << c.y;
}

TEST(FixedMath, Lengths)
{
    // Some lengths lose precision: 300 and 400 give 511600 instead of 512000. Too large a result
    // stops at INT_MAX.
    const struct
    {
        int x, y, length;
    } cases[] = {
        {3, 4, 5120},       {-3, -4, 5120},     {300, 0, 307200},         {0, 300, 307200},
        {300, 400, 511600}, {400, 300, 511600}, {256, 100000, 102400000}, {INT_MIN, INT_MIN, INT_MAX},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FixedLength(c.x, c.y), c.length) << c.x << ", " << c.y;
}

TEST(FixedMath, GoesAlongAnAngle)
{
    EXPECT_EQ(MoveAlong(100, 0x4000), Point(0, 100));
    // A full turn more changes nothing, and 70.7 is rounded to 71.
    EXPECT_EQ(MoveAlong(100, 0x10000 + 0x2000), Point(71, 71));
    EXPECT_EQ(MoveAlong(-2000000000, 0x8000), Point(2000000000, 0));
}

TEST(FixedMath, TurnsAVector)
{
    PointF vector{2, 1};
    RotateVector(1.5707963267948966, vector);
    EXPECT_FLOAT_EQ(vector.x, -1);
    EXPECT_FLOAT_EQ(vector.y, 2);
}
