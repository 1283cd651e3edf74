/*
 * Carries a unit through what a hit does to it: reeling, flying off, or standing dazed while its
 * weak point holds. Each Enter first tries a move of the unit; where there is none, the reel and
 * the flight fall back to a standard clip. Update then watches the stun frames, the weak point and
 * the ground, and ends the reaction by writing m_nRequestedMotion. A reel leads to Slam, Stun or
 * Stand, a flight to Stand or Down, and a daze to Slam, WakeUp or Stand.
 */
#include "battle/motion/ReactionMotions.h"

#include "battle/cpu/Cpu.h"
#include "battle/motion/GroundMotions.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/WeakPoint.h"
#include "game/party/BattleStatistics.h"
#include "waza/unit/MekaMotion.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace
{
constexpr int kRecoilClipSteps = 5;
constexpr int kCollapseSpeed = 2 * kFixedOne; // at which a dead unit stops reeling and falls
constexpr int kFlightSteps = 24;
constexpr int kUpwardSteps = 60;
constexpr int kSpinSpeed = 12;   // degrees a frame
constexpr int kEscapeRepeat = 2; // repeated attacks after which an enemy can recover in the air

// The hit takes the unit away from whoever has steered it.
void Interrupt(CMeka& unit, int supportKind)
{
    unit.CallPartner(supportKind, -1);
    if (unit.m_pCpu)
        unit.m_pCpu->Reset();
}

// Hundredths of a pixel.
int ToHundredths(int fixed)
{
    return MulDiv(fixed, 100, kFixedOne);
}

int GetDownwardPose(const Vector3& velocity)
{
    // An angle in the half between 90 and 270 degrees is mirrored into the other half, so the body
    // never shows that part of the turn: 120 becomes 60.
    const int angle = WrapAngle(FixedAtan2(velocity.x, -velocity.y));
    return ToWhole(angle) > 90 && ToWhole(angle) < 270 ? WrapAngle(kHalfTurn - angle) : angle;
}
} // namespace

int GetDiagonalPose(int frames, int velocityY)
{
    constexpr int kSpan = 400;     // hundredths of a pixel a frame, over which it turns a quarter
    constexpr int kQuarter = 9000; // hundredths of a degree

    // The pose turns from 0 to 180 degrees as the rise becomes a fall, but the frame limits hold
    // it back early in the flight. At frame 12, rising 2 pixels a frame gives 9000 * 200 / 400 =
    // 4500 hundredths, or 45 degrees; at frame 18, falling at 2 gives 135. Before frame 16 it
    // cannot pass 90.
    if (frames < 10 || ToWhole(velocityY) > 4)
        return 0;
    if (frames < 16 || velocityY >= kFixedOne / 2)
        return MulDiv(kQuarter * std::clamp(kSpan - ToHundredths(velocityY), 0, kSpan) / kSpan, kFixedOne, 100);
    if (frames < 20 || ToWhole(velocityY) > -4)
        return MulDiv(kQuarter + kQuarter * std::clamp(-ToHundredths(velocityY), 0, kSpan) / kSpan, kFixedOne, 100);
    return kHalfTurn;
}

int GetSidewaysPose(int frames, int velocityX)
{
    constexpr int kSpan = 200;

    if (frames <= 19 || ToWhole(velocityX) > 2)
        return 0;
    // At 1 pixel a frame this is 90 * 100 / 200 = 45 degrees; zero or negative speed gives the
    // full 90.
    return ToFixed(90 * std::clamp(kSpan - ToHundredths(velocityX), 0, kSpan) / kSpan);
}

void CMotionNokezori::Enter()
{
    CMeka& unit = *m_lpMeka;
    // Recover compares against this copy, so a stun that is over in the first Update still counts
    // as one that has just ended.
    m_nSavedStun = unit.m_nStunFrames;
    CVectorManager& vectors = GetVectors();
    vectors.m_key.Reset();
    vectors.m_jump.Reset();
    vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
    LoseControl();
    Reset();
    SetSubState(Move);
    unit.m_motionNo = kNo;
    unit.CountStatistic(&ATTACKRESULT::recoils);
    Interrupt(unit, SupportKind::Recoil);
}

void CMotionNokezori::Reset()
{
    CMotion::Reset();
    StopTurning();
}

void CMotionNokezori::SetSubState(int subState)
{
    // Move is kept only if the move has really started; otherwise the clip below takes its place.
    m_nSubState = subState == Move && StartMotionMove(MotionSlot::Recoil) ? Move : Clip;
    if (m_nSubState == Move)
        return;
    QueueStop();
    LoadClipKeys(ClipKind::Recoil);
    RunClip(1, -1, kRecoilClipSteps);
}

void CMotionNokezori::Update()
{
    CMeka& unit = *m_lpMeka;
    TakeClipTime();
    if (unit.m_nStunFrames < 1)
        Recover();
    // Stored after Recover, which therefore sees the value of the frame before and can tell the
    // frame in which the stun ran out.
    m_nSavedStun = unit.m_nStunFrames;
    // Comes last so that it overrides whatever Recover has just requested.
    if (unit.m_spWeakPoint->IsOver())
        unit.m_nRequestedMotion = MotionNo::Slam;
}

