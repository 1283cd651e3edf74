/*
 * Runs a choice among script objects that are marked as buttons, looked up anew on the current
 * plane whenever they are needed. Update first settles the focus and then handles at most one
 * event: time-out, choice, cancelling or a key. End puts the result into m_result and register A
 * before the select handler hears of it. ReleaseWithResult then brings the main script back to its
 * waiting command, writes the register once more and releases the object. The scene notices the
 * end when g_choiceButtons is empty.
 */
#include "adv/menu/choice/SelectButtonManager.h"

#include "adv/menu/SystemCommand.h"
#include "adv/menu/choice/ChoiceRecord.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/ScriptObject.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Button.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace
{

using Buttons = std::vector<CScriptObject*>;

// In the order of their numbers.
Buttons GetButtons()
{
    Buttons buttons;
    for (const auto& [number, object] : GetCurrentPlaneObjects().objects)
        if (object && object->m_bButton)
            buttons.push_back(object.Get());
    return buttons;
}

// Null when no button has this number, even if an object that is not a button does.
CScriptObject* FindButton(int number)
{
    const Buttons buttons = GetButtons();
    const auto found = std::ranges::find(buttons, number, &CScriptObject::m_nId);
    return found != buttons.end() ? *found : nullptr;
}

// Where buttons lie along the way of a key (sideways or not), and across it.
int GetPlace(const CObject& object, bool isSideways)
{
    return isSideways ? object.GetX() : object.GetY();
}

int GetLength(const CObject& object, bool isSideways)
{
    return isSideways ? object.m_nWidth : object.m_nHeight;
}

// Edges that merely touch count as overlapping: 0 to 100 and 100 to 200 pass both tests, as 0 <=
// 200 and 100 <= 100.
bool Overlap(const CObject& one, const CObject& other, bool isSideways)
{
    const int first = GetPlace(one, isSideways);
    const int second = GetPlace(other, isSideways);
    return first <= second + GetLength(other, isSideways) && second <= first + GetLength(one, isSideways);
}

struct Way
{
    bool isSideways;
    int sign;
};

// Must keep the order of ChoiceMove, since MoveFocus uses the distance from Left or from LeftMost
// as the index here. The sign tells whether the coordinate grows or shrinks that way.
constexpr Way kWays[] = {{true, -1}, {false, -1}, {true, 1}, {false, 1}}; // left, up, right, down

// The nearest line that way with a button beside this one, and on it the button that is shifted least.
CScriptObject* FindNext(const Buttons& buttons, const CScriptObject& from, Way way)
{
    const auto distance = [&](const CScriptObject* button) {
        // Positive only for what lies that way. Going left from x 300, a button at 100 gives (100
        // - 300) * -1 = 200, and one at 400 gives -100.
        return (GetPlace(*button, way.isSideways) - GetPlace(from, way.isSideways)) * way.sign;
    };
    // Zero can stand for "none yet", because only distances above zero are candidates.
    int nearest = 0;
    for (const CScriptObject* button : buttons)
        if (const int candidate = distance(button);
            candidate > 0 && (nearest == 0 || candidate < nearest) && Overlap(*button, from, !way.isSideways))
            nearest = candidate;
    if (nearest == 0)
        return nullptr;

    Buttons line;
    std::ranges::copy_if(buttons, std::back_inserter(line),
                         [&](const auto* button) { return distance(button) == nearest; });
    // The line holds at least the button that set the distance, so there is something to
    // dereference. On a tie the lower number wins, as the buttons are sorted by it.
    return *std::ranges::min_element(line, {}, [&](const CScriptObject* button) {
        return std::abs(GetPlace(*button, !way.isSideways) - GetPlace(from, !way.isSideways));
    });
}

// Behind the last one comes the farthest on the other side.
CScriptObject* FindNextOrWrap(const Buttons& buttons, CScriptObject& from, Way way)
{
    if (CScriptObject* const next = FindNext(buttons, from, way))
        return next;
    // Walks the opposite way until nothing follows. With buttons at x 0, 100 and 200 in a row,
    // going right from 200 finds none and walks back over 100 to 0. Each step lies strictly
    // farther, so the walk ends; a lone button returns itself.
    CScriptObject* farthest = &from;
    while (CScriptObject* const next = FindNext(buttons, *farthest, {way.isSideways, -way.sign}))
        farthest = next;
    return farthest;
}

CScriptObject* FindOutermost(const Buttons& buttons, Way way)
{
    // Turns the outermost place into the smallest value: going right, x 100 and 300 become -100
    // and -300, so 300 wins.
    const auto place = [&](const CScriptObject* button) { return GetPlace(*button, way.isSideways) * -way.sign; };
    const auto found = std::ranges::min_element(buttons, {}, place);
    return found != buttons.end() ? *found : nullptr;
}

} // namespace

