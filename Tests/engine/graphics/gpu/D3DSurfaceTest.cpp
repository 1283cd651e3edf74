/*
 * Draws the same things with CD3DSurface on a real GPU and with CMemorySurface, then compares the
 * pixels. Where the GPU has its own way of mixing, formulas for a single colour channel take the
 * place of the memory surface. The GPU and the batch are opened once for the whole suite, while
 * each test gets new surfaces filled with the same random pixels. The last tests cover
 * perspective, half-size surfaces and two threads that share the batch.
 */
#include "engine/graphics/gpu/D3DSurface.h"

#include "base/Random.h"
#include "engine/graphics/MemorySurface.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <thread>

namespace
{

constexpr int kSize = 64;
constexpr std::uint32_t kBoth = SurfaceType::Texture | SurfaceType::RenderTarget;

using Pixels = std::vector<std::uint32_t>;

Pixels ReadAll(CSurface& surface)
{
    // CopyFromPixels fills the vector from the surface, and CopyToPixels goes the other way.
    Pixels pixels;
    EXPECT_TRUE(surface.CopyFromPixels(pixels));
    return pixels;
}

int Channel(std::uint32_t pixel, int number)
{
    // Channel 0 is blue, 1 green, 2 red and 3 alpha: of 0xFF336699, channel 1 is 0x66.
    return pixel >> number * 8 & 255;
}

// The largest difference between the colours of two pictures.
int Distance(const Pixels& a, const Pixels& b)
{
    int largest = 0;
    // Alpha is left out, so two pictures that differ only there have the distance 0. The second
    // picture must have at least as many pixels as the first. For 0x102030 and 0x10242F the
    // differences are 1, 4 and 0, which gives 4.
    for (std::size_t i = 0; i < a.size(); ++i)
        for (int channel = 0; channel < 3; ++channel)
            largest = std::max(largest, std::abs(Channel(a[i], channel) - Channel(b[i], channel)));
    return largest;
}

// Everything is drawn twice: by the GPU and in memory.
class D3DSurface : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        std::string error;
        gpu = host::OpenGpu(error);
        ASSERT_TRUE(gpu) << error;
        batch = std::make_unique<CD3DBatch>(*gpu);
    }

    static void TearDownTestSuite()
    {
        // The batch was built on the GPU and has to go before it.
        batch.reset();
        gpu.reset();
    }

    D3DSurface()
    {
        RandomEngine random;
        // A fixed seed gives every test the same pixels, so a failure can be repeated.
        random.Seed(7);
        Pixels below;
        Pixels above;
        for (int i = 0; i < kSize * kSize; ++i)
        {
            // The target starts opaque throughout. In the picture one pixel in three is opaque,
            // one is fully transparent and one keeps its random alpha, so both ends of the alpha
            // range and values between them are met in every draw.
            below.push_back(random() | 0xFF000000);
            above.push_back(random());
            if (i % 3 == 0)
                above.back() |= 0xFF000000;
            else if (i % 3 == 1)
                above.back() &= 0x00FFFFFF;
        }
        // Both kinds get the same pixels, which makes any later difference the work of the
        // drawing.
        for (CSurface* surface : {static_cast<CSurface*>(&cardTarget), static_cast<CSurface*>(&memoryTarget)})
        {
            surface->Create(kSize, kSize, kBoth);
            surface->CopyToPixels(below);
        }
        for (CSurface* surface : {static_cast<CSurface*>(&cardPicture), static_cast<CSurface*>(&memoryPicture)})
        {
            surface->Create(kSize, kSize, SurfaceType::Texture);
            surface->CopyToPixels(above);
        }
    }

    // Shared by all tests of the suite. Whatever a test changes in the batch, such as its filter,
    // stays for the next one unless it is set back.
    static inline std::unique_ptr<host::Gpu> gpu;
    static inline std::unique_ptr<CD3DBatch> batch;
    CD3DSurface cardTarget{*batch};
    CD3DSurface cardPicture{*batch};
    CMemorySurface memoryTarget;
    CMemorySurface memoryPicture;
};

struct ModeCase
{
    // One way of drawing, to be tried with each of the params in turn. Modes that are given no
    // particular value get a single 0, as an empty list would skip them without a failure.
    DrawFamily family;
    std::uint32_t mode;
    std::vector<int> params;
};

} // namespace

