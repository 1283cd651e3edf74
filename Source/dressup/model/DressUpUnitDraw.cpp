/*
 * Draws the posed unit, either part by part straight onto the target or by way of one composed
 * picture. Draw drops a unit outside the clip area, then chooses between the outline surface, the
 * work surface and DrawAllParts; where a surface cannot be had, the parts are drawn directly. Both
 * surfaces hold the unit unzoomed and unturned, and DrawPicture applies zoom, angle, mode and
 * alpha to the whole. The work surface is kept from draw to draw until m_dirty is set or its
 * content is lost. m_workOffset and m_workSize describe it, so they count only after
 * UpdateWorkSurface has returned true.
 */
#include "dressup/model/DressUpUnit.h"

#include "dressup/model/DressUpItem.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/ModelMath.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"

#include <algorithm>
#include <limits>

using namespace model;

// Where and how the unit is drawn.
struct CDressUpUnit::Placing
{
    float x = 0;
    float y = 0;
    int zoomX = kWhole;
    int zoomY = kWhole;
    int angle = 0;
    std::uint32_t flags = DrawMode::Normal;
    int alpha = kWhole;
};

namespace
{

constexpr std::uint32_t kWorkSurfaceType = SurfaceType::Texture | SurfaceType::RenderTarget;
constexpr int kWorkMargin = 4;
constexpr int kWorkSizeStep = 256; // so that a new pose seldom needs a new surface
constexpr int kLargestWorkSize = 4096;
constexpr int kWeaponSlots[] = {9, 10};

// In these modes parts that overlap would show through each other, or be changed twice.
bool NeedsWorkSurface(std::uint32_t flags, int alpha)
{
    constexpr std::uint32_t kBlendingModes = 0x1C6FC0;
    // Dark is settled before the mask is looked at, whatever other bits are set: alpha 256 draws
    // directly, 255 goes through the work surface. Light turns the test round, directly at 0 and
    // through the surface from 1.
    if (flags & DrawMode::Dark)
        return alpha < kWhole;
    if (flags & DrawMode::Light)
        return alpha > 0;
    return flags & kBlendingModes;
}

void Include(Rect& bounds, Point point)
{
    bounds = {std::min(bounds.left, point.x), std::min(bounds.top, point.y), std::max(bounds.right, point.x),
              std::max(bounds.bottom, point.y)};
}

// Inverted, with every edge at the far extreme, so that the first Include moves all four edges
// onto its point. Left untouched it marks a unit without parts, and has to be ruled out before a
// width or height is taken from it.
constexpr Rect kNoBounds{std::numeric_limits<int>::max(), std::numeric_limits<int>::max(),
                         std::numeric_limits<int>::min(), std::numeric_limits<int>::min()};

RectF AreaOf(Point size)
{
    return {0, 0, float(size.x), float(size.y)};
}

// In memory ColorHalf fills the whole rectangle. There the outline is the picture's shape in the colour that
// half of it gives on the empty surface.
void DrawOutlineCopy(CSurface& picture, CSurface& target, PointF place, const RectF& area, std::uint32_t mode,
                     int param)
{
    // The mask clears the lowest bit of each colour byte, so that the shift halves the three bytes
    // without one leaking into the next: 0xFF8040 becomes 0x7F4020.
    if (mode == DrawMode::ColorHalf && dynamic_cast<CMemorySurface*>(&picture))
        picture.Draw(target, place.x, place.y, area, DrawMode::Color, (param & 0xFEFEFE) >> 1);
    else
        picture.Draw(target, place.x, place.y, area, mode, param);
}

} // namespace

Rect CDressUpUnit::GetBounds()
{
    Rect bounds = kNoBounds;
    for (const PartPointer& part : m_activeParts)
    {
        for (const Point corner : part->GetCorners())
            Include(bounds, corner);
    }
    return bounds;
}

bool CDressUpUnit::IsVisibleIn(const CSurface& target, const Placing& placing)
{
    const Rect bounds = GetBounds();
    if (bounds == kNoBounds)
        return false;

    // 64 bits keep a large edge times the zoom from overflowing. The shift rounds down, also below
    // zero: edge -45 at zoom 128 gives -23.
    const auto zoomed = [](int edge, int zoom) { return float(std::int64_t{edge} * zoom >> 8); };
    const Turn turn(placing.angle);
    Rect box = kNoBounds;
    // A turn can make any corner the outermost one, so all four go into the new box. This also
    // puts the edges back in order when a negative zoom swaps them.
    for (const int x : {bounds.left, bounds.right})
    {
        for (const int y : {bounds.top, bounds.bottom})
        {
            const PointF corner = turn({zoomed(x, placing.zoomX), zoomed(y, placing.zoomY)});
            Include(box, {Truncate(corner.x), Truncate(corner.y)});
        }
    }
    const RectF& clip = target.GetClipRect();
    // On a half surface the clip edges count double, so an edge at 320 is compared as 640. A box
    // that only touches the clip area still counts as visible.
    const float stored = target.IsHalf() ? 2 : 1;
    return clip.right * stored >= float(box.left) + placing.x && clip.bottom * stored >= float(box.top) + placing.y &&
           clip.left * stored <= float(box.right) + placing.x && clip.top * stored <= float(box.bottom) + placing.y;
}

