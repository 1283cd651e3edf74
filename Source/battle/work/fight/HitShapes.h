#pragma once

#include "engine/collision/ShapeList.h"

class CBattleObject;
struct Vector3;

// The shapes of a hit test, where the object stands.

// `sources` (ShapeSource bits) is for models.
collision::CShapeList BuildAttackShapes(const CBattleObject& body, int sources);
// Where `target` can be hit by `body`: a unit or a model in its body, anything else in what it attacks with.
collision::CShapeList BuildTargetShapes(const CBattleObject& target, const CBattleObject& body);

// All four edges count as inside.
Rect GetBounds(const collision::CShapeList& shapes);
// A quick look before the shapes are compared: false when no attack within these bounds can touch the target.
bool IsWithinReach(const Rect& attack, CBattleObject& target);

// Times 1024: a little above the middle of what both lists cover.
Vector3 GetHitPosition(const collision::CShapeList& attack, const collision::CShapeList& target);
