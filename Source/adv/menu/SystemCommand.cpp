/*
 * Turns one frame of mouse, key and pad input into focus changes and button presses. Update first
 * offers the input to a running drag or key assignment, then handles the wheel, then either one
 * arrow or a press. Arrows go through the handlers for the two axes to MoveFocus, which picks a
 * target and hands its id to SetFocus; presses end in ExecuteAction, OnCancel or OnSubAction. The
 * state they share is g_focus, g_lastFocus and g_sliderDrag, and changes of focus go through
 * SetFocus and ClearFocus so that help, drags and remembered buttons stay in step. FollowMouse has
 * to run before Update, or a click would press the button that had the focus before.
 */
#include "adv/menu/SystemCommand.h"

#include "adv/menu/FocusMemory.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemActions.h"
#include "adv/menu/save/SaveInfo.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "host/window/Input.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/HelpChip.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/Slider.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <tuple>
#include <vector>

namespace
{

// Assigning a fresh object resets all members together, so a new member needs only an initializer
// in the class.
const GlobalState kState([] { GetSystemCommand() = {}; });

// Buttons that share a memory of their focus, and where their help stands.
struct FocusGroup
{
    ButtonKinds kinds;
    // Null where the focus is not to be remembered, as on the scroll bar.
    int* last;
    int place;
};

constexpr ButtonKinds kTabKinds{ButtonKind::MenuCommand, ButtonKind::MenuTab};

// The first row that has the button's kind is used. A kind without a row gets no help from here,
// and its focus is remembered by the open menu's own row if that lists it. Rows may share a memory
// and differ only in the place of the help, as the two for the menu tabs do.
const FocusGroup kGroups[] = {
    {{ButtonKind::ScrollBar}, nullptr, ChipPlace::Left},
    {{ButtonKind::ControlBar}, &g_lastFocus.controlBar, ChipPlace::Above},
    {{ButtonKind::SaveBar, ButtonKind::SaveSlot}, &g_lastFocus.saveSlots, ChipPlace::Left},
    {{ButtonKind::MenuCommand}, &g_lastFocus.menuTabs, ChipPlace::Above},
    {{ButtonKind::MenuTab}, &g_lastFocus.menuTabs, ChipPlace::Below},
    {{ButtonKind::AutoBar, ButtonKind::AutoSlider}, &g_lastFocus.autoBar, ChipPlace::Above},
    {{ButtonKind::SkipBar, ButtonKind::SkipSlider}, &g_lastFocus.skipBar, ChipPlace::Above},
    {{ButtonKind::QuickChoice, ButtonKind::QuickSwitch, ButtonKind::QuickSlider},
     &g_lastFocus.quickBar,
     ChipPlace::AboveFromLeft},
    {{ButtonKind::SoundBar}, &g_lastFocus.gallery, ChipPlace::Above},
    {{ButtonKind::GalleryTab}, &g_lastFocus.gallery, ChipPlace::Below},
    {{ButtonKind::SettingChoice, ButtonKind::SettingSwitch, ButtonKind::SettingSlider},
     &g_lastFocus.settings,
     ChipPlace::Below},
    {{ButtonKind::Slideshow, ButtonKind::SlideshowSlider}, &g_lastFocus.slideshow, ChipPlace::Above},
};

// The colours of characters whom the player does not know yet have no help.
bool IsHelpHidden(int id)
{
    // The ids of the colours are consecutive, with kButtonsOfColor ids to each. With three to a
    // colour, offsets 3 to 5 would all divide down to colour 1.
    const ButtonList::Ranges ranges = ButtonList::GetRanges();
    return id >= ranges.colors && id < ranges.end &&
           !IsColorNameKnown((id - ranges.colors) / ButtonList::kButtonsOfColor);
}

// Left of the save bar; in the menus towards the middle of the page.
void ShowSlotInfo(CButton& slot)
{
    const int position = slot.m_nId - SystemButton::FirstSaveSlot;
    // With eight slots to a page, positions 0 to 3 get their info below and 4 to 7 above. In an
    // open menu other than Save and Load nothing is shown.
    const bool isUpper = position < GetSaveSlotsPerPage() / 2;
    if (!g_bMenuOpen)
        ShowSaveSlotInfo(position, &slot, ChipPlace::Left);
    else if (g_currentMenuType == MenuType::Save || g_currentMenuType == MenuType::Load)
        ShowSaveSlotInfo(position, &slot, isUpper ? ChipPlace::BelowFromRight : ChipPlace::AboveFromRight);
}

void ShowHelp(CButton& button, int place)
{
    // This range test needs the three setting kinds to stay next to each other in ButtonKind, in
    // this order.
    const bool isSetting =
        button.GetKind() >= ButtonKind::SettingChoice && button.GetKind() <= ButtonKind::SettingSlider;
    // In the lower half of the screen the help of a setting moves above it, whatever place its
    // group names.
    if (isSetting && button.GetY() > g_nBaseScreenHeight / 2)
        place = ChipPlace::Above;
    if (button.m_nId != SystemButton::ScrollBar && !(isSetting && IsHelpHidden(button.m_nId)))
        ShowHelpChip(GetButtonRow(button.GetRow()).help, &button, place);
}

void RememberFocus(CButton& button)
{
    // The groups come before the open menu's row, so a kind found in both is remembered in the
    // group's memory and the menu's own stays as it was.
    const auto isOfGroup = [&](const FocusGroup& group) { return group.kinds.Has(button.GetKind()); };
    const auto group = std::ranges::find_if(kGroups, isOfGroup);
    int* last = nullptr;
    if (group != std::end(kGroups))
    {
        last = group->last;
        button.GetKind() == ButtonKind::SaveSlot ? ShowSlotInfo(button) : ShowHelp(button, group->place);
    }
    else if (const MenuRow* menu = FindMenuRow(g_currentMenuType); menu && menu->kinds.Has(button.GetKind()))
        last = menu->lastFocus;
    if (last)
        *last = button.m_nId;
}

// First in the order of g_buttonList, not by place on the screen. The -1 for none can go straight
// to SetFocus, which ignores it and leaves the focus where it is.
int FindFirstButton(const ButtonKinds& kinds)
{
    const auto first = std::ranges::find_if(g_buttonList, [&](const CButton* button) {
        return button && button->m_bEnabled && kinds.Has(button->GetKind());
    });
    return first == g_buttonList.end() ? -1 : (*first)->m_nId;
}

// The windows of the equipment menus share no lines, so keeping to row and column would lock the keys into one.
bool IsAmongLooseWindows()
{
    const MenuRow* menu = FindMenuRow(g_currentMenuType);
    return menu && menu->staysInRow && menu->staysInColumn && g_focus && menu->kinds.Has(g_focus->GetKind());
}

// A button's area, turned so that the direction points to the right.
Rect GetTurnedArea(const CButton& button, Direction direction)
{
    // Swapping the axes turns down into right, and negating turns the backward directions round,
    // so FindNeighbour needs only one case. For Up, a button at x 100 to 150 and y 200 to 220
    // becomes left -220, top 100, right -200, bottom 150; one higher on the screen then lies
    // further right.
    Rect area = Rect{0, 0, button.m_nWidth, button.m_nHeight}.Shifted(button.GetX(), button.GetY());
    if (!IsSideways(direction))
        area = {area.top, area.left, area.bottom, area.right};
    const bool isBackwards = direction == Direction::Left || direction == Direction::Up;
    return isBackwards ? Rect{-area.right, area.top, -area.left, area.bottom} : area;
}

// Where keys look for it. The rows of the ranking count as they are seen, as its buttons stand below them.
Point GetPlace(const CButton& button)
{
    return {button.GetX(), button.GetY() + (g_currentMenuType == MenuType::Ranking ? button.m_nPictureY : 0)};
}

// The buttons below the ranking have only those rows as neighbours that are in view.
bool IsBehindTheList(const CButton& button)
{
    // Applies only while the focus is on a button below the list. From one row to the next, rows
    // out of view remain targets, as the list can scroll to them afterwards. A row that merely
    // touches the edge of the view counts as outside.
    const Rect view = button.GetClipRect();
    const int y = GetPlace(button).y;
    return button.GetKind() == ButtonKind::RankingRow && g_focus && g_focus->GetKind() == ButtonKind::Ranking &&
           (y + button.m_nHeight <= view.top || y >= view.bottom);
}

// The nearest button that lies straight ahead of the focused one, else the nearest that lies ahead at all.
std::optional<int> FindNeighbour(Direction direction, const std::vector<FocusTarget>& targets)
{
    // Needs a focus; IsAmongLooseWindows has checked it before MoveFocus comes here.
    const Rect from = GetTurnedArea(*g_focus, direction);
    std::optional<int> nearest;
    std::tuple<bool, int, int> least;
    for (const FocusTarget& target : targets)
    {
        const Rect area = GetTurnedArea(*g_buttonList.Find(target.id), direction);
        // A target must begin beyond the middle of the focused button, which also rules out that
        // button itself. Slight overlaps are still accepted as lying ahead.
        if (area.left <= (from.left + from.right) / 2)
            continue;
        // Zero when the two overlap across the direction, else the gap plus one, so that areas
        // which only touch are not straight ahead. From 100 to 150, a target beginning at 149
        // gives 0 and one beginning at 150 gives 1.
        const int aside = std::max({area.top - from.bottom + 1, from.top - area.bottom + 1, 0});
        // Tuples compare from left to right: a target straight ahead at a distance of 300 beats
        // one 10 ahead and 5 aside. The offset of the near edges only settles ties, and after that
        // the earlier button in the list stays.
        const std::tuple distance(aside > 0, std::max(area.left - from.right, 0) + aside,
                                  std::abs(area.top - from.top));
        if (!nearest || distance < least)
        {
            nearest = target.id;
            least = distance;
        }
    }
    return nearest;
}

} // namespace

