/*
 * Speaks Japanese kana with a made voice. ReadVoices turns the source into lines, each with a copy
 * of its speaker's settings. Speak has ReadKana split the text into syllables and plays each on a
 * Voice as a closed mouth, a puff of air and a vowel. The Voice keeps its pitch, loudness and
 * mouth between these calls and glides from one to the next, so their order shapes the sound. The
 * result has a left side alone.
 */
#include "sampledata/sound/SoundSpeech.h"

#include "sampledata/Mistakes.h"
#include "sampledata/sound/SoundRoom.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <sstream>
#include <stdexcept>

namespace sampledata
{
namespace
{

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kUsualPitch = 240; // low voices have less tone, and so less noise

// How the mouth stands: the three tones that it lets through best, and how loud it is.
struct Mouth
{
    // In hertz, for a throat of 1; Talk multiplies them by the speaker's.
    std::array<double, 3> tones;
    double level;
};

// All that is no vowel, such as 'N' and silence, gets the nearly closed mouth of n.
const Mouth& VowelMouth(char vowel)
{
    static const Mouth a{{850, 1350, 2900}, 1.0}, i{{330, 2600, 3300}, 0.7}, u{{390, 1300, 2650}, 0.75},
        e{{540, 2200, 2950}, 0.9}, o{{520, 950, 2800}, 0.95}, n{{270, 1300, 2500}, 0.4};
    switch (vowel)
    {
    case 'a':
        return a;
    case 'i':
        return i;
    case 'u':
        return u;
    case 'e':
        return e;
    case 'o':
        return o;
    default:
        return n;
    }
}

// How a consonant begins: a closed mouth, then air.
struct Onset
{
    double closed;   // seconds
    double hum;      // voice while it is closed, 0 to 1
    double air;      // seconds of noise
    double airPitch; // hertz
    double airLevel;
};

// Letters are those of kKana, where capitals mark sounds that differ from the rest of their row. A
// syllable without a consonant lands in the last case, whose zero times make Speak skip both
// steps.
Onset OnsetOf(char consonant)
{
    switch (consonant)
    {
    case 'k':
        return {0.045, 0, 0.025, 2200, 0.5};
    case 'g':
        return {0.030, 0.3, 0.012, 1900, 0.25};
    case 's':
        return {0.005, 0, 0.085, 6500, 0.35};
    case 'z':
        return {0.010, 0.4, 0.045, 6000, 0.2};
    case 'S':
        return {0.005, 0, 0.085, 3600, 0.4}; // shi
    case 'J':
        return {0.020, 0.3, 0.045, 3300, 0.25};
    case 't':
        return {0.045, 0, 0.015, 4500, 0.5};
    case 'C':
        return {0.040, 0, 0.055, 3700, 0.45}; // chi
    case 'T':
        return {0.040, 0, 0.055, 6200, 0.35}; // tsu
    case 'd':
        return {0.030, 0.3, 0.008, 3600, 0.25};
    case 'h':
        return {0.005, 0, 0.060, 1500, 0.25};
    case 'f':
        return {0.005, 0, 0.060, 1100, 0.2};
    case 'p':
        return {0.050, 0, 0.010, 900, 0.5};
    case 'b':
        return {0.035, 0.35, 0.006, 700, 0.25};
    case 'n':
    case 'm':
        return {0.050, 0.55, 0, 0, 0};
    case 'r':
        return {0.018, 0.45, 0, 0, 0};
    case 'y':
    case 'w':
        return {0.030, 0.6, 0, 0, 0};
    default:
        return {0, 1, 0, 0, 0};
    }
}

struct Syllable
{
    char consonant = ' ';
    char vowel = 'a'; // 'N' for ん, ' ' for silence
    // In beats of the speaker, so 1 is a usual syllable.
    double length = 1;
    bool isQuestion = false;
    bool endsPhrase = false;
};

// Consonant and vowel of the hiragana from ぁ (U+3041) on.
constexpr std::string_view kKana =
    " a a i i u u e e o okagakigikugukegekogosazaSiJisuzusezesozo"
    "tadaCiJi..Tuzutedetodonaninunenohabapahibipifubupuhebepehobopomamimumemoyayayuyuyoyorarirurerowawa i e o N";

// Reads UTF-8 by hand, as the kana and marks it knows all take three bytes. Anything that starts
// below 0xE0, such as spaces and Latin letters, is skipped, and other characters are refused.
std::vector<Syllable> ReadKana(std::string_view text)
{
    std::vector<Syllable> syllables;
    for (std::size_t i = 0; i < text.size();)
    {
        // Past the end it gives 0, so a character that is cut off does not read beyond the text.
        const auto byte = [&](std::size_t k) {
            return i + k < text.size() ? static_cast<unsigned char>(text[i + k]) : 0u;
        };
        if (byte(0) < 0xE0)
        {
            ++i;
            continue;
        }
        // あ is E3 81 82: 3 << 12, 1 << 6 and 2 make 0x3042, the second pair of kKana.
        unsigned code = (byte(0) & 15) << 12 | (byte(1) & 63) << 6 | (byte(2) & 63);
        i += 3;
        // Katakana lie 0x60 above the hiragana in the same order, so one table serves both.
        if (code >= 0x30A1 && code <= 0x30F3) // katakana
            code -= 0x60;
        // After another kana these replace its vowel and keep its consonant: し is S and i, and
        // with ゃ becomes S and a.
        const bool isSmallY = code == 0x3083 || code == 0x3085 || code == 0x3087;
        if (code == 0x30FC && !syllables.empty()) // ー
            syllables.back().length += 0.8;
        else if (code == 0x3063) // っ
            syllables.push_back({' ', ' ', 0.7});
        else if (isSmallY && !syllables.empty())
            syllables.back().vowel = kKana[2 * (code - 0x3041) + 1];
        else if (code >= 0x3041 && code < 0x3041 + kKana.size() / 2)
            syllables.push_back({kKana[2 * (code - 0x3041)], kKana[2 * (code - 0x3041) + 1]});
        else if (code == 0x3001 || code == 0x3002 || code == 0x2026 || code == 0xFF01 || code == 0xFF1F) // 、。…！？
        {
            // The mark changes the syllable before it and then adds a pause. The pauses are longer
            // than 1, by which Speak knows that a new phrase begins.
            if (!syllables.empty())
            {
                syllables.back().endsPhrase = true;
                syllables.back().isQuestion = code == 0xFF1F;
                syllables.back().length += code == 0x3001 ? 0.2 : 0.6;
            }
            syllables.push_back({' ', ' ', code == 0x3001 ? 1.3 : 2.2});
        }
        else
            throw std::runtime_error("voices are written in kana");
    }
    // No pause is left at the end, but the last syllable keeps its mark for the melody.
    while (!syllables.empty() && syllables.back().vowel == ' ')
        syllables.pop_back();
    return syllables;
}

// Rings at one tone.
class Resonator
{
public:
    // Sets a filter with two poles, which rings longer the smaller `width` is. The last outputs
    // are kept, so it can be tuned while it sounds.
    void Tune(double frequency, double width)
    {
        const double r = std::exp(-std::numbers::pi * width / kSoundRate);
        m_a = 2 * r * std::cos(kTurn * frequency / kSoundRate);
        m_b = r * r;
        // Makes the gain exactly 1 at `frequency`, so Mouth and Onset alone decide how loud a tone
        // gets.
        m_gain = (1 - r) * std::sqrt(1 + r * r - 2 * r * std::cos(2 * kTurn * frequency / kSoundRate));
    }

