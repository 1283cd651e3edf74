#pragma once

#include "battle/stage/MapLayer.h"

#include <string>

// Bits of a map cell.
namespace MapAttribute
{
enum : std::uint8_t
{
    Outside = 8, // also the answer for points beyond the valid rectangle
};
}

// The place of a battle: its own main layer, the layers behind and in front of it, the ground and the limits.
//
// Map coordinates grow downwards, the heights of battle objects upwards: an object at height y is drawn in row -y.
// The map table makes it (ChangeMap); its other layers are its children. m_nDrawMode and m_nAlpha colour the whole map.
class CMap : public CMapLayer
{
public:
    // Enters itself into m_opMap. A map whose file cannot be read stays, and is empty.
    CMap(int mapIndex, int rangeIndex, bool showLoading);
    // The same from a map in memory.
    CMap(MapFile file, int rangeIndex);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Release() override;

    virtual bool Load(int mapIndex, int rangeIndex, bool showLoading);

    void ApplyViewOverrides();
    void ResetLayerScroll();

    // The height at which objects stand; 0 or below.
    int GetGroundHeight() const { return m_nGroundHeight; }
    // The view and the units are kept inside; left and right are the side limits.
    const Rect& GetValidRect() const { return m_validRect; }
    const std::vector<Rect>& GetRanges() const { return m_ranges; }
    const std::vector<Point>& GetSpawnPoints() const { return m_spawnPoints; }
    const std::vector<Point>& GetSurvivalPoints() const { return m_survivalPoints; }
    int GetMapIndex() const { return m_nMapIndex; }

    // In the order of the file, the map itself among them.
    const std::vector<TObjectPointer<CMapLayer>>& GetLayers() const { return m_layers; }
    // The sprite of a placement; null when there is none.
    std::shared_ptr<CAnime> GetAnimation(int entry) const;

    // Cells of the main layer, by map pixels.
    bool IsLineBlocked(int x1, int y1, int x2, int y2, std::uint8_t mask) const;
    std::uint8_t GetLineAttributes(int x1, int y1, int x2, int y2) const;
    std::uint8_t GetRowAttributes(int x1, int x2) const;
    std::uint8_t GetAttributesAt(int x, int y) const; // 0 outside the grid
    int GetGroundValue(int x) const;

    // All decorations and map objects are drawn with this opacity (256 = as they are). 0 frames sets it at once.
    void FadeObjects(int frames, int alpha);
    int GetObjectAlpha() const { return m_objectAlpha.GetValue(); }

    // A colour over the main layer and all behind it; none with mode 0.
    struct Fill
    {
        std::uint32_t color = 0;
        std::uint32_t mode = 0; // DrawMode::Alpha, Add or Dec
        int strength = 0;
    };
    Fill m_fill;

private:
    struct GroundRun
    {
        int start;
        int end;
        int value;
    };

    CMap();

    bool Build(MapFile file, int rangeIndex, const std::string& name);
    void MakeLayers(std::vector<MapLayerData> layers);
    void ChooseRange(int rangeIndex, const std::string& name);
    bool LoadPictures(const MapFile& file);
    void FindGroundRuns(int groundLine);
    // Calls `visit` with the attributes of each cell until it answers true. False when the line leaves the map.
    template <class Visit>
    bool WalkLine(Point from, Point to, Visit visit) const;

    std::vector<std::shared_ptr<CSplitSurface>> m_images;
    std::vector<std::shared_ptr<CAnime>> m_animations;
    std::vector<TObjectPointer<CMapLayer>> m_layers;
    std::vector<GroundRun> m_groundRuns;
    std::vector<Rect> m_ranges;
    std::vector<Point> m_spawnPoints;
    std::vector<Point> m_survivalPoints;
    Rect m_validRect;
    int m_nMapIndex = -1;
    int m_nGroundHeight = 0;
    CCounter m_objectAlpha{256};
};

inline TObjectPointer<CMap> m_opMap;

// 0 without a map.
inline int GetFloorHeight()
{
    return m_opMap ? m_opMap->GetGroundHeight() : 0;
}

// Edges of 0 or more replace those of the map's valid rectangle, also of maps that are loaded later.
void SetBattleViewRect(int left, int top, int right, int bottom);
