/*
 * Paints shapes in software. A Path is a set of closed outlines, with curves already broken into
 * straight lines; Cover works out how much of each pixel it covers, and Fill may soften that, asks
 * a Brush for the colour and blends it in. Pictures hold floating-point colours multiplied by
 * their alpha, while Color and the brushes use plain ones; Mix and At convert between the two.
 * Pixels makes bytes at the end. Randomness comes from seeds and places alone, so painting again
 * gives the same picture.
 */
#include "sampledata/art/Paint.h"

#include <algorithm>
#include <cmath>

namespace paint
{
namespace
{

constexpr int kCurveSteps = 12; // straight lines in place of one curve

// Each step can be undone, so different inputs give different results. 0 stays 0.
inline std::uint32_t Scramble(std::uint32_t value)
{
    value = (value ^ value >> 16) * 0x7FEB352Du;
    value = (value ^ value >> 15) * 0x846CA68Bu;
    return value ^ value >> 16;
}

std::uint32_t ScrambleRow(int y, std::uint32_t seed)
{
    // The row is mixed on its own first, so that a loop over x does this once and HashAt adds the
    // column.
    return Scramble(static_cast<std::uint32_t>(y) + seed * 0x85EBCA77u);
}

// A random number for each place, 0 to 1.
inline float HashAt(int x, std::uint32_t rowSeed)
{
    // The upper 24 bits fit a float exactly, and dividing by the largest of them lets the result
    // reach 1.
    return static_cast<float>(Scramble(static_cast<std::uint32_t>(x) * 0x9E3779B1u ^ rowSeed) >> 8) / 16777215.0f;
}

// Mean of the `2 * radius + 1` values around each of `count`; beyond the ends lies nothing.
void BoxBlur(float* values, int count, std::ptrdiff_t stride, int radius, std::vector<float>& copy)
{
    // The results overwrite the input, but the running sum still needs the old values when they
    // leave the window.
    copy.resize(count);
    for (int i = 0; i < count; ++i)
        copy[i] = values[i * stride];
    float sum = 0;
    // Holds the first `radius` values; the loop adds the one that completes the window.
    for (int i = 0; i < std::min(radius, count); ++i)
        sum += copy[i];
    for (int i = 0; i < count; ++i)
    {
        if (i + radius < count)
            sum += copy[i + radius];
        if (i > radius)
            sum -= copy[i - radius - 1];
        // Divides by the full window even at the ends, so values fade towards the border. With
        // radius 1, the values 0, 3, 0 become 1, 1, 1.
        values[i * stride] = sum / static_cast<float>(2 * radius + 1);
    }
}

// Three box blurs are nearly a bell curve.
void Soften(float* values, int width, int height, int channels, float softness)
{
    // Three passes spread a value by three times this radius. A softness of 4.5 gives 2 and so
    // spreads by 6; the margin in Picture::Fill must be at least that wide.
    const int radius = std::max(1, static_cast<int>(std::lround(softness / 3)));
    const std::ptrdiff_t pitch = static_cast<std::ptrdiff_t>(width) * channels;
    std::vector<float> copy;
    for (int pass = 0; pass < 3; ++pass)
        for (int channel = 0; channel < channels; ++channel)
        {
            // The same blur serves rows and columns: along a row the next value is `channels`
            // away, along a column a whole row.
            for (int y = 0; y < height; ++y)
                BoxBlur(values + y * pitch + channel, width, channels, radius, copy);
            for (int x = 0; x < width; ++x)
                BoxBlur(values + x * channels + channel, height, pitch, radius, copy);
        }
}

// How much of each pixel a shape covers.
//
// An edge adds to each row that it crosses: what it covers in the columns it touches, and its height to
// everything right of them. The running sum of a row is the cover.
class Cover
{
public:
    Cover(const Path& shape, int margin, int pictureWidth, int pictureHeight)
    {
        // The limit comes before the conversion, since a float beyond the range of int has no
        // defined result.
        const auto whole = [](float value) { return static_cast<int>(std::floor(std::clamp(value, -1e6f, 1e6f))); };
        const RectF bounds = shape.Bounds();
        // The right side gets 2 more: one because the end is exclusive, one for the column behind
        // the last that is touched, where an edge may still add its rest. The area reaches past
        // the picture by the margin, so that what lies just outside still softens into it.
        m_area = Rect{whole(bounds.left) - margin, whole(bounds.top) - margin, whole(bounds.right) + margin + 2,
                      whole(bounds.bottom) + margin + 2}
                     .Intersected({-margin, -margin, pictureWidth + margin, pictureHeight + margin});
        m_values.resize(static_cast<std::size_t>(m_area.Width()) * m_area.Height());
        for (const std::vector<PointF>& outline : shape.Outlines())
            for (std::size_t i = 0; i < outline.size(); ++i)
                AddEdge(outline[i], outline[(i + 1) % outline.size()]);
        for (int y = 0; y < m_area.Height(); ++y)
        {
            float sum = 0;
            for (float& value : std::span(Row(y), m_area.Width()))
            {
                sum += value;
                // The sign tells the direction of an outline and does not matter by itself. Two
                // outlines of opposite direction cancel to 0 and leave a hole; two of the same
                // direction add up to 2 and are cut to 1.
                value = std::min(std::abs(sum), 1.0f);
            }
        }
    }

