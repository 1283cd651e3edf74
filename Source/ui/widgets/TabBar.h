#pragma once

#include "ui/widgets/Bar.h"

// The strip at the lower edge of a menu, with the tabs of the save, load and settings menus.
class CTabBar : public CBar
{
public:
    explicit CTabBar(int animation);

protected:
    void StartShow() override;
    void StartHide() override;
};

// As the camp menus show it: menus with their own windows at the edge have a wider one.
class CAnimeTabBar final : public CTabBar
{
public:
    CAnimeTabBar();
};

// Title, quit and back, below the tabs.
class CAnimeSystemBar final : public CTabBar
{
public:
    CAnimeSystemBar();

    // The menu has changed: its buttons are there again.
    void Refresh() override;
};

inline TObjectPointer<CAnimeTabBar> g_tabBar;
inline TObjectPointer<CAnimeSystemBar> g_systemBar;
