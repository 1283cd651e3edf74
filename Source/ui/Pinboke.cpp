#include "ui/Pinboke.h"

#include <array>
#include <cstddef>
#include <span>

namespace
{

constexpr Point Diagonal[] = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
constexpr Point Around[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {0, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};
constexpr Point Cross[] = {{0, -1}, {-1, 0}, {0, 1}, {1, 0}};
constexpr Point Horizontal[] = {{-1, 0}, {1, 0}};
constexpr Point Vertical[] = {{0, -1}, {0, 1}};

constexpr std::array<std::span<const Point>, 5> Types = {Diagonal, Around, Cross, Horizontal, Vertical};

} // namespace

std::vector<PinbokeCopy> GetPinbokeCopies(int type, int value, int distance, int count)
{
    std::vector<PinbokeCopy> copies;
    if (type < 0 || static_cast<std::size_t>(type) >= Types.size() || value == 0 || distance == 0)
        return copies;
    for (int i = 1; i <= count; ++i)
        for (const Point& direction : Types[type])
        {
            const int reach = distance * i / count;
            copies.push_back({{-reach * direction.x, -reach * direction.y}, value - (i - 1) * value / count});
        }
    return copies;
}
