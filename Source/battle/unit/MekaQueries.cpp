/*
 * Answers questions about a unit without changing it: how fast it moves, what it may do next and
 * which other unit makes the best target. The free functions lead from a battle object to the unit
 * or skill behind it. Many answers combine the motion number, the motion request still waiting,
 * object flags and the unit's record. The larger questions are built from the smaller ones, so a
 * change to IsUncontrollable also shifts targeting and the just guard, and one to IsGrounded
 * shifts idling, action chaining and the partner's pace.
 */
#include "battle/unit/Meka.h"

#include "battle/cpu/Cpu.h"
#include "battle/motion/Motion.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/ReflectInfo.h"
#include "battle/unit/Tension.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>
#include <climits>

namespace
{
using CBattleCommon::g_battleStatus;

constexpr int kReach = 150; // pixels

struct CharacterRange
{
    int firstGroup;
    int lastGroup;
    int character;
};

// Both ends of a range belong to it, and a character may own several ranges: 14 has groups 40 and
// 42. Groups 50 and 71 lie in no range and end as -1.
constexpr CharacterRange kCharacters[] = {
    {28, 28, 0},  {29, 29, 1},  {30, 30, 3},  {31, 31, 5},  {32, 32, 2},  {33, 33, 4},  {34, 34, 6},  {35, 37, 9},
    {38, 38, 11}, {39, 39, 10}, {40, 40, 14}, {41, 41, 16}, {42, 42, 14}, {43, 44, 13}, {45, 45, 16}, {46, 47, 7},
    {48, 48, 15}, {49, 49, 6},  {51, 65, 17}, {66, 66, 16}, {67, 70, 17}, {72, 72, 17},
};

int GetGroupSpeed(const MekaStatusData& data, int motion)
{
    switch (motion)
    {
    case MotionNo::Walk:
        return data.walkSpeed;
    case MotionNo::Dash:
    case MotionNo::Landing:
        return data.dashSpeed;
    case MotionNo::Jump:
        return data.jumpSpeedX;
    case MotionNo::FrontRolling:
        return data.frontRollingSpeed;
    case MotionNo::BackRolling:
        return data.backRollingSpeed;
    case MotionNo::BackStep:
        return data.backStepSpeed;
    case MotionNo::SearchDash:
        return data.searchDashSpeed;
    case MotionNo::BackRollingEx:
    case MotionNo::JumpEx:
        return data.evasionSpeed;
    }
    return 0;
}

// A partner who follows her leader keeps the leader's pace.
const CMeka& GetPacemaker(const CMeka& unit)
{
    // The partner pointer is tested here because the next line dereferences it. A partner who
    // attacks, is in the air or has not got past frame 5 of her motion keeps her own pace.
    const bool follows = unit.IsPartner() && unit.m_opPartner && !unit.m_bPartnerAttacking && unit.IsGrounded() &&
                         !unit.IsInWaza() && unit.GetCurrentMotion().m_nFrame > 5;
    return follows ? *unit.m_opPartner : unit;
}

// The lower, the better a target.
int ScoreAsTarget(const CMeka& unit, const CMeka& other)
{
    const bool isBehind = IsFacingRight(unit.GetDirection()) ? other.m_nX < unit.m_nX : other.m_nX > unit.m_nX;
    // At a distance of 200, the current target that is elite, uncontrollable, not down and in
    // front scores 200. A unit at 50 that is none of these scores 50 + 100 + 300 + 100 = 550 and
    // loses. Being behind weighs more than being down, and an equal X does not count as behind.
    return GetDistance(other.m_nX - unit.m_nX, other.m_nY - unit.m_nY) + (&other != unit.GetTarget() ? 100 : 0) +
           (other.GetRecord().HasFlag(UnitFlag::Elite) ? 0 : 300) + (other.IsUncontrollable() ? 0 : 100) +
           (other.IsDown() ? 600 : 0) + (isBehind ? 999 : 0);
}
} // namespace

CMeka* AsUnit(CBattleObject* object)
{
    return object != nullptr && object->IsUnit() ? static_cast<CMeka*>(object) : nullptr;
}

const CMeka* AsUnit(const CBattleObject* object)
{
    return object != nullptr && object->IsUnit() ? static_cast<const CMeka*>(object) : nullptr;
}

CMeka* GetActingUnit(const CBattleObject& object)
{
    return AsUnit(object.GetOwnerUnit());
}

int GetSkillOf(const CBattleObject& object, int effect)
{
    // The heroine comes from the unit record, but the command slot from the object itself, so the
    // slot that its owner uses now plays no part.
    const CUnit* record = object.GetUnitRecord();
    return record != nullptr
               ? g_battleStatus.GetSkillEffectValue(record->m_nHeroine, object.m_combat.commandSlot, effect)
               : 0;
}

