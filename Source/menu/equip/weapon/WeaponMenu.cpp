/*
 * Runs the weapon menu as a main view and three modes that work with a list: changing the weapon,
 * changing a technique and powering up. Entering a mode drops the windows it has no use for,
 * slides the list in and leaves a step function in m_pfnSeq, which Update calls until the slide
 * has arrived. Notices from the list then go to the handlers of the current mode. Closing runs
 * through a step as well and ends in ReturnToMain, which makes the missing windows anew. What is
 * equipped is read from g_battleStatus when needed rather than kept here.
 */
#include "menu/equip/weapon/WeaponMenu.h"

#include "adv/menu/SystemCommand.h"
#include "battle/hud/gauge/MoneyGauges.h"
#include "dressup/costume/CostumeManager.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/MenuKit.h"
#include "menu/equip/items/ItemWindow.h"
#include "menu/equip/weapon/CommandDetailWindow.h"
#include "menu/equip/weapon/LibidoBoostWindow.h"
#include "menu/equip/weapon/TrainingModeButton.h"
#include "menu/equip/weapon/WeaponWindow.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/Notices.h"

#include <cstddef>
#include <memory>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kTop = 33;
constexpr Point kCorner{1, kTop}; // of the weapon window, and of the slot window whose technique is changed
constexpr Point kBoostPlace{723, kTop};
constexpr Point kTrainingPlace{1, 639};
constexpr Point kCommandDetailPlace{723, 187};
constexpr Point kWeaponDetailPlace{723, 182};

template <class Window>
std::unique_ptr<CCommandWindow> Make(WeaponScreen& owner, Point place, int heroine, int weapon)
{
    return std::make_unique<Window>(owner, place.x, place.y, heroine, weapon);
}

// One maker type for all the window classes, and the place where the window stands in the main
// view, to which it also slides back after a change of technique.
struct SlotWindow
{
    std::unique_ptr<CCommandWindow> (*make)(WeaponScreen&, Point, int heroine, int weapon);
    Point place;
};

// By SlotGroup.
constexpr SlotWindow kSlotWindows[] = {
    {Make<CEquipNormalWindow>, {1, 179}},        {Make<CEquipNormalJumpWindow>, {1, 410}},
    {Make<CEquipNormalSnglWindow>, {363, 179}},  {Make<CEquipNormalJumpSnglWindow>, {363, 289}},
    {Make<CEquipNormalDblWindow>, {363, 399}},   {Make<CEquipAbilityWindow>, {363, 509}},
    {Make<CEquipAnveltbreakWindow>, {363, 619}},
};

constexpr int kListX = 740;
constexpr int kListAwayX = 1280;
constexpr int kPowerupListX = 0;
constexpr int kPowerupListAwayX = -800;

constexpr int kPreviewGap = 16;
constexpr Point kWeaponMarker{351, 140};
constexpr Point kSlotDetailPlace{370, 37};
constexpr Point kCandidatePlace{370, 260};
constexpr Point kCommandMarker{555, 230};

constexpr char kTooExpensive[] = "装備コストが足りません";

// What is explained when a technique of that category is equipped for the first time.
struct CommandHelp
{
    int category;
    int page;
};

constexpr CommandHelp kCommandHelp[] = {
    {CommandSlot::Double, 55}, {CommandSlot::Double + 1, 55}, {CommandSlot::Ability + 1, 57}, {CommandSlot::Break, 59}};

// Does nothing when the window is there, and the arguments are then ignored. A caller that needs
// other contents has to drop the window first or set them afterwards.
template <class Window, class... Arguments>
void Create(CObject& menu, TObjectPointer<Window>& window, Arguments&&... arguments)
{
    if (!window)
        window.Set(MakeChild<Window>(menu, std::forward<Arguments>(arguments)...));
}

// Takes object pointers and plain ones, and skips null. A Create right after it relies on the
// release having emptied the pointer.
void Drop(const auto&... windows)
{
    ((windows ? windows->Release() : void()), ...);
}

