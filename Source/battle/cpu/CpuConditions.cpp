/*
 * Answers whether a computer-driven unit may begin an event now and whether a running one is over,
 * reading the units afresh at each call. A start is asked in steps, from the unit's state, level
 * and hit points to the target with its range and angle, and last the condition bits of both. The
 * chance is handled apart: one function rolls it before those steps, another returns it as a
 * weight for a pick among events. One condition bit is enough for an end, while a start is
 * stricter.
 */
#include "battle/cpu/CpuConditions.h"

#include "base/Random.h"
#include "battle/object/Phase.h"
#include "battle/stage/Team.h"
#include "battle/term/CheckArea.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Tension.h"
#include "battle/unit/WeakPoint.h"
#include "waza/cpu/CpuEvent.h"
#include "waza/move/Waza.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>

namespace
{

using Event = CCpuEvent;
using MoveType = CCpuEventMove::MoveType;

constexpr int kRateAfterPlayerFell = 10; // percent

// The condition bit of each MotionNo; a stun has its own, by the weak point.
constexpr std::uint32_t kMotionBits[MotionNo::Count] = {Event::kStanding,
                                                        Event::kWalking,
                                                        Event::kDashing,
                                                        Event::kJumping,
                                                        Event::kLanding,
                                                        Event::kReeling,
                                                        Event::kKnockedAway,
                                                        Event::kSlammedDown,
                                                        Event::kDown,
                                                        Event::kGettingUp,
                                                        0,
                                                        Event::kEvading,
                                                        Event::kEvading,
                                                        Event::kEvading,
                                                        0,
                                                        Event::kEvading,
                                                        Event::kEvading,
                                                        Event::kGuarding,
                                                        0};

// The table is read by motion number, so its entries must keep the order of MotionNo. Zero means
// that the motion has no bit: CheckConditionAll then skips its motion test, and CheckConditionAny
// finds no motion match.
std::uint32_t GetMotionBit(const CMeka& unit)
{
    if (unit.m_motionNo != MotionNo::Stun)
        return kMotionBits[unit.m_motionNo];
    const CWeakPoint::State state = unit.m_spWeakPoint->GetState();
    if (state == CWeakPoint::State::Held)
        return Event::kStunnedInWeakState1;
    return state == CWeakPoint::State::Broken ? std::uint32_t{Event::kStunnedInWeakState3} : 0;
}

// All bits beside those of the motions that hold for the unit now. A move that starts in this very frame counts, or
// every attack would be over before it began.
std::uint32_t GetStateBits(const CMeka& unit)
{
    const CWeakPoint& weakPoint = *unit.m_spWeakPoint;
    const int amount = weakPoint.GetAmount();
    const CWeakPoint::State state = weakPoint.GetState();
    return (unit.IsInWaza() || unit.m_nPendingWaza >= 0 ? Event::kInMove : Event::kNotInMove) |
           (unit.m_nCancelState == CancelState::Free ? Event::kCanCancel : Event::kCannotCancel) |
           (unit.IsGrounded() ? Event::kOnGround : Event::kInAir) |
           (amount <= 0                  ? Event::kWeakPointEmpty
            : amount < CWeakPoint::kFull ? Event::kWeakPointPartly
                                         : Event::kWeakPointFull) |
           (state == CWeakPoint::State::Held     ? Event::kWeakState1
            : state == CWeakPoint::State::Broken ? Event::kWeakState3
                                                 : Event::kWeakStateOther);
}

// Everything up to kWeakState3, less the motions: a top bit of 0x8 would give 0xF. This needs
// kWeakState3 to stay the highest state bit, or CheckConditionAll ignores those above it.
constexpr std::uint32_t kStateBits = (Event::kWeakState3 * 2 - 1) & ~Event::kMotions;

bool IsInWindow(int value, int low, int high)
{
    return (low == Event::kOpen || value >= low) && (high == Event::kOpen || value <= high);
}

// The limits are percent of the maximum: 450 of 1500 hit points is tested as 30.
bool CheckHp(const CCpuEvent& event, const CMeka& unit)
{
    return IsInWindow(MulDiv(unit.m_combat.hp, 100, unit.m_combat.maxHp), event.minHp, event.maxHp);
}

// The angle has no sign, so a window fits a target on either side of the look alike.
bool CheckAngle(const CCpuEvent& event, const CMeka& unit, const CBattleObject& target)
{
    return IsInWindow(GetRelativeAngle(unit, target), event.minAngle, event.maxAngle);
}

bool CheckRange(const CCpuEvent& event, CMeka& unit, const CBattleObject& target)
{
    return IsInArea(event.range, unit, target);
}

bool CheckEndRange(const CCpuEvent& event, CMeka& unit, const CBattleObject& target)
{
    return IsInArea(event.endRange, unit, target);
}

bool IsRoomForMoreShots(const CMeka& unit, const CMekaWazaGroup& record, int number)
{
    const auto move = record.GetWaza();
    const int limit = move ? move->GetEffectObjectCount() : 0;
    const CAttackResultRecord* results = unit.GetResults().GetRecord(number);
    if (limit < 1 || !results)
        return true;
    // Non-null entries of the move's record use up its room: with a limit of 3, two leave room and
    // three do not.
    return std::ranges::count_if(results->m_touched, [](const CObjectPointer& shot) { return bool(shot); }) < limit;
}

bool CanAttack(const CCpuEventAttack& event, const CMeka& unit)
{
    if (unit.GetPhase().GetPhase() == Phase::Appear || unit.m_nCancelState != CancelState::Free)
        return false;
    const auto record = unit.m_pMekaGroup->GetWaza(event.wazaNumber);
    if (!record || record->wazaNo < 0 || !record->isLoaded || record->requiredExcite > unit.GetExcite())
        return false;
    // Moves of a category other than 0 need kGaugeStock of m_nForce, and exactly that much is
    // enough. A partner is exempt from this, but not from the excite cost above.
    if (record->category != 0 && !unit.IsPartner() && unit.m_nForce < kGaugeStock)
        return false;
    return IsRoomForMoreShots(unit, *record, event.wazaNumber);
}

bool MotionAllows(MoveType type, const CMeka& unit)
{
    const bool goesOnFoot = type == MoveType::Walk || type == MoveType::Dash;
    switch (unit.m_motionNo)
    {
    case MotionNo::Jump:
        // In a jump a roll alone is possible: freely during a move or on the ground, otherwise
        // while air actions are left, so 1 of 2 used allows it and 2 of 2 does not.
        return type == MoveType::Roll &&
               (unit.IsInWaza() || unit.IsGrounded() || unit.m_nAirActions < unit.m_nAirActionMax);
    case MotionNo::Landing:
        return type == MoveType::Stand ? unit.IsPartner() : !goesOnFoot;
    case MotionNo::FrontRolling:
    case MotionNo::BackRolling:
    case MotionNo::BackStep:
    case MotionNo::BackRollingEx:
    case MotionNo::JumpEx:
        // During an evasion Unchanged, Evade and Guard remain possible.
        return type != MoveType::Stand && type != MoveType::Roll && !goesOnFoot;
    case MotionNo::Stun:
        return false;
    default:
        return true;
    }
}

bool CanLeaveMove(const CMeka& unit)
{
    // Ask this just for a unit in a move, since m_pWazaData is read here. A burst cannot be left
    // through its cancel state, but still through CanChainAction.
    const bool isOpen = unit.m_nCancelState == CancelState::Free || unit.m_nCancelState == CancelState::Specials;
    return (isOpen && !unit.m_pWazaData->IsBurst()) || unit.CanChainAction();
}

bool CanMove(const CCpuEventMove& event, const CMeka& unit)
{
    const MoveType type = event.moveType;
    if (!MotionAllows(type, unit))
        return false;
    // These types break into a running move, so they need leave to do so. The others pass here
    // even in the middle of one.
    const bool cutsMove = type == MoveType::Unchanged || type == MoveType::Evade || type == MoveType::Roll;
    if (cutsMove && unit.IsInWaza() && !CanLeaveMove(unit))
        return false;
    const bool needsGround =
        event.jumpType == CCpuEventMove::JumpType::Jump || type == MoveType::Walk || type == MoveType::Dash;
    return !needsGround || unit.IsGrounded() || unit.CanFly();
}

bool CheckUnitState(const CCpuEvent& event, const CMeka& unit)
{
    switch (event.GetDataType())
    {
    case Event::DataType::Attack:
        return CanAttack(static_cast<const CCpuEventAttack&>(event), unit);
    case Event::DataType::Move:
        return CanMove(static_cast<const CCpuEventMove&>(event), unit);
    default:
        return true;
    }
}

// Those whom the player does not aim at keep out of her combo.
bool IsPlayerInCombo()
{
    const CMeka* player = GetPlayerUnit();
    const CBattleObject* target = player ? player->GetTarget() : nullptr;
    if (!target || !target->HasFlag(ObjectFlag::GuardBroken))
        return false;
    return player->IsInWaza() || (GetPartnerUnit() && GetPartnerUnit()->IsInWaza());
}

int SpareFallenPlayer(int chance, const CMeka& unit)
{
    const bool hasFallen = GetPlayerUnit() && GetPlayerUnit()->IsDead();
    // Enemies alone hold back: a chance of 5000 becomes 500.
    return hasFallen && unit.GetSide() == Side::Enemy ? Percent(chance, kRateAfterPlayerFell) : chance;
}

} // namespace

