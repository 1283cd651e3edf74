/*
 * Draws floor parameters from seeded random numbers, assembles them into plans and checks what
 * must hold whatever the seed, such as a way to the exit, repeatability and refusal when there is
 * no solution. Many tests reseed through GoTo and then look at a plan or its parameters; others
 * change single parameters first and call AssembleFloor themselves. Walker walks a plan by its
 * areas and links alone. The last tests load a floor as the current map and look at its units and
 * columns. Floor number, game mode and random state are global, so they must be set before
 * anything is drawn.
 */
#include "fieldmap/floor/FloorAssembly.h"

#include "base/Random.h"
#include "fieldmap/FieldFixture.h"
#include "fieldmap/floor/FloorDraft.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/state/FieldMapData.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>

using namespace fieldmap;
using testing::AllOf, testing::Each, testing::ElementsAre, testing::Ge, testing::IsEmpty, testing::Le;

namespace
{

constexpr int kSheetWidth = 1000;

// The enemy rows are few enough to work out each list by hand. On floor 2, enemy 0 is the only
// candidate for the main group: 1 may not be in it, 2 costs too much and 3 begins at floor 100.
class Floors : public FieldFixture
{
protected:
    Floors()
    {
        // Enemy, cost, lowest floor, may be the main group.
        LoadRows(GetFieldTables().floorEnemies, "0\t30\t0\t1\n"
                                                "1\t20\t0\t0\n"
                                                "2\t500\t0\t1\n"
                                                "3\t20\t100\t1\n");
        // The floor comes first, then five pairs of enemy and count. Floor 1 thus gives 7 twice
        // and 9 once: the pair -1, 3 names no enemy, and the pair 8, 0 adds none.
        LoadRows(GetFieldTables().floorBosses, "0\t0\t1\t-1\t0\t-1\t0\t-1\t0\t-1\t0\n"
                                               "1\t7\t2\t-1\t3\t8\t0\t9\t1\t-1\t0\n");
    }

    // Seeds both random generators, so that what follows is repeatable whichever of them a step
    // draws from.
    static void GoTo(int floor, int seed = 1)
    {
        SetFloorNo(floor);
        g_randomEngine.Seed(seed);
        SeedRand(seed);
    }

    static FLOORPARAMS DrawParams(int floor, int seed = 1)
    {
        GoTo(floor, seed);
        return CFieldMapData::MakeFloorParams();
    }

    static Floor Assemble(int floor, int seed)
    {
        GoTo(floor, seed);
        return AssembleCurrentFloor(kSheetWidth).value();
    }

    // Until the floor has a group room that holds neither start nor exit.
    static CGroupRoom& EnterFloorWithRoom()
    {
        // The floor that qualifies stays loaded as the current map, and the returned reference
        // belongs to it, so it holds only until another map is loaded.
        for (int seed = 1;; ++seed)
        {
            GoTo(60, seed);
            CreateFieldMapManager().LoadMap(FieldMapNo::Random);
            Field().PlaceLeader(kLeaderId, {}, false);
            for (const auto& [number, room] : Map().GetGroupRooms())
                if (room != Map().GetColumn(Map().GetStart())->area->GetGroupRoom() &&
                    room != Map().GetColumn(Map().GetExit())->area->GetGroupRoom())
                    return *room;
        }
    }
};

// The columns of a plan as the party walks them, without the game's own map.
class Walker
{
public:
    explicit Walker(const FieldMapFile& plan) : m_width(plan.GetColumnCount()), m_ways(m_width * plan.GetRowCount())
    {
        for (const FieldMapFile::Area& area : plan.areas)
            for (int i = 1; i < area.size * kColumnsOfBlock; ++i)
                Join(GetIndex(area.place) + i - 1, GetIndex(area.place) + i);
        for (const FieldMapFile::Link& link : plan.links)
            Join(GetIndex(link.from), GetIndex(link.to));
        // Has to come after the joins, which would otherwise fill the list again. Only the wall's
        // own ways are removed: its neighbours still lead to it, so a wall can count as reached,
        // but nothing is reached through it.
        for (const FieldMapFile::ObjectPlacement& placement : plan.placements)
            if (placement.kind == PlacementKind::Wall)
                m_ways[GetIndex(placement.place)].clear();

        m_isReached.resize(m_ways.size());
        for (std::vector<int> open = {GetIndex(plan.start)}; !open.empty();)
        {
            const int column = open.back();
            open.pop_back();
            // exchange marks the column and tells whether it was marked before. A column can wait
            // in the list several times, but its ways are spread only once, which ends the walk in
            // spite of loops.
            if (!std::exchange(m_isReached[column], true))
                open.insert(open.end(), m_ways[column].begin(), m_ways[column].end());
        }
    }

