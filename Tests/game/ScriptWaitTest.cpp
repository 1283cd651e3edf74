/*
 * Runs small compiled scripts frame by frame and checks when they wait, stop, run out of budget or
 * start again. Load compiles a source text into a temporary folder and opens that folder as the
 * content pack; Frame then refills the script's budget and calls UpdateWait. The outcome is read
 * from g_nWaitWord and from script flags that the scripts set through the test commands.
 */
#include "game/ScriptWait.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "game/TestCommands.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/StateMap.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

namespace
{

class ScriptWaitTest : public GameFixture
{
protected:
    ScriptWaitTest()
    {
        AddTestCommands();
        // Timed waits are the only kind registered here, so a script that waits for anything else
        // needs its own entry.
        g_scriptWaits = {{WaitWord::Time, HasTimePassed}};
        g_mainScript = std::make_unique<CScript>();
        g_nWaitWord = WaitWord::Run;
    }
    ~ScriptWaitTest() override { g_scriptWaits.clear(); }

    void Load(const std::string& source)
    {
        for (const auto& [name, bytes] : sampledata::CompileScripts({{"Main.txt", source}}))
            m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
        // Load may run several times in one test, so the pack is reset before the folder is opened
        // again.
        g_contentPack->Reset();
        ASSERT_TRUE(g_contentPack->OpenFolder(m_folder / ""));
        ASSERT_TRUE(g_mainScript->Load("Main.bin", g_contentPack.get()));
    }

    static void Frame()
    {
        g_mainScript->RefillBudget();
        UpdateWait();
    }

    TempFolder m_folder;
};

TEST_F(ScriptWaitTest, ScriptRunsFromWaitToWaitAndStopsAtItsEnd)
{
    // The first frame sets the flag and begins the wait, the second uses up one of its two frames,
    // and the third ends it and runs the rest of the script.
    Load("SetScriptFlag(1, 1)\nWait(2, 2)\nSetScriptFlag(1, 2)\n");
    Frame();
    EXPECT_EQ(GetScriptFlag(1), 1);
    Frame();
    EXPECT_EQ(GetScriptFlag(1), 1);
    Frame();
    EXPECT_EQ(GetScriptFlag(1), 2);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
}

TEST_F(ScriptWaitTest, LoopThroughLoadsUsesUpTheBudgetOfTheFrame)
{
    Load("SetScriptFlag(1, 1)\n");
    g_mainScript->RefillBudget();
    int loads = 0;
    // Loading must not refill the budget, or such a script would hold up the frame forever. The
    // limit of 5000 ends the test even then.
    while (loads < 5000 && g_mainScript->Execute()) // as when the command is a jump to its own script
        loads += g_mainScript->Load("Main.bin", g_contentPack.get());
    EXPECT_GT(loads, 50);
    EXPECT_LT(loads, 500);
    EXPECT_FALSE(g_mainScript->HasEnded());
    EXPECT_TRUE(g_mainScript->Execute()) << "it goes on in the next frame";
}

TEST_F(ScriptWaitTest, DamagedCountOfTextsDoesNotGrowTheNextSave)
{
    Load("SetScriptFlag(1, 1)\n");
    CMapData sound;
    g_mainScript->SaveState(sound);
    CMapData damaged = sound;
    // Claims 1073741824 texts. The count written after loading must match the sound save, not this
    // number.
    damaged.m_mapInt["文字列変数サイズ"] = 1 << 30;
    g_mainScript->LoadState(damaged);
    g_mainScript->SaveState(damaged);
    EXPECT_EQ(damaged.GetInt("文字列変数サイズ"), sound.GetInt("文字列変数サイズ"));
}

TEST_F(ScriptWaitTest, TimedWaitsCanBeCutShort)
{
    const auto press = [] { g_inputState.trigger[0] = InputBit::Decide; };
    const auto turnWheel = [] { g_inputState.wheel = -1; };
    const auto skip = [] { g_nSkipLevel = SkipLevel::Forced; };
    const struct
    {
        int mode;
        void (*action)();
        int frames;
    } cases[] = {
        {TimeWait::InputOrSkip, [] {}, 10}, {TimeWait::InputOrSkip, press, 1}, {TimeWait::InputOrSkip, turnWheel, 1},
        {TimeWait::InputOrSkip, skip, 1},   {TimeWait::SkipOnly, press, 10},   {TimeWait::SkipOnly, skip, 1},
        {TimeWait::Full, press, 10},        {TimeWait::Full, skip, 10},
    };
    for (const auto& row : cases)
    {
        Load("Wait(10, " + std::to_string(row.mode) + ")\n");
        // The previous row's script has run to its end, so the wait word must be set back before
        // the next one can start.
        g_nWaitWord = WaitWord::Run;
        Frame();
        // The wait has already begun in the frame before. Nothing resets the input between frames,
        // so one call is enough for the whole count.
        row.action();
        int frames = 0;
        for (; g_nWaitWord == WaitWord::Time; ++frames)
            Frame();
        EXPECT_EQ(frames, row.frames) << &row - cases;
        g_inputState = {};
        g_nSkipLevel = SkipLevel::None;
    }
}

TEST_F(ScriptWaitTest, EndlessLoopLetsTheGameGoOn)
{
    // There is no Wait in the loop, so only the budget can end the frame; the word stays Run and
    // the script goes on later.
    Load("var x = 0\nwhile 1 == 1\n    x++\n");
    Frame();
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST_F(ScriptWaitTest, ScriptStandsStillWhileASceneIsLoaded)
{
    Load("SetScriptFlag(1, 1)\n");
    g_nControllerState = ControllerState::Loading;
    Frame();
    EXPECT_EQ(GetScriptFlag(1), 0);
}

TEST_F(ScriptWaitTest, GameThatRestartsBeginsAnewInTheNextFrame)
{
    // The flag is counted up, not set, so a second run without cleared flags would show as 2.
    Load("marker 1\n    SetScriptFlag(1, GetScriptFlag(1) + 1)\n");
    g_systemData.restart = 1;
    g_systemData.startScript = {"Main", 1};
    Frame();
    Frame();
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_EQ(GetScriptFlag(1), 1);

    g_systemData.startScript.name = "Missing";
    Frame();
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
}

} // namespace
