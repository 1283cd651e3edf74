/*
 * Draws pictures, fills and lines into pixel memory with the CPU. The methods look up a Pass for
 * the mode, and without one draw nothing, blur aside; they then cut float positions to whole
 * pixels inside the clip rectangle and let a RowPainter combine the pixels. PaintStretch hands
 * draws of unchanged size to PaintAt, and PaintRotate projects its corners for PaintQuad. Picture
 * draws lock their target, while fills and lines paint this surface's own memory and only check
 * that it exists. Lines are gathered into one row, painted and written back.
 */
#include "engine/graphics/MemorySurface.h"

#include "engine/graphics/kernels/Block.h"
#include "engine/graphics/kernels/Blur.h"
#include "engine/graphics/kernels/QuadSpans.h"
#include "engine/graphics/kernels/RowPainter.h"

#include <algorithm>
#include <cmath>

namespace
{

// One axis of a stretched draw. `size` target pixels show `sourceSize` source pixels; `count` of them are
// drawn, the first one is number `skipped` and shows the source pixel `from`. Gives the source pixel of
// each, and the nearest one where that lies outside the picture.
std::vector<int> ScaledPositions(int from, int step, int skipped, int count, int size, int sourceSize, int limit)
{
    // Steps with whole numbers and carries the remainder in `error`. For 3 source pixels on 5
    // target pixels, from 0, the result is 0, 0, 1, 1, 2.
    std::vector<int> positions(count);
    std::int64_t position = from;
    // Starts with the remainder that the skipped pixels would have left, so a clipped draw keeps
    // the rhythm of the whole one. In the example above, 2 skipped pixels give 2 * 3 % 5 = 1, and
    // from source pixel 1 follow 1, 1, 2.
    std::int64_t error = std::int64_t{skipped} * sourceSize % size;
    const int whole = sourceSize / size;
    const int rest = sourceSize % size;
    for (int& each : positions)
    {
        each = static_cast<int>(std::clamp<std::int64_t>(position, 0, limit - 1));
        error += rest;
        // Must look at `error` before it is reduced below, as the same overflow moves the position
        // one pixel further.
        position += step * (whole + (error >= size));
        if (error >= size)
            error -= size;
    }
    return positions;
}

std::uint32_t GradientColor(const LineColor& color, int position, int count)
{
    std::uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8)
    {
        const int from = color.start >> shift & 0xFF;
        const int to = color.end >> shift & 0xFF;
        // The step is in 1/256 of a colour level, and `count` must not be 0. From 0 to 255 over 4
        // pixels it is 16320, so the last pixel, number 3, gets 48960 >> 8 = 191: the end colour
        // itself is not reached.
        const int step = (to - from) * 256 / count;
        result |= (from * 256 + position * step) >> 8 << shift;
    }
    return result;
}

// Runs a pass over the `count` pixels of a line; pixel i lies at `at(i)`.
template <class At>
void PaintLinePixels(Pass pass, const LineColor& color, bool isGradient, int count, At at)
{
    if (count < 1)
        return;
    // The pixels of a line can lie a row apart, but a pass works on neighbours, so they are copied
    // together first and put back afterwards.
    std::vector<std::uint32_t> pixels(count);
    for (int i = 0; i < count; ++i)
        pixels[i] = *at(i);
    // A gradient takes its colours from the function below, so the flat one has to go.
    if (isGradient)
        pass.color.reset();
    // The painter may ask in parts. Adding `first` and dividing by the whole `count` lets the
    // gradient run on across them.
    RowPainter(pass).PaintFetched(pixels.data(), count, {}, [&](int first, int part, std::uint32_t* buffer) {
        for (int i = 0; i < part; ++i)
            buffer[i] = GradientColor(color, first + i, count);
    });
    for (int i = 0; i < count; ++i)
        *at(i) = pixels[i];
}

// One axis of a line along it: both ends are drawn, and a part of a pixel at the end is left out.
Run LineRun(float from, float to, float clipFrom, float clipTo, int size)
{
    const float start = std::max(from, clipFrom);
    // From 2 to 5 gives 5 - 2 + 1 = 4 pixels. With the clip rectangle ending at 5, the end becomes
    // 4 and pixels 2, 3 and 4 remain.
    Run run{RoundHalfAway(start), 0, Truncate(std::min(to, clipTo - 1) - start + 1), 1};
    // Rounding the start can push the run past the surface, so it is limited to `size` once more.
    run.Limit(size, run.count);
    return run;
}

