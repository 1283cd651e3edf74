#include "battle/cpu/Cpu.h"
#include "battle/mode/BattleFixture.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace
{

struct Crowd : BattleFixtureOn<benchmark::Fixture>
{
};

} // namespace
