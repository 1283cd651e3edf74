/*
 * Empties SDL's event queue and posts the program's own events in its place. Each round of
 * PostSystemEvents() sorts window events from input, then polls for what the queue does not tell:
 * a changed desktop, pad states, a mouse outside the window and the end of a drag at the border.
 * Such a drag spans several rounds: FollowSize() notices its begin and keeps the size the rule
 * asks for, and EndSizeMove() applies it once the buttons are up.
 */
#include "host/window/WindowParts.h"

#include "host/Text.h"
#include "host/window/EventQueue.h"
#include "host/window/X11Desktop.h"

#include <optional>
#include <utility>

namespace host
{
namespace
{

// Buttons without a MouseButton give nothing, and PostInput() then posts no event.
std::optional<MouseButton> ToButton(Uint8 button)
{
    switch (button)
    {
    case SDL_BUTTON_LEFT:
        return MouseButton::Left;
    case SDL_BUTTON_RIGHT:
        return MouseButton::Right;
    case SDL_BUTTON_MIDDLE:
        return MouseButton::Middle;
    case SDL_BUTTON_X1:
        return MouseButton::Fourth;
    default:
        return std::nullopt;
    }
}

void PostInput(const SDL_Event& e)
{
    switch (e.type)
    {
    case SDL_KEYDOWN:
        // A key without a code of its own gives 0, which is key::None, and is dropped.
        if (const std::uint8_t code = KeyFromScancode(e.key.keysym.scancode))
            PostEvent(event::KeyPressed{code, e.key.repeat != 0});
        break;
    case SDL_KEYUP:
        if (const std::uint8_t code = KeyFromScancode(e.key.keysym.scancode))
            PostEvent(event::KeyReleased{code});
        break;
    case SDL_MOUSEMOTION:
        PostEvent(event::MouseMoved{{e.motion.x, e.motion.y}});
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (const auto button = ToButton(e.button.button))
            PostEvent(event::MousePressed{*button, {e.button.x, e.button.y}});
        break;
    case SDL_MOUSEBUTTONUP:
        if (const auto button = ToButton(e.button.button))
            PostEvent(event::MouseReleased{*button, {e.button.x, e.button.y}});
        break;
    case SDL_MOUSEWHEEL:
        // Sideways scrolling alone leaves y at 0 and posts nothing; two notches toward the player
        // give -240.
        if (e.wheel.y != 0)
            PostEvent(event::MouseWheel{e.wheel.y * 120});
        break;
    case SDL_TEXTINPUT:
        PostEvent(event::TextTyped{FromUtf8(e.text.text, "")});
        break;
    case SDL_TEXTEDITING:
        PostEvent(event::TextComposing{FromUtf8(e.edit.text), e.edit.start});
        break;
    default:
        HandlePadEvent(e);
    }
}

} // namespace

void Window::Impl::PostSystemEvents()
{
    SDL_Event e;
    for (;;)
    {
        {
            // Shared with Present() and Capture(), which may hold the renderer on another thread.
            // The inner block lets go before the event is translated, so they wait for the poll
            // only.
            const std::lock_guard guard(presentLock); // SDL tells the renderer about a new size by itself
            if (!SDL_PollEvent(&e))
                break;
        }
        if (e.type == SDL_WINDOWEVENT)
            PostWindowEvent(e.window);
        else
            PostInput(e);
    }
    // Only after the queue is empty: FollowSize() compares with the area of the round before to
    // see which borders have moved.
    lastArea = GetArea();
    if (GetX11Window() != 0 && x11::HasDesktopChanged())
        PostEvent(event::DisplayChanged{});
    PostPadChanges();
    FollowMouseOutside();
    // The window gets no release for a button pressed on its border, so the end of the drag is
    // read from the global button state.
    if (isInSizeMove && SDL_GetGlobalMouseState(nullptr, nullptr) == 0)
        EndSizeMove();
}

void Window::Impl::PostWindowEvent(const SDL_WindowEvent& e)
{
    switch (e.event)
    {
    case SDL_WINDOWEVENT_EXPOSED:
        PostEvent(event::Paint{});
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        // Hands over whether the window was left for a dialog and clears the mark, so it counts
        // for one return only.
        PostEvent(event::Activated{true, std::exchange(hasLeftForDialog, false)});
        break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        // The assignment inside the call both stores the answer for the next activation and sends
        // it along now.
        PostEvent(event::Activated{false, hasLeftForDialog = IsInputBlocked()});
        break;
    case SDL_WINDOWEVENT_MOVED:
        // The corner of the whole window with its frame, which is not the client position that SDL
        // sends.
        PostEvent(event::Moved{{GetRect().left, GetRect().top}});
        break;
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        FollowSize(e.data1, e.data2);
        break;
    case SDL_WINDOWEVENT_MINIMIZED:
        PostEvent(event::Minimized{});
        break;
    case SDL_WINDOWEVENT_RESTORED:
        PostEvent(event::Restored{});
        break;
    case SDL_WINDOWEVENT_MAXIMIZED:
        PostEvent(event::Maximized{});
        break;
    case SDL_WINDOWEVENT_CLOSE:
        PostEvent(event::CloseRequested{});
        break;
    case SDL_WINDOWEVENT_ENTER:
        isMouseOutside = false;
        break;
    case SDL_WINDOWEVENT_LEAVE:
        isMouseOutside = true;
        break;
    default:
        break;
    }
}

// The player holds a border when the size changes under a pressed button that the window knows nothing of.
void Window::Impl::FollowSize(int width, int height)
{
    // A size that changes with no button down, as when the program sets it, starts no drag.
    if (!isInSizeMove && SDL_GetGlobalMouseState(nullptr, nullptr) != 0 && SDL_GetMouseState(nullptr, nullptr) == 0)
    {
        isInSizeMove = true;
        PostEvent(event::SizeMoveBegan{});
    }
    const Rect area = GetArea();
    // The rule gets the borders that moved and the whole window. If the client area goes from
    // 100..740 to 100..800 across, only the right flag is set. The answer waits in `wanted`, and
    // each further size event replaces it.
    if (isInSizeMove && sizingRule)
        wanted = sizingRule({area.left != lastArea.left, area.top != lastArea.top, area.right != lastArea.right,
                             area.bottom != lastArea.bottom},
                            GetRect());
    PostEvent(event::Resized{width, height});
}

void Window::Impl::EndSizeMove()
{
    isInSizeMove = false;
    // `wanted` is empty when there is no rule; the drag then ends at the size the player left.
    if (const Rect now = GetRect(); wanted && *wanted != now)
    {
        // Both rectangles have to be read before SetRect(), since the new client size is the old
        // one plus the change of the whole window. A client width of 800 in a window 802 wide,
        // with 642 wanted, gives 800 + 642 - 802 = 640.
        const Rect area = GetArea();
        SetRect(*wanted);
        PostEvent(event::Resized{area.Width() + wanted->Width() - now.Width(), // the system tells it too late
                                 area.Height() + wanted->Height() - now.Height()});
    }
    // Or the next drag could end with the size of this one.
    wanted.reset();
    PostEvent(event::SizeMoveEnded{});
}

// SDL falls silent when the mouse leaves the window, and a button of the game would stay lit.
void Window::Impl::FollowMouseOutside()
{
    if (!isMouseOutside)
        return;
    Point position;
    SDL_GetGlobalMouseState(&position.x, &position.y);
    const Rect area = GetArea();
    // From the desktop to the client area: with the area starting at 100, a mouse at 90 gives -10.
    position = {position.x - area.left, position.y - area.top};
    if (position != lastMouseOutside)
        PostEvent(event::MouseMoved{position});
    // Keeps a mouse that rests outside from posting the same position in each round.
    lastMouseOutside = position;
}

} // namespace host