CSystemCommand& GetSystemCommand()
{
    // Built at the first call, so code that runs while other globals are being initialized can
    // already use it.
    static CSystemCommand command;
    return command;
}

void CSystemCommand::SetFocus(int id, bool isForced)
{
    // A bad id or the button that already has the focus changes nothing and makes no sound.
    // Callers rely on this when they pass -1 for "nothing found".
    if (id < 0 || id >= g_buttonList.GetCount() || (!isForced && g_focus && g_focus->m_nId == id))
        return;
    // The old focus goes before the lookup, so an id in range without a button leaves nothing
    // focused. This also ends a drag of a slider or of the thumb.
    ClearFocus();
    ClearChoiceFocus();
    CButton* button = g_buttonList.Find(id);
    if (!button)
    {
        PlaySystemSe(SystemSe::Fail);
        return;
    }
    // g_focus is set before the button is told, and both are checked afterwards, because the
    // button can turn the focus down during the call.
    g_focus.Set(button);
    button->SetFocus(true);
    if (!g_focus || !button->IsFocused()) // it refuses for now
    {
        g_focus.Set(nullptr);
        return;
    }
    // A disabled button can hold the focus, but it is not remembered and shows no help;
    // ExecuteAction answers it with the fail sound.
    if (!button->m_bDisabled)
        RememberFocus(*button);
    if (!button->HasOwnSound() && id != SystemButton::ScrollBar)
        PlaySystemSe(SystemSe::Cursor);
}

