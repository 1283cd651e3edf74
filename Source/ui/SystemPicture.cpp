/*
 * Shows one animation of the shared cursor sprite, each object with its own clock. Drawing and
 * measuring first turn animation and time into a pattern, and stop when that is negative, which
 * also covers a sprite that is not loaded.
 */
#include "ui/SystemPicture.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/SystemSprites.h"

void SystemPicture::SetAnime(int anime)
{
    // Asking again for the running animation does not rewind it, so a caller may set it every
    // frame.
    if (anime == m_anime)
        return;
    m_anime = anime;
    m_time = 0;
}

int SystemPicture::GetPattern() const
{
    const CAnime* sprite = g_systemSprites[SystemSprite::Cursor].get();
    int time = m_time;
    return sprite ? sprite->GetPattern(time, m_anime, 0, 0, true) : -1;
}

Rect SystemPicture::GetBounds() const
{
    const int pattern = GetPattern();
    return pattern < 0 ? Rect{} : g_systemSprites[SystemSprite::Cursor]->GetDestRect(pattern, 0, 0);
}

void SystemPicture::Draw(CSurface& target, int x, int y, int alpha) const
{
    DrawAs(target, x, y, DrawMode::Alpha, alpha);
}

void SystemPicture::DrawAs(CSurface& target, int x, int y, std::uint32_t mode, int param) const
{
    const int pattern = GetPattern();
    if (pattern >= 0)
        g_systemSprites[SystemSprite::Cursor]->Draw(target, pattern, x, y, mode, param);
}

void SystemPicture::DrawPart(CSurface& target, int x, int y, const Rect& part, int alpha) const
{
    const int pattern = GetPattern();
    if (pattern >= 0 && !part.IsEmpty())
        g_systemSprites[SystemSprite::Cursor]->DrawClipped(target, pattern, x, y, part, DrawMode::Alpha, alpha);
}
