/*
 * Checks the things that stand in a map's columns: chests, doors, walls, stones, relay points and
 * signs. A test lays out a small plan, moves the leader by simulated keys for a number of frames,
 * and then looks at the occupant of a column, the item storage or the event that was started. What
 * has to last is tested by releasing the field and starting it again, since the objects are then
 * new while Data() and the item storage remain.
 */
#include "fieldmap/object/Things.h"

#include "base/Random.h"
#include "fieldmap/FieldFixture.h"
#include "fieldmap/manager/Treasure.h"
#include "game/party/ItemStorage.h"

namespace fieldmap
{
namespace
{

using CBattleCommon::g_battleStatus;

class Things : public FieldFixture
{
protected:
    static constexpr int kEvent = 7;

    // What a chest gives is drawn by chance, so the tests count the kinds of items together and
    // look at the sum.
    static int CountItems()
    {
        const ITEMSTORAGE& storage = GetItemStorage();
        int count = storage.GetSharedCommandCount() + storage.GetCostumeCount();
        for (int heroine = 0; heroine < ITEMSTORAGE::kHeroines; ++heroine)
            count += storage.GetWeaponCount(heroine) + storage.GetCommandCount(heroine);
        return count;
    }

    // With the time that she takes to bend down, and the key that lets her go on.
    static void Search()
    {
        Tap(InputBit::Decide);
        // Forty frames are enough for the chest to pay; after five it has not yet done so, which a
        // test below relies on.
        Run(40);
        Step(InputBit::Decide);
    }

    static void ComeBack(GridPlace place)
    {
        Field().Release();
        Start(place);
    }

