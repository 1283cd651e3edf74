/*
 * Checks pixel by pixel what surfaces do with bitmaps, files, alpha masks, scaling, blur, wrapping
 * and raster waves. Tests fill a small surface with known values, draw or load, and compare the
 * pixels read back, often through Row. Colours are written as 0xAARRGGBB, rectangles as left, top,
 * right and bottom, the last two exclusive. The Raster fixture holds a picture whose pixels name
 * their own column and row, from which Lefts finds how far each strip moved. Calls with huge or
 * outlying numbers and no check after them only have to return.
 */
#include "engine/graphics/Bitmap.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SplitSurface.h"
#include "engine/graphics/SurfaceManager.h"

#include "Damage.h"
#include "base/Random.h"
#include "sampledata/formats/PictureFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <numeric>
#include <random>

namespace
{

using Pixels = std::vector<std::uint32_t>;

// A blank surface of one row, and its pixels.
Pixels Row(CSurface& surface, int y = 0)
{
    Pixels pixels;
    surface.CopyFromPixels(pixels, {0, float(y), float(surface.GetPhysicalWidth()), float(y + 1)});
    return pixels;
}

// Pixels 1, 2, 3, ... from the top left on.
void Number(CSurface& surface)
{
    Pixels pixels(std::size_t(surface.GetPhysicalWidth()) * surface.GetPhysicalHeight());
    std::iota(pixels.begin(), pixels.end(), 1);
    ASSERT_TRUE(surface.CopyToPixels(pixels));
}

class TemporaryFile
{
public:
    explicit TemporaryFile(const std::string& name) : path(testing::TempDir() + name) {}
    ~TemporaryFile() { std::remove(path.c_str()); }

    void Write(const std::string& bytes) const { std::ofstream(path, std::ios::binary) << bytes; }

    const std::string path;
};

} // namespace

TEST(Surface, ClipRectangleStaysInside)
{
    CMemorySurface surface(640, 480);
    surface.SetClipRect({-5, -5, 10000, 10000});
    EXPECT_EQ(surface.GetClipRect(), (RectF{0, 0, 640, 480}));
}

TEST(Surface, CopiesPixelsOutAndIn)
{
    CMemorySurface surface(3, 2);
    Number(surface);
    Pixels pixels;
    // The edges round to 2 and 4, so two columns come out of each row; column 3 lies outside the
    // surface and reads as 0.
    ASSERT_TRUE(surface.CopyFromPixels(pixels, {1.5f, 0, 4.4f, 2}));
    EXPECT_EQ(pixels, (Pixels{3, 0, 6, 0}));

    // Two by two pixels from column -1 and row 1 on: 10 falls off the left edge, 12 and 13 below
    // the last row, and only 11 arrives.
    ASSERT_TRUE(surface.CopyToPixels(Pixels{10, 11, 12, 13}, {-1, 1, 1, 3}));
    EXPECT_EQ(Row(surface, 1), (Pixels{11, 5, 6}));
    EXPECT_FALSE(surface.CopyToPixels(Pixels{}));
    EXPECT_FALSE(surface.CopyToPixels(Pixels{1, 2, 3}));
}