void CSystemCommand::ClearFocus()
{
    // The copy keeps hold of the button after g_focus is emptied. Whatever runs inside the
    // button's SetFocus(false) thus already finds no focus.
    if (const TObjectPointer<CButton> button = g_focus)
    {
        g_focus.Set(nullptr);
        button->SetFocus(false);
        CloseHelpChip();
    }
    // Outside the condition, so a drag ends even when the focus was already gone.
    g_sliderDrag = SliderDrag::None;
    m_bDragsThumb = false;
}

const MenuRow* CSystemCommand::GetDefaultFocus()
{
    const MenuRow* menu = FindMenuRow(g_currentMenuType);
    if (!menu || !(g_nControllerState & (ControllerState::MenuOpening | ControllerState::Menu)))
        return nullptr;
    // The menu counts as having the input although no focus is set: it has no buttons to choose
    // from, or on the Location menu one already has the focus, which is kept.
    if (menu->kinds.IsEmpty() || (menu->type == MenuType::Location && g_focus))
        return menu;
    int id = menu->lastFocus ? *menu->lastFocus : -1;
    const CButton* last = g_buttonList.Find(id);
    // The named start wins over the remembered button, and each is used only if it is enabled and
    // of a kind this menu lists. If even the search for a first button finds none, id is -1, the
    // focus stays as it was and the menu is still returned.
    if (m_start && m_start->m_bEnabled && menu->kinds.Has(m_start->GetKind()))
        id = m_start->m_nId;
    else if (!last || !last->m_bEnabled || !menu->kinds.Has(last->GetKind()))
        id = FindFirstButton(menu->kinds);
    SetFocus(id);
    ScrollToFocus(*menu);
    return menu;
}

