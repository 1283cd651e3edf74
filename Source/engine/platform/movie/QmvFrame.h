#pragma once

#include "engine/platform/movie/MovieFrames.h"

#include <cstdint>
#include <span>
#include <vector>

// How the pictures of an engine movie are packed. Others are empty.
enum class QmvCodec : std::uint8_t
{
    Zlib = 0,
    Lz = 1,
    Snappy = 2,
    PlaneAndJpeg = 3, // in zlib; the alpha plane, where there is one, comes first
    JpegPair = 4,     // alpha and colours, or only the colours
};

// Unpacks a picture, whatever `pixels` held; false when it is damaged. Codecs 0 to 2 hold each byte as its
// difference from the pixel to the left. JPEG pictures have red and blue exchanged.
bool DecodeQmvFrame(QmvCodec codec, const MovieFormat& format, std::span<const std::uint8_t> packed,
                    std::vector<std::uint8_t>& pixels);

// A string of bits, the highest of a byte first. 0 and eight bits: a byte. 1 and sixteen bits: twelve of distance
// and four of length, which copy 2 to 17 bytes from what is there already; all 0 ends the data. What a copy would
// take from itself is 0. Answers the bytes produced; `output` holds zeros.
std::size_t DecodeQmvLz(std::span<const std::uint8_t> packed, std::span<std::uint8_t> output);
