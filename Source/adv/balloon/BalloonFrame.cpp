/*
 * Paints the body of a balloon into a new surface. PaintBalloonFrame picks a method of
 * FramePainter by type, and GetBalloonShape supplies the measures that it works with. Each method
 * fills areas first and draws strokes or corners over them. The outlines share m_pen, the end of
 * the last stroke: it has to be set before the first StrokeTo, and each stroke moves it on. Random
 * numbers place the points, so painting the same type and size twice gives different pictures.
 */
#include "adv/balloon/BalloonFrame.h"

#include "base/FixedMath.h"
#include "base/FloatRect.h"
#include "base/Random.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"

#include <cassert>
#include <cstdlib>
#include <functional>

namespace
{

// Rows are in the order of BalloonType, as in kPaint, and columns in that of BalloonShape. Speech
// and Rough have the same measures and differ only in the method that paints them.
constexpr BalloonShape BalloonTypeTable[BalloonType::Count] = {
    {25, 10, 10, 10, 100, 100, 4, 2}, {25, 10, 10, 0, 100, 100, 1, -1}, {25, 10, 10, 10, 100, 100, 0, 3},
    {25, 10, 10, 10, 100, 100, 4, 2}, {20, 2, 10, 10, 100, 100, 5, 2},
};

constexpr std::uint32_t kWhite = 0xFFFFFFFF;
constexpr std::uint32_t kBlack = 0xFF000000;
constexpr int kLongestBulge = 300; // a longer edge gets two
constexpr int kBulgeStray = 25;

// The limit must not be 0. For the shapes painted with it, the table keeps margin / 4 and jitter
// above that.
int Below(int limit)
{
    return Rand() % limit;
}

// Outlines run clockwise. Each stroke is the pattern stretched from one point to the next, and cut to its own piece of
// the border.
class FramePainter
{
public:
    FramePainter(CSurface& surface, CAnime* strokes, const BalloonShape& shape)
        : m_surface(surface), m_strokes(strokes), m_shape(shape), m_width(surface.GetWidth()),
          m_height(surface.GetHeight())
    {
    }

    void PaintSpeech();
    void PaintShout();
    void PaintRough();
    void PaintBox();

private:
    enum class Edge
    {
        Top,
        Right,
        Bottom,
        Left,
    };

    void Fill(const Rect& area, std::uint32_t color);
    void FillInside();
    void StrokeTo(Edge edge, Point to);
    void DrawStroke(Point from, Point to);
    void BulgeTo(Edge edge, int x);
    void StrokeJitteredOutline();
    Point GetJitteredPoint(Edge edge, int along) const;

