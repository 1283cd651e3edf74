/*
 * Shows one command item as a plate, which is a child window, and a list of its effects painted on
 * the window's own picture. The setters store the item in m_view, and Refresh builds plate and
 * picture from it. Update refreshes when the flash asks for it, and Draw repaints a lost picture
 * before it is shown.
 */
#include "menu/equip/weapon/CommandDetailWindow.h"

#include "engine/graphics/Surface.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemStorage.h"
#include "menu/common/ItemText.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"

#include <memory>

namespace
{

constexpr MenuPart kFrame{9};
constexpr MenuPart kEmptyLine{14};
constexpr Point kPlatePlace{10, 12};
constexpr Point kFirstLine{62, 52};
constexpr Point kTextInset{4, 5};
constexpr int kLinePitch = 25;

} // namespace

CCommandDetailWindow::CCommandDetailWindow(int x, int y, int heroine, bool checksCapacity)
    : CWeaponWindowBase(kFrame, x, y), m_view{.heroine = heroine, .checksCapacity = checksCapacity}
{
    PaintEffects();
}

void CCommandDetailWindow::SetSlotCommand(int weapon, int slot, int item, bool hasCommand)
{
    const CommandView view{slot, item, m_view.heroine, hasCommand, m_view.checksCapacity};
    // Saves the rebuild when the same view is set again. Without a plate nothing has been built
    // yet, so even an equal view must go on.
    if (m_plate && weapon == m_nWeapon && view == m_view)
        return;
    m_nWeapon = weapon;
    m_view = view;
    Refresh();
    GetItemStorage().ClearNewFlag(item);
}

void CCommandDetailWindow::SetCommand(int item, bool hasCommand)
{
    // Weapon and slot stay as they were set last.
    SetSlotCommand(m_nWeapon, m_view.slot, item, hasCommand);
}

void CCommandDetailWindow::Refresh()
{
    if (m_plate)
        m_plate->Release();
    // The plate is placed in the menu's coordinates, not in the window's, so SetPos has to add the
    // same offset.
    m_plate.Set(MakeChild<CCommandPlate>(*this, m_nPriority + 1, m_nX + kPlatePlace.x, m_nY + kPlatePlace.y, m_view));
    PaintEffects();
}

void CCommandDetailWindow::PaintEffects()
{
    CSurface* picture = StartPicture(*this, kFrame);
    // Without an item the empty frame stays as the picture.
    if (!picture || m_view.item < 0)
        return;
    int y = kFirstLine.y;
    for (const ItemEffect& effect : GetItemAccess().FindCommand(m_view.item, ItemPlace::Either).effects)
    {
        if (effect.id > 0)
            DrawMenuText(*picture, SystemFont::System16, BuildItemParameterText(effect), kFirstLine.x + kTextInset.x,
                         y + kTextInset.y, GetSkillTextColour(effect, true));
        else
            DrawMenuPart(*picture, kEmptyLine, kFirstLine.x, y);
        // Advances for empty effects too, so each effect keeps its line: 52, 77, 102 and so on.
        y += kLinePitch;
    }
}

void CCommandDetailWindow::Update()
{
    if (m_flash.Step())
        Refresh();
}

void CCommandDetailWindow::Draw(CSurface& target, int x, int y)
{
    // A surface can lose its content while the window stays open, so this is tested at each draw.
    if (m_surface && m_surface->IsContentLost())
        PaintEffects();
    DrawPicture(*this, target, x, y);
    m_flash.Draw(target, GetObjectRect(*this, x, y));
}

void CCommandDetailWindow::SetPos(int x, int y)
{
    // Moves only this window; the plate has a position of its own and is moved after it.
    CObject::SetPos(x, y);
    if (m_plate)
        m_plate->SetPos(x + kPlatePlace.x, y + kPlatePlace.y);
}
