#pragma once

#include "adv/menu/bar/ControlBar.h"

// The bars of the extra mode, whose children they are. It shows and hides the first two itself.

// The tabs, at the upper edge.
class CExtraModeBar final : public CBar
{
public:
    CExtraModeBar();

private:
    void StartShow() override { Slide(m_y, 0); }
    void StartHide() override { Slide(m_y, -m_nHeight); }
};

// Music, hiding the screen, and the way out.
class CSoundBar final : public CLowerBar
{
public:
    CSoundBar();
};

// Comes by itself while pictures are looked at.
class CSlideshowBar final : public CLowerBar
{
public:
    CSlideshowBar();

private:
    bool MustStayHidden() const override;
};
