/*
 * Counts milliseconds from a fixed point of the steady clock, or answers with a set time while the
 * clock stands still. The atomic g_stoppedAt holds both the state and the time, so one load tells
 * which case applies.
 */
#include "host/Clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>

namespace host
{

namespace
{

using Milliseconds = std::chrono::duration<double, std::milli>;

const auto g_start = std::chrono::steady_clock::now();

// Time counted from g_start is not negative, so -1 is free as a mark; as a time for
// SetMilliseconds() it would set the clock running.
constexpr double kRunning = -1;
std::atomic<double> g_stoppedAt = kRunning;

} // namespace

LocalTime GetLocalTime()
{
    return ToLocalTime(std::time(nullptr));
}

LocalTime ToLocalTime(std::int64_t secondsSince1970)
{
    const std::time_t seconds = secondsSince1970;
    std::tm parts{};
    localtime_r(&seconds, &parts);
    // tm counts years from 1900 and months from 0: 124 and 0 become January 2024.
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_wday,
            parts.tm_hour,        parts.tm_min,     parts.tm_sec};
}

double GetMilliseconds()
{
    const double stoppedAt = g_stoppedAt;
    return stoppedAt != kRunning ? stoppedAt : Milliseconds(std::chrono::steady_clock::now() - g_start).count();
}

void SleepUntil(double milliseconds)
{
    // A stopped clock does not go back here: at 500, a wait until 300 leaves 500, one until 800
    // makes it 800.
    if (const double stoppedAt = g_stoppedAt; stoppedAt != kRunning)
        g_stoppedAt = std::max(stoppedAt, milliseconds);
    else
        std::this_thread::sleep_until(
            g_start + std::chrono::duration_cast<std::chrono::steady_clock::duration>(Milliseconds(milliseconds)));
}

void StopClock()
{
    g_stoppedAt = GetMilliseconds();
}

void SetMilliseconds(double milliseconds)
{
    g_stoppedAt = milliseconds;
}

void RestartClock()
{
    g_stoppedAt = kRunning;
}

} // namespace host
