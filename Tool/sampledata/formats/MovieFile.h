#pragma once

#include "engine/platform/movie/QmvFrame.h"
#include "sampledata/Content.h"
#include "sampledata/formats/SoundFile.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace sampledata
{

// A movie that is painted picture by picture.
struct Movie
{
    int width;
    int height;
    int frames;
    int rate = 30; // pictures a second
    bool hasAlpha = false;
    std::function<std::vector<std::uint32_t>(int frame)> paint = {}; // 0xAARRGGBB, rows from the top
    Sound sound = {};                                                // may be empty

    std::uint32_t TimeOf(int frame) const { return static_cast<std::uint32_t>(std::int64_t{frame} * 1000 / rate); }
};

// The engine's own format, see engine/platform/movie/WaveDecodeQMV.h.
Bytes ToQmv(const Movie& movie, QmvCodec codec);

// One picture as such a movie holds it.
Bytes PackQmvFrame(QmvCodec codec, const MovieFormat& format, const std::vector<std::uint32_t>& pixels);

// An MPEG file, as other programs make them. Without alpha; width and height are even, the rate is 24, 25, 30, 50
// or 60.
Bytes ToMpeg(const Movie& movie);

} // namespace sampledata
