/*
 * Follows an encounter from the meeting to its outcome: who enters the battle list and in which
 * order, which events a victory fires, whom it removes, and what a defeat costs. Once an enemy and
 * the leader have met, the field waits 32 frames before the script gets its turn. The tests play
 * the script's part themselves by calling EndBattle or ApplyDefeatPenalty.
 */
#include "fieldmap/FieldFixture.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/MessageBox.h"

namespace fieldmap
{
namespace
{

using CBattleCommon::g_battleStatus;
using testing::ElementsAre;

class Encounter : public FieldFixture
{
protected:
    // Two named enemies of rows 0 and 3; the second is a special one.
    Encounter()
    {
        std::string rows;
        // The division gives 1 for rows 0 to 2 and 2 for rows 3 to 5, so a unit of row 4 or 5
        // counts as the named enemy of row 3.
        for (int row = 0; row < 6; ++row)
            rows += "1\t0\t0\t0\t1\t0\t" + std::to_string(row / 3 + 1) + "\t-1\t-1\n";
        LoadRows(GetFieldTables().uniqueUnits, rows);
    }

    static std::vector<int> GetFighters()
    {
        std::vector<int> rows;
        for (const TObjectPointer<CUnit>& enemy : Field().GetBattleList())
            rows.push_back(enemy->GetStatus().m_nEnemyNo);
        return rows;
    }

    static void WaitForBattle() { Run(32); }

