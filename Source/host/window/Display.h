#pragma once

#include "base/Geometry.h"

#include <string>
#include <vector>

namespace host
{

// Places are desktop pixels; the desktop reaches over all monitors and may start below 0. Main thread.

struct Monitor
{
    Rect area;
    Rect workArea; // without panels and docks
};

struct DisplayMode
{
    int width = 0;
    int height = 0;
    int bitsPerPixel = 0;
    int refreshRate = 0; // 0 = unknown

    bool operator==(const DisplayMode&) const = default;
};

// The first is the main one. Never empty: without a display, one of 1280 x 720 is answered.
std::vector<Monitor> GetMonitors();

// All monitors together.
Rect GetDesktopArea();

// Number of the monitor that shows most of the rectangle, or lies nearest to it.
int FindMonitor(const Rect& area);

// What the monitor can show and what it shows now.
std::vector<DisplayMode> GetDisplayModes(int monitor);
DisplayMode GetDisplayMode(int monitor);

// Writes a PNG of the whole desktop, as a player sees it. False without an X server. For developers.
bool WriteDesktopPng(const std::string& path);

} // namespace host
