/*
 * Shows one animation of the title sprite as a plate that slides in from above the screen and out
 * again by its own height. A title without a picture gives pattern -1, and then nothing is drawn.
 */
#include "ui/widgets/TitleBar.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "ui/DrawPriority.h"

CTitleBar::CTitleBar(int title) : CBar(-1)
{
    m_anime = LoadAnimeShared("TitleBar.spm");
    // Before the bar is placed, since it sets the height by which the bar starts above the screen.
    ShowTitle(title);
    m_y.SetValue(-m_nHeight);
    Show();
}

void CTitleBar::ShowTitle(int title)
{
    m_nPattern = m_anime ? m_anime->GetPatternIndex(title, 0) : -1;
    if (m_nPattern >= 0)
        m_nHeight = m_anime->Pattern(m_nPattern).m_rcBound.bottom;
}

void CTitleBar::StartShow()
{
    Slide(m_y, 0);
}

void CTitleBar::StartHide()
{
    Slide(m_y, -m_nHeight);
}

void CTitleBar::Draw(CSurface& target, int x, int y)
{
    if (m_nPattern >= 0)
        m_anime->Draw(target, m_nPattern, float(x + GetX()), float(y + GetY()), DrawMode::Normal, m_nAlpha);
}

CAnimeTitleBar::CAnimeTitleBar(int title) : CTitleBar(title), m_nTitle(title)
{
    m_nPriority = DrawPriority::MenuBar;
    m_nId = title;
}

void CAnimeTitleBar::Update()
{
    if (m_nId != m_nTitle)
    {
        m_nTitle = m_nId;
        ShowTitle(m_nTitle);
    }
    CTitleBar::Update();
}
