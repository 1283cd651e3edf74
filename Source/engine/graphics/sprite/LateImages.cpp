/*
 * Hands out a sprite's image through EnsureSurface or, while g_loadsBesideGame is set, null
 * instead of waiting for a surface that cannot be had yet.
 */
#include "engine/graphics/sprite/LateImages.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/thread/LoadsBesideGame.h"

CSurface* RequestImage(CAnime& sprite, int entry)
{
    if (!g_loadsBesideGame || sprite.GetReadySurface(entry))
        return sprite.EnsureSurface(entry);
    if (!sprite.FindSurface(entry))
    {
        if (sprite.HasSurfaceFailed(entry)) // the loader would look for it again in every frame
            return sprite.EnsureSurface(entry);
        if (!sprite.LoadSurface(entry, false, true))
            return nullptr;
    }
    // Looked up again, as the LoadSurface call above may just have created it.
    const std::shared_ptr<CSurface> image = sprite.FindSurface(entry);
    return IsStillLoading(*image) ? nullptr : sprite.EnsureSurface(entry);
}
