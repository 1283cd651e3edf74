// The story screen: which bar or choice the keys lead to.
//
//                 backlog
//     quick bar   choices   save bar
//                 control bar, or that of auto and skip mode

#include "adv/menu/SystemCommand.h"

#include "adv/menu/FocusMemory.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/bar/StoryActions.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/menu/save/SaveMenuActions.h"
#include "adv/scene/message/Choice.h"
#include "adv/scene/message/Message.h"
#include "engine/platform/file/MapData.h"
#include "game/party/BattleStatus.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ButtonList.h"

#include <algorithm>
#include <utility>

namespace
{

struct StoryBar
{
    TObjectPointer<CBar>& bar;
    ButtonKinds kinds;
    int& last; // button that had the focus
};

const StoryBar kControl{g_controlBar, {ButtonKind::ControlBar}, g_lastFocus.controlBar};
const StoryBar kSave{g_saveBar, {ButtonKind::SaveBar, ButtonKind::SaveSlot}, g_lastFocus.saveSlots};
const StoryBar kAuto{g_autoBar, {ButtonKind::AutoBar, ButtonKind::AutoSlider}, g_lastFocus.autoBar};
const StoryBar kSkip{g_skipBar, {ButtonKind::SkipBar, ButtonKind::SkipSlider}, g_lastFocus.skipBar};
const StoryBar kQuick{
    g_quickBar, {ButtonKind::QuickChoice, ButtonKind::QuickSwitch, ButtonKind::QuickSlider}, g_lastFocus.quickBar};
const StoryBar kSlideshow{g_slideshowBar, {ButtonKind::Slideshow, ButtonKind::SlideshowSlider}, g_lastFocus.slideshow};

const StoryBar* const kBars[] = {&kControl, &kSave, &kAuto, &kSkip, &kQuick, &kSlideshow};

const StoryBar* FindBar(int kind)
{
    const auto bar = std::ranges::find_if(kBars, [=](const StoryBar* candidate) { return candidate->kinds.Has(kind); });
    return bar == std::end(kBars) ? nullptr : *bar;
}

CChoice* GetChoice()
{
    return g_choiceMenu ? g_choiceMenu.Get() : g_choiceButtons.Get();
}

// Whoever cannot go there takes what it had last.
bool MoveChoice(int move)
{
    CChoice* choice = GetChoice();
    return choice && (choice->MoveFocus(move) || choice->MoveFocus(ChoiceMove::Default));
}

// Whoever came there unawares, and goes on reading with the next press, changes nothing: not to full screen, either.
bool IsChosenAlready(const CButton& button)
{
    return button.GetKind() == ButtonKind::QuickChoice && button.GetSetting() &&
           *button.GetSetting() == button.GetValue();
}

// Gives the focus to a bar that may be there now, on the button that had it last.
bool LeadTo(const StoryBar& target)
{
    if (!target.bar || !target.bar->CanShow())
        return false;
    const auto isOfBar = [&](const CButton* button) { return button && target.kinds.Has(button->GetKind()); };
    if (!isOfBar(g_buttonList.Find(target.last)))
    {
        auto first = std::ranges::find_if(
            g_buttonList, [&](const CButton* button) { return isOfBar(button) && IsChosenAlready(*button); });
        if (first == g_buttonList.end())
            first = std::ranges::find_if(g_buttonList, isOfBar);
        if (first == g_buttonList.end())
            return false;
        target.last = (*first)->m_nId;
    }
    if (CChoice* choice = GetChoice())
        choice->ClearFocus();
    target.bar->HoldOpen(true);
    GetSystemCommand().SetFocus(target.last);
    return true;
}

void Leave(const StoryBar& bar)
{
    GetSystemCommand().ClearFocus();
    if (bar.bar)
        bar.bar->HoldOpen(false);
}

// The bar at the lower edge belongs to the mode.
bool LeadToLowerBar()
{
    return LeadTo(kControl) || LeadTo(kAuto) || LeadTo(kSkip) || LeadTo(kSlideshow);
}

bool AreMenusShown()
{
    return g_stateMap.GetInt(key::MenuShown);
}

// Left and right lead off the story only where it could be saved.
bool CanLeaveSideways()
{
    return AreMenusShown() && g_saveBar && AcceptsButtonInput(SystemButton::FirstSaveSlot) &&
           !g_stateMap.GetInt(key::SaveDisabled);
}

// The quick settings, or in their place the load menu.
bool LeadLeft()
{
    if (LeadTo(kQuick))
        return true;
    if (!AcceptsButtonInput(SystemButton::LoadMenu))
        return false;
    CMenuManager::GetInstance().OpenOverGame(MenuType::Load);
    return true;
}

bool HasBacklogToShow()
{
    return !g_backlog.empty() && g_nWaitWord & GetButtonRow(SystemButton::Backlog).waitMask;
}

void LeadUpOrDown(bool isUp)
{
    if (g_stateMap.GetInt(key::PanelsHidden) && CBattleCommon::g_battleStatus.fieldMap >= 0)
        return; // the keys walk
    if (g_nControllerState & ControllerState::Auto)
    {
        if (!isUp)
            LeadTo(kAuto);
        else if (HasBacklogToShow())
            OpenBacklog(SystemButton::Backlog);
    }
    else if (g_nControllerState & ControllerState::Skip)
    {
        LeadTo(kSkip);
    }
    else if (AreMenusShown() && AcceptsButtonInput(SystemButton::HideWindows))
    {
        if (!isUp)
            LeadTo(kControl);
        else if (!g_backlog.empty())
            OpenBacklog(SystemButton::Backlog);
    }
    else if (!isUp)
    {
        LeadTo(kSlideshow);
    }
}

void LeaveChoiceSideways(CChoice& choice, bool isRight)
{
    if (!CanLeaveSideways())
        return;
    bool hasLeft = false;
    if (&choice == g_choiceMenu.Get())
        hasLeft = isRight ? LeadTo(kSave) : LeadLeft();
    else
        hasLeft = LeadTo(kSave) || (isRight && LeadTo(kQuick));
    if (!hasLeft)
        choice.MoveFocus(isRight ? ChoiceMove::LeftMost : ChoiceMove::RightMost);
}

} // namespace

