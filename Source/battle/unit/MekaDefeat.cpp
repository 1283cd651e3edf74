// From the hit that defeats a unit to its revival or removal, and what the player gains by it.
#include "battle/unit/Meka.h"

#include "base/Random.h"
#include "battle/object/Attack.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/BattleStep.h"
#include "battle/rule/EncountManager.h"
#include "battle/shot/ExpEffect.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/ScreenEffectManager.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Damage.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "engine/graphics/DrawMode.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"

#include <algorithm>
#include <climits>

namespace
{
using CBattleCommon::g_battleStatus;

constexpr int kFinishChannel = 7;     // of the slow motion
constexpr int kRandomFloor = 63;      // as a field map
constexpr int kRadialLineReach = 700; // pixels from the camera
constexpr int kMostCoins = 1000;      // of one size

// Categories of a unit's voices, and situations of the navigation.
constexpr int kDefeatVoice = 4;
constexpr int kKillVoice = 8;
constexpr int kVictoryVoice = 21;
constexpr int kNaviDefeat = 8;
constexpr int kNaviKill = 11;
constexpr int kNaviVictory = 16;

// A partner is judged by the unit it belongs to. One whose link is empty becomes null and counts
// as not showing off.
bool IsShowingOffForPair(const CMeka* unit)
{
    if (unit != nullptr && unit->IsPartner())
        unit = unit->m_opPartner.Get();
    return unit != nullptr && unit->IsShowingOff();
}

// The flame and the sound need no screen speed object; only the hit stop and the slow motion do,
// so those come after the null check. With 27 frames the channel gets 27 * 10 / 3 = 90 and 270.
void ShowFinishingBlow(CMeka& unit, int frames, bool isBurst)
{
    if (m_opScreenEffectManager)
        m_opScreenEffectManager->StartFlame(isBurst ? 0 : 1, 20, 5, 20);
    g_screenEffectFrames = frames;
    RequestUnitSound(unit, UnitSound::kFinishingBlow);
    if (!m_lpScreenSpeed)
        return;
    m_lpScreenSpeed->SetHitStop(frames);
    m_lpScreenSpeed->SetChannel(kFinishChannel, frames * 10 / 3, 0, frames * 10);
}

// The pause grows with the level of the defeated unit: level 10 gives 10 * 5 + 5 = 55 frames, and
// the clamp keeps it between 5 and 100. A burst move shows the full length, showing off half of
// it, here 27. An ordinary kill shows no finishing blow but still sets the countdown.
void BookDefeat(CMeka& unit, CBattleObject& attacker, CMeka* attackingUnit)
{
    int frames = std::clamp(unit.m_nLevel, 0, 19) * 5 + 5;
    if (attackingUnit != nullptr)
        attackingUnit->GetResults().OnKill(attacker.m_combat.commandSlot, unit);
    const bool isBurst = IsBurstMove(attacker);
    if (isBurst || IsShowingOffForPair(attackingUnit))
    {
        frames /= isBurst ? 1 : 2;
        ShowFinishingBlow(unit, frames, isBurst);
    }
    unit.GetResults().OnDefeated(attacker);
    // Set last because the halving above shortens it too: 55 frames give 165, the halved 27 give
    // 81.
    unit.m_move.countdown = frames * 3;
}

// Pays the player's on-kill skills, whoever struck the blow. A dead player gains nothing, and
// neither does the loss of a party member.
void ApplyKillEffects(const CMeka& defeated)
{
    CMeka* player = GetPlayerUnit();
    if (player == nullptr || player->IsDead() || IsOfParty(defeated))
        return;
    if (const int heal = player->GetSkill(SkillEffect::HealOnKill); heal > 0)
        player->AddHp(heal);
    // The skill is a percentage on top of 100, and the divisor of 1 keeps the result in hundredths
    // of a level: level 10 with a skill of 20 gives 10 * 120 = 1200.
    player->AddExcite(MulDiv(defeated.m_nLevel, std::max(player->GetSkill(SkillEffect::ExciteOnKill), 0) + 100, 1));
    if (player->IsBursting() && g_battleTimers.burstMode > 0)
        g_battleTimers.burstMode += player->GetSkill(SkillEffect::BurstTimeOnKill);
    // The timer runs down towards readiness, so subtracting is a gain. It may fall below zero, as
    // TickGauges makes a charging partner ready at anything under 1 and resets the timer to 0.
    if (player->m_opPartner && player->CanChargePartner())
        player->m_opPartner->m_nLibidoTimer -= std::max(player->GetSkill(SkillEffect::LibidoOnKill), 0);
}

// Enemies fall apart. A heroine stays where she lies.
void ShowRemoval(CMeka& unit)
{
    if (unit.IsHeroine())
    {
        LeaveLying(unit);
        return;
    }
    const bool isBoss = unit.HasBossFlag();
    if (!isBoss)
        SpawnFadingCopy(unit, 15, DrawMode::Light, 128, 192);
    SpawnFadingCopy(unit, isBoss ? 10 : 30, DrawMode::Alpha, 128, 8);
    if (CBattleObject* effect = unit.SpawnBodyEffect(isBoss ? UnitEffectMove::BossRemoval : UnitEffectMove::Removal))
    {
        // A small unit gets half the size before its own body scale counts: at a scale of 120 the
        // effect is 60 instead of 120.
        const int size = Percent(unit.HasMekaFlag(MekaFlag::Small) ? 50 : 100, unit.GetRecord().m_nBodyScale);
        effect->m_look.bodyScale = {size, size};
    }
}

// Only a heroine who can act at this moment speaks. When no enemies are left to defeat, the
// victory lines replace those for a single kill.
void CheerOver(const CMeka& defeated)
{
    CMeka* victor = defeated.GetResults().GetLastDefeater();
    if (victor == nullptr || !victor->IsHeroine() || victor->IsUncontrollable())
        return;
    const bool isWon = CBattleCommon::AreEnemiesDefeated(true);
    victor->RequestVoice(4, 10, isWon ? kVictoryVoice : kKillVoice, victor->m_nVoiceChar, -1, true);
    SelectNaviVoice(isWon ? 100 : 50, isWon ? kNaviVictory : kNaviKill, Rand() % 2);
}

// Must run before Leave, since the effects, the rewards and the HUD still read the unit.
// Script-driven units go through the rewards as well, but cause no cheer and no on-kill effects.
void PlayRemoval(CMeka& unit)
{
    ShowRemoval(unit);
    unit.GiveDefeatRewards();
    // The unit's y has the opposite sign to the camera's, hence the negation before the two are
    // compared.
    if (m_opCamera && GetDistance(unit.m_nX - m_opCamera->GetX(), -unit.m_nY - m_opCamera->GetY()) < kRadialLineReach)
        FlashRadialLines(unit, 30);
    GetBattleHud().OnUnitLeft(unit);
    if (!unit.IsScriptDriven())
    {
        CheerOver(unit);
        ApplyKillEffects(unit);
    }
}

// The order matters: the id and the flags are read before Release, and the check for defeated
// enemies is reported after it, when this unit has already left.
void Leave(CMeka& unit)
{
    ReportBattleCondition(BattleCondition::UnitDefeated, unit.m_nId);
    if (m_lpScreenSpeed && unit.HasFlag(ObjectFlag::IgnoresHitStop | ObjectFlag::StopsScreen))
        m_lpScreenSpeed->Resume();
    unit.Release();
    ReportBattleCondition(BattleCondition::AllEnemiesDefeated);
}

// Percent of the rewards, by how far the player is above the defeated unit.
int GetLevelRate(int lead)
{
    // The lead is the player's level minus the unit's. Normally a lead of 3 gives 100 - 45 = 55
    // and a lead of -5 gives 150, within 10 to 200. In Diravi the same 3 gives 70 and -20 gives
    // 120, within 10 to 150.
    lead = std::clamp(lead, -100, 100);
    if (g_gameMode == GameMode::Diravi)
        return lead < 0 ? std::min(100 - lead, 150) : std::max((10 - lead) * 10, 10);
    return lead < 0 ? std::min((10 - lead) * 10, 200) : std::max(100 - 15 * lead, 10);
}
} // namespace

