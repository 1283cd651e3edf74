// How a unit receives an attack.
#include "battle/unit/Meka.h"

#include "base/Random.h"
#include "battle/object/Attack.h"
#include "battle/object/Phase.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleStep.h"
#include "battle/shot/AttackMemory.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleVoices.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Damage.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/UnitStatus.h"
#include "battle/unit/WeakPoint.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/fight/EventNokezori.h"
#include "waza/unit/MekaWazaGroup.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace
{
using CBattleCommon::g_battleStatus;

// Bits of the player's battle options.
constexpr int kLocksOnWhatItHits = 0x2;
constexpr int kLeavesDefeatedLying = 0x4;

constexpr int kSpecialGuardRate = 12;
constexpr int kArmouredShare = 10; // one tenth of the damage gets through armour that holds
constexpr int kSlowRemoval = 30;   // frames
constexpr int kGuardMark = -1;     // in place of a damage number

// One hit on its way through the rules.
struct Blow
{
    CMeka& target;
    CBattleObject& attacker;
    CMeka* owner; // the unit behind the attacker; may be null
    CAttack& attack;
    const CEventHit& hit;
    std::shared_ptr<const CMekaWazaGroup> waza; // the attacker's move record; may be null
    Vector3 point;                              // pixels

    // ChooseReaction sets the kind first, but HitArmour and TimeRemoval may still change it, so
    // code that needs the final kind must run after Hurt.
    int kind = ReactionKind::Hit;
    int damage = 0;
    bool isGuardCrushed = false;
    HitResult result = HitResult::Hit;

    bool Has(std::uint32_t flag) const { return (hit.flags & flag) != 0; }
    int GetSlot() const { return attacker.m_combat.commandSlot; }
    bool IsGuarded() const { return kind == ReactionKind::Guarded || kind == ReactionKind::GuardSpecial; }
};

bool IsLightMove(const std::shared_ptr<const CMekaWazaGroup>& waza)
{
    // An attack without a move record does not count as light.
    return waza && (waza->attackLevel == 0 || waza->attackLevel == 1);
}

// The hit of a scene hurts nobody.
int GetScriptReaction(const CMeka& unit)
{
    if (unit.m_nId < 0)
        return ReactionKind::None;
    return unit.m_nScriptReaction == 0   ? ReactionKind::Hit
           : unit.m_nScriptReaction == 1 ? ReactionKind::Armoured
                                         : ReactionKind::None;
}

void MarkImpact(Blow& blow)
{
    blow.attack.m_record.hitStopKind = IsOfParty(blow.target) ? 2 : 1;
}

void CrushGuard(Blow& blow)
{
    CMeka& target = blow.target;
    // A special guard is not crushed, nor is a unit that is already reeling. The second flag works
    // only on a target off the ground.
    const bool crushes =
        blow.Has(CEventHit::kGuardCrush) || (blow.Has(CEventHit::kGuardCrushInAir) && !target.IsGrounded());
    if (blow.kind != ReactionKind::Guarded || !crushes || target.IsUncontrollable())
        return;
    blow.kind = ReactionKind::Hit;
    blow.isGuardCrushed = true;
    if (!blow.Has(CEventHit::kQuiet))
        target.SpawnBodyEffect(UnitEffectMove::GuardCrush);
    if (IsHeavy(blow.hit))
        MarkImpact(blow);
}

void BreakWeakPoint(Blow& blow, int value)
{
    CWeakPoint& weakPoint = *blow.target.m_spWeakPoint;
    // The state is read before AddTime below can change it. The owner is known to exist here,
    // since ApplyWeakPointHit has returned otherwise.
    if (blow.kind == ReactionKind::Hit && !weakPoint.IsHolding())
        blow.kind = weakPoint.GetState() == CWeakPoint::State::BrokenOver ? ReactionKind::Break : ReactionKind::WeakHit;
    // A skill of 20 turns a value of 50 into 40.
    weakPoint.AddTime(Percent(value, 100 - blow.owner->GetSkill(SkillEffect::WeakPointBreakCut)));
    if (blow.owner->IsPartner() && blow.owner->m_opPartner)
        blow.owner->m_opPartner->GetResults().ClearSupportRequests();
}

void WearWeakPoint(Blow& blow, int value)
{
    CWeakPoint& weakPoint = *blow.target.m_spWeakPoint;
    if (value >= 1)
    {
        weakPoint.AddTime(Percent(value, std::max(GetSkillOf(blow.attacker, SkillEffect::WeakPointGain), 0) + 100));
    }
    else
    {
        // The product is still in hundredths, hence the division below. For a value of -40 and a
        // skill of 20 it is 80 * -40 = -3200, which takes 32 in the Held state and 24 in others.
        // The lower limit of 10 keeps a tenth of the loss even at the highest skill.
        const int loss =
            SaturatedProduct(std::max(100 - GetSkillOf(blow.attacker, SkillEffect::WeakPointKeep), 10), value);
        weakPoint.AddTime((weakPoint.GetState() == CWeakPoint::State::Held ? loss : Percent(loss, 75)) / 100);
    }
    // Asked after the change, so the very hit that brings the weak point into this state already
    // lands as a plain one.
    if (weakPoint.GetState() == CWeakPoint::State::HeldOver)
        blow.kind = ReactionKind::Hit;
}

void ApplyWeakPointHit(Blow& blow)
{
    CWeakPoint& weakPoint = *blow.target.m_spWeakPoint;
    // A light move empties a weak point that is not locked, and whatever DecideReaction saw in it
    // becomes a plain hit.
    if (!weakPoint.IsLocked() && blow.waza && blow.waza->attackLevel < 2)
    {
        weakPoint.SetAmount(0);
        if (ReactionKind::IsOnWeakPoint(blow.kind))
            blow.kind = ReactionKind::Hit;
        return;
    }
    if (blow.owner == nullptr || blow.kind == ReactionKind::Never)
        return;

    // The event stores the opposite sign: -50 there adds 50 here, and a positive number takes
    // away. The saturated product keeps the negation of the smallest integer in range.
    const int value = SaturatedProduct(blow.hit.weakPointDamage, -1);
    // Filling a weak point that is not holding yet takes a hit with the flag. Without it, a
    // partner's hit leaves a held one untouched.
    if (value >= 1 && blow.Has(CEventHit::kBreaksWeakPoint))
        BreakWeakPoint(blow, value);
    else if (weakPoint.IsHolding() && !blow.owner->IsPartner())
        WearWeakPoint(blow, value);
    // DecideReaction makes the same exception, but BreakWeakPoint may have set the kind to Break
    // since.
    if (blow.kind == ReactionKind::Break && blow.target.IsHeroine())
        blow.kind = ReactionKind::WeakHit;
}

// The unit is helpless until its reaction ends.
void Break(Blow& blow)
{
    if (!ReactionKind::IsOnWeakPoint(blow.kind))
        return;
    blow.target.SetFlag(ObjectFlag::GuardBroken);
    MarkImpact(blow);
    // ChooseReaction looks at this amount when the same attack reaches its next target, and lowers
    // a second break to a weak hit.
    if (blow.kind == ReactionKind::Break)
        blow.attack.m_record.weakPoint = blow.target.m_spWeakPoint->GetAmount();
    blow.target.SpawnEffect(UnitEffectMove::Break, blow.point.x, blow.point.y, blow.point.z);
}

void ChooseReaction(Blow& blow)
{
    blow.kind = blow.target.DecideReaction(blow.hit, blow.attacker);
    // A crushed guard becomes a plain hit, which ApplyWeakPointHit can still turn into a break. In
    // the opposite order it could not.
    CrushGuard(blow);
    // One hit check breaks one unit.
    if (blow.kind == ReactionKind::Break && blow.attack.m_record.weakPoint > 0)
        blow.kind = ReactionKind::WeakHit;
    ApplyWeakPointHit(blow);
    // While there is armour the break waits; HitArmour carries it out if this blow wears the
    // armour away.
    if (blow.target.GetArmourSum() <= 0)
        Break(blow);
}

void DrainExcite(Blow& blow)
{
    CMeka& target = blow.target;
    if (!target.IsHeroine() || blow.Has(CEventHit::kNoExciteLoss))
        return;
    // A recoil without stun costs no excite, but a kind for which no recoil is found does. Hurt
    // calls this before SoftenDamage, so kind and damage are those from before armour and guard.
    const CEventNokezori* recoil = blow.attack.FindRecoil(target.GetReactionList(blow.kind));
    if (recoil != nullptr && (target.IsUncontrollable() ? recoil->stunFramesWhileReeling : recoil->stunFrames) == 0)
        return;
    // Damage of 30 with a skill of 20 takes 80 percent of 300, which is 240. From a skill of 100
    // on, nothing is lost.
    target.AddExcite(
        -Percent(SaturatedProduct(blow.damage, 10), 100 - std::min(target.GetSkill(SkillEffect::ExciteLossCut), 100)));
}

// The layer that holds what is left after those before it; -1 when none does.
int WearArmour(CMeka& unit, int wear)
{
    // The order of the list is the order of wear. A wear of 50 against layers of 20, 0 and 40
    // empties the first two, leaves 10 in the third and returns Move. A layer that matches the
    // wear exactly still holds, with 0 left.
    for (const int layer : {ArmourLayer::WakeUp, ArmourLayer::Skill, ArmourLayer::Move, ArmourLayer::Permanent})
    {
        int& armour = unit.m_nArmour[layer];
        if (armour >= wear)
        {
            armour -= wear;
            return layer;
        }
        // A negative layer is counted as 0, or it would add to the wear.
        wear -= std::max(std::exchange(armour, 0), 0);
    }
    return -1;
}

// True when the armour holds.
bool HitArmour(Blow& blow)
{
    CMeka& target = blow.target;
    // Summed up before WearArmour empties the layers, because a blow that breaks through is
    // reduced by it: 100 damage against 40 leaves 60.
    const int armour = target.GetArmourSum();
    if (armour <= 0)
        return false;
    // Wear is apart from damage. The hit's rate and the party's skill scale it, and it is at least
    // 1, so even a weak hit uses armour up.
    int wear = Percent(blow.damage, blow.hit.armourRate);
    if (IsOfParty(blow.attacker))
        wear = Percent(wear, GetSkillOf(blow.attacker, SkillEffect::ArmourDamage) + 100);
    const int layer = WearArmour(target, std::max(wear, 1));
    GetBattleHud().OnArmourHit(target);
    if (layer < 0)
    {
        Break(blow);
        blow.damage = std::max(blow.damage - armour, 0);
        return false;
    }

    HitRecord& record = blow.attack.m_record;
    if (layer == ArmourLayer::Move && target.m_combat.armourHitStopRate != 100)
        record.hitStopRate = target.m_combat.armourHitStopRate;
    record.weakPoint = 0;
    target.SpawnEffect(UnitEffectMove::Armour, blow.point.x, blow.point.y, blow.point.z);
    // A whole-number division: 95 leaves 9, and anything below 10 leaves 0, which SettleDamage may
    // raise to 1 again.
    blow.damage /= kArmouredShare;
    blow.kind = ReactionKind::Armoured;
    target.CountStatistic(&ATTACKRESULT::armourBlocks);
    return true;
}

void SoftenDamage(Blow& blow)
{
    // Armour that holds replaces the guard's reduction; the two are not applied together. Once it
    // breaks, what is left of the damage still goes through the guard.
    if (blow.damage <= 0 || HitArmour(blow))
        return;
    if (blow.kind == ReactionKind::Guarded)
        blow.damage = Percent(blow.damage, GetGuardRate(blow.hit, blow.attacker, blow.target));
    else if (blow.kind == ReactionKind::GuardSpecial)
        blow.damage = Percent(blow.damage, kSpecialGuardRate);
}

void SettleDamage(Blow& blow)
{
    const CMeka& target = blow.target;
    if (blow.IsGuarded() && target.GetRecord().IsEffect21Active())
        blow.damage = 0;
    else if (!blow.IsGuarded() && blow.damage == 0 && blow.hit.minDamage > 0)
        blow.damage = 1;

    if (target.IsHeroine())
    {
        // The threshold swallows damage up to and including its own value: at 20, a hit of 20 does
        // nothing and one of 21 goes on to the Graze roll.
        if (const int threshold = target.GetSkill(SkillEffect::DamageThreshold);
            threshold >= 1 && threshold >= blow.damage)
            blow.damage = 0;
        else if (blow.damage > 1 && Rand() % 100 < target.GetSkill(SkillEffect::Graze))
            blow.damage = 1;
    }

    HitRecord& record = blow.attack.m_record;
    record.extraHitStop = std::max(record.extraHitStop, 0);
    // Totalled after all reductions. The sum is made in 64 bits and then saturated, so a long
    // combo cannot overflow it.
    if (blow.waza && (blow.waza->flags & WazaFlag::NotTotalled) == 0)
        record.damage = Saturate(std::int64_t{record.damage} + blow.damage);
}

void PlayHitVoice(const Blow& blow)
{
    constexpr int kHardHit = 300;

    CMeka& target = blow.target;
    // Hurt calls this before TakeDamage, so a unit counts as dead here only if it was so before
    // the blow; the defeating blow may still be voiced.
    if (target.IsDead() && (!target.IsTransient() || target.IsHeroine()))
        return;
    const auto say = [&](int category, int priority) {
        target.RequestVoice(priority, 5, category, target.m_nVoiceChar, -1, true);
    };
    if (ReactionKind::IsOnWeakPoint(blow.kind))
        say(9, 2);
    else if (blow.kind == ReactionKind::Guarded)
        Rand() % 3 == 0 ? say(15, 6) : void();
    else if (blow.damage > kHardHit || blow.Has(CEventHit::kHeavyVoice))
        say(2, 1);
    else if (blow.damage > 0 && blow.damage < kHardHit && Rand() % 10 == 0)
        say(1, 4);
}

void CountDefeat(Blow& blow)
{
    if (blow.owner != nullptr)
        blow.owner->GetResults().CountDefeatDealt(blow.target);
    blow.target.GetResults().CountDefeatTaken(blow.attacker);
}

// Common enemies vanish at once; others lie down first, unless the attack says when.
void TimeRemoval(Blow& blow)
{
    CMeka& target = blow.target;
    const bool isBurst = IsBurstMove(blow.attacker);
    if (isBurst ||
        (blow.waza && blow.result == HitResult::Defeated && blow.owner != nullptr && blow.owner->IsShowingOff()))
        CountDefeat(blow);

    int& timer = target.m_nDownTimer;
    // Bursts and attacks without a move record bring their own time, and 0 leaves the timer alone.
    // For the rest the target decides: 30 frames if revivable, 1 for a common enemy, and for
    // others a running timer is stretched to at least 30. A heroine's attack with the option set
    // changes nothing.
    if (isBurst || !blow.waza)
    {
        if (blow.hit.vanishFrames > 0)
            timer = blow.hit.vanishFrames;
    }
    else if (!blow.attacker.IsHeroine() || (g_battleStatus.options & kLeavesDefeatedLying) == 0)
    {
        if (target.IsRevivable())
            timer = kSlowRemoval;
        else if (!target.IsHeroine() && !target.GetRecord().HasFlag(UnitFlag::Elite))
            timer = 1;
        else if (timer > 0)
            timer = std::max(timer, kSlowRemoval);
    }
    // A guard or armour must not hold a defeated unit upright; React reads this kind later.
    if (!ReactionKind::IsOnWeakPoint(blow.kind))
        blow.kind = ReactionKind::Hit;
}

void TakeDamage(Blow& blow)
{
    constexpr int kNaviPinch = 7;

    CMeka& target = blow.target;
    // Both are noted before any points are lost. They tell the defeating blow from hits on a body,
    // and let the voice speak only on the step into the pinch.
    const bool wasDead = target.IsDead();
    const bool wasInPinch = target.IsInPinch();
    if (target.HasFlag(ObjectFlag::CounterMode))
        g_battleTimers.counterMode = 1;
    // A partner loses no points. Others lose at most what they have: 50 damage at 30 points takes
    // 30.
    if (!target.IsPartner())
    {
        // The gauges have been told of the hit. To them, points that are set are none.
        target.AddHp(-std::min(blow.damage, std::max(target.m_combat.hp, 0)), true);
        target.AddRecoverableHp(GetRecoverableShare(blow.damage, target.GetStatusParam(StatusParam::Recovery)));
    }

    if (target.IsDead())
    {
        target.m_combat.hp = target.m_combat.recoverableHp = 0;
        // OnDefeated is not asked again for a unit that was dead already. If it returns false, the
        // result stays a plain hit and no removal is timed.
        if (wasDead || target.OnDefeated(&blow.attacker, blow.owner, &blow.attack))
        {
            blow.result = wasDead ? HitResult::AlreadyDefeated : HitResult::Defeated;
            TimeRemoval(blow);
        }
    }
    else if (target.IsHeroine() && !wasInPinch && target.IsInPinch())
    {
        SelectNaviVoice(0, kNaviPinch, Rand() % 2);
    }
}

void ShowDamage(const Blow& blow)
{
    // A guarded hit without damage shows the mark; an unguarded one without damage shows nothing.
    const bool isBlocked =
        blow.kind == ReactionKind::Guarded || (blow.IsGuarded() && blow.target.GetRecord().IsEffect21Active());
    if (!blow.target.IsPartner() && (blow.damage >= 1 || isBlocked))
        GetBattleHud().OnDamage(blow.target, blow.point.x, -(blow.point.y + blow.point.z),
                                blow.damage >= 1 ? blow.damage : kGuardMark);
}

// Grows with the combo, and shrinks again when that gets very long or has burst moves in it.
int GetForceGain(const Blow& blow)
{
    const CAttackResultManager& results = blow.owner->GetResults();
    const int hits = results.m_hits.combo;
    // At 90 damage and 10 hits this is 30 * 10 = 300, and from 26 hits on the factor stays at 26.
    // The divisor below is at least 1 and grows with each use of the Break slot.
    int gain = SaturatedProduct(blow.damage / 3, std::min(hits, 26));
    gain /= results.CountAttackUses(CommandSlot::Break) + (IsBurstMove(blow.attacker) ? 3 : 1);
    if (blow.owner->IsShowingOff())
        gain = Percent(gain, 75);
    if (blow.result == HitResult::AlreadyDefeated && blow.target.GetPhase().GetPhase() == Phase::BluePulse)
        gain /= 2;
    // From 31 hits on the divisor is 2, 3 and so on: at 40 hits a gain of 780 shrinks to 780 / 11
    // = 70.
    if (hits > 30)
        gain /= hits - 29;
    const CAttackResultRecord* record = results.GetRecord(blow.GetSlot());
    return std::max(Saturate(std::int64_t{gain} - (record != nullptr ? record->m_nMoveCorrection / 10 : 0)), 1);
}

void RewardLeader(const Blow& blow, CMeka& leader)
{
    AddBattleGainBoosted(std::max(blow.damage / 2, 1));
    if ((blow.waza->flags & WazaFlag::NoExcite) == 0)
        leader.AddExcite(Saturate(std::int64_t{CMeka::BoostByPartnerAttacks(SaturatedProduct(blow.damage, 10),
                                                                            blow.owner->m_nPartnerAttacks)} +
                                  SaturatedProduct(leader.GetSkill(SkillEffect::ExciteOnPartnerHit), 100)));
    if (const int heal = blow.owner->GetSkill(SkillEffect::HealOnPartnerHit); heal > 0)
        leader.AddHp(heal);
}

void RewardAttacker(const Blow& blow)
{
    // Owner and move record are used without a test here and in RewardLeader, so callers have to
    // check both, as MoveGauges does.
    CMeka& owner = *blow.owner;
    const int force = GetForceGain(blow);
    owner.AddForce(force, true);
    if ((blow.waza->flags & WazaFlag::NoExcite) == 0)
    {
        const int slot = owner.m_combat.commandSlot;
        // Starts from ten times the force and falls as the slot is repeated. The slots below get
        // an eighth of that, and the final gain is at least 1.
        int excite = CMeka::HalveByRepeat(SaturatedProduct(force, 10), owner.GetResults().CountAttackUses(slot));
        if (slot == CommandSlot::Double || slot == CommandSlot::Double + 1 || slot == CommandSlot::Ability + 1)
            excite /= 8;
        owner.AddExcite(std::max(
            Saturate(std::int64_t{excite} + SaturatedProduct(owner.GetSkill(SkillEffect::ExciteOnHit), 100)), 1));
    }
    if (const int heal = owner.GetSkill(SkillEffect::HealOnHit); heal > 0 && owner.IsHeroine())
        owner.AddHp(heal);
    // A partner's hit pays twice: her own gauges above, then the leader's.
    if (owner.IsPartner() && owner.m_opPartner)
        RewardLeader(blow, *owner.m_opPartner);
}

void MoveGauges(const Blow& blow)
{
    CMeka& target = blow.target;
    // Hitting the body of a transient unit moves no gauge on either side.
    if (blow.result == HitResult::AlreadyDefeated && target.IsTransient())
        return;
    // The target gains force even from a blow without damage, since the gain is at least 1.
    target.AddForce(std::max(SaturatedProduct(blow.damage, 4), 1), true);
    if (blow.owner == nullptr || !blow.waza)
        return;
    RewardAttacker(blow);

    CMeka* partner = target.IsPartner() ? nullptr : target.m_opPartner.Get();
    // Damage to the leader sets a charging partner's timer back by a fixed amount per point, but
    // not below 0.
    if (partner != nullptr && partner->m_nLibidoState == LibidoState::Charging && partner->CanChargePartner())
        partner->m_nLibidoTimer =
            std::max(partner->m_nLibidoTimer - SaturatedProduct(blow.damage, CMeka::kLibidoPerPoint), 0);
}

void Hurt(Blow& blow, int power)
{
    CMeka& target = blow.target;
    // The kind has to be known first, since excite loss, armour, guard and voice depend on it.
    // Damage must be settled before it is taken, shown and reported.
    ChooseReaction(blow);
    if (IsBurstMove(blow.attacker))
        target.SetFlag(ObjectFlag::HitByBurst);
    blow.damage = target.ModifyDamage(power, blow.attacker, blow.hit);
    DrainExcite(blow);
    SoftenDamage(blow);
    SettleDamage(blow);
    GetBattleHud().OnHit(blow.owner, target);
    PlayHitVoice(blow);

    // A blow reduced to 0 can neither defeat the unit nor be marked as hitting one already
    // defeated.
    if (blow.damage >= 1)
        TakeDamage(blow);
    ShowDamage(blow);
    if (blow.damage >= 1)
        ReportBattleCondition(BattleCondition::UnitHp, target.m_nId, target.GetHpPercent());

    target.CallPartnerOnHit(blow.hit, blow.owner, blow.GetSlot(), blow.kind);
    target.GetResults().OnReceiveHit(blow.attacker, blow.damage, blow.hit);
    // Follows TakeDamage because the rewards depend on whether the target was defeated before.
    MoveGauges(blow);
    if (const std::shared_ptr<AttackMemory>& memory = blow.attacker.GetAttackMemory())
        memory->AddHit(blow.damage);
}

// Whether it will lie face up or face down.
void DecideFallSide(const Blow& blow)
{
    CMeka& target = blow.target;
    const bool isReeling = target.IsUncontrollable();
    // A unit already lying, or moving vertically while it reels on the ground, keeps the side
    // chosen earlier.
    if (isReeling && target.IsGrounded() && (target.IsDown() || target.GetVectors().m_gravity.m_velocity.y != 0))
        return;
    // The difference is taken the short way round: 10 and 350 degrees are 20 apart, not 340, and
    // so not opposed.
    const int difference = std::abs(ToDegrees(target.GetDirection()) - ToDegrees(blow.attacker.GetDirection()));
    const bool areOpposed = std::min(difference, 360 - difference) > 90;
    // For a body height of 80 the blow must land more than 20 + 16 = 36 pixels above the unit's
    // position to count as high.
    const bool isHigh = blow.point.y - target.m_nY - 16 > target.m_contact.bodyHeight / 4;
    target.m_bAltDown = isReeling && !target.IsGrounded() ? !areOpposed : areOpposed != isHigh;
}

void SpawnSpark(const Blow& blow)
{
    const CVectorManager& movement = blow.attacker.GetVectors();
    CBattleObjectParam param;
    param.moveGroup = 0;
    param.move = UnitEffectMove::Spark;
    param.position = blow.point;
    param.position.x += Rand() % 33 - 16;
    param.position.z += Rand() % 33 - 16;
    param.scale.x = param.scale.y = 32 + Rand() % 32;
    // Sparks fly back against the attacker's movement, from 60 degrees to one side to 59 to the
    // other. If the attacker is still, they fly in any direction.
    param.vectorDegrees =
        movement.m_nLength > 0 ? ToWhole(movement.m_nDirection) + 180 + Rand() % 120 - 60 : Rand() % 360;
    param.speed = ToFixed(std::max(MulDiv(48 + Rand() % 32, blow.target.m_look.bodyScale.x, kFullScale), 16));
    param.directionCorrection = ToFixed(kTurnForward);
    param.turnSpeed = ToFixed(Rand() % 24);
    param.mass = 20 + Rand() % 80;
    param.jumpPower = ToFixed(1 + Rand() % 8);
    CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
}

void PlayGuardSound(CMeka& target)
{
    // Picks one of three consecutive numbers, so these sounds must stay next to each other.
    RequestUnitSound(target, {UnitSound::kFirstGuard.group, UnitSound::kFirstGuard.number + Rand() % 3});
}

void SpawnHitEffects(const Blow& blow)
{
    constexpr int kDamagePerSpark = 30;
    constexpr int kMostSparks = 15;

    const bool isQuiet = blow.Has(CEventHit::kQuiet);
    // Without damage there is at most a guard sound, and none for a hit that is not meant to do
    // any.
    if (blow.damage <= 0)
    {
        if (blow.hit.minDamage > 0 && !isQuiet)
            PlayGuardSound(blow.target);
        return;
    }
    for (CBattleObject* object : {static_cast<CBattleObject*>(&blow.target), &blow.attacker})
        object->SetQuake(30, Quake::Angled, 2, 1, ToDegrees(object->m_vectors.direction.angle));
    if (!isQuiet && (blow.kind == ReactionKind::Guarded || blow.kind == ReactionKind::Armoured))
        PlayGuardSound(blow.target);
    else if (!isQuiet && blow.kind == ReactionKind::GuardSpecial)
        RequestUnitSound(blow.target, UnitSound::kSpecialGuard);

    if (!g_battleSpawnEnabled || CBattleCommon::GetDynamicObjectCount() >= CBattleCommon::kDynamicObjectLimit)
        return;
    // 100 damage makes 3 or 4 sparks, less than 30 makes none or one, and from 450 on the limit of
    // 15 holds.
    const int sparks = std::min(blow.damage / kDamagePerSpark + Rand() % 2, kMostSparks);
    if (blow.target.HasMekaFlag(MekaFlag::NoSparks) || (blow.hit.effectFlags & CEventHit::kSparks) == 0)
        return;
    for (int spark = 0; spark < sparks; ++spark)
        SpawnSpark(blow);
}

// True when the hit has started one.
bool StartHitPhase(const Blow& blow)
{
    CBattleObjectPhase& phase = blow.target.GetPhase();
    const int frames = blow.hit.flashFrames;
    // Yellow and blue wait until IsDone allows them, while red is set at any time. If a test fails
    // the next flag is tried, and with none left FlashTarget shows its ordinary flash.
    if (blow.Has(CEventHit::kPhase5) && phase.IsDone(Phase::YellowBlink, 0))
        phase.SetPhase(Phase::YellowBlink, frames);
    else if (blow.Has(CEventHit::kPhase6))
        phase.SetPhase(Phase::RedPulse, frames);
    else if (blow.Has(CEventHit::kPhase8) && phase.IsDone(Phase::BluePulse, 0))
        phase.SetPhase(Phase::BluePulse,
                       blow.kind == ReactionKind::Hit || blow.kind == ReactionKind::Break ? frames : 2);
    else
        return false;
    return true;
}

void FlashTarget(const Blow& blow)
{
    // StartHitPhase acts inside this condition, so the order matters: a dead target must not start
    // a phase, but a hit without damage may.
    if (blow.target.IsDead() || StartHitPhase(blow) || blow.damage <= 0 || blow.hit.flashFrames <= 0)
        return;
    Flash flash = Flash::Damage;
    if (blow.Has(CEventHit::kSparesPartner))
        flash = Flash::Purple;
    else if (blow.isGuardCrushed && !blow.Has(CEventHit::kQuiet))
        flash = Flash::AddBlue;
    else if (blow.kind == ReactionKind::Guarded || blow.kind == ReactionKind::Armoured)
        flash = Flash::PaleBlue;
    else if (blow.kind == ReactionKind::GuardSpecial)
        flash = Flash::AddGray;
    blow.target.SetFlash(flash, SaturatedProduct(blow.hit.flashFrames, 4));
}

void React(const Blow& blow)
{
    CMeka& target = blow.target;
    if (blow.kind == ReactionKind::Never)
        return;
    // Must precede Nokezori, as it asks whether the unit was reeling before this blow.
    DecideFallSide(blow);
    target.Nokezori(blow.attacker, blow.attack, blow.kind);
    if ((target.IsUncontrollable() || target.IsGuarding()) && target.HasHitInCombo())
        target.EndCombo();
}

void LockOnTarget(const Blow& blow)
{
    CMeka* owner = blow.owner;
    // Only replaces a target the heroine already has. Setting the link directly skips the HUD
    // change that CMeka::SetTarget would make.
    if (owner != nullptr && owner != &blow.target && owner->IsHeroine() && owner->GetTarget() != nullptr && blow.waza &&
        (g_battleStatus.options & kLocksOnWhatItHits) != 0 && !blow.Has(CEventHit::kNoLockOn))
        owner->SetLink(Link::Target, &blow.target);
}
} // namespace

