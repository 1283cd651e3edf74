/*
 * Joins several areas into one room with a common frame, and passes revealing, lighting and
 * blocking on to them. AddArea grows the room's rectangle and has to be called before Draw can
 * place the frame around all of them. Reveal starts the fade that Update advances and Draw uses as
 * the frame's alpha.
 */
#include "fieldmap/map/GroupRoom.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/Link.h"
#include "ui/LoadSprite.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

constexpr int kFadeFrames = 16;

// Its patterns, a block each.
enum Tile
{
    TopLeft,
    Top,
    TopRight,
    Right,
    BottomRight,
    Bottom,
    BottomLeft,
    Left,
};

} // namespace

CGroupRoom::CGroupRoom()
{
    m_nPriority = DrawPriority::FieldGroupRoom;
    m_anime = LoadSpriteOrEmpty("FieldMapGroupRoom.spm");
}

void CGroupRoom::AddArea(CArea& area)
{
    const Rect added = area.GetRect();
    // The first area replaces the empty rectangle; otherwise the room would stretch to the origin.
    const Rect own = m_areas.empty() ? added : Rect{m_nX, m_nY, m_nX + m_nWidth, m_nY + m_nHeight};
    m_nX = std::min(own.left, added.left);
    m_nY = std::min(own.top, added.top);
    // Relies on m_nX already being the new left edge: areas from 100 to 200 and from 200 to 300
    // give 300 - 100 = 200.
    m_nWidth = std::max(own.right, added.right) - m_nX;
    m_nHeight = std::max(own.bottom, added.bottom) - m_nY;
    m_areas.push_back(&area);
    area.SetGroupRoom(*this);
}

void CGroupRoom::Reveal(bool isAnimated)
{
    // A repeated call does not start the fade again, but still reveals areas added since.
    if (!std::exchange(m_isRevealed, true))
        m_fade.SetRange(kFadeFrames, 0, kFullAlpha);
    if (!isAnimated)
        m_fade.Finish();
    for (CArea* area : m_areas)
        if (!area->IsRevealed())
            area->Reveal(isAnimated);
}

void CGroupRoom::SetLit(bool isLit, bool isAnimated)
{
    for (CArea* area : m_areas)
        area->SetLit(isLit, isAnimated);
}

void CGroupRoom::SetExitsBlocked(bool isBlocked)
{
    // A link within the room stays open, and so does an exit off the map, for which OtherArea
    // returns null.
    for (CArea* area : m_areas)
        for (const Column& column : area->GetColumns())
            for (CLink* link : column.links)
                if (const CArea* other = link->OtherArea(*area); other && other->GetGroupRoom() != this)
                    link->SetBlocked(isBlocked);
}

void CGroupRoom::Draw(CSurface& target, int x, int y)
{
    if (!IsSeen())
        return;
    const Point at = GetScreenPoint(x, y);
    const auto drawTile = [&](Tile tile, int dx, int dy) {
        m_anime->Draw(target, tile, at.x + dx, at.y + dy, DrawMode::Alpha, m_fade.GetValue());
    };
    // The far corners start one block before the edge. In a room four blocks wide, right is three
    // blocks, and the loop below puts top tiles at one and two.
    const int right = m_nWidth - kBlockSize;
    const int bottom = m_nHeight - kBlockSize;
    drawTile(TopLeft, 0, 0);
    drawTile(TopRight, right, 0);
    drawTile(BottomRight, right, bottom);
    drawTile(BottomLeft, 0, bottom);
    for (int dx = kBlockSize; dx < right; dx += kBlockSize)
    {
        drawTile(Top, dx, 0);
        drawTile(Bottom, dx, bottom);
    }
    for (int dy = kBlockSize; dy < bottom; dy += kBlockSize)
    {
        drawTile(Left, 0, dy);
        drawTile(Right, right, dy);
    }
}

} // namespace fieldmap