// True where a line across or down lies inside the clip rectangle, and its rounded place does too.
bool IsLineInside(float position, float clipFrom, float clipTo)
{
    // With a clip end of 10, the position 9.6 is inside but would be drawn at 10, so it is
    // refused.
    return position >= clipFrom && position < clipTo && RoundHalfAway(position) < clipTo;
}

} // namespace

bool CMemorySurface::Create(int width, int height, std::uint32_t type)
{
    // Sizes below 1 become 1, so there is always a pixel to point at.
    m_nWidth = m_nPitch = std::max(width, 1);
    m_nHeight = std::max(height, 1);
    m_nType = type;
    m_bHalf = false;
    // The new pixels are all 0. The product is formed as size_t so that large sizes do not
    // overflow an int.
    m_pixels = std::make_unique<std::uint32_t[]>(std::size_t(m_nWidth) * m_nHeight);
    m_lpBits = m_pixels.get();
    // Comes after the new size is set, since the clip rectangle has to fit it.
    ResetClipRect();
    return true;
}

void CMemorySurface::Release()
{
    if (CancelLoad())
        return;
    m_pixels.reset();
    m_lpBits = nullptr;
    m_nWidth = m_nHeight = m_nPitch = 0;
    ResetClipRect();
}

// Covers the whole surface, whatever the clip rectangle is.
void CMemorySurface::Clear(std::uint32_t color)
{
    if (!m_lpBits)
        return;
    std::fill_n(GetRow(0), m_nWidth, color);
    for (int y = 1; y < m_nHeight; ++y)
        std::copy_n(GetRow(0), m_nWidth, GetRow(y)); // three times as fast as filling
}

bool CMemorySurface::Lock(LockFor)
{
    Prepare();
    // Judged only after Prepare, by whether there are pixels then.
    return m_lpBits != nullptr;
}

// A surface drawn onto itself is read from a copy, so that no pixel is read after it was drawn over.
const std::uint32_t* CMemorySurface::GetSource(const CSurface& target, std::vector<std::uint32_t>& copy) const
{
    if (target.GetBits() != m_lpBits)
        return m_lpBits;
    // The copy keeps the pitch, so callers step through it just as through the original. The last
    // row ends at its width: 3 rows of 8 pixels with a pitch of 10 take 28. `copy` belongs to the
    // caller and must live as long as the pointer is used.
    copy.assign(m_lpBits, m_lpBits + std::ptrdiff_t{m_nHeight - 1} * m_nPitch + m_nWidth);
    return copy.data();
}

void CMemorySurface::PaintAt(DrawFamily family, CSurface& target, float x, float y, const RectF& source,
                             std::uint32_t mode, int param)
{
    const std::uint32_t effect = mode & ~DrawMode::MirrorMask;
    // Blur has no pass because it needs neighbouring pixels; BlurBlock does it instead.
    const bool isBlur = family == DrawFamily::Blt && effect == DrawMode::Blur;
    const std::optional<Pass> pass = FindDrawPass(family, DrawShape::Point, effect, param);
    if (!m_lpBits || (!pass && !isBlur))
        return;
    // `across` and `down` hold the first target and source pixel, the count and the direction.
    // Blur gets mode 0 because BlurBlock is told no direction, so the mirror bits have no effect
    // on it.
    const auto [across, down, pattern] =
        PlaceBlock(source, x, y, isBlur ? 0 : mode, GetStoredSize(), target.GetClipRect(), target.GetStoredSize());
    if (across.count < 1 || down.count < 1)
        return;
    const SurfaceLock lock(target);
    if (!lock)
        return;

    std::vector<std::uint32_t> copy;
    // The first source pixel to be shown. In a mirrored draw this is the right or bottom end, from
    // which the steps go backwards.
    const std::uint32_t* pixels = GetSource(target, copy) + std::ptrdiff_t{down.source} * m_nPitch + across.source;
    if (isBlur)
        return BlurBlock(target.GetRow(down.target) + across.target, target.GetPitch(), pixels, m_nPitch, across.count,
                         down.count);

    RowPainter painter(*pass);
    for (int i = 0; i < down.count; ++i)
    {
        std::uint32_t* to = target.GetRow(down.target + i) + across.target;
        // With a step of -1 and source row 9 first, the rows are 9, 8, 7 and so on.
        const std::uint32_t* from = pixels + std::ptrdiff_t{i} * down.step * m_nPitch;
        // Follows the target row, so mirroring the picture does not turn the pattern round.
        const Point origin{pattern.x, pattern.y + i};
        if (across.step > 0)
            painter.Paint(to, from, across.count, origin);
        else
            painter.PaintFetched(to, across.count, origin, [from](int first, int part, std::uint32_t* buffer) {
                // `from` is the rightmost pixel of the row. For first 0 and part 4 this copies the
                // pixels from `from` - 3 to `from` in reverse order, so `from` comes first.
                std::reverse_copy(from - first - part + 1, from - first + 1, buffer);
            });
    }
}

