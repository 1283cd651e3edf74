/*
 * Draws the scene once at full size, halves it, shrinks that to the large size and the large
 * picture to the small one, then copies out the pixels. The frozen picture of a menu is set aside
 * while the scene is drawn and put back afterwards. A size for which no picture can be had ends as
 * an empty list of pixels.
 */
#include "game/save/SaveThumbnails.h"

#include "engine/graphics/SurfaceManager.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

#include <utility>

namespace
{

std::shared_ptr<CSurface> TakePicture(int width, int height)
{
    // Without graphics, or for a size of 0, this is null; Shrink() passes that on and GetPixels()
    // turns it into an empty list.
    return g_surfaceManager && width > 0 && height > 0 ? g_objectManager->GetPicturePool().Take(width, height)
                                                       : nullptr;
}

std::shared_ptr<CSurface> Shrink(CSurface& picture, int width, int height)
{
    const std::shared_ptr<CSurface> small = TakePicture(width, height);
    if (small)
        picture.BltSmooth(*small, small->GetRect(), picture.GetRect());
    return small;
}

std::vector<std::uint32_t> GetPixels(const std::shared_ptr<CSurface>& picture)
{
    std::vector<std::uint32_t> pixels;
    if (picture)
        picture->CopyFromPixels(pixels);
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

    // A quarter of the pixels is enough for so small a picture, and comes sooner from a GPU.
    const std::shared_ptr<CSurface> half = TakePicture(g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2);
    if (!half)
        return {};
    scene->BltStretch(*half, half->GetRect(), scene->GetRect());
    const auto large = Shrink(*half, g_systemData.saveInfo.thumbnailWidth, g_systemData.saveInfo.thumbnailHeight);
    // Without a large picture the small one is made from the half-size scene, so either size can
    // be left out.
    const auto small =
        Shrink(large ? *large : *half, g_systemData.saveMenu.thumbnailWidth, g_systemData.saveMenu.thumbnailHeight);
    return {GetPixels(small), GetPixels(large)};
}
