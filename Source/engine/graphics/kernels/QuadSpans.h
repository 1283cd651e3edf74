#pragma once

#include "base/Geometry.h"
#include "engine/graphics/ProjectQuad.h"

#include <limits>
#include <vector>

// The part of one target row that a quad covers, and the source positions at its two ends (24.8 fixed
// point).
struct QuadSpan
{
    int left = std::numeric_limits<int>::max();
    int right = std::numeric_limits<int>::min(); // the last pixel itself
    Point leftSource;
    Point rightSource;

    bool IsEmpty() const { return right < left; }
    void Add(int x, Point source)
    {
        if (x < left)
        {
            left = x;
            leftSource = source;
        }
        if (x > right)
        {
            right = x;
            rightSource = source;
        }
    }
};

// One span for each row from `firstRow` on.
struct QuadSpans
{
    int firstRow = 0;
    std::vector<QuadSpan> rows;
};

// The rows from `firstRow` up to but not including `endRow` that the quad may reach. Its corners show the source
// pixels `source`: right and bottom are pixels of the picture, and left and right or top and bottom may be exchanged.
QuadSpans ScanQuad(const Quad& corners, const Rect& source, int firstRow, int endRow);
