#pragma once

#include "game/party/ItemAccess.h"
#include "ui/Object.h"

class CStorageItemWindow;
struct MenuMaker;

// Moves items between the inventory and the storage, one ItemKind at a time. It begins with the inventory's weapons,
// and ends when its windows have closed.
class CStorageMenu final : public CObject
{
public:
    static constexpr int kHeroine = 0; // who goes down the floors

    CStorageMenu();
    static MenuMaker GetMaker();

    // A new list, unsorted.
    void SetItemType(int kind, ItemPlace place);
    void SetSort(int order, bool isDescending);
    void ShowDetail(int kind, int item, bool isShown);
    void RefreshFilter();

    CStorageItemWindow* GetGrid() const;
    // -1 while no detail is shown.
    int GetDetailItem() const { return m_detail ? m_nDetailItem : -1; }

    void Update() override;
    void Close() override;

private:
    CObjectPointer m_filter;
    CObjectPointer m_sortBar;
    TObjectPointer<CStorageItemWindow> m_grid;
    CObjectPointer m_detail;
    int m_nDetailItem = -1;
};
