/*
 * Measures a battle with painted content: drawing the scrolling map, starting a fight without
 * caches, and saving and loading the script state of twenty units. Each benchmark first builds a
 * PaintedBattle, which swaps the content packs and enters the battle anew. The pictures are
 * written to a temporary folder once per process and shared by all of these benchmarks. The save
 * and load benchmarks must set the scene first, since they work on the units that it spawns.
 */
#include "battle/mode/BenchFixture.h"
#include "battle/script/BattleSave.h"
#include "battle/script/ScriptMeka.h"
#include "sampledata/arena/Arenas.h"
#include "state/SystemData.h"
#include "ui/ScreenAccess.h"

#include <benchmark/benchmark.h>

namespace
{

// With the sample's painted maps and sprites in place of the bare ones.
struct PaintedBattle : BenchFixture
{
    using BattleFixtureOn::Flush;

    PaintedBattle()
    {
        // The battle is released before its packs are exchanged and entered again at the end,
        // after the new content is open and the caches are empty, so that nothing from the bare
        // content is carried over.
        ReleaseBattleMode();
        g_contentPack->Reset();
        g_contentPack->Open(GetPictures() / "game/Picture.pac");
        g_contentPack->Open(GetPictures() / "game/Sprite.pac");
        OpenContent();
        DropCaches();
        EnterBattlePlay();
    }

    static const TempFolder& GetPictures()
    {
        static const TempFolder folder;
        // A static initializer runs once, so the costly painting happens for the first battle
        // alone. The folder is declared before it because the lambda writes there.
        [[maybe_unused]] static const bool isWritten = [] {
            const sampledata::Sources sources("Sample");
            sampledata::Content content;
            sampledata::WriteArenas(sources, content);
            sampledata::WriteSprites(sources, content);
            content.Write(folder / "game");
            return true;
        }();
        return folder;
    }

    static void StartFight()
    {
        EnterBattlePlay();
        AddPlayer(1000);
        AddPartner(900);
        for (const int group : {51, 53, 55})
            AddUnit(group, Side::Enemy, 1300 + group);
        FlushBattleLoaders();
        BeginFight(true);
        Run(1);
    }

    static void SetScene()
    {
        constexpr int kGroups[] = {28, 29, 51, 53, 55};
        for (int id = 0; id < 20; ++id)
        {
            // The five groups take turns, so each gets four of the twenty units: id 7 has index 2
            // and thus group 51, and stands at 200 + 700 = 900.
            const int group = kGroups[id % std::size(kGroups)];
            m_lpScriptManager->RequestUnitGroup(group,
                                                {MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kFirst});
            m_lpScriptManager->m_units.Add(std::make_unique<CScriptMeka>(id, Side::Enemy, -1, group, 13))
                .Spawn(200 + 100 * id, kFloor, 0, 90);
        }
        Run(5);
    }

    static std::vector<std::uint8_t> Save()
    {
        std::vector<std::uint8_t> bytes;
        // The file writes into the vector it was given, which is why the bytes can be returned
        // without asking the file for them.
        CFile file(bytes);
        WriteBattleScriptState(file);
        return bytes;
    }
};

// The quay, scrolling at a run; the argument is the zoom.
void MapOfThreeLayers(benchmark::State& state)
{
    const PaintedBattle battle;
    const auto screen = g_surfaceManager->Create(g_nBaseScreenWidth, g_nBaseScreenHeight, SurfaceType::Plain);
    SetZoomX(static_cast<int>(state.range(0)));
    SetZoomY(static_cast<int>(state.range(0)));
    SetScrollY(256);
    int step = 0;
    for (auto _ : state)
    {
        // A triangle wave of 300 steps: step 0 gives 1200, step 150 gives 0, step 300 gives 1200
        // again. The map thus moves by 8 per frame and never jumps at the turn.
        SetScrollX(std::abs(step++ % 300 - 150) * 8);
        g_objectManager->DrawScreen(*screen);
    }
}
BENCHMARK(MapOfThreeLayers)->Arg(256)->Arg(288)->Unit(benchmark::kMillisecond);

// Without sounds.
void BattleStartsFromColdCaches(benchmark::State& state)
{
    const PaintedBattle battle;
    for (auto _ : state)
    {
        // Emptying the caches is kept out of the time, but has to happen before each start;
        // otherwise the later iterations would find what the first one loaded.
        state.PauseTiming();
        battle.DropCaches();
        state.ResumeTiming();
        battle.StartFight();
    }
}
BENCHMARK(BattleStartsFromColdCaches)->Iterations(5)->Unit(benchmark::kMillisecond);

void SaveTwentyUnits(benchmark::State& state)
{
    const PaintedBattle battle;
    battle.SetScene();
    for (auto _ : state)
        benchmark::DoNotOptimize(battle.Save());
}
BENCHMARK(SaveTwentyUnits)->Unit(benchmark::kMillisecond);

void LoadTwentyUnits(benchmark::State& state)
{
    const PaintedBattle battle;
    battle.SetScene();
    const std::vector<std::uint8_t> bytes = battle.Save();
    for (auto _ : state)
    {
        CFile file;
        if (!file.OpenMemory(bytes) || !ReadBattleScriptState(file))
            state.SkipWithError("refused");
        // Inside the timed loop, so what Flush does counts as part of loading.
        battle.Flush();
    }
}
BENCHMARK(LoadTwentyUnits)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace
