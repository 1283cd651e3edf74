/*
 * Lays out the power-up buttons in a column for weapons and one for techniques, and reports a
 * press to the weapon menu. CanChooseBoost decides both how a button looks and whether it takes
 * the focus, but the two are set apart: SelectKind and ClearFocusable override them while a list
 * is open, and RefreshLooks and RefreshFocusable bring them back. Refresh repaints the counts and
 * leaves both alone.
 */
#include "menu/equip/weapon/LibidoBoostWindow.h"

#include "adv/menu/SystemCommand.h"
#include "base/Format.h"
#include "menu/equip/items/PowerupChain.h"
#include "menu/equip/weapon/WeaponScreen.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/widgets/LabelText.h"

#include <memory>
#include <span>
#include <utility>

namespace
{

constexpr MenuPart kFrame{4};
constexpr int kFirstColumnX = 48;
constexpr int kColumnGap = 31;
constexpr int kCountX = 180;
constexpr int kCountWidth = 50;
constexpr int kGlow = 32;

struct Column
{
    int anime; // a frame for each button
    int top;
    std::span<const int> kinds;
};

constexpr int kWeaponKinds[] = {BoostKind::WeaponCapacity, BoostKind::WeaponEffect, BoostKind::WeaponSlot};
constexpr int kCommandKinds[] = {BoostKind::CommandCost, BoostKind::CommandAttack, BoostKind::CommandEffect,
                                 BoostKind::CommandSlot};
constexpr Column kColumns[] = {{5, 47, kWeaponKinds}, {6, 21, kCommandKinds}};

} // namespace

CLibidoBoostButton::CLibidoBoostButton(WeaponScreen& owner, int kind, MenuPart part, int x, int y)
    : CButton(ButtonKind::Equipment), m_owner(owner), m_nBoostKind(kind), m_part(part)
{
    m_nPriority = DrawPriority::Window + 1;
    SetPos(x, y);
    Refresh();
}

void CLibidoBoostButton::Refresh()
{
    // A kind that is not paid from a stock keeps the bare picture without a count.
    if (CSurface* picture = StartPicture(*this, m_part); picture && IsPaidFromStock(m_nBoostKind))
        DrawAlignedText(*picture, kCountX, 0, kCountWidth, m_nHeight, BoxAlign::Center,
                        Format("%2d", GetBoostStock(m_nBoostKind)), SystemFont::System16, 0xFFFFFF);
}

void CLibidoBoostButton::Draw(CSurface& target, int x, int y)
{
    DrawPicture(*this, target, x, y);
    DrawGlow(target, GetObjectRect(*this, x, y), kGlow);
}

void CLibidoBoostButton::Execute()
{
    // Asked again at the press, because m_bEnabled is only as recent as the last RefreshFocusable.
    if (CanChooseBoost(m_nBoostKind))
        m_owner.OnSelectLibidoBoost(m_nBoostKind);
}

CLibidoBoostWindow::CLibidoBoostWindow(WeaponScreen& owner, int x, int y) : CWeaponWindowBase(kFrame, x, y)
{
    int left = x + kFirstColumnX;
    for (const Column& column : kColumns)
    {
        MenuPart part{column.anime};
        int top = y + column.top;
        int width = 0;
        for (const int kind : column.kinds)
        {
            auto button = std::make_unique<CLibidoBoostButton>(owner, kind, part, left, top);
            // The buttons of a column share one part and differ by frame, so the order in `kinds`
            // has to match the order of the frames.
            ++part.frame;
            top += button->m_nHeight;
            width = button->m_nWidth;
            m_buttons.emplace_back(RegisterChildObject(*this, std::move(button)));
        }
        // The column counts as wide as its last button: from left 771 and a width of 200 the next
        // one starts at 771 + 200 + 31 = 1002.
        left += width + kColumnGap;
    }
    RefreshFocusable();
    RefreshLooks();
}

void CLibidoBoostWindow::SelectKind(int kind)
{
    for (const auto& button : m_buttons)
        SetDimmed(*button, button->GetBoostKind() != kind);
}

void CLibidoBoostWindow::ClearFocusable()
{
    for (const auto& button : m_buttons)
    {
        button->m_bEnabled = false;
        // The focus is kept apart from m_bEnabled, so it is cleared as well when it rests on a
        // button just disabled.
        if (g_focus == button)
            GetSystemCommand().ClearFocus();
    }
}

void CLibidoBoostWindow::RefreshLooks()
{
    for (const auto& button : m_buttons)
        SetDimmed(*button, !CanChooseBoost(button->GetBoostKind()));
}

void CLibidoBoostWindow::RefreshFocusable()
{
    for (const auto& button : m_buttons)
        button->m_bEnabled = CanChooseBoost(button->GetBoostKind());
}

CLibidoBoostButton* CLibidoBoostWindow::FindButton(int kind) const
{
    for (const auto& button : m_buttons)
        if (button->GetBoostKind() == kind)
            return button.Get();
    return nullptr;
}

void CLibidoBoostWindow::Refresh()
{
    for (const auto& button : m_buttons)
        button->Refresh();
}
