/*
 * Measures how long the battle HUD takes to update and draw one frame with a given number of
 * enemies and damage numbers. The constructor builds the fight and runs it for 100 frames; after
 * that the benchmark calls Step once per iteration and reports the time that Step took itself.
 */
#include "battle/hud/HudFixture.h"
#include "battle/hud/info/DamageValue.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace
{

// A crowd of which a third stands outside the view, in which numbers keep popping.
class CrowdedFight : public HudFixture
{
public:
    CrowdedFight(int enemies, std::size_t values) : m_nValues(values)
    {
        Begin();
        for (int i = 1; i < enemies; ++i)
        {
            CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 600 + i * 55);
            foe.RefreshGauge();
            GetBattleHud().OnUnitArrived(foe);
        }
        for (int frame = 0; frame < 100; ++frame)
            Step();
    }

    // Answers the seconds that the HUD's objects took to run and to draw themselves.
    double Step()
    {
        const auto start = std::chrono::steady_clock::now();
        // One number at most is added per step, so the crowd builds up during the warm-up frames
        // and a number that has vanished is replaced in a later step.
        if (Overlays<CDamageValue>().size() < m_nValues)
        {
            ++m_nHits;
            // The remainders scatter the numbers without a random generator, so each run gets the
            // same places: hit 1 lands at 737, 631 with the value 73, hit 2 at 874, 662 with 126.
            m_opBattleInfoManager->AddDamageValue({600 + m_nHits * 137 % 900, 600 + m_nHits * 31 % 100},
                                                  20 + m_nHits * 53 % 200);
        }
        for (CObject* manager : std::initializer_list<CObject*>{m_opGaugeManager.Get(), m_opBattleInfoManager.Get()})
        {
            manager->Update();
            for (CObject* object : Below(*manager))
            {
                if (!object->IsReleased())
                    object->Update();
            }
        }
        Flush();
        DrawHud(*m_screen);
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }

    double CountValues() const { return static_cast<double>(Overlays<CDamageValue>().size()); }

private:
    // GoogleTest leaves this pure virtual; the empty body lets the fixture be created as a plain
    // object.
    void TestBody() override {}

    const std::shared_ptr<CSurface> m_screen = g_surfaceManager->Create(1280, 720, 0);
    std::size_t m_nValues;
    int m_nHits = 0;
};

// One frame, in software.
void WholeHud(benchmark::State& state)
{
    BattleContent::s_paintsSprites = true;
    CrowdedFight fight(state.range(0), state.range(1));
    for (auto _ : state)
        state.SetIterationTime(fight.Step());
    state.counters["values"] = fight.CountValues();
}
BENCHMARK(WholeHud)->Args({1, 0})->Args({30, 0})->Args({30, 50})->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
