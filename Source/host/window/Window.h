#pragma once

#include "base/Geometry.h"
#include "host/Picture.h"
#include "host/window/Display.h"
#include "host/window/Events.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace host
{

struct WindowStyle
{
    bool hasFrame = true; // caption and border
    bool isResizable = true;
    bool isTopmost = false;

    bool operator==(const WindowStyle&) const = default;
};

// The borders that the player drags.
struct DraggedEdges
{
    bool left = false;
    bool top = false;
    bool right = false;
    bool bottom = false;
};

// The program's window: a frame around a client area.
//
// Places and sizes are desktop pixels. Main thread, except Present().
class Window
{
public:
    using Handler = std::function<void(const WindowEvent&)>;
    // Gets the rectangle of the window with its frame as the player drags it and answers the one it shall have.
    using SizingRule = std::function<Rect(DraggedEdges, Rect)>;

    Window();
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // Opens the window, hidden. False when there is no display; LastError() then says why.
    bool Create(const std::string& title, int width, int height, WindowStyle style = {});
    void Destroy();
    bool IsCreated() const;
    const std::string& LastError() const;

    void SetHandler(Handler handler);

    void SetTitle(const std::string& title);
    std::string GetTitle() const;
    void SetIcon(const PictureView& icon);
    void SetStyle(WindowStyle style);

    void Show();
    void Hide();
    void Minimize();
    void Restore();  // from minimised or maximised
    void Activate(); // to the front, with the keyboard
    bool IsVisible() const;
    bool IsActive() const;

    // The window with its frame, and what the frame adds to the client area.
    Rect GetRect() const;
    Point GetFrameSize() const;
    Point GetClientSize() const;
    // Moves the frame's corner to `position` and gives the client area this size.
    void SetPlace(Point position, int clientWidth, int clientHeight);

    // While the player drags a border: the rule corrects the rectangle; window managers that can keep a
    // shape and limits by themselves are told them as well, so that the border follows without a jump.
    void SetSizingRule(SizingRule rule);
    void SetShape(int aspectWidth, int aspectHeight, Point minimum, Point maximum);

    // Shows `source` of the frame, smoothly scaled, in `target` of the client area; the rest is black.
    // Does not wait for the display. Any thread.
    void Present(const PictureView& picture, const Rect& source, const Rect& target);
    // What the client area shows, read back.
    std::vector<std::uint32_t> Capture();

    void ShowCursor(bool shown);
    // Keeps the cursor inside a rectangle of the desktop; an empty one frees it.
    void ConfineCursor(const Rect& area);
    void KeepAwake(bool awake); // no screen saver, no sleeping monitor

    // Covers the monitor that shows the window, above everything else, in the monitor's own mode or in
    // another one of its modes, which it keeps until the window leaves full screen or the program ends.
    // False, and nothing changed, when the display refuses.
    bool EnterFullScreen(const std::optional<DisplayMode>& mode = std::nullopt);
    void LeaveFullScreen();
    bool IsFullScreen() const;

    // Typed text arrives as TextTyped between the two; the input method opens beside `caret` (client area).
    void StartTextInput(const Rect& caret);
    void StopTextInput();

    // For this folder.
    struct Impl;
    Impl& Parts() { return *m_impl; }

private:
    std::unique_ptr<Impl> m_impl;
};

} // namespace host
