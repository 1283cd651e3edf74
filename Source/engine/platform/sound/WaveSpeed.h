#pragma once

#include "host/sound/SoundVoice.h"

#include <cstdint>
#include <span>
#include <vector>

// The sound `speed` / 10 times as fast and as high as before, by leaving out whole periods of the voice.
// Speeds up to 10 leave it as it is. A sound of 40 ms or less becomes silence.
std::vector<std::uint8_t> ChangeWaveSpeed(std::span<const std::uint8_t> samples, const host::SoundFormat& format,
                                          int speed);
