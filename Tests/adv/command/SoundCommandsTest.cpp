/*
 * Runs the script commands for sound through a fixture and compares the level that comes out with
 * flat test waves. Each wave has one constant level and levels add up, so a single number tells
 * which sounds are heard. Where a command begins a wait, a helper takes it and runs frames until
 * it has ended. Settings, input and the replay flag are globals that the tests change between
 * commands, so the order of the lines matters.
 */
#include "adv/command/CommandFixture.h"
#include "adv/scene/sound/SceneSound.h"
#include "adv/scene/sound/Voice.h"
#include "game/SceneSteps.h"
#include "game/ScriptWait.h"
#include "state/InputState.h"
#include "ui/SystemSounds.h"

namespace
{

class SoundCommands : public CommandFixture
{
protected:
    static constexpr int kWaves = 8000;
    static constexpr int kBell = 2000;

    SoundCommands()
    {
        g_settings.seVolume = g_settings.loopVoiceVolume = g_settings.systemSeVolume = 32;
        // Waves lasts 15 frames and Bell 30, so what is heard for longer must be repeating.
        // Silence occupies the voice without adding to the level.
        AddFlat("Waves.wav", kSecond / 4, kWaves);
        AddFlat("Bell.wav", kSecond / 2, kBell);
        AddFlat("Silence.wav", 2 * kSecond, 0);
    }

    // Frames until the wait that the last command began is over.
    static int CountWait(int word, bool (*hasEnded)())
    {
        EXPECT_EQ(TakeWait(), word);
        int frames = 0;
        // The bound turns a wait that never ends into a wrong count of 1000 instead of a hanging
        // test.
        for (Flush(); !hasEnded() && frames < 1000; ++frames)
            Run(1);
        return frames;
    }
};

} // namespace

TEST_F(SoundCommands, ATemporaryEffectIsWaitedForToItsEndUnlessThePlayerGoesOn)
{
    Call("PlaySE", {"Bell.ogg", 100, 0, 100, 1});
    EXPECT_EQ(Run(1), kBell);
    EXPECT_NEAR(CountWait(WaitWord::Se, HasSeWaitEnded), 30, 1);

    Call("WaitSystemSE", {2});
    Call("PlaySE", {"Bell", 100, 0, 100, 1});
    // Going on by the wheel ends the wait after 0 frames and also cuts the sound off.
    g_inputState.wheel = -1;
    EXPECT_EQ(CountWait(WaitWord::Se, HasSeWaitEnded), 0);
    EXPECT_EQ(Run(1), 0);
    g_inputState.wheel = 0;

    Call("PlaySE", {"Missing", 100, 0, 100, 1});
    EXPECT_EQ(CountWait(WaitWord::Se, HasSeWaitEnded), 0);

    // While skipping, neither the sound nor its wait begins.
    g_nSkipLevel = 1;
    Call("PlaySE", {"Bell", 100, 0, 100, 1});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    EXPECT_EQ(Run(1), 0);
}

TEST_F(SoundCommands, AnEffectWithAnIdRepeatsUntilOneThatPlaysOnceReplacesIt)
{
    Call("PlaySEFile", {3, "Waves", 100, 0, 100, 0});
    Call("PlaySEFile", {3, "Bell", 100, 0, 100, 0});
    EXPECT_EQ(Run(100), kWaves);
    EXPECT_EQ(Call("IsSE", {3}), 1);

    // The final 1 means play once. That takes the place of the repeating effect but leaves no
    // record, so the volume command finds nothing to change.
    Call("PlaySEFile", {3, "Bell", 100, 0, 100, 1});
    EXPECT_EQ(Call("IsSE", {3}), 0);
    Call("SEVolume", {3, 0, 0});
    EXPECT_EQ(Run(10), kBell) << "only what is recorded can be changed";
    EXPECT_EQ(Run(30), 0);
}

TEST_F(SoundCommands, FadesAreWaitedForAndOutliveTheirRecord)
{
    Call("PlaySEFileEx", {0, "Waves", 50, 100, 0, 0, 100, 0});
    Call("WaitSE", {0});
    EXPECT_EQ(CountWait(WaitWord::Se, HasSeWaitEnded), 30);
    // Times are hundredths of a second: 100 is 60 frames, so after 30 the fade is half done and
    // the wait has 30 to go, though the record is gone at once.
    Call("StopSE", {0, 100, 1});
    EXPECT_EQ(Call("IsSE", {0}), 0);
    EXPECT_THAT(Run(30), testing::AllOf(testing::Gt(0), testing::Lt(kWaves)));
    EXPECT_EQ(CountWait(WaitWord::Se, HasSeWaitEnded), 30);

    Call("PlayLoopVoice", {2, "Waves", 100, 0, 100});
    Call("StopLoopVoice", {5, 50, 1});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    Call("StopLoopVoice", {-1, 50, 1});
    EXPECT_EQ(CountWait(WaitWord::LoopVoice, HasLoopVoiceWaitEnded), 30);
    EXPECT_EQ(Run(1), 0);
}

