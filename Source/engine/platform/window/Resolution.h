#pragma once

#include "host/window/Display.h"

#include <optional>
#include <span>

namespace host
{
class Window;
}

// Shows a window over the whole monitor, in the display mode that fits the game's picture best, for as long as
// this object lives. Main thread only.
class CResolution
{
public:
    // A display that refuses every change keeps its mode, and the window is as it was.
    CResolution(host::Window& window, int width, int height, int refreshRate);
    ~CResolution();
    CResolution(const CResolution&) = delete;
    CResolution& operator=(const CResolution&) = delete;

    bool HasChanged() const { return m_bChanged; }

    // The smallest mode that holds the picture in the colours of `current`; the first of equal ones, or the one
    // with the wanted refresh rate. Empty without one.
    static std::optional<host::DisplayMode> FindMode(std::span<const host::DisplayMode> modes,
                                                     const host::DisplayMode& current, int width, int height,
                                                     int refreshRate = 0);

private:
    host::Window& m_window;
    bool m_bChanged = false;
};
