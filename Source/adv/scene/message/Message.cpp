/*
 * Puts the objects of the message screen into the globals of Message.h, shows and hides them, and
 * takes them away again. ShowMessage clears the previous text, then lays the new one out either
 * alone or measured from the message window, so a window has to be there before it. Removal closes
 * an object and empties its pointer, so a successor can take the place while the old one still
 * fades. RebuildMessageScreen makes the screen from the state map alone, and RebuildMessageWait
 * then mends the wait that belongs to it.
 */
#include "adv/scene/message/Message.h"

#include "adv/scene/message/Choice.h"
#include "adv/scene/message/MessageRecord.h"
#include "adv/scene/message/ModeIcon.h"
#include "adv/scene/message/NameWindow.h"
#include "adv/scene/stand/Expression.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"

#include <algorithm>

namespace
{

constexpr int kNameSize = 8; // of the definition's character sizes
constexpr int kRaise = 20;   // pixels by which a text without window stands above the middle

// It fades away by itself, and its place is free for the next one.
void CloseAndForget(CObjectPointer& object)
{
    if (object)
        object->Close();
    object.Set(nullptr);
}

// A hidden face counts as none, so the name then takes the place meant for messages without a
// face.
bool HasFace()
{
    return g_currentFace && !g_stateMap.GetInt(key::FaceHidden);
}

CString* ShowText(std::uint32_t kind, const std::string& text, Point position, const TextFormat& format)
{
    return RegisterObject(std::make_unique<CString>(kind, text, position.x, position.y, format));
}

void ShowName(const std::string& name, const TextFormat& format)
{
    if (name.empty())
    {
        DeleteNameWindow();
        DeleteNameText();
        return;
    }
    // Has to come first: it makes sure of a name window, from which the text's position is
    // measured.
    UpdateNameWindow();
    // 0 is the place beside a face, 1 the one without; the same index decides on centring.
    const int place = HasFace() ? 0 : 1;
    const std::string plate = g_systemData.namePlatePrefix + name + g_systemData.namePlateSuffix;
    Point position{g_nameWindow->GetX() + g_systemData.nameText[place].x,
                   g_nameWindow->GetY() + g_systemData.nameText[place].y};
    if (g_systemData.nameCentered[place])
    {
        const SystemData::FontSize& size = g_systemData.fontSizes[kNameSize];
        // Moves left by half the plate's width, counting each byte as half a character wide. With
        // 8 bytes and a width of 24 that is 8 * 24 / 4 = 48 pixels.
        position.x -= static_cast<int>(plate.size()) * size.width / 4;
        position.y -= size.height / 2;
    }
    if (g_nameText && g_nameText->GetLayout().GetText() == name &&
        position == Point{g_nameText->GetX(), g_nameText->GetY()})
        return;
    DeleteNameText();
    g_nameText = ShowText(TextKind::Name, plate, position, format);
    g_nameText->SetHidden(CNameWindow::IsNameHidden());
}

// Without a window the text stands where the script wants it, or in the middle of the screen.
CString* ShowTextAlone(std::uint32_t kind, const std::string& text, TextFormat format)
{
    // The presence of the width, not its value, tells that the script has given a place.
    if (g_stateMap.m_mapInt.contains(key::MessageWidth))
    {
        format.width = g_stateMap.GetInt(key::MessageWidth);
        return ShowText(kind, text, {g_stateMap.GetInt(key::MessageX), g_stateMap.GetInt(key::MessageY)}, format);
    }
    format.width = g_systemData.messageWidth;
    format.isCentered = true;
    // The height is known only once the text exists, so it is made at y 0 and moved afterwards. On
    // a screen 720 high, a text of 60 goes to 360 - 30 - 20 = 310.
    CString* const shown = ShowText(kind, text, {(g_nBaseScreenWidth - format.width) / 2, 0}, format);
    shown->SetY(g_nBaseScreenHeight / 2 - shown->m_nHeight / 2 - kRaise);
    return shown;
}

} // namespace

bool IsMessageOnlyHeard()
{
    // Holds only once the text exists and its voice has started, so ShowMessage asks after it has
    // made the text.
    return g_settings.autoVoiceHidesText && g_bAutoMode && g_messageText &&
           g_messageText->GetLayout().HasStartedVoice();
}

