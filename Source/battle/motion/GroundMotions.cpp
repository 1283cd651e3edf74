/*
 * Drives a unit while it stands, walks or dashes. Each motion keeps a substate, which tries to
 * start a move of the unit group and falls back to a looping clip or a plain timed phase if there
 * is none. The update methods turn stick, computer or script input into a new substate or a
 * requested motion, and OnMoveEnd picks what follows a finished move. During an attack the
 * substates start no moves of their own and the common reset is held back, so OnMoveEnd stops the
 * attack before it resumes anything.
 */
#include "battle/motion/GroundMotions.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/object/AimTarget.h"
#include "battle/object/VectorManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "dressup/model/DressUpUnit.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>
#include <utility>

namespace
{
constexpr int kStandDeceleration = 102; // a tenth of a pixel
constexpr int kStandTurnSpeed = 50 * kFixedOne;
constexpr int kGetUpFrames = 3;

constexpr int kPlainFrames = 10;     // that a dash takes to start or stop without a move for it
constexpr int kFloatingFrames = 100; // after which a dash in the air begins to sink

// A heroine's pace outside a fight.
constexpr int kStrollRate = 160;
constexpr int kStrollLimit = 12;
constexpr int kHurryFactor = 3;

bool HoldsGuard(const CMeka& unit)
{
    return (unit.m_input.held & UnitButton::Guard) != 0;
}

bool IsStrolling()
{
    return g_battleMode == BattleMode::FreeAction;
}

// It shows the clips of its state, not those of a move or of flying.
bool ShowsOwnClips(const CMeka& unit)
{
    return !unit.IsInWaza() && unit.m_nFlyHeight == 0;
}
} // namespace

void CMotionStand::Enter()
{
    ClearClip();
    m_nFrame = 0;
    m_lpMeka->SetChargeState(ChargeState::Released);
    m_lpMeka->m_nHitRepeat = 0;
    Reset();
    // A substate chosen in advance wins over getting up, and the exchange sets it back to -1 so
    // that it serves for one entry only.
    if (m_nNextSubState >= 0)
        SetSubState(std::exchange(m_nNextSubState, -1));
    else
        SetSubState(m_nAfterKnockAway >= 0 ? GetUp : IdleMove);
    m_lpMeka->m_motionNo = kNo;
}

void CMotionStand::Reset()
{
    if (!m_lpMeka->IsInWaza())
    {
        CMotion::Reset();
        GetVectors().m_key.SetDeceleration(kStandDeceleration);
        m_lpMeka->m_vectors.rates[VectorRate::Mass] = 100;
        m_lpMeka->m_vectors.direction.speed = kStandTurnSpeed;
    }
    // In the air the inertia is kept, so a unit that comes to stand there goes on drifting.
    if (m_lpMeka->IsGrounded())
        m_lpMeka->m_nInertia = 0;
}

void CMotionStand::SetSubState(int subState)
{
    // A number out of range changes nothing; the current substate goes on.
    if (subState < IdleMove || subState > AfterRecoil)
        return;
    m_nSubState = subState;
    switch (subState)
    {
    case IdleMove:
        // During an attack the substate is recorded but no move is started. Otherwise a group
        // without a standing move drops to Loop, which needs none.
        if (!m_lpMeka->IsInWaza() && !StartMotionMove(MotionSlot::Stand))
            SetSubState(Loop);
        break;
    case Loop:
        QueueStop();
        m_bLoop = true;
        PlayClip(ClipKind::Stand, -1);
        break;
    case GetUp:
        PlayClip(ClipKind::GettingUp, kGetUpFrames);
        // Used up here, or the next Enter would make the unit get up again.
        m_nAfterKnockAway = -1;
        break;
    default:
        // Without an ending move the unit goes to IdleMove, and from there to Loop if that move is
        // missing as well.
        if (!StartMotionMove(subState == AfterGuard ? MotionSlot::GuardEnd : MotionSlot::RecoilEnd))
            SetSubState(IdleMove);
    }
}

void CMotionStand::Animate()
{
    if (m_nSubState == Loop)
    {
        AdvanceClip();
    }
    else if (m_nSubState == GetUp && AdvanceClip())
    {
        m_nFrame = 0;
        SetSubState(IdleMove);
    }
}