bool CMeka::HasMekaFlag(std::uint32_t flags) const
{
    return (m_statusData->flags & flags) != 0;
}

int CMeka::GetStatusParam(int parameter) const
{
    return m_record->m_pStatus->GetFinal(parameter);
}

int CMeka::GetHeroine() const
{
    return m_record->m_nHeroine;
}

int CMeka::GetSkill(int effect) const
{
    return g_battleStatus.GetSkillEffectValue(GetHeroine(), m_combat.commandSlot, effect);
}

int CMeka::GetBaseSkill(int effect) const
{
    return g_battleStatus.GetSkillEffectValue(GetHeroine(), -1, effect);
}

bool CMeka::HasSkill(int effect) const
{
    return g_battleStatus.HasSkillEffect(GetHeroine(), m_combat.commandSlot, effect);
}

bool CMeka::HasBaseSkill(int effect) const
{
    return g_battleStatus.HasSkillEffect(GetHeroine(), -1, effect);
}

int CMeka::GetCharacterOfMekaGroup(int group)
{
    for (const CharacterRange& range : kCharacters)
    {
        if (group >= range.firstGroup && group <= range.lastGroup)
            return range.character;
    }
    return -1;
}

int CMeka::GetCpuLevel() const
{
    if (!IsHudBattle())
        return kNeutralTension;
    // The tension modes below those that follow the difficulty are levels.
    if (const int mode = m_nTensionLevel + CUnit::kRelativeTension; mode < kTensionLevels)
        return ClampTensionLevel(mode);
    // Here the tension level is an offset and not a level. An enemy counts it from twice the
    // tension base, the other units from neutral, and the clamp keeps the sum among the valid
    // levels.
    return ClampTensionLevel(m_nTensionLevel + (GetSide() == Side::Enemy ? 2 * GetTensionBase() : kNeutralTension));
}

int CMeka::GetMotionSpeed(int motion) const
{
    // Speed table, speed status and CPU rate all come from the pacemaker, while a negative
    // argument stands for this unit's own motion. A walk speed of 10 with a status of 120 gives
    // 12, and a CPU rate of 50 makes that 6.
    const CMeka& unit = GetPacemaker(*this);
    const int speed = Percent(GetGroupSpeed(unit.GetStatusData(), motion < 0 ? m_motionNo : motion),
                              unit.GetStatusParam(StatusParam::MoveSpeed));
    return unit.m_pCpu ? Percent(speed, unit.m_pCpu->GetMoveSpeedRate()) : speed;
}

int CMeka::GetMoveSpeed() const
{
    return GetPacemaker(*this).GetStatusParam(StatusParam::MoveSpeed);
}

int CMeka::GetMoveSpeedRate() const
{
    return GetStatusParam(StatusParam::MoveSpeed);
}

int CMeka::GetAttackSpeedRate(bool ofShots) const
{
    return GetStatusParam(ofShots ? StatusParam::AbilitySpeed : StatusParam::WeaponSpeed);
}

int CMeka::GetExciteCost(int waza) const
{
    const std::shared_ptr<const CMekaWazaGroup> data = IsManuallyControlled() ? m_pMekaGroup->GetWaza(waza) : nullptr;
    return data ? data->requiredExcite : 0;
}

CBattleObject* CMeka::GetPartnerObject() const
{
    return m_opPartner.Get();
}

int CMeka::GetWazaGroup() const
{
    return m_nWazaGroup >= 0 ? m_nWazaGroup : CBattleObject::GetWazaGroup();
}

int CMeka::GetCommandButton() const
{
    const CommandSlotRecord* slot =
        IsPlayerControlled() ? CBattleCommon::FindCommandSlot(m_nWeaponListNo, m_combat.commandSlot) : nullptr;
    return slot != nullptr ? slot->isEquipment : -1;
}

int CMeka::GetInertia() const
{
    return std::max(m_nInertia, CBattleObject::GetInertia());
}

CMeka* CMeka::ChooseNearestUnit(int side, bool sameSide) const
{
    CMeka* best = nullptr;
    int bestScore = INT_MAX;
    for (CMeka& other : GetUnits())
    {
        // With sameSide set only units of the given side remain, without it only those of other
        // sides. On equal scores the first one found stays, and the result is null when nobody
        // qualifies.
        if (&other == this || (other.GetSide() == side) != sameSide)
            continue;
        if (const int score = ScoreAsTarget(*this, other); best == nullptr || score < bestScore)
        {
            best = &other;
            bestScore = score;
        }
    }
    return best;
}

