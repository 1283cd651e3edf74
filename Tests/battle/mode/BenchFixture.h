#pragma once

#include "battle/mode/BattleFixture.h"

#include <memory>

struct NoTest
{
    virtual ~NoTest() = default;
};

// The battle of the tests, for a benchmark.
struct BenchFixture : BattleFixtureOn<NoTest>
{
    // So that pictures are read again from the archives that are open now. Outside battle play.
    static void DropCaches()
    {
        ReleaseBattleSystem();
        Flush();
        g_animeManager.reset();
        g_splitSurfaceManager.reset();
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(64 << 20);
        g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, 256, 256);
        g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
        InitBattleSystem();
    }
};
