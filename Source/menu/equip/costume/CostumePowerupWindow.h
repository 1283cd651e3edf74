#pragma once

#include "ui/Object.h"

class CCostumeDetailWindow;
class CItemWindow;
class CostumeScreen;

// The power-up screen of one BoostKind: the list of costumes, the boosts, the money, and the costume in focus. While a
// power-up runs it does not listen to the list.
class CCostumePowerupWindow final : public CObject
{
public:
    CCostumePowerupWindow(CostumeScreen& menu, int heroine, int kind);

    CItemWindow* GetList() const;

    void StartDetailFlash();
    bool IsDetailAnimating() const;

    void Update() override;
    // After a power-up: list, counts and detail anew.
    void Refresh() override;
    int OnNotify(int code, CObject* sender) override;

private:
    void ShowDetail(int item, bool isFocused);

    CostumeScreen& m_menu;
    const int m_type;
    TObjectPointer<CItemWindow> m_list;
    CObjectPointer m_boosts;
    TObjectPointer<CCostumeDetailWindow> m_detail;
    CCounter m_slide;
};
