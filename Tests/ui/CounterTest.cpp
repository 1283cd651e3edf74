/*
 * Pins down the frame arithmetic of CCounter: when it ends, which value a frame shows and how it
 * steps back. A test starts a counter with a mode, a number of frames and two end values, then
 * hands it by value to StepsToEnd or Values. Those walk on a copy, so the test's own counter stays
 * at its frame.
 */
#include "ui/Counter.h"

#include <gmock/gmock.h>

#include <vector>

namespace
{

int StepsToEnd(CCounter counter)
{
    int steps = 0;
    // The limit of 1000 turns a counter that never ends into a wrong number instead of a hang.
    for (; !counter.IsAtEnd() && steps < 1000; ++steps)
        counter.Increment();
    return steps;
}

std::vector<int> Values(CCounter counter, int count)
{
    std::vector<int> values;
    for (; count > 0; --count, counter.Increment())
        values.push_back(counter.GetValue());
    return values;
}

} // namespace

TEST(Counter, EndsAfterItsFramesInEveryMode)
{
    const std::vector<int> modes = {
        CounterMode::Linear, CounterMode::Accelerate, CounterMode::Decelerate, 3, 7, CounterMode::BounceOnto, 99, -5};
    for (const int mode : modes)
    {
        for (const int frames : {1, 2, 16, 30})
        {
            CCounter counter;
            counter.Start(mode, frames, 200, 40);
            EXPECT_EQ(counter.GetValue(), 200) << mode;
            EXPECT_EQ(StepsToEnd(counter), frames) << mode;
            counter.Finish();
            EXPECT_EQ(counter.GetValue(), 40) << mode;
            counter.Increment();
            EXPECT_EQ(counter.GetValue(), 40) << mode;
        }
        CCounter atOnce;
        atOnce.Start(mode, 0, 200, 40);
        EXPECT_TRUE(atOnce.IsAtEnd());
        EXPECT_EQ(atOnce.GetValue(), 40);
        atOnce.Start(mode, -3, 200, 40);
        // A negative time differs from none: 0 frames are over at once, -3 take one step.
        EXPECT_EQ(StepsToEnd(atOnce), 1);
    }
}

TEST(Counter, CurvesCoverTheirShareEachFrame)
{
    CCounter slowFirst;
    slowFirst.Start(CounterMode::Accelerate, 30, 0, 465);
    // The n-th step covers n of 1 + 2 + ... + 30 = 465 shares, so a range of 465 gives the sums 1,
    // 3 and 6. Decelerate has 136 shares in 16 frames and spends the largest first: 16, then 15,
    // then 14.
    EXPECT_THAT(Values(slowFirst, 4), testing::ElementsAre(0, 1, 3, 6));

    CCounter fastFirst;
    fastFirst.Start(CounterMode::Decelerate, 16, 0, 136);
    EXPECT_THAT(Values(fastFirst, 4), testing::ElementsAre(0, 16, 31, 45));
}

TEST(Counter, StepsBackTheWayItCame)
{
    for (const int mode : {CounterMode::Linear, CounterMode::Accelerate, CounterMode::Decelerate, CounterMode::Cycle})
    {
        CCounter counter;
        counter.Start(mode, 12, 0, 1000);
        const std::vector<int> forward = Values(counter, 12);
        for (int i = 0; i < 11; ++i)
            counter.Increment();
        for (int i = 11; i >= 0; --i, counter.Decrement())
            EXPECT_EQ(counter.GetValue(), forward[i]) << mode << " " << i;
    }
    CCounter ended;
    ended.Start(CounterMode::Accelerate, 5, 0, 15);
    ended.Finish();
    ended.Decrement();
    // 5 frames have 15 shares and the last step took 5 of them.
    EXPECT_EQ(ended.GetValue(), 10);
}

TEST(Counter, CyclesUntilItIsFinished)
{
    CCounter rising;
    rising.Start(CounterMode::Cycle, 64, 0, 256);
    const std::vector<int> values = Values(rising, 65);
    EXPECT_EQ(values[0], 0);
    EXPECT_EQ(values[16], 128);
    EXPECT_EQ(values[32], 256);
    EXPECT_EQ(values[64], 0);

    CCounter falling;
    falling.Start(CounterMode::Cycle, 60, 256, 128);
    EXPECT_EQ(falling.GetValue(), 256);
    for (int i = 0; i < 100; ++i, falling.Increment())
        EXPECT_FALSE(falling.IsAtEnd());
    falling.Finish();
    falling.Increment();
    EXPECT_TRUE(falling.IsAtEnd());
    // A finished cycle rests at its start value of 256, not at 128.
    EXPECT_EQ(falling.GetValue(), 256);
}

TEST(Counter, BouncesLowerEachTime)
{
    EXPECT_EQ(CalcBounce(2, 7, 0, 1024), 1024);
    EXPECT_EQ(CalcBounce(5, 7, 0, 1024), 512);
    EXPECT_EQ(CalcBounce(13, 14, 0, 1024), 256);
    EXPECT_EQ(CalcBounce(14, 14, 0, 1024), 0);

    EXPECT_EQ(CalcBounceEase(0, 5, 0, 1024), 0);
    EXPECT_EQ(CalcBounceEase(2, 5, 0, 1024), 1024);
    EXPECT_EQ(CalcBounceEase(3, 5, 0, 1024), 512);
    EXPECT_EQ(CalcBounceEase(5, 5, 0, 1024), 1024);
}

TEST(Counter, RunsOverMoney)
{
    CCounter money;
    money.SetRange(300, 0, 999999999);
    for (int i = 0; i < 150; ++i)
        money.Increment();
    // 999999999 * 150 does not fit into 32 bits, so the product has to be wider than an int before
    // it is divided by 300. The half of 499999999.5 is cut off.
    EXPECT_EQ(money.GetValue(), 499999999);
    EXPECT_EQ(money.Interpolate(-999999999, 999999999), 0);
}