TEST(Surface, TakesBitmapsOfEveryDepth)
{
    struct Case
    {
        int bitCount;
        std::vector<std::uint8_t> row; // two pixels: black, and one of a colour
        Pixels pixels;
    };
    // 32-bit pixels keep their fourth byte as alpha; the other depths turn black transparent and
    // the rest opaque. For 16 bits, 0x0841 holds red 1, green 2 and blue 1 in 5, 6 and 5 bits,
    // which shift up to 8 each.
    const Case cases[] = {
        {32, {0, 0, 0, 9, 0x11, 0x22, 0x33, 0x44}, {0x09000000, 0x44332211}},
        {24, {0, 0, 0, 0x11, 0x22, 0x33}, {0, 0xFF332211}},
        {16, {0, 0, 0x41, 0x08}, {0, 0xFF080808}},
        {8, {0, 7}, {0, 0xFF998877}},
    };
    for (const Case& each : cases)
    {
        SCOPED_TRACE(each.bitCount);
        BitmapInfo info;
        info.width = 2;
        info.height = 2;
        info.bitCount = static_cast<std::uint16_t>(each.bitCount);
        info.palette[7] = 0x998877;
        std::vector<std::uint8_t> bits(2 * info.Pitch());
        std::copy(each.row.begin(), each.row.end(), bits.begin() + info.Pitch()); // the upper row

        CMemorySurface surface;
        ASSERT_TRUE(surface.CreateFromBitmap(info, bits.data(), 0));
        EXPECT_EQ(Row(surface, 0), each.pixels);
        EXPECT_EQ(Row(surface, 1), Pixels(2));

        CMemorySurface small(3, 1);
        small.CopyBitmapRect(info, bits.data(), 2, 0, {1, -1, 5, 5});
        EXPECT_EQ(Row(small), Pixels(3)) << "the row above the picture stays out";
        small.CopyBitmapRect(info, bits.data(), 2, 0, {1, 0, 5, 5});
        EXPECT_EQ(Row(small), (Pixels{0, 0, each.pixels[1]}));
    }

    // Over an opaque picture black stays black.
    CBitmap black;
    ASSERT_TRUE(black.Create(1, 1, 24));
    CMemorySurface surface(1, 1);
    surface.Clear(0xFFFFFFFF);
    surface.CopyBitmap(black.Info(), black.Bits(), 0, 0);
    EXPECT_EQ(surface.GetPixel(0, 0), 0xFF000000u);
}

TEST(Surface, HalfSizeOnesAverageBitmaps)
{
    const auto half = [](int bitCount, const std::vector<std::vector<std::uint8_t>>& rows) {
        BitmapInfo info;
        info.width = 3;
        info.height = 3;
        info.bitCount = static_cast<std::uint16_t>(bitCount);
        info.palette[1] = 0x404040;
        std::vector<std::uint8_t> bits(3 * info.Pitch());
        for (int y = 0; y < 3; ++y)
            std::copy(rows[y].begin(), rows[y].end(), bits.begin() + (2 - y) * info.Pitch());
        CMemoryHalfSurface surface;
        // Four by four pixels are stored as two by two, each the average of a block. In the
        // palette case the first block has three pixels of 0x40 and one of 0, so 0xC0 / 4 = 0x30.
        surface.Create(4, 4, 0);
        surface.CopyBitmap(info, bits.data(), 0, 0);
        Pixels pixels;
        surface.CopyFromPixels(pixels);
        return pixels;
    };
    // The pixels past the edge of the picture are those at its edge.
    EXPECT_EQ(half(8, {{1, 1, 0}, {1, 0, 0}, {0, 0, 1}}), (Pixels{0xFF303030, 0, 0, 0xFF404040}));
    const std::uint8_t f = 255;
    // The alphas 255, 0, 255 and 2 average to 128, and the two blue pixels give 510 / 4 = 127. The
    // green pixel has alpha 0 and lends no colour, nor do the 8s of the next block.
    EXPECT_EQ(half(32, {{f, 0, 0, f, 0, f, 0, 0, 8, 8, 8, 0},
                        {f, 0, 0, f, 0, 0, 0, 2, 8, 8, 8, 0},
                        std::vector<std::uint8_t>(12)}),
              (Pixels{0x8000007F, 0, 0, 0}));
}

