/*
 * Checks how surface managers hand out, share, keep and load pictures, using files written on the
 * spot. Several tests delete a file after asking for it, so that a later success can come only
 * from memory. Passing true as the last argument of GetSurface or Get defers the load until the
 * loader or a first use does it. Two tests hold up the loader thread through the global
 * g_contentListener and reset it at their end. The last tests cut pictures into tiles and compare
 * drawn pixels with PixelAt.
 */
#include "engine/graphics/SurfaceManager.h"

#include "TempFolder.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/platform/file/ContentListener.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "host/Files.h"
#include "sampledata/formats/PictureFile.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace
{

constexpr std::size_t kMegabyte = 1 << 20;

// Each pixel of these pictures tells its place.
std::uint32_t PixelAt(int x, int y)
{
    // x starts at bit 12 and y at bit 2, so places stay distinct for x below 4096 and y below
    // 1024. Bit 0 keeps the pixel at (0, 0) from being black, which a 24-bit bitmap turns
    // transparent.
    return 0xFF000001u | static_cast<std::uint32_t>(x) << 12 | static_cast<std::uint32_t>(y) << 2;
}

std::string WritePicture(const std::string& name, int width, int height)
{
    std::vector<std::uint32_t> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.push_back(PixelAt(x, y));
    const std::string path = testing::TempDir() + name;
    std::ofstream(path, std::ios::binary) << sampledata::ToBmp({pixels.data(), width, height, width}, 24);
    return path;
}

// 1 MB of pixels.
std::string WriteSquare(const std::string& name)
{
    return WritePicture(name, 512, 512);
}

} // namespace

TEST(SurfaceManager, KeepsReleasedPicturesWithinItsBudget)
{
    const std::array names = {WriteSquare("a.bmp"), WriteSquare("b.bmp"), WriteSquare("c.bmp")};
    CMemorySurfaceManager manager(2 * kMegabyte);
    std::array<std::weak_ptr<CSurface>, 3> seen;
    for (const std::string& name : names)
    {
        // The returned pointer is dropped at once, which makes the picture idle. The third one
        // exceeds the budget of two, and the one released first has to go.
        ASSERT_NE(manager.GetSurface(nullptr, name, SurfaceType::Texture), nullptr);
        host::RemoveFile(name); // from here on only the cache has it
    }
    EXPECT_EQ(manager.GetIdleBytes(), 2 * kMegabyte);
    EXPECT_EQ(manager.GetSurface(nullptr, names[0], SurfaceType::Texture), nullptr);
    const auto held = manager.GetSurface(nullptr, names[1], SurfaceType::Texture);
    ASSERT_NE(held, nullptr);
    EXPECT_EQ(manager.GetIdleBytes(), kMegabyte);
    EXPECT_EQ(manager.GetSurface(nullptr, names[1], SurfaceType::Texture), held);
    manager.Purge();
    EXPECT_EQ(manager.GetIdleBytes(), 0u);
    EXPECT_EQ(manager.GetSurface(nullptr, names[2], SurfaceType::Texture), nullptr);
    EXPECT_EQ(held->GetWidth(), 512);
}

TEST(SurfaceManager, DoesNotKeepWhatFillsTheBudgetOrHasNoName)
{
    const std::string name = WriteSquare("a.bmp");
    // The picture is as large as the whole budget and is not kept, although two pictures that
    // together fill a budget are kept in the test above. The created surface has no name by which
    // it could be asked for again.
    CMemorySurfaceManager manager(kMegabyte);
    manager.GetSurface(nullptr, name, SurfaceType::Texture);
    manager.Create(16, 16, SurfaceType::Texture);
    EXPECT_EQ(manager.GetIdleBytes(), 0u);
    EXPECT_EQ(manager.GetSurface(nullptr, "", SurfaceType::Texture), nullptr);
}

