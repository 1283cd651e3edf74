/*
 * Puts the program's window on top of SDL, with direct X11 calls where SDL offers nothing.
 * Create() starts the video system, makes a hidden window and hooks it to the event queue;
 * Destroy() undoes this and may be called at any time. SDL counts positions and sizes by the
 * client area, callers mostly by the whole window, and GetRect() and SetRect() translate between
 * the two. The renderer and its texture come with the first Present() and are guarded by
 * presentLock, since pictures may arrive from different threads.
 */
#include "host/window/WindowParts.h"

#include "host/Text.h"
#include "host/window/EventQueue.h"

#include <SDL_syswm.h>
#include <X11/Xutil.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace host
{
namespace
{

SDL_Rect ToSdl(const Rect& rect)
{
    return {rect.left, rect.top, rect.Width(), rect.Height()};
}

SDL_bool ToSdl(bool value)
{
    return value ? SDL_TRUE : SDL_FALSE;
}

// The window at the X server; false on other displays.
bool GetX11Info(SDL_Window* window, SDL_SysWMinfo& info)
{
    // SDL reads the version in the record to learn its layout, so it has to be set before the
    // call.
    SDL_VERSION(&info.version);
    return SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11;
}

// Set from Create() to Destroy(), for GetX11Window(), which has no Window at hand.
SDL_Window* g_openWindow = nullptr;

constexpr int kAnySize = 32767; // the largest that X knows

// SDL keeps a record for each thread that called it, and frees only those of its own threads.
struct ThreadRecord
{
    ~ThreadRecord() { SDL_TLSCleanup(); }
};

} // namespace

// Does nothing when video already runs. On failure `error` says why, and a later call tries again.
bool StartVideo(std::string& error)
{
    if (SDL_WasInit(SDL_INIT_VIDEO))
        return true;
    // Without a display SDL draws into memory, which a player would wait for in vain.
    const bool isChosen = std::getenv("SDL_VIDEODRIVER");
    // A driver named in the environment is obeyed even without a display, as after LeaveScreen().
    if (!isChosen && !std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
    {
        error = "there is no display";
        return false;
    }
    // Hints have to be set before the subsystem starts. This one keeps SDL from taking SIGINT and
    // SIGTERM for itself, which WatchSystemEnd() handles.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    {
        error = SDL_GetError();
        return false;
    }
    // SDL has fallen back to memory although nobody asked for it. The subsystem is shut down
    // again, or the next call would find video running and report success.
    if (!isChosen && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen")
    {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        error = "the display does not answer";
        return false;
    }
    SDL_StopTextInput(); // or the input method takes the game's keys
    return true;
}

void FreeThreadRecordAtEnd()
{
    // Made by a thread's first call, and destroyed when that thread ends, which runs the cleanup;
    // further calls cost nothing.
    static thread_local ThreadRecord record;
}

// 0 without an open window or on a display other than X11, which callers take as having none.
unsigned long GetX11Window()
{
    SDL_SysWMinfo info;
    return g_openWindow && GetX11Info(g_openWindow, info) ? info.info.x11.window : 0;
}

Window::Window() : m_impl(std::make_unique<Impl>()) {}

Window::~Window()
{
    Destroy();
}

// An earlier window is destroyed first. After false there is no window, and LastError() holds the
// reason.
bool Window::Create(const std::string& title, int width, int height, WindowStyle style)
{
    Destroy();
    Impl& w = *m_impl;
    if (!StartVideo(w.error))
        return false;

    const std::string caption = ToUtf8(title);
    // First with OpenGL, then without, for systems that cannot do it. The window stays hidden
    // until Show(), so the player does not see the style change.
    for (const Uint32 drawing : {Uint32{SDL_WINDOW_OPENGL}, Uint32{0}})
    {
        w.window = SDL_CreateWindow(caption.c_str(), SDL_WINDOWPOS_UNDEFINED, SDL_WINDOWPOS_UNDEFINED, width, height,
                                    SDL_WINDOW_HIDDEN | drawing);
        if (w.window)
            break;
    }
    if (!w.window)
    {
        w.error = SDL_GetError();
        return false;
    }
    // SetStyle() calls SDL only for what differs from this record, so it has to match the flags
    // above: framed, not resizable, not topmost.
    w.style = {true, false, false}; // as SDL made it
    SetStyle(style);
    g_openWindow = w.window;
    WatchDisplay();
    // Both functions hold a reference to Impl, which is why Destroy() has to unhook them before it
    // goes.
    SetEventSource([&w] { w.PostSystemEvents(); });
    SetEventTarget([&w](const WindowEvent& event) {
        // Calls a copy, so that a handler which sets another one does not destroy itself while it
        // runs.
        if (const Handler handler = w.handler)
            handler(event);
    });
    return true;
}

void Window::Destroy()
{
    Impl& w = *m_impl;
    if (!w.window)
        return;
    // Unhooks first, so that no event reaches a window half taken down.
    SetEventSource({});
    SetEventTarget({});
    // From here GetX11Window() answers 0, by which the exit handler knows that the window was
    // closed in good order.
    g_openWindow = nullptr;
    // Waits for a Present() on another thread to finish before its renderer goes.
    const std::lock_guard guard(w.presentLock);
    if (w.renderer)
        SDL_DestroyRenderer(w.renderer); // with its texture
    SDL_DestroyWindow(w.window);
    // The null pointers make a second Destroy() do nothing and a new window get its own renderer.
    w.renderer = nullptr;
    w.picture = nullptr;
    w.window = nullptr;
}

bool Window::IsCreated() const
{
    return m_impl->window != nullptr;
}

const std::string& Window::LastError() const
{
    return m_impl->error;
}

void Window::SetHandler(Handler handler)
{
    m_impl->handler = std::move(handler);
}

void Window::SetTitle(const std::string& title)
{
    SDL_SetWindowTitle(m_impl->window, ToUtf8(title).c_str());
}

std::string Window::GetTitle() const
{
    return FromUtf8(SDL_GetWindowTitle(m_impl->window));
}

void Window::SetIcon(const PictureView& icon)
{
    // The surface borrows the icon's pixels, and SDL makes its own copy for the window, so both
    // may go afterwards. `pitch` counts pixels and SDL wants bytes: 32 pixels are 128.
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
        const_cast<std::uint32_t*>(icon.pixels), icon.width, icon.height, 32, icon.pitch * 4, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetWindowIcon(m_impl->window, surface);
    SDL_FreeSurface(surface);
}

void Window::SetStyle(WindowStyle style)
{
    Impl& w = *m_impl;
    if (style.hasFrame != w.style.hasFrame)
        SDL_SetWindowBordered(w.window, ToSdl(style.hasFrame));
    if (style.isResizable != w.style.isResizable)
        SDL_SetWindowResizable(w.window, ToSdl(style.isResizable));
    if (style.isTopmost != w.style.isTopmost)
        SDL_SetWindowAlwaysOnTop(w.window, ToSdl(style.isTopmost));
    w.style = style;
    // Sizing limits are sent only for a resizable window, so a change of style may make them due.
    w.TellWindowManager();
}

void Window::Show()
{
    SDL_ShowWindow(m_impl->window);
}

void Window::Hide()
{
    SDL_HideWindow(m_impl->window);
}

void Window::Minimize()
{
    SDL_MinimizeWindow(m_impl->window);
}

void Window::Restore()
{
    SDL_RestoreWindow(m_impl->window);
}

void Window::Activate()
{
    SDL_RaiseWindow(m_impl->window);
}

bool Window::IsVisible() const
{
    return SDL_GetWindowFlags(m_impl->window) & SDL_WINDOW_SHOWN;
}

bool Window::IsActive() const
{
    return SDL_GetWindowFlags(m_impl->window) & SDL_WINDOW_INPUT_FOCUS;
}

// The client area on the desktop; right and bottom lie just past the last pixel.
Rect Window::Impl::GetArea() const
{
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    SDL_GetWindowPosition(window, &x, &y);
    SDL_GetWindowSize(window, &width, &height);
    return {x, y, x + width, y + height};
}

// The client area widened by the frame. With borders of 1 and a title bar of 29, an area of 100,
// 100 to 740, 580 becomes 99, 71 to 741, 581. If SDL knows no borders, both are the same.
Rect Window::Impl::GetRect() const
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    const Rect area = GetArea();
    return {area.left - left, area.top - top, area.right + right, area.bottom + bottom};
}

Rect Window::GetRect() const
{
    return m_impl->GetRect();
}

Point Window::GetFrameSize() const
{
    const Rect whole = GetRect();
    const Point client = GetClientSize();
    return {whole.Width() - client.x, whole.Height() - client.y};
}

Point Window::GetClientSize() const
{
    const Rect area = m_impl->GetArea();
    return {area.Width(), area.Height()};
}

void Window::SetPlace(Point position, int clientWidth, int clientHeight)
{
    const Point frame = GetFrameSize();
    // `position` is the corner of the whole window, while the size is that of the client area. The
    // frame added here is taken off again in SetRect(): 640 + 2 = 642, and then 640.
    m_impl->SetRect({position.x, position.y, position.x + clientWidth + frame.x, position.y + clientHeight + frame.y});
}

// The reverse of GetRect(): takes the whole window and gives SDL the client size and position.
void Window::Impl::SetRect(const Rect& rect)
{
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    SDL_SetWindowSize(window, rect.Width() - left - right, rect.Height() - top - bottom);
    SDL_SetWindowPosition(window, rect.left + left, rect.top + top);
}

// FollowSize() asks the rule during a drag; an empty one leaves the size to the player.
void Window::SetSizingRule(SizingRule rule)
{
    m_impl->sizingRule = std::move(rule);
}

void Window::SetShape(int aspectWidth, int aspectHeight, Point minimum, Point maximum)
{
    Impl& w = *m_impl;
    w.aspect = {aspectWidth, aspectHeight};
    w.minimum = minimum;
    w.maximum = maximum;
    w.TellWindowManager();
}

// Window managers keep limits and aspect while the player drags, but in full screen, too. SDL tells them the
// limits only.
void Window::Impl::TellWindowManager(bool isFullScreen)
{
    // Without a resizable window or a valid aspect there is nothing to tell, and the earlier hints
    // stay.
    if (!style.isResizable || aspect.x <= 0 || aspect.y <= 0)
        return;
    // In full screen the limits are opened from 1 to 32767, or a window manager could hold the
    // window below the size of the screen.
    const Point smallest = isFullScreen ? Point{1, 1} : minimum;
    const Point largest = isFullScreen ? Point{kAnySize, kAnySize} : maximum;
    SDL_SetWindowMinimumSize(window, smallest.x, smallest.y);
    SDL_SetWindowMaximumSize(window, largest.x, largest.y);

    SDL_SysWMinfo info;
    if (!GetX11Info(window, info))
        return;
    XSizeHints hints{};
    long known = 0;
    // Setting the hints replaces all of them, so the present ones are read first. They include the
    // limits that SDL has just set, hence this order.
    XGetWMNormalHints(info.info.x11.display, info.info.x11.window, &hints, &known);
    // Without the flag the aspect below is ignored. With it, equal least and greatest aspects
    // leave one shape, such as 4:3.
    hints.flags = isFullScreen ? hints.flags & ~PAspect : hints.flags | PAspect;
    hints.min_aspect = {aspect.x, aspect.y};
    hints.max_aspect = {aspect.x, aspect.y};
    XSetWMNormalHints(info.info.x11.display, info.info.x11.window, &hints);
}

// May be called from changing threads, one at a time under the lock.
void Window::Present(const PictureView& picture, const Rect& source, const Rect& target)
{
    FreeThreadRecordAtEnd();
    Impl& w = *m_impl;
    const std::lock_guard guard(w.presentLock);
    if (!w.renderer)
        w.renderer = SDL_CreateRenderer(w.window, -1, 0);

    // Both stay 0 without a texture, so the first picture makes one. Later pictures reuse it until
    // their size changes.
    int width = 0;
    int height = 0;
    if (w.picture)
        SDL_QueryTexture(w.picture, nullptr, nullptr, &width, &height);
    if (width != picture.width || height != picture.height)
    {
        if (w.picture)
            SDL_DestroyTexture(w.picture);
        w.picture = SDL_CreateTexture(w.renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STREAMING, picture.width,
                                      picture.height);
        SDL_SetTextureBlendMode(w.picture, SDL_BLENDMODE_NONE);
        SDL_SetTextureScaleMode(w.picture, SDL_ScaleModeLinear);
    }
    SDL_UpdateTexture(w.picture, nullptr, picture.pixels, picture.pitch * 4);
    // Kept so that Capture() can draw the same picture again.
    w.source = source;
    w.target = target;
    w.Draw();
    SDL_RenderPresent(w.renderer);
    SDL_GL_MakeCurrent(w.window, nullptr); // for the next thread
}

void Window::Impl::Draw()
{
    const SDL_Rect from = ToSdl(source);
    const SDL_Rect to = ToSdl(target);
    // Black fills whatever the target leaves free, such as bars beside the picture.
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderClear(renderer);
    SDL_RenderCopy(renderer, picture, &from, &to);
}

// Gives the client area as rows of ARGB pixels without padding, opaque black if nothing was
// presented yet. The picture is drawn anew into a texture because the contents of the back buffer
// are not defined after presenting.
std::vector<std::uint32_t> Window::Capture()
{
    Impl& w = *m_impl;
    const Point size = GetClientSize();
    std::vector<std::uint32_t> pixels(static_cast<std::size_t>(size.x) * size.y, 0xFF000000);
    const std::lock_guard guard(w.presentLock);
    if (!w.picture)
        return pixels;
    SDL_Texture* copy =
        SDL_CreateTexture(w.renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, size.x, size.y);
    SDL_SetRenderTarget(w.renderer, copy);
    w.Draw();
    SDL_RenderReadPixels(w.renderer, nullptr, SDL_PIXELFORMAT_ARGB8888, pixels.data(), size.x * 4);
    // Back to the window before the texture goes, or the next Present() would have the wrong
    // target.
    SDL_SetRenderTarget(w.renderer, nullptr);
    SDL_DestroyTexture(copy);
    // A GL context can be current on one thread only, so it is given up here as in Present().
    SDL_GL_MakeCurrent(w.window, nullptr);
    return pixels;
}

void Window::ShowCursor(bool shown)
{
    SDL_ShowCursor(shown ? SDL_ENABLE : SDL_DISABLE);
}

void Window::ConfineCursor(const Rect& area)
{
    const Rect window = m_impl->GetArea();
    // `area` lies on the desktop, but SDL counts from the client area: with the window at 100, 50,
    // an area starting there starts at 0, 0. An empty area sets the cursor free.
    const SDL_Rect inside = ToSdl(area.Shifted(-window.left, -window.top));
    SDL_SetWindowMouseRect(m_impl->window, area.IsEmpty() ? nullptr : &inside);
}

void Window::KeepAwake(bool awake)
{
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

bool Window::EnterFullScreen(const std::optional<DisplayMode>& mode)
{
    Impl& w = *m_impl;
    // The limits have to fall before the switch. If that fails, they are set again for the state
    // the window is really in.
    w.TellWindowManager(true);
    if (mode ? w.EnterMode(*mode) : SDL_SetWindowFullscreen(w.window, SDL_WINDOW_FULLSCREEN_DESKTOP) == 0)
        return true;
    w.TellWindowManager(IsFullScreen());
    return false;
}

// Without a mode of that exact size, and of that rate unless 0 leaves it open, this gives false
// and changes nothing.
bool Window::Impl::EnterMode(const DisplayMode& mode)
{
    // SDL answers with a negative number when it cannot tell the monitor; the first one is used
    // then.
    const int monitor = std::max(SDL_GetWindowDisplayIndex(window), 0);
    for (int i = 0; i < SDL_GetNumDisplayModes(monitor); ++i)
    {
        SDL_DisplayMode found;
        if (SDL_GetDisplayMode(monitor, i, &found) == 0 && found.w == mode.width && found.h == mode.height &&
            (mode.refreshRate == 0 || found.refresh_rate == mode.refreshRate))
            return SDL_SetWindowDisplayMode(window, &found) == 0 &&
                   SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN) == 0;
    }
    return false;
}

void Window::LeaveFullScreen()
{
    if (!IsFullScreen())
        return;
    SDL_SetWindowFullscreen(m_impl->window, 0);
    // Brings back the limits and the aspect that full screen had lifted.
    m_impl->TellWindowManager();
}

bool Window::IsFullScreen() const
{
    // True for both kinds of full screen, as SDL's desktop flag contains this bit.
    return SDL_GetWindowFlags(m_impl->window) & SDL_WINDOW_FULLSCREEN;
}

void Window::StartTextInput(const Rect& caret)
{
    SDL_Rect place = ToSdl(caret);
    // Set before the input starts, so that the input method can open its list at the caret.
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void Window::StopTextInput()
{
    SDL_StopTextInput();
}

} // namespace host
