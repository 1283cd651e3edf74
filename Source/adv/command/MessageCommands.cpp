/*
 * Shows the story's messages and boxes and makes the script wait for them. Commands that change
 * the message first write it to the state map, then return in a replay, so that a replay rebuilds
 * the state without showing anything. In play they set the wait word, which decides what the
 * script waits for, and start the automatic counter again from 0. Whether a message is stored
 * under its key also steers later commands: added text joins it, or goes to the backlog alone.
 */
#include "adv/command/MessageCommands.h"

#include "adv/balloon/BalloonManager.h"
#include "adv/command/CommandShape.h"
#include "adv/command/PreloadCommands.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageRecord.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "host/dialog/Dialogs.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"
#include "ui/text/String.h"
#include "ui/widgets/MessageBox.h"
#include "ui/widgets/Notices.h"

namespace
{

constexpr int kRowOfSpeaker = -2; // the expression that the speaker has now

void OpenMessageWindow(int kind)
{
    g_stateMap.m_mapInt[key::WindowType] = kind;
    if (!g_bStateReplay)
        CreateMessageWindow(kind);
}

void CloseMessageWindow()
{
    g_stateMap.m_mapInt.erase(key::WindowType);
    // With the message gone from the state map, a following AddMessage writes to the backlog only.
    g_stateMap.m_mapString.erase(key::Message);
    if (!g_bStateReplay)
        CloseMessageScreen();
}

// In hundredths of a second.
int GetWindowFadeTime()
{
    // Multiplying before dividing keeps the fraction until the end: 16 frames give 80 / 3, so 26
    // hundredths, where 5 / 3 taken first would be cut to 1.
    return ScriptValueHook(ScaleWindowFrames(16) * 5 / 3);
}

void Message(int character, int row, std::string name, std::string text)
{
    DeleteLatestBalloon();
    // Resolved before anything is stored, so the record, the voice and the display below all work
    // with a real row and not with the marker -2.
    if (row == kRowOfSpeaker)
        row = FindStandingRow(character);
    StoreMessage(character, row, name, text);
    SetVoiceCharacters(text, row);
    if (g_bStateReplay)
    {
        // ShowMessage does not run in a replay, so the expression is brought into the stand
        // records here.
        ApplyExpressionToStandMaps(text, row, false);
        return;
    }
    g_nWaitWord = WaitWord::Message; // the text itself can change it
    g_nAutoCounter = 0;
    ShowMessage(character, row, name, text, TextKind::Message);
    g_bSkippingRead = g_settings.skipReadAutomatically && IsReadCheckDisabled();
}

void AddMessage(std::string text)
{
    // No message is open, as after ClearMessage or CloseMessageWindow: the text is kept for the
    // backlog, and the wait stays as it is.
    if (!g_stateMap.m_mapString.contains(key::Message))
    {
        StoreBacklogText(text);
        return;
    }
    const int row = g_stateMap.GetInt(key::Expression, -1);
    StoreMessageText(text);
    SetVoiceCharacters(text, row);
    if (g_bStateReplay)
    {
        ApplyExpressionToStandMaps(text, row, true);
        return;
    }
    // The text object can be absent although a message is recorded. Then only the record grows,
    // and the script does not wait for a page.
    if (g_messageText)
    {
        g_nWaitWord = WaitWord::Message;
        g_messageText->AppendText(text);
    }
    g_nAutoCounter = 0;
}

void ClearMessage()
{
    g_stateMap.m_mapString.erase(key::Message);
    if (g_bStateReplay)
        return;
    ResetMessageState();
    DeleteNameWindow();
    DeleteNameText();
    DeleteFace();
}

void EndMessage()
{
    StoreBacklogPlace();
    if (g_bStateReplay)
        return;
    // Waits for the page without bringing new text.
    g_nWaitWord = WaitWord::Message;
    g_nAutoCounter = 0;
}

void SetMessageRect(int x, int y, int width)
{
    // Only recorded: nothing here moves a window that is already open.
    g_stateMap.m_mapInt[key::MessageX] = x;
    g_stateMap.m_mapInt[key::MessageY] = y;
    g_stateMap.m_mapInt[key::MessageWidth] = width;
}

void ShowMessageBox(std::string text, bool isSystem)
{
    if (isSystem)
    {
        // The box of the system needs no wait word and leaves an open message box alone.
        host::MessageBox(text, g_systemData.title);
        return;
    }
    if (g_messageBox)
        g_messageBox->Close(); // one of another script: input only closes the last
    g_messageBox = RegisterObject(std::make_unique<CMessageBox>(text));
    g_nWaitWord = WaitWord::MessageBox;
}

void ShowNotice(std::string text, bool isWarning)
{
    ShowInfoMessage(text, isWarning ? Notice::Warning : Notice::Plain);
}

int IsForcedSkip()
{
    return ScriptValueHook(g_nSkipLevel == SkipLevel::Forced);
}

int IsReplay()
{
    return ScriptValueHook(g_bStateReplay);
}

int IsReplayLookahead()
{
    return ScriptValueHook(g_bLoadReplay);
}

// `time` in hundredths of a second; without one the player ends the wait as he turns a page.
void Wait(int time, int mode)
{
    g_nAutoCounter = 0;
    g_wait.kind = mode;
    g_wait.frames = HundredthsToFrames(time);
    // Tested after the conversion, so a time too short to give one frame also waits for a click,
    // just like 0.
    if (g_wait.frames > 0)
    {
        g_nWaitWord = WaitWord::Time;
        return;
    }
    WaitForClick();
}

} // namespace

void StopLookahead(std::string place)
{
    // Acts only in a replay that looks for the next choice; one with g_bLoadReplay set runs on.
    if (!g_bStateReplay || g_bLoadReplay)
        return;
    // From here on the same command counts as live play, so a caller that tests the flag after
    // this call goes on to show what it has.
    g_bStateReplay = false;
    g_nCurrentAction = CurrentAction::StoppedReplay;
    g_replayStop = place;
}

bool HasMessageBoxEnded()
{
    // No box counts as answered; otherwise a wait without one would never end.
    if (!g_messageBox)
        return true;
    const InputState& input = g_inputState;
    const bool isAnswered =
        input.LeftClick() || input.RightClick() || input.IsTriggered(InputBit::Decide | InputBit::Cancel);
    // Input is ignored until the box reports that it is open, so a click made before that cannot
    // answer it.
    if (!g_messageBox->IsOpen() || !isAnswered)
        return false;
    g_messageBox->Close();
    // Cleared so that the next ShowMessageBox does not close this box a second time.
    g_messageBox = nullptr;
    return true;
}

void AddMessageCommands()
{
    AddCommands({
        {5, Wait},
        {92, OpenMessageWindow},
        {93, CloseMessageWindow},
        {94, GetWindowFadeTime},
        {95, Message, preload::Message},
        {96, AddMessage, preload::AddMessage},
        {97, ClearMessage},
        {98, EndMessage},
        {99, SetMessageRect},
        {100, ShowMessageBox},
        {101, ShowNotice},
        {102, SetSwitch<key::ReadCheckDisabled, 0>},
        {103, SetSwitch<key::ReadCheckDisabled, 1>},
        {104, SetSwitch<key::SkipDisabled, 0>},
        {105, SetSwitch<key::SkipDisabled, 1>},
        {106, StopAutoMode},
        {107, StopSkipMode},
        {108, StopLookahead},
        {109, IsForcedSkip},
        {110, IsReplay},
        {111, IsReplayLookahead},
    });
}
