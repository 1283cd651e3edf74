/*
 * Checks how talks begin on the field map, from a mob that the player faces or from an area he
 * enters, and how their icons, saved lists and helper commands behave. A talk that begins sets the
 * wait word to Run; FinishTalk looks for that, executes the main script to its end and reads the
 * talk target that the script has set. The number it gets tells both who talked and which marker
 * ran: 107 is mob 7 with marker 1.
 */
#include "TempFolder.h"
#include "command/FieldCommands.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/File.h"
#include "engine/script/CommandTable.h"
#include "fieldmap/FieldFixture.h"
#include "fieldmap/talk/MobTalk.h"
#include "fieldmap/talk/MobTalkableIcon.h"
#include "game/GameManager.h"
#include "host/dialog/Dialogs.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/StateKeys.h"
#include "state/UserFiles.h"

#include <deque>

namespace
{

enum Command
{
    // Numbers count up from here to 753 for ResetMobIcons; 754 is left out, so the next one is
    // given again.
    GetLocationValueA = 749,
    GetLocationValueB,
    SetMobIconState,
    SetMobIconValues,
    ResetMobIcons,
    SetMobTalkScript = 755,
    SetRangeEntry,
    RemoveRangeEntry,
};

// Markers 1 and 2 of the script "Talks" put the talk icon on 100 or 200 more than their first value.
class TalkCommands : public fieldmap::FieldFixture
{
protected:
    TalkCommands()
    {
        if (!FindCommand(SetMobTalkScript))
            AddTalkCommands();
        const std::string text = "marker 1 One(who = 0, more = 100)\n    SetMobIconValues(who + more, 0)\n"
                                 "marker 2 Two(who = 0, more = 200)\n    SetMobIconValues(who + more, 0)\n";
        for (const auto& [name, bytes] : sampledata::CompileScripts({{"Talks.txt", text}}))
            AddFile(name, bytes);
        // FinishTalk takes Run as the sign of a new talk, so each test has to start from another
        // value.
        g_nWaitWord = WaitWord::Stopped;
    }

    ~TalkCommands() override
    {
        // The manager was given references to these models, so they have to be taken out before
        // the deque is destroyed.
        for (const CDressUpUnit& model : m_models)
            GetCostumeManager().UnregisterUnit(model);
    }

    static int Call(int id, std::vector<ScriptValue> arguments = {})
    {
        return FindCommand(id)->run(*g_mainScript, ScriptArgs(std::move(arguments))).GetInt();
    }

    void AddMob(int id, int x, int marker = 1)
    {
        // A deque leaves references to its elements valid when it grows at the end, so models
        // registered earlier stay where the manager knows them.
        const auto figure = GetCostumeManager().RegisterUnit(id, m_models.emplace_back(), -1);
        figure->isActive = true;
        figure->position = {x, 700};
        Call(SetMobTalkScript, {id, "Talks", marker});
    }

    // What the talk that has begun comes to; -1 when none has.
    static int FinishTalk()
    {
        // The exchange also resets the wait word, so one talk cannot be counted twice.
        if (std::exchange(g_nWaitWord, WaitWord::Stopped) != WaitWord::Run)
            return -1;
        while (g_mainScript->Execute())
        {
        }
        return GetFieldMobState().GetTalkTarget();
    }

    static int GetTarget(int x, bool isFacingLeft)
    {
        GetFieldMobState().CheckTalk(x, isFacingLeft);
        return GetFieldMobState().GetTalkTarget();
    }

