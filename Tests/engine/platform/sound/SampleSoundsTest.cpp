/*
 * Checks the sounds that are made from text: scores are read, played into samples and judged by
 * their notes, loudness and length. One test sends a tune through Ogg and CWaveStream to listen to
 * its loop, and another compares the music table with the scores it describes. Scores, voices and
 * the table come from m_sources, so editing that content can fail these tests without a change of
 * code.
 */
#include "engine/platform/sound/WaveStream.h"

#include "engine/platform/sound/SoundFixture.h"
#include "sampledata/Sources.h"
#include "sampledata/sound/SoundScore.h"
#include "sampledata/sound/SoundSpeech.h"

#include <gmock/gmock.h>

#include <map>
#include <sstream>

namespace
{

using sampledata::ReadScores;
using sampledata::Sound;
using sampledata::SoundScore;

class SampleSoundsTest : public SoundFixture
{
protected:
    // Gives the louder of both channels from the first frame up to, but without, the last. The end
    // is cut to the sound's length, and an empty range gives 0. The right channel is read at the
    // same places, so it needs as many samples as the left.
    static float Peak(const Sound& sound, std::size_t from, std::size_t to)
    {
        float peak = 0;
        for (std::size_t i = from; i < std::min(to, sound.Frames()); ++i)
            peak = std::max({peak, std::abs(sound.left[i]), std::abs(sound.right[i])});
        return peak;
    }

