/*
 * Plays streams through the mixer and compares what comes out, mostly frame by frame. A test
 * writes sounds to the temporary folder, opens it as a pack, loads one into m_stream and then
 * pulls frames with Hear, which is what moves time on. Since the mixer is shared by a test's
 * cases, they take up the rest of one sound before they start the next. The last test instead lets
 * a thread pull at a pace of its own, to try the refilling.
 */
#include "engine/platform/sound/WaveStream.h"

#include "engine/platform/sound/SoundFixture.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>
#include <thread>

namespace
{

using sampledata::ToWave;
using testing::Each;

constexpr int kSecond = 44100;

class WaveStreamTest : public SoundFixture
{
protected:
    // Every frame has a value of its own, within some thousands.
    static int ValueAt(int frame) { return 1 + (frame * 7919ll + frame / 1000 * 31) % 9973; }

    // The values run from 1 to 9973 and are expected back exactly. None is 0, so silence cannot be
    // mistaken for a frame.
    void AddCounting(const std::string& name, int frames)
    {
        m_folder.Write(name, ToWave(MakeSound(frames, [](int frame) { return ValueAt(frame) / 32767.0; })));
    }

    void AddFlat(const std::string& name, int frames, int value)
    {
        m_folder.Write(name, ToWave(MakeSound(frames, [=](int) { return value / 32767.0; })));
    }