// On a busy processor the player would wait for that.
TEST(SurfaceManager, TheEndDoesNotWaitUntilAPictureIsDecoded)
{
    const std::vector<std::uint32_t> pixels(64 * 64, 0xFF102030);
    const host::PictureView picture{pixels.data(), 64, 64, 64};
    const TempFolder folder;
    folder.Write("a.png", sampledata::ToPng(picture, sampledata::PngKind::Color));
    folder.Write("a.jpg", sampledata::ToJpeg(picture, 90));
    CPack pack;
    pack.OpenFolder(folder / "");
    static const std::thread::id s_mainThread = std::this_thread::get_id();
    // Holds the loader thread inside the load until that load is abandoned. After 5,000 steps it
    // lets go by itself, so a manager that waited for the picture would see it succeed, and
    // HasLoadFailed would be false.
    g_contentListener = [](const std::string&) {
        for (int i = 0; i < 5'000 && std::this_thread::get_id() != s_mainThread && !Loadable::IsLoadAbandoned(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    g_loadsBesideGame = true;
    for (const char* const name : {"a.png", "a.jpg"})
    {
        auto manager = std::make_unique<CMemorySurfaceManager>(kMegabyte);
        const auto begun = manager->GetSurface(&pack, name, SurfaceType::Texture, true);
        manager->StartLoader();
        // The manager may go only once the loader has taken the picture; otherwise no running load
        // would be interrupted.
        while (begun->GetLoadState() == LoadState::Queued)
            std::this_thread::yield();
        manager = nullptr;
        EXPECT_TRUE(begun->HasLoadFailed()) << name;
    }
    g_loadsBesideGame = false;
    g_contentListener = nullptr;
}

// Other programs may keep the loader from the processor for seconds.
TEST(SurfaceManager, WhatWasReadBesideAStandingLoaderIsReadOnce)
{
    const TempFolder folder;
    const std::vector<std::uint32_t> pixels(64 * 64, 0xFF102030);
    folder.Write("a.png", sampledata::ToPng({pixels.data(), 64, 64, 64}, sampledata::PngKind::Color));
    CPack pack;
    pack.OpenFolder(folder / "");
    static const std::thread::id s_mainThread = std::this_thread::get_id();
    static std::atomic<bool> s_stands;
    s_stands = true;
    g_contentListener = [](const std::string&) {
        // The wait returns only once the value is no longer true, so the loader stands here while
        // the main thread passes.
        if (std::this_thread::get_id() != s_mainThread)
            s_stands.wait(true);
    };
    CMemorySurfaceManager manager(kMegabyte);
    const auto begun = manager.GetSurface(&pack, "a.png", SurfaceType::Texture, true);
    manager.StartLoader();
    while (begun->GetLoadState() == LoadState::Queued)
        std::this_thread::yield();

    g_loadsBesideGame = true;
    // The loader has begun in hand and cannot go on, so this request reads the file into a second
    // surface. The next request has to find that one, neither begun nor a third.
    const auto read = manager.GetSurface(&pack, "a.png", SurfaceType::Texture);
    ASSERT_TRUE(read);
    EXPECT_NE(read, begun);
    EXPECT_EQ(manager.GetSurface(&pack, "a.png", SurfaceType::Texture), read);
    g_loadsBesideGame = false;
    // The value changes before the notification, as a thread woken while it is still true would go
    // on waiting. FinishLoad then sees the load to its end before the listener is taken away.
    s_stands = false;
    s_stands.notify_all();
    begun->FinishLoad();
    g_contentListener = nullptr;
}

TEST(SurfaceManager, LoadsQueuedPicturesInTheBackgroundOrAtTheirFirstUse)
{
    const std::array names = {WriteSquare("a.bmp"), WriteSquare("b.bmp"), WriteSquare("c.bmp")};
    CMemorySurfaceManager manager(8 * kMegabyte);
    // The flag only queues the picture; asking for its width then loads it, although no loader has
    // been started yet.
    const auto used = manager.GetSurface(nullptr, names[0], SurfaceType::Texture, true);
    EXPECT_EQ(used->GetLoadState(), LoadState::Queued);
    EXPECT_EQ(used->GetWidth(), 512);
    EXPECT_TRUE(used->IsLoaded());

    manager.GetSurface(nullptr, names[1], SurfaceType::Texture, true); // nobody wants it any more
    // The file goes before the loader starts, so nothing can have read it, and the last request
    // finds neither picture nor file.
    host::RemoveFile(names[1]);
    const auto waiting = manager.GetSurface(nullptr, names[2], SurfaceType::Texture, true);
    manager.StartLoader();
    while (!waiting->IsLoaded() && !waiting->HasLoadFailed())
        std::this_thread::yield();
    ASSERT_TRUE(waiting->IsLoaded());
    EXPECT_EQ(waiting->GetBits()[512 * 3 + 5], PixelAt(5, 3));
    EXPECT_EQ(manager.GetSurface(nullptr, names[1], SurfaceType::Texture), nullptr);
}

TEST(SurfaceManager, LoadsAgainWhatFailed)
{
    const std::string name = testing::TempDir() + "late.bmp";
    host::RemoveFile(name);
    CMemorySurfaceManager manager(8 * kMegabyte);
    const auto missing = manager.GetSurface(nullptr, name, SurfaceType::Texture, true);
    manager.FlushLoader();
    EXPECT_TRUE(missing->HasLoadFailed());
    EXPECT_EQ(manager.GetSurface(nullptr, name, SurfaceType::Texture), nullptr);

    WriteSquare("late.bmp");
    // The failed surface is still held by missing under the same name, and must not be returned in
    // place of a new load.
    const auto found = manager.GetSurface(nullptr, name, SurfaceType::Texture);
    ASSERT_NE(found, nullptr);
    EXPECT_EQ(manager.GetSurface(nullptr, name, SurfaceType::Texture, true), found);
}

TEST(SurfaceManager, TakesMemoryWhereItsOwnKindCannotBeMade)
{
    struct NoDevice final : CMemorySurface
    {
        // Refuses every size, so a surface that Create returns must come from the manager's own
        // fallback. NewHalfSurface gives this kind too, hence the physical width of 20 shows that
        // the fallback still respects the Half flag.
        bool Create(int, int, std::uint32_t) override { return false; }
    };
    struct Manager final : CSurfaceManager
    {
        using CSurfaceManager::CSurfaceManager;
        std::unique_ptr<CSurface> NewSurface() const override { return std::make_unique<NoDevice>(); }
        std::unique_ptr<CSurface> NewHalfSurface() const override { return std::make_unique<NoDevice>(); }
    };
    Manager manager(kMegabyte);
    const auto surface = manager.Create(40, 20, SurfaceType::Texture);
    ASSERT_NE(surface, nullptr);
    EXPECT_EQ(surface->GetWidth(), 40);
    const auto half = manager.Create(40, 20, SurfaceType::Texture | SurfaceType::Half);
    ASSERT_NE(half, nullptr);
    EXPECT_EQ(half->GetWidth(), 40);
    EXPECT_EQ(half->GetPhysicalWidth(), 20);
}

// The story's look-ahead asks for pictures while the game draws them.
TEST(SurfaceManager, ServesSeveralThreads)
{
    std::vector<std::string> names;
    for (int i = 0; i < 6; ++i)
        names.push_back(WritePicture("t" + std::to_string(i) + ".bmp", 64 + i, 64));
    CMemorySurfaceManager manager(40000); // room for two
    std::vector<std::jthread> threads;
    std::atomic<int> mistakes = 0;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&, thread] {
            for (int round = 0; round < 200; ++round)
            {
                // The threads step through the pictures at different strides: thread 0 visits all
                // six, thread 2 alternates between 0 and 3. So they often want the same picture,
                // and the budget holds only two.
                const int number = (round * (thread + 1)) % 6;
                const auto surface = manager.GetSurface(nullptr, names[number], SurfaceType::Texture, round % 3 == 0);
                manager.StartLoader();
                // Every fifth round drops the surface without using it, which in rounds like 15
                // can leave a queued load that nobody wants. Otherwise the width tells whether the
                // right picture came, since picture i is 64 + i wide.
                if (round % 5 && (!surface || surface->GetWidth() != 64 + number))
                    ++mistakes;
            }
        });
    // Destroying the jthreads joins them, so the count is final before it is read.
    threads.clear();
    EXPECT_EQ(mistakes, 0);
}