    CSurface& m_surface;
    CAnime* const m_strokes;
    const BalloonShape& m_shape;
    const int m_width;
    const int m_height;
    Point m_pen;
};

// Near the middle between two places.
int StrayBetween(int from, int to)
{
    // Strays by up to 25 to either side: between 100 and 300 the result lies from 175 to 225.
    return (from + to) / 2 - Below(2 * kBulgeStray + 1) + kBulgeStray;
}

void FramePainter::Fill(const Rect& area, std::uint32_t color)
{
    m_surface.FillRect(ToFloat(area), color, DrawMode::Normal, 256);
}

void FramePainter::FillInside()
{
    const int margin = m_shape.margin;
    Fill({margin, margin, m_width - margin, m_height - margin}, kWhite);
}

// Edges must be walked clockwise, the top to the right and the bottom to the left, or the clip
// rectangle would be reversed. A Speech stroke along the top from 100 to 180 is cut to x 100 to
// 180 and y 0 to 26, so neighbours do not paint over each other.
void FramePainter::StrokeTo(Edge edge, Point to)
{
    const int margin = m_shape.margin + 1; // no seam between the border and the inside
    const Rect clips[] = {
        {m_pen.x, 0, to.x, margin},
        {m_width - margin, m_pen.y, m_width, to.y},
        {to.x, m_height - margin, m_pen.x, m_height},
        {0, to.y, margin, m_pen.y},
    }; // by Edge
    m_surface.SetClipRect(ToFloat(clips[static_cast<int>(edge)].Intersected({0, 0, m_width, m_height})));
    DrawStroke(m_pen, to);
    m_surface.ResetClipRect();
    m_pen = to;
}

// The pattern is centered halfway between the points and scaled alike in both directions, so a
// longer stroke is also thicker. A way of 150 with a strokeLength of 100 gives 150 * 256 / 100 =
// 384, one and a half times the size. Without patterns nothing is drawn, yet StrokeTo still moves
// the pen.
void FramePainter::DrawStroke(Point from, Point to)
{
    if (!m_strokes)
        return;
    const Point way{to.x - from.x, to.y - from.y};
    const std::int64_t stretch = std::int64_t{FixedLength(way.x, way.y)} * 256 / m_shape.strokeLength;
    const int scale = static_cast<int>((stretch + kFixedOne / 2) / kFixedOne);
    const int angle = FixedAtan2(way.x, way.y) * 8 / 45;
    m_strokes->DrawRotated(m_surface, m_shape.strokePattern, (from.x + to.x) / 2, (from.y + to.y) / 2, scale, scale,
                           {angle});
}

// Along the top or the bottom, out to the border and back.
void FramePainter::BulgeTo(Edge edge, int x)
{
    // Taken once, since the pen leaves this line for the apex and has to come back to it.
    const int y = m_pen.y;
    const auto bulge = [&](int end) {
        const int apex = StrayBetween(m_pen.x, end);
        const int depth = Below(m_shape.margin / 2);
        StrokeTo(edge, {apex, edge == Edge::Top ? depth : m_height - depth});
        StrokeTo(edge, {end, y});
    };
    // The pen moves with each bulge, so the second starts where the first ended. From 10 to 410
    // the way is 400, and the first bulge ends between 185 and 235.
    if (std::abs(x - m_pen.x) > kLongestBulge)
        bulge(StrayBetween(m_pen.x, x));
    bulge(x);
}

// Both sides lean the same way.
void FramePainter::PaintSpeech()
{
    // Every corner stays within the border of 25. A topLeft of 5 leans by 1 and puts bottomLeft at
    // 11 to 16; a topLeft of 20 leans by -1 and puts it at 9 to 14. The limits on the right are
    // chosen to the same end.
    const int margin = m_shape.margin;
    const int half = margin / 2;
    const int quarter = margin / 4;
    const int topLeft = Below(margin);
    const int lean = topLeft < half ? 1 : -1;
    const int topRight = m_width - (lean > 0 ? 0 : half) - Below(half);
    const int bottomLeft = topLeft + (quarter + Below(quarter)) * lean;
    const int bottomRight = topRight - (quarter + Below(quarter)) * lean;

    FillInside();
    // Starting at the bottom left lets the last bulge close the outline at the same point.
    m_pen = {bottomLeft, m_height - margin};
    StrokeTo(Edge::Left, {topLeft, margin});
    BulgeTo(Edge::Top, topRight);
    StrokeTo(Edge::Right, {bottomRight, m_height - margin});
    BulgeTo(Edge::Bottom, bottomLeft);
}

// `along` counts clockwise from the start of the edge, so it runs leftwards on the bottom and
// upwards on the left. On a bottom 300 wide with a jitter of 10, along 90 gives an x from 200 to
// 209.
Point FramePainter::GetJitteredPoint(Edge edge, int along) const
{
    const int x = Below(m_shape.jitter);
    const int y = Below(m_shape.jitter);
    const int inset = m_shape.inset;
    const Point points[] = {
        {along + x, y + inset},
        {m_width - x - inset, along + y},
        {m_width + x - along - m_shape.jitter, m_height - y - inset},
        {x + inset, m_height + y - along - m_shape.jitter},
    }; // by Edge
    return points[static_cast<int>(edge)];
}

// The four corners are fixed, so that the edges meet; only the points between them stray. A side
// of 310 with jitter 10 and segment 100 has a length of 300 and a count of 5: points near 60, 120,
// 180 and 240, then the corner.
void FramePainter::StrokeJitteredOutline()
{
    const int corner = m_shape.jitter + m_shape.inset;
    const auto strokeEdge = [&](Edge edge, int side, Point end) {
        const int length = side - m_shape.jitter;
        const int count = length / m_shape.segment + 2;
        for (int point = 1; point < count; ++point)
            StrokeTo(edge, GetJitteredPoint(edge, length * point / count));
        StrokeTo(edge, end);
    };
    m_pen = {corner, corner};
    strokeEdge(Edge::Top, m_width, {m_width - corner, corner});
    strokeEdge(Edge::Right, m_height, {m_width - corner, m_height - corner});
    strokeEdge(Edge::Bottom, m_width, {corner, m_height - corner});
    strokeEdge(Edge::Left, m_height, {corner, corner});
}

void FramePainter::PaintRough()
{
    FillInside();
    StrokeJitteredOutline();
}

// The strokes are black: they bite the spikes out of a white sheet.
void FramePainter::PaintShout()
{
    const int near = m_shape.jitter + m_shape.inset;
    const int far = m_shape.jitter - m_shape.inset;
    Fill({0, 0, m_width, m_height}, kWhite);
    // The strokes are clipped to start and end at the corner points, so they never reach these
    // four squares, which have to be blackened by hand.
    Fill({0, 0, near, near}, kBlack);
    Fill({m_width - far, 0, m_width, near}, kBlack);
    Fill({0, m_height - far, near, m_height}, kBlack);
    Fill({m_width - far, m_height - far, m_width, m_height}, kBlack);
    StrokeJitteredOutline();
}

// Here strokePattern is a corner, not a stroke: one picture, mirrored into all four corners of a
// white sheet. Without patterns the sheet stays a plain rectangle.
void FramePainter::PaintBox()
{
    Fill({0, 0, m_width, m_height}, kWhite);
    if (!m_strokes)
        return;
    const int corner = m_shape.strokePattern;
    m_strokes->Draw(m_surface, corner, 0, 0);
    m_strokes->Draw(m_surface, corner, m_width, 0, DrawMode::MirrorX);
    m_strokes->Draw(m_surface, corner, 0, m_height, DrawMode::MirrorY);
    m_strokes->Draw(m_surface, corner, m_width, m_height, DrawMode::MirrorMask);
}

} // namespace

// The range is only asserted, so callers must have checked the type. The reference is to a
// constant table and stays valid, which FramePainter relies on.
const BalloonShape& GetBalloonShape(int type)
{
    assert(type >= 0 && type < BalloonType::Count);
    return BalloonTypeTable[type];
}

std::shared_ptr<CSurface> PaintBalloonFrame(int type, Point size, CAnime* strokes)
{
    // Thought and Rough share a method; their strokes and tails differ by the table.
    static constexpr void (FramePainter::*kPaint[BalloonType::Count])() = {
        &FramePainter::PaintSpeech, &FramePainter::PaintShout, &FramePainter::PaintRough, &FramePainter::PaintRough,
        &FramePainter::PaintBox};

    // It has to be a render target because the painter draws into it. If it cannot be made, null
    // goes back to the caller and nothing is painted.
    std::shared_ptr<CSurface> surface =
        CreateSurfaceShared(size.x, size.y, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (surface)
    {
        FramePainter painter(*surface, strokes, GetBalloonShape(type));
        std::invoke(kPaint[type], painter);
    }
    return surface;
}
