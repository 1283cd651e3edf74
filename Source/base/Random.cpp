/*
 * Holds two shared engines and one small generator for each thread, all started from the clock
 * until somebody seeds them.
 */
#include "base/Random.h"

#include <chrono>

namespace
{

std::uint32_t SeedOfNow()
{
    return static_cast<std::uint32_t>(std::chrono::system_clock::now().time_since_epoch().count() / 1000);
}

thread_local std::uint32_t t_randState = SeedOfNow();

} // namespace

RandomEngine g_randomEngine;
RandomEngine g_battleRandom;

RandomEngine::RandomEngine() : m_engine(SeedOfNow()) {}

int RandomEngine::Between(int low, int high)
{
    if (low >= high)
        return low;
    // Counted in 64 bits, because the distance between two ints can be larger than an int.
    const std::int64_t choices = std::int64_t{high} - low + 1;
    return static_cast<int>(low + (*this)() % choices);
}

int Rand()
{
    t_randState = t_randState * 214013 + 2531011;
    return static_cast<int>(t_randState >> 16 & 0x7FFF);
}

void SeedRand(std::uint32_t seed)
{
    t_randState = seed;
}
