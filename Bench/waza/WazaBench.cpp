/*
 * Times the loading of a move group from its binary form. MakeTechnique builds one long move, the
 * group is filled with 200 of them and saved to bytes in memory, and the timed loop reads those
 * bytes back into the same group.
 */
#include "waza/ToolBytes.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"

#include <benchmark/benchmark.h>

namespace
{

// A long technique: three blocks, each with a motion, tracks, sounds, three hits and two effects.
CWaza MakeTechnique()
{
    using enum EventKind;
    CWaza move;
    for (int number = 0; number < 3; ++number)
    {
        CWazaBlock& block = move.blocks.emplace_back();
        // 22 events for each block, so 66 for a move and 13,200 for the whole group.
        for (const EventKind kind :
             {Motion,    Motion, Motion, Motion, Motion, Motion,  Speed,   Speed,   VectorDirection, Face,   CancelFlag,
              WeakPoint, Se,     Se,     Voice,  Escape, HitMeka, HitMeka, HitTama, Effect,          Effect, Change})
            block.AddEvent(kind, 0, 9);
        // Each turn names the block of the same number.
        move.turns.push_back({number, 0});
    }
    return move;
}

void LoadGroupOf200Moves(benchmark::State& state)
{
    CWazaGroup group;
    group.BeginEmpty();
    for (int number = 0; number < 200; ++number)
        group.SetWaza(number, MakeTechnique());
    const ToolBytes bytes = WriteTool(ToolForm::Binary, [&](CWazaToolFile& file) { group.SaveMoves(file); });
    // The bytes are opened anew in each round, so that every load reads from the beginning.
    for (auto _ : state)
        benchmark::DoNotOptimize(group.LoadMoves(*OpenTool(ToolForm::Binary, bytes)));
    state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(LoadGroupOf200Moves)->Unit(benchmark::kMillisecond);

} // namespace
