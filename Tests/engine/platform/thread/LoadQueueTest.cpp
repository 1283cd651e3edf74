/*
 * Checks how loads are shared between a queue's worker and the thread that needs the result. Add()
 * puts a Thing into the queue with a load that passes a gate, then notes its thread and its place
 * in the order. With the gate closed a test can hold the worker inside a load and look at what
 * others do meanwhile. The helpers around missing frames keep their count outside of the fixture,
 * so tests that use it rest afterwards and switch g_loadsBesideGame off again.
 */
#include "engine/platform/thread/LoadQueue.h"

#include "engine/platform/thread/LoadsBesideGame.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace
{

struct Thing : Loadable
{
    explicit Thing(int number) : number(number) {}
    int number;
    std::thread::id loadedBy;
};

class LoadQueueTest : public testing::Test
{
protected:
    // The caller gets the owning pointer, while the queue is given only a reference. A load with
    // good = false still runs and enters the order, but ends as failed.
    std::shared_ptr<Thing> Add(int number, bool good = true)
    {
        auto thing = std::make_shared<Thing>(number);
        queue.Add(*thing, [this, good](Thing& target) {
            target.FinishLoad(); // nothing to wait for inside the load
            gate.Wait();
            target.loadedBy = std::this_thread::get_id();
            const std::lock_guard guard(lock);
            order.push_back(target.number);
            return good;
        });
        return thing;
    }

    // Frames in which nothing is missing.
    void Rest(int frames)
    {
        for (int frame = 0; frame < frames; ++frame)
        {
            ForgetMissing();
            CountMissingFrame();
        }
    }

    // The gate must be closed before the worker starts. Otherwise the load may be over before this
    // sees it, and the loop would never end.
    void WaitUntilLoading(const Thing& thing)
    {
        while (thing.GetLoadState() != LoadState::Loading)
            std::this_thread::yield();
    }

    CEvent gate;
    std::mutex lock;
    std::vector<int> order;
    // Declared last and so destroyed first: the loads use the gate, the lock and the order above.
    LoadQueue<Thing> queue;
};

} // namespace

TEST_F(LoadQueueTest, NothingLoadsBeforeTheFrameStartsIt)
{
    const auto first = Add(1);
    const auto second = Add(2);
    const auto third = Add(3, false);
    // Time for a worker that started too early to give itself away.
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    EXPECT_EQ(first->GetLoadState(), LoadState::Queued);
    third->PrioritizeLoad();
    // The second is the last in line, since the third was moved to the front. Once it is loaded,
    // the others are done as well.
    for (int frame = 0; !second->IsLoaded(); ++frame)
    {
        queue.StartIfPending();
        std::this_thread::yield();
    }
    EXPECT_EQ(order, (std::vector<int>{3, 1, 2}));
    EXPECT_TRUE(third->HasLoadFailed());
    EXPECT_NE(first->loadedBy, std::this_thread::get_id());

    // The worker sleeps now, and wakes for the next one.
    const auto fourth = Add(4);
    while (!fourth->IsLoaded())
        queue.StartIfPending();
}

TEST_F(LoadQueueTest, TheFirstUseFinishesALoad)
{
    const auto first = Add(1);
    const auto second = Add(2);
    // The worker was never started, so this thread loads it, ahead of the first one in the queue.
    second->FinishLoad();
    EXPECT_TRUE(second->IsLoaded());
    EXPECT_EQ(second->loadedBy, std::this_thread::get_id());
    EXPECT_EQ(first->GetLoadState(), LoadState::Queued);

    // One that is under way is waited for.
    gate.Reset();
    queue.StartIfPending();
    WaitUntilLoading(*first);
    // The load needs the gate while this thread is already waiting in FinishLoad(), so another
    // thread has to open it.
    std::jthread opener([this] { gate.Set(); });
    first->FinishLoad();
    EXPECT_TRUE(first->IsLoaded());
    EXPECT_NE(first->loadedBy, std::this_thread::get_id());
    EXPECT_EQ(order, (std::vector<int>{2, 1}));
}

TEST_F(LoadQueueTest, AGameThatGoesOnMeanwhileLoadsItselfWhenTheLoaderGetsNoTime)
{
    // Counts the frames until nothing is reported as missing any more. Each round forgets the last
    // frame, asks, and then counts the frame if something was missing.
    const auto countFrames = [](const std::vector<std::shared_ptr<Thing>>& things) {
        const auto isMissing = [](const auto& thing) { return IsStillLoading(*thing); };
        int count = 0;
        for (ForgetMissing(); std::ranges::any_of(things, isMissing); ++count, ForgetMissing())
        {
            std::ranges::any_of(things, isMissing); // a second question belongs to the same frame
            CountMissingFrame();
            if (count % 5 == 0)
                CountMissingFrame(); // a late frame is not drawn, and asks for nothing
        }
        return count;
    };
    g_loadsBesideGame = true;
    // The queue is never started, so it is patience that ends here, not loading. Three missing
    // things in one frame count once: 16 frames, not 48, and neither the repeated question nor the
    // extra late frames shorten that.
    EXPECT_EQ(countFrames({Add(1), Add(2), Add(3)}), 16);
    EXPECT_EQ(order, std::vector<int>()) << "whoever uses them finishes them";

    // The next wait is shorter, but not for ever.
    Rest(30);
    EXPECT_LT(countFrames({Add(4)}), 5);
    // Frames without anything missing win back patience: after 30 of them it is still below 5
    // frames, after 300 it is full again.
    Rest(300);
    EXPECT_EQ(countFrames({Add(5)}), 16);
    Rest(300);

    g_loadsBesideGame = false;
    // With the flag off nobody is asked to wait, and the first question already gets a no.
    EXPECT_EQ(countFrames({Add(6)}), 0);
}

