/*
 * Plays small compiled scripts frame by frame and checks that saving, loading, going back, jumping
 * ahead and recovery after a crash end at the right message with the right values. The fixture
 * fills the global tables of reset, rebuild, wait and pending action steps, so the save and
 * history code works on a scene made of few parts. Confirmed requests take effect within Frames,
 * so tests run frames after them. Script flags show what the script state has become, g_purse what
 * a separate part of the slot has become.
 */
#include "adv/command/SaveCommands.h"

#include "Damage.h"
#include "adv/command/CommandFixture.h"
#include "adv/menu/choice/SelectButtonManager.h"
#include "adv/scene/CallObject.h"
#include "adv/scene/message/Message.h"
#include "engine/platform/file/File.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "game/SceneState.h"
#include "game/ScriptWait.h"
#include "game/save/ConfigFile.h"
#include "game/save/LastSave.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveActions.h"
#include "game/save/SaveParts.h"
#include "game/save/SaveSlots.h"
#include "game/save/SaveWriter.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/Backlog.h"
#include "state/GameData.h"
#include "state/InputState.h"
#include "state/UserFiles.h"
#include "ui/text/String.h"
#include "ui/widgets/Notices.h"

#include <csignal>
#include <filesystem>
#include <sys/resource.h>

namespace
{

namespace fs = std::filesystem;

const bool g_isSignedUp = (AddSaveCommands(), true);

int g_purse = 0;

// The definition of the game that a moment belongs to.
void TakeDefinition()
{
    g_systemFile = g_stateMap.GetString(key::SystemFileName);
}

// Writes any number but refuses a negative one when reading. A test that saves -1 therefore gets a
// slot whose bytes are in order and whose contents are turned down. A refused number is not
// assigned, so g_purse keeps its value; the last function puts it back to 0.
const SavePart kPurse = {
    "purse",
    nullptr,
    [](CFile& file) { file.WriteInt(g_purse); },
    [](CFile& file) {
        const int purse = file.ReadInt();
        if (purse >= 0)
            g_purse = purse;
        return purse >= 0;
    },
    [] { g_purse = 0; },
};

// A story of messages and variables, played frame by frame.
class SaveCommands : public CommandFixture
{
protected:
    SaveCommands()
    {
        g_userDataFolder = m_folder / "User/";
        g_settings = DefaultSettings();
        g_settings.advanceWhileTyping = 1;
        g_settings.loadingAnimation = 0;
        g_systemData = {};
        g_systemData.title = "A story";
        g_systemData.fontSizes[3] = g_systemData.fontSizes[8] = {20, 20, 0, 4};
        g_systemData.messageTextWidth = 300;
        g_systemData.backlogTextSize = 1;
        g_slotParts = {kPurse};
        g_sceneResetSteps = {{"", [](const SceneReset&) { CloseMessageScreen(); }}, {"", ReleaseCallObjects}};
        // The two steps marked Story bring back the definition and the script, the others what
        // stands on the stage. Tests with choice buttons add their own wait, reset and rebuild
        // entries, since this set knows only messages and timed waits.
        g_sceneRebuildSteps = {{"", TakeDefinition, SceneRebuildStep::Story},
                               {"", RebuildScript, SceneRebuildStep::Story},
                               {"", RebuildCallObjects},
                               {"", RebuildMessageScreen},
                               {"", RebuildWaits}};
        g_scriptWaits = {{WaitWord::Message, HasMessageEnded}, {WaitWord::Time, HasTimePassed}};
        g_pendingActionSteps = {{PendingAction::Load, LoadRequestedGame},
                                {PendingAction::RestorePoint, GoToRestorePoint},
                                {PendingAction::BackOneStep, GoBackOneStep},
                                {PendingAction::BacklogLine, GoToBacklogLine},
                                {PendingAction::NextChoice, GoToNextChoice}};
        g_purse = 0;
        g_inputState = {};
        g_nControllerState = ControllerState::Play;
    }

    ~SaveCommands() override
    {
        // The tables are global and hold functions of this fixture. They are emptied here so that
        // a later test of another fixture does not run them.
        g_objectManager->ReleaseAll();
        g_callObjects.clear();
        g_systemFile.clear();
        g_slotParts.clear();
        g_sceneResetSteps.clear();
        g_sceneRebuildSteps.clear();
        g_scriptWaits.clear();
        g_pendingActionSteps.clear();
        g_rollbackHistory.clear();
        g_restorePoints = {};
        ClearBacklog();
        g_systemData = {};
        g_inputState = {};
        g_nControllerState = ControllerState::Play;
    }

    // Writes the compiled scripts, opens the content and plays two frames, which bring up the
    // first message. A failed ASSERT in here ends only this function, not the test that called it.
    void Start(const std::string& script, const std::string& beside = "marker 1\n")
    {
        for (const auto& [name, bytes] :
             sampledata::CompileScripts({{"Main.txt", host::ToUtf8(script)}, {"Beside.txt", host::ToUtf8(beside)}}))
            m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
        OpenContent();
        ASSERT_TRUE(GetGameManager().LoadScript("Main", 1));
        // A test may start a second story while the first still waits; that wait would hold the
        // new script back.
        g_nWaitWord = WaitWord::Run;
        Frames(2);
    }

    static void Frames(int count)
    {
        for (; count > 0; --count)
        {
            // A requested load or step back comes first, so message and script already work on the
            // new scene in the same frame. The other way round, the old game would play on for one
            // more frame.
            CarryOutPendingAction();
            ShowLoadedScene();
            UpdateMessage();
            UpdateScript();
            Run(1);
            // A press counts for one frame only, else the second frame of Click would press again.
            g_inputState = {};
        }
    }

    // Turns pages.
    static void Click(int times = 1)
    {
        for (; times > 0; --times)
        {
            g_inputState.mouseLeft = MouseButton::Pressed;
            Frames(2);
        }
    }

    static std::string Shown() { return g_messageText ? g_messageText->GetLayout().GetText() : "nothing"; }
    std::string GetSaved(const std::string& name) const { return m_folder / ("User/Save/" + name); }

    static void GoBack()
    {
        ASSERT_TRUE(CanGoBackOneStep());
        ConfirmStepBack();
        Frames(2);
    }

    // Joins the text of the backlog lines that can be gone back to, oldest first, so a test can
    // compare them with one string.
    static std::string GetReachableLines()
    {
        std::string reachable;
        for (const BACKLOGRECORD& line : g_backlog)
            if (CanGoBackTo({line.jumpId, line.jumpCounter}))
                reachable += line.text;
        return reachable;
    }

    static void GoToLine(int linesBack)
    {
        // 0 is the newest line, 1 the one before it; the number must be smaller than the size of
        // the backlog. The jump is copied out before the request, because going back shortens the
        // backlog.
        const BACKLOGRECORD& line = *(g_backlog.end() - 1 - linesBack);
        g_backlogJump = {line.jumpId, line.jumpCounter};
        ASSERT_TRUE(CanGoBackTo(g_backlogJump));
        ConfirmBacklogLine();
        Frames(2);
    }
};

// No file may grow any more.
class FullDisk
{
public:
    // Lowers the limit for file sizes to 1000 bytes, so a longer write fails as on a full disk
    // while shorter files still succeed. The hard limit is left as it was, which allows the
    // destructor to raise the soft one again.
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &m_former);
        const rlimit full{1000, m_former.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }

    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_former);
        std::signal(SIGXFSZ, m_formerHandler);
    }

