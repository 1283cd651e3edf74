#include "base/Random.h"
#include "fieldmap/floor/FloorAssembly.h"
#include "game/FieldTables.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <vector>

namespace
{

// Floors 1 to 200, each with its parameters, all its tries and its cells. The counters are milliseconds of the
// processor for one floor; the median is to stay below 50.
void AssembleFloors1To200(benchmark::State& state)
{
    constexpr int kSheetWidth = 1000;
    g_randomEngine.Seed(1);
    SeedRand(1);
    std::vector<double> times;
    for ([[maybe_unused]] auto round : state)
    {
        for (int floor = 1; floor <= 200; ++floor)
        {
            SetFloorNo(floor);
            const std::clock_t start = std::clock();
            if (!fieldmap::AssembleCurrentFloor(kSheetWidth))
                state.SkipWithError("a floor has no solution");
            times.push_back(1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
        }
    }
    std::ranges::sort(times);
    state.counters["median_ms"] = times[times.size() / 2];
    state.counters["worst_ms"] = times.back();
}
BENCHMARK(AssembleFloors1To200)->Unit(benchmark::kMillisecond)->Iterations(5);

} // namespace
