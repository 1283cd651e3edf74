/*
 * Writes the field state to a save and reads it back. Load takes the parts in the order in which
 * Save puts them: the area event, fired events, waiting events, units, then maps. Loaded events go
 * through AddEvent and units through Register, which rebuild the tables and keep the rules for
 * units. The random floor's state is not written. A failed read empties the state again.
 */
#include "engine/platform/file/File.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "state/DataTables.h"

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

// Five integers of 4 bytes for an event: order, id, kind and two keys. It must change together
// with the loop in Save.
constexpr int kEventBytes = 20;
// A map without any entries still takes four counts of 4 bytes.
constexpr int kLeastMapBytes = 16;

template <class Container>
void WriteCount(CFile& file, const Container& container)
{
    file.WriteInt(static_cast<int>(container.size()));
}

template <class T>
void WriteList(CFile& file, const std::vector<T>& list)
{
    WriteCount(file, list);
    // Copies the memory of the elements as it is, so T must be a plain type of fixed size.
    if (!list.empty())
        file.Write(list.data(), static_cast<std::uint32_t>(list.size() * sizeof(T)));
}

template <class T>
void ReadList(CFile& file, std::vector<T>& list)
{
    list = file.ReadArray<T>(file.ReadCount(sizeof(T)));
}

void WriteMap(CFile& file, const MapState& map)
{
    WriteList(file, map.areaStates);
    WriteList(file, map.treasureStates);
    WriteCount(file, map.warpStoneBlocks);
    for (const auto& [areaId, isTaken] : map.warpStoneBlocks)
    {
        file.WriteInt(areaId);
        file.WriteByte(isTaken);
    }
    WriteList(file, map.relayStones);
}

MapState ReadMap(CFile& file)
{
    MapState map;
    ReadList(file, map.areaStates);
    ReadList(file, map.treasureStates);
    // An entry takes 5 bytes: 4 for the area id and 1 for its mark.
    for (std::uint32_t count = file.ReadCount(5); count > 0; --count)
    {
        const int areaId = file.ReadInt();
        map.warpStoneBlocks[areaId] = file.ReadByte();
    }
    ReadList(file, map.relayStones);
    return map;
}

// The battle, which knows the players' characters, is read later: the party says who they are.
bool IsOfSavedParty(const UnitStatus& status)
{
    const int heroine = status.m_nKind == UnitKind::Leader ? g_battleStatus.battleLeader : g_battleStatus.battlePartner;
    // The record must match the party both as heroine and as character; otherwise LoadUnits drops
    // it.
    return IsHeroine(heroine) && status.m_nEnemyNo == heroine &&
           status.m_nUnitGroupNo == CharNoFromHeroineIndex(heroine);
}

// Numbers of rows that the tables no longer have fall back to the enemy's own.
void MendRows(UnitStatus& status)
{
    const FieldTables& tables = GetFieldTables();
    const POPINFO* pop = tables.pops.Find(status.m_nPopRow);
    if (!pop)
        status.m_nPopRow = -1;
    // A row of the pop table goes before the enemy's own value, as when the unit was made; below 0
    // it has no say.
    if (const EnemyUnitInfoRow* info = status.GetUnitInfo(); info && !tables.unitTypes.Find(status.m_nUnitType))
        status.m_nUnitType = pop && pop->UnitType >= 0 ? pop->UnitType : info->fieldBehaviour;
}

} // namespace

void CFieldMapData::Save(CFile& file) const
{
    file.WriteInt(m_nAreaEventId);
    WriteCount(file, m_firedEvents);
    for (const int eventId : m_firedEvents)
        file.WriteInt(eventId);

    // One count covers both tables; on loading, the kind sorts the entries back. Exit ids are not
    // written because AddEvent gathers them again.
    file.WriteInt(static_cast<int>(m_events.size() + m_sightings.size()));
    for (const EventTable* table : {&m_events, &m_sightings})
        for (const auto& [order, entry] : *table)
            for (const int value : {order, entry.EventId, static_cast<int>(entry.Kind), entry.Key, entry.Key2})
                file.WriteInt(value);

    WriteCount(file, m_units);
    for (const UnitStatusPointer& status : m_units)
    {
        // Empty slots are written too, as a 0, so that units come back to the slots they had.
        file.WriteInt(status ? 1 : 0);
        if (status)
            status->Save(file);
    }

    WriteCount(file, m_maps);
    for (const MapState& map : m_maps)
        WriteMap(file, map);
}

bool CFieldMapData::Load(CFile& file)
{
    ResetField(false);
    // ResetField only sets the area states to 0 and keeps the lengths of the lists, so the maps
    // are replaced as well.
    m_maps = {};

    m_nAreaEventId = file.ReadInt();
    for (std::uint32_t count = file.ReadCount(4); count > 0; --count)
        m_firedEvents.push_back(file.ReadInt());
    for (std::uint32_t count = file.ReadCount(kEventBytes); count > 0; --count)
    {
        const int order = file.ReadInt();
        // The braces matter: they fix the reading order from left to right, which the arguments of
        // a plain call would not.
        const EVENTENTRY entry{file.ReadInt(), EventKind{file.ReadInt()}, file.ReadInt(), file.ReadInt()};
        AddEvent(entry.EventId, order, entry.Kind, entry.Key, entry.Key2);
    }
    LoadUnits(file);

    const std::uint32_t mapCount = file.ReadCount(kLeastMapBytes);
    // Maps beyond the array are read and dropped, which keeps the place in the file. Maps that the
    // save does not have stay empty.
    for (std::uint32_t mapNo = 0; mapNo < mapCount; ++mapNo)
        if (MapState map = ReadMap(file); mapNo < m_maps.size())
            m_maps[mapNo] = std::move(map);

    if (file.HasFailed())
        ResetField(false);
    return !file.HasFailed();
}

void CFieldMapData::LoadUnits(CFile& file)
{
    m_units.resize(file.ReadCount(4));
    for (std::size_t slot = 0; slot < m_units.size() && !file.HasFailed(); ++slot)
    {
        if (file.ReadInt() == 0)
            continue;
        const auto status = std::make_shared<UnitStatus>();
        status->Load(file);
        // Of two leaders or two partners the first is kept; without this test Register would let
        // the later one replace it. Other units need a row in the enemy table.
        const bool isKept = status->IsOfParty() ? IsOfSavedParty(*status) && !FindPartyStatus(status->m_nKind)
                                                : status->GetUnitInfo() != nullptr;
        // Decided after the record has been read in full, so that the next one starts at the right
        // place.
        if (!isKept || !FindMapState(status->m_nMapNo))
            continue;
        MendRows(*status);
        Register(status, slot);
    }
}

} // namespace fieldmap
