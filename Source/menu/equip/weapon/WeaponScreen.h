#pragma once

// The weapon menu as its windows know it: they decide nothing themselves.
class WeaponScreen
{
public:
    enum class Mode
    {
        Main,
        WeaponList,
        CommandChange,
        Powerup,
    };

    virtual Mode GetMode() const = 0;
    virtual void OnSelectEquipWeapon() = 0;
    // The button of a technique slot has gained or lost the focus, or was pressed.
    virtual void OpenCommandDetail(int slot, bool isFocused) = 0;
    virtual void SelectChangeCommand(int slot) = 0;
    // BoostKind.
    virtual void OnSelectLibidoBoost(int kind) = 0;

protected:
    ~WeaponScreen() = default;
};