TEST(SplitSurface, CutsPicturesIntoTiles)
{
    const struct
    {
        // The last tile holds the remainder: 720 - 2 * 256 = 208 rows, and a width of 257 leaves a
        // second tile one pixel wide. An exact multiple such as 512 adds no empty tile.
        int width, height, columns, rows, lastWidth, lastHeight;
    } cases[] = {{1280, 720, 5, 3, 256, 208}, {512, 256, 2, 1, 256, 256}, {257, 1, 2, 1, 1, 1}};
    CMemorySurfaceManager surfaces(kMegabyte);
    CSplitSurfaceManager manager(surfaces, 256, 256);
    for (const auto& expected : cases)
    {
        const auto split = manager.Create(expected.width, expected.height, SurfaceType::Texture);
        ASSERT_NE(split, nullptr);
        EXPECT_EQ(split->GetColumns(), expected.columns);
        EXPECT_EQ(split->GetRows(), expected.rows);
        CSurface& last = split->GetTile(expected.rows - 1, expected.columns - 1);
        EXPECT_EQ(last.GetWidth(), expected.lastWidth);
        EXPECT_EQ(last.GetHeight(), expected.lastHeight);
    }
    EXPECT_EQ(manager.Create(0, 10, SurfaceType::Texture), nullptr);
}

