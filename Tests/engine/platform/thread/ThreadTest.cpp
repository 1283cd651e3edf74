/*
 * Checks the life of a thread that calls Main() round after round: it starts parked, runs after
 * Resume() and parks again on Suspend(). It can end itself with Close() and be started anew with
 * Create(). The locks and events that go with it are checked as well. Counters that the worker
 * raises let the tests wait for progress instead of guessing how long it takes.
 */
#include "engine/platform/thread/Thread.h"

#include <atomic>
#include <gtest/gtest.h>

namespace
{

class Worker : public CThread
{
public:
    Worker() : CThread(ThreadPriority::Idle) {}
    // Main() uses the members of this class, so the thread must be stopped before they are
    // destroyed.
    ~Worker() override { Stop(); }

    std::atomic<int> m_rounds = 0;
    std::atomic<bool> m_inside = false;
    int m_last = -1; // ends itself after this round

private:
    void Main() override
    {
        m_inside = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (++m_rounds == m_last)
            Close();
        m_inside = false;
    }
};

void WaitFor(const std::atomic<int>& value, int least)
{
    while (value < least)
        std::this_thread::yield();
}

} // namespace

TEST(Thread, RunsOnlyAfterResume)
{
    Worker worker;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(worker.m_rounds, 0);
    worker.Resume();
    worker.Resume();
    WaitFor(worker.m_rounds, 2);
}

TEST(Thread, ParksBetweenTwoRounds)
{
    Worker worker;
    for (int i = 0; i < 20; ++i)
    {
        worker.Resume();
        WaitFor(worker.m_rounds, worker.m_rounds + 1);
        worker.Suspend();
        // Suspend() returns only between two rounds, never while Main() is at work.
        EXPECT_FALSE(worker.m_inside);
        const int rounds = worker.m_rounds;
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        EXPECT_EQ(worker.m_rounds, rounds);
        // Suspending twice does not add up: the single Resume() of the next pass must be enough.
        worker.Suspend();
    }
}

TEST(Thread, EndsItselfAndStartsAnew)
{
    Worker worker;
    worker.m_last = 3;
    worker.Wait(); // a parked thread is let go first
    EXPECT_TRUE(worker.HasEnded());
    EXPECT_EQ(worker.m_rounds, 3);
    worker.Suspend(); // one that has ended counts as parked

    worker.Create(ThreadPriority::Normal);
    EXPECT_FALSE(worker.HasEnded());
    worker.Resume();
    // The count goes on from 3, so m_last is not met again and the new thread does not end itself.
    WaitFor(worker.m_rounds, 5);
    worker.Create(ThreadPriority::Normal); // while it runs
    const int rounds = worker.m_rounds;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(worker.m_rounds, rounds);
}

// On a busy processor it may take seconds until it has woken up and ended.
TEST(Thread, NobodyWaitsForAParkedWorkerToEnd)
{
    // Static, because the ending thread still uses them after the worker object is gone.
    static CEvent s_mayEnd(false);
    static std::atomic<int> s_ended;
    s_mayEnd.Reset();
    s_ended = 0;
    struct SlowEnd
    {
        ~SlowEnd()
        {
            s_mayEnd.Wait(5000);
            ++s_ended;
        }
    };
    struct SlowWorker final : CThread
    {
        SlowWorker() : CThread(ThreadPriority::Idle) {}
        ~SlowWorker() override { Stop(); }
        void Main() override
        {
            // Made in the first round and destroyed as the thread exits, which holds up its end
            // until the event is set.
            static thread_local const SlowEnd s_end;
            hasRun = true;
        }
        std::atomic<bool> hasRun = false;
    };
    {
        SlowWorker worker;
        worker.Resume();
        while (!worker.hasRun)
            std::this_thread::yield();
        worker.Suspend();
    }
    // The worker's destructor has returned, though its thread has not ended. Had it waited, this
    // would be 1.
    EXPECT_EQ(s_ended, 0);
    s_mayEnd.Set();
    // Keeps the test from returning while that thread still runs.
    WaitFor(s_ended, 1);
}

TEST(Thread, LocksMayBeTakenAgain)
{
    const auto real = CCriticalSectionBase::Create(true);
    const auto dummy = CCriticalSectionBase::Create(false);
    const std::lock_guard first(*real);
    const std::lock_guard second(*real);
    const std::lock_guard third(*dummy);
    // The temporary thread is joined at the end of this statement, while the guards are still
    // held. The real lock therefore refuses it, and the dummy lets in anybody.
    std::jthread([&] {
        EXPECT_FALSE(real->TryLock());
        EXPECT_TRUE(dummy->TryLock());
    });
}

TEST(Thread, AnEventStaysSignalled)
{
    CEvent event(false);
    EXPECT_FALSE(event.Wait(1));
    std::jthread setter([&event] { event.Set(); });
    event.Wait();
    // The first wait does not use up the signal; only Reset() takes it back.
    event.Wait();
    EXPECT_TRUE(event.Wait(0));
    event.Reset();
    EXPECT_FALSE(event.IsSet());
}
