/*
 * Switches between the overview, the change screen and the power-up screen, releasing the windows
 * of one before the next is made. The windows report slots and items back through CostumeScreen;
 * m_mode then decides which calls count, and m_nSlot which card gets the focus on the way back. A
 * chosen costume passes the level check, is stored in the equip set, and then the heroine's values
 * are recalculated. The status window stays through overview and change, but a power-up closes it.
 */
#include "menu/equip/costume/CostumeMenu.h"

#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "game/party/ItemStorage.h"
#include "menu/common/MenuKit.h"
#include "menu/common/StatusWindows.h"
#include "menu/equip/costume/CostumeChangeWindow.h"
#include "menu/equip/costume/CostumeEquipSet.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "menu/equip/costume/CostumePowerupWindow.h"
#include "menu/equip/costume/CostumeWindow.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/Notices.h"

#include <memory>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr Point kMarkerPlace{250, 231};
constexpr Point kStatusPlace{0, 505};

// Takes null, because ReleaseScreens calls it for three windows and those of the other modes do
// not exist.
void ReleaseWindow(CObject* window)
{
    if (window)
        window->Release();
}

} // namespace

// stepBack dereferences and casts the menu object without a check, so it may be called only while
// a CCostumeMenu is the one open for MenuType::Costume.
MenuMaker CCostumeMenu::GetMaker()
{
    return {.type = MenuType::Costume,
            .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CCostumeMenu>()); },
            .stepBack = [] { return static_cast<CCostumeMenu&>(*GetMenuObject(MenuType::Costume)).StepBack(); }};
}

// m_nCharNo has no initialiser in the class, so it must be set before the title and the overview,
// which are both built for that heroine.
CCostumeMenu::CCostumeMenu()
{
    m_nPriority = DrawPriority::Window;
    CMenuCharManager& bar = GetCharacterBar(); // a new one settles who leads
    m_nCharNo = g_battleStatus.battleLeader;
    bar.Select(m_nCharNo);
    m_heroineTitle.Set(MakeChild<CHeroineTitle>(*this, m_nCharNo));
    CreateOverview();
}

void CCostumeMenu::Close()
{
    m_powerup.Cancel();
    Release();
}

// The status window is made only when it is missing: it survives a change of costume or heroine,
// while after a power-up a new one is needed.
void CCostumeMenu::CreateOverview()
{
    ReleaseScreens();
    m_opCostumeWindow.Set(MakeChild<CCostumeWindow>(*this, *this, m_nCharNo));
    if (!m_opStatusWindow)
        m_opStatusWindow.Set(MakeChild<CStatusWindow>(*this, m_nCharNo, kStatusPlace.x, kStatusPlace.y, true));
}

void CCostumeMenu::ReleaseScreens()
{
    ReleaseWindow(m_opCostumeWindow.Get());
    ReleaseWindow(m_opChangeWindow.Get());
    ReleaseWindow(m_opPowerupWindow.Get());
}

void CCostumeMenu::SetCharNo(int heroine)
{
    if (heroine == m_nCharNo || m_mode != Mode::Overview)
        return;
    m_nCharNo = heroine;
    m_heroineTitle->SetHeroine(heroine);
    // Replacing the overview takes the focused card with it. If there was a focus before and none
    // is left, it moves to slot 0, whose card is on every overview; without one before, none is
    // set.
    const bool hadFocus = static_cast<bool>(g_focus);
    CreateOverview();
    m_opStatusWindow->SetCharNo(heroine);
    if (hadFocus && !g_focus)
        GetSystemCommand().SetFocus(m_opCostumeWindow->FindCard(0)->m_nId);
}

void CCostumeMenu::FocusItem(int slot, bool isFocused)
{
    if (m_opCostumeWindow)
        m_opCostumeWindow->OpenDetail(slot, isFocused);
}

void CCostumeMenu::LeaveOverview(Mode mode)
{
    // With the mode changed first, SetCharNo returns at once should the bar call it while being
    // switched off.
    m_mode = mode;
    GetCharacterBar().SetActive(false);
    ReleaseScreens();
}

// The bar selects the leader when it is switched on; the mode keeps that from changing the menu's heroine.
void CCostumeMenu::ShowList()
{
    m_powerup.Cancel();
    GetCharacterBar().SetActive(true);
    GetCharacterBar().Select(m_nCharNo);
    m_mode = Mode::Overview;
    CreateOverview();
    // Only the keys need a focus to start from; with an active mouse it is left alone.
    if (const CButton* card = m_opCostumeWindow->FindCard(m_nSlot); card && !g_inputState.mouseActive)
        GetSystemCommand().SetFocus(card->m_nId);
}