bool CMeka::CheckHits()
{
    return CheckOwnHits();
}

int CMeka::DecideReaction(const CEventHit& hit, CBattleObject& attacker) const
{
    if (HasMekaFlag(MekaFlag::NoReaction))
        return ReactionKind::Never;
    const auto waza = attacker.GetWazaData();
    const bool isFree = !IsUncontrollable();
    // A free unit's gauge comes from the battle if there is one; a reeling unit's is its own weak
    // point.
    const int gauge = isFree && m_opBattle ? m_opBattle->GetUnitWeakPoint(*this) : m_spWeakPoint->GetAmount();
    const bool isStrong = hit.level == 2 || hit.level == 3;

    int kind = ReactionKind::Hit;
    // While the weak point holds, or a reeling unit's gauge is empty, the tests below are skipped
    // and the blow stays a plain hit, guard or not.
    if (!m_spWeakPoint->IsHolding() && (isFree || gauge > 0))
    {
        // Guarding works only with an empty gauge. From 1 on, a strong hit goes through as a
        // weak-point hit, and at the full gauge as a break.
        if (gauge >= CWeakPoint::kFull && isStrong)
            kind = ReactionKind::Break;
        else if (gauge < 1 && m_motionNo == MotionNo::Guard)
            kind = ReactionKind::Guarded;
        else if (gauge < 1 && IsLightMove(waza))
            kind = ReactionKind::Light;
        else if (gauge >= 1 && isStrong && (attacker.IsHeroine() || !IsLightMove(waza)))
            kind = ReactionKind::WeakHit;
    }

    const int slot = attacker.m_combat.commandSlot;
    // From the Air slot up to Double, a heroine needs the AirBreak effect to reach the weak point;
    // without it the blow becomes a plain hit.
    if (ReactionKind::IsOnWeakPoint(kind) && attacker.IsHeroine() && slot >= CommandSlot::Air &&
        slot < CommandSlot::Double && !g_battleStatus.HasCurrentSkillEffect(slot, SkillEffect::AirBreak))
        kind = ReactionKind::Hit;

    // Comes after the air rule, so a blow that was lowered to a plain hit there can still end up
    // as a light one.
    if (kind == ReactionKind::Hit && isFree && !attacker.IsPartner() && !IsBurstMove(attacker))
    {
        const LevelBand band = GetLevelBand(attacker, *this);
        if ((band == LevelBand::Even && waza && waza->attackLevel == 0) || (band == LevelBand::Weaker && gauge < 1))
            kind = ReactionKind::Light;
    }
    return kind == ReactionKind::Break && IsHeroine() ? ReactionKind::WeakHit : kind;
}

