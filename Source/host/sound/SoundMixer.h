#pragma once

#include "host/sound/SoundVoice.h"

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

namespace host
{

// Adds up all playing voices. Whoever asks gets the next samples: the sound device, or a test or a recorded
// play that has no device and its own time.
//
// One short lock guards mixer and voices. It is never held while anything is read or decoded, so the device
// does not wait for a loader. Lives as long as its last voice.
class SoundMixer
{
public:
    enum class Pace
    {
        RealTime, // a device asks: never waits, and positions move on smoothly between its buffers
        OnDemand, // anybody asks, as fast as he likes: waits for streams to be refilled, positions are exact
    };

    explicit SoundMixer(Pace pace, int rate = 44100);

    // The next frames, left and right side by side, between -1 and 1. Where the sum is louder than that, it
    // is turned down for a moment instead of being cut off.
    void Mix(std::span<float> out);

    // Hears each voice by itself, too: its name and the samples that it adds to those from `at` on of the
    // span that Mix() fills. Null for nobody. It is called within Mix(); anything but listening is forbidden.
    using Listener = std::function<void(const std::string& name, std::size_t at, std::span<const float> samples)>;
    void SetListener(Listener listener);

    // kSilence to 0.
    void SetMasterVolume(int volume);

    int GetRate() const { return m_rate; }

private:
    friend class SoundVoice;

    void ReportHalves(std::unique_lock<std::mutex>& lock);
    void MixBlock(std::span<float> out, std::size_t at);
    bool RenderVoice(SoundVoice& voice, std::span<float> out, std::size_t at);
    void Limit(std::span<float> out);
    int HeardFrames() const; // of the last device buffer

    const Pace m_pace;
    const int m_rate;

    mutable std::mutex m_mutex;
    std::condition_variable m_streamMoved; // a half was written, or a stream stopped
    std::vector<SoundVoice*> m_playing;
    std::vector<float> m_tail; // what voices that stopped still add to the next frames
    Listener m_listener;
    std::vector<float> m_alone; // one voice, for the listener
    float m_master = 1;
    float m_limit = 1;
    std::chrono::steady_clock::time_point m_mixedAt;
};

} // namespace host
