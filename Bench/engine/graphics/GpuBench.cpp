/*
 * Measures the CPU side of drawing a frame of sprites, with a recorder in the place of the GPU
 * that collects the calls. The argument chooses whether sprites with the same picture follow each
 * other.
 */
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/gpu/D3DDraw.h"
#include "host/gpu/GpuRecorder.h"
#include "host/window/Window.h"

#include <benchmark/benchmark.h>

namespace
{

// What the main thread spends on a frame of 1,000 sprites from 50 pictures, before the GPU has done anything.
void MeasureFrame(benchmark::State& state)
{
    host::Window window;
    auto recorder = std::make_unique<host::GpuRecorder>();
    // Taken before the recorder is moved into the draw object, since the pointer is empty
    // afterwards.
    host::GpuRecorder& gpu = *recorder;
    CD3DDraw draw(window, std::move(recorder));
    draw.Init(1280, 720);
    const auto surfaces = draw.CreateSurfaceManager(0);
    std::vector<std::shared_ptr<CSurface>> pictures;
    for (int i = 0; i < 50; ++i)
        pictures.push_back(surfaces->Create(128, 128, SurfaceType::Texture));

    const bool isSorted = state.range(0);
    std::size_t calls = 0;
    for (auto _ : state)
    {
        gpu.calls.clear();
        draw.BeginScene();
        draw.GetScreen()->Clear(0xFF000000);
        // Both orders draw each picture 20 times. Sorted, sprites 0 to 19 share picture 0 and 20
        // to 39 picture 1; unsorted, the picture changes with each sprite.
        for (int i = 0; i < 1000; ++i)
            pictures[isSorted ? i / 20 : i % 50]->DrawAll(*draw.GetScreen(), i % 1200, i % 600, DrawMode::Alpha,
                                                          i % 255 + 1);
        draw.EndScene();
        calls = gpu.calls.size();
    }
    state.counters["calls"] = static_cast<double>(calls);
}
BENCHMARK(MeasureFrame)->Name("GpuFrame")->ArgName("sorted")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