    const Rect& Area() const { return m_area; }
    float* Row(int y) { return m_values.data() + static_cast<std::size_t>(y) * m_area.Width(); }

private:
    void AddEdge(PointF from, PointF to)
    {
        // A level edge has no height to add, and its slope would divide by zero.
        if (from.y == to.y)
            return;
        // Kept before the ends are swapped, because afterwards all edges run down.
        const float direction = from.y < to.y ? 1.0f : -1.0f;
        if (from.y > to.y)
            std::swap(from, to);
        const float left = from.x - static_cast<float>(m_area.left);
        const float top = from.y - static_cast<float>(m_area.top);
        const float bottom = std::min(to.y - static_cast<float>(m_area.top), static_cast<float>(m_area.Height()));
        const float slope = (to.x - from.x) / (to.y - from.y);
        // Cuts the edge at the borders of rows. From (2, 0.5) to (4, 2.5) it gives heights 0.5, 1
        // and 0.5, with x going 2, 2.5, 3.5, 4. What lies above or below the area is left out.
        for (float y = std::max(top, 0.0f); y < bottom;)
        {
            const int row = static_cast<int>(y);
            const float next = std::min(static_cast<float>(row + 1), bottom);
            AddSlice(Row(row), left + (y - top) * slope, left + (next - top) * slope, (next - y) * direction);
            y = next;
        }
    }

    // The piece of an edge that lies in one row, from x0 to x1.
    void AddSlice(float* row, float x0, float x1, float height) const
    {
        if (x0 > x1)
            std::swap(x0, x1);
        const float width = static_cast<float>(m_area.Width());
        if (x0 < 0)
        {
            // What lies left of the area still covers everything to its right, so its height
            // counts in full from column 0. From -1 to 3, a quarter of the height goes there.
            const float outside = x1 <= 0 ? height : height * x0 / (x0 - x1);
            row[0] += outside;
            height -= outside;
            x0 = 0;
        }
        if (x1 > width)
        {
            // What lies right of the area covers nothing in it, so that share of the height is
            // dropped.
            height *= std::max(width - x0, 0.0f) / (x1 - x0);
            x1 = width;
        }
        // What the edge covers from the left end up to a place.
        const auto coveredUpTo = [=](float place) {
            if (place <= x0)
                return 0.0f;
            // While the edge is being crossed the cover grows with the square, behind it evenly.
            // An upright edge has x0 equal to x1 and takes the second way, so nothing is divided
            // by zero.
            return place < x1 ? height * (place - x0) * (place - x0) / (2 * (x1 - x0))
                              : height * (place - (x0 + x1) / 2);
        };
        float before = 0;
        for (int x = static_cast<int>(x0); x < m_area.Width(); ++x)
        {
            const float cover = coveredUpTo(static_cast<float>(x + 1)) - coveredUpTo(static_cast<float>(x));
            // Stores the change from the column before, because the constructor sums the row up.
            // An upright edge at 2.25 with height 1 adds 0.75 to column 2 and 0.25 to column 3,
            // which sums to 0.75 and then 1.
            row[x] += cover - before;
            before = cover;
            // From here on the cover no longer changes, so there is nothing more to add.
            if (static_cast<float>(x) >= x1)
                break;
        }
    }