    static std::vector<int> TakeFiredEvents()
    {
        std::vector<int> events;
        // A negative number means that none is left. Taking them empties the list, so the next
        // call gives only newer events.
        for (int event = 0; (event = Data().PopFiredEvent()) >= 0;)
            events.push_back(event);
        return events;
    }
};

TEST_F(Encounter, TheAreaJoinsAtOnceAndTheRoomByDistance)
{
    Enter("row 0011223\n way 0 1\n way 1 2\n way 2 3\n room 0 1 2\n wall 2 5", {8, 0});
    AddUnit({13, 0}, 1);
    AddUnit({10, 0}, 2);
    AddUnit({0, 0}, 3);
    AddUnit({27, 0}, 4); // behind the wall
    AddUnit({31, 0}, 5); // outside the room
    AddUnit({5, 0}, 6, 1, UnitKind::Script);
    AddUnit({8, 0}, 7);
    Run(31);
    EXPECT_FALSE(IsScriptsTurn());
    Run();
    EXPECT_EQ(Field().GetResultEvent(), FieldResult::None);
    // Enemies 3 and 7 share the leader's area and come first, although 3 is eight columns away.
    // Then the room follows by distance: 2 at two columns, 1 at five. The script's unit is no
    // fighter.
    EXPECT_THAT(GetFighters(), ElementsAre(3, 7, 2, 1));
    EXPECT_EQ(Field().GetBattleList().back()->m_nBattleDistance, 5);
}

TEST_F(Encounter, SheCanAttackAheadButNotIntoAnotherArea)
{
    Enter("row 0011\n way 0 1", {8, 0});
    AddUnit({10, 0});
    Step(InputBit::Right);
    // She is on column 9 now and the enemy right ahead on 10, but area 1 begins there.
    Step(InputBit::Decide);
    EXPECT_FALSE(Field().IsInEncounter());

    AddUnit({7, 0}, 1);
    Step(InputBit::Left);
    Tap(InputBit::Decide);
    WaitForBattle();
    EXPECT_THAT(GetFighters(), ElementsAre(1));
}

TEST_F(Encounter, AVictoryFiresItsEventsAndRemovesThoseWhoFought)
{
    Enter("row 00", {0, 0});
    AddUnit({0, 0}, 1);
    AddUnit({3, 0}, 1).GetStatus().m_nUniqueRow = 4;
    AddUnit({4, 0}, 2).GetStatus().m_nUniqueRow = 5;
    CUnit& late = AddUnit({5, 0}, 3);
    const struct
    {
        EventKind kind;
        int key;
    } kEvents[] = {{EventKind::UniqueDefeated, 0}, {EventKind::UniqueDefeated, 3},     {EventKind::EnemyDefeated, 1},
                   {EventKind::EnemyDefeated, 3},  {EventKind::UnitGroupDefeated, 52}, {EventKind::SpecialDefeated, 0},
                   {EventKind::AllDefeated, 0}};
    for (int id = 0; id < std::ssize(kEvents); ++id)
        Data().AddEvent(id, id, kEvents[id].kind, kEvents[id].key, 0);
    WaitForBattle();
    // Takes this one out of the fight, so the victory neither removes it nor fires event 3 or 6,
    // which wait for it.
    late.m_bInBattle = false;
    Field().EndBattle();
    EXPECT_THAT(TakeFiredEvents(), ElementsAre(1, 1, 2, 2, 4, 5));
    EXPECT_THAT(Field().GetEnemies(), ElementsAre(&late));
    EXPECT_EQ(Data().GetUnits(kMap, UnitKind::Enemy).size(), 1u);

    late.WarpTo(At(0));
    Resume();
    WaitForBattle();
    Field().EndBattle();
    EXPECT_THAT(TakeFiredEvents(), ElementsAre(3, 6));
}

TEST_F(Encounter, ANamedEnemyIsSightedInTheLeadersArea)
{
    Enter("row 0011\n way 0 1", {9, 0});
    AddUnit({2, 0});
    // Row 1 belongs to the named enemy of row 0, the key of the event. The step to column 10
    // brings the leader into its area.
    AddUnit({18, 0}).GetStatus().m_nUniqueRow = 1;
    Data().AddEvent(8, 0, EventKind::Sighting, 0, 0);
    Run(5);
    EXPECT_FALSE(IsScriptsTurn());
    Step(InputBit::Right);
    EXPECT_EQ(Field().GetResultEvent(), 8);
}

TEST_F(Encounter, AnEnemyThatAScriptRemovesStartsNoBattle)
{
    Enter("row 00", {0, 0});
    AddUnit({0, 0});
    Run(5);
    // The units go while the 32 frames are still running; afterwards the leader must be free to
    // walk.
    Data().RemoveUnitsOfMap(kMap);
    WaitForBattle();
    Step(InputBit::Right);
    EXPECT_FALSE(IsScriptsTurn());
    EXPECT_EQ(Place().column, 1);
}

TEST_F(Encounter, ADefeatCostsByLevelAndDifficultyAndHoldsTheScriptOnce)
{
    Enter("row 00", {0, 0});
    const struct
    {
        int difficulty;
        int money;
        // The loss stops at what she has: difficulty 3 takes 1500 of 2000, but only 70 of 70.
        int left;
    } kCases[] = {{2, 1000, 900}, {3, 2000, 500}, {4, 5000, 500}, {3, 70, 0}, {3, 0, 0}};
    for (const auto& [difficulty, money, left] : kCases)
    {
        g_battleStatus.difficulty = difficulty;
        g_battleStatus.money = money;
        g_nWaitWord = WaitWord::Run;
        Field().ApplyDefeatPenalty();
        Run(3);
        EXPECT_EQ(g_battleStatus.money, left);
        // Without money there is nothing to report, so no box opens and the script is not held.
        EXPECT_EQ(g_nWaitWord, money > 0 ? WaitWord::MessageBox : WaitWord::Run);

        if (g_messageBox)
            g_messageBox->Release();
        Run();
        EXPECT_TRUE(IsScriptsTurn());
        // A wait that the script begins later must stay as it is; the end of the box gives the
        // turn back only once.
        g_nWaitWord = WaitWord::Time;
        Run(3);
        EXPECT_EQ(g_nWaitWord, WaitWord::Time);
    }
}

} // namespace
} // namespace fieldmap
