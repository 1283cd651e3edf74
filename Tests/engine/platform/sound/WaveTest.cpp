/*
 * Writes small sounds into a folder, loads them through a pack and compares the samples that
 * Hear() returns. Most of the sounds hold one repeated value, so a volume shows up as a factor and
 * sounds playing together as a sum. A sound given to the background loader stays queued until
 * StartIfPending() sets the worker going or a first use loads it on the spot. Tests that change
 * the content listener, the global manager or g_loadsBesideGame put them back before they end,
 * because later tests share them.
 */
#include "engine/platform/sound/Wave.h"

#include "engine/platform/file/ContentListener.h"
#include "engine/platform/sound/SoundFixture.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "host/dialog/Dialogs.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

namespace
{

using sampledata::Bytes;
using sampledata::ToOgg;
using sampledata::ToWave;
using testing::Each;
using testing::ElementsAre;

class WaveTest : public SoundFixture
{
protected:
    // A sound of so many bytes, all of one value.
    void AddFlat(const std::string& name, int bytes, int value)
    {
        // A sample takes two bytes, so 1000 bytes make 500 frames. MakeSound() works with
        // fractions of full scale; dividing by 32767 lets Hear() give back the plain value.
        m_folder.Write(name, ToWave(MakeSound(bytes / 2, [&](int) { return value / 32767.0; })));
    }
};

TEST_F(WaveTest, VolumesAndPansAreHundredthsOfADecibel)
{
    // A volume is a fraction of 256: 128 is half, and 20 * log10(0.5) = -6.02 dB gives -602. Zero
    // and less end at the floor of -10000, 256 and more at 0.
    const int volumes[][2] = {{0, -10000}, {-5, -10000}, {1, -4816}, {128, -602}, {255, -3}, {256, 0}, {300, 0}};
    for (const auto& [volume, decibels] : volumes)
        EXPECT_EQ(VolumeToDecibels(volume), decibels) << volume;
    // What counts is the distance to 256: 128 leaves 128 / 256, hence 602, and 255 leaves 1 / 256,
    // hence 4816. The sign of the pan is kept.
    const int pans[][2] = {{0, 0}, {-256, -10000}, {-999, -10000}, {256, 10000}, {128, 602}, {-128, -602}, {255, 4816}};
    for (const auto& [pan, decibels] : pans)
        EXPECT_EQ(PanToDecibels(pan), decibels) << pan;
}

TEST_F(WaveTest, OneSoundOverlapsItself)
{
    AddFlat("knock.wav", 2000, 300);
    CWaveManager manager(1 << 20);
    const auto first = manager.Load(OpenPack(), "knock.wav");
    const auto second = manager.Load(&m_pack, "knock.wav");
    ASSERT_TRUE(first && second);
    first->Play();
    EXPECT_THAT(Hear(2), Each(300));
    second->SetVolume(128);
    second->Play();
    // 300 from the first plus 300 * 128 / 256 = 150 from the second. Loading a name twice gives
    // two waves with their own volume and position.
    EXPECT_THAT(Hear(500), Each(450));
    first->Stop();
    Hear(300); // fades out
    EXPECT_FALSE(first->IsPlaying());
    EXPECT_THAT(Hear(10), Each(150));
    EXPECT_TRUE(second->IsPlaying());
    // The second has played 500 + 300 + 10 = 810 of its 1000 frames, so these 500 run past its
    // end.
    Hear(500);
    EXPECT_FALSE(second->IsPlaying());
}

TEST_F(WaveTest, MasterVolumeAlsoHoldsForLaterSounds)
{
    AddFlat("knock.wav", 200'000, 600);
    // Set before the wave exists, and still applied to it: 600 * 128 / 256 = 300.
    SetMasterVolume(128);
    CWave wave;
    ASSERT_TRUE(wave.LoadFromPack(OpenPack(), "knock.wav"));
    wave.Play();
    EXPECT_THAT(Hear(5), Each(300));
    SetMasterVolume(0);
    // The change to silence gets some frames to take hold. The sound has 100'000 frames, so it is
    // far from its end and must still count as playing.
    Hear(1000);
    EXPECT_THAT(Hear(5), Each(0));
    EXPECT_TRUE(wave.IsPlaying());
}

TEST_F(WaveTest, LipsFollowTheSampleThatIsHeard)
{
    // The level is the current sample with its two bytes swapped: 0x0100 reads as 0x0001 and
    // 0x0203 as 0x0302. The value changes at frame 50, which shows the position that was used.
    m_folder.Write("voice.wav",
                   ToWave(MakeSound(100, [](int frame) { return frame < 50 ? 0x0100 / 32767.0 : 0x0203 / 32767.0; })));
    CWave wave;
    EXPECT_EQ(wave.GetLevel(), 0);
    ASSERT_TRUE(wave.LoadFromPack(OpenPack(), "voice.wav"));
    wave.Play();
    // Nothing has been heard yet, so this is the level of the very first frame.
    EXPECT_EQ(wave.GetLevel(), 0x0001);
    Hear(60);
    EXPECT_EQ(wave.GetLevel(), 0x0302);
}

TEST_F(WaveTest, WithoutADeviceEverythingIsSilentAndGoesOn)
{
    AddFlat("knock.wav", 2000, 300);
    OpenPack();
    // From here on loading still tells a missing file from a present one, but playing has no
    // effect, and the queries answer false or 0 even after SetFrequency(100).
    m_device.Release();
    CWaveManager manager(1 << 20);
    EXPECT_FALSE(manager.Load(&m_pack, "missing.wav"));
    const auto wave = manager.Load(&m_pack, "knock.wav");
    ASSERT_TRUE(wave);
    SetMasterVolume(100);
    wave->Play();
    wave->SetVolume(3);
    wave->SetFrequency(100);
    wave->Resume();
    EXPECT_FALSE(wave->IsPlaying());
    EXPECT_EQ(wave->GetFrequency(), 0);
    EXPECT_EQ(wave->GetLevel(), 0);
}

TEST_F(WaveTest, TheDevicePlaysOrSaysWhyNot)
{
    AddFlat("knock.wav", 4000, 300);
    ASSERT_TRUE(m_device.Initialize());
    CWave wave;
    ASSERT_TRUE(wave.LoadFromPack(OpenPack(), "knock.wav"));
    wave.Play();
    // Plays in real time. The loop gives up after about 200 * 10 ms = 2 s, so a device that gets
    // stuck fails the test instead of hanging it.
    for (int i = 0; i < 200 && wave.IsPlaying(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_FALSE(wave.IsPlaying());
    wave.Release();

    const std::string driver = getenv("SDL_AUDIODRIVER");
    setenv("SDL_AUDIODRIVER", "nothing", 1);
    // The answer has to be queued first, because Initialize() shows its message box before it
    // returns false.
    host::AnswerNextMessageBox(host::Answer::Ok);
    EXPECT_FALSE(m_device.Initialize());
    EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre(testing::HasSubstr("DirectSoundの初期化に失敗しました")));
    EXPECT_FALSE(g_soundMixer);
    setenv("SDL_AUDIODRIVER", driver.c_str(), 1);
}

TEST_F(WaveTest, TheCacheKeepsWhatWasUsedLast)
{
    for (const char* name : {"a.wav", "b.wav", "c.wav", "d.wav"})
        AddFlat(name, 1000, 100);
    AddFlat("long.wav", 3000, 100);
    OpenPack();
    // Each wave is dropped as soon as it is loaded, so only the cache keeps it. Four sounds of
    // 1000 bytes exceed 3000, and the fourth pushes out the first.
    CWaveManager manager(3000);
    for (const char* name : {"a.wav", "b.wav", "c.wav", "d.wav", "long.wav"})
        EXPECT_TRUE(manager.Load(&m_pack, name));

    // Only what is kept still plays when the files are gone. "a" was the oldest, "long" too long to keep.
    std::filesystem::remove_all(m_folder / "");
    std::vector<std::string> kept;
    for (const char* name : {"a.wav", "b.wav", "c.wav", "d.wav", "long.wav"})
    {
        if (const auto wave = manager.Load(&m_pack, name))
            kept.push_back(name);
    }
    EXPECT_THAT(kept, ElementsAre("b.wav", "c.wav", "d.wav"));

    const auto held = manager.Load(&m_pack, "b.wav");
    // The manager forgets the sound, and without its file it cannot be loaded again. Whoever holds
    // a wave can still play it.
    manager.ReleaseAll();
    EXPECT_FALSE(manager.Load(&m_pack, "b.wav"));
    held->Play();
    EXPECT_THAT(Hear(3), Each(100));
}

TEST_F(WaveTest, AQueuedSoundIsReadyWhenItIsNeeded)
{
    AddFlat("a.wav", 1000, 100);
    AddFlat("b.wav", 1000, 200);
    CWaveManager manager(1 << 20);
    // With true as the last argument the sound is only queued, and Load() succeeds before anything
    // has been read.
    const auto played = manager.Load(OpenPack(), "a.wav", 10, true);
    const auto waiting = manager.Load(&m_pack, "b.wav", 10, true);
    EXPECT_EQ(manager.GetLoader().GetCount(), 2u);
    played->SetVolume(128);
    played->Play(); // loads it here
    EXPECT_EQ(manager.GetLoader().GetCount(), 1u);
    EXPECT_THAT(Hear(3), Each(50));

    manager.GetLoader().StartIfPending();
    // Waits for the worker, so that the files can go. That Play() works afterwards proves that it
    // reads nothing more.
    waiting->WaitLoaded();
    std::filesystem::remove_all(m_folder / "");
    waiting->Play();
    // 200 from this sound plus the 50 of the first, which is only a few frames into its 500.
    EXPECT_THAT(Hear(3), Each(250));
}

TEST_F(WaveTest, WhoeverPlaysDoesNotWaitLongForALoaderThatHasLostTheProcessor)
{
    // The listener captures nothing and runs on the loader's thread too, so what it shares with
    // the test is static.
    static const std::thread::id s_mainThread = std::this_thread::get_id();
    static CEvent s_hasBegun(false);
    static CEvent s_goesOn(false);
    static std::atomic<bool> s_hasEnded;
    s_hasBegun.Reset();
    s_goesOn.Reset();
    s_hasEnded = false;
    g_contentListener = [](const std::string&) {
        if (std::this_thread::get_id() == s_mainThread)
            return;
        s_hasBegun.Set();
        // Holds the worker in the middle of its load. The limit keeps a failed test from blocking
        // for ever.
        s_goesOn.Wait(10'000);
        s_hasEnded = true;
    };
    AddFlat("a.wav", 2000, 300);
    CWaveManager manager(1 << 20);
    const auto later = manager.Load(OpenPack(), "a.wav", 10, true);
    manager.GetLoader().StartIfPending();
    s_hasBegun.Wait();

    g_loadsBesideGame = true;
    const auto now = manager.Load(&m_pack, "a.wav");
    EXPECT_FALSE(s_hasEnded);
    ASSERT_TRUE(now);
    now->Play();
    EXPECT_THAT(Hear(2), Each(300));
    now->Stop();
    Hear(300); // fades out
    // This is the very sound that the worker is still stuck in, and it must be heard all the same.
    later->Play();
    EXPECT_FALSE(s_hasEnded);
    EXPECT_THAT(Hear(2), Each(300));
    // Flush() waits for a load that has begun only while this flag is off. The worker must be
    // released before that wait, and the listener may go only after it.
    g_loadsBesideGame = false;
    s_goesOn.Set();
    manager.GetLoader().Flush();
    g_contentListener = nullptr;
}

TEST_F(WaveTest, ASoundThatFailedInTheBackgroundIsTriedAgain)
{
    m_folder.Write("broken.ogg", "this is no sound");
    AddFlat("broken.wav", 1000, 100);
    g_waveManager = std::make_unique<CWaveManager>(1 << 20);
    g_contentPack = std::make_unique<CPack>();
    ASSERT_TRUE(g_contentPack->OpenFolder(m_folder / ""));
    // Queued, so the bad content is not noticed until Play() loads it. The failure leaves a silent
    // wave.
    const auto silent = LoadWaveShared("broken.ogg", 10, true);
    silent->Play();
    EXPECT_FALSE(silent->IsPlaying());

    // The given ending does not matter. The Ogg file is there but cannot be decoded, so the result
    // is the WAV file with its 100.
    const auto wave = LoadSoundOggOrWav("broken.mid");
    ASSERT_TRUE(wave);
    wave->Play();
    EXPECT_THAT(Hear(3), Each(100));
    EXPECT_FALSE(LoadSoundOggOrWav("missing"));
    g_waveManager = nullptr;
    g_contentPack = nullptr;
}

// On a busy processor the player would wait for minutes until the game has ended.
TEST_F(WaveTest, TheEndDoesNotWaitForALongSong)
{
    m_folder.Write("song.ogg", ToOgg(MakeSound(60 * 44100, [](int frame) { return std::sin(frame * 0.05) / 2; })));
    auto manager = std::make_unique<CWaveManager>(1 << 20);
    const auto song = manager->Load(OpenPack(), "song.ogg", 10, true);
    manager->GetLoader().StartIfPending();
    // The worker must have begun, or the end of the manager would merely drop a queued sound. A
    // minute of music, 2'646'000 frames, keeps it decoding long enough.
    while (song->GetData()->GetLoadState() == LoadState::Queued)
        std::this_thread::yield();
    manager = nullptr;
    EXPECT_TRUE(song->GetData()->HasLoadFailed());
}

TEST_F(WaveTest, TellsItsSizeBeforeItIsLoaded)
{
    AddFlat("a.wav", 1000, 100);
    m_folder.Write("b.ogg", ToOgg(MakeSound(3000, [](int) { return 0.1; })));
    m_folder.Write("c.ogg", "no sound");
    OpenPack();
    EXPECT_EQ(CWave::GetDecodedSize(&m_pack, "a.wav"), 1000u);
    // 3000 frames of two bytes, whatever the size of the compressed file. Broken and missing files
    // both give 0.
    EXPECT_EQ(CWave::GetDecodedSize(&m_pack, "b.ogg"), 6000u);
    EXPECT_EQ(CWave::GetDecodedSize(&m_pack, "c.ogg"), 0u);
    EXPECT_EQ(CWave::GetDecodedSize(&m_pack, "d.ogg"), 0u);
}

} // namespace
