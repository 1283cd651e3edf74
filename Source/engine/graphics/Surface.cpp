/*
 * Turns the public drawing, filling and line calls of a surface into calls of the Paint methods
 * that a derived class supplies. On the usual way Prepare runs first, full-size coordinates become
 * stored pixels where the surface keeps half the size, and ForEachPass splits a combined mode into
 * single ones. Drawing onto a split surface repeats this for each tile. The pixel calls at the end
 * take stored pixels instead and work under a lock.
 */
#include "engine/graphics/Surface.h"

#include "engine/graphics/SplitSurface.h"

#include <algorithm>

namespace
{

// AlphaAdd is two draws, one over the other; every other mode is one. Fade does not know it.
template <class Paint>
void ForEachPass(DrawFamily family, std::uint32_t mode, Paint paint)
{
    // The mirror bits are set aside for the comparison and put back into both passes, so both are
    // mirrored alike. Apart from them the mode must be exactly AlphaAdd; with further bits it goes
    // through as one pass.
    const std::uint32_t mirror = mode & DrawMode::MirrorMask;
    if (family == DrawFamily::Fade || mode != (DrawMode::AlphaAdd | mirror))
        return paint(mode);
    paint(DrawMode::Alpha | mirror);
    paint(DrawMode::Add | mirror);
}

// A rectangle of pixels that are also held row by row in a vector.
struct PixelArea
{
    // The width comes from the area's own width, not from a rounded right edge: 10.6 to 20.5
    // starts at 11 and is 9 wide. An area whose sides are reversed counts as empty.
    explicit PixelArea(const RectF& area)
        : left(RoundHalfAway(area.left)), top(RoundHalfAway(area.top)), width(std::max(Truncate(area.Width()), 0)),
          height(std::max(Truncate(area.Height()), 0))
    {
    }

    // Calls `copy(index, x, y, count)` for the part of each row that lies on a surface of that size.
    template <class Copy>
    void ForEachRow(int surfaceWidth, int surfaceHeight, Copy copy) const
    {
        // With left -3 and width 10 on a surface 5 wide, `from` is 0 and `count` is min(7, 5) = 5;
        // `index` then starts 3 into each row, past the pixels that lie off the surface.
        const int from = std::max(left, 0);
        const int count = std::min(left + width, surfaceWidth) - from;
        if (count < 1)
            return;
        for (int y = std::max(top, 0); y < std::min(top + height, surfaceHeight); ++y)
            copy(std::size_t(y - top) * width + (from - left), from, y, count);
    }

    int left;
    int top;
    int width;
    int height;
};

} // namespace

// On a half-size surface (100, 60) becomes (50, 30). The caller has to run Prepare first, as
// `m_bHalf` is read here without it.
PointF CSurface::ToStored(PointF point) const
{
    const float scale = m_bHalf ? 0.5f : 1.0f;
    return {point.x * scale, point.y * scale};
}

RectF CSurface::ToStored(const RectF& rect) const
{
    const float scale = m_bHalf ? 0.5f : 1.0f;
    return {rect.left * scale, rect.top * scale, rect.right * scale, rect.bottom * scale};
}

Quad CSurface::ToStored(const Quad& quad) const
{
    return {ToStored(quad[0]), ToStored(quad[1]), ToStored(quad[2]), ToStored(quad[3])};
}

int CSurface::GetWidth() const
{
    Prepare();
    return m_bHalf ? m_nWidth * 2 : m_nWidth;
}

int CSurface::GetHeight() const
{
    Prepare();
    return m_bHalf ? m_nHeight * 2 : m_nHeight;
}

RectF CSurface::GetDrawRect(float x, float y) const
{
    return {x, y, x + GetWidth(), y + GetHeight()};
}

// Takes stored pixels: the clip is held to the stored size and is not scaled, on half-size
// surfaces either.
void CSurface::SetClipRect(const RectF& clip)
{
    m_rcClip = {std::max(0.0f, clip.left), std::max(0.0f, clip.top), std::min(float(m_nWidth), clip.right),
                std::min(float(m_nHeight), clip.bottom)};
}

const std::string& CSurface::GetName() const
{
    Prepare();
    return m_strName;
}

void CSurface::DrawAs(DrawFamily family, CSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                      int param)
{
    Prepare();
    target.Prepare();
    const PointF place = ToStored(PointF{x, y});
    ForEachPass(family, mode,
                [&](std::uint32_t pass) { PaintAt(family, target, place.x, place.y, ToStored(source), pass, param); });
}

void CSurface::DrawAs(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode,
                      int param)
{
    Prepare();
    target.Prepare();
    ForEachPass(family, mode, [&](std::uint32_t pass) {
        PaintStretch(family, target, ToStored(dest), ToStored(source), pass, param);
    });
}

