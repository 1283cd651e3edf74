/*
 * Checks choices made by picture buttons, with keys, the mouse, a handler script and a replay.
 * PutButton makes the buttons, which must exist before Ask runs a story up to its SelectButton.
 * Step then plays one frame with the given keys and lets the story go on if the choice has ended.
 * The answer comes back in flag 0, and what the handler heard in the flags from 10 on.
 */
#include "adv/command/CommandFixture.h"
#include "adv/menu/choice/ChoiceRecord.h"
#include "adv/menu/choice/SelectButtonManager.h"
#include "game/ScriptWait.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/InputState.h"
#include "state/RollbackHistory.h"

namespace
{

// A story that asks with pictures and puts the answer plus 1000 into flag 0. Flag 10 + event is the object that the
// select handler last heard of.
class ChoiceCommands : public CommandFixture
{
protected:
    ~ChoiceCommands() override
    {
        g_inputState = {};
        g_scriptWaits.clear();
        g_rollbackHistory.clear();
        g_bReplayValues = false;
    }

    void Ask(const std::string& arguments, const std::string& handler = "")
    {
        // The 1000 tells an answer of 0 or below from no answer, which leaves the flag at 0. Extra
        // handler lines are appended to marker 2 and need its indentation of four spaces.
        const std::string source = "marker 1\n"
                                   "    SetScriptFlag(0, 1000 + SelectButton(\"\", 2, " +
                                   arguments +
                                   "))\n"
                                   "marker 2 Hear(event, object)\n"
                                   "    SetScriptFlag(10 + event, object)\n" +
                                   handler;
        for (const auto& [name, bytes] : sampledata::CompileScripts({{"Main.txt", host::ToUtf8(source)}}))
            m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
        OpenContent();
        // HasButtonChoiceEnded decides when UpdateWait may let the story continue.
        g_scriptWaits = {{WaitWord::ChoiceButtons, HasButtonChoiceEnded}};
        g_nControllerState = ControllerState::Play;
        g_mainScript->Load("Main.bin", g_contentPack.get());
        g_mainScript->JumpToMarker(1);
        // The first step brings the story to its question.
        Step();
        Step(); // new objects are updated from the next frame on
    }

    // A button covers 20 by 10 units from its corner, which the mouse positions in the tests rely
    // on.
    static void PutButton(int number, int x, int y, bool isEnabled = true)
    {
        Call("CreateObjectRect", {number, x, y, x + 20, y + 10, 255, 255, 255});
        Call("SetObjectButton", {number, "灯り", 1, isEnabled, 0});
    }

    static void Step(std::uint32_t keys = 0)
    {
        // The keys count for this one frame and are cleared before the story continues, so a later
        // step does not see them again.
        g_inputState.trigger[0] = keys;
        Run(1);
        g_inputState.trigger[0] = 0;
        UpdateWait();
    }

    // Gives -1000 while the story has no answer.
    static int GetAnswer() { return GetScriptFlag(0) - 1000; }
    // Event 0 tells which button received the focus.
    static int GetFocus() { return GetScriptFlag(10); }
};

} // namespace

