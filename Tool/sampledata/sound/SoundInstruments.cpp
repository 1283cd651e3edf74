/*
 * Computes the samples of single notes for a fixed set of named instruments. FindInstrument looks
 * a name up in kInstruments, and the entry's function turns a SoundNote into a buffer of floats
 * through one of a few models: Pluck, Strike, PlayGroup, Blow, Beat, Shake, Air or Crackle. The
 * entries differ mainly in the numbers they hand to these. Nothing is kept between notes except
 * constant tables, and randomness comes from a Noise seeded by the note, so equal notes give equal
 * samples. Within a model, the order of the calls to Noise::Next is therefore part of the sound.
 */
#include "sampledata/sound/SoundInstruments.h"

#include "sampledata/formats/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <span>
#include <utility>

namespace sampledata
{
namespace
{

constexpr double kTurn = 2 * std::numbers::pi;

// Pitches count semitones as in MIDI: 69 is 440 Hz, and 12 less halves it, so 57 is 220 Hz.
// Fractions are allowed.
double Frequency(double pitch)
{
    return 440 * std::exp2((pitch - 69) / 12);
}

// Rounds down; the time must not be negative, as the result is unsigned.
std::size_t Frames(double seconds)
{
    return static_cast<std::size_t>(seconds * kSoundRate);
}

// What remains after `seconds` of a tone that is gone (-60 dB) after `ring`.
double Fading(double seconds, double ring)
{
    // The factor is ln(1000), so at `ring` the result is 0.001, and at half of it about 0.032. It
    // never reaches zero, which is why the models also cut or ramp their ends.
    return std::exp(-6.907755 * seconds / ring);
}

// The same numbers on every machine.
class Noise
{
public:
    explicit Noise(unsigned seed) : m_state(seed * 2654435761u + 12345) {}

    float Next() // -1 to 1
    {
        // Unsigned arithmetic wraps round at 32 bits, which the generator relies on. Read as a
        // signed number and divided by 2^31, the state covers both sides of zero.
        m_state = m_state * 1664525u + 1013904223u;
        return static_cast<float>(static_cast<int>(m_state)) * 0x1p-31f;
    }

private:
    unsigned m_state;
};

// Lets the frequencies around one pass, or those below it.
class Filter
{
public:
    // Sets the coefficients and leaves the filter's memory alone, so it can be tuned again in the
    // middle of a sound without a click. The frequency is held to 0.45 of the rate because the
    // tangent runs off to infinity at half of it. The sharpness must not be zero.
    void Tune(double frequency, double sharpness)
    {
        m_g = std::tan(std::numbers::pi * std::min(frequency, 0.45 * kSoundRate) / kSoundRate);
        m_k = 1 / sharpness;
        m_a = 1 / (1 + m_g * (m_g + m_k));
    }

    // The factor m_k brings the gain at the tuned frequency to 1 whatever the sharpness. Band, Low
    // and High each move the filter on by one sample, so call just one of them for each sample.
    double Band(double in)
    {
        Run(in);
        return m_k * m_band;
    }

    double Low(double in)
    {
        Run(in);
        return m_low;
    }

    double High(double in)
    {
        Run(in);
        return in - m_k * m_band - m_low;
    }

private:
    // One step of a state variable filter with trapezoidal integrators. Both outputs are computed
    // from the old memory before m_s1 and m_s2 move on; changing that order changes the filter.
    void Run(double in)
    {
        const double v3 = in - m_s2;
        m_band = m_a * (m_s1 + m_g * v3);
        m_low = m_s2 + m_g * m_band;
        m_s1 = 2 * m_band - m_s1;
        m_s2 = 2 * m_low - m_s2;
    }

