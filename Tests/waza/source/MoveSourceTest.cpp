/*
 * Checks how the text form of moves becomes blocks of events, and how wrong text is reported. Read
 * parses the body of a single move in memory and copies out an event, while ReadFile writes a
 * group list and a move file to a temporary folder and loads both. The numbers expected for sounds
 * and motions come from the names that SetUp registers. Loading also works through global
 * managers, which TearDown empties again.
 */
#include "TempFolder.h"
#include "host/Text.h"
#include "sampledata/master/Moves.h"
#include "sampledata/master/Terms.h"
#include "waza/asset/Anvelt.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/event/EventVal.h"
#include "waza/event/body/EventChange.h"
#include "waza/event/body/EventSprite.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/fight/EventUnitState.h"
#include "waza/event/show/EventScreen.h"
#include "waza/event/show/EventSound.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"
#include "waza/term/TermManager.h"

#include <gmock/gmock.h>

namespace
{

using namespace sampledata;
using testing::HasSubstr;

class MoveSource : public testing::Test
{
protected:
    void SetUp() override
    {
        ReadTermTable(Sources("Sample"));
        // The second number is what the tests expect back: 4 for SE_A, 5 for SE_B.
        m_names.Add("SE_A", {0, 4});
        m_names.Add("SE_B", {0, 5});
        m_names.AddMotion("Swing", 1, 2, {1, 7, 10, 13});
    }

    void TearDown() override
    {
        // These are globals, m_lpSeGroupManager too in spite of its prefix, so whatever stays in
        // them would reach the next test.
        g_termManager.reset();
        g_wazaGroupManager.reset();
        m_lpSeGroupManager.reset();
    }

    template <class Event>
    Event Read(EventKind kind, const std::string& line)
    {
        // Returns a copy, because the parsed move is a temporary that dies with this statement. A
        // missing block or an event of another type throws and fails the test.
        return dynamic_cast<const Event&>(*ReadMove(host::ToUtf8(line), m_names).blocks.at(0).GetEvent(kind, 0));
    }

    void ReadFile(const std::string& text)
    {
        // The leading numbers are the group numbers used in lookups: First is 0, Second is 2.
        m_folder.Write("Moves/Groups.lst", "0 First a\n2 Second b 5\n");
        m_folder.Write("Moves/A.txt", host::ToUtf8(text));
        // Reading gets a copy, so m_names stays as SetUp filled it even when ReadFile runs many
        // times in one test.
        MasterNames names = m_names;
        ReadMoves(Sources(m_folder / ""), names);
    }

