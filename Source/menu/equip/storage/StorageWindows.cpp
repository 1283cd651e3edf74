/*
 * Lists the items of one kind in one place and moves them to the other place at a press. The three
 * windows share no state: filter and sort bar keep their own choice and report it to the menu,
 * which builds a new grid or sorts the present one. Differences between the kinds are mostly held
 * in kKinds, which is indexed by ItemKind. The grid works on m_entries, where entry i belongs to
 * tile i, and rebuilds it after a move or a new order.
 */
#include "menu/equip/storage/StorageWindows.h"

#include "base/Format.h"
#include "game/party/BattleStatus.h"
#include "menu/equip/storage/StorageMenu.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <span>
#include <string>

namespace
{

constexpr int kHeroine = CStorageMenu::kHeroine;
// Both groups of buttons report to one OnNotify, so their values must not overlap: 0 to 2 are
// kinds, 10 and 11 places.
constexpr int kFirstPlaceValue = 10; // of the filter's buttons; the kinds come before
constexpr int kPitch = 25;
constexpr int kButtonCount = 1998;
constexpr std::uint32_t kEquippedColor = 0xFFFF00;

constexpr const char* kPlaceCaptions[] = {"所持品　(%4d/%4d)", "倉庫　　(%4d/%4d)"};

struct Order
{
    const char* name;
    int width;
};

constexpr Order kWeaponOrders[] = {{"入手", 105}, {"レベル", 105}, {"コスト", 105}, {"Ｌブースト", 105}, {"種類", 105}};
constexpr Order kCommandOrders[] = {{"入手", 75},   {"コマンド", 87},   {"攻撃力", 87},
                                    {"コスト", 87}, {"Ｌブースト", 99}, {"種類", 99}};
constexpr Order kCostumeOrders[] = {{"入手", 75},   {"レベル", 87},     {"頑強度", 87},
                                    {"過激度", 87}, {"Ｌブースト", 99}, {"種類", 99}};

// The member pointers let one code path count and move any kind. The position of an order in its
// list is also the number that SortItemList gets.
struct Kind
{
    const char* name;
    std::span<const Order> orders;
    int (CItemAccess::*getCount)(ItemPlace) const;
    int (CItemAccess::*getCapacity)(ItemPlace) const;
    // Takes an id and the place where the item lies now; false when it was not moved.
    bool (CItemAccess::*move)(int, ItemPlace);
};

// By ItemKind.
constexpr Kind kKinds[] = {
    {"武器", kWeaponOrders, &CItemAccess::GetWeaponCount, &CItemAccess::GetWeaponCapacity, &CItemAccess::MoveWeapon},
    {"技", kCommandOrders, &CItemAccess::GetCommandCount, &CItemAccess::GetCommandCapacity, &CItemAccess::MoveCommand},
    {"衣装", kCostumeOrders, &CItemAccess::GetCostumeCount, &CItemAccess::GetCostumeCapacity,
     &CItemAccess::MoveCostume},
};

int CountItems(int kind, ItemPlace place)
{
    return std::invoke(kKinds[kind].getCount, GetItemAccess(), place);
}

// The index is a position within the place, not an id. Costumes are asked for without a heroine.
const ItemRecord& GetItem(int kind, int index, ItemPlace place)
{
    const CItemAccess& items = GetItemAccess();
    if (kind == ItemKind::Weapon)
        return items.GetWeapon(kHeroine, index, place);
    if (kind == ItemKind::Command)
        return items.GetCommand(kHeroine, index, place);
    return items.GetCostume(index, place);
}

// Ids of all kinds come from one counter.
bool IsEquipped(int id)
{
    const HeroineStatus& status = CBattleCommon::g_battleStatus.heroines[kHeroine];
    return status.weapon == id || std::ranges::count(status.commands, id) || std::ranges::count(status.costumes, id);
}

} // namespace

// The place buttons start without text. Refresh comes last because it writes to the buttons of
// both groups, which must exist by then.
CStorageMenuFilter::CStorageMenuFilter(CStorageMenu& menu, int x, int y, ItemPlace place, int kind)
    : CAnimeWindow(x, y, 284, 105), m_menu(menu), m_place(place), m_nKind(kind)
{
    SetTopMost(1);
    DrawInnerFrame(8, 8, 168, 90);
    for (int i = 0; i < std::ssize(m_placeButtons); ++i)
    {
        DrawBarParts(FrameStyle::Label, 15, 15 + kPitch * i, 152);
        m_placeButtons[i].Set(
            AddButton(ButtonKind::QuestTab, "", 16, 16 + kPitch * i, 152, this, kFirstPlaceValue + i));
    }
    DrawInnerFrame(176, 8, 112, 90);
    for (int i = 0; i < std::ssize(m_kindButtons); ++i)
    {
        DrawBarParts(FrameStyle::Label, 187, 15 + kPitch * i, 86);
        m_kindButtons[i].Set(AddButton(ButtonKind::QuestTab, kKinds[i].name, 185, 17 + kPitch * i, 86, this, i));
    }
    Refresh();
}

// Both counts are written anew, since a move takes from one place and adds to the other.
void CStorageMenuFilter::Refresh()
{
    for (int i = 0; i < std::ssize(m_placeButtons); ++i)
    {
        const ItemPlace place{i};
        const int capacity = std::invoke(kKinds[m_nKind].getCapacity, GetItemAccess(), place);
        m_placeButtons[i]->SetLabel(Format(kPlaceCaptions[i], CountItems(m_nKind, place), capacity));
        m_placeButtons[i]->m_bSelected = place == m_place;
    }
    for (int i = 0; i < std::ssize(m_kindButtons); ++i)
        m_kindButtons[i]->m_bSelected = i == m_nKind;
}