TEST(Surface, LoadsAndSavesFiles)
{
    const TemporaryFile file("SurfaceTest.BMP");
    CMemorySurface surface(3, 2);
    surface.Clear(0x80102030);
    surface.SetPixel(2, 1, 0x00A0B0C0);
    ASSERT_TRUE(surface.SaveBmp(file.path));
    EXPECT_EQ(surface.GetName().substr(surface.GetName().size() - 15), "surfacetest.bmp");

    CMemorySurface loaded;
    ASSERT_TRUE(loaded.LoadFile(file.path, 0));
    // The alpha does not survive the file: 0x80 and 0x00 both come back as 0xFF.
    EXPECT_EQ(Row(loaded, 1), (Pixels{0xFF102030, 0xFF102030, 0xFFA0B0C0}));
    EXPECT_EQ(loaded.GetName(), surface.GetName());

    // A failed load also empties the surface of its former picture. Drawing from it or onto it
    // then has to change nothing.
    EXPECT_FALSE(loaded.LoadFile(file.path + ".none", 0));
    EXPECT_EQ(loaded.GetBits(), nullptr);
    EXPECT_EQ(loaded.GetPixel(0, 0), 0u);
    loaded.BltAll(surface, 0, 0);
    surface.BltAll(loaded, 0, 0);
    EXPECT_EQ(surface.GetPixel(0, 0), 0x80102030u);
}

// Their rows go straight to the surface, and have to give what a bitmap gives: also where the file is damaged.
TEST(Surface, JpegsLookAsTheirBitmapsDo)
{
    std::mt19937 random(1);
    std::vector<std::uint32_t> noise(37 * 21);
    std::ranges::generate(noise, std::ref(random));
    std::fill_n(noise.begin(), 37 * 8, 0u); // black is transparent
    const host::PictureView picture{noise.data(), 37, 21, 37};
    const TemporaryFile file("SurfaceTest.jpg");
    const auto compare = [&file](const std::string& bytes, CSurface&& loaded, CSurface&& expected) {
        file.Write(bytes);
        CBitmap bitmap;
        // The bitmap decides: the surface has to load exactly when the bitmap does. On failure the
        // && leaves expected empty, so the comparisons below then demand an empty loaded surface
        // as well.
        const bool isGood = bitmap.LoadFromFile(file.path);
        ASSERT_EQ(loaded.LoadFile(file.path, 0), isGood);
        EXPECT_EQ(isGood && expected.CreateFromBitmap(bitmap.Info(), bitmap.Bits(), 0), isGood);
        Pixels pixels, expectedPixels;
        loaded.CopyFromPixels(pixels);
        expected.CopyFromPixels(expectedPixels);
        EXPECT_EQ(pixels, expectedPixels);
        EXPECT_EQ(loaded.GetWidth(), expected.GetWidth()) << "nothing remains of a picture that cannot be read";
    };
    for (const bool isGray : {false, true})
    {
        const std::string good = sampledata::ToJpeg(picture, 90, isGray);
        compare(good, CMemorySurface(), CMemorySurface());
        compare(good, CMemoryHalfSurface(), CMemoryHalfSurface());
        ReadDamaged(
            good, [&](const std::string& bytes) { compare(bytes, CMemorySurface(), CMemorySurface()); }, 500);
    }
}

