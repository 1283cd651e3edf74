/*
 * Marks enemies outside the view with icons along a frame just inside the screen edges. Each Draw
 * builds a new RadarBorder from the camera view, the player's place and the slide counter, then
 * asks it for a place for each enemy that needs an icon. RadarBorder works in map pixels with y
 * growing downwards, while units measure their height upwards, so heights change sign on the way
 * in. Place turns the crossing it finds back into screen pixels.
 */
#include "battle/hud/info/RadarMap.h"

#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "state/SystemData.h"

#include <algorithm>

using namespace hud;

namespace
{

constexpr int kInset = 50;      // of the border, on the screen
constexpr int kViewMargin = 50; // an enemy so near to the view needs no icon
constexpr int kStackStep = 30;
constexpr int kSightRow = 175; // the lines run so far below the units' feet
constexpr int kFarLeft = 300;  // of the middle: then the right edge is tried first

// Where two line segments meet.
std::optional<Point> FindCrossing(Point p, Point q, Point a, Point b)
{
    // In double, since the product of two map distances could overflow an int.
    const auto cross = [](Point from, Point to, Point otherFrom, Point otherTo) {
        return (double(to.x) - from.x) * (double(otherTo.y) - otherFrom.y) -
               (double(to.y) - from.y) * (double(otherTo.x) - otherFrom.x);
    };
    const auto isOnSegment = [](double share) { return share >= -0.00001 && share <= 1.00001; };
    const double whole = cross(p, q, a, b);
    // Parallel lines, or a segment without length, have no single crossing; the return also keeps
    // a zero divisor out of the lines below.
    if (whole == 0)
        return std::nullopt;
    // Shares run from 0 at the start of a segment to 1 at its end. From p (0, 0) to q (100, 0)
    // across a (50, -10) to b (50, 10), whole is 2000 and the product here 1000, so the share is
    // 0.5 and x is 50.
    const double share = cross(p, a, a, b) / whole;
    if (!isOnSegment(share) || !isOnSegment(cross(p, a, p, q) / whole))
        return std::nullopt;
    return Point{Truncate(p.x + share * (double(q.x) - p.x)), Truncate(p.y + share * (double(q.y) - p.y))};
}

// Where the floor lies near the bottom of the view, the lines would pass below every edge.
Point KeepAboveBottom(Point point, const Rect& view)
{
    return {point.x, std::min(point.y, view.bottom)};
}

bool IsNearView(const CMeka& unit, const Rect& view)
{
    return unit.GetX() >= view.left - kViewMargin && unit.GetX() <= view.right + kViewMargin &&
           -unit.GetY() >= view.top - kViewMargin && -unit.GetY() <= view.bottom + kViewMargin;
}

} // namespace

RadarBorder::RadarBorder(const Rect& view, Point screen, Point player, int slide)
    : m_view(view), m_screen(screen), m_player(KeepAboveBottom(player, view)), m_nSlide(slide)
{
    const auto upright = [&](int screenX, int outwards) {
        // The frame is laid out in screen pixels and carried over to the map: on a screen 800 wide
        // with a view 1600 wide, the inset of 50 becomes 100 map pixels.
        const int x = view.left + MulDiv(view.Width(), screenX, screen.x);
        return Side{{x, view.top}, {x, view.bottom}, {outwards, 0}, {0, -kStackStep}};
    };
    const auto level = [&](int screenY, int outwards) {
        const int y = view.top + MulDiv(view.Height(), screenY, screen.y);
        return Side{{view.left, y}, {view.right, y}, {0, outwards}, {-kStackStep, 0}};
    };
    m_sides = {upright(kInset, -1), upright(screen.x - kInset, 1), level(kInset, -1), level(screen.y - kInset, 1)};
    // From a player left of the left frame line, a line to the right can cross both uprights, and
    // Place takes the first crossing it finds.
    if (MulDiv(player.x - view.left, screen.x, view.Width()) < screen.x / 2 - kFarLeft)
        std::swap(m_sides[0], m_sides[1]);
}

std::optional<Point> RadarBorder::Place(Point enemy)
{
    for (Side& side : m_sides)
    {
        const std::optional<Point> crossing =
            FindCrossing(m_player, KeepAboveBottom(enemy, m_view), side.from, side.to);
        if (!crossing)
            continue;
        // The first icon on an edge stays at the crossing, the second moves by 30 screen pixels,
        // the third by 60.
        const int stacked = side.count++;
        return Point{MulDiv(crossing->x - m_view.left, m_screen.x, m_view.Width()) + side.outwards.x * m_nSlide +
                         side.stacking.x * stacked,
                     MulDiv(crossing->y - m_view.top, m_screen.y, m_view.Height()) + side.outwards.y * m_nSlide +
                         side.stacking.y * stacked};
    }
    return std::nullopt;
}

CRadarMap::CRadarMap()
{
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::Radar;
    Refresh();
}

void CRadarMap::Refresh()
{
    for (const CMeka& unit : GetUnits())
    {
        if (unit.GetSide() == Side::Enemy)
            AddUnit(unit);
    }
}

void CRadarMap::AddUnit(const CMeka& unit)
{
    m_icons.Add(unit.m_nMekaGroupNo);
}

void CRadarMap::Show()
{
    m_counter.SetRange(kSlideFrames, kSlideWay, 0);
}

void CRadarMap::Hide()
{
    m_counter.SetRange(kSlideFrames, 0, kSlideWay);
}

void CRadarMap::Draw(CSurface& target, int x, int y)
{
    const CMeka* player = GetPlayerUnit();
    // An empty view has no width or height for RadarBorder to divide by.
    if (!m_bEnabled || !player || !m_opCamera || m_opCamera->GetViewRect().IsEmpty())
        return;
    const Rect& view = m_opCamera->GetViewRect();
    // The floor counts here, not the player's own height, so a jump does not move the lines.
    RadarBorder border(view, {g_nBaseScreenWidth, g_nBaseScreenHeight}, {player->GetX(), kSightRow - GetFloorHeight()},
                       m_counter.GetValue());
    for (const CMeka& unit : GetUnits())
    {
        if (unit.GetSide() != Side::Enemy || IsNearView(unit, view) || !unit.m_model.unit || unit.IsDead() ||
            !m_icons.Has(unit.m_nMekaGroupNo))
            continue;
        if (const std::optional<Point> at = border.Place({unit.GetX(), kSightRow - unit.GetY()}))
            m_icons.Draw(target, unit.m_nMekaGroupNo, unit.GetRecord().m_nCpuAlgorithm, {at->x + x, at->y + y},
                         {DrawMode::Normal});
    }
}