    double Run(double in)
    {
        const double out = m_gain * in + m_a * m_last - m_b * m_before;
        m_before = m_last;
        return m_last = out;
    }

private:
    double m_a = 0, m_b = 0, m_gain = 0, m_last = 0, m_before = 0;
};

class Voice
{
public:
    explicit Voice(const Speaker& speaker) : m_speaker(speaker) {}

    // Moves towards `mouth` and talks for a while. `voiced`: how much of the voice is heard.
    void Talk(double seconds, const Mouth& mouth, double voiced, double pitch, double endPitch)
    {
        // Rounds down; with 0 frames the loop does not run, so nothing is divided by 0.
        const auto frames = static_cast<int>(seconds * kSoundRate);
        for (int i = 0; i < frames; ++i)
        {
            // The share of the way to go in each frame: about two thirds are done after 14 ms,
            // which makes the sounds flow into one another.
            const double pace = 1 / (0.014 * kSoundRate);
            // Tuning is costly, so it is done every 32 frames with 32 steps at once. It also
            // happens in the first frame of each call, before the filters are needed.
            if (i % 32 == 0)
            {
                for (std::size_t k = 0; k < 3; ++k)
                {
                    m_tones[k] += 32 * pace * (mouth.tones[k] * m_speaker.throat - m_tones[k]);
                    m_filters[k].Tune(m_tones[k], 70 + 0.04 * m_tones[k]);
                }
            }
            m_level += pace * (voiced * mouth.level - m_level);
            // Follows a straight line from `pitch` to `endPitch`, a little more slowly than the
            // mouth moves.
            m_pitch += pace * 0.6 * (pitch + (endPitch - pitch) * i / frames - m_pitch);
            Step(0);
        }
    }