void CMemorySurface::PaintStretch(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source,
                                  std::uint32_t mode, int param)
{
    const RectF& clip = target.GetClipRect();
    if (dest.right <= clip.left || dest.bottom <= clip.top || dest.left >= clip.right || dest.top >= clip.bottom)
        return;
    const int width = Truncate(dest.Width()), height = Truncate(dest.Height());
    const int sourceWidth = Truncate(source.Width()), sourceHeight = Truncate(source.Height());
    // Sizes are cut to whole pixels, so anything thinner than one pixel, or with its edges
    // exchanged, draws nothing. This also keeps the divisions below from dividing by 0.
    if (!m_lpBits || std::min({width, height, sourceWidth, sourceHeight}) < 1)
        return;
    // Nothing to scale, so the simpler path takes over, with the mirror bits still in `mode`.
    if (width == sourceWidth && height == sourceHeight)
        return PaintAt(family, target, dest.left, dest.top, source, mode, param);

    const std::optional<Pass> pass = FindDrawPass(family, DrawShape::Stretch, mode & ~DrawMode::MirrorMask, param);
    const SurfaceLock lock(target);
    if (!pass || !lock)
        return;

    const float left = std::max(dest.left, clip.left);
    const float top = std::max(dest.top, clip.top);
    // Target pixels lost at the left: a picture at -10 with the clip rectangle starting at 0 skips
    // 10.
    const int skippedX = RoundHalfAway(left - dest.left);
    const int skippedY = RoundHalfAway(top - dest.top);
    const int x = RoundHalfAway(left);
    const int y = RoundHalfAway(top);
    // The smallest of three limits: the clip rectangle, what is left of the picture, and what is
    // left of the surface. The last two are needed because the rounded start can lie further right
    // than the exact one.
    const int countX =
        std::min({Truncate(std::min(dest.right, clip.right) - left), width - skippedX, target.GetPhysicalWidth() - x});
    const int countY = std::min(
        {Truncate(std::min(dest.bottom, clip.bottom) - top), height - skippedY, target.GetPhysicalHeight() - y});
    if (countX < 1 || countY < 1)
        return;

    // Columns that the clip rectangle cuts off are counted in source pixels, rows one by one.
    const int stepX = mode & DrawMode::MirrorX ? -1 : 1;
    const int stepY = mode & DrawMode::MirrorY ? -1 : 1;
    // Ten target pixels cut from a picture at double size are 5 source pixels.
    const double cut = static_cast<double>(left - dest.left) * sourceWidth / width;
    // Mirrored, the count starts at the last column: 8 columns from 0 with 5 cut off start at -5 +
    // 7 = 2.
    const int firstColumn = Truncate(source.left + stepX * cut) + (stepX < 0 ? sourceWidth - 1 : 0);
    // `skippedY` is a whole number of rows. 10 rows skipped of 8 source rows drawn 16 high are 5,
    // so the draw starts at row 5, or mirrored at 7 - 5 = 2.
    const int firstRow = RoundHalfAway(stepY < 0 ? source.bottom - 1 : source.top) +
                         stepY * static_cast<int>(std::int64_t{skippedY} * sourceHeight / height);
    // Worked out once, as all rows use the same columns. The first column already contains the
    // cut, so `skippedX` only sets the remainder.
    const std::vector<int> columns =
        ScaledPositions(firstColumn, stepX, skippedX, countX, width, sourceWidth, m_nWidth);
    const std::vector<int> rows = ScaledPositions(firstRow, stepY, skippedY, countY, height, sourceHeight, m_nHeight);

    std::vector<std::uint32_t> copy;
    const std::uint32_t* pixels = GetSource(target, copy);
    const RowFetchers& fetchers = GetFetchers();
    RowPainter painter(*pass);
    for (int i = 0; i < countY; ++i)
    {
        std::uint32_t* to = target.GetRow(y + i) + x;
        const std::uint32_t* from = pixels + std::ptrdiff_t{rows[i]} * m_nPitch;
        painter.PaintFetched(to, countX, {Truncate(left), Truncate(top) + i},
                             [&](int first, int part, std::uint32_t* buffer) {
                                 // `first` is where this part begins in the row, so the column
                                 // list is entered there.
                                 fetchers.columns(buffer, from, columns.data() + first, part);
                             });
    }
}