// Keys and pad go on from where they were.
void GiveFocus(const CButton* button)
{
    // With the mouse active the focus is left as it is; otherwise a null or disabled button gives
    // way to the default focus.
    if (g_inputState.mouseActive)
        return;
    if (button && button->m_bEnabled)
        GetSystemCommand().SetFocus(button->m_nId);
    else
        GetSystemCommand().GetDefaultFocus();
}

void UnlockCommandHelp(const CommandItem& command)
{
    const CommandRow* row = GetCommandData(command.row);
    for (const CommandHelp& help : kCommandHelp)
        if (row && row->category == help.category)
            UnlockHelp(help.page);
}

int FindFirstHeroine()
{
    return IsHeroine(g_battleStatus.battleLeader) ? g_battleStatus.battleLeader
           : IsHeroine(g_battleStatus.leader)     ? g_battleStatus.leader
                                                  : 0;
}

} // namespace

MenuMaker CWeaponMenu::GetMaker()
{
    // stepBack looks the menu up and dereferences it, so it may be called only while the menu is
    // open.
    return {.type = MenuType::Weapon,
            .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CWeaponMenu>()); },
            .stepBack = [] { return static_cast<CWeaponMenu&>(*GetMenuObject(MenuType::Weapon)).StepBack(); }};
}

void CWeaponMenu::Slide::Start(const CObject& window, Point to)
{
    // Starts from where the window is now, so a list that is still sliding in can be turned back
    // halfway.
    StartSlide(x, window.GetX(), to.x);
    StartSlide(y, window.GetY(), to.y);
}

bool CWeaponMenu::Slide::Move(CObject* window)
{
    // A missing window counts as arrived, so a sequence does not wait for one that was not made.
    if (!window)
        return true;
    x.Increment();
    y.Increment();
    window->SetPos(x.GetValue(), y.GetValue());
    return x.IsAtEnd();
}

CWeaponMenu::CWeaponMenu() : m_nCharNo(FindFirstHeroine())
{
    m_nPriority = DrawPriority::Window;
    m_heroineTitle.Set(MakeChild<CHeroineTitle>(*this, m_nCharNo));
    CreateWindows();
}

int CWeaponMenu::GetWeapon() const
{
    return g_battleStatus.heroines[m_nCharNo].weapon;
}

int CWeaponMenu::GetCommand(int slot) const
{
    return g_battleStatus.heroines[m_nCharNo].commands[slot];
}

CItemWindow* CWeaponMenu::GetItemWindow() const
{
    return m_opItemWindow.Get();
}

CLibidoBoostWindow* CWeaponMenu::GetBoostWindow() const
{
    return m_boostWindow.Get();
}

// Those that are there stay as they are.
void CWeaponMenu::CreateWindows()
{
    // Set before the windows are made: their plates read the mode to decide what their new mark
    // means.
    m_nMode = Mode::Main;
    Create(*this, m_weaponWindow, this, kCorner.x, kCorner.y, m_nCharNo, GetWeapon(), false);
    for (std::size_t i = 0; i < m_slotWindows.size(); ++i)
        if (const SlotWindow& row = kSlotWindows[i]; !m_slotWindows[i])
            m_slotWindows[i].Set(RegisterChildObject(*this, row.make(*this, row.place, m_nCharNo, GetWeapon())));
    // The boost window is not made in Diravi and Checker, so m_boostWindow stays null there.
    if (g_gameMode != GameMode::Diravi && g_gameMode != GameMode::Checker)
        Create(*this, m_boostWindow, *this, kBoostPlace.x, kBoostPlace.y);
    if (!m_trainingButton)
        m_trainingButton.Set(MakeChild<CTrainingModeButton>(*this, kTrainingPlace.x, kTrainingPlace.y));
}

