/*
 * Carries a unit off the ground and back. A jump loads its power and weight into the jump vector,
 * reads the stick while a take-off move or clip runs, then fixes its direction and lets the vector
 * fly the unit. Where the unit group lacks a move for a phase, the kind four higher shows a clip
 * instead. On touching the ground, the landing state stores the motion it interrupted, shows its
 * own move or clip and then leads back to that motion. An attack running at that moment carries on
 * without the landing pose.
 */
#include "battle/motion/JumpMotions.h"

#include "battle/cpu/Cpu.h"
#include "battle/object/InputHistory.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/UnitStatus.h"
#include "game/party/BattleStatistics.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaGroup.h"

#include <utility>

namespace
{
constexpr int kInputFrames = 5; // in which the direction of a jump can still change
constexpr int kTakeOffFrames = 6;
// The distance from a move kind to its clip twin: 4 - 0 = 4, so Forward (2) pairs with ForwardClip
// (6).
constexpr int kClipOfMove = CMotionJump::TakeOffClip - CMotionJump::BeforeJump;
constexpr int kSlideDeceleration = 102; // a tenth of a pixel

// Percent of the unit group's speed, and the clip, for a jump straight up, forward and backward.
struct JumpDirection
{
    int speedRate;
    int clip;
};
constexpr JumpDirection kDirections[] = {
    {0, ClipKind::Rising}, {110, ClipKind::JumpForward}, {90, ClipKind::JumpBackward}};

// Serves moves and clips alike: ForwardClip gives 6 % 4 - 1 = 1, the entry with 110 percent.
// BeforeJump and TakeOffClip would give -1, so callers must rule them out first.
const JumpDirection& GetDirection(int kind)
{
    return kDirections[kind % kClipOfMove - CMotionJump::Vertical];
}

// -1 for the motions that go on by themselves after a landing.
int GetMotionAfterLanding(int motion)
{
    switch (motion)
    {
    case MotionNo::Jump:
    case MotionNo::Landing:
        return MotionNo::Stand;
    case MotionNo::SearchDash:
        return MotionNo::Dash;
    case MotionNo::WakeUp:
    case MotionNo::FrontRolling:
    case MotionNo::BackRolling:
    case MotionNo::BackStep:
    case MotionNo::BackRollingEx:
    case MotionNo::JumpEx:
        return MotionNo::None;
    }
    // Everything else is resumed as it was; a unit that touches down while walking walks on.
    return motion;
}
} // namespace

void CMotionJump::Enter()
{
    CMeka& unit = *m_lpMeka;
    m_nFrame = 0;
    ClearClip();

    const MekaStatusData& data = unit.GetStatusData();
    m_nJumpPower = ToFixed(data.jumpPower);
    // Any negative value tells SetJumpVector that the speed has still to be derived from the
    // status data.
    m_nJumpSpeedX = -kFixedOne;
    m_nMinGravity = data.jumpMinGravity;
    m_nJumpWeight = data.jumpWeight;
    if (unit.IsHeroine() && IsBattleSceneLive())
        m_nJumpPower = Percent(m_nJumpPower, unit.GetSkill(SkillEffect::JumpPower) + 100);
    // Taking the order out empties it, so it shapes this one jump. An ordered power replaces the
    // group's value together with the heroine's skill bonus.
    const Order order = std::exchange(m_ordered, {});
    if (order.power != kNoValue)
        m_nJumpPower = ToFixed(order.power);
    if (order.weight != kNoValue)
        m_nJumpWeight = order.weight;

    CVectorJump& jump = GetVectors().m_jump;
    jump.m_nVerticalSpeed = jump.m_nInitialSpeed = m_nJumpPower;
    jump.m_nSpeed = 0;
    jump.m_nMinGravity = m_nMinGravity;
    jump.m_nWeight = m_nJumpWeight;

    // Jumping out of a running move costs a gauge stock. The move has to end before StartJumpKind
    // below, which starts neither move nor clip while one is running.
    if (unit.IsInWaza())
    {
        unit.PlayEvasionCancelEffect();
        StopWaza();
        PayStock();
    }
    Reset();
    GetVectors().m_searchDash.Reset();
    StartJumpKind(BeforeJump);
    unit.m_motionNo = kNo;
}

