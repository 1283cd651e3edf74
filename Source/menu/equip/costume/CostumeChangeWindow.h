#pragma once

#include "ui/Object.h"

class CCostumeStatusWindow;
class CItemWindow;
class CostumeScreen;

// The change screen of one slot: what she wears there, the list of what fits, and the costume in focus with what it
// would change. The list slides in, and out again after Close; then the menu is told.
class CCostumeChangeWindow final : public CObject
{
public:
    CCostumeChangeWindow(CostumeScreen& menu, int heroine, int slot);

    CItemWindow* GetList() const;
    const CCostumeStatusWindow* GetTotals() const;

    void Update() override;
    void Close() override;
    int OnNotify(int code, CObject* sender) override;

private:
    void Compare(int candidate, bool isFocused);

    CostumeScreen& m_menu;
    const int m_nSlot;
    CObjectPointer m_comparison;
    TObjectPointer<CCostumeStatusWindow> m_totals;
    TObjectPointer<CItemWindow> m_list;
    CCounter m_slide;
    bool m_bClosing = false;
};