void CWeaponMenu::SetCharNo(int heroine)
{
    if (heroine == m_nCharNo || !IsHeroine(heroine) || m_nMode != Mode::Main)
        return;
    // The slot is noted before SetItems, which releases the button that has the focus when it
    // rebuilds the windows.
    const auto* focused = dynamic_cast<const CCommandButton*>(g_focus.Get());
    const int slot = focused ? focused->GetSlot() : -1;
    m_nCharNo = heroine;
    m_heroineTitle->SetHeroine(heroine);
    // It was made for the former heroine, and Create would keep it as it is.
    Drop(m_commandDetail);
    m_weaponWindow->SetCharNoAndItemNo(heroine, GetWeapon());
    for (const auto& window : m_slotWindows)
        window->SetItems(heroine, GetWeapon());
    // The new heroine's weapon may not open that slot; FindButton then gives null and the default
    // focus is taken.
    if (slot >= 0)
        GiveFocus(GetSlotWindow(GetSlotGroup(slot))->FindButton(slot));
}

void CWeaponMenu::EnterMode(Mode mode)
{
    m_nMode = mode;
    Drop(m_trainingButton);
    if (g_characterBar)
        g_characterBar->SetActive(false);
}

// The bar selects the leader when it wakes, which must not reach the windows.
void CWeaponMenu::ReturnToMain()
{
    m_pfnSeq = nullptr;
    m_bLeavesList = false;
    m_opItemWindow->Close();
    // Cleared by hand so that the next OpenList makes a new list, whatever the old one still does
    // while closing.
    m_opItemWindow.Set(nullptr);
    if (g_characterBar)
    {
        // m_nMode is not Main until CreateWindows sets it, so SetCharNo ignores a selection that
        // the bar makes while it wakes; Select then puts the bar back on the right heroine.
        g_characterBar->SetActive(true);
        g_characterBar->Select(m_nCharNo);
    }
    CreateWindows();
}

void CWeaponMenu::OpenList(const ItemListSetup& setup, int fromX, int toX)
{
    Create(*this, m_opItemWindow, *this, setup, fromX, kTop);
    m_listSlide.Start(*m_opItemWindow, {toX, kTop});
    m_pfnSeq = &CWeaponMenu::SeqOpenList;
}

void CWeaponMenu::SeqOpenList()
{
    if (!m_listSlide.Move(m_opItemWindow.Get()))
        return;
    // Cleared before the focus is given, because OnNotify drops notices while a step is set and
    // the one for the first entry could be lost.
    m_pfnSeq = nullptr;
    m_opItemWindow->TakeFocus();
}

void CWeaponMenu::CloseList(int toX, Step step)
{
    m_listSlide.Start(*m_opItemWindow, {toX, kTop});
    m_marker.Hide();
    m_pfnSeq = step;
    // From here StepBack does nothing until ReturnToMain clears this, so the closing cannot be
    // started twice.
    m_bLeavesList = true;
}

bool CWeaponMenu::StepBack()
{
    if (m_nMode == Mode::Main)
        return false;
    // The step back is swallowed while the list leaves or the power-up is modal; while the list is
    // still sliding in it is allowed.
    if (m_bLeavesList || m_powerup.IsModal())
        return true;
    if (m_nMode == Mode::WeaponList)
        CloseEquipWeapon();
    else if (m_nMode == Mode::CommandChange)
        CloseChangeCommand();
    else
        ClosePowerup();
    return true;
}

void CWeaponMenu::Update()
{
    if (m_pfnSeq)
        (this->*m_pfnSeq)();
    else
        m_powerup.Update();
}

void CWeaponMenu::Refresh()
{
    if (m_opItemWindow)
        m_opItemWindow->FollowScroll();
}

void CWeaponMenu::Release()
{
    m_powerup.Cancel();
    CObject::Release();
}

int CWeaponMenu::OnNotify(int code, CObject* sender)
{
    if (!m_opItemWindow || m_pfnSeq || m_powerup.IsAsking())
        return 0;
    const ButtonNotify notify(code, sender);
    const int item = m_opItemWindow->GetItemNo(notify.index);
    // A negative item passes only for the empty entry, which in the technique change stands for
    // emptying the slot.
    if (item < 0 && !m_opItemWindow->IsEmptyEntry(notify.index))
        return 0;
    if (m_nMode == Mode::WeaponList)
        notify.isPressed ? CommandEquipWeapon(item) : OnFocusEquipWeapon(item, notify.isFocused);
    else if (m_nMode == Mode::CommandChange)
        notify.isPressed ? CommandChangeCommand(item) : OnFocusChangeCommand(item, notify.isFocused);
    else if (notify.isPressed)
        OnSelectPowerupItem(item);
    else if (!m_powerup.IsRunning()) // the window that flashes stays
        OnFocusPowerupItem(item, notify.isFocused);
    return 0;
}

