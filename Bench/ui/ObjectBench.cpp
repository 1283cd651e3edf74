/*
 * Times the object manager with 10,000 plain objects, and whole scenes with one screen effect or
 * transition each. Begin sets up the global managers and End takes them down, so every benchmark
 * that registers objects runs between the two. ObjectFrame, ObjectLife and ObjectPointers measure
 * the bookkeeping on a tiny screen or none at all. SceneFrame draws a single full picture instead,
 * so that its time is that of the effect.
 */
#include "base/Random.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/file/MapData.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Transitions.h"

#include <benchmark/benchmark.h>

// Ten thousand plain objects: more than any scene has.

namespace
{

constexpr int kCount = 10'000;

// A screen of a few pixels: the objects draw nothing, and what is left is the work of the manager.
void Begin(int width = 16, int height = 16)
{
    g_nBaseScreenWidth = width;
    g_nBaseScreenHeight = height;
    g_surfaceManager = std::make_unique<CMemorySurfaceManager>(0);
    g_objectManager = std::make_unique<CObjectManager>();
    GetScreenEffects().LoadFromStateMap(false);
}

void End()
{
    // The reverse of the order in Begin: the objects go first, while the manager of their surfaces
    // still exists.
    g_objectManager.reset();
    g_surfaceManager.reset();
}

std::vector<CObject*> AddObjects()
{
    // These pointers own nothing, since each object was handed over to RegisterObject. They must
    // not be used after the objects are released and flushed.
    std::vector<CObject*> objects;
    for (int i = 0; i < kCount; ++i)
        objects.push_back(RegisterObject(std::make_unique<CObject>()));
    g_objectManager->FlushNewObjects();
    return objects;
}

// A whole frame: every object updated, sorted and drawn. `moving` of them have a new priority in each.
void ObjectFrame(benchmark::State& state)
{
    Begin();
    CMemorySurface screen(16, 16);
    RandomEngine random(1);
    const std::vector<CObject*> objects = AddObjects();
    for (CObject* object : objects)
        object->m_nPriority = random() % 200'000;
    for (auto _ : state)
    {
        // The same object can be picked more than once: 10,000 picks reach only some 6300
        // different objects. With an argument of 0 the priorities stay as they are, and the frame
        // shows the cost of an order that does not change.
        for (int i = 0; i < state.range(0); ++i)
            objects[random() % kCount]->m_nPriority = random() % 200'000;
        g_objectManager->Update(0);
        g_objectManager->FlushNewObjects();
        g_objectManager->FlushDeadObjects();
        g_objectManager->DrawScreen(screen);
    }
    End();
}

// Made, registered, released and deleted, all in one frame.
void ObjectLife(benchmark::State& state)
{
    Begin();
    for (auto _ : state)
    {
        // AddObjects has already flushed the new objects, so they are full members of the manager
        // when they are released. Release() comes before the flush of the dead, which would
        // otherwise find nothing to remove.
        for (CObject* object : AddObjects())
            object->Release();
        g_objectManager->FlushDeadObjects();
    }
    End();
}

void ObjectPointers(benchmark::State& state)
{
    // Declared before the pointers and so destroyed after them. All 10,000 pointers are set to
    // this one object and then cleared, which brings each round back to where it began.
    CObject object;
    std::vector<CObjectPointer> pointers(kCount);
    for (auto _ : state)
    {
        for (CObjectPointer& pointer : pointers)
            pointer = &object;
        for (CObjectPointer& pointer : pointers)
            pointer.Set(nullptr);
    }
}

// A picture of the size of the screen that reports to cover it whole.
class CPlace : public CObject
{
public:
    CPlace()
    {
        m_nLayer = Layer::Scene;
        m_surface = CreateSurfaceShared(1280, 720, SurfaceType::Texture);
        m_surface->Clear(0xFF406080);
    }
    void Draw(CSurface& target, int x, int y) override { m_surface->BltAll(target, x, y); }
    bool CoversScreen(Point) const override { return true; }
};

// One picture that fills the screen, drawn in memory with an effect.
void SceneFrame(benchmark::State& state, void (*start)())
{
    Begin(1280, 720);
    g_settings = DefaultSettings();
    CMemorySurface screen(1280, 720);
    RegisterObject(std::make_unique<CPlace>());
    // The place is drawn once before start(), so that an effect or transition begins on a scene
    // which is already on the screen.
    g_objectManager->FlushNewObjects();
    g_objectManager->DrawScreen(screen);
    start();
    g_objectManager->FlushNewObjects();
    // The effect moves on only here. The timed loop draws without Step() or Update(), so every
    // round draws the same moment and the times can be compared.
    for (int i = 0; i < 300; ++i) // half of ten seconds
    {
        GetScreenEffects().Step();
        g_objectManager->Update(0);
    }
    for (auto _ : state)
        g_objectManager->DrawScreen(screen);
    End();
    // Begin loads the screen effects from this map, so it is emptied lest the next benchmark start
    // with the effect of this one.
    g_stateMap.Clear();
}

// Given to each transition as its first argument. It goes together with the 300 updates in
// SceneFrame, which are to bring a transition to its middle before it is drawn for the clock;
// change one and the other has to follow.
constexpr int kLong = 1000;

// No effect at all: the time to compare the others with.
BENCHMARK_CAPTURE(SceneFrame, plain, [] {})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, zoom, [] { SetZoomX(300); })->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, zoomOut, [] { SetZoomX(130); })->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, ripple, [] {
    GetScreenEffects().SetScreenRasterX(0, 20, 40, 9);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, defocus, [] {
    GetScreenEffects().SetScreenPinboke(0, 1, 100, 8, 2);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, afterimage, [] {
    GetScreenEffects().SetScreenAfterimage(0, 4, 0, 0, 8);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, crossFade, [] {
    StartCrossFade(kLong, 0, 100, 100, 640, 360, 0, 100, 100, 640, 360, false);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, zoomFade, [] {
    StartFadeType0(kLong, 30, 200, 200, 640, 360, false);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, mosaicCrossFade, [] {
    StartMosaicCrossFade(kLong, false);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, waveCrossFade, [] {
    StartWaveCrossFade(kLong, 5, 5, false);
})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SceneFrame, turnFade, [] { StartTurnFadeType0(kLong, 0, false); })->Unit(benchmark::kMicrosecond);
// No object, one in a hundred, or as many picks as there are objects.
BENCHMARK(ObjectFrame)->ArgName("moving")->Arg(0)->Arg(100)->Arg(kCount)->Unit(benchmark::kMicrosecond);
BENCHMARK(ObjectLife)->Unit(benchmark::kMicrosecond);
BENCHMARK(ObjectPointers)->Unit(benchmark::kMicrosecond);

} // namespace
