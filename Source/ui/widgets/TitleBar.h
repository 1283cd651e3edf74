#pragma once

#include "ui/widgets/Bar.h"

// The plate that names the open menu, at the upper edge: an animation of "TitleBar.spm".
class CTitleBar : public CBar
{
public:
    explicit CTitleBar(int title);

protected:
    void StartShow() override;
    void StartHide() override;
};

// The title of the camp menus. The menu manager writes another title into its id when the menu changes.
class CAnimeTitleBar final : public CTitleBar
{
public:
    explicit CAnimeTitleBar(int title);

    void Update() override;

private:
    void ShowTitle(int title);

    int m_nTitle;
};

inline TObjectPointer<CAnimeTitleBar> g_titleBar;
