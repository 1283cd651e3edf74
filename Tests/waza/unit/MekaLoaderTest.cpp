/*
 * Drives the loader from the main thread while its worker loads in the background. Requests are
 * counted per group: the first starts a load, the last release undoes it, and Poll carries the
 * state forward in between. To reach moments that last only an instant, the tests hold the worker
 * still, either inside a chosen file or behind the master data lock. Each loader must be gone
 * before leftovers are counted, as its worker may still hold something.
 */
#include "waza/TableFixture.h"

#include "base/Random.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/ContentListener.h"
#include "sampledata/formats/Table.h"

#include <atomic>
#include <future>

namespace
{

using State = CMekaLoader::State;
// Requests, releases and direct loads share these assets, so each release matches its load.
constexpr MekaAssets kAssets{127, -1, 0};

// The worker stands in the middle of a file, as it does for seconds when other programs want the processor.
class StandingWorker
{
public:
    explicit StandingWorker(std::string file)
    {
        s_file = std::move(file);
        // File and flags are set before the listener is installed, because the worker may call it
        // from then on.
        s_isStanding = s_mayGoOn = false;
        // Remembered once, when the first object is made, which must therefore happen on the main
        // thread.
        static const std::thread::id s_mainThread = std::this_thread::get_id();
        g_contentListener = [](const std::string& name) {
            if (std::this_thread::get_id() == s_mainThread || name != s_file)
                return;
            s_isStanding = true;
            // Gives up after 5000 sleeps of a millisecond, so a test that fails to call GoOn
            // becomes slow but does not hang.
            for (int i = 0; i < 5'000 && !s_mayGoOn; ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            s_isStanding = false;
        };
    }
    ~StandingWorker()
    {
        // A worker that still stands is released at once and need not sit out its time.
        GoOn();
        g_contentListener = nullptr;
    }

    static bool IsStanding() { return s_isStanding; }
    static void GoOn() { s_mayGoOn = true; }

private:
    // These are static because the listener captures nothing; a worker still inside it can outlive
    // the object.
    static inline std::string s_file;
    static inline std::atomic<bool> s_isStanding;
    static inline std::atomic<bool> s_mayGoOn;
};

class MekaLoaderTest : public TableFixture
{
protected:
    MekaLoaderTest()
    {
        // The table has to be in the pack before the loader is made. Its 30 is the cost that one
        // loaded group adds.
        m_folder.Write("ZTMekaMemory.dat", sampledata::MakeTable("cost\nint\n30\n"));
        OpenPack();
        m_lpMekaLoader = std::make_unique<CMekaLoader>();
    }

    static CMekaLoader& Loader() { return *m_lpMekaLoader; }

