/*
 * Posts window events and compiles small scripts, lets the game manager poll input and run the
 * script frame by frame, and then looks at the globals it leaves behind. A frame is PollInput,
 * UpdateSkipLevel and UpdateScript, in this order; tests about input alone just poll. Input,
 * settings, script, state map and controller state are global, so the fixture's constructor sets
 * them before each test and its destructor releases held keys. Script messages are collected in
 * g_said, which shows how far a script has come.
 */
#include "game/GameManager.h"
#include "game/FixedKeys.h"
#include "game/HeldKeys.h"

#include "GameFixture.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/window/Input.h"
#include "engine/platform/window/MessageLoop.h"
#include "game/MainWindow.h"
#include "game/PendingActions.h"
#include "game/ScriptWait.h"
#include "game/TestCommands.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveParts.h"
#include "host/Text.h"
#include "host/window/Events.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/RollbackHistory.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{

namespace event = host::event;
using namespace host::key;

// A running game without pictures and sounds. Its scripts say something and wait.
class GameManagerTest : public GameFixture
{
protected:
    GameManagerTest()
    {
        AddTestCommands();
        g_said.clear();
        g_settings = DefaultSettings();
        g_scriptWaits = {{WaitWord::Time, HasTimePassed}};
        g_input = std::make_unique<CInput>();
        g_input->SetKeyAssign(0, 0, {Up, None, Right, None, Down, None, Left, None, Z, X});
        for (int bit = 0; bit < CInput::kBits; ++bit)
            g_input->SetRepeatDelay(bit, 0);
        g_mainScript = std::make_unique<CScript>();
        ResetStateMap();
        g_nControllerState = ControllerState::Play;
        g_nWaitWord = WaitWord::Run;
        host::PostEvent(event::Activated{true, false});
        g_bWindowActive = true;
        EXPECT_TRUE(GetMainWindow().Create());
        Post(event::Resized{1280, 720});
        g_inputState = {};
        g_bInputReset = false;
    }

    // Held keys would reach into the next test. These four are the ones that tests leave pressed;
    // a test that presses another key has to release it itself.
    ~GameManagerTest() override
    {
        for (const std::uint8_t code : {Up, X, Z, LeftControl})
            Post(event::KeyReleased{code});
        GetMainWindow().GetHostWindow().Destroy();
    }

    // Dispatches until the queue is empty, so the event has taken effect on return, along with
    // anything queued before it.
    static void Post(host::WindowEvent event)
    {
        host::PostEvent(std::move(event));
        while (host::DispatchEvent())
        {
        }
    }

    void AddScripts(std::vector<sampledata::ScriptSource> sources)
    {
        for (sampledata::ScriptSource& source : sources)
            source.text = host::ToUtf8(source.text);
        for (const auto& [name, bytes] : sampledata::CompileScripts(sources, {}))
            game.folder.Write("Scripts/" + name, {bytes.begin(), bytes.end()});
        // The pack is reset and the folder opened anew, so a second call in one test replaces
        // scripts of the same name.
        g_contentPack->Reset();
        ASSERT_TRUE(g_contentPack->OpenFolder(game.folder / "Scripts"));
    }

    // The skip level is worked out from the input just polled, and the waits of the script depend
    // on the skip level; in another order a key would act a frame later.
    static void RunFrames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            manager.PollInput();
            UpdateSkipLevel();
            UpdateScript();
        }
    }

    SampleGame game;
    inline static CGameManager& manager = GetGameManager();
};

TEST_F(GameManagerTest, RunsTheScriptUntilItWaits)
{
    AddScripts({{"Main.txt", "marker 1\n    AddMessage(\"a\")\n    Wait(3, 2)\n    AddMessage(\"b\")"}});
    ASSERT_TRUE(manager.LoadScript("Main", 1));
    // The first frame says a and begins the wait of 3, the next two pass within it, and the fourth
    // says b.
    RunFrames(1);
    EXPECT_EQ(g_said, std::vector<std::string>{"a"});
    RunFrames(2);
    EXPECT_EQ(g_said.size(), 1u);
    RunFrames(1);
    EXPECT_EQ(g_said.size(), 2u);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped) << "the script has ended";

    // A load that fails leaves the script before it in place.
    EXPECT_FALSE(manager.LoadScript("Nothing", 1));
    EXPECT_EQ(g_mainScript->m_strName, "Main.bin");
}

