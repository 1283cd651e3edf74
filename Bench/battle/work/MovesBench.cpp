/*
 * Measures one step of many objects that all play the same scripted move, and counts the heap
 * allocations this needs. The count comes from the global operator new, replaced at the end for
 * the whole program, so the benchmark takes the difference between two readings around its loop.
 */
#include "battle/work/MovePlayer.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

namespace
{

std::size_t g_nAllocations = 0;

// What a busy effect or bullet plays: tracks, a direction by a term, a shake, a condition.
constexpr const char* kMove = "0-59 Speed 8..2\n"
                              "0-59 VectorDirection Facing:Self\n"
                              "0-59 VectorCorrection 0..40\n"
                              "0-59 Scale 256..512\n"
                              "0-59 SpriteAttr 9,0,256 終了属性値=0\n"
                              "0-29 SpriteYure ゆれタイプ=0,4,0,3\n"
                              "0-59 Change Remove if=Hp.Below(0):Self\n"
                              "loop 0-59 forever";

void UpdateObjects(benchmark::State& state)
{
    g_objectManager = std::make_unique<CObjectManager>();
    {
        MovePlayer player;
        const int move = player.AddMove(kMove);
        for (int i = 0; i < state.range(0); ++i)
            player.Play(move, {.position = {i, 100, 0}, .direction = ToFixed(i)});
        // Two steps go ahead of the first reading, so allocations made at the start of a move stay
        // out of the count.
        player.Step(2);

        const std::size_t before = g_nAllocations;
        for (auto _ : state)
            player.Step();
        state.counters["allocations"] = static_cast<double>(g_nAllocations - before) / state.iterations();
    }
    // The inner block has ended by now, so the player is gone before the object manager it worked
    // with.
    g_objectManager.reset();
}
BENCHMARK(UpdateObjects)->Arg(1000)->Unit(benchmark::kMillisecond);

} // namespace

// Counted, since a running block must need none.
[[gnu::noinline]] void* operator new(std::size_t size)
{
    ++g_nAllocations;
    // malloc may answer null for a size of 0, while operator new must not; hence at least one
    // byte.
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}

[[gnu::noinline]] void operator delete(void* memory) noexcept
{
    std::free(memory);
}

[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}
