/*
 * Plays short made-up movies and checks which picture shows at which time. MakeMovie gives each
 * picture its own brightness, a pack function turns the movie into the bytes of a file, Open
 * stores them and has the manager create the movie, and Look draws it and works out the picture's
 * number from the brightness. Time passes only as Hear takes samples, so the tests need no real
 * clock. Later tests cover looping, shared pictures, refused files and damaged ones.
 */
#include "engine/graphics/movie/VostrelMovie.h"

#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/sound/SoundFixture.h"
#include "sampledata/formats/MovieFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace
{

using sampledata::Movie;

constexpr int kFrameSamples = 735; // of one frame of the game

// Each picture is brighter than the one before it.
Movie MakeMovie(int frames, int rate, double soundSeconds = 0)
{
    Movie movie{64, 48, frames, rate};
    // With 24 pictures the step is 10 and the levels run from 10 to 240, so they fit into a byte.
    // More than 240 pictures would make the step 0, by which Look divides.
    const int step = 240 / frames;
    movie.paint = [step](int frame) {
        return std::vector<std::uint32_t>(64 * 48, 0xFF000000 | (frame * step + 10) * 0x010101u);
    };
    for (int i = 0; i < soundSeconds * sampledata::kSoundRate; ++i)
        movie.sound.left.push_back(static_cast<float>(0.3 * std::sin(i * 0.06)));
    return movie;
}

// MPEG knows no movies as slow as these: it shows each picture three times.
std::string MakeMpeg(const Movie& movie)
{
    Movie fast = movie;
    fast.rate *= 3;
    fast.frames *= 3;
    // Rate and number both grow threefold, so the movie lasts as long as before: 24 pictures at 8
    // a second become 72 at 24. The reference to movie is good only during this call, which is as
    // long as fast lives.
    fast.paint = [&movie](int frame) { return movie.paint(frame / 3); };
    return ToMpeg(fast);
}

class VostrelMovieTest : public SoundFixture
{
protected:
    std::shared_ptr<CVostrelMovie> Open(const std::string& name, const std::string& bytes)
    {
        // An earlier file of that name is replaced, so the tests can use a name again with other
        // bytes. A refused movie comes back as null.
        m_folder.Write(name, bytes);
        return m_movies.Create(OpenPack(), name);
    }

    // The number of the picture that is seen now.
    static int Look(CVostrelMovie& movie, const Movie& source)
    {
        CMemorySurface screen(64, 48);
        movie.Draw(screen, 0, 0);
        const int level = screen.GetPixel(20, 20) & 255;
        // Undoes the paint of MakeMovie. Rounding absorbs small changes from lossy packing: with a
        // step of 10, a level of 62 still gives picture 5.
        return static_cast<int>(std::lround((level - 10.0) / (240 / source.frames)));
    }

    CMemorySurfaceManager m_surfaces{0};
    // Built from m_surfaces and therefore declared after it.
    CVostrelMovieManager m_movies{m_surfaces};
};

struct Kind
{
    const char* name;
    double soundSeconds;
    std::string (*pack)(const Movie& movie);
    int tolerance; // small pictures of an MPEG file share a packet, which has one time
};

const Kind kKinds[] = {
    {"Silent.qmv", 0, [](const Movie& movie) { return ToQmv(movie, QmvCodec::Lz); }, 0},
    {"Sounding.qmv", 3, [](const Movie& movie) { return ToQmv(movie, QmvCodec::Snappy); }, 0},
    {"Silent.mpg", 0, MakeMpeg, 1},
    {"Sounding.mpg", 3, MakeMpeg, 1},
};

// From wherever it starts to its end, where the last picture stays.
TEST_F(VostrelMovieTest, PicturesFollowTheSound)
{
    for (const Kind& kind : kKinds)
    {
        SCOPED_TRACE(kind.name);
        const Movie source = MakeMovie(24, 8, kind.soundSeconds);
        const std::shared_ptr<CVostrelMovie> movie = Open(kind.name, kind.pack(source));
        ASSERT_TRUE(movie);
        EXPECT_EQ(movie->GetWidth(), 64);
        EXPECT_EQ(movie->GetHeight(), 48);
        EXPECT_EQ(Look(*movie, source), 0);
        // The list ends with an earlier start after a later one, so playing must also go back
        // after the movie has ended.
        for (const int startMs : {0, 1300, 2400, 500})
        {
            movie->Play(startMs);
            int frames = 0;
            // The limit keeps a movie that never ends from hanging the test; the count of frames
            // below then fails.
            while (movie->IsPlaying() && frames < 300)
            {
                const int ms = startMs + frames * 1000 / 60;
                if (ms < 2950) // the last picture of an MPEG file may be short
                {
                    ASSERT_NEAR(movie->GetPositionMs(), ms, 1);
                }
                const int picture = Look(*movie, source);
                // A picture lasts 125 ms. At 1316 ms, 66 ms into one, picture 10 is expected.
                if (ms % 125 > 15 && ms % 125 < 122 && ms < 2950) // not where pictures change
                {
                    ASSERT_NEAR(picture, ms / 125, startMs > 0 ? kind.tolerance : 0) << startMs << ", " << ms;
                }
                Hear(kFrameSamples);
                ++frames;
            }
            // From the start these are 180 frames, from 1300 ms they are 102.
            EXPECT_NEAR(frames, (3000 - startMs) * 60 / 1000, 3) << startMs;
            EXPECT_EQ(Look(*movie, source), 23);
        }
    }
}

TEST_F(VostrelMovieTest, SoundIsHeard)
{
    for (const Kind& kind : kKinds)
    {
        const std::shared_ptr<CVostrelMovie> movie = Open(kind.name, kind.pack(MakeMovie(24, 8, kind.soundSeconds)));
        movie->Play();
        // Passes over the beginning, so that only settled sound is measured.
        Hear(kFrameSamples * 4);
        const auto [low, high] = std::ranges::minmax(Hear(kFrameSamples * 4));
        // The sine reaches 0.3 of 32767, about 9830, to either side, hence twice that from lowest
        // to highest.
        const int expected = kind.soundSeconds > 0 ? 2 * 9830 : 0;
        EXPECT_NEAR(high - low, expected, 800) << kind.name;
    }
}

TEST_F(VostrelMovieTest, LoopsReturnToTheFirstPicture)
{
    for (const double soundSeconds : {0.0, 3.0})
    {
        const Movie source = MakeMovie(24, 8, soundSeconds);
        const std::shared_ptr<CVostrelMovie> movie = Open("Loop.qmv", ToQmv(source, QmvCodec::Zlib));
        movie->PlayLoop();
        // 500 frames are over 8 seconds, so the movie of 3 seconds starts again twice. Frame 200
        // is at 3333 ms, which is 333 ms into the second round and shows picture 2.
        for (int frame = 0; frame < 500; ++frame)
        {
            const int ms = frame * 1000 / 60 % 3000;
            const int picture = Look(*movie, source);
            if (ms % 125 > 2 && ms % 125 < 122) // not where pictures change
            {
                ASSERT_EQ(picture, ms / 125) << frame;
            }
            Hear(kFrameSamples);
        }
        movie->Pause();
        const int picture = Look(*movie, source);
        Hear(kFrameSamples * 60);
        EXPECT_EQ(Look(*movie, source), picture);
        movie->Resume();
        // 12 frames are 200 ms, longer than one picture, so a movie that really goes on must show
        // another one.
        Hear(kFrameSamples * 12);
        EXPECT_NE(Look(*movie, source), picture);
    }
}

// What was decoded ahead is there for all movies of that name, in whatever letters, and goes with the last one.
TEST_F(VostrelMovieTest, MoviesOfOneNameShareTheirBeginning)
{
    const Movie source = MakeMovie(24, 8);
    auto first = Open("Shared.qmv", ToQmv(source, QmvCodec::Zlib));
    int left = 3;
    // The callback says no three times and then yes, which ends the decoding after three pictures
    // of 3 bytes a pixel.
    EXPECT_EQ(first->DecodeAhead([&left] { return left-- == 0; }), 3u * 64 * 48 * 3);
    const std::size_t bytes = first->DecodeAhead();
    // The result counts all 17 pictures, the first three included.
    EXPECT_EQ(bytes, 17u * 64 * 48 * 3);
    auto frames = m_movies.GetSharedFrames("SHARED.QMV");
    EXPECT_EQ(frames->frames.size(), 17u);

    auto second = m_movies.Create(OpenPack(), "Shared.qmv");
    EXPECT_EQ(Look(*second, source), 0);
    first.reset();
    EXPECT_EQ(m_movies.GetSharedFrames("Shared.qmv"), frames);
    second.reset();
    // The list returned by exchange is released at the end of this statement. If it has expired
    // then, the manager was not keeping it alive either.
    const std::weak_ptr<CWaveDecodeQMV::FrameList> former = std::exchange(frames, nullptr);
    EXPECT_TRUE(former.expired());
}

TEST_F(VostrelMovieTest, NameAndBytesDecideWhatItIs)
{
    const Movie source = MakeMovie(4, 8);
    const std::string engine = ToQmv(source, QmvCodec::Zlib);
    EXPECT_TRUE(Open("A.qmv", engine));
    // Unlike the sharing of pictures, the ending of the name does depend on its letters.
    EXPECT_FALSE(Open("B.QMV", engine));
    EXPECT_FALSE(Open("C.mpg", engine));
    EXPECT_FALSE(Open("D.qmv", MakeMpeg(source)));
    // Text that only points to a movie somewhere else is no movie.
    EXPECT_FALSE(Open("E.mpg", "http://localhost/Movie.mpg"));
    EXPECT_FALSE(Open("F.m3u8", "#EXTM3U\n#EXTINF:1,\n/etc/hostname\n"));
    EXPECT_FALSE(m_movies.Create(OpenPack(), ""));
    EXPECT_FALSE(m_movies.Create(OpenPack(), "Missing.qmv"));
}

// A picture that cannot be decoded is left out; rubbish between the chunks and a time given twice change nothing.
TEST_F(VostrelMovieTest, DamagedPicturesAreLeftOut)
{
    const Movie source = MakeMovie(24, 8);
    std::string bytes = ToQmv(source, QmvCodec::Zlib);
    const auto findFrame = [&bytes](int number) {
        std::size_t at = 0;
        // Starts after the previous hit; number 0 gives the start of the file without any search.
        for (int i = 0; i < number; ++i)
            at = bytes.find("GraK", at + 1);
        return at;
    };
    const std::string tenth = bytes.substr(findFrame(10), findFrame(11) - findFrame(10));
    std::string fifth = bytes.substr(findFrame(5), findFrame(6) - findFrame(5));
    fifth.replace(12, 4, "????");
    // The rubbish is made of beginnings of markers. Its last G stands right before the next real
    // one, so a search must not skip that after a failed match. It contains no whole GraK, so
    // findFrame still counts correctly.
    bytes.replace(findFrame(5), fifth.size(), fifth + "Gra Ogg GGraOggGraG");
    std::string repeated = bytes.substr(findFrame(12), 4) + tenth.substr(4);
    // A copy of the tenth chunk now stands before the twelfth; its picture must not come up again
    // out of turn.
    bytes.insert(findFrame(12), repeated);

    for (const int damaged : {0, 1})
    {
        const std::shared_ptr<CVostrelMovie> movie = Open(damaged ? "Sound.qmv" : "Silent.qmv", bytes);
        ASSERT_TRUE(movie);
        movie->Play();
        for (int i = 0; i < 24; ++i)
        {
            Hear(kFrameSamples);
            EXPECT_EQ(Look(*movie, source), i == 5 ? 4 : i) << i;
            // Together with the frame above this makes 7.5 frames, 125 ms, so each round looks
            // about 17 ms into picture i.
            Hear(kFrameSamples * 6 + kFrameSamples / 2);
        }
    }
}

// Cut short or changed anywhere, a movie is refused, or plays what is there and ends.
TEST_F(VostrelMovieTest, DamagedFilesEnd)
{
    for (const Kind& kind : kKinds)
    {
        const std::string whole = kind.pack(MakeMovie(6, 8, kind.soundSeconds / 6));
        for (std::size_t i = 0; i < 40; ++i)
        {
            // The first 20 bytes are tried one by one, then places a twentieth of the file apart:
            // i = 30 is the middle.
            const std::size_t place = i < 20 ? i : whole.size() * (i - 20) / 20;
            std::string changed = whole;
            // Flipping all bits makes sure that the byte really changes.
            changed[place] = static_cast<char>(~changed[place]);
            for (const std::string& bytes : {whole.substr(0, place), changed})
            {
                const std::shared_ptr<CVostrelMovie> movie = Open(kind.name, bytes);
                if (!movie)
                    continue;
                movie->Play();
                // 80 frames are 1.3 seconds, more than the 0.75 seconds of the whole movie.
                // Nothing is compared; getting through is the test.
                for (int frame = 0; frame < 20; ++frame)
                {
                    Hear(kFrameSamples * 4);
                    movie->Update();
                }
            }
        }
    }
}

} // namespace
