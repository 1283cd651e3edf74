/*
 * Checks how ways are found on small maps: distances, the path itself, what stops a search, and
 * random picks. Each character of a row is five columns, and distances count steps from column to
 * column. The last two tests look at links instead, at an exit with one end outside and at a room
 * that holds the party in.
 */
#include "fieldmap/FieldFixture.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Link.h"

#include <set>

namespace fieldmap
{
namespace
{

using testing::ElementsAre;

class Paths : public FieldFixture
{
protected:
    // Swaps the ends, since FindPath takes the target before the start. The result is the number
    // of steps, or -1 without a way.
    static int Measure(GridPlace from, GridPlace to, int mode = SearchMode::Walk, bool passesLocks = false,
                       int limit = CFieldMap::kAnyDistance)
    {
        return Map().FindPath(nullptr, *Map().GetColumn(to), Map().GetColumn(from), passesLocks, false, limit, mode);
    }
};

TEST_F(Paths, TheShortestWayIsGivenFromItsEnd)
{
    Enter("row 01\n row 22\n way 0 1\n way 0 2 1\n way 1 2 3");
    std::vector<Column*> path;
    EXPECT_EQ(Map().FindPath(&path, At(3, 1), &At(0), false, false, 99, SearchMode::Walk), 4);
    // The target itself is left out and the start is included, so four steps give four columns.
    EXPECT_THAT(path, ElementsAre(&At(2, 1), &At(1, 1), &At(1), &At(0)));

    int distance = 0;
    // Way 1 2 3 lies at the third column after area 1's first, 5 + 3 = 8. The step down and two to
    // the left make 3.
    EXPECT_EQ(Map().NextStepToward(distance, At(8), At(6, 1), false), &At(8, 1));
    EXPECT_EQ(distance, 3);
    EXPECT_EQ(Measure({0, 0}, {4, 0}, SearchMode::Walk, false, 3), 4); // the limit holds for the column before it
    EXPECT_EQ(Measure({0, 0}, {4, 0}, SearchMode::Walk, false, 2), -1);
}

TEST_F(Paths, WallsDoorsAndOneWayLinksStopASearch)
{
    Enter("row 0011\n way 0 1 oneway\n door 0 2\n locked 0 5\n wall 1 5");
    // The door is at column 2, the lock at 5 and the wall at 15; the one-way link leads from 9 to
    // 10.
    constexpr int kBothSides = SearchMode::Left | SearchMode::Right;
    EXPECT_EQ(Measure({0, 0}, {4, 0}), 4);
    EXPECT_EQ(Measure({0, 0}, {4, 0}, kBothSides), -1); // nobody sees through a closed door
    EXPECT_EQ(Measure({0, 0}, {6, 0}), -1);
    EXPECT_EQ(Measure({0, 0}, {6, 0}, SearchMode::Walk, true), 6);
    EXPECT_EQ(Measure({9, 0}, {10, 0}), 1);
    EXPECT_EQ(Measure({10, 0}, {9, 0}), -1);
    EXPECT_EQ(Measure({10, 0}, {16, 0}, SearchMode::Walk, true), -1);
    // Mode 0 goes through the wall that stopped the walk above.
    EXPECT_EQ(Measure({10, 0}, {16, 0}, 0), 6);
    // The flag names the side of the target on which the start lies: 6 is left of 8.
    EXPECT_EQ(Measure({6, 0}, {8, 0}, SearchMode::Left), 2);
    EXPECT_EQ(Measure({6, 0}, {8, 0}, SearchMode::Right), -1);
}

TEST_F(Paths, ARandomColumnLiesWithinSoManyAreas)
{
    Enter("row 0123\n way 0 1\n way 1 2\n way 2 3\n wall 0 3");
    // Many draws, since the expected sets are exact and a column that is merely unlucky would fail
    // them.
    const auto collect = [](int searchLimit, int pickLimit, int directions) {
        std::set<int> columns;
        for (int i = 0; i < 300; ++i)
            if (const Column* column = Map().PickRandomColumn(At(7), searchLimit, pickLimit, directions))
                columns.insert(column->column);
        return columns;
    };
    EXPECT_THAT(collect(9, 0, 0), ElementsAre(5, 6, 8, 9));
    // Column 3 is a wall, so of area 0 only column 4 can be reached.
    EXPECT_THAT(collect(9, 9, Direction::Left), ElementsAre(4, 5, 6));
    // One area beyond the own one may be searched, so the columns end at 14, where area 2 ends.
    EXPECT_THAT(collect(1, 9, Direction::Right), ElementsAre(8, 9, 10, 11, 12, 13, 14));
    EXPECT_THAT(collect(9, 9, Direction::UpOrDown), ElementsAre());
}

TEST_F(Paths, AnExitWrittenFromOutsideBelongsToItsOtherEnd)
{
    FieldMapFile plan = ReadPlan("row .0");
    // Column 4 lies in no area. The exit number keeps the link, which then belongs to column 5.
    plan.links = {{.from = {4, 0}, .to = {5, 0}, .exitId = 2}};
    AddMap(plan);
    Start({5, 0});
    ASSERT_EQ(At(5).links.size(), 1u);
    EXPECT_EQ(At(5).links[0]->DirectionFrom(Area(0)), Direction::Left);
    EXPECT_EQ(At(5).flags, Direction::Left | Direction::Right | int{ColumnFlag::First});
    EXPECT_EQ(At(5).left, nullptr);
}

TEST_F(Paths, ABlockedRoomKeepsThePartyIn)
{
    Enter("row 012\n way 0 1\n way 1 2\n room 0 1", {4, 0});
    Area(0).GetGroupRoom()->SetExitsBlocked(true);
    // Seven steps would lead to column 11. The way from 4 to 5 stays open because both areas are
    // in the room.
    Step(InputBit::Right, 7);
    EXPECT_EQ(Place().column, 9);
    Area(0).GetGroupRoom()->SetExitsBlocked(false);
    Step(InputBit::Right);
    EXPECT_EQ(Place().column, 10);
}

} // namespace
} // namespace fieldmap
