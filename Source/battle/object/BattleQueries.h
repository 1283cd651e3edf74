#pragma once

#include "battle/object/ObjectTypes.h"

#include <span>

class CBattleObject;

// What terms, works and scripts ask about battle objects.

struct NearestSearch
{
    // Other numbers take all.
    enum Rule : int
    {
        Any = -1,
        No = 0,
        Yes = 1,
    };

    ObjectType type = ObjectType::Unit;
    int side = 0;
    bool isOfSide = true; // false: of any other side
    int sameGroup = Any;  // plays a move of the searcher's group
    int isDown = Any;     // units only; when none is found, any will do
    int maxDistance = -1; // pixels, not included; below 0 no limit
};

// Of equally near ones the oldest; never the searcher itself.
CBattleObject* FindNearestObject(const CBattleObject& searcher, const NearestSearch& search);

// A speed, a height, an angle or a scale of the object, times 1024. `path` is kind, group, index and side; 0 for a
// path that names nothing.
int GetTermValue(const CBattleObject& object, std::span<const int> path);
// The distance or angle between two objects, or the difference of their values. With itself, its own value.
int GetTermParameter(const CBattleObject& object, const CBattleObject& other, std::span<const int> path);

namespace CBattleCommon
{
// After an object was moved outside its own update: those that follow it are placed anew, and so on.
void RefreshFollowers(const CBattleObject& object);
} // namespace CBattleCommon
