/*
 * Drives the PlayMovie command and judges it by two traces: whether a current movie exists and
 * which wait word the script is left with. The constructor writes one small movie into the content
 * folder before the movie manager is made, so a refusal comes from the player's settings, the skip
 * level or a replay and not from a missing file.
 */
#include "adv/command/CommandFixture.h"
#include "adv/command/SceneCommands.h"
#include "adv/scene/Movie.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "sampledata/formats/MovieFile.h"
#include "ui/ObjectSlots.h"

namespace
{

// Runs while globals are initialised, before a test can call the command.
const bool g_isSignedUp = (AddMovieCommands(), true);

class MovieCommands : public CommandFixture
{
protected:
    MovieCommands()
    {
        sampledata::Movie movie{16, 16, 10, 10};
        movie.paint = [](int) { return std::vector<std::uint32_t>(16 * 16, 0xFF405060); };
        m_folder.Write("Clip.qmv", ToQmv(movie, QmvCodec::Zlib));
        g_contentPack->OpenFolder(m_folder / "");
        g_movieManager = std::make_unique<CVostrelMovieManager>(*g_surfaceManager);
    }
    ~MovieCommands() override
    {
        g_objectManager.reset();
        g_movieManager.reset();
    }

    // Whether the command showed the movie and let the script wait for it.
    bool Plays(int isSkippable = 0)
    {
        Call("PlayMovie", {"Clip.qmv", 100, 0, isSkippable});
        const bool plays = static_cast<bool>(g_currentMovie);
        EXPECT_EQ(TakeWait(), plays ? WaitWord::Movie : WaitWord::Run);
        if (plays)
            g_currentMovie->Release();
        // Read before the release, so the answer does not depend on what the release does to the
        // pointer.
        return plays;
    }
};

} // namespace

TEST_F(MovieCommands, MoviesAreLeftOutWhereNobodyWantsThem)
{
    EXPECT_TRUE(Plays());
    g_nSkipLevel = SkipLevel::Forced;
    EXPECT_TRUE(Plays());
    EXPECT_FALSE(Plays(1));
    g_nSkipLevel = SkipLevel::None;
    g_settings.moviePlayer = 1;
    EXPECT_TRUE(Plays(1));
    g_settings.moviePlayer = 2;
    EXPECT_FALSE(Plays());
}

TEST_F(MovieCommands, ReplaysPassThemOrEndThere)
{
    g_bStateReplay = true;
    EXPECT_FALSE(Plays());
    EXPECT_TRUE(g_bStateReplay);
    g_persistentTables.systemValues.Resize(12);
    g_persistentTables.systemValues.Set(11, 1);
    // With system value 11 set, the replay gives way to the movie.
    EXPECT_TRUE(Plays());
    EXPECT_FALSE(g_bStateReplay);
    g_persistentTables = {};
    g_nCurrentAction = 0;
}