    double m_g = 0, m_k = 1, m_a = 1, m_s1 = 0, m_s2 = 0, m_band = 0, m_low = 0;
};

// 0 to 1 in `attack`, held until the note is let go, then gone in `release`; all rounded.
double Swell(double time, const SoundNote& note, double attack, double release)
{
    // A smooth step with level ends: 0.25 becomes about 0.16, 0.5 stays, and anything outside 0 to
    // 1 is cut off.
    const auto round = [](double x) { return x <= 0 ? 0 : x >= 1 ? 1 : x * x * (3 - 2 * x); };
    // A note shorter than its attack still swells fully before it goes. With length 0.1, attack
    // 0.3 and release 0.2 it peaks at 0.3 s and is silent at 0.5 s. Buffers must be long enough
    // for that.
    return round(time / attack) * round(1 - (time - std::max(note.length, attack)) / release);
}

// ---- Plucked strings: a wave runs up and down the string and loses its edges on the way.

struct StringKind
{
    double ring;       // seconds at 220 Hz
    double damping;    // 0 to 0.5: how quickly it gets dull
    double place;      // where it is plucked, as a part of its length
    double brightness; // 0 to 1
    double release;    // seconds after it is let go
};

// A Karplus-Strong string: a buffer one period long is read round and round, and each value goes
// back a little softer and duller.
std::vector<float> Pluck(const SoundNote& note, const StringKind& kind)
{
    const double frequency = Frequency(note.pitch);
    // Higher strings ring shorter: two octaves up, at 880 Hz, half as long as at 220 Hz.
    const double ring = std::min(kind.ring * std::sqrt(220 / frequency), 7.0);
    // One trip round the loop must last exactly one period. Softening delays by about `damping`
    // samples, the buffer by a whole number, and an all-pass filter by the rest. For a period of
    // 100.45, size is 100, rest 0.45 and tuning about 0.38; for 100.05 they are 99, 1.05 and
    // -0.02. Taking off 0.1 keeps rest from coming near 0, where the all-pass would ring by
    // itself.
    const double period = kSoundRate / frequency - kind.damping;
    const auto size = static_cast<std::size_t>(period - 0.1);
    const double rest = period - static_cast<double>(size);
    const double tuning = (1 - rest) / (1 + rest);
    // The loss of a single trip; after `ring` seconds the trips multiply to 0.001.
    const double loss = Fading(1 / frequency, ring);

    // The string is pulled into a corner; a harder pluck has a sharper one.
    std::vector<double> string(size);
    const double edge = kind.brightness * (0.4 + 0.6 * note.force);
    Noise noise(note.seed);
    double mean = 0;
    for (std::size_t i = 0; i < size; ++i)
    {
        const double x = static_cast<double>(i) / static_cast<double>(size);
        const double corner = x < kind.place ? x / kind.place : (1 - x) / (1 - kind.place);
        // The slope of the corner, scaled to 1 on the near side. For a place of 0.24 the far side
        // is -0.24 / 0.76, about -0.32, so the two sides balance out.
        const double pulse = x < kind.place ? 1 : -kind.place / (1 - kind.place);
        string[i] = (1 - edge) * (2 * corner - 1) + edge * pulse + 0.05 * edge * noise.Next();
        mean += string[i] / static_cast<double>(size);
    }
    // A constant offset would pass the softening and the all-pass undiminished and outlast the
    // tone, so it is taken out first.
    for (double& value : string)
        value -= mean;

    std::vector<float> out(Frames(std::min(ring * 1.1, note.length + kind.release * 1.5) + 0.05));
    double last = 0, tunedIn = 0, tunedOut = 0;
    for (std::size_t i = 0, at = 0; i < out.size(); ++i, at = at + 1 == size ? 0 : at + 1)
    {
        const double time = static_cast<double>(i) / kSoundRate;
        const double value = string[at];
        // Averaging with the value before it weakens high partials more than low ones, on each
        // trip anew. `last` must take the value as read, not the softened one.
        const double softened = loss * ((1 - kind.damping) * value + kind.damping * last);
        last = value;
        // The all-pass: it delays by a fraction of a sample and leaves the loudness of each
        // partial alone. It needs its own last input and output, so tunedIn is replaced only
        // afterwards.
        tunedOut = tuning * (softened - tunedOut) + tunedIn;
        tunedIn = softened;
        string[at] = tunedOut;
        const double held = time < note.length ? 1 : Fading(time - note.length, kind.release);
        const double begin = std::min(time / 0.0015, 1.0);
        // Ramps over the first 1.5 ms and the last 1000 samples keep the buffer from starting or
        // stopping with a click.
        const double end = std::min(static_cast<double>(out.size() - i) / 1000, 1.0);
        out[i] = static_cast<float>(0.5 * note.force * value * held * begin * end);
    }
    return out;
}

// ---- Struck bars, bells and strings: each partial rings by itself.

struct Partial
{
    // Times the frequency of the note; it need not be a whole number.
    double ratio;
    double level;
    double ring; // seconds
};

std::vector<float> Strike(const SoundNote& note, std::span<const Partial> partials, double release, double tick)
{
    const double frequency = Frequency(note.pitch);
    // At least 0.1 s, unless the note is let go sooner, so that very short partials still leave
    // room for the knock.
    double longest = 0.1;
    for (const Partial& partial : partials)
        longest = std::max(longest, partial.ring);
    std::vector<float> out(Frames(std::min(longest, note.length + release) + 0.02));
    for (const Partial& partial : partials)
    {
        const double turn = kTurn * frequency * partial.ratio / kSoundRate;
        // Partials close to half the sound rate are left out; above it they would fold back as
        // false low tones.
        if (turn > kTurn * 0.4)
            continue;
        // A rotation that shrinks gives a fading sine without asking for one.
        const double shrink = Fading(1.0 / kSoundRate, partial.ring);
        // Each sample follows from the two before it: next = 2 r cos(turn) now - r² before. The
        // start values are samples 0 and 1 of the fading sine, which is why the loop begins at 1.
        // At 1.2 times its ring a partial has sunk to about 0.00025 and can stop.
        const double a = 2 * shrink * std::cos(turn), b = shrink * shrink;
        double before = 0, now = partial.level * note.force * shrink * std::sin(turn);
        const std::size_t end = std::min(out.size(), Frames(partial.ring * 1.2));
        for (std::size_t i = 1; i < end; ++i)
        {
            out[i] += static_cast<float>(now);
            const double next = a * now - b * before;
            before = now;
            now = next;
        }
    }
    Noise noise(note.seed);
    Filter filter;
    // The knock of the hammer or stick: 12 ms of noise around four times the note's frequency, but
    // not above 9000 Hz.
    filter.Tune(std::min(frequency * 4, 9000.0), 0.8);
    for (std::size_t i = 0; i < std::min(out.size(), Frames(0.012)); ++i)
    {
        const double time = static_cast<double>(i) / kSoundRate;
        out[i] += static_cast<float>(filter.Band(noise.Next()) * tick * note.force * Fading(time, 0.012));
    }
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        // Only after the note is let go does the damping by `release` come on top of each
        // partial's own fading.
        const double late = static_cast<double>(i) / kSoundRate - note.length;
        const double begin = std::min(static_cast<double>(i) / 60, 1.0);
        const double end = std::min(static_cast<double>(out.size() - i) / 800, 1.0);
        out[i] *= static_cast<float>((late > 0 ? Fading(late, release) : 1) * begin * end);
    }
    return out;
}

std::vector<float> Piano(const SoundNote& note)
{
    // Two strings a hair apart, and a soft hammer that leaves out the high partials of soft notes.
    const double frequency = Frequency(note.pitch);
    // 7 s at 220 Hz and about 3.3 s at 880 Hz.
    const double ring = std::clamp(7 * std::pow(220 / frequency, 0.55), 0.8, 9.0);
    // The frequency at which partials are halved: 1500 Hz for the softest note, 2625 at force 0.5,
    // 6000 at force 1.
    const double felt = 1500 + 4500 * note.force * note.force;
    std::vector<Partial> partials;
    for (int n = 1; n <= 14; ++n)
    {
        // Stiff strings stretch their partials: the tenth lies at about 10.2 instead of 10.
        const double ratio = n * std::sqrt(1 + 0.0004 * n * n);
        // A hammer hardly wakes the partials that rest where it strikes, here those near multiples
        // of 7.3. The seventh gets about 0.21; adding 0.08 keeps any from vanishing.
        const double hammer = std::abs(std::sin(n * std::numbers::pi / 7.3)) + 0.08;
        const double dull = 1 / (1 + std::pow(frequency * ratio / felt, 2));
        const double level = 0.55 * hammer * dull / std::pow(n, 0.6) * (n == 1 ? 1.3 : 1);
        // The louder string fades in less than half the time of the other, so a note drops quickly
        // at first and then sings on. The small gap between their ratios makes them beat slowly
        // against each other, at 440 Hz once in about 4.5 s.
        partials.push_back({ratio * 0.9998, 0.6 * level, ring / (1 + 0.35 * (n - 1)) * 0.45});
        partials.push_back({ratio * 1.0003, 0.4 * level, ring / (1 + 0.25 * (n - 1))});
    }
    return Strike(note, partials, 0.35, 0.04);
}

template <std::size_t size>
std::vector<float> StrikeBar(const SoundNote& note, const Partial (&partials)[size], double release, double tick)
{
    // High notes are shorter, soft notes duller.
    const double scale = std::pow(2, (72 - note.pitch) / 24);
    std::vector<Partial> own(std::begin(partials), std::end(partials));
    for (Partial& partial : own)
    {
        partial.ring = std::clamp(partial.ring * scale, 0.03, 8.0);
        // Strike multiplies by force as well, so overtones fall faster than the ground tone when a
        // note gets softer. A ratio of exactly 1.5, as in kBell, still counts as ground tone.
        partial.level *= partial.ratio > 1.5 ? 0.4 + 0.6 * note.force : 1;
    }
    return Strike(note, own, release, tick);
}

// ---- Held tones: one turn of the wave is drawn once and read by several players.

class Wave
{
public:
    // `level(frequency)` of each partial, on top of the natural 1 / n.
    template <class Level>
    Wave(double frequency, Level level)
    {
        // Made at the first use and kept. As the constructor is a template, each type of `level`
        // has its own copy.
        static const std::vector<float> sine = [] {
            std::vector<float> values(kSize);
            for (std::size_t i = 0; i < kSize; ++i)
                values[i] = static_cast<float>(std::sin(kTurn * static_cast<double>(i) / kSize));
            return values;
        }();
        // Partials go up to about 12000 Hz, but there are at most 60: 27 for a tone of 440 Hz, 60
        // for one of 100 Hz.
        const std::size_t partials = std::clamp<std::size_t>(static_cast<std::size_t>(12000 / frequency), 1, 60);
        for (std::size_t n = 1; n <= partials; ++n)
        {
            // Shifted against each other, so that they do not all peak at once.
            const auto height = static_cast<float>(level(frequency * static_cast<double>(n)) / static_cast<double>(n));
            for (std::size_t i = 0; i < kSize; ++i)
                m_values[i] += height * sine[(n * i + n * n * 117) % kSize];
        }
        // Scaling to a peak of 1 means that only the proportions of `level` matter, not its size.
        // It must not be zero for all partials, or this divides by zero.
        float peak = 0;
        for (std::size_t i = 0; i < kSize; ++i)
            peak = std::max(peak, std::abs(m_values[i]));
        for (float& value : m_values)
            value /= peak;
        // A copy of the first value behind the last lets At interpolate there without a special
        // case.
        m_values[kSize] = m_values[0];
    }

