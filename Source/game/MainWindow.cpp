/*
 * Turns what the desktop reports about the window into settings, view and input of the game. Size
 * and place live in g_settings: FitToWorkArea makes them fit the desktop and moves the window to
 * them, and the Remember methods take back what the player has changed. m_clientSize follows the
 * window, and GetViewRect derives from it the part that shows the game, on which ToGame and
 * ToWindow rest. The drawing device is reset once a drag has ended, and painting leaves the screen
 * to the loading thread while that runs.
 */
#include "game/MainWindow.h"

#include "engine/graphics/Draw.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/window/Input.h"
#include "engine/platform/window/ProgramIcon.h"
#include "game/GameManager.h"
#include "game/save/SaveEditBox.h"
#include "host/dialog/Dialogs.h"
#include "host/dialog/TrayIcon.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/MouseCursor.h"

#include <algorithm>
#include <type_traits>

namespace
{

MainWindowEvents g_noEvents;

// Values of the window-size setting; larger ones hold a size of the player's own.
constexpr int kBaseSize = 0;
constexpr int kSmallestSize = 1;
constexpr int kLargestSize = std::extent_v<decltype(SystemData::windowSizes)>;

int WidthFor(int height)
{
    // 64 bits, lest a large product overflow; the fraction is dropped. With a game screen of
    // 1280x720, a height of 768 gives a width of 1365.
    return static_cast<int>(std::int64_t{g_nBaseScreenWidth} * height / g_nBaseScreenHeight);
}

int HeightFor(int width)
{
    return static_cast<int>(std::int64_t{g_nBaseScreenHeight} * width / g_nBaseScreenWidth);
}

// The largest view in the shape of the game's screen.
Point FitInto(Point area)
{
    return area.x < WidthFor(area.y) ? Point{area.x, HeightFor(area.x)} : Point{WidthFor(area.y), area.y};
}

bool Holds(Point outer, Point inner)
{
    return inner.x <= outer.x && inner.y <= outer.y;
}

bool IsPlainSize(int setting)
{
    return setting >= kBaseSize && setting <= kLargestSize;
}

Point GetSize(int setting)
{
    if (setting == kBaseSize)
        return {g_nBaseScreenWidth, g_nBaseScreenHeight};
    // A dragged size has its width in the low 16 bits and its height above them: 1000x562 is
    // stored as 36832232, far beyond the numbers of the list.
    return IsPlainSize(setting) ? g_systemData.windowSizes[setting - 1] : Point{setting & 0xFFFF, setting >> 16};
}

// The size of the settings, or the next smaller one that fits.
void FitWindowSize(Point largest)
{
    std::int32_t& setting = g_settings.windowSize;
    const Point smallest = GetSize(kSmallestSize);
    // A base or dragged size that does not fit goes on to the largest of the list, and from there
    // down by one. The smallest ends the search even where it does not fit either.
    while (setting != kSmallestSize && !Holds(largest, GetSize(setting)))
        setting = setting > kSmallestSize && IsPlainSize(setting) ? setting - 1 : kLargestSize;
    if (!Holds(GetSize(setting), smallest))
        setting = kSmallestSize;
}

bool HasWindowPlace()
{
    const Settings none = DefaultSettings();
    return g_settings.windowX != none.windowX || g_settings.windowY != none.windowY;
}

void ForgetWindowPlace()
{
    const Settings none = DefaultSettings();
    g_settings.windowX = none.windowX;
    g_settings.windowY = none.windowY;
}

// A window that never had a place gets the middle of the main monitor; any other keeps its own on the desktop.
void FitWindowPosition(Point size)
{
    const Rect desktop = host::GetDesktopArea();
    std::int32_t& x = g_settings.windowX;
    std::int32_t& y = g_settings.windowY;
    if (!HasWindowPlace())
    {
        const Rect area = host::GetMonitors().front().workArea;
        x = std::max(area.left, area.left + (area.Width() - size.x) / 2);
        y = std::max(area.top, area.top + (area.Height() - size.y) / 2);
        return;
    }
    // The near edge has the last word, so a window too large for the desktop keeps its top left
    // corner there. With a right edge of 1920, a window of 1000 at 1500 moves to 920.
    x = std::max(desktop.left, std::min(x, desktop.right - size.x));
    y = std::max(desktop.top, std::min(y, desktop.bottom - size.y));
}

bool IsWindowsKeyDown()
{
    const auto keys = host::LastInput().keys;
    return keys[host::key::LeftWindows] || keys[host::key::RightWindows];
}

} // namespace

MainWindowEvents* g_mainWindowEvents = &g_noEvents;

CMainWindow& GetMainWindow()
{
    static CMainWindow window;
    return window;
}

int GetWindowSizeNumber()
{
    for (int number = kBaseSize; number <= kLargestSize; ++number)
        if (GetSize(number) == GetSize(g_settings.windowSize))
            return number;
    return g_settings.windowSize;
}

CMainWindow::CMainWindow() = default;
CMainWindow::~CMainWindow() = default;

