/*
 * Scales, blurs and tiles pictures. BltSmooth uses Stretch to weigh each source pixel by how much
 * of it a target pixel covers; DrawBlur keeps running sums in ChannelSums and slides them along
 * with Window, so a larger radius does not mean more additions per pixel. Both work on pixels in
 * memory: they call Prepare on the two surfaces, then lock them, and draw nothing when a lock
 * fails. DrawWrap touches no pixels and splits its rectangles into DrawStretch calls.
 */
#include "engine/graphics/Surface.h"

#include <algorithm>
#include <array>
#include <cmath>

// The draws that mix many source pixels into one, and the one that goes round the source's edges.

namespace
{

// The pixels of a rectangle that lie on a picture.
Rect WholePixels(const RectF& rect, Point size)
{
    return Rect{Truncate(rect.left), Truncate(rect.top), Truncate(rect.right), Truncate(rect.bottom)}.Intersected(
        {0, 0, size.x, size.y});
}

// Only pixels that lie wholly within the clip rectangle count: 2.3 to 7.8 becomes 3 to 7, the end
// excluded. Cutting to the stored size keeps the row accesses of the callers inside the target.
Rect InsideClip(const CSurface& surface)
{
    const RectF& clip = surface.GetClipRect();
    return WholePixels({std::ceil(clip.left), std::ceil(clip.top), clip.right, clip.bottom}, surface.GetStoredSize());
}

// The source positions that target pixel `index` covers on one axis.
struct Stretch
{
    // With start 0 and scale 2.5, pixel 1 covers 2.5 to 5: First is 2, End is 5, and the weights
    // of pixels 2, 3 and 4 are 0.5, 1 and 1.
    double from;
    double to;

    Stretch(double start, double scale, int index) : from(start + index * scale), to(start + (index + 1) * scale) {}

    // First and End are clamped to the picture, so a stretch that lies beside it gives an empty
    // loop.
    int First(int size) const { return std::clamp(Truncate(std::floor(from)), 0, size); }
    int End(int size) const { return std::clamp(Truncate(std::ceil(to)), 0, size); }
    double WeightOf(int pixel) const { return std::min(to, pixel + 1.0) - std::max(from, double(pixel)); }
};

// Sums of the four bytes of many pixels, with alpha in channel 3. The sums are unsigned, so only
// what was added before may be taken away, or they wrap round.
struct ChannelSums
{
    std::array<std::uint64_t, 4> channels{};

    void Add(std::uint32_t pixel)
    {
        for (int i = 0; i < 4; ++i)
            channels[i] += pixel >> i * 8 & 0xFF;
    }
    void Remove(std::uint32_t pixel)
    {
        for (int i = 0; i < 4; ++i)
            channels[i] -= pixel >> i * 8 & 0xFF;
    }
    void operator+=(const ChannelSums& other)
    {
        for (int i = 0; i < 4; ++i)
            channels[i] += other.channels[i];
    }
    void operator-=(const ChannelSums& other)
    {
        for (int i = 0; i < 4; ++i)
            channels[i] -= other.channels[i];
    }
};

// The positions within `radius` of a centre that only moves on, limited to a range.
struct Window
{
    int from;
    int to;
    int end;
    int radius;

    Window(int first, int last, int reach) : from(first), to(first), end(last), radius(reach) {}

    // Entering comes before leaving, so a position that a jump passes over is added and then taken
    // away, and the sums stay right. For 0 to 10 with radius 2, a first move to 7 enters 0 to 9
    // and drops 0 to 4, which leaves five. No position ever enters twice, so the centre must not
    // go back.
    template <class Enter, class Leave>
    void MoveTo(int center, Enter enter, Leave leave)
    {
        while (to < end && to <= center + radius)
            enter(to++);
        while (from < to && from < center - radius)
            leave(from++);
    }
    int Count() const { return to - from; }
};

} // namespace