    std::deque<CDressUpUnit> m_models;
};

TEST_F(TalkCommands, TheNearestMobAheadIsMarked)
{
    AddMob(4, 1000);
    AddMob(3, 1000);
    AddMob(2, 1100);
    AddMob(1, 990, -1);
    // The reach is 150 to the front: 850 finds the mob at 1000 and 849 does not. A mob at the
    // player's own place counts for both directions. Mob 3 goes before 4, which stands on the same
    // spot. Mob 1 has marker -1 and is passed over, so 995 facing left finds nobody although 990
    // is near.
    const struct
    {
        int x;
        bool isFacingLeft;
        int target;
    } kCases[] = {{850, false, 3}, {849, false, -1}, {1000, false, 3}, {1000, true, 3}, {1001, false, 2},
                  {1099, true, 3}, {995, true, -1},  {1250, true, 2},  {1251, true, -1}};
    for (const auto& [x, isFacingLeft, target] : kCases)
        EXPECT_EQ(GetTarget(x, isFacingLeft), target) << x << " " << isFacingLeft;
    EXPECT_EQ(FinishTalk(), -1);
}

TEST_F(TalkCommands, DecidingStartsTheTalkWithTheMobsId)
{
    AddMob(7, 1000);
    EXPECT_EQ(GetTarget(900, false), 7);
    // The trigger stays set for the rest of the test, so each later GetTarget starts a talk as
    // well.
    g_inputState.trigger[0] = InputBit::Decide;
    EXPECT_EQ(GetTarget(900, false), -1);
    EXPECT_EQ(FinishTalk(), 107);

    // Without a name it is the script that runs.
    Call(SetMobTalkScript, {7, "", 2});
    GetTarget(900, false);
    EXPECT_EQ(FinishTalk(), 207);

    // That of a quest or a call object runs beside the main script.
    const std::string text = "marker 2 Aside(who = 0)\n    SetMobIconValues(who + 300, 0)\n";
    AddFile("Aside.bin", sampledata::CompileScripts({{"Aside.txt", text}}).at("Aside.bin"));
    CScript aside;
    ASSERT_TRUE(aside.Load("Aside.bin", g_contentPack.get()));
    // An empty name means the script that gives the command. The main script still holds "Talks",
    // whose marker 2 would give 207, so 307 shows that "Aside" was taken.
    FindCommand(SetMobTalkScript)->run(aside, ScriptArgs({7, "", 2}));
    GetTarget(900, false);
    EXPECT_EQ(FinishTalk(), 307);
}

TEST_F(TalkCommands, ATalkWithoutItsScriptChangesNothingAndIsNotOfferedAgain)
{
    AddMob(7, 1000);
    Call(SetMobTalkScript, {7, "Lost", 1});
    Call(SetRangeEntry, {0, 0, 50, "Lost", 1});
    GetFieldTalkAreas().Add(1, 0, 50, "", 1); // from a save of an earlier version
    g_inputState.trigger[0] = InputBit::Decide;
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_FALSE(GetFieldMobState().CheckTalk(900, false));
        EXPECT_FALSE(GetFieldTalkAreas().TryTalk(20));
        // The file is there from the second round on, yet both talks must still be refused: the
        // first failure has put them out of use until a command sets them anew.
        AddFile("Lost.bin", sampledata::CompileScripts({{"Lost.txt", "marker 1 One\n    end\n"}}).at("Lost.bin"));
    }
    EXPECT_EQ(FinishTalk(), -1);

    Call(SetMobTalkScript, {7, "Talks", 1});
    EXPECT_TRUE(GetFieldMobState().CheckTalk(900, false));
}

TEST_F(TalkCommands, AreasFireFromEndToEndTheLowestNumberFirst)
{
    // The ends may come in either order: 300 and 100 cover 100 to 300, both included. At 300 both
    // areas match and number 4 goes first, giving 4 + 200 = 204. At 100 the area fires twice in a
    // row, so it is not used up.
    Call(SetRangeEntry, {5, 300, 100, "Talks", 1});
    Call(SetRangeEntry, {4, 300, 400, "Talks", 2});
    for (const auto& [x, talk] : {std::pair(99, -1), {100, 105}, {100, 105}, {300, 204}, {401, -1}})
    {
        GetFieldTalkAreas().TryTalk(x);
        EXPECT_EQ(FinishTalk(), talk) << x;
    }
    Call(RemoveRangeEntry, {4});
    GetFieldTalkAreas().TryTalk(300);
    EXPECT_EQ(FinishTalk(), 105);

    Call(SetRangeEntry, {4, 300, 400, "", 2}); // in the script that runs
    GetFieldTalkAreas().TryTalk(300);
    EXPECT_EQ(FinishTalk(), 204);
}

