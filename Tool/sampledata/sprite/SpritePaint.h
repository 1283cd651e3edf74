#pragma once

#include "sampledata/art/Paint.h"
#include "sampledata/sprite/SpriteText.h"

namespace sampledata
{

// Draws one line of a sprite's source (`box`, `ellipse`, `text` and so on; docs/sprites.md lists them).
// `origin` is where the pattern's (0, 0) lies in the picture.
void PaintSpriteLine(paint::Picture& picture, PointF origin, const SpriteLine& line, float scale = 1);
// All lines of a drawing, with its layers.
void PaintDrawing(paint::Picture& picture, PointF origin, const std::vector<SpriteLine>& lines);

// "12,-3"
PointF ReadPoint(SpriteWords& words);
// "#C0D0E0", with its opacity "#C0D0E080" or "#C0D0E0*0.5"
paint::Color ReadColor(SpriteWords& words);

// A line along every outline of a shape.
paint::Path EdgeOf(const paint::Path& shape, float width);

} // namespace sampledata