    bool Reaches(GridPlace place) const { return m_isReached[GetIndex(place)]; }

private:
    int GetIndex(GridPlace place) const { return place.row * m_width + place.column; }

    void Join(int first, int second)
    {
        m_ways[first].push_back(second);
        m_ways[second].push_back(first);
    }

    // Must stay declared before m_ways, whose size is worked out from it during initialization.
    int m_width;
    std::vector<std::vector<int>> m_ways;
    // char instead of bool, because std::exchange needs a real reference to the element and a
    // vector of bool hands out only a proxy.
    std::vector<char> m_isReached;
};

std::vector<int> Describe(const FieldMapFile& plan)
{
    std::vector<int> numbers = {plan.width, plan.start.column, plan.start.row, plan.exit.column, plan.exit.row};
    for (const FieldMapFile::Area& area : plan.areas)
        numbers.insert(numbers.end(), {area.place.column, area.place.row, area.type, area.size, area.group});
    for (const FieldMapFile::Link& link : plan.links)
        numbers.insert(numbers.end(), {link.from.column, link.from.row, link.to.column, link.to.row});
    for (const FieldMapFile::ObjectPlacement& placement : plan.placements)
        numbers.insert(numbers.end(), {placement.place.column, placement.place.row});
    return numbers;
}

// Parameters

TEST_F(Floors, GrowWithTheirDepth)
{
    std::set<int> firstColumns, deepColumns, firstSpots;
    for (int seed = 0; seed < 300; ++seed)
    {
        const FLOORPARAMS first = DrawParams(1, seed);
        firstColumns.insert(first.Columns);
        firstSpots.insert(first.TreasureSpotCount);
        EXPECT_EQ(first.RoomPercent, 0);
        deepColumns.insert(DrawParams(200, seed).Columns);
    }
    EXPECT_THAT(firstColumns, ElementsAre(10, 11, 12, 13, 14));
    EXPECT_THAT(firstSpots, ElementsAre(0, 1));
    EXPECT_EQ(std::pair(*deepColumns.begin(), *deepColumns.rbegin()), std::pair(30, 54));
    EXPECT_THAT(DrawParams(1).AreaLengthPercents, ElementsAre(100, 51, 21, 0, 0));
    EXPECT_THAT(DrawParams(200).AreaLengthPercents, ElementsAre(100, 200, 150, 75, 50));
}

TEST_F(Floors, HaveASavePointInTheChallengeExceptAtEveryFifth)
{
    for (const auto& [mode, floor, count] : {std::tuple(GameMode::Diravi, 4, 1u), std::tuple(GameMode::Diravi, 10, 0u),
                                             std::tuple(GameMode::Story, 4, 0u)})
    {
        g_gameMode = mode;
        EXPECT_EQ(std::ranges::count(Assemble(floor, 1).plan.placements, PlacementKind::SavePoint,
                                     &FieldMapFile::ObjectPlacement::kind),
                  count);
    }
}

TEST_F(Floors, AreGuardedByTheirBossRowOrByTenWhomTheyCanAfford)
{
    EXPECT_THAT(DrawParams(1).MainList, ElementsAre(7, 7, 9));
    for (int seed = 0; seed < 20; ++seed)
    {
        const FLOORPARAMS params = DrawParams(2, seed);
        ASSERT_EQ(params.MainList.size(), 10u);
        // As enemy numbers start at 0, this sum means that both are enemy 0. At a cost of 30, two
        // take 60 of the 75, and the 15 left buy no third.
        EXPECT_EQ(params.MainList[0] + params.MainList[1], 0); // 75 buys two of the only main group
        EXPECT_THAT(params.MainList, Each(Le(1)));
        EXPECT_THAT(params.BudgetList, AllOf(testing::Not(IsEmpty()), Each(Le(2))));
    }
}

TEST_F(Floors, ComeWithoutEnemiesWhenNoneFits)
{
    LoadRows(GetFieldTables().floorEnemies, "0\t0\t50\t1\n");
    EXPECT_THAT(DrawParams(7).MainList, IsEmpty());
    EXPECT_THAT(DrawParams(7).BudgetList, IsEmpty());
    EXPECT_EQ(DrawParams(50).MainList.size(), 10u); // the cost 0 divides nothing
}

// Assembly

TEST_F(Floors, AllEndAndLeadFromTheStartToExitAndChests)
{
    for (int floor = 1; floor <= 200; ++floor)
    {
        // 30 * 8 + 170 = 410 plans in all. floor * 100 + seed gives each of them a seed of its
        // own, as the inner counter stays below 100.
        for (int seed = 0; seed < (floor <= 30 ? 8 : 1); ++seed)
        {
            SCOPED_TRACE("floor " + std::to_string(floor) + ", seed " + std::to_string(seed));
            const auto [params, plan] = Assemble(floor, floor * 100 + seed);
            const Walker walker(plan);
            ASSERT_TRUE(walker.Reaches(plan.exit));
            ASSERT_EQ(std::ssize(plan.treasureSpots), params.TreasureSpotCount);
            for (const FieldMapFile::TreasureSpot& spot : plan.treasureSpots)
                ASSERT_TRUE(walker.Reaches(spot.place));
            for (const FieldMapFile::Area& area : plan.areas)
                ASSERT_TRUE(plan.Fits(area) && area.size <= 5);
        }
    }
}

// The view ends with the map, so what lies in its upper left corner is seen behind the leader's gauge.
TEST_F(Floors, DoNotHideTheirStartOrExitBehindTheGauge)
{
    int hidden = 0;
    for (int seed = 0; seed < 400; ++seed)
    {
        const FieldMapFile plan = Assemble(1 + seed % 100, seed).plan;
        for (const GridPlace place : {plan.start, plan.exit})
            hidden += place.column < 2 * kColumnsOfBlock && place.row == 0;
    }
    EXPECT_EQ(hidden, 0);
}

// Seed 8 comes between the two runs of seed 7, so the last line holds only if an assembly leaves
// nothing behind that reaches into the next.
TEST_F(Floors, AreTheSameFromTheSameSeed)
{
    const std::vector<int> first = Describe(Assemble(45, 7).plan);
    EXPECT_NE(Describe(Assemble(45, 8).plan), first);
    EXPECT_EQ(Describe(Assemble(45, 7).plan), first);
}

TEST_F(Floors, BeginAndEndInZonesOfTheirOwn)
{
    for (int seed = 0; seed < 10; ++seed)
    {
        const auto [params, plan] = Assemble(25, seed);
        const auto findArea = [&](GridPlace place) {
            return *std::ranges::find_if(plan.areas, [&](const FieldMapFile::Area& area) {
                const int offset = place.column - area.place.column;
                return area.place.row == place.row && offset >= 0 && offset < area.size * kColumnsOfBlock;
            });
        };
        EXPECT_EQ(findArea(plan.start).mask, 1u);
        // A mask has one bit per zone, the first zone in bit 0. With three zones the exit needs 1
        // << 2 = 4, and no second bit may be set.
        EXPECT_EQ(findArea(plan.exit).mask, 1u << (params.ZoneCount - 1));
        EXPECT_NE(findArea(plan.start).type, findArea(plan.exit).type);
        EXPECT_EQ(std::pair(plan.start.column % 5, plan.exit.column % 5), std::pair(2, 1));
    }
}

TEST_F(Floors, HaveWallsAndDoorsOnlyInStraightPassages)
{
    FLOORPARAMS params = DrawParams(40);
    params.ObjectCounts = {{1, 1}, {2, 3}, {3, 4}, {8, 2}};
    const FieldMapFile plan = AssembleFloor(params, kSheetWidth).value().plan;
    EXPECT_EQ(plan.placements.size(), 5u); // no warp stones and relay points
    for (const FieldMapFile::ObjectPlacement& placement : plan.placements)
        EXPECT_EQ(std::ranges::count(plan.links, placement.place, &FieldMapFile::Link::from), 0);
}

TEST_F(Floors, CanBeOneRoomOrEndInOne)
{
    FLOORPARAMS params = DrawParams(40);
    params.SingleRoomPercent = 100;
    EXPECT_THAT(AssembleFloor(params, kSheetWidth).value().plan.areas,
                Each(testing::Field(&FieldMapFile::Area::group, 0)));

    // Both chances go to 0, as params still holds the 100 from above. Group 0 can then only be the
    // goal room, whose blocks are added up over its areas.
    params.SingleRoomPercent = params.RoomPercent = 0;
    params.GoalRoomFlag = true;
    const FieldMapFile plan = AssembleFloor(params, kSheetWidth).value().plan;
    int blocks = 0;
    bool holdsExit = false;
    for (const FieldMapFile::Area& area : plan.areas)
    {
        const int offset = plan.exit.column - area.place.column;
        blocks += area.group == 0 ? area.size : 0;
        holdsExit |= area.group == 0 && area.place.row == plan.exit.row && offset >= 0 && offset < area.size * 5;
    }
    EXPECT_GE(blocks, 9);
    EXPECT_TRUE(holdsExit);
}

TEST_F(Floors, ShowThePictureOfTheirTheme)
{
    FLOORPARAMS params = DrawParams(1);
    params.ZoneCount = 1;
    for (const auto& [theme, x, y] : {std::tuple(7, 400, 220), std::tuple(12, 200, 220), std::tuple(21, 400, 620),
                                      std::tuple(35, 0, 420), std::tuple(38, 800, 1020)})
    {
        params.ThemeList = {theme};
        const FieldMapFile plan = AssembleFloor(params, kSheetWidth).value().plan;
        // Cells are stored row by row, so this is row 12, column 23. Its chip is expected 60 to
        // the right of the picture's corner and 40 below it.
        const FieldMapFile::Cell& cell = plan.cells[12 * plan.width + 23];
        EXPECT_EQ(std::pair(cell.chipX, cell.chipY), std::pair(x + 60, y + 40)) << theme;
    }
    EXPECT_TRUE(AssembleFloor(params, 0)); // without the sheet
}

TEST_F(Floors, SlantTheCornersWhereThemesMeet)
{
    // The four blocks in the middle are an island.
    const FLOORPARAMS params = [] {
        FLOORPARAMS square;
        square.Columns = square.Rows = 4;
        return square;
    }();
    FloorDraft draft(params);
    draft.sections.resize(2);
    draft.sections[0].theme = 3;
    draft.sections[1].theme = 8;
    // Blocks are numbered row by row, four to a row: 5 and 6 lie in the second row, 9 and 10 in
    // the third. The condition yields section 1 for these and 0 for the rim.
    for (int block = 0; block < 16; ++block)
        draft.blocks[block].section = block == 5 || block == 6 || block == 9 || block == 10;
    // A node makes the block part of a walkway; without it this one would be slanted at its lower
    // left.
    draft.blocks[9].node = 0;
    SlantZoneBorders(draft);
    EXPECT_EQ(draft.blocks[5].corner, Corner::UpperLeft);
    EXPECT_EQ(draft.blocks[6].corner, Corner::UpperRight);
    EXPECT_EQ(draft.blocks[9].corner, Corner::None); // it is walked on
    EXPECT_EQ(draft.blocks[10].corner, Corner::LowerRight);
    EXPECT_EQ(draft.blocks[10].cornerTheme, 3);
}

TEST_F(Floors, AreGivenUpWhenTheParametersHaveNoSolution)
{
    FLOORPARAMS params = DrawParams(1);
    params.TreasureSpotCount = 1000;
    EXPECT_FALSE(AssembleFloor(params, kSheetWidth));
}

// On the field

TEST_F(Floors, BeginAtTheStartWithTheBossesAtTheExit)
{
    GoTo(1);
    ASSERT_TRUE(CreateFieldMapManager().LoadMap(FieldMapNo::Random));
    Field().PlaceLeader(kLeaderId, {}, false);
    EXPECT_EQ(Place(), Map().GetStart());

    Column& exit = *Map().GetColumn(Map().GetExit());
    EXPECT_TRUE(exit.Has(ColumnFlag::RelayPoint));
    EXPECT_GT(
        Map().FindPath(nullptr, exit, Leader().GetColumn(), false, false, CFieldMap::kAnyDistance, SearchMode::Walk),
        0);
    std::map<int, int> guards; // by their distance from the exit
    for (const UnitStatusPointer& enemy : Data().GetUnits(FieldMapNo::Random, UnitKind::Enemy))
        if (enemy->m_bGuardsExit)
            guards[Field().FindUnit(enemy->m_nId)->GetColumn()->column - exit.column] = enemy->m_nEnemyNo;
    // The list 7, 7, 9 is dealt out from the middle: the first stands on the exit, the second to
    // its right, the third to its left. Two guards in one column would leave the map an entry
    // short.
    EXPECT_THAT(guards, ElementsAre(std::pair(-1, 9), std::pair(0, 7), std::pair(1, 7)));
}

TEST_F(Floors, AnAmbushFillsTheRoomUpToItsBudgetAndShutsIt)
{
    CGroupRoom& room = EnterFloorWithRoom();
    Data().RemoveUnitsOfMap(FieldMapNo::Random);
    FLOORPARAMS params = Map().GetFloorParams();
    params.AmbushChance = 0;
    Map().SetFloorParams(params);
    Field().CheckRoomAmbush(room);
    EXPECT_THAT(Field().GetEnemies(), IsEmpty());

    // params is a copy, so a change reaches the map only through SetFloorParams. The check at
    // chance 0 must not have used up the room.
    params.AmbushChance = 100;
    Map().SetFloorParams(params);
    Field().CheckRoomAmbush(room);
    int levels = 0;
    for (const UnitStatusPointer& enemy : Data().GetUnits(FieldMapNo::Random, UnitKind::Enemy))
    {
        levels += enemy->m_nLevel;
        EXPECT_THAT(enemy->m_nLevel, AllOf(Ge(37), Le(42)));
        EXPECT_EQ(Field().FindUnit(enemy->m_nId)->GetColumn()->area->GetGroupRoom(), &room);
    }
    // Enemies are added while the sum of their levels is below 100. The last one may thus join at
    // 99 with up to 42 levels; 38, 40 and 39, for example, end at 117.
    EXPECT_THAT(levels, AllOf(Ge(100), Le(99 + 42)));

    for (CArea* area : room.GetAreas())
    {
        for (Column& column : area->GetColumns())
        {
            // Shut means that no way leads out: ways may remain only between columns of this room.
            // Has is asked first, so that Neighbour is called only for ways that exist.
            for (const int way : {Direction::Left, Direction::Right, Direction::Up, Direction::Down})
                EXPECT_TRUE(!column.Has(way) || column.Neighbour(way)->area->GetGroupRoom() == &room);
        }
    }
}

} // namespace
