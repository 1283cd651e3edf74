/*
 * Checks that a wait on the running clock lasts until its deadline, and that a stopped clock moves
 * by what the test sleeps or sets instead of by real time.
 */
#include "host/Clock.h"

#include <gtest/gtest.h>

TEST(Clock, SleepsToTheDeadline)
{
    const double start = host::GetMilliseconds();
    host::SleepUntil(start + 5);
    EXPECT_GE(host::GetMilliseconds(), start + 5);
    host::SleepUntil(start); // long past
}

TEST(Clock, ATestOwnsTheTime)
{
    host::StopClock();
    const double start = host::GetMilliseconds();
    host::SleepUntil(start + 1e9);
    EXPECT_EQ(host::GetMilliseconds(), start + 1e9);
    // A deadline already past must not turn the stopped clock back.
    host::SleepUntil(start);
    EXPECT_EQ(host::GetMilliseconds(), start + 1e9);
    host::SetMilliseconds(3);
    EXPECT_EQ(host::GetMilliseconds(), 3);
    host::RestartClock();
    EXPECT_LT(host::GetMilliseconds(), start + 1e8);
}
