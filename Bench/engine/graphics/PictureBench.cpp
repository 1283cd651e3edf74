/*
 * Measures loading pictures from disk and what the surface cache does for them. PNG and JPEG files
 * are painted once and then loaded through the game's surface ("ours") and through the bare
 * library ("peer"); both sides read the file in each iteration. CachedPicture asks for a picture
 * that is already held, among many other requests. PicturesAhead plays a slide show in real time,
 * which requests pictures early and records how long their first use still has to wait.
 */
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "host/Clock.h"
#include "host/Files.h"
#include "sampledata/art/Paint.h"
#include "sampledata/formats/PictureFile.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <jpeglib.h>
#include <png.h>

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

// A painted picture as the game shows them, as PNG and JPEG files.
struct Files
{
    Files()
    {
        paint::Picture picture(kWidth, kHeight);
        picture.Fill(paint::Vertical(0, kHeight, {paint::Hex(0x27345E), paint::Hex(0xE9A38C)}));
        picture.Fill([](float x, float y) { return paint::Hex(0xFFFFFF, paint::Cloudy(x / 90, y / 40, 5) * 0.6f); });
        const std::vector<std::uint32_t> pixels = picture.Pixels();
        // The view points into `pixels`, which therefore has to live until both files are written.
        const host::PictureView view{pixels.data(), kWidth, kHeight, kWidth};
        Write(png, ToPng(view, sampledata::PngKind::Color));
        Write(jpeg, sampledata::ToJpeg(view, 92));
    }

    static void Write(const std::string& path, const std::string& bytes)
    {
        std::ofstream(path, std::ios::binary) << bytes;
    }

    // Members are initialized in the order of their declaration, so the folder must stay ahead of
    // the two paths built from it.
    std::string folder = std::filesystem::temp_directory_path().string() + "/";
    std::string png = folder + "PictureBench.png";
    std::string jpeg = folder + "PictureBench.jpg";
};

const Files& GetFiles()
{
    // The first caller writes the files, later ones reuse them. The references that it hands out
    // stay valid until the program ends.
    static const Files files;
    return files;
}

std::vector<std::uint8_t> ReadAll(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    // The second iterator, made from {}, stands for the end of the stream. A file that can't be
    // opened gives an empty vector.
    return {std::istreambuf_iterator(file), {}};
}

void LoadSurface(benchmark::State& state, const std::string& path)
{
    for (auto _ : state)
    {
        // A new surface for each iteration, so each one loads the file from the start.
        CMemorySurface surface;
        if (!surface.LoadFile(path, SurfaceType::Texture))
            state.SkipWithError("no picture");
        benchmark::DoNotOptimize(surface.GetBits());
    }
}

void PngOurs(benchmark::State& state)
{
    LoadSurface(state, GetFiles().png);
}

void JpegOurs(benchmark::State& state)
{
    LoadSurface(state, GetFiles().jpeg);
}

// The library alone, into a buffer of its own layout.
void PngPeer(benchmark::State& state)
{
    struct Reader
    {
        const std::uint8_t* next;
    };
    for (auto _ : state)
    {
        const std::vector<std::uint8_t> bytes = ReadAll(GetFiles().png);
        Reader reader{bytes.data()};
        png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        // libpng calls this whenever it needs more bytes; the reader remembers how far it has come
        // in the file.
        png_set_read_fn(png, &reader, [](png_structp from, png_bytep data, std::size_t size) {
            Reader& source = *static_cast<Reader*>(png_get_io_ptr(from));
            std::copy_n(source.next, size, data);
            source.next += size;
        });
        png_read_info(png, info);
        std::vector<std::uint8_t> pixels(kWidth * kHeight * 3);
        std::vector<png_bytep> rows;
        // png_read_image wants a pointer to each row. Row y begins at y * 3840, since 1280 pixels
        // take three bytes each.
        for (int y = 0; y < kHeight; ++y)
            rows.push_back(pixels.data() + y * kWidth * 3);
        png_read_image(png, rows.data());
        png_destroy_read_struct(&png, &info, nullptr);
        benchmark::DoNotOptimize(pixels.data());
    }
}

