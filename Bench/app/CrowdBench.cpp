// A fight of the sample game with leader, partner, the HUD, a crowd of enemies and 300 shots. With 30 enemies its
// update is to take less than 3 ms, and 99 of 100 frames less than 16 ms. All times are the processor's.

#include "RunningGame.h"
#include "app/play/FrameMeter.h"
#include "app/play/PlayWords.h"
#include "base/Random.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/BattleObjectParam.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/EncountManager.h"
#include "battle/shot/Shot.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "engine/graphics/Draw.h"
#include "game/GameManager.h"
#include "game/SceneSteps.h"
#include "host/Picture.h"
#include "state/BattleScene.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <numeric>
#include <string>
#include <vector>

namespace
{

constexpr int kShots = 300;
// The leader and the partner. They are part of the benchmark's unit count and are subtracted to
// get the enemies.
constexpr int kHeroines = 2;
constexpr int kEnemyRows = 4; // small, tall, heavy and long
constexpr int kEnemyLevel = 5;
constexpr int kBulletGroup = 1;
constexpr int kBulletMoves[] = {0, 1, 3}; // those that fly: orb, pebble and seeker
// Frames played before anything is measured, so that the crowd and its shots are there from the
// first measured frame.
constexpr int kSettlingFrames = 180;

bool IsInView(const CBattleObject& object)
{
    return m_opCamera->IsInView(object.m_nX, object.m_nY, object.m_nZ, 0);
}

// Somewhere well inside the view.
int ChooseX()
{
    constexpr int kMargin = 60;
    const Rect& view = m_opCamera->GetViewRect();
    // With a view 1280 wide, Rand() % 1160 gives 0 to 1159, so x lies 60 to 1219 right of the left
    // edge. The view must be wider than 120, or the divisor is not positive.
    return view.left + kMargin + Rand() % (view.Width() - 2 * kMargin);
}

// Nobody falls and nobody stays out of sight, and each shot that ends is replaced.
class CrowdedFight
{
public:
    // Brings the game into a fight, replaces what the encounter had planned with its own enemies
    // and lets the scene settle. All of this happens before the caller's timed loop.
    explicit CrowdedFight(int enemies)
    {
        StartGame();
        // Three separate generators feed the game. Each gets a fixed seed, so that runs with the
        // same number of units start alike.
        SeedRand(1);
        g_battleRandom.Seed(1);
        g_randomEngine.Seed(1);
        EndScene();
        // The blank after "veteran" matters, as Order splits at the first one. The orders for the
        // party come before the one that starts the scene.
        for (const char* order : {"veteran ", "partner 1", "weapon 0 0", "weapon 1 10", "technique 0 0 0",
                                  "technique 0 1 1", "technique 1 0 0", "start Sparring 2"})
            Order(order);
        while (!IsHudBattle())
            PlayFrame();

        // Drops what the encounter manager holds before the crowd is added.
        m_lpEncountManager->Clear();
        // Enemies that are already there count towards the total. If 2 of 30 stand there, 28 are
        // added, the first with row 2, and the rows go on 3, 0, 1 and so forth.
        for (int enemy = CBattleCommon::CountRemainingEnemies(); enemy < enemies; ++enemy)
            m_lpEncountManager->AddEnemy(CMeka::kMaxUnits, 0, Side::Enemy, enemy % kEnemyRows, kEnemyLevel, 100, 0,
                                         GetFloorHeight(), false, false, true, -1);
        for (int frame = 0; frame < kSettlingFrames; ++frame)
            Update();
    }

    // Clears the crowded field and starts another script, so that the fight does not run on into
    // the next benchmark.
    ~CrowdedFight()
    {
        EndScene();
        Order("start Start 0");
    }

    // One frame without drawing. The steering follows the polling, because it overwrites the input
    // of this frame. Units and shots are topped up after the game's update, so whoever counts them
    // next sees the restored crowd; the cost of topping up is part of the measured update.
    void Update()
    {
        GetGameManager().PollInput();
        SteerLeader();
        GetGameManager().Update();
        KeepUnits();
        FillUpShots();
        ++m_nFrames;
    }

    static int CountEnemiesInView()
    {
        int count = 0;
        for (const CMeka& unit : GetUnits())
            count += unit.GetSide() == Side::Enemy && !unit.IsDead() && IsInView(unit);
        return count;
    }

