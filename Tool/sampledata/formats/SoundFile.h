#pragma once

#include "sampledata/Content.h"

#include <vector>

namespace sampledata
{

constexpr int kSoundRate = 44100;

// A sound as numbers from -1 to 1.
struct Sound
{
    std::vector<float> left;
    std::vector<float> right; // empty: one channel

    std::size_t Frames() const { return left.size(); }
};

// 16-bit samples.
Bytes ToWave(const Sound& sound, int rate = kSoundRate);

// `quality` from 0 (small) to 1 (good). The same sound always gives the same bytes.
Bytes ToOgg(const Sound& sound, float quality = 0.5f, int rate = kSoundRate);

} // namespace sampledata