void CMotionNokezori::Recover()
{
    CMeka& unit = *m_lpMeka;
    CVectorNokezori& recoil = GetVectors().m_recoil;
    if (m_nSavedStun > 0 || unit.IsDead())
        recoil.SetMinDeceleration();

    if (unit.IsDead())
    {
        recoil.m_nTargetSpeed = 0;
        // A dead unit keeps reeling, braked towards zero, until it is down to 2 pixels a frame;
        // only then does it fall.
        if (recoil.m_nSpeed > kCollapseSpeed)
            return;
        recoil.Reset();
        unit.m_nRequestedMotion = MotionNo::Slam;
    }
    else if (unit.IsBroken())
    {
        unit.m_nRequestedMotion = MotionNo::Stun;
    }
    else
    {
        unit.EndHitReaction();
        unit.m_nRequestedMotion = MotionNo::Stand;
        unit.GetMotion<CMotionStand>().m_nNextSubState = CMotionStand::AfterRecoil;
    }
}

void CMotionNokezori::GetDisplayClip(DisplayClip& clip)
{
    if (m_nSubState == Clip)
        ShowClip(clip, ClipKind::Recoil);
}

void CMotionHukitobi::Enter()
{
    CMeka& unit = *m_lpMeka;
    m_nKind = NoKind;
    m_nFrame = m_nRecoverSubState = m_nPose = 0;
    m_nTime = kFixedOne;
    GetVectors().m_key.Reset();
    GetVectors().m_jump.Reset();
    LoseControl();
    Reset();
    StartKind(ChooseKind());
    unit.m_motionNo = kNo;
    unit.CountStatistic(&ATTACKRESULT::knockAways);
    Interrupt(unit, SupportKind::KnockAway);
}

void CMotionHukitobi::Reset()
{
    CMeka& unit = *m_lpMeka;
    unit.ResetMoveValues();
    unit.m_nInertia = 0;
    unit.SnapFacing();
    unit.SetModelTime(1);
    StopTurning();
}

void CMotionHukitobi::SetForcedPose(int pose, bool isForced)
{
    m_nForcedPose = pose;
    m_bForcedPose = isForced;
}

int CMotionHukitobi::ChooseKind()
{
    // The forced kind is cleared as it is read, so it serves one flight only. A number outside the
    // list, NoKind included, leaves the choice to the velocity.
    int kind = std::exchange(m_nForcedKind, NoKind);
    if (kind < DiagonalMove || kind > SpinBackward)
    {
        const Vector3 velocity = ToWhole(GetFlightVelocity());
        const int across = std::abs(velocity.x);
        const int along = std::abs(velocity.y);
        // One axis must be more than twice the other to count alone. In whole pixels, 3 across and
        // 8 along is vertical, 8 across and 3 along is sideways, and 5 by 8 is diagonal, as is no
        // speed at all.
        if (2 * across < along)
        {
            m_lpMeka->m_bAltDown = velocity.y > 0;
            return velocity.y > 0 ? UpwardMove : DownwardMove;
        }
        kind = 2 * along < across ? SidewaysMove : DiagonalMove;
    }
    if (kind == DiagonalMove || kind == SidewaysMove)
        FaceByVelocity();
    return kind;
}

// Against its flight.
void CMotionHukitobi::FaceByVelocity()
{
    const Vector3 velocity = GetFlightVelocity();
    m_lpMeka->TurnTo(GetFacingSide(FixedAtan2(velocity.x, -velocity.y) + kHalfTurn / 2), true);
}

void CMotionHukitobi::StartKind(int kind)
{
    m_nKind = kind;
    // Even kinds below SpinForward are moves, and half the kind is the offset of the slot:
    // SidewaysMove, 2, takes the slot after the first. If no move starts, the next odd kind is its
    // clip, so the call repeats itself once at most.
    if (kind < SpinForward && kind % 2 == 0)
    {
        if (!StartMotionMove(MotionSlot::KnockAway + kind / 2))
            StartKind(kind + 1);
        return;
    }
    QueueStop();
    LoadClipKeys(GetClipKind());
    // Tested before m_bAltDown, which ChooseKind also sets for a rising flight; for the other
    // kinds that flag swaps the two ends of the clip.
    if (kind == Upward)
        RunClip(0, -1, kUpwardSteps);
    else if (m_lpMeka->m_bAltDown)
        RunClip(-1, 0, kFlightSteps);
    else
        RunClip(0, -1, kFlightSteps);
    m_nFrame = 0;
}

// -1 while a move shows the flight.
int CMotionHukitobi::GetClipKind() const
{
    switch (m_nKind)
    {
    case NoKind:
    case Diagonal:
        return ClipKind::KnockedAway;
    case Upward:
        return ClipKind::KnockedUp;
    case Sideways:
    case Downward:
    case SpinForward:
    case SpinBackward:
        return ClipKind::KnockedSideways;
    }
    return -1;
}

