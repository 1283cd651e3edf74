#pragma once

#include "menu/common/MenuCharManager.h"
#include "menu/equip/costume/CostumeScreen.h"
#include "menu/equip/items/EquipKit.h"
#include "menu/equip/items/PowerupChain.h"

class CCostumeChangeWindow;
class CCostumePowerupWindow;
class CCostumeWindow;
class CStatusWindow;
struct MenuMaker;

// What one heroine wears: the overview of her five slots, the change screen of one of them, and the power-ups. It draws
// nothing itself; its windows ask it for every decision, and it changes party and items.
class CCostumeMenu final : public CObject, public HeroineMenu, public CostumeScreen, private PowerupScreen
{
public:
    CCostumeMenu();
    static MenuMaker GetMaker();

    Mode GetMode() const override { return m_mode; }
    int GetCharNo() const override { return m_nCharNo; }
    void SetCharNo(int heroine) override;

    void FocusItem(int slot, bool isFocused) override;
    void EnterChangeMode(int slot) override;
    void ChangeCostume(int slot, int item) override;
    void ShowPreview(int slot, int item) override;
    void HidePreview() override;
    void CloseSubWindows() override;

    // Refused with an empty stock.
    void EnterPowerupMode(int kind) override;
    void DoPowerup(int kind, int item) override;
    bool IsPoweringUp() const override { return m_powerup.IsRunning(); }

    // The back button: true when it has only left a sub-screen, or is busy.
    bool StepBack();

    // Each is null outside its mode.
    CCostumeWindow* GetOverview() const;
    CCostumeChangeWindow* GetChangeWindow() const;
    CCostumePowerupWindow* GetPowerupWindow() const;

    void Update() override { m_powerup.Update(); }
    void Close() override;

private:
    void ShowPowerup() override;
    bool IsShowingPowerup() const override;
    void OnPowerupEnd(bool canGoOn) override;

    void ReleaseScreens();
    void LeaveOverview(Mode mode);
    void ShowList();
    void CreateOverview();

    Mode m_mode = Mode::Overview;
    int m_nCharNo;
    int m_nSlot = 0; // whose card the keys come back to
    TObjectPointer<CHeroineTitle> m_heroineTitle;
    TObjectPointer<CCostumeWindow> m_opCostumeWindow;
    TObjectPointer<CCostumeChangeWindow> m_opChangeWindow;
    TObjectPointer<CCostumePowerupWindow> m_opPowerupWindow;
    TObjectPointer<CStatusWindow> m_opStatusWindow;
    ChangeMarker m_marker;
    PowerupChain m_powerup{*this, *this};
};
