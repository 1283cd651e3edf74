/*
 * Measures how loud the running game is and notes what may disturb a player. Within a frame, Hear
 * adds the samples it is given to the buffer of their kind; EndFrame then weighs each buffer,
 * keeps the latest powers and lets the Note methods write down loud seconds, spoken lines,
 * overlapping music and silence. Hear has to come before the EndFrame of its frame, which empties
 * the buffers and sets the power of the sounds back to zero. The getters and the report only read
 * what has been noted.
 */
#include "app/play/SoundMeter.h"

#include "base/Format.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <regex>

namespace
{

constexpr std::size_t kMoment = 24; // frames
constexpr int kSecond = 60;
constexpr double kHeard = -60;
constexpr double kPause = 0.1; // of the power of what is said
constexpr std::size_t kListed = 12;
constexpr double kMostLead = 99;

// The floor keeps the logarithm finite: no power at all gives -0.691 - 100 = -100.691, far below
// kHeard.
double ToLoudness(double power)
{
    return -0.691 + 10 * std::log10(std::max(power, 1e-10));
}

// One step of a filter with two zeros and two poles; `last` is what it remembers.
struct Filter
{
    std::array<double, 3> in;
    std::array<double, 2> out;

    double Run(double sample, double& last, double& before) const
    {
        const double state = sample - out[0] * last - out[1] * before;
        const double result = in[0] * state + in[1] * last + in[2] * before;
        before = last;
        last = state;
        return result;
    }
};

// Both for 44100 samples a second: a head in the way of the sound lifts high tones, and the lowest are hardly heard.
constexpr Filter kHead = {{1.5308412300498355, -2.6509799951536985, 1.1690790799210682},
                          {-1.6636551132560204, 0.7125954280732254}};
constexpr Filter kLowCut = {{1, -2, 1}, {-1.9891696736297957, 0.9891990357870394}};

std::string Join(const std::string& list, const std::string& name)
{
    return list.empty() ? name : list + ", " + name;
}

} // namespace

double SoundMeter::Ear::Weigh(std::span<const float> samples)
{
    double sum = 0;
    for (std::size_t i = 0; i < samples.size(); ++i)
    {
        // Left and right alternate, so each channel has its own memory: values 0 and 1 for kHead,
        // 2 and 3 for kLowCut. It lasts from frame to frame, so no filter starts anew within a
        // tone.
        std::array<double, 4>& last = m_last[i % 2];
        const double weighed = kLowCut.Run(kHead.Run(samples[i], last[0], last[1]), last[2], last[3]);
        sum += weighed * weighed;
    }
    // Each channel has half the samples, so dividing by half the size gives the mean square of
    // left plus that of right.
    return 2 * sum / static_cast<double>(samples.size()); // the channels add up
}

double SoundMeter::GetLead(const std::vector<Moment>& moments)
{
    double all = 0;
    for (const Moment& moment : moments)
        all += moment.voice;
    // Needs at least one moment. Voices of 1, 1 and 0.01 have a mean of 0.67, so the limit is
    // 0.067 and the third moment is left out, with its music.
    const double least = all / static_cast<double>(moments.size()) * kPause;
    double voice = 0, music = 0;
    for (const Moment& moment : moments)
    {
        voice += moment.voice >= least ? moment.voice : 0;
        music += moment.voice >= least ? moment.music : 0;
    }
    // Both sums cover the same moments, so neither needs dividing by their number. Without music
    // the lead would only reflect the floor of ToLoudness, hence the cap.
    return std::min(ToLoudness(voice) - ToLoudness(music), kMostLead);
}

// Short tunes are music, too. Voices are named after the speaker and the number of the line.
SoundMeter::Kind SoundMeter::KindOf(const std::string& name)
{
    // Music is tested first, as a name like bgm_01.ogg fits the voice pattern too. The look-ahead
    // in that pattern keeps se_01.ogg an effect, like all that fits neither.
    static const std::regex music("(bgm|jingle|result_start|k_succeed).*");
    static const std::regex voice("(?!se_|systemse_)[a-z]+_(system)?[0-9]+\\..*|(systemvoice|kogeki_|battle_).*");
    if (std::regex_match(name, music))
        return Music;
    return std::regex_match(name, voice) ? Voices : Effects;
}

// `at` counts single samples, not pairs, and the samples must end within kSamples. Several calls
// for one name in a frame add up, both in the buffer and in the power.
void SoundMeter::Hear(const std::string& name, std::size_t at, std::span<const float> samples)
{
    const auto [found, isNew] = m_sounds.try_emplace(name);
    Sound& sound = found->second;
    if (isNew)
        sound.kind = KindOf(name);
    float* const heard = m_heard[sound.kind].data() + at;
    std::transform(samples.begin(), samples.end(), heard, heard, std::plus());
    sound.power += std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0) / kSamples;
}

void SoundMeter::EndFrame(int number, std::span<const float> mixed)
{
    std::ranges::copy(mixed, m_heard[All].begin());
    for (int kind = 0; kind < KindCount; ++kind)
    {
        const double power = m_ears[kind].Weigh(m_heard[kind]);
        m_heard[kind].fill(0);
        m_powers[kind].push_back(power);
        if (m_powers[kind].size() > kMoment)
            m_powers[kind].pop_front();
        if (ToLoudness(power) > kHeard)
        {
            m_sums[kind] += power;
            ++m_counts[kind];
        }
    }
    NoteLoudness(number);
    NoteLine(number);
    NoteClash(number);
    NoteSilence(number);
    // Has to follow the Note methods, which still read these powers.
    for (auto& [name, sound] : m_sounds)
        sound.power = 0;
}

