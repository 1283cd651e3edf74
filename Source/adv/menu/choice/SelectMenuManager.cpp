/*
 * Runs the choice menu: takes answers and rules from the state map, gives each text an entry, and
 * turns input into a result in register A of the main script. While the entries open, early key
 * presses are kept and then replayed; after that the menu waits for a decision, closes its
 * entries, and releases itself when the last child is gone. m_entries is indexed by answer number
 * and may have gaps. m_nFocusIndex remembers the place of the focus even while m_focus is empty.
 */
#include "adv/menu/choice/SelectMenuManager.h"

#include "adv/menu/SystemCommand.h"
#include "adv/menu/choice/ChoiceRecord.h"
#include "adv/menu/choice/SelectMenu.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageWindow.h"
#include "adv/scene/sound/Voice.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/text/String.h"
#include "ui/widgets/Button.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace
{

constexpr int kTextMargins = 20; // left and right together

} // namespace

// Null when there are no choices or none with this number. The pointer leads into the state map
// and must not be kept beyond the life of that entry.
const std::string* CSelectMenuManager::FindChoiceText(int index)
{
    const CMapData* const choices = g_stateMap.FindChild(key::Choices);
    if (!choices)
        return nullptr;
    const auto text = choices->m_mapString.find(std::to_string(index));
    return text != choices->m_mapString.end() ? &text->second : nullptr;
}

void CSelectMenuManager::ReadFlags()
{
    m_bCancelable = !g_stateMap.GetInt(key::MenuShown) && g_stateMap.GetInt(key::ChoiceCancelable);
    m_nFramesLeft = g_stateMap.GetInt(key::ChoiceTimeLimit);
    // A limit of 0 or less means that the player has all the time he wants.
    m_bTimed = m_nFramesLeft > 0;
    if (IsChoiceWithoutAnswer())
        Trace("%s(%d): no answer of this choice can be taken, so the next press goes on as if the player had refused",
              g_mainScript->m_strName.c_str(), g_mainScript->m_nLine);
}

void CSelectMenuManager::Open()
{
    ReadFlags();
    m_state = State::Opening;
    // Keys that are already down now must not count as fresh presses in UpdateOpening.
    m_nHeld = g_inputState.held[0];
    LayoutEntries();
    // Needs the entries of the line before, among which it looks for one that can be taken.
    FocusDefault();
}

// A column in the middle of what the message window leaves free, as wide as the longest text.
void CSelectMenuManager::LayoutEntries()
{
    // Two passes are needed, because the place of the first entry depends on the number of answers
    // and on the widest text.
    const int pitch = g_systemData.choice.pitch;
    const int charWidth = GetFontSize(TextKind::Choice).width;
    int width = g_systemData.choice.minWidth;
    int height = 0;
    for (int index = 0; index < kMaxEntries; ++index)
    {
        if (const std::string* const text = FindChoiceText(index))
        {
            height += pitch;
            // Each byte counts as half a character's width: 12 bytes at a width of 24 need 12 * 24
            // / 2 + 20 = 164.
            width = std::max(width, static_cast<int>(text->size()) * charWidth / 2 + kTextMargins);
        }
    }

    // With the message window at y 500 and three answers at a pitch of 60, the column starts at
    // (500 - 180) / 2 = 160.
    const int room = g_messageWindow ? g_messageWindow->GetY() : g_nBaseScreenHeight - g_systemData.menuMargin;
    const int x = (g_nBaseScreenWidth - width) / 2;
    int y = (room - height) / 2;
    for (int index = 0; index < kMaxEntries; ++index)
    {
        // A missing number leaves no gap on the screen, but the entries after it keep their own
        // index as id.
        if (const std::string* const text = FindChoiceText(index))
        {
            AddEntry(
                std::make_unique<CSelectMenu>(index, *text, x, y, width, GetGameManager().GetScriptBankFlag(index)));
            y += pitch;
        }
    }
}

CSelectMenu* CSelectMenuManager::AddEntry(std::unique_ptr<CSelectMenu> entry)
{
    CSelectMenu* const added = RegisterChildObject(*this, std::move(entry));
    if (added)
    {
        // The id is the place in the table, and at() throws for one that lies outside it.
        m_entries.at(added->m_nId).Set(added);
        added->ShowWhenDue();
    }
    return added;
}

