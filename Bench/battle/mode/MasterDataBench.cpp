/*
 * Measures the master data in two ways: loading all of the tables in a row, and how long the main
 * thread is held up while a unit group loads. The second one polls the loader until the group is
 * ready, takes the longest single delay as the time of the iteration, and releases the group
 * again.
 */
#include "battle/mode/BenchFixture.h"
#include "waza/asset/BattleVoiceGroupManager.h"
#include "waza/asset/MotionFaceGroupManager.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SeGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/map/MapGroupManager.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaPartnerCpuList.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

namespace
{

struct Battle : BenchFixture
{
};

// Each table is a temporary that is loaded and dropped at once. The fold stops at the first table
// that fails, so the ones after it aren't tried.
template <class... Tables>
bool LoadEach()
{
    return (Tables().Load() && ...);
}

void LoadAllTables(benchmark::State& state)
{
    const Battle battle;
    for (auto _ : state)
    {
        if (!LoadEach<CSpriteGroupManager, CMotionGroupManager, CMotionFaceGroupManager, CMekaGroupManager,
                      CWazaGroupManager, CSeGroupManager, CBattleVoiceGroupManager, CMapGroupManager,
                      CMekaPartnerCpuList>())
            state.SkipWithError("a table is missing");
    }
}
BENCHMARK(LoadAllTables)->Unit(benchmark::kMillisecond);

// The longest time for which the main thread is kept from the tables while a heroine is loaded.
void LongestWaitDuringALoad(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    constexpr int kGroup = 28;
    const MekaAssets assets{MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kFirst};

    const Battle battle;
    CMekaLoader::s_waitsInPoll = false;
    for (auto _ : state)
    {
        m_lpMekaLoader->RequestLoad(kGroup, assets, {});
        std::chrono::duration<double> longest{};
        while (m_lpMekaLoader->GetState(kGroup) != CMekaLoader::State::Loaded)
        {
            const auto start = Clock::now();
            m_lpMekaLoader->Poll();
            // The lock is a temporary, released at the end of the statement: what counts is the
            // wait to get it.
            std::scoped_lock{g_masterDataLock};
            longest = std::max<std::chrono::duration<double>>(longest, Clock::now() - start);
            // Lies after the measurement, so the pause isn't counted as a delay.
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
        state.SetIterationTime(longest.count());
        // Without the release, the next iteration would find the group already loaded and skip the
        // loop.
        m_lpMekaLoader->RequestRelease(kGroup, assets, {});
        m_lpMekaLoader->Flush();
    }
}
BENCHMARK(LongestWaitDuringALoad)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
