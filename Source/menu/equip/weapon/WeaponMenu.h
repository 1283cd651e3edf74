#pragma once

#include "adv/menu/MenuTable.h"
#include "menu/common/MenuCharManager.h"
#include "menu/equip/items/PowerupChain.h"
#include "menu/equip/weapon/CommandWindow.h"
#include "menu/equip/weapon/WeaponScreen.h"

#include <array>

class CCommandDetailWindow;
class CItemWindow;
class CLibidoBoostWindow;
class CWeaponDetailWindow;
class CWeaponWindow;
struct ItemListSetup;

// One heroine's weapon and technique slots. From this main screen three lists slide in: of her weapons, of the
// techniques for a slot, and of what a power-up can go into. The back button leaves a list first.
//
// The menu draws nothing itself. Its windows tell it of focus and presses, and it alone changes the party.
class CWeaponMenu final : public CObject, public WeaponScreen, public HeroineMenu, private PowerupScreen
{
public:
    static MenuMaker GetMaker();

    CWeaponMenu();

    int GetCharNo() const { return m_nCharNo; }
    void SetCharNo(int heroine) override;
    // Leaves the open list. False on the main screen.
    bool StepBack();

    Mode GetMode() const override { return m_nMode; }
    void OnSelectEquipWeapon() override;
    void OpenCommandDetail(int slot, bool isFocused) override;
    void SelectChangeCommand(int slot) override;
    void OnSelectLibidoBoost(int kind) override;

    // Null while they are not on screen.
    CItemWindow* GetItemWindow() const;
    CCommandWindow* GetSlotWindow(SlotGroup group) const { return m_slotWindows[static_cast<int>(group)].Get(); }
    CLibidoBoostWindow* GetBoostWindow() const;
    const PowerupChain& GetPowerup() const { return m_powerup; }

    void Update() override;
    void Refresh() override;
    void Close() override { Release(); }
    void Release() override;
    int OnNotify(int code, CObject* sender) override;

private:
    using Step = void (CWeaponMenu::*)();

    // A window on its way.
    struct Slide
    {
        void Start(const CObject& window, Point to);
        // True when it has arrived, or is gone.
        bool Move(CObject* window);

        CCounter x;
        CCounter y;
    };

    int GetWeapon() const;
    int GetCommand(int slot) const;

    void CreateWindows();
    void EnterMode(Mode mode);
    void ReturnToMain();
    void OpenList(const ItemListSetup& setup, int fromX, int toX);
    void SeqOpenList();
    void CloseList(int toX, Step step);

    void OnFocusEquipWeapon(int item, bool isFocused);
    void CommandEquipWeapon(int item);
    void CloseEquipWeapon();
    void SeqCloseEquipWeapon();

    CCommandWindow* GetChangeWindow() const;
    void CreateChangeCommandWindows(int slot);
    void ShowChangedSlot(int slot);
    void SeqOpenChangeCommand();
    void OnFocusChangeCommand(int item, bool isFocused);
    void CommandChangeCommand(int item);
    void CloseChangeCommand();
    void SeqCloseChangeCommand();

    void OnFocusPowerupItem(int item, bool isFocused);
    void OnSelectPowerupItem(int item);
    void ShowPowerup() override;
    bool IsShowingPowerup() const override;
    void OnPowerupEnd(bool canGoOn) override;
    void ClosePowerup();
    void SeqClosePowerup();

    Mode m_nMode = Mode::Main;
    int m_nCharNo;
    Step m_pfnSeq = nullptr; // something slides; the lists are not listened to meanwhile
    bool m_bLeavesList = false;

    TObjectPointer<CHeroineTitle> m_heroineTitle;

    // The main screen.
    TObjectPointer<CWeaponWindow> m_weaponWindow;
    std::array<TObjectPointer<CCommandWindow>, static_cast<int>(SlotGroup::Count)> m_slotWindows;
    TObjectPointer<CLibidoBoostWindow> m_boostWindow;
    TObjectPointer<CCommandDetailWindow> m_commandDetail; // of the slot, or of the power-up list's tile, in focus
    CObjectPointer m_trainingButton;

    // All lists.
    TObjectPointer<CItemWindow> m_opItemWindow;
    Slide m_listSlide;
    Slide m_detailSlide; // of the preview, the slot's detail or the candidate
    ChangeMarker m_marker;

    // The weapon list.
    TObjectPointer<CWeaponWindow> m_preview;

    // The technique change.
    int m_nSlot = 0;
    Slide m_slotSlide;
    TObjectPointer<CCommandDetailWindow> m_slotDetail;
    TObjectPointer<CCommandDetailWindow> m_candidate;

    // The power-up.
    int m_nBoostKind = BoostKind::WeaponSlot;
    PowerupChain m_powerup{*this, *this};
    TObjectPointer<CWeaponDetailWindow> m_weaponDetail;
    CObjectPointer m_moneyGauge;
};