void CMotionStand::UpdatePlayer()
{
    CMeka& unit = *m_lpMeka;
    Animate();
    // In the air only a unit that can fly may dash. The request is made before jump, guard and
    // commands are looked at, so theirs come after it.
    if ((unit.IsGrounded() || unit.CanFly()) && unit.IsStickSideways())
        unit.m_nRequestedMotion = MotionNo::Dash;
    CheckJumpOrFly();
    CheckGuardInput();
    if (!unit.IsInWaza())
        unit.SnapFacing();
    unit.ChooseCommand();
}

void CMotionStand::OnMoveEnd()
{
    CMeka& unit = *m_lpMeka;
    StopWaza();
    // Changing to Stand again restarts the idle move, which is how it repeats. A script-driven
    // unit takes this path whatever its control type; a negative number from the other cases
    // starts nothing and queues a stop.
    int next = MotionNo::Stand;
    if (!unit.IsScriptDriven() && unit.m_nControlType == ControlType::Unset)
        next = MotionNo::None;
    else if (!unit.IsScriptDriven() && unit.m_nControlType == ControlType::Computer && unit.m_pCpu)
        next = unit.m_pCpu->GetNextMotion();

    if (next >= 0)
        unit.ChangeMotion(next);
    else
        QueueStop();
}

void CMotionStand::GetDisplayClip(DisplayClip& clip)
{
    if (!ShowsOwnClips(*m_lpMeka))
        return;
    if (m_nSubState == Loop)
        ShowClip(clip, m_lpMeka->IsGrounded() ? ClipKind::Stand : GetAirClip());
    else if (m_nSubState == GetUp)
        ShowClip(clip, ClipKind::GettingUp);
}

CMotionWalk::CMotionWalk(CMeka& unit) : CMotion(unit), m_bFixedWalk(unit.HasMekaFlag(MekaFlag::FixedWalk))
{
    // Without the fixed walk, either step may come first. With it the toggle is never flipped, so
    // the same step repeats.
    if (!m_bFixedWalk)
        m_nWalkToggle = Rand() % 2;
}

void CMotionWalk::Enter()
{
    CMeka& unit = *m_lpMeka;
    ClearClip();
    unit.SetChargeState(ChargeState::Released);
    Reset();
    AimKeyVector();
    unit.m_vectors.direction.SetSpeed(kUnlimitedTurn);
    if (!unit.IsInWaza())
        SetSubState(Move);
    unit.m_motionNo = kNo;
}

void CMotionWalk::Reset()
{
    if (!m_lpMeka->IsInWaza())
        CMotion::Reset();
}

void CMotionWalk::SetSubState(int subState)
{
    // A request for Move whose step cannot be started ends in Loop, as does any other number.
    m_nSubState = subState == Move && StartStep() ? Move : Loop;
    if (m_nSubState == Move)
        return;
    m_bLoop = true;
    QueueStop();
    PlayClip(ClipKind::Walk, -1);
}

// The two steps take turns.
bool CMotionWalk::StartStep()
{
    const int step = m_nWalkToggle;
    // Flipped before the step is started, so the turn passes on even if that fails: 0 now means 1
    // next time.
    if (!m_bFixedWalk)
        m_nWalkToggle = 1 - step;
    // Key -1 takes the step from the motion slots, any other key from the group's walk table. A
    // key without an entry there returns false, and the walk falls back to its clip.
    if (m_lpMeka->m_nAnimKey == -1)
        return StartMotionMove(MotionSlot::Walk1 + step);
    const MekaWalkMotion* walk = m_lpMeka->m_pMekaGroup->GetWalkMotion(m_lpMeka->m_nAnimKey);
    return walk != nullptr && QueueMove(walk->group, walk->waza[step]);
}

void CMotionWalk::UpdatePlayer()
{
    if (m_nSubState == Loop)
        AdvanceClip();
    if (m_lpMeka->HasMoveInput())
        m_lpMeka->TurnToSide(m_lpMeka->GetStick());
    else
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
}

void CMotionWalk::UpdateCpu()
{
    if (m_nSubState == Loop)
        AdvanceClip();
    if (IsStopRequested())
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
}

