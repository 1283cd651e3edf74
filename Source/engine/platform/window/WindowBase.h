#pragma once

#include "base/Geometry.h"
#include "host/window/Window.h"

#include <string>

// A window of the program, with one handler for each thing that happens to it. The handlers run on the main
// thread, from the message loop and from open dialogs. Places and sizes are desktop pixels.
class CWindowBase
{
public:
    virtual ~CWindowBase() = default;

    // Opens it, hidden, with this picture area. False without a display; GetError() then says why.
    bool Create(const std::string& title, int width, int height, host::WindowStyle style);
    const std::string& GetError() const { return m_window.LastError(); }
    bool IsCreated() const { return m_window.IsCreated(); }

    // For whoever draws into it.
    host::Window& GetHostWindow() { return m_window; }

protected:
    virtual void OnPaint() {}
    // `isOwnDialog`: the focus moves between the window and a dialog that it has opened.
    virtual void OnActivate([[maybe_unused]] bool isActive, [[maybe_unused]] bool isOwnDialog) {}
    virtual void OnClose() {}
    virtual void OnDisplayChange() {}
    virtual void OnTrayClick() {}

    virtual void OnSize([[maybe_unused]] int width, [[maybe_unused]] int height) {}
    virtual void OnMaximize() {}
    virtual void OnMinimize() {}
    virtual void OnRestore() {}
    // The player drags a border: the rectangle that he wants, and the answer that he gets.
    virtual Rect OnSizing([[maybe_unused]] host::DraggedEdges edges, Rect window) { return window; }
    virtual void OnEnterSizeMove() {}
    virtual void OnExitSizeMove() {}

    virtual void OnMouseButton([[maybe_unused]] host::MouseButton button, [[maybe_unused]] bool isDown,
                               [[maybe_unused]] Point position)
    {
    }
    virtual void OnMouseWheel([[maybe_unused]] int delta) {}

    // A key, also when it repeats itself; then the text that it has written, and what an input method still holds
    // (caret in characters), while the window takes text.
    virtual void OnKeyDown([[maybe_unused]] std::uint8_t key) {}
    virtual void OnText([[maybe_unused]] const std::string& text) {}
    virtual void OnComposition([[maybe_unused]] const std::string& text, [[maybe_unused]] int caret) {}

    host::Window m_window;

private:
    void Dispatch(const host::WindowEvent& event);
};
