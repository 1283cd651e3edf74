/*
 * Draws with a real GPU and compares the pixels read back, which are 0xAARRGGBB values in rows
 * from the top. The fixture opens a GPU without a window for each of its tests, while the last
 * test opens one on a window to see what is presented. The GPU object is also the lock, and the
 * tests hold it around their texture calls on whichever thread they make them.
 */
#include "host/gpu/Gpu.h"

#include "host/window/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <thread>

namespace
{

constexpr std::uint32_t kRed = 0xFFFF0000;
constexpr std::uint32_t kGreen = 0xFF00FF00;
constexpr std::uint32_t kBlue = 0xFF0000FF;
constexpr std::uint32_t kWhite = 0xFFFFFFFF;
constexpr std::uint32_t kBlack = 0xFF000000;

// Corners run clockwise from the top left, and the source rectangle is matched to them in that
// order. The colors keep their default, which comes out white where there is no picture.
host::GpuQuad Quad(const RectF& place, const RectF& source = {})
{
    return {.corners = {PointF{place.left, place.top},
                        {place.right, place.top},
                        {place.right, place.bottom},
                        {place.left, place.bottom}},
            .source = source};
}

class Gpu : public testing::Test
{
protected:
    void SetUp() override
    {
        std::string error;
        gpu = host::OpenGpu(error);
        ASSERT_TRUE(gpu) << error;
    }

    // The caller must hold the GPU's lock. Rows follow each other without a gap, so the last
    // number is the width again.
    host::GpuTexture MakeTexture(int width, int height, const std::vector<std::uint32_t>& pixels)
    {
        const host::GpuTexture texture = gpu->CreateTexture(width, height);
        gpu->Write(texture, {pixels.data(), width, height, width});
        return texture;
    }

    // count has to be the width times the height of the texture.
    std::vector<std::uint32_t> Read(host::GpuTexture texture, int count)
    {
        std::vector<std::uint32_t> pixels(count);
        gpu->Read(texture, pixels);
        return pixels;
    }

    std::unique_ptr<host::Gpu> gpu;
};

} // namespace

TEST_F(Gpu, PutsPicturesWhereTheyBelong)
{
    const std::lock_guard guard(*gpu);
    const auto picture = MakeTexture(2, 2, {kRed, kGreen, kBlue, kWhite});
    const auto target = gpu->CreateTexture(4, 3);
    // A new texture must be all zero, since the draws below leave parts of it untouched.
    EXPECT_EQ(Read(target, 12), std::vector<std::uint32_t>(12, 0));

    const host::GpuQuad quad = Quad({1, 1, 3, 3}, {2, 0, 0, 2}); // left and right exchanged
    gpu->Draw({target, {0, 0, 4, 3}, picture, host::GpuPaint::TextureAlpha}, {&quad, 1});
    // The upper row, red and green, arrives as green and red at the indices 5 and 6, because place
    // (1, 1) is 1 * 4 + 1.
    EXPECT_EQ(Read(target, 12), (std::vector<std::uint32_t>{0, 0, 0, 0, 0, kGreen, kRed, 0, 0, kWhite, kBlue, 0}));

    // The quad covers the whole target, but the pass's rectangle limits it to column 3 of the rows
    // 0 and 1, so just the indices 3 and 7 turn white.
    const host::GpuQuad all = Quad({0, 0, 4, 3});
    gpu->Draw({target, {3, 0, 4, 2}}, {&all, 1});
    EXPECT_EQ(Read(target, 12),
              (std::vector<std::uint32_t>{0, 0, 0, kWhite, 0, kGreen, kRed, kWhite, 0, kWhite, kBlue, 0}));
}

TEST_F(Gpu, ScalesSmoothlyOrInSquaresAndNeverShowsWhatLiesBeside)
{
    const std::lock_guard guard(*gpu);
    const auto picture = MakeTexture(4, 1, {kRed, kBlack, kWhite, kRed});
    const auto target = gpu->CreateTexture(8, 1);
    // The source takes the black and the white pixel from between two red ones. Smoothing must
    // stop at its edge, or red would leak into the ends.
    const host::GpuQuad quad = Quad({0, 0, 8, 1}, {1, 0, 3, 1});
    host::GpuPass pass{target, {0, 0, 8, 1}, picture, host::GpuPaint::TextureAlpha};
    gpu->Draw(pass, {&quad, 1});
    const auto smooth = Read(target, 8);
    // Pixel i takes its colour at 1 + (i + 0.5) / 4 in the picture, where black has its centre at
    // 1.5 and white at 2.5. For i = 2 that is 1.625, an eighth of the way: 255 / 8 = 32. Before
    // 1.5 and after 2.5 the colour stays as it is.
    const int expected[] = {0, 0, 32, 96, 159, 223, 255, 255};
    for (int i = 0; i < 8; ++i)
        for (const int shift : {0, 8, 16})
            EXPECT_NEAR(int(smooth[i] >> shift & 255), expected[i], 2) << i;

    pass.isSmooth = false;
    gpu->Draw(pass, {&quad, 1});
    EXPECT_EQ(Read(target, 8),
              (std::vector<std::uint32_t>{kBlack, kBlack, kBlack, kBlack, kWhite, kWhite, kWhite, kWhite}));
}

