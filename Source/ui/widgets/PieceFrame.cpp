/*
 * Draws a frame of variable length from three pieces, repeating the middle one between the two
 * ends, across or down. The middle is clipped to the gap, so the length needn't be a multiple of
 * its size.
 */
#include "ui/widgets/PieceFrame.h"

#include "engine/graphics/ClipScope.h"
#include "engine/graphics/Surface.h"

PieceFrame::PieceFrame(const SystemData::Frame& animations)
    : first(animations.first), middle(animations.middle), last(animations.last)
{
}

void PieceFrame::DrawAcross(CSurface& target, Point place, int width, std::uint32_t mode, int param) const
{
    const int left = place.x + first.GetBounds().right;
    const int right = place.x + width - last.GetWidth();
    const int step = middle.GetWidth();

    {
        const ClipScope between(target, RectF(left, 0, right, target.GetHeight()));
        // From 10 to 100 in steps of 40 it is drawn at 10, 50 and 90, the last cut off at 100. A
        // step of 0 would never end.
        for (int x = left; step > 0 && x < right; x += step)
            middle.DrawAs(target, x, place.y, mode, param);
    }

    // The ends come after the block, as its clip would cut them away.
    first.DrawAs(target, place.x, place.y, mode, param);
    last.DrawAs(target, right, place.y, mode, param);
}

void PieceFrame::DrawDown(CSurface& target, Point place, int height, std::uint32_t mode, int param) const
{
    const int top = place.y + first.GetBounds().bottom;
    // The last piece ends exactly at the full height: 200 with a piece of 30 puts it 170 below the
    // start.
    const int bottom = place.y + height - last.GetHeight();
    const int step = middle.GetHeight();

    {
        const ClipScope between(target, RectF(0, top, target.GetWidth(), bottom));
        for (int y = top; step > 0 && y < bottom; y += step)
            middle.DrawAs(target, place.x, y, mode, param);
    }

    first.DrawAs(target, place.x, place.y, mode, param);
    last.DrawAs(target, place.x, bottom, mode, param);
}
