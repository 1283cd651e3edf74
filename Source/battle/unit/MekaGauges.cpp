/*
 * Fills a unit's gauges from its record and status when it is loaded, then moves them on frame by
 * frame. LoadUnitStatus sets limits before the values held against them, and TickGauges decides
 * from the unit's state and frame count which helpers run. Excite lives in a shared gauge object,
 * while force, armour and the libido timer are fields of the unit. Two paths cross between a pair:
 * a partner's force goes to the unit it is linked to, and that unit in turn drains the partner's
 * libido timer. Sums and products that could overflow are saturated.
 */
#include "battle/unit/Meka.h"

#include "battle/stage/Team.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaStatus.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{
constexpr int kExcitePerPoint = 100; // of a skill effect
constexpr int kExcitePerBase = 250;
constexpr int kRegenerationPeriod = 120; // frames
constexpr int kAutoCharge = 20;
constexpr int kWakeUpArmourLoss = 2;

// Never negative, so it is a valid upper bound for clamping from 0.
int GetForceLimit(const CMeka& unit)
{
    return std::max(SaturatedProduct(unit.m_nForceStocks, kGaugeStock), 0);
}

// With a base of 4 and 3 skill points, rest is 1000 and the gauge starts at 750 + 300 = 1050. The
// maximum has to be set before the resting level, which is clamped to it. Trust counts as at least
// 1, so there is one stock or more and GetExcitePercent has a divisor.
void LoadExcite(CMeka& unit)
{
    const CUnit& record = unit.GetRecord();
    CExciteGaugeData& gauge = *unit.m_spExcite;
    const int rest = SaturatedProduct(record.m_nExciteBase, kExcitePerBase);
    const int bonus = SaturatedProduct(std::max(unit.GetBaseSkill(SkillEffect::ExciteAtStart), 0), kExcitePerPoint);
    gauge.m_nMaximum = SaturatedProduct(std::max(unit.GetStatusParam(StatusParam::Trust), 1), kGaugeStock);
    gauge.m_nRestingLevel = std::clamp(rest, 0, gauge.m_nMaximum);
    gauge.Set(Saturate(std::int64_t{Percent(rest, 75)} + bonus));
    gauge.m_nRate = record.m_nExciteRate;
}

// The timer counts down. A partner's first charge depends on the skills of its leader and may be
// 0, in which case it is ready at once.
void LoadLibido(CMeka& unit)
{
    unit.m_nLibidoState = LibidoState::Charging;
    unit.m_nLibidoTimer = CMeka::kLibidoCharge;
    if (const CMeka* leader = unit.IsPartner() ? unit.m_opPartner.Get() : nullptr)
        unit.m_nLibidoTimer = CMeka::GetFirstCharge(leader->GetHeroine());
    if (unit.m_nLibidoTimer == 0)
        unit.m_nLibidoState = LibidoState::Ready;
}

// Wake-up armour wears off even while the unit cannot act. Permanent armour grows only at ease, by
// 1 a tick once the delay has run out: after a delay of 30, the first point comes on the 31st
// tick.
void TickArmour(CMeka& unit, bool isAtEase)
{
    int& wakeUp = unit.m_nArmour[ArmourLayer::WakeUp];
    wakeUp = std::max(wakeUp - kWakeUpArmourLoss, 0);
    if (!isAtEase)
        return;
    if (unit.m_nArmour4Delay > 0)
        --unit.m_nArmour4Delay;
    else if (unit.m_nArmour[ArmourLayer::Permanent] < unit.m_nArmour4Max)
        ++unit.m_nArmour[ArmourLayer::Permanent];
}

// The delay runs only while there is HP to recover. Healing then waits for a multiple of the
// period, so a delay that ends on frame 121 brings nothing before frame 240.
void RegenerateHeroine(CMeka& unit)
{
    ObjectCombat& combat = unit.m_combat;
    if (combat.recoverableHp <= 0)
        return;
    if (combat.recoveryDelay > 0)
        --combat.recoveryDelay;
    if (combat.recoveryDelay > 0 || unit.m_move.gameFrames % kRegenerationPeriod != 0)
        return;
    const int amount = unit.GetSkill(SkillEffect::Regeneration) +
                       (unit.IsBursting() ? unit.GetSkill(SkillEffect::BurstRegeneration) : 0);
    if (amount > 0)
        unit.AddHp(amount);
}

