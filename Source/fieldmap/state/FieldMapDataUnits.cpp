/*
 * Makes, finds and removes the records of units, and keeps the units on the screen in step when
 * their map is shown. New records go through AddUnitStatus, which fills them from the tables,
 * gives them an id and hands them to Register. Removing a record empties its slot and leaves the
 * others where they are. PopulateMap fills a map by weighted draws, and SpawnUniqueUnit places a
 * named enemy by the row for the difficulty.
 */
#include "base/Random.h"
#include "battle/unit/Tension.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "state/BattleScene.h"
#include "state/DataTables.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

// On a dungeon floor one enemy in so many behaves by the next row.
constexpr int kOddOneIn = 5;
constexpr int kHardestCommonDifficulty = 2; // named enemies have rows of their own above it

// Null unless that map is on the screen.
CFieldMapManager* GetManagerOf(int mapNo)
{
    return g_fieldMapManager && g_fieldMapManager->GetMapNo() == mapNo ? g_fieldMapManager.Get() : nullptr;
}

// Rows of pops and named enemies say -1 where the enemy's own value holds.
template <class Row>
void TakeBehaviour(UnitStatus& status, const Row& row)
{
    // Tested against 0 because 0 is itself a valid value.
    if (row.UnitType >= 0)
        status.m_nUnitType = row.UnitType;
    if (row.DrawFlags >= 0)
        status.m_nFlags = row.DrawFlags;
}

std::int64_t CountColumns(const MapState& state)
{
    // Wide enough that the sum can't overflow, however large the areas are.
    std::int64_t columns = 0;
    for (const AREASPAWN& area : state.areaSpawns)
        columns += area.columnCount;
    return columns;
}

} // namespace

int GetPartyHeroine(UnitKind kind)
{
    return GetHeroineInBattle(kind == UnitKind::Leader ? 0 : 1);
}

template <class Test>
void CFieldMapData::RemoveUnitsIf(Test test)
{
    for (std::size_t slot = 0; slot < m_units.size(); ++slot)
        if (const UnitStatusPointer status = m_units[slot]; status && test(*status))
            RemoveUnitStatus(status->m_nMapNo, status->m_nId);
}

UnitStatusPointer CFieldMapData::AddUnitStatus(int mapNo, int popRow, UnitKind kind, int enemyNo, int level,
                                               GridPlace place, int areaMask)
{
    const auto status = std::make_shared<UnitStatus>();
    status->m_nKind = kind;
    status->m_nEnemyNo = enemyNo;
    // GetUnitInfo looks at the record, so kind and number are set first. A heroine in the party
    // may do without an enemy row; anyone else may not.
    const EnemyUnitInfoRow* info = status->GetUnitInfo();
    const bool isHeroine = status->IsOfParty() && IsHeroine(enemyNo);
    if (!FindMapState(mapNo) || !(info || isHeroine))
        return nullptr;

    if (info)
    {
        status->m_nUnitGroupNo = info->unitGroup;
        status->m_nEnemyParam = info->variant;
        status->m_nUnitType = info->fieldBehaviour;
        status->m_nFlags = info->drawFlags;
    }
    if (isHeroine)
        status->m_nUnitGroupNo = CharNoFromHeroineIndex(enemyNo);
    // Comes after the enemy's own values, because the row replaces those it names. Named enemies
    // and script units pass -1 here.
    if (const POPINFO* pop = GetFieldTables().pops.Find(popRow))
    {
        status->m_nPopRow = popRow;
        TakeBehaviour(*status, *pop);
    }
    if (kind == UnitKind::Enemy)
    {
        status->m_nLevel = std::max(level, 1);
        // Rolled once the behaviour is settled, since it moves on from there: type 3 becomes 4,
        // provided that row exists.
        if (mapNo == FieldMapNo::Random && g_randomEngine() % kOddOneIn == 0 &&
            GetFieldTables().unitTypes.Find(status->m_nUnitType + 1))
            ++status->m_nUnitType;
    }
    status->m_nMapNo = mapNo;
    status->m_nAreaMask = areaMask;
    status->m_place = place;

    // The first empty slot is used again. Without one the index equals the size, and Register
    // makes the list longer.
    const std::size_t slot = std::ranges::find(m_units, UnitStatusPointer()) - m_units.begin();
    status->m_nId = MakeUnitId(slot);
    Register(status, slot);
    return status;
}

// A script unit may still be on the screen after its record has gone.
int CFieldMapData::MakeUnitId(std::size_t slot) const
{
    // Ids are negative and start from the slot: slot 0 gives -1, slot 2 gives -3. If -3 is still
    // in use, in the list or on the screen, -4 is tried next. The test sees each new value because
    // it holds id by reference.
    int id = -static_cast<int>(slot) - 1;
    const auto hasId = [&](const UnitStatusPointer& other) { return other && other->m_nId == id; };
    while (std::ranges::any_of(m_units, hasId) || (g_fieldMapManager && g_fieldMapManager->FindUnit(id)))
        --id;
    return id;
}

