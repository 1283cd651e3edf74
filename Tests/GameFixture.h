#pragma once

#include "engine/graphics/GFontManager.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/window/Input.h"
#include "engine/script/Script.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"

#include <gmock/gmock.h>

// What every test of the game starts from, whatever ran before it: all globals as at the start of the program, empty
// content, caches in memory and no objects. It also ends an input device and a script that the test has made.
// `Base` is for a fixture that needs an engine device around the game.
template <class Base>
class GameFixtureOn : public Base
{
protected:
    GameFixtureOn()
    {
        ResetGlobalState();
        g_contentPack = std::make_unique<CPack>();
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(kCacheBytes);
        g_splitSurfaceManager = std::make_unique<CSplitSurfaceManager>(*g_surfaceManager, 256, 256);
        g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
        g_waveManager = std::make_unique<CWaveManager>(kCacheBytes);
        g_gfontManager = std::make_unique<CGFontManager>();
        g_objectManager = std::make_unique<CObjectManager>();
    }

    ~GameFixtureOn() override
    {
        g_objectManager.reset();
        ResetGlobalState();
        g_mainScript.reset();
        g_input.reset();
        g_gfontManager.reset();
        g_waveManager.reset();
        g_animeManager.reset();
        g_splitSurfaceManager.reset();
        g_surfaceManager.reset();
        g_contentPack.reset();
    }

    static void Flush()
    {
        g_objectManager->FlushNewObjects();
        g_objectManager->FlushDeadObjects();
    }

    static void RunFrames(int count)
    {
        for (; count > 0; --count)
        {
            g_objectManager->Update(0);
            Flush();
        }
    }

private:
    static constexpr std::size_t kCacheBytes = 1 << 24;
};

using GameFixture = GameFixtureOn<testing::Test>;
