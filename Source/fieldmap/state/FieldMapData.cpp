/*
 * Holds the one field state of the game and answers for its maps, stones, chests and events. Fixed
 * maps lie in an array by number, the random floor in a state of its own, and FindMapState chooses
 * between them. EnsureMapState also fills the spawn areas from the map's file, which
 * FindSpawnPoint relies on. Events wait in tables sorted by order key; fired ones pass through a
 * queue, first in, first out. ResetField brings all of this back to the start.
 */
#include "fieldmap/state/FieldMapData.h"

#include "base/Random.h"
#include "fieldmap/map/FieldMapFile.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

CFieldMapData g_fieldMapData;
// Must stay below the data it refers to: objects of one file are built in the order of their
// declaration.
const GlobalState kState(g_fieldMapData);

template <class Test>
const EVENTENTRY* FindEntry(std::initializer_list<const EventTable*> tables, Test test)
{
    // The first match wins, table by table and in rising order key. The pointer holds until that
    // entry is erased.
    for (const EventTable* table : tables)
        for (const auto& [order, entry] : *table)
            if (test(entry))
                return &entry;
    return nullptr;
}

} // namespace

CFieldMapData& CFieldMapData::GetInstance()
{
    return g_fieldMapData;
}

MapState* CFieldMapData::FindMapState(int mapNo)
{
    return mapNo == FieldMapNo::Random ? &m_randomFloor : IsFixedMap(mapNo) ? &m_maps[mapNo] : nullptr;
}

MapState* CFieldMapData::EnsureMapState(int mapNo)
{
    // If the file can't be read, the map stays unprepared: the caller still gets its state,
    // without spawn areas, and the next call tries again.
    if (IsFixedMap(mapNo) && !m_maps[mapNo].isPrepared)
        if (const std::optional<FieldMapFile> map = ReadFieldMapFile(mapNo))
            InitMapState(mapNo, *map);
    return FindMapState(mapNo);
}

void CFieldMapData::InitMapState(int mapNo, const FieldMapFile& map)
{
    MapState* state = FindMapState(mapNo);
    if (!state)
        return;
    state->isPrepared = true;
    state->areaSpawns.clear();
    for (const FieldMapFile::Area& area : map.areas)
        if (map.Fits(area))
            state->areaSpawns.push_back({area.id, area.size * kColumnsOfBlock, area.place, area.mask});
    // Resizing keeps what is already there, such as states read from a save, and adds zeros for
    // the rest. Clearing first would lose the party's progress.
    state->areaStates.resize(state->areaSpawns.size());
    state->treasureStates.resize(map.treasureSpots.size());
}

void CFieldMapData::ClearRandomFloor()
{
    // GetUnits returns a list of its own, so records can be removed during the loop. They go
    // before the state is emptied, and any units on the screen go with them.
    for (const UnitStatusPointer& enemy : GetUnits(FieldMapNo::Random, UnitKind::Enemy))
        RemoveUnitStatus(FieldMapNo::Random, enemy->m_nId);
    m_randomFloor = {};
    m_nForcedEnemyNo = -1;
}

GridPlace CFieldMapData::FindSpawnPoint(int mapNo, int mask)
{
    std::vector<const AREASPAWN*> areas;
    if (const MapState* state = EnsureMapState(mapNo))
        for (const AREASPAWN& area : state->areaSpawns)
            if (mask == 0 || area.mask & mask)
                areas.push_back(&area);
    if (areas.empty())
        return {};
    // Draws an area first and then a column in it, so areas are equally likely whatever their
    // width. With areas of 4 and 12 columns, a column of the first comes up about once in 8, one
    // of the second once in 24.
    const AREASPAWN& area = *areas[Rand() % areas.size()];
    return {area.first.column + Rand() % area.columnCount, area.first.row};
}

