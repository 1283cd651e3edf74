#pragma once

#include "base/Geometry.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CBitmap;
class CPack;
class CSurface;
class CSurfaceManager;

// A large picture (background, event picture, map) as a grid of surfaces of at most 256 x 256 pixels.
//
// It draws like one surface. Tiles come from the surface cache and go back to it.
class CSplitSurface
{
public:
    // Replaces the tiles; false (and an empty picture) when the file cannot be read.
    bool Load(CSurfaceManager& surfaces, CPack* pack, const std::string& name, int tileWidth, int tileHeight,
              std::uint32_t flags);
    bool CreateFromBitmap(CSurfaceManager& surfaces, const CBitmap& bitmap, int tileWidth, int tileHeight,
                          std::uint32_t flags);
    bool Create(CSurfaceManager& surfaces, int width, int height, int tileWidth, int tileHeight, std::uint32_t flags);

    // The replacing family, as CSurface::Blt, and the blending family, as CSurface::Draw. Positions are
    // those of the picture's own top left corner; `source` cuts a part out of it where it lies.
    void Draw(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, std::uint32_t param);
    void DrawWhole(CSurface& target, float x, float y, std::uint32_t mode, std::uint32_t param);
    void Blend(CSurface& target, float x, float y, const RectF& source, std::uint32_t mode, std::uint32_t param);
    void BlendWhole(CSurface& target, float x, float y, std::uint32_t mode, std::uint32_t param);

    // The same onto another split surface with tiles of the same size.
    void DrawToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode, std::uint32_t param);
    void DrawToSplitWhole(CSplitSurface& target, float x, float y, std::uint32_t mode, std::uint32_t param);
    void BlendToSplit(CSplitSurface& target, float x, float y, const RectF& source, std::uint32_t mode, std::uint32_t param);
    void BlendToSplitWhole(CSplitSurface& target, float x, float y, std::uint32_t mode, std::uint32_t param);

    int GetWidth() const;
    int GetHeight() const;
    int GetColumns() const;
    int GetRows() const;
    int GetTileWidth() const;
    int GetTileHeight() const;
    CSurface& GetTile(int row, int column);
};
