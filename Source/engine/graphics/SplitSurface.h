#pragma once

#include "base/Geometry.h"
#include "engine/platform/thread/LoadQueue.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CBitmap;
class CPack;
class CSurface;
class CSurfaceManager;

// A large picture (background, event picture, map) as a grid of surfaces of one size; those of the last
// row and column are cut to what is left.
//
// It draws like one surface. The tiles come from the surface cache and go back to it.
class CSplitSurface : public Loadable
{
public:
    // Each replaces the old tiles; false, and there are none, when it does not work. Null `pack`: the disk.
    bool Load(CSurfaceManager& surfaces, const CPack* pack, const std::string& name, int tileWidth, int tileHeight,
              std::uint32_t type);
    bool LoadFromResource(CSurfaceManager& surfaces, int id, int tileWidth, int tileHeight, std::uint32_t type);
    bool CreateFromBitmap(CSurfaceManager& surfaces, const CBitmap& bitmap, int tileWidth, int tileHeight,
                          std::uint32_t type);
    bool Create(CSurfaceManager& surfaces, int width, int height, int tileWidth, int tileHeight, std::uint32_t type);

    // Draw replaces (as CSurface::Blt), Blend lays the picture over the target (as CSurface::Draw). The top
    // left corner of `source` comes to (x, y).
    void Draw(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void DrawWhole(CSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);
    void Blend(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0, int param = 0);
    void BlendWhole(CSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);

    // The same onto another split surface.
    void DrawToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0,
                     int param = 0);
    void DrawToSplitWhole(CSplitSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);
    void BlendToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode = 0,
                      int param = 0);
    void BlendToSplitWhole(CSplitSurface& target, float x, float y, std::uint32_t mode = 0, int param = 0);

    // All of these finish a load that is still due.
    int GetWidth() const { return Ready().m_nWidth; }
    int GetHeight() const { return Ready().m_nHeight; }
    RectF GetRect() const;
    int GetColumns() const { return Ready().m_nColumns; }
    int GetRows() const { return Ready().m_nRows; }
    CSurface& GetTile(int row, int column) const { return *Ready().m_tiles.at(std::size_t(row) * m_nColumns + column); }

    // Nominal; the last row and column may be smaller.
    int GetTileWidth() const { return Ready().m_nTileWidth; }
    int GetTileHeight() const { return Ready().m_nTileHeight; }

private:
    enum class Family
    {
        Draw,
        Blend
    };

    const CSplitSurface& Ready() const
    {
        FinishLoad();
        return *this;
    }
    void Paint(Family family, CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, int param);
    void PaintToSplit(Family family, CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode,
                      int param);

    std::vector<std::shared_ptr<CSurface>> m_tiles; // row by row from the top
    int m_nWidth = 0;
    int m_nHeight = 0;
    int m_nTileWidth = 0;
    int m_nTileHeight = 0;
    int m_nColumns = 0;
    int m_nRows = 0;
};