TEST(Surface, TakesItsAlphaFromMasks)
{
    const TemporaryFile file("SurfaceTest.fil");
    // A width of 3 and a height of 2 as four little-endian bytes each, then one alpha byte per
    // pixel. The length is passed because the text contains zero bytes.
    file.Write(std::string("\3\0\0\0\2\0\0\0\1\2\3\4\5\6", 14));
    CMemorySurface surface(2, 3);
    surface.Clear(0x00ABCDEF);
    ASSERT_TRUE(surface.CreateAlphaChannel(nullptr, file.path, false, false, false));
    EXPECT_EQ(Row(surface, 1), (Pixels{0x04ABCDEF, 0x05ABCDEF}));
    EXPECT_EQ(Row(surface, 2), (Pixels{0x00ABCDEF, 0x00ABCDEF}));
    // With all three flags set, the mask is turned both ways and inverted: the first pixel takes
    // the last byte, 255 - 6 = 0xF9.
    ASSERT_TRUE(surface.CreateAlphaChannel(nullptr, file.path, true, true, true));
    EXPECT_EQ(Row(surface, 0), (Pixels{0xF9ABCDEF, 0xFAABCDEF}));

    file.Write(std::string("\3\0\0\0\2\0\0\0\1\2", 10));
    EXPECT_FALSE(surface.CreateAlphaChannel(nullptr, file.path, false, false, false));
    EXPECT_EQ(surface.GetPixel(0, 0), 0xF9ABCDEFu);

    // The surface's alpha, then the mask's where that is not transparent.
    CMemorySurface own(4, 1), target(4, 1), mask(3, 1);
    own.Clear(0x11000000);
    target.Clear(0xFF00FF00);
    mask.CopyToPixels(Pixels{0x33FFFFFF, 0x00FFFFFF, 0x55FFFFFF});
    // The mask starts at column 2: 0x33 lands there, the transparent pixel leaves own's 0x11 in
    // column 3, and 0x55 falls off the edge. The target keeps its colours.
    ASSERT_TRUE(own.MergeAlphaChannel(mask, target, 2, 0, mask.GetRect(), 0));
    EXPECT_EQ(Row(target), (Pixels{0x1100FF00, 0x1100FF00, 0x3300FF00, 0x1100FF00}));
    ASSERT_TRUE(own.MergeAlphaChannel(mask, target, 0, 0, mask.GetRect(), DrawMode::MirrorX));
    EXPECT_EQ(Row(target), (Pixels{0x5500FF00, 0x1100FF00, 0x3300FF00, 0x1100FF00}));
    EXPECT_FALSE(own.MergeAlphaChannel(mask, mask, 0, 0, mask.GetRect(), 0));
}

TEST(Surface, SmoothScalingAveragesWhatAPixelCovers)
{
    CMemorySurface source(3, 2), target(4, 2);
    source.CopyToPixels(Pixels{0x00000000, 0x40000010, 0x80000080, 0x00000000, 0x40000010, 0x80000080});
    // The first pixel covers column 0 and half of column 1: alpha 32 / 1.5 = 21.3, so 0x15. The
    // second takes the other half and column 2: (32 + 128) / 1.5 = 106.7, rounded to 0x6B.
    source.BltSmooth(target, {1, 0, 3, 1}, {0, 0, 3, 2});
    // One and a half columns each.
    EXPECT_EQ(Row(target), (Pixels{0, 0x15000005, 0x6B00005B, 0}));

    source.BltSmooth(target, {0, 0, 3, 2}, source.GetRect());
    EXPECT_EQ(Row(target, 1), (Pixels{0, 0x40000010, 0x80000080, 0}));
    source.BltSmooth(target, {-4, -9, 400, 300}, {-5, -5, 9, 9});
    source.BltSmooth(target, {0, 0, 2, 2}, {5, 5, 9, 9});
}

TEST(Surface, BlurFadesOutAroundThePicture)
{
    CMemorySurface source(3, 1), target(7, 3);
    source.CopyToPixels(Pixels{0xFF0000F0, 0xFF000000, 0xFF000030});
    // The box is three by three. At column 1 it meets one source pixel: alpha 255 / 9 = 28 = 0x1C,
    // with that pixel's colour unchanged. At column 3 it meets all three: alpha 765 / 9 = 85 =
    // 0x55, and blue (240 + 0 + 48) / 3 = 96 = 0x60.
    source.DrawBlurAll(target, 2, 1, 1, 1);
    // Three rows, of which the picture fills one.
    EXPECT_EQ(Row(target, 1), (Pixels{0, 0x1C0000F0, 0x38000078, 0x55000060, 0x38000018, 0x1C000030, 0}));
    EXPECT_EQ(Row(target, 0), Row(target, 1));

    source.DrawBlurAll(target, 0, 1, 0, 0);
    EXPECT_EQ(Row(target, 1)[2], 0xFF000030u);
    // Target (0, 0) is now source column 2 and row 1, just below the picture, so its box meets
    // columns 1 and 2.
    source.DrawBlurAll(target, -2, -1, 1, 1);
    EXPECT_EQ(Row(target, 0)[0], 0x38000018u);
    source.DrawBlur(target, 1, 1, {-5, -5, 50, 50}, 1'000'000'000, 1'000'000'000);
}