// There is one leader, one partner, and on a map one script unit of each enemy row.
void CFieldMapData::Register(const UnitStatusPointer& status, std::size_t slot)
{
    const bool isScript = status->m_nKind == UnitKind::Script;
    status->m_bScripted |= isScript;
    for (UnitStatusPointer& other : m_units)
    {
        if (!other || other->m_nKind != status->m_nKind)
            continue;
        // Former records are dropped before the new one goes in, so it can't drop itself. This
        // touches the list alone; units on the screen stay.
        if (status->IsOfParty() ||
            (isScript && other->m_nMapNo == status->m_nMapNo && other->m_nEnemyNo == status->m_nEnemyNo))
            other = nullptr;
    }
    m_units.resize(std::max(m_units.size(), slot + 1));
    m_units[slot] = status;
}

UnitStatusPointer CFieldMapData::PlaceScriptUnit(int mapNo, UnitKind kind, int enemyNo, GridPlace place)
{
    if (!FindEnemy(enemyNo))
        return nullptr;
    return AddUnitStatus(mapNo, -1, kind, enemyNo, 0, place, 0);
}

void CFieldMapData::RemoveUnitStatus(int mapNo, int id)
{
    const auto slot = std::ranges::find_if(m_units, [=](const UnitStatusPointer& status) {
        return status && status->m_nMapNo == mapNo && status->m_nId == id;
    });
    if (slot == m_units.end())
        return;
    *slot = nullptr;
    // Runs until no unit of this id is left, as more than one may carry it.
    if (CFieldMapManager* manager = GetManagerOf(mapNo))
        while (CUnit* unit = manager->FindUnit(id))
            manager->RemoveUnit(*unit);
}

// Script units that are on the screen stay there.
void CFieldMapData::RemoveUnitsOfMap(int mapNo)
{
    if (CFieldMapManager* manager = GetManagerOf(mapNo))
        manager->RemoveHostileUnits();
    for (UnitStatusPointer& status : m_units)
        if (status && status->m_nMapNo == mapNo && !status->IsOfParty())
            status = nullptr;
}

void CFieldMapData::RemoveScriptUnits(int mapNo)
{
    RemoveUnitsIf(
        [=](const UnitStatus& status) { return status.m_nMapNo == mapNo && status.m_nKind == UnitKind::Script; });
}

void CFieldMapData::RemoveTableEnemies(int mapNo)
{
    RemoveUnitsIf([=](const UnitStatus& status) {
        // Named enemies have a row of 0 or more and stay; PopulateMap deals with them separately.
        return status.m_nMapNo == mapNo && status.m_nKind == UnitKind::Enemy && status.m_nUniqueRow < 0;
    });
}

void CFieldMapData::RemovePartyStatus(UnitKind kind)
{
    RemoveUnitsIf([=](const UnitStatus& status) { return status.m_nKind == kind; });
}

void CFieldMapData::ReleaseAllUnits()
{
    if (g_fieldMapManager)
        g_fieldMapManager->RemoveAllUnits();
    m_units.clear();
}

std::vector<UnitStatusPointer> CFieldMapData::GetUnits(int mapNo, UnitKind kind) const
{
    std::vector<UnitStatusPointer> units;
    // The list shares the records but is separate from m_units, so callers may remove units while
    // they go through it.
    for (const UnitStatusPointer& status : m_units)
        if (status && status->m_nMapNo == mapNo && status->m_nKind == kind)
            units.push_back(status);
    return units;
}

UnitStatusPointer CFieldMapData::FindPartyStatus(UnitKind kind) const
{
    const auto found = std::ranges::find_if(
        m_units, [=](const UnitStatusPointer& status) { return status && status->m_nKind == kind; });
    return found == m_units.end() ? nullptr : *found;
}

// By weight, among the rows of the map and the difficulty; -1 without one.
int CFieldMapData::PickPopRow(int mapNo) const
{
    const auto getWeight = [=](const POPINFO& pop) {
        // The mask has a bit for each difficulty: 5 allows levels 0 and 2. Weights below 0 count
        // as 0, or they would upset the total.
        return pop.MapNo == mapNo && pop.GameLevelMask >> GetGameLevel() & 1 ? std::max(pop.Weight, 0) : 0;
    };
    const DataTable<POPINFO>& pops = GetFieldTables().pops;
    std::int64_t total = 0;
    for (const POPINFO& pop : pops)
        total += getWeight(pop);
    if (total == 0)
        return -1;

    std::int64_t left = Rand() % total;
    int row = 0;
    // Walks the rows and takes off their weights until the rest falls below 0. With weights 2, 0
    // and 3 the total is 5: a draw of 0 or 1 gives row 0, and 2 to 4 gives row 2. A row without
    // weight can't be chosen, and since the draw is less than the total, the walk ends within the
    // table.
    while ((left -= getWeight(*pops.Find(row))) >= 0)
        ++row;
    return row;
}