    Rect m_area;
    std::vector<float> m_values;
};

std::vector<PointF> RoundThrough(std::span<const PointF> points, bool isClosed)
{
    const int count = static_cast<int>(points.size());
    // A closed line takes its neighbours from the other end; an open one repeats its first and
    // last point.
    const auto at = [&](int i) { return points[isClosed ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
    std::vector<PointF> curve;
    for (int i = 0; i < (isClosed ? count : count - 1); ++i)
    {
        const PointF a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int step = 0; step < kCurveSteps; ++step)
        {
            const float t = static_cast<float>(step) / kCurveSteps;
            const auto blend = [t](float p, float q, float r, float s) {
                // A Catmull-Rom curve from q to r: it passes through both, and p and s set its
                // direction there.
                return q + t / 2 * (r - p + t * (2 * p - 5 * q + 4 * r - s + t * (3 * (q - r) + s - p)));
            };
            curve.push_back({blend(a.x, b.x, c.x, d.x), blend(a.y, b.y, c.y, d.y)});
        }
    }
    // The steps stop short of the end of a piece, which is the start of the next; an open line has
    // no next piece. It needs at least one point.
    if (!isClosed)
        curve.push_back(points.back());
    return curve;
}

} // namespace

// The colour is not multiplied by its alpha. 0xFF8000 gives 1, 0.502 and 0.
Color Hex(std::uint32_t rgb, float alpha)
{
    const auto channel = [rgb](int shift) { return static_cast<float>(rgb >> shift & 0xFF) / 255; };
    return {channel(16), channel(8), channel(0), alpha};
}

Color Mix(const Color& from, const Color& to, float part)
{
    const auto mix = [part](float a, float b) { return a + (b - a) * part; };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

float Ease(float from, float to, float x)
{
    // The ends must differ, but `from` may be the larger, and then the result falls as x grows. A
    // quarter of the way gives 0.156, half of it 0.5.
    const float t = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

Gradient::Gradient(std::initializer_list<Color> colors)
{
    for (const Color& color : colors)
        m_stops.push_back(
            {static_cast<float>(m_stops.size()) / std::max(static_cast<float>(colors.size()) - 1, 1.0f), color});
}

Color Gradient::At(float place) const
{
    // Finds the first stop beyond the place, so the stops must be in rising order and there must
    // be at least one. Places outside take the nearest end, and of two stops at one place the
    // later wins from there on.
    const auto next = std::ranges::upper_bound(m_stops, place, {}, &Stop::place);
    if (next == m_stops.begin())
        return m_stops.front().color;
    if (next == m_stops.end())
        return m_stops.back().color;
    const Stop& last = *std::prev(next);
    return Mix(last.color, next->color, (place - last.place) / (next->place - last.place));
}

Brush Linear(PointF from, PointF to, Gradient gradient)
{
    const PointF way{to.x - from.x, to.y - from.y};
    const float length = way.x * way.x + way.y * way.y;
    // Projects the place on the line, so moving across the line changes nothing. From (0, 0) to
    // (10, 0), the place (5, 7) gives 50 / 100 = 0.5. The gradient is copied into the brush.
    return [=](float x, float y) { return gradient.At(((x - from.x) * way.x + (y - from.y) * way.y) / length); };
}

Brush Vertical(float top, float bottom, Gradient gradient)
{
    return Linear({0, top}, {0, bottom}, std::move(gradient));
}

Brush Radial(PointF center, float radius, Gradient gradient)
{
    return [=](float x, float y) { return gradient.At(std::hypot(x - center.x, y - center.y) / radius); };
}

float Dice::Next()
{
    // The state wraps around at 32 bits, which the method counts on. Its low bits follow a short
    // pattern, so the result is scrambled before use.
    m_state = m_state * 747796405u + 2891336453u;
    // Divides by one more than the largest value, so the result stays below 1, unlike that of
    // HashAt.
    return static_cast<float>(Scramble(m_state) >> 8) / 16777216.0f;
}

float Noise(float x, float y, std::uint32_t seed)
{
    // Rounds down for negative places too; plain conversion would make the cells around 0 run into
    // each other.
    const int column = static_cast<int>(std::floor(x));
    const int row = static_cast<int>(std::floor(y));
    // Level at both ends, so that no creases show where one cell meets the next.
    const auto curve = [](float t) { return t * t * (3 - 2 * t); };
    const float u = curve(x - static_cast<float>(column));
    const float v = curve(y - static_cast<float>(row));
    // Blends the random values at the two corners of the cell on one line; the lines above and
    // below are then blended by v. The result stays within 0 to 1.
    const auto along = [&](int line) {
        const std::uint32_t rowSeed = ScrambleRow(line, seed);
        const float left = HashAt(column, rowSeed);
        return left + (HashAt(column + 1, rowSeed) - left) * u;
    };
    const float top = along(row);
    return top + (along(row + 1) - top) * v;
}

float Cloudy(float x, float y, int octaves, std::uint32_t seed)
{
    float sum = 0;
    float weights = 0;
    float weight = 1;
    for (int i = 0; i < octaves; ++i)
    {
        // A seed of its own for each layer keeps their patterns from repeating one another.
        sum += weight * Noise(x, y, seed + static_cast<std::uint32_t>(i));
        weights += weight;
        weight /= 2;
        // Turned a little each time, so that the hills do not stand in rows.
        const float turned = 1.6f * x - 1.2f * y;
        y = 1.2f * x + 1.6f * y;
        x = turned;
    }
    // Three layers weigh 1.75 together; dividing by that brings the sum back to 0 to 1. At least
    // one layer is needed.
    return sum / weights;
}

Path& Path::MoveTo(float x, float y)
{
    // Starts a new outline. LineTo and CurveTo go on with the last one, so a path built by hand
    // must begin here.
    m_outlines.push_back({{x, y}});
    return *this;
}

Path& Path::LineTo(float x, float y)
{
    m_outlines.back().push_back({x, y});
    return *this;
}

Path& Path::CurveTo(float x1, float y1, float x2, float y2, float x, float y)
{
    // A copy, since LineTo may move the points in memory. It is already in the outline, so the
    // steps begin at 1, and the last one lands exactly on the end.
    const PointF from = m_outlines.back().back();
    for (int step = 1; step <= kCurveSteps; ++step)
    {
        const float t = static_cast<float>(step) / kCurveSteps;
        const float s = 1 - t;
        const auto blend = [=](float a, float b, float c, float d) {
            return s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
        };
        LineTo(blend(from.x, x1, x2, x), blend(from.y, y1, y2, y));
    }
    return *this;
}

Path& Path::Add(const Path& other)
{
    // The outlines stay separate and keep their directions, which decides whether an overlap is
    // filled or becomes a hole.
    m_outlines.insert(m_outlines.end(), other.m_outlines.begin(), other.m_outlines.end());
    return *this;
}

Path Path::Polygon(std::span<const PointF> points)
{
    Path path;
    path.m_outlines.emplace_back(points.begin(), points.end());
    return path;
}

Path Path::Blob(std::span<const PointF> points)
{
    return Polygon(RoundThrough(points, true));
}

Path Path::Rectangle(const RectF& area, float roundness)
{
    const auto& [l, t, r, b] = area;
    if (roundness <= 0)
        return Polygon({{l, t}, {r, t}, {r, b}, {l, b}});
    // No more than half of either side: an area of 100 by 20 with roundness 15 is rounded by 10.
    const float round = std::min({roundness, area.Width() / 2, area.Height() / 2});
    const float arm = round * 0.45f; // a quarter circle as a curve
    return Path()
        .MoveTo(l + round, t)
        .LineTo(r - round, t)
        .CurveTo(r - arm, t, r, t + arm, r, t + round)
        .LineTo(r, b - round)
        .CurveTo(r, b - arm, r - arm, b, r - round, b)
        .LineTo(l + round, b)
        .CurveTo(l + arm, b, l, b - arm, l, b - round)
        .LineTo(l, t + round)
        .CurveTo(l, t + arm, l + arm, t, l + round, t);
}

Path Path::Ellipse(PointF center, float radiusX, float radiusY)
{
    // Large shapes get more corners: a radius of 2 gives 12, 30 gives 38, and from 192 on it stays
    // at 200.
    const int count = std::clamp(static_cast<int>(std::max(radiusX, radiusY)) + 8, 12, 200);
    std::vector<PointF> points;
    for (int i = 0; i < count; ++i)
    {
        const float angle = static_cast<float>(i) * 2 * kPi / static_cast<float>(count);
        points.push_back({center.x + radiusX * std::cos(angle), center.y + radiusY * std::sin(angle)});
    }
    return Polygon(points);
}

Path Path::Stroke(std::span<const PointF> points, std::initializer_list<float> widths)
{
    const int count = static_cast<int>(points.size());
    const float* const width = widths.begin();
    std::vector<PointF> outline;
    // Along one side, around the end, and back on the other side.
    for (int side = 0; side < 2; ++side)
        for (int i = 0; i < count; ++i)
        {
            const int here = side == 0 ? i : count - 1 - i;
            const PointF from = points[std::max(here - 1, 0)];
            const PointF to = points[std::min(here + 1, count - 1)];
            // Spreads the widths evenly over the points, whatever their distances. With five
            // points and the widths 4 and 8, the middle point lies at 0.5 and gets 6.
            const float place = static_cast<float>(here) / static_cast<float>(std::max(count - 1, 1)) *
                                static_cast<float>(widths.size() - 1);
            const int stop = std::min(static_cast<int>(place), static_cast<int>(widths.size()) - 1);
            const int next = std::min(stop + 1, static_cast<int>(widths.size()) - 1);
            const float half = std::lerp(width[stop], width[next], place - static_cast<float>(stop)) / 2;
            // Square to the line from the point before to the point after, so that corners are
            // shared between both directions.
            const float angle = std::atan2(to.y - from.y, to.x - from.x) + (side == 0 ? -kPi / 2 : kPi / 2);
            // The last point of either side gets half a circle, which closes the far end on the
            // way out and the near end on the way back. Very thin ends stay pointed, and a single
            // point becomes a dot.
            const int round = i == count - 1 && half > 0.05f ? 8 : 0;
            for (int turn = 0; turn <= round; ++turn)
            {
                const float at = angle + (round ? kPi * static_cast<float>(turn) / static_cast<float>(round) : 0);
                outline.push_back({points[here].x + half * std::cos(at), points[here].y + half * std::sin(at)});
            }
        }
    return Polygon(outline);
}

namespace
{

template <class Change>
Path Changed(const Path& path, Change change)
{
    Path changed;
    for (std::vector<PointF> outline : path.Outlines())
    {
        std::ranges::transform(outline, outline.begin(), change);
        changed.Add(Path::Polygon(outline));
    }
    return changed;
}

} // namespace

Path Path::Moved(float dx, float dy) const
{
    return Changed(*this, [=](PointF p) { return PointF{p.x + dx, p.y + dy}; });
}

Path Path::Scaled(PointF center, float scaleX, float scaleY) const
{
    // If just one of the scales is negative, the outlines also change direction, which matters
    // when the path is added to another.
    return Changed(*this, [=](PointF p) {
        return PointF{center.x + (p.x - center.x) * scaleX, center.y + (p.y - center.y) * scaleY};
    });
}

Path Path::Turned(PointF center, float angle) const
{
    const float c = std::cos(angle);
    const float s = std::sin(angle);
    return Changed(*this, [=](PointF p) {
        const PointF way{p.x - center.x, p.y - center.y};
        // y grows downwards, so a positive angle turns clockwise on the screen: a point to the
        // right goes below after a quarter turn.
        return PointF{center.x + way.x * c - way.y * s, center.y + way.x * s + way.y * c};
    });
}

Path Path::Reversed() const
{
    Path path = *this;
    for (std::vector<PointF>& outline : path.m_outlines)
        std::ranges::reverse(outline);
    return path;
}

RectF Path::Bounds() const
{
    // Without points the bounds stay inside out, with the left side right of the right one.
    RectF bounds{1e9f, 1e9f, -1e9f, -1e9f};
    for (const std::vector<PointF>& outline : m_outlines)
        for (const PointF& point : outline)
            bounds = {std::min(bounds.left, point.x), std::min(bounds.top, point.y), std::max(bounds.right, point.x),
                      std::max(bounds.bottom, point.y)};
    return bounds;
}

std::vector<PointF> Curve(std::span<const PointF> points)
{
    return RoundThrough(points, false);
}

Picture::Picture(int width, int height)
    : m_width(width), m_height(height), m_pixels(static_cast<std::size_t>(width) * height)
{
}

void Picture::Mix(Pixel& below, const Color& above, float cover, Blend blend)
{
    // `above` is a plain colour, so it is multiplied by its alpha here. Half transparent red over
    // an empty pixel gives red 0.5 and alpha 0.5.
    const float alpha = above.a * cover;
    const float color[] = {above.r, above.g, above.b};
    const float rest = 1 - alpha;
    for (int i = 0; i < 3; ++i)
        switch (blend)
        {
        case Blend::Over:
            below[i] = below[i] * rest + color[i] * alpha;
            break;
        case Blend::Inside:
            // Weighted by the alpha that is there: nothing appears on empty pixels, and the alpha
            // stays as it is.
            below[i] = below[i] * rest + color[i] * alpha * below[3];
            break;
        case Blend::Behind:
            below[i] += color[i] * alpha * (1 - below[3]);
            break;
        case Blend::Add:
            below[i] += color[i] * alpha * below[3];
            break;
        case Blend::Multiply:
            below[i] *= rest + color[i] * alpha;
            break;
        case Blend::Erase:
            below[i] *= rest;
            break;
        }
    // Comes after the colours, because they are worked out with the old alpha. Inside, Add and
    // Multiply do not change it.
    if (blend == Blend::Over)
        below[3] = below[3] * rest + alpha;
    else if (blend == Blend::Behind)
        below[3] += alpha * (1 - below[3]);
    else if (blend == Blend::Erase)
        below[3] *= rest;
}

void Picture::Fill(const Path& shape, const Brush& brush, float softness, Blend blend)
{
    // Leaves room for the full spread of Soften, which goes at most 1.5 beyond the softness, or 3
    // if that is small.
    const int margin = softness > 0 ? static_cast<int>(std::ceil(softness)) + 3 : 0;
    Cover cover(shape, margin, m_width, m_height);
    const Rect area = cover.Area();
    if (softness > 0 && !area.IsEmpty())
        Soften(cover.Row(0), area.Width(), area.Height(), 1, softness);
    const Rect part = area.Intersected({0, 0, m_width, m_height});
    for (int y = part.top; y < part.bottom; ++y)
    {
        // Moved so that it is indexed with the x of the picture, though the area may begin
        // elsewhere.
        const float* const row = cover.Row(y - area.top) - area.left;
        for (int x = part.left; x < part.right; ++x)
            if (row[x] > 0.001f)
                Mix(m_pixels[static_cast<std::size_t>(y) * m_width + x],
                    brush(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f), row[x], blend);
    }
}

void Picture::Fill(const Brush& brush, Blend blend)
{
    for (int y = 0; y < m_height; ++y)
        for (int x = 0; x < m_width; ++x)
            Mix(m_pixels[static_cast<std::size_t>(y) * m_width + x],
                brush(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f), 1, blend);
}

void Picture::Draw(const Picture& picture, float opacity, Blend blend, int x, int y)
{
    const Rect part = Rect{x, y, x + picture.m_width, y + picture.m_height}.Intersected({0, 0, m_width, m_height});
    for (int row = part.top; row < part.bottom; ++row)
        for (int column = part.left; column < part.right; ++column)
            Mix(m_pixels[static_cast<std::size_t>(row) * m_width + column], picture.At(column - x, row - y), opacity,
                blend);
}

void Picture::Glow(PointF center, float radius, const Color& color)
{
    const Brush light = [=](float x, float y) {
        const float distance = std::hypot(x - center.x, y - center.y) / radius;
        // Corners of pixels at the rim can lie beyond the radius; without the limit the square
        // would turn that into light again.
        const float rest = std::max(1 - distance, 0.0f);
        return color.Faded(rest * rest * (0.6f + 0.4f * rest));
    };
    // Adds light without adding alpha, so empty parts of the picture stay empty.
    Fill(Path::Ellipse(center, radius, radius), light, 0, Blend::Add);
}

void Picture::Blur(float radius)
{
    // Blurs all four channels alike. As colours are multiplied by alpha, empty pixels do not
    // darken their neighbours. The borders of the picture fade, since nothing lies beyond them.
    Soften(m_pixels.data()->data(), m_width, m_height, 4, radius);
}

Picture Picture::WithoutSame(const Picture& other) const
{
    Picture rest = *this;
    // Compares exactly, so a pixel must have come about in the same way in both pictures to count
    // as the same. Both must have the same size.
    for (std::size_t i = 0; i < m_pixels.size(); ++i)
        if (m_pixels[i] == other.m_pixels[i])
            rest.m_pixels[i] = {};
    return rest;
}

Color Picture::At(int x, int y) const
{
    const Pixel& pixel = m_pixels[static_cast<std::size_t>(y) * m_width + x];
    // An empty pixel has no colour to recover, and dividing by its alpha would fail.
    if (pixel[3] <= 0)
        return {0, 0, 0, 0};
    return {pixel[0] / pixel[3], pixel[1] / pixel[3], pixel[2] / pixel[3], pixel[3]};
}

std::vector<std::uint32_t> Picture::Pixels() const
{
    std::vector<std::uint32_t> pixels;
    pixels.reserve(m_pixels.size());
    for (int y = 0; y < m_height; ++y)
    {
        // The seed is fixed, so the grain stays in place from one frame of a movie to the next.
        const std::uint32_t rowSeed = ScrambleRow(y, 1);
        for (int x = 0; x < m_width; ++x)
        {
            const Color color = At(x, y);
            const float grain = HashAt(x, rowSeed);
            const auto channel = [](float value, float rounding) {
                return static_cast<std::uint32_t>(std::clamp(value, 0.0f, 1.0f) * 255 + rounding);
            };
            // Rounds by chance to hide steps in soft gradients: 100.25 becomes 101 at about a
            // quarter of the places and 100 at the others. Black gets no grain, and the limit
            // catches 255 plus a grain of 1.
            const auto shade = [&](float value) { return std::min(channel(value, value > 0 ? grain : 0), 255u); };
            pixels.push_back(channel(color.a, 0.5f) << 24 | shade(color.r) << 16 | shade(color.g) << 8 |
                             shade(color.b));
        }
    }
    return pixels;
}

} // namespace paint