    // Noise around one pitch while the voice dies away under it.
    void Blow(double seconds, double frequency, double level)
    {
        m_air.Tune(frequency, frequency * 0.5);
        const auto frames = static_cast<int>(seconds * kSoundRate);
        for (int i = 0; i < frames; ++i)
        {
            const double share = static_cast<double>(i) / frames;
            m_level *= 0.996;
            // Starts and ends at 0. The root moves the peak to a quarter of the time, so the air
            // comes quickly and goes slowly.
            Step(level * std::sin(std::numbers::pi * std::sqrt(share)));
        }
    }

    std::vector<float> samples;

private:
    // From -1 to 1. The seed starts the same in every Voice, so the same text and speaker give the
    // same samples.
    float Noise()
    {
        m_seed = m_seed * 1664525u + 1013904223u;
        return static_cast<float>(static_cast<int>(m_seed)) * 0x1p-31f;
    }

    // Makes one frame: the pulses and breath of the voice go through the three tones of the mouth,
    // the air through its own filter.
    void Step(double air)
    {
        // A pulse that opens slowly and closes quickly, a little uneven as voices are.
        const double sway = 1 + 0.006 * std::sin(kTurn * 5.3 * static_cast<double>(samples.size()) / kSoundRate);
        m_phase += m_pitch * sway / kSoundRate;
        if (m_phase >= 1)
        {
            m_phase -= 1;
            m_uneven = 1 + 0.04 * Noise();
        }
        // Fully open at a phase of about 0.36 and closed again at 0.55; the rest of the turn is
        // silent.
        const double open = m_phase < 0.55 ? std::sin(std::numbers::pi * std::pow(m_phase / 0.55, 1.6)) : 0;
        // The change of the opening, not the opening itself, so the quick closing gives the
        // strongest and brightest push.
        const double pulse = (open - m_lastOpen) * 12 * m_uneven;
        m_lastOpen = open;
        // Breath is heard most while the voice is open, but never quite stops within a turn.
        const double source = m_level * (pulse + m_speaker.breath * Noise() * (0.3 + open));
        double sum = 0;
        constexpr double kShares[] = {1, 0.9, 0.7};
        // Between two tones the filters swing against each other, so every second one is turned
        // over to keep them from cancelling there.
        for (std::size_t k = 0; k < 3; ++k)
            sum += (k % 2 == 0 ? 1 : -1) * kShares[k] * m_filters[k].Run(source);
        const double noise = m_air.Run(Noise() * air);
        samples.push_back(static_cast<float>(sum + 0.5 * noise));
    }

