/*
 * Keeps what keyboard, mouse and pads say, and hands it out as snapshots. ApplyToInput feeds each
 * event through Apply into two records: g_devices holds the present state, g_touched the presses
 * since the last poll. PollInput joins both into g_lastPolled and empties g_touched, so a press
 * shorter than a frame is still seen once. LastInput repeats that snapshot without using anything
 * up. One table of keys serves the lookups by name and by scan code.
 */
#include "host/window/Input.h"

#include "host/window/EventQueue.h"

#include <SDL_scancode.h>

#include <mutex>

namespace host
{
namespace
{

// Stops the build if one of these codes changes, since code outside this table may rely on the
// numbers.
static_assert(key::Digit0 == 0x0B && key::Enter == 0x1C && key::Grave == 0x29 && key::Space == 0x39 &&
              key::F10 == 0x44 && key::PadPeriod == 0x53 && key::F12 == 0x58);

struct KeyRow
{
    std::uint8_t code;
    SDL_Scancode scancode;
    std::string_view name;
};

// SDL scan codes name places on the keyboard, not letters: the key labelled A on a French keyboard
// arrives as SDL_SCANCODE_Q. Both lookups walk the rows from the top and take the first match, so
// a code, scan code or name should occur once.
constexpr KeyRow kKeys[] = {
    {key::Escape, SDL_SCANCODE_ESCAPE, "Escape"},
    {key::Digit1, SDL_SCANCODE_1, "1"},
    {key::Digit2, SDL_SCANCODE_2, "2"},
    {key::Digit3, SDL_SCANCODE_3, "3"},
    {key::Digit4, SDL_SCANCODE_4, "4"},
    {key::Digit5, SDL_SCANCODE_5, "5"},
    {key::Digit6, SDL_SCANCODE_6, "6"},
    {key::Digit7, SDL_SCANCODE_7, "7"},
    {key::Digit8, SDL_SCANCODE_8, "8"},
    {key::Digit9, SDL_SCANCODE_9, "9"},
    {key::Digit0, SDL_SCANCODE_0, "0"},
    {key::Minus, SDL_SCANCODE_MINUS, "Minus"},
    {key::Equals, SDL_SCANCODE_EQUALS, "Equals"},
    {key::Backspace, SDL_SCANCODE_BACKSPACE, "Backspace"},
    {key::Tab, SDL_SCANCODE_TAB, "Tab"},
    {key::Q, SDL_SCANCODE_Q, "Q"},
    {key::W, SDL_SCANCODE_W, "W"},
    {key::E, SDL_SCANCODE_E, "E"},
    {key::R, SDL_SCANCODE_R, "R"},
    {key::T, SDL_SCANCODE_T, "T"},
    {key::Y, SDL_SCANCODE_Y, "Y"},
    {key::U, SDL_SCANCODE_U, "U"},
    {key::I, SDL_SCANCODE_I, "I"},
    {key::O, SDL_SCANCODE_O, "O"},
    {key::P, SDL_SCANCODE_P, "P"},
    {key::LeftBracket, SDL_SCANCODE_LEFTBRACKET, "LeftBracket"},
    {key::RightBracket, SDL_SCANCODE_RIGHTBRACKET, "RightBracket"},
    {key::Enter, SDL_SCANCODE_RETURN, "Enter"},
    {key::LeftControl, SDL_SCANCODE_LCTRL, "LeftControl"},
    {key::A, SDL_SCANCODE_A, "A"},
    {key::S, SDL_SCANCODE_S, "S"},
    {key::D, SDL_SCANCODE_D, "D"},
    {key::F, SDL_SCANCODE_F, "F"},
    {key::G, SDL_SCANCODE_G, "G"},
    {key::H, SDL_SCANCODE_H, "H"},
    {key::J, SDL_SCANCODE_J, "J"},
    {key::K, SDL_SCANCODE_K, "K"},
    {key::L, SDL_SCANCODE_L, "L"},
    {key::Semicolon, SDL_SCANCODE_SEMICOLON, "Semicolon"},
    {key::Apostrophe, SDL_SCANCODE_APOSTROPHE, "Apostrophe"},
    {key::Grave, SDL_SCANCODE_GRAVE, "Grave"},
    {key::LeftShift, SDL_SCANCODE_LSHIFT, "LeftShift"},
    {key::Backslash, SDL_SCANCODE_BACKSLASH, "Backslash"},
    {key::Z, SDL_SCANCODE_Z, "Z"},
    {key::X, SDL_SCANCODE_X, "X"},
    {key::C, SDL_SCANCODE_C, "C"},
    {key::V, SDL_SCANCODE_V, "V"},
    {key::B, SDL_SCANCODE_B, "B"},
    {key::N, SDL_SCANCODE_N, "N"},
    {key::M, SDL_SCANCODE_M, "M"},
    {key::Comma, SDL_SCANCODE_COMMA, "Comma"},
    {key::Period, SDL_SCANCODE_PERIOD, "Period"},
    {key::Slash, SDL_SCANCODE_SLASH, "Slash"},
    {key::RightShift, SDL_SCANCODE_RSHIFT, "RightShift"},
    {key::PadMultiply, SDL_SCANCODE_KP_MULTIPLY, "PadMultiply"},
    {key::LeftAlt, SDL_SCANCODE_LALT, "LeftAlt"},
    {key::Space, SDL_SCANCODE_SPACE, "Space"},
    {key::CapsLock, SDL_SCANCODE_CAPSLOCK, "CapsLock"},
    {key::F1, SDL_SCANCODE_F1, "F1"},
    {key::F2, SDL_SCANCODE_F2, "F2"},
    {key::F3, SDL_SCANCODE_F3, "F3"},
    {key::F4, SDL_SCANCODE_F4, "F4"},
    {key::F5, SDL_SCANCODE_F5, "F5"},
    {key::F6, SDL_SCANCODE_F6, "F6"},
    {key::F7, SDL_SCANCODE_F7, "F7"},
    {key::F8, SDL_SCANCODE_F8, "F8"},
    {key::F9, SDL_SCANCODE_F9, "F9"},
    {key::F10, SDL_SCANCODE_F10, "F10"},
    {key::NumLock, SDL_SCANCODE_NUMLOCKCLEAR, "NumLock"},
    {key::ScrollLock, SDL_SCANCODE_SCROLLLOCK, "ScrollLock"},
    {key::Pad7, SDL_SCANCODE_KP_7, "Pad7"},
    {key::Pad8, SDL_SCANCODE_KP_8, "Pad8"},
    {key::Pad9, SDL_SCANCODE_KP_9, "Pad9"},
    {key::PadMinus, SDL_SCANCODE_KP_MINUS, "PadMinus"},
    {key::Pad4, SDL_SCANCODE_KP_4, "Pad4"},
    {key::Pad5, SDL_SCANCODE_KP_5, "Pad5"},
    {key::Pad6, SDL_SCANCODE_KP_6, "Pad6"},
    {key::PadPlus, SDL_SCANCODE_KP_PLUS, "PadPlus"},
    {key::Pad1, SDL_SCANCODE_KP_1, "Pad1"},
    {key::Pad2, SDL_SCANCODE_KP_2, "Pad2"},
    {key::Pad3, SDL_SCANCODE_KP_3, "Pad3"},
    {key::Pad0, SDL_SCANCODE_KP_0, "Pad0"},
    {key::PadPeriod, SDL_SCANCODE_KP_PERIOD, "PadPeriod"},
    {key::Oem102, SDL_SCANCODE_NONUSBACKSLASH, "Oem102"},
    {key::F11, SDL_SCANCODE_F11, "F11"},
    {key::F12, SDL_SCANCODE_F12, "F12"},
    {key::Kana, SDL_SCANCODE_INTERNATIONAL2, "Kana"},
    {key::Underscore, SDL_SCANCODE_INTERNATIONAL1, "Underscore"},
    {key::Convert, SDL_SCANCODE_INTERNATIONAL4, "Convert"},
    {key::NoConvert, SDL_SCANCODE_INTERNATIONAL5, "NoConvert"},
    {key::Yen, SDL_SCANCODE_INTERNATIONAL3, "Yen"},
    {key::PadEnter, SDL_SCANCODE_KP_ENTER, "PadEnter"},
    {key::RightControl, SDL_SCANCODE_RCTRL, "RightControl"},
    {key::PadDivide, SDL_SCANCODE_KP_DIVIDE, "PadDivide"},
    {key::PrintScreen, SDL_SCANCODE_PRINTSCREEN, "PrintScreen"},
    {key::RightAlt, SDL_SCANCODE_RALT, "RightAlt"},
    {key::Pause, SDL_SCANCODE_PAUSE, "Pause"},
    {key::Home, SDL_SCANCODE_HOME, "Home"},
    {key::Up, SDL_SCANCODE_UP, "Up"},
    {key::PageUp, SDL_SCANCODE_PAGEUP, "PageUp"},
    {key::Left, SDL_SCANCODE_LEFT, "Left"},
    {key::Right, SDL_SCANCODE_RIGHT, "Right"},
    {key::End, SDL_SCANCODE_END, "End"},
    {key::Down, SDL_SCANCODE_DOWN, "Down"},
    {key::PageDown, SDL_SCANCODE_PAGEDOWN, "PageDown"},
    {key::Insert, SDL_SCANCODE_INSERT, "Insert"},
    {key::Delete, SDL_SCANCODE_DELETE, "Delete"},
    {key::LeftWindows, SDL_SCANCODE_LGUI, "LeftWindows"},
    {key::RightWindows, SDL_SCANCODE_RGUI, "RightWindows"},
    {key::Menu, SDL_SCANCODE_APPLICATION, "Menu"},
};

// Guards the three states below, but not g_frameStep. It is not recursive: nothing that dispatches
// events may run while it is held, because ApplyToInput locks it again.
std::mutex g_lock;
InputState g_devices; // now
InputState g_touched; // keys and mouse buttons that went down since the last poll
// Kept apart from g_devices so that LastInput shows what the last poll returned, even if events
// have come in since.
InputState g_lastPolled;
std::function<void()> g_frameStep;

// One function for each event that changes what the devices say.
struct Apply
{
    // References to g_devices and g_touched, so the caller has to hold g_lock while this object
    // works.
    InputState& state;
    InputState& touched;

