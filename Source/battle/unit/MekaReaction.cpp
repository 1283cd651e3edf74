// How a hit throws a unit back, and how that ends.
#include "battle/unit/Meka.h"

#include "battle/motion/DownMotions.h"
#include "battle/motion/MotionGuard.h"
#include "battle/motion/ReactionMotions.h"
#include "battle/object/Attack.h"
#include "battle/object/InputHistory.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleManager.h"
#include "battle/stage/BattleScreen.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Damage.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/ReflectInfo.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/WeakPoint.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "ui/Shake.h"
#include "waza/event/fight/EventHit.h"

#include <algorithm>
#include <cstdlib>

namespace
{
// Frames.
constexpr int kLongestGroundStun = 300;
constexpr int kArmourHold = 10;
constexpr int kArmourDelayAfterHit = 150;
constexpr int kArmourDelayAfterReaction = 300;
constexpr int kRecoverFrames = 180;
constexpr int kAlertFrames = 100;
constexpr int kWallHold = 30;
constexpr int kWallHitStop = 5;
constexpr int kWallCooldown = 15;

constexpr int kSlideDeceleration = 102; // a tenth of a pixel
constexpr int kCollapseDeceleration = 2 * kFixedOne;
constexpr int kFastestRecoil = 10000; // pixels a frame; whatever a move file says

int ToSpeed(int pixels)
{
    // The clamp comes before the conversion, so an extreme value of either sign is cut while it is
    // still in whole pixels.
    return ToFixed(std::clamp(pixels, -kFastestRecoil, kFastestRecoil));
}

// Attacks that were repeated in this combo; they count for nothing on a weak point.
int GetRepeats(const CMeka& unit, int kind)
{
    return ReactionKind::IsOnWeakPoint(kind) || unit.m_spWeakPoint->GetAmount() >= 1 ? 0 : unit.m_nHitRepeat;
}

bool HasCollapsed(const CMeka& unit)
{
    return unit.IsDown() && unit.m_spWeakPoint->IsOver();
}

void ApplyReactionTimes(CMeka& unit, const CBattleObject& attacker, const CEventHit& hit, const CEventNokezori& recoil,
                        int kind)
{
    int hold = recoil.stopFrames;
    // This has to be asked before the new stun is stored below, or the unit would count as reeling
    // from the very hit that is being worked out.
    int stun = unit.IsUncontrollable() ? recoil.stunFramesWhileReeling : recoil.stunFrames;
    if (IsOfParty(attacker))
        stun = SaturatedSum(stun, GetSkillOf(attacker, SkillEffect::LongerStun));
    if (const CMeka* owner = GetActingUnit(attacker);
        (hit.flags & CEventHit::kPhase8) != 0 && owner != nullptr && IsOfParty(*owner))
        hold = SaturatedSum(hold, GetSkillOf(attacker, SkillEffect::LongerHold));

    // Each repeat takes off ten percent: after three, a stun of 60 frames becomes 42, and from ten
    // on nothing is left.
    const int rate = std::max(100 - 10 * GetRepeats(unit, kind), 0);
    // Taking the larger value means that a weak hit cannot shorten a hold or stun that is still
    // running.
    unit.m_move.holdFrames = std::max(unit.m_move.holdFrames, Percent(hold, rate));
    unit.m_nStunFrames = std::max(unit.m_nStunFrames, Percent(stun, rate));
    if (unit.m_motionNo == MotionNo::Guard)
        unit.GetMotion<CMotionGuard>().m_nGuardLock = unit.m_nStunFrames;
}

void StopOwnMovement(CMeka& unit)
{
    // The recoil and gravity vectors are left out on purpose of the list: they carry the
    // knock-back and not the unit's own movement.
    CVectorManager& vectors = unit.GetVectors();
    vectors.m_waza.Reset();
    vectors.m_key.Reset();
    vectors.m_searchDash.Reset();
    vectors.m_impulse.Reset();
    vectors.m_jump.Reset();
    unit.m_vectors.speed = unit.m_vectors.inertia = unit.m_nInertia = 0;
}

void SetKnockBack(CMeka& unit, const CBattleObject& attacker, const Recoil& recoil)
{
    const CEventNokezori& event = *recoil.event;
    // Returning here leaves an earlier recoil as it is instead of stopping it.
    if (event.speed == CEventNokezori::kNoKnockBack)
        return;
    int angle = WrapAngle(recoil.direction);
    int speed = recoil.speed;
    if ((event.flags & CEventNokezori::kAddsAttackersMovement) != 0)
    {
        speed = SaturatedSum(speed, attacker.GetVectors().m_nLength);
        angle = WrapAngle(attacker.GetVectors().m_nDirection);
    }
    // The event's speed has two meanings. With 30 pixels coming in and 20 in the event, the plain
    // case gives 50; as a limit it gives 20, or -20 for -30, because the sign is kept.
    if ((event.flags & CEventNokezori::kSpeedIsLimit) == 0)
        speed = SaturatedSum(speed, ToSpeed(event.speed));
    else if (std::abs(ToWhole(speed)) > event.speed)
        speed = speed < 0 ? -ToSpeed(event.speed) : ToSpeed(event.speed);

    int side = angle >= kHalfTurn ? kFaceRight : kFaceLeft;
    // The angle is split into a level side and an elevation that mirrors between left and right:
    // 30 degrees short of kFaceRight and 30 past kFaceLeft both give 30. The event's own elevation
    // is added on top and may carry it past the vertical.
    int elevation = ToFixed(event.elevation % 360) + (side == kFaceRight ? side - angle : angle - side);
    // The elevation is folded back into a full angle before the side is chosen again, so a throw
    // that went past the vertical slides to the side it really pointed to.
    if (HasCollapsed(unit) || ((event.flags & CEventNokezori::kLevelOnGround) != 0 && unit.IsGrounded()))
    {
        side = GetFacingSide(side == kFaceRight ? side - elevation : side + elevation);
        elevation = 0;
    }

    CVectorManager& vectors = unit.GetVectors();
    // TakeGuarded and ShrugOff set this target speed back to 0, so they have to run after this
    // function.
    vectors.m_recoil.m_nTargetSpeed = event.minSpeed;
    vectors.m_recoil.m_nHoldFrames = event.slowDownFrame;
    vectors.m_recoil.Set(speed, side, elevation);
    vectors.m_gravity.SetVelocityY(recoil.verticalSpeed);
}

void SetKnockBackDeceleration(CMeka& unit, const CEventNokezori& recoil)
{
    CVectorNokezori& vector = unit.GetVectors().m_recoil;
    // The event gives a percentage of one pixel: 50 slows the unit by half a pixel. Without a
    // value the former deceleration stays.
    if (recoil.deceleration != CEventNokezori::kKeep)
        vector.SetDeceleration(Percent(kFixedOne, recoil.deceleration));
    if (HasCollapsed(unit))
        vector.SetDeceleration(std::max(vector.m_nDeceleration, kCollapseDeceleration));
}

void SetReactionGravity(CMeka& unit, const CEventNokezori& recoil, int kind)
{
    CVectorManager& vectors = unit.GetVectors();
    const bool staysUp = unit.m_nStunFrames < 1 || kind == ReactionKind::Guarded || kind == ReactionKind::Armoured ||
                         kind == ReactionKind::Light;
    const bool isLevel = vectors.m_recoil.m_nAngle == kFaceLeft || vectors.m_recoil.m_nAngle == kFaceRight;
    // A unit that keeps its footing, its move or its jump also keeps its present gravity; the
    // changes below are for units that are thrown.
    if (staysUp && (unit.IsInWaza() || unit.m_motionNo == MotionNo::Jump || (unit.IsGrounded() && isLevel)))
        return;

    // A unit that is juggled with the same attacks gets heavier.
    const int repeats = std::min(GetRepeats(unit, kind), 1000);
    // Up to one repeat the value is 100. Two repeats give (2 + 4) * 20 = 120 and five give 180,
    // with 50 more for a large unit.
    const int gravity =
        (repeats > 1 ? (repeats + 4) * 20 : 100) + ((unit.GetRecord().m_nEffects & UnitEffect::Large) != 0 ? 50 : 0);
    vectors.m_gravity.m_nGravity = ToFixed(gravity);
    if (recoil.gravity != CEventNokezori::kKeep)
        unit.m_vectors.rates[VectorRate::Mass] = recoil.gravity;
    unit.m_vectors.rates[VectorRate::Gravity] = 100;
    unit.m_vectors.gravityOffFrames = recoil.gravityFrame;
}

void ForgetButtons(CMeka& unit)
{
    unit.m_input.pressed = unit.m_input.held = 0;
}

void TakeGuarded(CMeka& unit, CAttack& attack)
{
    const bool isQuiet = (attack.GetHitEvent().flags & CEventHit::kQuiet) != 0;
    attack.m_record.effectGroup = isQuiet ? -1 : 0;
    attack.m_record.effectMove = isQuiet ? -1 : UnitEffectMove::Guard;
    ForgetButtons(unit);
    unit.GetVectors().m_recoil.m_nTargetSpeed = 0;
    unit.m_nMotionRequest = MotionRequest::Guard;
}

// Armour, a light hit and the special guard: the unit goes on with what it was doing.
void ShrugOff(CMeka& unit, const CEventNokezori& recoil, int kind)
{
    int& hold = unit.m_move.holdFrames;
    unit.m_nStunFrames = 0;
    unit.GetVectors().m_recoil.m_nTargetSpeed = 0;
    if (kind == ReactionKind::Armoured)
    {
        unit.m_nArmour4Delay = kArmourDelayAfterHit;
        // ApplyReactionTimes has already set a hold, and armour can only lengthen it. Six stop
        // frames and a rate of 50 give (6 + 10) / 2 = 8.
        hold = std::max(hold, Percent(SaturatedSum(recoil.stopFrames, kArmourHold), unit.m_combat.armourHitStopRate));
    }
    else
    {
        // This replaces the hold instead of comparing: a light hit even drops the one that was
        // just set, so the unit is not frozen at all.
        hold = kind == ReactionKind::Light ? 0 : SaturatedSum(recoil.stopFrames, kArmourHold);
        unit.m_nHitRepeat = 0;
    }
    if (kind != ReactionKind::Light)
        unit.m_spExcite->Hold();
}

void Stagger(CMeka& unit, const CEventHit& hit, const CEventNokezori& recoil, int kind)
{
    if (unit.IsPartner() && unit.m_nLibidoState != LibidoState::Ready && !unit.IsBroken())
        unit.EndCpuAction();
    ReleaseLockTargets(unit);
    if (unit.IsHeroine() && unit.IsBursting() && !unit.HasSkill(SkillEffect::KeepBurst))
        unit.EndBurst();

    CMotionDown& down = unit.GetMotion<CMotionDown>();
    // Each repeat takes a quarter off the time on the ground, so the fourth leaves none.
    down.m_nDownTime = Percent(hit.downFrames, std::max(100 - 25 * GetRepeats(unit, kind), 0));
    if (recoil.bounceCount != CEventNokezori::kKeep)
    {
        down.m_nBounce = recoil.bounceCount;
        down.m_nBounceSpeed = ToSpeed(recoil.bounceSpeed);
    }

    const int elevation = unit.GetVectors().m_recoil.m_nElevation;
    // The order decides. Air, an upward throw or a bounce set just above leads to a flight; after
    // that, a unit that lies or is driven downwards goes down. A plain recoil comes last and does
    // not replace a flight that an earlier hit has requested.
    if (!unit.IsGrounded() || elevation > 0 || down.IsBouncePending())
        unit.m_nMotionRequest = MotionRequest::KnockAway;
    else if (unit.IsDown() || elevation != 0)
        unit.m_nMotionRequest = MotionRequest::Down;
    else if (unit.m_nMotionRequest != MotionRequest::KnockAway)
        unit.m_nMotionRequest = MotionRequest::Recoil;
    ForgetButtons(unit);
}

// False when the hit is too weak for any reaction.
bool TakeRecoil(CMeka& unit, CBattleObject& attacker, CAttack& attack, const Recoil& recoil, int kind)
{
    const CEventNokezori& event = *recoil.event;
    // The times come first because the steps below read the stun: it decides whether the unit's
    // own movement stops and whether its gravity changes.
    ApplyReactionTimes(unit, attacker, attack.GetHitEvent(), event, kind);
    *unit.m_spReflect = {event.rebound, event.rebound.type != 0 ? &attacker : nullptr};
    if (kind != ReactionKind::GuardSpecial)
    {
        if (unit.m_nStunFrames > 0 && kind != ReactionKind::Armoured && kind != ReactionKind::Light)
            StopOwnMovement(unit);
        SetKnockBack(unit, attacker, recoil);
        SetKnockBackDeceleration(unit, event);
        SetReactionGravity(unit, event, kind);
    }

    const bool staggers = kind == ReactionKind::Hit || ReactionKind::IsOnWeakPoint(kind);
    // By now the knock-back and the rebound rules are in place; only the motion request is left
    // out. Stun remaining from an earlier hit also counts, since the larger value was kept. The
    // caller still lets a dead unit collapse after this answer.
    if (staggers && unit.m_nStunFrames < 1)
        return false;
    if (staggers)
        Stagger(unit, attack.GetHitEvent(), event, kind);
    else if (kind == ReactionKind::Guarded)
        TakeGuarded(unit, attack);
    else if (kind != ReactionKind::None)
        ShrugOff(unit, event, kind);

    if (unit.m_nMotionRequest == MotionRequest::Recoil && unit.IsGrounded())
        unit.m_nStunFrames = std::min(unit.m_nStunFrames, kLongestGroundStun);
    // The weak point is told the motion request, so Stagger must have chosen it before.
    if (staggers)
        unit.m_spWeakPoint->Start(GetActingUnit(attacker), attacker.m_combat.commandSlot, kind, unit.m_nMotionRequest);
    if (unit.m_nMotionRequest == MotionRequest::KnockAway)
    {
        CMotionHukitobi& flight = unit.GetMotion<CMotionHukitobi>();
        flight.m_nForcedKind = static_cast<int>(event.knockAwayType);
        flight.SetForcedPose(recoil.pose.value_or(0), recoil.pose.has_value());
    }
    return true;
}

// The dead fall, whatever has hit them.
void Collapse(CMeka& unit)
{
    // When TakeRecoil gave up for lack of stun, this is the elevation that it had already set.
    const int elevation = unit.GetVectors().m_recoil.m_nElevation;
    if (!unit.IsGrounded() || elevation > 0)
    {
        unit.m_nMotionRequest = MotionRequest::KnockAway;
        unit.m_vectors.rates[VectorRate::Mass] = 100;
    }
    else
    {
        unit.m_nMotionRequest = unit.IsDown() || elevation != 0 ? MotionRequest::Down : MotionRequest::Recoil;
    }
}

// Sets the frames without gravity, and answers how the unit flies on.
int AimRebound(CMeka& unit, const WallRebound& rules)
{
    int& weightless = unit.m_vectors.gravityOffFrames;
    // This reads the hold time of the new recoil, so ApplyKnockBack must have run first.
    const int flight = unit.GetVectors().m_recoil.m_nHoldFrames;
    if ((rules.flags & KnockBack::ToAttacker) != 0 && rules.type >= KnockBack::Reverse &&
        rules.type <= KnockBack::Level)
    {
        // With a flight of 30 frames, an upward rebound is weightless for 10 and the others for
        // all 30.
        weightless = rules.type == KnockBack::Upwards ? flight / 3 : flight;
    }
    else if (rules.type == KnockBack::Drop)
    {
        weightless = 0;
        return CMotionHukitobi::DownwardMove;
    }
    else if (rules.gravityFrame != WallRebound::kUnset)
    {
        weightless = rules.gravityFrame;
    }
    return CMotionHukitobi::SpinBackward;
}
} // namespace