// The focus starts at the default choice, or at the first button if none has that number. A
// negative default gives no focus at the start, but m_nLast still remembers the first button for
// the keys. While the mouse is active the focus is left to the pointer.
CSelectButtonManager::CSelectButtonManager()
    : m_bCancelable(g_stateMap.GetInt(key::ChoiceCancelable) && !g_stateMap.GetInt(key::MenuShown)),
      m_bTimed(g_stateMap.GetInt(key::ChoiceTimeLimit) != 0), m_nFramesLeft(g_stateMap.GetInt(key::ChoiceTimeLimit))
{
    const int first = g_stateMap.GetInt(key::DefaultChoice);
    CScriptObject* button = FindButton(first);
    if (const Buttons buttons = GetButtons(); !button && !buttons.empty())
        button = buttons.front();
    if (button)
        m_nLast = button->m_nId;
    m_bMouseBeside = first >= 0 && g_inputState.mouseActive;
    if (first >= 0 && !g_inputState.mouseActive)
        SetFocusTo(button);
}

void CSelectButtonManager::Update()
{
    // Only Finish can have left a result between two updates, because Update itself deals with
    // those that arise within it.
    if (m_result)
    {
        ReleaseWithResult();
        return;
    }
    if (CWaitHold::GetWordBelow() != WaitWord::ChoiceButtons) // another script has taken over
    {
        Release();
        return;
    }
    if (g_nControllerState != ControllerState::Play)
        return;
    const InputState& input = g_inputState;
    // A click looks for the button under the pointer even if the mouse was not active, so that the
    // click is judged below with the right focus.
    if (!g_focus && (input.mouseActive || input.LeftClick()))
        FocusUnderMouse();
    else if (IsFocusDue())
        SetFocusTo(FindButton(m_nLast));

    // When several things fall together, time-out comes before choosing, and choosing before
    // cancelling. The limit counts only updates in the Play state: a limit of 60 ends the choice
    // at the 60th of them.
    if (m_bTimed && --m_nFramesLeft < 1)
        End(Event::TimeOut, 0, ChoiceResult::TimeOut);
    else if (m_focus && (input.LeftClick() || input.IsTriggered(InputBit::Decide)))
        Choose();
    else if (m_bCancelable && (input.RightClick() || input.IsTriggered(InputBit::Cancel)))
    {
        End(Event::Cancelled, 0, ChoiceResult::Cancelled);
        PlaySystemSe(SystemSe::Cancel);
    }
    else if (input.IsTriggered(InputBit::Decide)) // the player has left the mouse
        MoveFocus(ChoiceMove::Default);
    else
        TellKeys();

    // The select handler may also have called Finish while it was being told of a key or of the
    // focus.
    if (m_result)
        ReleaseWithResult();
}

// The outermost moves need no focus to start from. The four steps do; without one they act like
// Default and return to the button that had the focus last.
bool CSelectButtonManager::MoveFocus(int move)
{
    const Buttons buttons = GetButtons();
    CScriptObject* button = FindButton(m_nLast);
    if (move >= ChoiceMove::LeftMost)
        button = FindOutermost(buttons, kWays[move - ChoiceMove::LeftMost]);
    else if (move >= ChoiceMove::Left && m_focus)
        button = FindNextOrWrap(buttons, *m_focus, kWays[move - ChoiceMove::Left]);
    SetFocusTo(button);
    PlaySystemSe(SystemSe::Cursor);
    return true;
}

void CSelectButtonManager::ClearFocus()
{
    // The member is emptied before the button is told, since that can run the select handler, and
    // a call back into this object must not find the old focus.
    const TObjectPointer<CScriptObject> button = m_focus;
    m_focus.Set(nullptr);
    if (button)
        button->SetFocus(false);
}

void CSelectButtonManager::SetFocusTo(CScriptObject* button)
{
    ClearFocus();
    m_bMouseBeside = false;
    if (!button)
        return;
    m_focus.Set(button);
    m_nLast = button->m_nId;
    button->SetFocus(true);
}

void CSelectButtonManager::FocusUnderMouse()
{
    const Buttons buttons = GetButtons();
    const auto isHit = [](const CScriptObject* button) {
        return GetGameManager().IsPointerInWindow() && button->HitTestPixel(g_inputState.mouseX, g_inputState.mouseY);
    };
    const auto hit = std::ranges::find_if(buttons, isHit);
    if (hit == buttons.end())
    {
        ClearFocus();
        m_bMouseBeside = g_stateMap.GetInt(key::DefaultChoice) >= 0;
    }
    else if (*hit != m_focus.Get())
    {
        // A button that already has the focus is left alone, or the sound and the focus events
        // would repeat at every update.
        PlaySystemSe(SystemSe::Cursor);
        SetFocusTo(*hit);
    }
}