void JpegPeer(benchmark::State& state)
{
    for (auto _ : state)
    {
        const std::vector<std::uint8_t> bytes = ReadAll(GetFiles().jpeg);
        jpeg_decompress_struct jpeg{};
        jpeg_error_mgr errors{};
        // The error handler must be in place before the decompressor is created, because creating
        // it can already report errors.
        jpeg.err = jpeg_std_error(&errors);
        jpeg_create_decompress(&jpeg);
        // libjpeg reads from `bytes` without copying it, so the vector has to stay alive until the
        // last line is decoded.
        jpeg_mem_src(&jpeg, bytes.data(), bytes.size());
        jpeg_read_header(&jpeg, TRUE);
        jpeg_start_decompress(&jpeg);
        std::vector<std::uint8_t> pixels(kWidth * kHeight * 3);
        while (jpeg.output_scanline < jpeg.output_height)
        {
            JSAMPROW row = pixels.data() + jpeg.output_scanline * kWidth * 3;
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_destroy_decompress(&jpeg);
        benchmark::DoNotOptimize(pixels.data());
    }
}

void CachedPicture(benchmark::State& state)
{
    CMemorySurfaceManager manager(64 << 20);
    std::vector<std::shared_ptr<CSurface>> others;
    // Two spellings of one path take turns, with and without "./". The vector keeps the surfaces
    // alive during the measurement.
    for (int i = 0; i < 200; ++i)
        others.push_back(manager.GetSurface(
            nullptr, GetFiles().folder + (i % 2 ? "PictureBench.png" : "./PictureBench.png"), SurfaceType::Texture));
    const std::string name = GetFiles().png;
    for (auto _ : state)
        benchmark::DoNotOptimize(manager.GetSurface(nullptr, name, SurfaceType::Texture));
}

// A new picture every 6 frames, asked for 12 frames ahead, at 60 frames a second. `wait` is the longest
// time in milliseconds that a first use took, `idle` the most megabytes that the cache kept.
void PicturesAhead(benchmark::State& state)
{
    constexpr int pictures = 24;
    std::vector<std::string> names;
    for (int i = 0; i < pictures; ++i)
    {
        // Each picture gets a file of its own, so that no request can be answered with a picture
        // loaded under another name.
        names.push_back(GetFiles().folder + "PictureBench" + std::to_string(i) + ".png");
        std::filesystem::copy_file(GetFiles().png, names.back(), std::filesystem::copy_options::overwrite_existing);
    }
    double wait = 0;
    std::size_t idle = 0;
    for (auto _ : state)
    {
        // A new manager for each iteration, so the show starts with an empty cache.
        CMemorySurfaceManager manager(64 << 20);
        std::vector<std::shared_ptr<CSurface>> ahead(pictures);
        CMemorySurface screen(kWidth, kHeight);
        const double start = host::GetMilliseconds();
        // 24 pictures of 6 frames, plus the 12 frames of lead, make 156 frames. The last request
        // comes in frame 138, and its picture is shown from frame 150 to 155.
        for (int frame = 0; frame < pictures * 6 + 12; ++frame)
        {
            if (frame % 6 == 0 && frame / 6 < pictures)
                ahead[frame / 6] = manager.GetSurface(nullptr, names[frame / 6], SurfaceType::Texture, true);
            manager.StartLoader();
            // Picture 0 is shown in frames 12 to 17. The test of the frame is needed because the
            // division rounds towards zero: frame 11 would give picture 0 as well.
            if (const int shown = (frame - 12) / 6; frame >= 12)
            {
                const double before = host::GetMilliseconds();
                // Timed apart from the drawing, so the wait covers just what the loader hasn't
                // finished in the 12 frames since the request.
                ahead[shown]->FinishLoad();
                wait = std::max(wait, host::GetMilliseconds() - before);
                ahead[shown]->BltAll(screen, 0, 0);
                // The sixth and last frame of this picture, such as frame 17 for picture 0.
                // Letting go of it here leaves it to the cache, whose idle bytes are read right
                // after.
                if (frame % 6 == 5)
                    ahead[shown].reset();
            }
            idle = std::max(idle, manager.GetIdleBytes());
            // Counted from the start of the show and not from the previous frame, so a late frame
            // doesn't delay those after it: frame 2 ends at 50 ms.
            host::SleepUntil(start + (frame + 1) * 1000.0 / 60);
        }
    }
    for (const std::string& name : names)
        std::filesystem::remove(name);
    state.counters["wait"] = wait;
    state.counters["idle"] = static_cast<double>(idle) / (1 << 20);
}

} // namespace

BENCHMARK(PngOurs)->Name("PngPicture/ours")->Unit(benchmark::kMillisecond);
BENCHMARK(PngPeer)->Name("PngPicture/peer")->Unit(benchmark::kMillisecond);
BENCHMARK(JpegOurs)->Name("JpegPicture/ours")->Unit(benchmark::kMillisecond);
BENCHMARK(JpegPeer)->Name("JpegPicture/peer")->Unit(benchmark::kMillisecond);
BENCHMARK(CachedPicture);
// One iteration already lasts 156 frames, or 2.6 seconds at 60 a second.
BENCHMARK(PicturesAhead)->Iterations(1)->Unit(benchmark::kMillisecond);
