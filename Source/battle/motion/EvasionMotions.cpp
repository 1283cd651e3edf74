/*
 * Runs the evasions as motions on one shared base. Enter cuts a running attack short, lets the
 * derived class prepare, resets the vectors and starts the move of the class's slot, and OnMoveEnd
 * cleans up and returns the unit to standing. Meanwhile UpdatePlayer admits guard and commands by
 * the move's dodge windows. Derived classes replace single steps through the virtual hooks. The
 * search dash ignores the windows and has its own vector: AimDash gives it the direction,
 * ApplyMoveSpeed the speed and braking.
 */
#include "battle/motion/EvasionMotions.h"

#include "battle/cpu/Cpu.h"
#include "battle/object/InputHistory.h"
#include "battle/object/VectorManager.h"
#include "battle/unit/Meka.h"
#include "game/party/SkillEffect.h"
#include "waza/unit/MekaMotion.h"

#include <algorithm>

namespace
{

constexpr int kKeyDeceleration = 102; // a tenth of a pixel
constexpr int kWeightless = -100;     // as the mass rate
constexpr int kSearchDashBraking = 300;
constexpr int kLeastSearchDashBraking = 50;

// The dodge windows of a move.
constexpr int kGuardWindow = 0;
constexpr int kAttackWindow = 1;

} // namespace

CMotionEvasion::CMotionEvasion(CMeka& unit, int motionNo, int motionSlot)
    : CMotion(unit), m_motionNo(motionNo), m_motionSlot(motionSlot)
{
}

void CMotionEvasion::Enter()
{
    CMeka& unit = *m_lpMeka;
    m_bFirst = true;
    // This comes before Reset, which leaves the vectors alone as long as the unit is in a waza.
    if (unit.IsInWaza())
        CancelAttack();
    unit.SetCancelState(CancelState::Free);
    unit.m_nStunFrames = 0;
    Prepare();
    Reset();
    if (!unit.IsGrounded())
        ++unit.m_nAirActions;
    m_nFrame = 0;
    m_hasMove = StartMotionMove(m_motionSlot);
    unit.m_motionNo = m_motionNo;
}

void CMotionEvasion::CancelAttack()
{
    m_lpMeka->PlayEvasionCancelEffect();
    StopWaza();
    PayStock();
}

void CMotionEvasion::Reset()
{
    if (!m_lpMeka->IsInWaza())
    {
        CMotion::Reset();
        GetVectors().m_key.SetDeceleration(kKeyDeceleration);
        ResetVectors();
    }
    m_lpMeka->m_nInertia = 0;
}

void CMotionEvasion::ResetVectors()
{
    if (!m_lpMeka->IsGrounded())
    {
        StopFalling();
        GetVectors().m_recoil.Reset();
    }
    GetVectors().m_jump.Reset();
}

void CMotionEvasion::StopFalling()
{
    GetVectors().m_gravity.SetVelocityY(0);
    m_lpMeka->m_vectors.rates[VectorRate::Mass] = kWeightless;
}

// A unit group without the move is through with it at once.
void CMotionEvasion::Update()
{
    if (m_hasMove || m_lpMeka->IsInWaza())
        CMotion::Update();
    else
        OnMoveEnd();
}

void CMotionEvasion::UpdatePlayer()
{
    AcceptInput(kAttackWindow);
}

void CMotionEvasion::AcceptInput(int attackWindow)
{
    // Set before the two checks, so a request that they make comes later and is not overwritten by
    // this one.
    if (m_lpMeka->IsInWaza())
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
    if (IsWindowOpen(kGuardWindow))
        CheckGuardInput();
    if (IsWindowOpen(attackWindow))
        m_lpMeka->ChooseCommand();
}

bool CMotionEvasion::IsWindowOpen(int window) const
{
    // A negative value means closed; 0 already counts as open.
    return m_lpMeka->m_combat.dodgeWindows[window] >= 0;
}

void CMotionEvasion::OnMoveEnd()
{
    CleanUp();
    StopWaza();
    m_lpMeka->ChangeMotion(MotionNo::Stand);
    if (m_motionNo != MotionNo::SearchDash && m_lpMeka->m_pCpu)
        m_lpMeka->m_pCpu->QueryMoveWork();
}

CMotionFrontRolling::CMotionFrontRolling(CMeka& unit) : CMotionEvasion(unit, kNo, MotionSlot::FrontRolling) {}

CMotionBackRolling::CMotionBackRolling(CMeka& unit) : CMotionEvasion(unit, kNo, MotionSlot::BackRolling) {}

void CMotionBackRolling::CancelAttack()
{
    PayEvasionCancel();
    PayStock();
}

CMotionBackStep::CMotionBackStep(CMeka& unit) : CMotionEvasion(unit, kNo, MotionSlot::BackStep) {}

void CMotionBackStep::UpdatePlayer()
{
    const ObjectInput& input = m_lpMeka->m_input;
    // The attack window is not consulted, so no command is chosen during the step. Guard takes a
    // new press, while a direction need only be held to turn it into an evasion.
    if (!IsWindowOpen(kGuardWindow) || (input.pressed & UnitButton::Guard) == 0)
        return;
    if (input.held & (BattleButton::Left | BattleButton::Right))
        m_lpMeka->RequestEvasion(EvasionInput::GuardWithDirection);
    else
        m_lpMeka->RequestGuard();
}