private:
    rlimit m_former;
    // Going over the limit raises SIGXFSZ, which would end the process by default. As a member
    // initialiser this runs before the constructor's body, so the signal is ignored before the
    // limit drops; the destructor goes the opposite way.
    void (*const m_formerHandler)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

// After n clicks message n + 1 is shown and flag 2 holds n + 1, which lets tests read the position
// as a number. Flag 1 holds a fresh random number for each message. The only point to step back to
// lies in front of the first message.
const std::string kCounting = "marker 1\n"
                              "    var number = 0\n"
                              "    SetBackToChoice(1, \"begin\")\n"
                              "    while number < 40\n"
                              "        number++\n"
                              "        SetScriptFlag(1, Random(1000000))\n"
                              "        SetScriptFlag(2, number)\n"
                              "        第{number}話\n";

} // namespace

TEST_F(SaveCommands, ASavedGameGoesOnWhereItWas)
{
    Start(kCounting);
    Click(2);
    ASSERT_EQ(Shown(), "第3話");
    g_purse = 120;
    ASSERT_TRUE(GetGameManager().SaveSlot(7));
    const int random = GetScriptFlag(1);
    EXPECT_EQ(g_settings.lastSavedSlot, 7);

    // Everything the slot holds is changed before the load: position, flags and purse.
    Click(5);
    g_purse = 5;
    g_slotChoice.slot = 7;
    ConfirmLoadFromStory();
    Frames(2);
    EXPECT_EQ(Shown(), "第3話");
    // A loaded message stands there whole and is not typed out again.
    EXPECT_TRUE(g_messageText->IsComplete());
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    EXPECT_EQ(GetScriptFlag(1), random);
    EXPECT_EQ(g_purse, 120);
    EXPECT_EQ(g_backlog.size(), 3u);
    EXPECT_EQ(g_rollbackHistory.size(), 1u);
    Click();
    EXPECT_EQ(Shown(), "第4話");
}

TEST_F(SaveCommands, WhoLoadsOrGoesBackWantsToRead)
{
    const auto expectRead = [](const char* line) {
        EXPECT_EQ(g_nControllerState, ControllerState::Play);
        // If skip or auto mode were still on, 300 frames would turn the page. Both settings are
        // off that end a mode at a choice, so only the load or the step back can have ended it.
        Frames(300);
        EXPECT_EQ(Shown(), line);
    };
    g_settings.skipEndsAtChoice = g_settings.autoEndsAtChoice = 0;
    Start(kCounting);
    Click(2);
    ASSERT_TRUE(GetGameManager().SaveSlot(7));
    g_bSkipMode = true;
    g_slotChoice.slot = 7;
    ConfirmLoadFromStory();
    Frames(2);
    expectRead("第3話");
    g_bAutoMode = true;
    GoToLine(1);
    expectRead("第2話");
}

TEST_F(SaveCommands, TimedWaitsGoOn)
{
    Start("marker 1\n    Wait(100, 2)\n    SetScriptFlag(1, 1)");
    Frames(20);
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    const int left = g_wait.frames;
    Frames(20);
    Call("Load", {0});
    Frames(1);
    // The frame that carries out the load already counts down once. With it, left - 2 frames and
    // one more make exactly left frames, so the flag is set in the last of them and not earlier.
    EXPECT_EQ(g_wait.frames, left - 1);
    Frames(left - 2);
    EXPECT_EQ(GetScriptFlag(1), 0);
    Frames(1);
    EXPECT_EQ(GetScriptFlag(1), 1);
}

TEST_F(SaveCommands, DamagedSlotsAreRefusedAndTheGameGoesOn)
{
    Start(kCounting);
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    Click();
    CFile file;
    ASSERT_TRUE(file.Open(GetSaved("Save000.dat")));
    const auto good = file.ReadArray<std::uint8_t>(static_cast<std::uint32_t>(file.GetSize()));
    SavedGame saved;
    ASSERT_TRUE(ReadSaveFile(good, saved));
    ReadDamaged(
        good,
        [&](const std::vector<std::uint8_t>& bytes) {
            SavedGame damaged;
            SaveHeader header;
            // The header is read for its own sake: damaged bytes must not bring it down, whatever
            // it answers. Only the whole file is held to an answer, which is that nothing but the
            // unchanged bytes is accepted.
            ReadSaveHeader(bytes, header);
            ASSERT_EQ(ReadSaveFile(bytes, damaged), bytes == good);
        },
        5000);

    // A file that breaks off after 500 bytes. Its slot can be neither loaded nor given a new
    // comment, and the failed request leaves the second message on the screen.
    m_folder.Write("User/Save/Save001.dat", std::string(good.begin(), good.begin() + 500));
    SaveHeader header;
    EXPECT_EQ(ReadSaveSlotHeader(0, header), 1);
    EXPECT_EQ(ReadSaveSlotHeader(2, header), -1);
    g_slotChoice.slot = 1;
    ConfirmLoadFromStory();
    EXPECT_FALSE(GetGameManager().LoadSlot(1));
    EXPECT_FALSE(RewriteSaveSlotHeader(1, "whole again?"));
    Frames(1);
    EXPECT_EQ(Shown(), "第2話");

    // A part that does not like its data, behind a good checksum.
    g_purse = -1;
    ASSERT_TRUE(GetGameManager().SaveSlot(2));
    // A value that neither the slot nor a reset would give, so it shows that the refused load has
    // put the running game's purse back.
    g_purse = 33;
    EXPECT_FALSE(GetGameManager().LoadSlot(2));
    Frames(1);
    EXPECT_EQ(g_purse, 33);
    EXPECT_EQ(Shown(), "第2話");
    Click();
    EXPECT_EQ(Shown(), "第3話");

    // A slot belongs to the game whose title it carries, so even the intact one is refused now.
    g_systemData.title = "Another story";
    EXPECT_FALSE(GetGameManager().LoadSlot(0));
}

TEST_F(SaveCommands, AScriptGoesOnWhenItsLoadIsRefused)
{
    // Save writes the -1 and Load refuses it, once at the top level and once within a function.
    // Each counter ends at 1: the line behind the refused load runs, and runs a single time.
    g_purse = -1; // what no slot may hold
    Start("function Try()\n"
          "    Load(2)\n"
          "    SetScriptFlag(2, GetScriptFlag(2) + 1)\n\n"
          "marker 1\n"
          "    Save(2)\n"
          "    Load(2)\n"
          "    SetScriptFlag(1, GetScriptFlag(1) + 1)\n"
          "    Try()\n"
          "    二");
    EXPECT_EQ(Shown(), "二");
    EXPECT_EQ(GetScriptFlag(1), 1);
    EXPECT_EQ(GetScriptFlag(2), 1);
}

