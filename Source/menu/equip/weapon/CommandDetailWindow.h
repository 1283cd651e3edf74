#pragma once

#include "menu/equip/weapon/CommandPlate.h"
#include "menu/equip/weapon/WeaponWindowBase.h"

// One technique: its plate, and a line for each of its five effects. Until it is given one it is an empty frame.
// A technique that it has shown is no longer new.
class CCommandDetailWindow final : public CWeaponWindowBase
{
public:
    // Heroine -1: nobody's. With `checksCapacity` a cost that her weapon cannot carry is red.
    CCommandDetailWindow(int x, int y, int heroine, bool checksCapacity);

    void SetCharNo(int heroine) { m_view.heroine = heroine; }
    // What a slot of that weapon holds, or would hold.
    void SetSlotCommand(int weapon, int slot, int item, bool hasCommand);
    void SetCommand(int item, bool hasCommand);
    int GetItemNo() const { return m_view.item; }
    const CCommandPlate* GetPlate() const { return m_plate.Get(); }

    // It flashes, and shows the technique as it is then.
    void StartShow() { m_flash.Start(); }
    bool IsAnimating() const { return m_flash.IsRunning(); }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;
    void SetPos(int x, int y) override;

private:
    void PaintEffects();

    int m_nWeapon = -1;
    CommandView m_view;
    TObjectPointer<CCommandPlate> m_plate;
    WhiteFlash m_flash;
};