void CSystemCommand::SetStart(CButton* button)
{
    m_start.Set(button);
}

void CSystemCommand::SetListAnswer(CButton* button)
{
    m_listAnswer.Set(button);
}

void CSystemCommand::FocusUnderMouse()
{
    if (!g_bWindowActive)
        return;
    CButton* topMost = nullptr;
    for (CButton* button : g_buttonList)
    {
        // IsOver is asked before the pixel test, so a button is tested against the pointer only if
        // it would lie above the best one so far.
        const bool isHit = button && button->m_bEnabled && button->AcceptsInput() &&
                           (!topMost || button->IsOver(*topMost)) &&
                           button->HitTestPixel(g_inputState.mouseX, g_inputState.mouseY);
        if (isHit)
            topMost = button;
    }
    // While a question is open, leaving its buttons does not take the focus away, so keys still
    // have a button to act on.
    if (topMost)
        SetFocus(topMost->m_nId);
    else if (!g_checkWindow)
        ClearFocus();
}

bool CSystemCommand::MoveFocus(Direction direction, const ButtonKinds& kinds, const FocusRule& rule)
{
    // Left and right stay on their side of a menu with two windows.
    ButtonKinds others = kinds;
    const int kind = g_focus ? g_focus->GetKind() : -1;
    // The sum less the focused kind gives the other window: were the two 20 and 21, 41 - 20 would
    // remove 21.
    if (IsSideways(direction) && (kind == ButtonKind::WindowLeft || kind == ButtonKind::WindowRight))
        others.Remove(ButtonKind::WindowLeft + ButtonKind::WindowRight - kind);

    std::vector<FocusTarget> targets;
    for (const CButton* button : g_buttonList)
        if (button && button->m_bEnabled && others.Has(button->GetKind()) && !IsBehindTheList(*button))
            targets.push_back({button->m_nId, GetPlace(*button)});
    // No targets is not the same as stopping at the edge, so this answers false and leaves the
    // focus alone.
    if (targets.empty())
        return false;

    Point origin;
    if (g_focus)
    {
        // Right and down search from the middle of the focused button, left and up from its upper
        // left corner, while targets count by their corner.
        origin = GetPlace(*g_focus);
        if (direction == Direction::Right)
            origin.x += g_focus->m_nWidth / 2;
        else if (direction == Direction::Down)
            origin.y += g_focus->m_nHeight / 2;
    }
    // If nothing lies ahead among the loose windows, FindNearest still gets its turn and applies
    // the rule, including its wrapping.
    std::optional<int> id = IsAmongLooseWindows() ? FindNeighbour(direction, targets) : std::nullopt;
    if (!id)
        id = FindNearest(direction, origin, targets, rule);
    SetFocus(id.value_or(-1));
    return !id;
}

