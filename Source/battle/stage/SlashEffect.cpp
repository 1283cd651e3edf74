/*
 * Turns successive blade positions into a fading trail that can also hit. AddBlade pairs each
 * position with the one before it, and AddBand cuts the turn between them into edges, makes a
 * collision quad from each neighbouring pair and has QuadPainter colour it. Each band adds one
 * entry to m_pictures and one to m_shapes, and Update removes them in pairs; the two deques must
 * stay in step. Painting happens once, so Draw only blends finished pictures with their remaining
 * life.
 */
#include "battle/stage/SlashEffect.h"

#include "battle/object/BattleMath.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/Trace.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <utility>

namespace
{

using Blade = CSpmSlashEffect::Blade;

constexpr int kDegreesPerStep = 10;
constexpr int kLargestPicture = 2048;

// The blade at one moment of its way through a frame.
struct Edge
{
    Point inner;
    Point outer;
    int degrees;
    int intensity; // 256 = the ramp as it is
};

// Works in 64 bits and cuts fractions off: from 10 to 0, part 1 of 3 gives 7. With a whole of 0
// the answer is `to`, which covers sides and spans of a single pixel.
int Between(int from, int to, int part, int whole)
{
    return whole > 0 ? static_cast<int>(from + (std::int64_t{to} - from) * part / whole) : to;
}

Edge GetEdge(const Blade& from, const Blade& to, int step, int steps, double fade)
{
    const Point root{Between(from.root.x, to.root.x, step, steps), Between(from.root.y, to.root.y, step, steps)};
    const int angle = Between(from.angle, to.angle, step, steps);
    const int length = Between(from.length, to.length, step, steps);
    // The inner end lies startPercent of the length from the root: length 200 and 25 percent give
    // 50.
    const int start = Between(0, length, Between(from.startPercent, to.startPercent, step, steps), 100);
    const auto at = [&](int distance) {
        const Point way = MoveAlong(distance, ToTableAngle(angle));
        return Point{root.x + way.x, root.y + way.y};
    };
    // The older edge starts one frame's fade darker, so that it meets the previous band, which has
    // faded meanwhile at the normal rate. With a fade of 32 and two steps the intensities are 224,
    // 240 and 256.
    return {at(start), at(length), ToWhole(angle), 256 - static_cast<int>(fade - fade * step / steps)};
}

Rect GetBounds(std::span<const Edge> edges)
{
    // Right and bottom are exclusive, hence the + 1; even a blade of length 0 gets a picture of
    // one pixel. There must be at least one edge.
    Rect bounds{edges[0].inner.x, edges[0].inner.y, edges[0].inner.x + 1, edges[0].inner.y + 1};
    for (const Edge& edge : edges)
        for (const Point point : {edge.inner, edge.outer})
            bounds = {std::min(bounds.left, point.x), std::min(bounds.top, point.y),
                      std::max(bounds.right, point.x + 1), std::max(bounds.bottom, point.y + 1)};
    return bounds;
}

// As much of that size as there is memory for.
std::shared_ptr<CSurface> MakePicture(const Rect& bounds)
{
    // Both sides are limited alike and the limit halves after each failure. A smaller picture
    // keeps the top left part of the band, and the painter skips what lies beyond it.
    for (int limit = kLargestPicture; limit > 0; limit /= 2)
        if (auto surface = CreateSurfaceShared(std::min(bounds.Width(), limit), std::min(bounds.Height(), limit),
                                               SurfaceType::Texture))
            return surface;
    return nullptr;
}

std::uint32_t MixColors(std::uint32_t from, std::uint32_t to, int part, int whole)
{
    // Mixes each of the three low bytes by itself and leaves the top byte 0; Fill sets that one.
    std::uint32_t color = 0;
    for (const int shift : {0, 8, 16})
        color |= Between(from >> shift & 255, to >> shift & 255, part, whole) << shift;
    return color;
}

// Fills the quad between two edges, line by line across the blade, with the colours that its outline has there.
class QuadPainter
{
public:
    // The surface is locked; `corner` is its place on the map.
    QuadPainter(CSurface& surface, Point corner, std::span<const std::uint32_t> ramp)
        : m_surface(surface), m_corner(corner), m_ramp(ramp)
    {
    }