// Gives one HP a call and counts it in the record; at full HP the counter stands still.
void RegenerateByEffect(CMeka& unit)
{
    CUnit& record = unit.GetRecord();
    if (record.IsEffectTimerRunning(CUnit::Regeneration) && unit.m_combat.hp < unit.m_combat.maxHp)
    {
        ++record.m_effectCounters[CUnit::Regeneration];
        unit.AddHp(1);
    }
}

void ChargeByEffect(CMeka& unit)
{
    // The force is held against the number of stocks, not against what they hold.
    CUnit& record = unit.GetRecord();
    if (record.IsEffectTimerRunning(CUnit::AutoCharge) && unit.m_nForce < unit.m_nForceStocks)
    {
        ++record.m_effectCounters[CUnit::AutoCharge];
        // Unscaled, so neither GaugeSpeed nor ForceGain changes the amount.
        unit.AddForce(kAutoCharge, false);
    }
}

// What two skill effects give while the unit is in a pinch, and while it bursts.
int GetUrgencyBonus(const CMeka& unit, int inPinch, int inBurst)
{
    return (unit.IsInPinch() ? unit.GetSkill(inPinch) : 0) + (unit.IsBursting() ? unit.GetSkill(inBurst) : 0);
}

// Runs on the leader's tick and writes to the partner, whose own TickGauges then notices that the
// timer has run out.
void DrainPartnersLibido(CMeka& unit, int frame)
{
    CMeka* partner = unit.m_opPartner.Get();
    if (unit.IsPartner() || unit.IsDead() || partner == nullptr || partner->m_nLibidoState != LibidoState::Charging ||
        !unit.CanChargePartner())
        return;
    int drain = Percent(CMeka::kLibidoPerPoint, unit.GetSkill(SkillEffect::LibidoSpeed) + 100);
    // Five times the bonus on one frame in five averages the bonus per frame: 3 adds 15 on frames
    // 0, 5 and 10.
    if (frame % 5 == 0)
        drain += 5 * GetUrgencyBonus(unit, SkillEffect::LibidoInPinch, SkillEffect::LibidoInBurst);
    partner->m_nLibidoTimer -= drain;
}
} // namespace

int CMeka::GetFirstForce(int heroine, int stocks)
{
    return stocks > 0 ? g_battleStatus.GetSkillEffectValue(heroine, -1, SkillEffect::ForceAtStart) : 0;
}

// A head start shortens the charge only if the leader has PartnerCall. The result stays between 0
// and kLibidoCharge, as a negative head start counts as 0.
int CMeka::GetFirstCharge(int leader)
{
    if (!g_battleStatus.HasSkillEffect(leader, -1, SkillEffect::PartnerCall))
        return kLibidoCharge;
    const int headStart = g_battleStatus.GetSkillEffectValue(leader, -1, SkillEffect::LibidoAtStart);
    return std::max(kLibidoCharge - std::max(MulDiv(headStart, kLibidoPerPoint, 10), 0), 0);
}

// Current HP, force and permanent armour are cut to the new limits but not filled up to them. The
// stocks must be read before the force, since both the starting bonus and the limit depend on
// them.
void CMeka::LoadUnitStatus()
{
    const CUnitStatus& status = *m_record->m_pStatus;
    m_combat.maxHp = status.GetValue(StatusParam::MaxHp);
    m_combat.hp = std::min(m_combat.hp, m_combat.maxHp);
    m_combat.recoverableHp = std::max(m_record->GetRecoverableHp(), 0);
    LoadExcite(*this);

    m_nForceStocks = status.GetValue(StatusParam::ForceStocks);
    if (IsHeroine())
        m_nForce += GetFirstForce(GetHeroine(), m_nForceStocks);
    m_nForce = std::clamp(m_nForce, 0, GetForceLimit(*this));

    m_nArmour4Max = std::max(SaturatedProduct(GetStatusData().armour, 100), 0);
    m_nArmour[ArmourLayer::Permanent] = std::min(m_nArmour[ArmourLayer::Permanent], m_nArmour4Max);
    m_nAirActionMax = 1 + (IsHeroine() ? GetBaseSkill(SkillEffect::AirActions) : 0);
    m_nDefence = std::clamp(m_record->GetExciteStart(), 0, 10000);
    LoadLibido(*this);
}

void CMeka::AddExcite(int amount)
{
    m_spExcite->Add(amount);
}

void CMeka::SetExcite(int value)
{
    m_spExcite->Set(value);
}

void CMeka::ClearExcite()
{
    m_spExcite->Set(0);
}

int CMeka::GetExcite() const
{
    return m_spExcite->m_nCurrent;
}

