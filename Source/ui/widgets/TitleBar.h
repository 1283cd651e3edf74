#pragma once

#include "ui/widgets/Bar.h"

#include <memory>

// The plate at the upper edge that names a menu: an animation of "TitleBar.spm".
class CTitleBar : public CBar
{
public:
    explicit CTitleBar(int title);

    void Draw(CSurface& target, int x, int y) override;

protected:
    void ShowTitle(int title);
    void StartShow() override;
    void StartHide() override;
};

// The title of the open menu. It stays while menus change: the menu manager writes the next title into its id.
class CAnimeTitleBar final : public CTitleBar
{
public:
    explicit CAnimeTitleBar(int title);

    void Update() override;

private:
    int m_nTitle;
};

inline TObjectPointer<CAnimeTitleBar> g_titleBar;
