/*
 * Keeps the screen as a surface in memory and shows it by lending its bits to the window between
 * Lock and Unlock. Init must come before Present, which needs that surface.
 */
#include "engine/graphics/DIBDraw.h"

#include "engine/graphics/DIBSurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "host/window/Window.h"

namespace
{

constexpr int kMaxSize = 16384; // no window shows more

} // namespace

bool CDIBDraw::Init(int width, int height)
{
    // Tested before any member changes, so a refused size leaves an earlier screen intact.
    if (width > kMaxSize || height > kMaxSize)
        return false;
    m_nWidth = width;
    m_nHeight = height;
    m_lpScreen = std::make_unique<CDIBSurface>();
    return m_lpScreen->Create(width, height, SurfaceType::Texture);
}

std::unique_ptr<CSurfaceManager> CDIBDraw::CreateSurfaceManager(std::size_t budgetBytes)
{
    return std::make_unique<CMemorySurfaceManager>(budgetBytes);
}

bool CDIBDraw::Present(const Rect& dest, const Rect& source)
{
    if (!m_lpScreen->Lock())
        return false;
    m_window.Present({m_lpScreen->GetBits(), m_nWidth, m_nHeight, m_lpScreen->GetPitch()}, source, dest);
    m_lpScreen->Unlock();
    return true;
}
