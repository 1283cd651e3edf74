#pragma once

#include "base/Geometry.h"

#include <memory>

class CAnime;
class CSurface;

// Shapes of balloons, by the numbers of scripts and saves.
namespace BalloonType
{
enum : int
{
    Speech = 0,  // a few long, straight edges
    Shout = 1,   // spikes all round, and no tail
    Thought = 2, // a cloud, with bubbles for a tail
    Rough = 3,   // many short edges
    Box = 4,     // a rectangle with round corners
    Count,
};
}

// The measures of a shape, in pixels.
struct BalloonShape
{
    int margin; // the outline runs inside this border
    int gap;    // between the border and the text
    int jitter; // by which the outline's points stray
    int inset;  // of those points, from the edge of the picture
    int segment;
    int strokeLength;  // of the stroke's pattern as it is drawn
    int strokePattern; // of "Balloon.spm", like the next
    int tailPattern;   // -1 none

    // From the edge of the picture to the text.
    int GetBorder() const { return margin + gap; }
};

// `type` is a BalloonType.
const BalloonShape& GetBalloonShape(int type);

// The body of a balloon, white on nothing: it is made for being added to the screen. No two outlines are alike. Null
// when there is no surface of that size.
std::shared_ptr<CSurface> PaintBalloonFrame(int type, Point size, CAnime* strokes);
