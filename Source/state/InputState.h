#pragma once

#include "engine/platform/window/MouseButton.h"

#include <array>
#include <cstdint>

// The player's input of the current frame. CGameManager::PollInput fills it once a frame, everybody
// else reads. While the window is inactive everything reads as released.

// Bits of pads and keyboard. A diagonal also sets its two neighbours.
namespace InputBit
{
enum : std::uint32_t
{
    Up = 0x1,
    Right = 0x4,
    Down = 0x10,
    Left = 0x40,
    Decide = 0x100,
    Cancel = 0x200,
    Third = 0x400,  // skip; another heroine
    Fourth = 0x800, // battle display, small map
    Pause = 0x1000,

    Directions = 0xFF,
};
}

// What the input asks of the story screen, ready to use.
namespace ActionBit
{
enum : std::uint32_t
{
    HideWindows = 0x1,
    StartAuto = 0x2,
    SkipKey = 0x4,    // as long as the skip key is held
    SkipButton = 0x8, // as long as the pad's skip button is held
    AnySkip = SkipKey | SkipButton,
};
}

struct InputState
{
    // Player 0 and player 1.
    std::array<std::uint32_t, 2> trigger{}; // InputBits pressed in this frame, directions with key repeat
    std::array<std::uint32_t, 2> held{};

    std::uint32_t actions = 0; // ActionBits
    bool anyTrigger = false;   // some key or pad button was pressed in this frame

    std::array<std::uint8_t, 256> keyPressed{}; // by host::key: in this frame
    std::array<std::uint8_t, 256> keyHeld{};

    int mouseX = -1; // game pixels; -1 outside the picture
    int mouseY = -1;
    std::uint8_t mouseLeft = 0; // MouseButton bits; left and right are exchanged when the player's system says so
    std::uint8_t mouseRight = 0;
    std::uint8_t mouseMiddle = 0;
    int wheel = 0; // steps in this frame, positive is up

    // Keys that leaf through long lists.
    bool home = false;
    bool pageUp = false;
    bool end = false;
    bool pageDown = false;

    bool mouseActive = false; // the mouse, not keys or pad, moves the focus
    bool swallowed = false;   // this frame's input was used up by what happened before

    // Everything but the pointer's place reads as released.
    void Release()
    {
        InputState released;
        released.mouseX = mouseX;
        released.mouseY = mouseY;
        released.mouseActive = mouseActive;
        *this = released;
    }

    bool IsTriggered(std::uint32_t bits) const { return (trigger[0] & bits) != 0; }
    bool IsHeld(std::uint32_t bits) const { return (held[0] & bits) != 0; }
    bool IsKeyPressed(std::uint8_t code) const { return keyPressed[code] != 0; }
    bool IsKeyHeld(std::uint8_t code) const { return keyHeld[code] != 0; }
    bool LeftClick() const { return (mouseLeft & MouseButton::Pressed) != 0; }
    bool RightClick() const { return (mouseRight & MouseButton::Pressed) != 0; }
    bool MiddleClick() const { return (mouseMiddle & MouseButton::Pressed) != 0; }
};

inline InputState g_inputState;

// Set by whatever has used up a click or key: the next poll reads everything as released.
inline bool g_bInputReset = false;

// The click or key has done its work: nobody else sees it, neither in this frame nor in the next.
inline void UseUpInput()
{
    g_inputState.Release();
    g_inputState.swallowed = true;
    g_bInputReset = true;
}

// Wheel delta of the last wheel message, stored by the main window.
inline int g_nWheel = 0;
