/*
 * Fills four lookup tables once, then answers directions, lengths and steps from them. FixedAtan2
 * and FixedLength shrink a vector until its longer side fits the 256 entries and look that up.
 * Static objects in other source files cannot count on the tables, since the order in which such
 * files initialise is not fixed. RotateVector uses no table.
 */
#include "base/FixedMath.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <numbers>

std::int32_t g_sinTable[65536];
std::int32_t g_cosTable[65536];
std::int32_t g_atanTable[256][256];
std::int32_t g_hypotTable[256][256];

namespace
{

constexpr double kDegree = std::numbers::pi / 180;

// Entries are cut, not rounded: the game's data are tuned to them.
[[maybe_unused]] const bool g_filled = [] {
    for (int i = 0; i < 65536; ++i)
    {
        const double angle = i * (1.0 / 65536) * 360 * kDegree;
        g_sinTable[i] = static_cast<std::int32_t>(std::sin(angle) * kFixedOne);
        g_cosTable[i] = static_cast<std::int32_t>(std::cos(angle) * kFixedOne);
    }
    for (int y = 0; y < 256; ++y)
    {
        for (int x = 0; x < 256; ++x)
        {
            g_atanTable[y][x] = static_cast<std::int32_t>(std::atan2(y, x) / kDegree * kFixedOne);
            g_hypotTable[y][x] = static_cast<std::int32_t>(std::sqrt(x * x + y * y) * kFixedOne);
        }
    }
    return true;
}();

// |value|, also of the smallest int.
std::int64_t Magnitude(int value)
{
    return std::abs(static_cast<std::int64_t>(value));
}

} // namespace

int FixedAtan2(int x, int y)
{
    std::int64_t ax = Magnitude(x);
    std::int64_t ay = Magnitude(y);
    if (ax > 255)
    {
        // Whichever side is too long is brought to 255 and the other shrinks with it: (300, 3000)
        // becomes (255, 2550), then (25, 255).
        ay = ay * 255 / ax;
        ax = 255;
    }
    if (ay > 255)
    {
        ax = ax * 255 / ay;
        ay = 255;
    }
    // The table covers a quarter turn, and the signs choose the quarter: (-1, 1) lies at 180 - 45
    // degrees.
    const int angle = g_atanTable[ay][ax];
    if (x >= 0)
        return y >= 0 ? angle : kFixedTurn - angle;
    return y >= 0 ? kFixedTurn / 2 - angle : kFixedTurn / 2 + angle;
}

// For (300, 400) the entry for 255 and 191 is 326246; that gives 1279 * 400 = 511600, while the
// exact value is 512000.
int FixedLength(int x, int y)
{
    const auto [shorter, longer] = std::minmax({Magnitude(x), Magnitude(y)});
    if (longer <= 255)
        return g_hypotTable[longer][shorter];
    // Divided before it is multiplied: lengths of large vectors go in steps of the longer side.
    const std::int64_t length = g_hypotTable[255][shorter * 255 / longer] / 255 * longer;
    return static_cast<int>(std::min<std::int64_t>(length, std::numeric_limits<int>::max()));
}

Point MoveAlong(int length, int angle)
{
    // Adding one half before the shift rounds to the nearest, below zero too.
    const auto share = [length](std::int64_t part) { return static_cast<int>((length * part + kFixedOne / 2) >> 10); };
    return {share(g_cosTable[angle & 0xFFFF]), share(g_sinTable[angle & 0xFFFF])};
}

void RotateVector(double angle, PointF& vector)
{
    const double sine = std::sin(angle);
    const double cosine = std::cos(angle);
    vector = {static_cast<float>(vector.x * cosine - vector.y * sine),
              static_cast<float>(vector.y * cosine + vector.x * sine)};
}
