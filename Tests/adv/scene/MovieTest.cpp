/*
 * Checks movies in two roles: as the picture of a scene object, and on their own through
 * g_currentMovie, whose end HasMovieEnded reports. The fixture writes two clips into a folder, and
 * the tests advance game and mixer together by sixtieths of a second. The color on the screen then
 * tells how far a movie has come. The last test needs no movie and checks only the arithmetic of
 * FitInto.
 */
#include "adv/scene/Movie.h"

#include "adv/scene/action/ActionScene.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/sound/SoundFixture.h"
#include "sampledata/formats/MovieFile.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "ui/ObjectSlots.h"

namespace
{

constexpr int kFrameSamples = 735;

// A second of blue, then a second of red.
class MovieObjects : public ActionScene
{
protected:
    MovieObjects()
    {
        m_device.InitializeOnDemand();
        g_movieManager = std::make_unique<CVostrelMovieManager>(*g_surfaceManager);
        g_settings.bgmVolume = 32;
        sampledata::Movie movie{32, 24, 2, 1};
        movie.paint = [](int frame) { return std::vector<std::uint32_t>(32 * 24, frame == 0 ? 0xFF0000FF : kRed); };
        m_folder.Write("Clip.qmv", ToQmv(movie, QmvCodec::Zlib));
        // Clip.qmv was written before this and is silent; Flat.qmv has the same pictures and two
        // seconds of a constant 0.25.
        movie.sound.left.assign(2 * sampledata::kSoundRate, 0.25f);
        m_folder.Write("Flat.qmv", ToQmv(movie, QmvCodec::Zlib));
        g_contentPack = std::make_unique<CPack>();
        g_contentPack->OpenFolder(m_folder / "");
    }
    ~MovieObjects() override
    {
        // Objects go before the movie manager and the pack they draw on. The globals outlive the
        // test, so they are put back as well.
        g_objectManager->ReleaseAll();
        g_objectManager->FlushDeadObjects();
        g_movieManager.reset();
        g_contentPack.reset();
        g_settings = {};
        g_inputState = {};
    }

    // Answers the last sample that was heard.
    static float Run(int frames)
    {
        std::vector<float> out(2 * kFrameSamples);
        for (int i = 0; i < frames; ++i)
        {
            RunFrames(1);
            g_soundMixer->Mix(out);
        }
        return out.back();
    }

    static CMovie* Play(const std::string& name, int volume = 100, int startMs = 0, bool isSkippable = false)
    {
        CMovie* const movie = RegisterObject(std::make_unique<CMovie>(name, volume, startMs, isSkippable));
        g_currentMovie = movie;
        g_objectManager->FlushNewObjects();
        return movie;
    }

    TempFolder m_folder;
    CSoundDevice m_device;
};

TEST_F(MovieObjects, PlaysInsideAScene)
{
    CActionObject& clip = Add(PictureFile{"Clip.qmv"}, 10, 6, 0);
    EXPECT_EQ(FindRed(), Rect());
    Run(70);
    EXPECT_EQ(FindRed(), Rect(10, 6, 42, 30));
    EXPECT_FALSE(clip.IsBusy());
    // 128 of 256 halves the 32 x 24 picture about its center (26, 18), which leaves 16 x 12.
    clip.Zoom(0, 0, 128, 128);
    EXPECT_EQ(FindRed(), Rect(18, 12, 34, 24)) << "moved like any picture";
    Run(60);
    EXPECT_EQ(FindRed(), Rect()) << "from its start again";
}

TEST_F(MovieObjects, PlaysOnceAndKeepsItsEnd)
{
    CActionObject& clip = Add(PictureFile{"Clip.qmv"}, 0, 0, ActionAttribute::PlayOnce);
    EXPECT_TRUE(clip.IsPlayingOnce());
    // The clip lasts 120 frames, so 115 stop short of its end and 125 are past it. Nothing is
    // drawn in between: the end must show without a Draw.
    Run(115);
    EXPECT_TRUE(clip.IsPlayingOnce());
    Run(10);
    EXPECT_FALSE(clip.IsPlayingOnce()) << "though nobody has looked";
    Run(60);
    EXPECT_EQ(FindRed(), Rect(0, 0, 32, 24));

    CActionObject& skipped = Add(PictureFile{"Clip.qmv"}, 0, 0, ActionAttribute::PlayOnce);
    g_nSkipLevel = SkipLevel::Forced;
    Run(1);
    EXPECT_FALSE(skipped.IsPlayingOnce());
}

TEST_F(MovieObjects, MissingMoviesEndTheirObject)
{
    EXPECT_FALSE(RegisterObject(std::make_unique<CActionObject>(nullptr, 1, PictureFile{"None.qmv"}, 0, 0, 0)));
    EXPECT_FALSE(Play("None.qmv"));
    EXPECT_TRUE(HasMovieEnded());
}

// The volume of the music counts for movies too.
TEST_F(MovieObjects, EndsTheWaitWithItsLastPicture)
{
    g_settings.bgmVolume = 16;
    Play("Flat.qmv", 100, 500);
    // Volume 16 of 32 turns 0.25 into 0.125. From the start at 500 ms, 6 frames lead to 600
    // (blue), 60 more to 1600 (red) and 30 more to 2100, past the end at 2000.
    EXPECT_NEAR(Run(6), 0.125, 0.01);
    EXPECT_FALSE(HasMovieEnded());
    g_currentMovie->Draw(m_screen, 0, 0);
    EXPECT_EQ(m_screen.GetPixel(5, 5), 0xFF0000FF);
    Run(60);
    g_currentMovie->Draw(m_screen, 0, 0);
    EXPECT_EQ(m_screen.GetPixel(5, 5), kRed);
    EXPECT_FALSE(HasMovieEnded());
    Run(30);
    EXPECT_TRUE(HasMovieEnded());
}

TEST_F(MovieObjects, ThePlayerEndsIt)
{
    for (const bool isSkippable : {false, true})
    {
        Play("Clip.qmv", 100, 0, isSkippable);
        g_nSkipLevel = SkipLevel::Forced;
        EXPECT_EQ(HasMovieEnded(), isSkippable);
        g_nSkipLevel = SkipLevel::None;
    }
    Play("Clip.qmv");
    EXPECT_FALSE(HasMovieEnded());
    // The wheel ends even a movie that is not skippable.
    g_inputState.wheel = -1;
    EXPECT_TRUE(HasMovieEnded());
}

TEST(FitInto, KeepsTheShapeOfThePicture)
{
    // A 4:3 area showing 16:9 keeps its width and loses (960 - 720) / 2 = 120 rows above and
    // below. The reverse case gives up 160 columns on each side.
    EXPECT_EQ(FitInto({0, 0, 1280, 960}, 1280, 720), Rect(0, 120, 1280, 840));
    EXPECT_EQ(FitInto({0, 0, 1280, 720}, 640, 480), Rect(160, 0, 1120, 720));
    EXPECT_EQ(FitInto({10, 20, 650, 380}, 1920, 1080), Rect(10, 20, 650, 380));
}

} // namespace
