/*
 * Checks how a bitmap is read from PNG, JPEG and BMP bytes and saved as BMP. Small pictures are
 * encoded in memory, Load opens the bytes as a file and hands it to the bitmap, and PixelAt picks
 * out the stored bytes of one pixel. A load either gives a picture or leaves the bitmap empty,
 * even if it held one before. Cut, oversized and damaged files are there to hold it to that.
 */
#include "engine/graphics/Bitmap.h"

#include "Damage.h"
#include "base/Geometry.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/JpegReader.h"
#include "engine/platform/file/Resource.h"
#include "sampledata/formats/PictureFile.h"

#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>
#include <png.h>
#include <random>

namespace
{

using Bytes = std::string;

// Three columns and two rows, so that rows need padding.
constexpr std::uint32_t kPixels[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0x80FFFFFF, 0xFF000000, 0x00FFFFFF};
// A pixel reads alpha, red, green, blue from the top byte down: 0xFFFF0000 is opaque red, which a
// 24-bit bitmap stores as 0, 0, 255.
constexpr host::PictureView kSmall{kPixels, 3, 2, 3};

// The span owns nothing, so the string has to outlive it and whatever reads from it.
std::span<const std::uint8_t> Raw(const Bytes& bytes)
{
    return {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()};
}

bool Load(CBitmap& bitmap, const Bytes& bytes)
{
    CFile file;
    return file.OpenMemory(Raw(bytes)) && bitmap.LoadFromStream(file);
}

// Counts y from the top, as Row does. One value comes back per byte: a palette index at 8 bits;
// blue, green, red at 24; alpha after them at 32. Neither x nor y is checked.
std::vector<int> PixelAt(const CBitmap& bitmap, int x, int y)
{
    const int size = bitmap.BitCount() / 8;
    const std::uint8_t* pixel = bitmap.Row(y) + x * size;
    return {pixel, pixel + size};
}

// A PNG of one colour type with the given rows, 2 pixels wide and 2 high.
Bytes MakePng(int colorType, int depth, const std::vector<Bytes>& rows, bool isInterlaced = false,
              int transparentGray = -1)
{
    Bytes file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // Plain C callbacks cannot capture, so the string travels as the writer's user pointer. A
    // string needs no flushing, hence the empty second callback.
    png_set_write_fn(
        png, &file,
        [](png_structp writer, png_bytep data, std::size_t size) {
            static_cast<Bytes*>(png_get_io_ptr(writer))->append(reinterpret_cast<char*>(data), size);
        },
        [](png_structp) {});
    png_set_IHDR(png, info, 2, 2, depth, colorType, isInterlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // Has to come before png_write_info, which writes this chunk out along with the header.
    if (transparentGray >= 0)
    {
        png_color_16 transparent{};
        transparent.gray = static_cast<png_uint_16>(transparentGray);
        png_set_tRNS(png, info, nullptr, 0, &transparent);
    }
    png_write_info(png, info);
    std::vector<png_bytep> pointers;
    for (const Bytes& row : rows)
        pointers.push_back(reinterpret_cast<png_bytep>(const_cast<char*>(row.data())));
    // Takes all rows at once and makes the passes of an interlaced picture by itself.
    png_write_image(png, pointers.data());
    png_write_end(png, nullptr);
    png_destroy_write_struct(&png, &info);
    return file;
}

// A grey JPEG in so many scans, all but the first of them empty.
Bytes MakeJpeg(int scans)
{
    // The plan makes the JPEG progressive: first the average of the block, then its other 63
    // coefficients. In a picture of a single grey these are zero, so the second scan adds nothing
    // and can be repeated at will.
    std::vector<jpeg_scan_info> plan(2, {1, {0}, 0, 0, 0, 0});
    plan[1].Ss = 1;
    plan[1].Se = 63;
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors{};
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = jpeg.image_height = 8;
    jpeg.input_components = 1;
    jpeg.in_color_space = JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    // Set after jpeg_set_defaults, which clears the scan plan.
    jpeg.scan_info = plan.data();
    jpeg.num_scans = 2;
    jpeg_start_compress(&jpeg, TRUE);
    std::vector<JSAMPLE> pixels(8, 100);
    JSAMPROW row = pixels.data();
    while (jpeg.next_scanline < jpeg.image_height)
        jpeg_write_scanlines(&jpeg, &row, 1);
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    // Copied before the free: jpeg_mem_dest allocated the buffer and leaves releasing it to the
    // caller.
    Bytes file(reinterpret_cast<char*>(bytes), size);
    std::free(bytes);

    const std::size_t end = file.size() - 2;
    // Runs from the last start-of-scan marker up to the two bytes of the end marker. The copies go
    // in before that end marker; two scans are there already, so 100 takes 98 copies.
    const Bytes scan = file.substr(file.rfind("\xFF\xDA"), end - file.rfind("\xFF\xDA"));
    for (; scans > 2; --scans)
        file.insert(end, scan);
    return file;
}

} // namespace

TEST(Bitmap, ReadsEveryFormatBottomUpInBlueGreenRed)
{
    using sampledata::PngKind;
    // Grey is weighted: red gives 0.299 * 255, about 76. The 8-bit BMP keeps palette indices, 36 *
    // red + 6 * green + blue with levels from 0 to 5, so red is 180 and white 180 + 30 + 5 = 215.
    const struct
    {
        const char* name;
        Bytes file;
        int bitCount;
        std::vector<int> topLeft;    // red
        std::vector<int> bottomLeft; // white, half transparent
    } cases[] = {
        {"png", ToPng(kSmall, PngKind::Color), 24, {0, 0, 255}, {255, 255, 255}},
        {"png with alpha", ToPng(kSmall, PngKind::ColorAlpha), 32, {0, 0, 255, 255}, {255, 255, 255, 128}},
        {"png with palette", ToPng(kSmall, PngKind::Palette), 32, {0, 0, 255, 255}, {255, 255, 255, 255}},
        {"grey png", ToPng(kSmall, PngKind::Gray), 24, {76, 76, 76}, {255, 255, 255}},
        {"grey png with alpha", ToPng(kSmall, PngKind::GrayAlpha), 32, {76, 76, 76, 255}, {255, 255, 255, 128}},
        {"bmp 8", sampledata::ToBmp(kSmall, 8), 8, {5 * 36}, {215}},
        {"bmp 24", sampledata::ToBmp(kSmall, 24), 24, {0, 0, 255}, {255, 255, 255}},
        {"bmp 32 is opaque", sampledata::ToBmp(kSmall, 32), 32, {0, 0, 255, 255}, {255, 255, 255, 255}},
    };
    for (const auto& [name, bytes, bitCount, topLeft, bottomLeft] : cases)
    {
        SCOPED_TRACE(name);
        CBitmap bitmap;
        ASSERT_TRUE(Load(bitmap, bytes));
        EXPECT_EQ(bitmap.Width(), 3);
        EXPECT_EQ(bitmap.Height(), 2);
        EXPECT_EQ(bitmap.BitCount(), bitCount);
        EXPECT_EQ(PixelAt(bitmap, 0, 0), topLeft);
        EXPECT_EQ(PixelAt(bitmap, 0, 1), bottomLeft);
        EXPECT_EQ(bitmap.Row(1), bitmap.Bits());

        CFile file;
        int width = 0;
        int height = 0;
        ASSERT_TRUE(file.OpenMemory(Raw(bytes)));
        // This overload reports the size alone and drops the picture loaded above.
        EXPECT_TRUE(bitmap.LoadFromStream(file, width, height));
        EXPECT_EQ(Point(width, height), Point(3, 2));
        EXPECT_TRUE(bitmap.IsEmpty());
    }
}

TEST(Bitmap, ReadsRarePngForms)
{
    const struct
    {
        const char* name;
        Bytes file;
        // Of a 16-bit sample the high byte remains, so red 0x1001, green 0x2001 and blue 0x3001
        // end as 0x30, 0x20, 0x10. In the 1-bit row, 0x40 starts with the bits 01, so the second
        // pixel is white.
        std::vector<int> bottomRight;
    } cases[] = {
        {"16 bits",
         MakePng(PNG_COLOR_TYPE_RGB, 16, {Bytes(12, '\0'), Bytes("\0\0\0\0\0\0\x10\1\x20\1\x30\1", 12)}),
         {0x30, 0x20, 0x10}},
        {"1 bit", MakePng(PNG_COLOR_TYPE_GRAY, 1, {Bytes("\x80"), Bytes("\x40")}), {255, 255, 255}},
        {"interlaced", MakePng(PNG_COLOR_TYPE_GRAY, 8, {"ab", "cd"}, true), {'d', 'd', 'd'}},
        {"transparent grey", MakePng(PNG_COLOR_TYPE_GRAY, 8, {"ab", "cd"}, false, 'd'), {'d', 'd', 'd', 0}},
    };
    for (const auto& [name, bytes, bottomRight] : cases)
    {
        SCOPED_TRACE(name);
        CBitmap bitmap;
        ASSERT_TRUE(Load(bitmap, bytes));
        EXPECT_EQ(PixelAt(bitmap, 1, 1), bottomRight);
    }
}

TEST(Bitmap, ReadsJpegInColorAndGrey)
{
    const std::vector<std::uint32_t> orange(16 * 16, 0xFFFF8000);
    const host::PictureView picture{orange.data(), 16, 16, 16};
    CBitmap bitmap;
    ASSERT_TRUE(Load(bitmap, sampledata::ToJpeg(picture, 95)));
    ASSERT_EQ(bitmap.BitCount(), 24);
    const std::vector<int> color = PixelAt(bitmap, 8, 8);
    EXPECT_NEAR(color[0], 0, 4);
    EXPECT_NEAR(color[1], 128, 4);
    EXPECT_NEAR(color[2], 255, 4);

    ASSERT_TRUE(Load(bitmap, sampledata::ToJpeg(picture, 95, true)));
    ASSERT_EQ(bitmap.BitCount(), 24);
    // The grey of this orange is 0.299 * 255 + 0.587 * 128, about 151. JPEG is lossy, hence the
    // tolerance.
    EXPECT_NEAR(PixelAt(bitmap, 8, 8)[0], 151, 4);
    EXPECT_EQ(PixelAt(bitmap, 8, 8)[0], PixelAt(bitmap, 8, 8)[2]);
}

// A few kilobytes of them would keep a loader busy for minutes.
TEST(Bitmap, RefusesJpegsOfEndlessScans)
{
    CBitmap bitmap;
    // Empty scans change nothing, so the grey 100 comes through. The limit has to lie somewhere
    // between these two counts.
    ASSERT_TRUE(Load(bitmap, MakeJpeg(100)));
    EXPECT_EQ(PixelAt(bitmap, 7, 7), (std::vector{100, 100, 100}));
    EXPECT_FALSE(Load(bitmap, MakeJpeg(1000)));
    EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(Bitmap, RefusesASizeThatTheFileCannotHold)
{
    const std::uint32_t white = 0xFFFFFFFF;
    Bytes bmp = sampledata::ToBmp({&white, 1, 1, 1}, 24);
    // Width and height are little-endian at bytes 18 and 22, so 0x10 in their second byte adds
    // 4096 to 1. Such a picture needs about 50 million bytes of pixels.
    bmp[19] = bmp[23] = 0x10; // 4097 x 4097
    CBitmap bitmap;
    EXPECT_FALSE(Load(bitmap, bmp));

    // These 16 million equal bytes shrink to a tiny PNG, so a check of size against file length
    // must leave room for compression.
    const std::vector<std::uint32_t> flat(2000 * 2000, white);
    EXPECT_TRUE(Load(bitmap, ToPng({flat.data(), 2000, 2000, 2000}, sampledata::PngKind::ColorAlpha)))
        << "however well it is compressed";
}

TEST(Bitmap, KeepsWhatACutFileHolds)
{
    const std::vector<std::uint32_t> white(64 * 64, 0xFFFFFFFF);
    const host::PictureView picture{white.data(), 64, 64, 64};
    CBitmap bitmap;
    const Bytes bmp = sampledata::ToBmp(picture, 24);
    // Rows are stored from the bottom up, so the first half of the file holds the lower ones; the
    // missing top is expected as zeros.
    ASSERT_TRUE(Load(bitmap, bmp.substr(0, bmp.size() / 2)));
    EXPECT_EQ(PixelAt(bitmap, 0, 63), (std::vector{255, 255, 255}));
    EXPECT_EQ(PixelAt(bitmap, 0, 0), (std::vector{0, 0, 0}));

    const Bytes jpeg = sampledata::ToJpeg(picture, 90);
    EXPECT_TRUE(Load(bitmap, jpeg.substr(0, jpeg.size() - 8)));
    const Bytes png = ToPng(picture, sampledata::PngKind::Color);
    EXPECT_FALSE(Load(bitmap, png.substr(0, png.size() / 2)));
    EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(Bitmap, RefusesImpossibleBmpHeaders)
{
    const Bytes good = sampledata::ToBmp(kSmall, 24);
    const struct
    {
        const char* name;
        std::size_t at;
        std::uint32_t value;
    } cases[] = {
        {"longer header", 14, 124}, {"no width", 18, 0},           {"upside down", 22, static_cast<std::uint32_t>(-2)},
        {"gigantic", 18, 1u << 30}, {"4 bits", 26, 4u << 16 | 1u}, {"run lengths", 30, 1},
    };
    for (const auto& [name, at, value] : cases)
    {
        SCOPED_TRACE(name);
        Bytes bytes = good;
        // Patches 32 bits, lowest byte first. At offset 26 they cover two 16-bit fields: 1 plane
        // and 4 bits per pixel.
        for (int i = 0; i < 4; ++i)
            bytes[at + i] = static_cast<char>(value >> 8 * i);
        CBitmap bitmap;
        EXPECT_FALSE(Load(bitmap, bytes));
        EXPECT_TRUE(bitmap.IsEmpty());
    }
}

// The pixels follow the palette, however long it is, and the colour masks.
TEST(Bitmap, SkipsSurplusColorsAndMasks)
{
    Bytes bytes = sampledata::ToBmp(kSmall, 24);
    // 44 + 1 * 256 = 300, and 4 bytes for each make the 1200 put in behind the headers of 14 + 40
    // bytes. The pixel offset in the file header is not adjusted, so the loader has to work out
    // the place from the number of colours.
    bytes[46] = 44; // 300 colours
    bytes[47] = 1;
    bytes.insert(54, Bytes(1200, 'x'));
    CBitmap bitmap;
    ASSERT_TRUE(Load(bitmap, bytes));
    EXPECT_EQ(PixelAt(bitmap, 0, 0), (std::vector{0, 0, 255}));

    bytes = sampledata::ToBmp(kSmall, 32);
    // Compression 3 announces three colour masks of 4 bytes. The filler in their place shows that
    // their values do not matter.
    bytes[30] = 3;
    bytes.insert(54, Bytes(12, 'x'));
    ASSERT_TRUE(Load(bitmap, bytes));
    EXPECT_EQ(PixelAt(bitmap, 0, 0), (std::vector{0, 0, 255, 255}));
}

TEST(Bitmap, SavesWhatItCanLoad)
{
    CBitmap bitmap;
    ASSERT_TRUE(Load(bitmap, sampledata::ToBmp(kSmall, 8)));
    const std::string path = testing::TempDir() + "BitmapTest.bmp";
    ASSERT_TRUE(bitmap.SaveBmp(path));
    CBitmap loaded;
    ASSERT_TRUE(loaded.LoadFromFile(path));
    EXPECT_EQ(PixelAt(loaded, 2, 0), PixelAt(bitmap, 2, 0));
    // At 8 bits a pixel is a mere index, so equal pixels mean equal colours only if the palettes
    // match too.
    EXPECT_TRUE(std::equal(std::begin(loaded.Info().palette), std::end(loaded.Info().palette), bitmap.Info().palette));
    EXPECT_FALSE(bitmap.SaveBmp(testing::TempDir() + "no such folder\\a.bmp"));
}

// Whatever a file holds, the load ends with an answer.
TEST(Bitmap, SurvivesDamagedFiles)
{
    std::mt19937 random(1);
    std::vector<std::uint32_t> noise(40 * 30);
    std::ranges::generate(noise, std::ref(random));
    const host::PictureView picture{noise.data(), 40, 30, 40};
    for (const Bytes& good :
         {ToPng(picture, sampledata::PngKind::ColorAlpha), ToPng(picture, sampledata::PngKind::Palette),
          sampledata::ToJpeg(picture, 80), sampledata::ToBmp(picture, 8), sampledata::ToBmp(picture, 32)})
    {
        CBitmap bitmap;
        ASSERT_TRUE(Load(bitmap, good));
        ReadDamaged(
            good,
            [&](const Bytes& bytes) {
                const bool isLoaded = Load(bitmap, bytes);
                // Exactly one may hold: loaded with a picture, or refused and empty. The bitmap is
                // reused, so a refusal also has to drop the picture of an earlier load.
                EXPECT_NE(isLoaded, bitmap.IsEmpty());
            },
            500);
    }
}

TEST(Bitmap, LoadsPicturesLinkedIntoTheProgram)
{
    static const Bytes bmp = sampledata::ToBmp(kSmall, 24);
    // A bitmap resource has no file header, so its 14 bytes are left off. The entry gets a span,
    // and the static string keeps the bytes in place behind it.
    const RegisterResource entry(CBitmap::kResourceType, 7001, Raw(bmp).subspan(14));
    CBitmap bitmap;
    ASSERT_TRUE(bitmap.LoadFromResource(7001));
    EXPECT_EQ(PixelAt(bitmap, 0, 0), (std::vector{0, 0, 255}));
    EXPECT_FALSE(bitmap.LoadFromResource(7002));
}