void CSurface::DrawAs(DrawFamily family, CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode,
                      int param)
{
    Prepare();
    target.Prepare();
    ForEachPass(family, mode,
                [&](std::uint32_t pass) { PaintQuad(family, target, ToStored(dest), ToStored(source), pass, param); });
}

void CSurface::DrawAs(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source, PointF center,
                      const Rotation& rotation, std::uint32_t mode, int param)
{
    // With all angles 0 this is a plain stretch, and `center` plays no part.
    if (rotation.IsNone())
        return DrawAs(family, target, dest, source, mode, param);
    Prepare();
    target.Prepare();
    // Unlike the other forms, this one passes the coordinates on as they came, so PaintRotate gets
    // full-size ones even from a half-size surface.
    ForEachPass(family, mode,
                [&](std::uint32_t pass) { PaintRotate(family, target, dest, source, center, rotation, pass, param); });
}

// The Blt, Draw and Fade methods differ here only in the family they pass on; the arguments pick
// the overload of DrawAs, and with it placing, stretching, fitting to a quad or turning.
void CSurface::Blt(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Blt, target, x, y, source, mode, param);
}

void CSurface::BltAll(CSurface& target, float x, float y, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Blt, target, x, y, GetRect(), mode, param);
}

void CSurface::BltStretch(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Blt, target, dest, source, mode, param);
}

void CSurface::BltQuad(CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Blt, target, dest, source, mode, param);
}

void CSurface::BltRotate(CSurface& target, const RectF& dest, const RectF& source, PointF center,
                         const Rotation& rotation, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Blt, target, dest, source, center, rotation, mode, param);
}

void CSurface::Draw(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Draw, target, x, y, source, mode, param);
}

void CSurface::DrawAll(CSurface& target, float x, float y, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Draw, target, x, y, GetRect(), mode, param);
}

void CSurface::DrawStretch(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Draw, target, dest, source, mode, param);
}

void CSurface::DrawQuad(CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Draw, target, dest, source, mode, param);
}

void CSurface::DrawRotate(CSurface& target, const RectF& dest, const RectF& source, PointF center,
                          const Rotation& rotation, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Draw, target, dest, source, center, rotation, mode, param);
}

// Fade reaches ForEachPass with its own family, which keeps even AlphaAdd a single pass with the
// mode unchanged.
void CSurface::Fade(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Fade, target, x, y, source, mode, param);
}

void CSurface::FadeAll(CSurface& target, float x, float y, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Fade, target, x, y, GetRect(), mode, param);
}

void CSurface::FadeStretch(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Fade, target, dest, source, mode, param);
}

void CSurface::FadeQuad(CSurface& target, const Quad& dest, const RectF& source, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Fade, target, dest, source, mode, param);
}

void CSurface::FadeRotate(CSurface& target, const RectF& dest, const RectF& source, PointF center,
                          const Rotation& rotation, std::uint32_t mode, int param)
{
    DrawAs(DrawFamily::Fade, target, dest, source, center, rotation, mode, param);
}

void CSurface::BltToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    DrawToTiles(DrawFamily::Blt, target, x, y, source, mode, param);
}

void CSurface::DrawToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    DrawToTiles(DrawFamily::Draw, target, x, y, source, mode, param);
}

void CSurface::BltAllToSplit(CSplitSurface& target, float x, float y, std::uint32_t mode, int param)
{
    DrawToTiles(DrawFamily::Blt, target, x, y, GetRect(), mode, param);
}

void CSurface::DrawAllToSplit(CSplitSurface& target, float x, float y, std::uint32_t mode, int param)
{
    DrawToTiles(DrawFamily::Draw, target, x, y, GetRect(), mode, param);
}

// Draws the full source once for each tile, moved back by the tile's offset. With tiles 256 wide
// and x = 300, column 0 gets 300, beyond its edge, and column 1 gets 44. Cutting off the rest is
// left to the tile.
void CSurface::DrawToTiles(DrawFamily family, CSplitSurface& target, float x, float y, const RectF& source,
                           std::uint32_t mode, int param)
{
    for (int row = 0; row < target.GetRows(); ++row)
        for (int column = 0; column < target.GetColumns(); ++column)
            DrawAs(family, target.GetTile(row, column), x - column * target.GetTileWidth(),
                   y - row * target.GetTileHeight(), source, mode, param);
}

void CSurface::FillRect(const RectF& area, std::uint32_t color, std::uint32_t mode, int param)
{
    Prepare();
    ForEachPass(DrawFamily::Draw, mode, [&](std::uint32_t pass) { PaintFill(ToStored(area), color, pass, param); });
}

void CSurface::FillAll(std::uint32_t color, std::uint32_t mode, int param)
{
    FillRect(GetRect(), color, mode, param);
}