TEST_F(GameManagerTest, PlayersCutWaitsShortWhereTheyMay)
{
    // Each round waits in the mode of its number. Six frames run in all, far fewer than 100, so a
    // message can only come from a wait cut short.
    AddScripts({{"Main.txt", "for i = 0 to 2\n    Wait(100, i)\n    AddMessage(\"{i}\")"}});
    ASSERT_TRUE(manager.LoadScript("Main", 0));
    RunFrames(2);
    Post(event::KeyPressed{Z, false});
    RunFrames(2);
    EXPECT_EQ(g_said.size(), 1u) << "a key ends mode 0 but not mode 1";
    Post(event::KeyPressed{LeftControl, false});
    RunFrames(2);
    EXPECT_EQ(g_said.size(), 2u) << "skipping ends mode 1 but not mode 2";
}

TEST_F(GameManagerTest, AGameThatRestartsBeginsItsFirstScriptAnew)
{
    AddScripts(
        {{"Start.txt", "marker 0\n    AddMessage(\"start\")"}, {"Main.txt", "marker 1\n    AddMessage(\"end\")"}});
    g_systemData.restart = 1;
    g_systemData.startScript.entry = 0;
    ASSERT_TRUE(manager.LoadScript("Main", 1));
    // Main ends in the first frame, and each further frame runs the start script once from its
    // beginning, which gives start twice.
    RunFrames(3);
    EXPECT_EQ(g_said, (std::vector<std::string>{"end", "start", "start"}));
}

// The part that answers a selection runs in between, also where a function waits for it.
TEST_F(GameManagerTest, AnswersASelectionWithoutLosingItsPlace)
{
    // The first answer comes while Ask is waiting. It raises seen from 0 to 5, after which Ask
    // must still know its x of 8. The second answer comes after seen was reported, so 5 and not 10
    // is expected.
    AddScripts(
        {{"Main.txt", "var seen = 0\n"
                      "marker 1\n    Ask(8)\n    AddMessage(\"seen {seen}\")\n    Wait(3, 2)\n    AddMessage(\"end\")\n"
                      "marker 2 Answer(event, object)\n    seen += object\n"
                      "function Ask(x)\n    Wait(3, 2)\n    AddMessage(\"asked {x}\")\n"}});
    g_stateMap.m_mapInt[key::ChoiceBank] = 2;
    ASSERT_TRUE(manager.LoadScript("Main", 1));
    for (int wait = 0; wait < 2; ++wait)
    {
        RunFrames(1);
        manager.JumpToSelectBank(0, 5);
        g_mainScript->RunIsolated();
        RunFrames(5);
    }
    EXPECT_EQ(g_said, (std::vector<std::string>{"asked 8", "seen 5", "end"}));
}

TEST_F(GameManagerTest, InputThatWasUsedUpIsNotSeenAgain)
{
    Post(event::KeyPressed{X, false});
    // The next poll swallows the press and says so. Afterwards the key still counts as held, but
    // its press must not turn up a frame late.
    g_bInputReset = true;
    manager.PollInput();
    EXPECT_FALSE(g_inputState.IsTriggered(InputBit::Cancel));
    EXPECT_TRUE(g_inputState.swallowed);
    manager.PollInput();
    EXPECT_FALSE(g_inputState.IsTriggered(InputBit::Cancel));
    EXPECT_TRUE(g_inputState.IsHeld(InputBit::Cancel));
    EXPECT_FALSE(g_inputState.swallowed);
}

TEST_F(GameManagerTest, ATapOnTheThirdButtonStartsAutoModeAndOnlyAHoldSkips)
{
    const auto skips = [&](int frames) {
        while (frames-- > 0)
            manager.PollInput();
        UpdateSkipLevel();
        return g_nSkipLevel == SkipLevel::Forced;
    };
    g_settings.keyMap[10] = C;
    manager.ApplyKeySettings();
    Post(event::KeyPressed{C, false});
    EXPECT_FALSE(skips(1));
    EXPECT_EQ(g_inputState.actions, std::uint32_t{ActionBit::StartAuto});
    // 19 polls in all are still a tap and 24 are a hold; the limit lies in between. The action for
    // auto mode is there at the first poll already, not only when the key is let go.
    EXPECT_FALSE(skips(18));
    EXPECT_TRUE(skips(5));
    Post(event::KeyReleased{C});
    EXPECT_FALSE(skips(1));
}

