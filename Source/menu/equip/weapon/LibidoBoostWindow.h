#pragma once

#include "menu/equip/weapon/WeaponWindowBase.h"
#include "ui/widgets/Button.h"

#include <vector>

class WeaponScreen;

// One BoostKind, with what is left of its stock.
class CLibidoBoostButton final : public CButton
{
public:
    CLibidoBoostButton(WeaponScreen& owner, int kind, MenuPart part, int x, int y);

    int GetBoostKind() const { return m_nBoostKind; }

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void Execute() override;
    void Close() override { Release(); }

private:
    WeaponScreen& m_owner;
    const int m_nBoostKind;
    const MenuPart m_part;
};

// The power-ups of weapons and techniques in two columns. Those whose stock is empty are dimmed and take no focus. A
// child of the weapon menu.
class CLibidoBoostWindow final : public CWeaponWindowBase
{
public:
    CLibidoBoostWindow(WeaponScreen& owner, int x, int y);

    // While its list is open: the others are dimmed, and none takes the focus.
    void SelectKind(int kind);
    void ClearFocusable();
    // As the stocks allow again.
    void RefreshLooks();
    void RefreshFocusable();
    // Null for a kind that it does not offer.
    CLibidoBoostButton* FindButton(int kind) const;

    // The counts.
    void Refresh() override;

private:
    std::vector<TObjectPointer<CLibidoBoostButton>> m_buttons;
};
