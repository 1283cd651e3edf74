#pragma once

#include "menu/equip/ItemList.h"
#include "ui/widgets/AnimeWindow.h"

// Who is told which type of item the player wants to see.
class ItemTypeOwner
{
public:
    virtual void SetItemType(ItemType type) = 0;

protected:
    ~ItemTypeOwner() = default;
};

// A button for each type of item, with how many of them the party holds. A child of its owner, which answers a press
// with SelectType.
class CItemTypeWindow final : public CAnimeWindow
{
public:
    CItemTypeWindow(ItemTypeOwner& owner, int heroine, ItemType type);

    void SelectType(ItemType type);
    void SetCharNo(int heroine);

    void Refresh() override;
    int OnNotify(int code, CObject* sender) override;

private:
    int GetCount(ItemType type) const;

    ItemTypeOwner& m_owner;
    int m_nCharNo;
    ItemType m_type;
};