// Who comes dashing into a talk lets go at some time, and then may skip.
TEST_F(GameManagerTest, AKeyFromBeforeSkipsNothingUntilItWasReleased)
{
    const auto skips = [&](int frames) {
        for (; frames > 0; --frames)
            manager.PollInput();
        UpdateSkipLevel();
        return g_nSkipLevel == SkipLevel::Forced;
    };
    g_settings.keyMap[10] = C;
    manager.ApplyKeySettings();
    for (const std::uint8_t key : {C, LeftControl})
    {
        Post(event::KeyPressed{key, false});
        manager.PollInput();
        // The 60 polls below are well beyond what makes a hold. A locked key stays locked through
        // a reset of the input as well; only a release, seen by a poll, makes the next press
        // count.
        LockHeldKeys();
        EXPECT_FALSE(skips(60));
        g_bInputReset = true; // as when something is loaded
        EXPECT_FALSE(skips(60));
        Post(event::KeyReleased{key});
        EXPECT_FALSE(skips(2));
        Post(event::KeyPressed{key, false});
        EXPECT_TRUE(skips(60));
        Post(event::KeyReleased{key});
        EXPECT_FALSE(skips(2));
    }
}

TEST_F(GameManagerTest, ClicksThatPiledUpWhileTheGameWasBusyAreDropped)
{
    for (int i = 0; i < 3; ++i)
    {
        Post(event::MousePressed{host::MouseButton::Left, {100, 100}});
        Post(event::MouseReleased{host::MouseButton::Left, {100, 100}});
    }
    g_bInputReset = true;
    manager.PollInput();
    // Six frames would be enough to hand out three presses and three releases one at a time.
    for (int frame = 0; frame < 6; ++frame)
    {
        manager.PollInput();
        EXPECT_FALSE(g_inputState.LeftClick()) << "frame " << frame;
    }
}

TEST_F(GameManagerTest, KeysFollowTheSettings)
{
    g_settings.keyMap[9] = Up;
    manager.ApplyKeySettings();
    Post(event::KeyPressed{Up, false});
    manager.PollInput();
    EXPECT_TRUE(g_inputState.IsTriggered(InputBit::Cancel));
}

// Whatever else it did, in the keys of now, in those of a fight, and at once when the player chooses.
TEST_F(GameManagerTest, AChosenKeyHasOneMeaning)
{
    // The poll after the release is needed, or the key would still be held when the next one is
    // asked for.
    const auto bitsOf = [&](std::uint8_t key) {
        Post(event::KeyPressed{key, false});
        manager.PollInput();
        const std::uint32_t bits = g_inputState.held[0];
        Post(event::KeyReleased{key});
        manager.PollInput();
        return bits;
    };
    FixedKeys keys{};
    keys[0][8] = Enter;
    keys[2][8] = Space;
    keys[0][11] = Tab;
    SetFixedKeys(keys);
    EXPECT_EQ(bitsOf(Space), std::uint32_t{InputBit::Decide});
    EXPECT_EQ(bitsOf(Tab), std::uint32_t{InputBit::Fourth});
    // A key chosen in the settings loses its fixed meanings: Space turns from decide to cancel,
    // and Tab as panic key gives no bit at all.
    g_settings.keyMap[9] = Space;
    g_settings.panicKey = Tab;
    manager.ApplyKeySettings();
    EXPECT_EQ(bitsOf(Space), std::uint32_t{InputBit::Cancel});
    EXPECT_EQ(bitsOf(Tab), 0u);
    // The exception: Enter keeps deciding although the settings menu takes it too.
    g_settings.settingsMenuKey = Enter; // as earlier versions allowed
    manager.ApplyKeySettings();
    EXPECT_EQ(bitsOf(Enter), std::uint32_t{InputBit::Decide}) << "somebody without a mouse can still answer menus";

    // New fixed keys do not override the choice either. Once the settings are back at their
    // defaults, both fixed meanings of Space return, from rows 2 and 1.
    keys[1][11] = Space;
    SetFixedKeys(keys);
    EXPECT_EQ(bitsOf(Space), std::uint32_t{InputBit::Cancel});
    g_settings = DefaultSettings();
    manager.ApplyKeySettings();
    EXPECT_EQ(bitsOf(Space), std::uint32_t{InputBit::Decide | InputBit::Fourth});
}

