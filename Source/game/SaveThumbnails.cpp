/*
 * Draws the scene once at base screen size into a pooled surface and shrinks that picture twice,
 * for the save menu and for the save info. The frozen picture and the thumbnail visuals are
 * switched just for the drawing and set back before the shrinking.
 */
#include "game/SaveThumbnails.h"

#include "engine/graphics/SurfaceManager.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

#include <utility>

namespace
{

std::shared_ptr<CSurface> TakePicture(int width, int height)
{
    return g_surfaceManager && width > 0 && height > 0 ? g_objectManager->GetPicturePool().Take(width, height) : nullptr;
}

std::vector<std::uint32_t> Shrink(CSurface& scene, int width, int height)
{
    // Stays empty when there is no picture to shrink into, as with a configured width of 0.
    std::vector<std::uint32_t> pixels;
    if (const std::shared_ptr<CSurface> picture = TakePicture(width, height))
    {
        scene.BltSmooth(*picture, picture->GetRect(), scene.GetRect());
        picture->CopyFromPixels(pixels);
    }
    return pixels;
}

} // namespace

SaveThumbnails TakeThumbnails()
{
    const std::shared_ptr<CSurface> scene = TakePicture(g_nBaseScreenWidth, g_nBaseScreenHeight);
    if (!scene)
        return {};
    const CObjectPointer snap = std::exchange(g_snap, nullptr); // a menu has frozen the scene
    g_showThumbnailVisuals(true);
    g_objectManager->Draw(*scene, CObjectManager::Picture::Finished);
    g_showThumbnailVisuals(false);
    g_snap = snap;
    return {Shrink(*scene, g_systemData.saveMenu.thumbnailWidth, g_systemData.saveMenu.thumbnailHeight),
            Shrink(*scene, g_systemData.saveInfo.thumbnailWidth, g_systemData.saveInfo.thumbnailHeight)};
}
