/*
 * Keeps a small picture of the map and lays it over the field screen. Columns wait in a queue
 * until Draw paints them into a lasting surface, one pixel for a cell; the surface is then
 * stretched to the screen with a box for the visible part. Layout turns the player's setting into
 * goals for the alpha, offset and scale counters, Update moves them a step, and Draw reads where
 * they stand. The constructor must lay out and queue the revealed columns before the first Draw.
 */
#include "fieldmap/overlay/MiniMap.h"

#include "engine/graphics/Draw.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Link.h"
#include "fieldmap/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ScreenAccess.h"
#include "ui/Units.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

// The player's setting.
enum Mode : int
{
    // Equal steps of 256, so that NextMode can count in them and wrap round with a mask.
    Hidden = 0,
    Corner = 256,
    Large = 512,
    LargeAndFaint = 768,
};

enum Pattern : int
{
    FirstColumn = 0,
    InnerColumn = 1,
    LastColumn = 2,
    Leader = 5,
    Enemy = 6,
    ScriptUnit = 7,
    Treasure = 8,
    Wall = 9,
    Door = 10,
    RelayPoint = 11,
    SavePoint = 17,
};

// A link is marked on a column when its direction fits and the column has all the flags. Left and
// right also ask for the first or last column, which puts those marks at the ends of an area.
constexpr struct
{
    int direction;
    int flags; // that the column needs, all of them
    int pattern;
    int exitPattern;
    Point offset;
} kLinkMarks[] = {
    {Direction::Left, int{Direction::Left} | ColumnFlag::First, 4, 13, {-2, 6}},
    {Direction::Up, Direction::Up, 3, 14, {0, -2}},
    {Direction::Right, int{Direction::Right} | ColumnFlag::Last, 4, 15, {0, 6}},
    {Direction::Down, Direction::Down, 3, 16, {0, 8}},
};

constexpr Point kMargin{10, 30};
constexpr int kMoveFrames = 8;
constexpr int kLargestScale = 512;
constexpr int kFaintAlpha = 192;
constexpr int kViewBoxLift = 4;
constexpr std::uint32_t kRoomColor = 0x00FFFF;

int GetColumnPattern(const Column& column)
{
    // First is asked before Last, so the column of an area one column wide gets the first pattern.
    return column.Has(ColumnFlag::First) ? FirstColumn : column.Has(ColumnFlag::Last) ? LastColumn : InnerColumn;
}

int GetOccupantPattern(const Column& column)
{
    // Needs a column with an occupant; kinds without a mark fall back to the column's own pattern.
    switch (column.occupant->GetKind())
    {
    case ObjectKind::Treasure:
    case ObjectKind::WarpStone:
        return Treasure;
    case ObjectKind::Wall:
        return Wall;
    case ObjectKind::Door:
        return Door;
    case ObjectKind::RelayPoint:
        return RelayPoint;
    case ObjectKind::SavePoint:
        return SavePoint;
    default:
        return GetColumnPattern(column);
    }
}

int GetUnitPattern(const CUnit& unit)
{
    return unit.CheckUnitFlag() ? Leader : unit.IsPassive() ? ScriptUnit : Enemy;
}

void SetSmoothScaling(bool isSmooth)
{
    if (g_draw)
        g_draw->SetFilter(isSmooth);
}

} // namespace

CMiniMap::CMiniMap(const CFieldMap& map) : m_map(map)
{
    m_nPriority = DrawPriority::FieldOverlay;
    m_nWidth = map.GetCellColumns();
    m_nHeight = map.GetCellRows();
    m_nX = g_nBaseScreenWidth - m_nWidth - kMargin.x;
    m_nY = g_nBaseScreenHeight - m_nHeight - kMargin.y;
    m_nAlpha = 0;
    m_anime = LoadSpriteOrEmpty("FieldMapMiniMap.spm");
    // An empty map gets no surface. Layout and Draw ask for the surface before they divide by the
    // sizes or paint.
    if (m_nWidth > 0 && m_nHeight > 0)
        m_surface = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture | SurfaceType::RenderTarget);

    Layout();
    // The first layout takes effect at once; later ones move over kMoveFrames.
    for (CCounter* track : {&m_modeAlpha, &m_offsetX, &m_offsetY, &m_scale})
        track->Finish();
    m_showFade.SetRange(kMoveFrames, 0, kFullAlpha);
    for (const Column* column : map.GetColumns())
        QueueCell(*column, false);
}