    // The whole turn is the whole range of `phase`.
    float At(std::uint32_t phase) const
    {
        // The top 10 bits choose the value, the lower 22 the way to the next one. For 0x80200000
        // that is value 512 and a part of 0.5.
        const std::uint32_t i = phase >> (32 - kBits);
        const auto part = static_cast<float>(phase << kBits >> 8) * 0x1p-24f;
        return m_values[i] + (m_values[i + 1] - m_values[i]) * part;
    }

private:
    static constexpr int kBits = 10;
    static constexpr std::size_t kSize = 1 << kBits;
    float m_values[kSize + 1] = {};
};

struct GroupKind
{
    int players;
    double spread;  // cents between the players
    double vibrato; // cents
    double attack;
    double release;
    double level;
};

std::vector<float> PlayGroup(const SoundNote& note, const Wave& wave, const GroupKind& kind)
{
    const double frequency = Frequency(note.pitch);
    std::vector<float> out(Frames(std::max(note.length, kind.attack) + kind.release));
    Noise noise(note.seed);
    for (int player = 0; player < kind.players; ++player)
    {
        // Four players with a spread of 5 stand at -7.5, -2.5, 2.5 and 7.5 cents, each moved by up
        // to 1.5 at random.
        const double detune = kind.spread * (player - (kind.players - 1) / 2.0) + noise.Next() * kind.spread * 0.3;
        const double speed = 4.6 + noise.Next() * 0.7;
        const double begin = noise.Next();
        // 0.01 to 0.99 of a turn, so that the product fits into 32 bits. Different starts keep the
        // players from sounding like one.
        auto phase = static_cast<std::uint32_t>((0.5 + 0.49 * noise.Next()) * 0x1p32);
        std::uint32_t step = 0;
        for (std::size_t i = 0; i < out.size(); ++i)
        {
            const double time = static_cast<double>(i) / kSoundRate;
            // The pitch moves slowly, so the costly functions run for one sample in 64. The first
            // sample is among them and sets `step` before it is used.
            if (i % 64 == 0)
            {
                const double sway = kind.vibrato * std::min(time / 0.8, 1.0) * std::sin(kTurn * (speed * time + begin));
                // 1200 cents are an octave and 2^32 is one turn, so `phase` starts the next turn
                // simply by overflowing.
                step = static_cast<std::uint32_t>(frequency * std::exp2((detune + sway) / 1200) / kSoundRate * 0x1p32);
            }
            out[i] += wave.At(phase);
            phase += step;
        }
    }
    // Tones that are out of step add up like noise, with the square root of their number; four
    // players are halved.
    const double level = kind.level * note.force / std::sqrt(kind.players);
    for (std::size_t i = 0; i < out.size(); ++i)
        out[i] *=
            static_cast<float>(level * Swell(static_cast<double>(i) / kSoundRate, note, kind.attack, kind.release));
    return out;
}

std::vector<float> Strings(const SoundNote& note)
{
    // Harder bowing lets more high partials through, as partials at `soft` are halved.
    const double soft = 2200 + 3500 * note.force;
    const Wave wave(Frequency(note.pitch), [=](double f) { return 1 / (1 + std::pow(f / soft, 2)); });
    const double attack = std::clamp(note.length * 0.35, 0.06, 0.45);
    return PlayGroup(note, wave, {4, 5, 7, attack, 0.55, 0.5});
}

std::vector<float> Choir(const SoundNote& note)
{
    const auto hump = [](double f, double center, double width) {
        return std::exp(-std::pow((f - center) / width, 2));
    };
    // The humps stay at the same frequencies whatever the pitch, as the resonances of a mouth do,
    // so the partials of each note are weighted anew. The 0.02 keeps all of them above zero.
    const Wave wave(Frequency(note.pitch), [&](double f) {
        return hump(f, 420, 260) + 0.45 * hump(f, 900, 260) + 0.08 * hump(f, 2700, 400) + 0.02;
    });
    return PlayGroup(note, wave, {4, 8, 11, std::clamp(note.length * 0.4, 0.15, 0.9), 1.1, 0.5});
}

struct PipeKind
{
    double partials[6];
    double attack;
    double breath;
    double vibrato; // cents
    double level;
};

std::vector<float> Blow(const SoundNote& note, const PipeKind& kind)
{
    const double frequency = Frequency(note.pitch);
    // Swell needs 0.13 s to let go; the buffer leaves slightly more.
    std::vector<float> out(Frames(std::max(note.length, kind.attack) + 0.14));
    Noise noise(note.seed);
    Filter air;
    air.Tune(std::min(frequency * 2.5, 7000.0), 0.7);
    double phase = 0;
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        const double time = static_cast<double>(i) / kSoundRate;
        // The vibrato comes late and grows; the tone starts a little low.
        const double sway = std::sin(kTurn * 5.1 * time) * std::clamp((time - 0.25) / 0.6, 0.0, 1.0);
        const double scoop = -25 * Fading(time, 0.12);
        phase += frequency * std::exp2((kind.vibrato * sway + scoop) / 1200) / kSoundRate;
        // Only the fraction of a turn is kept. Whole turns make no difference to whole-numbered
        // partials, and a small number stays exact.
        phase -= std::floor(phase);
        double tone = 0;
        // Each partial gets this factor once more than the one before it: at force 0.5 and without
        // sway it is 0.8, which leaves the sixth about a third of its level.
        const double bright = 0.6 + 0.4 * note.force + 0.08 * sway;
        const double sine = std::sin(kTurn * phase), cosine = std::cos(kTurn * phase);
        double scale = 1, before = 0, partial = sine;
        for (const double level : kind.partials)
        {
            tone += level * scale * partial;
            scale *= bright;
            // sin((n+1)x) = 2 cos(x) sin(nx) - sin((n-1)x) gives the next partial without another
            // sine. The new value is computed from the old `before`, which is only then replaced.
            before = std::exchange(partial, 2 * cosine * partial - before);
        }
        // The breath starts six times as strong and settles within 90 ms.
        const double chiff = 1 + 5 * Fading(time, 0.09);
        const double blow = air.Band(noise.Next()) * kind.breath * chiff;
        out[i] = static_cast<float>((tone * (1 + 0.07 * sway) + blow) * kind.level * note.force *
                                    Swell(time, note, kind.attack, 0.13));
    }
    return out;
}