void CMotionWalk::ApplyMoveSpeed(int degrees)
{
    m_lpMeka->SetKeyMove(m_lpMeka->GetMotionSpeed(kNo), degrees);
}

void CMotionWalk::OnMoveEnd()
{
    StopWaza();
    // Changing to the same motion runs Enter again, and that starts the next step.
    if (!m_lpMeka->IsScriptDriven() && m_lpMeka->m_nControlType == ControlType::Unset)
        QueueStop();
    else
        m_lpMeka->ChangeMotion(kNo);
}

void CMotionWalk::GetDisplayClip(DisplayClip& clip)
{
    if (m_nSubState == Loop)
        ShowClip(clip, ClipKind::Walk);
}

void CMotionDash::Enter()
{
    m_bDashing = true;
    AimKeyVector();
    Reset();
    SetSubState(Start);
    m_lpMeka->m_motionNo = kNo;
}

void CMotionDash::Reset()
{
    if (!m_lpMeka->IsInWaza())
        CMotion::Reset();
}

void CMotionDash::SetSubState(int subState)
{
    m_nSubState = subState;
    // The count starts anew with each substate, so the plain phases and the player's floating time
    // are measured from here.
    m_nFrame = 0;
    if (m_lpMeka->IsInWaza())
        return;
    BeginSubState();
    // The substate is read again because BeginSubState may have replaced it, for example Start by
    // PlainStart. Both of a pair lead to the same charge state, so setting it twice does no harm.
    if (m_nSubState == PlainStart || m_nSubState == Start)
        m_lpMeka->SetChargeState(ChargeState::Charging);
    else if (m_nSubState == PlainStop || m_nSubState == Stop)
        m_lpMeka->SetChargeState(ChargeState::Released);
}

void CMotionDash::BeginSubState()
{
    CMeka& unit = *m_lpMeka;
    switch (m_nSubState)
    {
    case PlainStart:
        QueueStop();
        unit.m_nInertia = 0;
        break;
    case Start:
        AimKeyVector();
        if (StartMotionMove(MotionSlot::DashStart))
            unit.m_nInertia = 0;
        else
            SetSubState(PlainStart);
        break;
    case PlainRun:
    case FreeRun:
        StartRunClip(m_nSubState == PlainRun);
        break;
    case Forward:
    case Backward:
        if (!StartMotionMove(m_nSubState == Forward ? MotionSlot::Dash : MotionSlot::BackDash))
            SetSubState(PlainRun);
        break;
    case PlainStop:
        QueueStop();
        break;
    case Stop:
        // Undoes the halved gravity that CheckGravity gives to a long dash in the air.
        unit.m_vectors.rates[VectorRate::Mass] = 100;
        GetVectors().m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
        // The faster the unit, the harder it brakes in the air: a MoveSpeed of 100 gives 500, and
        // 500/1000 of kFixedOne is half a pixel.
        if (!unit.IsGrounded())
            GetVectors().m_key.SetDeceleration(
                MulDiv(Percent(unit.GetStatusParam(StatusParam::MoveSpeed), 500), kFixedOne, 1000));
        if (!StartMotionMove(MotionSlot::DashEnd))
            SetSubState(PlainStop);
        break;
    }
}

void CMotionDash::StartRunClip(bool keepsUnarmed)
{
    // The computer may back away from what it looks at.
    const bool looksAhead = m_lpMeka->IsScriptDriven() || m_lpMeka->IsManuallyControlled();
    m_lpMeka->TurnToSide(ToWhole(m_lpMeka->GetAim(looksAhead ? Aim::General : Aim::Attack).m_nAngle), true);
    m_lpMeka->m_vectors.direction.speed = kUnlimitedTurn;
    QueueStop();

    // FreeRun takes the Unarmed flag off just while the clip is started. The saved flags are
    // written back whole, so any change PlayClip made to them would be lost.
    std::uint32_t& flags = m_lpMeka->GetRecord().m_nFlags;
    const std::uint32_t before = flags;
    if (!keepsUnarmed)
        flags &= ~UnitFlag::Unarmed;
    PlayClip(ClipKind::Run, -1);
    flags = before;
}

