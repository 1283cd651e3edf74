/*
 * Puts the enemies on a random floor: PlaceFloorEnemies sets guards around the exit and scatters
 * others over the map, and SpawnRoomAmbush fills a single room. Both follow m_nForcedEnemyNo,
 * which replaces every choice from the lists unless it is negative. PlaceFloorEnemies draws it, so
 * it has to run before any ambush on that floor.
 */
#include "base/Random.h"
#include "battle/unit/Tension.h"
#include "fieldmap/floor/FloorDraft.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"

#include <algorithm>
#include <numeric>

namespace fieldmap
{
namespace
{

constexpr int kClearColumns = 3; // nobody stands nearer to the start
constexpr int kTriesOfEntry = 9;
constexpr int kAnyArea = -1;

// On floor 9 with a spread of 6 and an offset of -3, this is 6 plus 0 to 5 minus 3, so 3 to 8
// before the bonus. Low floors are held at 1, and the cap applies after the bonus.
int DrawLevel(int spread, int offset)
{
    const int level = std::max(2 * GetFloorNo() / 3 + g_randomEngine() % spread + offset, 1);
    return std::min(AddGameLevelBonus(level, GetGameLevel()), BATTLESTATUS::kMaxLevel);
}

int DrawMainLevel()
{
    return g_gameMode == GameMode::Diravi ? DrawLevel(5, 2) : DrawLevel(6, 5);
}

int DrawBudgetLevel()
{
    return DrawLevel(6, -3);
}

// -1 from an empty list.
int DrawEnemy(const std::vector<int>& list)
{
    // A list with one entry takes no random number, which matters for the draws that follow.
    return list.empty() ? -1 : list.size() == 1 ? list.front() : list[g_randomEngine() % list.size()];
}

bool IsNearStart(const CFieldMap& map, GridPlace place)
{
    return place.row == map.GetStart().row && std::abs(place.column - map.GetStart().column) < kClearColumns;
}

std::vector<Column*> GetColumnsOf(const std::vector<CArea*>& areas)
{
    std::vector<Column*> columns;
    for (CArea* area : areas)
        for (Column& column : area->GetColumns())
            columns.push_back(&column);
    return columns;
}

// Of the exit's area or room, row by row from the exit outwards; to the right first.
std::vector<Column*> GetGuardPosts(const CFieldMap& map)
{
    const Column* exit = map.GetColumn(map.GetExit());
    if (!exit)
        return {};
    const CGroupRoom* room = exit->area->GetGroupRoom();
    std::vector<Column*> posts = GetColumnsOf(room ? room->GetAreas() : std::vector{exit->area});
    std::erase_if(posts, [&](const Column* post) {
        return post->Has(ColumnFlag::Obstacle) || IsNearStart(map, post->GetPlace());
    });
    // For an exit in row 4, column 10, the order is column 10, 11, 9, 12, 8 and so on, then row 3,
    // then row 5. False sorts before true, which puts the right side first.
    std::ranges::stable_sort(posts, {}, [&](const Column* post) {
        const int offset = post->column - exit->column;
        return std::tuple(std::abs(post->row - exit->row), post->row, std::abs(offset), offset < 0);
    });
    return posts;
}

// The last matching row of the table, or -1 without one.
int FindFloorUniqueRow()
{
    const DataTable<UNIQUEUNITINFO>& rows = GetFieldTables().uniqueUnits;
    int row = rows.GetCount() - 1;
    while (row >= 0 && rows.Find(row)->MapNo != FieldMapNo::Random)
        --row;
    return row;
}

} // namespace

void CFieldMapData::PlaceFloorEnemies(const CFieldMap& map)
{
    const FLOORPARAMS& params = map.GetFloorParams();
    // An empty BudgetList gives -1 here too, so nothing is forced.
    m_nForcedEnemyNo = g_randomEngine() % 100 < params.SpecialChance ? DrawEnemy(params.BudgetList) : -1;
    g_randomEngine(); // a seed's floors depend on this draw
    const auto choose = [this](int enemy) { return m_nForcedEnemyNo >= 0 ? m_nForcedEnemyNo : enemy; };

    std::set<const Column*> used;
    const std::vector<Column*> posts = GetGuardPosts(map);
    // Entry i of the list gets post i, the nearest posts first; entries beyond the number of posts
    // are dropped.
    for (std::size_t i = 0; i < std::min(posts.size(), params.MainList.size()); ++i)
    {
        const UnitStatusPointer guard =
            AddUnitStatus(FieldMapNo::Random, -1, UnitKind::Enemy, choose(params.MainList[i]), DrawMainLevel(),
                          posts[i]->GetPlace(), 0);
        if (!guard)
            break;
        guard->m_bGuardsExit = true;
        guard->m_nUniqueRow = FindFloorUniqueRow();
        // Keeps the scattered enemies below off the guards' columns.
        used.insert(posts[i]);
    }

    for (const int entry : params.BudgetList)
    {
        // Each try that finds a fresh column adds an enemy, so one entry can bring up to 9. A
        // negative entry is passed over unless an enemy is forced.
        for (int tries = 0; tries < kTriesOfEntry && choose(entry) >= 0; ++tries)
        {
            const Column* column = map.GetColumn(FindSpawnPoint(FieldMapNo::Random, 0));
            if (!column)
                return;
            // The test for the start comes first, so columns near it are not entered as used.
            if (!IsNearStart(map, column->GetPlace()) && used.insert(column).second &&
                !column->Has(ColumnFlag::Obstacle))
                AddUnitStatus(FieldMapNo::Random, -1, UnitKind::Enemy, choose(entry), DrawBudgetLevel(),
                              column->GetPlace(), kAnyArea);
        }
    }
}

std::vector<UnitStatusPointer> CFieldMapData::SpawnRoomAmbush(const CFieldMap& map, const CGroupRoom& room)
{
    const FLOORPARAMS& params = map.GetFloorParams();
    std::vector<UnitStatusPointer> ambush;
    // The number is drawn even on other maps, as it stands before the test of the map. With a
    // chance of 30, draws of 0 to 29 go on.
    if (g_randomEngine() % 100 >= params.AmbushChance || map.GetMapNo() != FieldMapNo::Random)
        return ambush;

    const std::vector<Column*> columns = GetColumnsOf(room.GetAreas());
    std::vector<int> untried(columns.size());
    std::iota(untried.begin(), untried.end(), 0);
    // The budget counts levels, and the last enemy may overshoot it: with 20, levels 8, 7 and 9
    // end at 24.
    for (int levels = 0; !untried.empty() && levels < params.AmbushBudget;)
    {
        const int enemy = m_nForcedEnemyNo >= 0 ? m_nForcedEnemyNo : DrawEnemy(params.BudgetList);
        if (enemy < 0)
            break;
        Shuffle(untried);
        const Column& column = *columns[untried.front()];
        // Each column is tried once at most, so the loop ends even in a full room. A column that
        // is passed over costs no budget.
        untried.erase(untried.begin());
        if (column.Has(ColumnFlag::Obstacle) || !column.units.empty())
            continue;
        const UnitStatusPointer status =
            AddUnitStatus(FieldMapNo::Random, -1, UnitKind::Enemy, enemy, DrawBudgetLevel(), column.GetPlace(), 0);
        // Those placed so far are still returned.
        if (!status)
            break;
        levels += status->m_nLevel;
        ambush.push_back(status);
    }
    return ambush;
}

} // namespace fieldmap