void CSystemCommand::ClearChoiceFocus()
{
    if (g_currentMenuType == MenuType::Backlog)
        return;
    for (CChoice* choice : {g_choiceMenu.Get(), g_choiceButtons.Get()})
        if (choice && choice->HasFocus())
            choice->ClearFocus();
}

bool CSystemCommand::ScrollIntoBacklog()
{
    const bool isOnStory = g_nControllerState & (ControllerState::Play | ControllerState::Auto);
    return !g_focus && isOnStory && AreMenusShown() && HasBacklogToShow() && OpenBacklog(SystemButton::Backlog);
}

// True when the focus was on a bar of the story screen.
bool CSystemCommand::MoveFromBar(Direction direction)
{
    const StoryBar* bar = FindBar(g_focus->GetKind());
    if (!bar || g_nControllerState & ControllerState::Menu)
        return false;
    if (bar == &kSave)
    {
        if (!IsSideways(direction))
            MoveFocus(direction, bar->kinds, {});
        else
        {
            Leave(*bar);
            if (direction == Direction::Left)
                MoveChoice(ChoiceMove::RightMost);
            else if (!LeadTo(kQuick))
                MoveChoice(ChoiceMove::LeftMost);
        }
    }
    else if (bar == &kQuick)
    {
        if (!IsSideways(direction))
            MoveFocus(direction, bar->kinds, {});
        else if (MoveFocus(direction, bar->kinds, {.isSameLine = true, .wraps = false}))
        {
            Leave(*bar);
            if (direction == Direction::Right)
                MoveChoice(g_choiceMenu ? ChoiceMove::Default : ChoiceMove::LeftMost);
            else if (!LeadTo(kSave))
                MoveChoice(g_choiceMenu ? ChoiceMove::Default : ChoiceMove::RightMost);
        }
    }
    else if (IsSideways(direction))
        MoveFocus(direction, bar->kinds, {});
    else
    {
        Leave(*bar);
        if (bar == &kControl)
            MoveChoice(direction == Direction::Down ? ChoiceMove::First : ChoiceMove::Last);
    }
    return true;
}

void CSystemCommand::MoveWithoutFocus(Direction direction)
{
    if (GetDefaultFocus())
    {
        if (!g_focus && !IsSideways(direction))
            direction == Direction::Up ? ScrollUp(false) : ScrollDown(false);
    }
    else if (GetChoice())
        MoveFromChoice(direction);
    else if (g_questWindow)
        return;
    else if (!IsSideways(direction))
        LeadUpOrDown(direction == Direction::Up);
    else if (CanLeaveSideways())
        direction == Direction::Right ? LeadTo(kSave) : LeadLeft();
}