bool CMainWindow::Create()
{
    const host::WindowStyle style{.hasFrame = true, .isResizable = !g_settings.fixedFrame};
    const Point size = GetSize(kSmallestSize); // until the display tells what fits
    if (!CWindowBase::Create(g_systemData.title, size.x, size.y, style))
        return false;
    m_window.SetIcon(GetProgramIcon());
    // Before FitToWorkArea, which writes a place into the settings; afterwards a first start would
    // look like a later one.
    m_bHadPlace = HasWindowPlace();
    FitToWorkArea();
    return true;
}

Point CMainWindow::GetMaxClientSize() const
{
    const Rect desktop = host::GetDesktopArea();
    const Point frame = m_window.GetFrameSize();
    return FitInto({desktop.Width() - frame.x, desktop.Height() - frame.y});
}

void CMainWindow::FitToWorkArea()
{
    const Point largest = GetMaxClientSize();
    FitWindowSize(largest);
    const Point size = GetSize(g_settings.windowSize);
    const Point frame = m_window.GetFrameSize();
    FitWindowPosition({size.x + frame.x, size.y + frame.y});
    m_window.SetShape(g_nBaseScreenWidth, g_nBaseScreenHeight, GetSize(kSmallestSize), largest);
    m_window.SetPlace({g_settings.windowX, g_settings.windowY}, size.x, size.y);
    m_clientSize = size;
}

// Does its work once, in window mode; an empty frame size means that the frame is not there yet. A
// place that Create worked out without the frame is dropped, so that the window is centred again
// with it.
void CMainWindow::FitFrame()
{
    if (m_bFrameKnown || g_settings.windowMode != WindowMode::Window || m_window.GetFrameSize() == Point{})
        return;
    m_bFrameKnown = true;
    if (!m_bHadPlace)
        ForgetWindowPlace();
    FitToWorkArea();
}

void CMainWindow::RememberWindowSize()
{
    // An unchanged size is left alone, so that a number from the list does not turn into a dragged
    // size. Without the focus, or in another mode, nothing is taken over.
    const Point smallest = GetSize(kSmallestSize);
    if (g_settings.windowMode == WindowMode::Window && g_bWindowActive && Holds(m_clientSize, smallest) &&
        m_clientSize != GetSize(g_settings.windowSize))
        g_settings.windowSize = m_clientSize.y << 16 | m_clientSize.x;
}

void CMainWindow::RememberWindowPosition()
{
    // Covering the screen, the window would overwrite its place with the corner of the monitor.
    if (!IsCreated() || g_settings.windowMode != WindowMode::Window)
        return;
    const Rect window = m_window.GetRect();
    g_settings.windowX = window.left;
    g_settings.windowY = window.top;
}

Rect CMainWindow::GetViewRect() const
{
    const Point size = FitInto(m_clientSize);
    Point margin{(m_clientSize.x - size.x) / 2, (m_clientSize.y - size.y) / 2};
    // With a game screen of 1280x720, a window of 1368x768 fits a view 1365 wide; its margin of 3
    // / 2 = 1 is dropped, and the view fills the window.
    if (margin.x <= 1 && margin.y <= 1)
        margin = {}; // rounding, which would look like a crack
    return {margin.x, margin.y, m_clientSize.x - margin.x, m_clientSize.y - margin.y};
}

Point CMainWindow::ToGame(Point position) const
{
    const Rect view = GetViewRect();
    // Keeps the divisions below from a width or height of zero.
    if (view.IsEmpty())
        return {-1, -1};
    const auto scale = [](int place, int screen, int shown) {
        const std::int64_t scaled = std::int64_t{place} * screen;
        // Plain division rounds towards zero and would move a pointer just beside the view into
        // column 0. With 1280 shown on 1920, -1 gives (-1280 - 1919) / 1920 = -1.
        return static_cast<int>(place < 0 ? (scaled - shown + 1) / shown : scaled / shown); // rounded down
    };
    return {scale(position.x - view.left, g_nBaseScreenWidth, view.Width()),
            scale(position.y - view.top, g_nBaseScreenHeight, view.Height())};
}

Rect CMainWindow::ToWindow(const Rect& place) const
{
    const Rect view = GetViewRect();
    const auto x = [&](int gameX) { return view.left + gameX * view.Width() / g_nBaseScreenWidth; };
    const auto y = [&](int gameY) { return view.top + gameY * view.Height() / g_nBaseScreenHeight; };
    return {x(place.left), y(place.top), x(place.right), y(place.bottom)};
}

void CMainWindow::OnPaint()
{
    if (!GetGameManager().IsLoading())
        GetGameManager().Present();
}

void CMainWindow::OnActivate(bool isActive, bool isOwnDialog)
{
    g_bWindowActive = isActive;
    if (!isActive && g_saveEditBox)
        g_saveEditBox->Release();
    if (!isActive && g_mouseCursor)
        g_mouseCursor->ShowSystemCursor();
    // Panic mode has muted the game already, and a return to the window must not undo that.
    if (!g_settings.soundInactive && !GetGameManager().IsInPanicMode())
        GetGameManager().AllowSound(isActive);
    // A dialog of the game's own takes the focus too, but must not minimize the window beneath it.
    if (!isOwnDialog && g_draw)
    {
        if (g_settings.minimizeInactive && g_settings.windowMode != WindowMode::Window)
            isActive ? ReturnToFullScreen() : LeaveFullScreen();
        if (isActive)
            g_bInputReset = true; // the click that activated it
    }
    GetGameManager().ClipCursorToWindow();
}

