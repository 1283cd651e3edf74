/*
 * Sets up drawing on the GPU and frames each scene. Init has to succeed before the other calls,
 * which use the GPU, the batch and the screen without testing for them.
 */
#include "engine/graphics/gpu/D3DDraw.h"

#include "engine/graphics/gpu/D3DSurface.h"
#include "engine/graphics/gpu/D3DSurfaceManager.h"
#include "engine/platform/Trace.h"

namespace
{

constexpr int kMinTextureSize = 2048;
constexpr int kMinFreeMemoryMb = 100;

} // namespace

CD3DDraw::CD3DDraw(host::Window& window, std::unique_ptr<host::Gpu> gpu) : CDraw(window), m_gpu(std::move(gpu)) {}

CD3DDraw::~CD3DDraw()
{
    // The screen belongs to the base class and would outlive m_batch and m_gpu, yet it was built
    // on the batch; so it goes first.
    m_lpScreen.reset();
}

bool CD3DDraw::Init(int width, int height)
{
    std::string error;
    if (!m_gpu)
        m_gpu = host::OpenGpu(m_window, error);
    if (!m_gpu)
    {
        TraceDetail("%s", error.c_str());
        return false;
    }
    m_batch = std::make_unique<CD3DBatch>(*m_gpu);
    m_nWidth = width;
    m_nHeight = height;
    auto screen = std::make_unique<CD3DSurface>(*m_batch);
    // A surface without a texture cannot serve as the screen, so that counts as failure too.
    if (width < 1 || height < 1 || !screen->Create(width, height, SurfaceType::RenderTarget) || !screen->GetTexture())
        return false;
    screen->Clear(0xFF000000);
    m_lpScreen = std::move(screen);
    return true;
}

bool CD3DDraw::CheckCaps() const
{
    const host::Gpu::Info& info = m_gpu->GetInfo();
    const bool hasMemory = info.freeMemoryMb == 0 || info.freeMemoryMb >= kMinFreeMemoryMb; // 0: it does not tell
    return info.maxTextureSize >= kMinTextureSize && hasMemory && !info.isSoftware;
}

std::unique_ptr<CSurfaceManager> CD3DDraw::CreateSurfaceManager(std::size_t budgetBytes)
{
    return std::make_unique<CD3DSurfaceManager>(budgetBytes, *m_batch);
}

bool CD3DDraw::BeginScene()
{
    // The lock comes first because it also guards m_nScenes.
    m_batch->lock();
    ++m_nScenes;
    return true;
}

bool CD3DDraw::EndScene()
{
    // Scenes may nest: only the outermost end sends the waiting quads, still under the lock.
    if (--m_nScenes == 0)
        m_batch->Flush();
    m_batch->unlock();
    return true;
}

bool CD3DDraw::Present(const Rect& dest, const Rect& source)
{
    const host::GpuTexture picture = static_cast<CD3DSurface&>(*m_lpScreen).GetTexture();
    if (picture)
        m_batch->Present(picture, source, dest);
    return picture != 0;
}