TEST_F(SaveCommands, AFullDiskIsNoSave)
{
    Start(kCounting);
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    // Makes a backup while the disk still has room. The ten attempts below fail and must not push
    // it out, though they are as many as there are backup files.
    RotateBackups();
    Click(3);
    {
        const FullDisk full;
        EXPECT_FALSE(GetGameManager().SaveSlot(0));
        EXPECT_FALSE(GetGameManager().SaveSlot(1));
        for (int i = 0; i < 10; ++i)
            RotateBackups();
    }
    EXPECT_FALSE(fs::exists(GetSaved("Save001.dat")));
    ASSERT_TRUE(GetGameManager().LoadSlot(0));
    // The failed save was aimed at this slot too. It still holds the first message, so the old
    // file is not given up before the new one is written.
    EXPECT_EQ(GetScriptFlag(2), 1);
    FindCrashBackup();
    EXPECT_TRUE(HasCrashBackup()) << "the last one that could be written";
}

// The player has won something, closes the game, and makes room.
TEST_F(SaveCommands, WhatTheDiskHasRefusedIsThereAtTheNextStart)
{
    const auto saveOnFullDisk = [] {
        const FullDisk full;
        GetGameManager().AutoSave();
    };
    Start(kCounting);
    GetGameManager().AutoSave();
    for (int i = 0; i < 12; ++i)
    {
        Click();
        saveOnFullDisk();
    }
    EXPECT_EQ(g_settings.lastSavedSlot, 99);
    SettleBackups();
    // Put aside so that the next automatic save does not replace it. Renamed back below, it looks
    // like the backup of a game that has ended, while the slot already holds message 14.
    fs::rename(GetSaved("Backup000.dat"), GetSaved("Left.dat"));
    for (int number = 1; number < 10; ++number)
        EXPECT_FALSE(fs::exists(GetSaved("Backup00" + std::to_string(number) + ".dat")));
    Click();
    GetGameManager().AutoSave();
    ASSERT_FALSE(HasCrashBackup()) << "as in a program that has just begun";
    fs::rename(GetSaved("Left.dat"), GetSaved("Backup000.dat"));
    FindCrashBackup();
    Call("Continue", {0});
    Frames(2);
    // 12 clicks from the first message lead to 13, which is the last state the disk refused.
    EXPECT_EQ(GetScriptFlag(2), 13);
    EXPECT_TRUE(HasPlayedSinceSave()) << "whoever leaves has it saved";

    // A later save is the one to go on with.
    Click();
    saveOnFullDisk();
    for (int i = 0; i < 2; ++i) // also for somebody who leaves where nothing is saved, such as in a fight
    {
        Click();
        Call("Continue", {0});
        Frames(2);
        // The click before the refused save led to 14. Each round clicks on to 15 and is brought
        // back to 14, so a backup that has been taken up can be taken up again.
        EXPECT_EQ(GetScriptFlag(2), 14);
    }
    GetGameManager().AutoSave();
    EXPECT_FALSE(HasCrashBackup());

    // He loads another game, or goes back.
    SpareSlots({3});
    saveOnFullDisk();
    SpareSlots({});
    EXPECT_FALSE(HasCrashBackup());
}

TEST_F(SaveCommands, AKilledGameGoesOnWhereThePlayerSavedLast)
{
    Start(kCounting);
    Call("AutoSave", {1});
    Click(3);
    ASSERT_TRUE(GetGameManager().SaveSlot(5));
    FindCrashBackup();
    Call("Continue", {0});
    Frames(2);
    // The automatic save holds message 1 and slot 5 message 4. The later of the two wins, even
    // over a backup.
    EXPECT_EQ(Shown(), "第4話");
}

TEST_F(SaveCommands, GoesBackTenMessagesAndForwardAgain)
{
    Start(kCounting);
    // One number for each message from the first on, so message 5 has index 4.
    std::vector<int> randoms{GetScriptFlag(1)};
    for (int page = 1; page < 15; ++page)
    {
        Click();
        randoms.push_back(GetScriptFlag(1));
    }
    ASSERT_EQ(Shown(), "第15話");
    GoToLine(10);
    EXPECT_EQ(Shown(), "第5話");
    // The ten lines behind the target are dropped from the backlog and are added again by clicking
    // forward.
    EXPECT_EQ(g_backlog.size(), 5u);
    // The way from the point to the line is replayed with the random numbers kept in the history.
    // Drawing new ones could change the story that has been read.
    EXPECT_EQ(GetScriptFlag(1), randoms[4]) << "what was drawn stays drawn";
    EXPECT_EQ(g_rollbackHistory.back().values.size(), 5u);
    Click(10);
    EXPECT_EQ(Shown(), "第15話");

    GoBack();
    // A step back goes to the last point, not to the message before, and here the point lies in
    // front of message 1.
    EXPECT_EQ(Shown(), "第1話");
    EXPECT_FALSE(CanGoBackOneStep());
}

TEST_F(SaveCommands, APointStaysWhenThePlayerGoesBackThere)
{
    Start("marker 1\n    SetBackToChoice(1, \"one\")\n    一\n\n    二\n"
          "    SetBackToChoice(1, \"two\")\n    SetScriptFlag(1, Random(1000000))\n    三\n\n    四\n\n    五");
    Click(4);
    ASSERT_EQ(Shown(), "五");
    GoBack();
    EXPECT_EQ(Shown(), "三");
    // The point being returned to stays in the history, so the lines read from there can be
    // reached again.
    EXPECT_EQ(g_rollbackHistory.size(), 2u);
    // Random is called again on the way from the point, so this is the new number that the next
    // jump must reproduce.
    const int random = GetScriptFlag(1);
    Click(2);
    GoToLine(1);
    EXPECT_EQ(Shown(), "四") << "what was read since can be reached";
    EXPECT_EQ(GetScriptFlag(1), random) << "not what was drawn the first time";

    // From the fourth message the first step leads to the nearer point. Standing right behind it,
    // the second one must pass it, or the player would stay on the third message.
    GoBack();
    GoBack();
    EXPECT_EQ(Shown(), "一") << "at a point, the step leads to the one before";
    EXPECT_FALSE(CanGoBackOneStep());
    Click();
    EXPECT_TRUE(CanGoBackOneStep());
}

TEST_F(SaveCommands, PointsWithNothingToReadBetweenThemAreOne)
{
    Start("marker 1\n    SetBackToChoice(1, \"one\")\n    一\n\n    二\n"
          "    SetBackToChoice(1, \"two\")\n    SetBackToChoice(1, \"three\")\n    三\n\n    四");
    Click(3);
    ASSERT_EQ(Shown(), "四");
    GoBack();
    EXPECT_EQ(Shown(), "三");
    // One step passes both points. Were they kept apart, it would lead to the same message a
    // second time.
    GoBack();
    EXPECT_EQ(Shown(), "一");
}

