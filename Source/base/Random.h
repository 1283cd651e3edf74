#pragma once

#include <cstdint>
#include <random>

// Random numbers, each from the source that the rules of its user name. All start from the clock and can
// be seeded, which makes a run repeatable.

// A Mersenne twister that draws evenly from 0 to 2147483647. One thread at a time.
class RandomEngine
{
public:
    RandomEngine();
    explicit RandomEngine(std::uint32_t seed) : m_engine(seed) {}

    void Seed(std::uint32_t seed) { m_engine.seed(seed); }

    int operator()() { return static_cast<int>(m_engine() >> 1); }

    // From `low` to `high`, both included; `low`, and nothing is drawn, when there is no choice.
    int Between(int low, int high);

private:
    std::mt19937 m_engine;
};

// Shared by scenes, objects and voices; main thread.
extern RandomEngine g_randomEngine;
// For what battles and fields hand out; main thread.
extern RandomEngine g_battleRandom;

// The small source of the battles: 0 to 32767. Each thread has a sequence of its own.
int Rand();
void SeedRand(std::uint32_t seed);