TEST_F(D3DSurface, MixesLikeMemorySurfaces)
{
    // Both ends and their neighbours are included, since 255 and 256 are where roundings of a
    // weight show first.
    const std::vector<int> weights = {0, 1, 100, 255, 256};
    const std::vector<int> colors = {0, 0x4080C0, 0xFFFFFF};
    const ModeCase cases[] = {
        {DrawFamily::Blt, DrawMode::Normal, {0}},
        {DrawFamily::Blt, DrawMode::Color, colors},
        {DrawFamily::Blt, DrawMode::ColorHalf, colors},
        {DrawFamily::Blt, DrawMode::Dark, weights},
        {DrawFamily::Blt, DrawMode::Light, weights},
        {DrawFamily::Blt, DrawMode::Half, {0}},
        {DrawFamily::Blt, DrawMode::Alpha, weights},
        {DrawFamily::Blt, DrawMode::Add, weights},
        {DrawFamily::Blt, DrawMode::Dec, weights},
        {DrawFamily::Blt, DrawMode::Tint, colors},
        {DrawFamily::Blt, DrawMode::AddTint, colors},
        {DrawFamily::Blt, DrawMode::Negative, {0}},
        {DrawFamily::Blt, DrawMode::AlphaAdd, weights},
        {DrawFamily::Draw, DrawMode::Normal, {0}},
        {DrawFamily::Draw, DrawMode::Color, colors},
        {DrawFamily::Draw, DrawMode::Dark, weights},
        {DrawFamily::Draw, DrawMode::Light, weights},
        {DrawFamily::Draw, DrawMode::Alpha, weights},
        {DrawFamily::Draw, DrawMode::Add, weights},
        {DrawFamily::Draw, DrawMode::Dec, weights},
        {DrawFamily::Draw, DrawMode::Tint, colors},
        {DrawFamily::Draw, DrawMode::AddTint, colors},
        {DrawFamily::Draw, DrawMode::Shadow, weights},
        {DrawFamily::Draw, DrawMode::AlphaAdd, weights},
        {DrawFamily::Draw, DrawMode::Negative, {0}},
        {DrawFamily::Fade, DrawMode::Dark, {0, 128, 200, 255}},
        {DrawFamily::Fade, DrawMode::Light, {0, 128, 200, 255}},
        {DrawFamily::Fade, DrawMode::Alpha, {0, 128, 200, 255}},
    };
    const Pixels below = ReadAll(memoryTarget);
    for (const auto& [family, mode, params] : cases)
    {
        for (const int param : params)
        {
            // Both targets are put back before each draw. Otherwise the small differences allowed
            // here would add up from case to case.
            memoryTarget.CopyToPixels(below);
            cardTarget.CopyToPixels(below);
            memoryPicture.DrawAs(family, memoryTarget, 0, 0, memoryPicture.GetRect(), mode, param);
            cardPicture.DrawAs(family, cardTarget, 0, 0, cardPicture.GetRect(), mode, param);
            EXPECT_LE(Distance(ReadAll(cardTarget), ReadAll(memoryTarget)), 4)
                << "family " << int(family) << " mode " << mode << " param " << param;
        }
    }
}

