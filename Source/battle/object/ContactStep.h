#pragma once

#include "battle/object/BattleMath.h"

class CBattleObject;

// Between what the map keeps the object. In a fight, units stay a little away from the ends, so that all of them can
// be seen there; those that are closer already get no closer. Only with a map.
Rect GetSideLimits(const CBattleObject& object);

// Takes an object from `start` towards `target` (times 1024) as far as other objects, the sides of the map and the
// floor let it, and answers where it gets. On the way it lands or leaves the floor, its contact sets are filled, and
// the pairs that will have to be pushed apart are noted. The object itself is not moved.
Vector3 MoveWithContact(CBattleObject& object, const Vector3& start, const Vector3& target);
