/*
 * Draws a weapon in two forms: a large window that can also act as a button, and a small card.
 * Both keep only the weapon's id and look its record up again at every Refresh, which composes the
 * picture. The large window also owns a capacity gauge, built by CreateGauge and filled by
 * Refresh, so a new gauge needs a Refresh after it. Presses go to the owner, whose mode also
 * decides what the new mark means.
 */
#include "menu/equip/weapon/WeaponWindow.h"

#include "adv/menu/SystemCommand.h"
#include "base/Format.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemStorage.h"
#include "menu/common/ItemText.h"
#include "menu/common/MenuKit.h"
#include "menu/equip/weapon/WeaponScreen.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/BarGauge.h"

#include <algorithm>
#include <memory>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr MenuPart kWindow{0};
constexpr MenuPart kCard{24};
constexpr int kWindowRarityFrame = 0;
constexpr int kCardRarityFrame = 2;
constexpr int kLargeIcon = 320;
constexpr int kGlow = 32;

constexpr Point kGaugePlace{470, 87};
constexpr int kGaugeLength = 220; // of the capacity that follows
constexpr int kGaugeCapacity = 99;
constexpr int kLargestCapacity = 999; // its gauge ends far outside the screen
constexpr int kGaugeStyle = 4;

const WeaponItem& FindWeapon(int id)
{
    return GetItemAccess().FindWeapon(id, ItemPlace::Either);
}

void DrawName(CSurface& picture, const WeaponItem& weapon, int x, int y)
{
    DrawMenuText(picture, SystemFont::System24B, GetItemRecord(ItemKind::Weapon, weapon.row), x, y, 0xFFFFFF);
}

// Only the first effect of the weapon is shown; text and colour both come from it.
void DrawEffect(CSurface& picture, const WeaponItem& weapon, int x, int y)
{
    const ItemEffect& effect = weapon.effects[0];
    DrawMenuText(picture, SystemFont::System16, BuildItemParameterText(effect), x, y,
                 GetSkillTextColour(effect, false));
}

} // namespace

// The position must be set before CreateGauge, which reads it. Refresh comes before ClearNewFlag,
// so that in the weapon list a new weapon still gets its mark in this first picture.
CWeaponWindow::CWeaponWindow(WeaponScreen* owner, int x, int y, int heroine, int weapon, bool checksLevel)
    : CButton(ButtonKind::Equipment), m_owner(owner), m_nCharNo(heroine), m_nWeapon(weapon), m_bChecksLevel(checksLevel)
{
    m_nPriority = DrawPriority::Window + 1;
    m_nX = x;
    m_nY = y;
    m_bEnabled = owner != nullptr;
    if (!owner)
        RemoveFromButtonList();
    CreateGauge();
    Refresh();
    GetItemStorage().ClearNewFlag(weapon);
}

void CWeaponWindow::CreateGauge()
{
    if (m_gauge)
        m_gauge->Release();
    const int capacity = FindWeapon(m_nWeapon).capacity;
    // The length grows with the capacity: 45 gives 220 * 45 / 99 = 100, 99 gives 220, and from 999
    // up it stays at 2220. At zero or less no gauge is made, so users of m_gauge test it first.
    const int length = kGaugeLength * std::clamp(capacity, 0, kLargestCapacity) / kGaugeCapacity;
    if (length > 0)
        m_gauge.Set(MakeChild<CBarGauge>(*this, m_nPriority + 1, 0, m_nX + kGaugePlace.x, m_nY + kGaugePlace.y, length,
                                         0, capacity));
}

void CWeaponWindow::SetCharNoAndItemNo(int heroine, int weapon)
{
    m_nCharNo = heroine;
    // The length is fixed when the gauge is made, so another weapon needs a new one. Another
    // heroine changes only the value, which Refresh sets.
    if (std::exchange(m_nWeapon, weapon) != weapon)
        CreateGauge();
    Refresh();
}

void CWeaponWindow::SetSelectable(bool isSelectable)
{
    // Without an owner it stays disabled, whatever is asked.
    m_bEnabled = isSelectable && m_owner;
    // A focus held here is dropped in both cases, even when the window becomes selectable.
    if (g_focus == this)
        GetSystemCommand().ClearFocus();
}

// On the main screen the mark says that new weapons wait in the list.
bool CWeaponWindow::IsNew() const
{
    if (!m_owner)
        return false;
    if (m_owner->GetMode() == WeaponScreen::Mode::Main)
        return GetItemStorage().HasNewWeaponOf(m_nCharNo);
    // In the list the mark belongs to the shown weapon itself; the remaining modes have none.
    return m_owner->GetMode() == WeaponScreen::Mode::WeaponList && FindWeapon(m_nWeapon).isNew != 0;
}

