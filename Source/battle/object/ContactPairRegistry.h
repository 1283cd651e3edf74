#pragma once

#include "battle/object/ObjectState.h"

#include <vector>

// The pairs of objects that have run into each other in this frame. When all have moved, Resolve pushes each pair
// apart, sideways; the push takes effect in the next frame.
class CContactPairRegistry
{
public:
    // The first one overlaps the second.
    void AddPair(CBattleObject& first, CBattleObject& second) { AddCount(first, second, 0); }
    // The second one has blocked so many pixels of the first one's way.
    void AddCount(CBattleObject& first, CBattleObject& second, int steps);
    void Resolve();
    void Clear() { m_pairs.clear(); }

    // In pixels along x; 0 when they do not meet.
    static int GetOverlap(const CBattleObject& first, const CBattleObject& second);
    // As much of a push as keeps the object inside the rectangle.
    static int ClampPush(const CBattleObject& object, int push, const Rect& limits);

private:
    struct Pair
    {
        std::pair<std::uint64_t, std::uint64_t> serials;
        BattleObjectPointer first;
        BattleObjectPointer second;
        int steps = 0;
    };

    static void PushApart(CBattleObject& first, CBattleObject& second, int distance);

    std::vector<Pair> m_pairs; // by their serials
};

namespace CBattleCommon
{
CContactPairRegistry& GetHitPairRegistry();
}
