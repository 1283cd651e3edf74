/*
 * Turns the defocus values into offsets and strengths, ring by ring from the nearest and strongest
 * outwards; the scene picture blends them in that order.
 */
#include "ui/Pinboke.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace
{

constexpr Point kDiagonal[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
constexpr Point kAround[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {0, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};
constexpr Point kCross[] = {{0, -1}, {-1, 0}, {0, 1}, {1, 0}};
constexpr Point kHorizontal[] = {{-1, 0}, {1, 0}};
constexpr Point kVertical[] = {{0, -1}, {0, 1}};

constexpr int kMaxRings = 64; // scripts and saves can ask for any number

// Indexed by type, so the order here gives the numbers 0 to 4 their meaning.
constexpr std::array<std::span<const Point>, 5> kTypes = {kDiagonal, kAround, kCross, kHorizontal, kVertical};

} // namespace

std::vector<PinbokeCopy> GetPinbokeCopies(int type, int value, int distance, int count)
{
    std::vector<PinbokeCopy> copies;
    if (type < 0 || static_cast<std::size_t>(type) >= kTypes.size() || value == 0 || distance == 0)
        return copies;
    count = std::min(count, kMaxRings);
    for (int i = 1; i <= count; ++i)
    {
        // Distance 10 and value 100 in 4 rings give reaches 2, 5, 7, 10 and strengths 100, 75, 50,
        // 25. A count below 1 never gets to the division.
        const int reach = static_cast<int>(std::int64_t{distance} * i / count);
        const int strength = value - static_cast<int>(std::int64_t{value} * (i - 1) / count);
        for (const Point& direction : kTypes[type])
            copies.push_back({{-reach * direction.x, -reach * direction.y}, strength});
    }
    return copies;
}
