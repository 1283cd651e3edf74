/*
 * Draws a frame of any size from nine pictures, or a plain rectangle or outline when the sprite
 * has fewer. Cuts splits width and height into three stretches each, and the loop draws each
 * picture into its column and row. The first and the last picture alone give the sizes of the
 * outer columns and rows.
 */
#include "ui/widgets/WindowParts.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/SystemSprites.h"

#include <algorithm>
#include <cstdint>

namespace
{

constexpr int kPartsInRow = 3;
constexpr int kParts = kPartsInRow * kPartsInRow;

struct PlainLook
{
    std::uint32_t color;
    int alpha;
    bool isEdge; // only a line around it
};

// By WindowPart.
constexpr PlainLook kPlain[] = {
    {0xE8EEF8, 240, false}, {0xF0F8FF, 256, false}, {0xC8DCF0, 256, false}, {0x283C50, 256, true},
    {0xF0F8FF, 256, false}, {0xC8DCF0, 256, false}, {0xFFFFFF, 256, false}, {0xC8DCF0, 256, false},
    {0x283C50, 160, false}, {0x283C50, 128, false}, {0xC8DCF0, 256, false}, {0x1C2C50, 232, false},
    {0x1C2C50, 240, false}, {0x000000, 64, false},
};
// DrawWindowPart takes the part's number as index, so each part needs its row here, in the order
// of the enum.
static_assert(std::size(kPlain) == std::size_t(WindowPart::Count));

// Where three parts of a frame begin and end: the outer ones keep their size while there is room.
struct Cuts
{
    Cuts(int from, int to, int first, int last)
    {
        const int room = std::max(to - from, 0);
        // Too little room is shared in proportion and the middle vanishes: 31 for two ends of 20
        // gives 31 * 20 / 40 = 15 and 16. The divisor is above zero here, as room is not negative.
        if (first + last > room)
        {
            first = room * first / (first + last);
            last = room - first;
        }
        edges[0] = from;
        edges[1] = from + first;
        edges[2] = from + room - last;
        edges[3] = from + room;
    }

    int edges[kPartsInRow + 1];
};

} // namespace

void DrawWindowPart(CSurface& target, WindowPart part, const Rect& area, int alpha)
{
    CAnime* const sprite = g_systemSprites[SystemSprite::Window].get();
    const int animation = static_cast<int>(part);
    if (!sprite || sprite->Sequence(animation).m_frames.size() < kParts)
    {
        const PlainLook& look = kPlain[animation];
        const RectF place(area.left, area.top, area.right, area.bottom);
        // Both functions take the same arguments, so one call serves either; a look of 160 at
        // alpha 128 is drawn at 160 * 128 / 256 = 80.
        const auto paint = look.isEdge ? &CSurface::FrameRect : &CSurface::FillRect;
        (target.*paint)(place, look.color, DrawMode::Alpha, look.alpha * alpha / 256);
        return;
    }

    const auto pattern = [&](int number) { return sprite->GetPatternIndex(animation, number); };
    const auto size = [&](int number) { return sprite->Pattern(pattern(number)).m_rcBound; };
    const Cuts x(area.left, area.right, size(0).Width(), size(kParts - 1).Width());
    const Cuts y(area.top, area.bottom, size(0).Height(), size(kParts - 1).Height());
    for (int number = 0; number < kParts; ++number)
    {
        const int column = number % kPartsInRow;
        const int row = number / kPartsInRow;
        const Rect place{x.edges[column], y.edges[row], x.edges[column + 1], y.edges[row + 1]};
        if (!place.IsEmpty())
            sprite->DrawToRect(target, pattern(number), place, DrawMode::Normal, alpha);
    }
}
