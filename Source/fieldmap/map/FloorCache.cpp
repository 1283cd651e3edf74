/*
 * Keeps the floor cells around the scroll position in a ring-shaped surface and copies the visible
 * window from it to the target. Draw creates the surfaces on first use through Prepare, lets Paint
 * bring the ring up to date and then copies it out in pieces. Paint passes to PaintCell just the
 * cells that the previous range did not hold, so the range in m_painted has to match what the ring
 * contains.
 */
#include "fieldmap/map/FloorCache.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "fieldmap/map/FieldMapFile.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

constexpr Point kRingCells{91, 51};
constexpr Point kRingSize{kRingCells.x * kCellSize, kRingCells.y* kCellSize};
// What is whole at every scroll position.
constexpr Point kWindowSize{kRingSize.x - kCellSize, kRingSize.y - kCellSize};

// Also for negative values.
int Wrap(int value, int count)
{
    // The second remainder is needed because % keeps the sign: -1 in 91 gives -1, then 90.
    return (value % count + count) % count;
}

int GetCellOf(int pixel)
{
    // Rounds down instead of towards zero, so pixel -1 lies in cell -1.
    return (pixel - Wrap(pixel, kCellSize)) / kCellSize;
}

RectF MakeRect(int x, int y, int width, int height)
{
    return {float(x), float(y), float(x + width), float(y + height)};
}

} // namespace

bool CFloorCache::Prepare()
{
    if (m_ring)
        return true;
    m_ring = CreateSurfaceShared(kRingSize.x, kRingSize.y, SurfaceType::Texture | SurfaceType::RenderTarget);
    m_chipSheet = LoadSurfaceByName("FieldMapChip.png", SurfaceType::Texture);
    // A missing chip sheet is no failure, as PaintCell then fills with black. Without a ring, the
    // next Draw tries again.
    return m_ring != nullptr;
}

void CFloorCache::Draw(CSurface& target, const FieldMapFile& map, Point scroll, Point at)
{
    if (!Prepare())
        return;
    // The corner may fall inside a cell, whose hidden part still takes up ring space. That is why
    // the window is one cell smaller than the ring.
    const Point corner{scroll.x - kRingSize.x / 2, scroll.y - kRingSize.y / 2};
    const Point first{GetCellOf(corner.x), GetCellOf(corner.y)};
    Paint(map, {first.x, first.y, first.x + kRingCells.x, first.y + kRingCells.y});

    // In up to four pieces, where the window crosses the ring's edges.
    for (int y = 0, height = 0; y < kWindowSize.y; y += height)
    {
        const int top = Wrap(corner.y + y, kRingSize.y);
        height = std::min(kWindowSize.y - y, kRingSize.y - top);
        for (int x = 0, width = 0; x < kWindowSize.x; x += width)
        {
            const int left = Wrap(corner.x + x, kRingSize.x);
            // Starting 3 cells before the right edge, the first piece is 3 cells wide and the
            // second takes the other 87 from the left edge.
            width = std::min(kWindowSize.x - x, kRingSize.x - left);
            m_ring->Blt(target, at.x - kRingSize.x / 2 + x, at.y - kRingSize.y / 2 + y,
                        MakeRect(left, top, width, height));
        }
    }
}

void CFloorCache::Paint(const FieldMapFile& map, const Rect& wanted)
{
    if (wanted == m_painted)
        return;
    // One column further right, 51 of the 4641 cells are painted, in the places of the column that
    // left.
    for (int row = wanted.top; row < wanted.bottom; ++row)
        for (int column = wanted.left; column < wanted.right; ++column)
            if (!m_painted.Contains(column, row))
                PaintCell(map, column, row);
    m_painted = wanted;
}

void CFloorCache::PaintCell(const FieldMapFile& map, int column, int row)
{
    const RectF place =
        MakeRect(Wrap(column, kRingCells.x) * kCellSize, Wrap(row, kRingCells.y) * kCellSize, kCellSize, kCellSize);
    if (m_chipSheet && Rect{0, 0, map.width, map.height}.Contains(column, row))
    {
        const FieldMapFile::Cell& cell = map.cells[row * map.width + column];
        if (Rect{0, 0, m_chipSheet->GetWidth(), m_chipSheet->GetHeight()}.Contains(cell.chipX, cell.chipY))
            return m_chipSheet->Blt(*m_ring, place.left, place.top,
                                    MakeRect(cell.chipX, cell.chipY, kCellSize, kCellSize));
    }
    // The place still holds an older cell, so it has to be covered even when there is no chip to
    // show.
    m_ring->FillRect(place, 0xFF000000);
}

} // namespace fieldmap