// The weapon list

void CWeaponMenu::OnSelectEquipWeapon()
{
    if (m_nMode != Mode::Main)
        return;
    EnterMode(Mode::WeaponList);
    for (const auto& window : m_slotWindows)
        Drop(window);
    Drop(m_boostWindow, m_commandDetail);
    m_weaponWindow->SetSelectable(false);
    m_weaponWindow->Refresh();
    OpenList({m_nCharNo, ItemType::Weapon, ItemAction::Equip, 8, 4, GetWeapon()}, kListAwayX, kListX);
}

void CWeaponMenu::OnFocusEquipWeapon(int item, bool isFocused)
{
    // Dropped even when another weapon gets the focus, since Create would go on showing the old
    // one.
    Drop(m_preview);
    if (!isFocused)
        return m_marker.Hide();
    Create(*this, m_preview, this, kCorner.x, kCorner.y + m_weaponWindow->m_nHeight + kPreviewGap, m_nCharNo, item,
           true);
    m_preview->SetSelectable(false);
    m_marker.Show(*this, kWeaponMarker.x, kWeaponMarker.y);
}

void CWeaponMenu::CommandEquipWeapon(int item)
{
    if (const int check = GetItemStorage().CanEquipWeapon(item, m_nCharNo); check != ITEMSTORAGE::CanEquip)
    {
        Refuse(check == ITEMSTORAGE::TooExpensive ? kTooExpensive : "必要レベルに達していません");
        return;
    }
    GetCostumeManager().SetHeroineWeapon(m_nCharNo, item);
    // Recalculated after the weapon is set and before the practice is told of the change, so that
    // neither works with the old one.
    g_battleStatus.RecalcHeroine(m_nCharNo);
    NotifyPracticeEquipChanged(m_nCharNo);
    CloseEquipWeapon();
}

void CWeaponMenu::CloseEquipWeapon()
{
    CloseList(kListAwayX, &CWeaponMenu::SeqCloseEquipWeapon);
    if (m_preview)
        m_detailSlide.Start(*m_preview, kCorner);
}

void CWeaponMenu::SeqCloseEquipWeapon()
{
    m_detailSlide.Move(m_preview.Get());
    if (!m_listSlide.Move(m_opItemWindow.Get()))
        return;
    Drop(m_preview);
    ReturnToMain();
    // The weapon window was kept through the mode, so CreateWindows leaves it alone, and it is
    // made selectable and given its weapon here. After a step back GetWeapon still names the old
    // one.
    m_weaponWindow->SetSelectable(true);
    m_weaponWindow->SetCharNoAndItemNo(m_nCharNo, GetWeapon());
    GiveFocus(m_weaponWindow.Get());
}

// The technique change

void CWeaponMenu::OpenCommandDetail(int slot, bool isFocused)
{
    // The slot buttons report their focus in the technique change too, where m_slotDetail shows
    // the slot instead.
    if (m_nMode != Mode::Main)
        return;
    if (!isFocused)
        return Drop(m_commandDetail);
    Create(*this, m_commandDetail, kCommandDetailPlace.x, kCommandDetailPlace.y, m_nCharNo, false);
    m_commandDetail->SetSlotCommand(GetWeapon(), slot, GetCommand(slot), GetCommand(slot) > 0);
}

void CWeaponMenu::SelectChangeCommand(int slot)
{
    if (m_pfnSeq || GetSlotGroup(slot) == SlotGroup::Count)
        return;
    if (m_nMode == Mode::Main)
        CreateChangeCommandWindows(slot);
    else if (m_nMode == Mode::CommandChange)
    {
        // The list stays open and only turns to another slot of the same window.
        ShowChangedSlot(slot);
        m_opItemWindow->SetEquipNo(slot);
        m_opItemWindow->SetCursor(m_opItemWindow->GetBody()->FindItemIndex(GetCommand(slot)));
        m_opItemWindow->TakeFocus();
    }
}