RecoilSlot CMeka::GetReactionList(int kind) const
{
    // The range also takes in armour and light hits, which lie between the two guards. Hits on a
    // weak point are numbered outside it and use the lists below.
    if (kind >= ReactionKind::Guarded && kind <= ReactionKind::GuardSpecial)
        return RecoilSlot::Guard;
    // A bounce still pending from an earlier hit counts as being in the air, even on the ground.
    if (!IsGrounded() || GetMotion<CMotionDown>().IsBouncePending())
        return RecoilSlot::Air;
    return IsDown() ? RecoilSlot::Down : RecoilSlot::Ground;
}

void CMeka::Nokezori(CBattleObject& attacker, CAttack& attack, int kind)
{
    const RecoilSlot list = GetReactionList(kind);
    const std::optional<Recoil> recoil = attack.ReadRecoil(list);
    const bool reacts = recoil && TakeRecoil(*this, attacker, attack, *recoil, kind);

    // The flag marks a dead unit for which the attack has no entry in this list. It is cleared on
    // every other hit.
    SetFlag(ObjectFlag::HitWithoutReaction, IsDead() && attack.FindRecoil(list) == nullptr);
    if (!reacts && IsDead())
        Collapse(*this);
    if (!IsUncontrollable() && !IsGuarding())
        m_move.countdown = kAlertFrames;
}