bool IsTargetedByPlayer(const CMeka& unit)
{
    return GetPlayerUnit() && GetPlayerUnit()->GetTarget() == &unit;
}

// A partner has her leader's target, and another one while that has fallen or is out of sight.
CBattleObject* FindEventTarget(const CCpuEvent& event, CMeka& unit)
{
    CBattleObject* target = FindObject(event.target, 0, unit);
    const CMeka* leader = unit.IsPartner() ? unit.m_opPartner.Get() : nullptr;
    // A partner gives up the event's target when it is missing, dead or the one her leader aims
    // at. A unit without a leader gets the found object as it is, dead or null included, so
    // callers must test it.
    return leader && (!target || target->IsDead() || target == leader->GetTarget()) ? unit.GetTarget() : target;
}

bool RollAndCheck(const CCpuEvent& event, CMeka& unit)
{
    // Chances count in ten-thousandths, and nonLockProbability is a percentage of them. At 4000
    // and 50, an enemy whom the player does not aim at attacks with 2000, and with 200 once the
    // player has fallen.
    int chance = event.probability;
    if (event.GetDataType() == Event::DataType::Attack)
    {
        if (!IsTargetedByPlayer(unit))
            chance = IsPlayerInCombo() ? 0 : Percent(chance, event.nonLockProbability);
        chance = SpareFallenPlayer(chance, unit);
    }
    // The roll comes first, so the costlier checks run just for a winner. A chance of 0 never
    // wins, and 10000 always does.
    return Rand() % 10000 < chance && CheckStart(event, unit);
}