TEST_F(SaveCommands, AChoiceThatWasTakenBackLeavesNothing)
{
    Start("marker 1\n    SetBackToChoice(1, \"one\")\n    一\n\n    二");
    AddBacklogEntry(-1, -1, {g_stateMap.GetInt(key::QuickJumpId) + 1, 1}, "the answer");
    // The wait word is changed while the mark is pushed, so the point looks as if it was made at a
    // choice. Afterwards it is set back, and the story goes on from its message.
    g_nWaitWord = WaitWord::ChoiceMenu;
    GetGameManager().PushHistoryMark();
    g_nWaitWord = WaitWord::Message;
    Click();
    GoBack();
    EXPECT_EQ(g_nWaitWord, WaitWord::ChoiceMenu);
    // The answer was entered for the point after this one, so going back to the choice takes it
    // out again.
    EXPECT_EQ(g_backlog.size(), 1u);
    EXPECT_EQ(g_rollbackHistory.size(), 1u);
    EXPECT_FALSE(CanGoBackOneStep()) << "the choice is the first thing behind that point";
}

// Another try from the camp or from the start of a battle.
TEST_F(SaveCommands, ARetryForgetsTheLostAttemptAndNothingElse)
{
    g_settings.historySize = 2;
    Start("marker 1\n    SetBackToChoice(1, \"one\")\n    一\n\n    二\n"
          "    SetBackToChoice(1, \"two\")\n    三\n\n    四\n");
    const auto retry = [](int what) {
        RequestAction(PendingAction::RestorePoint, what);
        Frames(2);
    };
    Click();
    // The camp snapshot is taken at the second message and the battle snapshot at the third, with
    // the second point between them. Going back to the camp must therefore drop both that point
    // and the battle snapshot.
    TakeSessionSnapshot();
    Click();
    TakeBattleSessionSnapshot(1, -1);
    Click();
    retry(CurrentAction::BattleStart);
    EXPECT_EQ(Shown(), "三");
    EXPECT_EQ(g_rollbackHistory.size(), 2u);
    EXPECT_TRUE(g_restorePoints.battleStart && g_restorePoints.setupScreen);

    retry(CurrentAction::SetupScreen);
    EXPECT_EQ(Shown(), "二");
    EXPECT_EQ(g_rollbackHistory.size(), 1u);
    EXPECT_FALSE(g_restorePoints.battleStart) << "that battle is still to come";
    EXPECT_TRUE(g_restorePoints.setupScreen);
    GoBack();
    EXPECT_EQ(Shown(), "一");
    EXPECT_FALSE(g_restorePoints.setupScreen);
    EXPECT_FALSE(CanGoBackOneStep());
    // Raised by hand, the jump id no longer equals that of the point, which counts as having moved
    // on even though the message is the same.
    ++g_stateMap.m_mapInt[key::QuickJumpId];
    EXPECT_TRUE(CanGoBackOneStep()) << "behind a fight the point is left";
}

TEST_F(SaveCommands, GoesBackToTheDefinitionOfThatTime)
{
    g_systemFile = "First.dat";
    Start(kCounting);
    Click();
    // The point was made under the first file name. Going back must restore the name along with
    // the message, or the old story would run under the newer definition.
    g_systemFile = "Second.dat";
    Click();
    GoToLine(1);
    EXPECT_EQ(g_systemFile, "First.dat");
    EXPECT_EQ(Shown(), "第2話");
}

// Scripts that run beside the main one begin and end on the way to the line.
TEST_F(SaveCommands, CalledScriptsAreThereOnceAfterGoingBack)
{
    Start("marker 1\n"
          "    CreateCallObject(1, \"Beside\", 1, -1, 2)\n"
          "    SetBackToChoice(1, \"begin\")\n"
          "    一\n"
          "    DelCallObject(1)\n"
          "    CreateCallObject(2, \"Beside\", 1, -1, 2)\n"
          "    二\n\n"
          "    三\n",
          "marker 1\n    SetScriptFlag(1, GetScriptFlag(1) + 1)\n"
          "marker 2\n    SetScriptFlag(2, GetScriptFlag(2) + 1)\n");
    Click(2);
    ASSERT_EQ(Shown(), "三");
    // Deleting the first object has run marker 2 once.
    ASSERT_EQ(GetScriptFlag(2), 1);
    GoToLine(1);
    EXPECT_EQ(Shown(), "二");
    EXPECT_EQ(GetScriptFlag(2), 1) << "the end of the first belongs to the story";
    const int frames = GetScriptFlag(1);
    Frames(10);
    // The second object adds 1 in each frame. Were it there twice after going back, ten frames
    // would add 20.
    EXPECT_EQ(GetScriptFlag(1), frames + 10);
}

TEST_F(SaveCommands, AnAdvanceCanBeThePlaceToGoBackTo)
{
    Start("marker 1\n    一\n    SetBackToChoice()\n    二\n\n    三\n\n    四");
    Click(3);
    ASSERT_EQ(Shown(), "四");
    // Changed behind the point. The 0 below shows that the step restores the slot parts as they
    // were at the point, and not only the script.
    g_purse = 9;
    ASSERT_EQ(g_rollbackHistory.size(), 1u);
    GoBack();
    EXPECT_EQ(Shown(), "二");
    EXPECT_EQ(g_purse, 0);
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    Click();
    EXPECT_EQ(Shown(), "三");
    EXPECT_EQ(g_rollbackHistory.size(), 1u) << "the same page is no second place";
}

TEST_F(SaveCommands, JumpsAheadUnseen)
{
    const std::string story = "marker 1\n    一\n\n    二\n\n    三\n    StopLookahead(\"the inn\")\n    四";
    Start(story);
    ConfirmNextChoice();
    Frames(2);
    EXPECT_EQ(Shown(), "四");
    // The messages that were passed are in the backlog, although they stay unread.
    EXPECT_EQ(g_backlog.size(), 4u);
    EXPECT_EQ(g_replayStop, "the inn");
    Click();
    const std::vector<std::uint8_t> read{0, 1, 0, 0, 1, 1, 1}; // behind the marker: 一, 二, 三, the stop, 四
    EXPECT_EQ(g_mainScript->GetReadFlags(), read) << "what nobody saw is unread";

    // A fresh script starts without the read flags of the first story.
    g_mainScript = std::make_unique<CScript>();
    Start("marker 1\n    SetBackToChoice()\n    一\n\n    二\n    StopLookahead(\"the inn\")\n    三");
    ConfirmNextChoice();
    Frames(2);
    ASSERT_EQ(Shown(), "三");
    GoBack();
    EXPECT_EQ(Shown(), "一") << "as when it was read";

    g_mainScript = std::make_unique<CScript>();
    // With the flags emptied, the second message is unread again, and a jump limited to read text
    // has to stop there.
    g_readFlags = {};
    Start(story);
    g_settings.jumpReadOnly = 1;
    ConfirmNextChoice();
    Frames(2);
    EXPECT_EQ(Shown(), "二") << "which nobody has read yet";
}