// ---- Skins, shakers and weather.

std::vector<float> Beat(const SoundNote& note, double ring, double drop, double slap)
{
    const double frequency = Frequency(note.pitch);
    // A drum rings for its own time; the length of the note plays no part.
    std::vector<float> out(Frames(ring));
    Noise noise(note.seed);
    Filter filter;
    filter.Tune(frequency * 6, 0.7);
    double phase = 0;
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        const double time = static_cast<double>(i) / kSoundRate;
        // The skin starts higher and falls to its pitch: with a drop of 0.5 from 1.5 times the
        // frequency. Unlike in Blow, `phase` must not be cut to a fraction, because the second
        // tone takes 1.59 of it and would jump.
        phase += frequency * (1 + drop * Fading(time, 0.09)) / kSoundRate;
        const double skin = std::sin(kTurn * phase) * Fading(time, ring * 0.8) +
                            0.35 * std::sin(kTurn * phase * 1.59) * Fading(time, ring * 0.4);
        const double hit = filter.Band(noise.Next()) * slap * Fading(time, 0.07);
        const double end = std::min(static_cast<double>(out.size() - i) / 500, 1.0);
        out[i] = static_cast<float>((skin + hit) * note.force * std::min(time / 0.002, 1.0) * end);
    }
    return out;
}

