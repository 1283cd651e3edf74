#pragma once

#include "menu/equip/items/EquipKit.h"

// A window that is one picture of the menus' parts. It has no animation: Close ends it at once.
class CWeaponWindowBase : public CObject
{
public:
    CWeaponWindowBase(MenuPart part, int x, int y) : m_part(part)
    {
        m_nPriority = DrawPriority::Window;
        m_nX = x;
        m_nY = y;
        TakePartSize(*this, part);
    }

    void Draw(CSurface& target, int x, int y) override { DrawMenuPart(target, m_part, x + m_nX, y + m_nY); }
    void Close() override { Release(); }

private:
    const MenuPart m_part;
};
