/*
 * Writes a unit's walking and behaviour into its status and a record of the state map, and reads
 * them back. StoreState and RestoreState must treat the fixed values in the same order and widths,
 * since they carry no names. Other units are saved by id, so RestoreState needs them to exist
 * already.
 */
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/unit/Unit.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace fieldmap
{
namespace
{

// In a unit's record of the state map. The route's entries are numbered from its end, from 1 on.
constexpr char kRouteKey[] = "ユニットの移動リスト";
constexpr char kValuesKey[] = "ユニットの固定長情報";
// Three columns of two ints, eight ints, two bools and a word: 24 + 32 + 2 + 2 = 60.
constexpr std::size_t kValuesSize = 60;

std::string GetRouteKey(std::size_t number)
{
    return kRouteKey + std::to_string(number);
}

void WriteColumn(CFile& file, const Column* column)
{
    // Null is written as a default place, so the values after it keep their positions.
    const GridPlace place = column ? column->GetPlace() : GridPlace{};
    file.WriteInt(place.column);
    file.WriteInt(place.row);
}

Column* ReadColumn(CFile& file, const CFieldMap& map)
{
    // Braces evaluate from left to right, so the column is read before the row, as it was written.
    const GridPlace place{file.ReadInt(), file.ReadInt()};
    return file.HasFailed() ? nullptr : map.GetColumn(place);
}

// Without the entry it reads nothing.
void Open(CFile& file, const CMapData* record, const std::string& name)
{
    if (const std::vector<std::uint8_t>* bytes = record ? record->FindBinary(name) : nullptr)
        file.OpenMemory(*bytes);
}

int GetId(const CUnit* unit)
{
    return unit ? unit->GetStatus().m_nId : -1;
}

} // namespace

void CUnit::StoreState() const
{
    UnitStatus& status = *m_lpStatus;
    status.m_place = m_pColumn->GetPlace();
    if (IsPartner() && m_route.empty() && m_lpStep)
        status.m_place = m_lpStep->GetPlace(); // she stands on the border between two columns
    status.m_nChaseTargetId = GetId(m_opChaseTarget.Get());
    status.m_nLeaderId = GetId(GetFollowed());
    status.m_nBalloonKind = static_cast<int>(GetBalloonKind());

    CMapData& record = g_stateMap.m_mapChild[key::FieldUnits].m_mapChild[std::to_string(status.m_nId)];
    // Entries of an earlier, longer route would otherwise remain, and RestoreState would read on
    // into them.
    record.Clear();
    for (std::size_t i = 0; i < m_route.size(); ++i)
    {
        // In a route of three the front gets number 3 and the back number 1. RestoreState reads 1,
        // 2, 3 and pushes each to the front, which restores the order.
        CFile entry(record.m_mapBinary[GetRouteKey(m_route.size() - i)]);
        WriteColumn(entry, m_route[i]);
    }

    CFile values(record.m_mapBinary[kValuesKey]);
    for (const Column* column : {m_lpHome, m_lpNext, m_lpStep})
        WriteColumn(values, column);
    for (const int value :
         {m_nSpeed, m_nChaseTurns, m_nWaitTurns, m_nWaitLength, m_nRushTurns, m_nRoamTimer, m_nSideTimer, m_nSideDir})
        values.WriteInt(value);
    values.WriteBool(m_bGaveUp);
    values.WriteBool(m_bSpare);
    // Fills the record up to kValuesSize; a shorter one is rejected on reading.
    values.WriteWord(0);
}

void CUnit::RestoreState()
{
    // -1 says "nobody", although it is an id as well.
    const auto find = [](int id) { return id != -1 && g_fieldMapManager ? g_fieldMapManager->FindUnit(id) : nullptr; };
    const UnitStatus& status = *m_lpStatus;
    m_opChaseTarget = find(status.m_nChaseTargetId);
    // Goes through SetFollowed so that the leader's follower count is right again.
    SetFollowed(find(status.m_nLeaderId));
    ShowBalloon(status.IsOfParty() || status.m_nBalloonKind < 0 ? BalloonKind::None
                                                                : BalloonKind{status.m_nBalloonKind});

    const CMapData* units = g_stateMap.FindChild(key::FieldUnits);
    const CMapData* record = units ? units->FindChild(std::to_string(status.m_nId)) : nullptr;
    ClearRoute();
    while (true)
    {
        CFile entry;
        Open(entry, record, GetRouteKey(m_route.size() + 1));
        Column* column = ReadColumn(entry, m_map);
        if (!column)
            break;
        m_route.push_front(column);
    }

    CFile values;
    Open(values, record, kValuesKey);
    // A record that is too short is dropped whole rather than read in part; home then falls back
    // to the current column.
    if (values.GetSize() < kValuesSize)
        values.Close();
    Column* home = ReadColumn(values, m_map);
    m_lpHome = home ? home : m_pColumn;
    m_lpNext = ReadColumn(values, m_map);
    m_lpStep = ReadColumn(values, m_map);
    // Read for party members as well, though they keep their own speed, because the values after
    // it depend on the position.
    const int speed = std::max(values.ReadInt(), 1);
    m_nSpeed = status.IsOfParty() ? m_nSpeed : speed;
    for (int* value :
         {&m_nChaseTurns, &m_nWaitTurns, &m_nWaitLength, &m_nRushTurns, &m_nRoamTimer, &m_nSideTimer, &m_nSideDir})
        *value = values.ReadInt();
    m_bGaveUp = values.ReadBool();
    m_bSpare = values.ReadBool();
}

} // namespace fieldmap