std::vector<float> Shake(const SoundNote& note, double ring, double attack)
{
    std::vector<float> out(Frames(ring + attack));
    Noise noise(note.seed);
    Filter filter;
    filter.Tune(Frequency(note.pitch), 0.9);
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        const double time = static_cast<double>(i) / kSoundRate;
        // The buffer ends when the fading has reached -60 dB, so no ramp is needed there.
        const double envelope = time < attack ? time / attack : Fading(time - attack, ring);
        out[i] = static_cast<float>(filter.High(noise.Next()) * envelope * note.force * 0.5);
    }
    return out;
}

// Air around one pitch. `sweep`: it rises and falls so many semitones; `gusts`: how much it wavers.
std::vector<float> Air(const SoundNote& note, double sharpness, double sweep, double gusts, double attackShare)
{
    std::vector<float> out(Frames(note.length));
    Noise noise(note.seed);
    Filter first, second; // one alone hisses
    double gust = 0, goal = 0;
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        const double time = static_cast<double>(i) / kSoundRate;
        const double share = time / note.length;
        if (i % 64 == 0)
        {
            // 16384 is a multiple of 64, so this test may sit inside the other. Until the next
            // goal there are 256 steps of 0.8 percent, which cover about 87 percent of the way.
            if (i % 16384 == 0)
                goal = noise.Next();
            gust += (goal - gust) * 0.008;
            // The exponent bends time so that `attackShare` falls on the middle of the sine: pitch
            // turns round just when the sound is loudest. That share must lie between 0 and 1,
            // both excluded. With a sweep of 14 the pitch goes from 7 semitones below to 7 above
            // and back.
            const double bow = std::sin(std::numbers::pi * std::pow(share, std::log(0.5) / std::log(attackShare)));
            const double frequency = Frequency(note.pitch + sweep * (bow - 0.5) + gusts * 5 * gust);
            first.Tune(frequency, sharpness);
            second.Tune(frequency, sharpness);
        }
        const double rise = std::min(share / attackShare, 1.0);
        const double fall = std::min((1 - share) / (1 - attackShare), 1.0);
        const double envelope = std::pow(std::sin(std::numbers::pi / 2 * std::min(rise, fall)), 2);
        // A sharper filter lets less noise through; the root makes up for the lost loudness.
        const double air = second.Band(first.Band(noise.Next())) * std::sqrt(sharpness);
        out[i] = static_cast<float>(air * envelope * (1 + gusts * 0.6 * gust) * note.force);
    }
    return out;
}