void ShowMessage(int character, int row, const std::string& name, const std::string& text, std::uint32_t kind)
{
    ResetMessageState();
    // A face of the same row stays, instead of fading out and in again between two messages.
    if (g_currentFace && g_currentFace->m_nId != row)
        DeleteFace();
    TextFormat format{
        .width = g_systemData.messageTextWidth, .color = GetCharTextColorNo(character), .character = character};
    if (!g_messageWindow)
    {
        g_messageText = ShowTextAlone(kind, text, format);
        if (IsMessageOnlyHeard())
            g_messageText->Vanish();
        return;
    }
    // The face comes before the name, because ShowName asks HasFace where plate and text belong.
    ShowFaceForStand(row, kind);
    const Point start = g_systemData.messageText;
    g_messageText =
        ShowText(kind, text, {g_messageWindow->GetX() + start.x, g_messageWindow->GetY() + start.y}, format);
    ShowName(name, format);
    if (!IsMessageOnlyHeard())
    {
        // An earlier message that was only heard may have left the windows hidden.
        ShowStoryWindows(true);
        return;
    }
    g_messageText->Vanish();
    if (g_nameText)
        g_nameText->Vanish();
    ShowStoryWindows(false);
}

void WaitForClick()
{
    // An empty text stands in for a missing one: without any, HasMessageEnded would call the wait
    // over.
    if (!g_messageText)
        g_messageText = ShowText(TextKind::Message, "", {}, {});
    g_messageText->TakeVoice();
    g_nWaitWord = WaitWord::Message;
}

void ResetMessageState()
{
    // The holder is told while the text is still in its place, and is forgotten right after.
    if (g_messageHolder)
        g_messageHolder->OnMessageEnded();
    g_messageHolder = nullptr;
    CloseAndForget(g_messageText);
    std::ranges::for_each(g_messageLines, CloseAndForget);
    CloseAndForget(g_choiceMenu);
}

void CreateMessageWindow(int kind)
{
    // A window that is already there stays, even if its kind is another; to change the kind,
    // delete it first.
    if (!g_messageWindow)
        g_messageWindow = RegisterObject(std::make_unique<CMessageWindow>(kind));
}

void UpdateNameWindow()
{
    const bool hasFace = HasFace();
    // Remade only when the face has come or gone and the two places differ. Deleting empties the
    // pointer, so the check below makes the new window.
    if (g_nameWindow && g_nameWindow->HasFace() != hasFace &&
        CNameWindow::GetPlace(true) != CNameWindow::GetPlace(false))
        DeleteNameWindow();
    if (!g_nameWindow)
        g_nameWindow = RegisterObject(std::make_unique<CNameWindow>(hasFace));
}

void DeleteMessageWindow()
{
    CloseAndForget(g_messageWindow);
}

void DeleteNameWindow()
{
    CloseAndForget(g_nameWindow);
}

void DeleteNameText()
{
    CloseAndForget(g_nameText);
}

void DeleteFace()
{
    CloseAndForget(g_currentFace);
}

void CloseMessageScreen()
{
    DeleteMessageWindow();
    ResetMessageState();
    DeleteNameWindow();
    DeleteNameText();
    DeleteFace();
}

void RebuildMessageScreen()
{
    // The window comes first, since ShowMessage lays the text out by it. The entry's presence
    // counts, as 0 is a valid kind.
    if (g_stateMap.m_mapInt.contains(key::WindowType))
        CreateMessageWindow(g_stateMap.GetInt(key::WindowType));
    const std::string text = g_stateMap.GetString(key::Message);
    if (text.empty() || IsMessageInBalloon())
        return;
    ShowMessage(g_stateMap.GetInt(key::Character, -1), g_stateMap.GetInt(key::Expression, -1),
                g_stateMap.GetString(key::Name), text, TextKind::Complete);
    g_messageText->GoOnAsMessage();
}

void RebuildMessageWait()
{
    // IsWaitOver ends a wait for a voice position as soon as no voice plays, so the wait changes
    // to the one that would have followed it, unless that is Run. In the other case a click was
    // awaited without a message, and WaitForClick makes the empty text again.
    if (g_messageText && g_nWaitWord == WaitWord::VoicePosition && g_wait.returnWord != WaitWord::Run)
        g_nWaitWord = g_wait.returnWord;
    else if (g_nWaitWord == WaitWord::Message && g_stateMap.GetString(key::Message).empty())
        WaitForClick();
}

void SetShown(const CObjectPointer& object, bool isShown)
{
    if (object)
        isShown ? object->Show() : object->Hide();
}

void ShowStoryWindows(bool isShown)
{
    if (g_showBalloons)
        g_showBalloons(isShown);
    SetShown(g_messageWindow, isShown);
    SetShown(g_messageText, isShown);
    SetShown(g_nameWindow, isShown);
    SetShown(g_nameText, isShown);
    SetShown(g_currentFace, isShown);
    for (const auto& line : g_messageLines)
        SetShown(line, isShown);
}
