#pragma once

#include "menu/equip/items/EquipKit.h"
#include "ui/widgets/Button.h"

class CBarGauge;
class WeaponScreen;

// A weapon in a heroine's hands: picture, name, level, what is left of its capacity, power-up slots, the lengths of its
// chains and its effect. In the weapon menu it is the button that opens the weapon list. A weapon that it has shown is
// no longer new.
class CWeaponWindow final : public CButton
{
public:
    // `owner` is its parent; without one it only shows. With `checksLevel` a level above hers is red.
    CWeaponWindow(WeaponScreen* owner, int x, int y, int heroine, int weapon, bool checksLevel);

    void SetCharNoAndItemNo(int heroine, int weapon);
    int GetItemNo() const { return m_nWeapon; }
    // Otherwise it takes neither focus nor press.
    void SetSelectable(bool isSelectable);

    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void Close() override { Release(); }
    void SetFocus(bool isFocused) override;
    void Execute() override;
    void SetY(int y) override;

private:
    void CreateGauge();
    bool IsNew() const;

    WeaponScreen* const m_owner;
    int m_nCharNo;
    int m_nWeapon;
    const bool m_bChecksLevel;
    TObjectPointer<CBarGauge> m_gauge;
};

// The small card of a weapon, for lists. A weapon that it has shown is no longer new.
class CWeaponDetailWindow final : public CFlashWindow
{
public:
    CWeaponDetailWindow(int weapon, int x, int y);

    void SetWeapon(int weapon);
    int GetItemNo() const { return m_nWeapon; }

    void Refresh() override;

private:
    int m_nWeapon;
};