TEST_F(TalkCommands, BothListsHaveTheirFixedLayoutAndCutOnesAreRefused)
{
    Call(SetRangeEntry, {1, 9, 3, "A", 2});
    Call(SetMobIconState, {6, 4});
    Call(SetMobTalkScript, {7, "B", 8});
    const auto save = [] {
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        GetFieldTalkAreas().Save(file);
        GetFieldMobState().Save(file);
        return bytes;
    };
    const auto load = [](const std::vector<std::uint8_t>& bytes) {
        CFile file;
        file.OpenMemory(bytes);
        return GetFieldTalkAreas().Load(file) && GetFieldMobState().Load(file);
    };
    const std::vector<std::uint8_t> saved = {1, 0, 0, 0, 1,   0, 0, 0, 3, 0, 0, 0, 9, 0, 0,   0,
                                             2, 0, 0, 0, 'A', 0, 1, 0, 0, 0, 6, 0, 0, 0, 4,   0,
                                             0, 0, 1, 0, 0,   0, 7, 0, 0, 0, 8, 0, 0, 0, 'B', 0};
    EXPECT_EQ(save(), saved);
    // Cuts the 48 bytes to lengths from 1 to 46. Loading stops at the first list that is refused,
    // so a cut in either list has to make the whole load fail.
    for (std::size_t size = 1; size + 1 < saved.size(); ++size)
        EXPECT_FALSE(load({saved.begin(), saved.begin() + size})) << size;
    EXPECT_TRUE(load(saved));
    EXPECT_EQ(save(), saved);
}

TEST_F(TalkCommands, ASignIsFaintAndGivesWayToTheTalkIcon)
{
    AddMob(7, 1000);
    CMobTalkableIcon& sign = *RegisterObject(std::make_unique<CMobTalkableIcon>(false));
    sign.SetState(7, CMobTalkableIcon::Popping);
    Run(10);
    EXPECT_EQ(sign.m_nAlpha, 0);
    // Until free action is on, the sign stays invisible. Then it rises to 128 and stands 10 beside
    // the mob, on the side that its facing decides, and 20 above its place: 700 - 20 = 680.
    CBattleCommon::g_battleStatus.freeAction = 1;
    Run(10);
    EXPECT_EQ(sign.m_nAlpha, 128);
    EXPECT_EQ(sign.m_nX, 990);
    m_models.back().SetFacing(true);
    Run(30);
    EXPECT_EQ(std::pair(sign.m_nX, sign.m_nY), std::pair(1010, 680));

    // The talk icon now belongs to the same mob, so the sign must give way until the icons are
    // reset; after that it fades in again and is at 96 on its way to 128.
    Call(SetMobIconValues, {7, 0});
    Run();
    EXPECT_EQ(sign.m_nAlpha, 0);
    Call(ResetMobIcons);
    Run(3);
    EXPECT_EQ(sign.m_nAlpha, 96);

    // The destructor unregisters this model once more, so the manager has to bear a model it no
    // longer knows.
    GetCostumeManager().UnregisterUnit(m_models.back());
    Run();
    EXPECT_EQ(sign.GetMobId(), -1);
}

TEST_F(TalkCommands, LocationsAnswerTheirPlaceOrZero)
{
    LoadRows(g_gameTables.locations, "Inn\t640\t430\t1\t1\t1\t18\t38\n");
    EXPECT_EQ(std::pair(Call(GetLocationValueA, {0}), Call(GetLocationValueB, {0})), std::pair(640, 430));
    // The table has a single row, so 1 and -1 lie on either side of it.
    EXPECT_EQ(std::pair(Call(GetLocationValueA, {1}), Call(GetLocationValueB, {-1})), std::pair(0, 0));
}

TEST_F(TalkCommands, TheSupportPageIsASetting)
{
    if (!FindCommand(706))
        AddFieldCommands();
    const TempFolder folder;
    folder.Write("Support.ini", "[Support]\nPage=https://example.net/help\n");
    g_userDataFolder = folder / "";
    host::AnswerNextMessageBox(host::Answer::Ok);
    host::AnswerNextMessageBox(host::Answer::No);
    // There is no field here, so the command brings up two messages; the last of them has to name
    // the page from the settings.
    Call(720);
    EXPECT_THAT(host::TakeAnsweredMessages().back(), testing::HasSubstr("（https://example.net/help）"));
}

} // namespace
