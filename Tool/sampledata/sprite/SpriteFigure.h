#pragma once

#include "sampledata/art/Paint.h"
#include "sampledata/sprite/SpriteText.h"

namespace sampledata
{

// Somebody of the story as she walks on a map, about 70 pixels high, with her feet on `origin`: `figure NAME DIRECTION
// PHASE`. The direction is in degrees, clockwise from "away from the viewer"; the phase goes from 0 to 1 over two
// steps, and below 0 she stands.
void PaintFigure(paint::Picture& picture, PointF origin, SpriteWords& words);

} // namespace sampledata