void CFieldMapData::PopulateMap(int mapNo)
{
    const FIELDMAPINFO* map = IsFixedMap(mapNo) ? GetFieldTables().maps.Find(mapNo) : nullptr;
    if (!map)
        return;
    RemoveTableEnemies(mapNo);

    const std::int64_t room = CountColumns(*EnsureMapState(mapNo)); // a damaged table may ask for any number
    // With 50 enemies asked for and 30 columns in the map, 30 are made at most.
    for (int count = 0; count < std::min<std::int64_t>(map->EnemyCount, room); ++count)
    {
        const int row = PickPopRow(mapNo);
        const POPINFO* pop = GetFieldTables().pops.Find(row);
        const GridPlace place = pop ? FindSpawnPoint(mapNo, pop->AreaMask) : GridPlace{};
        // Ends the filling both when no row can be drawn and when the drawn row's mask fits no
        // area. Past this point pop is not null.
        if (place.column < 0)
            break;
        // From 0 up to and including the spread: 3 gives 0 to 3. The wide 1 keeps the sum from
        // overflowing at the largest spread.
        const int spread = Rand() % (std::max(pop->LevelSpread, 0) + std::int64_t{1});
        const int level = AddGameLevelBonus(pop->BaseLevel, GetGameLevel()) + spread;
        const UnitStatusPointer status =
            AddUnitStatus(mapNo, row, UnitKind::Enemy, pop->EnemyNo, level, place, pop->AreaMask);
        if (CFieldMapManager* manager = GetManagerOf(mapNo))
            manager->AddUnit(status);
    }

    for (const UnitStatusPointer& enemy : GetUnits(mapNo, UnitKind::Enemy))
        if (const UNIQUEUNITINFO* unique = enemy->GetUniqueInfo(); unique && unique->AreaId < 0)
            enemy->m_place = FindSpawnPoint(mapNo, unique->AreaMask);
}

GridPlace CFieldMapData::FindUniquePlace(const UNIQUEUNITINFO& row)
{
    if (row.AreaId < 0)
        return FindSpawnPoint(row.MapNo, row.AreaMask);
    const MapState* state = EnsureMapState(row.MapNo);
    if (!state || state->areaSpawns.empty())
        return {};
    const auto found = std::ranges::find(state->areaSpawns, row.AreaId, &AREASPAWN::areaId);
    // An area id that the map does not have falls back to its first area. The offset counts from
    // the area's first column: 12 and an offset of 3 give 15.
    const GridPlace first = (found == state->areaSpawns.end() ? state->areaSpawns.front() : *found).first;
    return {first.column + row.ColumnOffset, first.row};
}

UnitStatusPointer CFieldMapData::SpawnUniqueUnit(int unit)
{
    const DataTable<UNIQUEUNITINFO>& rows = GetFieldTables().uniqueUnits;
    if (!rows.Find(unit))
        return nullptr;
    // Takes away the unit's former record, whatever difficulty it was made for, so that it stands
    // in one place.
    RemoveUniqueUnit(unit);

    // For row 6, level 2 or lower stays at 6 and level 3 goes to 7. If the harder row is missing,
    // the first one serves.
    const int harder = unit + std::max(GetGameLevel() - kHardestCommonDifficulty, 0);
    const int number = rows.Find(harder) ? harder : unit;
    const UNIQUEUNITINFO& row = *rows.Find(number);
    const UnitStatusPointer status =
        AddUnitStatus(row.MapNo, -1, UnitKind::Enemy, row.EnemyNo, row.Level, FindUniquePlace(row), row.AreaMask);
    if (!status)
        return nullptr;
    // Set after AddUnitStatus, which knows nothing of named rows, and before the manager gets the
    // record, so that the unit on the screen starts from the finished values.
    status->m_nUniqueRow = number;
    TakeBehaviour(*status, row);
    if (CFieldMapManager* manager = GetManagerOf(row.MapNo))
        manager->AddUnit(status);
    return status;
}

void CFieldMapData::RemoveUniqueUnit(int unit)
{
    if (!GetFieldTables().uniqueUnits.Find(unit))
        return;
    RemoveUnitsIf([=](const UnitStatus& status) {
        // Covers the rows of all difficulties: for unit 6 these are 6, 7 and 8.
        return status.m_nKind == UnitKind::Enemy && status.m_nUniqueRow >= unit &&
               status.m_nUniqueRow < unit + UNIQUEUNITINFO::kRowsOfUnit;
    });
}

} // namespace fieldmap