void CWeaponWindow::Refresh()
{
    const WeaponItem& weapon = FindWeapon(m_nWeapon);
    // Goes below zero when the equipped techniques cost more than the weapon holds: capacity 30
    // and cost 34 give -4, shown in red as "-4/30".
    const int left = weapon.capacity - g_battleStatus.GetEquippedCommandCost(m_nCharNo, m_nWeapon);
    if (m_gauge)
    {
        m_gauge->SetMaximum(weapon.capacity);
        m_gauge->SetValue(left, kGaugeStyle);
    }
    CSurface* picture = StartPicture(*this, kWindow);
    if (!picture)
        return;
    // Only frame, icon and name depend on a valid id; the numbers below are drawn regardless.
    if (weapon.id > 0)
    {
        DrawRarityFrame(*picture, weapon, kWindowRarityFrame, 20, 20);
        DrawItemPicture(*picture, ItemKind::Weapon, weapon.row, 60, 60, kLargeIcon);
        DrawName(*picture, weapon, 135, 26);
    }
    DrawMenuValue(*picture, Format("%2d", weapon.level), 143, 86,
                  m_bChecksLevel && GetItemStorage().CanEquipWeapon(m_nWeapon, m_nCharNo) == ITEMSTORAGE::LevelTooLow);
    DrawMenuValue(*picture, Format("%2d/%2d", left, weapon.capacity), 421, 86, left < 0);
    DrawPowerupSlots(*picture, weapon, 246, 92);
    DrawValueNumber(*picture, 600, 50, 0, weapon.commandSlots);
    DrawValueNumber(*picture, 680, 50, 0, weapon.subSlots);
    DrawEffect(*picture, weapon, 195, 62);
    if (IsNew())
        DrawNewMark(*picture, 12, 16);
}

void CWeaponWindow::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    DrawGlow(target, GetObjectRect(*this, x, y), kGlow);
}

void CWeaponWindow::SetFocus(bool isFocused)
{
    CButton::SetFocus(isFocused && m_bEnabled);
    // Runs on losing the focus as well as on gaining it.
    if (m_bEnabled)
        GetItemStorage().ClearNewFlag(m_nWeapon);
}

void CWeaponWindow::Execute()
{
    // This class enables the button only when it has an owner, so m_owner needs no check of its
    // own.
    if (m_bEnabled)
        m_owner->OnSelectEquipWeapon();
}

void CWeaponWindow::SetY(int y)
{
    m_nY = y;
    // The gauge has its own screen position and would stay behind otherwise.
    if (m_gauge)
        m_gauge->SetY(y + kGaugePlace.y);
}

CWeaponDetailWindow::CWeaponDetailWindow(int weapon, int x, int y) : m_nWeapon(weapon)
{
    m_nPriority = DrawPriority::Window;
    SetPos(x, y);
    // The card draws no new mark, so clearing the flag before Refresh loses nothing.
    GetItemStorage().ClearNewFlag(weapon);
    Refresh();
}

void CWeaponDetailWindow::SetWeapon(int weapon)
{
    // The same weapon is not drawn again here; a change of its level or capacity needs a call of
    // Refresh.
    if (std::exchange(m_nWeapon, weapon) == weapon)
        return;
    GetItemStorage().ClearNewFlag(weapon);
    Refresh();
}

void CWeaponDetailWindow::Refresh()
{
    const WeaponItem& weapon = FindWeapon(m_nWeapon);
    CSurface* picture = StartPicture(*this, kCard);
    if (!picture || weapon.id <= 0)
        return;
    DrawRarityFrame(*picture, weapon, kCardRarityFrame, 20, 20);
    DrawItemPicture(*picture, ItemKind::Weapon, weapon.row, 52, 52);
    DrawName(*picture, weapon, 105, 22);
    DrawMenuValue(*picture, Format("%2d", weapon.level), 138, 72);
    DrawMenuValue(*picture, Format("%2d", weapon.capacity), 158, 50);
    DrawPowerupSlots(*picture, weapon, 242, 77);
    DrawValueNumber(*picture, 384, 91, 0, weapon.commandSlots);
    DrawValueNumber(*picture, 452, 91, 0, weapon.subSlots);
    DrawEffect(*picture, weapon, 215, 50);
}
