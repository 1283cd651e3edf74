#pragma once

#include "ui/widgets/AnimeWindow.h"
#include "ui/widgets/BarGauge.h"

// A bar inside a window (CAnimeWindow::DrawLine): it opens, moves and scrolls with it. Its place is relative to the
// window.
class CMenuGauge final : public CBarGaugeBase
{
public:
    CMenuGauge(CAnimeWindow& window, int kind, int x, int y, int width, int height, int minimum, int maximum);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    WindowPointer m_window;
};