void CMotionJump::Reset()
{
    // The base version lifts a weak gravity to its usual strength, so it must come before the
    // lines that set gravity to 0; in reverse order the jump would begin with the normal pull on
    // it.
    CMotion::Reset();
    CVectorManager& vectors = GetVectors();
    vectors.m_gravity.SetVelocityY(0);
    vectors.m_gravity.m_nGravity = 0;
    vectors.m_key.m_nElevation = 0;
    m_lpMeka->m_vectors.rates[VectorRate::Mass] = 100;
    m_lpMeka->m_nInertia = 0;
    m_nDirKind = Vertical;
    m_nInputWindow = kInputFrames;
}

// The first of three input records with Up held decides. Facing right, a neutral record 0 and Up
// with Left in record 1 give Backward. If none holds Up, the kind found earlier stays, at first
// Vertical.
void CMotionJump::ReadJumpDirection()
{
    constexpr int kRecords = 3;

    // Each call uses up one frame of the window, so from the sixth call after Reset the direction
    // is settled.
    if (m_nInputWindow == 0)
        return;
    --m_nInputWindow;
    if (m_nForcedDirKind != -1)
    {
        m_nDirKind = std::exchange(m_nForcedDirKind, -1);
        return;
    }
    const bool facesRight = IsFacingRight(m_lpMeka->GetDirection());
    for (int age = 0; age < kRecords; ++age)
    {
        const std::uint32_t held = m_lpMeka->GetInputHistory().GetHeld(age);
        if ((held & BattleButton::Up) == 0)
            continue;
        if ((held & BattleButton::Left) != 0)
            m_nDirKind = facesRight ? Backward : Forward;
        else if ((held & BattleButton::Right) != 0)
            m_nDirKind = facesRight ? Forward : Backward;
        else
            m_nDirKind = Vertical;
        return;
    }
}

// Kinds below TakeOffClip try the unit group's move first. Without one, the function calls itself
// with the clip twin, as 2 + 4 = 6, which skips the attempt and so cannot recurse again. An
// unknown kind becomes a vertical jump.
void CMotionJump::StartJumpKind(int kind)
{
    if (kind < BeforeJump || kind > BackwardClip)
        kind = Vertical;
    m_nJumpKind = kind;
    // An attack keeps its own display; only the kind is noted, for OnMoveEnd to judge by.
    if (m_lpMeka->IsInWaza())
        return;
    m_bLoop = kind == VerticalClip;

    // The slots after JumpStart must stay in the order of the first four kinds.
    if (kind < TakeOffClip && !StartMotionMove(MotionSlot::JumpStart + kind))
    {
        StartJumpKind(kind + kClipOfMove);
    }
    else if (kind == BeforeJump)
    {
        m_lpMeka->m_nInertia = 0;
    }
    else if (kind == TakeOffClip)
    {
        QueueStop();
        m_lpMeka->m_vectors.direction.speed = 0;
        PlayClip(ClipKind::TakeOff, kTakeOffFrames);
        GetVectors().m_searchDash.Reset();
        GetVectors().m_gravity.Reset();
    }
    else
    {
        TakeOff(kind);
    }
}

// Kinds 1 to 3 already have their move queued by StartJumpKind, so only the clip kinds stop the
// old move and play something here.
void CMotionJump::TakeOff(int kind)
{
    if (kind > TakeOffClip)
    {
        QueueStop();
        PlayClip(GetDirection(kind).clip, -1);
    }
    const bool isBackward = kind % kClipOfMove == Backward;
    // A backward jump leaves against the facing: 270 + 180 = 450, wrapped to 90. The unit itself
    // is not turned.
    SetJumpVector(kind, Wrap(ToWhole(m_lpMeka->GetDirection()) + (isBackward ? 180 : 0), 360));
    if (isBackward)
        m_lpMeka->GetInputHistory().newDirection = CInputHistory::kNoDirection;
}

