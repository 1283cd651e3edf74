/*
 * Asks the X server for what the window code needs beyond SDL: monitors and work areas, size
 * changes, shared settings and a picture of the desktop. The public functions share one
 * connection, opened at the first call and possibly null, so they test it before use.
 * HasDesktopChanged() depends on the events selected when that connection is opened.
 */
#include "host/window/X11Desktop.h"

#include "host/Picture.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xrandr.h>

#include <poll.h>

namespace host
{
namespace x11
{
namespace
{

// Stays open as long as the program runs.
Display* GetDisplay()
{
    // Runs once: if the server cannot be reached, the null is kept too and no later call tries
    // again.
    static Display* const display = [] {
        Display* opened = XOpenDisplay(nullptr);
        if (opened)
            XSelectInput(opened, DefaultRootWindow(opened), StructureNotifyMask);
        return opened;
    }();
    return display;
}

// One property of a window, freed with its scope. Needs an open display; a property that is
// missing or of another type leaves `count` at 0.
struct Property
{
    unsigned char* data = nullptr;
    unsigned long count = 0; // of items; those of 32 bits arrive as `long`

    Property(Window window, const char* name, const char* type)
    {
        Display* const display = GetDisplay();
        Atom found = None;
        int format = 0;
        unsigned long left = 0;
        // The length counts units of 32 bits, so at most 4 MiB are read.
        XGetWindowProperty(display, window, XInternAtom(display, name, False), 0, 1 << 20, False,
                           XInternAtom(display, type, False), &found, &format, &count, &left, &data);
        if (!data)
            count = 0;
    }
    ~Property()
    {
        if (data)
            XFree(data);
    }
    Property(const Property&) = delete;
    Property& operator=(const Property&) = delete;
};

} // namespace

bool IsThere()
{
    return GetDisplay() != nullptr;
}

bool IsLost(int patience)
{
    Display* const display = GetDisplay();
    if (!display)
        return false;
    // Watches the socket and reads nothing, so replies and events stay there for Xlib. A timeout
    // gives 0: the connection stands.
    pollfd connection{ConnectionNumber(display), POLLRDHUP, 0};
    return poll(&connection, 1, patience) > 0;
}

std::vector<Monitor> GetMonitors()
{
    Display* const display = GetDisplay();
    if (!display)
        return {};
    const Window root = DefaultRootWindow(display);
    const Property workArea(root, "_NET_WORKAREA", "CARDINAL");
    const auto* work = reinterpret_cast<const long*>(workArea.data);

    std::vector<Monitor> monitors;
    int count = 0;
    XRRMonitorInfo* found = XRRGetMonitors(display, root, True, &count);
    for (int i = 0; i < count; ++i)
    {
        const XRRMonitorInfo& info = found[i];
        Monitor monitor{{info.x, info.y, info.x + info.width, info.y + info.height}, {}};
        monitor.workArea = monitor.area;
        // The property holds x, y, width and height: 0, 27, 1920, 1053 becomes the rectangle 0,
        // 27, 1920, 1080, cut to the monitor. Without it the whole monitor counts.
        if (workArea.count >= 4)
            monitor.workArea =
                monitor.area.Intersected({static_cast<int>(work[0]), static_cast<int>(work[1]),
                                          static_cast<int>(work[0] + work[2]), static_cast<int>(work[1] + work[3])});
        monitors.insert(info.primary ? monitors.begin() : monitors.end(), monitor);
    }
    if (found)
        XRRFreeMonitors(found);
    return monitors;
}

bool HasDesktopChanged()
{
    Display* const display = GetDisplay();
    bool hasChanged = false;
    // Empties the queue, so several changes count as one. XPending() goes first because
    // XNextEvent() would block on an empty queue.
    while (display && XPending(display) > 0)
    {
        XEvent event;
        XNextEvent(display, &event);
        hasChanged |= event.type == ConfigureNotify && event.xconfigure.window == DefaultRootWindow(display);
    }
    return hasChanged;
}

std::string GetDesktopSettings()
{
    Display* const display = GetDisplay();
    if (!display)
        return {};
    std::string settings;
    const std::string selection = "_XSETTINGS_S" + std::to_string(DefaultScreen(display));
    XGrabServer(display); // or the owner may vanish before its window is read
    const Window owner = XGetSelectionOwner(display, XInternAtom(display, selection.c_str(), False));
    if (owner != None)
    {
        const Property property(owner, "_XSETTINGS_SETTINGS", "_XSETTINGS_SETTINGS");
        settings.assign(reinterpret_cast<char*>(property.data), property.count);
    }
    XUngrabServer(display);
    // The ungrab must leave Xlib's buffer now: until it arrives, the server serves no other
    // client.
    XFlush(display);
    return settings;
}

} // namespace x11

bool WriteDesktopPng(const std::string& path)
{
    Display* const display = x11::GetDisplay();
    if (!display)
        return false;
    XWindowAttributes root;
    XGetWindowAttributes(display, DefaultRootWindow(display), &root);
    XImage* image = XGetImage(display, DefaultRootWindow(display), 0, 0, root.width, root.height, AllPlanes, ZPixmap);
    if (!image)
        return false;
    // The row length is passed in pixels: 7680 bytes are 1920. Without 32 bits per pixel nothing
    // is written.
    const bool isWritten =
        image->bits_per_pixel == 32 && WritePng(path, {reinterpret_cast<const std::uint32_t*>(image->data),
                                                       image->width, image->height, image->bytes_per_line / 4});
    XDestroyImage(image);
    return isWritten;
}

} // namespace host