// The upright lines leave out the rows of the level ones, so that a blending mode does not paint
// the corners twice. For (0, 0) to (10, 5) the level lines run from x 0 to 9 at y 0 and 4, the
// upright ones from y 1 to 3.
void CSurface::FrameRect(const RectF& area, std::uint32_t color, std::uint32_t mode, int param)
{
    DrawHLine(area.left, area.right - 1, area.top, color, mode, param);
    DrawHLine(area.left, area.right - 1, area.bottom - 1, color, mode, param);
    DrawVLine(area.left, area.top + 1, area.bottom - 2, color, mode, param);
    DrawVLine(area.right - 1, area.top + 1, area.bottom - 2, color, mode, param);
}

// Lines of two colours take stored pixels, on half-size surfaces too.

void CSurface::DrawHLine(float x1, float x2, float y, LineColor color, std::uint32_t mode, int param)
{
    Prepare();
    // On a half-size surface a line of one colour at x = 100 goes to 50, while a gradient stays at
    // 100. The factor holds for both axes.
    const float scale = m_bHalf && !color.isGradient ? 0.5f : 1.0f;
    ForEachPass(DrawFamily::Draw, mode,
                [&](std::uint32_t pass) { PaintHLine(x1 * scale, x2 * scale, y * scale, color, pass, param); });
}

void CSurface::DrawVLine(float x, float y1, float y2, LineColor color, std::uint32_t mode, int param)
{
    Prepare();
    const float scale = m_bHalf && !color.isGradient ? 0.5f : 1.0f;
    ForEachPass(DrawFamily::Draw, mode,
                [&](std::uint32_t pass) { PaintVLine(x * scale, y1 * scale, y2 * scale, color, pass, param); });
}

void CSurface::DrawLine(float x1, float y1, float x2, float y2, LineColor color, std::uint32_t mode, int param)
{
    Prepare();
    const float scale = m_bHalf && !color.isGradient ? 0.5f : 1.0f;
    ForEachPass(DrawFamily::Draw, mode, [&](std::uint32_t pass) {
        PaintLine(x1 * scale, y1 * scale, x2 * scale, y2 * scale, color, pass, param);
    });
}

// `x` and `y` are stored pixels, checked against the stored size. A place outside or a failed lock
// changes nothing.
void CSurface::SetPixel(int x, int y, std::uint32_t value)
{
    const SurfaceLock lock(*this);
    if (lock && Rect{0, 0, m_nWidth, m_nHeight}.Contains(x, y))
        GetRow(y)[x] = value;
}

// 0 is also the answer for a failed lock or a place outside, so it cannot be told from a pixel
// that holds 0.
std::uint32_t CSurface::GetPixel(int x, int y)
{
    const SurfaceLock lock(*this, LockFor::Reading);
    const bool isInside = lock && Rect{0, 0, m_nWidth, m_nHeight}.Contains(x, y);
    return isInside ? GetRow(y)[x] : 0;
}

bool CSurface::CopyFromPixels(std::vector<std::uint32_t>& pixels)
{
    // The area is built from the stored size, so Prepare has to run before it and not just inside
    // the call that follows.
    Prepare();
    return CopyFromPixels(pixels, {0, 0, float(m_nWidth), float(m_nHeight)});
}

// `area` counts in stored pixels. When the lock fails, `pixels` keeps what it held.
bool CSurface::CopyFromPixels(std::vector<std::uint32_t>& pixels, const RectF& area)
{
    Prepare();
    const SurfaceLock lock(*this, LockFor::Reading);
    if (!lock)
        return false;
    const PixelArea wanted(area);
    // Sized for the whole area and zeroed first: what lies off the surface stays 0, and row n of
    // the area starts at n * `width` however much was clipped.
    pixels.assign(std::size_t(wanted.width) * wanted.height, 0);
    wanted.ForEachRow(m_nWidth, m_nHeight, [&](std::size_t index, int x, int y, int count) {
        std::copy_n(GetRow(y) + x, count, pixels.data() + index);
    });
    return true;
}

bool CSurface::CopyToPixels(std::span<const std::uint32_t> pixels)
{
    Prepare();
    return CopyToPixels(pixels, {0, 0, float(m_nWidth), float(m_nHeight)});
}

bool CSurface::CopyToPixels(std::span<const std::uint32_t> pixels, const RectF& area)
{
    Prepare();
    const PixelArea given(area);
    // Measured against the full area even if part of it lies off the surface, since rows are found
    // by the full width. Surplus pixels are accepted; an empty span is refused even for an empty
    // area.
    if (pixels.empty() || pixels.size() < std::size_t(given.width) * given.height)
        return false;
    const SurfaceLock lock(*this);
    if (!lock)
        return false;
    // Pixels meant for places off the surface are passed over. GetRow is asked anew for each row,
    // so nothing here rests on rows following one another in memory.
    given.ForEachRow(m_nWidth, m_nHeight, [&](std::size_t index, int x, int y, int count) {
        std::copy_n(pixels.data() + index, count, GetRow(y) + x);
    });
    return true;
}