bool CSelectMenuManager::MatchesRegisteredChoices() const
{
    if (m_bPassed) // no entry of it has ever had the focus
        return false;
    for (int index = 0; index < kMaxEntries; ++index)
    {
        const std::string* const text = FindChoiceText(index);
        const CSelectMenu* const entry = m_entries[index].Get();
        // A text without an entry, or an entry without a text, is a mismatch as much as differing
        // words. Whether an answer is disabled is not compared; RefreshChoices sees to that.
        if (!text != !entry || (text && *text != entry->GetText()))
            return false;
    }
    return true;
}

void CSelectMenuManager::RefreshChoices()
{
    ReadFlags();
    for (const auto& entry : m_entries)
    {
        // An entry that is hidden and disabled, or shown and enabled, is already as it should be.
        if (!entry || entry->IsHidden() == IsChoiceDisabled(entry->m_nId))
            continue;
        if (entry->IsHidden())
        {
            entry->Show();
            continue;
        }
        if (entry == m_focus)
        {
            // FocusDefault only picks the next index. The entry there gets the focus later, in
            // UpdateWaiting.
            ClearFocus();
            FocusDefault();
        }
        entry->Hide();
    }
    m_state = State::Waiting;
}

void CSelectMenuManager::Refresh()
{
    for (const auto& entry : m_entries)
        if (entry)
            entry->Refresh();
}

void CSelectMenuManager::Show()
{
    if (HasEnded())
        return;
    for (const auto& entry : m_entries)
        if (entry && !IsChoiceDisabled(entry->m_nId))
            entry->Show();
    m_state = State::Opening;
}

void CSelectMenuManager::Hide()
{
    if (HasEnded())
        return;
    ClearFocus();
    for (const auto& entry : m_entries)
        if (entry)
            entry->Hide();
    m_state = State::Hidden;
}

void CSelectMenuManager::Close()
{
    if (m_state == State::Releasing)
        return;
    if (!g_settings.keepVoiceOnAdvance)
        StopCurrentVoice();
    // The entries are let go of here but live on as children while they fade out, which is why
    // Update waits until there are none left.
    for (auto& entry : m_entries)
    {
        if (entry)
            entry->Close();
        entry.Set(nullptr);
    }
    m_state = State::Releasing;
}

// Sets only the index and gives nothing the focus. If no answer can be taken, the index becomes 0
// and the result is false.
bool CSelectMenuManager::FocusDefault()
{
    const auto canBeTaken = [](const auto& entry) { return entry && !IsChoiceDisabled(entry->m_nId); };
    m_nFocusIndex = g_stateMap.GetInt(key::DefaultChoice);
    // The range is checked before the table is read, as the default may be negative.
    if (m_nFocusIndex >= 0 && m_nFocusIndex < kMaxEntries && canBeTaken(m_entries[m_nFocusIndex]))
        return true;
    const auto first = std::ranges::find_if(m_entries, canBeTaken);
    m_nFocusIndex = first != m_entries.end() ? (*first)->m_nId : 0;
    return first != m_entries.end();
}

// Goes in steps of the given sign until it leaves the table, so a start outside it fails at once.
// The index changes only on success.
bool CSelectMenuManager::FindIdleEntry(int first, int step)
{
    for (int index = first; index >= 0 && index < kMaxEntries; index += step)
    {
        if (m_entries[index] && m_entries[index]->IsIdle())
        {
            m_nFocusIndex = index;
            return true;
        }
    }
    return false;
}

