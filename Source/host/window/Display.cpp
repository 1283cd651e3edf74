/*
 * Answers where the monitors lie and which modes they have, from the X server where possible and
 * otherwise from SDL. GetMonitors is the base: the desktop area, the search for a monitor and the
 * mode queries all start from its list, and its order gives the monitor numbers. The mode queries
 * translate such a number into SDL's own through GetSdlDisplay.
 */
#include "host/window/Display.h"

#include "host/window/WindowParts.h"
#include "host/window/X11Desktop.h"

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace host
{
namespace
{

Rect FromSdl(const SDL_Rect& rect)
{
    // Right and bottom lie just outside: x 1920 with width 1920 gives right 3840.
    return {rect.x, rect.y, rect.x + rect.w, rect.y + rect.h};
}

DisplayMode FromSdl(const SDL_DisplayMode& mode)
{
    // SDL names the pixel's layout; displays count the unused byte as well.
    const int bits = SDL_BITSPERPIXEL(mode.format);
    return {mode.w, mode.h, bits == 24 ? 32 : bits, mode.refresh_rate};
}

// 0 inside the rectangle.
std::int64_t Distance(const Rect& area, int x, int y)
{
    // The + 1 belongs to the exclusive edge: with right at 1920, x = 1919 gives 0 and x = 2000
    // gives 81.
    const std::int64_t dx = std::max({area.left - x, 0, x - area.right + 1});
    const std::int64_t dy = std::max({area.top - y, 0, y - area.bottom + 1});
    return dx * dx + dy * dy;
}

// SDL keeps the places and the order that the monitors had when it started.
int GetSdlDisplay(int monitor)
{
    const auto monitors = GetMonitors();
    // Numbers out of range are cut to the nearest monitor instead of reading outside the list.
    const Rect area = monitors[std::clamp<int>(monitor, 0, monitors.size() - 1)].area;
    // The two lists may differ in order, so the left top corner decides; without a match, display
    // 0 stands in.
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i)
        if (SDL_Rect bounds; SDL_GetDisplayBounds(i, &bounds) == 0 && FromSdl(bounds).Contains(area.left, area.top))
            return i;
    return 0;
}

} // namespace

std::vector<Monitor> GetMonitors()
{
    std::vector<Monitor> monitors;
    std::string error;
    if (!StartVideo(error))
        return {{{0, 0, 1280, 720}, {0, 0, 1280, 720}}};
    if (SDL_GetCurrentVideoDriver() == std::string_view("x11"))
        monitors = x11::GetMonitors();
    if (!monitors.empty())
        return monitors;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i)
    {
        SDL_Rect area{};
        SDL_Rect workArea{};
        SDL_GetDisplayBounds(i, &area);
        SDL_GetDisplayUsableBounds(i, &workArea);
        monitors.push_back({FromSdl(area), FromSdl(workArea)});
    }
    return monitors;
}

Rect GetDesktopArea()
{
    const auto monitors = GetMonitors();
    // Starts from a real monitor, not from zeros, so that the point 0, 0 is not drawn in when no
    // monitor covers it.
    Rect whole = monitors[0].area;
    for (const Monitor& monitor : monitors)
        whole = {std::min(whole.left, monitor.area.left), std::min(whole.top, monitor.area.top),
                 std::max(whole.right, monitor.area.right), std::max(whole.bottom, monitor.area.bottom)};
    return whole;
}

int FindMonitor(const Rect& area)
{
    const auto monitors = GetMonitors();
    int best = 0;
    // Below any area, so that a monitor showing 0 pixels can still become the first candidate.
    std::int64_t bestShown = -1;
    std::int64_t bestDistance = 0;
    for (std::size_t i = 0; i < monitors.size(); ++i)
    {
        const Rect part = monitors[i].area.Intersected(area);
        const std::int64_t shown = std::int64_t{part.Width()} * part.Height();
        const std::int64_t distance =
            Distance(monitors[i].area, area.left + area.Width() / 2, area.top + area.Height() / 2);
        // Distance from the rectangle's centre counts only between equal areas; if that is equal
        // too, the lower number stays.
        if (shown > bestShown || (shown == bestShown && distance < bestDistance))
        {
            best = static_cast<int>(i);
            bestShown = shown;
            bestDistance = distance;
        }
    }
    return best;
}

std::vector<DisplayMode> GetDisplayModes(int monitor)
{
    std::vector<DisplayMode> modes;
    std::string error;
    if (!StartVideo(error))
        return modes;
    const int display = GetSdlDisplay(monitor);
    // Modes that SDL fails to describe are left out. Duplicates stay: modes of 24 and 32 bits with
    // the same size and rate become equal here.
    for (int i = 0; i < SDL_GetNumDisplayModes(display); ++i)
        if (SDL_DisplayMode mode; SDL_GetDisplayMode(display, i, &mode) == 0)
            modes.push_back(FromSdl(mode));
    return modes;
}

DisplayMode GetDisplayMode(int monitor)
{
    SDL_DisplayMode mode{};
    std::string error;
    if (!StartVideo(error) || SDL_GetCurrentDisplayMode(GetSdlDisplay(monitor), &mode) != 0)
        return {1280, 720, 32, 0};
    return FromSdl(mode);
}

} // namespace host
