/*
 * Joins a row of sort buttons and a body of tiles into one list, and forwards calls to them. The
 * setup is kept here as well as in the body, because SetItemType throws both parts away and builds
 * new ones from it. Sort order and direction live in g_battleStatus by kind of item and are read
 * back whenever the parts are made. Close drops the pointer to the body, after which most calls do
 * nothing, and Update releases the window once its last child is gone.
 */
#include "menu/equip/items/ItemWindow.h"

#include "adv/menu/SystemCommand.h"
#include "game/party/BattleStatus.h"
#include "menu/equip/items/ItemSortWindow.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <iterator>
#include <memory>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr Point kNoticePlace{1000, 522}; // free in all menus with a list

} // namespace

CItemWindow::CItemWindow(CObject& owner, const ItemListSetup& setup, int x, int y) : m_owner(&owner), m_setup(setup)
{
    m_nPriority = owner.m_nPriority;
    m_nX = x;
    m_nY = y;
    CreateWindows();
    PlaceNotices(*this, kNoticePlace);
}

void CItemWindow::CreateWindows()
{
    m_nWidth = GetItemWindowWidth(m_setup.columns);
    auto row = std::make_unique<CItemSortWindow>(*this, m_nX, m_nY, m_nWidth, m_setup.type);
    // The row is made first because its height decides where the body begins.
    auto body = std::make_unique<CItemWindowBody>(m_owner.Get(), m_setup, m_nX, m_nY + row->m_nHeight);
    m_nHeight = row->m_nHeight + body->m_nHeight;
    m_opSortWindow.Set(RegisterChildObject(*this, std::move(row)));
    m_opBody.Set(RegisterChildObject(*this, std::move(body)));
    const int kind = GetItemKind(m_setup.type);
    // Both pointers must be set by now, since SetSortOrder returns at once without a body.
    SetSortOrder(g_battleStatus.itemSortOrder[kind], g_battleStatus.itemSortDescending[kind] == 1);
}

// Keys would begin at the sort buttons, and the first press would turn the list around.
void CItemWindow::StartAtCursor() const
{
    // A cursor of -1 means none, and the first tile serves instead.
    GetSystemCommand().SetStart(m_opBody->GetButton(std::max(m_opBody->GetCursor(), 0)));
}

void CItemWindow::SetItemType(ItemType type)
{
    if (type == m_setup.type || !m_opBody)
        return;
    m_opBody->Release();
    m_opSortWindow->Release();
    m_setup.type = type;
    CreateWindows();
}

void CItemWindow::SetCharNo(int heroine)
{
    // Stored even without a body, so that parts made later start with the right heroine.
    m_setup.heroine = heroine;
    if (m_opBody)
        m_opBody->SetCharNo(heroine);
}

void CItemWindow::SetEquipNo(int slot)
{
    m_setup.slot = slot;
    if (m_opBody)
        m_opBody->SetEquipNo(slot);
}

void CItemWindow::SetSortOrder(int order, bool isDescending)
{
    if (!m_opBody)
        return;
    m_opSortWindow->SelectOrder(order, isDescending);
    m_opBody->SetSortOrder(order, isDescending);
    const int kind = GetItemKind(m_setup.type);
    g_battleStatus.itemSortOrder[kind] = order;
    g_battleStatus.itemSortDescending[kind] = isDescending;
    // Sorting has moved the cursor's item to another tile, so the start is set again.
    StartAtCursor();
}

int CItemWindow::GetItemNo(int index) const
{
    return m_opBody ? m_opBody->GetItemNo(index) : ItemListEntry::kNone;
}

bool CItemWindow::IsEmptyEntry(int index) const
{
    // GetItemNo gives kNone for the none entry and for an index outside the list alike; the range
    // test tells them apart.
    return m_opBody && index >= 0 && index < std::ssize(m_opBody->GetEntries()) && GetItemNo(index) < 0;
}

std::vector<int> CItemWindow::GetItemNoList() const
{
    return m_opBody ? m_opBody->GetItemNoList() : std::vector<int>{};
}

void CItemWindow::SetCursor(int index)
{
    if (m_opBody)
        m_opBody->SetCursor(index);
}

void CItemWindow::ClearHighlights()
{
    if (m_opBody)
        m_opBody->ClearHighlights();
}

void CItemWindow::TakeFocus()
{
    if (!m_opBody)
        return;
    StartAtCursor();
    const int focused = m_opBody->FindButtonIndex(g_focus.Get());
    // Focusing the same tile once more is what makes the owner hear of it again.
    if (focused >= 0)
        GetSystemCommand().SetFocus(g_focus->m_nId, true);
    else if (!g_inputState.mouseActive)
        m_opBody->FocusButton(std::max(m_opBody->GetCursor(), 0));
}

CItemSortWindow* CItemWindow::GetSortWindow() const
{
    return m_opSortWindow.Get();
}

void CItemWindow::FollowScroll()
{
    if (m_opBody)
        m_opBody->FollowScroll();
}

void CItemWindow::Update()
{
    if (!HasChildren())
        Release();
}

void CItemWindow::Refresh()
{
    if (m_opBody)
        m_opBody->RefreshList();
}

void CItemWindow::Close()
{
    if (!m_opBody)
        return;
    // The start tile is about to go away with the body.
    GetSystemCommand().SetStart(nullptr);
    m_opBody->Close();
    m_opBody.Set(nullptr);
    m_opSortWindow->Release();
}

void CItemWindow::SetX(int x)
{
    m_nX = x;
    if (!m_opBody)
        return;
    m_opSortWindow->SetX(x);
    m_opBody->SetX(x);
}

bool CItemWindow::HitTestRect(int x, int y) const
{
    // The sort buttons do not count as part of the list here.
    return m_opBody && m_opBody->HitTestRect(x, y);
}
