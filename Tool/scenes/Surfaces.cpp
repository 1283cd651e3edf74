/*
 * Decides where surfaces live and moves their pixels to the canvas or into a comparison. When
 * g_draw is set, new managers come from it, otherwise they keep surfaces in memory; callers use
 * both alike.
 */
#include "scenes/Surfaces.h"

#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/gpu/D3DDraw.h"
#include "host/Text.h"
#include "host/window/Window.h"

#include <cstdlib>
#include <stdexcept>

namespace
{

constexpr int kVisible = 12; // steps of 255 between two colours

// Compares the three low bytes and ignores the top one. A byte of 16 against 28 still passes, 16
// against 29 does not. The casts to int matter, as an unsigned difference would wrap around.
bool LooksDifferent(std::uint32_t a, std::uint32_t b)
{
    for (const int shift : {0, 8, 16})
        if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > kVisible)
            return true;
    return false;
}

} // namespace

void scenes::UseGpu()
{
    // Static because g_draw is handed this window and outlives the function.
    static host::Window none; // pages are never presented
    std::string error;
    std::unique_ptr<host::Gpu> gpu = host::OpenGpu(error);
    if (gpu)
        g_draw = std::make_unique<CD3DDraw>(none, std::move(gpu));
    if (!g_draw || !g_draw->Init(1280, 720))
        throw std::runtime_error("no GPU: " + error);
}

std::shared_ptr<CSurface> scenes::NewSurface(int width, int height)
{
    // Made on the first call, and its kind is settled then. This is why UseGpu has to come before
    // any surface.
    static const std::unique_ptr<CSurfaceManager> surfaces = NewSurfaceManager(0);
    return surfaces->Create(width, height, SurfaceType::Texture | SurfaceType::RenderTarget);
}

std::unique_ptr<CSurfaceManager> scenes::NewSurfaceManager(std::size_t budgetBytes)
{
    return g_draw ? g_draw->CreateSurfaceManager(budgetBytes) : std::make_unique<CMemorySurfaceManager>(budgetBytes);
}

void scenes::Show(Canvas& canvas, int x, int y, CSurface& surface)
{
    // The bits are read only while the lock is held. If locking fails, nothing is copied and the
    // canvas keeps what it had.
    if (const SurfaceLock lock(surface, LockFor::Reading); lock)
        canvas.Copy(x, y,
                    {surface.GetBits(), surface.GetPhysicalWidth(), surface.GetPhysicalHeight(), surface.GetPitch()});
}

int scenes::Compare(const std::string& path, const std::string& other)
{
    std::vector<std::uint32_t> pixels[2];
    Point sizes[2];
    for (const int i : {0, 1})
    {
        // Always a surface in memory, so comparing needs no GPU.
        CMemorySurface surface;
        if (!surface.LoadFile(host::FromUtf8(i ? other : path), SurfaceType::Texture))
            throw std::runtime_error("cannot read " + (i ? other : path));
        surface.CopyFromPixels(pixels[i]);
        sizes[i] = surface.GetStoredSize();
    }
    if (sizes[0] != sizes[1])
        throw std::runtime_error(path + " and " + other + " are not of one size");
    std::size_t count = 0;
    for (std::size_t i = 0; i < pixels[0].size(); ++i)
        count += LooksDifferent(pixels[0][i], pixels[1][i]);
    // Rounded down: for 1280 by 720, 18432 differing pixels give 20, and fewer than 922 give 0.
    return static_cast<int>(count * 1000 / pixels[0].size());
}
