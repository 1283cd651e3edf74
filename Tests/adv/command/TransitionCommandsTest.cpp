/*
 * Runs the screen transitions and compares what is drawn, g_fillDraw, with what the state map
 * records for a saved game. Commands are called directly or from a compiled script, then frames
 * are run until g_activeTransition is empty. The tests also cover what a fade-in needs before it
 * uncovers the screen, replaying, and a transition that is started while another is running.
 */
#include "adv/command/CommandFixture.h"
#include "game/ScriptWait.h"
#include "game/party/BattleStatus.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/FieldRows.h"
#include "ui/Transition.h"

namespace
{

class TransitionCommands : public CommandFixture
{
protected:
    // Runs until it is over and says how many frames it took.
    static int Finish()
    {
        int frames = 0;
        // The limit ends the loop even if a transition never does; the callers' checks on the
        // count then fail.
        for (; g_activeTransition && frames < 1000; ++frames)
            Run(1);
        return frames;
    }
};

} // namespace

TEST_F(TransitionCommands, LeaveTheScreenAsTheyRecordIt)
{
    // An entry in the visual's map counts as something to show. Without it a fade-in could leave
    // the screen covered, as the next test has it.
    GetPlaneVisualMap().m_mapInt[key::Filter] = 0;
    See(0, 0); // what a cross-fade comes from
    int covers = 0;
    for (const CommandInfo& command : kStoryCommands)
    {
        if (command.id < 126 || command.id > 179)
            continue;
        std::vector<ScriptValue> arguments(command.GetKinds().size(), 0);
        arguments[0] = 10;
        for (const bool goesOn : {true, false})
        {
            // The last argument says whether the script goes on at once (1) or waits for the
            // effect (0).
            arguments.back() = int{goesOn};
            Call(command.name, arguments);
            EXPECT_TRUE(g_activeTransition) << command.name;
            EXPECT_EQ(TakeWait(), goesOn ? WaitWord::Run : WaitWord::Effect) << command.name;
            EXPECT_LE(Finish(), 8) << command.name;
            EXPECT_EQ(g_fillDraw.isOn, Recorded(key::FillDrawn) == 1) << command.name;
            // The colour is compared only while the fill is on, since it does not matter
            // otherwise.
            EXPECT_TRUE(!g_fillDraw.isOn || static_cast<int>(g_fillDraw.color) == Recorded(key::FillColor))
                << command.name;
        }
        covers += g_fillDraw.isOn;
    }
    EXPECT_EQ(covers, 23);
}

TEST_F(TransitionCommands, ACoveredScreenStaysSoWithNothingToShow)
{
    CBattleCommon::g_battleStatus.fieldMap = FieldMapNo::None;
    Call("FadeOut127", {0, 0});
    Call("GetVisual");
    // Asking for a visual, or zooming where there is none, must not count as having something to
    // show.
    Call("ZoomVisual", {0, 200, 200, 0, 0, 0});
    Call("FadeIn126", {0, 0});
    EXPECT_EQ(Recorded(key::FillDrawn), 1);

    void (*const things[])() = {
        [] { GetStandMap(0, 1); },
        [] { GetObjectMap(0, 1); },
        [] { GetObjectGroupMap(2, 1); },
        [] { GetPlaneVisualMap().m_mapInt[key::Filter] = 0; },
    };
    for (const auto& add : things)
    {
        // What the round before has added is removed, so that every entry has to uncover the
        // screen alone.
        for (const char* kind : {key::Stands, key::Objects, key::ObjectGroups, key::Visuals})
            g_stateMap.m_mapChild.erase(kind);
        add();
        Call("FadeOut127", {0, 0});
        Call("FadeIn126", {0, 0});
        // The loop variable is a reference into the array, so the difference is the entry's index.
        EXPECT_EQ(Recorded(key::FillDrawn), 0) << &add - things;
    }
}

TEST_F(TransitionCommands, AFilterDoesNotUncoverTheScreen)
{
    GetPlaneVisualMap().m_mapInt[key::Filter] = 0;
    Call("FadeOut127", {0, 0});
    Finish();
    Call("FilterScreen1", {0, 50, 0});
    EXPECT_TRUE(g_fillDraw.isOn);
    EXPECT_EQ(Recorded(key::FillDrawn), 1);
}

TEST_F(TransitionCommands, ReplayOnlyRecords)
{
    g_bStateReplay = true;
    Call("MosaicFadeOut150", {100, 0});
    EXPECT_FALSE(g_activeTransition);
    EXPECT_FALSE(g_fillDraw.isOn);
    // The colour is recorded although nothing is drawn, and there is no wait although the last
    // argument is 0.
    EXPECT_EQ(Recorded(key::FillColor), 0xFFFFFF);
    EXPECT_EQ(TakeWait(), WaitWord::Run);
}

TEST_F(TransitionCommands, NewerOnesLetTheRunningOneFinish)
{
    const std::string source = host::ToUtf8("FadeOut127(100, goOn: 1)\n"
                                            "FadeOut129(50, goOn: 1)\n" // ends it at once
                                            "MosaicFadeOut148(50, goOn: 1)\n"
                                            "SetScriptFlag(1, 1)\n");
    for (const auto& [name, bytes] : sampledata::CompileScripts({{"Test.txt", source}}))
        m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
    ASSERT_TRUE(g_mainScript->Load("Test.bin", OpenPack()));
    g_scriptWaits = {{WaitWord::Effect, HasEffectEnded}};

    int frames = 0;
    for (; !GetScriptFlag(1) && frames < 1000; ++frames)
    {
        // The wait is looked at before the frame runs, so a script whose effect has ended goes on
        // in that same frame.
        UpdateWait();
        Run(1);
    }
    // About 32 frames leave room for one transition of 50 but not for the 100 in full: the first
    // is cut short, the second is waited for. The mosaic is still running when the flag is set.
    EXPECT_NEAR(frames, 32, 2);
    EXPECT_TRUE(g_activeTransition);
    g_scriptWaits.clear();
}

TEST_F(TransitionCommands, AShakeHasAtLeastAPeriodOfOneFrame)
{
    for (const int period : {-1, 0, 1})
    {
        Call("ShakeScreenEx", {0, 1, 8, period, 0});
        EXPECT_EQ(Recorded(key::ShakePeriod), 1) << period;
    }
}
