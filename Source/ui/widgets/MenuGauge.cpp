/*
 * Ties a bar gauge to a window: it stays one priority step above it and draws nothing once the
 * window has gone.
 */
#include "ui/widgets/MenuGauge.h"

#include "engine/graphics/Surface.h"

CMenuGauge::CMenuGauge(CAnimeWindow& window, int kind, int x, int y, int width, int height, int minimum, int maximum)
    : CBarGaugeBase(window.m_nPriority + 1, kind, x, y, width, height, minimum, maximum), m_window(&window)
{
}

void CMenuGauge::Update()
{
    if (m_window)
        m_nPriority = m_window->m_nPriority + 1;
    CBarGaugeBase::Update();
}

void CMenuGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_window)
        return;
    // Has to live until the bar is drawn, or a bar scrolled out of view would show outside the
    // window.
    const ClipScope clip = m_window->SetClipToWindow(target, x, y);
    CBarGaugeBase::Draw(target, x + m_window->GetX(), y + m_window->GetY() - m_window->GetContentScroll());
}
