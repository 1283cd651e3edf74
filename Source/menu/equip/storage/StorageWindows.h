#pragma once

#include "game/party/ItemAccess.h"
#include "menu/equip/ItemList.h"
#include "menu/equip/items/ItemGrid.h"

#include <array>

class CStorageMenu;

// The windows of the storage menu, which is their parent and relays between them. `kind` is an ItemKind.

// Chooses the kind and the place that are listed, and tells how full both places are.
class CStorageMenuFilter final : public CAnimeWindow
{
public:
    CStorageMenuFilter(CStorageMenu& menu, int x, int y, ItemPlace place, int kind);

    void Refresh() override;
    int OnNotify(int code, CObject* sender) override;

private:
    CStorageMenu& m_menu;
    ItemPlace m_place;
    int m_nKind;
    std::array<TObjectPointer<CAnimeButton>, 2> m_placeButtons;
    std::array<TObjectPointer<CAnimeButton>, 3> m_kindButtons;
};

// A button for each order of the kind. The first press sorts ascending, the next one descending.
class CStorageSort final : public CAnimeWindow
{
public:
    CStorageSort(CStorageMenu& menu, int x, int y, int kind);

    void Refresh() override;
    int OnNotify(int code, CObject* sender) override;

private:
    CStorageMenu& m_menu;
    const int m_nKind;
    int m_nOrder = -1;
    bool m_bDescending = false;
};

// All items of one kind in one place; pressing one sends it to the other place. The inventory is that of heroine 0,
// and what she has equipped stays there.
class CStorageItemWindow final : public CItemGrid
{
public:
    CStorageItemWindow(CStorageMenu& menu, int x, int y, int kind, ItemPlace place);

    const ItemList& GetEntries() const { return m_entries; }
    // As SortItemList takes them.
    void SetSort(int order, bool isDescending);
    void SelectItem(int index);

    void Refresh() override;
    int OnNotify(int code, CObject* sender) override;

private:
    bool IsEntry(int index) const { return index >= 0 && index < static_cast<int>(m_entries.size()); }

    CStorageMenu& m_menu;
    const int m_nKind;
    const ItemPlace m_place;
    int m_nOrder = -1; // as they lie
    bool m_bDescending = false;
    ItemList m_entries;
};
