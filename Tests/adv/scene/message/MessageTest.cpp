/*
 * Plays messages through the script commands and checks when they are typed, when they end and
 * what they leave in the records. Say runs command 95, which sets g_nWaitWord; RunUntil then lets
 * frames pass, with UpdateMessage reading the input and wait state, until the wait word is Run
 * again. Text, window, voice, state map and backlog are globals, so the fixture fills them before
 * each test and empties them afterwards. Times are counted in frames, 60 to a second.
 */
#include "adv/scene/message/Message.h"

#include "adv/command/MessageCommands.h"
#include "adv/menu/MenuManager.h"
#include "adv/scene/SceneSounds.h"
#include "adv/scene/message/NameWindow.h"
#include "adv/scene/message/SceneTextEvents.h"
#include "adv/scene/sound/Voice.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "state/Backlog.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/text/String.h"
#include "ui/widgets/MessageBox.h"

#include <functional>

namespace
{

// Runs while the program starts, before any test, so that FindCommand knows the message commands.
const bool g_isSignedUp = (AddMessageCommands(), true);

class MessageTest : public SceneSounds
{
protected:
    enum
    {
        Soriha = 0,
        Yomeli = 1,
    };

    MessageTest()
    {
        g_textEvents = std::make_unique<CSceneTextEvents>();
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(0);
        g_systemData = {};
        g_systemData.fontSizes[3] = g_systemData.fontSizes[8] = {20, 20, 0, 4};
        g_systemData.messageTextWidth = 600;
        g_systemData.backlogTextSize = 5;
        g_systemData.backlogNamePrefix = "<";
        g_systemData.backlogNameSuffix = ">";
        g_settings = DefaultSettings();
        g_settings.messageSpeed = 24;
        LoadRows(g_gameTables.voiceCharacters, "Soriha\t0\t-1\t1\nYomeli\t0\t-1\t0\n");
        // Expressions are numbers of rows in this table: 0 and 1 are the first character's normal
        // and smile, 2 is the second character's normal.
        LoadRows(g_gameTables.characters, "0\tnormal\t\t\t0\t0\t0\n0\tsmile\t\t\t0\t0\t0\n1\tnormal\t\t\t0\t0\t0\n");
        g_persistentTables.Reset();
        ResetStateMap();
        Call(92, {0});
        Run(60);
    }

    ~MessageTest() override
    {
        // Objects go first, while the managers and tables they may use are still there.
        g_objectManager->ReleaseAll();
        g_surfaceManager.reset();
        g_textEvents = std::make_unique<TextEvents>();
        g_persistentTables = {};
        g_systemData = {};
        g_stateMap.Clear();
        ClearBacklog();
        g_inputState = {};
        g_nWaitWord = WaitWord::Run;
        g_nControllerState = ControllerState::Play;
        g_bAutoMode = g_bFastForward = g_bStateReplay = false;
    }

    // Runs a command as a script would, with m_script as the caller, and gives back its result as
    // an integer.
    int Call(int id, std::vector<ScriptValue> arguments = {})
    {
        return FindCommand(id)->run(m_script, ScriptArgs(std::move(arguments))).GetInt();
    }

    void Say(const std::string& text) { Call(95, {Soriha, 0, "Soriha", text}); }

    // One frame after another, until it is so or a minute is over; the answer is their number.
    static int RunUntil(const std::function<bool()>& isSo)
    {
        int frames = 0;
        // The condition is asked before each frame, so the answer is 0 if it holds already, and
        // 3600 if it never comes true.
        for (; frames < 3600 && !isSo(); ++frames)
        {
            UpdateMessage();
            Run(1);
            // Input lasts one frame. A test that holds a key has to set it again each time, which
            // it can do inside the condition.
            g_inputState = {};
        }
        return frames;
    }

    static void Frames(int count)
    {
        // The condition counts down: for 3 it sees 3, 2 and 1, each followed by a frame, and stops
        // at 0. More than 3600 frames are cut off by RunUntil.
        RunUntil([&] { return count-- == 0; });
    }

