#include "engine/platform/file/Slide.h"

#include <algorithm>
#include <cstring>

namespace
{

constexpr std::size_t kWindowSize = 4096;
constexpr std::size_t kWindowStart = 4078; // where the first byte goes in the window
constexpr std::size_t kLeastLength = 3;

constexpr std::size_t kMostLength = 18;

// Repeats what lies `distance` bytes back; `room` is what is left from `out` on. Before the first byte there
// are zeros.
void CopyBack(std::uint8_t* start, std::uint8_t* out, std::size_t distance, std::size_t length, std::size_t room)
{
    const std::size_t done = static_cast<std::size_t>(out - start);
    if (distance <= done && distance >= kMostLength && room >= kMostLength)
    {
        std::memcpy(out, out - distance, kMostLength); // what is too much is written over next
        return;
    }
    if (distance > done)
    {
        const std::size_t zeros = std::min(distance - done, length);
        std::memset(out, 0, zeros);
        out += zeros;
        length -= zeros;
    }
    for (; length > 0; --length, ++out)
        *out = *(out - distance);
}

} // namespace

std::size_t CSlide::Decode(std::span<std::uint8_t> destination, std::span<const std::uint8_t> source) const
{
    std::uint8_t* const start = destination.data();
    std::uint8_t* const end = start + destination.size();
    std::uint8_t* out = start;
    const std::uint8_t* in = source.data();
    const std::uint8_t* const inEnd = in + source.size();

    while (out < end && in < inEnd)
    {
        // One flag for each of the next eight steps, the lowest first.
        std::uint32_t flags = *in++ | 0x100u;
        for (; flags > 1 && out < end; flags >>= 1)
        {
            if (flags & 1)
            {
                if (in == inEnd)
                    return static_cast<std::size_t>(out - start);
                *out++ = *in++;
                continue;
            }
            if (inEnd - in < 2)
                return static_cast<std::size_t>(out - start);
            const std::size_t place = in[0] | (in[1] & 0xF0u) << 4;
            const std::size_t length = (in[1] & 0x0Fu) + kLeastLength;
            in += 2;

            // The window is what was written last, so a place in it is a distance. 0 is a whole window.
            const std::size_t next = kWindowStart + static_cast<std::size_t>(out - start);
            const std::size_t distance = (next - place - 1) % kWindowSize + 1;
            const std::size_t room = static_cast<std::size_t>(end - out);
            const std::size_t fitting = std::min(length, room);
            CopyBack(start, out, distance, fitting, room);
            out += fitting;
        }
    }
    return static_cast<std::size_t>(out - start);
}