// To save is up to the player's own time, like a fight or a walk.
TEST_F(SaveCommands, AJumpAheadEndsInFrontOfWhatIsThePlayers)
{
    Start("marker 1\n    一\n\n    二\n    Save(3)\n    三\n\n    四\n\n    五");
    g_purse = 7;
    ConfirmNextChoice();
    Frames(2);
    EXPECT_EQ(Shown(), "三");
    EXPECT_FALSE(g_messageText->IsComplete()) << "it is read, not passed";
    EXPECT_EQ(g_backlog.size(), 3u);
    ASSERT_TRUE(GetGameManager().LoadSlot(3)) << "saved once the scene was there";
    // The jump ends at the script's Save, and the slot holds the purse the player had when he
    // began to jump.
    EXPECT_EQ(g_purse, 7);
}

TEST_F(SaveCommands, AJumpAheadIntoAMissingScriptEndsInTheTitle)
{
    Start("marker 1\n    一\n\n    二\n    Jump(\"Missing\", 1)\n    三");
    ConfirmNextChoice();
    Frames(2);
    // Loading the script fails in the middle of the jump, so the title is requested in place of
    // showing a scene that is only half there.
    EXPECT_EQ(g_pendingAction, PendingAction::ToTitle);
    EXPECT_NE(Shown(), "三");
}

TEST_F(SaveCommands, NoReplayLeadsOverWhatThePlayerDid)
{
    Start("marker 1\n    SetBackToChoice(1, \"begin\")\n    一\n    Save(3)\n    二\n\n    三\n"
          "    SetBackToChoice(1, \"behind\")\n    四\n\n    五");
    Click(4);
    ASSERT_EQ(Shown(), "五");
    // A replay from the first point to the second or third message would have to run over the Save
    // between them, so these cannot be reached. The first lies in front of it, and the last two
    // have a point of their own behind it.
    EXPECT_EQ(GetReachableLines(), "一四五");
    GoToLine(1);
    EXPECT_EQ(Shown(), "四");

    // Saves of earlier versions count such a line to the moment before.
    g_purse = 5;
    // Entry 2 is the third message. Counted to point 1, it seems reachable, but the replay meets
    // the Save on its way and is given up. Position, purse, backlog and history must then be as
    // they were before the attempt.
    g_backlog[2].jumpId = 1;
    g_backlog[2].jumpCounter = 5;
    const auto history = g_rollbackHistory.size();
    GoToLine(1);
    EXPECT_EQ(Shown(), "四") << "the game goes on where it was";
    EXPECT_EQ(g_purse, 5);
    EXPECT_EQ(g_backlog.size(), 4u);
    EXPECT_EQ(g_rollbackHistory.size(), history);
    Click();
    EXPECT_EQ(Shown(), "五");
}

// It runs beside the story, which a replay does not know.
TEST_F(SaveCommands, NoReplayLeadsOverWhatASelectHandlerChanged)
{
    g_scriptWaits.push_back({WaitWord::ChoiceButtons, HasButtonChoiceEnded});
    g_sceneResetSteps.push_back({"", [](const SceneReset&) { CloseButtonChoice(); }});
    g_sceneRebuildSteps.push_back({"", RebuildButtonChoice});
    // The last column is the joined text of the lines that can be reached. The first message is in
    // each row because it is shown before the handler runs. A handler that only reads leaves the
    // rest reachable too; one that writes a flag or a variable of the script cuts off what
    // follows.
    const struct
    {
        const char* heading;
        int isRecorded;
        const char* handler;
        const char* reachable;
    } cases[] = {
        {"", 0, "GetScriptFlag(10 + GetScriptFlag(event))", "一二三"},
        {"", 0, "SetScriptFlag(1, 1)", "一"},
        {"", 0, "steps += 1", "一"},
        {"道", 1, "SetScriptFlag(1, 1)", "一【道】@n＞灯り@n二三"}, // from the moment of the answer on
        {"道", 1, "SetScriptFlag(1, event == 2)", "一"},
    };
    for (const auto& [heading, isRecorded, handler, reachable] : cases)
    {
        // All rows share one fixture, so flags, backlog, history and script have to be emptied
        // before each.
        ResetStateMap();
        ClearBacklog();
        GetGameManager().ClearHistory();
        g_mainScript = std::make_unique<CScript>();
        Start("marker 1\n"
              "    var steps = 0\n"
              "    SetBackToChoice(1, \"begin\")\n"
              "    一\n"
              "    CreateObjectRect(7, 10, 10, 30, 20, 255, 255, 255)\n"
              "    SetObjectButton(7, \"灯り\", 1, 1, 0)\n"
              "    SelectButton(\"" +
              std::string(heading) + "\", 2, 7, 0, " + std::to_string(isRecorded) +
              ")\n"
              "    二\n\n"
              "    三\n"
              "marker 2 Hear(event, object)\n"
              "    " +
              handler + "\n");
        Click();
        Frames(3);
        ASSERT_EQ(g_nWaitWord, WaitWord::ChoiceButtons);
        // The button is chosen by key, after three frames in which the buttons have come up.
        g_inputState.trigger[0] = InputBit::Decide;
        Frames(4);
        Click();
        ASSERT_EQ(Shown(), "三");
        EXPECT_EQ(GetReachableLines(), reachable) << handler;
    }
}

// Else a step back would lead to the same choice again and again.
TEST_F(SaveCommands, ASelectHandlerLeavesThePlayerAtHisPoint)
{
    g_scriptWaits.push_back({WaitWord::ChoiceButtons, HasButtonChoiceEnded});
    g_sceneResetSteps.push_back({"", [](const SceneReset&) { CloseButtonChoice(); }});
    Start("marker 1\n"
          "    CreateObjectRect(7, 10, 10, 30, 20, 255, 255, 255)\n"
          "    SetObjectButton(7, \"灯り\", 1, 1, 0)\n"
          "    SetBackToChoice(1, \"here\")\n"
          "    SelectButton(\"\", 2, 7)\n"
          "marker 2 Hear(event, object)\n"
          "    SetScriptFlag(1, 1)\n");
    // Makes sure that the handler has run; otherwise the check below would say nothing about it.
    ASSERT_EQ(GetScriptFlag(1), 1);
    EXPECT_FALSE(CanGoBackOneStep());
}

TEST_F(SaveCommands, AnAnswersLineLeadsToThePointRightBehindIt)
{
    Start("marker 1\n    SetBackToChoice(1, \"one\")\n    一\n"
          "    SetBackToChoice(1, \"two\")\n    SetBackToChoice(1, \"three\")\n    二\n\n    三");
    // The backlog becomes: first message, answer, second, third. The answer is counted to the next
    // mark, which is pushed right after it.
    AddBacklogEntry(-1, -1, {g_stateMap.GetInt(key::QuickJumpId) + 1, 1}, "the answer");
    GetGameManager().PushHistoryMark();
    Click(2);
    ASSERT_EQ(Shown(), "三");
    GoToLine(2);
    // Two lines back from the third message is the answer. It has no page of its own, so the jump
    // ends at the next thing to read, and the backlog keeps three lines.
    EXPECT_EQ(Shown(), "二");
    EXPECT_EQ(g_backlog.size(), 3u);
}