TEST(Surface, WrappedSourcesGoOnAtTheOtherSide)
{
    CMemorySurface source(4, 2), target(6, 4);
    Number(source);
    for (int i = 0; i < 8; ++i)
        source.SetPixel(i % 4, i / 4, 0xFF000000 | (i + 1));
    for (const float turns : {0.0f, 4.0f, -4.0f})
    {
        target.Clear(0);
        // Source row 1 from column 2 on gives 7 and 8, then starts over at 5. Source row 2 wraps
        // to row 0. Shifts by 4, a whole width, change nothing.
        source.DrawWrap(target, {0, 0, 6, 2}, {2 + turns, 1, 8 + turns, 3});
        EXPECT_EQ(Row(target, 0), (Pixels{0xFF000007, 0xFF000008, 0xFF000005, 0xFF000006, 0xFF000007, 0xFF000008}));
        EXPECT_EQ(Row(target, 1), (Pixels{0xFF000003, 0xFF000004, 0xFF000001, 0xFF000002, 0xFF000003, 0xFF000004}));
    }
}

TEST(Surface, DrawsOntoTheTilesOfLargePictures)
{
    CMemorySurfaceManager surfaces(0);
    CSplitSurface large;
    ASSERT_TRUE(large.Create(surfaces, 20, 10, 8, 8, 0));
    CMemorySurface source(6, 1);
    Number(source);
    const auto row = [&] {
        Pixels pixels;
        for (int column = 0; column < 3; ++column)
            for (const std::uint32_t pixel : Row(large.GetTile(0, column), 3))
                pixels.push_back(pixel);
        return pixels;
    };
    source.BltAllToSplit(large, 6, 3);
    EXPECT_EQ(row(), (Pixels{0, 0, 0, 0, 0, 0, 1, 2, 3, 4, 5, 6, 0, 0, 0, 0, 0, 0, 0, 0}));
    // Mirrored, 6 5 4 3 2 1 starts at column -2, so 4 3 2 1 remains. The next draw mirrors only
    // the pixels 2 to 6 and loses 3 and 2 beyond column 19.
    source.BltAllToSplit(large, -2, 3, DrawMode::MirrorX);
    source.BltToSplit(large, 17, 3, {1, 0, 6, 1}, DrawMode::MirrorX);
    EXPECT_EQ(row(), (Pixels{4, 3, 2, 1, 0, 0, 1, 2, 3, 4, 5, 6, 0, 0, 0, 0, 0, 6, 5, 4}));
}

class Raster : public testing::Test
{
protected:
    Raster()
    {
        for (int y = 0; y < 8; ++y)
            for (int x = 0; x < 8; ++x)
                picture.SetPixel(x, y, 0xFF000000 | (y + 1) << 8 | (x + 1));
    }

    // Where the picture's first column lands in each of the rows from 12 to 19; -1 without one.
    std::vector<int> Lefts()
    {
        std::vector<int> lefts;
        for (int y = 12; y < 20; ++y)
        {
            const Pixels row = Row(target, y);
            const auto found =
                std::find_if(row.begin(), row.end(), [](std::uint32_t pixel) { return (pixel & 0xFF) == 1; });
            lefts.push_back(found == row.end() ? -1 : int(found - row.begin()));
        }
        return lefts;
    }

    CMemorySurface picture{8, 8};
    CMemorySurface target{32, 32};
};

TEST_F(Raster, WithoutWavesIsAPlainDraw)
{
    for (const std::uint32_t mode : {0u, DrawMode::MirrorX, DrawMode::MirrorY, DrawMode::MirrorMask})
    {
        Pixels plain, rows, columns;
        picture.BltAll(target, 12, 12, mode);
        target.CopyFromPixels(plain);
        target.Clear(0);
        picture.BltRasterAll(target, 12, 12, {}, mode);
        target.CopyFromPixels(rows);
        target.Clear(0);
        picture.BltRasterVAll(target, 12, 12, {}, mode);
        target.CopyFromPixels(columns);
        EXPECT_EQ(rows, plain);
        EXPECT_EQ(columns, plain);
    }
}