// What the GPU does in its own way, each colour from 0 to 1: d the target, s the source, a its alpha.
TEST_F(D3DSurface, HasModesOfItsOwn)
{
    struct Color
    {
        float red, green, blue;

        // The weights add up to 1, so white stays 1 and a grey keeps its value.
        float Gray() const { return 0.299f * red + 0.587f * green + 0.114f * blue; }
    };
    struct Rule
    {
        DrawFamily family;
        std::uint32_t mode;
        int param;
        // Called for one channel at a time; gray is the same for all three channels of a pixel.
        std::function<float(float d, float s, float a, float gray)> mix;
    };
    const auto over = [](float d, float s, float a) { return s * a + d * (1 - a); };
    // 0x3C is 60, and 0x3C3C3C has it in all three channels, so a rule need not know which channel
    // it is mixing.
    const float sixty = 60 / 255.0f;
    // Some parameters are there to show how they count. Fading with 50 weighs 100 of 255; the 9
    // given to Multiply changes nothing, nor does the alpha of the source. The last two rules
    // return d: with these combinations of family and mode the target stays as it was.
    const Rule rules[] = {
        {DrawFamily::Blt, DrawMode::Gray, 0, [](float, float, float, float gray) { return gray; }},
        {DrawFamily::Draw, DrawMode::Gray, 0, [&](float d, float, float a, float gray) { return over(d, gray, a); }},
        {DrawFamily::Blt, DrawMode::Sepia, 0x3C3C3C, [&](float, float, float, float gray) { return gray * sixty; }},
        {DrawFamily::Draw, DrawMode::Sepia, 0x3C3C3C,
         [&](float d, float, float a, float gray) { return over(d, gray * sixty, a); }},
        {DrawFamily::Blt, DrawMode::AddColor, 0x3C3C3C,
         [&](float, float s, float, float) { return std::min(s + sixty, 1.0f); }},
        {DrawFamily::Draw, DrawMode::AddColor, 0x3C3C3C,
         [&](float d, float s, float a, float) { return over(d, std::min(s + sixty, 1.0f), a); }},
        {DrawFamily::Draw, DrawMode::Half, 0, [&](float d, float s, float a, float) { return over(d, s, a / 2); }},
        {DrawFamily::Draw, DrawMode::ColorHalf, 0x3C3C3C,
         [&](float d, float, float a, float) { return over(d, sixty, a / 2); }},
        {DrawFamily::Blt, DrawMode::Multiply, 9, [](float d, float s, float, float) { return d * s; }},
        {DrawFamily::Draw, DrawMode::Multiply, 9, [](float d, float s, float, float) { return d * s; }},
        {DrawFamily::Fade, DrawMode::Dark, 50, [](float, float s, float a, float) { return s * a * 100 / 255; }},
        {DrawFamily::Fade, DrawMode::Alpha, 50,
         [&](float d, float s, float a, float) { return over(d, s, a * 100 / 255); }},
        {DrawFamily::Blt, DrawMode::Dither, 128, [](float d, float, float, float) { return d; }},
        {DrawFamily::Draw, DrawMode::DecTint, 128, [](float d, float, float, float) { return d; }},
    };
    const Pixels below = ReadAll(memoryTarget);
    const Pixels above = ReadAll(memoryPicture);
    for (const Rule& rule : rules)
    {
        cardTarget.CopyToPixels(below);
        cardPicture.DrawAs(rule.family, cardTarget, 0, 0, cardPicture.GetRect(), rule.mode, rule.param);
        Pixels expected;
        for (std::size_t i = 0; i < below.size(); ++i)
        {
            const auto at = [i](const Pixels& pixels, int channel) { return Channel(pixels[i], channel) / 255.0f; };
            // Red comes from channel 2 and blue from channel 0, the reverse of their numbers.
            const float gray = Color{at(above, 2), at(above, 1), at(above, 0)}.Gray();
            expected.push_back(0);
            for (int channel = 0; channel < 3; ++channel)
            {
                const float mixed = rule.mix(at(below, channel), at(above, channel), at(above, 3), gray);
                // Mixed has to lie between 0 and 1, as anything above 255 would run into the next
                // channel; that is why the rules that add end in a min. A mixed value of 0.5 gives
                // 127.5, rounded to 128. The alpha stays 0, which Distance does not look at.
                expected.back() |= static_cast<std::uint32_t>(std::lround(mixed * 255)) << channel * 8;
            }
        }
        EXPECT_LE(Distance(ReadAll(cardTarget), expected), 3) << "family " << int(rule.family) << " mode " << rule.mode;
    }
}