CCommandWindow* CWeaponMenu::GetChangeWindow() const
{
    return GetSlotWindow(GetSlotGroup(m_nSlot));
}

void CWeaponMenu::CreateChangeCommandWindows(int slot)
{
    EnterMode(Mode::CommandChange);
    Drop(m_weaponWindow, m_boostWindow, m_commandDetail);
    Create(*this, m_slotDetail, kCommandDetailPlace.x, kCommandDetailPlace.y, m_nCharNo, false);
    // Sets m_nSlot, on which GetChangeWindow depends, so it comes before the loop that keeps that
    // window and drops the others.
    ShowChangedSlot(slot);
    for (const auto& window : m_slotWindows)
        if (window != GetChangeWindow())
            Drop(window);
    OpenList({m_nCharNo, ItemType::Command, ItemAction::Equip, 8, 7, GetCommand(slot), slot}, kListAwayX, kListX);
    m_slotSlide.Start(*GetChangeWindow(), kCorner);
    m_detailSlide.Start(*m_slotDetail, kSlotDetailPlace);
    // Replaces the step that OpenList has set, so that slot window and detail move along with the
    // list.
    m_pfnSeq = &CWeaponMenu::SeqOpenChangeCommand;
}

void CWeaponMenu::ShowChangedSlot(int slot)
{
    m_nSlot = slot;
    GetChangeWindow()->SetButtonsState(slot);
    m_slotDetail->SetSlotCommand(GetWeapon(), slot, GetCommand(slot), GetCommand(slot) > 0);
}

void CWeaponMenu::SeqOpenChangeCommand()
{
    m_slotSlide.Move(GetChangeWindow());
    m_detailSlide.Move(m_slotDetail.Get());
    SeqOpenList();
}

void CWeaponMenu::OnFocusChangeCommand(int item, bool isFocused)
{
    if (!isFocused)
    {
        Drop(m_candidate);
        return m_marker.Hide();
    }
    Create(*this, m_candidate, kCandidatePlace.x, kCandidatePlace.y, m_nCharNo, true);
    // Set apart from Create, which keeps a candidate that is already there. A negative item shows
    // the empty plate.
    m_candidate->SetSlotCommand(GetWeapon(), m_nSlot, item, item >= 0);
    m_marker.Show(*this, kCommandMarker.x, kCommandMarker.y);
}

// A technique is in one slot of one heroine at most. Below 0 the slot is emptied.
void CWeaponMenu::CommandChangeCommand(int item)
{
    const ITEMSTORAGE& items = GetItemStorage();
    if (item >= 0 && items.CanEquipCommand(items.FindCommand(item), m_nCharNo, m_nSlot) != ITEMSTORAGE::CanEquip)
    {
        Refuse(kTooExpensive);
        return;
    }
    // Taken out of its old slot first; the other way round it would be removed from the new one as
    // well.
    g_battleStatus.RemoveEquippedCommand(item);
    g_battleStatus.SetEquipCommand(m_nCharNo, m_nSlot, item);
    // All of them, because the technique may have come from another heroine.
    g_battleStatus.RecalcAllHeroines();
    if (item >= 0)
        UnlockCommandHelp(items.FindCommand(item));
    CloseChangeCommand();
}

void CWeaponMenu::CloseChangeCommand()
{
    CloseList(kListAwayX, &CWeaponMenu::SeqCloseChangeCommand);
    m_slotSlide.Start(*GetChangeWindow(), kSlotWindows[static_cast<int>(GetSlotGroup(m_nSlot))].place);
    if (m_candidate)
        m_detailSlide.Start(*m_candidate, kSlotDetailPlace);
}

// The candidate settles on the slot's detail before the others leave.
void CWeaponMenu::SeqCloseChangeCommand()
{
    if (m_candidate && !m_detailSlide.x.IsAtEnd())
    {
        m_detailSlide.Move(m_candidate.Get());
        return;
    }
    m_slotSlide.Move(GetChangeWindow());
    if (!m_listSlide.Move(m_opItemWindow.Get()))
        return;
    // The slot window goes too, because its buttons are dimmed and show the old technique, and
    // SetItems would not rebuild them for the same weapon. ReturnToMain makes it anew, so
    // GetChangeWindow below finds the new one.
    Drop(GetChangeWindow(), m_slotDetail, m_candidate);
    ReturnToMain();
    GiveFocus(GetChangeWindow()->FindButton(m_nSlot));
}

