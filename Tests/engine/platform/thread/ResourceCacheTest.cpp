/*
 * Checks which resources a cache keeps once their last user has let go, and which of several under
 * one name it hands out. Resources in use cost nothing; released ones count as idle bytes against
 * the budget, and the oldest go first. A counter of living pictures shows when something is really
 * destroyed, and it has to be back at zero when a test ends, since the tests share it.
 */
#include "engine/platform/thread/ResourceCache.h"

#include "engine/platform/thread/LoadQueue.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

namespace
{

std::atomic<int> g_alive = 0;

struct Picture : Loadable
{
    explicit Picture(std::size_t size = 4) : size(size) { ++g_alive; }
    ~Picture() { --g_alive; }
    std::size_t GetMemorySize() const { return size; }
    std::size_t size;
};

// Gives the cache a function that it calls only when the name is not found.
auto Make(std::size_t size)
{
    return [size] { return std::make_unique<Picture>(size); };
}

std::unique_ptr<Picture> MakeNone()
{
    return nullptr;
}

} // namespace

TEST(ResourceCache, KeepsWhatWasReleasedLast)
{
    ResourceCache<Picture> cache(8);
    auto a = cache.Get("a", Make(4));
    auto b = cache.Get("b", Make(4));
    auto c = cache.Get("c", Make(4));
    // MakeNone would give null, so getting "a" proves that nothing was made anew.
    EXPECT_EQ(cache.Get("a", MakeNone), a);
    const Picture* kept = b.get();
    a.reset();
    b.reset();
    EXPECT_EQ(cache.GetIdleBytes(), 8u);
    // 4 + 4 + 4 = 12 idle bytes exceed the 8, so "a", released first, is destroyed.
    c.reset();
    EXPECT_EQ(cache.GetIdleBytes(), 8u);
    EXPECT_EQ(cache.Find("a"), nullptr);
    b = cache.Find("b");
    EXPECT_EQ(b.get(), kept);
    // "b" is in use again and no longer counted, which leaves the 4 bytes of "c".
    EXPECT_EQ(cache.GetIdleBytes(), 4u);
    cache.ReleaseIdle();
    EXPECT_EQ(g_alive, 1);
}

TEST(ResourceCache, SomeAreNeverKept)
{
    ResourceCache<Picture> cache(8);
    // Fitting exactly is not enough: a resource must be smaller than the budget to be kept.
    cache.Get("as large as the budget", Make(8)).reset();
    cache.Add("", std::make_unique<Picture>()).reset();
    EXPECT_EQ(g_alive, 0);
    EXPECT_EQ(cache.Get("missing", MakeNone), nullptr);
    EXPECT_EQ(cache.Find(""), nullptr);

    // The cache without a budget, of things without a size.
    ResourceCache<int> fonts;
    auto font = fonts.Get("a", [] { return std::make_unique<int>(1); });
    EXPECT_EQ(fonts.Find("a"), font);
    font.reset();
    EXPECT_EQ(fonts.Find("a"), nullptr);
}

TEST(ResourceCache, FailedOnesArePassedOver)
{
    ResourceCache<Picture> cache(100);
    LoadQueue<Picture> queue;
    const auto failed = cache.Get("a", Make(4));
    queue.Add(*failed, [](Picture&) { return false; });
    EXPECT_EQ(cache.Find("a"), failed); // still on its way
    failed->FinishLoad();
    // A failed load does not block its name. The next Get() makes a new picture although the
    // failed one is still held.
    const auto good = cache.Get("a", Make(4));
    EXPECT_NE(good, failed);
    EXPECT_EQ(cache.Find("a"), good);
    // Add() does not replace anything. The caller gets the new picture, while the name still leads
    // to the earlier one.
    EXPECT_NE(cache.Add("a", std::make_unique<Picture>()), good);
    EXPECT_EQ(cache.Find("a"), good);
}

TEST(ResourceCache, WhoeverIsOnTheWayComesBehindALoadedOne)
{
    ResourceCache<Picture> cache(100);
    LoadQueue<Picture> queue;
    const auto late = cache.Get("a", Make(4));
    queue.Add(*late, [](Picture&) { return true; });
    const auto loaded = cache.Add("a", std::make_unique<Picture>());
    // The first one is still queued, so the later but loaded one is preferred.
    EXPECT_EQ(cache.Find("a"), loaded);
    late->FinishLoad();
    EXPECT_EQ(cache.Find("a"), late); // of the loaded ones the first
}

TEST(ResourceCache, HeldOnesOutliveTheCache)
{
    std::shared_ptr<Picture> held;
    {
        ResourceCache<Picture> cache(100);
        held = cache.Get("a", Make(4));
        cache.Get("b", Make(4)).reset();
        // Destroys the idle "b" and forgets "a", which lives on because it is held.
        cache.Clear();
        EXPECT_EQ(g_alive, 1);
        EXPECT_EQ(cache.Find("a"), nullptr);
        held = cache.Get("a", Make(5));
    }
    EXPECT_EQ(held->size, 5u);
    // The cache no longer exists, so the last owner destroys the picture instead of giving it
    // back.
    held.reset();
    EXPECT_EQ(g_alive, 0);
}

// A sprite gives back its pictures when it ends, and sprites may be kept by the same kind of cache.
TEST(ResourceCache, ResourcesMayHoldOthersOfTheSameCache)
{
    struct Sprite
    {
        std::shared_ptr<Sprite> part;
        std::size_t GetMemorySize() const { return 10; }
    };
    ResourceCache<Sprite> cache(15);
    auto whole = cache.Get("whole", [] { return std::make_unique<Sprite>(); });
    whole->part = cache.Get("part", [] { return std::make_unique<Sprite>(); });
    whole.reset();
    // Destroying the whole releases its part into the same cache while this call is still running.
    // The part may become idle only then, and the second call takes care of it.
    cache.ReleaseIdle();
    cache.ReleaseIdle();
    EXPECT_EQ(cache.GetIdleBytes(), 0u);
}

TEST(ResourceCache, ManyThreadsGetOneOfAName)
{
    ResourceCache<Picture> cache(20);
    std::atomic<int> wrong = 0;
    {
        std::vector<std::jthread> users;
        for (int i = 0; i < 4; ++i)
        {
            users.emplace_back([&cache, &wrong, i] {
                for (int round = 0; round < 3000; ++round)
                {
                    // The name carries the size, so a mix-up of names shows. For i = 1 and round =
                    // 5 it is 1 + 10 % 9 = 2, hence "picture2". All nine sizes together make 45
                    // bytes against a budget of 20, so pictures are pushed out and made again all
                    // the time.
                    const auto size = static_cast<std::size_t>(1 + (round * (i + 1)) % 9);
                    const auto picture = cache.Get("picture" + std::to_string(size), Make(size));
                    wrong += picture->size != size;
                }
            });
        }
    }
    EXPECT_EQ(wrong, 0);
    EXPECT_LE(cache.GetIdleBytes(), 20u);
}
