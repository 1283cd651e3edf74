/*
 * Speaks short test sounds through SpeakLine and checks what becomes of g_currentVoice,
 * g_voiceGauge and g_keptVoices. Run moves the game on by frames, sixty to a second, and returns
 * the level that is heard, so a number tells which voices are sounding. Settings and state are put
 * in place before a line is spoken, because the gauge is decided when the line starts.
 */
#include "adv/scene/sound/Voice.h"

#include "adv/scene/SceneSounds.h"
#include "adv/scene/message/TimeGauge.h"

namespace
{

class VoiceTest : public SceneSounds
{
protected:
    VoiceTest()
    {
        AddFlat("Low.wav", kSecond, 1000);
        AddFlat("High.wav", kSecond, 4000);
    }
};

} // namespace

TEST_F(VoiceTest, EndsWithItsSoundAndKnowsHowFarItIs)
{
    SpeakLine("Low.ogg", 3, 100, 0, 100, false);
    EXPECT_EQ(g_currentVoice->GetLength(), 1000);
    EXPECT_EQ(Run(30), 1000);
    EXPECT_NEAR(g_currentVoice->GetPosition(), 500, 20);
    // From 800 of 1000 milliseconds 12 frames are left, so the 15 below go past the end.
    g_currentVoice->Seek(800);
    EXPECT_NEAR(g_currentVoice->GetPosition(), 800, 20);
    Run(15);
    EXPECT_FALSE(g_currentVoice);

    SpeakLine("NoSuchLine", 3, 100, 0, 100, false);
    EXPECT_FALSE(g_currentVoice);
}

TEST_F(VoiceTest, HasItsGaugeFromTheStartOrNotAtAll)
{
    g_settings.voiceGauge = 0;
    SpeakLine("Low", 3, 100, 0, 100, false);
    Run(2);
    g_settings.voiceGauge = 1;
    Run(2);
    EXPECT_FALSE(g_voiceGauge) << "switched on in the middle of the line";

    // The state counts at the moment of SpeakLine: it is back at Play before the first frame runs,
    // and still no gauge appears.
    g_nControllerState = ControllerState::Menu;
    SpeakLine("Low", 3, 100, 0, 100, false);
    g_nControllerState = ControllerState::Play;
    Run(2);
    EXPECT_FALSE(g_voiceGauge) << "a line of a menu";

    SpeakLine("NoSuchLine", 3, 100, 0, 100, false);
    EXPECT_FALSE(g_voiceGauge);
    SpeakLine("Low", 3, 100, 0, 100, false);
    EXPECT_TRUE(g_voiceGauge);
    Run(100);
    EXPECT_FALSE(g_voiceGauge);
}

TEST_F(VoiceTest, FadesOnceThenIsGone)
{
    SpeakLine("Low", 3, 100, 0, 100, false);
    Run(1);
    const TObjectPointer<CVoice> voice = g_currentVoice;
    voice->FadeOut(20);
    EXPECT_NEAR(Run(6), 500, 90);
    // A second fade does not replace the first. Only 13 frames have run by the check, so the
    // one-second sound cannot have ended by itself.
    voice->FadeOut(2000);
    Run(6);
    EXPECT_FALSE(voice);
}

TEST_F(VoiceTest, KeptOnesGoOnUntilTheNextOtherOneEnds)
{
    SpeakLine("Low", 3, 100, 0, 100, true);
    const TObjectPointer<CVoice> kept = g_currentVoice;
    EXPECT_EQ(Run(2), 1000);
    SpeakLine("High", 4, 100, 0, 100, false);
    // 1000 + 4000: both are heard. The kept one has played 42 frames, or 700 milliseconds, so its
    // silence after Release is not its natural end.
    EXPECT_EQ(Run(40), 5000);
    g_currentVoice->Release();
    EXPECT_FALSE(kept);
    EXPECT_TRUE(g_keptVoices.empty());
    EXPECT_EQ(Run(2), 0);
}

TEST_F(VoiceTest, TimesAreThoseOfTheRecordedLine)
{
    m_folder.Write("Hum.wav",
                   sampledata::ToWave(MakeSound(2 * kSecond, [](int frame) { return 0.3 * std::sin(frame * 0.03); })));
    AddFlat("Low.wav", kSecond, 1000);
    g_settings.voiceSpeed = 10; // twice as fast
    SpeakLine("Hum", 3, 100, 0, 100, false);
    EXPECT_NEAR(g_currentVoice->GetLength(), 2000, 40);
    // 30 frames are 500 milliseconds, which at double speed cover 1000 of the recording.
    Run(30);
    EXPECT_NEAR(g_currentVoice->GetPosition(), 1000, 40);
    g_currentVoice->Seek(1500);
    EXPECT_NEAR(g_currentVoice->GetPosition(), 1500, 40);
}

TEST_F(VoiceTest, ThePlayerDecidesWhoIsHeard)
{
    // The third column is the index of the character's switch, and -1 means that there is none.
    // Bert's switch 2 is turned off below.
    LoadRows(g_gameTables.voiceCharacters, "Anna\t0\t-1\t0\nBert\t0\t2\t0\n");
    g_persistentTables.voiceSwitches.Resize(3, 1);
    g_persistentTables.voiceSwitches.Set(2, 0);
    EXPECT_TRUE(IsVoiceWanted(0));
    EXPECT_FALSE(IsVoiceWanted(1));
    EXPECT_TRUE(IsVoiceWanted(-1));
    g_nSkipLevel = 3;
    EXPECT_TRUE(IsVoiceWanted(0));
    g_settings.noVoiceWhileSkipping = 1;
    EXPECT_FALSE(IsVoiceWanted(0));
}
