/*
 * Reads up to two game pads through SDL and posts a PadChanged event whenever one comes, goes or
 * changes. HandlePadEvent() fills and empties the two slots of g_pads as devices are plugged in
 * and out, and PostPadChanges() reads the open slots and compares each with what it read last.
 * Both kinds of SDL handle pass through the same stick and hat conversion, so a receiver sees the
 * same ranges from either. OpenPads() has to run first, as SDL reports no devices before its
 * subsystem is up.
 */
#include "host/window/WindowParts.h"

#include "host/window/EventQueue.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace host
{
namespace
{

constexpr int kDeadZone = 250; // of 1000

// Where a pad of the usual shape has its buttons, whatever its maker numbers them.
constexpr SDL_GameControllerButton kButtons[] = {
    SDL_CONTROLLER_BUTTON_A,
    SDL_CONTROLLER_BUTTON_B,
    SDL_CONTROLLER_BUTTON_X,
    SDL_CONTROLLER_BUTTON_Y,
    SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
    SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
    SDL_CONTROLLER_BUTTON_BACK,
    SDL_CONTROLLER_BUTTON_START,
    SDL_CONTROLLER_BUTTON_LEFTSTICK,
    SDL_CONTROLLER_BUTTON_RIGHTSTICK,
};
// Read() puts these after the ten buttons above, so the triggers become buttons 10 and 11.
constexpr SDL_GameControllerAxis kTriggers[] = {SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_CONTROLLER_AXIS_TRIGGERRIGHT};

struct Close
{
    void operator()(SDL_GameController* pad) const { SDL_GameControllerClose(pad); }
    void operator()(SDL_Joystick* pad) const { SDL_JoystickClose(pad); }
};

// One attached pad. SDL knows the layout of most; the others are read as they number themselves.
struct Pad
{
    // At most one of the two handles is set: Attach() opens a device either as a controller or as
    // a plain joystick.
    std::unique_ptr<SDL_GameController, Close> known;
    std::unique_ptr<SDL_Joystick, Close> plain;
    PadState last;

    bool IsOpen() const { return known || plain; }
    // For a known pad this is the joystick inside the controller, which goes with it and must not
    // be closed on its own.
    SDL_Joystick* Device() const { return known ? SDL_GameControllerGetJoystick(known.get()) : plain.get(); }
    bool Is(SDL_JoystickID id) const { return IsOpen() && SDL_JoystickInstanceID(Device()) == id; }
};

// The index of a slot is the pad's number in PadChanged; a pad keeps it when the other one is
// removed.
std::array<Pad, 2> g_pads;

// A stick that is pushed to one side always leans a little to another one as well.
constexpr int kLeastLean = 40; // percent of the larger axis

// With x = 1000, a y of 300 gives 30000 < 40000 and becomes 0, while a y of 500 gives 50000 and
// stays.
int Straighten(int axis, int other)
{
    return std::abs(axis) * 100 < std::abs(other) * kLeastLean ? 0 : axis;
}

// What lies beyond the dead zone is stretched over the whole range, so that the value grows from 0
// without a jump. A raw 16384 is 500 of 1000, 250 beyond the zone, and gives 250 * 1000 / 750 =
// 333; full deflection still gives 1000.
int ToRange(int axis)
{
    const int value = std::clamp(axis * 1000 / 32767, -1000, 1000);
    const int beyond = std::abs(value) - kDeadZone;
    return beyond <= 0 ? 0 : (value < 0 ? -1 : 1) * beyond * 1000 / (1000 - kDeadZone);
}

void SetStick(PadState& state, int x, int y)
{
    // Both calls compare the raw axes; with an already straightened x the second would judge y
    // against the wrong value.
    state.x = ToRange(Straighten(x, y));
    state.y = ToRange(Straighten(y, x));
}

// `up` to `left` as bits 1, 2, 4, 8, as SDL numbers a hat.
int ToHat(int bits)
{
    switch (bits)
    {
    case SDL_HAT_UP:
        return 0;
    case SDL_HAT_RIGHTUP:
        return 4500;
    case SDL_HAT_RIGHT:
        return 9000;
    case SDL_HAT_RIGHTDOWN:
        return 13500;
    case SDL_HAT_DOWN:
        return 18000;
    case SDL_HAT_LEFTDOWN:
        return 22500;
    case SDL_HAT_LEFT:
        return 27000;
    case SDL_HAT_LEFTUP:
        return 31500;
    // Nothing pressed, or opposite directions together, which have no angle.
    default:
        return PadState::kHatCentered;
    }
}

PadState Read(SDL_GameController* pad)
{
    PadState state;
    SetStick(state, SDL_GameControllerGetAxis(pad, SDL_CONTROLLER_AXIS_LEFTX),
             SDL_GameControllerGetAxis(pad, SDL_CONTROLLER_AXIS_LEFTY));
    // SDL answers 0 or 1 for a button, so each product is either the direction's bit or nothing.
    // Up and right give 1 | 2 = 3, which is 4500.
    state.hat = ToHat(SDL_GameControllerGetButton(pad, SDL_CONTROLLER_BUTTON_DPAD_UP) * SDL_HAT_UP |
                      SDL_GameControllerGetButton(pad, SDL_CONTROLLER_BUTTON_DPAD_RIGHT) * SDL_HAT_RIGHT |
                      SDL_GameControllerGetButton(pad, SDL_CONTROLLER_BUTTON_DPAD_DOWN) * SDL_HAT_DOWN |
                      SDL_GameControllerGetButton(pad, SDL_CONTROLLER_BUTTON_DPAD_LEFT) * SDL_HAT_LEFT);
    std::size_t number = 0;
    for (const auto button : kButtons)
        state.down[number++] = SDL_GameControllerGetButton(pad, button);
    // A trigger counts as pressed from about half of its way, 32767 being the end.
    for (const auto trigger : kTriggers)
        state.down[number++] = SDL_GameControllerGetAxis(pad, trigger) > 16384;
    return state;
}

PadState Read(SDL_Joystick* pad)
{
    PadState state;
    SetStick(state, SDL_JoystickGetAxis(pad, 0), SDL_JoystickGetAxis(pad, 1));
    state.hat = SDL_JoystickNumHats(pad) > 0 ? ToHat(SDL_JoystickGetHat(pad, 0)) : PadState::kHatCentered;
    // Buttons beyond the 32 that PadState holds are left out.
    const int count = std::min<int>(SDL_JoystickNumButtons(pad), state.down.size());
    for (int i = 0; i < count; ++i)
        state.down[i] = SDL_JoystickGetButton(pad, i);
    return state;
}

void Attach(int device)
{
    // `device` is only a place in SDL's present list; the instance id stays with the pad while it
    // is attached.
    const auto id = SDL_JoystickGetDeviceInstanceID(device);
    const auto isOurs = [&](const Pad& pad) { return pad.Is(id); };
    const auto free = std::find_if(g_pads.begin(), g_pads.end(), [](const Pad& pad) { return !pad.IsOpen(); });
    // A pad that finds both slots taken is not remembered: when a slot gets free later, it has to
    // be reported as added again.
    if (free == g_pads.end() || std::any_of(g_pads.begin(), g_pads.end(), isOurs))
        return;
    if (SDL_IsGameController(device))
        free->known.reset(SDL_GameControllerOpen(device));
    else
        free->plain.reset(SDL_JoystickOpen(device));
    free->last = {};
    if (free->IsOpen())
        PostEvent(event::PadChanged{static_cast<int>(free - g_pads.begin()), free->last});
}

} // namespace

void ReadPadsInBackground(bool reads)
{
    // Counts the callers that want background input, so each call with true needs its call with
    // false. With two open, the first to close leaves the hint at "1".
    static int dialogs = 0;
    dialogs += reads ? 1 : -1;
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, dialogs > 0 ? "1" : "0");
}

void OpenPads()
{
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void HandlePadEvent(const SDL_Event& e)
{
    // `which` has two meanings: the device index when a pad is added, the instance id when one is
    // removed.
    if (e.type == SDL_JOYDEVICEADDED)
        Attach(e.jdevice.which);
    else if (e.type == SDL_JOYDEVICEREMOVED)
        for (std::size_t i = 0; i < g_pads.size(); ++i)
            if (g_pads[i].Is(e.jdevice.which))
            {
                // Assigning an empty Pad closes the handle and frees the slot for the next device.
                g_pads[i] = {};
                PostEvent(event::PadChanged{static_cast<int>(i), std::nullopt});
            }
}

void PostPadChanges()
{
    for (std::size_t i = 0; i < g_pads.size(); ++i)
    {
        Pad& pad = g_pads[i];
        if (!pad.IsOpen())
            continue;
        const PadState now = pad.known ? Read(pad.known.get()) : Read(pad.plain.get());
        if (now != pad.last)
            PostEvent(event::PadChanged{static_cast<int>(i), now});
        pad.last = now;
    }
}

} // namespace host