void CSurface::BltSmooth(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode, int param)
{
    // Only the normal mode is averaged here, as the loop below writes its result over the target
    // without blending.
    if (mode != DrawMode::Normal)
        return BltStretch(target, dest, source, mode, param);
    Prepare();
    target.Prepare();
    const int width = Truncate(dest.Width());
    const int height = Truncate(dest.Height());
    if (width < 1 || height < 1 || source.IsEmpty())
        return;
    const SurfaceLock lock(*this, LockFor::Reading);
    const SurfaceLock targetLock(target);
    if (!lock || !targetLock)
        return;

    const int left = Truncate(dest.left);
    const int top = Truncate(dest.top);
    const double scaleX = double(source.Width()) / width;
    const double scaleY = double(source.Height()) / height;
    // Clipping limits the loops only; the source position is still counted from `left` and `top`,
    // so a clipped picture does not shift.
    const Rect visible = InsideClip(target).Intersected({left, top, left + width, top + height});
    for (int y = visible.top; y < visible.bottom; ++y)
    {
        const Stretch rows(source.top, scaleY, y - top);
        for (int x = visible.left; x < visible.right; ++x)
        {
            const Stretch columns(source.left, scaleX, x - left);
            std::array<double, 4> sums{};
            double total = 0;
            for (int row = rows.First(m_nHeight); row < rows.End(m_nHeight); ++row)
                for (int column = columns.First(m_nWidth); column < columns.End(m_nWidth); ++column)
                {
                    const double weight = rows.WeightOf(row) * columns.WeightOf(column);
                    const std::uint32_t pixel = GetRow(row)[column];
                    for (int i = 0; i < 4; ++i)
                        sums[i] += weight * (pixel >> i * 8 & 0xFF);
                    total += weight;
                }
            // The target pixel lies beside the picture and keeps its value. Dividing by the weight
            // found, not by the full area, keeps border pixels from darkening when the source
            // reaches over the edge.
            if (total <= 0)
                continue;
            std::uint32_t mean = 0;
            for (int i = 0; i < 4; ++i)
                mean |= static_cast<std::uint32_t>(std::lround(sums[i] / total)) << i * 8;
            target.GetRow(y)[x] = mean;
        }
    }
}

