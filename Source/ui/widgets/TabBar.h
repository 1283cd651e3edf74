#pragma once

#include "ui/widgets/Bar.h"

// The strip along the lower edge of menus. Save, load and settings menus have their tabs on it.
class CTabBar : public CBar
{
public:
    // Carries the tabs of the open menu.
    explicit CTabBar(int animation);

protected:
    CTabBar(int animation, int firstButton, int lastButton);

    void StartShow() override;
    void StartHide() override;

private:
    void AddTabs(int first, int last);
};

// The strip of the open menu; a few menus have another look.
class CAnimeTabBar final : public CTabBar
{
public:
    CAnimeTabBar();
};

// Title, quit and back, on the strip.
class CAnimeSystemBar final : public CTabBar
{
public:
    CAnimeSystemBar();

    // It outlives a change of the menu: bar and buttons take their places and looks from the definition anew.
    void Refresh() override;
};

inline TObjectPointer<CAnimeTabBar> g_tabBar;
inline TObjectPointer<CAnimeSystemBar> g_systemBar;
