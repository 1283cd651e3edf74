/*
 * Runs quest commands from compiled scripts and checks quest states, rewards and script flags,
 * also across loading and stepping back. The fixture supplies the parts to be saved and the steps
 * that clear and rebuild a scene; Load uses both, first restoring the data and then rebuilding
 * script, waits and quest window from it.
 */
#include "command/QuestCommands.h"

#include "adv/command/MessageCommands.h"
#include "engine/script/CommandTable.h"
#include "game/SceneState.h"
#include "game/SceneSteps.h"
#include "game/save/History.h"
#include "game/save/SaveParts.h"
#include "quest/QuestFixture.h"

namespace
{

// Scripts with quests, in a game that can go back.
class QuestCommandsTest : public QuestFixture
{
protected:
    QuestCommandsTest()
    {
        if (!FindCommand(804))
        {
            AddQuestCommands();
            AddMessageCommands();
        }
        g_settings.loadingAnimation = 0;
        g_slotParts = {g_questPart, g_partyPart};
        g_sceneResetSteps = {{"", [](const SceneReset&) { Quests().ReleaseWindows(); }}};
        g_sceneRebuildSteps = {
            {"", RebuildScript, SceneRebuildStep::Story}, {"", RebuildWaits}, {"", RebuildQuestWindow}};
    }

    ~QuestCommandsTest() override
    {
        // These lists are global, and their entries would otherwise still act in later tests.
        g_slotParts.clear();
        g_sceneResetSteps.clear();
        g_sceneRebuildSteps.clear();
    }

    // That of quest 0.
    void WriteQuestScript(const std::string& source)
    {
        for (const auto& [name, bytes] : sampledata::CompileScripts({{"QuestLetter.txt", source}}))
            m_game.folder.Write(name, std::string(bytes.begin(), bytes.end()));
    }

    static void Load(const HISTORYENTRY& game)
    {
        ASSERT_TRUE(RestoreGame(game));
        GetGameManager().RebuildScene();
    }
};

TEST_F(QuestCommandsTest, AQuestScriptGetsTheStateAndHoldsNobodyUp)
{
    // The flag collects digits from each run. State 1 with a second value of 8 gives 18, then
    // state 4 gives 18 * 100 + 4 * 10 + 8 = 1848. Quest 1 has no script and adds nothing, and the
    // long wait is passed over at once.
    WriteQuestScript("marker 0 Begin(state = 0, other = 0)\n"
                     "    Wait(100s)\n"
                     "    SetScriptFlag(1, GetScriptFlag(1) * 100 + state * 10 + other)\n");
    Run("    RunQuestScript(0)\n"
        "    SetQuestState(0, 4)\n"
        "    RunQuestScript(0)\n"
        "    RunQuestScript(1)\n"
        "    SetScriptFlag(2, ActivateQuest(1))\n"
        "    SetScriptFlag(3, GetQuestName(0) + GetQuestName(47) + GetQuestName(-1) == \"QuestLetter\")\n");
    EXPECT_EQ(GetScriptFlag(1), 1848);
    EXPECT_EQ(GetScriptFlag(2), QuestState::Appeared);
    EXPECT_EQ(GetScriptFlag(3), 1);
}

TEST_F(QuestCommandsTest, AQuestScriptWithoutAnEndIsCutOff)
{
    // One script calls itself without end and the other loops for ever; the main script has to
    // reach its end all the same.
    for (const char* body : {"    RunQuestScript(0)\n", "    while 1\n        Wait(1)\n"})
    {
        WriteQuestScript(std::string("marker 0 Begin\n") + body);
        Run("    RunQuestScript(0)\n");
        EXPECT_TRUE(g_mainScript->HasEnded()) << body;
    }
}

TEST_F(QuestCommandsTest, AnAnnouncementComesBackAfterALoad)
{
    // Adding 10 tells an answer from none: 0 is still open, 10 is declined and 11 is accepted.
    Run("    SetScriptFlag(1, 10 + ShowQuestInformation(1))\n");
    const HISTORYENTRY game = TakeGame();
    Play("0 tap Escape", 30);
    EXPECT_EQ(GetScriptFlag(1), 10);

    Load(game);
    Wait(12);
    EXPECT_EQ(GetScriptFlag(1), 0);
    Play("0 tap Left; +3 tap Enter", 30);
    EXPECT_EQ(GetScriptFlag(1), 11);
    EXPECT_EQ(State(1), QuestState::Accepted);
}

// The first wait holds the script until a test sets the wait word to Run, and the last one keeps
// it from ending. The flag is set only after the result has been left behind.
const char kPaid[] = "    Wait(100s)\n"
                     "    SucceedQuest(0)\n"
                     "    ShowQuestResult(0)\n"
                     "    SetScriptFlag(1, 1)\n"
                     "    Wait(100s)\n";

TEST_F(QuestCommandsTest, AGameThatIsSavedDuringTheEffectHasItsReward)
{
    Run(kPaid);
    g_nWaitWord = WaitWord::Run;
    Wait(100);
    ASSERT_EQ(m_party.money, 0);
    Load(TakeGame());
    Wait(800);
    EXPECT_EQ(m_party.money, kReward);
}

TEST_F(QuestCommandsTest, AStepBackPaysOnlyForWhatItReplays)
{
    for (const int frames : {100, 400, 800}) // before the payment, after it, at the result
        for (const int commands : {0, 3})
        {
            SCOPED_TRACE(testing::Message() << frames << " frames, " << commands << " commands");
            m_party.money = 0;
            SetScriptFlag(1, 0);
            Run(kPaid);
            // The mark has to be set while the first wait still holds, so that the payment lies
            // behind it.
            GetGameManager().PushHistoryMark();
            g_nWaitWord = WaitWord::Run;
            Wait(frames);

            // With 0 commands the game stays at the mark, unpaid. With 3 it passes the payment and
            // the flag again, and the reward must be there once, even if it had been paid before
            // the jump.
            g_backlogJump = {g_stateMap.GetInt(key::QuickJumpId), commands};
            ASSERT_TRUE(GoToBacklogLine());
            RunFrames(800);
            EXPECT_EQ(m_party.money, commands ? kReward : 0);
            EXPECT_EQ(GetScriptFlag(1), commands != 0);
            g_nControllerState = ControllerState::Play;
        }
}

} // namespace