    void Paint(const Edge& from, const Edge& to)
    {
        // Lines are rows near 0 and 180 degrees, columns near 90 and 270: 180 gives 225 / 90 = 2,
        // even, so rows; 90 gives 135 / 90 = 1, so columns.
        m_isByRows = Wrap(to.degrees + 45, 360) / 90 % 2 == 0;
        m_spans.assign(m_isByRows ? m_surface.GetPhysicalHeight() : m_surface.GetPhysicalWidth(), {});
        const int last = static_cast<int>(m_ramp.size()) - 1;
        // The corners go round the quad, inner to outer and back, so that the four sides close.
        // The ramp runs along the blade, the intensity from one edge to the other.
        const Corner corners[] = {{from.inner, 0, from.intensity},
                                  {from.outer, last, from.intensity},
                                  {to.outer, last, to.intensity},
                                  {to.inner, 0, to.intensity}};
        for (int i = 0; i < 4; ++i)
            Outline(corners[i], corners[(i + 1) % 4]);
        for (std::size_t line = 0; line < m_spans.size(); ++line)
            Fill(static_cast<int>(line), m_spans[line]);
    }

private:
    struct Corner
    {
        Point place;
        int rampIndex;
        int intensity;
    };

    struct Span
    {
        bool isCrossed = false;
        int first = 0;
        int last = 0;
        std::uint32_t firstColor = 0;
        std::uint32_t lastColor = 0;
    };

    void Outline(const Corner& from, const Corner& to)
    {
        // One step for each pixel of the longer axis leaves no line between the ends out. A side
        // whose ends coincide still marks its one pixel.
        const int steps = std::max(std::abs(to.place.x - from.place.x), std::abs(to.place.y - from.place.y));
        for (int step = 0; step <= steps; ++step)
        {
            const int x = Between(from.place.x, to.place.x, step, steps) - m_corner.x;
            const int y = Between(from.place.y, to.place.y, step, steps) - m_corner.y;
            const std::uint32_t color = MixColors(0, m_ramp[Between(from.rampIndex, to.rampIndex, step, steps)],
                                                  Between(from.intensity, to.intensity, step, steps), 256);
            m_isByRows ? Cross(y, x, color) : Cross(x, y, color);
        }
    }

    void Cross(int line, int place, std::uint32_t color)
    {
        // Only the line is checked here. A place outside the picture is still recorded, because
        // Fill needs the true ends of the span to mix its colours.
        if (line < 0 || std::size_t(line) >= m_spans.size())
            return;
        Span& span = m_spans[line];
        if (!span.isCrossed)
            span = {true, place, place, color, color};
        else if (place < span.first)
            std::tie(span.first, span.firstColor) = std::pair(place, color);
        else if (place > span.last)
            std::tie(span.last, span.lastColor) = std::pair(place, color);
    }

    void Fill(int line, const Span& span)
    {
        const int size = m_isByRows ? m_surface.GetPhysicalWidth() : m_surface.GetPhysicalHeight();
        // Clipping changes only which pixels are written; the mix still counts from the unclipped
        // first place, so a cut picture keeps its gradient.
        for (int place = std::max(span.first, 0); span.isCrossed && place <= span.last && place < size; ++place)
        {
            std::uint32_t& pixel = m_isByRows ? m_surface.GetRow(line)[place] : m_surface.GetRow(place)[line];
            pixel = 0xFF000000 | MixColors(span.firstColor, span.lastColor, place - span.first, span.last - span.first);
        }
    }

    CSurface& m_surface;
    const Point m_corner;
    const std::span<const std::uint32_t> m_ramp;
    bool m_isByRows = false;
    std::vector<Span> m_spans;
};

std::vector<std::uint32_t> ReadTopRow(CSurface& picture)
{
    std::vector<std::uint32_t> colors;
    picture.CopyFromPixels(colors, {0, 0, float(picture.GetWidth()), 1});
    return colors;
}

std::vector<std::uint32_t> LoadRamp(const std::string& file)
{
    // A file with another ending is tried as a picture first and, if that fails, as a sprite. If
    // nothing loads the ramp stays empty, and AddBand then makes shapes without painting.
    if (!file.ends_with(".spm"))
        if (const auto picture = LoadSurfaceByName(file, SurfaceType::Texture))
            return ReadTopRow(*picture);
    if (const auto sprite = LoadAnimeShared(file))
        if (CSurface* picture = sprite->EnsureSurface(0))
            return ReadTopRow(*picture);
    Trace("%sのオープンに失敗 (CSpmSlashEffect::CSpmSlashEffect)", file.c_str());
    return {};
}

} // namespace

