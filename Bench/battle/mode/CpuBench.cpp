/*
 * Measures what the CPU controllers of thirty units cost per frame. RunFrame times one additional
 * round of controller updates, then restores the units and advances the battle by a frame outside
 * the measurement, so that the next round meets a changed situation.
 */
#include "battle/cpu/Cpu.h"
#include "battle/mode/BenchFixture.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace
{

// Two sides of fifteen, whom nothing defeats.
struct Crowd : BenchFixture
{
    Crowd()
    {
        constexpr int kGroups[] = {28, 51, 53, 55, 57};
        for (int i = 0; i < 30; ++i)
            AddUnit(kGroups[i % std::size(kGroups)], i % 2 == 0 ? Side::Player : Side::Enemy, 200 + 70 * i);
        BeginFight(true);
        g_cpuAttackEnabled = true;
    }

    // The controllers think once more than they would; answers the seconds of that.
    static double RunFrame()
    {
        const auto start = std::chrono::steady_clock::now();
        for (CMeka& unit : GetUnits())
            unit.m_pCpu->Update();
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        // Refilled before the battle moves on, so damage can't pile up over the 600 iterations and
        // thin out the crowd.
        for (CMeka& unit : GetUnits())
            unit.SetHp(unit.m_combat.maxHp);
        Run(1);
        return taken.count();
    }
};

void ThirtyUnitsThink(benchmark::State& state)
{
    Crowd crowd;
    for (auto _ : state)
        state.SetIterationTime(crowd.RunFrame());
}
BENCHMARK(ThirtyUnitsThink)->UseManualTime()->Iterations(600)->Unit(benchmark::kMillisecond);

} // namespace
