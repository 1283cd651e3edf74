/*
 * Lets the player try and choose a costume for one slot. Focus notices from the list go to
 * Compare, which shows the candidate, the changed totals and a preview; a press goes to
 * ChangeCostume of the screen. Update moves the list, and its arrival either gives the list the
 * focus or, after Close, has the screen close its sub-windows.
 */
#include "menu/equip/costume/CostumeChangeWindow.h"

#include "menu/common/ItemText.h"
#include "menu/equip/costume/CostumeEquipSet.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "menu/equip/costume/CostumeScreen.h"
#include "menu/equip/costume/CostumeWindow.h"
#include "menu/equip/items/ItemWindow.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/HelpChip.h"
#include "ui/widgets/Notices.h"

#include <memory>
#include <string>
#include <vector>

namespace
{

constexpr int kTop = 31;
constexpr int kComparisonY = 256;
constexpr int kListX = 490;
constexpr int kListOutside = 1280;

// Two names become "AとB"; no costumes give an empty string, which Compare takes as nothing to warn
// of.
std::string JoinNames(const std::vector<int>& costumes)
{
    std::string names;
    for (const int id : costumes)
        names += (names.empty() ? "" : "と") + GetItemRecord(ItemKind::Costume, FindAnyCostume(id).row);
    return names;
}

} // namespace

CCostumeChangeWindow::CCostumeChangeWindow(CostumeScreen& menu, int heroine, int slot) : m_menu(menu), m_nSlot(slot)
{
    m_nPriority = DrawPriority::Window;
    // GetWorn rather than GetSlot, so that a one-piece lying in the other dress slot is found too.
    const int worn = CCostumeEquipSet(heroine).GetWorn(slot);
    MakeChild<CCostumeDetailWindow>(*this, CostumeView{&menu, worn, slot}, 0, kTop);
    m_totals.Set(MakeChild<CCostumeStatusWindow>(*this, heroine));
    const ItemListSetup setup{heroine, ItemType::Costume, ItemAction::Equip, 12, 7, worn, slot};
    m_list.Set(MakeChild<CItemWindow>(*this, *this, setup, kListOutside, kTop));
    StartSlide(m_slide, kListOutside, kListX);
}

void CCostumeChangeWindow::Update()
{
    // Leaving here once the slide has ended makes the step at the bottom happen once for each
    // slide.
    if (m_slide.IsAtEnd())
        return;
    m_slide.Increment();
    m_list->SetX(m_slide.GetValue());
    if (m_slide.IsAtEnd())
        m_bClosing ? m_menu.CloseSubWindows() : m_list->TakeFocus();
}

void CCostumeChangeWindow::Close()
{
    // A second call would start the slide out again.
    if (m_bClosing)
        return;
    m_bClosing = true;
    // Starts from where the list is now, so closing halfway through the slide in causes no jump.
    StartSlide(m_slide, m_list->GetX(), kListOutside);
    m_menu.HidePreview();
}

int CCostumeChangeWindow::OnNotify(int code, CObject* sender)
{
    const ButtonNotify notify(code, sender);
    // The list is still unset while the constructor builds it, and a choice during the slide out
    // must not count.
    if (m_bClosing || !m_list)
        return 0;
    const int item = m_list->GetItemNo(notify.index);
    // The item number is negative both for the none entry and for no entry at all; IsEmptyEntry
    // tells them apart. Pressing the none entry passes the negative number on, which stands for
    // taking off.
    const bool isEntry = item >= 0 || m_list->IsEmptyEntry(notify.index);
    if (!notify.isPressed)
        Compare(item, isEntry && notify.isFocused);
    else if (isEntry)
        m_menu.ChangeCostume(m_nSlot, item);
    return 0;
}

void CCostumeChangeWindow::Compare(int candidate, bool isFocused)
{
    if (m_comparison)
        m_comparison->Release();
    if (!isFocused)
    {
        m_totals->HideChange();
        m_menu.HidePreview();
        return;
    }
    const CostumeView view{&m_menu, candidate, m_nSlot, true};
    m_comparison.Set(MakeChild<CCostumeDetailWindow>(*this, view, 0, kComparisonY));
    m_totals->ShowChange(m_nSlot, candidate);
    m_menu.ShowPreview(m_nSlot, candidate);
    // The none entry covers no body part, so it lists nothing and shows no chip.
    const std::string others = JoinNames(CCostumeEquipSet(m_menu.GetCharNo()).ListInTheWay(m_nSlot, candidate));
    if (!others.empty())
        ShowHelpChip("着がえると、" + others + "もはずれます", g_focus.Get(), ChipPlace::Below);
}

CItemWindow* CCostumeChangeWindow::GetList() const
{
    return m_list.Get();
}

const CCostumeStatusWindow* CCostumeChangeWindow::GetTotals() const
{
    return m_totals.Get();
}
