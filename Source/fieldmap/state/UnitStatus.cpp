/*
 * Looks up the table rows behind a field unit's numbers and carries those numbers to and from a
 * saved game. Save and Load both run through ForEachField, so a single list fixes the order for
 * writing and reading. The lookups work from row numbers kept in the status, and a unit type
 * without a row falls back on a constant one.
 */
#include "fieldmap/state/UnitStatus.h"

#include "engine/platform/file/File.h"
#include "game/FieldTables.h"
#include "state/DataTables.h"

namespace fieldmap
{
namespace
{

const UNITTYPEINFO kHarmless{.WanderMode = UNITTYPEINFO::Wander::Stay};
const UNITTYPEINFO kExitGuard{.RestTurns = 1, .WanderSpeed = 1, .WanderBalloon = 1};

// The 25 numbers of a saved record, in their order. The last one is a byte and three of padding.
template <class Status, class Visit>
void ForEachField(Status& s, int& isScripted, Visit visit)
{
    // Slots of the record that have no field share this variable: Save writes 0 for them, and Load
    // reads them into it so that the fields after them stay in step.
    int unused = 0;
    [&](auto&... fields) {
        (visit(fields), ...);
    }(unused, unused, s.m_nKind, s.m_nEnemyNo, s.m_nId, s.m_nUnitGroupNo, s.m_nEnemyParam, s.m_nUniqueRow,
      s.m_nUnitType, s.m_nFlags, s.m_nMapNo, s.m_nPopRow, s.m_nAreaMask, s.m_place.column, s.m_place.row, s.m_nFacing,
      unused, unused, s.m_nChaseTargetId, s.m_nLeaderId, s.m_nBalloonKind, s.m_nLevel, unused, unused, isScripted);
}

} // namespace

const EnemyUnitInfoRow* UnitStatus::GetUnitInfo() const
{
    return g_gameTables.enemies.Find(m_nEnemyNo);
}

const UNITTYPEINFO& UnitStatus::GetUnitType() const
{
    const UNITTYPEINFO* type = m_bGuardsExit ? &kExitGuard : GetFieldTables().unitTypes.Find(m_nUnitType);
    return type ? *type : kHarmless;
}

const UNIQUEUNITINFO* UnitStatus::GetUniqueInfo() const
{
    return GetFieldTables().uniqueUnits.Find(m_nUniqueRow);
}

bool UnitStatus::IsSpecial() const
{
    const UNIQUEUNITINFO* unique = GetUniqueInfo();
    return unique && unique->UniqueKind == UNIQUEUNITINFO::Kind::Special;
}

int UnitStatus::GetUniqueUnit() const
{
    // Rounds down to the start of a block of rows: with three rows to a unit, row 7 gives 7 - 7 %
    // 3 = 6.
    return m_nUniqueRow < 0 ? -1 : m_nUniqueRow - m_nUniqueRow % UNIQUEUNITINFO::kRowsOfUnit;
}

void UnitStatus::Save(CFile& file) const
{
    int isScripted = m_bScripted;
    ForEachField(*this, isScripted, [&](auto field) { file.WriteInt(static_cast<int>(field)); });
}

void UnitStatus::Load(CFile& file)
{
    int isScripted = 0;
    ForEachField(*this, isScripted, [&]<class Field>(Field& field) { field = static_cast<Field>(file.ReadInt()); });
    // Only the low byte counts, so padding above it cannot turn the flag on: 0x100 reads as false.
    m_bScripted = (isScripted & 0xFF) != 0;
}

} // namespace fieldmap