// Many small clicks, thick at first and then fewer: fire, pebbles, sparks.
std::vector<float> Crackle(const SoundNote& note)
{
    std::vector<float> out(Frames(note.length + 0.05));
    Noise noise(note.seed);
    const double frequency = Frequency(note.pitch);
    // The mean gap grows from about 0.02 s at the start to 0.07 s at the end. The fixed 0.006
    // keeps the loop moving whatever the noise gives.
    for (double time = 0.002; time < note.length;
         time += 0.006 + 0.05 * (noise.Next() + 1) * (0.3 + time / note.length))
    {
        const double pitch = frequency * std::exp2(noise.Next());
        const double force = note.force * (0.3 + 0.7 * std::abs(noise.Next())) * (1 - 0.7 * time / note.length);
        const std::size_t start = Frames(time);
        for (std::size_t i = 0; i < Frames(0.03) && start + i < out.size(); ++i)
        {
            const double age = static_cast<double>(i) / kSoundRate;
            out[start + i] += static_cast<float>(force * std::sin(kTurn * pitch * age) * Fading(age, 0.022));
        }
    }
    return out;
}

constexpr Partial kMusicBox[] = {
    {1, 0.8, 2.4}, {2, 0.16, 1.2}, {3.01, 0.09, 0.8}, {5.9, 0.13, 0.35}, {9.3, 0.06, 0.15}};
