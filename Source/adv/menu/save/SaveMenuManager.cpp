/*
 * Keeps one page of slot rows for the save bar and both menus, and passes opening, closing and
 * scrolling on to them. The shared position is g_settings.savePageTop: after a change to it,
 * Refresh moves the rows' contents by the difference from m_nPageTop. Update hangs the mark of the
 * last save on its row while that row rests in the bar or in the menu.
 */
#include "adv/menu/save/SaveMenuManager.h"

#include "adv/menu/MenuTable.h"
#include "adv/menu/save/NewIcon.h"
#include "adv/menu/save/SaveInfo.h"
#include "adv/menu/save/SaveMenu.h"
#include "adv/menu/save/SaveMenuActions.h"
#include "game/save/SaveSlots.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/ButtonList.h"

#include <algorithm>

namespace
{

// From the top.
std::vector<CSaveMenu*> GetRows()
{
    // Counts up until FindSaveMenu gives null, so the rows have to sit at 0, 1, 2 and so on
    // without a gap.
    std::vector<CSaveMenu*> rows;
    while (CSaveMenu* const row = FindSaveMenu(static_cast<int>(rows.size())))
        rows.push_back(row);
    return rows;
}

CObject* OpenPage(int flag)
{
    if (g_saveMenuManager)
        g_saveMenuManager->Open(flag);
    return g_saveMenuManager.Get();
}

// Nothing can be saved where all slots are the game's own.
CObject* OpenSavePage(int flag)
{
    if (g_saveMenuManager && g_settings.savePageTop >= SaveSlot::FirstAuto)
    {
        // Comes before the rows open, so that they slide out with the slots of the new page.
        g_settings.savePageTop = 0;
        g_saveMenuManager->Refresh();
    }
    return OpenPage(flag);
}

} // namespace

int GetSaveSlotsPerPage()
{
    // There is one system button for each row, which limits their number; a negative number in the
    // table gives none.
    return std::clamp(g_systemData.saveMenu.slots, 0, SystemButton::LastSaveSlot - SystemButton::FirstSaveSlot + 1);
}

MenuMaker CSaveMenuManager::GetMaker(int type)
{
    return {.type = type,
            .make = type == MenuType::Save ? OpenSavePage : OpenPage,
            .getScroll =
                [] {
                    // The list ends before FirstBattle, so slots from there on cannot be scrolled
                    // to.
                    return MenuMaker::Scroll{g_settings.savePageTop, GetSaveSlotsPerPage(), SaveSlot::FirstBattle};
                },
            .isAnimating = [] { return std::ranges::any_of(GetRows(), &CSaveMenu::IsMoving); }};
}

CSaveMenuManager::CSaveMenuManager() : m_nPageTop(g_settings.savePageTop)
{
    for (int position = 0; position < GetSaveSlotsPerPage(); ++position)
        MakeChild<CSaveMenu>(*this, position);
}

void CSaveMenuManager::CloseNewIcon()
{
    if (m_newIcon)
        m_newIcon->Close();
    // The empty pointer lets Update make a new mark without waiting for the old one.
    m_newIcon.Set(nullptr);
}

void CSaveMenuManager::Open(int flag)
{
    g_slotChoice.storyFlag = flag;
    EndSaveMenuMode();
    CloseNewIcon();
    std::ranges::for_each(GetRows(), &CSaveMenu::StartOpen);
}

void CSaveMenuManager::Close()
{
    g_slotChoice.storyFlag = -1;
    EndSaveMenuMode();
    CloseNewIcon();
    std::ranges::for_each(GetRows(), &CSaveMenu::Close);
}

void CSaveMenuManager::Refresh()
{
    // From top 0 to 3 the shift is 3: row 0 takes from row 3, which is still unchanged on the way
    // down. From 3 back to 0, row 5 takes from row 2, so the rows go from the bottom up.
    const int shift = g_settings.savePageTop - std::exchange(m_nPageTop, g_settings.savePageTop);
    if (shift == 0)
        return;
    std::vector<CSaveMenu*> rows = GetRows();
    if (shift < 0)
        std::ranges::reverse(rows); // each takes from a row that has not changed yet
    for (CSaveMenu* const row : rows)
        row->UpdateSlot(shift);
    RefreshFocusedSaveInfo();
}

void CSaveMenuManager::Update()
{
    const bool isWanted = g_settings.newSaveMarker && g_settings.lastSavedSlot >= 0;
    CSaveMenu* const row = isWanted ? FindSaveMenu(g_settings.lastSavedSlot - g_settings.savePageTop) : nullptr;
    const CSaveMenu::Placement placement = row ? row->GetPlacement() : CSaveMenu::Placement::Elsewhere;
    const bool isSeen = placement != CSaveMenu::Placement::Elsewhere;
    // A mark on the wrong row goes now, and the next Update makes one on the right row. A sliding
    // row counts as Elsewhere and loses its mark.
    if (m_newIcon && !(isSeen && m_newIcon->m_parent == row))
        CloseNewIcon();
    else if (!m_newIcon && isSeen)
        m_newIcon.Set(MakeChild<CNewIcon>(*this, row, DrawPriority::NewIcon, static_cast<int>(placement),
                                          g_systemData.menuMargin / 2, row->m_nHeight / 2));
}

void RefreshSaveSlot(int slot)
{
    if (CSaveMenu* const row = FindSaveMenu(slot - g_settings.savePageTop))
    {
        row->UpdateSlot();
        RefreshFocusedSaveInfo();
    }
}

void RefreshSaveSlots()
{
    for (CSaveMenu* const row : GetRows())
        row->UpdateSlot();
}