// On a way that nobody sees, the game saves by itself where a reader would have found it saved.
TEST_F(SaveCommands, AJumpAheadLeavesTheAutomaticSavesThatItPasses)
{
    Start("marker 1\n    一\n    AutoSave()\n    SetScriptFlag(1, 5)\n    二\n\n    三\n    StopLookahead()\n    四");
    ConfirmNextChoice();
    Frames(2);
    ASSERT_EQ(Shown(), "四");
    SaveHeader header;
    ASSERT_EQ(ReadSaveSlotHeader(99, header), 1);
    EXPECT_EQ(header.texts.GetString(key::Message), "二");
    // Cleared so that the 5 below can only come from the slot.
    SetScriptFlag(1, 0);
    g_slotChoice.slot = 99;
    ConfirmLoadFromStory();
    Frames(2);
    EXPECT_EQ(Shown(), "二");
    EXPECT_EQ(GetScriptFlag(1), 5);
    Click();
    EXPECT_EQ(Shown(), "三");
    // The automatic save that was passed is made once, not again when the jump ends or the slot is
    // loaded.
    EXPECT_FALSE(fs::exists(GetSaved("Save100.dat")));
}

TEST_F(SaveCommands, AJumpAheadEndsWithTheSaveOfAnUnreadMessage)
{
    g_settings.jumpReadOnly = 1;
    Start("marker 1\n    一\n    AutoSave()\n    二\n\n    三");
    ConfirmNextChoice();
    Frames(3);
    EXPECT_EQ(Shown(), "二");
    SaveHeader header;
    ASSERT_EQ(ReadSaveSlotHeader(99, header), 1);
    EXPECT_EQ(header.texts.GetString(key::Message), "二");
}

// It was to be made at the next message of the game that was left.
TEST_F(SaveCommands, ALoadedGameMakesNoSaveThatAnotherHasAskedFor)
{
    // The save is asked for between two messages and waits for the next one. The long wait keeps
    // that message away, so the request is still open when slot 0 is loaded; kept, it would save
    // the wrong game.
    Start("marker 1\n    一\n    AutoSave()\n    Wait(1000, 2)\n    二");
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    Click();
    g_slotChoice.slot = 0;
    ConfirmLoadFromStory();
    Frames(3);
    ASSERT_EQ(Shown(), "一");
    EXPECT_FALSE(fs::exists(GetSaved("Save099.dat")));
}

TEST_F(SaveCommands, AddedTextWithoutAMessageIsOnlyRemembered)
{
    Start("marker 1\n    一\n    AddMessage(\"二\")\n    Wait(1000, 2)");
    Click();
    ASSERT_EQ(Shown(), "nothing");
    // The message has been closed, so the added text goes to its last backlog line and is not
    // shown. Loading must not bring a message up from that line.
    EXPECT_STREQ(g_backlog.back().text, "一二");
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    Call("Load", {0});
    Frames(2);
    EXPECT_EQ(Shown(), "nothing");
}

TEST_F(SaveCommands, AKilledGameGoesOnWithWhatWasLoadedLast)
{
    Start(kCounting);
    ASSERT_TRUE(GetGameManager().SaveSlot(5));
    Click(3);
    Call("AutoSave", {1});
    g_slotChoice.slot = 5;
    ConfirmLoadFromStory();
    Frames(2);
    // Played but not saved. Continue returns to the loaded slot, message 1, and neither to this
    // second message nor to the fourth in the newer automatic save.
    Click();
    FindCrashBackup();
    Call("Continue", {0});
    Frames(2);
    EXPECT_EQ(Shown(), "第1話");
}

TEST_F(SaveCommands, AutomaticSlotsTakeTurnsAndACrashLeavesItsBackups)
{
    Start(kCounting);
    Call("AutoSave", {1});
    Click();
    Call("AutoSave", {0});
    // With 1 the save is made at once, with 0 only when the next message waits. So slot 99 holds
    // message 1, slot 100 message 3.
    EXPECT_FALSE(fs::exists(GetSaved("Save100.dat"))) << "not before the message waits";
    Click();
    EXPECT_TRUE(fs::exists(GetSaved("Save099.dat")));
    EXPECT_TRUE(fs::exists(GetSaved("Save100.dat")));
    EXPECT_EQ(g_settings.lastSavedSlot, 100);
    for (int i = 0; i < 12; ++i)
        RotateBackups();
    // Ten backups are kept, from 000 to 009, and the twelve rotations overwrite the oldest.
    EXPECT_TRUE(fs::exists(GetSaved("Backup009.dat")));
    EXPECT_FALSE(fs::exists(GetSaved("Backup010.dat")));

    // The game was killed while it wrote the newest.
    fs::resize_file(GetSaved("Backup000.dat"), 100);
    Click(4);
    FindCrashBackup();
    Call("Continue", {1});
    Frames(2);
    EXPECT_EQ(GetScriptFlag(2), 3);
    EXPECT_EQ(g_nCurrentAction, CurrentAction::CrashBackup);
    EXPECT_FALSE(HasCrashBackup());

    // With saving disabled no slot is written, but a backup still is.
    g_stateMap.m_mapInt[key::SaveDisabled] = 1;
    Call("AutoSave", {1});
    EXPECT_FALSE(fs::exists(GetSaved("Save101.dat")));
    EXPECT_FALSE(GetGameManager().CanSave());
    FindCrashBackup();
    EXPECT_TRUE(HasCrashBackup());
    GetGameManager().SaveSlot(0);
    EXPECT_FALSE(HasCrashBackup()) << "the player has begun another game";
    DeleteBackups();
    FindCrashBackup();
    EXPECT_FALSE(HasCrashBackup());
}

// A filling of the automatic slots and the slot that the next automatic save must take.
struct FilledSlots
{
    std::vector<int> seconds; // that their headers show, from the first automatic slot on
    int next;
};

class FirstAutoSave : public SaveCommands, public testing::WithParamInterface<FilledSlots>
{
};

// The times of the files say nothing where somebody has copied them: here the first one is the newest.
TEST_P(FirstAutoSave, TakesThePlaceBehindTheNewest)
{
    Start(kCounting);
    const std::vector<int>& seconds = GetParam().seconds;
    // Written from the last slot to the first, so the file times contradict the headers and only
    // the headers can give the right answer.
    for (int i = static_cast<int>(seconds.size()); i-- > 0;)
    {
        SaveHeader header;
        header.texts.m_mapInt[key::SaveSecond] = seconds[i];
        const std::vector<std::uint8_t> bytes = WriteSaveFile({header, TakeGame(), {}, {}});
        const std::string path = GetSlotPath(SaveSlot::FirstAuto + i);
        m_folder.Write("User/Save/" + path.substr(path.find_last_of('\\') + 1), {bytes.begin(), bytes.end()});
    }
    GetGameManager().AutoSave();
    EXPECT_EQ(g_settings.lastSavedSlot, GetParam().next);
}

