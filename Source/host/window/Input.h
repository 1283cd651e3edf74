#pragma once

#include "base/Geometry.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host
{

// Key codes as the settings file stores them: the scan codes of a keyboard's first set, with 0x80
// added for keys that send a prefix.
namespace key
{
enum Code : std::uint8_t
{
    None = 0x00,
    Escape = 0x01,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    Digit0,
    Minus,
    Equals,
    Backspace,
    Tab,
    Q,
    W,
    E,
    R,
    T,
    Y,
    U,
    I,
    O,
    P,
    LeftBracket,
    RightBracket,
    Enter,
    LeftControl,
    A,
    S,
    D,
    F,
    G,
    H,
    J,
    K,
    L,
    Semicolon,
    Apostrophe,
    Grave,
    LeftShift,
    Backslash,
    Z,
    X,
    C,
    V,
    B,
    N,
    M,
    Comma,
    Period,
    Slash,
    RightShift,
    PadMultiply,
    LeftAlt,
    Space,
    CapsLock,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    NumLock,
    ScrollLock,
    Pad7,
    Pad8,
    Pad9,
    PadMinus,
    Pad4,
    Pad5,
    Pad6,
    PadPlus,
    Pad1,
    Pad2,
    Pad3,
    Pad0,
    PadPeriod,
    Oem102 = 0x56,
    F11,
    F12,
    Kana = 0x70,
    Underscore = 0x73,
    Convert = 0x79,
    NoConvert = 0x7B,
    Yen = 0x7D,
    PadEnter = 0x9C,
    RightControl = 0x9D,
    PadDivide = 0xB5,
    PrintScreen = 0xB7,
    RightAlt = 0xB8,
    Pause = 0xC5,
    Home = 0xC7,
    Up = 0xC8,
    PageUp = 0xC9,
    Left = 0xCB,
    Right = 0xCD,
    End = 0xCF,
    Down = 0xD0,
    PageDown = 0xD1,
    Insert = 0xD2,
    Delete = 0xD3,
    LeftWindows = 0xDB,
    RightWindows = 0xDC,
    Menu = 0xDD,
};
} // namespace key

// The key with that English name ("Enter", "Pad5"); `None` without one.
std::uint8_t KeyFromName(std::string_view name);

enum class MouseButton
{
    Left,
    Right,
    Middle,
    Fourth
};

struct MouseState
{
    Point position{-1, -1};     // in the window's client area, negative when left of or above it
    std::array<bool, 4> down{}; // by MouseButton
    int wheel = 0;              // turned since the start: 120 a notch, away from the player is positive
};

struct PadState
{
    static constexpr int kHatCentered = -1;

    int x = 0;              // -1000 (left) to 1000; 0 inside the dead zone of 25 %
    int y = 0;              // -1000 (up) to 1000
    int hat = kHatCentered; // hundredths of a degree, clockwise from up
    std::array<bool, 32> down{};

    bool operator==(const PadState&) const = default;
};

// What the devices say now.
struct InputState
{
    std::array<bool, 256> keys{}; // by key code
    MouseState mouse;
    std::array<std::optional<PadState>, 2> pads; // empty without a pad
};

// The devices as the handled events left them (host/window/Events.h), for a new frame. A key or mouse button that
// went down and up again since the frame before reads as held this once. Everything reads as released while
// the window is not active. Main thread.
InputState PollInput();

// What the last PollInput() answered. Any thread.
InputState LastInput();

// Looks for pads from now on; the first two that are there or get plugged in count.
void OpenPads();

// Milliseconds within which a second press is a double click.
unsigned DoubleClickTime();

// True when the player has exchanged the left and the right button and the system leaves it to the
// program to follow.
bool AreMouseButtonsSwapped();

} // namespace host