TEST_F(Gpu, TakesMoreQuadsThanItsBufferHolds)
{
    const std::lock_guard guard(*gpu);
    const auto target = gpu->CreateTexture(200, 200);
    std::vector<host::GpuQuad> quads;
    std::vector<std::uint32_t> expected;
    for (std::uint32_t i = 0; i < 40000; ++i)
    {
        const float x = i % 200;
        // A whole division: i = 401 gives column 1 in row 2.
        const float y = i / 200;
        // i stays below 2 to the 24th, so it leaves the alpha alone and gives each quad a colour
        // of its own. A quad lost or misplaced between two fillings of the buffer shows up.
        expected.push_back(kBlack | i);
        quads.push_back(Quad({x, y, x + 1, y + 1}));
        quads.back().colors.fill(expected.back());
    }
    gpu->Draw({target, {0, 0, 200, 200}}, quads);
    EXPECT_EQ(Read(target, 40000), expected);
}

TEST(GpuWindow, ShowsAPictureFromAnyThread)
{
    host::Window window;
    ASSERT_TRUE(window.Create("gpu", 320, 200)) << window.LastError();
    std::string error;
    const std::unique_ptr<host::Gpu> gpu = host::OpenGpu(window, error);
    ASSERT_TRUE(gpu) << error;

    host::GpuTexture picture = 0;
    // The GPU was opened on the main thread and is used first on this one. The guard ends with the
    // thread, so the lock is free when the main thread takes it and uses the same texture.
    std::thread([&] {
        const std::lock_guard guard(*gpu);
        picture = gpu->CreateTexture(2, 2);
        const std::uint32_t pixels[] = {kRed, kGreen, kBlue, kWhite};
        gpu->Write(picture, {pixels, 2, 2, 2});
        gpu->Present(picture, {0, 0, 2, 2}, {0, 0, 320, 200});
    }).join();

    const std::lock_guard guard(*gpu);
    // The first Present has covered the whole window. This one leaves a border, which must come
    // out black and not show the old picture.
    gpu->Present(picture, {0, 0, 2, 2}, {10, 20, 310, 170});

    // The buffer behind the window, whose rows count from its bottom.
    using BindFramebuffer = void (*)(unsigned target, unsigned name);
    using ReadPixels = void (*)(int x, int y, int width, int height, unsigned format, unsigned type, void* pixels);
    const auto bind = reinterpret_cast<BindFramebuffer>(SDL_GL_GetProcAddress("glBindFramebuffer"));
    const auto read = reinterpret_cast<ReadPixels>(SDL_GL_GetProcAddress("glReadPixels"));
    const auto at = [&](int x, int y) {
        std::uint32_t pixel = 0;
        // 199 - y turns the row round: y = 20 from the top is 179 from the bottom.
        read(x, 199 - y, 1, 1, 0x80E1, 0x8367, &pixel); // as Gpu::Read
        // The alpha of the window's buffer does not matter here, so it is set to full for the
        // comparison.
        return pixel | 0xFF000000;
    };
    // Name 0 is the window's own buffer. It has to be bound before the reads, which take from what
    // is bound.
    bind(0x8D40, 0);
    // The points lie on both sides of each edge: left and top belong to the picture, right and
    // bottom do not.
    EXPECT_EQ(at(9, 100), kBlack);
    EXPECT_EQ(at(310, 100), kBlack);
    EXPECT_EQ(at(100, 19), kBlack);
    EXPECT_EQ(at(100, 170), kBlack);
    EXPECT_EQ(at(10, 20), kRed);
    EXPECT_EQ(at(309, 20), kGreen);
    EXPECT_EQ(at(10, 169), kBlue);
    EXPECT_EQ(at(309, 169), kWhite);
}
