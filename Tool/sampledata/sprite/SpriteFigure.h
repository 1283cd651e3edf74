#pragma once

#include "sampledata/art/Paint.h"
#include "sampledata/sprite/SpriteText.h"

namespace sampledata
{

// `figure NAME DIRECTION PHASE`: one of the small figures that walk on maps, about 70 pixels high, its
// feet on the pattern's origin. The direction is in degrees, clockwise from "away from the viewer"; the
// phase runs from 0 to 1 over two steps, and below 0 the figure stands. `size N` draws it N times as large; then its
// face can be read too: `normal`, `smile`, `worry` or `surprise`.
void PaintFigure(paint::Picture& picture, PointF origin, SpriteWords& words);

} // namespace sampledata