// The power-up

void CWeaponMenu::OnSelectLibidoBoost(int kind)
{
    const BoostRow* boost = FindBoostRow(kind);
    if (m_nMode != Mode::Main || !m_boostWindow || !m_boostWindow->FindButton(kind))
        return;
    EnterMode(Mode::Powerup);
    m_nBoostKind = kind;
    m_boostWindow->ClearFocusable();
    m_boostWindow->SelectKind(kind);
    for (const auto& window : m_slotWindows)
        Drop(window);
    Drop(m_weaponWindow, m_commandDetail, m_moneyGauge);
    // The cursor starts at the equipped weapon or at the first technique of the ground chain.
    const int cursorItem = boost->type == ItemType::Weapon ? GetWeapon() : GetCommand(CommandSlot::Ground);
    OpenList({m_nCharNo, boost->type, boost->action, 10, 10, cursorItem}, kPowerupListAwayX, kPowerupListX);
    m_moneyGauge.Set(MakeChild<CStockExpGauge>(*this, false, false, 310, 0));
}

void CWeaponMenu::OnFocusPowerupItem(int item, bool isFocused)
{
    Drop(m_weaponDetail, m_commandDetail);
    if (!isFocused)
        return;
    if (m_opItemWindow->GetItemType() == ItemType::Weapon)
        return Create(*this, m_weaponDetail, item, kWeaponDetailPlace.x, kWeaponDetailPlace.y);
    Create(*this, m_commandDetail, kCommandDetailPlace.x, kCommandDetailPlace.y, m_nCharNo, false);
    m_commandDetail->SetCommand(item, true);
}

void CWeaponMenu::OnSelectPowerupItem(int item)
{
    // The detail is made anew for the pressed item, as ShowPowerup flashes whichever detail is
    // there.
    if (m_powerup.Request(m_nBoostKind, item))
        OnFocusPowerupItem(item, true);
}

void CWeaponMenu::ShowPowerup()
{
    m_boostWindow->Refresh();
    if (m_weaponDetail)
        m_weaponDetail->StartShow();
    if (m_commandDetail)
        m_commandDetail->StartShow();
}

bool CWeaponMenu::IsShowingPowerup() const
{
    return (m_weaponDetail && m_weaponDetail->IsAnimating()) || (m_commandDetail && m_commandDetail->IsAnimating());
}

// The order of the list may have changed under the focus.
void CWeaponMenu::OnPowerupEnd(bool canGoOn)
{
    m_opItemWindow->SetCursor(-1);
    m_opItemWindow->Refresh();
    if (!canGoOn)
        return ClosePowerup();
    // The old details go before TakeFocus, so that a focus notice can make the one for the entry
    // that has the cursor then.
    Drop(m_weaponDetail, m_commandDetail);
    m_opItemWindow->TakeFocus();
}

void CWeaponMenu::ClosePowerup()
{
    m_powerup.Cancel();
    CloseList(kPowerupListAwayX, &CWeaponMenu::SeqClosePowerup);
}

void CWeaponMenu::SeqClosePowerup()
{
    if (!m_listSlide.Move(m_opItemWindow.Get()))
        return;
    Drop(m_weaponDetail, m_commandDetail);
    if (m_moneyGauge)
        m_moneyGauge->Close();
    // CreateWindows keeps the boost window, so what SelectKind and ClearFocusable did is undone
    // here, by the stocks as they are now.
    m_boostWindow->RefreshLooks();
    m_boostWindow->RefreshFocusable();
    ReturnToMain();
    const CButton* button = m_boostWindow->FindButton(m_nBoostKind);
    // Comes after ReturnToMain, which makes the weapon window anew; that window takes the focus
    // when this kind can no longer be chosen.
    GiveFocus(button->m_bEnabled ? button : m_weaponWindow.Get());
}
