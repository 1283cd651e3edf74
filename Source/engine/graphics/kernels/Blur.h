#pragma once

#include <cstddef>
#include <cstdint>

// Each pixel of a block becomes the mean of itself (half of it) and its four neighbours, without alpha. At the
// edges the neighbour on the other side counts twice. The two blocks do not overlap.
void BlurBlock(std::uint32_t* target, std::ptrdiff_t targetPitch, const std::uint32_t* source,
               std::ptrdiff_t sourcePitch, int width, int height);