void CMiniMap::NextMode()
{
    std::int32_t& mode = g_battleStatus.miniMapMode;
    // Rounds up to a whole step, adds one and wraps round. From 256: (256 + 255) / 256 is 1, plus
    // 1 is 2, so 512. From 768 it comes to 1024, and the mask leaves 0. An odd value such as 100
    // counts as 256 and goes to 512.
    mode = ((mode + Corner - 1) / Corner + 1) * Corner & LargeAndFaint;
    Layout();
}

void CMiniMap::Layout()
{
    const int mode = g_battleStatus.miniMapMode;
    Point offset;
    int scale = 256;
    if (mode >= Large && m_surface)
    {
        const Point center = GetScreenCenter();
        // The largest scale at which both sides fit the screen, up to twice the size. A picture
        // 200 high on a screen 600 high would allow 768 and is held at 512. The offset is taken
        // from the corner position, hence the subtraction of m_nX and m_nY.
        scale = std::min({g_nBaseScreenHeight * 256 / m_nHeight, g_nBaseScreenWidth * 256 / m_nWidth, kLargestScale});
        offset = {center.x - GetShare(m_nWidth, scale) / 2 - m_nX, center.y - GetShare(m_nHeight, scale) / 2 - m_nY};
    }
    else if (mode == Hidden)
    {
        // With its size as offset and no scale, the picture shrinks into its own lower right
        // corner.
        offset = {m_nWidth, m_nHeight};
        scale = 0;
    }
    m_modeAlpha.StartTo(CounterMode::Linear, kMoveFrames,
                        mode == Hidden          ? 0
                        : mode == LargeAndFaint ? kFaintAlpha
                                                : kFullAlpha);
    m_offsetX.StartTo(CounterMode::Decelerate, kMoveFrames, offset.x);
    m_offsetY.StartTo(CounterMode::Decelerate, kMoveFrames, offset.y);
    m_scale.StartTo(CounterMode::Decelerate, kMoveFrames, scale);
}

void CMiniMap::Update()
{
    for (CCounter* track : {&m_modeAlpha, &m_offsetX, &m_offsetY, &m_scale})
        track->Increment();
    m_isShown ? m_showFade.Increment() : m_showFade.Decrement();
    // Two fades work together, showing or hiding and the player's setting; the picture is
    // invisible when either is at 0.
    m_nAlpha = GetShare(m_showFade.GetValue(), m_modeAlpha.GetValue());
}

void CMiniMap::QueueCell(const Column& column, bool isForced)
{
    // The queue holds pointers into the map and may keep them for many frames, since Draw leaves
    // it alone while the map is hidden. The columns must live that long.
    if (isForced || column.area->IsRevealed())
        m_pending.push_back(&column);
}

Point CMiniMap::GetCellPoint(const Column& column)
{
    return {column.column * (kColumnWidth / kCellSize), column.row * (kRowHeight / kCellSize)};
}