constexpr Partial kCelesta[] = {{1, 0.8, 2.0}, {2.76, 0.08, 0.6}, {4, 0.24, 1.0}, {8.2, 0.07, 0.25}};
constexpr Partial kMarimba[] = {{1, 0.9, 0.75}, {3.93, 0.14, 0.18}, {9.6, 0.05, 0.06}};
constexpr Partial kBell[] = {{0.5, 0.25, 4.5}, {1, 0.6, 3.5},     {1.19, 0.22, 2.4}, {1.5, 0.12, 2.0},
                             {2, 0.35, 2.2},   {2.74, 0.14, 1.1}, {3.76, 0.08, 0.6}};
constexpr Partial kGlass[] = {{1, 0.7, 3.0}, {2.32, 0.18, 1.6}, {4.25, 0.12, 1.0}, {6.63, 0.08, 0.6}};
constexpr Partial kTriangle[] = {{1, 0.2, 1.3}, {2.1, 0.25, 1.5}, {3.3, 0.2, 1.1}, {4.6, 0.15, 0.8}, {5.9, 0.1, 0.6}};
// This one and kMetal go to Strike directly, so their rings are the same at every pitch.
constexpr Partial kWood[] = {{1, 0.9, 0.09}, {2.5, 0.35, 0.05}, {4.1, 0.15, 0.03}};
constexpr Partial kMetal[] = {{1, 0.35, 0.7},    {1.47, 0.3, 0.55}, {2.09, 0.3, 0.5},
                              {2.56, 0.22, 0.4}, {3.42, 0.2, 0.3},  {4.9, 0.14, 0.2}};