    static int CountShotsInView()
    {
        int count = 0;
        for (const CBattleObject& shot : GetObjectsOfType(ObjectType::Bullet))
            count += IsInView(shot);
        return count;
    }

private:
    static void Order(const std::string& line)
    {
        // "weapon 1 10" becomes "weapon" and "1 10". Without a blank, find returns npos, npos + 1
        // wraps to 0, and the whole line would be passed as the arguments too.
        const std::size_t space = line.find(' ');
        RunPlayOrder(line.substr(0, space), line.substr(space + 1));
    }

    static void EndScene()
    {
        // The reset comes first and the flush second, so that the objects it has ended are gone
        // before the next scene starts.
        GetGameManager().ResetScene({.fadeSounds = true, .clearRecords = true, .releaseField = true});
        g_objectManager->FlushDeadObjects();
    }

    // She fights her way to the right and back, so that the camera moves.
    void SteerLeader() const
    {
        constexpr int kFramesPerPress = 8;
        constexpr int kFramesPerWay = 240;
        // Of each 120 frames she walks for 60 and attacks for 60. The way changes after 240
        // frames: right from 0 to 239, left from 240 to 479.
        const bool walks = m_nFrames % 120 < 60;
        const std::uint32_t way = m_nFrames / kFramesPerWay % 2 ? InputBit::Left : InputBit::Right;
        // While she fights, a press falls on each frame divisible by 8, such as 64, 72 and 80. It
        // is held for that one frame too, so the next press is a new one.
        g_inputState.trigger[0] = !walks && m_nFrames % kFramesPerPress == 0 ? UnitButton::Attack : std::uint32_t{};
        g_inputState.held[0] = walks ? way : g_inputState.trigger[0];
    }

    static void KeepUnits()
    {
        constexpr int kHitPoints = 3000;
        for (CMeka& unit : GetUnits())
        {
            // Set again in each frame, which also covers units that have joined since the last
            // one.
            unit.m_combat.maxHp = kHitPoints;
            // Refilled below 2000 of 3000, so hits still take effect but do not add up to a
            // defeat.
            if (unit.m_combat.hp < kHitPoints * 2 / 3)
                unit.SetHp(kHitPoints, true);
            // Enemies that leave the view are put back on the floor at a random place. The
            // heroines are left where they are, since the camera is to move with them.
            if (unit.GetSide() == Side::Enemy && !IsInView(unit))
                unit.SetPosition(ChooseX(), GetFloorHeight(), 0);
        }
    }

    // The enemies take turns. Shots of the other side would cancel theirs as fast as they are replaced.
    void FillUpShots()
    {
        std::vector<CMeka*> units;
        // Collected anew in each frame, so no pointer is kept from one frame to the next.
        for (CMeka& unit : GetUnits())
            if (unit.GetSide() == Side::Enemy)
                units.push_back(&unit);
        // Fires as many as are missing: with 297 in view, 3. Shots out of view do not count, even
        // if they still exist. The check for an empty list also keeps the modulo below from
        // dividing by zero.
        for (int count = CountShotsInView(); count < kShots && !units.empty(); ++count)
            Fire(*units[m_nFired++ % units.size()]);
    }

    // From anywhere between the floor and the top of the view, in any direction.
    static void Fire(CMeka& unit)
    {
        constexpr int kDurability = 100;
        constexpr int kSpeed = 5;
        CBattleObjectParam param;
        param.parent = &unit;
        param.target = unit.GetTarget();
        param.moveGroup = kBulletGroup;
        // Picks from the list rather than from a range, as the usable moves are not consecutive.
        param.move = kBulletMoves[Rand() % std::size(kBulletMoves)];
        param.isEffectOnly = false;
        param.removeMargin = 0;
        param.hp = kDurability;
        param.position.x = ChooseX();
        // The view's top has the opposite sign to an object's height. With the top at -700 and the
        // floor at 0, y lies between 0 and 699. The top must be above the floor, or the divisor is
        // not positive.
        param.position.y = GetFloorHeight() + Rand() % (-m_opCamera->GetViewRect().top - GetFloorHeight());
        // One whole degree from 0 to 359, used both for the way the shot faces and for the way it
        // flies.
        param.direction = param.vectorDirection = ToFixed(Rand() % 360);
        param.speed = ToFixed(kSpeed);
        CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, unit.m_nTeamSlot), param, true);
    }

    int m_nFrames = 0;
    std::size_t m_nFired = 0;
};