void CMotionHukitobi::Update()
{
    CMeka& unit = *m_lpMeka;
    const Vector3 velocity = GetFlightVelocity();
    if (m_nKind == Diagonal)
        ShowPose(GetDiagonalPose(m_nFrame, velocity.y));
    else if (m_nKind == Sideways)
        ShowPose(GetSidewaysPose(m_nFrame, velocity.x));
    else if (m_nKind == Downward)
        ShowPose(GetDownwardPose(velocity));
    else if (m_nKind == Upward)
        AnimateUpward();
    else if (m_nKind >= SpinForward)
        Spin();

    // Recovery is asked first, so a unit that may recover stands up even if it is already on the
    // floor.
    if (CanRecover())
    {
        unit.m_nRequestedMotion = MotionNo::Stand;
        unit.GetMotion<CMotionStand>().m_nAfterKnockAway = m_nRecoverSubState;
        unit.EndHitReaction();
    }
    else if (m_nFrame > 1 && unit.HasFlag(ObjectFlag::Grounded) && velocity.y <= 0)
    {
        // It has never left the floor, so no landing will come.
        unit.m_nRequestedMotion = MotionNo::Down;
    }
}

// The clip is one whole turn.
void CMotionHukitobi::ShowPose(int pose)
{
    m_nPose = m_bForcedPose ? m_nForcedPose : pose;
    PaceClip(0);
    m_counter.Reset();
    // The counter is wound from its start every frame, so the pose depends on the angle alone and
    // not on the step shown before. With a length of 24 and a factor of 1, 90 degrees is 6 steps.
    for (int step = ToDegrees(m_nPose) * m_counter.GetLength() * m_counter.GetFactor() / 360; step > 0; --step)
        m_counter.Increment();
    TakeClipTime();
}

void CMotionHukitobi::AnimateUpward()
{
    constexpr int kFastRise = 3 * kFixedOne;

    AdvanceClip();
    const int rise = GetFlightVelocity().y;
    const int half = m_counter.GetLength() / 2;
    // Ties the clip to the flight. A fall brings it at least to the middle; a rise takes back a
    // step once it is beyond its limit. For a length of 60 that limit is step 20 above 3 pixels a
    // frame and step 30 below.
    if (rise < 0)
    {
        while (m_counter.GetStep() < half)
            m_counter.Increment();
    }
    else if (m_counter.GetStep() > (rise > kFastRise ? m_counter.GetLength() / 3 : half))
    {
        m_counter.Decrement();
    }
}

void CMotionHukitobi::Spin()
{
    CMeka& unit = *m_lpMeka;
    m_nTime = kFixedOne;
    if (!unit.IsHeld())
    {
        // The division is in whole degrees: a divisor of 2 gives 6 a frame, one of 5 gives 2, and
        // one above 12 gives no turn.
        const int turn = ToFixed(kSpinSpeed / std::max(unit.m_move.speedDivisor, 1));
        const bool isPositive = IsFacingRight(unit.GetDirection()) == (m_nKind == SpinForward);
        unit.m_facing.rotation = WrapAngle(unit.m_facing.rotation + (isPositive ? turn : -turn));
    }
    unit.SetModelTime(1);
}

bool CMotionHukitobi::CanRecover() const
{
    const CMeka& unit = *m_lpMeka;
    if (unit.IsScriptDriven() || unit.IsDead() || unit.IsBroken() || unit.m_nStunFrames > 0)
        return false;
    // A player's unit gets out as soon as its stun is over; the other side must also have been hit
    // by enough repeats. A holding weak point keeps either in the air.
    return (unit.GetSide() == Side::Player || unit.m_nHitRepeat >= kEscapeRepeat) && !unit.m_spWeakPoint->IsHolding();
}

void CMotionHukitobi::GetDisplayClip(DisplayClip& clip)
{
    if (const int kind = GetClipKind(); kind >= 0)
        ShowClip(clip, kind);
}

void CMotionStun::Enter()
{
    m_lpMeka->SetCancelState(CancelState::Closed);
    FollowWithCamera();
    Reset();
    m_nFrame = 0;
    if (!StartMotionMove(MotionSlot::Stun))
        QueueStop();
    m_lpMeka->m_motionNo = kNo;
}

void CMotionStun::Reset()
{
    CMotion::Reset();
    StopTurning();
    GetVectors().m_recoil.SetMinDeceleration();
}

void CMotionStun::Update()
{
    CMeka& unit = *m_lpMeka;
    if (unit.IsGrounded() && unit.m_nStunFrames < 1)
        GetVectors().m_recoil.m_nTargetSpeed = 0;
    // Nothing ends the daze while the weak point holds, even if the stun frames have run out.
    if (unit.m_spWeakPoint->IsHolding())
        return;

    unit.SetFlag(ObjectFlag::GuardBroken, false);
    if (unit.IsGrounded())
    {
        unit.m_bAltDown = true;
        unit.m_nRequestedMotion = unit.m_spWeakPoint->IsOver() ? MotionNo::Slam : MotionNo::WakeUp;
    }
    else
    {
        unit.EndHitReaction();
        unit.m_nRequestedMotion = MotionNo::Stand;
    }
}
