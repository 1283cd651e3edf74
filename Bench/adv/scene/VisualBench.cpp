/*
 * Times two things about a background picture: creating it, with its file read anew or still
 * cached, and drawing it to a software screen, plain or zoomed. Begin and End frame both
 * benchmarks, building the managers on top of one another and releasing them in reverse. Both stay
 * outside the timed loops.
 */
#include "adv/scene/Visual.h"

#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Paths.h"
#include "state/GameData.h"
#include "ui/ObjectManager.h"

#include <benchmark/benchmark.h>

// The pictures behind the scenes of the sample game in build/game.

namespace
{

constexpr int kQuay = 0;
constexpr int kCoast = 15; // 2400 wide

void Begin(benchmark::State& state)
{
    host::SetWorkingFolder("build/game");
    g_contentPack = std::make_unique<CPack>();
    if (!LoadGameData("System.dat") || !g_contentPack->Open("Picture.pac"))
        state.SkipWithError("the sample game is missing");
    g_surfaceManager = std::make_unique<CMemorySurfaceManager>(64 << 20);
    // Holds on to the surface manager it is given, so End releases this one first.
    g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, 256, 256);
    g_objectManager = std::make_unique<CObjectManager>();
}

void End()
{
    g_objectManager.reset();
    g_splitSurfaceManager.reset();
    g_surfaceManager.reset();
    g_contentPack.reset();
    // Back up from build/game, because Begin enters that folder by a relative path each time.
    host::SetWorkingFolder("../..");
}

// From the file, or with the picture in the cache.
void ShowVisual(benchmark::State& state, int visual, bool isCached)
{
    Begin(state);
    for (auto _ : state)
    {
        // Empties the cache inside the timed loop, so the purge itself is part of the time from
        // the file.
        if (!isCached)
            g_surfaceManager->Purge();
        // Created and destroyed in each iteration; what is timed is the whole life of the picture
        // object, not its drawing.
        const CVisual shown(visual, {});
        benchmark::DoNotOptimize(shown.m_surface);
    }
    End();
}

void DrawVisual(benchmark::State& state, int zoom)
{
    Begin(state);
    CMemorySurface screen(1280, 720);
    CVisual visual(kCoast, {});
    visual.Zoom(0, 0, zoom, zoom);
    for (auto _ : state)
        visual.Draw(screen, -500, 0);
    End();
}

// The last argument tells whether the cache is kept between iterations.
BENCHMARK_CAPTURE(ShowVisual, FromFile, kQuay, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ShowVisual, FromCache, kQuay, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawVisual, Plain, 256)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawVisual, Zoomed, 300)->Unit(benchmark::kMillisecond);

} // namespace
