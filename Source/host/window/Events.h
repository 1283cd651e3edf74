#pragma once

#include "base/Geometry.h"
#include "host/window/Input.h"

#include <cstdint>
#include <optional>
#include <string>
#include <variant>

namespace host
{

// What the window tells. Events of the player, of tests and of recorded play take the same way.
namespace event
{
struct Paint
{
}; // the window's content is lost: present again
struct Activated
{
    bool active;
    bool isOwnDialog;
}; // own dialog: the focus moves between window and dialog
struct Moved
{
    Point position;
}; // left top corner of the window with its frame
struct Resized
{
    int width;
    int height;
}; // of the client area
struct Minimized
{
};
struct Restored
{
};
struct Maximized
{
};
struct SizeMoveBegan
{
}; // the player begins to drag the window or a border
struct SizeMoveEnded
{
};
struct CloseRequested
{
}; // the window stays open unless the program closes it
struct TrayClicked
{
}; // the tray icon (host/dialog/TrayIcon.h)
struct DisplayChanged
{
}; // another display mode, or a monitor more or less
struct MouseMoved
{
    Point position;
}; // in the client area
struct MousePressed
{
    MouseButton button;
    Point position;
};
struct MouseReleased
{
    MouseButton button;
    Point position;
};
struct MouseWheel
{
    int delta;
}; // 120 for each notch, away from the player is positive
struct KeyPressed
{
    std::uint8_t code;
    bool isRepeat;
};
struct KeyReleased
{
    std::uint8_t code;
};
struct TextTyped
{
    std::string text;
}; // finished text of keyboard or input method, as far as CP932 has it
struct TextComposing
{
    std::string text;
    int caret;
}; // what the input method holds; caret in characters
struct PadChanged
{
    int pad;
    std::optional<PadState> state;
}; // empty: the pad is gone
} // namespace event

using WindowEvent = std::variant<event::Paint, event::Activated, event::Moved, event::Resized, event::Minimized,
                                 event::Restored, event::Maximized, event::SizeMoveBegan, event::SizeMoveEnded,
                                 event::CloseRequested, event::TrayClicked, event::DisplayChanged, event::MouseMoved,
                                 event::MousePressed, event::MouseReleased, event::MouseWheel, event::KeyPressed,
                                 event::KeyReleased, event::TextTyped, event::TextComposing, event::PadChanged>;

// Hands the next waiting event to the input state and to the window; false when none waits. Main thread.
bool DispatchEvent();

// Adds an event at the end of the queue, as if the player had caused it. Any thread.
void PostEvent(WindowEvent event);

} // namespace host