    const sampledata::Sources m_sources{"Sample"};
    CWaveStream m_stream;
};

TEST_F(SampleSoundsTest, MistakesAreNamedByLineAndBar)
{
    const struct
    {
        const char* source;
        const char* message;
    } cases[] = {
        {"harp: c", "line 1: a line before the first [name]"},
        {"[A.ogg]\nkazoo: c", "line 2: no such instrument: kazoo"},
        {"[A.ogg]\nharp: c | ", "line 2: bar 1 is 25% full at its line"},
        {"[A.ogg]\nharp: [c", "line 2: a repeat without its ']'"},
        {"[A.ogg]\nharp: (ce", "line 2: a chord without its ')'"},
        {"[A.ogg]\nharp: h", "line 2: no such note: h"},
        {"[A.ogg]\nharp: k1", "line 2: no chord to take a tone from"},
        {"[A.ogg]\nchords: | Xm |", "line 2: no such chord: Xm"},
        {"[A.ogg]\nchords: | C | Dx |", "line 2: no such chord: Dx"},
        {"[A.ogg]\n\nspeed 3", "line 3: no such setting: speed"},
    };
    for (const auto& c : cases)
    {
        try
        {
            ReadScores(c.source);
            // Reached when the source was accepted. An exception that is no std::runtime_error
            // passes the handler and fails the test too.
            ADD_FAILURE() << c.source;
        }
        catch (const std::runtime_error& mistake)
        {
            EXPECT_STREQ(mistake.what(), c.message);
        }
    }
}

TEST_F(SampleSoundsTest, NotesStandWhereTheyAreWritten)
{
    // A bar of three beats has 12 sixteenths. Under l8 the c takes 2, d+4. takes 4 + 2 = 6, and
    // b-^8 ties 2 + 2 = 4, which fills the first bar. The two chords of the second bar share it
    // evenly, so G begins at 12 + 6 = 18. k28 is tone 2 as an eighth, and q50 halves its 2
    // sixteenths to 1.
    const SoundScore score = ReadScores("[A.ogg]\nbeats 3\nchords: D/F+ | A7 G |\n"
                                        "harp: o4 l8 c>d+4.<b-^8 | [k0]2 k1 (k1>c)4 q50 k28 |")
                                 .front();
    using Place = std::array<int, 3>; // start and length in sixteenths, pitch
    const std::vector<Place> expected = {
        {0, 2, 60},  {2, 6, 75},  {8, 4, 70},  // c d+ b-
        {12, 2, 69}, {14, 2, 69}, {16, 2, 61}, // of A7: a a c+
        {18, 4, 62}, {18, 4, 72}, {22, 1, 67}, // of G: d with the c above, g
    };
    std::vector<Place> places;
    for (const SoundScore::Note& note : score.notes)
        places.push_back({note.start / 240, note.length / 240, note.pitch});
    // The order counts as well: by start, and within a chord as written.
    EXPECT_EQ(places, expected);
}

TEST_F(SampleSoundsTest, MenuSoundsAreSoftAndEndInSilence)
{
    const std::vector<SoundScore> scores = ReadScores(m_sources.Read("Sounds/System.txt"));
    std::vector<std::string> names;
    for (const SoundScore& score : scores)
    {
        names.push_back(score.name.substr(0, score.name.find('.')));
        const Sound sound = PlayScore(score);
        // At 44100 frames a second the limits are three seconds for the whole, 100 ms for the
        // answer, five frames for the onset and about 2 ms for the end.
        EXPECT_LT(sound.Frames(), 3u * 44100) << score.name;
        EXPECT_LT(Peak(sound, 0, sound.Frames()), 0.5) << score.name;
        EXPECT_GT(Peak(sound, 0, 4410), 0.03) << score.name << " answers at once";
        EXPECT_LT(Peak(sound, 0, 5), 0.02) << score.name << " begins with a click";
        EXPECT_LT(Peak(sound, sound.Frames() - 100, sound.Frames()), 0.002) << score.name << " is cut off";
    }
    // The names are compared in the order of the file, so a sound that is added or moved there has
    // to be entered here.
    EXPECT_THAT(names, testing::ElementsAre("SystemSE_Cursor", "SystemSE_Select", "SystemSE_Cancel", "SystemSE_Fail",
                                            "SystemSE_Menu", "SystemSE_Save", "SystemSE_Mascot", "SystemSE_PowerUp",
                                            "SystemSE_Money"));
}

TEST_F(SampleSoundsTest, ATuneGoesRoundWithoutAClick)
{
    // Everything that rings or is held across the end.
    const SoundScore score = ReadScores("[A.ogg]\ntempo 240 beats 2 intro 1 loudness -12\nchords: C | F | G | C |\n"
                                        "harp: [o3k0k1 |]4\nstrings: [o4(k1k2k3)2 |]4\nflute: o5 c2 | f4a4 | g2 | e2 |")
                                 .front();
    m_folder.Write("tune.ogg", ToOgg(PlayScore(score)));
    ASSERT_TRUE(m_stream.Load(OpenPack(), "tune.ogg"));
    // The loop start is counted in frames of the score. If packing changed the length, the loop
    // would no longer meet the bars.
    EXPECT_EQ(CountFrames(score), m_stream.GetLength());
    m_stream.PlayLoopFrom(score.LoopStart(), 0);
    const std::vector<int> heard = Hear(5 * m_stream.GetLength());
    ASSERT_GE(m_stream.GetWraps(), 3);

    // How much each sample differs from what its neighbours foretell: a click stands out.
    const auto roughness = [&](int from, int to) {
        // This is the fourth difference, with weights 1, -4, 6, -4, 1. It is zero on any cubic
        // curve, while a step of height h gives up to 3h and a lone spike 6h. It reads three
        // samples before and one behind, so the range must stay that far inside what was heard.
        int worst = 0;
        for (int i = from; i < to; ++i)
            worst = std::max(
                worst, std::abs(heard[i - 3] - 4 * heard[i - 2] + 6 * heard[i - 1] - 4 * heard[i] + heard[i + 1]));
        return worst;
    };
    // Measured within the first pass, away from the seam, as the yardstick for this tune's own
    // roughness.
    const int ordinary = roughness(m_stream.GetLength() / 2, m_stream.GetLength() - 2000);
    // The first pass plays the whole tune, later ones leave out the intro. With a length of 88200
    // and a loop start of 22050, the seams would be at 88200, 154350, 220500 and 286650.
    for (int seam = m_stream.GetLength(); seam < 4 * m_stream.GetLength();
         seam += m_stream.GetLength() - score.LoopStart())
        EXPECT_LT(roughness(seam - 20, seam + 20), std::max(ordinary, 40)) << seam;
}

TEST_F(SampleSoundsTest, TheMusicTableGoesBackToTheLoopStarts)
{
    std::map<std::string, int> loopStarts;
    // A negative introBars stands for a tune that does not loop, which the table writes as -1.
    for (const SoundScore& score : ReadScores(m_sources.Read("Sounds/Music.txt")))
        loopStarts[score.name.substr(0, score.name.find('.'))] = score.introBars < 0 ? -1 : score.LoopStart();
    std::map<std::string, int> table;
    std::istringstream rows(m_sources.Read("Tables/Bgm.tsv"));
    std::string row;
    std::getline(rows, row);
    ASSERT_THAT(row, testing::StartsWith("file\ttitle\tloopStart"));
    while (std::getline(rows, row))
    {
        // Lines without a tab are skipped. The text handed to stoi begins with the second tab,
        // which stoi passes over as white space, and the number ends at the next tab.
        const std::size_t title = row.find('\t');
        if (title != row.npos)
            table[row.substr(0, title)] = std::stoi(row.substr(row.find('\t', title + 1)));
    }
    EXPECT_EQ(table, loopStarts);
}

TEST_F(SampleSoundsTest, VoicesSpeakInTheirTime)
{
    const auto lines = sampledata::ReadVoices(m_sources.Read("Sounds/Voices.txt"));
    ASSERT_GT(lines.size(), 20u);
    for (std::size_t i = 0; i < lines.size(); i += 7)
    {
        const Sound sound = Speak(lines[i].speaker, lines[i].text);
        // Takes one syllable for three bytes, the size of a kana in UTF-8. A text of 36 bytes at
        // speed 6 should last about 2 seconds.
        const double syllables = static_cast<double>(lines[i].text.size()) / 3;
        EXPECT_NEAR(static_cast<double>(sound.Frames()) / 44100, syllables / lines[i].speaker.speed, 1.2)
            << lines[i].name;
        EXPECT_LT(std::abs(*std::ranges::max_element(sound.left)), 0.9) << lines[i].name;
    }
}

} // namespace