    static void Click()
    {
        g_inputState.mouseLeft = MouseButton::Pressed;
        Frames(1);
    }

    static bool HasEnded() { return g_nWaitWord == WaitWord::Run; }
    // True at a stop within the text too, once everything up to there is typed.
    static bool IsTyped() { return g_messageText && g_messageText->IsComplete(); }

    CScript m_script;
};

TEST_F(MessageTest, FirstClickCompletesTheTypingSecondGoesOn)
{
    Say("灯台の灯りが消えた。");
    Frames(3);
    EXPECT_FALSE(IsTyped());
    Click();
    EXPECT_TRUE(IsTyped());
    EXPECT_FALSE(HasEnded());
    Click();
    EXPECT_TRUE(HasEnded());
    // The text goes with the message, but its window stays for the next one.
    EXPECT_FALSE(g_messageText);
    EXPECT_TRUE(g_messageWindow);

    // With this setting the click that would complete the typing ends the message as well.
    g_settings.advanceWhileTyping = 1;
    Say("灯台の灯りが消えた。");
    Frames(3);
    Click();
    EXPECT_TRUE(HasEnded());
}

TEST_F(MessageTest, PageStopWaitsInTheMiddleOfTheText)
{
    Say("灯台@pの灯り");
    EXPECT_EQ(g_nWaitWord, WaitWord::MessagePage);
    RunUntil(IsTyped);
    // The click at the stop doesn't end the message; it lets the typing go on with the rest.
    Click();
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    EXPECT_FALSE(IsTyped());
    RunUntil(IsTyped);
    EXPECT_EQ(g_messageText->GetLayout().GetPlainText(), "灯台の灯り");
    Click();
    EXPECT_TRUE(HasEnded());
}

TEST_F(MessageTest, AutoModeLeavesTimeToRead)
{
    g_nControllerState = ControllerState::Auto;
    Say("一二三四五六七八九十一二三四五六七八九十");
    RunUntil(IsTyped);
    // Each character counts 2 on top of a fixed 100, so 20 of them give 16 * 140 / 20 + 1 = 113
    // frames.
    EXPECT_EQ(RunUntil(HasEnded), 113);

    g_nControllerState = ControllerState::Play;
    // The mark @a lets this one message go on by itself although auto mode is off. Two characters
    // give 1664 / 20 + 1 = 84 frames.
    Say("灯台@a");
    RunUntil(IsTyped);
    EXPECT_EQ(RunUntil(HasEnded), 16 * 104 / 20 + 1);
}

TEST_F(MessageTest, SkippingPassesAMessageInEveryFrame)
{
    g_nSkipLevel = SkipLevel::Forced;
    Say("灯台の灯りが消えた。");
    EXPECT_TRUE(IsTyped());
    // Forced skipping shows the text complete at once and needs one frame to pass it; level 3
    // below takes six.
    EXPECT_EQ(RunUntil(HasEnded), 1);
    g_nSkipLevel = 3;
    Say("灯台の灯りが消えた。");
    EXPECT_EQ(RunUntil(HasEnded), 6);
}

TEST_F(MessageTest, HeldKeyLetsMessagesFlyPastAfterASecond)
{
    g_settings.holdToFastForward = 1;
    Say("灯台の灯りが消えた。");
    const int frames = RunUntil([] {
        // RunUntil clears the input after each frame, so the key is pressed anew here to count as
        // held.
        g_inputState.held[0] = InputBit::Decide;
        return HasEnded();
    });
    // The key has to be down for 60 frames; the message goes in the one after.
    EXPECT_EQ(frames, 61);
    EXPECT_TRUE(g_bFastForward);
}

TEST_F(MessageTest, InputThatIsMeantForOthersDoesNotTurnThePage)
{
    Say("灯台");
    RunUntil(IsTyped);
    // Set after the typing, since the next frame clears it. The second click is therefore stopped
    // by the menu state alone.
    g_inputState.swallowed = true;
    Click();
    EXPECT_FALSE(HasEnded());
    g_nControllerState = ControllerState::Menu;
    Click();
    EXPECT_FALSE(HasEnded());
}

TEST_F(MessageTest, TextThatEndsByItselfStaysForMore)
{
    Say("灯台の@e");
    RunUntil(HasEnded);
    // The script runs on, but the text has to stay, as command 96 adds to it.
    ASSERT_TRUE(IsTyped());
    Call(96, {"灯り"});
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    RunUntil(IsTyped);
    EXPECT_EQ(g_messageText->GetLayout().GetPlainText(), "灯台の灯り");
    // The records keep the control marks, which the laid out text drops, so that the message can
    // be built again from them.
    EXPECT_EQ(g_stateMap.GetString(key::Message), "灯台の@e灯り");
    EXPECT_STREQ(g_backlog.back().text, "<Soriha>@n灯台の@e灯り");
}

TEST_F(MessageTest, TextGoesOnWhenTheVoiceHasComeSoFar)
{
    AddFlat("Line.wav", 2 * kSecond, 1000);
    // The number behind @t is a place in the voice, in hundredths of a second: 0100 is reached
    // after about 60 frames.
    Say("@vLine灯台@t0100の灯り");
    EXPECT_EQ(g_nWaitWord, WaitWord::VoicePosition);
    EXPECT_NEAR(RunUntil([] { return g_nWaitWord == WaitWord::Message; }), 60, 4);

    Say("@vLine灯台@t0100の灯り");
    RunUntil(IsTyped);
    Click();
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    // Clicking the text on takes the voice along, to the 1000 milliseconds the text was waiting
    // for.
    EXPECT_NEAR(g_currentVoice->GetPosition(), 1000, 40);
}

TEST_F(MessageTest, WindowsStayAwayWhileTheStoryIsOnlyHeard)
{
    AddFlat("Line.wav", 2 * kSecond, 1000);
    g_settings.autoVoiceHidesText = 1;
    g_bAutoMode = true;
    Say("@vLine灯台の灯り");
    EXPECT_FALSE(g_messageWindow->IsAppearing());
    // Closing a menu brings the windows back, so it has to ask the same question as the message
    // did.
    CMenuManager::GetInstance().OnMenuClosed();
    EXPECT_FALSE(g_messageWindow->IsAppearing()) << "after a menu, too";
    g_bAutoMode = false;
    CMenuManager::GetInstance().OnMenuClosed();
    EXPECT_TRUE(g_messageWindow->IsAppearing());
}

TEST_F(MessageTest, TextWithoutAWindowIsOnlyHeardToo)
{
    AddFlat("Line.wav", 44100, 1000);
    g_settings.autoVoiceHidesText = 1;
    g_messageWindow->Release();
    for (const bool isAuto : {false, true})
    {
        g_bAutoMode = isAuto;
        Say("@vLine灯台の灯り");
        RunFrames(30);
        CMemorySurface screen(1280, 720);
        screen.Clear(0);
        // Moved to the corner, so that the text surely lies within the surface if it is drawn at
        // all.
        g_messageText->SetPos(0, 0);
        g_messageText->Draw(screen, 0, 0);
        const SurfaceLock lock(screen);
        // True if each pixel is still 0. The text must be invisible in auto mode and visible
        // without it, so a text that never shows fails too.
        EXPECT_EQ(std::all_of(screen.GetBits(), screen.GetBits() + 1280 * 720, std::logical_not()), isAuto);
    }
}

TEST_F(MessageTest, TextWithoutAWindowStandsAboveTheMiddle)
{
    g_messageWindow->Release();
    g_systemData.baseHeight = 720;
    // Counts odd heights, to make sure that the rounding of height / 2 is really tried: a height
    // of 45 counts as 22.
    int oddHeights = 0;
    for (const int size : {20, 21, 22, 23})
    {
        // Every size is replaced, whichever one the text uses.
        std::ranges::fill(g_systemData.fontSizes, SystemData::FontSize{size, size, 0, size % 4});
        Say("灯台の灯り");
        const int height = g_messageText->m_nHeight;
        oddHeights += height % 2;
        EXPECT_EQ(g_messageText->GetY(), g_nBaseScreenHeight / 2 - height / 2 - 20) << height;
    }
    EXPECT_GT(oddHeights, 0);
}

TEST_F(MessageTest, PlateStaysWhileTheSameOneSpeaks)
{
    Say("灯台");
    const CString* const name = g_nameText.Get();
    EXPECT_EQ(name->GetLayout().GetText(), "Soriha");
    Say("灯り");
    // The same name keeps the very same object, so the plate doesn't appear anew with each line.
    EXPECT_EQ(g_nameText.Get(), name);
    Call(95, {Yomeli, 2, "Yomeli", "帳面"});
    EXPECT_EQ(g_nameText->GetLayout().GetText(), "Yomeli");
    // A line without a speaker takes away both the name and its window.
    Call(95, {-1, -1, "", "夜になった。"});
    EXPECT_FALSE(g_nameText);
    EXPECT_FALSE(g_nameWindow);
}

TEST_F(MessageTest, RecordsTellWhatIsShown)
{
    g_stateMap.m_mapInt[key::QuickJumpId] = 4;
    g_stateMap.m_mapInt[key::QuickJumpCounter] = 17;
    EXPECT_EQ(g_persistentTables.nameKnown.Get(Soriha), 0);
    Say("ァ灯台");
    ASSERT_EQ(g_backlog.size(), 1u);
    EXPECT_EQ(g_backlog[0].character, Soriha);
    EXPECT_EQ(g_backlog[0].jumpId, 4);
    EXPECT_EQ(g_backlog[0].jumpCounter, 17);
    EXPECT_EQ(g_persistentTables.nameKnown.Get(Soriha), 1);
    // The mark @b keeps a line out of the backlog, but not out of the state map, or a save would
    // lose it.
    Say("@b秘密");
    EXPECT_EQ(g_backlog.size(), 1u);
    EXPECT_EQ(g_stateMap.GetString(key::Message), "@b秘密");

    // What comes back from a save is complete and waits for nobody.
    Call(95, {Soriha, 0, "Soriha", "灯台@pの灯り"});
    // Closing and rebuilding stands for saving and loading: only the state map carries the message
    // across.
    CloseMessageScreen();
    g_nWaitWord = WaitWord::Run;
    RebuildMessageScreen();
    EXPECT_TRUE(IsTyped());
    EXPECT_EQ(g_messageText->GetLayout().GetPlainText(), "灯台の灯り");
    EXPECT_TRUE(HasEnded());
}

TEST_F(MessageTest, MessageFromASaveGoesOnAsItWouldHave)
{
    AddFlat("Line.wav", kSecond, 1000);
    Say("灯台の@e");
    CloseMessageScreen();
    RebuildMessageScreen();
    Call(96, {"灯り@e"});
    // The added part has to wait and end as it would have without the save between.
    EXPECT_EQ(g_nWaitWord, WaitWord::MessageVoice);
    RunUntil(HasEnded);
    EXPECT_EQ(g_messageText->GetLayout().GetPlainText(), "灯台の灯り");

    // All of it is there, and the player has not read it.
    Say("@vLine灯台@t0050の灯り");
    CloseMessageScreen();
    RebuildMessageScreen();
    // Rebuilding the screen alone sets no wait; this call makes the message wait for the player
    // again.
    RebuildMessageWait();
    // Two seconds are longer than the voice, so neither it nor the @t inside the text may end the
    // message.
    Frames(120);
    EXPECT_EQ(g_messageText->GetLayout().GetPlainText(), "灯台の灯り");
    Click();
    EXPECT_TRUE(HasEnded());
}

TEST_F(MessageTest, ReplayWritesOnlyRecords)
{
    // One stand shows the first character, row 0, the other the second, row 2. The smile, row 1,
    // may change only the stand of the one who speaks.
    GetStandMap(0, 1).m_mapInt[key::Number] = 0;
    GetStandMap(0, 2).m_mapInt[key::Number] = 2;
    // During a replay no text object is made and nothing waits; only the state map and backlog are
    // written.
    g_bStateReplay = true;
    Say("灯台@hsmileだよ");
    EXPECT_FALSE(g_messageText);
    EXPECT_TRUE(HasEnded());
    EXPECT_EQ(GetStandMap(0, 1).GetInt(key::Number), 1);
    EXPECT_EQ(GetStandMap(0, 2).GetInt(key::Number), 2);
    // The added text must not set the expression back to the one the line began with.
    Call(96, {"ね"});
    EXPECT_EQ(GetStandMap(0, 1).GetInt(key::Number), 1);
    EXPECT_STREQ(g_backlog.back().text, "<Soriha>@n灯台@hsmileだよね");
    // An expression of -2 keeps the one that was set last, here the smile from the text.
    Call(95, {Soriha, -2, "Soriha", "うん"});
    EXPECT_EQ(g_stateMap.GetInt(key::Expression), 1);
}

TEST_F(MessageTest, AutoModeHearsOutWhoeverSpeaksDuringAWait)
{
    AddFlat("Line.wav", 4 * kSecond, 1000);
    g_nControllerState = ControllerState::Auto;
    SpeakLine("Line", Soriha, 100, 0, 100, false);
    Call(5, {0, 0});
    // The wait has no time of its own, so the voice decides: four seconds are 240 frames.
    EXPECT_NEAR(RunUntil(HasEnded), 4 * 60, 4);
}

TEST_F(MessageTest, SilencedSpeakerIsNotHeardFromElsewhere)
{
    AddFlat("Line.wav", kSecond, 1000);
    // This row names switch 0 where the fixture had -1, so the speaker can now be silenced.
    LoadRows(g_gameTables.voiceCharacters, "Soriha\t0\t0\t1\n");
    g_persistentTables.voiceSwitches.Resize(1, 1);
    Say("@l@vLine灯台");
    ASSERT_TRUE(g_currentVoice);
    // With @l the voice is played for no character, yet the switch of the speaker must still
    // count, as the second line shows.
    EXPECT_EQ(g_currentVoice->GetCharacter(), -1);
    // Released so that the last check can't find this voice instead of a new one.
    g_currentVoice->Release();

    g_persistentTables.voiceSwitches.Set(0, 0);
    Say("@l@vLine灯台");
    EXPECT_FALSE(g_currentVoice);
}

TEST_F(MessageTest, WaitWithoutATimeEndsWithAClick)
{
    Call(5, {0, 0});
    Frames(5);
    EXPECT_FALSE(HasEnded());
    CloseMessageScreen(); // saved and loaded
    RebuildMessageScreen();
    RebuildMessageWait();
    Frames(5);
    // The rebuilt wait must not take the lack of a time for a time that is over.
    EXPECT_FALSE(HasEnded() || HasMessageEnded());
    Click();
    EXPECT_TRUE(HasEnded());
    Call(5, {100, 2});
    EXPECT_EQ(g_nWaitWord, WaitWord::Time);
    // A time of 100 hundredths of a second is 60 frames.
    EXPECT_EQ(g_wait.frames, 60);
}

TEST_F(MessageTest, ABoxTakesThePlaceOfTheOneBefore)
{
    Call(100, {"かもめ亭", 0});
    // This pointer becomes empty when its box is released, so it can be asked after the box is
    // gone.
    const TObjectPointer<CMessageBox> first = g_messageBox;
    ASSERT_TRUE(first);
    Call(100, {"灯りの会", 0}); // by a script that runs beside the first
    Run(60);
    EXPECT_FALSE(first) << "nobody could click it away any more";
    EXPECT_TRUE(g_messageBox);
}

} // namespace
