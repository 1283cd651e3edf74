/*
 * Draws a row of marks in a window, the first m_nFilled of them filled, and a count at one end
 * once SetText has made its picture. Draw adds the window's place and scroll to the gauge's own
 * each time, so the row moves with the window.
 */
#include "ui/widgets/PointGauge.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "ui/widgets/LabelText.h"

#include <string>

namespace
{

constexpr int kTextDistance = 12;
constexpr int kTextRise = 2;

} // namespace

CPointGauge::CPointGauge(CAnimeWindow& window, int kind, int x, int y, int spacing, int filled, int total)
    : m_window(&window), m_nKind(kind), m_nSpacing(spacing), m_nFilled(filled), m_nTotal(total)
{
    m_nX = x;
    m_nY = y;
    m_nPriority = window.m_nPriority;
    m_anime = LoadAnimeShared("PointGauge.spm");
}

void CPointGauge::SetText(bool isRight, int font, std::uint32_t color)
{
    m_bTextRight = isRight;
    m_surface = MakeLabel(std::to_string(m_nFilled) + "/" + std::to_string(m_nTotal), font, color);
}

void CPointGauge::Update()
{
    if (m_window)
        m_nPriority = m_window->m_nPriority;
}

void CPointGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_window || !m_anime)
        return;
    const int left = x + m_window->GetX() + m_nX;
    const int top = y + m_window->GetY() - m_window->GetContentScroll() + m_nY;
    const ClipScope clip = m_window->SetClipToWindow(target, x, y);
    // Even patterns are filled, odd ones empty: kind 1 with 3 of 5 draws patterns 2, 2, 2, 3, 3.
    for (int i = 0; i < m_nTotal; ++i)
        m_anime->Draw(target, 2 * m_nKind + (i >= m_nFilled), float(left + i * m_nSpacing), float(top));
    if (m_surface)
    {
        const Rect mark = m_anime->GetDestRect(2 * m_nKind, left, top);
        // The first mark's rectangle serves both sides; on the right the other m_nTotal - 1 steps
        // are added to reach the row's end.
        const int textLeft = m_bTextRight ? mark.right + (m_nTotal - 1) * m_nSpacing + kTextDistance
                                          : mark.left - kTextDistance - m_surface->GetWidth();
        const int middle = (mark.top + mark.bottom) / 2 - kTextRise;
        m_surface->DrawAll(target, float(textLeft), float(middle - m_surface->GetHeight() / 2));
    }
}