void CMemorySurface::PaintQuad(DrawFamily family, CSurface& target, const Quad& dest, const RectF& source,
                               std::uint32_t mode, int param)
{
    const std::optional<Pass> pass = FindDrawPass(family, DrawShape::Quad, mode & ~DrawMode::MirrorMask, param);
    if (!pass || !m_lpBits)
        return;
    const SurfaceLock lock(target);
    if (!lock)
        return;

    // Far outside any picture, and small enough for positions in 24.8 fixed point.
    const auto pixel = [](float position) { return std::clamp(Truncate(position), -(1 << 21), 1 << 21); };
    // The right and bottom corners name the last source pixel, not the one behind it: a source
    // from 0 to 64 gives 0 and 63.
    Rect corners{pixel(source.left), pixel(source.top), pixel(source.right - 1), pixel(source.bottom - 1)};
    // Exchanging the source corners mirrors the picture while the target shape stays as it is.
    if (mode & DrawMode::MirrorX)
        std::swap(corners.left, corners.right);
    if (mode & DrawMode::MirrorY)
        std::swap(corners.top, corners.bottom);

    const RectF& clip = target.GetClipRect();
    const int clipLeft = Truncate(std::ceil(clip.left));
    const int clipRight = Truncate(std::floor(clip.right));
    const int firstRow = Truncate(clip.top);
    // Rows are scanned from the truncated clip top but written from the rounded one. A top of 2.6
    // scans from row 2 and writes it to row 3, a shift of 1.
    const int rowShift = RoundHalfAway(clip.top) - firstRow;
    // The shift is taken off here so that the last row written is still on the surface.
    const int endRow = std::min(Truncate(std::ceil(clip.bottom)), target.GetPhysicalHeight() - rowShift);
    const QuadSpans spans = ScanQuad(dest, corners, firstRow, endRow);

    std::vector<std::uint32_t> copy;
    const std::uint32_t* pixels = GetSource(target, copy);
    const Point last{m_nWidth - 1, m_nHeight - 1};
    const RowFetchers& fetchers = GetFetchers();
    RowPainter painter(*pass);
    for (int line = 0; line < std::ssize(spans.rows); ++line)
    {
        const QuadSpan& span = spans.rows[line];
        if (span.IsEmpty())
            continue;
        // Both ends of a span belong to it, so pixels 10 to 13 make 4.
        const std::int64_t length = std::int64_t{span.right} + 1 - span.left;
        // The way through the source for one target pixel, in 1/256 of a source pixel. From 0 to
        // 63 * 256 over 64 pixels it is 252.
        const Point step{static_cast<int>((span.rightSource.x - span.leftSource.x) / length),
                         static_cast<int>((span.rightSource.y - span.leftSource.y) / length)};
        const int left = std::max(span.left, clipLeft);
        // `span.right` is the last pixel while `clipRight` is the one behind the last, hence the
        // 1.
        const int count = static_cast<int>(std::min<std::int64_t>(span.right + std::int64_t{1}, clipRight) - left);
        if (count < 1)
            continue;
        // Columns cut off at the left still move the source position, so the visible part shows
        // what it would show unclipped.
        const std::int64_t skipped = std::int64_t{left} - span.left;
        // 128 is half a source pixel, so the later shift by 8 rounds to the nearest pixel instead
        // of down.
        const Point from{static_cast<int>(span.leftSource.x + skipped * step.x + 128),
                         static_cast<int>(span.leftSource.y + skipped * step.y + 128)};

        // What begins and ends inside the picture stays inside it.
        const Rect picture{0, 0, m_nWidth * 256, m_nHeight * 256};
        // The steps are even, so checking the first pixel and the last, `count` - 1 steps on,
        // covers those between. Only then may fetchers.along be used: it is not told the size of
        // the picture and cannot stop at its edge.
        const bool isInside = picture.Contains(from.x, from.y) &&
                              picture.Contains(from.x + (count - 1) * step.x, from.y + (count - 1) * step.y);
        std::uint32_t* to = target.GetRow(spans.firstRow + line + rowShift) + left;
        painter.PaintFetched(to, count, {}, [&](int first, int part, std::uint32_t* buffer) {
            // Worked out anew from `first`, since the row can be asked for in parts.
            int u = from.x + first * step.x;
            int v = from.y + first * step.y;
            if (isInside)
                return fetchers.along(buffer, pixels, m_nPitch, u, v, step.x, step.y, part);
            // Positions outside show the nearest edge pixel: u = -300 gives -2 after the shift,
            // which becomes column 0.
            for (int i = 0; i < part; ++i, u += step.x, v += step.y)
                buffer[i] =
                    pixels[std::ptrdiff_t{std::clamp(v >> 8, 0, last.y)} * m_nPitch + std::clamp(u >> 8, 0, last.x)];
        });
    }
}

