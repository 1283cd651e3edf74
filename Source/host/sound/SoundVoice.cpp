/*
 * Plays one sound into the mixer's buffer at its own rate, volume and pan. Positions are frame
 * numbers with 32 binary places. Render() cuts its work where a volume glide ends, and RunWalk()
 * picks the Renderer for the sample format, which moves the Walk's position and gains along. The
 * mixer's mutex guards all that changes; the private methods take no lock and expect the caller to
 * hold it. Starting, stopping and jumping go through Begin() and Leave(), which fade so that
 * nothing clicks.
 */
#include "host/sound/SoundVoice.h"

#include "host/sound/SoundMixer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace host
{

namespace
{

// Frame 1.5 is 0x180000000: the upper half counts frames, the lower half holds the fraction.
constexpr int kOne = 32; // binary places of a position
// Both sample readers deliver this range; TargetGain() divides it out again.
constexpr float kLoudest = 32768;

// Lengths of glides in frames: a changed volume reaches its new value when the game can change it again.
constexpr int kVolumeGlide = 735;
constexpr int kFadeIn = 128;
// Leave() makes the mixer's tail at least this long.
constexpr int kFadeOut = 256;

// Reads samples by number, scaled to 16 bits.
struct Samples8
{
    const std::uint8_t* bytes;

    // Silence is 128 here: 0 becomes -32768, 128 becomes 0 and 255 becomes 32512.
    float operator[](std::size_t index) const { return static_cast<float>((bytes[index] - 128) * 256); }
};

struct Samples16
{
    const std::uint8_t* bytes;

    float operator[](std::size_t index) const
    {
        std::int16_t sample;
        // Copied, because the bytes need not be aligned for a 16-bit read.
        std::memcpy(&sample, bytes + index * sizeof(sample), sizeof(sample));
        return sample;
    }
};

// Shares of four neighbours in the smooth curve through them; `t` runs from the second (0) to the third (1).
struct Curve
{
    // At t = 0 the shares are 0, 1, 0, 0, so the curve meets the second sample exactly. At 0.5
    // they are -1/16, 9/16, 9/16, -1/16. They add up to 1, which keeps the loudness.
    explicit Curve(float t)
        : a(t * (t * (1 - 0.5f * t) - 0.5f)), b(t * t * (1.5f * t - 2.5f) + 1), c(t * (t * (2 - 1.5f * t) + 0.5f)),
          d(t * t * (0.5f * t - 0.5f))
    {
    }

    float a, b, c, d;
};

// One voice's way through its samples.
struct Walk
{
    std::uint64_t position;
    // Source frames for each frame put out, with the same binary places as the position.
    std::uint64_t step;
    std::uint64_t length;
    bool loop;
    float left; // gains, and what they grow by with each frame
    float right;
    float leftStep;
    float rightStep;
};

// Adds a sound to a stereo buffer, with one of three ways for each stretch: Copy() when samples
// fall exactly on frames, Inside() where all four neighbours exist, and AtEdge() for single frames
// near the ends.
template <class Samples, int channels>
class Renderer
{
public:
    Renderer(const std::uint8_t* bytes, Walk& walk) : m_samples{bytes}, m_walk(walk), m_count(walk.length >> kOne) {}

    // Adds frames until `end`; returns where it got to, which is earlier when the sound has ended.
    float* Run(float* out, float* end)
    {
        while (out != end)
        {
            if (m_walk.position >= m_walk.length)
            {
                if (!m_walk.loop)
                    break;
                // Keeps the fraction, so a loop has no jump in time. The length must not be 0;
                // Play() refuses such a sound.
                m_walk.position %= m_walk.length;
            }
            const std::uint64_t frame = m_walk.position >> kOne;
            // Frames that still fit, at two floats each.
            const auto wanted = static_cast<std::uint64_t>(end - out) / 2;
            if (m_walk.step == 1ull << kOne && static_cast<std::uint32_t>(m_walk.position) == 0)
                out = Copy(out, std::min(wanted, m_count - frame), frame);
            else if (frame >= 1 && frame + 2 < m_count)
                out = Inside(out, std::min(wanted, (((m_count - 2) << kOne) - m_walk.position - 1) / m_walk.step + 1));
            else
                out = AtEdge(out, frame);
        }
        return out;
    }

private:
    // Takes samples as they are, without the curve. The step is one and the fraction 0, so that
    // stays true for the whole stretch.
    float* Copy(float* out, std::uint64_t count, std::uint64_t frame)
    {
        for (std::uint64_t i = 0; i < count; ++i)
        {
            const float gainLeft = m_walk.left + m_walk.leftStep * static_cast<float>(i);
            const float gainRight = m_walk.right + m_walk.rightStep * static_cast<float>(i);
            out[2 * i] += m_samples[(frame + i) * channels] * gainLeft;
            // With one channel this is the same sample as on the left, with two it is the second.
            out[2 * i + 1] += m_samples[(frame + i) * channels + channels - 1] * gainRight;
        }
        m_walk.left += m_walk.leftStep * static_cast<float>(count);
        m_walk.right += m_walk.rightStep * static_cast<float>(count);
        m_walk.position += count << kOne;
        return out + 2 * count;
    }

    // Run() counts how many steps stay before frame m_count - 2, as the curve reads two frames
    // ahead. Of 10 frames, from 5 with a step of 1.5, that makes two: 5 and 6.5. The next, 8, is
    // left to AtEdge().
    float* Inside(float* out, std::uint64_t count)
    {
        Walk walk = m_walk; // stays in registers
        for (; count > 0; --count)
        {
            const std::size_t at = (walk.position >> kOne) * channels;
            out = Add(walk, out,
                      [&](int channel, int neighbour) { return m_samples[at + neighbour * channels + channel]; });
        }
        m_walk = walk;
        return out;
    }

    // Beyond the ends lies silence, or the other end of a loop.
    float* AtEdge(float* out, std::uint64_t frame)
    {
        return Add(m_walk, out, [&](int channel, int neighbour) {
            // Before frame 0 this wraps round to a huge number. That counts as beyond the end and
            // gives silence; in a loop, adding m_count wraps it back to the last frame.
            const std::uint64_t at = frame + neighbour;
            if (m_walk.loop)
                return m_samples[(at + m_count) % m_count * channels + channel];
            return at < m_count ? m_samples[at * channels + channel] : 0.0f;
        });
    }

    // Adds one frame at the walk's position, then moves position and gains on by one step.
    template <class Neighbour>
    static float* Add(Walk& walk, float* out, Neighbour neighbour)
    {
        // The lower 32 bits, divided by 2 to the 32nd, are the way between two frames.
        const Curve curve(static_cast<float>(static_cast<std::uint32_t>(walk.position)) * 0x1p-32f);
        const auto sample = [&](int channel) {
            return curve.a * neighbour(channel, -1) + curve.b * neighbour(channel, 0) +
                   curve.c * neighbour(channel, 1) + curve.d * neighbour(channel, 2);
        };
        const float left = sample(0);
        out[0] += left * walk.left;
        out[1] += (channels == 1 ? left : sample(channels - 1)) * walk.right;
        walk.left += walk.leftStep;
        walk.right += walk.rightStep;
        walk.position += walk.step;
        return out + 2;
    }

    const Samples m_samples;
    Walk& m_walk;
    const std::uint64_t m_count;
};

// Anything but 8 bits is read as 16, and anything but one channel as two.
float* RunWalk(const SoundFormat& format, const std::uint8_t* bytes, Walk& walk, float* out, float* end)
{
    if (format.bits == 8)
        return format.channels == 1 ? Renderer<Samples8, 1>(bytes, walk).Run(out, end)
                                    : Renderer<Samples8, 2>(bytes, walk).Run(out, end);
    return format.channels == 1 ? Renderer<Samples16, 1>(bytes, walk).Run(out, end)
                                : Renderer<Samples16, 2>(bytes, walk).Run(out, end);
}

} // namespace

float VolumeToGain(int volume)
{
    // Volumes are hundredths of a decibel: -2000 gives 0.1 and -600 about 0.5. Those above 0 count
    // as 0, so a sound is never amplified.
    return volume <= kSilence ? 0.0f : std::pow(10.0f, static_cast<float>(std::min(volume, 0)) / 2000);
}

// Plays data that is shared and not changed: m_ownData stays null, and Write() does nothing. A
// last frame that is not complete is left out.
SoundVoice::SoundVoice(std::shared_ptr<SoundMixer> mixer, const SoundFormat& format, SoundData data)
    : m_mixer(std::move(mixer)), m_format(format), m_data(std::move(data)),
      m_length(static_cast<std::uint64_t>(m_data->size() / format.FrameBytes()) << kOne)
{
    SetRate(format.rate);
}

// Makes a buffer of its own for Write() to fill, silent at first, which is 128 with 8 bits.
SoundVoice::SoundVoice(std::shared_ptr<SoundMixer> mixer, const SoundFormat& format, std::size_t bytes)
    : m_mixer(std::move(mixer)), m_format(format),
      m_ownData(std::make_shared<std::vector<std::uint8_t>>(bytes, format.bits == 8 ? 128 : 0)), m_data(m_ownData),
      m_length(static_cast<std::uint64_t>(bytes / format.FrameBytes()) << kOne)
{
    SetRate(format.rate);
}

SoundVoice::~SoundVoice()
{
    // The mixer holds bare pointers to playing voices, so this one has to leave its list before it
    // goes.
    if (m_wasPlayed)
        Stop();
}

void SoundVoice::Play(bool loop)
{
    const std::lock_guard lock(m_mixer->m_mutex);
    m_loop = loop;
    // For a voice that already plays, only the loop setting changes.
    if (m_playing || m_length == 0)
        return;
    m_wasPlayed = true;
    m_playing = true;
    // No half is reported yet, so the first ReportHalves() reports the one at the start position.
    m_half = -1;
    m_awaitsWrite = false;
    m_mixer->m_playing.push_back(this);
    Begin();
}

void SoundVoice::Stop()
{
    const std::lock_guard lock(m_mixer->m_mutex);
    if (!m_playing)
        return;
    // Needs the position and the gain as they are, to render the fade-out from them.
    Leave();
    m_playing = false;
    std::erase(m_mixer->m_playing, this);
    // Mix() may be waiting for a Write() to this voice that will not come.
    m_mixer->m_streamMoved.notify_all();
}

bool SoundVoice::IsPlaying() const
{
    const std::lock_guard lock(m_mixer->m_mutex);
    return m_playing;
}

std::size_t SoundVoice::GetPosition() const
{
    const std::lock_guard lock(m_mixer->m_mutex);
    return static_cast<std::size_t>(HeardPosition() >> kOne) * m_format.FrameBytes();
}

void SoundVoice::SetPosition(std::size_t bytes)
{
    const std::lock_guard lock(m_mixer->m_mutex);
    if (m_playing)
        Leave();
    // Rounded down to a whole frame, and not beyond the end.
    m_position = std::min(static_cast<std::uint64_t>(bytes / m_format.FrameBytes()) << kOne, m_length);
    if (m_playing)
        Begin();
}

void SoundVoice::SetVolume(int volume)
{
    const float gain = VolumeToGain(volume);
    const std::lock_guard lock(m_mixer->m_mutex);
    m_volume = gain;
    FollowVolume();
}

void SoundVoice::SetPan(int pan)
{
    // A pan above 0 turns the left side down and leaves the right one full, as gains stop at 1:
    // 600 gives about 0.5 and 1.
    const float left = VolumeToGain(-pan);
    const float right = VolumeToGain(pan);
    const std::lock_guard lock(m_mixer->m_mutex);
    m_panLeft = left;
    m_panRight = right;
    FollowVolume();
}

void SoundVoice::SetRate(int rate)
{
    const std::lock_guard lock(m_mixer->m_mutex);
    // The lower bound also keeps the step above 0, by which Run() divides.
    m_rate = std::clamp(rate, 100, 1'000'000);
    // A rate of 22050 in a mixer of 44100 gives 0x80000000, half a frame.
    m_step = (static_cast<std::uint64_t>(m_rate) << kOne) / m_mixer->m_rate;
}

int SoundVoice::GetRate() const
{
    const std::lock_guard lock(m_mixer->m_mutex);
    return m_rate;
}

void SoundVoice::SetHalfNotice(std::function<void(int)> onHalf)
{
    const std::lock_guard lock(m_mixer->m_mutex);
    m_onHalf = std::move(onHalf);
}

void SoundVoice::Write(std::size_t offset, std::span<const std::uint8_t> bytes)
{
    const std::size_t size = m_data->size();
    if (!m_ownData || offset >= size || bytes.size() > size)
        return;
    const std::lock_guard lock(m_mixer->m_mutex);
    // What does not fit before the end goes on at the beginning: in 1000 bytes, 200 from 900 on
    // fill 900 to 999 and 0 to 99.
    const std::size_t first = std::min(bytes.size(), size - offset);
    std::copy_n(bytes.begin(), first, m_ownData->begin() + offset);
    std::copy(bytes.begin() + first, bytes.end(), m_ownData->begin());
    // Only a write of exactly the half that is not playing ends the waiting. Others are stored,
    // but an OnDemand mixer waits on.
    if (offset == (m_half == 0 ? size / 2 : 0) && bytes.size() == size / 2)
    {
        m_awaitsWrite = false;
        m_mixer->m_streamMoved.notify_all();
    }
}

void SoundVoice::Read(std::size_t offset, std::span<std::uint8_t> bytes) const
{
    const std::size_t size = m_data->size();
    if (offset >= size || bytes.size() > size)
        return;
    const std::lock_guard lock(m_mixer->m_mutex);
    const std::size_t first = std::min(bytes.size(), size - offset);
    std::copy_n(m_data->begin() + offset, first, bytes.begin());
    std::copy_n(m_data->begin(), bytes.size() - first, bytes.begin() + first);
}

void SoundVoice::SetName(std::string name)
{
    const std::lock_guard lock(m_mixer->m_mutex);
    m_name = std::move(name);
}

// Takes the gain at once, unless the first sample would make a click.
void SoundVoice::Begin()
{
    m_isHeard = false;
    m_bufferStart = m_position;
    m_bufferFrames = 0;
    m_gain = m_target = TargetGain();
    m_glideFrames = 0;
    if (BeginsInMidWave())
    {
        // Starts from silence and glides up to m_target.
        m_gain = {};
        m_glideFrames = kFadeIn;
    }
}

// Leaves a short fade-out behind, if any of it was played.
void SoundVoice::Leave()
{
    // Without a sample put out there is nothing to fade.
    if (!m_isHeard)
        return;
    // Rendering the fade-out moves the position, but the voice has to stay where it was stopped.
    const std::uint64_t position = m_position;
    GlideTo({}, kFadeOut);
    std::vector<float>& tail = m_mixer->m_tail;
    // Grows if needed, with zeros. Render() adds, so the fade-outs of several voices can share it.
    tail.resize(std::max<std::size_t>(tail.size(), 2 * kFadeOut));
    Render(tail.data(), kFadeOut);
    m_position = position;
    m_bufferStart = position;
    m_bufferFrames = 0;
}

void SoundVoice::GlideTo(Gain target, int frames)
{
    m_target = target;
    m_glideFrames = frames;
}

void SoundVoice::FollowVolume()
{
    // Before its first sample a voice can take the new gain directly; later it glides there.
    if (m_playing && !m_isHeard)
        Begin();
    else
        GlideTo(TargetGain(), kVolumeGlide);
}

SoundVoice::Gain SoundVoice::TargetGain() const
{
    const float gain = m_volume * m_mixer->m_master / kLoudest;
    return {gain * m_panLeft, gain * m_panRight};
}

bool SoundVoice::BeginsInMidWave() const
{
    if (m_position >= m_length)
        return false;
    // One frame at the start position, its fraction cut off, with gains that bring it to -1 to 1.
    // Volume and pan play no part.
    Walk walk{m_position & ~0xFFFFFFFFull, 1ull << kOne, m_length, false, 1 / kLoudest, 1 / kLoudest, 0, 0};
    float frame[2] = {};
    RunWalk(m_format, m_data->data(), walk, frame, frame + 2);
    // About 655 of 32768; anything quieter may start without a fade-in.
    return std::max(std::abs(frame[0]), std::abs(frame[1])) > 0.02f;
}

std::uint64_t SoundVoice::HeardPosition() const
{
    if (!m_playing || m_mixer->m_pace == SoundMixer::Pace::OnDemand)
        return m_position;
    // Moves on with the clock from the start of the last buffer, but not past the frames that were
    // really rendered into it.
    const std::uint64_t heard = m_bufferStart + m_step * std::min(m_mixer->HeardFrames(), m_bufferFrames);
    return m_loop ? heard % m_length : std::min(heard, m_length);
}

// The half that began to play since the last call, or -1. One frame later than it really begins: until then
// the curve between two samples still needs the last frame of the other half.
int SoundVoice::TakeNewHalf()
{
    const std::uint64_t half = m_length / 2;
    const int playing = m_position < half ? 0 : 1;
    // With 1000 frames the second half begins at 500, but it is reported from 501 on, as frame 500
    // still reads 499. The first report, with m_half at -1, does not wait.
    if (playing == m_half || (m_half >= 0 && m_position % half < 1ull << kOne))
        return -1;
    m_half = playing;
    // Stays set until Write() brings the other half.
    m_awaitsWrite = true;
    return playing;
}

// Adds to `out` and returns false when the sound ended before all frames were filled.
bool SoundVoice::Render(float* out, int frames)
{
    m_isHeard = true;
    float* const end = out + 2 * frames;
    while (out != end)
    {
        // Ends with the glide, so that the frames after it get a steady gain.
        const int piece = m_glideFrames > 0 ? std::min<int>(m_glideFrames, (end - out) / 2) : (end - out) / 2;
        Walk walk{m_position, m_step, m_length, m_loop, m_gain.left, m_gain.right, 0, 0};
        if (m_glideFrames > 0)
        {
            // Spread over all that is left of the glide, so one that spans several blocks keeps
            // its slope.
            walk.leftStep = (m_target.left - m_gain.left) / static_cast<float>(m_glideFrames);
            walk.rightStep = (m_target.right - m_gain.right) / static_cast<float>(m_glideFrames);
        }
        float* const reached = RunWalk(m_format, m_data->data(), walk, out, out + 2 * piece);
        m_position = walk.position;
        m_bufferFrames += static_cast<int>((reached - out) / 2);
        m_gain = {walk.left, walk.right};
        m_glideFrames = std::max(m_glideFrames - piece, 0);
        // Takes the exact value, free of the rounding that many small steps add up to.
        if (m_glideFrames == 0)
            m_gain = m_target;
        if (reached != out + 2 * piece)
            return false;
        out = reached;
    }
    return true;
}

} // namespace host