CMotionBackRollingEx::CMotionBackRollingEx(CMeka& unit) : CMotionEvasion(unit, kNo, MotionSlot::BackRollingEx) {}

CMotionJumpEx::CMotionJumpEx(CMeka& unit) : CMotionEvasion(unit, kNo, MotionSlot::JumpEx) {}

void CMotionJumpEx::CancelAttack()
{
    m_lpMeka->PlayEvasionCancelEffect();
    StopWaza();
}

void CMotionJumpEx::ResetVectors()
{
    if (!m_lpMeka->IsGrounded())
        StopFalling();
}

void CMotionJumpEx::UpdatePlayer()
{
    // The guard window is passed as the attack window too, so commands open and close together
    // with guard.
    AcceptInput(kGuardWindow);
}

CMotionSearchDash::CMotionSearchDash(CMeka& unit) : CMotionEvasion(unit, kNo, MotionSlot::SearchDash) {}

void CMotionSearchDash::Prepare()
{
    if (m_lpMeka->m_vectors.postMoveInertia.isOn)
        m_lpMeka->RestoreMoveValues();
    AimKeyVector();
    GetVectors().m_searchDash.Reset();
    GetVectors().m_recoil.Reset();
}

void CMotionSearchDash::ResetVectors()
{
    AimDash();
    if (!m_lpMeka->IsGrounded())
    {
        StopFalling();
        GetVectors().Slide(100);
    }
    GetVectors().m_jump.Reset();
}

void CMotionSearchDash::AimDash()
{
    const CMeka& unit = *m_lpMeka;
    CVectorKey& dash = GetVectors().m_searchDash;
    const CBattleObject* target = unit.IsGrounded() ? nullptr : unit.GetTarget();
    // On the ground, or without a target, the dash goes level along the facing. The vector gets
    // its own speed back, since ApplyMoveSpeed sets that separately.
    if (!target)
        return dash.Set(dash.m_nSpeed, unit.GetDirection(), 0);
    // The angle becomes a side and a tilt from the horizontal. At 60 degrees the dash goes left
    // with a tilt of 90 - 60 = 30, at 300 right with 300 - 270 = 30; 90 and 270 are level.
    const int way = ToDegrees(GetAngle(unit.m_nX, unit.m_nY, target->m_nX, target->m_nY));
    if (way < 180)
        dash.Set(dash.m_nSpeed, kFaceLeft, ToFixed(90 - way));
    else
        dash.Set(dash.m_nSpeed, kFaceRight, ToFixed(way - 270));
}

void CMotionSearchDash::UpdatePlayer()
{
    if (m_lpMeka->IsInWaza())
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
    m_lpMeka->ChooseCommand();
}

void CMotionSearchDash::UpdateCpu()
{
    if (IsStopRequested())
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
}

void CMotionSearchDash::ApplyMoveSpeed(int)
{
    const CMeka& unit = *m_lpMeka;
    int speed = ToFixed(unit.GetMotionSpeed(kNo));
    // Braking follows the move speed rate, then shrinks with a heroine's glide skill. At a rate of
    // 100 and a skill of 30 it is 300, then 210. A skill of 90 would give 30, which is raised to
    // 50; one above 100 counts as 100.
    int braking = Percent(kSearchDashBraking, unit.GetMoveSpeedRate());
    if (unit.IsHeroine())
        speed = Percent(speed, 100 + unit.GetSkill(unit.IsGrounded() ? SkillEffect::SearchDashSpeed
                                                                     : SkillEffect::AirSearchDashSpeed));
    if (unit.IsHeroine() && unit.GetHeroine() >= 0)
        braking = std::max(Percent(braking, std::max(100 - unit.GetSkill(SkillEffect::SearchDashGlide), 0)),
                           kLeastSearchDashBraking);
    CVectorKey& dash = GetVectors().m_searchDash;
    dash.m_nSpeed = speed;
    dash.SetDeceleration(braking);
    // The speed was written straight into the field, so the vector must be recalculated to take it
    // up.
    dash.Recalc();
}

void CMotionSearchDash::CleanUp()
{
    EndEvasion();
    // The unit is about to stand, and this vector would still hold the dash speed.
    GetVectors().m_searchDash.Reset();
}

std::unique_ptr<CMotion> CreateEvasionMotion(int motion, CMeka& unit)
{
    switch (motion)
    {
    case MotionNo::FrontRolling:
        return std::make_unique<CMotionFrontRolling>(unit);
    case MotionNo::BackRolling:
        return std::make_unique<CMotionBackRolling>(unit);
    case MotionNo::BackStep:
        return std::make_unique<CMotionBackStep>(unit);
    case MotionNo::SearchDash:
        return std::make_unique<CMotionSearchDash>(unit);
    case MotionNo::BackRollingEx:
        return std::make_unique<CMotionBackRollingEx>(unit);
    default:
        // Any number not listed above ends up here, so the caller must pass evasion numbers only.
        return std::make_unique<CMotionJumpEx>(unit);
    }
}
