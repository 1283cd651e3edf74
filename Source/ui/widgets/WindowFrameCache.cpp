/*
 * Shares the two button plates of a size among those that hold them, and draws a plate anew when
 * nobody holds it any more.
 */
#include "ui/widgets/WindowFrameCache.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "ui/widgets/WindowParts.h"

CWindowFrameCache g_windowFrameCache;

CWindowFrameCache::Plate CWindowFrameCache::Get(int width, int height)
{
    auto& kept = m_plates[{width, height}];
    // Strong references from here on, so a plate that is found cannot vanish before it is
    // returned.
    Plate plate{kept[0].lock(), kept[1].lock()};
    for (std::size_t i = 0; i < plate.size(); ++i)
    {
        if (plate[i])
            continue;
        plate[i] = CreateSurfaceShared(width, height, SurfaceType::Texture | SurfaceType::RenderTarget);
        if (plate[i])
            DrawWindowPart(*plate[i], i == 0 ? WindowPart::Button : WindowPart::ButtonPressed, {0, 0, width, height});
        // A surface that could not be made is stored as empty, so the next call tries again.
        kept[i] = plate[i];
    }
    return plate;
}