void CMotionJump::SetJumpVector(int kind, int degrees)
{
    if (kind <= BeforeJump || kind == TakeOffClip || kind > BackwardClip)
        return;
    // The first call derives the speed: a jumpSpeedX of 10 is 10240 in fixed point, and 110
    // percent for forward makes 11264. A straight jump gets 0, which also counts as worked out.
    // Later calls scale the present speed by the unit's MoveSpeed percentage.
    if (m_nJumpSpeedX < 0)
        m_nJumpSpeedX = Percent(ToFixed(m_lpMeka->GetStatusData().jumpSpeedX), GetDirection(kind).speedRate);
    else
        m_nJumpSpeedX = Percent(m_nJumpSpeedX, m_lpMeka->GetStatusParam(StatusParam::MoveSpeed));

    CVectorJump& jump = GetVectors().m_jump;
    jump.m_nAngle = ToFixed(degrees);
    jump.m_nHorizontalSpeed = m_nJumpSpeedX;
    jump.m_nVerticalSpeed = jump.m_nInitialSpeed = m_nJumpPower;
    jump.m_nWeight = m_nJumpWeight;
    // Takes pixels, not fixed point, so 11264 goes in as 11.0.
    jump.SetComponents(m_nJumpSpeedX / double{kFixedOne}, m_nJumpPower / double{kFixedOne});
    jump.Recalc();
}

void CMotionJump::Update()
{
    CMeka& unit = *m_lpMeka;
    if (m_nJumpKind == BeforeJump || m_nJumpKind == TakeOffClip)
    {
        ReadJumpDirection();
        // An attack begun before the feet left the ground takes the place of the jump.
        if (unit.IsInWaza() && unit.IsGrounded())
            unit.m_nRequestedMotion = MotionNo::Stand;
        // The clip's end is noticed here, while BeforeJump waits for its move to end in OnMoveEnd.
        // Either way the direction read so far picks the flight.
        if (m_nJumpKind == TakeOffClip && AdvanceClip())
            StartJumpKind(m_nDirKind);
    }
    else if (m_nJumpKind > TakeOffClip)
    {
        AdvanceClip();
        if (unit.IsGrounded())
        {
            GetVectors().m_key.Reset();
            unit.m_nRequestedMotion = MotionNo::Stand;
        }
    }
    CheckGuardInput();
    unit.ChooseCommand();
}

// The direction is ignored, so the stick does not steer the flight.
void CMotionJump::ApplyMoveSpeed(int)
{
    if (m_lpMeka->IsGrounded())
        GetVectors().m_key.Reset();
}

// After the take-off move the flight begins. After a flight move the unit rests, or dashes if the
// stick is held, since GetStick is negative for a neutral stick. StopWaza comes first because
// StartJumpKind starts nothing during a move.
void CMotionJump::OnMoveEnd()
{
    StopWaza();
    if (m_nJumpKind == BeforeJump && m_lpMeka->m_motionNo == kNo)
        StartJumpKind(m_nDirKind);
    else if (m_nJumpKind > BeforeJump && m_nJumpKind < TakeOffClip)
        m_lpMeka->m_nRequestedMotion = m_lpMeka->GetStick() < 0 ? MotionNo::Stand : MotionNo::Dash;
    else if (m_nJumpKind >= TakeOffClip && m_lpMeka->m_motionNo == kNo)
        QueueStop(); // the jump's clip takes over from the finished attack
    m_nForcedDirKind = -1;
}

void CMotionJump::GetDisplayClip(DisplayClip& clip)
{
    if (m_lpMeka->IsInWaza() || m_nJumpKind < TakeOffClip)
        return;
    if (m_nJumpKind == TakeOffClip)
        ShowClip(clip, ClipKind::TakeOff);
    else if (m_nJumpKind == VerticalClip && m_nJumpPower < 1)
        ShowClip(clip, ClipKind::Falling);
    else
        ShowClip(clip, GetDirection(m_nJumpKind).clip);
}

void CMotionLanding::Enter()
{
    CMeka& unit = *m_lpMeka;
    m_nFrame = 0;
    ClearClip();
    // Must be read before m_motionNo is overwritten below. For None, the earlier m_nReturnMotion
    // is left alone.
    const int next = GetMotionAfterLanding(unit.m_motionNo);
    if (next != MotionNo::None)
        m_nReturnMotion = next;
    HitGround();

    if (unit.IsInWaza() || next == MotionNo::None)
    {
        CVectorManager& vectors = GetVectors();
        vectors.m_gravity.SetVelocityY(0);
        vectors.m_jump.Reset();
        // Reset of the jump had set gravity to 0. It is restored here, and the motion becomes
        // Stand, so that the attack continues as one on the ground.
        if (unit.m_motionNo == MotionNo::Jump)
        {
            unit.m_vectors.rates[VectorRate::Gravity] = 100;
            vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
            unit.m_motionNo = MotionNo::Stand;
        }
        return;
    }
    Reset();
    SetSubState(Move);
    unit.m_motionNo = kNo;
    unit.CountStatistic(&ATTACKRESULT::landings);
}

