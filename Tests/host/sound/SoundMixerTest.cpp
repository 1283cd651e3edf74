/*
 * Plays voices through a mixer and compares the samples that come out. The fixture's mixer works
 * on demand: time passes for it when a test calls Mix, which gives that many frames as pairs of
 * left and right in the range of 16 bits. Only the last test uses a mixer that follows real time.
 * Tests that run several cases share one mixer between them, so they stop a voice and mix on until
 * nothing of it is left before the next case begins.
 */
#include "host/sound/SoundMixer.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <numbers>
#include <thread>

namespace
{

using host::SoundFormat;
using host::SoundMixer;
using host::SoundVoice;
using testing::Each;
using testing::FloatNear;

constexpr SoundFormat kMono{44100, 1, 16};
constexpr SoundFormat kStereo{44100, 2, 16};

// Writes each sample with its low byte first: -200 is 0xFF38 and becomes 38 FF.
host::SoundData Bytes16(const std::vector<int>& samples)
{
    std::vector<std::uint8_t> bytes;
    for (const int sample : samples)
    {
        bytes.push_back(static_cast<std::uint8_t>(sample));
        bytes.push_back(static_cast<std::uint8_t>(sample >> 8));
    }
    return std::make_shared<const std::vector<std::uint8_t>>(std::move(bytes));
}

// The amplitude is a share of 32767. A tone of 441 Hz at 44100 has waves of exactly 100 frames,
// which the tests count on.
host::SoundData Sine(double frequency, int frames, double amplitude = 0.5, int rate = 44100)
{
    std::vector<int> samples;
    for (int i = 0; i < frames; ++i)
        samples.push_back(
            static_cast<int>(std::lround(std::sin(i * 2 * std::numbers::pi * frequency / rate) * amplitude * 32767)));
    return Bytes16(samples);
}

class SoundMixerTest : public testing::Test
{
protected:
    // The next frames, scaled to 16 bits, left and right side by side.
    std::vector<float> Mix(int frames)
    {
        std::vector<float> out(2 * frames);
        m_mixer->Mix(out);
        for (float& sample : out)
            sample *= 32768;
        return out;
    }

    static std::vector<float> Left(const std::vector<float>& samples)
    {
        std::vector<float> left;
        for (std::size_t i = 0; i < samples.size(); i += 2)
            left.push_back(samples[i]);
        return left;
    }

    // Compares each sample with the one two places before, which is the same side of the frame
    // before. Neighbours in the list are left and right and may differ at will.
    static float BiggestStep(const std::vector<float>& samples)
    {
        float biggest = 0;
        for (std::size_t i = 2; i < samples.size(); ++i)
            biggest = std::max(biggest, std::abs(samples[i] - samples[i - 2]));
        return biggest;
    }