TEST_F(Raster, MovesStripsByWavesShearAndChance)
{
    // Half a turn a strip: 8 * 4096 is half of 65536, and row 12 begins a turn.
    picture.BltRaster(target, 12, 12, picture.GetRect(), {0, 3, 4096});
    EXPECT_EQ(Lefts(), (std::vector{9, 15, 9, 15, 9, 15, 9, 15}));

    target.Clear(0);
    // A shear of 256 is one pixel a row, measured from the middle: the first row moves by -4, the
    // fifth stays at 12 and the last moves by 3.
    picture.BltRaster(target, 12, 12, picture.GetRect(), {.shear = 256});
    EXPECT_EQ(Lefts(), (std::vector{8, 9, 10, 11, 12, 13, 14, 15}));

    // Each strip takes its pixels two rows further up; the last ones land below the picture.
    target.Clear(0);
    picture.BltRaster(target, 12, 12, picture.GetRect(), {.pickAmplitude = 2});
    EXPECT_EQ(target.GetPixel(12, 13), 0u);
    EXPECT_EQ(target.GetPixel(12, 14), 0xFF000101u);
    EXPECT_EQ(target.GetPixel(12, 21), 0xFF000801u);

    g_rasterRandom.Seed(4);
    std::vector<int> seen(32);
    for (int round = 0; round < 50; ++round)
    {
        target.Clear(0);
        picture.BltRaster(target, 12, 12, picture.GetRect(), {.jitter = 3, .jitterChance = 100});
        // A row without the first column yields -1, for which at throws, so a strip that vanished
        // cannot pass unnoticed.
        for (const int left : Lefts())
            ++seen.at(left);
    }
    // A jitter of 3 reaches from 12 - 3 = 9 up to 14, not 15: six places. The 50 rounds draw 400
    // strips, enough to meet each place, and the fixed seed makes the outcome repeatable.
    EXPECT_EQ(std::count_if(seen.begin(), seen.end(), [](int count) { return count > 0; }), 6);
    EXPECT_GT(seen[9], 0);
    EXPECT_GT(seen[14], 0);
    target.Clear(0);
    picture.BltRaster(target, 12, 12, picture.GetRect(), {.jitter = 3, .jitterChance = -1});
    EXPECT_EQ(Lefts(), std::vector<int>(8, 12));
}

TEST_F(Raster, WorksOnHalfSizeSurfacesAndWithAnyNumbers)
{
    CMemoryHalfSurface half, screen;
    half.Create(16, 16, 0);
    screen.Create(64, 64, 0);
    half.Clear(0xFF000001);
    // Positions count full-size pixels while GetPixel counts stored ones: 24 becomes 12, and the
    // picture 16 wide fills columns 12 to 19.
    half.BltRasterAll(screen, 24, 24, {});
    EXPECT_EQ(screen.GetPixel(12, 12), 0xFF000001u);
    EXPECT_EQ(screen.GetPixel(19, 19), 0xFF000001u);
    EXPECT_EQ(screen.GetPixel(20, 19), 0u);

    // This fits a 32-bit int, whose limit is 2,147,483,647, but its double does not; 3e9f lies
    // beyond that range altogether.
    constexpr int large = 2'000'000'000;
    picture.DrawRasterStretch(target, {0, 0, 3e9f, 20}, {0, 0, 8, 8},
                              {large, large, large, large, large, large, large, large, 100, large});
    picture.DrawRasterVStretch(target, {-3e9f, -1e9f, 3e9f, 20}, {0, 0, 8, 8},
                               {-large, -large, -large, -large, large, -large, large, large, 100, -large});
    // Of these 16,777,216 rows the target can show at most 32.
    picture.DrawRasterStretch(target, {0, 0, 8, 1 << 24}, {0, 0, 8, 8}, {});
}