TEST_F(ChoiceCommands, KeysLeadFromButtonToButton)
{
    //  1   2   3
    //    4
    //  5       6
    const Point places[] = {{10, 10}, {110, 10}, {210, 10}, {40, 50}, {10, 90}, {210, 90}};
    for (int i = 0; i < std::ssize(places); ++i)
        PutButton(i + 1, places[i].x, places[i].y);
    Ask("1");
    // Right from 3 wraps round to 1, while 4 is alone in its row and stays. Down from 1 goes to 5
    // straight below it and passes over 4, and Last stops at 5, not 6.
    const struct
    {
        int from;
        int move;
        int to;
    } cases[] = {
        {1, ChoiceMove::Right, 2}, {3, ChoiceMove::Right, 1},     {1, ChoiceMove::Left, 3},
        {1, ChoiceMove::Down, 5},  {5, ChoiceMove::Down, 1},      {3, ChoiceMove::Down, 6},
        {4, ChoiceMove::Right, 4}, {6, ChoiceMove::Left, 5},      {4, ChoiceMove::LeftMost, 1},
        {4, ChoiceMove::First, 1}, {4, ChoiceMove::RightMost, 3}, {4, ChoiceMove::Last, 5},
    };
    for (const auto& [from, move, to] : cases)
    {
        // Each case opens the choice anew, with the focus put on its starting button through the
        // default choice.
        g_choiceButtons->Release();
        g_stateMap.m_mapInt[key::DefaultChoice] = from;
        OpenButtonChoice();
        EXPECT_EQ(GetFocus(), from);
        g_choiceButtons->MoveFocus(move);
        EXPECT_EQ(GetFocus(), to) << from << " moves " << move;
    }
}

TEST_F(ChoiceCommands, EndWithAnAnswer)
{
    struct Case
    {
        const char* arguments;
        std::uint32_t key;
        int answer;
        int event;
        int object;
    };
    // The second argument admits cancelling. The fourth is a time limit, short enough to run out
    // within the steps below without a key.
    for (const Case& test :
         {Case{"7", InputBit::Decide, 7, 2, 7}, Case{"7, 1", InputBit::Cancel, ChoiceResult::Cancelled, 3, 0},
          Case{"7, 0, 0, 2", 0, ChoiceResult::TimeOut, 4, 0}})
    {
        SetScriptFlag(0, 0);
        // Cancelling and running out of time report object 0, so the flag starts at -1 to show
        // that the handler was really called.
        SetScriptFlag(10 + test.event, -1);
        PutButton(7, 10, 10);
        Ask(test.arguments);
        EXPECT_EQ(g_nWaitWord, WaitWord::ChoiceButtons);
        EXPECT_EQ(GetFocus(), 7);
        Step(test.key);
        Step();
        EXPECT_EQ(GetAnswer(), test.answer) << test.arguments;
        EXPECT_EQ(GetScriptFlag(10 + test.event), test.object) << test.arguments;
        EXPECT_FALSE(g_choiceButtons);
        EXPECT_EQ(GetScriptFlag(11), 7); // it has lost the focus
        // Lets the story of the next case start without a wait left over.
        g_nWaitWord = WaitWord::Run;
    }
}

TEST_F(ChoiceCommands, RefuseWhatCannotBeTaken)
{
    PutButton(7, 10, 10, false);
    Ask("7");
    Step(InputBit::Decide);
    // Cancelling was not admitted, so this key is refused just as deciding on the disabled button
    // is.
    Step(InputBit::Cancel);
    EXPECT_TRUE(g_choiceButtons);
    // Still 0 and not 1000 or so: SelectButton has not returned to the story.
    EXPECT_EQ(GetScriptFlag(0), 0);
}

TEST_F(ChoiceCommands, TheMouseChooses)
{
    PutButton(7, 10, 10);
    PutButton(8, 100, 10);
    g_inputState.mouseActive = true;
    Ask("7");
    // Button 7 is the default, but an active mouse that points at no button leaves all of them
    // without focus.
    EXPECT_FALSE(g_choiceButtons->HasFocus());
    g_inputState.mouseX = 105;
    g_inputState.mouseY = 15;
    Step();
    EXPECT_EQ(GetFocus(), 8);
    // Button 7 ends at 30 and button 8 starts at 100, so this click hits neither and the choice
    // stays open.
    g_inputState.mouseX = 60; // beside both
    g_inputState.mouseLeft = MouseButton::Pressed;
    Step();
    EXPECT_TRUE(g_choiceButtons);
    g_inputState.mouseX = 15;
    Step();
    g_inputState.mouseLeft = 0;
    Step();
    EXPECT_EQ(GetAnswer(), 7);
}

