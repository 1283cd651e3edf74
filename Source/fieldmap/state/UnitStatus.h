#pragma once

#include "fieldmap/FieldGrid.h"
#include "state/FieldRows.h"

#include <cstdint>
#include <memory>

class CFile;
struct EnemyUnitInfoRow;

namespace fieldmap
{

enum class UnitKind : std::int32_t
{
    Leader = 0,
    Partner = 1,
    Enemy = 2,
    Script = 3,
};

namespace FieldFlag
{
enum : std::int32_t
{
    SeesOtherAreas = 0x1,
    SeesBehind = 0x2,
    Faint = 0x4,
};
}

// Whoever stands on a field map, on the screen or not. The field state owns it; a unit on the screen shares it.
struct UnitStatus
{
    // Null without that row. For the party it is the row of the heroine's number.
    const EnemyUnitInfoRow* GetUnitInfo() const;
    // Without its row it stands still and does no harm.
    const UNITTYPEINFO& GetUnitType() const;
    // Null unless it is a named enemy.
    const UNIQUEUNITINFO* GetUniqueInfo() const;
    bool IsSpecial() const;
    // The first of the three rows of a named enemy; -1 for others.
    int GetUniqueUnit() const;
    bool IsOfParty() const { return m_nKind == UnitKind::Leader || m_nKind == UnitKind::Partner; }

    void Save(CFile& file) const;
    void Load(CFile& file);

    UnitKind m_nKind = UnitKind::Enemy;
    int m_nEnemyNo = 0; // row of the enemy table; the party's heroine
    int m_nId = 0;      // negative; the party has the ids of its battle records
    int m_nUnitGroupNo = 0;
    int m_nEnemyParam = 0;
    int m_nUniqueRow = -1;
    int m_nUnitType = 0;
    int m_nFlags = 0; // FieldFlag
    int m_nMapNo = 0;
    int m_nPopRow = -1;
    int m_nAreaMask = 0;
    GridPlace m_place;
    int m_nFacing = 0; // 1 right
    int m_nChaseTargetId = -1;
    int m_nLeaderId = -1; // whom it follows
    int m_nBalloonKind = -1;
    int m_nLevel = 0;
    bool m_bScripted = false; // it takes no part in battles

    bool m_bGuardsExit = false; // of a dungeon floor, whatever its type; not saved, like the floor
};

using UnitStatusPointer = std::shared_ptr<UnitStatus>;

} // namespace fieldmap