void CSystemCommand::OnVerticalInput(Direction direction)
{
    constexpr int kIgnoring =
        ControllerState::WindowsHidden | ControllerState::MenuOpening | ControllerState::MenuClosed;
    // While a question is open or the state is one of these, the arrow is dropped without a sound.
    // After that MoveFromBar is asked first, and only a focus it does not handle is moved by its
    // kind.
    if (g_checkWindow || g_nControllerState & kIgnoring)
        return;
    if (!g_focus)
        MoveWithoutFocus(direction);
    else if (!MoveFromBar(direction))
    {
        const int kind = g_focus->GetKind();
        if (kind == ButtonKind::MenuCommand || kind == ButtonKind::MenuTab)
            MoveFocus(direction, kTabKinds, {});
        else if (kind == ButtonKind::Location)
            MoveFocus(direction, {ButtonKind::Location}, {.wraps = false, .isByDistance = true});
        else
            MoveInList(direction);
    }
}

void CSystemCommand::OnHorizontalInput(Direction direction)
{
    constexpr int kIgnoring =
        ControllerState::WindowsHidden | ControllerState::MenuOpening | ControllerState::MenuClosed;
    // Unlike up and down, these two can also be switched off by g_bHorizontalLocked. On save slots
    // they leaf with isPaging false, so the focus goes to the edge of the page before the list
    // moves.
    if (g_checkWindow || g_nControllerState & kIgnoring || g_bHorizontalLocked)
        return;
    if (!g_focus)
        MoveWithoutFocus(direction);
    else if (!MoveFromBar(direction))
    {
        const int kind = g_focus->GetKind();
        if (kind == ButtonKind::MenuCommand || kind == ButtonKind::MenuTab)
            MoveFocus(direction, kTabKinds, {.isSameLine = true});
        else if (kind == ButtonKind::SaveSlot || kind == ButtonKind::SaveBar)
            direction == Direction::Right ? PageDown(false) : PageUp(false);
        else if (kind == ButtonKind::Location)
            MoveFocus(direction, {ButtonKind::Location}, {.wraps = false, .isByDistance = true});
        else
            MoveInScreen(direction);
    }
}

void CSystemCommand::MoveInScreen(Direction direction)
{
    const MenuRow* menu = FindMenuRow(g_currentMenuType);
    if (!menu)
        return;
    // The callers have made sure of a focus, so this cannot match merely because both pointers are
    // null.
    if (direction == Direction::Left && g_focus.Get() == m_listAnswer.Get())
        return; // not round to the way out: one key too many must not forget the marks
    MoveFocus(direction, menu->kinds, {.isSameLine = menu->staysInRow});
    ScrollToFocus(*menu);
}

// Between the tabs of a menu and its contents, and around the bars of the story screen.
void CSystemCommand::OnSwitchBarButton()
{
    if (g_checkWindow || g_nControllerState & ControllerState::WindowsHidden)
        return;
    const int kind = g_focus ? g_focus->GetKind() : -1;
    // From the tabs into the contents; settings and, within a menu, save slots go the other way
    // below. GetDefaultFocus is tried there only when nothing has the focus, and the story screen
    // gets the button if no menu takes it.
    if (kTabKinds.Has(kind))
    {
        GetDefaultFocus();
        return;
    }
    const bool isSlot = kind == ButtonKind::SaveSlot || kind == ButtonKind::SaveBar;
    const bool isSetting = kind >= ButtonKind::SettingChoice && kind <= ButtonKind::SettingSlider;
    if (isSetting || (isSlot && g_nControllerState & ControllerState::Menu))
        FocusTab();
    else if (g_focus || !GetDefaultFocus())
        SwitchStoryFocus();
}

