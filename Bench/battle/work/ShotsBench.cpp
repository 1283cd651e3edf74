#include "battle/mode/BenchFixture.h"
#include "battle/object/BattleObjectList.h"
#include "battle/shot/Shot.h"

#include <benchmark/benchmark.h>

namespace
{

constexpr int kUnits = 30;
constexpr int kBullets = 300;

// It circles, and tries to hit units and other bullets in every frame.
constexpr const char* kBullet = "0-59 Sprite 1,0,0\n"
                                "0 Touch 0\n"
                                "0-59 Speed 6\n"
                                "0-59 VectorCorrection 0..354\n"
                                "0-59 HitMeka 0\n"
                                "0-59 HitTama 0\n"
                                "loop 0-59 forever";

// Two sides of fifteen, with their bullets all over the field.
struct Barrage : BenchFixture
{
    explicit Barrage(int bullets)
    {
        std::vector<CMeka*> units;
        for (int i = 0; i < kUnits; ++i)
            units.push_back(&AddUnit(kSmallFoe, i % 2 == 0 ? Side::Player : Side::Enemy, 200 + 70 * i));
        BeginFight();

        CBattleObjectParam param;
        param.moveGroup = 0;
        param.move = AddMove(kBullet);
        param.isEffectOnly = false;
        for (int i = 0; i < bullets; ++i)
        {
            param.parent = units[i % kUnits];
            param.position = {200 + 7 * i, kFloor + 80 + i * 53 % 400, 0};
            CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, param.parent->m_nTeamSlot), param,
                                                false);
        }
        Run(60);
    }

    using BattleFixtureOn::Run;
};

// The whole frame without drawing; with no bullets it shows the units' share.
void BulletsAmongUnits(benchmark::State& state)
{
    Barrage barrage(static_cast<int>(state.range(0)));
    for (auto _ : state)
        barrage.Run(1);
    state.counters["bullets"] = GetObjectsOfType(ObjectType::Bullet).GetCount();
    state.counters["units"] = GetObjectsOfType(ObjectType::Unit).GetCount();
}
BENCHMARK(BulletsAmongUnits)->Arg(0)->Arg(kBullets)->Iterations(120)->Unit(benchmark::kMillisecond);

} // namespace