    const Speaker& m_speaker;
    std::array<Resonator, 3> m_filters;
    std::array<double, 3> m_tones = {500, 1500, 2800};
    Resonator m_air;
    double m_level = 0, m_pitch = 200, m_phase = 0, m_lastOpen = 0, m_uneven = 1;
    unsigned m_seed = 7;
};

} // namespace

// The samples come from one Voice in the order of the text. Kana mistakes are thrown from here and
// not from ReadVoices.
Sound Speak(const Speaker& speaker, std::string_view text)
{
    const std::vector<Syllable> syllables = ReadKana(text);
    Voice voice(speaker);
    const double beat = 1 / speaker.speed;
    int inPhrase = 0;
    double last = speaker.pitch;
    for (const Syllable& syllable : syllables)
    {
        if (syllable.vowel == ' ')
        {
            voice.Talk(syllable.length * beat, VowelMouth('N'), 0, last, last);
            // A pause after a mark starts the melody anew; the short stop of っ, 0.7 long, lies
            // inside a word and does not.
            inPhrase = syllable.length > 1 ? 0 : inPhrase;
            continue;
        }
        // Up on the second syllable, then slowly down; questions rise at the end.
        const double height = inPhrase == 0 ? 0 : 3.2 - 0.55 * std::min(inPhrase, 9) + (inPhrase % 3 == 1 ? 0.8 : 0);
        // `height` is in semitones: 0 for the first syllable, then 3.45, 2.1, 1.55 and 1.8. The
        // small lift on every third keeps long phrases from sinking evenly. A melody of 0 speaks
        // on one tone.
        const double pitch = speaker.pitch * std::exp2(speaker.melody * height / 12);
        const double end = syllable.isQuestion ? pitch * 1.45 : syllable.endsPhrase ? pitch * 0.86 : pitch;
        const Onset onset = OnsetOf(syllable.consonant);
        const double length = syllable.length * beat;
        // The hum glides from the end of the last syllable to the pitch of this one. y and w start
        // from the mouth of i and u, which is what makes them heard.
        if (onset.closed > 0)
            voice.Talk(onset.closed,
                       VowelMouth(syllable.consonant == 'y'   ? 'i'
                                  : syllable.consonant == 'w' ? 'u'
                                                              : 'N'),
                       onset.hum, last, pitch);
        if (onset.air > 0)
            voice.Blow(onset.air, onset.airPitch, onset.airLevel * speaker.pitch / kUsualPitch);
        // The consonant takes its time out of the syllable. At 8 syllables a second, k leaves
        // 0.125 - 0.045 - 0.025 = 0.055 seconds; at 20 nothing would be left, so the vowel keeps
        // at least 0.035.
        voice.Talk(std::max(length - onset.closed - onset.air, 0.035), VowelMouth(syllable.vowel), 1, pitch, end);
        last = end;
        ++inPhrase;
    }
    // Closes the mouth and lets the voice die away instead of breaking off.
    voice.Talk(0.12, VowelMouth('N'), 0, last, last);

    Sound sound;
    sound.left = std::move(voice.samples);
    SetLoudness(sound, speaker.loudness, 0.4);
    // Fades the last 400 frames, down to exactly 0 at the last one.
    for (std::size_t i = 0; i < std::min<std::size_t>(400, sound.Frames()); ++i)
        sound.left[sound.Frames() - 1 - i] *= static_cast<float>(i) / 400;
    return sound;
}

// A line in [brackets] names a person and the settings; the lines below it are a name and the text
// to speak, and make files such as person_name.ogg. The text is not checked here.
std::vector<SpokenLine> ReadVoices(std::string_view source)
{
    std::vector<SpokenLine> lines;
    std::istringstream text{std::string(source)};
    std::string person, line;
    Speaker speaker;
    for (int number = 1; std::getline(text, line); ++number)
    {
        if (line.empty() || line.front() == '#')
            continue;
        std::istringstream words(line);
        std::string first;
        words >> first;
        if (first.front() == '[')
        {
            person = first.substr(1, first.find(']') - 1);
            // Back to the usual values, so nothing comes over from the person before.
            speaker = {};
            std::string word;
            // Reads pairs of a name and a number, and stops at the first that is not one.
            for (double value; words >> word >> value;)
            {
                double* const target = word == "pitch"      ? &speaker.pitch
                                       : word == "throat"   ? &speaker.throat
                                       : word == "speed"    ? &speaker.speed
                                       : word == "breath"   ? &speaker.breath
                                       : word == "melody"   ? &speaker.melody
                                       : word == "loudness" ? &speaker.loudness
                                                            : nullptr;
                if (!target)
                    throw LineMistake(number, "no such setting: " + word);
                *target = value;
            }
            continue;
        }
        std::string spoken;
        // Skips the space behind the name, then takes the rest of the line with the spaces in it.
        std::getline(words >> std::ws, spoken);
        lines.push_back({person + "_" + first + ".ogg", speaker, spoken, number});
    }
    return lines;
}

} // namespace sampledata