void CMotionDash::CheckStartDone()
{
    // A script does not wait. Otherwise the run begins once the count reaches 11.
    if (m_lpMeka->IsScriptDriven() || m_nFrame > kPlainFrames)
        SetSubState(Forward);
}

bool CMotionDash::CheckRestart()
{
    if (!m_lpMeka->IsStickSideways())
        return false;
    SetSubState(Start);
    return true;
}

void CMotionDash::CheckRelease()
{
    if (m_lpMeka->IsStickSideways())
        return;
    // SetSubState would start no stopping move during an attack, so standing is requested instead.
    if (m_lpMeka->IsInWaza())
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
    else
        SetSubState(Stop);
}

// It has backed away from its target, and now runs towards it.
void CMotionDash::CheckForward(int degrees)
{
    // Above 179 degrees means right. With the target to the right, 270 matches and the unit turns
    // to Forward, while 90 does not and it keeps backing away.
    if (m_nSubState == Backward && m_lpMeka->GetTarget() != nullptr &&
        (degrees > 179) == IsFacingRight(m_lpMeka->GetAim(Aim::Attack).m_nAngle))
        SetSubState(Forward);
}

void CMotionDash::CheckGravity(int frames)
{
    // Tested for equality, so it acts in the single frame in which the count is 100. From then on
    // the unit sinks at half the usual gravity until Stop restores it.
    if (frames != kFloatingFrames || m_lpMeka->IsInWaza())
        return;
    m_lpMeka->m_vectors.rates[VectorRate::Mass] = 100;
    GetVectors().m_gravity.m_nGravity = CVectorGravity::kUsualGravity / 2;
}

void CMotionDash::FaceAim()
{
    m_lpMeka->m_facing.sprite.base = GetFacingSide(m_lpMeka->GetAim(Aim::General).m_nAngle);
}

void CMotionDash::SteerByPlayer()
{
    const int stick = m_lpMeka->GetStick();
    switch (m_nSubState)
    {
    case PlainStart:
        CheckStartDone();
        CheckRelease();
        break;
    case Start:
    case Forward:
    case Backward:
        CheckGravity(m_nFrame);
        // Goes before CheckForward: once this has moved on to Stop, the substate is no longer
        // Backward and the dash is not revived.
        CheckRelease();
        CheckForward(stick);
        break;
    case PlainRun:
        AdvanceClip();
        CheckGravity(m_nFrame);
        // In free action, holding guard switches to FreeRun and letting go leads back to Forward.
        // The release check comes afterwards, so a stick that is not sideways still ends the run.
        if (IsStrolling() && stick >= 0 && HoldsGuard(*m_lpMeka))
            SetSubState(FreeRun);
        CheckRelease();
        FaceAimWhileRunning();
        break;
    case PlainStop:
        // A restart comes first, so pushing the stick sideways again during the stop resumes the
        // dash instead of standing.
        if (!CheckRestart() && m_nFrame > kPlainFrames)
            m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
        break;
    case Stop:
        CheckRestart();
        break;
    case FreeRun:
        AdvanceClip();
        if (IsStrolling() && !HoldsGuard(*m_lpMeka))
            SetSubState(Forward);
        CheckRelease();
        FaceAimWhileRunning();
        break;
    }
}

// Straight up and straight down are no side to face.
void CMotionDash::FaceAimWhileRunning()
{
    if (m_lpMeka->IsStickSideways())
        FaceAim();
}

void CMotionDash::UpdatePlayer()
{
    CMeka& unit = *m_lpMeka;
    m_bDashing = true;
    if (IsStrolling() && unit.IsHeroine())
        unit.TakeOffWeapon();
    SteerByPlayer();
    if (!IsStrolling())
    {
        CheckGuardInput();
        CheckJumpOrFly();
        // Written after the guard and jump checks, so it replaces a motion they requested: a unit
        // that cannot fly must not go on dashing in the air.
        if (!unit.IsGrounded() && !unit.CanFly())
            unit.m_nRequestedMotion = MotionNo::Stand;
    }
    unit.ChooseCommand();
}

