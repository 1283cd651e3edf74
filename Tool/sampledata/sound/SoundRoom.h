#pragma once

#include "sampledata/formats/SoundFile.h"

namespace sampledata
{

// What the walls of a calm hall answer; as long as what is played in it.
Sound Reverberate(const Sound& played, double ring);

// The loudest moment as the ear judges it, in decibels below full scale.
double MeasureLoudness(const Sound& sound, double momentSeconds);

// Brings that moment to `loudness`, and no peak above -1 dB.
void SetLoudness(Sound& sound, double loudness, double momentSeconds);

} // namespace sampledata