double SoundMeter::GetMoment(Kind kind) const
{
    // Divides by 24 even while fewer frames are there: after a single frame of power 0.24 the
    // moment is 0.01.
    return std::accumulate(m_powers[kind].begin(), m_powers[kind].end(), 0.0) / kMoment;
}

// One for each second, with the sounds that are heard in it.
void SoundMeter::NoteLoudness(int frame)
{
    if (m_loudMoments.empty() || frame >= m_loudMoments.back().frame + kSecond)
        m_loudMoments.push_back({frame, kHeard, ""});
    Event& moment = m_loudMoments.back();
    const double loudness = ToLoudness(GetMoment(All));
    if (loudness <= moment.size)
        return;
    // A new peak replaces the sounds of the old one. Their power is doubled because Hear averages
    // over both channels, while Weigh adds the channels up.
    moment.size = loudness;
    moment.sounds.clear();
    for (const auto& [name, sound] : m_sounds)
        if (ToLoudness(2 * sound.power) > loudness - 12)
            moment.sounds = Join(moment.sounds, name);
}

void SoundMeter::NoteLine(int frame)
{
    // Of several voices at once the last by name wins. The speaker outlasts his voice, since a
    // moment reaches back 24 frames and its tail still belongs to that line.
    for (const auto& [name, sound] : m_sounds)
        if (sound.kind == Voices && ToLoudness(sound.power) > kHeard)
            m_speaker = name;
    const double voice = GetMoment(Voices);
    if (ToLoudness(voice) < kHeard)
        return;
    Line& line = m_lines[m_speaker];
    if (line.moments.empty())
        line.frame = frame;
    line.moments.push_back({voice, GetMoment(Music)});
}

void SoundMeter::NoteClash(int frame)
{
    std::string pieces;
    int count = 0;
    for (const auto& [name, sound] : m_sounds)
    {
        if (sound.kind != Music || ToLoudness(sound.power) < kHeard)
            continue;
        pieces = Join(pieces, name);
        ++count;
    }
    if (count < 2)
        return;
    Event* const last = m_clashes.empty() ? nullptr : &m_clashes.back();
    // A gap shorter than 24 frames does not end a clash: one from frame 100 with size 10 that is
    // heard again in frame 120 has a gap of 10 and grows to 21.
    if (last && last->sounds == pieces && frame - last->frame - last->size < kMoment)
        last->size = frame - last->frame + 1;
    else
        m_clashes.push_back({frame, 1, pieces});
}

void SoundMeter::NoteSilence(int frame)
{
    // Takes this frame alone, as a moment would blur where silence starts and ends.
    if (ToLoudness(m_powers[All].back()) > kHeard)
        return;
    Event* const last = m_silences.empty() ? nullptr : &m_silences.back();
    if (last && last->frame + last->size == frame)
        ++last->size;
    else
        m_silences.push_back({frame, 1, ""});
}

double SoundMeter::GetLoudest() const
{
    const auto loudest = std::ranges::max_element(m_loudMoments, {}, &Event::size);
    return loudest == m_loudMoments.end() ? kHeard : loudest->size;
}

double SoundMeter::GetLeastLead() const
{
    double least = kMostLead;
    for (const auto& [name, line] : m_lines)
        least = std::min(least, GetLead(line.moments));
    return least;
}

int SoundMeter::GetLongestClash() const
{
    const auto longest = std::ranges::max_element(m_clashes, {}, &Event::size);
    return longest == m_clashes.end() ? 0 : static_cast<int>(longest->size);
}

std::vector<std::string> SoundMeter::GetReport() const
{
    std::vector<std::string> report;
    const auto list = [&](const std::string& title, std::vector<Event> events) {
        report.push_back(title);
        std::ranges::sort(events, std::greater(), &Event::size);
        events.resize(std::min(events.size(), kListed));
        for (const Event& event : events)
            report.push_back(Format("%8.1f  in frame %d  %s", event.size, event.frame, event.sounds.c_str()));
    };
    const auto mean = [this](Kind kind) { return ToLoudness(m_sums[kind] / std::max(m_counts[kind], 1)); };
    report.push_back(Format("music %.1f, voices %.1f, effects %.1f, all %.1f LUFS while they are heard", mean(Music),
                            mean(Voices), mean(Effects), mean(All)));
    list("the loudest moments, in LUFS:", m_loudMoments);
    list("music over music, in frames:", m_clashes);
    list("silence, in frames:", m_silences);

    std::vector<Moment> all;
    std::vector<Event> lines;
    for (const auto& [name, line] : m_lines)
    {
        all.insert(all.end(), line.moments.begin(), line.moments.end());
        // The sign is turned so that the line most drowned by music sorts first: a lead of -3 dB
        // is listed as 3.0.
        lines.push_back({line.frame, -GetLead(line.moments), name});
    }
    list("music above a voice, in dB:", lines);
    if (!all.empty())
        report.push_back(Format("voices stand %.1f dB above the music while somebody speaks", GetLead(all)));
    return report;
}
