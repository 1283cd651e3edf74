/*
 * Registers the sample movies as work for later: each job paints its frames, adds a tune when
 * Movies/Sounds.txt has a score under the movie's name, and encodes the result as QMV or MPEG. A
 * movie without a score is no mistake and gets no tune here.
 */
#include "sampledata/Movies.h"

#include "sampledata/SoundScore.h"

#include <algorithm>
#include <optional>

namespace sampledata
{

void WriteMovies(const Sources& sources, Content& content)
{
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
        const std::optional<SoundScore> music = score == scores.end() ? std::nullopt : std::optional(*score);
        // Runs after this function has returned: `row` may be a reference because the table is
        // static, but `music` has to be a copy, as the scores are gone by then.
        content.AddLater(archive::kMovie, row.name, [&row, music] {
            Movie movie = row.paint();
            if (music)
                movie.sound = PlayScore(*music);
            return row.codec ? ToQmv(movie, *row.codec) : ToMpeg(movie);
        });
    }
}

} // namespace sampledata