bool CSelectMenuManager::MoveFocus(int move)
{
    using Self = CSelectMenuManager;
    // The order must match the values of ChoiceMove, for the move is the index. A move outside the
    // table counts as found and gives the focus back to its former place.
    static constexpr bool (Self::*kMoves[])() = {
        &Self::FocusDefault,  &Self::FocusLeft,  &Self::FocusUp,        &Self::FocusRight, &Self::FocusDown,
        &Self::FocusLeftmost, &Self::FocusFirst, &Self::FocusRightmost, &Self::FocusLast}; // by ChoiceMove

    const int former = m_nFocusIndex;
    ClearFocus();
    const bool isFound = move < 0 || move >= std::ssize(kMoves) || std::invoke(kMoves[move], this);
    if (!isFound || !m_entries.at(m_nFocusIndex))
    {
        // Only the index is restored. The focus stays cleared, so a caller that wants it back has
        // to take it again, as UpdateOpening does.
        m_nFocusIndex = former;
        return false;
    }
    TakeFocus(m_nFocusIndex);
    return true;
}

bool CSelectMenuManager::FocusAt(int x, int y)
{
    // Entries that are still fading or hidden cannot be hit.
    const auto isHit = [=](const auto& entry) { return entry && entry->IsIdle() && entry->HitTestRect(x, y); };
    const auto hit = std::ranges::find_if(m_entries, isHit);
    if (g_focus || hit == m_entries.end())
        return false;
    // Taking the focus again would restart the pulse and repeat the sound while the pointer rests
    // on the entry.
    if (*hit != m_focus)
        TakeFocus((*hit)->m_nId);
    return true;
}

void CSelectMenuManager::TakeFocus(int index)
{
    ClearFocus();
    m_nFocusIndex = index;
    GiveFocusBack();
    PlaySystemSe(SystemSe::Cursor);
}

// Without a sound, unlike TakeFocus, as the player has not moved anything.
void CSelectMenuManager::GiveFocusBack()
{
    m_bMouseBeside = false;
    m_focus = m_entries[m_nFocusIndex];
    if (m_focus)
        m_focus->SetFocus(true);
}

void CSelectMenuManager::ClearFocus()
{
    if (m_focus)
        m_focus->SetFocus(false);
    m_focus.Set(nullptr);
}

void CSelectMenuManager::Update()
{
    // The time also runs while the menu opens and while the controller is in another state, but
    // only UpdateWaiting acts on it.
    if (m_bTimed && m_nFramesLeft > 0)
        --m_nFramesLeft;
    if (m_state == State::Opening)
        UpdateOpening();
    else if (m_state == State::Waiting)
        UpdateWaiting();
    else if (m_state == State::Closing)
        Close();
    else if (m_state == State::Releasing && !HasChildren())
        Release();
}

void CSelectMenuManager::UpdateOpening()
{
    const std::uint32_t held = g_inputState.held[0];
    // Leaves the keys that are down now and were not at the last update: if Up was held and Down
    // joins it, only Down remains. If both are new, Up counts.
    if (const std::uint32_t pressed = held & ~std::exchange(m_nHeld, held) & (InputBit::Up | InputBit::Down))
        m_earlyMoves.push_back(pressed & InputBit::Up ? ChoiceMove::Up : ChoiceMove::Down);
    if (std::ranges::any_of(m_entries, [](const auto& entry) { return entry && entry->IsFading(); }))
        return;
    if (!g_inputState.mouseActive)
        MoveFocus(ChoiceMove::Default);
    // The list is emptied in any case, so moves are dropped when nothing has the focus. A move
    // that fails has cleared the focus, and it is taken again at the same place.
    for (const int move : std::exchange(m_earlyMoves, {}))
        if (m_focus && !MoveFocus(move))
            TakeFocus(m_nFocusIndex);
    m_state = State::Waiting;
}

