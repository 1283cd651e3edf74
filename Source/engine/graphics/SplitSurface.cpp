/*
 * Cuts a picture into a grid of tiles and draws the grid as if it were one surface. Loading reads
 * a bitmap, lays out the tiles through Create and copies one cell into each. Drawing goes through
 * Paint, which cuts the source area along the tile borders and draws each piece at its own place;
 * a split target is painted tile by tile the same way. Tiles are found by index, row by row, so
 * filling and reading must keep to that order.
 */
#include "engine/graphics/SplitSurface.h"

#include "engine/graphics/Bitmap.h"
#include "engine/graphics/SurfaceManager.h"

#include <algorithm>

bool CSplitSurface::Load(CSurfaceManager& surfaces, const CPack* pack, const std::string& name, int tileWidth,
                         int tileHeight, std::uint32_t type)
{
    // Needed when the bitmap cannot be read: && then skips CreateFromBitmap, and without this call
    // the old tiles would stay.
    Create(surfaces, 0, 0, 0, 0, type); // empty, whatever comes of it
    CBitmap bitmap;
    return bitmap.Load(pack, name) && CreateFromBitmap(surfaces, bitmap, tileWidth, tileHeight, type);
}

bool CSplitSurface::LoadFromResource(CSurfaceManager& surfaces, int id, int tileWidth, int tileHeight,
                                     std::uint32_t type)
{
    Create(surfaces, 0, 0, 0, 0, type); // empty, whatever comes of it
    CBitmap bitmap;
    return bitmap.LoadFromResource(id) && CreateFromBitmap(surfaces, bitmap, tileWidth, tileHeight, type);
}

bool CSplitSurface::CreateFromBitmap(CSurfaceManager& surfaces, const CBitmap& bitmap, int tileWidth, int tileHeight,
                                     std::uint32_t type)
{
    if (!Create(surfaces, bitmap.Width(), bitmap.Height(), tileWidth, tileHeight, type))
        return false;
    for (std::size_t i = 0; i < m_tiles.size(); ++i)
    {
        // With 4 columns and tiles of 256 by 256, tile 5 is column 1 of row 1, so its cell starts
        // at (256, 256).
        const int left = static_cast<int>(i) % m_nColumns * tileWidth;
        const int top = static_cast<int>(i) / m_nColumns * tileHeight;
        // Cut at the picture's edge just as Create cut the tile, so the cell does not reach past
        // the bitmap.
        const Rect cell{left, top, std::min(left + tileWidth, m_nWidth), std::min(top + tileHeight, m_nHeight)};
        m_tiles[i]->CopyBitmapRect(bitmap.Info(), bitmap.Bits(), 0, 0, cell);
    }
    return true;
}

bool CSplitSurface::Create(CSurfaceManager& surfaces, int width, int height, int tileWidth, int tileHeight,
                           std::uint32_t type)
{
    // The old state goes before the sizes are checked, so a refused call leaves an empty grid and
    // not the former picture.
    m_tiles.clear();
    m_nWidth = m_nHeight = m_nColumns = m_nRows = 0;
    if (width < 1 || height < 1 || tileWidth < 1 || tileHeight < 1)
        return false;
    m_nWidth = width;
    m_nHeight = height;
    m_nTileWidth = tileWidth;
    m_nTileHeight = tileHeight;
    // Rounded up: 1000 pixels in tiles of 256 give 1255 / 256 = 4 columns, the last one 232 wide.
    m_nColumns = (width + tileWidth - 1) / tileWidth;
    m_nRows = (height + tileHeight - 1) / tileHeight;
    for (int top = 0; top < height; top += tileHeight)
        for (int left = 0; left < width; left += tileWidth)
        {
            m_tiles.push_back(
                surfaces.Create(std::min(tileWidth, width - left), std::min(tileHeight, height - top), type));
            // One missing tile undoes the whole grid: the call with zero sizes drops the tiles
            // made so far and returns false.
            if (!m_tiles.back())
                return Create(surfaces, 0, 0, 0, 0, type);
        }
    return true;
}

void CSplitSurface::Draw(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    Paint(Family::Draw, target, x, y, source, mode, param);
}

void CSplitSurface::DrawWhole(CSurface& target, float x, float y, std::uint32_t mode, int param)
{
    Paint(Family::Draw, target, x, y, GetRect(), mode, param);
}

void CSplitSurface::Blend(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param)
{
    Paint(Family::Blend, target, x, y, source, mode, param);
}

void CSplitSurface::BlendWhole(CSurface& target, float x, float y, std::uint32_t mode, int param)
{
    Paint(Family::Blend, target, x, y, GetRect(), mode, param);
}

void CSplitSurface::DrawToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                                int param)
{
    PaintToSplit(Family::Draw, target, x, y, source, mode, param);
}

void CSplitSurface::DrawToSplitWhole(CSplitSurface& target, float x, float y, std::uint32_t mode, int param)
{
    PaintToSplit(Family::Draw, target, x, y, GetRect(), mode, param);
}

void CSplitSurface::BlendToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                                 int param)
{
    PaintToSplit(Family::Blend, target, x, y, source, mode, param);
}

void CSplitSurface::BlendToSplitWhole(CSplitSurface& target, float x, float y, std::uint32_t mode, int param)
{
    PaintToSplit(Family::Blend, target, x, y, GetRect(), mode, param);
}

RectF CSplitSurface::GetRect() const
{
    return {0, 0, static_cast<float>(GetWidth()), static_cast<float>(GetHeight())};
}

void CSplitSurface::Paint(Family family, CSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                          int param)
{
    // A queued picture has no tiles until its load is finished, so this comes before the loop asks
    // for their number.
    FinishLoad();
    for (std::size_t i = 0; i < m_tiles.size(); ++i)
    {
        const float left = static_cast<float>(static_cast<int>(i) % m_nColumns * m_nTileWidth);
        const float top = static_cast<float>(static_cast<int>(i) / m_nColumns * m_nTileHeight);
        const RectF part = source.Intersected({left, top, left + m_nTileWidth, top + m_nTileHeight});
        if (part.IsEmpty())
            continue;
        // Take a `source` that starts at 200 and is drawn to x = 10: tile 1 of width 256 gives a
        // piece starting at 256, which lands at 10 + 256 - 200 = 66 and begins at 0 inside the
        // tile.
        const PointF place{x + part.left - source.left, y + part.top - source.top};
        if (family == Family::Draw)
            m_tiles[i]->Blt(target, place.x, place.y, part.Shifted(-left, -top), mode, param);
        else
            m_tiles[i]->Draw(target, place.x, place.y, part.Shifted(-left, -top), mode, param);
    }
}

// Paints the whole source once per target tile, moved back by the tile's offset; what falls
// outside is left to the target tile to cut off. GetRows has finished the target's load before its
// tile sizes are read directly.
void CSplitSurface::PaintToSplit(Family family, CSplitSurface& target, float x, float y, const RectF& source,
                                 std::uint32_t mode, int param)
{
    for (int row = 0; row < target.GetRows(); ++row)
        for (int column = 0; column < target.GetColumns(); ++column)
            Paint(family, target.GetTile(row, column), x - static_cast<float>(column * target.m_nTileWidth),
                  y - static_cast<float>(row * target.m_nTileHeight), source, mode, param);
}
