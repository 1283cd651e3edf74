#include "ui/Pinboke.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace
{

constexpr Point Diagonal[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
constexpr Point Around[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {0, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};
constexpr Point Cross[] = {{0, -1}, {-1, 0}, {0, 1}, {1, 0}};
constexpr Point Horizontal[] = {{-1, 0}, {1, 0}};
constexpr Point Vertical[] = {{0, -1}, {0, 1}};

constexpr int MaxRings = 64; // scripts and saves can ask for any number

constexpr std::array<std::span<const Point>, 5> Types = {Diagonal, Around, Cross, Horizontal, Vertical};

} // namespace

std::vector<PinbokeCopy> GetPinbokeCopies(int type, int value, int distance, int count)
{
    std::vector<PinbokeCopy> copies;
    if (type < 0 || static_cast<std::size_t>(type) >= Types.size() || value == 0 || distance == 0)
        return copies;
    count = std::min(count, MaxRings);
    for (int i = 1; i <= count; ++i)
    {
        const int reach = static_cast<int>(std::int64_t{distance} * i / count);
        const int strength = value - static_cast<int>(std::int64_t{value} * (i - 1) / count);
        for (const Point& direction : Types[type])
            copies.push_back({{-reach * direction.x, -reach * direction.y}, strength});
    }
    return copies;
}