    // Marks the key in both records. The release below clears only the state, which leaves the
    // press visible to the next poll. Repeats mark it again, too.
    void operator()(const event::KeyPressed& e) { state.keys[e.code] = touched.keys[e.code] = true; }
    void operator()(const event::KeyReleased& e) { state.keys[e.code] = false; }
    void operator()(const event::MouseMoved& e) { state.mouse.position = e.position; }
    void operator()(const event::MousePressed& e) { SetButton(e.button, e.position, true); }
    void operator()(const event::MouseReleased& e) { SetButton(e.button, e.position, false); }
    // A running total that polls do not reset: from 0, two notches away from the player and one
    // back leave 120. Movement is the difference between two snapshots.
    void operator()(const event::MouseWheel& e) { state.mouse.wheel += e.delta; }
    // The number is used as an index unchecked, so it must be 0 or 1. An empty state removes the
    // pad.
    void operator()(const event::PadChanged& e) { state.pads[e.pad] = e.state; }
    void operator()(const event::Activated& e)
    {
        if (e.active)
            return;
        // Releases may go to another window once the focus is gone, and keys would then seem held
        // forever. The touched marks go as well, or the next poll would still report a press from
        // before. Mouse position, wheel and pads stay.
        state.keys = touched.keys = {};
        state.mouse.down = touched.mouse.down = {};
    }
    // Takes the events that say nothing about devices, such as Paint. The overloads above win for
    // their own types because a plain function is preferred to a template.
    void operator()(const auto&) {}

