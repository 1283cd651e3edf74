#pragma once

#include "fieldmap/map/FieldMapFile.h"
#include "fieldmap/object/FieldMapObject.h"

#include <span>

namespace fieldmap
{

class CFieldMap;
class CFrame;
class CGroupRoom;

// A room or a stretch of way: one row high, some blocks wide, with its columns. X and Y are its upper left corner.
//
// It is unseen until it is revealed, dim until it is lit, and fills in on the mini map when it is visited. Those three
// are one byte of the field state.
class CArea final : public CFieldMapObject
{
public:
    using Column = fieldmap::Column;

    CArea(CFieldMap& map, const FieldMapFile::Area& record, int stateIndex);

    void Update() override { m_fade.Increment(); }
    void Draw(CSurface& target, int x, int y) override;
    bool IsAreaVisible() const override { return IsRevealed(); }

    // With its room, its frame and its links.
    void Reveal(bool isAnimated);
    void SetLit(bool isLit, bool isAnimated);
    void MarkVisited();
    // Around a save: the state says whether it is lit now, and it is lit as the state says.
    void StoreLight();
    void RestoreLight();

    bool IsRevealed() const;
    bool IsVisited() const;
    int GetFadeAlpha() const { return m_fade.GetValue(); } // 128 to 256

    CFieldMap& GetMap() const { return m_map; }
    int GetId() const { return m_record.id; }
    int GetStateIndex() const { return m_nStateIndex; }
    int GetType() const { return m_record.type; }
    GridPlace GetPlace() const { return m_record.place; }
    bool IsSecret() const { return (m_record.flags & FieldMapFile::Area::kSecret) != 0; }
    bool HasMask(int mask) const { return (m_record.mask & mask) != 0; }
    Rect GetRect() const { return {m_nX, m_nY, m_nX + m_nWidth, m_nY + m_nHeight}; }

    std::span<Column> GetColumns() { return m_columns; }
    // Those that its links lead to.
    const std::vector<CArea*>& GetNeighbours() const { return m_neighbours; }
    void AddNeighbour(CArea& area) { m_neighbours.push_back(&area); }
    CGroupRoom* GetGroupRoom() const { return m_pGroupRoom; }
    void SetGroupRoom(CGroupRoom& room) { m_pGroupRoom = &room; }

private:
    void CreateColumns();
    // Null when the field state has no byte for it.
    std::uint8_t* BindState() const;
    bool HasState(int bit) const;
    void SetState(int bit, bool isOn);

    CFieldMap& m_map;
    FieldMapFile::Area m_record;
    int m_nStateIndex;
    CGroupRoom* m_pGroupRoom = nullptr;
    CCounter m_fade;
    TObjectPointer<CFrame> m_opFrame;
    std::vector<Column> m_columns;
    std::vector<CArea*> m_neighbours;
};

// Leaves, blades, stones or sand fly from an area that has just been revealed, with their sound.
void PlayRevealBurst(CArea& area);

} // namespace fieldmap