void CMainWindow::LeaveFullScreen()
{
    g_draw->LeaveFullScreen();
    m_window.Minimize();
}

void CMainWindow::ReturnToFullScreen()
{
    m_window.Restore();
    GetGameManager().CoverScreen();
}

void CMainWindow::OnClose()
{
    // A quit under way is not questioned again.
    if (!g_bQuitting && g_settings.confirmExit &&
        host::MessageBox("ゲームを終了しますか？", g_systemData.title, host::Buttons::YesNo) != host::Answer::Yes)
    {
        g_bInputReset = true;
        return;
    }
    GetGameManager().SaveReadFlags();
    GetGameManager().Quit();
}

void CMainWindow::OnDisplayChange()
{
    if (g_settings.windowMode == WindowMode::Window)
        FitToWorkArea();
}

void CMainWindow::OnSize(int width, int height)
{
    m_clientSize = {width, height};
    // During a drag this waits for OnExitSizeMove.
    if (g_draw && !m_bInSizeMove)
        g_draw->Reset();
    if (IsWindowsKeyDown()) // the desktop's own way to place windows
        RememberWindowSize();
    OnPaint();
}

// The view would not fill the screen, and full screen has a mode of its own.
void CMainWindow::OnMaximize()
{
    if (g_settings.windowMode != WindowMode::Window)
        return;
    m_window.Restore();
    FitToWorkArea();
}

void CMainWindow::OnMinimize()
{
    if (!g_settings.trayWhenMinimized)
        return;
    m_lpTrayIcon = std::make_unique<host::TrayIcon>(GetProgramIcon(), g_systemData.title);
    // Without an icon to click, a hidden window could not be brought back.
    if (m_lpTrayIcon->IsShown())
        m_window.Hide();
}

void CMainWindow::DeleteTrayIcon()
{
    m_lpTrayIcon.reset();
}

void CMainWindow::OnRestore()
{
    DeleteTrayIcon();
}

void CMainWindow::OnTrayClick()
{
    DeleteTrayIcon();
    m_window.Show();
    m_window.Restore();
    m_window.Activate();
}

// The view keeps its shape: the dragged side leads, at a corner the one that grew more.
Rect CMainWindow::OnSizing(host::DraggedEdges edges, Rect window)
{
    const Point frame = m_window.GetFrameSize();
    const Point smallest = GetSize(kSmallestSize);
    const Point largest = GetMaxClientSize();
    // std::clamp needs an upper bound not below the lower one, and on a small desktop the largest
    // size may be below the smallest.
    int width = std::clamp(window.Width() - frame.x, smallest.x, std::max(smallest.x, largest.x));
    int height = std::clamp(window.Height() - frame.y, smallest.y, std::max(smallest.y, largest.y));

    const bool isSide = edges.left || edges.right;
    const bool isTopOrBottom = edges.top || edges.bottom;
    // At a corner, from 1280x720 to 1400x760, the width has grown by 120 and the height by 40, so
    // the width leads and the height becomes 787.
    if (isSide && (!isTopOrBottom || width - m_clientSize.x >= height - m_clientSize.y))
        height = HeightFor(width);
    else
        width = WidthFor(height);

    // The side opposite the dragged one stays put. For an axis that is not dragged, the right or
    // bottom side gives way.
    if (edges.left)
        window.left = window.right - width - frame.x;
    else
        window.right = window.left + width + frame.x;
    if (edges.top)
        window.top = window.bottom - height - frame.y;
    else
        window.bottom = window.top + height + frame.y;
    return window;
}

void CMainWindow::OnExitSizeMove()
{
    m_bInSizeMove = false;
    if (g_draw)
        g_draw->Reset();
    RememberWindowSize();
    g_bInputReset = true;
}

void CMainWindow::OnMouseButton(host::MouseButton button, bool isDown, Point position)
{
    if (g_input)
        g_input->GetMouse().OnButtonMessage(button, isDown, position);
    const bool isLeft = button == host::MouseButton::Left;
    if (isDown && g_saveEditBox && (isLeft || button == host::MouseButton::Right))
        g_saveEditBox->OnMousePress(isLeft, ToGame(position));
}

void CMainWindow::OnMouseWheel(int delta)
{
    g_nWheel += delta;
}

void CMainWindow::OnKeyDown(std::uint8_t key)
{
    if (g_saveEditBox)
        g_saveEditBox->OnKeyDown(key);
}

void CMainWindow::OnText(const std::string& text)
{
    if (g_saveEditBox)
        g_saveEditBox->OnText(text);
}

void CMainWindow::OnComposition(const std::string& text, int caret)
{
    if (g_saveEditBox)
        g_saveEditBox->OnComposition(text, caret);
}