    // The first row is a filler for map 0, so that the numbers land in the row of kMap. Of the six
    // numbers the third is the level of the chests, and the last three are the rates of what is
    // drawn, with costumes last.
    static void SetMapRow(const std::string& numbers)
    {
        LoadRows(GetFieldTables().maps, "0\t\t0\t0\t0\t0\t0\t0\n0\t" + GetMapFile(kMap) + "\t" + numbers + "\n");
    }
};

TEST_F(Things, AChestPaysOnceUntilTheChestsAreRefilled)
{
    Enter("row 00\n chest 0 3", {3, 0});
    Search();
    EXPECT_EQ(CountItems(), 1);
    Search();
    ComeBack({3, 0});
    Search();
    EXPECT_EQ(CountItems(), 1);

    Data().ClearTreasureStates();
    ComeBack({3, 0});
    Search();
    EXPECT_EQ(CountItems(), 2);
    Step(InputBit::Right);
    EXPECT_EQ(Place().column, 4);
}

TEST_F(Things, AChestThatHasNotPaidYetIsShutWhenThePartyComesBack)
{
    Enter("row 00\n chest 0 3", {3, 0});
    Tap(InputBit::Decide);
    Run(5);
    EXPECT_EQ(CountItems(), 0);
    ComeBack({3, 0});
    Search();
    EXPECT_EQ(CountItems(), 1);
}

TEST_F(Things, AnOpenedChestIsTheOpenOneWhenThePartyComesBack)
{
    SetMapRow("0\t3\t5\t1\t1\t1");
    Enter("row 00\n chest 0 1\n chest 0 3\n chest 0 5", {3, 0});
    Search();
    // If the open chest were picked by chance among the three, eight visits would all agree just
    // once in 6561 times.
    for (int visit = 0; visit < 8; ++visit)
    {
        ComeBack({0, 0});
        for (const int column : {1, 3, 5})
            EXPECT_EQ(GetOccupant<CTreasure>(&At(column))->IsOpened(), column == 3);
    }
}

TEST_F(Things, AChestWithNothingToDrawOpensEmpty)
{
    // No rates; a level for which there is no item.
    for (const char* row : {"0\t1\t5\t0\t0\t0", "0\t1\t0\t1\t1\t1"})
    {
        SetMapRow(row);
        Data().ClearTreasureStates();
        Enter("row 00\n chest 0 3", {3, 0});
        Search();
        EXPECT_TRUE(GetOccupant<CTreasure>(&At(3))->IsOpened());
        EXPECT_EQ(CountItems(), 0) << row;
        Field().Release();
    }
}

TEST_F(Things, AChestHasSomethingElseWhenThereIsNoRoomForItsDraw)
{
    CostumeItem costume{};
    costume.id = 1;
    // The same costume is added until the storage refuses it, so duplicates count towards the
    // limit.
    while (GetItemStorage().AddCostume(costume))
        continue;
    const int full = CountItems();
    // With rates of 0, 1 and 9, nine draws in ten hit the full storage, and yet each of the three
    // chests has to pay.
    SetMapRow("0\t3\t5\t0\t1\t9"); // mostly costumes
    Enter("row 00\n chest 0 1\n chest 0 3\n chest 0 5", {1, 0});
    for (int found = 1; found <= 3; ++found)
    {
        Search();
        EXPECT_EQ(CountItems(), full + found);
        Step(InputBit::Right, 2);
    }

    // Nothing but costumes: it opens, and the party goes on.
    Field().Release();
    SetMapRow("0\t1\t5\t0\t0\t1");
    Data().ClearTreasureStates();
    Enter("row 00\n chest 0 3", {3, 0});
    Search();
    EXPECT_TRUE(GetOccupant<CTreasure>(&At(3))->IsOpened());
    EXPECT_EQ(CountItems(), full + 3);
    Step(InputBit::Right);
    EXPECT_EQ(Place().column, 4);
}

TEST_F(Things, AChestsLevelLiesAroundItsMapsAndIsRarelyHigh)
{
    g_randomEngine.Seed(1);
    SetMapRow("0\t1\t16\t1\t1\t1");
    const auto drawRange = [](int value) {
        std::vector<int> levels(2000);
        std::ranges::generate(levels, [=] { return DrawTreasureLevel(kMap, value); });
        return std::pair(std::ranges::min(levels), std::ranges::max(levels));
    };
    // The seed makes the extremes repeatable. Ten levels, 15 to 24, become thirty at difficulty 4,
    // from 45 = 3 * 15 to 74 = 3 * 25 - 1.
    EXPECT_EQ(drawRange(4), std::pair(15, 24));
    g_battleStatus.difficulty = 4;
    EXPECT_EQ(drawRange(4), std::pair(45, 74));
    // It begins at 90 or more and sinks, to 79 at most.
    EXPECT_EQ(drawRange(64).first, 79);
}

TEST_F(Things, ADoorOpensForWhoeverComesAndShutsBehindHer)
{
    Enter("row 00\n locked 0 3\n door 0 0", {0, 0});
    const CDoor& locked = *GetOccupant<CDoor>(&At(3));
    EXPECT_TRUE(GetOccupant<CDoor>(&At(0))->IsOpen());
    Step(InputBit::Right, 2);
    EXPECT_FALSE(locked.IsOpen());
    Step(InputBit::Right);
    EXPECT_TRUE(locked.IsOpen());
    Step(InputBit::Right, 2);
    // The door cannot be expected to shut at once, as the partner comes through after the leader.
    Run(60);
    EXPECT_EQ(Place().column, 5);
    EXPECT_FALSE(locked.IsOpen());
}

TEST_F(Things, AWallPushesEverybodyOffAndBlocksUntilItBreaks)
{
    Enter("row 00", {2, 0});
    // The units need different numbers, because a script unit takes the place of another with the
    // same one.
    for (int i = 0; i < 3; ++i)
        AddUnit({3, 0}, i, 1, UnitKind::Script);
    Field().AddObject(PlacementKind::Wall, {3, 0}, 0);
    EXPECT_TRUE(At(3).units.empty());
    Step(InputBit::Right);
    EXPECT_EQ(Place().column, 2);

    GetOccupant<CWall>(&At(3))->Break();
    Step(InputBit::Right);
    EXPECT_EQ(Place().column, 3);
}

TEST_F(Things, AWallWithoutRoomLeavesThemStanding)
{
    // The area has columns 0 to 4 with walls in 1, 2 and 3, so a unit in column 4 has nowhere to
    // go. It stays where it is.
    Enter("row 0\n wall 0 1 2 3", {0, 0});
    AddUnit({4, 0});
    Field().AddObject(PlacementKind::Wall, {4, 0}, 0);
    EXPECT_EQ(At(4).units.size(), 1u);
}

TEST_F(Things, AWarpStoneIsTakenForGoodAndTheHeldKeyMustBeLetGo)
{
    Enter("row 00\n stone 0 3", {2, 0});
    // A hundred frames would take her to the end of the row at eight frames a column. Taking the
    // stone stops her in column 3, and the held key does not move her on until it has been
    // released.
    Hold(InputBit::Right, 100);
    EXPECT_EQ(Place().column, 3);
    EXPECT_FALSE(At(3).occupant);
    Hold(0);
    Hold(InputBit::Right, 14);
    Hold(0, 20);
    EXPECT_GT(Place().column, 3);

    ComeBack({2, 0});
    EXPECT_FALSE(At(3).occupant);
}

TEST_F(Things, ARelayPointLeadsOutWhileItHoldsAStone)
{
    constexpr char kPlan[] = "row 00\n relay 0 1 3\n gate 0 5";
    const auto getState = [](int column) { return GetOccupant<CRelayPoint>(&At(column))->GetState(); };
    // The relay points are there with 53 in this flag and not with 52. The flag is set before the
    // field starts, because the objects are placed then.
    SetScriptFlag(269, 52);
    Enter(kPlan, {3, 0});
    EXPECT_FALSE(At(3).occupant);

    SetScriptFlag(269, 53);
    ComeBack({3, 0});
    Data().AddEvent(kEvent, 0, EventKind::Exit, CRelayPoint::kExitId, 0);
    // Up leads nowhere without a stone. Decide places one, it is still there after the return, and
    // then the same key starts the exit's event; Decide once more takes the stone back.
    Step(InputBit::Up);
    EXPECT_FALSE(IsScriptsTurn());
    Step(InputBit::Decide);
    ComeBack({3, 0});
    EXPECT_EQ(getState(1), CRelayPoint::State::Empty);
    EXPECT_EQ(getState(3), CRelayPoint::State::Placed);
    Run();
    Step(InputBit::Up);
    EXPECT_EQ(Field().GetResultEvent(), kEvent);

    Resume();
    Step(InputBit::Decide);
    EXPECT_EQ(getState(3), CRelayPoint::State::Empty);
    Step(InputBit::Right, 2);
    Step(InputBit::Decide);
    EXPECT_EQ(getState(5), CRelayPoint::State::Permanent);
    EXPECT_EQ(g_battleStatus.column, 5);
}

TEST_F(Things, SignsAndBystandersAreAddressedFromBeside)
{
    Enter("row 0011\n way 0 1\n sign 1 2", {4, 0});
    Data().AddEvent(kEvent, 0, EventKind::Sign, 1, 0);
    Data().AddEvent(kEvent + 1, 0, EventKind::Talk, 6, 0);
    CUnit& bystander = AddUnit({6, 0}, 6, 1, UnitKind::Script);
    bystander.SetFacing(true);
    Step(InputBit::Right);
    Tap(InputBit::Decide);
    EXPECT_EQ(Field().GetResultEvent(), kEvent + 1);
    EXPECT_FALSE(bystander.IsFacingRight());

    Resume();
    Run(10);
    EXPECT_FALSE(IsScriptsTurn());
    // Area 1 begins at column 10, so the sign is in column 12. Six steps from column 5, past the
    // bystander, end beside it in column 11.
    Step(InputBit::Right, 6);
    Tap(InputBit::Decide);
    EXPECT_EQ(Field().GetResultEvent(), kEvent);
}

TEST_F(Things, OnArrivalFiredEventsComeFirstThenTheTableThenTheObject)
{
    Enter("row 00\n stone 0 3", {2, 0});
    Data().AddEvent(2, 5, EventKind::OnColumn, 3, 0);
    Data().AddEvent(3, 1, EventKind::OnColumn, 3, 0);
    Data().FireEvent(1);
    Step(InputBit::Right);
    for (const int event : {1, 3, 2})
    {
        EXPECT_EQ(Field().GetResultEvent(), event);
        EXPECT_TRUE(At(3).occupant);
        // The event is removed before the field resumes, so that the next look finds the one
        // behind it. The stone is taken when none is left.
        Data().RemoveEvents(event);
        Resume();
    }
    EXPECT_FALSE(At(3).occupant);
}

// As the tide does that comes in while she stands there.
TEST_F(Things, AnEventThatIsAddedWhereTheLeaderStandsDoesNotWaitForAStep)
{
    Enter("row 00", {2, 0});
    // Column 3 is not where she stands, so this event must stay quiet; the one for her area then
    // starts without a step.
    Data().AddEvent(kEvent, 0, EventKind::OnColumn, 3, 0);
    Run(2);
    EXPECT_FALSE(IsScriptsTurn());
    Data().AddEvent(kEvent + 1, 0, EventKind::InArea, 0, 0);
    Run(2);
    EXPECT_TRUE(IsScriptsTurn());
    EXPECT_EQ(Field().GetResultEvent(), kEvent + 1);
}

} // namespace
} // namespace fieldmap
