/*
 * Plays flat sounds as background music and reads the level of the mix, so that volume, fades and
 * overlaps become plain numbers. Each piece has its own level, which tells who is heard: a sum
 * means that two sound together. Run lets frames pass and answers with the level reached;
 * g_currentBgm is the piece that orders apply to, while one that fades out sounds on without it.
 */
#include "adv/scene/sound/Bgm.h"

#include "adv/scene/SceneSounds.h"
#include "adv/scene/sound/Voice.h"

namespace
{

class BgmTest : public SceneSounds
{
protected:
    // The values are row numbers of the table below and have to keep its order.
    enum
    {
        Day,
        Night,
        Other,
        Once,
        Missing
    };

    BgmTest()
    {
        LoadRows(g_gameTables.bgms, "Day.ogg\tDay\t100\t100\n"
                                    "Night.ogg\tNight\t100\t100\n"
                                    "Other.ogg\tOther\t200\t50\n"
                                    "Once.ogg\tOnce\t-1\t100\n"
                                    "Missing.ogg\tMissing\t0\t100\n");
        AddFlat("Day.wav", 3 * kSecond, 1000);
        AddFlat("Night.wav", 3 * kSecond, 4000);
        AddFlat("Other.wav", 3 * kSecond, 8000);
        AddFlat("Once.wav", kSecond / 2, 2000);
    }
};

} // namespace

TEST_F(BgmTest, IsAsLoudAsItsRowThePlayerAndTheScriptSay)
{
    PlayBgm(Day, 100, 0, 100, 0);
    EXPECT_EQ(Run(2), 1000);
    g_settings.bgmVolume = 16;
    EXPECT_NEAR(Run(2), 500, 2);
    PlayBgm(Other, 50, 0, 100, 0);
    // From 8000, the row takes half, the script half and the player's setting half, which leaves
    // 1000.
    EXPECT_NEAR(Run(2), 1000, 5);
    PlayBgm(Other, 50, 100, 100, 0); // all on the right
    EXPECT_EQ(Run(2), 0);
}

TEST_F(BgmTest, FadesOverFramesAndAtOnceWhileSkipping)
{
    PlayBgmFadeIn(Day, 100, 100, 0, 0, 100, 0); // a second
    // The fade lasts 60 frames, so about half of 1000 is reached after 31.
    EXPECT_NEAR(Run(31), 500, 20);
    EXPECT_EQ(Run(31), 1000);
    SetBgmVolume(0x20000 + 100, 50); // the curve does not count
    EXPECT_NEAR(Run(30), 750, 20);
    g_nSkipLevel = SkipLevel::Forced;
    // Skipping cuts the fade short: it is at its end, 50 percent, instead of a little past 750.
    EXPECT_NEAR(Run(2), 500, 2);
    PlayBgmFadeIn(Day, 100, 100, 0, 0, 100, 0);
    EXPECT_EQ(Run(2), 1000);
}

TEST_F(BgmTest, MakesRoomForVoices)
{
    PlayBgm(Day, 100, 0, 100, 0);
    // The voice is silent, so the level measured is that of the music alone.
    AddFlat("Line.wav", 2 * kSecond, 0);
    SpeakLine("Line", -1, 100, 0, 100, false);
    // The music sinks to half its volume in roughly 34 frames, and takes as long to come back.
    EXPECT_NEAR(Run(17), 750, 50);
    EXPECT_NEAR(Run(20), 500, 2);
    g_currentVoice->Release();
    EXPECT_EQ(Run(34), 1000);
}

TEST_F(BgmTest, OldMusicFadesBesideTheNewOne)
{
    PlayBgm(Day, 100, 0, 100, 0);
    Run(1);
    FadeOutBgm(100);
    EXPECT_FALSE(g_currentBgm);
    PlayBgm(Night, 100, 0, 100, 0);
    // Halfway through the fade the old piece still gives 500 beside the 4000 of the new one.
    EXPECT_NEAR(Run(30), 4500, 100);
    EXPECT_TRUE(IsBgmFadingOut());
    EXPECT_EQ(Run(32), 4000);
    EXPECT_FALSE(IsBgmFadingOut());
    StopBgm();
    EXPECT_EQ(Run(2), 0);
}

TEST_F(BgmTest, MissingMusicIsSilence)
{
    PlayBgm(Day, 100, 0, 100, 0);
    // The braces make the enumerator an int, as the list needs one type. Missing has a row but no
    // sound, the other two have no row.
    for (const int number : {int{Missing}, -1, 99})
    {
        PlayBgm(number, 100, 0, 100, 0);
        EXPECT_FALSE(g_currentBgm);
        // With nothing playing, fading and restarting have to do nothing.
        FadeOutBgm(10);
        RestartBgm();
        EXPECT_EQ(Run(2), 0);
    }
}

TEST_F(BgmTest, CrossFadesToMusicThatRepeatsFromTheSamePlace)
{
    PlayBgm(Day, 100, 0, 100, 0);
    Run(30);
    for (const int number : {int{Other}, int{Missing}, -1})
        g_currentBgm->CrossFade(number, 10);
    // None of the three can take over: one repeats from another place, one has no sound, one no
    // row. The old piece goes on at full level.
    EXPECT_EQ(Run(30), 1000);
    EXPECT_EQ(g_currentBgm->GetNumber(), Day);

    g_currentBgm->CrossFade(Night, 100);
    // Six frames of delay and 30 of 60 frames of fading lead halfway from 1000 to 4000.
    EXPECT_NEAR(Run(36), 2500, 200); // it begins a tenth of a second later
    EXPECT_EQ(Run(40), 4000);
    EXPECT_EQ(g_currentBgm->GetNumber(), Night);
    // The new piece goes on from where the old one was: 30 + 30 + 36 + 40 = 136 frames since the
    // start.
    EXPECT_NEAR(g_currentBgm->GetPositionMs(), 136 * 1000 / 60, 10);
}

TEST_F(BgmTest, RepeatsItsLoopOrPlaysOnce)
{
    PlayBgm(Day, 100, 0, 100, 2500);
    Run(40);
    // Started at 2500, the music gets 667 ms further, passes its end at 3000 and is at about 167.
    EXPECT_NEAR(g_currentBgm->GetPositionMs(), 150, 50);
    PauseBgm();
    // Pausing twice still needs just one resume, and the position stands still meanwhile: 167 +
    // 167 = 334.
    PauseBgm();
    EXPECT_EQ(Run(10), 0);
    ResumeBgm();
    Run(10);
    EXPECT_NEAR(g_currentBgm->GetPositionMs(), 310, 60);

    PlayBgm(Once, 100, 0, 100, 0);
    Run(130);
    // The piece lasts 30 frames and doesn't repeat. It remains the current one, though it has
    // stopped.
    EXPECT_FALSE(g_currentBgm->IsPlaying());
    EXPECT_EQ(Run(1), 0);
}