int CMeka::GetExciteGaugeMax() const
{
    return m_spExcite->m_nMaximum;
}

int CMeka::GetExciteRoom() const
{
    return GetExciteGaugeMax() - GetExcite();
}

int CMeka::GetExciteStocks() const
{
    return GetExcite() / kGaugeStock;
}

// A stock that is only partly filled still counts as left: with one and a half of three, the
// answer is 2.
int CMeka::GetExciteStocksLeft() const
{
    return GetExciteGaugeMax() / kGaugeStock - GetExciteStocks();
}

// Goes by whole stocks, so one full stock of four is 25 percent however far the second has filled.
int CMeka::GetExcitePercent() const
{
    return MulDiv(GetExciteStocks(), 100, GetExciteGaugeMax() / kGaugeStock);
}

// Scaling uses the giver's values: 60 becomes 20, a GaugeSpeed of 150 makes it 30, and a heroine's
// ForceGain of 20 makes it 36. It also lifts amounts below 1 to 1, so a loss must be passed
// unscaled.
void CMeka::AddForce(int amount, bool scaled)
{
    if (m_nForceStocks < 1)
        return;
    if (scaled)
    {
        amount = Percent(std::max(amount / 3, 1), GetStatusParam(StatusParam::GaugeSpeed));
        if (IsHeroine())
            amount = Percent(amount, GetSkill(SkillEffect::ForceGain) + 100);
    }
    // From here on the receiver's side and limit count. Gains are doubled for an enemy, losses are
    // not.
    CMeka& receiver = IsPartner() && m_opPartner ? *m_opPartner : *this;
    if (amount > 0 && receiver.GetSide() == Side::Enemy)
        amount = SaturatedProduct(amount, 2);
    receiver.m_nForce = std::clamp(Saturate(std::int64_t{receiver.m_nForce} + amount), 0, GetForceLimit(receiver));
}

// Without a HUD battle or the script switch the value is dropped silently, which holds for
// AddArmour too. TickArmour and LoadUnitStatus write the layers directly.
void CMeka::SetArmour(int layer, int value)
{
    if (IsHudBattle() || g_scriptSwitches.armour != 0)
        m_nArmour[layer] = value;
}

void CMeka::AddArmour(int delta)
{
    SetArmour(ArmourLayer::Move, std::max(Saturate(std::int64_t{m_nArmour[ArmourLayer::Move]} + delta), 0));
}

int CMeka::GetArmourSum() const
{
    // Summed in 64 bits so that several large layers cannot overflow before the result is
    // saturated.
    std::int64_t sum = 0;
    for (const int layer : m_nArmour)
        sum += layer;
    return Saturate(sum);
}

bool CMeka::CanChargePartner() const
{
    return HasBaseSkill(SkillEffect::PartnerCall) ||
           CBattleCommon::g_battleStatus.CanUseSpecial(SkillEffect::BurstSupport);
}

// The intervals follow groupFrames, whereas RegenerateHeroine keeps its own period by gameFrames.
// Being at ease means the unit can act and is not guarding; the heroine's regeneration asks only
// that she can act.
void CMeka::TickGauges()
{
    const int frame = m_move.groupFrames;
    const bool isFree = !IsUncontrollable();
    const bool isAtEase = isFree && !IsGuarding();
    const bool isFreeHeroine = isFree && IsHeroine();

    TickArmour(*this, isAtEase);
    if (isFreeHeroine)
        RegenerateHeroine(*this);
    if (isAtEase && frame % 2 == 0)
        RegenerateByEffect(*this);
    if (isFreeHeroine && IsBursting() && frame % 5 == 0)
        AddForce(GetSkill(SkillEffect::ForceInBurst), true);
    if (isAtEase && frame % 10 != 0)
        ChargeByEffect(*this);
    if (isFreeHeroine && frame % 10 == 0)
    {
        const int bonus = GetUrgencyBonus(*this, SkillEffect::ExciteInPinch, SkillEffect::ExciteInBurst);
        // A bonus of 2 adds 200 on one frame in ten; a negative bonus does not drain the gauge.
        AddExcite(SaturatedProduct(std::max(bonus, 0), kExcitePerPoint));
    }
    DrainPartnersLibido(*this, frame);

    // Checks this unit's own timer, which its leader's tick or a kill may have taken below zero,
    // and brings it back to 0.
    if (m_nLibidoState == LibidoState::Charging && m_nLibidoTimer < 1)
    {
        m_nLibidoState = LibidoState::Ready;
        m_nLibidoTimer = 0;
    }
}
