#pragma once

#include "fieldmap/state/UnitStatus.h"

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <vector>

namespace fieldmap
{

class CFieldMap;
class CGroupRoom;
struct FieldMapFile;
struct FLOORPARAMS;

// What makes an event of the scripts fire, and what its key is then.
enum class EventKind : std::int32_t
{
    Quit = 0,               // the player ends the exploration in the camp menu
    Collapse = 1,           // a damage floor has taken the leader's last hit points
    InArea = 3,             // area id
    OnColumn = 4,           // column; the second key is the row
    Exit = 5,               // exit id
    IntoKnownArea = 6,      // in place of a step into another area that is revealed
    UniqueDefeated = 7,     // first row of the named enemy
    EnemyDefeated = 8,      // row of the enemy table
    SpecialDefeated = 9,    //
    UnitGroupDefeated = 10, // unit group
    AllDefeated = 11,       //
    Sighting = 12,          // first row of a named enemy in the leader's area
    Talk = 13,              // row of the enemy table
    Sign = 14,              // area id
};

struct EVENTENTRY
{
    int EventId = 0;
    EventKind Kind = EventKind::Quit;
    int Key = 0;
    int Key2 = 0;
};

// By their order keys; equal ones as they were added.
using EventTable = std::multimap<int, EVENTENTRY>;

namespace AreaState
{
enum : std::uint8_t
{
    Revealed = 0x1,
    Lit = 0x2,
    Visited = 0x4,
};
}

// Where units can be put without the map being on the screen.
struct AREASPAWN
{
    int areaId = 0;
    int columnCount = 0;
    GridPlace first;
    std::uint32_t mask = 0;
};

// What the party has done on one map.
struct MapState
{
    std::vector<std::uint8_t> areaStates;        // AreaState, in the order of the map's areas
    std::vector<std::uint8_t> treasureStates;    // 1 opened, in the order in which the chests are made
    std::map<int, std::uint8_t> warpStoneBlocks; // by area id: not 0 when its stone is taken
    std::vector<std::int32_t> relayStones;       // relay points that hold a stone

    // From the map file; not saved.
    bool isPrepared = false;
    std::vector<AREASPAWN> areaSpawns;
};

// The field state of the whole game: who stands on which map, what the party has done there, and the events that
// scripts wait for. It outlives the field screen and is a part of every save; its tables are in game/FieldTables.h.
//
// Operations name their map by number, and do nothing for a number that is none. When that map is on the screen, the
// field manager's units follow. Main thread only.
class CFieldMapData
{
public:
    using UnitStatus = fieldmap::UnitStatus;

    static CFieldMapData& GetInstance();

    // Units (FieldMapDataUnits.cpp). Null without that enemy or map. A new record is not on the screen.
    UnitStatusPointer AddUnitStatus(int mapNo, int popRow, UnitKind kind, int enemyNo, int level, GridPlace place,
                                    int areaMask);
    UnitStatusPointer PlaceScriptUnit(int mapNo, UnitKind kind, int enemyNo, GridPlace place);
    void RemoveUnitStatus(int mapNo, int id);
    void RemoveUnitsOfMap(int mapNo); // enemies and script units
    void RemoveScriptUnits(int mapNo);
    void RemoveTableEnemies(int mapNo);
    void ReleaseAllUnits();

    // New enemies from the map's rows of "FieldMapPop.dat", in place of the former ones.
    void PopulateMap(int mapNo);
    // By the first of its three rows.
    UnitStatusPointer SpawnUniqueUnit(int unit);
    void RemoveUniqueUnit(int unit);

    std::vector<UnitStatusPointer> GetUnits(int mapNo, UnitKind kind) const;
    // The leader or the partner; null without one.
    UnitStatusPointer FindPartyStatus(UnitKind kind) const;
    void RemovePartyStatus(UnitKind kind);

    // Drawn anew for the current floor: the deeper it lies, the larger and fuller it is (floor/FloorParams.cpp).
    static FLOORPARAMS MakeFloorParams();
    // Enemies of a dungeon floor (floor/FloorEnemies.cpp). The second answers who has appeared; mostly nobody.
    void PlaceFloorEnemies(const CFieldMap& map);
    std::vector<UnitStatusPointer> SpawnRoomAmbush(const CFieldMap& map, const CGroupRoom& room);

    // Maps. Null for a number that is none. The first form reads the map's file when its lists have no size yet.
    MapState* EnsureMapState(int mapNo);
    MapState* FindMapState(int mapNo);
    void InitMapState(int mapNo, const FieldMapFile& map);
    void ClearRandomFloor();

    // Any column of any area of the mask; 0 is all areas. Nowhere without one.
    GridPlace FindSpawnPoint(int mapNo, int mask);

    bool IsWarpStoneAllowed(int mapNo, int areaId);
    void TakeWarpStone(int mapNo, int areaId);
    bool HasRelayStone(int mapNo, int relayNo);
    void AddRelayStone(int mapNo, int relayNo);
    bool RemoveRelayStone(int mapNo, int relayNo);
    // The chests of all maps are full again.
    void ClearTreasureStates();

    // Events.
    void AddEvent(int eventId, int order, EventKind kind, int key, int key2);
    void RemoveEvents(int eventId);
    void ClearEvents();
    const EVENTENTRY* FindEvent(int eventId) const;
    int GetEventIdOfKind(EventKind kind) const; // -1 without one, as in the next
    int PopFiredEvent();
    void FireEvent(int eventId) { m_firedEvents.push_back(eventId); }

    const EventTable& GetEvents() const { return m_events; }
    const EventTable& GetSightings() const { return m_sightings; }
    int GetAreaEventId() const { return m_nAreaEventId; }
    // A script waits for it.
    bool IsExitOpen(int exitId) const { return m_exitBits.contains(exitId); }

    // With `keepsAreas` what was revealed stays so.
    void ResetField(bool keepsAreas);

    // (FieldMapDataSave.cpp) Behind the party. False, and the state is empty, when the data are damaged.
    void Save(CFile& file) const;
    bool Load(CFile& file);

private:
    template <class Test>
    void RemoveUnitsIf(Test test);
    void Register(const UnitStatusPointer& status, std::size_t slot);
    int MakeUnitId(std::size_t slot) const;
    int PickPopRow(int mapNo) const;
    GridPlace FindUniquePlace(const UNIQUEUNITINFO& row);
    void LoadUnits(CFile& file);

    EventTable m_events;
    EventTable m_sightings;
    std::set<int> m_exitBits;
    int m_nAreaEventId = -1;
    std::deque<int> m_firedEvents;

    std::vector<UnitStatusPointer> m_units; // with empty slots

    std::array<MapState, FieldMapNo::Count> m_maps;
    MapState m_randomFloor;
    int m_nForcedEnemyNo = -1; // takes the place of every enemy of the floor
};

constexpr bool IsFixedMap(int mapNo)
{
    return mapNo >= 0 && mapNo < FieldMapNo::Count;
}

// Who leads the party over the field, and who goes with her; -1 nobody.
int GetPartyHeroine(UnitKind kind);

} // namespace fieldmap