void CSystemCommand::FocusTab()
{
    // A reference into the shared memory, so a replacement found here is also what the next visit
    // to the tabs starts from. Menu tabs are preferred, and commands are taken only when there are
    // none.
    int& last = g_lastFocus.menuTabs;
    const CButton* button = g_buttonList.Find(last);
    if (!button || !kTabKinds.Has(button->GetKind()))
        last = FindFirstButton({ButtonKind::MenuTab});
    if (last < 0)
        last = FindFirstButton(kTabKinds);
    SetFocus(last);
}

void CSystemCommand::StartSliderDrag()
{
    // The device is fixed at the start of the drag: a held decide button means keys even if the
    // mouse is moving.
    g_sliderDrag = g_inputState.IsHeld(InputBit::Decide) ? SliderDrag::Keys : SliderDrag::Mouse;
}

bool CSystemCommand::DragSlider()
{
    // Update calls this every frame; false lets the frame go on with other input. The IsSlider
    // test is also what makes the cast below valid.
    if (g_sliderDrag == SliderDrag::None || !g_focus || !g_focus->IsSlider())
    {
        g_sliderDrag = SliderDrag::None;
        return false;
    }
    auto& slider = static_cast<CSlider&>(*g_focus);
    const int old = slider.GetCurrent();
    bool isHeld = false;
    if (g_sliderDrag == SliderDrag::Mouse)
    {
        // The position is taken before the button's state is read, so the frame in which the mouse
        // is released still counts.
        slider.SetFromMouseX(g_inputState.mouseX);
        isHeld = g_inputState.mouseLeft & MouseButton::Held;
    }
    else if ((isHeld = g_inputState.IsHeld(InputBit::Decide)))
        slider.SetValue(old + g_inputState.IsTriggered(InputBit::Right) - g_inputState.IsTriggered(InputBit::Left));
    // Compared with the old value, so a slider held still or pushed against its limit triggers
    // nothing.
    if (slider.GetCurrent() != old)
        OnSliderMoved(slider.m_nId);
    // The frame that ends the drag still answers true, so the release is not used for anything
    // else.
    if (!isHeld)
        g_sliderDrag = SliderDrag::None;
    return true;
}

bool CSystemCommand::IsBusy() const
{
    return m_bDragsThumb || g_sliderDrag != SliderDrag::None || m_keyAssignment != KeyAssignment::None ||
           CMenuManager::GetInstance().IsMenuAnimating();
}

// A click goes to what lies under the pointer, even when the mouse has rested for long.
void CSystemCommand::FollowMouse()
{
    const InputState& input = g_inputState;
    const bool isClicked = input.LeftClick() || input.RightClick() || input.MiddleClick();
    // During a drag, a key assignment or a menu's movement the pointer must not pull the focus
    // away.
    if ((input.mouseActive || isClicked) && !IsBusy() && !CMenuManager::GetInstance().IsUnderPopup())
        FocusUnderMouse();
}

void CSystemCommand::StartMenu()
{
    // With an active mouse no focus is chosen yet; its position is kept so that LeaveRestingMouse
    // can do that at the first arrow.
    m_restingMouse.reset();
    if (g_inputState.mouseActive)
        m_restingMouse = {g_inputState.mouseX, g_inputState.mouseY};
    else
        GetDefaultFocus();
}

bool CSystemCommand::LeaveRestingMouse()
{
    const Point mouse{g_inputState.mouseX, g_inputState.mouseY};
    // A difference of one pixel is enough to forget the position for good. An optional without a
    // value also differs from the mouse, and resetting it again changes nothing.
    if (m_restingMouse != mouse || !g_bMenuOpen || g_checkWindow)
        m_restingMouse.reset();
    if (!m_restingMouse || !g_focus || !g_inputState.IsTriggered(InputBit::Directions))
        return false;
    // This arrow is used up: it leads to the default focus and does not also move on from there.
    m_restingMouse.reset();
    GetDefaultFocus();
    return true;
}

