/*
 * Finds the target to which a direction key leads. Points are turned into "ahead" and "side", so
 * that the same comparisons serve all four directions. A first pass picks the line to go to, a
 * second the target on it that is nearest sideways. With nothing ahead, the line furthest back is
 * taken if the rule wraps.
 */
#include "ui/widgets/FocusSearch.h"

#include "base/FixedMath.h"

#include <cstdlib>
#include <limits>

namespace
{

constexpr int kFar = 999999;

// A point as the direction sees it: how far ahead, and how far to the side.
struct Place
{
    // Left and up are negated so that a larger value is further along: going left from x 300 to
    // 100 is -300 to -100, or 200 ahead.
    Place(Direction direction, Point point)
        : ahead(direction == Direction::Left    ? -point.x
                : direction == Direction::Right ? point.x
                : direction == Direction::Up    ? -point.y
                                                : point.y),
          side(IsSideways(direction) ? point.y : point.x)
    {
    }

    int ahead;
    int side;
};

int GetDistance(int ahead, int side)
{
    // Half a unit is added first so that the division rounds to the nearest whole number.
    return (FixedLength(ahead, side) + kFixedOne / 2) / kFixedOne;
}

} // namespace

std::optional<int> FindNearest(Direction direction, Point origin, std::span<const FocusTarget> targets,
                               const FocusRule& rule)
{
    const Place from(direction, origin);
    int best = kFar;
    int line = 0;
    int lastLine = std::numeric_limits<int>::max(); // behind the origin, as far as it goes
    for (const FocusTarget& target : targets)
    {
        const Place place(direction, target.position);
        const bool isOnLine = !rule.isSameLine || place.side == from.side;
        if (isOnLine && place.ahead < lastLine)
            lastLine = place.ahead;
        const int ahead = place.ahead - from.ahead;
        // This also passes over the origin's own target, which is 0 ahead.
        if (ahead <= 0 || (!isOnLine && !rule.isByDistance))
            continue;
        const int distance = rule.isByDistance ? GetDistance(ahead, std::abs(place.side - from.side)) : ahead;
        if (distance < best)
        {
            best = distance;
            line = place.ahead;
        }
    }
    if (best == kFar)
    {
        if (!rule.wraps)
            return std::nullopt;
        // If no target qualified, this is still the largest int; no target there matches it below,
        // and the result is empty.
        line = lastLine;
    }

    std::optional<int> nearest;
    int nearestSide = 0;
    for (const FocusTarget& target : targets)
    {
        const Place place(direction, target.position);
        if (place.ahead != line)
            continue;
        const int aside = std::abs(place.side - from.side);
        const int bestAside = std::abs(nearestSide - from.side);
        // On a tie the larger side wins: from 100, a target at 120 beats one at 80, whatever their
        // order.
        if (!nearest || aside < bestAside || (aside == bestAside && place.side > nearestSide))
        {
            nearest = target.id;
            nearestSide = place.side;
        }
    }
    return nearest;
}