// 99 is the first automatic slot and there are twenty. With three filled, the empty 102 is taken
// although 101 holds the oldest save. When all are full, the place behind the newest is taken: 17
// stands in 105, so 106. In the last row the equal 20s run over the end into 99, so their last one
// is there and 100 follows.
INSTANTIATE_TEST_SUITE_P(
    SaveCommands, FirstAutoSave,
    testing::Values(FilledSlots{{}, 99}, FilledSlots{{7, 8, 3}, 102},
                    FilledSlots{{11, 12, 13, 14, 15, 16, 17, 1, 2, 3, 4, 5, 6, 7, 8, 9, 9, 9, 9, 10}, 106},
                    FilledSlots{{20, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 20, 20}, 100}));

TEST_F(SaveCommands, TheGameGoesOnWhileItIsSaved)
{
    Start(kCounting);
    g_saveWriter.m_isInBackground = true;
    // The purse changes after each request while the writer may still be busy. Slot 99 must hold 5
    // and slot 100 must hold 6, so the values are taken when the save is asked for, not when it is
    // written.
    g_purse = 5;
    GetGameManager().AutoSave();
    g_purse = 6;
    Click();
    EXPECT_EQ(Call("HasSaveData"), 1) << "which waits for it";
    EXPECT_EQ(g_settings.lastSavedSlot, 99);
    GetGameManager().AutoSave();
    g_purse = 7;
    ASSERT_TRUE(GetGameManager().LoadSlot(100));
    EXPECT_EQ(g_purse, 6);
    ASSERT_TRUE(GetGameManager().LoadSlot(99));
    EXPECT_EQ(g_purse, 5);

    // The player hears of a full disk as he does from his own saves.
    g_saveWriter.Finish();
    fs::remove_all(m_folder / "User");
    // A file with the folder's name stands in the way, so nothing can be written below it.
    m_folder.Write("User", "no folder");
    EXPECT_FALSE(HasPartyChangedSinceSave());
    GetGameManager().AutoSave();
    g_saveWriter.Finish();
    EXPECT_EQ(g_settings.lastSavedSlot, 100);
    EXPECT_TRUE(HasPartyChangedSinceSave()) << "leaving the camp tries again";
    EXPECT_FALSE(GetShownLoss().empty());
}

// Also when he only has a look, and closes the game in good order.
TEST_F(SaveCommands, AGameThatWasKilledBehindAnAutomaticSaveIsFoundEachTime)
{
    LoadConfigFile();
    g_settings.advanceWhileTyping = 1;
    Start(kCounting);
    ASSERT_TRUE(GetGameManager().SaveSlot(3)); // another story
    Click(4);
    GetGameManager().AutoSave();
    // The settings are read back from disk: the automatic save has to have written its slot number
    // there as well, since a killed game does not get to save its settings.
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_EQ(FindLastSlot(), 99);

    // Killed just before they were written.
    g_settings.lastSavedSlot = 3;
    ASSERT_TRUE(SaveConfigFile());
    FindCrashBackup();
    ASSERT_TRUE(GetGameManager().RecoverFromBackup());
    EXPECT_EQ(GetScriptFlag(2), 5);
    SettleBackups();
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_EQ(FindLastSlot(), 99);

    // One that went on from the player's slot has no save of its own.
    ASSERT_TRUE(GetGameManager().LoadSlot(3));
    g_settings.lastSavedSlot = 3;
    FindCrashBackup();
    ASSERT_TRUE(GetGameManager().RecoverFromBackup());
    EXPECT_EQ(FindLastSlot(), 3);
}

// The game was killed, or its machine lost the power, before the backups were deleted for good.
TEST_F(SaveCommands, ABackupThatIsOlderThanThePlayersSaveIsNotTakenUp)
{
    Start(kCounting);
    GetGameManager().AutoSave();
    // Saving into slot 3 deletes the backups, so a copy is put aside and brought back with a time
    // that is a minute before that save.
    fs::copy_file(GetSaved("Backup000.dat"), GetSaved("Left.dat"));
    Click();
    ASSERT_TRUE(GetGameManager().SaveSlot(3));
    fs::rename(GetSaved("Left.dat"), GetSaved("Backup000.dat"));
    fs::last_write_time(GetSaved("Backup000.dat"), fs::file_time_type::clock::now() - std::chrono::minutes(1));
    FindCrashBackup();
    EXPECT_FALSE(HasCrashBackup());

    // The same game, but loaded since then.
    ASSERT_TRUE(GetGameManager().LoadSlot(99));
    FindCrashBackup();
    EXPECT_TRUE(HasCrashBackup());
}

// He has saved by himself, then looked at an older automatic save when the game was killed.
TEST_F(SaveCommands, AnAutomaticSaveThatWasOnlyLoadedIsNotTheLastOne)
{
    Start(kCounting);
    GetGameManager().AutoSave();
    // File times may be too close together to tell which save came first, so this one is made a
    // minute older.
    fs::last_write_time(GetSaved("Save099.dat"), fs::file_time_type::clock::now() - std::chrono::minutes(1));
    Click();
    ASSERT_TRUE(GetGameManager().SaveSlot(3));
    ASSERT_TRUE(GetGameManager().LoadSlot(99));
    FindCrashBackup();
    ASSERT_TRUE(GetGameManager().RecoverFromBackup());
    // The recovered game is that of slot 99, but the player's own later save stays the last one.
    // Only the next click counts as play that is not saved.
    EXPECT_EQ(FindLastSlot(), 3);
    EXPECT_FALSE(HasPlayedSinceSave());
    Click();
    EXPECT_TRUE(HasPlayedSinceSave());
}

TEST_F(SaveCommands, WhatWasReadIsWrittenWithEachAutomaticSave)
{
    g_readFlags.Load();
    Start("marker 1\n    一\n\n    二\n\n    三\n\n    四");
    // Reads the flags from disk into a script of its own and counts the ones that are set, so the
    // flags in memory cannot hide a write that is missing.
    const auto readBack = [] {
        CReadFlags flags;
        flags.Load();
        CScript script;
        script.Load("Main.bin", g_contentPack.get());
        flags.GiveTo(script);
        return std::ranges::count(script.GetReadFlags(), 1);
    };
    Click();
    GetGameManager().AutoSave();
    const auto first = readBack();
    EXPECT_GT(first, 0);

    // Who saves at the same time comes last.
    g_saveWriter.m_isInBackground = true;
    // Two writers compete for one file: the automatic save in the background and the direct call.
    // Two more messages are read in the middle; if an older set of flags landed last, the count
    // would fall short of first + 2.
    for (int i = 0; i < 20; ++i)
    {
        GetGameManager().AutoSave();
        if (i == 10)
            Click(2);
        GetGameManager().SaveReadFlags();
    }
    g_saveWriter.Finish();
    EXPECT_EQ(readBack(), first + 2);

    // Nothing else suffers from a disk that refuses them.
    fs::remove(GetSaved("Script.dat"));
    // A folder that is not empty takes the place of the file, so the flags cannot be written. The
    // slot next to it still has to count as saved.
    fs::create_directories(GetSaved("Script.dat/in the way"));
    GetGameManager().AutoSave();
    g_saveWriter.Finish();
    EXPECT_EQ(FindLastSlot(), g_settings.lastSavedSlot);
    EXPECT_FALSE(HasPartyChangedSinceSave());
}

