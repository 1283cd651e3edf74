/*
 * Fills the tiles with the items that an action may use and turns presses into a cursor or, for
 * conversion, into check marks. m_entries runs parallel to the tiles: entry i is shown by tile i,
 * and tiles past the last entry are empty. RefreshList rebuilds and sorts the entries, finds the
 * cursor's item again by id, and repaints the tiles. Notifications come to OnNotify first, which
 * updates the entry and then passes them on to the owner.
 */
#include "menu/equip/items/ItemWindowBody.h"

#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "menu/common/ItemText.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/HelpChip.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>

namespace
{

constexpr std::uint32_t kSortValueColor = 0x00FFFF;
constexpr std::uint32_t kPriceColor = 0xFF6000;
constexpr std::uint32_t kUnfitTint = 0x800000;
constexpr std::uint32_t kTooDearTint = 0x000000;
constexpr std::uint32_t kCheckedTint = 0x64C864;

// Of the "E": in a slot that is open, and in one that the wearer's weapon lacks.
constexpr std::uint32_t kOwnMarkColors[] = {0xFFFF00, 0x646400};
// Both tables are indexed by isInInactiveSlot: false takes the bright colour, true the dark one.
constexpr std::uint32_t kOthersMarkColors[] = {0x00FFFF, 0x005080};

// Lists for power-ups hold a heroine's own techniques and the shared ones.
int CountButtons(const ItemListSetup& setup)
{
    const bool isPowerup = setup.action != ItemAction::Equip && setup.action != ItemAction::Convert;
    return CItemShelf<CommandItem>::kCapacity * (setup.type == ItemType::Command && isPowerup ? 2 : 1);
}

// It follows the icons of all rows.
int GetNoneIcon(ItemType type)
{
    // Icons count from 0, so the number of rows is the next free pattern: 40 and 10 rows give icon
    // 50.
    return type == ItemType::Costume ? g_gameTables.costumes.GetCount()
                                     : g_gameTables.commands.GetCount() + g_gameTables.diraviCommands.GetCount();
}

void Tint(CAnimeButton& button, std::uint32_t color)
{
    button.m_bTinted = true;
    button.m_nTint = color;
}

bool IsPressing()
{
    return g_inputState.LeftClick() || g_inputState.IsTriggered(InputBit::Decide);
}

bool IsHolding()
{
    return g_inputState.mouseLeft & MouseButton::Held || g_inputState.IsHeld(InputBit::Decide);
}

} // namespace

CItemWindowBody::CItemWindowBody(CObject* owner, const ItemListSetup& setup, int x, int y)
    : CItemGrid(x, y, setup.columns, setup.rows, CountButtons(setup)), m_owner(owner), m_setup(setup)
{
    RefreshList();
    SetCursor(FindItemIndex(setup.cursorItem));
}

void CItemWindowBody::RefreshList()
{
    // Read before the entries are replaced, as an index means nothing in the new order. A cursor
    // on the none entry, or on an item that has left the list, becomes -1.
    const int cursorItem = GetItemNo(m_nCursor);
    LoadIcons(GetItemKind(m_setup.type));
    m_entries = BuildItemList(m_setup.type, m_setup.action, m_setup.heroine, m_setup.slot);
    SortItemList(m_entries, m_setup.type, m_nSortOrder, m_bDescending);
    m_nCursor = FindItemIndex(cursorItem);
    UpdateButtons();
}

void CItemWindowBody::SetCharNo(int heroine)
{
    if (heroine == m_setup.heroine)
        return;
    m_setup.heroine = heroine;
    RefreshList();
    if (const int focused = FindButtonIndex(g_focus.Get()); focused >= 0)
    {
        CloseHelpChip();
        // RefreshList has taken the focus from tiles without an entry, so this index is valid. The
        // tile may show another item now, hence the new chip.
        TellWearer(m_entries[focused]);
    }
}

void CItemWindowBody::SetEquipNo(int slot)
{
    if (slot == m_setup.slot)
        return;
    m_setup.slot = slot;
    RefreshList();
}

void CItemWindowBody::SetSortOrder(int order, bool isDescending)
{
    if (order == m_nSortOrder && isDescending == m_bDescending)
        return;
    m_nSortOrder = order;
    m_bDescending = isDescending;
    // RefreshList builds new entries without knowing of the checks, so they are carried over by
    // id.
    const std::vector<int> checked = GetItemNoList();
    RefreshList();
    RestoreChecked(checked);
}

