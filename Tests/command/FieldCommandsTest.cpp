/*
 * Runs the field map's script commands by number on a small map and checks what becomes of the
 * party, events, objects and units. Begin puts leader and partner on the map; HandOver then ends
 * the script's turn so that events can be met. Each character of a plan row stands for five
 * columns, so "00.77" has area 0 on columns 0 to 9, a gap on 10 to 14 and area 7 from 15 on.
 */
#include "command/FieldCommands.h"

#include "TraceNotes.h"
#include "command/CampCommands.h"
#include "engine/script/CommandTable.h"
#include "fieldmap/FieldFixture.h"
#include "fieldmap/manager/FieldScene.h"
#include "host/dialog/Dialogs.h"
#include "state/StateKeys.h"

#include <utility>

namespace fieldmap
{
namespace
{

using testing::ElementsAre;

class FieldCommands : public FieldFixture
{
protected:
    FieldCommands()
    {
        if (!FindCommand(706))
            AddFieldCommands();
        AddMap(ReadPlan("row .....\n row 00.77\n way 0 7"));
    }

    static int Call(int id, const std::vector<int>& values = {})
    {
        std::vector<ScriptValue> arguments(values.begin(), values.end());
        return FindCommand(id)->run(*g_mainScript, ScriptArgs(std::move(arguments))).GetInt();
    }

    static void Begin(int column)
    {
        Call(706, {kMap});
        Call(708, {kLeaderId, column, 1});
        Call(709, {kPartnerId});
    }

