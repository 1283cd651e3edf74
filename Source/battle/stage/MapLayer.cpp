/*
 * Draws one layer of map tiles by way of an off-screen ring that holds the cells around the
 * screen. SetData comes first and BindChipPieces after it, because the first drops the cell
 * pointers and the ring that the second makes. Each Draw turns the scroll into a window of map
 * pixels, paints the cells that have just come in on the ring, and copies the window to the
 * target. With another zoom rate than the scene's, the copy takes a detour over the shared work
 * surface.
 */
#include "battle/stage/MapLayer.h"

#include "base/FloatRect.h"
#include "battle/object/BattleMath.h"
#include "battle/stage/Map.h"
#include "engine/graphics/SplitSurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"

#include <algorithm>
#include <utility>

namespace
{

// With cells of 16 pixels, which ToCell relies on, the ring measures 1760 by 1008. Draw shows one
// cell less each way, so the base screen has to fit into 1744 by 992.
constexpr int kRingColumns = 110;
constexpr int kRingRows = 63;
constexpr int kRingWidth = kRingColumns * kMapCellSize;
constexpr int kRingHeight = kRingRows * kMapCellSize;

// Beyond any map, with room to add a screen to it.
constexpr std::int64_t kFarthestScroll = 100'000'000;

int ToCell(int pixel)
{
    // The shift rounds down for negative pixels too: -1 lies in cell -1, where a division by 16
    // would give 0.
    return pixel >> 4;
}

int Share(int value, int percent)
{
    // The product is formed in 64 bits and then limited, so that adding screen and ring sizes to
    // the result cannot overflow an int.
    return static_cast<int>(std::clamp(std::int64_t{value} * percent / 100, -kFarthestScroll, kFarthestScroll));
}

Rect ToPixels(const Rect& cells)
{
    return {cells.left * kMapCellSize, cells.top * kMapCellSize, cells.right * kMapCellSize,
            cells.bottom * kMapCellSize};
}

// Cuts a rectangle of map pixels where the ring wraps, and gives each piece with its place on the ring.
template <class Function>
void ForEachRingPiece(const Rect& pixels, Function function)
{
    for (int top = pixels.top; top < pixels.bottom;)
    {
        const int ringY = Wrap(top, kRingHeight);
        const int height = std::min(pixels.bottom - top, kRingHeight - ringY);
        for (int left = pixels.left; left < pixels.right;)
        {
            // On a ring 1760 wide, 20 pixels from 1750 on become two pieces: 10 at ring x 1750,
            // then 10 at ring x 0.
            const int ringX = Wrap(left, kRingWidth);
            const int width = std::min(pixels.right - left, kRingWidth - ringX);
            function(Point{left, top}, ToFloat({ringX, ringY, ringX + width, ringY + height}));
            left += width;
        }
        top += height;
    }
}

// How far the edge of a layer's picture moves inwards, so that it only takes part in `rate` percent of the zoom.
int GetZoomInset(int screen, int zoom, int rate)
{
    // On a screen of 1280 at zoom 512, full is 640 - 320 = 320. Rate 0 keeps this inset, so the
    // picture is halved before the scene doubles it; rate 100 gives 0. Below 256 the inset is
    // negative and the picture grows. The zoom must not be 0.
    const int full = screen / 2 - screen / 2 * 256 / zoom;
    return full - Share(full, rate);
}

} // namespace

CMapLayer::CMapLayer(int kind)
{
    m_nLayer = Layer::Battle;
    // Within each of the two groups a smaller kind gets a higher priority number; kind -2 yields
    // BattleMapFront + 2.
    m_nPriority = (kind >= 0 ? DrawPriority::BattleMap : DrawPriority::BattleMapFront) - kind;
    m_scrollRate = {0, 0}; // it scrolls by itself
    m_data.kind = kind;
}