// Compares addresses, so just the part objects that belong to the items in those slots match;
// another part in the same column stays visible.
bool CDressUpUnit::IsHiddenSlotPart(const CDressUpParts& part) const
{
    for (const int slot : kWeaponSlots)
    {
        for (int i = 0; m_hideSlotItems && m_slots[slot] && i < m_slots[slot]->GetPartCount(); ++i)
        {
            if (m_slots[slot]->GetPart(i).get() == &part)
                return true;
        }
    }
    return false;
}

void CDressUpUnit::DrawAllParts(CSurface& target, const Placing& placing)
{
    const auto isBehind = [](const PartPointer& a, const PartPointer& b) {
        return a->GetPriority() < b->GetPriority();
    };
    // Lower priorities are drawn first and end up behind. The stable sort keeps parts of equal
    // priority in their present order, so they do not swap places from one frame to the next.
    if (!std::ranges::is_sorted(m_activeParts, isBehind))
        std::ranges::stable_sort(m_activeParts, isBehind);

    // Hidden for this draw only; what hangs on a hidden part asks it.
    std::vector<CDressUpParts*> hidden;
    // Parts that are invisible already are not recorded; otherwise the loop at the end would show
    // them. This also covers a column that several items hide.
    const auto hide = [&hidden](CDressUpParts* part) {
        if (!part || !part->IsVisible())
            return;
        part->SetVisible(false, false);
        hidden.push_back(part);
    };
    for (const std::uint16_t column : m_hiddenColumns)
        hide(column < m_columns.size() ? m_columns[column].get() : nullptr);
    for (const PartPointer& part : m_activeParts)
    {
        if (IsHiddenSlotPart(*part))
            hide(part.get());
    }

    const Turn turn(placing.angle);
    for (const PartPointer& part : m_activeParts)
    {
        // The offset passed on is measured from the part's own position, hence the subtraction.
        // With own.x 10, zoom 512, no turn and placing.x 100 it is 20 - 10 + 100 = 110, which puts
        // the part at 120, twice its distance from the origin. A mirrored part takes the angle the
        // other way round.
        const PointF own = part->GetPosition();
        const PointF turned = turn(own);
        part->Draw(target, float(placing.zoomX) * turned.x / kWhole - own.x + placing.x,
                   float(placing.zoomY) * turned.y / kWhole - own.y + placing.y, placing.zoomX, placing.zoomY,
                   part->GetFacing() ? Reduced(-placing.angle) : placing.angle, placing.flags, placing.alpha);
    }

    for (CDressUpParts* part : hidden)
        part->SetVisible(true, false);
}

// False when there is nothing to draw, or no surface for it.
bool CDressUpUnit::UpdateWorkSurface()
{
    if (m_spWorkSurface && !m_dirty && !m_spWorkSurface->IsContentLost())
        return true;
    const Rect bounds = GetBounds();
    if (bounds == kNoBounds || !m_lpSurfaceManager || std::max(bounds.Width(), bounds.Height()) > kLargestWorkSize)
        return false;
    // Moves the top left of the bounds to (4, 4). Bounds from -30 to 50 across give an offset of
    // 34 and a width of 80 + 8 = 88.
    m_workOffset = {kWorkMargin - bounds.left, kWorkMargin - bounds.top};
    m_workSize = {bounds.Width() + 2 * kWorkMargin, bounds.Height() + 2 * kWorkMargin};

    if (m_spWorkSurface && m_spWorkSurface->GetWidth() >= m_workSize.x && m_spWorkSurface->GetHeight() >= m_workSize.y)
    {
        m_spWorkSurface->Clear(0);
    }
    else
    {
        // Goes to the next step even from an exact multiple: 88 gives 256, 256 gives 512. The
        // surface is therefore larger than the pose, and m_workSize tells which area to copy.
        const auto roomFor = [](int size) { return (size / kWorkSizeStep + 1) * kWorkSizeStep; };
        m_spWorkSurface = m_lpSurfaceManager->Create(roomFor(m_workSize.x), roomFor(m_workSize.y), kWorkSurfaceType);
        if (!m_spWorkSurface)
            return false;
    }
    DrawAllParts(*m_spWorkSurface, {float(m_workOffset.x), float(m_workOffset.y)});
    // Cleared only once the parts are drawn, so a call that failed earlier is tried again at the
    // next draw.
    m_dirty = false;
    return true;
}