    static void HandOver()
    {
        Call(722);
        Call(723);
        Flush();
    }
};

TEST_F(FieldCommands, AScriptPlacesThePartyAndAsksWhereItIs)
{
    Begin(18);
    EXPECT_EQ(g_stateMap.GetInt(key::PanelsHidden), 1);
    EXPECT_EQ(Field().GetPartner()->GetStatus().m_nId, kPartnerId);
    // Area 7 begins at the fourth character of its row, so its first column is 3 * 5 = 15. An area
    // that the plan lacks answers 0 and 0.
    EXPECT_EQ(std::pair(Call(711, {7}), Call(712, {7})), std::pair(15, 1));
    EXPECT_EQ(std::pair(Call(711, {8}), Call(712, {8})), std::pair(0, 0));
    // Column 18 lies in area 7, which is why 720 answers 7. The -1 of 740 means that no event has
    // been met.
    const std::pair<int, int> answers[] = {{713, -1}, {714, -1},   {715, -1}, {716, -1}, {717, 18},
                                           {718, 1},  {719, kMap}, {720, 7},  {721, 3},  {740, -1}};
    for (const auto& [id, answer] : answers)
        EXPECT_EQ(Call(id), answer) << id;

    for (const auto& [angle, isRight] : {std::pair{180, true}, {179, false}})
    {
        Call(710, {kLeaderId, angle});
        EXPECT_EQ(Leader().IsFacingRight(), isRight);
    }
    Call(708, {kLeaderId, 500, -3});
    EXPECT_EQ(Call(721), 3);

    // The second call finds no field party left and must do no harm; place and map then answer -1.
    Call(725);
    Call(725);
    for (const int id : {717, 718, 719})
        EXPECT_EQ(Call(id), -1) << id;
}

TEST_F(FieldCommands, WhoLeavesThePartyLeavesTheMapAtOnce)
{
    constexpr int kPartyJoin = 462;
    constexpr int kPartyLeave = 463;
    if (!FindCommand(kPartyLeave))
        AddPartyCommands();
    // FollowPlayers carries changes of the party over to the field. Once 2 has joined and 0 has
    // gone, the others move up: 1 leads and 2 is the partner.
    g_onPlayersChanged = FollowPlayers;
    Begin(0);
    Call(kPartyJoin, {2});
    Call(kPartyLeave, {0});
    EXPECT_EQ(Leader().GetStatus().m_nEnemyNo, 1);
    EXPECT_EQ(Field().GetPartner()->GetStatus().m_nEnemyNo, 2);
    g_onPlayersChanged = nullptr;
}

TEST_F(FieldCommands, EventsHandTheTurnBackUntilTheyAreRemoved)
{
    Begin(0);
    // 31 and 32 wait on the same column, and the smaller second value goes first, so 32 is
    // reported before 31. 33 waits on area 7, which one step to the right does not reach.
    Call(735, {31, 5, 4, 1, 1});
    Call(735, {32, 2, 4, 1, 1});
    Call(735, {33, 0, 3, 7, 0});
    HandOver();
    EXPECT_FALSE(IsScriptsTurn());
    Step(InputBit::Right);
    EXPECT_TRUE(IsScriptsTurn());
    EXPECT_EQ(Call(740), 32);
    EXPECT_EQ(std::tuple(Call(741, {31}), Call(741, {33}), Call(741, {34})), std::tuple(1, 0, 0));

    Call(737, {32});
    // The leader has not moved, so handing over again lets the remaining event on that column take
    // the turn back.
    HandOver();
    EXPECT_EQ(Call(740), 31);
    Call(736);
    HandOver();
    EXPECT_FALSE(IsScriptsTurn());
}

TEST_F(FieldCommands, ObjectsAreAddedByTheirKind)
{
    Begin(0);
    const std::pair<int, ObjectKind> cases[] = {
        {1, ObjectKind::None},        {2, ObjectKind::Wall}, {3, ObjectKind::Door}, {5, ObjectKind::WarpStone},
        {6, ObjectKind::DamageFloor}, {7, ObjectKind::Sign}, {8, ObjectKind::None}, {9, ObjectKind::SavePoint},
        {10, ObjectKind::None},       {4, ObjectKind::None}, // the story knows no relay points yet
    };
    for (const auto& [type, kind] : cases)
    {
        // Types 1 to 10 go to columns 15 to 24, all in area 7, so no two cases share a column.
        Call(729, {type, 14 + type, 1, 0});
        const Column& column = At(14 + type, 1);
        EXPECT_EQ(column.occupant ? column.occupant->GetKind() : ObjectKind::None, kind) << type;
    }
    Call(729, {2, -1, 99, 0});
    EXPECT_EQ(Map().GetPlacements().size(), 9u);
}

TEST_F(FieldCommands, UnitsComeAndGo)
{
    LoadRows(GetFieldTables().pops, "1\t0\t3\t1\t0\t1\t31\t-1\t-1\n");
    LoadRows(GetFieldTables().uniqueUnits, "1\t7\t3\t7\t5\t0\t1\t-1\t-1\n");
    const auto count = [] { return Field().GetEnemies().size(); };
    Call(728, {kMap});
    Begin(0);
    EXPECT_EQ(count(), 3u);
    Call(731, {0});
    Call(731, {0});
    EXPECT_EQ(count(), 4u);
    // Removing one unit and adding one must cancel out, and the unit meant for another map must
    // not count, for the total to stay at 4.
    Call(732, {0});
    Call(730, {kMap, 3, 6, 4, 1});
    Call(730, {kMap + 1, 3, 6, 4, 1});
    EXPECT_EQ(count(), 4u);

    for (const int number : {-1, 64, 1000, INT32_MIN})
    {
        for (const int id : {726, 728, 731, 732})
            Call(id, {number});
        Call(730, {number, 3, 0, 0, 0});
        Call(730, {kMap, 3, number, 0, 0});
    }
    EXPECT_EQ(count(), 4u);
    Call(726, {kMap});
    ASSERT_EQ(count(), 1u);
    EXPECT_TRUE(Field().GetEnemies()[0]->IsPassive());
}

TEST_F(FieldCommands, WhoeverMakesTheGameIsToldWhatTheMapDoesNotHave)
{
    AddMap(ReadPlan("row .....\n row 00.77\n way 0 7\n exit 1 7 right"));
    Begin(0);
    const TraceNotes notes;
    Call(711, {8});
    Call(729, {2, 12, 1, 0}); // between the areas
    // The unit's number is made from the column: 0 for column 15, which exists, and 4 for column
    // 400, which is why the note speaks of enemy 4.
    for (const int column : {15, 400})
        Call(730, {kMap, 3, column / 100, column, 1});
    EXPECT_THAT(notes.Take(),
                ElementsAre("Map1.map has no area 8", "Map1.map has no column 12 in row 1 for AddFieldEvent",
                            "Map1.map has no column 400 in row 1 for enemy 4"));

    constexpr int kArea = 3, kColumn = 4, kExit = 5, kSign = 14;
    const std::array<int, 3> events[] = {{kArea, 7, 0}, {kArea, 8, 0}, {kColumn, 15, 1},           {kColumn, 15, 7},
                                         {kExit, 1, 0}, {kExit, 4, 0}, {kExit, 20 /* relay */, 0}, {kSign, 9, 0}};
    // The index serves as the event's number. The events with even numbers, the relay exit 20
    // among them, bring no note; the odd ones each bring one.
    for (int id = 0; id < std::ssize(events); ++id)
        Call(735, {id, 0, events[id][0], events[id][1], events[id][2]});
    HandOver();
    EXPECT_THAT(notes.Take(),
                ElementsAre("Map1.map has no area 8 for event 1", "Map1.map has no column 15 in row 7 for event 3",
                            "Map1.map has no exit 4 for event 5", "Map1.map has no area 9 for event 7"));
}

TEST_F(FieldCommands, WithoutAFieldThePlayerIsToldOnce)
{
    // Two answers are enough for all 18 commands below, because only the first of them may ask.
    host::AnswerNextMessageBox(host::Answer::Ok);
    host::AnswerNextMessageBox(host::Answer::No);
    for (const int id : {708, 709, 710, 711, 712, 713, 714, 715, 716, 720, 721, 722, 723, 724, 729, 734, 740, 741})
        EXPECT_EQ(Call(id), 0) << id;
    EXPECT_EQ(host::TakeAnsweredMessages().size(), 2u);
    EXPECT_FALSE(g_fieldMapManager);
}

} // namespace
} // namespace fieldmap