TEST_F(GameManagerTest, MouseAndKeysTakeTheLeadInTurn)
{
    Post(event::MouseMoved{{90, 100}});
    manager.PollInput();
    EXPECT_FALSE(g_inputState.mouseActive) << "it lies where the window has opened";
    Post(event::MouseMoved{{100, 100}});
    manager.PollInput();
    EXPECT_TRUE(g_inputState.mouseActive);
    Post(event::KeyPressed{Up, false});
    manager.PollInput();
    EXPECT_FALSE(g_inputState.mouseActive);

    Post(event::KeyReleased{Up});
    Post(event::MouseMoved{{101, 100}});
    // A move of one pixel gives the mouse the lead for 128 polls; the 129th without another move
    // takes it away.
    for (int frame = 0; frame < 128; ++frame)
    {
        manager.PollInput();
        EXPECT_TRUE(g_inputState.mouseActive) << frame;
    }
    manager.PollInput();
    EXPECT_FALSE(g_inputState.mouseActive) << "it has rested too long";

    // A negative position is reported as -1, and such a move does not give the mouse the lead.
    Post(event::MouseMoved{{-5, 100}});
    manager.PollInput();
    EXPECT_EQ(g_inputState.mouseX, -1);
    EXPECT_FALSE(g_inputState.mouseActive);
}

TEST_F(GameManagerTest, AClosedSceneIsOnlySkippedAsAWhole)
{
    AddScripts({{"Main.txt", "marker 1\n    Wait(1000, 2)\nmarker 7\n    AddMessage(\"behind\")"}});
    ASSERT_TRUE(manager.LoadScript("Main", 1));
    RunFrames(1);
    // With input off, Z does not even count as held, and a wait of mode 2 would not yield to it
    // anyway. Cancel jumps to the marker in SkipBank instead and turns input on again.
    g_stateMap.m_mapInt[key::InputDisabled] = 1;
    g_stateMap.m_mapInt[key::SkipBank] = 7;
    Post(event::KeyPressed{Z, false});
    RunFrames(1);
    EXPECT_FALSE(g_inputState.IsHeld(InputBit::Decide)) << "the script takes no input";
    EXPECT_TRUE(g_said.empty());
    Post(event::KeyPressed{X, false});
    RunFrames(1);
    EXPECT_EQ(g_said, std::vector<std::string>{"behind"});
    EXPECT_EQ(g_stateMap.GetInt(key::InputDisabled), 0);
}

TEST_F(GameManagerTest, AKeyFromBeforeSkipsNoClosedSceneNorWhatFollowsIt)
{
    AddScripts({{"Main.txt", "marker 1\n    Wait(1000, 2)\nmarker 7\n    AddMessage(\"behind\")"}});
    ASSERT_TRUE(manager.LoadScript("Main", 1));
    Post(event::KeyPressed{LeftControl, false});
    manager.PollInput();
    LockHeldKeys();
    g_stateMap.m_mapInt[key::InputDisabled] = 1;
    g_stateMap.m_mapInt[key::SkipBank] = 7;
    RunFrames(5);
    EXPECT_TRUE(g_said.empty());
    g_stateMap.m_mapInt[key::InputDisabled] = 0;
    RunFrames(1);
    EXPECT_EQ(g_nSkipLevel, SkipLevel::None);
    g_stateMap.m_mapInt[key::InputDisabled] = 1;
    // The release gets a frame of its own: pressed again before a poll, the key would still look
    // held from before.
    Post(event::KeyReleased{LeftControl});
    RunFrames(1);
    Post(event::KeyPressed{LeftControl, false});
    RunFrames(1);
    EXPECT_EQ(g_said, std::vector<std::string>{"behind"});
}

TEST_F(GameManagerTest, KeepsWhatWasReadOfEveryScript)
{
    const auto addScripts = [this](const std::string& end) {
        AddScripts({{"A.txt", "marker 1\n    AddMessage(\"1\")\n    AddMessage(\"2\")" + end},
                    {"B.txt", "marker 1\n    AddMessage(\"3\")"}});
    };
    const auto hasRead = [](const char* script) {
        GetGameManager().LoadScript(script, 1);
        const auto& flags = g_mainScript->GetReadFlags();
        return std::ranges::count(flags, 1);
    };
    addScripts("");
    g_readFlags.Load();
    ASSERT_TRUE(manager.LoadScript("A", 1));
    RunFrames(1);
    manager.SetScriptBankFlag(3);
    manager.SaveReadFlags();

    g_readFlags.Load();
    const auto read = hasRead("A");
    EXPECT_GE(read, 2);
    EXPECT_EQ(hasRead("B"), 0);
    // Set by hand, as the earlier run of A ended with the wait word at Stopped.
    g_nWaitWord = WaitWord::Run;
    ASSERT_TRUE(manager.LoadScript("A", 1));
    RunFrames(1);
    EXPECT_TRUE(manager.GetScriptBankFlag(3));
    EXPECT_FALSE(manager.GetScriptBankFlag(4));

    // A third message changes the texts of A. Flags kept from the old texts could mark the wrong
    // ones as read, so they are dropped as a whole.
    addScripts("\n    AddMessage(\"new\")");
    manager.LoadScript("B", 1);
    EXPECT_EQ(hasRead("A"), 0) << "its texts have changed places";
}