// Returns false if the battle keeps the unit alive; by then the voices have been requested, but
// nothing has been booked. Otherwise it starts the defeat, and RemoveIfDefeated completes it later
// through the down timer.
bool CMeka::OnDefeated(CBattleObject* attacker, CMeka* attackingUnit, CAttack* attack)
{
    RequestVoice(0, std::min(m_nDownTimer, 20), kDefeatVoice, m_nVoiceChar, -1, true);
    if (IsHeroine())
        SelectNaviVoice(Rand() % 100, kNaviDefeat, GetHeroine());
    if (m_opBattle && m_opBattle->KeepUnitAlive(*this))
        return false;

    if (m_record->IsEffect20Active())
        ++m_nDefeatCount;
    if (attacker != nullptr)
        BookDefeat(*this, *attacker, attackingUnit);
    if (attack != nullptr && GetSide() != Side::Enemy)
        attack->m_record.hitStopKind = 2;
    // RemoveIfDefeated passes over transient units that are ready for removal, so their rewards,
    // on-kill effects and HUD notice have to be settled here.
    if (IsTransient())
    {
        GiveDefeatRewards();
        ApplyKillEffects(*this);
        GetBattleHud().OnUnitLeft(*this);
    }
    if (IsHeroine() && m_opPartner)
    {
        // The partner's move is ended before the stun motion replaces it.
        if (m_opPartner->IsInWaza())
            m_opPartner->EndWaza(true);
        m_opPartner->ChangeMotion(MotionNo::Stun);
    }
    // A unit that can revive is not reported as removed. For a boss the fade begins here, and
    // RemoveIfDefeated holds the removal back until the phase is finished.
    if (!IsRevivable())
    {
        ReportBattleCondition(BattleCondition::UnitRemoved, m_nId);
        if (HasBossFlag())
            GetPhase().SetPhase(Phase::FadeAway, 40, 20);
    }
    return true;
}