// Areas that are only known are half transparent, those not yet visited dark.
void CMiniMap::PaintCell(const Column& column)
{
    const CArea& area = *column.area;
    const bool isVisited = area.IsRevealed() && area.IsVisited();
    const std::uint32_t mode = isVisited ? DrawMode::Normal : area.IsRevealed() ? DrawMode::Dark : DrawMode::Alpha;
    const Point at = GetCellPoint(column);
    const auto paint = [&](int pattern, Point offset = {}) {
        m_anime->DrawOpaque(*m_surface, pattern, at.x + offset.x, at.y + offset.y, mode,
                            isVisited ? kFullAlpha : kFullAlpha / 2);
    };

    // Later marks cover earlier ones: the column first, then its links, the occupant, and the unit
    // on top.
    paint(GetColumnPattern(column));
    for (const CLink* link : column.links)
        for (const auto& mark : kLinkMarks)
            if (link->IsAreaVisible() && link->DirectionFrom(area) == mark.direction &&
                (column.flags & mark.flags) == mark.flags)
                paint(link->IsExit() ? mark.exitPattern : mark.pattern, mark.offset);
    if (column.occupant)
        paint(GetOccupantPattern(column));
    // One cell has room for one unit, so the first of the column stands for all. Units show in
    // revealed areas alone, while the occupant above is painted in known ones too.
    if (!column.units.empty() && area.IsRevealed())
        m_anime->DrawOpaque(*m_surface, GetUnitPattern(*column.units.front()), at.x, at.y);
}

void CMiniMap::PaintRooms()
{
    // Rooms have no queue. Their frames are drawn again after the columns, so that a column
    // painted in this frame does not leave a gap in them.
    for (const auto& [number, room] : m_map.GetGroupRooms())
    {
        const RectF cells{float(room->m_nX / kCellSize), float(room->m_nY / kCellSize),
                          float((room->m_nX + room->m_nWidth) / kCellSize),
                          float((room->m_nY + room->m_nHeight) / kCellSize)};
        if (room->IsAreaVisible())
            m_surface->FrameRect(cells, kRoomColor, DrawMode::Alpha, m_nAlpha);
    }
}

RectF CMiniMap::GetPictureRect() const
{
    const Point corner{m_nX + m_offsetX.GetValue(), m_nY + m_offsetY.GetValue()};
    return {float(corner.x), float(corner.y), float(corner.x + GetShare(m_nWidth, m_scale.GetValue())),
            float(corner.y + GetShare(m_nHeight, m_scale.GetValue()))};
}

RectF CMiniMap::GetViewBox() const
{
    const Point center = GetScreenCenter();
    // Half of the screen in pixels of the map. With the centre at 400 and a zoom of 512, twice the
    // size, it is 200.
    const Point half{center.x * 256 / GetZoomX(), center.y * 256 / GetZoomY()};
    // Scaled before the division by the cell size: at 512 the box can then move in steps of half a
    // cell, which the other order would lose.
    const auto shrink = [this](int pixels) { return float(GetShare(pixels, m_scale.GetValue()) / kCellSize); };
    const RectF picture = GetPictureRect();
    const RectF box{shrink(m_map.m_nX - half.x), shrink(m_map.m_nY - half.y), shrink(m_map.m_nX + half.x),
                    shrink(m_map.m_nY + half.y)};
    return box.Shifted(picture.left, picture.top - kViewBoxLift);
}

void CMiniMap::Draw(CSurface& target, int x, int y)
{
    // Returns before the queue is touched, so columns queued meanwhile are painted when the map is
    // seen again.
    if (!m_surface || m_showFade.IsAtStart() || IsFieldCovered())
        return;
    // Taking the queue out leaves m_pending empty for new columns; the loop keeps the old list
    // alive until it ends.
    for (const Column* column : std::exchange(m_pending, {}))
        PaintCell(*column);
    PaintRooms();
    // Comes after the painting on purpose: with the setting at Hidden the picture still keeps up
    // with the map.
    if (m_nAlpha <= 0)
        return;

    const RectF viewBox = GetViewBox().Shifted(x, y);
    target.FillRect(viewBox, 0, DrawMode::Alpha, m_nAlpha / 4);
    SetSmoothScaling(false); // its marks are single pixels
    m_surface->DrawStretch(target, GetPictureRect().Shifted(x, y), m_surface->GetRect(), DrawMode::Alpha, m_nAlpha);
    // The filter belongs to the shared drawing object, so it is switched on again for whatever is
    // drawn next.
    SetSmoothScaling(true);
    target.FrameRect(viewBox, 0xFFFFFF, DrawMode::Alpha, m_nAlpha);
}

} // namespace fieldmap
