/*
 * Draws one layer of a model and works out where its opaque pixels and collision shapes lie. All
 * three start from the position, zoom, angle and flips that the part already holds, so positions
 * must be up to date before a call. The mirroring of the frame owner is then applied on top, and
 * drawing takes in the owner's zoom as well. Opaque bounds are found by testing pixels and kept by
 * file name and pattern, so that only the first request for a pattern pays for the search.
 */
#include "dressup/model/DressUpParts.h"

#include "dressup/model/ModelMath.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"

#include <algorithm>
#include <unordered_map>

using namespace model;
using DrawMode::MirrorX;
using DrawMode::MirrorY;

namespace
{

// Edges are negated and exchanged, so left stays below right: {2, 0, 10, 5} under MirrorX becomes
// {-10, 0, -2, 5}. Applying the same flags twice restores the rectangle, which MeasureOpaqueBounds
// relies on.
Rect Mirrored(Rect rect, std::uint32_t flags)
{
    if (flags & MirrorX)
        rect = {-rect.right, rect.top, -rect.left, rect.bottom};
    if (flags & MirrorY)
        rect = {rect.left, -rect.bottom, rect.right, -rect.top};
    return rect;
}

// No pixel lies outside the pictures, however large a damaged file says that the pattern is.
Rect GetSearchArea(const ANIMEPATTERN& pattern)
{
    constexpr int kFarthest = 2048;
    return Mirrored(pattern.m_rcBound.Intersected({-kFarthest, -kFarthest, kFarthest, kFarthest}), pattern.m_nFlags);
}

Rect MeasureOpaqueBounds(CAnime& sprite, int pattern)
{
    sprite.LoadPatternSurfaces(pattern);
    const auto isClear = [&](const Rect& strip) {
        for (int y = strip.top; y < strip.bottom; ++y)
        {
            for (int x = strip.left; x < strip.right; ++x)
            {
                if (sprite.HitTestPixel(pattern, x, y, 0, 0))
                    return false;
            }
        }
        return true;
    };

    Rect r = GetSearchArea(sprite.Pattern(pattern));
    while (!r.IsEmpty() && isClear({r.left, r.top, r.left + 1, r.bottom}))
        ++r.left;
    // Only the first loop has to watch for an empty area. Once it stops on a column with an opaque
    // pixel, that pixel also stops the three loops below.
    if (r.IsEmpty())
        return {};
    while (isClear({r.left, r.top, r.right, r.top + 1}))
        ++r.top;
    while (isClear({r.right - 1, r.top, r.right, r.bottom}))
        --r.right;
    while (isClear({r.left, r.bottom - 1, r.right, r.bottom}))
        --r.bottom;
    // The search ran in the mirrored space of the pattern; the result goes back to the unmirrored
    // one, and GetCorners applies the pattern's flags again.
    return Mirrored(r, sprite.Pattern(pattern).m_nFlags);
}

// Measuring reads pixels, so it is done once for each pattern of each file.
std::vector<std::optional<Rect>>& GetKnownBounds(const CAnime& sprite)
{
    // Parts keep pointers to these vectors. Adding other files does not move the values of an
    // unordered_map, but erasing an entry would leave such pointers dangling.
    static std::unordered_map<std::string, std::vector<std::optional<Rect>>> known;
    return known[sprite.GetFileName()];
}

Point ToPoint(PointF origin, PointF offset)
{
    // The sum is truncated, not its terms: 1.6 and 1.6 give 3, where truncating each first would
    // give 2.
    return {Truncate(origin.x + offset.x), Truncate(origin.y + offset.y)};
}

} // namespace

bool CDressUpParts::IsDrawn() const
{
    if (!m_isVisible || m_sprite->GetPatternCount() == 0 || (m_frameOwner && !m_frameOwner->m_isVisible))
        return false;
    // An overlay depends on its parent being visible and ignores m_isHiddenByChild, which only
    // takes plain parts out of the picture.
    return m_isHost ? m_parent && m_parent->m_isVisible : !m_isHiddenByChild;
}