bool CMeka::IsUncontrollable() const
{
    // The range test relies on the reaction motions being numbered without a gap from Recoil to
    // Down.
    if (IsBroken() || IsDead() || (m_motionNo >= MotionNo::Recoil && m_motionNo <= MotionNo::Down) ||
        m_motionNo == MotionNo::Stun)
        return true;
    // Stun left over during a guard does not count. A requested reaction counts before its motion
    // has begun, so a unit that was just hit is uncontrollable at once.
    return (m_motionNo != MotionNo::Guard && m_nStunFrames > 0) ||
           (m_nMotionRequest != MotionRequest::None && m_nMotionRequest != MotionRequest::Guard);
}

bool CMeka::IsTransient() const
{
    return m_record->HasFlag(UnitFlag::Transient);
}

bool CMeka::IsGuarding() const
{
    return m_motionNo == MotionNo::Guard || m_nMotionRequest == MotionRequest::Guard;
}

bool CMeka::IsGrounded() const
{
    // A unit that is being knocked away counts as airborne even while the flag says it touches the
    // ground.
    return HasFlag(ObjectFlag::Grounded) && m_motionNo != MotionNo::KnockAway;
}

bool CMeka::IsIdle() const
{
    return m_motionNo == MotionNo::Stand && !IsInWaza() && (IsGrounded() || CanFly());
}

bool CMeka::IsMainPlayer() const
{
    return IsPlayerControlled() && m_nMekaGroupNo == 0;
}

bool CMeka::IsHeroine() const
{
    return m_record->HasFlag(UnitFlag::Heroine);
}

bool CMeka::HasLockOnPenalty() const
{
    return GetLockOnPenalty() > 0;
}

bool CMeka::CanReflect() const
{
    return m_spReflect->IsEnabled() && IsUncontrollable();
}

bool CMeka::CanFly() const
{
    return m_record->m_nFlight > 0 || m_nFlyHeight > 0;
}

bool CMeka::CanChainAction() const
{
    if (g_battleMode == BattleMode::FreeAction)
        return false;
    // Going on from a move, a front roll or a search dash takes a full gauge stock from a manually
    // controlled unit; starting from another motion needs none.
    const bool costsStock = IsInWaza() || m_motionNo == MotionNo::FrontRolling || m_motionNo == MotionNo::SearchDash;
    if (IsManuallyControlled() && costsStock && GetExcite() < kGaugeStock)
        return false;
    // A move above attack level 1 holds the unit until its cancel state opens, but a warned unit
    // may break off early to react.
    const bool isCommitted = !m_bAttackWarning && m_pWazaData && m_pWazaData->attackLevel > 1 &&
                             m_nCancelState != CancelState::Free && m_nCancelState != CancelState::FreeForCpu;
    return (IsGrounded() || m_nAirActions < m_nAirActionMax) && !isCommitted;
}

bool CMeka::HasMoveInput() const
{
    return !IsPlayerControlled() || GetStick() >= 0;
}

bool CMeka::HasHitInCombo() const
{
    return GetResults().m_nHitFlag == 1;
}

bool CMeka::IsTargetInReach() const
{
    const CBattleObject* target = GetTarget();
    // The reach grows with the target's size: at one and a half times full scale, 150 becomes 225.
    // A distance equal to the reach is already too far.
    return GetAim(Aim::Facing).m_nGroundDistance <
           (target != nullptr ? MulDiv(target->m_look.scale.x, kReach, kFullScale) : kReach);
}

bool CMeka::IsJustGuardWindow() const
{
    if (m_nGuardWindow < 1 || IsUncontrollable())
        return false;
    // During a move the window helps only a heroine with the skill; outside one the unit must
    // really be in its guard motion.
    return IsInWaza() ? IsHeroine() && HasSkill(SkillEffect::JustGuardInMove) : m_motionNo == MotionNo::Guard;
}

bool CMeka::IsBroken() const
{
    return HasFlag(ObjectFlag::GuardBroken);
}

bool CMeka::IsBursting() const
{
    return HasFlag(ObjectFlag::BurstMode);
}

bool CMeka::IsPairBursting() const
{
    return IsBursting() || (m_opPartner && m_opPartner->IsBursting());
}

bool CMeka::IsShowingOff() const
{
    return HasFlag(ObjectFlag::BurstMode | ObjectFlag::ScreenEffectOn);
}

bool CMeka::IsInPinch() const
{
    return MulDiv(m_combat.hp, 100, m_combat.maxHp) < 25;
}

int CMeka::GetStick() const
{
    return GetInputHistory().direction;
}

bool CMeka::IsStickSideways() const
{
    // Negative means no direction, and 0 and 180 are the two vertical ones.
    return GetStick() > 0 && GetStick() != 180;
}
