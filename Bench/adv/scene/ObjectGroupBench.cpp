/*
 * Times a frame of one sprite group under the object manager: update, then the flush of new
 * objects, then that of dead ones. The globals are built from the pack upwards before the loop and
 * taken down in reverse after it. The group takes its picture from the sample game's pack, so the
 * benchmark needs build/game.
 */
#include "adv/scene/ScriptObjectGroup.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/file/Pack.h"
#include "ui/ObjectManager.h"

#include <benchmark/benchmark.h>

namespace
{

// One frame of the sample game's sparks, which sway and turn: one comes and one goes in each frame.
void UpdateGroup(benchmark::State& state)
{
    constexpr int sprites = 1000;
    g_contentPack = std::make_unique<CPack>();
    // SkipWithError does not return from here: the setup and the teardown still run, but the loop
    // has no iteration.
    if (!g_contentPack->Open("build/game/Sprite.pac"))
        state.SkipWithError("the sample game is missing");
    g_surfaceManager = std::make_unique<CMemorySurfaceManager>(1 << 20);
    g_animeManager = std::make_unique<CAnimeManager>(*g_surfaceManager);
    g_objectManager = std::make_unique<CObjectManager>();

    CScriptObjectGroup* const group =
        RegisterObject(std::make_unique<CScriptObjectGroup>(0, "Spark.spm", CScriptObjectGroup::Range{0, 1}, 0));
    group->SetAppearInterval({1, 1});
    group->SetAppearArea({0, 1279}, {0, 0});
    group->SetClipRect({0, 0, 1280, sprites});
    group->SetVectorRange({256, 256}, {16384, 16384});
    group->SetRotateSpeedRange({100, 400});
    group->SetShake(4, 8, 90);
    group->SetDrawMode(0, DrawMode::Add, 256);
    for (auto _ : state)
    {
        g_objectManager->Update(0);
        g_objectManager->FlushNewObjects();
        g_objectManager->FlushDeadObjects();
    }
    // Read before the manager goes, since the group's unique_ptr was handed over and this is a
    // plain pointer.
    state.counters["sprites"] = static_cast<double>(group->GetSprites().size());

    g_objectManager.reset();
    g_animeManager.reset();
    g_surfaceManager.reset();
    g_contentPack.reset();
}
BENCHMARK(UpdateGroup)->Name("ObjectGroup/1000")->Unit(benchmark::kMicrosecond);

} // namespace
