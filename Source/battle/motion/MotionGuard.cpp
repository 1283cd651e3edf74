/*
 * Keeps a unit in its guard until it is let go. Entering starts the group's guard move, or a clip
 * if there is none, and each update runs the clip's clock before the player or computer control
 * may end the guard. While the lock counts down, neither can. Letting go requests Stand and tells
 * it to begin with its after-guard phase.
 */
#include "battle/motion/MotionGuard.h"

#include "battle/motion/GroundMotions.h"
#include "battle/object/InputHistory.h"
#include "battle/object/VectorManager.h"
#include "battle/unit/Meka.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaMotion.h"

namespace
{
constexpr int kClipSteps = 15;
constexpr int kStartFrames = 10;
} // namespace

void CMotionGuard::Enter()
{
    LoseControl();
    // Entering again while guarding keeps the pose and the running lock; only the loss of control
    // above is renewed.
    if (m_lpMeka->m_motionNo == kNo)
        return;
    Reset();
    SetSubState(Move);
    m_nGuardLock = 0;
    m_nGuardStart = kStartFrames;
    m_lpMeka->m_motionNo = kNo;
}

void CMotionGuard::Reset()
{
    CMotion::Reset();
    m_lpMeka->SnapFacing();
    StopTurning();
}

void CMotionGuard::SetSubState(int subState)
{
    m_nFrame = 0;
    // A missing guard move turns the request for Move into Clip.
    m_nSubState = subState == Move && StartMotionMove(MotionSlot::Guard) ? Move : Clip;
    if (m_nSubState == Move)
        return;
    QueueStop();
    LoadClipKeys(ClipKind::Guard);
    // Starts at the second key, so the clip's opening stretch is skipped.
    RunClip(1, -1, kClipSteps);
}

void CMotionGuard::Update()
{
    if (m_nGuardStart > 0)
        --m_nGuardStart;
    PaceClip(1);
    m_counter.Increment();
    TakeClipTime();
    m_lpMeka->UpdateFloorLayer();
    CMotion::Update();
}

// Letting go of the button ends the guard, and left or right with it held turns it into an
// evasion. During the lock both are ignored.
void CMotionGuard::UpdatePlayer()
{
    if (m_nGuardLock > 0)
        return;
    const std::uint32_t held = m_lpMeka->m_input.held;
    if ((held & UnitButton::Guard) == 0)
    {
        m_lpMeka->GetInputHistory().newDirection = CInputHistory::kNoDirection;
        LetGo();
    }
    else if ((held & (BattleButton::Left | BattleButton::Right)) != 0)
    {
        m_lpMeka->RequestEvasion(EvasionInput::FromGuard);
    }
}

void CMotionGuard::UpdateCpu()
{
    // Computer control holds the guard until a stop is requested, whatever the buttons say.
    if (m_nGuardLock <= 0 && IsStopRequested())
        LetGo();
}

void CMotionGuard::LetGo()
{
    m_lpMeka->EndHitReaction();
    m_lpMeka->m_nRequestedMotion = MotionNo::Stand;
    m_lpMeka->GetMotion<CMotionStand>().m_nNextSubState = CMotionStand::AfterGuard;
}

void CMotionGuard::OnMoveEnd()
{
    // The guard outlasts its move: it asks for itself again and not for Stand.
    m_lpMeka->ChangeMotion(kNo);
    QueueStop();
}

void CMotionGuard::GetDisplayClip(DisplayClip& clip)
{
    if (m_nSubState == Clip)
        ShowClip(clip, ClipKind::Guard);
}

void CMotionGuard::Tick()
{
    CMotion::Tick();
    // Counted in Tick and not in Update, so the lock runs by move frames, while m_nGuardStart runs
    // by updates.
    if (m_nGuardLock > 0)
        --m_nGuardLock;
}

void CMotionGuard::EndGuardSlide()
{
    if (IsHudBattle())
        GetVectors().Slide(100);
    // The arc of a jump ends on the ground, as in any other landing.
    GetVectors().m_jump.Reset();
}
