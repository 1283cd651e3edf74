#include "ui/Loading.h"

#include "engine/graphics/sprite/Anime.h"
#include "state/SystemData.h"
#include "ui/SystemSprites.h"

CLoading::CLoading()
{
    m_nAnime = g_systemData.loadingAnimation;
    m_anime = g_systemSprites[SystemSprite::Cursor];
    Update();
}

void CLoading::Update()
{
    if (m_anime)
        m_nPattern = m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, true);
}

void CLoading::Draw(CSurface& target, int x, int y)
{
    if (!m_anime)
        return;
    const ANIMEPATTERN& pattern = m_anime->Pattern(m_nPattern);
    m_anime->Draw(target, m_nPattern, g_nBaseScreenWidth - pattern.m_nWidth + x,
                  g_nBaseScreenHeight - pattern.m_nHeight + y);
}