// The work surface shifted to four sides, and the body on top.
bool CDressUpUnit::UpdateOutlineSurface(int width, std::uint32_t mode, int param, bool copiesBody)
{
    if (width > kLargestWorkSize || !UpdateWorkSurface())
        return false;
    // Follows the whole work surface and not just the pose, so the outline surface is replaced
    // only when the outline width or the work surface's size changes. Its content is redrawn at
    // each call.
    const Point size{m_spWorkSurface->GetWidth() + 2 * width, m_spWorkSurface->GetHeight() + 2 * width};
    if (m_spOutlineSurface && Point{m_spOutlineSurface->GetWidth(), m_spOutlineSurface->GetHeight()} == size)
        m_spOutlineSurface->Clear(0);
    else
        m_spOutlineSurface = m_lpSurfaceManager->Create(size.x, size.y, kWorkSurfaceType);
    if (!m_spOutlineSurface)
        return false;

    // The body lies at (g, g), and each copy is shifted from there by the width in one direction.
    // For width 3 the body is at (3, 3) and the copies at (3, 0), (0, 3), (3, 6) and (6, 3).
    const auto g = float(width);
    for (const PointF place : {PointF{g, 0}, PointF{0, g}, PointF{g, 2 * g}, PointF{2 * g, g}})
        DrawOutlineCopy(*m_spWorkSurface, *m_spOutlineSurface, place, AreaOf(m_workSize), mode, param);
    if (copiesBody)
    {
        m_spWorkSurface->Draw(*m_spOutlineSurface, g, g, AreaOf(m_workSize), DrawMode::Normal, kWhole);
    }
    else
    {
        DrawAllParts(*m_spOutlineSurface,
                     {.x = g + float(m_workOffset.x), .y = g + float(m_workOffset.y), .flags = DrawMode::Alpha});
    }
    return true;
}

// `picture` holds the unit with its origin at the work offset; outside `size` it is transparent.
void CDressUpUnit::DrawPicture(CSurface& picture, Point size, CSurface& target, const Placing& placing) const
{
    // Mirroring moves the origin to the other side of the picture: with width 88 and offset 34 it
    // lies at 54.
    const int originX = placing.flags & DrawMode::MirrorX ? size.x - m_workOffset.x : m_workOffset.x;
    const int originY = placing.flags & DrawMode::MirrorY ? size.y - m_workOffset.y : m_workOffset.y;
    const float scaleX = float(placing.zoomX) / kWhole;
    const float scaleY = float(placing.zoomY) / kWhole;
    // The origin's way from the picture's corner is zoomed and turned first. Taking it off the
    // wanted position gives the corner about which the picture turns, so that the origin lands on
    // x and y at any angle.
    const PointF origin = Turn(placing.angle)({float(originX) * scaleX, float(originY) * scaleY});
    const PointF corner{placing.x - origin.x, placing.y - origin.y};
    const RectF dest{corner.x, corner.y, corner.x + float(size.x) * scaleX, corner.y + float(size.y) * scaleY};
    picture.DrawRotate(target, dest, AreaOf(size), corner, {Reduced(placing.angle)}, placing.flags, placing.alpha);
}

void CDressUpUnit::DrawParts(CSurface& target, float x, float y, int zoomX, int zoomY, int angle, std::uint32_t flags,
                             int alpha)
{
    const Placing placing{x, y, zoomX, zoomY, angle, flags, alpha};
    if (UpdateWorkSurface())
        DrawPicture(*m_spWorkSurface, m_workSize, target, placing);
    else
        DrawAllParts(target, placing);
}

void CDressUpUnit::Draw(CSurface& target, float x, float y, int zoomX, int zoomY, int angle, std::uint32_t flags,
                        int alpha, int outlineWidth, std::uint32_t outlineMode, int outlineParam)
{
    const Placing placing{x, y, zoomX, zoomY, angle, flags, alpha};
    if (!IsVisibleIn(target, placing))
        return;
    const bool blends = NeedsWorkSurface(flags, alpha);
    // If the outline surface cannot be made, the branches below still draw the body, without an
    // outline.
    if (outlineWidth > 0 && UpdateOutlineSurface(outlineWidth, outlineMode, outlineParam, blends))
    {
        const auto g = float(outlineWidth);
        const Point size{m_workSize.x + 2 * outlineWidth, m_workSize.y + 2 * outlineWidth};
        DrawPicture(*m_spOutlineSurface, size, target, {x - g, y - g, zoomX, zoomY, angle, flags, alpha});
    }
    else if (blends)
    {
        DrawParts(target, x, y, zoomX, zoomY, angle, flags, alpha);
    }
    else
    {
        DrawAllParts(target, placing);
    }
}

void CDressUpUnit::RenderToSurface(std::shared_ptr<CSurface>& surface, Point* origin)
{
    // Emptied first, so that a failure never leaves the caller with an old picture. The new
    // surface has the full size of the work surface, including the unused room right of and below
    // the pose.
    surface.reset();
    if (UpdateWorkSurface())
        surface =
            m_lpSurfaceManager->Create(m_spWorkSurface->GetWidth(), m_spWorkSurface->GetHeight(), kWorkSurfaceType);
    if (surface)
        m_spWorkSurface->BltAll(*surface, 0, 0, DrawMode::Normal, kWhole);
    if (origin)
        *origin = surface ? m_workOffset : Point{};
}