void CCostumeMenu::CloseSubWindows()
{
    ShowList();
}

bool CCostumeMenu::StepBack()
{
    // Kept because ShowList sets m_mode back to Overview. From a power-up that is not modal, the
    // list is shown and the result is still true; from a modal one nothing closes, but it is true
    // as well. In change mode only the window is closed, and CloseSubWindows brings the overview
    // later.
    const Mode mode = m_mode;
    if (mode == Mode::Change)
        m_opChangeWindow->Close();
    else if (mode == Mode::Powerup && !m_powerup.IsModal())
        ShowList();
    return mode != Mode::Overview;
}

void CCostumeMenu::EnterChangeMode(int slot)
{
    m_nSlot = slot;
    LeaveOverview(Mode::Change);
    m_opChangeWindow.Set(MakeChild<CCostumeChangeWindow>(*this, *this, m_nCharNo, slot));
}

void CCostumeMenu::ChangeCostume(int slot, int item)
{
    const ITEMSTORAGE& items = GetItemStorage();
    // A negative item empties the slot and needs no level. The & binds tighter than the &&, so it
    // picks the one flag out of the result.
    if (item >= 0 && items.CanEquipCostume(items.FindCostume(item), m_nCharNo) & ITEMSTORAGE::LevelTooLow)
    {
        Refuse("必要レベルに達していません");
        return;
    }
    CCostumeEquipSet set(m_nCharNo);
    set.SetSlot(slot, item);
    // The set must be stored before her values are recalculated, and those must be new before the
    // status window is refreshed.
    set.Store();
    g_battleStatus.RecalcHeroine(m_nCharNo);
    NotifyPracticeEquipChanged(m_nCharNo);
    m_opChangeWindow->Close();
    m_opStatusWindow->Refresh();
}

void CCostumeMenu::ShowPreview(int slot, int item)
{
    // The candidate goes into a copy that is not stored. If a bonus is 12 now and would be 9, the
    // gauge gets -3; an equal one stays cleared, which is why ClearGauges comes before the loop.
    const CCostumeEquipSet worn(m_nCharNo);
    CCostumeEquipSet tried = worn;
    tried.SetSlot(slot, item);
    m_opStatusWindow->ClearGauges();
    for (int stat = 0; stat < Stat::Count; ++stat)
        if (const int change = tried.GetStatBonus(stat) - worn.GetStatBonus(stat))
            m_opStatusWindow->SetGaugeValue(stat, change);
    m_marker.Show(*this, kMarkerPlace.x, kMarkerPlace.y);
}

void CCostumeMenu::HidePreview()
{
    m_opStatusWindow->ClearGauges();
    m_marker.Hide();
}

void CCostumeMenu::EnterPowerupMode(int kind)
{
    // FindBoostRow gives null for an unknown kind, so that test has to stand before boost->type.
    const BoostRow* boost = FindBoostRow(kind);
    if (!boost || boost->type != ItemType::Costume || !CanChooseBoost(kind) || m_powerup.IsRunning())
        return;
    m_nSlot = 0;
    LeaveOverview(Mode::Powerup);
    if (m_opStatusWindow)
        m_opStatusWindow->Close();
    // Cleared even if the closed window lives on for a while, so that CreateOverview makes a new
    // one.
    m_opStatusWindow.Set(nullptr);
    m_opPowerupWindow.Set(MakeChild<CCostumePowerupWindow>(*this, *this, m_nCharNo, kind));
}

void CCostumeMenu::DoPowerup(int kind, int item)
{
    m_powerup.Request(kind, item);
}

// Anybody may be wearing it.
void CCostumeMenu::ShowPowerup()
{
    NotifyPracticeEquipChanged(-1);
    m_opPowerupWindow->StartDetailFlash();
}

bool CCostumeMenu::IsShowingPowerup() const
{
    return m_opPowerupWindow->IsDetailAnimating();
}

// While it can go on, mode and window stay and only the contents are renewed. Otherwise the
// overview returns with the focus meant for slot 0, as set by EnterPowerupMode.
void CCostumeMenu::OnPowerupEnd(bool canGoOn)
{
    canGoOn ? m_opPowerupWindow->Refresh() : ShowList();
}

CCostumeWindow* CCostumeMenu::GetOverview() const
{
    return m_opCostumeWindow.Get();
}

CCostumeChangeWindow* CCostumeMenu::GetChangeWindow() const
{
    return m_opChangeWindow.Get();
}

CCostumePowerupWindow* CCostumeMenu::GetPowerupWindow() const
{
    return m_opPowerupWindow.Get();
}
