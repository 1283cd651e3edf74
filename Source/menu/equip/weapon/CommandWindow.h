#pragma once

#include "menu/equip/weapon/WeaponWindowBase.h"
#include "ui/widgets/Button.h"

#include <vector>

class CCommandPlate;
class WeaponScreen;

// One technique slot of a heroine. Its plate, a child, does the drawing.
class CCommandButton final : public CButton
{
public:
    CCommandButton(WeaponScreen& owner, int priority, int x, int y, int heroine, int slot);

    int GetSlot() const { return m_nSlot; }
    // It is dimmed unless that is its own.
    void SetSelectedSlot(int slot);

    void Update() override;
    void Draw(CSurface&, int, int) override {}
    void Close() override { Release(); }
    void SetFocus(bool isFocused) override;
    void Execute() override;
    void SetPos(int x, int y) override;

private:
    WeaponScreen& m_owner;
    const int m_nSlot;
    TObjectPointer<CCommandPlate> m_plate;
};

// The windows that the 21 technique slots are divided among; the number is the frame of its background.
enum class SlotGroup
{
    Normal, // the chain on the ground
    NormalJump,
    NormalSngl,
    NormalJumpSngl,
    NormalDbl,
    Ability,
    Anveltbreak,
    Count,
};

SlotGroup GetSlotGroup(int slot);

// The buttons of one group of slots, one below the other. Of a chain it shows as many as the weapon opens. A child of
// the weapon menu.
class CCommandWindow : public CWeaponWindowBase
{
public:
    CCommandWindow(WeaponScreen& owner, SlotGroup group, int x, int y, int heroine, int weapon);

    // Makes the buttons anew when one of the two has changed.
    void SetItems(int heroine, int weapon);
    // All buttons but that slot's are dimmed.
    void SetButtonsState(int slot);
    const std::vector<TObjectPointer<CCommandButton>>& GetButtons() const { return m_buttons; }
    // Null when it does not show that slot.
    CCommandButton* FindButton(int slot) const;

    void Refresh() override;
    void SetPos(int x, int y) override;

private:
    void AddButton(int slot);
    void ClearButtons();
    void PlaceButtons();

    WeaponScreen& m_owner;
    const SlotGroup m_group;
    int m_nCharNo;
    int m_nWeapon;
    std::vector<TObjectPointer<CCommandButton>> m_buttons;
};

template <SlotGroup Group>
class TEquipWindow final : public CCommandWindow
{
public:
    TEquipWindow(WeaponScreen& owner, int x, int y, int heroine, int weapon)
        : CCommandWindow(owner, Group, x, y, heroine, weapon)
    {
    }
};

using CEquipNormalWindow = TEquipWindow<SlotGroup::Normal>;
using CEquipNormalJumpWindow = TEquipWindow<SlotGroup::NormalJump>;
using CEquipNormalSnglWindow = TEquipWindow<SlotGroup::NormalSngl>;
using CEquipNormalJumpSnglWindow = TEquipWindow<SlotGroup::NormalJumpSngl>;
using CEquipNormalDblWindow = TEquipWindow<SlotGroup::NormalDbl>;
using CEquipAbilityWindow = TEquipWindow<SlotGroup::Ability>;
using CEquipAnveltbreakWindow = TEquipWindow<SlotGroup::Anveltbreak>;