CSlashEffect::CSlashEffect()
{
    m_nLayer = Layer::Battle;
}

void CSlashEffect::GetShapes(collision::CShapeList& shapes) const
{
    shapes.Clear();
    for (const collision::CShapeList& band : m_shapes)
        shapes.Add(band);
}

// A life of 256 lasts `frames` updates at time rate 1: 8 frames lose 32 each. The lower bound of 1
// prevents a division by zero.
CSpmSlashEffect::CSpmSlashEffect(const std::string& file, int frames)
    : m_ramp(LoadRamp(file)), m_fade(256.0 / std::max(frames, 1))
{
}

void CSpmSlashEffect::Update()
{
    for (Picture& picture : m_pictures)
        picture.life -= m_timeRate * m_fade;
    // All pieces start with the same life and lose the same amount, so the oldest runs out first
    // and checking the front is enough.
    while (!m_pictures.empty() && m_pictures.front().life <= 0)
    {
        m_pictures.pop_front();
        m_shapes.pop_front();
    }
}

void CSpmSlashEffect::Draw(CSurface& target, int x, int y)
{
    if (!m_bEnabled)
        return;
    for (const auto& [surface, position, life] : m_pictures)
        surface->DrawAll(target, position.x + x, position.y + y, DrawMode::Add, Truncate(life));
}

void CSpmSlashEffect::AddBlade(int rootX, int rootY, int tipX, int tipY, int startPercent)
{
    const Point way{tipX - rootX, tipY - rootY};
    const Blade blade{{rootX, rootY}, FixedAtan2(way.x, way.y) % kFixedTurn, GetDistance(way.x, way.y), startPercent};
    // After a restart there is nothing to connect to; the first blade is only remembered, and the
    // band starts with the second.
    if (!std::exchange(m_restarts, false))
    {
        // The blade has turned the shorter way round.
        Blade turned = blade;
        // From 350 to 10 degrees the difference is -340, so the new angle becomes 370 and the band
        // covers 20 degrees. m_previous keeps the angle before this shift, so it does not grow
        // with each turn.
        const int turn = blade.angle - m_previous.angle;
        turned.angle += turn < -kFixedTurn / 2 ? kFixedTurn : turn > kFixedTurn / 2 ? -kFixedTurn : 0;
        AddBand(m_previous, turned);
    }
    m_previous = blade;
}

void CSpmSlashEffect::AddBand(const Blade& from, const Blade& to)
{
    // A turn of 35 degrees gives 3 steps; below 20 degrees there is one, which also avoids a
    // division by zero in GetEdge.
    const int steps = std::max(std::abs(ToWhole(from.angle - to.angle)) / kDegreesPerStep, 1);
    std::vector<Edge> edges;
    for (int step = 0; step <= steps; ++step)
        edges.push_back(GetEdge(from, to, step, steps, m_fade));

    const Rect bounds = GetBounds(edges);
    const auto surface = MakePicture(bounds);
    // Leaves before either deque grows, so this piece is neither drawn nor able to hit.
    if (!surface)
    {
        TraceDetail("斬撃用サーフェースの作成に失敗");
        return;
    }
    m_pictures.push_back({surface, {bounds.left, bounds.top}});
    collision::CShapeList& shapes = m_shapes.emplace_back();

    const SurfaceLock lock(*surface);
    QuadPainter painter(*surface, {bounds.left, bounds.top}, m_ramp);
    for (int step = 1; step <= steps; ++step)
    {
        const Edge& before = edges[step - 1];
        const Edge& after = edges[step];
        // The points go round the quad. One that SetFromQuad turns down adds no shape, yet is
        // still painted.
        if (collision::CShapeList quad; quad.SetFromQuad(before.inner, before.outer, after.outer, after.inner))
            shapes.Add(quad);
        // Without the lock the pixels cannot be written, and Paint needs at least one ramp colour
        // to index; the shapes depend on neither.
        if (lock && !m_ramp.empty())
            painter.Paint(before, after);
    }
}