void CMapLayer::SetData(MapLayerData data)
{
    m_data = std::move(data);
    m_nWidth = m_data.columns * kMapCellSize;
    m_nHeight = m_data.rows * kMapCellSize;
    // The chips point into images of the earlier data, and without a ring Draw does nothing until
    // BindChipPieces has run.
    m_chips.clear();
    m_paintedCells = {};
    m_ring = nullptr;
}

void CMapLayer::BindChipPieces(const std::vector<std::shared_ptr<CSplitSurface>>& images)
{
    m_blankTile = CreateSurfaceShared(kMapCellSize, kMapCellSize, SurfaceType::Texture);
    if (m_data.isHidden || !m_blankTile)
        return;
    m_chips.assign(m_data.cells.size(), {});
    // Starts inside out, so that the first painted cell sets all four edges; if there is none it
    // stays empty and no ring is made.
    Rect painted{m_data.columns, m_data.rows, 0, 0};
    for (std::size_t i = 0; i < m_chips.size(); ++i)
    {
        const MapCell& cell = m_data.cells[i];
        if (cell.image < 0 || std::size_t(cell.image) >= images.size())
            continue;
        const CSplitSurface& image = *images[cell.image];
        if (!Rect{0, 0, image.GetWidth(), image.GetHeight()}.Contains(cell.sourceX, cell.sourceY))
            continue;
        const int width = image.GetTileWidth();
        const int height = image.GetTileHeight();
        // An image is cut into tiles, and a cell's source counts from the whole image. With tiles
        // 256 wide, sourceX 300 is tile column 1, pixel 44.
        m_chips[i] = {&image.GetTile(cell.sourceY / height, cell.sourceX / width),
                      {cell.sourceX % width, cell.sourceY % height}};
        const int column = static_cast<int>(i % m_data.columns);
        const int row = static_cast<int>(i / m_data.columns);
        painted = {std::min(painted.left, column), std::min(painted.top, row), std::max(painted.right, column + 1),
                   std::max(painted.bottom, row + 1)};
    }
    m_paintedCells = painted.IsEmpty() ? Rect{} : painted;
    // A ring from an earlier call is kept; the reset below makes sure that nothing of the old
    // images stays on it.
    if (!m_ring && !m_paintedCells.IsEmpty())
        m_ring = CreateSurfaceShared(kRingWidth, kRingHeight, SurfaceType::Texture | SurfaceType::RenderTarget);
    ResetScroll();
}

// The map pixel of this layer that lies at the top left corner of the screen.
Point CMapLayer::GetWindowOrigin() const
{
    return {Share(GetScrollXClamped(true), m_data.motion.scrollRateX),
            Share(GetScrollYClamped(true), m_data.motion.scrollRateY)};
}

void CMapLayer::Draw(CSurface& target, int x, int y)
{
    if (!m_ring || m_paintedCells.IsEmpty())
        return;
    const Point origin = GetWindowOrigin();
    // Centres the ring on the screen, which leaves the same margin on opposite sides.
    const Point corner{origin.x + g_nBaseScreenWidth / 2 - kRingWidth / 2,
                       origin.y + g_nBaseScreenHeight / 2 - kRingHeight / 2};
    ScrollRing({ToCell(corner.x), ToCell(corner.y)});

    // The corner may lie up to 15 pixels inside its cell, and the ring starts at the cell's edge.
    // Without the cell taken off here, the window could run past the last column or row and show
    // the first one again.
    const Rect window{corner.x, corner.y, corner.x + kRingWidth - kMapCellSize, corner.y + kRingHeight - kMapCellSize};
    const Rect pixels = window.Intersected(ToPixels(m_paintedCells));
    const CObject& look = m_opMap ? *m_opMap : *this;
    // The finished scene is zoomed later as a whole, so a layer that follows it fully, or a scene
    // at 256, needs no correction.
    if (m_data.motion.zoomRate == 100 || (GetZoomX() == 256 && GetZoomY() == 256))
        PresentRing(target, pixels, {x - origin.x, y - origin.y}, look.m_nDrawMode, look.m_nAlpha, false);
    else
        PresentAgainstZoom(target, {x, y}, origin, pixels, look);
}

