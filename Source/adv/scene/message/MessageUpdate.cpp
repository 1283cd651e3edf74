// How a message waits, and what ends its wait.

#include "adv/scene/message/Message.h"

#include "adv/scene/Mascot.h"
#include "adv/scene/message/MessageWindow.h"
#include "adv/scene/message/TimeGauge.h"
#include "adv/scene/sound/Voice.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"
#include "ui/widgets/Button.h"

#include <utility>

namespace
{

constexpr int kFramesUntilFastForward = 60;
constexpr int kReadingTimeOfNothing = 50;
constexpr int kLineGap = 2; // pixels between a line of text and the rule below it

int g_heldFrames = 0;
int g_skippedFrames = 0;
const GlobalState kState(g_heldFrames, g_skippedFrames);

// A text that started no voice of its own is not held up by one playing from elsewhere.
bool HasVoice()
{
    return g_messageText && g_messageText->GetLayout().HasStartedVoice() && g_currentVoice;
}

bool IsLeftClick()
{
    return g_inputState.LeftClick() && !IsMouseOnMascot();
}

bool IsAnyClick()
{
    return IsLeftClick() || g_inputState.RightClick() || g_inputState.MiddleClick();
}

void LeaveMode(bool& mode, int state)
{
    mode = false;
    // Any other controller state is left alone; only this mode's own state gives way to Play.
    if (g_nControllerState == state)
        g_nControllerState = ControllerState::Play;
}

void UpdateFastForward()
{
    const bool isMouseHeld = g_inputState.mouseLeft & (MouseButton::Pressed | MouseButton::Held) && !IsMouseOnMascot();
    // A negative x rules out the mouse, but not the key.
    const bool isHeld = (g_inputState.mouseX >= 0 && isMouseHeld) || g_inputState.IsHeld(InputBit::Decide);
    g_heldFrames = isHeld && g_settings.holdToFastForward && !g_bPlayOnly ? g_heldFrames + 1 : 0;
    // The 61st held frame is the first to count, and a single frame without the press starts again
    // from 0.
    g_bFastForward = g_heldFrames > kFramesUntilFastForward;
}

// Each line of text gets its rule when it begins to be typed.
void RuleLines()
{
    if (!g_messageText || !g_messageWindow || !g_messageWindow->IsShown())
        return;
    const int typedLine = g_messageText->GetTypingLine();
    // Goes through all lines up to the typed one, as several may have begun since the last frame.
    // Lines that have their rule keep it, and those beyond the array get none.
    for (int line = 0; line <= typedLine && line < static_cast<int>(g_messageLines.size()); ++line)
    {
        const int bottom = g_messageText->GetLineBottom(line);
        if (bottom >= 0 && !g_messageLines[line])
            g_messageLines[line] = RegisterObject(std::make_unique<CMessageLine>(*g_messageWindow, bottom + kLineGap));
    }
}

bool IsAutoOver()
{
    // A MessageAuto wait runs on the timer even outside auto mode.
    if (g_nControllerState != ControllerState::Auto && g_nWaitWord != WaitWord::MessageAuto)
        return false;
    // Time counts only from the moment the text is complete, or when there is none.
    if (!g_messageText || g_messageText->IsComplete())
        ++g_nAutoCounter;
    if (g_nControllerState == ControllerState::Auto && g_settings.autoTimeGauge && g_nAutoCounter > 0 && !g_autoGauge)
        g_autoGauge = RegisterObject(std::make_unique<CTimeGauge>(CTimeGauge::Mode::Auto, GetAutoDelay()));
    // The counter runs on during the voice, so if the delay is already over, the message goes on
    // as soon as the voice ends.
    const bool isOver = g_nAutoCounter >= GetAutoDelay() && (g_settings.autoIgnoresVoice || !HasVoice());
    if (isOver && g_autoGauge)
        g_autoGauge->Fill();
    return isOver;
}

bool IsSkipped()
{
    // The higher the level, the fewer frames pass: a level 3 below Forced lets every third call
    // through, Forced itself each one. Without skipping the counter stands still.
    if (g_nSkipLevel == SkipLevel::None || ++g_skippedFrames < SkipLevel::Forced - g_nSkipLevel)
        return false;
    g_skippedFrames = 0;
    return true;
}

bool IsAskedToGoOn()
{
    // This holds back fast-forwarding too, not only a fresh press.
    if (g_focus || g_inputState.swallowed)
        return false;
    return IsLeftClick() || g_inputState.IsTriggered(InputBit::Decide) || g_inputState.wheel < 0 || g_bFastForward;
}

bool IsWaitOver()
{
    if (g_nWaitWord == WaitWord::VoicePosition)
    {
        const int target = g_wait.voicePosition;
        // A target of 0 or less waits for the end of the voice.
        return !g_currentVoice || (target > 0 && g_currentVoice->GetPosition() > target);
    }
    return g_nWaitWord == WaitWord::MessageVoice && (!g_messageText || (g_messageText->IsComplete() && !HasVoice()));
}

// The text's part of going on. True when nothing of it is left.
bool AdvanceAfterWait(CString& text)
{
    // The first request only completes a text still being typed, and the wait stays, unless the
    // setting lets the same request go on as well.
    if (!text.IsComplete())
    {
        text.ShowAll();
        if (!g_settings.advanceWhileTyping)
            return false;
    }
    if (g_nWaitWord == WaitWord::VoicePosition)
    {
        // The voice jumps ahead to where the rest of the text belongs, but is not taken back when
        // it is already past that.
        if (g_currentVoice && g_currentVoice->GetPosition() < g_wait.voicePosition)
            g_currentVoice->Seek(g_wait.voicePosition);
        g_nWaitWord = g_wait.returnWord;
    }
    else if (g_nWaitWord == WaitWord::MessagePage)
    {
        g_nWaitWord = WaitWord::Message;
    }
    return !text.Continue();
}

void Advance()
{
    // Reset even when the text was merely completed, so auto mode leaves the full delay after it.
    g_nAutoCounter = 0;
    if (g_messageText)
    {
        if (!AdvanceAfterWait(*g_messageText))
            return;
        // After this wait the script runs on while the text stays on the screen.
        const bool staysForMore = g_nWaitWord == WaitWord::MessageVoice;
        const bool hasEnded = g_nWaitWord & (WaitWord::Message | WaitWord::MessageAuto);
        // The exchange uses the request up, so it gives one history mark. It is tested last, so
        // other waits leave it pending.
        if ((hasEnded || staysForMore) && std::exchange(g_stateMap.m_mapInt[key::AddChoicePoint], 0))
            GetGameManager().PushHistoryMark();
        if ((hasEnded || staysForMore) && !g_settings.keepVoiceOnAdvance)
            StopCurrentVoice();
        if (hasEnded)
        {
            g_stateMap.m_mapInt.erase(key::AtHistoryPoint);
            ResetMessageState();
            DeleteNameText();
            DeleteFace();
            // Without this, RebuildMessageScreen would bring the finished message back.
            g_stateMap.m_mapString.erase(key::Message);
        }
    }
    g_nWaitWord = WaitWord::Run;
}

} // namespace

