/*
 * Puts the storage menu together from a filter, a sort bar and a grid of items, and relays between
 * them. A choice in the filter comes back as SetItemType, which replaces grid and sort bar while
 * the filter stays. The grid asks for the detail window and for new counts in the filter. The menu
 * lives until filter, sort bar and grid are all gone.
 */
#include "menu/equip/storage/StorageMenu.h"

#include "adv/menu/MenuTable.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "menu/equip/storage/StorageWindows.h"
#include "menu/equip/weapon/CommandDetailWindow.h"
#include "menu/equip/weapon/WeaponWindow.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <memory>

namespace
{

std::unique_ptr<CObject> MakeDetail(int kind, int item)
{
    if (kind == ItemKind::Weapon)
        return std::make_unique<CWeaponWindow>(nullptr, 564, 300, CStorageMenu::kHeroine, item, false);
    if (kind == ItemKind::Costume)
        return std::make_unique<CCostumeDetailWindow>(CostumeView{.item = item}, 662, 290);
    auto detail = std::make_unique<CCommandDetailWindow>(737, 280, -1, false);
    detail->SetCommand(item, true);
    return detail;
}

// Holds the window that shows an item of that kind.
class CStorageItemDetailWindow final : public CObject
{
public:
    CStorageItemDetailWindow(int kind, int item) { RegisterChildObject(*this, MakeDetail(kind, item)); }

    // Goes at once, without a closing phase.
    void Close() override { Release(); }
};

} // namespace

MenuMaker CStorageMenu::GetMaker()
{
    return {.type = MenuType::Storage,
            .make = [](int) -> CObject* { return RegisterObject(std::make_unique<CStorageMenu>()); }};
}

CStorageMenu::CStorageMenu()
{
    m_nPriority = DrawPriority::Window;
    m_filter.Set(MakeChild<CStorageMenuFilter>(*this, *this, 1000, 33, ItemPlace::Inventory, ItemKind::Weapon));
    SetItemType(ItemKind::Weapon, ItemPlace::Inventory);
}

// Grid and sort bar keep their kind as a constant, so a change needs new ones. Replacing both
// together also resets the order in both: no arrow is shown and the list is unsorted.
void CStorageMenu::SetItemType(int kind, ItemPlace place)
{
    if (m_grid)
        m_grid->Release();
    if (m_sortBar)
        m_sortBar->Release();
    m_grid.Set(MakeChild<CStorageItemWindow>(*this, *this, 14, 68, kind, place));
    m_sortBar.Set(MakeChild<CStorageSort>(*this, *this, 14, 33, kind));
}

void CStorageMenu::SetSort(int order, bool isDescending)
{
    if (m_grid)
        m_grid->SetSort(order, isDescending);
}

// The former window goes in any case, so at most one detail is shown. The id may be set without a
// window, as GetDetailItem asks for the window first.
void CStorageMenu::ShowDetail(int kind, int item, bool isShown)
{
    if (m_detail)
        m_detail->Release();
    m_nDetailItem = item;
    if (isShown)
        m_detail.Set(MakeChild<CStorageItemDetailWindow>(*this, kind, item));
}

void CStorageMenu::RefreshFilter()
{
    if (m_filter)
        m_filter->Refresh();
}

void CStorageMenu::Close()
{
    CloseChildren(*this);
}

void CStorageMenu::Update()
{
    // The detail window is left out: it does not hold the menu open.
    if (!m_filter && !m_sortBar && !m_grid)
        Release();
}

CStorageItemWindow* CStorageMenu::GetGrid() const
{
    return m_grid.Get();
}
