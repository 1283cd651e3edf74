/*
 * Checks which orders a CD3DDraw sends to the GPU, and when. The fixture hands it a GpuRecorder,
 * which lists the orders it gets as calls with their quads. Drawing only gathers quads; the end of
 * the outermost scene, a Present or pixels needed elsewhere send them on, and the tests then
 * compare the list. The last test does without the fixture: it tries recorders of different
 * abilities, then a GPU that CD3DDraw opens for a real window.
 */
#include "engine/graphics/gpu/D3DDraw.h"

#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/gpu/D3DSurface.h"
#include "host/gpu/GpuRecorder.h"
#include "host/window/Window.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

using host::GpuRecorder;
using Order = host::GpuRecorder::Order;

namespace
{

constexpr std::uint32_t kBoth = SurfaceType::Texture | SurfaceType::RenderTarget;

// What reaches the GPU.
class D3DDraw : public testing::Test
{
protected:
    // The picture is drawn and presented once so that its texture already exists and holds its
    // pixels. Otherwise the first draw of each test would add a Create and a Write to the orders
    // it expects.
    void SetUp() override
    {
        ASSERT_TRUE(draw.Init(640, 480));
        surfaces = draw.CreateSurfaceManager(1 << 20);
        screen = draw.GetScreen();
        picture = surfaces->Create(32, 32, SurfaceType::Texture);
        picture->FillAll(0xFFFFFF);
        picture->DrawAll(*screen, 0, 0);
        draw.Present({0, 0, 640, 480}, {0, 0, 640, 480});
        gpu->calls.clear();
    }

    // The orders since the last call of this.
    std::vector<Order> Orders()
    {
        std::vector<Order> orders;
        for (const GpuRecorder::Call& call : gpu->calls)
            orders.push_back(call.order);
        // Emptied on each call, so that every expectation covers only what happened since the one
        // before.
        gpu->calls.clear();
        return orders;
    }

    host::Window window;
    // Owned by draw through the unique_ptr below; this plain pointer only looks into the recorder
    // and is valid as long as draw lives.
    GpuRecorder* gpu = new GpuRecorder;
    CD3DDraw draw{window, std::unique_ptr<host::Gpu>(gpu)};
    // Declared after draw, so that the surfaces are destroyed while the batch and the GPU behind
    // them still exist.
    std::unique_ptr<CSurfaceManager> surfaces;
    std::shared_ptr<CSurface> picture;
    CSurface* screen = nullptr;
};

} // namespace

TEST_F(D3DDraw, WhatIsDrawnAlikeReachesTheGpuTogether)
{
    EXPECT_TRUE(draw.BeginScene());
    picture->Draw(*screen, 0, 0, {0, 0, 16, 16});
    picture->Draw(*screen, 50, 9, {16, 16, 32, 32});
    EXPECT_TRUE(draw.BeginScene());
    picture->DrawStretch(*screen, {0, 0, 99, 99}, picture->GetRect());
    // Scenes nest: this ends only the inner one, so the three quads still wait. The next EndScene
    // sends them in a single call.
    EXPECT_TRUE(draw.EndScene());
    EXPECT_TRUE(gpu->calls.empty());
    EXPECT_TRUE(draw.EndScene());
    ASSERT_EQ(gpu->calls.size(), 1u);
    EXPECT_EQ(gpu->calls[0].quads.size(), 3u);
    gpu->calls.clear();

    picture->DrawAll(*screen, 0, 0);
    picture->DrawAll(*screen, 0, 0, DrawMode::Add, 128);
    // The next draw differs from the one before only in the clip rectangle, and that alone must
    // start a new call: Normal, Add and Add clipped make three.
    screen->SetClipRect({0, 0, 100, 100});
    picture->DrawAll(*screen, 0, 0, DrawMode::Add, 128);
    picture->DrawAll(*screen, 200, 200); // not to be seen
    EXPECT_TRUE(draw.Present({0, 0, 640, 480}, {0, 0, 640, 480}));
    EXPECT_THAT(Orders(), testing::ElementsAre(Order::Draw, Order::Draw, Order::Draw, Order::Present));
}

TEST_F(D3DDraw, WhatIsClearedAwayIsNeverDrawn)
{
    draw.BeginScene();
    picture->DrawAll(*screen, 0, 0);
    screen->Clear(0xFF203040);
    draw.EndScene();
    // The clear is itself a quad in its colour. The picture waiting beneath it is dropped, so one
    // quad is left instead of two.
    ASSERT_EQ(gpu->calls.size(), 1u);
    ASSERT_EQ(gpu->calls[0].quads.size(), 1u);
    EXPECT_EQ(gpu->calls[0].quads[0].colors[0], 0xFF203040);
}