    MasterNames m_names;
    TempFolder m_folder;
};

TEST_F(MoveSource, SetsFieldsByTheirLabels)
{
    // One label can fill two fields: 4,150 sets hitStop to 4 and slowRate to 150. Flags are
    // combined, 0x200|1 giving 0x201, and none leaves the sub-event null.
    const auto hit =
        Read<CEventHit>(EventKind::HitMeka, "6-9 HitMeka 120 フラグ=0x200|1 ヒットストップ=4,150 地上/速度=-6\n"
                                            "+ 空中=none ヒットＳＥ=SE_A,SE_B 30=prev+5..start~4");
    EXPECT_EQ(hit.frame, (CFrame{6, 9}));
    EXPECT_EQ(hit.flags, 0x201u);
    EXPECT_EQ(hit.hitStop, 4);
    EXPECT_EQ(hit.slowRate, 150);
    EXPECT_EQ(hit.sub.Get<CEventTerm>(CEventHit::kPower)->term.GetValue(0), 120);
    EXPECT_EQ(hit.sub.Get<CEventNokezori>(CEventHit::kRecoilGround)->speed, -6);
    EXPECT_EQ(hit.sub.Get(CEventHit::kRecoilAir), nullptr);
    // With two choices a roll of 50 already falls on the second, SE_B.
    EXPECT_EQ(ChooseSound(hit.sub.Get<CEventSe>(CEventHit::kHitSe)->choices, 50)->number, 5);
    EXPECT_EQ(hit.sub.GetDescription(CEventHit::kScreenZoom), "前+   5 ⇒ 開始値(±   4)");

    // The suffix #2 picks the second field among those sharing a label, here endLevel.
    EXPECT_EQ(Read<CEventScreenYure>(EventKind::ScreenYure, "0 ScreenYure 開始ゆれタイプ#2=9").endLevel, 9);
    EXPECT_EQ(Read<CEventStatus>(EventKind::Status, "0 Status パラメータ[13]=50").changes[13], 50);
}

TEST_F(MoveSource, ReadsTermsByTheNamesOfTheTable)
{
    const CTermChange list =
        Read<CEventChange>(EventKind::Change, "0 Change End if=!Hp.PercentBelow(30):Target if=Always join=or").change;
    // The leading ! becomes invert, the 30 in brackets the value, and Target object 1.
    CTerm weak(kTermRoot, {1, 0, 12}, {30}, {1});
    weak.invert = 1;
    EXPECT_EQ(list, (CTermChange{{weak, CTerm(kTermRoot, {0})}, CTerm(kTermAction, {0, 2}), CTermChange::Mode::Or}));

    // Self gives the 0, Target.Middle the pair 1 and 14, and the trailing level sets
    // angleCorrection.
    CTerm towards(kTermDirection, {1}, {}, {0}, {1, 14});
    towards.angleCorrection = 1;
    EXPECT_EQ(Read<CEventTerm>(EventKind::Direction, "0 Direction Between:Self:Target.Middle:level").term, towards);
}

TEST_F(MoveSource, SpreadsTheKeysOfAMotionOverItsWindow)
{
    const CWaza move = ReadMove("10-34 Motion Swing\nloop 10-21 3\nblock\n0 Motion Swing.2\nagain 0 2", m_names);
    std::vector<CFrame> windows;
    for (const auto& event : move.blocks[0].GetGroup(EventKind::Motion).GetEvents())
        windows.push_back(event->frame);
    // The keys 1, 7, 10, 13 span 12 steps and the window 10-34 spans 24, so each step takes two
    // frames: key 7 starts at 10 + 6 * 2 = 22. Each window ends just before the next key, and the
    // last key keeps only frame 34.
    EXPECT_EQ(windows, (std::vector<CFrame>{{10, 21}, {22, 27}, {28, 33}, {34, 34}}));
    EXPECT_EQ(move.blocks[0].GetLoopCount(EventKind::Motion), 1);
    EXPECT_EQ(move.blocks[0].GetLoopCount(EventKind::Speed), 0);
    // The line "block" starts a second block, and Swing.2 there selects a single key instead of
    // spreading them all.
    EXPECT_EQ(static_cast<const CEventMotion*>(move.blocks[1].GetEvent(EventKind::Motion, 0))->keyFrame, 2);
    EXPECT_TRUE(move.turns.at(2).IsLoopMarker());
}

TEST_F(MoveSource, NamesFileAndLineOfAMistake)
{
    // Each line is paired with a part of its message that shows which check caught it. Swing.4
    // fails because the four keys count from 0, so 3 is the last.
    const std::pair<const char*, const char*> mistakes[] = {
        {"0 Sped 4", "Sped"},
        {"9-2 Speed 4", "9-2"},
        {"0 Se SE_C", "SE_C"},
        {"0 HitMeka 補正=1", "no single field"},
        {"0 HitMeka グループ=70000", "cannot hold"},
        {"0 Face 1,2", "more than"},
        {"0 Variable 1~5", "no random range"},
        {"0 Motion Swing.4", "4 keys"},
        {"0 Change End if=Hp:Self", "must go on"},
        {"0 Change Move(Second.Nothing)", "Second.Nothing"},
        {"move 0 Again a", "taken"},
    };
    for (const auto& [line, what] : mistakes)
    {
        EXPECT_THAT(
            [&] { ReadFile(std::string("group Second\nmove 0 One a\n\n") + line); },
            testing::ThrowsMessage<std::runtime_error>(AllOf(testing::StartsWith("Moves/A.txt:4: "), HasSubstr(what))));
    }
}

TEST_F(MoveSource, AMoveRegistersTheAssetsOfTheMovesThatItNames)
{
    // Names may point forward: Blow uses First.Spark before group First appears. Blow and Rest
    // name each other, so following the names must not run in circles.
    ReadFile("group Second\n"
             "move 0 Blow a\n  0 HitMeka ヒットエフェクト=First.Spark\n  0 Change Move(Second.Rest)\n"
             "move 1 Rest b\n  0 Se SE_A\n  0 Change Move(Second.Blow)\n"
             "move 2 Other c\n  0 Se SE_A\n"
             "group First\nmove 3 Spark d\n  0 Effect First.Spark 発射ＳＥ=SE_B\n");
    m_lpSeGroupManager = std::make_unique<CSeGroupManager>();
    m_lpSeGroupManager->Append();
    CAnvelt set;
    set.InitWazaFlags();
    set.AddWaza(2, 0);
    // Only Blow was added. SE_B comes first through its hit effect Spark, then SE_A through Rest;
    // the order counts here, and SE_A is listed once.
    EXPECT_THAT(set.GetList(AssetKind::Se, 0), testing::ElementsAre(5, 4));
    // The text joins the short labels of group First and move Spark, not their names.
    EXPECT_EQ(g_wazaGroupManager->GetWaza(0, 3)->blocks[0].GetEvent(EventKind::Effect, 0)->GetDescription(), "a ： d");
}

} // namespace
