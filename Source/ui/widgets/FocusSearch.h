#pragma once

#include "base/Geometry.h"

#include <optional>
#include <span>

enum class Direction
{
    Up,
    Down,
    Left,
    Right,
};

constexpr bool IsSideways(Direction direction)
{
    return direction == Direction::Left || direction == Direction::Right;
}

// Something that the keys can lead to.
struct FocusTarget
{
    int id;
    Point position;
};

struct FocusRule
{
    bool isSameLine = false;   // only what stands on the very line of the origin
    bool wraps = true;         // behind the last one comes the first
    bool isByDistance = false; // the nearest, not the next line; `isSameLine` only counts for wrapping then
};

// The next line in that direction, and on it what stands nearest to the origin; of two, the lower or the right one.
// Empty when there is nothing that way and the rule does not wrap.
std::optional<int> FindNearest(Direction direction, Point origin, std::span<const FocusTarget> targets,
                               const FocusRule& rule);