// Runs for every landing, even one that keeps its attack or motion and never enters this state.
void CMotionLanding::HitGround()
{
    CMeka& unit = *m_lpMeka;
    unit.SpawnEffect(UnitEffectMove::Dust, unit.m_nX, GetFloorHeight(), unit.m_nZ);
    const bool isHeavy = unit.GetRecord().m_nBodyScale > 100 || unit.HasMekaFlag(MekaFlag::Heavy);
    RequestUnitSound(unit, isHeavy ? UnitSound::kHeavyLanding : UnitSound::kLanding);

    CVectorManager& vectors = GetVectors();
    vectors.m_gravity.SetVelocityY(0);
    ReportBattleCondition(BattleCondition::UnitMotionA, unit.m_nId, kNoValue);
    if (IsHudBattle())
        vectors.Slide(100);
    else
        vectors.m_recoil.Set(vectors.m_recoil.m_nSpeed, GetFacingSide(vectors.m_recoil.m_nAngle), 0);
}

void CMotionLanding::Reset()
{
    CMeka& unit = *m_lpMeka;
    CMotion::Reset();
    CVectorManager& vectors = GetVectors();
    vectors.m_gravity.SetVelocityY(0);
    vectors.m_jump.Reset();
    unit.SnapFacing();
    unit.m_nInertia = 0;
    if (unit.IsScriptDriven() && unit.m_nRequestedMotion == MotionNo::Stand)
    {
        vectors.m_key.Reset();
        vectors.m_searchDash.Reset();
    }
    // A slide without deceleration would not slow down by itself, so it gets about 0.1 pixel a
    // frame. One that already has a whole pixel or more keeps it.
    if (ToWhole(vectors.m_recoil.m_nDeceleration) == 0)
        vectors.m_recoil.SetDeceleration(kSlideDeceleration);
}

// Falls back to the clip when the group has no landing move. During an attack nothing is started.
void CMotionLanding::SetSubState(int subState)
{
    m_nSubState = subState;
    m_nFrame = 0;
    if (m_lpMeka->IsInWaza() || (subState == Move && StartMotionMove(MotionSlot::Landing)))
        return;
    m_nSubState = Clip;
    m_lpMeka->m_nInertia = 0;
    QueueStop();
    PlayClip(ClipKind::Landing, -1);
}

// A requested stop outranks the return, so a dash that lands with one pending ends in Stand.
int CMotionLanding::GetNextMotion() const
{
    return IsStopRequested() ? MotionNo::Stand : m_nReturnMotion;
}

void CMotionLanding::Update()
{
    // Only the clip finishes here; the end of a landing move arrives through OnMoveEnd.
    if (m_nSubState == Clip && AdvanceClip())
        m_lpMeka->m_nRequestedMotion = GetNextMotion();
    if (m_lpMeka->IsManuallyControlled())
    {
        CheckGuardInput();
        m_lpMeka->ChooseCommand();
    }
}

// A computer's unit keeps its key vector through the landing unless its control holds still; for
// all others the base version sets that movement to zero.
void CMotionLanding::ApplyMoveSpeed(int degrees)
{
    const CMeka& unit = *m_lpMeka;
    if (unit.m_nControlType != ControlType::Computer || (unit.m_pCpu && unit.m_pCpu->HoldsStill()))
        CMotion::ApplyMoveSpeed(degrees);
}

void CMotionLanding::OnMoveEnd()
{
    StopWaza();
    m_lpMeka->ChangeMotion(GetNextMotion());
    // Asked after the change, so that computer control decides from the new motion.
    if (m_lpMeka->m_pCpu)
        m_lpMeka->m_pCpu->QueryMoveWork();
}

void CMotionLanding::GetDisplayClip(DisplayClip& clip)
{
    if (m_nSubState == Clip && !m_lpMeka->IsInWaza())
        ShowClip(clip, ClipKind::Landing);
}