TEST(SplitSurface, IsEmptyWhenItCannotBeMadeAnew)
{
    CMemorySurfaceManager surfaces(kMegabyte);
    CSplitSurface split;
    ASSERT_TRUE(split.Create(surfaces, 300, 200, 256, 256, SurfaceType::Texture));
    EXPECT_FALSE(split.Create(surfaces, 300, 0, 256, 256, SurfaceType::Texture));
    EXPECT_EQ(split.GetWidth(), 0);
    EXPECT_EQ(split.GetRows(), 0);
}

TEST(SplitSurface, DrawsLikeOneSurface)
{
    const std::string name = WritePicture("wide.bmp", 600, 300);
    CMemorySurfaceManager surfaces(kMegabyte);
    CSplitSurfaceManager manager(surfaces, 256, 256);
    const auto split = manager.Get(nullptr, name, SurfaceType::Texture, true); // the draw waits for it
    CMemorySurface target(700, 400);
    split->DrawWhole(target, 10, 20);
    const auto at = [&target](int x, int y) { return target.GetBits()[y * 700 + x]; };
    for (const Point place : {Point{0, 0}, Point{255, 255}, Point{256, 256}, Point{599, 299}})
        EXPECT_EQ(at(10 + place.x, 20 + place.y), PixelAt(place.x, place.y)) << place.x;
    EXPECT_EQ(at(9, 20), 0u);
    EXPECT_EQ(at(610, 20), 0u);

    // A part that crosses the tiles stays in one piece.
    target.Clear(0);
    // The source runs from 250 up to but not including 260 both ways, so the borders at 256 split
    // it among four tiles.
    split->Blend(target, 0, 0, {250, 250, 260, 260});
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(at(i, i), PixelAt(250 + i, 250 + i));
    EXPECT_EQ(at(10, 9), 0u);

    const auto copy = manager.Create(600, 300, SurfaceType::Texture);
    // The tile borders of the two pictures do not coincide: target column 256 takes source column
    // 156. Columns 0 to 299 land on 100 to 399, so 99 and 400 stay blank.
    split->DrawToSplit(*copy, 100, 0, {0, 0, 300, 300});
    target.Clear(0);
    copy->DrawWhole(target, 0, 0);
    EXPECT_EQ(at(99, 0), 0u);
    EXPECT_EQ(at(100, 299), PixelAt(0, 299));
    EXPECT_EQ(at(399, 100), PixelAt(299, 100));
    EXPECT_EQ(at(400, 100), 0u);
}

TEST(SplitSurface, IsSharedWhileItIsUsed)
{
    const std::string name = WritePicture("wide.bmp", 600, 300);
    CMemorySurfaceManager surfaces(kMegabyte);
    CSplitSurfaceManager manager(surfaces, 256, 256);
    auto first = manager.Get(nullptr, name, SurfaceType::Texture);
    EXPECT_EQ(manager.Get(nullptr, name, SurfaceType::Texture), first);
    first.reset();
    // The picture's 600 * 300 * 4 = 720,000 bytes would fit the budget, yet nothing is kept after
    // the release: without the file the next request fails.
    host::RemoveFile(name);
    EXPECT_EQ(manager.Get(nullptr, name, SurfaceType::Texture), nullptr);

    // A load that failed draws nothing, and the next one starts anew.
    const auto failed = manager.Get(nullptr, name, SurfaceType::Texture, true);
    CMemorySurface target(8, 8);
    failed->DrawWhole(target, 0, 0);
    EXPECT_EQ(failed->GetWidth(), 0);
    WritePicture("wide.bmp", 600, 300);
    EXPECT_NE(manager.Get(nullptr, name, SurfaceType::Texture), nullptr);
}
