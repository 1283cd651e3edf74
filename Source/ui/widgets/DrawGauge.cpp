#include "ui/widgets/DrawGauge.h"

#include "engine/graphics/Anime.h"
#include "engine/graphics/AnimeManager.h"

#include <cstddef>

namespace
{

constexpr int kSlotAnime = 13; // a frame for each slot value

} // namespace

void CDrawGauge::DrawParts(CSurface& target, int x, int y, int cellWidth, int cellHeight, std::span<const int, 10> slots)
{
    const auto parts = LoadAnimeShared("WeaponMenuParts.spm"); // the menus that show slots hold it
    if (!parts)
        return;
    for (std::size_t i = 0; i < slots.size(); ++i)
    {
        const int left = x + static_cast<int>(i) * cellWidth;
        parts->DrawToRect(target, parts->GetPatternIndex(kSlotAnime, slots[i]), {left, y, left + cellWidth, y + cellHeight});
    }
}
