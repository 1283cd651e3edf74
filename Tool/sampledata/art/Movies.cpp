/*
 * Registers the movies, each as work that paints, scores and encodes it when its turn comes. The
 * table ties a file name to a codec and a painter; a score is looked up by the same file name.
 * Sound must be in place before FitSound cuts it to the length of the pictures, and both must be
 * done before encoding.
 */
#include "sampledata/art/Movies.h"

#include "sampledata/sound/SoundScore.h"

#include <algorithm>
#include <optional>

namespace sampledata
{
namespace
{

// A movie lasts as long as its sound, so the music fades out with the last pictures.
void FitSound(Movie& movie)
{
    constexpr std::size_t fade = kSoundRate / 2;
    // Samples for one side: 110 frames at 20 a second make 5.5 seconds. Longer sound is cut,
    // shorter sound is filled up with silence.
    const std::size_t length = std::size_t(movie.frames) * kSoundRate / movie.rate;
    for (std::vector<float>* side : {&movie.sound.left, &movie.sound.right})
    {
        // A movie without music stays without sound and does not get a silent track.
        if (side->empty())
            continue;
        side->resize(length);
        // Counts back from the end: the last sample becomes 0, and the sound is at full strength
        // half a second earlier. A movie must last at least that long; the shortest in the table
        // lasts 2 seconds.
        for (std::size_t i = 0; i < fade; ++i)
            (*side)[length - 1 - i] *= static_cast<float>(i) / fade;
    }
}

} // namespace

void WriteMovies(const Sources& sources, Content& content)
{
    // Static, because the work keeps a reference to its row after this function has returned.
    static constexpr struct
    {
        const char* name;
        std::optional<QmvCodec> codec; // none: MPEG
        Movie (*paint)();
    } movies[] = {
        {"Fireflies.qmv", QmvCodec::Zlib, PaintFirefliesMovie},
        {"Ripples.qmv", QmvCodec::Lz, PaintRipplesMovie},
        {"Flame.qmv", QmvCodec::Snappy, PaintFlameMovie},
        {"Stone.qmv", QmvCodec::PlaneAndJpeg, PaintStoneMovie},
        {"Lighthouse.qmv", QmvCodec::JpegPair, PaintLighthouseMovie},
        {"Market.mpg", {}, PaintMarketMovie},
    };
    const std::vector<SoundScore> scores = ReadScores(sources.Read("Movies/Sounds.txt"));
    for (const auto& row : movies)
    {
        const auto score = std::ranges::find(scores, row.name, &SoundScore::name);
        // Copied out of the scores, which are gone when the work runs. A movie without a score is
        // silent.
        const std::optional<SoundScore> music = score == scores.end() ? std::nullopt : std::optional(*score);
        content.AddLater(archive::kMovie, row.name, [&row, music] {
            Movie movie = row.paint();
            if (music)
                movie.sound = PlayScore(*music);
            FitSound(movie);
            return row.codec ? ToQmv(movie, *row.codec) : ToMpeg(movie);
        });
    }
}

} // namespace sampledata
