#pragma once

#include "base/Geometry.h"

#include <cstdint>

// A row or column of pixels: `count` of them, from `target` on, taken from `source` on in steps of 1 or -1.
struct Run
{
    int target = 0;
    int source = 0;
    int count = 0;
    int step = 1;

    // Leaves out what lies outside the two pictures.
    void Limit(int targetSize, int sourceSize);
};

// Leaves out what a source rectangle drawn at (x, y) has outside its picture.
void CutSource(RectF& source, float& x, float& y, Point sourceSize);

// Where the pixels of a rectangle go that is drawn at its own size.
struct Block
{
    Run across;
    Run down;
    Point pattern; // where a dither begins

    bool IsEmpty() const { return across.count < 1 || down.count < 1; }
};

// The source rectangle drawn at (x, y) with the mirror bits of `mode`, as far as the source picture reaches
// and the clip rectangle shows it. A mirrored source that is cut at one side of the target begins that much
// further in from its other side.
Block PlaceBlock(RectF source, float x, float y, std::uint32_t mode, Point sourceSize, const RectF& clip,
                 Point targetSize);
