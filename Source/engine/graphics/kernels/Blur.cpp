/*
 * Softens a block of pixels: Mean counts the pixel four times and its neighbours once each, and
 * BlurBlock finds those neighbours.
 */
#include "engine/graphics/kernels/Blur.h"

#include <algorithm>

namespace
{

// The neighbour before or after position `i` of `size`, or the other one where there is none.
int Neighbour(int i, int step, int size)
{
    // Position 0 of 8 has none before it and takes 1; with a size of 1 the clamp leaves the pixel
    // itself.
    const int wanted = i + step;
    return wanted >= 0 && wanted < size ? wanted : std::clamp(i - step, 0, size - 1);
}

std::uint32_t Mean(std::uint32_t pixel, std::uint32_t left, std::uint32_t right, std::uint32_t up, std::uint32_t down)
{
    const auto mean = [&](std::uint32_t channels) {
        // Two channels are added at once. Eight times 255 needs 11 bits, which fit into the gap
        // above each channel, and the mask clears what the division leaves there.
        const std::uint32_t around = (left & channels) + (right & channels) + (up & channels) + (down & channels);
        return ((pixel & channels) * 4 + around) / 8 & channels;
    };
    return mean(0xFF00FF) | mean(0x00FF00);
}

} // namespace

void BlurBlock(std::uint32_t* target, std::ptrdiff_t targetPitch, const std::uint32_t* source,
               std::ptrdiff_t sourcePitch, int width, int height)
{
    for (int y = 0; y < height; ++y)
    {
        const std::uint32_t* row = source + y * sourcePitch;
        const std::uint32_t* up = source + Neighbour(y, -1, height) * sourcePitch;
        const std::uint32_t* down = source + Neighbour(y, 1, height) * sourcePitch;
        std::uint32_t* out = target + y * targetPitch;
        const auto blur = [&](int x) {
            out[x] = Mean(row[x], row[Neighbour(x, -1, width)], row[Neighbour(x, 1, width)], up[x], down[x]);
        };
        // Only the first and last columns can lack a neighbour, so the loop between them needs no
        // test.
        blur(0);
        for (int x = 1; x < width - 1; ++x)
            out[x] = Mean(row[x], row[x - 1], row[x + 1], up[x], down[x]);
        blur(width - 1);
    }
}
