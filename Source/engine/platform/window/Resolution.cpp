/*
 * Finds the best display mode on the monitor where the window lies, enters full screen with it,
 * and leaves again on destruction if that worked.
 */
#include "engine/platform/window/Resolution.h"

#include "host/window/Window.h"

CResolution::CResolution(host::Window& window, int width, int height, int refreshRate) : m_window(window)
{
    const int monitor = host::FindMonitor(window.GetRect());
    if (const auto mode =
            FindMode(host::GetDisplayModes(monitor), host::GetDisplayMode(monitor), width, height, refreshRate))
        m_bChanged = m_window.EnterFullScreen(mode);
}

CResolution::~CResolution()
{
    if (m_bChanged)
        m_window.LeaveFullScreen();
}

std::optional<host::DisplayMode> CResolution::FindMode(std::span<const host::DisplayMode> modes,
                                                       const host::DisplayMode& current, int width, int height,
                                                       int refreshRate)
{
    std::optional<host::DisplayMode> best;
    // Width plus height stands for the size: for a picture of 640x480, 800x600 (1400) beats
    // 1024x768 (1792).
    const auto size = [](const host::DisplayMode& mode) { return mode.width + mode.height; };
    for (const host::DisplayMode& mode : modes)
    {
        if (mode.width < width || mode.height < height || mode.bitsPerPixel != current.bitsPerPixel)
            continue;
        // On equal size a mode replaces the best only if it alone has the wanted rate, so the
        // first match stays.
        if (!best || size(mode) < size(*best) ||
            (size(mode) == size(*best) && mode.refreshRate == refreshRate && best->refreshRate != refreshRate))
            best = mode;
    }
    return best;
}
