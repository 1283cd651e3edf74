/*
 * Drives CFrameTimer on a stopped clock that stands at 1000 ms and moves on when a test sets it or
 * a wait runs out. A true answer from WaitNextFrame means that the frame is left out, '-' in the
 * strings; false, 'D', means that it is drawn.
 */
#include "engine/platform/window/FrameTimer.h"

#include "host/Clock.h"

#include <gtest/gtest.h>

namespace
{

class FrameTimerTest : public testing::Test
{
protected:
    FrameTimerTest()
    {
        host::StopClock();
        host::SetMilliseconds(1000);
    }
    ~FrameTimerTest() override { host::RestartClock(); }
};

TEST_F(FrameTimerTest, MakesSixtyFramesASecond)
{
    CFrameTimer timer;
    for (int i = 0; i < 600; ++i)
    {
        // Somebody always wakes up a little late.
        EXPECT_FALSE(timer.WaitNextFrame());
        host::SetMilliseconds(host::GetMilliseconds() + 0.7);
    }
    // 600 frames take 10 s. If the 0.7 ms were added to each deadline, the end would lie near
    // 11420.
    EXPECT_NEAR(host::GetMilliseconds(), 11000, 1);
}

TEST_F(FrameTimerTest, LeavesOutAtMostFiveFramesInARow)
{
    CFrameTimer timer;
    std::string drawn;
    for (int i = 0; i < 14; ++i)
    {
        host::SetMilliseconds(host::GetMilliseconds() + 100);
        drawn += timer.WaitNextFrame() ? '-' : 'D';
    }
    EXPECT_EQ(drawn, "-----D-----D--");
}

TEST_F(FrameTimerTest, CatchesUpAfterOneLateFrame)
{
    CFrameTimer timer;
    timer.WaitNextFrame(); // due at 1016
    host::SetMilliseconds(1040);
    EXPECT_TRUE(timer.WaitNextFrame()); // due at 1033
    EXPECT_FALSE(timer.WaitNextFrame());
    // Deadlines count from the start: 1000 + 3 * 1000 / 60 = 1050, so the late second frame moves
    // nothing.
    EXPECT_EQ(host::GetMilliseconds(), 1050);
}

TEST_F(FrameTimerTest, DrawsOneFrameInSixWithoutPace)
{
    CFrameTimer timer;
    timer.SetPaced(false);
    std::string drawn;
    for (int i = 0; i < 12; ++i)
        drawn += timer.WaitNextFrame() ? '-' : 'D';
    EXPECT_EQ(drawn, "-----D-----D");
    EXPECT_EQ(host::GetMilliseconds(), 1000);

    timer.SetPaced(true);
    EXPECT_FALSE(timer.WaitNextFrame());
    EXPECT_GT(host::GetMilliseconds(), 1000);
}

} // namespace
