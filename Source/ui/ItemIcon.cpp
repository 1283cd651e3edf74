/*
 * Draws pattern 2 for grade 1 and pattern 3 for grade 2; other grades or a missing sprite draw
 * nothing.
 */
#include "ui/ItemIcon.h"

#include "engine/graphics/sprite/Anime.h"
#include "ui/SystemSprites.h"

void DrawItemIcon(CSurface& target, int rarity, int x, int y, int scale)
{
    if (rarity < 1 || rarity > 2)
        return;
    if (CAnime* backgrounds = g_systemSprites[SystemSprite::ItemBackground].get())
        backgrounds->DrawScaled(target, rarity + 1, float(x), float(y), scale, scale);
}
