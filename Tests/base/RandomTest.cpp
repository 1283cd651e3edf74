/*
 * Holds both generators to known sequences, since a given seed must keep giving the same numbers.
 */
#include "base/Random.h"

#include <climits>
#include <gtest/gtest.h>

TEST(Random, KnownSequences)
{
    SeedRand(1);
    EXPECT_EQ(Rand(), 41);
    EXPECT_EQ(Rand(), 18467);
    EXPECT_EQ(Rand(), 6334);

    RandomEngine engine(5489);
    EXPECT_EQ(engine(), 1749605806); // the first number of MT19937, halved
}

TEST(Random, BetweenIncludesBothEnds)
{
    RandomEngine engine(1);
    bool low = false;
    bool high = false;
    for (int i = 0; i < 200; ++i)
    {
        const int value = engine.Between(-1, 2);
        ASSERT_TRUE(value >= -1 && value <= 2);
        low = low || value == -1;
        high = high || value == 2;
    }
    EXPECT_TRUE(low && high);
    // This range has 2^32 values, more than an int can count.
    EXPECT_GE(engine.Between(INT_MIN, INT_MAX), INT_MIN);

    RandomEngine untouched(7);
    RandomEngine asked(7);
    EXPECT_EQ(asked.Between(5, 5), 5);
    // With equal ends no number is drawn, so both engines still agree.
    EXPECT_EQ(asked(), untouched());
}