TEST_F(D3DSurface, PutsEverythingWhereMemorySurfacesDo)
{
    using Draw = std::function<void(CSurface & target, CSurface & picture)>;
    const RectF all{0, 0, kSize, kSize};
    // Each entry runs twice, on the GPU's surfaces and on the memory ones, and must leave the same
    // picture. The expected result is written down nowhere; only the agreement counts.
    const std::pair<const char*, Draw> draws[] = {
        {"cut and mirrored", [&](CSurface& t, CSurface& p) { p.Blt(t, -9, 50, all, DrawMode::MirrorX); }},
        {"beyond the source",
         [&](CSurface& t, CSurface& p) {
             // The picture has 64 x 64 pixels, so only 0 to 30 across and 40 to 64 down exist.
             // Being mirrored as well, the part that is cut off must go missing at the opposite
             // end.
             p.Blt(t, 3, 5, {-10, 40, 30, 90}, DrawMode::MirrorY);
         }},
        {"inside the clip rectangle",
         [&](CSurface& t, CSurface& p) {
             t.SetClipRect({10, 12, 40, 33});
             p.BltAll(t, 2, 3);
             t.FillAll(0x102030, DrawMode::Alpha, 128);
         }},
        {"nothing to see",
         [&](CSurface& t, CSurface& p) {
             // A clip rectangle from 20 to 20 has no width, so neither the picture nor the fill
             // may leave a trace.
             t.SetClipRect({20, 20, 20, 60});
             p.BltAll(t, 0, 0);
             t.FillAll(0);
         }},
        {"cleared beyond the clip rectangle",
         [&](CSurface& t, CSurface&) {
             t.SetClipRect({20, 20, 30, 30});
             t.Clear(0xFF336699);
         }},
        {"scaled by whole numbers",
         [&](CSurface& t, CSurface& p) {
             // 16 x 8 pixels become 48 x 32, three times as wide and four times as high, so each
             // source pixel turns into a block of its own.
             p.BltStretch(t, {4, 8, 52, 40}, {8, 8, 24, 16}, DrawMode::MirrorX);
         }},
        {"waves",
         [&](CSurface& t, CSurface& p) {
             p.BltRaster(t, 0, 0, all, {4000, 6, 90});
         }},
        {"fills",
         [](CSurface& t, CSurface&) {
             std::uint32_t mode = 0;
             // Each mode gets a strip 8 pixels wide, with a filled rectangle above and a frame
             // below. The eight strips start at 0, 8 and so on to 56 and just fill the 64 pixels.
             for (const auto each : {DrawMode::Normal, DrawMode::Half, DrawMode::Alpha, DrawMode::Add, DrawMode::Dec,
                                     DrawMode::Negative, DrawMode::AlphaAdd, DrawMode::Gray})
             {
                 const float x = static_cast<float>(mode++ * 8);
                 t.FillRect({x, 4, x + 6, 30}, 0xFF60A0E0, each, 90);
                 t.FrameRect({x, 32, x + 7, 60}, 0x60A0E0, each, 90);
             }
         }},
        {"lines",
         [](CSurface& t, CSurface&) {
             t.DrawLine(2, 3, 60, 17, 0xFF8000);
             t.DrawLine(50, 60, 12, 9, 0xFF8000, DrawMode::Alpha, 200);
             // Both ends are the same point.
             t.DrawLine(5, 5, 5, 5, 0xFFFFFF);
             t.DrawHLine(40, 8, 30, 0xFFFFFF); // the wrong way round
             t.DrawHLine(0, 63, 40, {0x000000, 0x8080FF});
             t.DrawVLine(33, 0, 63, {0x102030, 0xA0A0A0});
         }},
        {"a picture onto itself", [&](CSurface& t, CSurface&) { t.BltAll(t, 5, 7); }},
        {"read, changed and drawn again",
         [](CSurface& t, CSurface& p) {
             // The order matters here. The first draw must show the old pixel at 3, 3, though it
             // is changed right afterwards. The second one brings the green to 10 + 3 = 13, from
             // where it is read back out of the target, and the third must still find it in the
             // picture.
             p.BltAll(t, 0, 0);
             p.SetPixel(3, 3, 0xFF00FF00);
             p.Blt(t, 10, 10, {0, 0, 8, 8});
             t.SetPixel(1, 1, t.GetPixel(13, 13));
             p.Blt(t, 30, 30, {0, 0, 8, 8});
         }},
    };
    const Pixels below = ReadAll(memoryTarget);
    const Pixels above = ReadAll(memoryPicture);
    // With the filter on, the GPU would blend neighbouring pixels when it scales, which the
    // block-by-block comparison could not bear.
    batch->SetFilter(false);
    for (const auto& [name, draw] : draws)
    {
        for (CSurface* target : {static_cast<CSurface*>(&cardTarget), static_cast<CSurface*>(&memoryTarget)})
        {
            // Some of the draws set a clip rectangle, which would also limit the ones after them.
            target->ResetClipRect();
            target->CopyToPixels(below);
        }
        // The pictures are restored too, as the last entry changes a pixel in them.
        cardPicture.CopyToPixels(above);
        memoryPicture.CopyToPixels(above);
        draw(cardTarget, cardPicture);
        draw(memoryTarget, memoryPicture);
        EXPECT_LE(Distance(ReadAll(cardTarget), ReadAll(memoryTarget)), 3) << name;
    }
    // The batch outlives this test, so the filter is put back for the others.
    batch->SetFilter(true);
}