void CMeka::EndHitReaction()
{
    // In the air the count goes on, so ending one reaction there does not reset the weakening of
    // repeated hits.
    if (IsGrounded() || CanFly())
        m_nHitRepeat = 0;
    m_combat.protection &= ~Protection::Evading;
    // The wake-up and permanent layers keep their armour.
    m_nArmour[ArmourLayer::Skill] = m_nArmour[ArmourLayer::Move] = 0;
    m_nArmour4Delay = kArmourDelayAfterReaction;
    m_nGuardWindow = m_nSlowExempt = 0;
    m_nCancelState = CancelState::Free;
    SetFlag(ObjectFlag::GuardBroken | ObjectFlag::HitByBurst, false);

    GetResults().EndHitSequence();
    if (m_opBattle)
        m_opBattle->OnUnitReset(*this);
    m_spWeakPoint->Clear();
    m_nRecoverFrames = kRecoverFrames;
    m_move.countdown = std::max(m_move.countdown, kAlertFrames);

    if (CVectorNokezori& recoil = GetVectors().m_recoil; IsGrounded())
    {
        // A recoil without deceleration would have nothing to end its slide here, so it gets a
        // gentle one; an existing value stays.
        recoil.m_nTargetSpeed = 0;
        if (recoil.m_nDeceleration == 0)
            recoil.SetDeceleration(kSlideDeceleration);
    }
    *m_spReflect = {};
    m_nReflectCount = 0;

    for (CMeka& unit : GetUnits())
        unit.GetResults().ForgetTarget(this);
    if (m_opBattle)
        m_opBattle->OnComboEnd(*this);
    if (const int wanted = GetInputHistory().newDirection; IsManuallyControlled() && wanted > 0 && wanted != 180)
        TurnToSide(wanted);
}

