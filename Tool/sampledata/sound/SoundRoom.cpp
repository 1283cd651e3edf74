/*
 * Computes the echo that a hall adds to a sound, and brings sounds to a wanted loudness.
 * Reverberate sends both sides through short diffusers into eight delay lines that feed one
 * another, and returns the echo alone for the caller to mix in. MeasureLoudness weighs the tones
 * and finds the loudest moment, from which SetLoudness works out one gain for both sides. Nothing
 * is kept between calls.
 */
#include "sampledata/sound/SoundRoom.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace sampledata
{
namespace
{

constexpr std::size_t kLines = 8;
// All are primes, so the echoes of two lines seldom fall on the same frame and no tone of its own
// stands out.
constexpr std::array<std::size_t, kLines> kDelays = {1433, 1601, 1867, 2053, 2251, 2399, 2617, 2797};
constexpr std::size_t kBefore = 900; // frames until the first wall answers

// Short echoes that smear a click before it goes round.
class Diffuser
{
public:
    explicit Diffuser(std::size_t delay) : m_line(delay) {}

    // An all-pass: every tone leaves as strong as it came, just spread in time. A single 1 gives
    // -0.6 at once, 0.64 after one delay, then 0.384.
    float Run(float in)
    {
        const float delayed = m_line[m_at];
        const float stored = in + 0.6f * delayed;
        m_line[m_at] = stored;
        m_at = m_at + 1 == m_line.size() ? 0 : m_at + 1;
        return delayed - 0.6f * stored;
    }

private:
    std::vector<float> m_line;
    std::size_t m_at = 0;
};

} // namespace

Sound Reverberate(const Sound& played, double ring)
{
    std::array<std::vector<float>, kLines> lines;
    std::array<std::size_t, kLines> at{};
    std::array<float, kLines> keep{}, dull{};
    for (std::size_t i = 0; i < kLines; ++i)
    {
        lines[i].resize(kDelays[i]);
        // Lets every line fall by 60 dB in `ring` seconds, whatever its length.
        keep[i] = static_cast<float>(std::pow(10, -3.0 * static_cast<double>(kDelays[i]) / kSoundRate / ring));
    }
    std::array<Diffuser, 3> left = {Diffuser(142), Diffuser(379), Diffuser(107)};
    std::array<Diffuser, 3> right = {Diffuser(151), Diffuser(359), Diffuser(113)};

    Sound room;
    room.left.resize(played.Frames());
    room.right.resize(played.Frames());
    // Frames before kBefore stay silent. The echo stops where `played` does, so the caller has to
    // leave room for it to die away.
    for (std::size_t i = kBefore; i < played.Frames(); ++i)
    {
        float inLeft = played.left[i - kBefore];
        float inRight = played.right[i - kBefore];
        for (std::size_t k = 0; k < left.size(); ++k)
        {
            inLeft = left[k].Run(inLeft);
            inRight = right[k].Run(inRight);
        }
        std::array<float, kLines> heard;
        for (std::size_t k = 0; k < kLines; ++k)
        {
            // High tones are lost at every wall.
            dull[k] += 0.55f * (lines[k][at[k]] - dull[k]);
            heard[k] = dull[k] * keep[k];
        }
        // Twice the average. Taking it from each line mixes them without changing their energy:
        // eight times 1 gives 2, and each line gets -1.
        const float mix = std::accumulate(heard.begin(), heard.end(), 0.0f) * 2 / kLines;
        for (std::size_t k = 0; k < kLines; ++k)
        {
            // Overwrites the slot just read, so it is heard again after the full length of the
            // line.
            lines[k][at[k]] = heard[k] - mix + (k % 2 == 0 ? inLeft : inRight);
            at[k] = at[k] + 1 == lines[k].size() ? 0 : at[k] + 1;
        }
        room.left[i] = 0.35f * (heard[0] - heard[2] + heard[4] - heard[6] + 0.3f * heard[1]);
        room.right[i] = 0.35f * (heard[1] - heard[3] + heard[5] - heard[7] + 0.3f * heard[0]);
    }
    return room;
}

double MeasureLoudness(const Sound& sound, double momentSeconds)
{
    // The ear hears little of the lowest tones, and more of those above 1.5 kHz.
    const auto weigh = [](const std::vector<float>& samples) {
        std::vector<double> result(samples.size());
        double low = 0, lower = 0, soft = 0;
        for (std::size_t i = 0; i < samples.size(); ++i)
        {
            low += 0.012 * (samples[i] - low);
            const double cut = samples[i] - low;
            lower += 0.012 * (cut - lower);
            const double in = cut - lower;
            soft += 0.19 * (in - soft);
            result[i] = in + 0.55 * (in - soft);
        }
        return result;
    };
    const std::vector<double> left = weigh(sound.left);
    // A sound without a right side counts as the same on both.
    const std::vector<double> right = sound.right.empty() ? left : weigh(sound.right);
    const std::size_t moment = std::max<std::size_t>(static_cast<std::size_t>(momentSeconds * kSoundRate), 1);
    double sum = 0, loudest = 1e-12;
    for (std::size_t i = 0; i < left.size(); ++i)
    {
        sum += left[i] * left[i] + right[i] * right[i];
        if (i >= moment)
            sum -= left[i - moment] * left[i - moment] + right[i - moment] * right[i - moment];
        // Divides by the whole moment even before that many frames have passed, so a shorter sound
        // measures quieter.
        loudest = std::max(loudest, sum / 2 / static_cast<double>(moment));
    }
    return 10 * std::log10(loudest);
}

void SetLoudness(Sound& sound, double loudness, double momentSeconds)
{
    // Not 0, so that silence can be divided by.
    float peak = 1e-6f;
    for (const auto* samples : {&sound.left, &sound.right})
        for (const float sample : *samples)
            peak = std::max(peak, std::abs(sample));
    const double wanted = std::pow(10, (loudness - MeasureLoudness(sound, momentSeconds)) / 20);
    // The limit for the peak wins over the loudness: from -30 to -20 dB needs a gain of 3.16, but
    // a peak of 0.5 allows 1.78.
    const auto gain = static_cast<float>(std::min(wanted, 0.89 / peak));
    for (auto* samples : {&sound.left, &sound.right})
        for (float& sample : *samples)
            sample *= gain;
}

} // namespace sampledata