// Somebody leafs through a list, four pictures a second.
TEST_F(LoadQueueTest, PicturesThatComeSoonAreNotLeftToTheMainThread)
{
    g_loadsBesideGame = true;
    for (int number = 0; number < 40; ++number)
    {
        const auto picture = Add(number);
        // Two missing frames and 13 quiet ones make 15 for each picture. That is 80 missing frames
        // in all, far more than the 16 of one long wait, yet the rests between them keep the
        // patience from running out.
        for (int frame = 0; frame < 2; ++frame)
        {
            ForgetMissing();
            EXPECT_TRUE(IsStillLoading(*picture)) << number;
            CountMissingFrame();
        }
        picture->FinishLoad();
        Rest(13);
    }
    Rest(300);
    g_loadsBesideGame = false;
}

TEST_F(LoadQueueTest, WhoeverPlaysDoesNotWaitLongForALoaderThatHasBegun)
{
    gate.Reset();
    const auto first = Add(1);
    const auto second = Add(2);
    queue.StartIfPending();
    WaitUntilLoading(*first);
    g_loadsBesideGame = true;
    // The worker holds this one at the gate, so waiting for it would never end. The answer is no,
    // and the load goes on.
    EXPECT_FALSE(FinishLoadSoon(*first));
    // The second may be loaded right here, and its load passes the same gate.
    gate.Set();
    EXPECT_TRUE(FinishLoadSoon(*second));
    EXPECT_TRUE(second->IsLoaded());
    g_loadsBesideGame = false;
    // With the flag off the same call waits for the worker to finish.
    EXPECT_TRUE(FinishLoadSoon(*first));
    EXPECT_TRUE(first->IsLoaded());
}

TEST_F(LoadQueueTest, WhoeverPlaysNeverFlushesWhatTheWorkerHasBegun)
{
    gate.Reset();
    const auto begun = Add(1);
    queue.StartIfPending();
    WaitUntilLoading(*begun);
    g_loadsBesideGame = true;
    CEvent isOver(false);
    // Should Flush() wait after all, this opens the gate after 5 s, and the check below fails
    // instead of the test hanging.
    std::thread rescue([&] {
        if (!isOver.Wait(5000))
            gate.Set();
    });
    queue.Flush();
    EXPECT_EQ(begun->GetLoadState(), LoadState::Loading);
    isOver.Set();
    rescue.join();
    gate.Set();
    g_loadsBesideGame = false;
    queue.Flush();
    EXPECT_TRUE(begun->IsLoaded());
}

TEST_F(LoadQueueTest, ALongLoadHearsThatItsQueueEnds)
{
    const auto song = std::make_shared<Thing>(1);
    {
        LoadQueue<Thing> sounds;
        sounds.Add(*song, [](Thing&) {
            // Runs for at least 20 s unless it is told to stop. The end of the scope destroys the
            // queue, which abandons the load, and the load then reports failure.
            for (int i = 0; i < 20'000 && !Loadable::IsLoadAbandoned(); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return !Loadable::IsLoadAbandoned();
        });
        sounds.StartIfPending();
        WaitUntilLoading(*song);
        EXPECT_FALSE(Loadable::IsLoadAbandoned()) << "outside of it";
    }
    EXPECT_TRUE(song->HasLoadFailed());
}

TEST_F(LoadQueueTest, WhatNobodyWantsIsNotLoaded)
{
    auto first = Add(1);
    const auto second = Add(2);
    const auto third = Add(3);
    // The only owner lets go, and the queue must not touch the Thing again.
    first.reset();
    EXPECT_TRUE(second->CancelLoad());
    // Only the first call finds something to cancel. A cancelled load counts as failed.
    EXPECT_FALSE(second->CancelLoad());
    EXPECT_TRUE(second->HasLoadFailed());
    queue.Flush();
    EXPECT_EQ(order, std::vector<int>{3});
    EXPECT_EQ(queue.GetCount(), 0u);
}

TEST_F(LoadQueueTest, FlushLoadsEverythingAndStopsTheWorker)
{
    gate.Reset();
    const auto first = Add(1);
    const auto second = Add(2);
    const auto third = Add(3, false);
    queue.StartIfPending();
    WaitUntilLoading(*first);
    std::jthread opener([this] { gate.Set(); });
    queue.Flush();
    EXPECT_TRUE(first->IsLoaded() && second->IsLoaded() && third->HasLoadFailed());

    // The worker was stopped by Flush(), so a new entry stays queued until the next
    // StartIfPending().
    const auto fourth = Add(4);
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    EXPECT_EQ(fourth->GetLoadState(), LoadState::Queued);
}

TEST(LoadQueue, ALoadThatThrowsHasFailedAndSoHasWhatWasLeft)
{
    const auto thrower = std::make_shared<Thing>(1);
    const auto left = std::make_shared<Thing>(2);
    {
        LoadQueue<Thing> queue;
        // The exception must not leave FinishLoad(); it ends as a failed load.
        queue.Add(*thrower, [](Thing&) -> bool { throw std::bad_alloc(); });
        thrower->FinishLoad();
        queue.Add(*left, [](Thing&) { return true; });
    }
    EXPECT_TRUE(thrower->HasLoadFailed());
    EXPECT_TRUE(left->HasLoadFailed());
    // The queue is gone by now. Its end has settled the state, so this returns without needing it.
    left->FinishLoad();
}