void CMeka::OnWallReflect()
{
    ReflectInfo& reflect = *m_spReflect;
    const WallRebound rules = reflect.rules;
    // With a limit of 2, the bounces at counts 0 and 1 go through and the third is ignored.
    if (reflect.cooldown > 0 || (rules.limit != WallRebound::kUnset && m_nReflectCount >= rules.limit))
        return;

    GetVectors().m_recoil.ApplyKnockBack({rules.type, static_cast<std::uint8_t>(rules.flags), rules.rate,
                                          rules.slowDownFrame, rules.maxSpeed, rules.minSpeed, rules.deceleration,
                                          reflect.attacker.Get()},
                                         m_nReflectCount);
    const int flight = AimRebound(*this, rules);
    if (m_motionNo == MotionNo::KnockAway)
    {
        // The kind is set before the motion is started anew, so that the restarted flight finds
        // it.
        GetMotion<CMotionHukitobi>().m_nForcedKind = flight;
        ChangeMotion(MotionNo::KnockAway);
    }

    const int hold = rules.stopFrames != WallRebound::kUnset ? rules.stopFrames : kWallHold;
    ++m_nReflectCount;
    SetQuake(std::max(hold, 1), Quake::Angled, 4, 1, 90);
    RequestUnitSound(*this, UnitSound::kWallBounce);
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->SetHitStop(kWallHitStop);
    m_move.holdFrames = hold;
    CBattleCommon::StartScreenShake(hold, ShakeType::Random, 8, 0);
    // The hold is part of the cooldown: the default gives 30 + 15 = 45, which covers the time that
    // the unit hangs at the wall.
    reflect.cooldown = SaturatedSum(hold, kWallCooldown);
    // Without the flag one bounce uses up the rules, and the attacker and the cooldown just set go
    // with them.
    if ((rules.flags & ReflectInfo::kKeptAfterBounce) == 0)
        reflect = {};
}
