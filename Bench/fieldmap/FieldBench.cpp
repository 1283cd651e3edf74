/*
 * Times the field map in software: frames while the view scrolls, and the way from cold caches to
 * the first frame. PaintedField opens the sample's packs and drops the caches; Enter then loads
 * the map and places the leader, PlayFrame updates and draws, and Leave releases the manager. Most
 * of this works on globals, so a benchmark has to keep that order.
 */
#include "battle/mode/BenchFixture.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "sampledata/field/Fields.h"
#include "sampledata/field/Looks.h"
#include "state/SystemData.h"
#include "ui/ScreenAccess.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace
{

using namespace fieldmap;

constexpr int kRing = 5; // the largest map of the sample

// Battle play, with the sample's field maps and all of its sprites painted. There are no sounds.
struct PaintedField : BenchFixture
{
    PaintedField()
    {
        g_contentPack->Open(GetFields() / "game/Picture.pac");
        g_contentPack->Open(GetFields() / "game/Sprite.pac");
        CBattleCommon::g_battleStatus.fieldZoom = CBattleCommon::g_battleStatus.miniMapMode = 256;
        DropCaches();
    }

    ~PaintedField() override { Leave(); }

    // The sample is written once per process, when this is first called, and later fixtures read
    // the same files. The folder is a static too and so lasts until the program ends.
    static const TempFolder& GetFields()
    {
        static const TempFolder folder;
        [[maybe_unused]] static const bool isWritten = [] {
            const sampledata::Sources sources("Sample");
            sampledata::Content content;
            sampledata::WriteFields(sources, content);
            sampledata::WriteLooks(sources, content);
            content.Write(folder / "game");
            return true;
        }();
        return folder;
    }

    // Hides the function of the same name in BenchFixture, which it calls first. The constructor
    // uses it as well, so the first round of EnterMap starts as cold as the later ones.
    static void DropCaches()
    {
        BenchFixture::DropCaches();
        EnterBattlePlay();
        ReleaseMapAnvelt();
    }

    static void Enter()
    {
        // The map's data is filled before the manager loads it, and the leader's place comes from
        // an area of the loaded map, so these steps cannot change places.
        CFieldMapData::GetInstance().PopulateMap(kRing);
        CFieldMapManager& field = CreateFieldMapManager();
        field.LoadMap(kRing);
        field.PlaceLeader(99999, field.GetMap()->FindArea(1)->GetPlace(), false);
        field.SetPartner(100000);
        field.ShowInfo();
        Flush();
    }

    static void Leave()
    {
        // The check lets the destructor call this even if no map was ever entered.
        if (g_fieldMapManager)
            g_fieldMapManager->Release();
    }

    static void PlayFrame(CSurface& screen)
    {
        g_objectManager->Update(0);
        Flush();
        g_objectManager->DrawScreen(screen);
    }
};

// In software, with every area revealed and lit, at the speed of looking around.
void FrameWhileScrolling(benchmark::State& state)
{
    BattleContent::s_paintsSprites = true;
    const PaintedField field;
    CMemorySurface screen(g_nBaseScreenWidth, g_nBaseScreenHeight);
    field.Enter();
    for (CArea* area : GetShownMap()->GetAreas())
    {
        area->Reveal(false);
        area->SetLit(true, false);
    }
    int step = 0;
    for (auto _ : state)
    {
        // Both positions go back and forth by 16 per frame. X falls from 2280 to 1000 and climbs
        // again within 160 frames, Y falls from 960 to 400 and climbs within 70. As the periods
        // differ, the same view comes back only after 1120 frames. `step` is raised in the second
        // line, so both use the same value.
        SetScrollX(1000 + std::abs(step % 160 - 80) * 16);
        SetScrollY(400 + std::abs(step++ % 70 - 35) * 16);
        field.PlayFrame(screen);
    }
}
BENCHMARK(FrameWhileScrolling)->Name("Field/FrameWhileScrolling")->Unit(benchmark::kMillisecond);

// From cold caches to the first frame.
void EnterMap(benchmark::State& state)
{
    BattleContent::s_paintsSprites = true;
    const PaintedField field;
    CMemorySurface screen(g_nBaseScreenWidth, g_nBaseScreenHeight);
    for (auto _ : state)
    {
        field.Enter();
        field.PlayFrame(screen);
        // Taking the map down and emptying the caches is needed for the next cold start, but is
        // not part of entering, so the clock stands still meanwhile.
        state.PauseTiming();
        field.Leave();
        field.DropCaches();
        state.ResumeTiming();
    }
}
BENCHMARK(EnterMap)->Name("Field/EnterMap")->Unit(benchmark::kMillisecond);

} // namespace