// The player only looks at the settings and closes the game again.
TEST_F(SaveCommands, ACrashBackupStaysUntilItIsUsed)
{
    Start(kCounting);
    RotateBackups();
    EXPECT_FALSE(fs::exists(GetSaved("Backup000.dat"))) << "what has no save is only tried out";
    Call("AutoSave", {1});
    Click(2);
    RotateBackups();
    FindCrashBackup();
    // Settling and searching again leaves the backup in place. It is gone only after the game has
    // been recovered from it and settled once more.
    SettleBackups();
    FindCrashBackup();
    EXPECT_TRUE(GetGameManager().RecoverFromBackup());
    EXPECT_EQ(GetScriptFlag(2), 3);
    EXPECT_TRUE(HasPlayedSinceSave()) << "nothing else has this game";
    SettleBackups();
    FindCrashBackup();
    EXPECT_FALSE(HasCrashBackup());
}

TEST_F(SaveCommands, GoesOnWithTheNewestSlotThatIsLeft)
{
    Start(kCounting);
    // The years decide, not the slot numbers or the order of writing. The slots hold messages 2,
    // 3, 4 and 5 in the order given here.
    for (const auto& [slot, year] : {std::pair{3, 2001}, {4, 2003}, {2, 2004}, {5, 2002}})
    {
        Click();
        SaveHeader header;
        header.texts.m_mapString[key::GameTitle] = g_systemData.title;
        header.texts.m_mapInt[key::SaveYear] = year;
        const std::vector<std::uint8_t> bytes = WriteSaveFile({header, TakeGame(), {}, {}});
        m_folder.Write("User/Save/Save00" + std::to_string(slot) + ".dat", {bytes.begin(), bytes.end()});
    }
    ASSERT_TRUE(GetGameManager().SaveSlot(7));
    EXPECT_EQ(FindLastSlot(), 7);
    EXPECT_TRUE(DeleteSlot(7));
    EXPECT_TRUE(HasPartyChangedSinceSave()) << "whoever leaves would lose it";
    EXPECT_FALSE(HasUnsavedGains()) << "whoever loads one slot after the other is clearing up";
    EXPECT_EQ(FindLastSlot(), 2);
    m_folder.Write("User/Save/Save002.dat", "damaged");
    // Slot 2 was the newest with 2004 but is damaged now, so 2003 in slot 4 follows, which holds
    // message 3.
    Call("Continue", {0});
    Frames(2);
    EXPECT_EQ(Shown(), "第3話");
}

TEST_F(SaveCommands, ACrashBackupIsNoSaveData)
{
    Start(kCounting);
    GetGameManager().AutoSave();
    EXPECT_EQ(Call("HasSaveData"), 1);
    // Without the slot only the backup is left. It can be recovered, yet it does not count as save
    // data.
    fs::remove(GetSaved("Save099.dat"));
    FindCrashBackup();
    EXPECT_EQ(Call("HasSaveData"), 0);
    EXPECT_TRUE(GetGameManager().RecoverFromBackup());
}

TEST_F(SaveCommands, OnlyASlotThatCannotBeReadIsKeptWhenItIsSavedOver)
{
    Start(kCounting);
    m_folder.Write("User/Save/Save000.dat", "unreadable");
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    // The ten bytes are the word written above. The second save replaces a slot that can be read,
    // so no second copy appears.
    EXPECT_EQ(fs::file_size(GetSaved("Save000.bak")), 10u);
    EXPECT_FALSE(fs::exists(GetSaved("Save0002.bak")));
}

TEST_F(SaveCommands, SlotsCanBeMovedDeletedAndRenamed)
{
    Start(kCounting);
    const auto getMessage = [](int slot) {
        SaveHeader header;
        return ReadSaveSlotHeader(slot, header) == 1 ? header.texts.GetString(key::Message) : "none";
    };
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    Click();
    ASSERT_TRUE(GetGameManager().SaveSlot(1));
    g_settings.slotProtected[0] = 1;
    // The protection mark moves along with its game. So does the last saved slot: it was 1,
    // becomes 0 here, and 5 after the exchange with the empty slot below.
    EXPECT_TRUE(ExchangeSlots(0, 1));
    EXPECT_EQ(getMessage(0), "第2話");
    EXPECT_EQ(getMessage(1), "第1話");
    EXPECT_EQ(g_settings.slotProtected[1], 1);
    EXPECT_TRUE(ExchangeSlots(5, 0));
    EXPECT_EQ(getMessage(0), "none");
    EXPECT_EQ(getMessage(5), "第2話");
    EXPECT_EQ(g_settings.lastSavedSlot, 5);
    // An automatic slot cannot be exchanged.
    EXPECT_FALSE(ExchangeSlots(0, 99));

    EXPECT_TRUE(RewriteSaveSlotHeader(5, "ここから"));
    EXPECT_EQ(getMessage(5), "ここから");
    EXPECT_TRUE(IsSlotGood(5));
    EXPECT_TRUE(DeleteSlot(1));
    EXPECT_FALSE(DeleteSlot(1));
    EXPECT_EQ(g_settings.slotProtected[1], 0);
}

TEST_F(SaveCommands, CommentsKeepWholeCharacters)
{
    // Each of these characters takes two bytes, so the limit of 5 would cut the third in half and
    // only two are kept.
    EXPECT_EQ(FormatSaveComment("灯台へ", 5, false), "灯台");
    EXPECT_EQ(FormatSaveComment("a@g石b", 4, false), "a@g石b");
    // The sign becomes a wide space of two bytes: 1 + 2 + 1 just fits into 4. With a limit of 2
    // the space would be split, so only the letter stays.
    EXPECT_EQ(FormatSaveComment("a@g石b", 4, true), "a　b");
    EXPECT_EQ(FormatSaveComment("a@g石b", 2, true), "a");
    // Each kind of slot counts from 1: slot 100 is the second automatic one after 99, and 119 the
    // first for battles.
    EXPECT_EQ(GetSlotName(0) + GetSlotName(100) + GetSlotName(119), "1番AUTO 2番BATTLE 1番");
}

TEST_F(SaveCommands, ACalledScriptCanLoad)
{
    Start("marker 1\n"
          "    CreateCallObject(1, \"Beside\", 1, -1, 2)\n"
          "    一\n\n"
          "    二\n",
          "marker 1\n"
          "    SetScriptFlag(1, GetScriptFlag(1) + 1)\n"
          "    if GetScriptFlag(2)\n"
          "        Load(0)\n"
          "        SetScriptFlag(3, 1)\n");
    ASSERT_TRUE(GetGameManager().SaveSlot(0));
    Click();
    ASSERT_EQ(Shown(), "二");
    // Set after the save, so the loaded game has 0 here again and does not load a second time.
    SetScriptFlag(2, 1);
    Frames(3);
    EXPECT_EQ(Shown(), "一");
    EXPECT_EQ(GetScriptFlag(3), 0) << "the rest of its section belongs to the game that has gone";
    const int frames = GetScriptFlag(1);
    Frames(10);
    // One step a frame: the script beside the main one runs once after the load, not twice and not
    // at all.
    EXPECT_EQ(GetScriptFlag(1), frames + 10);
}
