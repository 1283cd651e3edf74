#pragma once

#include "sampledata/formats/SoundFile.h"

#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

// How somebody talks.
struct Speaker
{
    double pitch = 240;    // of a calm word, in hertz
    double throat = 1;     // above 1 shorter: a smaller or younger person
    double speed = 7.5;    // syllables a second
    double breath = 0.1;   // 0 to 1
    double melody = 1;     // how much the pitch moves
    double loudness = -16; // of its loudest moment, in decibels
};

// One line of Sample/Sounds/Voices.txt.
struct SpokenLine
{
    std::string name; // of the file, with its extension
    Speaker speaker;
    std::string text; // kana, UTF-8
    int line = 0;     // of the source
};

// Throws std::runtime_error that names the line with a mistake.
std::vector<SpokenLine> ReadVoices(std::string_view source);

// A murmur with the vowels, consonants and melody of the text: moves the lips and says who speaks, but no
// words that a player would have to understand. One channel.
Sound Speak(const Speaker& speaker, std::string_view text);

} // namespace sampledata
