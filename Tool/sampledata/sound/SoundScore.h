#pragma once

#include "sampledata/formats/SoundFile.h"

#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

struct SoundInstrument;

// One sound of Sample/Sounds: a tune, or a few notes that make an effect. How they are written stands in
// Sample/Sounds/README.md.
struct SoundScore
{
    struct Note
    {
        const SoundInstrument* instrument;
        int start; // in ticks, kBeat a quarter note
        int length;
        int pitch;
        float volume; // 0 to 1
        float pan;    // -1 to 1
        int track;
    };

    static constexpr int kBeat = 960;

    std::string name; // of the file, with its extension
    int line = 0;     // of the source
    double tempo = 120;
    int barTicks = 4 * kBeat;
    int introBars = -1;   // before the part that is repeated; -1: plays once
    bool isWhole = false; // the file holds the repeated part alone
    double loudness = -20;
    double ring = 1.8; // of the room, in seconds
    float room = 1;    // how much of it is heard
    std::vector<Note> notes;
    int ticks = 0; // length of the longest track

    double Seconds(int ticksToCount) const { return ticksToCount / tempo * 60 / kBeat; }
    int BarFrames() const;

    // For a repeated tune: where it goes back to. The file begins with the intro and ends two bars behind the
    // repeated part, so that everything that was ringing at its end rings at the start of the next round.
    int LoopStart() const { return (introBars + kOverlapBars) * BarFrames(); }
    int RoundFrames() const; // of the repeated part

    static constexpr int kOverlapBars = 2;
};

// All sounds of one source; throws std::runtime_error that names the line with a mistake.
std::vector<SoundScore> ReadScores(std::string_view source);

Sound PlayScore(const SoundScore& score);

// How many samples of time that gives. What plays once has to be played to know it.
int CountFrames(const SoundScore& score);

} // namespace sampledata
