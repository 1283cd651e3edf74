/*
 * Hands out a pooled surface of exactly the asked size, or makes and keeps a new one.
 */
#include "ui/PicturePool.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"

std::shared_ptr<CSurface> CPicturePool::Take(int width, int height)
{
    for (const std::shared_ptr<CSurface>& surface : m_surfaces)
    {
        // A count of 1 means that the pool alone holds it; a frame still in use counts higher.
        if (surface.use_count() == 1 && surface->GetStoredSize() == Point{width, height})
        {
            surface->ResetClipRect();
            return surface;
        }
    }
    const auto surface = CreateSurfaceShared(width, height, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (surface)
        m_surfaces.push_back(surface);
    return surface;
}