void CSystemCommand::MoveFromChoice(Direction direction)
{
    CChoice& choice = *GetChoice();
    constexpr int moves[] = {ChoiceMove::Up, ChoiceMove::Down, ChoiceMove::Left, ChoiceMove::Right}; // by Direction
    if (!choice.HasFocus() && choice.MoveFocus(ChoiceMove::Default))
        return;
    if (choice.MoveFocus(moves[static_cast<int>(direction)]))
        return;
    if (IsSideways(direction))
        LeaveChoiceSideways(choice, direction == Direction::Right);
    else if (!LeadTo(kControl))
        choice.MoveFocus(direction == Direction::Up ? ChoiceMove::Last : ChoiceMove::First);
}

// Around the screen: control bar, save bar, quick settings, choices. A quest's announcement has only its buttons.
void CSystemCommand::SwitchStoryFocus()
{
    const StoryBar* bar = g_focus ? FindBar(g_focus->GetKind()) : nullptr;
    if (bar)
    {
        Leave(*bar);
        const bool isBeforeSave = bar == &kControl || bar == &kAuto;
        if ((isBeforeSave && LeadTo(kSave)) || ((bar == &kControl || bar == &kSave) && LeadTo(kQuick)))
            return;
        if (bar == &kControl || bar == &kSave || bar == &kQuick)
            MoveChoice(ChoiceMove::Default);
        return;
    }
    if (g_focus)
        return g_focusQuestAnswer(-1);
    CChoice* const choice = GetChoice();
    if (choice && !choice->HasFocus() && choice->MoveFocus(ChoiceMove::Default))
        return;
    if (g_questWindow)
        g_focusQuestAnswer(1);
    else
        LeadToLowerBar();
}

// The press that skips when it is held has started auto mode before. That ends here, unless it was on already.
void CSystemCommand::FollowAutoButton()
{
    const InputState& input = g_inputState;
    if (input.swallowed) // nobody knows what is held
        return;
    m_bHeldSinceAuto &= input.IsHeld(InputBit::Third);
    if (input.actions & ActionBit::SkipButton && g_nSkipLevel == SkipLevel::Forced &&
        std::exchange(m_bHeldSinceAuto, false))
        StopAutoMode();
}

// What keys do on the story screen while no button takes them.
void CSystemCommand::HandleStoryKeys()
{
    const InputState& input = g_inputState;
    FollowAutoButton();
    const bool isCancelled = input.RightClick() || input.IsTriggered(InputBit::Cancel);
    const bool isQuiet = !g_focus && !g_questWindow && AreMenusShown();
    constexpr int kMessages = WaitWord::Message | WaitWord::MessagePage | WaitWord::MessageAuto |
                              WaitWord::MessageVoice | WaitWord::VoicePosition;
    if (isCancelled && g_stateMap.GetInt(key::PanelsHidden))
    {
        if (g_nWaitWord & kMessages && g_nControllerState & ControllerState::Play)
            CMenuManager::GetInstance().OpenOverGame(MenuType::Party);
    }
    else if (input.actions & ActionBit::HideWindows && isQuiet && AcceptsButtonInput(SystemButton::HideWindows))
        HideWindows(SystemButton::HideWindows);
    else if (input.actions & ActionBit::StartAuto && isQuiet && !GetChoice() && AcceptsButtonInput(SystemButton::Auto))
        m_bHeldSinceAuto = StartAutoMode(SystemButton::Auto);
    else if (input.pageUp)
        PageUp(false);
    else if (input.pageDown)
        PageDown(false);
    else if (input.home)
        ScrollToTop();
    else if (input.end)
        ScrollToBottom();
}

// The cancel button leads from a bar back to the story; a right click has its pointer. On a slot both load.
void CSystemCommand::OnCancel(int id)
{
    const CButton* button = g_buttonList.Find(id);
    const StoryBar* bar = button ? FindBar(button->GetKind()) : nullptr;
    if (bar && button->GetKind() == ButtonKind::SaveSlot)
        LoadFromSaveBar(id);
    else if (bar && !g_inputState.RightClick())
        Leave(*bar);
}
