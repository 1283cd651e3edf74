#pragma once

#include "ui/Object.h"
#include "waza/map/MapFile.h"

#include <memory>
#include <vector>

class CMap;
class CSplitSurface;

// One layer of tiles of the battle map, which scrolls and zooms at rates of its own.
//
// The tiles around the screen are kept drawn on a ring: a surface that wraps at its edges, so that a frame only
// draws the rows and columns that scroll in. All layers are drawn with the draw mode of the map.
class CMapLayer : public CObject
{
public:
    explicit CMapLayer(int kind);

    void Draw(CSurface& target, int x, int y) override;

    // Takes its cells, rates and placements; unless it is hidden it is drawn from now on.
    void SetData(MapLayerData data);
    // Finds the pixels of each cell. The images outlive the layer's draws.
    void BindChipPieces(const std::vector<std::shared_ptr<CSplitSurface>>& images);
    // The whole ring is drawn anew with the next frame.
    void ResetScroll() { m_needsRedraw = true; }

    const MapLayerData& GetData() const { return m_data; }
    const MapLayerMotion& GetMotion() const { return m_data.motion; }
    const std::vector<MapPlacement>& GetPlacements() const { return m_data.placements; }

private:
    struct Chip
    {
        CSurface* piece = nullptr;
        Point source;
    };

    Point GetWindowOrigin() const;
    void ScrollRing(Point firstCell);
    void DrawTiles(const Rect& cells);
    void DrawTile(int column, int row);
    void PresentRing(CSurface& target, const Rect& pixels, Point offset, std::uint32_t mode, int param, bool replaces);
    void PresentAgainstZoom(CSurface& target, Point position, Point origin, const Rect& pixels, const CObject& look);

    MapLayerData m_data;
    std::vector<Chip> m_chips; // one for each cell
    Rect m_paintedCells;       // around all cells that have pixels
    std::shared_ptr<CSurface> m_ring;
    std::shared_ptr<CSurface> m_blankTile;
    Point m_firstCell; // the top left one that the ring holds
    bool m_needsRedraw = true;
};
