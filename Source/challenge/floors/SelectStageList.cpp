/*
 * Draws the floor list and finds the floor under a point. Floors and scroll value share one scale,
 * 100 to a floor, and GetRowY alone turns them into a height on the screen, so that drawing and
 * pointing agree. Draw goes from back to front, and the parts of the list fade together with
 * m_listAlpha.
 */
#include "challenge/floors/SelectStage.h"

#include "challenge/floors/SelectStageParts.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"

#include <algorithm>
#include <cstdlib>

namespace
{

// Frames of SelectStageSprite::List.
enum ListPart
{
    // The values are frame numbers of the sprite, so their order is fixed.
    LockedRow,
    ListFrame,
    ListBase,
};

constexpr Point kMiddleRow{930, 360}; // the centre of the row at the scroll position
constexpr int kRowHalfWidth = 230;
constexpr int kRowsToEdge = 5;
constexpr int kSelectableAlpha = 128;
constexpr int kPlainAlpha = 64;

// From the centre of a row.
constexpr Point kDigits{-70, -6};
constexpr Point kDigitPitch{32, 3};
constexpr Point kModelFeet{150, 44};
constexpr int kModelZoom = 176; // she fits into 96 x 96 pixels

} // namespace

int CISelectStage::GetRowY(int floor) const
{
    return kMiddleRow.y + floor * kFloorPitch - m_scroll.GetValue();
}

int CISelectStage::FindFloorAt(Point point) const
{
    // Adding half a pitch rounds to the nearest row: at scroll 1200 floor 12 is centred on 360, so
    // y 409 gives 1299 / 100 = 12 and y 410 gives 13.
    const int floor = (point.y - GetRowY(0) + kFloorPitch / 2) / kFloorPitch;
    return std::abs(point.x - kMiddleRow.x) <= kRowHalfWidth && floor >= 1 && floor <= m_nBest ? floor : 0;
}

void CISelectStage::DrawFrame(CSurface& target, int anime, int frame, Point at, int alpha)
{
    m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), float(at.x), float(at.y), DrawMode::Alpha,
                  alpha * m_listAlpha.GetValue() / 256);
}

void CISelectStage::DrawRow(CSurface& target, int floor, Point origin)
{
    const Point center{origin.x + kMiddleRow.x, origin.y + GetRowY(floor)};
    if (floor > m_nBest)
    {
        DrawFrame(target, SelectStageSprite::List, LockedRow, center, 256);
        return;
    }
    const bool isSelectable = IsFloorSelectable(floor);
    // The bool is the number of the frame as well.
    DrawFrame(target, SelectStageSprite::Row, isSelectable, center, isSelectable ? kSelectableAlpha : kPlainAlpha);
    if (floor == m_nSelected)
        DrawFrame(target, SelectStageSprite::Cursor, 0, center, m_cursorBlink.GetValue());
    DrawFloorNumber(*m_anime, target, SelectStageSprite::RowDigits, floor, {center.x + kDigits.x, center.y + kDigits.y},
                    kDigitPitch, m_listAlpha.GetValue());
    // She stands on the floor of the run, not on the selected one.
    if (floor == m_nCurrent)
        m_model->Draw(target, float(center.x + kModelFeet.x), float(center.y + kModelFeet.y), kModelZoom, kModelZoom, 0,
                      DrawMode::Alpha, m_listAlpha.GetValue());
}

void CISelectStage::Draw(CSurface& target, int x, int y)
{
    if (m_surface)
        m_surface->DrawAll(target, float(x), float(y), DrawMode::Alpha, m_counter.GetValue());
    const Point origin{x + m_slide.GetValue(), y};
    DrawFrame(target, SelectStageSprite::List, ListBase, origin, m_baseBlink.GetValue());
    const int middle = m_scroll.GetValue() / kFloorPitch;
    // Five rows to each side of the middle one, but none below floor 1: at scroll 300 these are
    // floors 1 to 8.
    for (int floor = std::max(middle - kRowsToEdge, 1); floor <= middle + kRowsToEdge; ++floor)
        DrawRow(target, floor, origin);
    DrawFrame(target, SelectStageSprite::List, ListFrame, origin, 256);
    DrawFrame(target, SelectStageSprite::Title, m_bAfterRun, origin, 256);
}
