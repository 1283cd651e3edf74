/*
 * Converts checked items into money and keeps the windows around the item list in step with it.
 * Notices from the list arrive in OnNotify: a press adds up the checked items anew, and a change
 * of focus opens, refills or closes the detail window. The sum goes through SetTotal to the
 * confirm window and the money display. SeqCheckAnveltizeExec removes the items, pays for them and
 * resets the screen for the next choice.
 */
#include "menu/equip/convert/AnveltizeMenu.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "battle/object/BattleMath.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "game/party/Money.h"
#include "menu/common/EffectBurst.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "menu/equip/items/ItemWindow.h"
#include "menu/equip/weapon/CommandDetailWindow.h"
#include "menu/equip/weapon/WeaponWindow.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr MenuPart kGuide{17};
constexpr Point kBurst{540, 580};
constexpr int kWorthOfSpark = 10;
constexpr int kMostSparks = 100;

// Answers what they were worth.
int RemoveItems(ItemType type, std::span<const int> ids)
{
    ITEMSTORAGE& items = GetItemStorage();
    // Command and SharedCommand both end in the last branch.
    return type == ItemType::Weapon    ? items.RemoveWeapons(ids)
           : type == ItemType::Costume ? items.RemoveCostumes(ids)
                                       : items.RemoveCommands(ids);
}

std::unique_ptr<CObject> MakeDetail(ItemType type, int heroine, int item)
{
    if (type == ItemType::Weapon)
        return std::make_unique<CWeaponDetailWindow>(item, 8, 320);
    if (type == ItemType::Costume)
        return std::make_unique<CCostumeDetailWindow>(CostumeView{.item = item}, 12, 244);
    // Unlike the other two, this window gets its item after it is made, by the same call that
    // later refills it.
    auto detail = std::make_unique<CCommandDetailWindow>(136, 264, heroine, false);
    detail->SetCommand(item, true);
    return detail;
}

} // namespace

MenuMaker CAnveltizeMenu::GetMaker()
{
    return {.type = MenuType::Anveltize,
            .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CAnveltizeMenu>()); }};
}

CAnveltizeMenu::CAnveltizeMenu()
{
    m_nPriority = DrawPriority::Window;
    m_anime = LoadSpriteOrEmpty("WeaponMenuParts.spm");
    CMenuCharManager& bar = GetCharacterBar(); // a new one settles who leads
    // The member has no default value, so it must be set before the list and the type window are
    // given it.
    m_nCharNo = g_battleStatus.battleLeader;
    bar.Select(m_nCharNo);

    auto guide = std::make_unique<CWeaponWindowBase>(kGuide, 0, 8);
    guide->m_nPriority = m_nPriority + 2;
    RegisterChildObject(*this, std::move(guide));
    const ItemListSetup setup{m_nCharNo, m_itemType, ItemAction::Convert, 12, 7};
    m_opItemWindow.Set(MakeChild<CItemWindow>(*this, *this, setup, 500, 8));
    m_typeWindow.Set(MakeChild<CItemTypeWindow>(*this, *this, m_nCharNo, m_itemType));
    m_confirmWindow.Set(MakeChild<CAnveltizeWindow>(*this, *this));
    m_money.Set(MakeChild<CAnveltizeMoney>(*this, m_anime));
}

void CAnveltizeMenu::SetCharNo(int heroine)
{
    // exchange stores the new number and answers the old one. Choosing the same heroine again
    // leaves the checked items alone.
    if (std::exchange(m_nCharNo, heroine) == heroine)
        return;
    // A command detail window is given its heroine when it is made, so it can't be kept for
    // another one.
    OnFocusItemOff();
    m_opItemWindow->SetCharNo(heroine);
    m_typeWindow->SetCharNo(heroine);
    SetTotal(0);
    // The focus may rest on a tile whose item has changed with the heroine. Its detail is opened
    // again here; a negative index means that the focus is not on a tile.
    if (const int index = m_opItemWindow->GetBody()->FindButtonIndex(g_focus.Get()); index >= 0)
        OnFocusItemOn(m_opItemWindow->GetItemNo(index));
}