void CDressUpParts::Draw(CSurface& target, float x, float y, int zoomX, int zoomY, int angle, std::uint32_t flags,
                         int alpha)
{
    if (!IsDrawn())
        return;

    // Facing reverses the part's own angle and the caller's, but not the inherited one: 30, 10 and
    // 5 give -35 when mirrored.
    int turn = (m_facing ? -(m_angle + angle) : m_angle + angle) + m_inheritedAngle;
    PointF place = m_position;
    Point zoom{zoomX, zoomY};
    if (const CDressUpParts* owner = m_frameOwner)
    {
        const auto placeOnAxis = [](float own, float owners, int ownerZoom, bool isFlipped, int unitZoom) {
            // The owner's zoom and flip act on the distance to the owner. With the part at 30, the
            // owner at 10 and half zoom, the part moves to 20, or to 0 when flipped.
            const float distance = (own - owners) * float(ownerZoom) / kWhole;
            const float moved = isFlipped ? owners - distance : owners + distance;
            return moved + (moved - own) * float(unitZoom - kWhole) / kWhole;
        };
        place = {placeOnAxis(m_position.x, owner->m_position.x, owner->m_zoom.x, owner->m_flipX, zoomX),
                 placeOnAxis(m_position.y, owner->m_position.y, owner->m_zoom.y, owner->m_flipY, zoomY)};
        zoom = {Times(zoomX, owner->m_zoom.x), Times(zoomY, owner->m_zoom.y)};
        flags ^= (owner->m_flipX ? MirrorX : 0) | (owner->m_flipY ? MirrorY : 0);
        // A mirror on one axis reverses the sense of rotation; mirrors on both axes amount to a
        // half turn and leave it alone.
        if (owner->m_flipX != owner->m_flipY)
            turn = -turn;
    }
    place = {place.x + x, place.y + y};
    zoom = {Times(m_zoom.x, zoom.x), Times(m_zoom.y, zoom.y)};
    // A drawing mode chosen by the caller wins; mirror bits do not count as one.
    if (m_alpha != kWhole && (flags & ~DrawMode::MirrorMask) == 0)
        flags |= DrawMode::Alpha;
    flags ^= GetFlipFlags();
    alpha = Times(alpha, m_alpha);

    CAnime& sprite = GetAnime();
    if (m_cropMargins == Rect{})
    {
        sprite.DrawRotated(target, m_patternFrame, place.x, place.y, zoom.x, zoom.y, {Reduced(turn)}, flags, alpha);
        return;
    }
    const Rect& bound = sprite.Pattern(m_patternFrame).m_rcBound;
    const Rect shown{bound.left + m_cropMargins.left, bound.top + m_cropMargins.top, bound.right - m_cropMargins.right,
                     bound.bottom - m_cropMargins.bottom};
    sprite.DrawRotatedClipped(target, m_patternFrame, place.x, place.y, shown, zoom.x, zoom.y, Reduced(turn), flags,
                              alpha);
}

Rect CDressUpParts::GetOpaqueBounds()
{
    CAnime& sprite = GetAnime();
    const bool isOwn = &sprite == m_sprite.get();
    if (isOwn && !m_opaqueBounds)
        m_opaqueBounds = &GetKnownBounds(sprite);
    // The cached pointer belongs to the part's own sprite. While the default part's sprite is in
    // use its table is looked up by name, or bounds of the wrong file would be returned.
    std::vector<std::optional<Rect>>& known = isOwn ? *m_opaqueBounds : GetKnownBounds(sprite);
    if (m_patternFrame >= static_cast<int>(known.size()))
        known.resize(sprite.GetPatternCount());
    if (!known[m_patternFrame])
        known[m_patternFrame] = MeasureOpaqueBounds(sprite, m_patternFrame);
    return *known[m_patternFrame];
}

PartCorners CDressUpParts::GetCorners()
{
    if (!HasPatternFrame())
        return {};
    const Rect bounds = GetOpaqueBounds();
    // The stored bounds are unmirrored, so the pattern's own flags join the part's here; equal
    // flags cancel out.
    const std::uint32_t mirror = GetFlipFlags() ^ GetAnime().Pattern(m_patternFrame).m_nFlags;
    const float scaleX = float(m_zoom.x) / (mirror & MirrorX ? -kWhole : kWhole);
    const float scaleY = float(m_zoom.y) / (mirror & MirrorY ? -kWhole : kWhole);
    const Turn turn(GetDerivedAngle());
    const auto corner = [&](int x, int y) {
        const Point point = ToPoint(m_position, turn({float(x) * scaleX, float(y) * scaleY}));
        // The owner's mirror comes last and negates the finished coordinate, so x 12 becomes -12.
        return Point{m_frameOwner && m_frameOwner->m_flipX ? -point.x : point.x,
                     m_frameOwner && m_frameOwner->m_flipY ? -point.y : point.y};
    };
    return {corner(bounds.left, bounds.top), corner(bounds.right, bounds.top), corner(bounds.right, bounds.bottom),
            corner(bounds.left, bounds.bottom)};
}

PartCorners CDressUpNullObjectParts::GetCorners()
{
    constexpr float kReach = 65536;
    const Turn turn(GetDerivedAngle());
    const auto along = [&](float x, float y) { return ToPoint(GetPosition(), turn({x, y})); };
    PartCorners points{along(-kReach, 0), along(kReach, 0), along(0, -kReach), along(0, kReach)};
    // The ends of an axis lie opposite each other around the position, so exchanging coordinates
    // mirrors it there: x 95 and 105 around 100 become 105 and 95.
    for (const int pair : {0, 2})
    {
        if (GetFlipFlags() & MirrorX)
            std::swap(points[pair].x, points[pair + 1].x);
        if (GetFlipFlags() & MirrorY)
            std::swap(points[pair].y, points[pair + 1].y);
    }
    return points;
}

bool CDressUpParts::GetCollisionShapes(collision::CShapeList& shapes, int channel, std::uint32_t flags, Point zoom,
                                       int angle) const
{
    return GetAnime().GetCollisionShape(shapes, m_patternFrame, channel, flags, zoom.x, zoom.y, kWhole, angle);
}

bool CDressUpParts::CollectShapes(collision::CShapeList& shapes, int channel) const
{
    // Move and the flips act on a whole list, so the part's shapes get their own; otherwise shapes
    // already collected from other parts would shift too.
    collision::CShapeList own;
    if (!GetCollisionShapes(own, channel, GetFlipFlags(), m_zoom, Reduced(GetDerivedAngle())))
        return false;
    own.Move(Truncate(m_position.x), Truncate(m_position.y), 0);
    // The flip follows the move, so that the offset from the model's origin is mirrored along with
    // the shapes.
    if (m_frameOwner && m_frameOwner->m_flipX)
        own.FlipX();
    if (m_frameOwner && m_frameOwner->m_flipY)
        own.FlipY();
    shapes.Add(own);
    return true;
}
