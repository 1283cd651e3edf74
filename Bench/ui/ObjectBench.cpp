#include "base/Random.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenEffects.h"

#include <benchmark/benchmark.h>

// Ten thousand plain objects: more than any scene has.

namespace
{

constexpr int Count = 10'000;

// A screen of a few pixels: the objects draw nothing, and what is left is the work of the manager.
void Begin()
{
    g_nBaseScreenWidth = g_nBaseScreenHeight = 16;
    g_surfaceManager = std::make_unique<CMemorySurfaceManager>(0);
    g_objectManager = std::make_unique<CObjectManager>();
    GetScreenEffects().LoadFromStateMap(false);
}

void End()
{
    g_objectManager.reset();
    g_surfaceManager.reset();
}

std::vector<CObject*> AddObjects()
{
    std::vector<CObject*> objects;
    for (int i = 0; i < Count; ++i)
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
        for (int i = 0; i < state.range(0); ++i)
            objects[random() % Count]->m_nPriority = random() % 200'000;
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
        for (CObject* object : AddObjects())
            object->Release();
        g_objectManager->FlushDeadObjects();
    }
    End();
}

void ObjectPointers(benchmark::State& state)
{
    CObject object;
    std::vector<CObjectPointer> pointers(Count);
    for (auto _ : state)
    {
        for (CObjectPointer& pointer : pointers)
            pointer = &object;
        for (CObjectPointer& pointer : pointers)
            pointer.Set(nullptr);
    }
}

BENCHMARK(ObjectFrame)->ArgName("moving")->Arg(0)->Arg(100)->Arg(Count)->Unit(benchmark::kMicrosecond);
BENCHMARK(ObjectLife)->Unit(benchmark::kMicrosecond);
BENCHMARK(ObjectPointers)->Unit(benchmark::kMicrosecond);

} // namespace
