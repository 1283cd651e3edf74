#pragma once

#include <array>
#include <cstddef>
#include <deque>
#include <map>
#include <span>
#include <string>
#include <vector>

// Listens to the game in a player's place: how loud music, voices and effects are, and what disturbs. Loudness is
// that of ITU-R BS.1770 (LUFS), a moment 400 ms.
class SoundMeter
{
public:
    // Of one voice of the mixer; as its listener (host::SoundMixer::SetListener).
    void Hear(const std::string& name, std::size_t at, std::span<const float> samples);

    // `mixed` is what is heard of all of them in this frame of the game.
    void EndFrame(int number, std::span<const float> mixed);

    double GetLoudest() const;
    // By how much the voice that is hardest to understand stands above the music that plays meanwhile.
    double GetLeastLead() const;
    // The longest time that two pieces of music are heard at once, in frames.
    int GetLongestClash() const;

    std::vector<std::string> GetReport() const;

private:
    static constexpr std::size_t kSamples = 2 * 735; // of a frame of the game, left and right side by side

    enum Kind
    {
        Music,
        Voices,
        Effects,
        All,
        KindCount
    };

    // Weighs tones as the ear does: two filters for each channel.
    class Ear
    {
    public:
        double Weigh(std::span<const float> samples); // the mean square

    private:
        std::array<std::array<double, 4>, 2> m_last{};
    };

    struct Sound
    {
        Kind kind = Effects;
        double power = 0; // in this frame
    };

    // What is heard from `frame` on: a loud moment, silence, two pieces of music.
    struct Event
    {
        int frame;
        double size;
        std::string sounds;
    };

    struct Moment
    {
        double voice;
        double music;
    };

    struct Line
    {
        int frame = 0;
        std::vector<Moment> moments;
    };

    // In decibels. What is much softer than the rest is a pause between words.
    static double GetLead(const std::vector<Moment>& moments);

    static Kind KindOf(const std::string& name);
    void NoteLoudness(int frame);
    void NoteLine(int frame);
    void NoteClash(int frame);
    void NoteSilence(int frame);
    double GetMoment(Kind kind) const;

    std::map<std::string, Sound> m_sounds;
    std::array<std::array<float, kSamples>, KindCount> m_heard{};
    std::array<Ear, KindCount> m_ears;
    std::array<std::deque<double>, KindCount> m_powers; // of the last frames, as many as a moment has
    std::array<double, KindCount> m_sums{};
    std::array<int, KindCount> m_counts{};
    std::map<std::string, Line> m_lines;
    std::string m_speaker; // the voice heard last
    std::vector<Event> m_loudMoments;
    std::vector<Event> m_clashes;
    std::vector<Event> m_silences;
};
