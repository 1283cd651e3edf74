/*
 * Puts enemies on small plans written as text, runs the field for a number of frames and checks
 * where they stand, whether they chase and which balloon they show. A test sets up m_type before
 * it calls AddEnemy, which writes those values into the table of unit types and then places the
 * unit. Tests that enter a new plan for each case release the field at the end of each. Both
 * random generators start from the same seed, so wandering repeats from run to run.
 */
#include "base/Random.h"
#include "fieldmap/FieldFixture.h"

#include <set>

namespace fieldmap
{
namespace
{

using Chase = UNITTYPEINFO::Chase;
using Wander = UNITTYPEINFO::Wander;
using CBattleCommon::g_battleStatus;

constexpr int kFast = 200; // a column in four frames

// One hall of 25 columns; the same above another one, with ladders at columns 2 and 22.
constexpr char kHall[] = "row 00000";
// Each digit of a row is the area of five columns, so five digits make 25. The last line joins
// areas 0 and 1 at column 22.
constexpr char kTwoFloors[] = "row 00000\n row 11111\n way 0 1 2\n way 0 1 22";

class Behaviour : public FieldFixture
{
protected:
    Behaviour()
    {
        g_randomEngine.Seed(1);
        SeedRand(1);
    }

    // It sees ten columns, stays where it is and does no harm, until a test says otherwise.
    UNITTYPEINFO m_type{.SearchRange = 10,
                        .RestTurns = 1,
                        .WanderMode = Wander::Stay,
                        .ChaseMode = Chase::Stand,
                        .WanderSpeed = kFast,
                        .ChaseSpeed = kFast,
                        .ChaseTurns = 20};

    // It looks to the left.
    CUnit& AddEnemy(GridPlace place, int flags = 0, int level = 1)
    {
        const UNITTYPEINFO& t = m_type;
        std::string row;
        // The order is that of the table's columns; a value moved here would be read as another
        // one.
        for (const int value :
             {t.SearchRange, t.RestTurns, int(t.WanderMode), int(t.ChaseMode), t.WanderSpeed, t.WanderBalloon,
              t.ChaseSpeed, t.ChaseBalloon, t.FollowsOthers, t.ChaseTurns, t.SpotPauseTurns})
            row += (row.empty() ? "" : "\t") + std::to_string(value);
        // The row is a copy: changing m_type afterwards has no effect until the next AddEnemy.
        LoadRows(GetFieldTables().unitTypes, row + "\n");
        CUnit& enemy = AddUnit(place, 0, level);
        enemy.GetStatus().m_nFlags = flags;
        enemy.GetStatus().m_nAreaMask = 1;
        return enemy;
    }

    static GridPlace PlaceOf(const CUnit& unit) { return unit.GetColumn()->GetPlace(); }