    std::shared_ptr<SoundMixer> m_mixer = std::make_shared<SoundMixer>(SoundMixer::Pace::OnDemand);
};

TEST_F(SoundMixerTest, GivesTheSamplesOfEveryFormatAndLoopsWithoutASeam)
{
    // Samples of 8 bits are unsigned with their middle at 128: (130 - 128) * 256 = 512, (0 - 128)
    // * 256 = -32768 and (255 - 128) * 256 = 32512.
    const auto bytes8 = std::make_shared<const std::vector<std::uint8_t>>(std::vector<std::uint8_t>{128, 130, 0, 255});
    const struct
    {
        SoundFormat format;
        host::SoundData data;
        std::vector<float> expected;
    } cases[] = {
        {kMono, Bytes16({100, -200, 300}), {100, 100, -200, -200, 300, 300, 100, 100, -200, -200}},
        {kStereo, Bytes16({100, -200, 300, 400}), {100, -200, 300, 400, 100, -200, 300, 400, 100, -200}},
        {{44100, 1, 8}, bytes8, {0, 0, 512, 512, -32768, -32768, 32512, 32512, 0, 0}},
        {{44100, 2, 8}, bytes8, {0, 512, -32768, 32512, 0, 512, -32768, 32512, 0, 512}},
    };
    for (const auto& c : cases)
    {
        SoundVoice voice(m_mixer, c.format, c.data);
        voice.Play(true);
        // Five frames are more than any of these sounds has, so the comparison runs across the
        // seam of the loop.
        EXPECT_EQ(Mix(5), c.expected) << c.format.channels << " channels of " << c.format.bits << " bits";
        voice.Stop();
        // Lets the rest of the stopped voice run out, which would otherwise be added to the next
        // case.
        Mix(1000);
    }
}

TEST_F(SoundMixerTest, PlaysOnceAndIsThenReadyToBeginAgain)
{
    SoundVoice voice(m_mixer, kMono, Bytes16({10, 20, 30}));
    voice.Play(false);
    EXPECT_EQ(Left(Mix(2)), (std::vector<float>{10, 20}));
    // Positions count bytes: 2 frames of 2 bytes.
    EXPECT_EQ(voice.GetPosition(), 4u);
    EXPECT_TRUE(voice.IsPlaying());
    EXPECT_EQ(Left(Mix(3)), (std::vector<float>{30, 0, 0}));
    EXPECT_FALSE(voice.IsPlaying());
    // There is no SetPosition before this: a voice that has come to its end starts from its first
    // sample.
    voice.Play(false);
    EXPECT_EQ(Left(Mix(1)), (std::vector<float>{10}));
}

TEST_F(SoundMixerTest, VolumePanAndMasterVolumeMultiply)
{
    // Volumes are hundredths of a decibel, so -602 is a factor of 10 ^ (-6.02 / 20) = 0.5, and
    // with the master volume at -602 too it is 0.25. A positive pan turns the left side down, a
    // negative one the right.
    const struct
    {
        int volume, pan, master;
        float left, right;
    } cases[] = {
        {0, 0, 0, 1, 1},
        {-602, 0, 0, 0.5f, 0.5f},
        {0, 602, 0, 0.5f, 1},
        {0, -602, 0, 1, 0.5f},
        {-602, 0, -602, .25f, .25f},
        {host::kSilence, 0, 0, 0, 0},
        {0, host::kSilence, 0, 1, 0},
        {0, 0, host::kSilence, 0, 0},
    };
    // A constant sound, so that the measured frame depends on the volumes and not on the place it
    // is taken from.
    const auto data = Bytes16(std::vector<int>(2000, 10000));
    for (const auto& c : cases)
    {
        m_mixer->SetMasterVolume(c.master);
        SoundVoice voice(m_mixer, kMono, data);
        voice.SetVolume(c.volume);
        voice.SetPan(c.pan);
        voice.Play(true);
        // Gives a gradual change of volume the time to finish before the frame that is measured.
        Mix(1000);
        const std::vector<float> frame = Mix(1);
        EXPECT_NEAR(frame[0], 10000 * c.left, 5);
        EXPECT_NEAR(frame[1], 10000 * c.right, 5);
        voice.Stop();
        Mix(1000);
    }
}

TEST_F(SoundMixerTest, OtherRatesKeepAPureTonePure)
{
    // What a sine of 441 Hz becomes at its own rate, recorded at half the rate, and played a fifth faster.
    const struct
    {
        // The tone heard is the recorded one times playedAt / rate: 441 * 52920 / 44100 = 529.2.
        int rate, playedAt;
        double heard;
    } cases[] = {{44100, 44100, 441}, {22050, 22050, 441}, {44100, 52920, 529.2}, {48000, 48000, 441}};
    for (const auto& c : cases)
    {
        SoundVoice voice(m_mixer, {c.rate, 1, 16}, Sine(441, c.rate, 0.5, c.rate));
        voice.SetRate(c.playedAt);
        voice.Play(false);
        // The recording lasts a second at its own rate. Played faster, these 20000 frames use
        // 24000 of its 44100, so the end is not reached.
        const std::vector<float> heard = Left(Mix(20000));
        double worst = 0;
        for (std::size_t i = 2; i < heard.size(); ++i) // the first curve begins in the silence before
            worst = std::max(worst,
                             std::abs(heard[i] - std::sin(i * 2 * std::numbers::pi * c.heard / 44100) * 0.5 * 32767));
        // 16 is about a thousandth of the amplitude of 16384.
        EXPECT_LT(worst, 16) << c.rate << " played at " << c.playedAt;
        voice.Stop();
        Mix(1000);
    }
}

TEST_F(SoundMixerTest, NothingClicks)
{
    // The steepest step of this tone is 16384 * 2 pi * 441 / 44100 = 1029; two may overlap for a moment.
    const auto tone = Sine(441, 44100);
    const struct
    {
        const char* what;
        void (*act)(SoundVoice& voice, SoundMixer& mixer);
    } cases[] = {
        {"stop", [](SoundVoice& voice, SoundMixer&) { voice.Stop(); }},
        {"seek", [](SoundVoice& voice, SoundMixer&) { voice.SetPosition(2 * 12345); }},
        {"silence", [](SoundVoice& voice, SoundMixer&) { voice.SetVolume(host::kSilence); }},
        {"pan", [](SoundVoice& voice, SoundMixer&) { voice.SetPan(host::kSilence); }},
        {"master volume", [](SoundVoice&, SoundMixer& mixer) { mixer.SetMasterVolume(host::kSilence); }},
        {"speed", [](SoundVoice& voice, SoundMixer&) { voice.SetRate(50000); }},
        {"restart",
         [](SoundVoice& voice, SoundMixer&) {
             voice.Stop();
             voice.Play(true);
         }},
    };
    for (const auto& c : cases)
    {
        SoundVoice voice(m_mixer, kMono, tone);
        voice.Play(true);
        // A wave has 100 frames, so 1025 are ten waves and a quarter. A sound cut off at this
        // point would jump by 16384, far over the limit.
        std::vector<float> heard = Mix(1025); // a quarter of a wave: at its peak
        c.act(voice, *m_mixer);
        // Joined to what was heard before, so that the step across the moment of the change is
        // measured too.
        for (const float sample : Mix(3000))
            heard.push_back(sample);
        EXPECT_LT(BiggestStep(heard), 2060) << c.what;
        voice.Stop();
        // The master volume belongs to the mixer that the cases share. It is put back before
        // mixing on, so that the way up is over when the next case starts.
        m_mixer->SetMasterVolume(0);
        Mix(3000);
    }
}

TEST_F(SoundMixerTest, WhatWasNotHeardYetLeavesNothingBehind)
{
    SoundVoice voice(m_mixer, kMono, Bytes16(std::vector<int>(2000, 500))); // too soft to fade in
    for (int i = 0; i < 3; ++i)
    {
        voice.SetPosition(0);
        voice.Play(false);
    }
    // Nothing was mixed since Play, so the volume must hold from the very first frame: 500 * 0.5 =
    // 250. A slide down from 500, or a remnant of the earlier starts, would lift the first
    // samples.
    voice.SetVolume(-602);
    EXPECT_THAT(Mix(100), Each(FloatNear(250, 1)));
}

TEST_F(SoundMixerTest, AListenerHearsEachVoiceByItself)
{
    SoundVoice one(m_mixer, kMono, Bytes16(std::vector<int>(2000, 100)));
    SoundVoice other(m_mixer, kMono, Bytes16(std::vector<int>(2000, 200)));
    one.SetName("one");
    other.SetName("other");
    one.Play(false);
    other.Play(false);
    std::map<std::string, std::vector<float>> heard;
    m_mixer->SetListener([&](const std::string& name, std::size_t at, std::span<const float> samples) {
        // at counts samples and not frames, on from block to block, so it equals what this voice
        // has delivered so far.
        EXPECT_EQ(at, heard[name].size());
        for (const float sample : samples)
            heard[name].push_back(sample * 32768);
    });
    // The mix is the sum of both, 100 + 200, while the listener gets them apart.
    EXPECT_THAT(Mix(1000), Each(FloatNear(300, 0.1f)));
    EXPECT_THAT(heard["one"], Each(FloatNear(100, 0.1f)));
    EXPECT_THAT(heard["other"], Each(FloatNear(200, 0.1f)));
    // 1000 frames with two sides each, although the voice is mono.
    EXPECT_EQ(heard["other"].size(), 2000u);
}

TEST_F(SoundMixerTest, ACrowdIsTurnedDownInsteadOfDistorted)
{
    const auto tone = Sine(441, 44100, 0.9);
    std::vector<std::unique_ptr<SoundVoice>> crowd;
    // Eight equal tones start together, so their peaks meet: 8 * 0.9 is 7.2 times what the output
    // can hold.
    for (int i = 0; i < 8; ++i)
    {
        crowd.push_back(std::make_unique<SoundVoice>(m_mixer, kMono, tone));
        crowd.back()->Play(true);
    }
    // Gives the mixer time to turn the sum down before it is measured.
    Mix(2000);
    const std::vector<float> heard = Left(Mix(4410));
    // Still a sine: its mean square is half of its peak's.
    double square = 0;
    float peak = 0;
    for (const float sample : heard)
    {
        square += sample * sample / heard.size();
        peak = std::max(peak, std::abs(sample));
    }
    EXPECT_LE(peak, 32768);
    EXPECT_GT(peak, 30000);
    // Cutting the peaks off would keep the peak in range as well, but it would flatten the wave
    // and push this ratio above a half.
    EXPECT_NEAR(square / (peak * peak), 0.5, 0.02);

    // Destroys seven voices while they play. The one left must come back to its full 0.9 in the
    // second mixed below.
    crowd.resize(1);
    Mix(44100);
    // 200 frames are two whole waves, so a peak is among them.
    EXPECT_NEAR(std::ranges::max(Mix(200)), 0.9 * 32767, 40); // and up again
}

TEST_F(SoundMixerTest, AStreamIsRefilledHalfByHalf)
{
    // A thread counts upwards without end; each half holds 1000 frames.
    SoundVoice voice(m_mixer, kMono, 4000);
    // -1 means that no notice is waiting. The thread sleeps on that value and puts it back when it
    // takes a notice.
    std::atomic<int> notice = -1;
    int next = 1;
    const auto fill = [&](int half) {
        std::vector<int> samples(1000);
        for (int& sample : samples)
            sample = next++;
        // 1000 samples of 2 bytes make a half of 2000 bytes, so the halves begin at 0 and 2000.
        voice.Write(half * 2000, *Bytes16(samples));
    };
    // The first half has to be there before the voice plays. Later halves are written by the
    // thread alone, so next needs no lock.
    fill(0);
    voice.SetHalfNotice([&](int half) {
        notice = half;
        notice.notify_one();
    });
    std::jthread refill([&](std::stop_token stop) {
        while (true)
        {
            notice.wait(-1);
            const int half = notice.exchange(-1);
            if (stop.stop_requested())
                return;
            // The notice names the half that begins to play, so the other one is free to be
            // written.
            fill(1 - half);
        }
    });
    voice.Play(true);
    const std::vector<float> heard = Left(Mix(20000));
    voice.Stop();
    // The order matters: the request comes first, then a value other than -1 wakes the thread.
    // Woken before the request, it would take the 2 for a half and fill at a wrong place.
    refill.request_stop();
    notice = 2;
    notice.notify_one();
    // 20000 frames go ten times round the buffer. A half that was lost, late or played twice would
    // break the count.
    for (std::size_t i = 0; i < heard.size(); ++i)
        ASSERT_EQ(heard[i], i + 1);
}

TEST_F(SoundMixerTest, RealTimePositionsMoveBetweenBuffersAndNeverRunAhead)
{
    m_mixer = std::make_shared<SoundMixer>(SoundMixer::Pace::RealTime);
    SoundVoice voice(m_mixer, kMono, Sine(441, 44100));
    voice.Play(true);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(voice.GetPosition(), 0u); // nothing was mixed yet
    // 4410 frames are 100 ms of sound, handed over at once. The position must not jump to their
    // end, but move there as time passes.
    Mix(4410);
    std::size_t last = voice.GetPosition();
    EXPECT_LT(last, 2 * 4410u);
    // 130 ms is longer than the 100 ms that were mixed, so at the end the position must stand at
    // the last mixed byte and go no further.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(130);
    int moves = 0;
    while (std::chrono::steady_clock::now() < end)
    {
        const std::size_t position = voice.GetPosition();
        ASSERT_GE(position, last);
        moves += position > last;
        last = position;
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    // A position that moved just once for each mixed buffer would not get past 5.
    EXPECT_GT(moves, 5);
    EXPECT_EQ(last, 2 * 4410u);
}

} // namespace
