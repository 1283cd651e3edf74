#pragma once

#include "menu/equip/items/ItemWindowBody.h"

#include <vector>

class CItemSortWindow;

// The list in which a menu lets the player pick items: a row of sort buttons, and the tiles below it. It opens in the
// order that he chose last for that kind of item.
//
//     m_list.Set(MakeChild<CItemWindow>(
//         *this, *this, ItemListSetup{heroine, ItemType::Weapon, ItemAction::Equip, 8, 4}, 740, 33));
//
// The owner hears of the tiles through OnNotify (see ButtonNotify). After Close it ends by itself.
class CItemWindow final : public CObject
{
public:
    CItemWindow(CObject& owner, const ItemListSetup& setup, int x, int y);

    ItemType GetItemType() const { return m_setup.type; }
    int GetEquipNo() const { return m_setup.slot; }
    bool IsCheckMode() const { return m_setup.action == ItemAction::Convert; }

    void SetItemType(ItemType type);
    void SetCharNo(int heroine);
    void SetEquipNo(int slot);
    // The settings keep it.
    void SetSortOrder(int order, bool isDescending);

    // -1 outside the list and for the none entry.
    int GetItemNo(int index) const;
    bool IsEmptyEntry(int index) const;
    // The ids of the checked entries.
    std::vector<int> GetItemNoList() const;
    void SetCursor(int index);
    void ClearHighlights();

    // For an owner that has not listened for a while. Keys and pad get the focus on the tile that has it, else on the
    // cursor's or the first; the mouse keeps its own. Either way the owner hears of it anew.
    void TakeFocus();

    // Both are null after Close.
    CItemWindowBody* GetBody() const { return m_opBody.Get(); }
    CItemSortWindow* GetSortWindow() const;

    void FollowScroll();

    void Update() override;
    void Refresh() override;
    void Close() override;
    void SetX(int x) override;
    bool HitTestRect(int x, int y) const override;

private:
    void CreateWindows();
    void StartAtCursor() const;

    CObjectPointer m_owner;
    ItemListSetup m_setup;
    TObjectPointer<CItemSortWindow> m_opSortWindow;
    TObjectPointer<CItemWindowBody> m_opBody;
};