bool CFieldMapData::IsWarpStoneAllowed(int mapNo, int areaId)
{
    const MapState* state = FindMapState(mapNo);
    // A stone is allowed unless a taken one is on record, and so also where the number names no
    // map.
    return !state || !state->warpStoneBlocks.contains(areaId) || state->warpStoneBlocks.at(areaId) == 0;
}

void CFieldMapData::TakeWarpStone(int mapNo, int areaId)
{
    if (MapState* state = FindMapState(mapNo))
        state->warpStoneBlocks[areaId] = 1;
}

bool CFieldMapData::HasRelayStone(int mapNo, int relayNo)
{
    const MapState* state = FindMapState(mapNo);
    return state && std::ranges::count(state->relayStones, relayNo) > 0;
}

void CFieldMapData::AddRelayStone(int mapNo, int relayNo)
{
    if (MapState* state = FindMapState(mapNo))
        state->relayStones.push_back(relayNo);
}

bool CFieldMapData::RemoveRelayStone(int mapNo, int relayNo)
{
    if (!HasRelayStone(mapNo, relayNo))
        return false;
    // HasRelayStone has already proved that the map and the stone exist, so neither result needs a
    // test.
    std::vector<std::int32_t>& stones = FindMapState(mapNo)->relayStones;
    stones.erase(std::ranges::find(stones, relayNo));
    return true;
}

void CFieldMapData::ClearTreasureStates()
{
    for (MapState& map : m_maps)
        std::ranges::fill(map.treasureStates, 0);
}

void CFieldMapData::AddEvent(int eventId, int order, EventKind kind, int key, int key2)
{
    // This kind has a single place instead of a table entry: a later event replaces the former,
    // and order and keys are dropped.
    if (kind == EventKind::IntoKnownArea)
        m_nAreaEventId = eventId;
    else
        (kind == EventKind::Sighting ? m_sightings : m_events).emplace(order, EVENTENTRY{eventId, kind, key, key2});
    if (kind == EventKind::Exit)
        m_exitBits.insert(key);
}

void CFieldMapData::RemoveEvents(int eventId)
{
    // The exit ids are read from the entries, so this has to come before the entries are erased.
    for (const auto& [order, entry] : m_events)
        if (entry.EventId == eventId && entry.Kind == EventKind::Exit)
            m_exitBits.erase(entry.Key);
    for (EventTable* table : {&m_events, &m_sightings})
        std::erase_if(*table, [=](const auto& entry) { return entry.second.EventId == eventId; });
    std::erase(m_firedEvents, eventId);
}

void CFieldMapData::ClearEvents()
{
    m_nAreaEventId = -1;
    m_firedEvents.clear();
    m_events.clear();
    m_sightings.clear();
    m_exitBits.clear();
}

const EVENTENTRY* CFieldMapData::FindEvent(int eventId) const
{
    return FindEntry({&m_events, &m_sightings}, [=](const EVENTENTRY& entry) { return entry.EventId == eventId; });
}

int CFieldMapData::GetEventIdOfKind(EventKind kind) const
{
    const EVENTENTRY* found =
        FindEntry({&m_events, &m_sightings}, [=](const EVENTENTRY& entry) { return entry.Kind == kind; });
    return found ? found->EventId : -1;
}

int CFieldMapData::PopFiredEvent()
{
    if (m_firedEvents.empty())
        return -1;
    const int eventId = m_firedEvents.front();
    m_firedEvents.pop_front();
    return eventId;
}

void CFieldMapData::ResetField(bool keepsAreas)
{
    ClearEvents();
    ReleaseAllUnits();
    ClearTreasureStates();
    for (MapState& map : m_maps)
    {
        // Keeping areas clears the visited bit alone: 0x7 becomes 0x3, still revealed and lit.
        for (std::uint8_t& area : map.areaStates)
            area = keepsAreas ? area & ~AreaState::Visited : 0;
        map.warpStoneBlocks.clear();
        map.relayStones.clear();
        // Makes the next EnsureMapState read the map's file again.
        map.isPrepared = false;
    }
    ClearRandomFloor();
}

} // namespace fieldmap