void CSelectMenuManager::UpdateWaiting()
{
    // A script that has gone on meanwhile needs its result register for other things.
    if (g_nControllerState != ControllerState::Play || CWaitHold::GetWordBelow() != WaitWord::ChoiceMenu)
        return;
    const InputState& input = g_inputState;
    if (input.mouseActive || input.LeftClick())
    {
        // A pointer beside all entries takes the focus away, so that a click there chooses
        // nothing.
        m_bMouseBeside = !FocusAt(input.mouseX, input.mouseY);
        if (m_bMouseBeside)
            ClearFocus();
    }
    else if (IsFocusDue() && (!IsChoiceDisabled(m_nFocusIndex) || FocusDefault()))
        GiveFocusBack();

    // Time-out comes before a decision, and a decision before cancelling, if they fall together.
    if (m_bTimed && m_nFramesLeft < 1)
    {
        // The result is what the hook returns, not necessarily the constant passed to it.
        End(ScriptValueHook(ChoiceResult::TimeOut));
    }
    else if (m_focus && (input.LeftClick() || input.IsTriggered(InputBit::Decide)))
    {
        Decide();
    }
    else if (m_bCancelable && (input.RightClick() || input.IsTriggered(InputBit::Cancel)))
    {
        End(ScriptValueHook(ChoiceResult::Cancelled));
        PlaySystemSe(SystemSe::Cancel);
    }
    else if (!g_focus && (input.LeftClick() || input.IsTriggered(InputBit::Decide)) && IsChoiceWithoutAnswer())
    {
        Pass();
    }
}

// There is nothing to choose, so the player turns the page. While its text is still typed, that only completes it.
void CSelectMenuManager::Pass()
{
    if (g_messageText && !g_messageText->IsComplete())
        return g_messageText->ShowAll();
    End(ScriptValueHook(ChoiceResult::Cancelled));
    // Keeps the menu from matching the registered choices later, and tells HasChoiceMenuEnded to
    // leave the history point marked.
    m_bPassed = true;
}

void CSelectMenuManager::Decide()
{
    const int index = m_focus->m_nId;
    m_focus->MarkChosen();
    End(index); // the history point holds the result
    // RecordChoice finds the chosen answer by m_focus, so the focus must still be there.
    if (g_stateMap.GetInt(key::ChoiceAutosave))
        RecordChoice();
    else
        ScriptValueHook(index);
    // LayoutEntries reads this flag to colour an answer as given before.
    GetGameManager().SetScriptBankFlag(index);
    PlaySystemSe(SystemSe::Select);
}

void CSelectMenuManager::RecordChoice() const
{
    std::vector<OfferedAnswer> answers;
    for (const auto& entry : m_entries)
        if (entry)
            answers.push_back({entry->GetText(), entry == m_focus});
    // The line comes before the mark because it is numbered for the history point that follows.
    AddChoiceToBacklog("選択肢", answers);
    GetGameManager().PushHistoryMark();
}

void CSelectMenuManager::End(int result)
{
    g_mainScript->m_nRegisterA = result;
    // The entries stay as they are until the next Update closes them.
    m_state = State::Closing;
}

CSelectMenuManager* GetChoiceMenu()
{
    // Null as well when the slot holds a choice of another kind.
    return dynamic_cast<CSelectMenuManager*>(g_choiceMenu.Get());
}

void OpenChoiceMenu(std::unique_ptr<CSelectMenuManager> menu)
{
    if (g_choiceMenu)
        g_choiceMenu->Release();
    CSelectMenuManager* const opened = RegisterObject(std::move(menu));
    g_choiceMenu.Set(opened);
    if (opened)
        opened->Open();
    GetSystemCommand().ClearFocus();
    // UpdateWaiting takes input only in this state.
    g_nControllerState = ControllerState::Play;
}

void RebuildChoiceMenu()
{
    // A balloon choice waits with the same word but is not rebuilt here.
    if (g_nWaitWord == WaitWord::ChoiceMenu && !g_stateMap.GetInt(key::IsBalloonChoice))
        OpenChoiceMenu(std::make_unique<CSelectMenuManager>());
}

bool HasChoiceMenuEnded()
{
    const CSelectMenuManager* const menu = GetChoiceMenu();
    // A shown quest keeps the script waiting even after the menu has ended. A menu that is not
    // there counts as ended.
    if (g_stateMap.m_mapInt.contains(key::ShownQuestId) || (menu && !menu->HasEnded()))
        return false;
    // The answers are spent; left in place, they would turn up again in the next menu.
    g_stateMap.m_mapChild.erase(key::Choices);
    if (!menu || !menu->HasPassed()) // however often nothing can be chosen, that is one point
        g_stateMap.m_mapInt.erase(key::AtHistoryPoint);
    g_nWaitWord = WaitWord::Run; // auto and skip mode only go on behind the choice
    GetGameManager().SelectPlayState();
    return true;
}
