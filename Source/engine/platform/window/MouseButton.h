#pragma once

#include <cstdint>

// The state of a mouse button in a frame, as bits; 0 is up.
namespace MouseButton
{
enum : std::uint8_t
{
    Pressed = 0x1,  // in this frame
    Released = 0x2, // in this frame
    Held = 0x4,
    DoubleClick = 0x10, // from the second press to its release
};
}