HitResult CMeka::ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3& point, int& damage)
{
    damage = 0;
    // Holds references to the arguments and must not outlive this call.
    Blow blow{*this,         attacker, GetActingUnit(attacker), attack, attack.GetHitEvent(), attacker.GetWazaData(),
              ToWhole(point)};
    // An attack that has a unit behind it but no command slot ends here, with damage 0 and no
    // reaction. One without an owner goes on.
    if (blow.owner != nullptr && blow.GetSlot() < 0)
        return HitResult::Hit;

    // Worked out before the blow is entered in either side's results, so the combo rate does not
    // include it yet.
    const int power = attack.CalcAttackPower(attacker, *this, GetComboRate(attacker, *this));
    if (HasBattleRules())
    {
        Hurt(blow, power);
    }
    else
    {
        // In a scene the full power is reported as damage, but no points are taken.
        blow.kind = GetScriptReaction(*this);
        blow.damage = power;
        GetResults().OnReceiveHit(attacker, power, blow.hit);
    }

    // Runs after the rules, because a defeat can still turn a guard into a plain hit.
    React(blow);
    if (blow.owner != nullptr)
        blow.owner->GetResults().OnHit(attacker, *this, blow.damage, blow.hit);
    m_nSlowExempt = blow.hit.slowExemptFrames;
    SpawnHitEffects(blow);
    FlashTarget(blow);
    SetLink(Link::LastAttacker, &attacker);
    LockOnTarget(blow);
    damage = blow.damage;
    return blow.result;
}

int GetRecoverableShare(int damage, int recovery)
{
    // A recovery of 120 is limited to 95. One point of damage at 30 percent rounds down to 0 and
    // is raised to 1, while at 25 percent it stays 0. TakeDamage passes at least 1 point, so the
    // raise does not come from nothing.
    const int share = Percent(damage, std::clamp(recovery, 0, 95));
    return recovery > 25 ? std::max(share, 1) : share;
}