void CAnveltizeMenu::SetItemType(ItemType type)
{
    if (std::exchange(m_itemType, type) == type)
        return;
    // OnFocusItemOn reuses a window by its class. A weapon window left open here would be handed
    // the id of a costume or a command.
    OnFocusItemOff();
    m_opItemWindow->SetItemType(type);
    m_typeWindow->SelectType(type);
    SetTotal(0);
}

int CAnveltizeMenu::OnNotify(int code, CObject* sender)
{
    const ButtonNotify notify(code, sender);
    // Without the list, the index in the notice can't be turned into an item.
    if (!m_opItemWindow)
        return 0;
    if (notify.isPressed)
        OnSelectItem();
    // A tile that is checked by dragging only tells of its press.
    notify.isFocused ? OnFocusItemOn(m_opItemWindow->GetItemNo(notify.index)) : OnFocusItemOff();
    return 0;
}

void CAnveltizeMenu::OnSelectItem()
{
    // Added up from all checked items each time, so unchecking needs no case of its own. The
    // 64-bit sum leaves room for many large values before Saturate brings it down to an int.
    std::int64_t sum = 0;
    for (const int id : m_opItemWindow->GetItemNoList())
        sum += FindListedItem(m_itemType, id).conversionValue;
    SetTotal(Saturate(sum));
}

void CAnveltizeMenu::SetTotal(int total)
{
    // The new total is stored before the windows are told, so GetConversionTotal already answers
    // it during their refresh.
    if (std::exchange(m_nTotal, total) == total)
        return;
    m_confirmWindow->Refresh();
    m_money->ShowAmount(total);
}

void CAnveltizeMenu::OnFocusItemOn(int item)
{
    if (item < 0)
        return OnFocusItemOff();
    // Weapon and command windows are refilled in place. A costume window matches neither cast, so
    // it is released and made anew for each item.
    if (auto* weapon = dynamic_cast<CWeaponDetailWindow*>(m_detail.Get()))
        return weapon->SetWeapon(item);
    if (auto* command = dynamic_cast<CCommandDetailWindow*>(m_detail.Get()))
        return command->SetCommand(item, true);
    OnFocusItemOff();
    m_detail.Set(RegisterChildObject(*this, MakeDetail(m_itemType, m_nCharNo, item)));
}

void CAnveltizeMenu::OnFocusItemOff()
{
    if (m_detail)
        m_detail->Release();
}

void CAnveltizeMenu::SeqCheckAnveltizeExec()
{
    // The payment is what the storage answers for the removal, not m_nTotal. The checked ids are
    // read before the list is refreshed below.
    const int worth = RemoveItems(m_itemType, m_opItemWindow->GetItemNoList());
    // One spark for each 10 of worth, within 1 and 100: a worth of 5 gives 1, 250 gives 25, and
    // 1000 or more gives 100.
    CreateEffectObjectsRandom(this, kBurst.x, kBurst.y, DrawPriority::Default,
                              std::clamp(worth / kWorthOfSpark, 1, kMostSparks));
    PlaySystemSe(SystemSe::Money);
    ReceiveMoney(worth);

    OnFocusItemOff();
    SetTotal(0);
    // SetTotal returns early if the total was 0 already, as with items worth nothing. This call
    // reaches the display in that case too.
    m_money->ShowAmount(0);
    m_opItemWindow->Refresh();
    m_typeWindow->Refresh();
    m_opItemWindow->TakeFocus();
}

void CAnveltizeMenu::Cancel()
{
    CMenuManager::GetInstance().SwitchMenu(MenuType::Party, -1);
}

CItemWindow& CAnveltizeMenu::GetList() const
{
    // May be called only while the item window exists, since the pointer is not checked.
    return *m_opItemWindow;
}