int CItemWindowBody::GetItemNo(int index) const
{
    return IsEntry(index) ? m_entries[index].id : ItemListEntry::kNone;
}

int CItemWindowBody::FindItemIndex(int id) const
{
    const auto entry = std::ranges::find(m_entries, id, &ItemListEntry::id);
    // A negative id finds nothing, even if the list has a none entry.
    return id < 0 || entry == m_entries.end() ? -1 : static_cast<int>(entry - m_entries.begin());
}

std::vector<int> CItemWindowBody::GetItemNoList() const
{
    std::vector<int> ids;
    for (const ItemListEntry& entry : m_entries)
        if (entry.isChecked)
            ids.push_back(entry.id);
    return ids;
}

void CItemWindowBody::RestoreChecked(const std::vector<int>& ids)
{
    for (const int id : ids)
    {
        // Checks of items that are no longer listed are dropped.
        if (const int index = FindItemIndex(id); index >= 0)
        {
            m_entries[index].isChecked = true;
            UpdateButtonIcon(index);
        }
    }
}

void CItemWindowBody::SetCursor(int index)
{
    // The old tile is cleared first, so setting the same index again leaves it selected. An index
    // of -1 leaves no tile selected.
    if (CAnimeButton* old = GetButton(m_nCursor))
        old->m_bSelected = false;
    m_nCursor = index;
    if (CAnimeButton* button = GetButton(index))
        button->m_bSelected = true;
}

void CItemWindowBody::ClearHighlights()
{
    // m_nCursor stays, so the next repaint of the cursor's tile selects it again, except in a
    // conversion list.
    for (const auto& button : GetButtons())
        if (button)
            button->m_bSelected = false;
}

void CItemWindowBody::UpdateNewMarks()
{
    for (int i = 0; i < GetButtonCount(); ++i)
        SetNewMark(i, IsEntry(i) && m_entries[i].isNew);
}

void CItemWindowBody::UpdateFocusIndex()
{
    // Counts as the first tile when the focus is elsewhere.
    m_nFocusIndex = std::max(FindButtonIndex(g_focus.Get()), 0);
}

void CItemWindowBody::UpdateButtons()
{
    const int count = static_cast<int>(m_entries.size());
    for (int i = 0; i < count; ++i)
        UpdateButtonIcon(i);
    ClearButtonsFrom(count);
}

// FillButton wipes the tile, so it comes first and the rest is laid on top. Later steps win: the
// check tint goes over any other.
void CItemWindowBody::UpdateButtonIcon(int index)
{
    if (!IsEntry(index))
        return;
    const ItemListEntry& entry = m_entries[index];
    // The none entry passes its negative id as well and needs a record in return, since rarity and
    // slots are read from it.
    const ItemRecord& item = FindListedItem(m_setup.type, entry.id);
    CAnimeButton* button =
        FillButton(index, entry.id < 0 ? GetNoneIcon(m_setup.type) : item.row, item.rarity, entry.isNew);
    if (!button)
        return;
    button->m_nLock = GetPowerupLock(item);
    // Conversion has many checked tiles and no cursor to show, so selection follows the checks
    // there.
    button->m_bSelected = m_setup.action == ItemAction::Convert ? entry.isChecked : index == m_nCursor;
    // May replace the lock set above, but just for Equip and Convert, where GetPowerupLock gives
    // None.
    ShowEquippedMark(*button, entry);
    // Orders without a number to show leave the label empty.
    if (const std::optional<int> value = GetSortValue(m_setup.type, m_nSortOrder, entry.id))
        button->SetLabel(std::to_string(*value), kSortValueColor);

    if (m_setup.action == ItemAction::Equip && entry.equipCheck != ITEMSTORAGE::CanEquip)
        Tint(*button, kUnfitTint);
    else if (m_setup.action == ItemAction::OpenSlot)
        ShowSlotCost(*button, entry.id);
    else if (m_setup.action == ItemAction::Convert)
        button->SetCornerText(std::to_string(item.conversionValue), kPriceColor);
    if (entry.isChecked)
        Tint(*button, kCheckedTint);
}

// Nothing that is equipped can be converted. A technique in a slot that is closed may be taken from there.
void CItemWindowBody::ShowEquippedMark(CAnimeButton& button, const ItemListEntry& entry) const
{
    if (!entry.isEquippedHere && !entry.isEquippedElsewhere)
        return;
    button.SetSubText("E", (entry.isEquippedElsewhere ? kOthersMarkColors : kOwnMarkColors)[entry.isInInactiveSlot]);
    // When equipping, a weapon in use here keeps its "E" but stays free to choose, while a
    // technique in an open slot here is locked. Use elsewhere locks either, unless the slot is
    // closed.
    const bool isTaken =
        !entry.isInInactiveSlot && (entry.isEquippedElsewhere || GetItemKind(m_setup.type) == ItemKind::Command);
    if (m_setup.action == ItemAction::Convert || (m_setup.action == ItemAction::Equip && isTaken))
        button.m_nLock = ButtonLock::Equipped;
}

