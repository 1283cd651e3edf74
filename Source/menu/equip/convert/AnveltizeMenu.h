#pragma once

#include "menu/common/AnveltizeMoney.h"
#include "menu/common/MenuCharManager.h"
#include "menu/equip/items/ItemTypeWindow.h"

class CItemWindow;
struct MenuMaker;

// Turns items into enigmatite: the player chooses a type, checks any number of items and sees what they are worth.
// Another type or heroine begins with nothing checked.
class CAnveltizeMenu final : public CObject, public HeroineMenu, public ItemTypeOwner, public AnveltizeOwner
{
public:
    CAnveltizeMenu();
    static MenuMaker GetMaker();

    void SetCharNo(int heroine) override;
    void SetItemType(ItemType type) override;

    int GetConversionTotal() const override { return m_nTotal; }
    void SeqCheckAnveltizeExec() override;
    void Cancel() override;

    CItemWindow& GetList() const;

    void Close() override { Release(); }
    int OnNotify(int code, CObject* sender) override;

private:
    void OnSelectItem();
    void SetTotal(int total);
    void OnFocusItemOn(int item);
    void OnFocusItemOff();

    int m_nCharNo;
    ItemType m_itemType = ItemType::Weapon;
    int m_nTotal = 0;
    TObjectPointer<CItemWindow> m_opItemWindow;
    TObjectPointer<CItemTypeWindow> m_typeWindow;
    TObjectPointer<CAnveltizeWindow> m_confirmWindow;
    TObjectPointer<CAnveltizeMoney> m_money;
    CObjectPointer m_detail;
};
