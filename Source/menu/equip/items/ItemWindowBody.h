#pragma once

#include "menu/equip/ItemList.h"
#include "menu/equip/items/ItemGrid.h"

#include <vector>

// What an item list shows, and how large it is.
struct ItemListSetup
{
    int heroine;
    ItemType type;
    ItemAction action;
    int columns;
    int rows;            // that can be seen
    int cursorItem = -1; // its tile is marked at first
    int slot = -1;       // the equipment slot that it serves
};

// The tiles of an item list: icons, marks and numbers, and locks on what cannot serve its action. It passes focus and
// presses on to its owner (see ButtonNotify) and never changes an item itself.
class CItemWindowBody final : public CItemGrid
{
public:
    CItemWindowBody(CObject* owner, const ItemListSetup& setup, int x, int y);

    // Anew from the inventory. Nothing is checked afterwards; the cursor stays on its item.
    void RefreshList();
    void SetCharNo(int heroine);
    void SetEquipNo(int slot);
    // What is checked stays so.
    void SetSortOrder(int order, bool isDescending);

    const ItemList& GetEntries() const { return m_entries; }
    int GetEquipNo() const { return m_setup.slot; }
    // -1 outside the list and for the none entry.
    int GetItemNo(int index) const;
    // -1 when it is not listed.
    int FindItemIndex(int id) const;
    // The ids of the checked entries, in the list's order.
    std::vector<int> GetItemNoList() const;

    // The tile that was pressed last; -1 none.
    int GetCursor() const { return m_nCursor; }
    void SetCursor(int index);
    void ClearHighlights();
    void UpdateNewMarks();
    void UpdateButtonIcon(int index);

    // Remembers which tile has the focus; the first one when none has.
    void UpdateFocusIndex();
    CAnimeButton* GetFocusButton() const { return GetButton(m_nFocusIndex); }

    void Update() override;
    int OnNotify(int code, CObject* sender) override;

private:
    bool IsEntry(int index) const { return index >= 0 && index < static_cast<int>(m_entries.size()); }
    void UpdateButtons();
    void RestoreChecked(const std::vector<int>& ids);
    void ShowEquippedMark(CAnimeButton& button, const ItemListEntry& entry) const;
    void TellWearer(const ItemListEntry& entry) const;
    void ShowSlotCost(CAnimeButton& button, int id) const;
    int GetPowerupLock(const ItemRecord& item) const;

    CObjectPointer m_owner;
    ItemListSetup m_setup;
    ItemList m_entries;
    int m_nCursor = -1;
    int m_nFocusIndex = 0;
    int m_nSortOrder = -1;
    bool m_bDescending = false;
    bool m_bDragging = false;
};
