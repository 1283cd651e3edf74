/*
 * Slides a list of costumes in and turns its notifications into a detail window and, on a press,
 * into a request to the menu. The menu runs the power-up and calls back: StartDetailFlash and
 * IsDetailAnimating for the effect, then Refresh if another one is possible.
 */
#include "menu/equip/costume/CostumePowerupWindow.h"

#include "battle/hud/gauge/MoneyGauges.h"
#include "menu/equip/costume/CostumeBoostWindow.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "menu/equip/costume/CostumeScreen.h"
#include "menu/equip/items/ItemWindow.h"
#include "menu/equip/items/PowerupChain.h"
#include "ui/ObjectManager.h"

#include <memory>

namespace
{

constexpr int kListX = 1;
constexpr int kListOutside = -700;
constexpr int kListY = 31;

} // namespace

// The kind must have a boost row, as its pointer is used unchecked; EnterPowerupMode has made sure
// of that.
CCostumePowerupWindow::CCostumePowerupWindow(CostumeScreen& menu, int heroine, int kind) : m_menu(menu), m_type(kind)
{
    m_nPriority = DrawPriority::Window;
    const ItemListSetup setup{heroine, ItemType::Costume, FindBoostRow(kind)->action, 10, 10};
    m_list.Set(MakeChild<CItemWindow>(*this, *this, setup, kListOutside, kListY));
    m_boosts.Set(MakeChild<CCostumeLibidoBoostWindow>(*this, menu, kind));
    MakeChild<CStockExpGauge>(*this, false, false, 310, 0);
    StartSlide(m_slide, kListOutside, kListX);
}

void CCostumePowerupWindow::Update()
{
    if (m_slide.IsAtEnd())
        return;
    m_slide.Increment();
    m_list->SetX(m_slide.GetValue());
    // Reached once, in the step that ends the slide; later calls return at the top and leave the
    // focus alone.
    if (m_slide.IsAtEnd())
        m_list->TakeFocus();
}

void CCostumePowerupWindow::Refresh()
{
    m_boosts->Refresh();
    m_list->SetCursor(-1);
    m_list->Refresh();
    m_list->TakeFocus();
}

int CCostumePowerupWindow::OnNotify(int code, CObject* sender)
{
    const ButtonNotify notify(code, sender);
    // m_list is null until the constructor has stored it, so a notification sent while the list is
    // being built ends here.
    if (m_menu.IsPoweringUp() || !m_list)
        return 0;
    const int item = m_list->GetItemNo(notify.index);
    // A press opens the detail too, so that it is there for the flash of the power-up.
    ShowDetail(item, item >= 0 && (notify.isFocused || notify.isPressed));
    if (notify.isPressed && item >= 0)
        m_menu.DoPowerup(m_type, item);
    return 0;
}

void CCostumePowerupWindow::ShowDetail(int item, bool isFocused)
{
    if (m_detail)
        m_detail->Release();
    if (isFocused)
        m_detail.Set(MakeChild<CCostumeDetailWindow>(*this, CostumeView{&m_menu, item}, 795, 200));
}

void CCostumePowerupWindow::StartDetailFlash()
{
    if (m_detail)
        m_detail->StartShow();
}

bool CCostumePowerupWindow::IsDetailAnimating() const
{
    return m_detail && m_detail->IsAnimating();
}

CItemWindow* CCostumePowerupWindow::GetList() const
{
    return m_list.Get();
}
