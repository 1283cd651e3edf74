/*
 * Gathers the pairs of objects that met while moving and then pushes them apart along x. AddCount
 * keeps one entry for two serials in a given order and sums the blocked steps. Resolve measures
 * the overlap at the places the objects have by then, so it has to run after the moves, and it
 * leaves the list empty.
 */
#include "battle/object/ContactPairRegistry.h"

#include "battle/object/BattleObject.h"
#include "battle/object/ContactStep.h"
#include "battle/stage/Map.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace
{

const GlobalState kState([] { CBattleCommon::GetHitPairRegistry().Clear(); });

collision::CShapeList GetPlacedShapes(const CBattleObject& object)
{
    collision::CShapeList shapes = object.GetHitShapes();
    shapes.Move(object.m_nX, object.m_nY, object.m_nZ);
    return shapes;
}

} // namespace

CContactPairRegistry& CBattleCommon::GetHitPairRegistry()
{
    static CContactPairRegistry registry;
    return registry;
}

void CContactPairRegistry::AddCount(CBattleObject& first, CBattleObject& second, int steps)
{
    const std::pair serials{first.GetSerial(), second.GetSerial()};
    // The list stays sorted by serials, so the order of pushing does not depend on the order in
    // which contacts were reported.
    auto pair = std::ranges::lower_bound(m_pairs, serials, {}, &Pair::serials);
    if (pair == m_pairs.end() || pair->serials != serials)
        pair = m_pairs.insert(pair, {serials, &first, &second});
    pair->steps += steps;
}

int CContactPairRegistry::GetOverlap(const CBattleObject& first, const CBattleObject& second)
{
    const collision::CShapeList a = GetPlacedShapes(first);
    const collision::CShapeList b = GetPlacedShapes(second);
    // Widths of 40 and 30 with centers 25 apart give 35 - 25 = 10 pixels.
    return a.IsHit(b) ? (a.GetWidth() + b.GetWidth()) / 2 - std::abs(a.GetCenterX() - b.GetCenterX()) : 0;
}

int CContactPairRegistry::ClampPush(const CBattleObject& object, int push, const Rect& limits)
{
    const Rect& bounds = object.GetHitBounds();
    const int x = object.m_nX + push;
    // With a limit at 0, a left edge 20 before the object and x at 25, a push of -10 is cut to -5.
    if (x + bounds.left < limits.left)
        return limits.left - bounds.left - object.m_nX;
    if (x + bounds.right > limits.right)
        return limits.right - bounds.right - object.m_nX;
    return push;
}

void CContactPairRegistry::Resolve()
{
    for (const Pair& pair : m_pairs)
    {
        if (!pair.first || !pair.second)
            continue;
        const int overlap = GetOverlap(*pair.first, *pair.second);
        // Objects that blocked each other without overlapping are pushed by the number of refused
        // steps; a pair with neither is left alone.
        if (const int distance = overlap > 0 ? overlap : pair.steps; distance > 0)
            PushApart(*pair.first, *pair.second, distance);
    }
    Clear();
}

void CContactPairRegistry::PushApart(CBattleObject& first, CBattleObject& second, int distance)
{
    const bool firstMoves = !first.IsImmovable();
    const bool secondMoves = !second.IsImmovable();
    if (!firstMoves && !secondMoves)
        return;

    // Halves are rounded up, so that a distance of 5 moves each by 3 and no pixel of overlap
    // remains.
    const int share = firstMoves && secondMoves ? (distance + 1) / 2 : distance;
    const int side = first.m_nX < second.m_nX ? -1 : 1;
    int firstPush = firstMoves ? side * share : 0;
    int secondPush = secondMoves ? -side * share : 0;

    // What the edge of the map keeps one from taking goes to the other.
    if (firstMoves && secondMoves && m_opMap)
    {
        // If only -2 of a push of -5 is possible, the other one's 5 grows to 8.
        const auto clamp = [](const CBattleObject& object, int& push, int& otherPush) {
            const int possible = ClampPush(object, push, GetSideLimits(object));
            otherPush += possible - push;
            push = possible;
        };
        clamp(first, firstPush, secondPush);
        clamp(second, secondPush, firstPush);
    }
    first.PushSideways(ToFixed(firstPush));
    second.PushSideways(ToFixed(secondPush));
}
