/*
 * Builds the strip at the screen's lower edge with its buttons, and slides it between that edge,
 * where it is hidden, and tabBarLine. The buttons lie one priority above the strip. A tab bar
 * reads the menu type when it is made, while the system bar stays and rereads its definitions in
 * Refresh.
 */
#include "ui/widgets/TabBar.h"

#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/widgets/ButtonList.h"

namespace
{

int GetLook(int menu)
{
    // The condition is the index: 1 for menus from Weapon to Status, 0 for the others.
    return g_systemData.tabBars[menu >= MenuType::Weapon && menu <= MenuType::Status];
}

} // namespace

// 0 to -1 is an empty range; the tabs are added below, for the menus that have them.
CTabBar::CTabBar(int animation) : CTabBar(animation, 0, -1)
{
    if (g_currentMenuType == MenuType::Save || g_currentMenuType == MenuType::Load)
        AddTabs(SystemButton::FirstSaveTab, SystemButton::LastSaveTab);
    else if (g_currentMenuType == MenuType::Settings)
        AddTabs(SystemButton::FirstSettingsTab, SystemButton::LastSettingsTab);
}

CTabBar::CTabBar(int animation, int firstButton, int lastButton) : CBar(animation)
{
    m_nPriority = DrawPriority::MenuBar;
    m_y.SetValue(g_nBaseScreenHeight);
    AddTabs(firstButton, lastButton);
    Show();
}

void CTabBar::AddTabs(int first, int last)
{
    AddButtons(first, last);
    for (const CObjectPointer& button : GetChildren())
        button->m_nPriority = DrawPriority::MenuBar + 1;
}

void CTabBar::StartShow()
{
    Slide(m_y, g_systemData.tabBarLine);
}

void CTabBar::StartHide()
{
    Slide(m_y, g_nBaseScreenHeight);
}

CAnimeTabBar::CAnimeTabBar() : CTabBar(GetLook(g_currentMenuType)) {}

CAnimeSystemBar::CAnimeSystemBar() : CTabBar(-1, SystemButton::ToTitle, SystemButton::Back) {}

void CAnimeSystemBar::Refresh()
{
    for (const CObjectPointer& button : GetChildren())
    {
        if (!button)
            continue;
        const ButtonRow& row = GetButtonRow(button->m_nId);
        button->SetPos(row.x, g_nBaseScreenHeight + row.y); // where the bar started; they follow it from there
        button->Refresh();
    }
    // A slide already heading for the current line is left alone, and a hidden bar stays hidden.
    if (IsShown() && m_y.GetTo() != g_systemData.tabBarLine)
        StartShow();
}