void CMemorySurface::PaintRotate(DrawFamily family, CSurface& target, const RectF& dest, const RectF& source,
                                 PointF center, const Rotation& rotation, std::uint32_t mode, int param)
{
    // Only the corners are turned; PaintQuad fills the shape between them. When the projection
    // gives no quad, nothing is drawn.
    if (const std::optional<ProjectedQuad> quad = ProjectQuad(dest, center, rotation))
        PaintQuad(family, target, ToStored(quad->corners), ToStored(source), mode, param);
}

void CMemorySurface::PaintFill(const RectF& area, std::uint32_t color, std::uint32_t mode, int param)
{
    const std::optional<Pass> pass = FindFillPass(color, mode, param);
    if (!pass || !m_lpBits)
        return;
    const RectF& clip = m_rcClip;
    const float left = std::max(area.left, clip.left);
    const float top = std::max(area.top, clip.top);
    // The count comes from the exact width, not from two rounded edges, so the size does not
    // change with the position: 2.5 to 6.5 starts at 3 and covers pixels 3 to 6.
    Run across{RoundHalfAway(left), 0, Truncate(std::min(area.right, clip.right) - left), 1};
    Run down{RoundHalfAway(top), 0, Truncate(std::min(area.bottom, clip.bottom) - top), 1};
    // Brings the runs back onto the surface after rounding.
    across.Limit(m_nWidth, across.count);
    down.Limit(m_nHeight, down.count);

    RowPainter painter(*pass);
    // The colour is part of the pass, so there is no source row to give.
    for (int i = 0; i < down.count; ++i)
        painter.Paint(GetRow(down.target + i) + across.target, nullptr, across.count,
                      {Truncate(left), Truncate(top) + i});
}

void CMemorySurface::PaintHLine(float x1, float x2, float y, const LineColor& color, std::uint32_t mode, int param)
{
    const std::optional<Pass> pass = FindLinePass(LineShape::Across, color.isGradient, color.start, mode, param);
    if (!pass || !m_lpBits || !IsLineInside(y, m_rcClip.top, m_rcClip.bottom))
        return;
    const Run run = LineRun(x1, x2, m_rcClip.left, m_rcClip.right, m_nWidth);
    std::uint32_t* first = GetRow(RoundHalfAway(y)) + run.target;
    // The other modes paint one flat colour even when a gradient is asked for.
    const bool isGradient = color.isGradient && (mode == DrawMode::Normal || mode == DrawMode::Add);
    PaintLinePixels(*pass, color, isGradient, run.count, [first](int i) { return first + i; });
}

void CMemorySurface::PaintVLine(float x, float y1, float y2, const LineColor& color, std::uint32_t mode, int param)
{
    const std::optional<Pass> pass = FindLinePass(LineShape::Down, color.isGradient, color.start, mode, param);
    if (!pass || !m_lpBits || !IsLineInside(x, m_rcClip.left, m_rcClip.right))
        return;
    const Run run = LineRun(y1, y2, m_rcClip.top, m_rcClip.bottom, m_nHeight);
    std::uint32_t* first = GetRow(run.target) + RoundHalfAway(x);
    // Only Normal has a gradient here; Add, which has one in PaintHLine, is flat in a line down.
    const bool isGradient = color.isGradient && mode == DrawMode::Normal;
    // Pixels of this line lie one pitch apart in memory.
    PaintLinePixels(*pass, color, isGradient, run.count,
                    [this, first](int i) { return first + std::ptrdiff_t{i} * m_nPitch; });
}