// Returns false once the unit has been released, so the caller must not go on using it; true means
// it stays. While the phase is unfinished the down timer is left alone, so a later call tries
// again.
bool CMeka::RemoveIfDefeated()
{
    // This value skips the removal effects and the rewards and does not wait for the phase.
    if (m_nDownTimer == kRemoveAtOnce)
    {
        GetBattleHud().OnUnitLeft(*this);
        Leave(*this);
        return false;
    }
    if (m_nDownTimer != kReadyForRemoval || IsTransient())
        return true;

    if (g_battleMode == BattleMode::Practice && g_battleStatus.practiceHpMode == PracticeHp::WhenDown)
    {
        m_nDownTimer = 0;
    }
    else if (IsRevivable())
    {
        Revive();
    }
    else if (GetPhase().IsFinished())
    {
        PlayRemoval(*this);
        Leave(*this);
        const int pending = m_lpEncountManager ? m_lpEncountManager->CountPending() : 0;
        // Counted after Leave, so the unit just removed is no longer in battle, and with the
        // enemies still to come added.
        ReportBattleCondition(BattleCondition::EnemiesLeft, pending + CBattleCommon::CountRemainingEnemies());
        return false;
    }
    return true;
}

void CMeka::Revive()
{
    SetHp(m_combat.maxHp);
    // Leaves the value that RemoveIfDefeated waits for; otherwise its next call would revive the
    // unit again.
    m_nDownTimer = 0;
    SpawnGhost(*this, 200, 0x4040FF, 0x008080);
    SpawnEffect(UnitEffectMove::Revival, m_nX, m_nY, m_nZ);
    SetQuake(50, Quake::Random, 5, 2, 0);
}

// Pays only for enemies, in HUD battles outside practice and auto play, and needs a player unit to
// measure the levels against.
void CMeka::GiveDefeatRewards()
{
    CMeka* player = GetPlayerUnit();
    if (!IsHudBattle() || g_battleMode == BattleMode::Practice || g_bAutoPlay || GetSide() != Side::Enemy ||
        player == nullptr)
        return;

    const int level = CBattleCommon::GetUnitLevel(this);
    const int levelRate = GetLevelRate(CBattleCommon::GetUnitLevel(player) - level);
    const int flourishes = (HasFlag(ObjectFlag::HitByBurst) ? 1 : 0) + (player->IsPairBursting() ? 1 : 0);
    const bool isOnRandomFloor = g_battleStatus.fieldMap == kRandomFloor || g_battleStatus.fieldMap == INT_MAX;
    // The skill and the flourishes add up before the level rate applies: a stat of 200 with a
    // skill of 20 and one flourish has a rate of 170, so 340, and a level rate of 55 leaves 187.
    // On a random floor the rate is divided by 6 first, 170 becoming 28. The result is at least 1.
    const auto reward = [&](CUnit::GrownStat stat, int effect) {
        const int rate = (100 + player->GetSkill(effect) + 50 * flourishes) / (isOnRandomFloor ? 6 : 1);
        return std::max(Percent(Percent(m_record->GetGrownStat(stat), rate), levelRate), 1);
    };
    DropMoney(reward(CUnit::Money, SkillEffect::Money), *player, m_nX, GetCenterY(), m_nZ);
    AddBattleGainWithTrust(reward(CUnit::Experience, SkillEffect::Experience));

    // Two flourishes raise level 40 to 44; an elite unit adds a second item at 47.
    const int item = Percent(level, 100 + 5 * flourishes);
    PushBattleResultItem(item, level);
    if (m_record->HasFlag(UnitFlag::Elite))
        PushBattleResultItem(item + 3, level);
}

// Pays in coins from the first size to the last, passing the remainder on, so kValues has to run
// from large to small. With values of 100 and 10, an amount of 230 would give two coins and then
// three. The cap bounds the number of objects spawned, and what lies beyond it is not passed on.
void CMeka::DropMoney(int amount, CMeka& player, int x, int y, int z)
{
    const Vector3 position{x, std::max(y, GetFloorHeight()), z};
    for (int size = 0; size < CExpEffect::kSizeCount; ++size)
    {
        for (int coin = std::min(amount / CExpEffect::kValues[size], kMostCoins); coin > 0; --coin)
        {
            // Drawn in statements of their own because C++ leaves the order of evaluating
            // arguments open, and the random sequence would depend on it.
            const int direction = Rand() % 360;
            const int elevation = Rand() % 180;
            SpawnCoin(player, size, position, direction, elevation, Rand() % 15 + 4);
        }
        amount %= CExpEffect::kValues[size];
    }
}