TEST_F(SoundCommands, StoppingAllReachesTemporaryEffectsOnlyBelowMinusOne)
{
    const struct
    {
        const char* command;
        int id;
        // Waves has an id and Bell has none, so the level left over shows which of them the
        // command reached.
        int heard;
    } cases[] = {{"StopSE", 1, kWaves + kBell},
                 {"StopSE", -1, kBell},
                 {"StopSE", -2, 0},
                 {"DelTemporarySE", 0, kBell},
                 {"DelTemporarySE", -1, kWaves}};
    for (const auto& [command, id, heard] : cases)
    {
        Call("PlaySEFile", {0, "Waves", 100, 0, 100, 0});
        Call("PlaySE", {"Bell", 100, 0, 100, 0});
        Call(command, {id});
        EXPECT_EQ(Run(3), heard) << command << id;
        Call("StopSE", {-2});
        Run(3);
    }
}

TEST_F(SoundCommands, EffectsStepBackForAnyVoiceLoopVoicesOnlyForTheirOwn)
{
    g_settings.voiceLowersSe = 1;
    Call("PlaySEFile", {0, "Waves", 100, 0, 100, 0});
    Call("PlayLoopVoice", {2, "Bell", 100, 0, 100});
    const auto heard = [] {
        // Packs two volumes into one value, x for the effect and y for the loop voice of character
        // 2, after 33 frames for them to settle. Full volume is 256.
        return Run(33), Point{g_ses.Find(0)->GetHeardVolume(), g_loopVoices.Find(2)->GetHeardVolume()};
    };
    SpeakLine("Silence", 1, 100, 0, 100, false);
    EXPECT_EQ(heard(), (Point{128, 256}));
    g_settings.voiceLowersSe = 0;
    SpeakLine("Silence", 2, 100, 0, 100, false);
    EXPECT_EQ(heard(), (Point{256, 0}));
    EXPECT_EQ(Run(1), kWaves);
    StopCurrentVoice();
    EXPECT_EQ(heard(), (Point{256, 256}));
    g_currentMenuType = MenuType::Backlog;
    EXPECT_EQ(heard(), (Point{256, 0}));
}

TEST_F(SoundCommands, AVoiceThatThePlayerHasTurnedOffHumsNothing)
{
    LoadRows(g_gameTables.voiceCharacters, "On\t0\t-1\t0\nOff\t0\t0\t0\n");
    g_persistentTables.Reset();
    // Of the two rows only that of character 1 names switch 0; character 0 has -1 there and 99 has
    // no row, so those two hum and their levels add up.
    g_persistentTables.voiceSwitches.Set(0, 0);
    for (const int character : {0, 1, 99})
    {
        Call("PlayLoopVoice", {character, "Bell", 100, 0, 100});
        EXPECT_EQ(Call("IsLoopVoice", {character}), character != 1);
    }
    EXPECT_EQ(Run(2), 2 * kBell);
}

TEST_F(SoundCommands, AReplayOnlyRecordsAndTheRecordsBringBothKindsBack)
{
    g_bStateReplay = true;
    Call("PlaySEFileEx", {0, "Waves", 500, 20, 0, 0, 100, 0});
    // The record brings back the target 100 and not the way there: a fade of 500 would take 300
    // frames, yet the level is full 75 frames after the rebuilding.
    Call("SEVolume", {0, 500, 100});
    Call("PlaySEFile", {1, "Waves", 100, 0, 100, 1});
    Call("PlaySE", {"Waves", 100, 0, 100, 1});
    Call("PlayLoopVoice", {2, "Bell", 100, 0, 100});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    EXPECT_EQ(Run(2), 0);

    g_bStateReplay = false;
    RebuildSceneSounds();
    EXPECT_LT(Run(15), kWaves);
    EXPECT_EQ(Run(60), kWaves + kBell);
    FadeOutSceneSounds({.duration = 50, .fadeSounds = true});
    EXPECT_GT(Run(10), 0);
    EXPECT_EQ(Run(22), 0);
}

TEST_F(SoundCommands, ScriptsPlayStopAndWaitForTheSoundsOfMenus)
{
    g_systemSounds[SystemSe::Save] = LoadWaveShared("Bell.wav");
    // Only Save is given a wave here, and the other two numbers must pass without effect. The plus
    // makes an int of it, as the braces need a single type.
    for (const int number : {-1, 9, +SystemSe::Save})
        Call("PlaySystemSE", {number});
    Call("StopSystemSE", {SystemSe::Cursor});
    Call("WaitSystemSE", {SystemSe::Save});
    EXPECT_NEAR(CountWait(WaitWord::SystemSe, HasSystemSeEnded), 30, 1);
    Call("PlaySystemSE", {SystemSe::Save});
    EXPECT_EQ(Run(1), kBell);
    Call("StopSystemSE", {-1});
    EXPECT_EQ(Run(1), 0);
    ReleaseSystemSounds();
}
