/*
 * Measures movies in two parts. The frame benchmarks decode one packed picture again and again,
 * once through the game's decoder ("ours") and, for three of the codecs, through the bare library
 * ("peer") on identical bytes, so the pair shows the overhead. The play benchmarks write a whole
 * movie to a temporary file and let a player draw it and mix its sound, one game frame per
 * iteration. All of them start from the same painted picture.
 */
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/movie/VostrelMovie.h"
#include "engine/graphics/movie/VostrelMovieManager.h"
#include "engine/platform/file/JpegReader.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/SoundDevice.h"
#include "sampledata/art/Pictures.h"
#include "sampledata/formats/MovieFile.h"

#include <benchmark/benchmark.h>
#include <snappy.h>
#include <zlib.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

std::vector<std::uint32_t> GetPicture()
{
    // Painted on the first call and kept; callers get a copy, which they may change, as PlayMovie
    // does.
    static const std::vector<std::uint32_t> pixels = sampledata::PaintQuayNight().Pixels();
    return pixels;
}

// A view without a copy, so the text must outlive it.
std::span<const std::uint8_t> AsBytes(const std::string& text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

void DecodeFrame(benchmark::State& state, QmvCodec codec, int bytesPerPixel)
{
    const MovieFormat format{kWidth, kHeight, bytesPerPixel};
    const std::string packed = sampledata::PackQmvFrame(codec, format, GetPicture());
    // Outside the loop, so that later iterations can reuse the memory of the first.
    std::vector<std::uint8_t> pixels;
    for (auto _ : state)
        benchmark::DoNotOptimize(DecodeQmvFrame(codec, format, AsBytes(packed), pixels));
}

// The library alone, on the same bytes.
void Unpack(benchmark::State& state, QmvCodec codec, int bytesPerPixel)
{
    const MovieFormat format{kWidth, kHeight, bytesPerPixel};
    const std::string packed = sampledata::PackQmvFrame(codec, format, GetPicture());
    // Full size from the start, because none of the three libraries enlarges the buffer it writes
    // to.
    std::vector<std::uint8_t> pixels(format.GetImageSize());
    for (auto _ : state)
    {
        if (codec == QmvCodec::Snappy)
        {
            snappy::RawUncompress(packed.data(), packed.size(), reinterpret_cast<char*>(pixels.data()));
        }
        else if (codec == QmvCodec::Zlib)
        {
            // Goes in as the room available and comes back as the bytes written, so it's set anew
            // for each call.
            uLongf size = pixels.size();
            uncompress(pixels.data(), &size, AsBytes(packed).data(), packed.size());
        }
        else
        {
            JpegReader reader(AsBytes(packed));
            jpeg_read_header(&reader.jpeg, TRUE);
            jpeg_start_decompress(&reader.jpeg);
            while (reader.jpeg.output_scanline < reader.jpeg.output_height)
            {
                JSAMPROW row = pixels.data() + std::size_t(reader.jpeg.output_scanline) * kWidth * 3;
                jpeg_read_scanlines(&reader.jpeg, &row, 1);
            }
        }
        benchmark::DoNotOptimize(pixels.data());
    }
}

// A movie of 60 pictures a second on a screen in memory: one frame of the game, sound included.
void PlayMovie(benchmark::State& state, const char* name, std::string (*pack)(const sampledata::Movie& movie))
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "emberquill-movie-bench";
    std::filesystem::create_directories(folder);
    // 240 pictures at 60 a second make four seconds, the length of the sound below.
    sampledata::Movie movie{kWidth, kHeight, 240, 60};
    movie.paint = [](int frame) {
        std::vector<std::uint32_t> pixels = GetPicture();
        // Shifts the picture by three pixels per frame, so that successive frames differ. The last
        // shift, 239 * 3 = 717, stays far below the number of pixels.
        std::rotate(pixels.begin(), pixels.begin() + frame * 3, pixels.end());
        return pixels;
    };
    movie.sound.left.assign(4 * sampledata::kSoundRate, 0.1f);
    // Packing takes seconds, and this function runs several times for each benchmark.
    static decltype(pack) packer = nullptr;
    static std::string file;
    // exchange stores the new function and answers the previous one, so the movie is packed on the
    // first call and whenever another format follows, and reused otherwise.
    if (std::exchange(packer, pack) != pack)
        file = pack(movie);
    // The stream is a temporary: it is flushed and closed at the end of this statement, before the
    // player opens the file.
    std::ofstream(folder / name, std::ios::binary) << file;

    // Destroyed in reverse order, so the player goes before its manager, the manager before the
    // surfaces it refers to, and the sound device last.
    CSoundDevice device;
    device.InitializeOnDemand();
    CMemorySurfaceManager surfaces(0);
    CVostrelMovieManager movies(surfaces);
    CMemorySurface screen(kWidth, kHeight);
    const auto player = movies.Create(nullptr, (folder / name).string());
    std::vector<float> heard(2 * 735);
    for (auto _ : state)
    {
        // The benchmark may run for more iterations than the movie has frames, so a movie that has
        // ended is started again.
        if (!player->IsPlaying())
            player->Play(2100); // behind what stays decoded
        player->Draw(screen, 0, 0);
        g_soundMixer->Mix(heard);
    }
    std::filesystem::remove_all(folder);
}

BENCHMARK_CAPTURE(DecodeFrame, Zlib, QmvCodec::Zlib, 3)->Name("MovieFrame/Zlib/ours")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Unpack, Zlib, QmvCodec::Zlib, 3)->Name("MovieFrame/Zlib/peer")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DecodeFrame, Lz, QmvCodec::Lz, 3)->Name("MovieFrame/Lz")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DecodeFrame, Snappy, QmvCodec::Snappy, 3)
    ->Name("MovieFrame/Snappy/ours")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Unpack, Snappy, QmvCodec::Snappy, 3)->Name("MovieFrame/Snappy/peer")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DecodeFrame, PlaneAndJpeg, QmvCodec::PlaneAndJpeg, 3)
    ->Name("MovieFrame/PlaneAndJpeg")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DecodeFrame, Jpeg, QmvCodec::JpegPair, 3)
    ->Name("MovieFrame/Jpeg/ours")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Unpack, Jpeg, QmvCodec::JpegPair, 3)->Name("MovieFrame/Jpeg/peer")->Unit(benchmark::kMillisecond);
// The variant with four bytes per pixel; the others decode three.
BENCHMARK_CAPTURE(DecodeFrame, JpegPair, QmvCodec::JpegPair, 4)
    ->Name("MovieFrame/JpegWithAlpha")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PlayMovie, Jpeg, "Bench.qmv",
                  [](const sampledata::Movie& movie) { return ToQmv(movie, QmvCodec::JpegPair); })
    ->Name("MoviePlay/Jpeg")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PlayMovie, Zlib, "Bench.qmv",
                  [](const sampledata::Movie& movie) { return ToQmv(movie, QmvCodec::Zlib); })
    ->Name("MoviePlay/Zlib")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PlayMovie, Mpeg, "Bench.mpg", sampledata::ToMpeg)
    ->Name("MoviePlay/Mpeg")
    ->Unit(benchmark::kMillisecond);

} // namespace
