/*
 * Works out which source pixels land on which target pixels when a picture keeps its size.
 * PlaceBlock cuts the source to its picture and to the clip rectangle while still in fractions,
 * then rounds; Run::Limit cuts each axis once more, since rounding can step over an edge.
 */
#include "engine/graphics/kernels/Block.h"

#include "engine/graphics/DrawMode.h"

#include <algorithm>

void Run::Limit(int targetSize, int sourceSize)
{
    // Skips as many pixels as the worse side needs: backwards from source 12 in a picture of 10,
    // it skips 3 and begins at 9.
    const int before = std::max({0, -target, step > 0 ? -source : source - sourceSize + 1});
    target += before;
    source += step * before;
    count = std::min({count - before, targetSize - target, step > 0 ? sourceSize - source : source + 1});
}

void CutSource(RectF& source, float& x, float& y, Point sourceSize)
{
    if (source.left < 0)
    {
        // A source from -4 on, drawn at x 10, becomes one from 0 on at 14.
        x -= source.left;
        source.left = 0;
    }
    if (source.top < 0)
    {
        y -= source.top;
        source.top = 0;
    }
    source.right = std::min(source.right, static_cast<float>(sourceSize.x));
    source.bottom = std::min(source.bottom, static_cast<float>(sourceSize.y));
}

Block PlaceBlock(RectF source, float x, float y, std::uint32_t mode, Point sourceSize, const RectF& clip,
                 Point targetSize)
{
    CutSource(source, x, y, sourceSize);
    if (x + source.Width() <= clip.left || y + source.Height() <= clip.top || x >= clip.right || y >= clip.bottom)
        return {};

    const float cutX = std::max(clip.left - x, 0.0f);
    const float cutY = std::max(clip.top - y, 0.0f);
    x = std::max(x, clip.left);
    y = std::max(y, clip.top);
    const float width = source.Width() - cutX;
    const float height = source.Height() - cutY;

    const bool isMirroredX = mode & DrawMode::MirrorX;
    const bool isMirroredY = mode & DrawMode::MirrorY;
    // With a right edge of 32 and 5 columns cut, a mirrored run starts at 26 and goes down.
    const float column = isMirroredX ? source.right - 1 - cutX : source.left + cutX;
    const float row = isMirroredY ? source.bottom - 1 - cutY : source.top + cutY;
    Block block{
        {RoundHalfAway(x), RoundHalfAway(column), Truncate(std::min(width, clip.right - x)), isMirroredX ? -1 : 1},
        {RoundHalfAway(y), RoundHalfAway(row), Truncate(std::min(height, clip.bottom - y)), isMirroredY ? -1 : 1},
        {Truncate(x), Truncate(y)}};
    block.across.Limit(targetSize.x, sourceSize.x);
    block.down.Limit(targetSize.y, sourceSize.y);
    return block;
}
