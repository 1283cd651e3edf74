#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// LZSS: bytes, and references to the last 4096 of them.
class CSlide
{
public:
    // Bytes written; fewer than there is room for when the source ends early.
    std::size_t Decode(std::span<std::uint8_t> destination, std::span<const std::uint8_t> source) const;
};