void CSystemCommand::Update()
{
    const CMenuManager& menus = CMenuManager::GetInstance();
    // The order counts, as these calls act as well as answer: the first that takes the input keeps
    // the later ones from running.
    if (menus.IsMenuAnimating() || menus.IsUnderPopup() || DragThumb() || DragSlider() || UpdateKeyAssignment() ||
        LeaveRestingMouse())
        return;

    // Each notch scrolls separately, but the search under the mouse is done only for the last: a
    // wheel of -3 calls ScrollDown with false, false, true.
    for (int notches = std::abs(g_inputState.wheel); notches > 0; --notches)
        g_inputState.wheel > 0 ? ScrollUp(notches == 1) : ScrollDown(notches == 1);

    // One arrow at most is handled in a frame, and a press only when there is none.
    if (g_inputState.IsTriggered(InputBit::Up) && !m_bHotkeyActed)
        OnVerticalInput(Direction::Up);
    else if (g_inputState.IsTriggered(InputBit::Down))
        OnVerticalInput(Direction::Down);
    else if (g_inputState.IsTriggered(InputBit::Left))
        OnHorizontalInput(Direction::Left);
    else if (g_inputState.IsTriggered(InputBit::Right))
        OnHorizontalInput(Direction::Right);
    else
        HandlePress();

    // Comes last because scrolling or a press may have put another button under a still pointer.
    // The assignment is tested again, as the press may just have started one.
    if (g_inputState.mouseActive && m_keyAssignment == KeyAssignment::None)
        FocusUnderMouse();
}

void CSystemCommand::HandlePress()
{
    const InputState& input = g_inputState;
    // A question keeps the focus when the mouse leaves its buttons, but a click beside them is no answer.
    const bool isClicked =
        input.LeftClick() && (!g_checkWindow || !g_focus || g_focus->HitTestPixel(input.mouseX, input.mouseY));
    // If several kinds of press fall in one frame, decide goes before cancel and cancel before the
    // third button.
    const bool isDecided = isClicked || input.IsTriggered(InputBit::Decide);
    const bool isCancelled = input.RightClick() || input.IsTriggered(InputBit::Cancel);
    const bool isThird = input.MiddleClick() || input.IsTriggered(InputBit::Third) ||
                         input.IsKeyPressed(host::key::LeftShift) || input.IsKeyPressed(host::key::RightShift);
    if (g_focus && g_focus->AcceptsInput() && (isDecided || isCancelled || isThird))
    {
        // The id is copied because the action may take the focus away, in which case the help is
        // closed afterwards.
        const int id = g_focus->m_nId;
        isDecided ? ExecuteAction(id) : isCancelled ? OnCancel(id) : OnSubAction(id);
        if (!g_focus)
            CloseHelpChip();
    }
    else if (input.IsTriggered(InputBit::Fourth))
        OnSwitchBarButton();
    else
        HandleStoryKeys();
}

void CSystemCommand::ExecuteAction(int id)
{
    // May be null: an id without a button still runs its action, and only Execute is left out.
    const TObjectPointer<CButton> button = g_buttonList.Find(id);
    if (button && button->m_bDisabled)
    {
        PlaySystemSe(SystemSe::Fail);
        return;
    }
    const SystemAction* action = FindSystemAction(id);
    // The condition itself runs the action. The select sound follows only if it succeeded and its
    // row asks for that sound; without an action, a button that has no sound of its own gets it.
    // Execute is called even when the action was refused.
    if (action ? action->run(id) && action->sound == SystemAction::Sound::Select : button && !button->HasOwnSound())
        PlaySystemSe(SystemSe::Select);
    if (button)
        button->Execute();
}