int CStorageMenuFilter::OnNotify(int code, CObject*)
{
    // Notifications below kButtonPressed turn negative and are ignored.
    const int value = code - kButtonPressed;
    if (value < 0 || IsClosing())
        return 0;
    // Only one of the two choices changes, the other is kept: value 2 selects the third kind in
    // the same place, value 11 the second place for the same kind.
    if (value < kFirstPlaceValue)
        m_nKind = value;
    else
        m_place = ItemPlace{value - kFirstPlaceValue};
    Refresh();
    m_menu.SetItemType(m_nKind, m_place);
    return 0;
}

CStorageSort::CStorageSort(CStorageMenu& menu, int x, int y, int kind)
    : CAnimeWindow(x, y, 542, 40), m_menu(menu), m_nKind(kind)
{
    SetTopMost(1);
    DrawInnerFrame(0, 0, m_nWidth, m_nHeight);
    int left = 7;
    for (const Order& order : kKinds[kind].orders)
    {
        DrawBarParts(FrameStyle::Label, left, 7, order.width);
        // The number of buttons so far is the value of the new one, so the first reports 0 and
        // each value matches its index in the orders. The weapon buttons start at 7, 112, 217, 322
        // and 427.
        AddButton(ButtonKind::QuestTab, order.name, left, 9, order.width, this, static_cast<int>(GetButtons().size()));
        left += order.width;
    }
}

void CStorageSort::Refresh()
{
    for (int i = 0; i < std::ssize(GetButtons()); ++i)
    {
        // At first m_nOrder is -1, which matches no button, so there is no arrow until one is
        // pressed.
        const char* arrow = i != m_nOrder ? "" : m_bDescending ? "▼" : "▲";
        GetButtons()[i]->SetLabel(kKinds[m_nKind].orders[i].name + std::string(arrow));
    }
}

int CStorageSort::OnNotify(int code, CObject*)
{
    const int order = code - kButtonPressed;
    if (order < 0 || IsClosing())
        return 0;
    // Must come before m_nOrder is set, as it compares with the former order. Pressing 2, 2, 2, 3
    // gives ascending, descending, ascending, ascending.
    m_bDescending = order == m_nOrder && !m_bDescending;
    m_nOrder = order;
    Refresh();
    m_menu.SetSort(m_nOrder, m_bDescending);
    return 0;
}

CStorageItemWindow::CStorageItemWindow(CStorageMenu& menu, int x, int y, int kind, ItemPlace place)
    : CItemGrid(x, y, 8, 10, kButtonCount), m_menu(menu), m_nKind(kind), m_place(place)
{
    LoadIcons(kind);
    Refresh();
}

void CStorageItemWindow::SetSort(int order, bool isDescending)
{
    m_nOrder = order;
    m_bDescending = isDescending;
    Refresh();
}

void CStorageItemWindow::Refresh()
{
    const ItemType type{m_nKind};
    m_entries.clear();
    // An id of 0 marks an empty place and is left out, so the index of an entry may differ from
    // the index in the storage. Later steps therefore look items up by id.
    for (int i = 0, count = CountItems(m_nKind, m_place); i < count; ++i)
        if (const ItemRecord& item = GetItem(m_nKind, i, m_place); item.id != 0)
            m_entries.push_back({.id = item.id, .isEquippedHere = IsEquipped(item.id), .isNew = item.isNew != 0});
    // Sorted before the tiles are filled, so that tile and entry share their index; SelectItem and
    // OnNotify rely on it.
    SortItemList(m_entries, type, m_nOrder, m_bDescending);

    for (int i = 0; IsEntry(i); ++i)
    {
        const ItemListEntry& entry = m_entries[i];
        const ItemRecord& item = FindListedItem(type, entry.id);
        // FillButton may give no button, so that is tested before the mark is set.
        if (CAnimeButton* button = FillButton(i, item.row, item.rarity, entry.isNew); button && entry.isEquippedHere)
        {
            button->SetSubText("E", kEquippedColor);
            button->m_bEnabled = false;
        }
    }
    // The list may have become shorter: after a move from 13 entries to 12, tile 12 would
    // otherwise keep its old picture.
    ClearButtonsFrom(static_cast<int>(m_entries.size()));
}

// A tile behind the last entry is ignored. An equipped item is refused before the move is tried,
// and a failed move leaves list and counts as they were.
void CStorageItemWindow::SelectItem(int index)
{
    if (!IsEntry(index))
        return;
    if (m_entries[index].isEquippedHere)
        PlaySystemSe(SystemSe::Fail);
    else if (!std::invoke(kKinds[m_nKind].move, GetItemAccess(), m_entries[index].id, m_place))
        Refuse("送り先に空きがありません");
    else
    {
        // The counts are shown by the filter, which the grid reaches only through the menu.
        m_menu.RefreshFilter();
        Refresh();
    }
}

// After a move the detail follows the item that stands at the tile now.
int CStorageItemWindow::OnNotify(int code, CObject* sender)
{
    const ButtonNotify notify(code, sender);
    if (IsClosing())
        return 0;
    if (notify.isPressed)
        SelectItem(notify.index);
    // Has to follow SelectItem, which may have rebuilt the entries. If the last of 12 items is
    // sent away, index 11 is no entry any more and the detail closes.
    const bool isShown = notify.isFocused && IsEntry(notify.index);
    m_menu.ShowDetail(m_nKind, isShown ? m_entries[notify.index].id : 0, isShown);
    // The entry holds the mark as it was at the last Refresh, so the item itself is asked.
    if (!notify.isFocused && IsEntry(notify.index)) // it has been looked at
        SetNewMark(notify.index, FindListedItem(ItemType{m_nKind}, m_entries[notify.index].id).isNew != 0);
    return 0;
}