    CWaveStream m_stream;
};

TEST_F(WaveStreamTest, LoopsToTheSampleAndKnowsWhereItIs)
{
    // Not a whole number of seconds, so that the end does not fall on a round place.
    constexpr int kLength = 3 * kSecond + 1234;
    AddCounting("tune.wav", kLength);
    // The name differs in case from the file, and has to be found nevertheless.
    ASSERT_TRUE(m_stream.Load(OpenPack(), "TUNE.WAV"));
    const struct
    {
        // The last loop is a single frame long, which is then repeated.
        int loopStart, end, start;
    } cases[] = {
        {0, kLength, 0}, {kSecond, kLength, 1000}, {50, 9000, 100}, {2 * kSecond, 2 * kSecond + 1, 2 * kSecond}};
    for (const auto& c : cases)
    {
        m_stream.PlayLoopFrom(c.loopStart, c.start);
        if (c.end != kLength)
        {
            m_stream.SetLoopPoints(c.loopStart, c.end);
            // Begins at frame 0 and not at the start given to PlayLoopFrom, which is why the count
            // below starts from 0 in this case.
            m_stream.Restart();
        }
        Hear(200); // may fade in
        int frame = (c.end == kLength ? c.start : 0) + 200;
        for (int piece = 0; piece < 40; ++piece)
        {
            const std::vector<int> heard = Hear(9973);
            for (const int sample : heard)
            {
                // In the loop from 50 to 9000, frame 9000 is heard as frame 50: the end itself
                // does not belong to the loop.
                if (frame >= c.end)
                    frame = c.loopStart + (frame - c.end) % (c.end - c.loopStart);
                ASSERT_EQ(sample, ValueAt(frame)) << frame << " in a loop from " << c.loopStart;
                ++frame;
            }
            const int position = m_stream.GetPosition();
            // Exactly at the end the position is already that of the loop start.
            EXPECT_EQ(position, frame >= c.end ? c.loopStart : frame);
        }
        EXPECT_GE(m_stream.GetWraps(), 2);
        m_stream.Stop();
        // Takes up what may still sound after the stop, so that it does not mix into the next
        // case.
        Hear(1000);
    }
}

TEST_F(WaveStreamTest, PlaysOnceToTheLastSampleAndStopsByItself)
{
    for (const int length : {5000, kSecond, 2 * kSecond + 17})
    {
        AddCounting("once.wav", length);
        ASSERT_TRUE(m_stream.Load(OpenPack(), "once.wav"));
        // Behind the last frame there is nothing to play, so the stream does not even start.
        m_stream.PlayFrom(length);
        EXPECT_FALSE(m_stream.IsPlaying());
        m_stream.PlayFrom(100);
        EXPECT_TRUE(m_stream.IsPlaying());
        std::vector<int> heard = Hear(length);
        // Playing began at 100, so the last frame, length - 1, is heard at length - 101.
        EXPECT_EQ(heard[length - 101], ValueAt(length - 1));
        EXPECT_EQ(heard[length - 100], 0);
        // The stream may notice its end a little later than it is heard. Until then it stands at
        // the length, afterwards at 0, and both are right here.
        EXPECT_EQ(m_stream.GetPosition(), m_stream.IsPlaying() ? length : 0);
        EXPECT_THAT(Hear(2 * kSecond), Each(0));
        EXPECT_FALSE(m_stream.IsPlaying());
        // 1000 / 44100 shortened to 10 / 441: 5000 frames are 113 ms, rounded down.
        EXPECT_EQ(m_stream.GetLengthMs(), static_cast<int>(length * 10ll / 441));
    }
}

// A file may hold less than it promises.
TEST_F(WaveStreamTest, StopsByItselfWhereADamagedFileEnds)
{
    const std::string good =
        sampledata::ToOgg(MakeSound(6 * kSecond, [](int frame) { return std::sin(frame * 0.03) / 2; }));
    int endedEarly = 0;
    // Flips one bit at about ten places in the second half, a twentieth of the file apart.
    for (std::size_t place = good.size() / 2; place < good.size(); place += good.size() / 20)
    {
        std::string bytes = good;
        bytes[place] ^= 1;
        m_folder.Write("damaged.ogg", bytes);
        if (!m_stream.Load(OpenPack(), "damaged.ogg"))
            continue;
        m_stream.PlayFrom(0);
        int heard = 0;
        // The limit of nine seconds keeps a stream that would not stop from hanging the test.
        for (; m_stream.IsPlaying() && heard < 9 * kSecond; heard += kSecond / 2)
            Hear(kSecond / 2);
        EXPECT_FALSE(m_stream.IsPlaying()) << place;
        endedEarly += heard < 6 * kSecond;
    }
    // At least one of the places must really have shortened the sound, or nothing was tested.
    EXPECT_GT(endedEarly, 0);
}

TEST_F(WaveStreamTest, GoesOnWhereItWasPaused)
{
    AddCounting("tune.wav", 3 * kSecond);
    ASSERT_TRUE(m_stream.Load(OpenPack(), "tune.wav"));
    m_stream.PlayLoopFrom(kSecond, 0);
    // Three seconds to the end and one more from the loop start at one second, which makes two.
    Hear(4 * kSecond);
    m_stream.Pause();
    EXPECT_TRUE(m_stream.IsPlaying());
    EXPECT_EQ(m_stream.GetPosition(), 2 * kSecond);
    EXPECT_EQ(m_stream.GetPositionMs(), 2000);
    // Leaves time for a fade before silence is demanded. These frames must not count as played.
    Hear(300);
    EXPECT_THAT(Hear(kSecond), Each(0));
    m_stream.Resume();
    Hear(200);
    // 200 frames were taken since the pause at two seconds, so this is the frame after them.
    EXPECT_EQ(Hear(1).front(), ValueAt(2 * kSecond + 200));
    Hear(kSecond);
    // 201 frames and another second lead from two seconds to 201 behind the end, and so to 201
    // behind the loop start.
    EXPECT_EQ(m_stream.GetPosition(), kSecond + 201);

    // In the silence behind its end, too.
    m_stream.PlayFrom(3 * kSecond - 10);
    // Ten frames of sound and ten of silence. Pausing there must not lose the fact that the end
    // was reached.
    Hear(20);
    m_stream.Pause();
    m_stream.Resume();
    Hear(2 * kSecond);
    EXPECT_FALSE(m_stream.IsPlaying());
}

TEST_F(WaveStreamTest, CrossFadesAtTheSamePlace)
{
    // One file counts up, the other holds the same samples doubled.
    m_folder.Write("one.wav", ToWave(MakeSound(3 * kSecond, [](int frame) { return ValueAt(frame) / 32767.0; })));
    m_folder.Write("two.wav", ToWave(MakeSound(3 * kSecond, [](int frame) { return 2 * ValueAt(frame) / 32767.0; })));
    AddFlat("short.wav", kSecond, 1);
    OpenPack();
    // The fade begins near the start, around the first second, shortly before the end and after a
    // turn of the loop.
    for (const int before : {300, kSecond - 1, kSecond + 5000, 5 * kSecond / 2, 4 * kSecond})
    {
        ASSERT_TRUE(m_stream.Load(&m_pack, "one.wav"));
        m_stream.PlayLoopFrom(kSecond / 2, 0);
        Hear(before);
        // Both refusals must leave the first file playing undisturbed, since the share measured
        // below starts from 1.
        EXPECT_FALSE(m_stream.CrossFadeTo(&m_pack, "short.wav", 1000));
        EXPECT_FALSE(m_stream.CrossFadeTo(&m_pack, "missing.wav", 1000));
        ASSERT_TRUE(m_stream.CrossFadeTo(&m_pack, "two.wav", 1000));
        // The loop is two and a half seconds long: after four seconds the place is one and a half.
        int frame = before < 3 * kSecond ? before : before - 5 * kSecond / 2;
        double last = 1;
        for (const int sample : Hear(2 * kSecond))
        {
            if (frame == 3 * kSecond)
                frame = kSecond / 2;
            // 1 is the first file alone and 2 the second, so the share shows how far the fade has
            // come. It holds if both files are at the same frame.
            const double share = static_cast<double>(sample) / ValueAt(frame);
            // With small values the rounding to whole samples would sway the share by more than
            // the tolerance.
            if (ValueAt(frame) > 1000)
            {
                ASSERT_NEAR(share, last, 0.003) << frame; // slowly and without a step
                last = share;
            }
            ++frame;
        }
        EXPECT_NEAR(last, 2, 0.001) << before;
        m_stream.Release();
        Hear(1000);
    }
}

TEST_F(WaveStreamTest, CrossFadesMayOverlap)
{
    for (const auto& [name, value] : {std::pair("a.wav", 1000), {"b.wav", 9000}, {"c.wav", -8000}, {"d.wav", 4000}})
        AddFlat(name, 5 * kSecond, value);
    ASSERT_TRUE(m_stream.Load(OpenPack(), "a.wav"));
    m_stream.PlayLoopFrom(0, 0);
    std::vector<int> heard = Hear(kSecond);
    for (const char* name : {"b.wav", "c.wav", "d.wav"})
    {
        // A fade takes three seconds and the next begins after one, so up to three of them run at
        // once.
        ASSERT_TRUE(m_stream.CrossFadeTo(&m_pack, name, 3000));
        const std::vector<int> next = Hear(kSecond);
        heard.insert(heard.end(), next.begin(), next.end());
    }
    const std::vector<int> rest = Hear(5 * kSecond);
    heard.insert(heard.end(), rest.begin(), rest.end());
    // The widest gap, from 9000 to -8000, spread over three seconds is about 0.13 a frame. A fade
    // that was broken off would jump by far more than 2. The first 200 frames are left out for the
    // fade in.
    for (std::size_t i = 200; i < heard.size(); ++i)
        ASSERT_NEAR(heard[i], heard[i - 1], 2) << i;
    EXPECT_EQ(heard.back(), 4000);
}

TEST_F(WaveStreamTest, RefusesWhatIsNoSound)
{
    m_folder.Write("noise.ogg", "no sound");
    AddFlat("wave.ogg", 100, 1); // streams go by the extension
    OpenPack();
    EXPECT_FALSE(m_stream.Load(&m_pack, "noise.ogg"));
    EXPECT_FALSE(m_stream.Load(&m_pack, "wave.ogg"));
    EXPECT_FALSE(m_stream.Load(&m_pack, "missing.ogg"));
    // After failed loads these calls have no sound to work on and must do nothing.
    m_stream.PlayFrom(0);
    m_stream.Restart();
    EXPECT_FALSE(m_stream.IsPlaying());
    EXPECT_EQ(m_stream.GetPositionMs(), 0);

    m_device.Release();
    // Without a device Load reports success even for this file, so the result does not tell that
    // something can be heard.
    EXPECT_TRUE(m_stream.Load(&m_pack, "noise.ogg"));
    m_stream.PlayFrom(0);
    EXPECT_FALSE(m_stream.IsPlaying());
}

TEST_F(WaveStreamTest, PlaysOnWhileTheMainThreadIsBusy)
{
    // In real time, with a device of its own pace: nobody but the refill thread may help.
    m_folder.Write("tone.ogg",
                   sampledata::ToOgg(MakeSound(4 * kSecond, [](int frame) { return 0.5 * std::sin(frame * 0.05); })));
    OpenPack();
    // Replaced before the load, so that the stream plays into this mixer.
    g_soundMixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::RealTime);
    ASSERT_TRUE(m_stream.Load(&m_pack, "tone.ogg"));
    m_stream.PlayLoopFrom(0, 0);
    int silent = 0;
    std::jthread device([&] {
        for (int i = 0; i < 50; ++i)
        {
            const std::vector<int> heard = Hear(2205);
            // A block of 2205 frames holds about 17 waves with a peak near 16000, so its maximum
            // stays below 10000 when nearly the whole block is missing.
            silent += *std::ranges::max_element(heard) < 10000;
            std::this_thread::sleep_for(std::chrono::milliseconds(10)); // five times as fast as real
        }
    });
    // The count is a plain int written by the other thread, so it may be read only after the join.
    device.join();
    EXPECT_EQ(silent, 0);
    m_stream.Release();
}

} // namespace