    // Polls before each look at the state and has no limit of time: a state that never comes hangs
    // the test.
    static void PollUntil(int group, State state)
    {
        for (Loader().Poll(); Loader().GetState(group) != state; Loader().Poll())
            std::this_thread::yield();
    }
};

TEST_F(MekaLoaderTest, CarriesOutTheFirstLoadAndTheLastRelease)
{
    // A release without a request counts for nothing. Otherwise the two loads and one release that
    // follow would come out at zero and the group would not stay queued.
    Loader().RequestRelease(0, kAssets, {});
    Loader().RequestLoad(0, kAssets, {});
    Loader().RequestLoad(0, kAssets, {});
    Loader().RequestRelease(0, kAssets, {});
    EXPECT_EQ(Loader().GetState(0), State::Queued);
    PollUntil(0, State::Loaded);
    // Two requests led to one load.
    EXPECT_EQ(Unit().GetUseCount(MekaPart::Status), 1);
    EXPECT_EQ(Loaded(SeUsers), "05");
    EXPECT_EQ(Loader().GetLoadedCost(), 30);

    EXPECT_TRUE(Unit().IsAnveltLoading()) << "the pictures are left to their own loader";
    Unit().WaitAnveltLoaded();
    EXPECT_FALSE(Unit().IsAnveltLoading());
    m_lpVoiceGroupManager->GetVoice(0, 7)->Release(); // asking has loaded the voices of the other emotion

    Loader().RequestRelease(0, kAssets, {});
    Loader().Poll();
    EXPECT_EQ(Loader().GetLoadedCost(), 0);
    ExpectAllGivenBack();
}

TEST_F(MekaLoaderTest, AReleaseCancelsALoadThatHasNotBegun)
{
    // This use belongs to the test. It must still be 1 at the end: the cancelled request has
    // neither added a use nor released one that it never had.
    Unit().LoadStatus();
    Loader().RequestLoad(0, kAssets, {});
    Loader().RequestRelease(0, kAssets, {});
    EXPECT_EQ(Loader().GetState(0), State::Idle);
    Loader().Flush();
    EXPECT_EQ(Unit().GetUseCount(MekaPart::Status), 1);
}

TEST_F(MekaLoaderTest, NeverWaitsForWhatIsMissing)
{
    for (const int group : {-1, 0, 1, 50, 109})
    {
        // Nothing has been requested for the group yet, so waiting must return at once, also for
        // numbers outside the table.
        Loader().WaitLoaded(group);
        Loader().RequestLoad(group, kAssets, {});
    }
    // Group 1 overtakes group 0, which was requested earlier and stays in the queue until Flush.
    Loader().LoadNow(1);
    EXPECT_EQ(Loader().GetState(0), State::Queued);
    EXPECT_EQ(Loader().GetState(1), State::Loaded);
    Loader().Flush();
    EXPECT_EQ(Loader().GetState(0), State::Loaded);
    EXPECT_EQ(Loader().GetState(50), State::Loaded);
    EXPECT_EQ(Loader().GetState(109), State::Idle);
}

TEST_F(MekaLoaderTest, LoadNowWaitsForTheWorker)
{
    std::promise<void> isHeld;
    std::promise<void> mayGoOn;
    // Takes the lock and keeps it 20 milliseconds longer than told, so that LoadNow finds the
    // worker still stuck in its load. The promise isHeld makes sure that the lock is taken before
    // anything is requested.
    std::jthread obstacle([&] {
        const std::scoped_lock lock(g_masterDataLock);
        isHeld.set_value();
        mayGoOn.get_future().wait();
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    });
    isHeld.get_future().wait();
    Loader().RequestLoad(0, kAssets, {});
    PollUntil(0, State::Loading);
    mayGoOn.set_value();
    Loader().LoadNow(0);
    EXPECT_EQ(Loader().GetState(0), State::Loaded);
}

TEST_F(MekaLoaderTest, NobodyWaitsForTheFileThatTheWorkerReads)
{
    for (const char* const file : {"PlainStatus.mek", "PlainAnvelt.mek", "moves.waz", "sprite.spm", "asset5.wav"})
    {
        const StandingWorker worker(file);
        Loader().RequestLoad(0, kAssets, {});
        Loader().RequestLoad(1, kAssets, {});
        Loader().Poll();
        while (!worker.IsStanding())
            std::this_thread::yield();
        // Group 1 is still in the queue, so this cancels it, and the main thread then loads and
        // releases it alone while the worker stands.
        Loader().RequestRelease(1, kAssets, {});
        Unit(1).LoadAll(kAssets, {});
        Unit(1).ReleaseAll(kAssets, {});
        Loader().Poll();
        EXPECT_EQ(Loader().GetState(0), State::Loading);

        Loader().LoadNow(0);
        EXPECT_EQ(Loader().GetState(0), State::Loaded);
        // The unfinished load of the worker must not count as a second use.
        EXPECT_EQ(Unit().GetUseCount(MekaPart::Anvelt), 1);
        EXPECT_NE(m_lpSeGroupManager->GetSe(0, 5)->GetWave(), nullptr);
        Loader().RequestRelease(0, kAssets, {});
        Loader().Flush();
        // Had any call above waited for the worker, it would have sat out its time and stopped
        // standing.
        EXPECT_TRUE(worker.IsStanding()) << file;

        worker.GoOn();
        // The worker must be let go before the old loader is destroyed here; only then can the
        // leftovers be counted.
        m_lpMekaLoader = std::make_unique<CMekaLoader>();
        ExpectAllGivenBack();
    }
}

TEST_F(MekaLoaderTest, BothThreadsShareTheTables)
{
    RandomEngine random(1);
    // Requests not yet released, by group. The loader must agree: above zero means wanted.
    std::array<int, 2> requests{};
    for (int step = 0; step < 1000; ++step)
    {
        const int group = random.Between(0, 1);
        // With requests open, one draw in four adds another and three release one, so counts often
        // fall to zero and loads are often cancelled.
        if (requests[group] == 0 || random.Between(0, 3) == 0)
        {
            Loader().RequestLoad(group, kAssets, {});
            ++requests[group];
        }
        else
        {
            Loader().RequestRelease(group, kAssets, {});
            --requests[group];
        }
        Loader().Poll();
        // The main thread uses the other group directly, so both threads meet in the shared sounds
        // and sprites.
        Unit(1 - group).LoadAll(kAssets, {});
        g_spriteGroupManager->GetSprite(0)->EnsureSurface(5);
        Unit(1 - group).ReleaseAll(kAssets, {});
        if (random.Between(0, 9) == 0 && requests[group] > 0)
        {
            Loader().LoadNow(group);
            ASSERT_EQ(Unit(group).GetUseCount(MekaPart::Anvelt), 1);
        }
    }
    for (int group = 0; group < 2; ++group)
    {
        for (; requests[group] > 0; --requests[group])
            Loader().RequestRelease(group, kAssets, {});
    }
    Loader().Flush();
    EXPECT_EQ(Loader().GetLoadedCost(), 0);
    m_lpMekaLoader.reset(); // its worker may still be at a load that was given up
    ExpectAllGivenBack();
}

} // namespace