    // Reads before each frame, so the state at the call is included and the one after the last
    // frame is not.
    template <class Read>
    static std::set<int> Watch(const CUnit& unit, int frames, Read read)
    {
        std::set<int> seen;
        for (; frames > 0; --frames, Run())
            seen.insert(read(unit));
        return seen;
    }
};

TEST_F(Behaviour, AnEnemySeesAheadAsFarAsItsRange)
{
    Enter(kHall, {12, 0});
    // The leader is at column 12 and the enemy looks left: from 22 she is ten columns ahead, from
    // 23 eleven, and from 10 she is behind its back.
    const struct
    {
        int column;
        int flags;
        bool sees;
    } kCases[] = {{22, 0, true}, {23, 0, false}, {10, 0, false}, {10, FieldFlag::SeesBehind, true}};
    for (const auto& [column, flags, sees] : kCases)
    {
        const CUnit& enemy = AddEnemy({column, 0}, flags);
        Run();
        EXPECT_EQ(enemy.IsChasing(), sees) << column;
        EXPECT_EQ(enemy.GetBalloonKind() == BalloonKind::Surprise, sees) << column;
    }
}

TEST_F(Behaviour, APursuerPausesThenCatchesTheLeader)
{
    Enter(kHall, {2, 0});
    m_type.ChaseMode = Chase::Pursue;
    m_type.SpotPauseTurns = 30;
    m_type.WanderBalloon = m_type.ChaseBalloon = 1;
    const CUnit& enemy = AddEnemy({10, 0});
    // The whole pause passes at column 10. Ten frames later it is on its way, and the eight
    // columns to the leader take 32 frames, so the last 40 are enough.
    Run(30);
    EXPECT_EQ(PlaceOf(enemy).column, 10);
    Run(10);
    EXPECT_EQ(enemy.GetBalloonKind(), BalloonKind::Chasing);
    EXPECT_FALSE(Field().IsInEncounter());
    Run(40);
    EXPECT_EQ(PlaceOf(enemy), Place());
    EXPECT_TRUE(Field().IsInEncounter());
}

TEST_F(Behaviour, EachChaseModeGoesItsOwnWay)
{
    // Spotted at column 12 below; then she climbs to column 20 above.
    const struct
    {
        // From column 18 the leader at 12 is six columns away, and from 22 exactly ten, the
        // farthest that is still seen. Column 22 also has a ladder, which ByRows needs to change
        // rows where it stands.
        Chase mode;
        int column;
        GridPlace end;
    } kCases[] = {
        {Chase::Stand, 18, {18, 1}},  {Chase::Pursue, 18, {20, 0}},
        {Chase::ByRows, 22, {22, 0}}, {Chase::ByRows, 18, {18, 1}}, // no ladder here
        {Chase::Rush, 22, {20, 0}},
    };
    // Longer than the 200 frames watched, so no chase ends merely because she is out of sight.
    m_type.ChaseTurns = 1000;
    m_type.SpotPauseTurns = 5;
    for (const auto& [mode, column, end] : kCases)
    {
        Enter(kTwoFloors, {12, 1});
        m_type.ChaseMode = mode;
        CUnit& enemy = AddEnemy({column, 1});
        Run();
        // The frame before let the enemy spot her on its own floor; only then does she change
        // floors.
        Leader().WarpTo(At(20, 0));
        bool hasCome = false;
        for (int frame = 0; frame < 200; ++frame, Run())
            hasCome |= PlaceOf(enemy) == end;
        // A rush passes her place and runs on, so having been there is enough. The others must
        // still be there after the last frame.
        EXPECT_TRUE(hasCome && (PlaceOf(enemy) == end || mode == Chase::Rush)) << int(mode) << " from " << column;
        Field().Release();
    }
}

TEST_F(Behaviour, ByColumnsKeepsToItsRowAndStopsAtAWall)
{
    // The wall is at column 8 of the lower row, between the enemy and the column the leader is
    // warped to, so it ends at 9.
    Enter(std::string(kTwoFloors) + "\n wall 1 8", {12, 1});
    m_type.ChaseMode = Chase::ByColumns;
    m_type.ChaseTurns = 1000;
    const CUnit& enemy = AddEnemy({18, 1});
    Run();
    Leader().WarpTo(At(0, 0));
    Run(300);
    EXPECT_EQ(PlaceOf(enemy), (GridPlace{9, 1}));
}

TEST_F(Behaviour, ARushIsAngryAndEndsBeforeAnObject)
{
    Enter("row 00000\n sign 0 6", {2, 0});
    m_type.ChaseMode = Chase::Rush;
    const CUnit& enemy = AddEnemy({11, 0});
    // Only four of the nine columns to the leader are covered: the sign at column 6 ends the rush
    // at 7.
    Run(100);
    EXPECT_EQ(PlaceOf(enemy).column, 7);
    EXPECT_EQ(enemy.GetBalloonKind(), BalloonKind::Angry);
}

TEST_F(Behaviour, AChaseRunsOutOnlyOutOfSightAndThenItGoesHome)
{
    Enter(kTwoFloors, {5, 1});
    m_type.WanderMode = Wander::GoHome;
    m_type.ChaseMode = Chase::Pursue;
    m_type.WanderSpeed = kFast;
    const CUnit& enemy = AddEnemy({14, 1});
    // Five times ChaseTurns, yet the chase goes on because she stays in sight.
    Run(100);
    EXPECT_TRUE(enemy.IsChasing());
    EXPECT_EQ(PlaceOf(enemy), Place());

    // On the other floor she is out of sight; 60 frames outlast the 20 turns, and the next 200
    // bring it back to where it was placed.
    Leader().WarpTo(At(24, 0));
    Run(60);
    EXPECT_FALSE(enemy.IsChasing());
    Run(200);
    EXPECT_EQ(PlaceOf(enemy), (GridPlace{14, 1}));
}

TEST_F(Behaviour, WhoeverHarmsNobodyLooksWhereSheGoes)
{
    Enter(kHall, {2, 0});
    m_type.SearchRange = 0;
    m_type.WanderMode = Wander::GoHome;
    CUnit& walker = AddEnemy({15, 0});
    walker.GetStatus().m_bScripted = true;
    walker.WarpTo(At(8, 0));
    // The seven columns home take 28 frames. The 16 watched ones begin after eight and so lie
    // within the walk.
    Run(8);
    EXPECT_EQ(Watch(walker, 16, [](const CUnit& unit) { return unit.IsFacingRight(); }), std::set{1});
    Run(20);
    EXPECT_EQ(PlaceOf(walker).column, 15);
}

TEST_F(Behaviour, WanderersKeepToTheirAreas)
{
    // The leader is out of everybody's way, and area 3 outside their mask.
    constexpr char kPlan[] = "row 0123.4\n way 0 1\n way 1 2\n way 2 3\n mask 1 0 1 2";
    const struct
    {
        Wander mode;
        std::set<int> areas;
    } kCases[] = {{Wander::Stay, {1}},
                  {Wander::InHomeArea, {1}},
                  {Wander::Roam, {0, 1, 2}},
                  {Wander::RoamSideways, {0, 1, 2}},
                  {Wander::RoamUpAndDown, {0, 1, 2}}};
    m_type.WanderSpeed = 800;
    for (const auto& [mode, areas] : kCases)
    {
        // Area 4 starts at column 25 behind a gap, and the enemy starts in area 1. Area 3 is
        // joined to area 2 by a way, so only the mask keeps wanderers out of it.
        Enter(kPlan, {27, 0});
        m_type.WanderMode = mode;
        const CUnit& enemy = AddEnemy({7, 0});
        std::set<int> columns;
        const auto read = [&](const CUnit& unit) {
            // The comma notes the column on the side and hands only the area to Watch.
            return columns.insert(PlaceOf(unit).column), unit.GetArea()->GetId();
        };
        // The sets must be equal: a roamer has to visit all three areas and may not enter area 3
        // even once, hence the many frames.
        EXPECT_EQ(Watch(enemy, areas.size() > 1 ? 20000 : 300, read), areas) << int(mode);
        EXPECT_EQ(columns.size() > 1, mode != Wander::Stay) << int(mode);
        Field().Release();
    }
}

TEST_F(Behaviour, ALongRestBores)
{
    Enter(kHall, {20, 0});
    m_type.RestTurns = 200;
    const CUnit& enemy = AddEnemy({2, 0});
    // The balloon appears with frame 122 and is gone after 201, when the rest of 200 turns is
    // over.
    Run(121);
    EXPECT_EQ(enemy.GetBalloonKind(), BalloonKind::None);
    Run();
    EXPECT_EQ(enemy.GetBalloonKind(), BalloonKind::Bored);
    Run(79);
    EXPECT_EQ(enemy.GetBalloonKind(), BalloonKind::None);
}

TEST_F(Behaviour, ElevenLevelsBelowTheLeaderItIsAfraid)
{
    g_battleStatus.heroines[0].level = 40;
    Enter(kHall, {2, 0});
    m_type.WanderBalloon = m_type.ChaseBalloon = 1;
    // Level 29 is eleven below 40, so even on the leader's own column it starts no fight. Level
    // 30, ten below, does.
    const CUnit& weak = AddEnemy({2, 0}, 0, 29);
    Run(5);
    EXPECT_EQ(weak.GetBalloonKind(), BalloonKind::Afraid);
    EXPECT_FALSE(Field().IsInEncounter());

    AddEnemy({2, 0}, 0, 30);
    Run();
    EXPECT_TRUE(Field().IsInEncounter());
}

TEST_F(Behaviour, FollowersTrailTheirLeaderAsManyAsTheDifficultyAllows)
{
    m_type.FollowsOthers = 1;
    for (const auto& [difficulty, followers] : {std::pair(0, 1), std::pair(2, 2), std::pair(3, 3)})
    {
        g_battleStatus.difficulty = difficulty;
        // The leader stands in area 1, cut off by a gap, so the enemies of area 0 are left to
        // themselves.
        Enter("row 1.00000", {0, 0});
        const CUnit& head = AddEnemy({10, 0});
        std::vector<const CUnit*> others;
        for (const int column : {31, 32, 33})
            others.push_back(&AddEnemy({column, 0}, FieldFlag::SeesOtherAreas));
        Run(300);

        EXPECT_EQ(std::ranges::count(others, &head, &CUnit::GetFollowed), followers) << difficulty;
        // Those added first are the ones that follow. With three of them, all must have come from
        // columns 31 to 33 to 13 or less.
        for (int i = 0; i < followers; ++i)
            EXPECT_LE(PlaceOf(*others[i]).column, 10 + followers);
        // Followers stop short of the head and never share its column at the end.
        EXPECT_EQ(head.GetColumn()->units.size(), 1u);
        Field().Release();
    }
}

TEST_F(Behaviour, ALockedDoorKeepsAPursuerOut)
{
    m_type.ChaseMode = Chase::Pursue;
    for (const auto& [door, end] : {std::pair("door", 2), std::pair("locked", 10)})
    {
        Enter(std::string("row 00000\n") + door + " 0 6", {2, 0});
        const CUnit& enemy = AddEnemy({10, 0});
        Run(100);
        // Through the plain door it reaches the leader at column 2. With the locked one it does
        // not even walk up to the door, but stays at 10.
        EXPECT_EQ(PlaceOf(enemy).column, end) << door;
        Field().Release();
    }
}

} // namespace
} // namespace fieldmap
