/*
 * Draws the random measures of one dungeon floor, from the size of its grid to its lists of
 * enemies. Many ranges have a base that grows with the floor number and a random part that widens
 * with it, both up to a cap. MakeFloorParams runs the helpers in a fixed order, because the enemy
 * lists are worked out from the size and coverage drawn before them.
 */
#include "fieldmap/floor/FloorParams.h"

#include "fieldmap/floor/FloorDraft.h"
#include "fieldmap/map/Terrain.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "state/ControllerState.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

constexpr int kSeaTheme = 5;
constexpr int kFirstFloorWithRooms = 20; // and with damage floors
constexpr int kFloorsOfStage = 5;        // the challenge can be begun at each stage
constexpr int kMostOfMainGroup = 6;
constexpr std::size_t kGuards = 10;

void DrawShape(FLOORPARAMS& params, int floor)
{
    using std::min;
    const int tens = floor / 10;
    // On floor 35 tens is 3, so this is 13 plus 0 to 7: a floor of 13 to 20 columns.
    params.Columns = min(tens + 10, 50) + RandomBelow(min(tens + 5, 25));
    params.Rows = min(tens + 10, 25) + RandomBelow(min(tens + 5, 50));
    params.MinSectionSize = min(tens + 10, 30) + RandomBelow(min(tens + 5, 20));
    params.CarveTries = 4 + RandomBelow(8);
    params.CoveragePercent = min(floor / 20 + 10, 30) + RandomBelow(min(floor / 5 + 5, 50));

    params.RoomExtraWidth = params.RoomExtraHeight = 1;
    if (floor >= kFirstFloorWithRooms)
    {
        // Below the first floor with rooms RoomPercent keeps its 0; floor 35 gets 7 to 10.
        params.RoomPercent = min(floor / 5, 20) + RandomBelow(min(tens + 1, 30));
        params.RoomExtraWidth = 2 + RandomBelow(min(floor / 30 + 1, 4));
        params.RoomExtraHeight = 2 + RandomBelow(min(floor / 30 + 1, 4));
    }

    params.CorridorDirections = {Side::Up, Side::Down, Side::Left, Side::Right};
    params.CorridorExtraLength = 2 + RandomBelow(4);
    params.ZoneCount = 2 + RandomBelow(min(tens + 1, 5));
    for (int theme = 0; theme < kTerrainCount; ++theme)
        if (theme != kSeaTheme)
            params.ThemeList.push_back(theme);
    params.AreaLengthPercents = {100, min(floor + 50, 200), min(floor + 20, 150), min(floor / 2, 75),
                                 min(floor / 4, 50)};
}

void DrawObjects(FLOORPARAMS& params, int floor)
{
    const auto count = [&](PlacementKind kind) -> int& { return params.ObjectCounts[static_cast<int>(kind)]; };
    // Usually zero: draws of 0 to 7 give no wall, 8 gives one and 9 gives two.
    count(PlacementKind::Wall) = std::max(RandomBelow(10) - 7, 0);
    count(PlacementKind::Door) = RandomBelow(5);
    if (floor >= kFirstFloorWithRooms)
        count(PlacementKind::DamageFloor) = std::max(RandomBelow(20) - 17, 0);
    if (g_gameMode == GameMode::Diravi && floor % kFloorsOfStage != 0)
        count(PlacementKind::SavePoint) = 1;
    params.TreasureSpotCount = std::min(floor / 20, 3) + RandomBelow(std::min(floor / 5 + 2, 8));
}

// Any row that may appear on the floor and passes the test; null without one.
const ESENEMYINFO* DrawEnemyRow(int floor, auto test)
{
    // The test has a lowest floor but no highest, so rows of early floors stay in the draw further
    // down.
    std::vector<const ESENEMYINFO*> fitting;
    for (const ESENEMYINFO& row : GetFieldTables().floorEnemies)
        if (row.MinFloor <= floor && test(row))
            fitting.push_back(&row);
    return fitting.empty() ? nullptr : fitting[RandomBelow(std::ssize(fitting))];
}

// No more of one group than a floor has columns.
std::vector<int> ListBosses(const ESBOSSINFO& row, const FLOORPARAMS& params)
{
    std::vector<int> list;
    for (const ESBOSSINFO::Group& group : row.Groups)
        if (group.Count > 0 && group.EnemyNo >= 0)
            list.insert(list.end(), std::min(group.Count, params.Columns * params.Rows * kColumnsOfBlock),
                        group.EnemyNo);
    return list;
}

std::vector<int> DrawGuards(int floor)
{
    // The limit holds for each guard, not for their sum. On floor 50 it is 85: a main row of cost
    // 20 comes 85 / 20 = 4 times, and six more draws of cost 85 or less fill the list to ten.
    const int limit = floor / 5 + 75;
    const auto isAffordable = [&](const ESENEMYINFO& row) { return row.Cost <= limit; };
    const ESENEMYINFO* row = DrawEnemyRow(floor, [&](const ESENEMYINFO& r) { return r.MainGroup && isAffordable(r); });

    std::vector<int> list;
    if (row)
        list.assign(std::min(limit / std::max(row->Cost, 1), kMostOfMainGroup), row->EnemyNo);
    // Stops early when no row is affordable, so the list can be shorter than ten, or empty.
    while (list.size() < kGuards && (row = DrawEnemyRow(floor, isAffordable)))
        list.push_back(row->EnemyNo);
    return list;
}

std::vector<int> BuyEnemies(int floor, int budget)
{
    std::vector<int> list;
    while (budget > 0)
    {
        const ESENEMYINFO* row = DrawEnemyRow(floor, [](const ESENEMYINFO&) { return true; });
        if (!row)
            break;
        list.push_back(row->EnemyNo);
        // Charging at least 1 makes the loop end. The last purchase may overdraw: a budget of 100
        // buys two rows of cost 60.
        budget -= std::max(row->Cost, 1);
    }
    return list;
}

} // namespace

FLOORPARAMS CFieldMapData::MakeFloorParams()
{
    const int floor = GetFloorNo();
    FLOORPARAMS params;
    DrawShape(params, floor);
    DrawObjects(params, floor);

    const ESBOSSINFO* bosses = GetFieldTables().floorBosses.Find(floor);
    params.SingleRoomPercent = bosses ? 0 : 1;
    params.GoalRoomFlag = bosses && RandomBelow(100) < floor / 2;
    params.MainList = bosses ? ListBosses(*bosses, params) : DrawGuards(floor);
    // Multiplies before dividing to keep the fraction: 20 rows, 15 percent and 20 columns make
    // 6000 / 100 = 60.
    params.BudgetList = BuyEnemies(floor, params.Rows * params.CoveragePercent * params.Columns / 100);
    params.SpecialChance = 1;
    params.AmbushChance = 1;
    params.AmbushBudget = 100;
    return params;
}

} // namespace fieldmap