void CSelectButtonManager::Choose()
{
    // A disabled button can have the focus but cannot be chosen; the choice simply goes on.
    if (!m_focus->m_bEnabled)
    {
        PlaySystemSe(SystemSe::Fail);
        return;
    }
    // Kept in a local variable because End clears the focus.
    const int number = m_focus->m_nId;
    End(Event::Chosen, number, number);
    PlaySystemSe(SystemSe::Select);
}

void CSelectButtonManager::End(Event event, int object, int result)
{
    ClearFocus();
    m_result = result;
    // Set before recording, so that a history point made there already holds the result.
    g_mainScript->m_nRegisterA = result;
    if (event == Event::Chosen)
        RecordResult();
    else
        ScriptValueHook(result);
    Tell(event, object);
}

// The first result stands, and a later call changes nothing. The handler is not told, as it is the
// one that calls. Register and record follow in ReleaseWithResult.
void CSelectButtonManager::Finish(int number)
{
    if (m_result)
        return;
    ClearFocus();
    m_result = number;
    m_bEndedByScript = true; // which is not where it asked from
}

void CSelectButtonManager::RecordResult()
{
    if (g_stateMap.GetInt(key::ChoiceAutosave))
        RecordChoice(*m_result);
    else
        ScriptValueHook(*m_result);
}

void CSelectButtonManager::Tell(Event event, int object)
{
    GetGameManager().JumpToSelectBank(static_cast<int>(event), object);
}

void CSelectButtonManager::TellKeys()
{
    const InputState& input = g_inputState;
    const std::pair<bool, Event> events[] = {
        {input.wheel > 0 && !g_focus, Event::WheelUp},    {input.wheel < 0 && !g_focus, Event::WheelDown},
        {input.IsTriggered(InputBit::Up), Event::Up},     {input.IsTriggered(InputBit::Down), Event::Down},
        {input.IsTriggered(InputBit::Left), Event::Left}, {input.IsTriggered(InputBit::Right), Event::Right},
    };
    // Only the first event that applies is told, so Up and Left pressed together give Up. Object 0
    // means that no button has the focus.
    const auto event = std::ranges::find(events, true, &std::pair<bool, Event>::first);
    if (event != std::end(events))
        Tell(event->second, m_focus ? m_focus->m_nId : 0);
}

// A moment to go back to, and for the backlog what there was to choose from.
void CSelectButtonManager::RecordChoice(int number)
{
    const std::string heading = g_stateMap.GetString(key::ChoiceButtonName);
    std::vector<OfferedAnswer> answers;
    for (const CScriptObject* button : GetButtons())
        answers.push_back(
            {GetObjectMap(GetCurrentPlane(), button->m_nId).GetString(key::ButtonName), button->m_nId == number});
    // Without a heading the backlog gets no line, but the history mark is still made. The line has
    // to come first, since it is numbered for the point that follows.
    if (!heading.empty())
        AddChoiceToBacklog(heading, answers);
    GetGameManager().PushHistoryMark();
}

// The select handler has left the script before the command that it waits in.
void CSelectButtonManager::ReleaseWithResult()
{
    // Goes back to the current label and runs the script from there, so that it stands in its
    // waiting command again.
    if (g_mainScript->JumpToLabel(g_mainScript->m_nCurrentLabel))
        g_mainScript->RunIsolated();
    // The script has just run and may have used the register, so the result is written again.
    g_mainScript->m_nRegisterA = *m_result;
    // A result from Finish is recorded only now that the script is back in its place. End has
    // already recorded the others.
    if (m_bEndedByScript)
        RecordResult();
    Release();
}

void OpenButtonChoice()
{
    CloseButtonChoice();
    g_choiceButtons.Set(RegisterObject(std::make_unique<CSelectButtonManager>()));
    GetSystemCommand().ClearFocus();
    // Update ignores input in any other state, so a choice opened during auto or skip mode would
    // not react.
    g_nControllerState = ControllerState::Play;
}

void CloseButtonChoice()
{
    if (g_choiceButtons)
        g_choiceButtons->Release();
}

void RebuildButtonChoice()
{
    if (g_nWaitWord != WaitWord::ChoiceButtons)
        return;
    for (CScriptObject* const button : GetButtons())
        button->SetFocus(false); // the one that had it when the game was saved
    OpenButtonChoice();
}

// More than a question: once the choice is gone, the call that finds this out also lets the script
// run on.
bool HasButtonChoiceEnded()
{
    if (g_choiceButtons)
        return false;
    g_stateMap.m_mapInt.erase(key::AtHistoryPoint);
    g_nWaitWord = WaitWord::Run; // auto and skip mode only go on behind the choice
    GetGameManager().SelectPlayState();
    return true;
}
