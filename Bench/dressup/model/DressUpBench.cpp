/*
 * Measures a dress-up model in software, as a pose alone and with three ways of drawing. Model,
 * surfaces and motion are set up once before the loop. The pose is advanced in each variant, so
 * the difference between `pose` and the others is the share of the drawing.
 */
#include "dressup/model/DressUpUnit.h"
#include "dressup/model/SampleModels.h"

#include <benchmark/benchmark.h>

namespace
{

// One frame of a running heroine, 130 pixels high, in software.
void Model(benchmark::State& state, bool draws, std::uint32_t mode, int outlineWidth)
{
    constexpr int kRun = 5;
    SampleModels sample;
    const auto screen = sample.surfaces.Create(1280, 720, 0);
    CDressUpUnit unit(&sample.surfaces);
    unit.Load(&sample.pack, "001_SORIHA.unt");
    unit.ChangeMotion(kRun, true);
    for (auto _ : state)
    {
        unit.Update(1);
        if (draws)
            unit.Draw(*screen, 640, 500, 256, 256, 0, mode, 200, outlineWidth, DrawMode::ColorHalf, 0x666666);
    }
}

BENCHMARK_CAPTURE(Model, pose, false, DrawMode::Normal, 0);
BENCHMARK_CAPTURE(Model, poseAndDraw, true, DrawMode::Normal, 0);
BENCHMARK_CAPTURE(Model, translucent, true, DrawMode::Alpha, 0);
BENCHMARK_CAPTURE(Model, outlined, true, DrawMode::Normal, 1);

} // namespace
