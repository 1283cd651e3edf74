/*
 * Drives the music commands of the script and checks what sounds, what is recorded and how long
 * the story waits. Each piece is a flat tone of its own level, so the level that Run answers tells
 * which music is heard and how loud. Frame counts rest on 60 frames a second.
 */
#include "adv/command/CommandFixture.h"
#include "adv/scene/sound/Bgm.h"

namespace
{

class BgmCommands : public CommandFixture
{
protected:
    // Row numbers of the table that the constructor loads, so both must keep the same order.
    enum
    {
        Day,
        Night,
        Once
    };

    BgmCommands()
    {
        // The last column is a volume in percent. Once differs from the others by -1 in the third.
        LoadRows(g_gameTables.bgms, "Day\tDay\t0\t100\nNight\tNight\t0\t100\nOnce\tOnce\t-1\t100\n");
        g_persistentTables.bgmFlags.Resize(3);
        AddFlat("Day.wav", 4 * kSecond, 1000);
        AddFlat("Night.wav", 4 * kSecond, 4000);
        AddFlat("Once.wav", kSecond, 2000);
    }
};

} // namespace

TEST_F(BgmCommands, MusicThatPlaysIsNotBegunAnew)
{
    Call("PlayBGM", {Day, 80, 0, 100, 0});
    // The level 1000 at volume 80 gives 800. Thirty frames are about 500 ms, which the position
    // check below builds on.
    EXPECT_NEAR(Run(30), 800, 3);
    Call("PlayBGM", {Day, 100, 0, 100, 0});
    EXPECT_GT(g_currentBgm->GetPositionMs(), 400);
    // The second call left the recorded volume alone as well.
    EXPECT_EQ(Recorded(key::BgmVolume), 80);
    EXPECT_EQ(g_persistentTables.bgmFlags.Get(Day), 1);

    Call("BGMVolume", {0, 0});
    Call("PlayBGM", {Day, 100, 0, 100, 0}); // it could not be heard
    EXPECT_LT(g_currentBgm->GetPositionMs(), 20);
}

TEST_F(BgmCommands, MusicThatPlaysOnceIsNotRecorded)
{
    Call("PlayBGM", {Night, 100, 0, 100, 0});
    EXPECT_EQ(Call("GetBGM"), Night);
    Call("PlayBGMEx", {Once, 0, 100, 100, 0, 100, 0});
    EXPECT_EQ(Run(2), 2000);
    // Once is heard at its level of 2000, yet GetBGM names no music; its flag is set all the same.
    EXPECT_EQ(Call("GetBGM"), -1);
    EXPECT_EQ(g_persistentTables.bgmFlags.Get(Once), 1);
}

TEST_F(BgmCommands, ReplayOnlyRecords)
{
    g_bStateReplay = true;
    Call("PlayBGM", {Day, 70, 20, 90, 0});
    Call("BGMPan", {100, -50});
    Call("BGMSpeed", {100, 110});
    Call("SetBGMLoop", {100, 2000});
    // Changes the recorded number only; the volume, pan, speed and loop set before it must
    // survive.
    Call("ChangeBGM", {Night, 100});
    Call("WaitBGM", {100, 0});
    // No player was made, and WaitBGM left the story running.
    EXPECT_FALSE(g_currentBgm);
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    EXPECT_EQ(Recorded(key::BgmNumber), Night);
    EXPECT_EQ(Recorded(key::BgmVolume), 70);
    EXPECT_EQ(Recorded(key::BgmPan), -50);
    EXPECT_EQ(Recorded(key::BgmSpeed), 110);
    EXPECT_EQ(Recorded(key::BgmLoopStart), 100);
    EXPECT_EQ(Recorded(key::BgmLoopEnd), 2000);
    Call("StopBGM", {100, 1});
    EXPECT_EQ(Recorded(key::BgmNumber), -999);
    EXPECT_EQ(TakeWait(), WaitWord::Run);
}

TEST_F(BgmCommands, WaitsForAPlaceInTheMusicOrForItsEnd)
{
    Call("PlayBGM", {Day, 100, 0, 100, 0});
    const auto framesOfWait = [] {
        EXPECT_EQ(TakeWait(), WaitWord::Bgm);
        int frames = 0;
        // The limit of 1000 makes a wait without end fail instead of hanging the test.
        for (; !HasBgmWaitEnded() && frames < 1000; ++frames)
            Run(1);
        return frames;
    };
    // With 1 as second argument the place counts from the current position, so the same call takes
    // 30 frames twice.
    Call("WaitBGM", {500, 1});
    EXPECT_NEAR(framesOfWait(), 30, 1);
    Call("WaitBGM", {500, 1});
    EXPECT_NEAR(framesOfWait(), 30, 1);
    // The music lasts 4 s. From 1 s on, its end is 180 frames away; from the start, 3999 ms take
    // nearly all 240.
    for (const int never : {60000, 3999}) // until it comes round: the first time it is a second on its way
    {
        Call("WaitBGM", {never, 0});
        EXPECT_NEAR(framesOfWait(), never == 60000 ? 180 : 240, 2);
    }
    Call("PlayBGM", {Once, 100, 0, 100, 0});
    Call("WaitBGM", {60000, 0});
    EXPECT_NEAR(framesOfWait(), 60, 2); // until it has ended
    Call("PlayBGM", {Day, 100, 0, 100, 0});

    Call("StopBGM", {100, 1});
    Call("PlayBGM", {Night, 100, 0, 100, 0});
    // Night loops and would run into the limit, so 61 frames can only be the fade of Day that
    // StopBGM began.
    g_bgmWaitPosition = -1;
    EXPECT_NEAR(framesOfWait(), 61, 1); // of the old music alone
}

TEST_F(BgmCommands, ALoopThatEndsBeforeItsStartPlaysOnce)
{
    Call("PlayBGM", {Day, 100, 0, 100, 0});
    Call("SetBGMLoop", {-1, 0});
    Run(30);
    EXPECT_NEAR(g_currentBgm->GetPositionMs(), 500, 20);
    Call("WaitBGM", {60000, 0});
    TakeWait();
    EXPECT_FALSE(HasBgmWaitEnded());
    // 300 frames in all are 5 s, past the end of the 4 s file, so silence shows that it did not
    // loop.
    Run(270);
    EXPECT_TRUE(HasBgmWaitEnded());
    EXPECT_EQ(Run(1), 0);
}

TEST_F(BgmCommands, ACrossFadeTakesTheVolumeOfTheNewMusic)
{
    LoadRows(g_gameTables.bgms, "Day\tDay\t0\t100\nNight\tNight\t0\t50\nGone\tGone\t0\t10\n");
    Call("PlayBGM", {Day, 100, 0, 100, 0});
    Run(30);
    Call("ChangeBGM", {2, 50}); // there is no such file
    // Day plays on at full level, without a fade.
    EXPECT_EQ(Run(60), 1000);
    Call("ChangeBGM", {Night, 50});
    // 4000 at the row's 50 percent is 2000; with the volume of Day it would be 4000.
    EXPECT_NEAR(Run(60), 2000, 20);
}
