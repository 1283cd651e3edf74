#pragma once

#include "engine/collision/ShapeList.h"

class CBattleObject;
struct CCpuCheckCollision;

// The areas with which the computer looks for its target, and with which moves warn it. Main thread.

// One turned rectangle, where the object is now. `reference` is for the direction's term.
collision::CShapeList BuildShape(const CCpuCheckCollision& area, CBattleObject& object,
                                 CBattleObject* reference = nullptr);

// The middle of the target's body lies in the shape.
bool IsInside(const collision::CShapeList& shape, const CBattleObject& target);

// The same for an area around the object; a size that follows the target is made to reach it.
bool IsInArea(const CCpuCheckCollision& area, CBattleObject& object, const CBattleObject& target);
