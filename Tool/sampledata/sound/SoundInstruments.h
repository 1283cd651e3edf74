#pragma once

#include <string_view>
#include <vector>

namespace sampledata
{

struct SoundNote
{
    double pitch = 60;  // semitones; 69 is the a of 440 Hz
    double length = 1;  // seconds until it is let go
    float force = 0.7f; // 0 to 1: louder and brighter
    unsigned seed = 0;  // notes of one seed sound alike
};

struct SoundInstrument
{
    std::string_view name;
    float level;  // brings all instruments to about the same loudness
    float room;   // how much of it is heard from the walls
    bool isGroup; // two groups of players, left and right, instead of one in a place
    std::vector<float> (*play)(const SoundNote& note);
};

// Null without one of that name.
const SoundInstrument* FindInstrument(std::string_view name);

} // namespace sampledata