    void SetButton(MouseButton button, Point position, bool isDown)
    {
        state.mouse.position = position;
        state.mouse.down[static_cast<std::size_t>(button)] = isDown;
        // Only ever adds a mark: a release has isDown false and leaves an earlier press standing
        // until the next poll.
        touched.mouse.down[static_cast<std::size_t>(button)] |= isDown;
    }
};

} // namespace

std::uint8_t KeyFromName(std::string_view name)
{
    // Compares exactly, so "escape" does not find "Escape" and gives key::None.
    for (const KeyRow& row : kKeys)
        if (row.name == name)
            return row.code;
    return key::None;
}

std::uint8_t KeyFromScancode(int scancode)
{
    for (const KeyRow& row : kKeys)
        if (row.scancode == scancode)
            return row.code;
    return key::None;
}

void ApplyToInput(const WindowEvent& event)
{
    const std::lock_guard guard(g_lock);
    std::visit(Apply{g_devices, g_touched}, event);
}

std::array<std::optional<PadState>, 2> GetPads()
{
    const std::lock_guard guard(g_lock);
    return g_devices.pads;
}

void SetFrameStep(std::function<void()> step)
{
    g_frameStep = std::move(step);
}

InputState PollInput()
{
    // Without a frame step, nothing is dispatched here, and the snapshot shows only events that
    // were handled elsewhere before.
    if (g_frameStep)
    {
        g_frameStep();
        // Empties the queue before the snapshot, so that the events posted for this frame count in
        // this frame. It has to happen before the lock is taken, as each event locks it in
        // ApplyToInput.
        while (DispatchEvent())
            ;
    }
    const std::lock_guard guard(g_lock);
    g_lastPolled = g_devices;
    // A key pressed and released between two polls is up in g_devices but marked in g_touched:
    // this poll reports it down, the next one up.
    for (std::size_t i = 0; i < g_lastPolled.keys.size(); ++i)
        g_lastPolled.keys[i] |= g_touched.keys[i];
    for (std::size_t i = 0; i < g_lastPolled.mouse.down.size(); ++i)
        g_lastPolled.mouse.down[i] |= g_touched.mouse.down[i];
    // Each press is handed out once, so a second caller of PollInput in the same frame would miss
    // the short ones; LastInput is there for that.
    g_touched = {};
    return g_lastPolled;
}

InputState LastInput()
{
    // Before the first poll this returns a state as InputState starts out.
    const std::lock_guard guard(g_lock);
    return g_lastPolled;
}

} // namespace host