TEST_F(D3DDraw, PixelsAreCopiedOnlyWhenTheyAreNeededElsewhere)
{
    picture->GetPixel(1, 1);
    picture->DrawAll(*screen, 0, 0);
    EXPECT_THAT(Orders(), testing::IsEmpty());

    // What waits to be drawn still shows the old pixels.
    picture->SetPixel(1, 1, 5);
    picture->SetPixel(2, 1, 5);
    picture->DrawAll(*screen, 0, 0);
    // The first SetPixel sends out the waiting draw. Both changes then go up in one Write, when
    // the picture is next drawn.
    EXPECT_THAT(Orders(), testing::ElementsAre(Order::Draw, Order::Write));

    ASSERT_TRUE(screen->Lock());
    ASSERT_TRUE(screen->Lock());
    screen->Unlock();
    screen->Unlock();
    // The draw that waited since the last check comes before the Read. The second, nested Lock
    // finds the pixels already there and reads nothing.
    EXPECT_THAT(Orders(), testing::ElementsAre(Order::Draw, Order::Read));
    picture->DrawAll(*screen, 0, 0);
    draw.Present({0, 0, 640, 480}, {0, 0, 640, 480});
    // The picture has not changed since it was last written, so this Write returns the pixels of
    // the screen that was locked.
    EXPECT_THAT(Orders(), testing::ElementsAre(Order::Write, Order::Draw, Order::Present));
}

// The loading animation shows the same sprites as the scene that is being prepared.
TEST_F(D3DDraw, TwoThreadsCanShowAPictureForTheFirstTime)
{
    const std::shared_ptr<CSurface> plate = surfaces->Create(32, 32, kBoth);
    plate->Clear(0);
    const std::shared_ptr<CSurface> sprite = surfaces->Create(8, 8, SurfaceType::Texture);
    sprite->FillAll(0xFFFFFF);
    Orders();

    draw.BeginScene();
    std::thread other([&] { sprite->DrawAll(*plate, 0, 0); });
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // it waits for the GPU by now
    sprite->DrawAll(*screen, 0, 0);
    draw.EndScene();
    other.join();
    // Only after the join, as the other thread adds to the same list of calls. Whoever comes
    // second must find the texture made and filled.
    const std::vector<Order> orders = Orders();
    EXPECT_EQ(std::ranges::count(orders, Order::Create), 1);
    EXPECT_EQ(std::ranges::count(orders, Order::Write), 1);
}

TEST_F(D3DDraw, TexturesGoWhenNothingWaitsForThem)
{
    surfaces->Create(8, 8, kBoth)->DrawAll(*screen, 0, 0);
    // The surface itself is gone by now, but its quad still waits, so its texture has to outlive
    // the purge until the Draw.
    surfaces->Purge();
    EXPECT_THAT(Orders(), testing::ElementsAre(Order::Create));
    draw.Present({0, 0, 640, 480}, {0, 0, 640, 480});
    EXPECT_THAT(Orders(), testing::ElementsAre(Order::Draw, Order::Delete, Order::Present));
}

TEST_F(D3DDraw, MemorySurfacesStandInWhereTheGpuHasNoRoom)
{
    CD3DBatch batch(*gpu);
    EXPECT_FALSE(CD3DSurface(batch).Create(5000, 10, kBoth));
    const std::shared_ptr<CSurface> large = surfaces->Create(5000, 10, kBoth);
    ASSERT_TRUE(large);

    gpu->hasRoom = false;
    const std::shared_ptr<CSurface> small = surfaces->Create(10, 10, kBoth);
    for (CSurface* target : {large.get(), small.get()})
    {
        target->Clear(0);
        picture->DrawAll(*target, 4, 4);
        target->FillRect({0, 0, 2, 2}, 0x123456);
        EXPECT_EQ(target->GetPixel(4, 4), 0xFFFFFFFF);
        EXPECT_EQ(target->GetPixel(1, 1), 0xFF123456);
    }
}

TEST(D3DDrawCaps, TakesGpusThatCanRunTheGame)
{
    host::Window window;
    // A free memory of 0 passes although 99 fails, so 0 is not held against the lower limit of
    // 100.
    const struct
    {
        int textureSize, freeMemoryMb;
        bool isAble;
    } cases[] = {{1024, 0, false}, {2048, 0, true}, {2048, 99, false}, {2048, 100, true}};
    for (const auto& [textureSize, freeMemoryMb, isAble] : cases)
    {
        CD3DDraw draw(window, std::make_unique<GpuRecorder>(textureSize, freeMemoryMb));
        ASSERT_TRUE(draw.Init(640, 480));
        EXPECT_EQ(draw.CheckCaps(), isAble) << textureSize << ", " << freeMemoryMb;
    }

    auto full = std::make_unique<GpuRecorder>();
    full->hasRoom = false;
    EXPECT_FALSE(CD3DDraw(window, std::move(full)).Init(640, 480));

    // A software renderer draws as well, only slowly.
    ASSERT_TRUE(window.Create("draw", 320, 200)) << window.LastError();
    CD3DDraw own(window);
    ASSERT_TRUE(own.Init(640, 480));
    own.GetScreen()->FillAll(0x00FF00);
    EXPECT_TRUE(own.Present({0, 0, 320, 200}, {0, 0, 640, 480}));
    // This pixel lies outside the 320 x 200 of the window, so the screen keeps its own full size
    // when it is presented smaller.
    EXPECT_EQ(own.GetScreen()->GetPixel(600, 400), 0xFF00FF00);
}