void CMemorySurface::PaintLine(float x1, float y1, float x2, float y2, const LineColor& color, std::uint32_t mode,
                               int param)
{
    const std::optional<Pass> pass = FindLinePass(LineShape::Slanted, color.isGradient, color.start, mode, param);
    if (!pass || !m_lpBits)
        return;

    // One pixel for each step along the longer axis. The steps whose pixels are inside follow each other.
    const std::int64_t dx = Truncate(std::abs(x2 - x1));
    // Lengths lose their fraction before the longer axis is chosen. At equal lengths the line
    // counts as steep, and y leads.
    const std::int64_t dy = Truncate(std::abs(y2 - y1));
    const bool isFlat = dx > dy;
    const std::int64_t steps = isFlat ? dx : dy;
    const std::int64_t rise = isFlat ? dy : dx;
    const Point start{Truncate(x1), Truncate(y1)};
    const Point direction{x2 < x1 ? -1 : 1, y2 < y1 ? -1 : 1};
    const auto pixelAt = [&](std::int64_t step) {
        // Rounds to the nearest pixel on the shorter axis. From (0, 0) to (4, 2), y is 0, 1, 1, 2,
        // 2. A line without length has the single step 0 and must not divide by it. 64 bits keep
        // the product of two long sides from overflowing.
        const std::int64_t side = steps == 0 ? 0 : (step * rise + steps / 2) / steps;
        return TPoint<std::int64_t>{start.x + direction.x * (isFlat ? step : side),
                                    start.y + direction.y * (isFlat ? side : step)};
    };

    // Rounding each edge up keeps exactly the whole positions inside: a clip rectangle from 2.5 to
    // 5.5 becomes 3 to 6, which leaves pixels 3, 4 and 5.
    const Rect clip{Truncate(std::ceil(m_rcClip.left)), Truncate(std::ceil(m_rcClip.top)),
                    Truncate(std::ceil(m_rcClip.right)), Truncate(std::ceil(m_rcClip.bottom))};
    const std::int64_t from = isFlat ? start.x : start.y;
    const std::int64_t low = isFlat ? clip.left : clip.top;
    const std::int64_t high = std::int64_t{isFlat ? clip.right : clip.bottom} - 1;
    const bool isRising = (isFlat ? direction.x : direction.y) > 0;
    // Leaves out the steps before and behind the clip rectangle, so a line that reaches far
    // outside costs no time there. Starting at -5 with columns 0 to 9 visible and 20 steps, steps
    // 5 to 14 remain.
    const std::int64_t firstStep = std::max<std::int64_t>(isRising ? low - from : from - high, 0);
    const std::int64_t lastStep = std::min(isRising ? high - from : from - low, steps);

    std::vector<std::uint32_t*> pixels;
    // The step range covers only the longer axis, so the other one is still checked for each
    // pixel.
    for (std::int64_t step = firstStep; step <= lastStep; ++step)
        if (const auto [x, y] = pixelAt(step); x >= clip.left && x < clip.right && y >= clip.top && y < clip.bottom)
            pixels.push_back(m_lpBits + y * m_nPitch + x);
    // Slanted lines are always passed on as flat, whatever `color` says about a gradient.
    PaintLinePixels(*pass, color, false, static_cast<int>(pixels.size()), [&pixels](int i) { return pixels[i]; });
}

bool CMemoryHalfSurface::Create(int width, int height, std::uint32_t type)
{
    // Halves are rounded down, so 5 becomes 2; a size of 1 becomes 0, which the base class raises
    // to 1.
    const bool isCreated = CMemorySurface::Create(width / 2, height / 2, type);
    // Must follow the base class's Create, which sets it to false.
    m_bHalf = true;
    return isCreated;
}

// Holds the lock for as long as the object lives, so the surface must outlive it. A null
// `m_lpSurface` means that locking failed.
CMemorySurfaceSupport::CMemorySurfaceSupport(CSurface& surface, LockFor use)
    : m_lpSurface(surface.Lock(use) ? &surface : nullptr)
{
    if (!m_lpSurface)
        return;
    m_lpBits = surface.GetBits();
    m_nPitch = surface.GetPitch();
    m_nWidth = surface.GetPhysicalWidth();
    m_nHeight = surface.GetPhysicalHeight();
    m_rcClip = surface.GetClipRect();
}

CMemorySurfaceSupport::~CMemorySurfaceSupport()
{
    // A lock that failed must not be given back.
    if (m_lpSurface)
        m_lpSurface->Unlock();
}
