/*
 * Draws ten slot values as a row of equal cells from the shared menu sprite, and nothing while
 * that sprite is absent.
 */
#include "ui/widgets/DrawGauge.h"

#include "engine/graphics/sprite/Anime.h"
#include "ui/SystemSprites.h"

#include <cstddef>

namespace
{

constexpr int kSlotAnime = 12; // a frame for each slot value

} // namespace

void CDrawGauge::DrawParts(CSurface& target, int x, int y, int cellWidth, int cellHeight,
                           std::span<const int, 10> slots)
{
    CAnime* const parts = g_systemSprites[SystemSprite::MenuParts].get();
    if (!parts)
        return;
    for (std::size_t i = 0; i < slots.size(); ++i)
    {
        // With x at 100 and cells 20 wide, slot 3 spans 160 to 180.
        const int left = x + static_cast<int>(i) * cellWidth;
        parts->DrawToRect(target, parts->GetPatternIndex(kSlotAnime, slots[i]),
                          {left, y, left + cellWidth, y + cellHeight});
    }
}