TEST_F(GameManagerTest, CarriesOutWhatWasConfirmed)
{
    // Static, so that the lambdas can use it without a capture. It outlasts the test and therefore
    // has to be set to 0 here.
    static int done;
    done = 0;
    g_confirmedSteps = {{PendingConfirmation::ToTitle, [] { ++done; }}};
    const auto answer = [](bool isYes) {
        g_nControllerState = ControllerState::Confirming;
        g_pendingConfirmation = PendingConfirmation::ToTitle;
        g_checkWindowAnswer = isYes;
        CarryOutConfirmation();
        return done;
    };
    EXPECT_EQ(answer(false), 0);
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    EXPECT_EQ(answer(true), 1);
    EXPECT_EQ(g_pendingConfirmation, PendingConfirmation::None);
}

TEST_F(GameManagerTest, TheSceneStandsStillBehindItsSnapshot)
{
    struct CCounting final : CObject
    {
        void Update() override { ++m_nX; }
    };
    const auto add = [](std::uint32_t layer) {
        CObject* const object = RegisterObject(std::make_unique<CCounting>());
        object->m_nLayer = layer;
        return object;
    };
    const CObject* const picture = add(Layer::Scene);
    const CObject* const window = add(Layer::Ui);
    g_objectManager->FlushNewObjects();
    CObject snapshot;
    g_snap.Set(&snapshot);
    UpdateObjects();
    EXPECT_EQ(picture->m_nX, 0);
    EXPECT_EQ(window->m_nX, 1);
    // Also needed before snapshot goes out of scope, as g_snap was given its address.
    g_snap.Set(nullptr);
    UpdateObjects();
    EXPECT_EQ(picture->m_nX, 1);
}

TEST_F(GameManagerTest, ReturnsToTheTitle)
{
    AddScripts({{"Start.txt", "marker 0\n    AddMessage(\"title\")"}});
    g_pendingActionSteps = {{PendingAction::ToTitle, GoToTitle}};
    // From here on, places that belong to a running game get something in them, to be found empty
    // after the return.
    SetScriptFlag(1, 5);
    AddBacklogEntry(-1, -1, {}, "a line of the game that is left");
    manager.PushHistoryMark();
    static int purse;
    purse = 7;
    g_slotParts = {{"purse", nullptr, nullptr, nullptr, [] { purse = 0; }}};
    g_bSkipMode = g_bAutosaveRequested = true;
    // Only ToTitle has a step here, so this request falls back to the title. Until it is carried
    // out the script stands still, even when a frame runs.
    RequestAction(PendingAction::BacklogLine); // nobody can do that here
    EXPECT_EQ(g_nControllerState, ControllerState::PendingAction);
    RunFrames(1);
    EXPECT_TRUE(g_said.empty());
    CarryOutPendingAction();
    RunFrames(1);
    EXPECT_EQ(g_said, std::vector<std::string>{"title"});
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    EXPECT_EQ(purse, 0);
    EXPECT_EQ(GetScriptFlag(1), 0);
    EXPECT_TRUE(g_backlog.empty());
    EXPECT_TRUE(g_rollbackHistory.empty());
    EXPECT_FALSE(g_bSkipMode || g_bAutosaveRequested);
    // The fixture does not reset the slot parts, so the entry would reach into later tests.
    g_slotParts.clear();
}

// Who goes on later would only hear it again.
TEST_F(GameManagerTest, TheLastWordIsNotSaved)
{
    AddScripts({{"Farewell.txt", "marker 0\n    AddMessage(\"a\")"}});
    g_systemData.quitScript = {"Farewell.txt", 0};
    g_bAutosaveRequested = true;
    manager.Quit();
    EXPECT_TRUE(g_bQuitting);
    EXPECT_FALSE(g_bAutosaveRequested);
}

} // namespace
