/*
 * Ties full screen to the lifetime of one CResolution object.
 */
#include "engine/graphics/Draw.h"

#include "engine/platform/window/Resolution.h"
#include "host/window/Window.h"

std::unique_ptr<CDraw> g_draw;
CSurface* g_screenSurface = nullptr;

CDraw::CDraw(host::Window& window) : m_window(window) {}

CDraw::~CDraw() = default;

void CDraw::EnterFullScreen(int refreshRate)
{
    // While one exists, another call changes nothing, not even the refresh rate.
    if (!m_lpResolution)
        m_lpResolution = std::make_unique<CResolution>(m_window, m_nWidth, m_nHeight, refreshRate);
}

void CDraw::LeaveFullScreen()
{
    m_lpResolution.reset();
}