void UpdateMessage()
{
    constexpr int story = ControllerState::Play | ControllerState::Auto | ControllerState::Skip;
    constexpr int messageWaits = WaitWord::Message | WaitWord::MessagePage | WaitWord::MessageAuto |
                                 WaitWord::MessageVoice | WaitWord::VoicePosition;
    // Such a press only ends the skipping; the message does not go on in the same frame.
    if (g_bSkippingRead && (IsAnyClick() || g_inputState.anyTrigger))
    {
        g_bSkippingRead = false;
        return;
    }
    // Runs before the waits are checked, so a press held from one message into the next keeps its
    // count.
    UpdateFastForward();
    RuleLines();
    if (!(g_nControllerState & story) || !(g_nWaitWord & messageWaits))
        return;
    // The request stays until a plain message wait comes, and is used up there.
    if (g_nWaitWord == WaitWord::Message && std::exchange(g_bAutosaveRequested, false))
        GetGameManager().AutoSave();

    // Both count frames and so are asked every time; inside the condition below, the first could
    // keep the second from counting.
    const bool isAutoOver = IsAutoOver();
    const bool isSkipped = IsSkipped();
    if (isAutoOver || isSkipped || IsAskedToGoOn() || IsWaitOver())
        Advance();
}

void StopAutoMode()
{
    LeaveMode(g_bAutoMode, ControllerState::Auto);
}

void StopSkipMode()
{
    LeaveMode(g_bSkipMode, ControllerState::Skip);
}

void UpdateMessageModes()
{
    const bool isFree = !g_focus; // otherwise a button has the player's input
    const bool isCancelled = isFree && (g_inputState.RightClick() || g_inputState.IsTriggered(InputBit::Cancel));
    // Any press ends skipping, while auto mode ends only by cancelling, so a left click there
    // still turns the page.
    const bool isStopped = isCancelled || (isFree && (IsAnyClick() || g_inputState.IsTriggered(InputBit::Decide)));
    if (g_nControllerState == ControllerState::Auto && isCancelled)
    {
        StopAutoMode();
        // Auto mode may have kept the windows away while the message was only heard.
        ShowStoryWindows(true);
        UseUpInput();
    }
    else if (g_nControllerState == ControllerState::Skip && isStopped)
    {
        StopSkipMode();
        UseUpInput();
    }
    else if (g_nControllerState == ControllerState::Skip && g_settings.skipReadOnly && !IsReadCheckDisabled())
    {
        StopSkipMode(); // from here on the story is new
    }
}

int GetAutoDelay()
{
    return GetAutoDelay(g_messageText ? g_messageText->GetLayout().GetReadingTime() : kReadingTimeOfNothing);
}

int GetAutoDelay(int readingTime)
{
    // At speed 12 a reading time of 50 gives 20 * 150 / 20 + 1 = 151 frames. At speed 32 only the
    // 1 is left, whatever the text.
    return (32 - g_settings.autoSpeed) * (readingTime + 100) / 20 + 1;
}

bool HasMessageEnded()
{
    return !g_messageText;
}
