/*
 * Draws the loading animation and a pointer from values that the constructor copies out of the
 * globals; Update picks both patterns and Draw places them. Without a sprite both do nothing.
 */
#include "ui/Loading.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "state/SystemData.h"

#include <utility>

CLoading::CLoading(std::shared_ptr<CAnime> sprite)
{
    m_nAnime = g_systemData.loadingAnimation;
    m_anime = std::move(sprite);
    // The lower right corner of the screen; Draw takes off the size of the present pattern, so
    // each one ends there.
    m_nX = g_nBaseScreenWidth;
    m_nY = g_nBaseScreenHeight;
    if (g_mouseCursor)
        m_pointer = g_mouseCursor->GetLook();
    // Picks both patterns before the first Draw.
    Update();
}

void CLoading::Update()
{
    if (!m_anime)
        return;
    m_nPattern = m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, true);
    m_pointerPattern = m_anime->GetPattern(m_pointer.time, m_pointer.animation, 1, 0, true);
}

void CLoading::Draw(CSurface& target, int x, int y)
{
    if (!m_anime)
        return;
    const ANIMEPATTERN& pattern = m_anime->Pattern(m_nPattern);
    m_anime->Draw(target, m_nPattern, m_nX - pattern.m_nWidth + x, m_nY - pattern.m_nHeight + y);
    if (m_pointer.opacity > 0)
        m_anime->Draw(target, m_pointerPattern, m_pointer.place.x + x, m_pointer.place.y + y, DrawMode::Alpha,
                      m_pointer.opacity);
}
