#pragma once

#include "engine/platform/window/WindowBase.h"

#include <memory>

namespace host
{
class TrayIcon;
}

// What happens to the main window and concerns higher floors. The program signs up for it; until then nothing
// answers.
class MainWindowEvents
{
public:
    virtual ~MainWindowEvents() = default;

    // The player has left the window or is back, and music and movies follow him; also in panic mode.
    virtual void OnSoundAllowed([[maybe_unused]] bool isAllowed) {}
    // The player ends the game, and its scene is still there.
    virtual void OnQuit() {}
    // The quit script is about to run: open menus close.
    virtual void OnQuitScript() {}
};

extern MainWindowEvents* g_mainWindowEvents;

// The game's window.
//
// Its view keeps the shape of the game's screen; where the window has another one, black margins remain.
// The window-size setting names the base size, one of the game's eight sizes, or what the player has dragged.
// Main thread only.
class CMainWindow final : public CWindowBase
{
public:
    CMainWindow();
    ~CMainWindow() override;

    // Opens it, hidden, in the size and place of the settings.
    bool Create();

    // Brings size and place of the settings onto the desktop, and the window to them.
    void FitToWorkArea();
    // Once more as soon as the desktop has put its frame around the window, since both have to fit. Asked in each
    // frame, so that it happens before the player moves the window.
    void FitFrame();
    Point GetMaxClientSize() const;
    // Takes what the player has made of the window into the settings.
    void RememberWindowSize();
    void RememberWindowPosition();

    // The tray icon, which brings a window back that was put away.
    void DeleteTrayIcon();

    // Where the view lies in the window.
    Rect GetViewRect() const;
    // From the window to the game's screen. Places beside the view lie beside the screen.
    Point ToGame(Point position) const;
    Rect ToWindow(const Rect& place) const;

    // The player holds a border; the game stands still meanwhile.
    bool IsInSizeMove() const { return m_bInSizeMove; }

private:
    void OnPaint() override;
    void OnActivate(bool isActive, bool isOwnDialog) override;
    void OnClose() override;
    void OnDisplayChange() override;
    void OnTrayClick() override;
    void OnSize(int width, int height) override;
    void OnMaximize() override;
    void OnMinimize() override;
    void OnRestore() override;
    Rect OnSizing(host::DraggedEdges edges, Rect window) override;
    void OnEnterSizeMove() override { m_bInSizeMove = true; }
    void OnExitSizeMove() override;
    void OnMouseButton(host::MouseButton button, bool isDown, Point position) override;
    void OnMouseWheel(int delta) override;
    void OnKeyDown(std::uint8_t key) override;
    void OnText(const std::string& text) override;
    void OnComposition(const std::string& text, int caret) override;

    void LeaveFullScreen();
    void ReturnToFullScreen();

    Point m_clientSize;
    bool m_bInSizeMove = false;
    bool m_bHadPlace = false; // when the game began
    bool m_bFrameKnown = false;
    std::unique_ptr<host::TrayIcon> m_lpTrayIcon;
};

CMainWindow& GetMainWindow();

// What the window-size setting comes to as the number of a size: 0 also for the size of the list that is the game's
// own, and a dragged one as it is.
int GetWindowSizeNumber();
