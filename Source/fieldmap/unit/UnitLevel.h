#pragma once

#include "fieldmap/object/FieldMapObject.h"

namespace fieldmap
{

// "Lv." and the level at an enemy's feet: bluer the weaker it is than the leader, redder and larger the stronger.
// It is a child of its unit.
class CUnitLevel final : public CFieldMapObject
{
public:
    explicit CUnitLevel(CUnit& unit);

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override { BuildLabel(); }

    // 0xRRGGBB
    static std::uint32_t GetColor(int levelsAboveLeader);

private:
    void BuildLabel();
    int GetLevelsAboveLeader() const;

    CUnit& m_unit;
};

} // namespace fieldmap