void CMapLayer::ScrollRing(Point firstCell)
{
    const Rect before{m_firstCell.x, m_firstCell.y, m_firstCell.x + kRingColumns, m_firstCell.y + kRingRows};
    const Rect now{firstCell.x, firstCell.y, firstCell.x + kRingColumns, firstCell.y + kRingRows};
    const Rect kept = now.Intersected(before);
    m_firstCell = firstCell;
    // The flag is tested first so that it is cleared whichever condition holds. Lost contents or a
    // jump without overlap leave nothing to reuse.
    if (std::exchange(m_needsRedraw, false) || m_ring->IsContentLost() || kept.IsEmpty())
    {
        DrawTiles(now);
        return;
    }
    // The strips at the sides have full height, those above and below only the width between them,
    // so no cell is drawn twice. One cell to the right, from 0 to 1, leaves only column 110, which
    // takes the ring place of column 0.
    DrawTiles({now.left, now.top, kept.left, now.bottom});
    DrawTiles({kept.right, now.top, now.right, now.bottom});
    DrawTiles({kept.left, now.top, kept.right, kept.top});
    DrawTiles({kept.left, kept.bottom, kept.right, now.bottom});
}

// Cells outside those that have pixels are never shown, so the ring may hold anything for them.
void CMapLayer::DrawTiles(const Rect& cells)
{
    // This also keeps row and column within the grid, which DrawTile needs for its index into
    // m_chips.
    const Rect needed = cells.Intersected(m_paintedCells);
    for (int row = needed.top; row < needed.bottom; ++row)
        for (int column = needed.left; column < needed.right; ++column)
            DrawTile(column, row);
}

void CMapLayer::DrawTile(int column, int row)
{
    const auto [piece, corner] = m_chips[std::size_t(row) * m_data.columns + column];
    const Rect source{corner.x, corner.y, corner.x + kMapCellSize, corner.y + kMapCellSize};
    const int x = Wrap(column, kRingColumns) * kMapCellSize;
    const int y = Wrap(row, kRingRows) * kMapCellSize;
    // The place still holds the cell that scrolled out. A tile that is missing or runs past its
    // piece would not cover it, so it is blanked first.
    if (!piece || source.right > piece->GetWidth() || source.bottom > piece->GetHeight())
        m_blankTile->BltAll(*m_ring, x, y);
    if (piece)
        piece->Blt(*m_ring, x, y, ToFloat(source));
}

void CMapLayer::PresentRing(CSurface& target, const Rect& pixels, Point offset, std::uint32_t mode, int param,
                            bool replaces)
{
    ForEachRingPiece(pixels, [&](Point place, const RectF& source) {
        m_ring->DrawAs(replaces ? DrawFamily::Blt : DrawFamily::Draw, target, place.x + offset.x, place.y + offset.y,
                       source, mode, param);
    });
}

// The finished scene is zoomed as a whole; a layer that lies far away is made smaller beforehand.
void CMapLayer::PresentAgainstZoom(CSurface& target, Point position, Point origin, const Rect& pixels,
                                   const CObject& look)
{
    CSurface* work = g_objectManager->GetWorkSurface();
    if (!work)
        return;
    const Rect screen = g_objectManager->GetViewRect();
    // The ring is copied here unblended at full strength; the map's draw mode and alpha apply
    // once, in the stretch below.
    work->Clear(0);
    PresentRing(*work, pixels, {-origin.x, -origin.y}, DrawMode::Normal, 256, true);

    const int insetX = GetZoomInset(screen.right, GetZoomX(), m_data.motion.zoomRate);
    const int insetY = GetZoomInset(screen.bottom, GetZoomY(), m_data.motion.zoomRate);
    const Rect dest{insetX, insetY, screen.right - insetX, screen.bottom - insetY};
    work->DrawStretch(target, ToFloat(dest.Shifted(position.x, position.y)), ToFloat(screen), look.m_nDrawMode,
                      look.m_nAlpha);
}
