/*
 * Times CObjectManager::Update over 500 registered objects. Registering them, flushing the new
 * ones and tearing the manager down stay outside the timed loop.
 */
#include "adv/scene/action/ActionObject.h"
#include "engine/graphics/DrawMode.h"
#include "ui/ObjectManager.h"

#include <benchmark/benchmark.h>

#include <memory>

namespace
{

// One frame of 500 pictures that fly, turn and fade.
void UpdateObjects(benchmark::State& state)
{
    g_objectManager = std::make_unique<CObjectManager>();
    for (int i = 0; i < 500; ++i)
    {
        CActionObject* const object = RegisterObject(std::make_unique<CActionObject>(nullptr, i, 0));
        // The loop index spreads the last argument from 0 to 499 * 131 = 65369, so no two objects
        // get the same movement.
        object->MoveVector(0, 0, 300, i * 131);
        object->RotateSpeed(0, 0, 100 + i);
        object->Fade(60000, 0, DrawMode::Alpha, 256);
    }
    g_objectManager->FlushNewObjects();
    for (auto _ : state)
        g_objectManager->Update(0);
    g_objectManager.reset();
}
BENCHMARK(UpdateObjects)->Name("ActionObjects/500")->Unit(benchmark::kMicrosecond);

} // namespace