int GetAttackWeight(const CCpuEvent& event, const CMeka& unit)
{
    // Under the player's aim the full probability counts; tension, a combo and a fallen player
    // lower the weight of the others.
    if (IsTargetedByPlayer(unit))
        return event.probability;
    int weight = Percent(event.probability, event.nonLockProbability);
    if (unit.GetSide() == Side::Enemy)
        weight = ApplyTensionColumn14(weight, unit.GetCpuLevel());
    return IsPlayerInCombo() ? 0 : SpareFallenPlayer(weight, unit);
}

bool CheckStart(const CCpuEvent& event, CMeka& unit)
{
    if (!CheckUnitState(event, unit) || unit.GetCpuLevel() < event.cpuLevel || !CheckHp(event, unit))
        return false;
    // Even an event with open windows and no conditions cannot start without a target.
    const CBattleObject* target = FindEventTarget(event, unit);
    return target && CheckRange(event, unit, *target) && CheckAngle(event, unit, *target) &&
           CheckConditionAll(event.ownCondition, unit) && CheckConditionAll(event.enemyCondition, *target);
}

bool IsEndConditionMet(const CCpuEvent& event, CMeka& unit)
{
    if (CheckConditionAny(event.endOwnCondition, unit))
        return true;
    const CBattleObject* target = event.endEnemyCondition != 0 ? FindEventTarget(event, unit) : nullptr;
    return target && CheckConditionAny(event.endEnemyCondition, *target);
}

bool IsEnded(const CCpuEvent& event, CMeka& unit)
{
    if (IsEndConditionMet(event, unit))
        return true;
    const CBattleObject* target = FindEventTarget(event, unit);
    // Losing the target does not by itself end a task.
    if (!target)
        return false;
    const int angle = GetRelativeAngle(unit, *target);
    // The end angles bound the span in which the task goes on, endMaxAngle from below and
    // endMinAngle from above: with 30 and 120 it ends at 29 or 121, but not at 30 or 120.
    return CheckEndRange(event, unit, *target) || (event.endMinAngle != Event::kOpen && angle > event.endMinAngle) ||
           (event.endMaxAngle != Event::kOpen && angle < event.endMaxAngle);
}

bool CheckConditionAll(std::uint32_t bits, const CBattleObject& object)
{
    const CMeka* unit = GetActingUnit(object);
    if (!unit)
        return true;
    const std::uint32_t motion = GetMotionBit(*unit);
    // Motion bits are alternatives, as a unit has one motion at a time; the remaining bits must
    // all hold. Asked for kStanding, kWalking and kOnGround, a unit walking on the ground fits,
    // and one walking in the air does not.
    if ((bits & Event::kMotions) != 0 && motion != 0 && (bits & motion) == 0)
        return false;
    return (bits & kStateBits & ~GetStateBits(*unit)) == 0;
}

bool CheckConditionAny(std::uint32_t bits, const CBattleObject& object)
{
    const CMeka* unit = GetActingUnit(object);
    if (!unit)
        return false;
    // Whatever ends at an evasion goes on through an emergency one.
    if ((bits & GetMotionBit(*unit)) != 0)
        return unit->m_motionNo != MotionNo::BackRollingEx && unit->m_motionNo != MotionNo::JumpEx;
    // Reached when no motion matched. A match above decides alone, so during an emergency evasion
    // that was asked for, even a state bit that holds does not count.
    return (bits & GetStateBits(*unit)) != 0;
}

int GetRelativeAngle(const CMeka& unit, const CBattleObject& target)
{
    const int toTarget = ToWhole(GetAngle(unit.m_nX, unit.m_nY, target.m_nX, target.m_nY));
    // Wrapped first, then folded to the shorter way round: looking at 350 with the target at 10
    // gives 340 and so 20.
    const int between = Wrap(ToWhole(unit.GetDirection()) - toTarget, 360);
    return std::min(between, 360 - between);
}