// The name comes first and the function that makes the samples last. Names must differ, as the
// search stops at the first match.
constexpr SoundInstrument kInstruments[] = {
    {"harp", 1.8f, 0.9f, false,
     [](const SoundNote& n) {
         return Pluck(n, {4.5, 0.12, 0.24, 0.85, 1.6});
     }},
    {"guitar", 2.2f, 0.6f, false,
     [](const SoundNote& n) {
         return Pluck(n, {3.2, 0.10, 0.15, 0.95, 0.25});
     }},
    {"bass", 1.9f, 0.35f, false,
     [](const SoundNote& n) {
         return Pluck(n, {3.0, 0.36, 0.30, 0.40, 0.18});
     }},
    {"piano", 1.0f, 0.8f, false, Piano},
    {"musicbox", 0.7f, 0.9f, false, [](const SoundNote& n) { return StrikeBar(n, kMusicBox, 2.0, 0.10); }},
    {"celesta", 0.7f, 0.9f, false, [](const SoundNote& n) { return StrikeBar(n, kCelesta, 1.2, 0.05); }},
    {"marimba", 0.8f, 0.6f, false, [](const SoundNote& n) { return StrikeBar(n, kMarimba, 1.0, 0.10); }},
    {"bell", 0.7f, 1.0f, false, [](const SoundNote& n) { return StrikeBar(n, kBell, 4.0, 0.05); }},
    {"glass", 0.75f, 1.0f, false, [](const SoundNote& n) { return StrikeBar(n, kGlass, 2.5, 0.02); }},
    {"triangle", 1.2f, 0.8f, false, [](const SoundNote& n) { return StrikeBar(n, kTriangle, 2.0, 0.03); }},
    {"wood", 1.3f, 0.5f, false, [](const SoundNote& n) { return Strike(n, kWood, 1, 0.3); }},
    {"metal", 1.0f, 0.7f, false, [](const SoundNote& n) { return Strike(n, kMetal, 1, 0.25); }},
    {"strings", 1.0f, 0.9f, true, Strings},
    {"choir", 0.9f, 1.2f, true, Choir},
    {"flute", 0.9f, 0.9f, false,
     [](const SoundNote& n) {
         return Blow(n, {{1, 0.40, 0.22, 0.10, 0.06, 0.03}, 0.06, 0.05, 14, 0.5});
     }},
    {"ocarina", 0.9f, 0.8f, false,
     [](const SoundNote& n) {
         return Blow(n, {{1, 0.06, 0.10, 0.01, 0.02, 0}, 0.04, 0.03, 10, 0.55});
     }},
    {"clarinet", 0.95f, 0.8f, false,
     [](const SoundNote& n) {
         return Blow(n, {{1, 0.06, 0.55, 0.06, 0.32, 0.08}, 0.05, 0.015, 6, 0.45});
     }},
    {"drum", 0.9f, 0.5f, false, [](const SoundNote& n) { return Beat(n, 0.5, 0.5, 0.5); }},
    {"taiko", 0.8f, 0.8f, false, [](const SoundNote& n) { return Beat(n, 1.1, 0.7, 0.7); }},
    {"shaker", 1.5f, 0.3f, false, [](const SoundNote& n) { return Shake(n, 0.09, 0.018); }},
    {"cymbal", 1.0f, 0.8f, false, [](const SoundNote& n) { return Shake(n, 1.6, 0.004); }},
    {"swing", 3.9f, 0.4f, false, [](const SoundNote& n) { return Air(n, 2.2, 14, 0, 0.35); }},
    {"wind", 4.5f, 0.4f, true, [](const SoundNote& n) { return Air(n, 1.3, 0, 1, 0.4); }},
    {"surf", 4.0f, 0.3f, true, [](const SoundNote& n) { return Air(n, 0.5, 9, 0.3, 0.3); }},
    {"puff", 5.5f, 0.4f, false, [](const SoundNote& n) { return Air(n, 0.7, -10, 0, 0.06); }},
    {"crackle", 2.0f, 0.4f, false, Crackle},
};

} // namespace

// The name must match exactly, capitals included; an unknown one gives nullptr. The result points
// into the constant table and stays valid for the whole run.
const SoundInstrument* FindInstrument(std::string_view name)
{
    const auto* const found = std::ranges::find(kInstruments, name, &SoundInstrument::name);
    return found == std::end(kInstruments) ? nullptr : found;
}

} // namespace sampledata
