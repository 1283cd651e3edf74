#include "game/FieldTables.h"

#include "base/Random.h"
#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"
#include "state/GameData.h"
#include "state/GlobalState.h"

#include <algorithm>
#include <optional>

using CBattleCommon::g_battleStatus;

namespace
{

std::optional<FieldTables> g_fieldTables;
const GlobalState kState([] { g_fieldTables.reset(); });

void LoadFieldTables(FieldTables& tables)
{
    LoadTableFile("FieldMap.dat", tables.maps);
    LoadTableFile("FieldMapUniqueUnit.dat", tables.uniqueUnits);
    LoadTableFile("FieldMapUnitType.dat", tables.unitTypes);
    LoadTableFile("FieldMapPop.dat", tables.pops);
    LoadTableFile("EsBgm.dat", tables.floorBgms);
    LoadTableFile("EsEnemyData.dat", tables.floorEnemies);
    LoadTableFile("EsBossData.dat", tables.floorBosses);
}

} // namespace

FieldTables& GetFieldTables()
{
    if (!g_fieldTables)
        LoadFieldTables(g_fieldTables.emplace());
    return *g_fieldTables;
}

int GetFloorNo()
{
    return std::max(g_gameMode == GameMode::Diravi ? g_battleStatus.diraviFloor : g_battleStatus.randomFloor, 1);
}

void SetFloorNo(int floor)
{
    (g_gameMode == GameMode::Diravi ? g_battleStatus.diraviFloor : g_battleStatus.randomFloor) = floor;
}

std::int32_t& GetFloorFrames()
{
    return g_gameMode == GameMode::Diravi ? g_battleStatus.diraviMapFrames : g_battleStatus.randomMapFrames;
}

int GetBossRowCount()
{
    return GetFieldTables().floorBosses.GetCount();
}

int GetMapLevel(int mapNo)
{
    if (g_gameMode == GameMode::Diravi)
        return std::min(GetFloorNo() / 5, BATTLESTATUS::kMaxLevel);
    if (mapNo == FieldMapNo::Random)
        return std::min(GetFloorNo() / 4 + 5, BATTLESTATUS::kMaxLevel);
    const FIELDMAPINFO* map = GetFieldTables().maps.Find(mapNo);
    return map ? map->MapLevel : 0;
}

DropRates GetDropRates(int mapNo)
{
    const FIELDMAPINFO* map = GetFieldTables().maps.Find(mapNo);
    return map ? map->Drops : DropRates{};
}

int GetQuitCost(int mapNo)
{
    struct Price
    {
        int extraLevels;
        int perLevel;
    };
    static constexpr Price kByDifficulty[] = {{0, 10}, {0, 10}, {0, 10}, {20, 30}, {40, 50}};

    const int difficulty = GetGameLevel();
    if (difficulty < 0 || difficulty >= std::ssize(kByDifficulty))
        return 0;
    const Price& price = kByDifficulty[difficulty];
    return (GetMapLevel(mapNo) + price.extraLevels) * price.perLevel;
}

int GetDefeatCost(int mapNo)
{
    return GetQuitCost(mapNo) * 2;
}

int PickFloorBgm()
{
    std::vector<int> fitting;
    for (const ESBGMINFO& row : GetFieldTables().floorBgms)
        if (row.MinFloor <= GetFloorNo())
            fitting.push_back(row.BgmNo);
    return fitting.empty() ? -1 : fitting[g_randomEngine() % fitting.size()];
}