TEST_F(D3DSurface, SeesTurnedPicturesInPerspective)
{
    // A picture of two halves, turned about its vertical middle: the half that comes nearer is wider.
    CD3DSurface halves(*batch);
    halves.Create(100, 100, kBoth);
    halves.FillRect({0, 0, 50, 100}, 0xFF0000);
    halves.FillRect({50, 0, 100, 100}, 0x0000FF);
    CD3DSurface target(*batch);
    target.Create(100, 100, kBoth);
    // 8192 is an eighth of a full turn of 65536, which makes 45 degrees.
    halves.DrawRotate(target, {0, 0, 100, 100}, halves.GetRect(), {50, 50}, {0, 8192, 0});
    int reds = 0;
    int blues = 0;
    for (int x = 0; x < 100; ++x)
    {
        // A comparison adds 1 or 0. Pixels where the halves blend or that lie beside the picture
        // count for neither colour.
        reds += target.GetPixel(x, 50) == 0xFFFF0000;
        blues += target.GetPixel(x, 50) == 0xFF0000FF;
    }
    // cos 45 degrees x 50 pixels, seen from 150 pixels away, from either side.
    const double side = 50 * std::sqrt(0.5);
    // Side is about 35.4, so the far half shows about 28.6 pixels and the near one about 46.3.
    const double far = side / (1 + side / 150);
    const double near = side / (1 - side / 150);
    // Smaller and larger are compared, not red and blue, so the test does not say which half comes
    // nearer.
    EXPECT_NEAR(std::min(reds, blues), far, 2);
    EXPECT_NEAR(std::max(reds, blues), near, 2);
}

TEST_F(D3DSurface, HalfSizeOnesTakeFullSizeCoordinates)
{
    CD3DHalfSurface gpu(*batch);
    CMemoryHalfSurface memory;
    for (CSurface* surface : {static_cast<CSurface*>(&gpu), static_cast<CSurface*>(&memory)})
    {
        ASSERT_TRUE(surface->Create(101, 51, kBoth));
        // Odd sizes are rounded down: 101 x 51 is stored as 50 x 25, and the width seen from
        // outside is twice that, 100.
        EXPECT_EQ(surface->GetStoredSize(), (Point{50, 25}));
        EXPECT_EQ(surface->GetWidth(), 100);
        surface->FillRect({20, 10, 60, 30}, 0xFF8000);
        surface->DrawLine(0, 48, 98, 48, 0x00FF00);
    }
    EXPECT_EQ(Distance(ReadAll(gpu), ReadAll(memory)), 0);

    CD3DHalfSurface turned(*batch);
    turned.Create(100, 50, kBoth);
    gpu.BltRotate(turned, {0, 0, 100, 50}, gpu.GetRect(), {50, 25}, {32768}); // upside down
    // GetPixel counts stored pixels, unlike the drawing calls. The rectangle from 20, 10 to 60, 30
    // is stored from 10, 5 to 30, 15, so 12, 7 lies inside it; half a turn takes that point to 37,
    // 17.
    EXPECT_EQ(turned.GetPixel(49 - 12, 24 - 7), gpu.GetPixel(12, 7));
    // Makes sure that the two equal pixels above are the orange of the rectangle and not both
    // background.
    EXPECT_EQ(turned.GetPixel(49 - 12, 24 - 7), 0xFFFF8000);
}

TEST_F(D3DSurface, AreDrawnByOneThreadAtATime)
{
    // One thread draws frames while another one makes pictures, as when the game loads.
    const auto draw = [&](CSurface& target) {
        for (int i = 0; i < 50; ++i)
        {
            // Held from the clear to the flush, so that nothing of the other thread gets in
            // between, and released after each frame to let it have its turn.
            const std::lock_guard scene(*batch);
            target.Clear(0xFF000000 | i);
            cardPicture.Blt(target, 0, 0, {0, 0, 8, 8});
            batch->Flush();
        }
    };
    std::thread other([&] { draw(cardTarget); });
    for (int i = 0; i < 50; ++i)
    {
        CD3DSurface picture(*batch);
        picture.Create(16, 16, kBoth);
        picture.Clear(0xFF00FF00);
        EXPECT_EQ(picture.GetPixel(5, 5), 0xFF00FF00);
    }
    other.join();
    // 20, 20 lies outside the 8 x 8 pixels of the picture and shows the clear colour of the last
    // round, i = 49; 4, 4 lies inside and shows the picture.
    EXPECT_EQ(cardTarget.GetPixel(20, 20), 0xFF000000 | 49);
    EXPECT_EQ(cardTarget.GetPixel(4, 4), cardPicture.GetPixel(4, 4));
}