// Writes over the target, alpha included, in an area that is larger than the source by the radius
// on each side. The target has to be another surface: a row is read again when it leaves the
// window and must hold the same bytes as when it entered.
void CSurface::DrawBlur(CSurface& target, float x, float y, const RectF& source, int radiusX, int radiusY)
{
    Prepare();
    target.Prepare();
    constexpr int largest = 1 << 20; // farther than any picture reaches
    // A negative radius counts as 0. The upper limit keeps the rectangle below within int and
    // `whole` near 2^42, so the sums fit into 64 bits.
    radiusX = std::clamp(radiusX, 0, largest);
    radiusY = std::clamp(radiusY, 0, largest);
    const Rect area = WholePixels(source, GetStoredSize());
    const SurfaceLock lock(*this, LockFor::Reading);
    const SurfaceLock targetLock(target);
    if (area.IsEmpty() || !lock || !targetLock)
        return;

    // Sums over the rows of the window for each column; over the columns for each pixel.
    const Point shift{RoundHalfAway(x - radiusX) + radiusX - area.left,
                      RoundHalfAway(y - radiusY) + radiusY - area.top};
    // Leads from source to target coordinates. What is rounded is the corner of the grown picture:
    // x = 0.5 with radius 3 gives -2.5, rounded to -3, and so a source corner at 0.
    const Rect grown{area.left - radiusX, area.top - radiusY, area.right + radiusX, area.bottom + radiusY};
    const Rect visible = InsideClip(target).Intersected(grown.Shifted(shift.x, shift.y));
    const std::uint64_t whole = (2 * std::uint64_t(radiusX) + 1) * (2 * std::uint64_t(radiusY) + 1);
    std::vector<ChannelSums> columns(area.Width());
    Window rows(area.top, area.bottom, radiusY);
    for (int row = visible.top; row < visible.bottom; ++row)
    {
        // `change` is captured by value because it is a parameter of forRow and would be gone when
        // the returned function runs.
        const auto forRow = [&](auto change) {
            return [&, change](int sourceRow) {
                const std::uint32_t* pixels = GetRow(sourceRow) + area.left;
                for (std::size_t i = 0; i < columns.size(); ++i)
                    change(columns[i], pixels[i]);
            };
        };
        rows.MoveTo(row - shift.y, forRow([](ChannelSums& sums, std::uint32_t pixel) { sums.Add(pixel); }),
                    forRow([](ChannelSums& sums, std::uint32_t pixel) { sums.Remove(pixel); }));

        // Starts anew for each row, since a Window cannot go back, while `rows` and `columns`
        // carry on from row to row.
        ChannelSums sums;
        Window across(0, area.Width(), radiusX);
        for (int column = visible.left; column < visible.right; ++column)
        {
            const int center = column - shift.x - area.left;
            across.MoveTo(
                center, [&](int i) { sums += columns[i]; }, [&](int i) { sums -= columns[i]; });
            const std::uint64_t count = std::uint64_t(across.Count()) * rows.Count();
            if (count == 0)
                continue;
            // Alpha is divided by the full window and the colours by the pixels that lie on the
            // picture, so edges fade out without turning dark. One opaque white pixel with radius
            // 1 gives alpha 255 / 9 = 28 but colours of 255.
            std::uint32_t mean = static_cast<std::uint32_t>(sums.channels[3] / whole) << 24;
            for (int i = 0; i < 3; ++i)
                mean |= static_cast<std::uint32_t>(sums.channels[i] / count) << i * 8;
            target.GetRow(row)[column] = mean;
        }
    }
}

void CSurface::DrawBlurAll(CSurface& target, float x, float y, int radiusX, int radiusY)
{
    DrawBlur(target, x, y, GetRect(), radiusX, radiusY);
}

void CSurface::DrawWrap(CSurface& target, const RectF& dest, const RectF& source, std::uint32_t mode, int param)
{
    // The part of one axis up to the edge of the picture, and what goes on at its beginning.
    struct Part
    {
        float from, to;
        float sourceFrom, sourceTo;
    };
    // Moves the start into the picture first: with size 100, 250 to 330 becomes 50 to 130, and -30
    // to 20 becomes 70 to 120. Two parts at most come out, so the source should not be longer than
    // the picture, or the second part can reach past the edge.
    const auto split = [](float from, float to, float sourceFrom, float sourceTo, float size) {
        const float turns = std::floor(sourceFrom / size) * size;
        sourceFrom -= turns;
        sourceTo -= turns;
        if (sourceTo <= size)
            return std::vector<Part>{{from, to, sourceFrom, sourceTo}};
        // Splits the target in proportion, so both parts keep one scale: for 50 to 130, 50 of 80
        // source pixels lie before the edge, and the first part gets 5/8 of the target.
        const float edge = from + (size - sourceFrom) * (to - from) / (sourceTo - sourceFrom);
        return std::vector<Part>{{from, edge, sourceFrom, size}, {edge, to, 0, sourceTo - size}};
    };

    // An empty picture would make `split` divide by zero.
    const RectF whole = GetRect();
    if (whole.IsEmpty() || source.IsEmpty())
        return;
    for (const Part& row : split(dest.top, dest.bottom, source.top, source.bottom, whole.bottom))
        for (const Part& column : split(dest.left, dest.right, source.left, source.right, whole.right))
            DrawStretch(target, {column.from, row.from, column.to, row.to},
                        {column.sourceFrom, row.sourceFrom, column.sourceTo, row.sourceTo}, mode, param);
}
