/*
 * Moves the battle on by one frame, in layers that stop at different times. The speed object goes
 * first, and the counter and burst timers run in each frame after it. Camera zoom and the step
 * report need a battle step, and RunFreeStep also needs that the speed object is not stopped. The
 * timers and streaks are shared through g_battleTimers, and the player's steps go into the active
 * statistics.
 */
#include "battle/rule/BattleStep.h"

#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "state/GlobalState.h"
#include "waza/unit/MekaWazaGroup.h"

#include <algorithm>

namespace
{

const GlobalState kState(g_battleTimers);

constexpr int kBurstMove = 1; // category of a move record

void EndCounterModes()
{
    for (CMeka& unit : GetUnits())
        if (unit.HasFlag(ObjectFlag::CounterMode))
            unit.EndCounter();
}

void EndBurstModes()
{
    for (CMeka& unit : GetUnits())
        if (unit.HasFlag(ObjectFlag::BurstMode))
            unit.EndBurst();
}

// True when it runs out.
bool CountDown(int& frames)
{
    // Fires once: 2 becomes 1 and gives false, 1 becomes 0 and gives true, and 0 stays 0 and gives
    // false.
    return frames > 0 && --frames == 0;
}

// Picks one counter for a step. A running move is asked for first, so it counts as moving whatever
// the motion number says.
std::uint64_t& GetStepCounter(ATTACKRESULT& statistics, const CMeka& player)
{
    const int motion = player.m_motionNo;
    if (player.IsInWaza())
        return statistics.movingSteps;
    if ((motion >= MotionNo::Recoil && motion <= MotionNo::Down) || motion == MotionNo::Stun)
        return statistics.recoilSteps;
    return motion == MotionNo::Dash ? statistics.dashingSteps : statistics.otherSteps;
}

// A streak of 4 that goes on becomes 5 and lifts a longest of 4 to 5. When it breaks it falls to 0
// and the longest stays.
void CountStreak(int& streak, bool goesOn, std::uint32_t& longest)
{
    streak = goesOn ? streak + 1 : 0;
    longest = std::max<std::uint32_t>(longest, streak);
}

void CountPlayerStep()
{
    ATTACKRESULT* statistics = CBattleCommon::GetActiveStatistics();
    const CMeka* player = GetPlayerUnit();
    // The streaks are not reset here, so they go on from their old value once counting resumes.
    if (!statistics || !player || player->IsDead())
        return;
    ++statistics->steps;
    ++GetStepCounter(*statistics, *player);
    CountStreak(g_battleTimers.moveStreak, player->m_pWazaData && player->m_pWazaData->category == kBurstMove,
                statistics->longestStreaks[0]);
    CountStreak(g_battleTimers.airStreak, !player->IsGrounded(), statistics->longestStreaks[1]);
    if (MapStatistics* map = FindMapStatistics())
        ++map->steps;
}

// What stands still in a hit-stop or a pause.
void RunFreeStep()
{
    CountDownScreenEffects();
    // The last report carries 0; after that the countdown rests.
    if (g_battleTimers.countdown > 0)
        ReportBattleCondition(BattleCondition::Countdown, --g_battleTimers.countdown);
    UpdateNavi();
    // Goes over a copy, since an update may add or delete records. The copied pointers keep the
    // records alive, and those deleted on the way are skipped.
    for (const std::shared_ptr<CUnit>& record : std::vector(g_unitRecords))
        if (!record->IsDeleted())
            record->Update();
    CountPlayerStep();
}

} // namespace

MapStatistics* FindMapStatistics()
{
    if (CBattleCommon::g_statisticsTarget < 0 || !m_opMap)
        return nullptr;
    std::vector<MapStatistics>& maps = CBattleCommon::g_battleStatus.tables[CBattleCommon::g_statisticsTarget].maps;
    const int map = m_opMap->GetMapIndex();
    return map >= 0 && map < std::ssize(maps) ? &maps[map] : nullptr;
}

void UpdateBattleClock()
{
    if (!m_lpScreenSpeed)
        return;
    m_lpScreenSpeed->Update();
    if (CountDown(g_battleTimers.counterMode))
        EndCounterModes();
    if (CountDown(g_battleTimers.burstMode))
        EndBurstModes();
    if (IsBattleStep())
    {
        if (!m_lpScreenSpeed->IsStopped())
            RunFreeStep();
        // Outside the check above, so the zoom also moves on during a hit-stop.
        StepCameraZoom();
        ReportBattleCondition(BattleCondition::StepsPassed, g_battleClock.steps);
    }
    StepScreenShake();
}

void ResetBattleSpeed()
{
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->Reset();
    // A timer set to 0 here never fires in CountDown, which is why the modes are ended directly
    // below.
    g_battleTimers.counterMode = g_battleTimers.burstMode = 0;
    g_battleTimers.moveStreak = g_battleTimers.airStreak = 0;
    EndCounterModes();
    EndBurstModes();
}
