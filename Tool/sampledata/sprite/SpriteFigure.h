#pragma once

#include "sampledata/art/Paint.h"
#include "sampledata/sprite/SpriteText.h"

namespace sampledata
{

// How a face looks when it is large enough to be read.
enum class Mood
{
    None,
    Normal,
    Smile,
    Worry,
    Surprise,
};

struct FigurePose
{
    float direction = 180; // degrees, clockwise from "away from the viewer"
    float phase = -1;      // 0 to 1 over two steps; below 0 it stands
    float size = 1;        // times as large as on a map, where it is about 70 pixels high
    Mood mood = Mood::None;
    int lids = 0; // 0 open, 1 half closed, 2 closed
    int jaw = 0;  // 0 at rest, 1 and 2 wider and wider
};

// By its name in Tables/Character.tsv; None for others.
Mood FindMood(std::string_view expression);

// One of the story's characters, by her number, with her feet on `origin`. Throws std::runtime_error for somebody who
// has no figure.
void PaintFigure(paint::Picture& picture, PointF origin, int character, const FigurePose& pose);

// The same from a sprite's source: `figure NAME DIRECTION PHASE [size N] [normal | smile | worry | surprise] [lids N]
// [jaw N] [at X Y]`.
void PaintFigure(paint::Picture& picture, PointF origin, SpriteWords& words);

} // namespace sampledata
