/*
 * Sums the playing voices into a stereo buffer, in blocks of up to 256 frames. Mix() holds the
 * mutex throughout, except while ReportHalves() waits for a stream to be refilled. Each block
 * takes the fade-outs left in m_tail, then the voices, and passes through Limit(), whose gain
 * carries over to the next block.
 */
#include "host/sound/SoundMixer.h"

#include <algorithm>
#include <cmath>

namespace host
{

namespace
{

constexpr std::size_t kBlockSamples = 2 * 256;

// The way back from being turned down, for each block.
constexpr float kRecovery = 0.01f;

} // namespace

SoundMixer::SoundMixer(Pace pace, int rate) : m_pace(pace), m_rate(rate) {}

void SoundMixer::Mix(std::span<float> out)
{
    std::unique_lock lock(m_mutex);
    for (SoundVoice* voice : m_playing)
    {
        // HeardPosition() counts on from here until the next buffer.
        voice->m_bufferStart = voice->m_position;
        voice->m_bufferFrames = 0;
    }
    m_mixedAt = std::chrono::steady_clock::now();
    for (std::size_t done = 0; done < out.size(); done += kBlockSamples)
    {
        // A device's buffer reports once, at its start. On demand each block does, so that no
        // block plays a half that was not refilled.
        if (done == 0 || m_pace == Pace::OnDemand)
            ReportHalves(lock);
        MixBlock(out.subspan(done, std::min(kBlockSamples, out.size() - done)), done);
    }
}

void SoundMixer::SetListener(Listener listener)
{
    const std::lock_guard lock(m_mutex);
    m_listener = std::move(listener);
}

void SoundMixer::SetMasterVolume(int volume)
{
    const std::lock_guard lock(m_mutex);
    m_master = VolumeToGain(volume);
    for (SoundVoice* voice : m_playing)
        voice->FollowVolume();
}

void SoundMixer::ReportHalves(std::unique_lock<std::mutex>& lock)
{
    for (SoundVoice* voice : m_playing)
    {
        const int half = voice->m_onHalf ? voice->TakeNewHalf() : -1;
        // Runs with the mutex held, so the notice must not call anything that locks it again, such
        // as Write() or Stop().
        if (half >= 0)
            voice->m_onHalf(half);
    }
    if (m_pace == Pace::OnDemand)
    {
        // Waiting releases the mutex, which lets Write() or Stop() in from another thread.
        m_streamMoved.wait(lock, [this] {
            return std::ranges::none_of(m_playing, [](const SoundVoice* voice) { return voice->m_awaitsWrite; });
        });
    }
}

void SoundMixer::MixBlock(std::span<float> out, std::size_t at)
{
    const std::size_t fromTail = std::min(out.size(), m_tail.size());
    std::copy_n(m_tail.begin(), fromTail, out.begin());
    std::fill(out.begin() + fromTail, out.end(), 0.0f);
    m_tail.erase(m_tail.begin(), m_tail.begin() + fromTail);

    std::erase_if(m_playing, [&](SoundVoice* voice) {
        if (RenderVoice(*voice, out, at))
            return false;
        // An ended voice is rewound, so the next Play() starts at its beginning.
        voice->m_playing = false;
        voice->m_position = 0;
        return true;
    });
    Limit(out);
}

// False when the sound has ended.
bool SoundMixer::RenderVoice(SoundVoice& voice, std::span<float> out, std::size_t at)
{
    const auto frames = static_cast<int>(out.size() / 2);
    if (!m_listener)
        return voice.Render(out.data(), frames);
    // Cleared first, because Render() adds to what is there.
    m_alone.assign(out.size(), 0);
    const bool goesOn = voice.Render(m_alone.data(), frames);
    std::ranges::transform(out, m_alone, out.begin(), std::plus());
    m_listener(voice.m_name, at, m_alone);
    return goesOn;
}

void SoundMixer::Limit(std::span<float> out)
{
    float peak = 0;
    for (const float sample : out)
        peak = std::max(peak, std::abs(sample));
    if (peak <= 1 && m_limit == 1)
        return;

    // Down within a few frames, up again slowly.
    const float target = std::min({1.0f, m_limit + kRecovery, 1 / std::max(peak, 1.0f)});
    // A peak of 2 takes the gain from 1 to 0.5 within 64 samples. The way back is 0.01 a block, 50
    // blocks in all.
    const auto glide = target < m_limit ? std::min<std::size_t>(out.size(), 64) : out.size();
    const float step = (target - m_limit) / static_cast<float>(glide);
    for (std::size_t i = 0; i < out.size(); ++i)
    {
        m_limit = i < glide ? m_limit + step : target;
        // While the gain still glides down, samples can exceed 1, hence the clamp.
        out[i] = std::clamp(out[i] * m_limit, -1.0f, 1.0f);
    }
    // Drops the rounding of the steps, so that the gain gets back to exactly 1.
    m_limit = target;
}

int SoundMixer::HeardFrames() const
{
    const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - m_mixedAt;
    // 0.01 seconds at 44100 are 441 frames. The cap of one second keeps the number small when
    // nobody mixes for long.
    return static_cast<int>(std::min(passed.count(), 1.0) * m_rate);
}

} // namespace host
