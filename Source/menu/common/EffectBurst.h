#pragma once

class CObject;

// Sparks that fly apart from a point of the screen and fade, with a ring of light. They go with `parent`, which may be
// null.
void CreateEffectObjects(CObject* parent, int x, int y, int priority, int count);
// Each spark begins somewhere near the point.
void CreateEffectObjectsRandom(CObject* parent, int x, int y, int priority, int count);
