#pragma once

#include <cstdint>

namespace host
{

// A date of the calendar with a time of day, as the player's clock shows it.
struct LocalTime
{
    int year = 0;
    int month = 0; // 1 to 12
    int day = 0;
    int weekday = 0; // 0 = Sunday
    int hour = 0;
    int minute = 0;
    int second = 0;

    auto operator<=>(const LocalTime&) const = default;
};

LocalTime GetLocalTime();
LocalTime ToLocalTime(std::int64_t secondsSince1970);

// Milliseconds since the program started; never goes back.
double GetMilliseconds();

// Returns when the clock has reached `milliseconds`, at once when it has passed them.
void SleepUntil(double milliseconds);

// Tests and recorded play own the time: from here on it stands still, SleepUntil() moves it on without
// waiting, and so does SetMilliseconds().
void StopClock();
void SetMilliseconds(double milliseconds);
void RestartClock();

} // namespace host
