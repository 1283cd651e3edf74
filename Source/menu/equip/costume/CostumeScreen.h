#pragma once

// The costume menu as its windows know it: they decide nothing about levels or payment themselves.
class CostumeScreen
{
public:
    enum class Mode
    {
        Overview,
        Change,
        Powerup,
    };

    virtual Mode GetMode() const = 0;
    virtual int GetCharNo() const = 0;

    // The card of a costume slot has gained or lost the focus, or was pressed.
    virtual void FocusItem(int slot, bool isFocused) = 0;
    virtual void EnterChangeMode(int slot) = 0;
    // A negative item empties the slot.
    virtual void ChangeCostume(int slot, int item) = 0;
    // What that would do to her values; and none of it any more.
    virtual void ShowPreview(int slot, int item) = 0;
    virtual void HidePreview() = 0;
    // The change screen has left.
    virtual void CloseSubWindows() = 0;

    // BoostKind.
    virtual void EnterPowerupMode(int kind) = 0;
    virtual void DoPowerup(int kind, int item) = 0;
    virtual bool IsPoweringUp() const = 0;

protected:
    ~CostumeScreen() = default;
};
