/*
 * Shows a board with three buttons, each of which starts one kind of costume power-up. The window
 * places the buttons and decides once, when it is made, which are dimmed; another current kind
 * therefore needs a new window. Each button reads its own stock in Refresh, and a press passes its
 * kind to the screen through EnterPowerupMode.
 */
#include "menu/equip/costume/CostumeBoostWindow.h"

#include "base/Format.h"
#include "menu/equip/costume/CostumeScreen.h"
#include "menu/equip/items/EquipKit.h"
#include "menu/equip/items/PowerupChain.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <iterator>
#include <memory>

namespace
{

constexpr MenuPart kBoard{4, 1};
constexpr int kButtonFaces = 27; // in the order of the kinds below
// The index is both the face of the button and its row on the board, so a change of order here
// must match the picture.
constexpr int kKinds[] = {BoostKind::CostumeValues, BoostKind::CostumeEffect, BoostKind::CostumeSlot};

constexpr Point kPlace{961, 31};
constexpr Point kFirstButton{50, 40};
constexpr int kButtonPitch = 25;
constexpr int kCountX = 180;
constexpr int kCountWidth = 50;
constexpr int kGlow = 32;

// The kind whose list is open stays bright, even with nothing left. Others that are paid from
// stock are dimmed when they can't be chosen; those that are not are dimmed while any other kind
// is open.
bool IsDimmed(int kind, int currentKind)
{
    if (kind == currentKind)
        return false;
    return IsPaidFromStock(kind) ? !CanChooseBoost(kind) : currentKind != CCostumeLibidoBoostWindow::kNoKind;
}

} // namespace

CCostumeLibidoBoostButton::CCostumeLibidoBoostButton(CostumeScreen& menu, int kind, int picture, int x, int y,
                                                     bool isDimmed)
    : CButton(ButtonKind::Equipment), m_menu(menu), m_nBoostKind(kind), m_nPicture(picture)
{
    m_nPriority = DrawPriority::MenuText;
    m_nX = x;
    m_nY = y;
    SetDimmed(*this, isDimmed);
    Refresh();
}

void CCostumeLibidoBoostButton::Refresh()
{
    // Follows the stock at each refresh, while the dimming set in the constructor is not worked
    // out again.
    m_bEnabled = CanChooseBoost(m_nBoostKind);
    CSurface* picture = StartPicture(*this, {kButtonFaces, m_nPicture});
    if (picture && IsPaidFromStock(m_nBoostKind))
        DrawAlignedText(*picture, kCountX, 0, kCountWidth, m_nHeight, BoxAlign::Center,
                        Format("%2d", GetBoostStock(m_nBoostKind)), SystemFont::System16, 0xFFFFFF);
}

void CCostumeLibidoBoostButton::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    DrawGlow(target, GetObjectRect(*this, x, y), kGlow);
}

void CCostumeLibidoBoostButton::Execute()
{
    m_menu.EnterPowerupMode(m_nBoostKind);
}

CCostumeLibidoBoostWindow::CCostumeLibidoBoostWindow(CostumeScreen& menu, int currentKind)
{
    m_nPriority = DrawPriority::Window;
    m_nX = kPlace.x;
    m_nY = kPlace.y;
    TakePartSize(*this, kBoard);
    // Buttons are placed in screen coordinates, the window's own place included: the third is at x
    // 961 + 50 = 1011 and y 31 + 40 + 2 * 25 = 121.
    for (int i = 0; i < std::ssize(kKinds); ++i)
        MakeChild<CCostumeLibidoBoostButton>(*this, menu, kKinds[i], i, m_nX + kFirstButton.x,
                                             m_nY + kFirstButton.y + i * kButtonPitch,
                                             IsDimmed(kKinds[i], currentKind));
}

void CCostumeLibidoBoostWindow::Draw(CSurface& target, int x, int y)
{
    DrawMenuPart(target, kBoard, x + m_nX, y + m_nY);
}

void CCostumeLibidoBoostWindow::Refresh()
{
    for (const CObjectPointer& button : GetChildren())
        if (button)
            button->Refresh();
}
