#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace host
{

class SoundMixer;

// How samples lie in memory: 8 bits unsigned around 128 or 16 bits signed, channels side by side.
struct SoundFormat
{
    int rate = 44100;
    int channels = 2;
    int bits = 16;

    std::size_t FrameBytes() const { return static_cast<std::size_t>(channels) * bits / 8; }
    std::size_t BytesPerSecond() const { return FrameBytes() * rate; }

    bool operator==(const SoundFormat&) const = default;
};

// Samples that any number of voices play without copying them.
using SoundData = std::shared_ptr<const std::vector<std::uint8_t>>;

// Volumes and pans are hundredths of a decibel; this one is silence.
constexpr int kSilence = -10000;

// 1 at 0 and above.
float VolumeToGain(int volume);

// One sound being heard: its own position, volume, pan and speed over samples that others may share.
//
// Volume, pan and the master volume glide within a frame of the game, and a sound that stops or starts
// in mid-wave fades within some thousandths of a second, so that nothing clicks.
// Any thread, one at a time; no call waits longer than the mixing of one device buffer.
class SoundVoice
{
public:
    // Plays shared samples.
    SoundVoice(std::shared_ptr<SoundMixer> mixer, const SoundFormat& format, SoundData data);

    // Plays samples of its own, silent at first, that Write() renews while they play in a loop.
    SoundVoice(std::shared_ptr<SoundMixer> mixer, const SoundFormat& format, std::size_t bytes);

    ~SoundVoice();
    SoundVoice(const SoundVoice&) = delete;
    SoundVoice& operator=(const SoundVoice&) = delete;

    // From the current position, which a stop keeps and an end sets back to 0.
    void Play(bool loop);
    void Stop();
    bool IsPlaying() const;

    // In bytes from the first sample: what is heard now. Positions are cut down to whole frames.
    std::size_t GetPosition() const;
    void SetPosition(std::size_t bytes);
    std::size_t GetSize() const { return m_data->size(); }

    // `volume`: kSilence to 0. `pan`: below 0 the right channel gets quieter, above 0 the left one.
    void SetVolume(int volume);
    void SetPan(int pan);

    // Frames a second; faster is higher, too.
    void SetRate(int rate);
    int GetRate() const;

    // Streaming. `onHalf` hears which half of the samples (0 or 1) begins to play; the other half is then
    // free to be written. It runs on the device's thread: wake somebody up there and do nothing else.
    // Write() and Read() go on at the start when they reach the end.
    void SetHalfNotice(std::function<void(int half)> onHalf);
    void Write(std::size_t offset, std::span<const std::uint8_t> bytes);
    void Read(std::size_t offset, std::span<std::uint8_t> bytes) const;

    const SoundFormat& GetFormat() const { return m_format; }

    // For who listens to the mixer.
    void SetName(std::string name);

private:
    friend class SoundMixer;

    struct Gain
    {
        float left = 0;
        float right = 0;
    };

    // The mixer's lock is held in all of these.
    void Begin();
    void Leave();
    void GlideTo(Gain target, int frames);
    void FollowVolume();
    Gain TargetGain() const;
    bool BeginsInMidWave() const;
    std::uint64_t HeardPosition() const;
    int TakeNewHalf();
    bool Render(float* out, int frames); // adds the next frames; false when the sound has ended

    const std::shared_ptr<SoundMixer> m_mixer;
    const SoundFormat m_format;
    const std::shared_ptr<std::vector<std::uint8_t>> m_ownData;
    const SoundData m_data;
    const std::uint64_t m_length; // like all positions here: frames with 32 binary places

    std::string m_name;
    bool m_wasPlayed = false; // a voice that never played needs no lock to go

    // Guarded by the mixer's lock.
    bool m_playing = false;
    bool m_isHeard = false; // the mixer has played some of it since it began here
    bool m_loop = false;
    std::uint64_t m_position = 0;
    std::uint64_t m_bufferStart = 0; // where the last device buffer began, and
    int m_bufferFrames = 0;          // how much of it this voice filled
    std::uint64_t m_step = 0;
    int m_rate = 0;

    float m_volume = 1;
    float m_panLeft = 1;
    float m_panRight = 1;
    Gain m_gain; // on its way to m_target
    Gain m_target;
    int m_glideFrames = 0;

    std::function<void(int)> m_onHalf;
    int m_half = -1;            // the half last reported
    bool m_awaitsWrite = false; // the other half still holds what was played
};

} // namespace host
