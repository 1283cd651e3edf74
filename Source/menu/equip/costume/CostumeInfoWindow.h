#pragma once

#include "menu/equip/items/EquipKit.h"
#include "ui/widgets/Button.h"

class CostumeScreen;
struct CostumeItem;

// What a card shows, and for whom.
struct CostumeView
{
    CostumeScreen* menu = nullptr; // outlives the card; without one there is no mark and no heroine
    int item = -1;                 // -1: the empty card
    int slot = -1;
    bool checksLevel = false; // a level above hers is red
};

// The card of one costume: icon, body part, name, level, power-up slots, toughness and extremeness. In the overview it
// is the button of its slot.
class CCostumeInfoWindow final : public CButton
{
public:
    CCostumeInfoWindow(const CostumeView& view, int x, int y, bool isButton);

    int GetItemNo() const { return m_view.item; }
    bool HasNewMark() const { return m_bNewMark; }
    void StartFlash() { m_flash.Start(); }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void Close() override { RemoveFromButtonList(); }
    void SetFocus(bool isFocused) override;
    void Execute() override;

private:
    void Paint(CSurface& picture, const CostumeItem& costume) const;
    bool IsNew() const;

    const CostumeView m_view;
    bool m_bNewMark = false;
    WhiteFlash m_flash;
};

// A card, and a line for each of the costume's five effects. A costume that it has shown is no longer new.
class CCostumeDetailWindow final : public CFlashWindow
{
public:
    CCostumeDetailWindow(const CostumeView& view, int x, int y);

    int GetItemNo() const { return m_nItem; }
    void StartShow() override; // its card, too
    void Refresh() override;
    void SetX(int x) override;
    void SetY(int y) override;

private:
    const int m_nItem;
    TObjectPointer<CCostumeInfoWindow> m_card;
};
