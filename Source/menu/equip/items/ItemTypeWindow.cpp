/*
 * Shows a button for each type of item with its count, and marks the type that is listed now. A
 * press changes nothing here: OnNotify passes the type to the owner, whose SelectType call then
 * moves the mark. Labels are rewritten as a whole by Refresh, which also runs when the heroine or
 * the type changes.
 */
#include "menu/equip/items/ItemTypeWindow.h"

#include "base/Format.h"
#include "game/party/ItemStorage.h"
#include "menu/equip/items/EquipKit.h"
#include "ui/widgets/AnimeButton.h"

#include <cstddef>

namespace
{

constexpr int kCapacity = CItemShelf<WeaponItem>::kCapacity;
constexpr int kInset = 11;
constexpr int kPitch = 25;
constexpr int kButtonWidth = 150;

struct Choice
{
    ItemType type;
    const char* name;
};

// Refresh pairs button i with entry i, so the constructor must add exactly one button per entry,
// in this order.
constexpr Choice kChoices[] = {{ItemType::Weapon, "武器"},
                               {ItemType::Command, "技"},
                               {ItemType::SharedCommand, "汎用技"},
                               {ItemType::Costume, "衣装"}};

} // namespace

CItemTypeWindow::CItemTypeWindow(ItemTypeOwner& owner, int heroine, ItemType type)
    : CAnimeWindow(330, 100, 172, 120), m_owner(owner), m_nCharNo(heroine), m_type(type)
{
    SetTopMost(1);
    int y = kInset;
    for (const Choice& choice : kChoices)
    {
        // The type itself is the notification code. The label stays empty until Refresh below.
        AddButton(ButtonKind::Equipment, "", kInset, y, kButtonWidth, this, static_cast<int>(choice.type));
        y += kPitch;
    }
    Refresh();
}

void CItemTypeWindow::SelectType(ItemType type)
{
    m_type = type;
    Refresh();
}

void CItemTypeWindow::SetCharNo(int heroine)
{
    m_nCharNo = heroine;
    Refresh();
}

int CItemTypeWindow::GetCount(ItemType type) const
{
    const ITEMSTORAGE& items = GetItemStorage();
    // Costumes and shared techniques are counted without regard to the heroine.
    return type == ItemType::Weapon    ? items.GetWeaponCount(m_nCharNo)
           : type == ItemType::Command ? items.GetCommandCount(m_nCharNo)
           : type == ItemType::Costume ? items.GetCostumeCount()
                                       : items.GetSharedCommandCount();
}

void CItemTypeWindow::Refresh()
{
    for (std::size_t i = 0; i < GetButtons().size(); ++i)
    {
        CAnimeButton* button = GetButtons()[i].Get();
        if (!button)
            continue;
        const int count = GetCount(kChoices[i].type);
        // The count turns red above the capacity, not at it.
        button->SetLabel(Format("%-8s%3d /%4d", kChoices[i].name, count, kCapacity),
                         count > kCapacity ? kRefusedColor : 0);
        button->m_bSelected = kChoices[i].type == m_type;
    }
}

int CItemTypeWindow::OnNotify(int code, CObject*)
{
    // Focus notifications lack kButtonPressed and match no entry.
    for (const Choice& choice : kChoices)
        if (code == kButtonPressed + static_cast<int>(choice.type))
            m_owner.SetItemType(choice.type);
    return 0;
}