// Her "E" does not say who she is.
void CItemWindowBody::TellWearer(const ItemListEntry& entry) const
{
    // An item she has on herself needs no name, except in a conversion list.
    if (!entry.isEquippedElsewhere && !(entry.isEquippedHere && m_setup.action == ItemAction::Convert))
        return;
    const char* const state = m_setup.type == ItemType::Costume ? "が着ています" : "が装備しています";
    ShowHelpChip(GetHeroineName(entry.wearer) + state, g_focus.Get(), ChipPlace::Below);
}

void CItemWindowBody::ShowSlotCost(CAnimeButton& button, int id) const
{
    const int cost = GetSlotCost(m_setup.type, id);
    // A negative cost means that there is no price to show.
    if (cost < 0)
        return;
    button.SetCornerText(std::to_string(cost), kPriceColor);
    // Exactly enough money is enough: 500 for a cost of 500 leaves the tile untinted. The tint
    // alone does not lock it.
    if (CBattleCommon::g_battleStatus.money < cost)
        Tint(button, kTooDearTint);
}

int CItemWindowBody::GetPowerupLock(const ItemRecord& item) const
{
    switch (m_setup.action)
    {
    case ItemAction::BoostEffect:
        if (!CanAnyEffectGrow(m_setup.type, item.id))
            return ButtonLock::NothingToBoost;
        // Boosting an effect also needs an empty slot, so both conditions are tested, the missing
        // effect first.
        [[fallthrough]];
    case ItemAction::Boost:
        return HasEmptyPowerupSlot(item) ? ButtonLock::None : ButtonLock::NoSlots;
    case ItemAction::OpenSlot:
        // Closed slots are the ones left to open; with none left, the item is locked.
        return std::ranges::count(item.slots, PowerupSlot::Closed) > 0 ? ButtonLock::None : ButtonLock::SlotsAtMost;
    default:
        return ButtonLock::None;
    }
}

// What a press outside the menu has done, as putting away a page of help, is done: holding it on means no tile.
void CItemWindowBody::Update()
{
    CItemGrid::Update();
    const bool isBegun = IsPressing() && g_nControllerState == ControllerState::Menu;
    // A drag begins with a press made in the menu and lasts while the button is held. One begun in
    // another state stays false, because holding alone never starts it.
    m_bDragging = isBegun || (m_bDragging && IsHolding());
}

// While the button is held, every tile that the focus comes to is checked or unchecked as well. In the frame of the
// press itself the tile is pressed anyway.
int CItemWindowBody::OnNotify(int code, CObject* sender)
{
    const ButtonNotify notify(code, sender);
    const bool isChecking = m_setup.action == ItemAction::Convert;
    // Presses on empty tiles end here and do not reach the owner; focus changes are passed on even
    // from there.
    if (notify.isPressed && !IsEntry(notify.index))
        return 0;
    if (notify.isPressed && isChecking)
    {
        m_entries[notify.index].isChecked = !m_entries[notify.index].isChecked;
        UpdateButtonIcon(notify.index);
    }
    else if (notify.isPressed)
        SetCursor(notify.index);
    else if (isChecking && notify.isFocused && m_bDragging && IsHolding() && !IsPressing())
    {
        // Execute presses the tile, which comes back here as a press and is checked and passed on
        // that way. The focus change itself therefore stops here.
        sender->Execute();
        return 0;
    }
    const int result = m_owner ? m_owner->OnNotify(code, sender) : 0;
    // The owner can rebuild the list while it is being told, so the index is tested again after
    // that call.
    if (!notify.isPressed && notify.isFocused && IsEntry(notify.index))
        TellWearer(m_entries[notify.index]);
    if (!notify.isPressed && !notify.isFocused && IsEntry(notify.index)) // it may have been looked at
    {
        ItemListEntry& entry = m_entries[notify.index];
        // The entry holds a copy of the flag, which is read again from the item's record.
        entry.isNew = FindListedItem(m_setup.type, entry.id).isNew != 0;
        UpdateNewMarks();
    }
    return result;
}
