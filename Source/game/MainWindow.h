#pragma once

#include "engine/platform/WindowBase.h"

// What happens to the main window and concerns more than the window. The program signs up for it; until then
// nothing happens.
class MainWindowEvents
{
public:
    virtual ~MainWindowEvents() = default;

    virtual void OnActivated([[maybe_unused]] bool isActive) {}
    virtual void OnMousePressed([[maybe_unused]] host::MouseButton button) {}
    virtual void OnCloseRequested() {}
};

extern MainWindowEvents* g_mainWindowEvents;

// The game's window.
//
// Its picture keeps the shape of the game's screen; where the window has another one, black margins remain.
// The window-size setting names the base size, one of the game's eight sizes, or what the player has dragged.
// Main thread only.
class CMainWindow final : public CWindowBase
{
public:
    // Opens it, hidden, in the size and place of the settings.
    bool Create();

    // Brings size and place of the settings onto the desktop and the window to them.
    void FitToWorkArea();
    // The largest picture area that fits the desktop.
    Point GetMaxClientSize() const;
    // Takes a size that the player has given the window into the settings.
    void RememberWindowSize();
    // Takes the window's place into the settings.
    void RememberWindowPosition();

    // Where the picture lies in the window.
    Rect GetViewRect() const;
    // From the window to the game's screen; a place beside the picture lies outside of that, too.
    Point ToGame(Point position) const;

    // The player holds a border; the game stands still meanwhile.
    bool IsInSizeMove() const { return m_bInSizeMove; }

    // The frame that the settings ask for.
    static host::WindowStyle GetStyle();

private:
    void OnPaint() override;
    void OnActivate(bool isActive, bool isOwnDialog) override;
    void OnClose() override;
    void OnDisplayChange() override;
    void OnSize(int width, int height) override;
    void OnMaximize() override;
    void OnMinimize() override;
    Rect OnSizing(host::DraggedEdges edges, Rect window) override;
    void OnEnterSizeMove() override;
    void OnExitSizeMove() override;
    void OnMouseButton(host::MouseButton button, bool isDown, Point position) override;
    void OnMouseWheel(int delta) override;

    void SetClientSize(int width, int height);

    int m_nClientWidth = 0;
    int m_nClientHeight = 0;
    Point m_offset; // margins beside the picture
    bool m_bInSizeMove = false;
};

CMainWindow& GetMainWindow();
