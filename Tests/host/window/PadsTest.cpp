/*
 * Attaches two virtual pads through SDL, one a known game controller and one of unknown type, and
 * checks that both arrive in the same form. Values set on the SDL side show up after the next
 * poll, which first dispatches the waiting events. The pads are then detached one by one to see
 * which slot empties.
 */
#include "host/window/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace
{

host::InputState Poll()
{
    while (host::DispatchEvent())
        ;
    return host::PollInput();
}

} // namespace

// SDL plugs in pads that exist only in its memory.
TEST(Pads, ReadAlikeWhateverTheirMakerNumbers)
{
    // SDL otherwise holds back pad input while no window of the program has the focus.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    host::Window window;
    ASSERT_TRUE(window.Create("pads", 320, 200)) << window.LastError();
    host::OpenPads();
    const int known = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 6, 15, 0);
    const int plain = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_UNKNOWN, 2, 20, 1);
    ASSERT_GE(known, 0) << SDL_GetError();
    ASSERT_GE(plain, 0) << SDL_GetError();
    host::InputState state = Poll();
    ASSERT_TRUE(state.pads[0] && state.pads[1]);
    EXPECT_EQ(*state.pads[0], host::PadState{});

    SDL_Joystick* first = SDL_JoystickOpen(known);
    SDL_Joystick* second = SDL_JoystickOpen(plain);
    SDL_JoystickSetVirtualAxis(first, 0, -32768);
    SDL_JoystickSetVirtualAxis(first, 1, 8000); // inside the dead zone
    SDL_JoystickSetVirtualButton(first, SDL_CONTROLLER_BUTTON_X, 1);
    SDL_JoystickSetVirtualButton(first, SDL_CONTROLLER_BUTTON_DPAD_UP, 1);
    SDL_JoystickSetVirtualButton(first, SDL_CONTROLLER_BUTTON_DPAD_LEFT, 1);
    SDL_JoystickSetVirtualAxis(second, 1, 32767);
    SDL_JoystickSetVirtualHat(second, 0, SDL_HAT_RIGHTDOWN);
    SDL_JoystickSetVirtualButton(second, 17, 1);
    state = Poll();
    // Full tilt becomes 1000 either way. The direction counts hundredths of a degree clockwise
    // from up: up and left give 31500, right and down 13500. The directional buttons appear there
    // alone, not in down.
    host::PadState expected{-1000, 0, 31500, {}};
    expected.down[2] = true;
    EXPECT_EQ(*state.pads[0], expected);
    expected = {0, 1000, 13500, {}};
    expected.down[17] = true;
    EXPECT_EQ(*state.pads[1], expected);

    // A stick that is meant to go right, a little off; then one between right and down.
    for (const auto& [y, expectedY] : {std::pair{13000, 0}, {-13000, 0}, {20000, 480}})
    {
        SDL_JoystickSetVirtualAxis(second, 0, 32767);
        SDL_JoystickSetVirtualAxis(second, 1, static_cast<Sint16>(y));
        state = Poll();
        EXPECT_EQ(state.pads[1]->x, 1000);
        EXPECT_EQ(state.pads[1]->y, expectedY) << y;
    }

    SDL_JoystickClose(first);
    SDL_JoystickClose(second);
    SDL_JoystickDetachVirtual(known);
    state = Poll();
    // The second pad keeps slot 1; it does not move up into the free one.
    EXPECT_FALSE(state.pads[0]);
    EXPECT_TRUE(state.pads[1]);
    // SDL's device indices close up after a removal, so the number in plain may be out of date.
    // The pad left is now the last one.
    SDL_JoystickDetachVirtual(SDL_NumJoysticks() - 1);
    EXPECT_FALSE(Poll().pads[1]);
}
