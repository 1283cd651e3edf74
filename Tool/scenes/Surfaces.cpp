#include "scenes/Surfaces.h"

#include "engine/graphics/D3DDraw.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "host/Window.h"

#include <stdexcept>

void scenes::UseCard()
{
    static host::Window none; // pages are never presented
    std::string error;
    std::unique_ptr<host::Gpu> gpu = host::OpenGpu(error);
    if (gpu)
        g_draw = std::make_unique<CD3DDraw>(none, std::move(gpu));
    if (!g_draw || !g_draw->Init(1280, 720))
        throw std::runtime_error("no graphics card: " + error);
}

std::shared_ptr<CSurface> scenes::NewSurface(int width, int height)
{
    static const std::unique_ptr<CSurfaceManager> surfaces = NewSurfaceManager(0);
    return surfaces->Create(width, height, SurfaceType::Texture | SurfaceType::RenderTarget);
}

std::unique_ptr<CSurfaceManager> scenes::NewSurfaceManager(std::size_t budgetBytes)
{
    return g_draw ? g_draw->CreateSurfaceManager(budgetBytes) : std::make_unique<CMemorySurfaceManager>(budgetBytes);
}

void scenes::Show(Canvas& canvas, int x, int y, CSurface& surface)
{
    if (const SurfaceLock lock(surface, LockFor::Reading); lock)
        canvas.Copy(x, y, {surface.GetBits(), surface.GetPhysicalWidth(), surface.GetPhysicalHeight(), surface.GetPitch()});
}
