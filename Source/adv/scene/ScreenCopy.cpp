/*
 * Draws the scene into a surface at the first request and hands out that same surface until it is
 * dropped. Those who still hold the pointer keep their picture after that.
 */
#include "adv/scene/ScreenCopy.h"

#include "engine/graphics/SurfaceManager.h"
#include "state/GlobalState.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"

namespace
{

std::shared_ptr<CSurface> g_screenCopy;
const GlobalState kState(g_screenCopy);

} // namespace

std::shared_ptr<CSurface> GetScreenCopy()
{
    if (!g_screenCopy)
    {
        g_screenCopy = CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight,
                                           SurfaceType::Texture | SurfaceType::RenderTarget);
        // Without a surface the pointer stays null, and the next request tries again.
        if (g_screenCopy)
            g_objectManager->Draw(*g_screenCopy, CObjectManager::Picture::Plain);
    }
    return g_screenCopy;
}

void DropScreenCopy()
{
    g_screenCopy.reset();
}