TEST_F(ChoiceCommands, AMouseThatRestsBesideThemGivesTheFocusBack)
{
    PutButton(7, 10, 10);
    PutButton(8, 100, 10);
    // The first pass names 7 as the button to begin with, the second names none with -1; only the
    // first has a focus to give back.
    for (const bool begins : {true, false})
    {
        g_inputState.mouseActive = true;
        g_inputState.mouseX = 60;
        Ask(begins ? "7" : "-1");
        EXPECT_FALSE(g_choiceButtons->HasFocus());
        g_inputState.mouseActive = false;
        Step();
        EXPECT_EQ(g_choiceButtons->HasFocus(), begins);
        // Closes the unanswered choice so that the next pass opens its own.
        CloseButtonChoice();
    }
}

// The handler hears of a key and ends the choice itself.
TEST_F(ChoiceCommands, TheirHandlerCanChoose)
{
    PutButton(7, 10, 10);
    PutButton(8, 100, 10);
    g_rollbackHistory.emplace_back();
    // IsMouseActive asks for a value that must stay out of the history, and the flag after
    // SetupSelectButtons shows whether the handler runs on once it has chosen.
    Ask("7", "    IsMouseActive()\n"
             "    if event == 8\n"
             "        SetupSelectButtons(8)\n"
             "        SetScriptFlag(1, 1)\n");
    // This key reaches the handler as event 8.
    Step(InputBit::Down);
    Step();
    EXPECT_EQ(g_rollbackHistory.back().values, std::vector{8}) << "a replay asks nothing else";
    EXPECT_EQ(GetAnswer(), 8);
    EXPECT_EQ(GetScriptFlag(1), 0); // nothing follows
}

// What it holds over a call is not what the story holds over the choice.
TEST_F(ChoiceCommands, TheirHandlerCalculatesForItself)
{
    PutButton(7, 10, 10);
    // The handler adds while the story is itself in the middle of 1000 + SelectButton, so a shared
    // intermediate value would spoil one of the sums.
    Ask("7", "    SetScriptFlag(20, 5 + GetScriptFlag(20))\n");
    Step(InputBit::Decide);
    Step();
    // Each call adds 5, so 10 proves at least two calls.
    EXPECT_GE(GetScriptFlag(20), 10);
    EXPECT_EQ(GetAnswer(), 7);
}

TEST_F(ChoiceCommands, AReplayAnswersAsThePlayerDid)
{
    PutButton(7, 10, 10);
    // The history holds a single answer, -1, which the story's question uses up without opening
    // the buttons.
    g_rollbackHistory.emplace_back().values = {-1};
    g_bReplayValues = true;
    g_nReplayValueIndex = 0;
    Ask("7");
    EXPECT_EQ(GetAnswer(), -1);
    EXPECT_FALSE(g_choiceButtons);
    // With the history used up, this question opens a real choice and returns 0 for now.
    EXPECT_EQ(Call("SelectButton", {"", 2, 7, 0, 0, 0}), 0); // none is left
    EXPECT_TRUE(g_choiceButtons);
}

TEST_F(ChoiceCommands, AHandlerThatWaitsOrAsksWithoutEndIsCutOff)
{
    PutButton(1, 0, 0);
    // Both commands stand in an endless loop: one waits, the other opens a choice inside the
    // handler of a choice.
    for (const std::string command : {"WaitScreenEffect()", "SelectButton(\"\", 2, 1, 0, 0, 0)"})
    {
        SetScriptFlag(1, 0);
        g_nWaitWord = WaitWord::Run;
        Ask("1, 0, 0, 0", "    while 1\n        SetScriptFlag(1, GetScriptFlag(1) + 1)\n        " + command + "\n");
        // The bounds leave the exact limit open: the loop must run for a while and must be
        // stopped.
        EXPECT_GT(GetScriptFlag(1), 10) << command;
        EXPECT_LT(GetScriptFlag(1), 1000) << command;
        CloseButtonChoice();
    }
}