void CMotionDash::UpdateCpu()
{
    CMeka& unit = *m_lpMeka;
    if (m_nSubState == PlainStart)
    {
        CheckStartDone();
    }
    else if (m_nSubState == PlainStop)
    {
        if (m_nFrame > kPlainFrames)
            unit.m_nRequestedMotion = MotionNo::Stand;
    }
    else if (m_nSubState <= Backward)
    {
        if (m_nSubState == PlainRun)
            AdvanceClip();
        // Counts the frames in the air, not those of the substate as for the player, so a change
        // of substate does not put off the sinking.
        CheckGravity(unit.m_nAirFrames);
        CheckForward(ToDegrees(unit.GetAim(Aim::General).m_nAngle));
    }
    CheckStopRequest();
}

void CMotionDash::UpdateScripted()
{
    // Scripts skip the waiting: PlainStart ends at the first update, PlainStop asks to stand at
    // once, and FreeRun is turned into Forward.
    if (m_nSubState == PlainStart)
        CheckStartDone();
    else if (m_nSubState == PlainRun)
        AdvanceClip();
    else if (m_nSubState == PlainStop)
        m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
    else if (m_nSubState == FreeRun)
        SetSubState(Forward);
    CheckStopRequest();
}

void CMotionDash::CheckStopRequest()
{
    // The request stands until the unit does; stopping anew in every frame would never get there.
    if (IsStopRequested() && m_nSubState != Stop && m_nSubState != PlainStop)
        SetSubState(Stop);
}

void CMotionDash::ApplyMoveSpeed(int degrees)
{
    CMeka& unit = *m_lpMeka;
    if (!m_bDashing)
        return;
    // As long as the jump vector still has speed, the dash adds no movement of its own.
    if (!unit.IsGrounded() && GetVectors().m_jump.m_nSpeed > 0)
    {
        GetVectors().m_key.Reset();
        return;
    }

    int speed = unit.GetMotionSpeed(kNo);
    // The limit applies before the hurry factor. A speed of 5 becomes 8, or 24 with guard held; 10
    // becomes 16, is cut to 12, and gives 36 with guard.
    if (IsStrolling() && unit.IsHeroine())
        speed = std::min(Percent(speed, kStrollRate), kStrollLimit) * (HoldsGuard(unit) ? kHurryFactor : 1);
    // While stopping, the unit keeps half its speed on the ground. In the air no new key move is
    // set, which leaves the vector to the deceleration chosen in Stop.
    if (m_nSubState != PlainStop && m_nSubState != Stop)
        unit.SetKeyMove(speed, degrees);
    else if (unit.IsGrounded())
        unit.SetKeyMove(speed / 2, degrees);
}

void CMotionDash::OnMoveEnd()
{
    if (m_lpMeka->IsInWaza())
    {
        // The attack must be stopped first, since Reset and SetSubState hold back while the unit
        // is in a waza. Then held guard wins, a stop goes on as a stop, and any other substate
        // resumes as Forward unless it was Backward.
        StopWaza();
        Reset();
        if (HoldsGuard(*m_lpMeka))
            m_lpMeka->ChangeMotion(MotionNo::Guard);
        else if (m_nSubState == PlainStop || m_nSubState == Stop)
            SetSubState(Stop);
        else
            SetSubState(m_nSubState == Backward ? Backward : Forward);
    }
    else if (m_nSubState == Start)
    {
        SetSubState(Forward);
    }
    else if (m_nSubState == Forward || m_nSubState == Backward || m_nSubState == FreeRun)
    {
        // PlainStart, PlainRun and PlainStop have no branch here, as they run without a move and
        // end by frame count or input.
        SetSubState(Stop);
    }
    else if (m_nSubState == Stop)
    {
        m_lpMeka->ChangeMotion(MotionNo::Stand);
    }
}

void CMotionDash::GetDisplayClip(DisplayClip& clip)
{
    const bool isPlain =
        m_nSubState == PlainStart || m_nSubState == PlainRun || m_nSubState == PlainStop || m_nSubState == FreeRun;
    // On the ground the clip passed in is left untouched.
    if (isPlain && ShowsOwnClips(*m_lpMeka) && !m_lpMeka->IsGrounded())
        ShowClip(clip, GetAirClip());
}