// What was measured in each frame.
class Series
{
public:
    // Inserts at the sorted place, so the percentiles need no sorting later. The caller adds
    // values after it has read the clock, which keeps this work out of the times.
    void Add(double value) { m_values.insert(std::ranges::upper_bound(m_values, value), value); }
    // The value that so many percent do not exceed.
    double GetPercentile(std::size_t percent) const { return m_values[(m_values.size() - 1) * percent / 100]; }
    // Needs at least one value, as does GetPercentile.
    double GetMean() const { return std::reduce(m_values.begin(), m_values.end()) / m_values.size(); }

private:
    // The order makes a percentile a mere index: of 600 values, 99 percent is the one at 599 * 99
    // / 100 = 593, 0 percent the smallest and 100 percent the largest.
    std::vector<double> m_values; // sorted
};

void WriteScreenshot(const std::string& name)
{
    CSurface& screen = *g_screenSurface;
    // If the surface cannot be locked, no picture is written and the benchmark goes on.
    if (!screen.Lock(LockFor::Reading))
        return;
    host::WritePng(kBenchHome + ("/" + name),
                   {screen.GetBits(), screen.GetPhysicalWidth(), screen.GetPhysicalHeight(), screen.GetPitch()});
    screen.Unlock();
}

// The time is that of a mean update; the counters of enemies and shots are the fewest that a frame had in view.
void PlayCrowdedFight(benchmark::State& state, bool draws)
{
    // The argument counts all units: 32 means 30 enemies.
    const int enemies = static_cast<int>(state.range(0)) - kHeroines;
    // Built before the loop, so settling is not timed. Its destructor runs after the last counter
    // and the screenshot have been taken.
    CrowdedFight fight(enemies);
    Series updates, frames, enemiesInView, shotsInView, objects;
    for (auto _ : state)
    {
        const double begin = GetThreadMilliseconds();
        fight.Update();
        // Read before the drawing; the frame's time below is taken from the same start and so
        // includes both.
        const double update = GetThreadMilliseconds() - begin;
        if (draws)
            GetGameManager().DrawFrame();
        frames.Add(GetThreadMilliseconds() - begin);
        updates.Add(update);
        // The library expects seconds here. This value alone makes up the reported time, so
        // drawing and counting do not enter it.
        state.SetIterationTime(update / 1000);
        enemiesInView.Add(fight.CountEnemiesInView());
        shotsInView.Add(fight.CountShotsInView());
        objects.Add(GetAllBattleObjects().GetCount());
    }

    state.counters["enemies"] = enemiesInView.GetPercentile(0);
    state.counters["shots"] = shotsInView.GetPercentile(0);
    state.counters["objects"] = objects.GetMean();
    state.counters["update 99%"] = updates.GetPercentile(99);
    if (draws)
    {
        state.counters["frame"] = frames.GetMean();
        state.counters["frame 99%"] = frames.GetPercentile(99);
        state.counters["frame worst"] = frames.GetPercentile(100);
        state.SetLabel(g_settings.useDirect3D ? "GPU" : "software");
        WriteScreenshot("Crowd.png");
    }
    // One frame with too few enemies or shots in view is enough to reject the run, because its
    // times would be those of a smaller crowd.
    if (!IsHudBattle() || enemiesInView.GetPercentile(0) < enemies || shotsInView.GetPercentile(0) < kShots)
        state.SkipWithError("the crowd has not lasted");
}

void AddUnitCounts(benchmark::internal::Benchmark* benchmark)
{
    // Mostly doubling steps, which show how the time grows with the crowd, up to the most units
    // the game can hold.
    for (const int units : {8, 16, 32, 64, 128, 192, CMeka::kMaxUnits})
        benchmark->Arg(units);
}

// With 600 frames, six values lie above the one reported as 99%.
BENCHMARK_CAPTURE(PlayCrowdedFight, , true)
    ->Name("Game/Crowd/Drawn")
    ->ArgName("units")
    ->Arg(kHeroines + 30)
    ->Iterations(600)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
// The same fight without drawing; the frame counters and the screenshot are left out.
BENCHMARK_CAPTURE(PlayCrowdedFight, , false)
    ->Name("Game/Crowd/Growth")
    ->ArgName("units")
    ->Apply(AddUnitCounts)
    ->Iterations(120)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
