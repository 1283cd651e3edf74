/*
 * Takes a unit from hitting the ground to standing again. CMotionDownTataki is a short slam that
 * leads into CMotionDown, whose sub-states go from impact or collapse through settling to lying.
 * From there the unit is stunned, bounces off, gets up quickly, is handed over as defeated, or
 * passes to CMotionWakeUp. Control mostly moves on by writing m_nRequestedMotion. While an Enter
 * runs, m_motionNo still names the former motion, so it is overwritten only after the checks that
 * need it.
 */
#include "battle/motion/DownMotions.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/object/Phase.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleManager.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/ReflectInfo.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/WeakPoint.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "ui/Shake.h"
#include "waza/unit/MekaMotion.h"

#include <algorithm>

namespace
{
constexpr int kSlamFrames = 6;
constexpr int kImpactFrames = 5;
constexpr int kCollapseFrames = 5;
constexpr int kBounceDeceleration = 51; // a twentieth of a pixel
constexpr int kBounceStun = 5;

// Frames of lying; in the last ten of them the player can get up at once.
constexpr int kGetUpWindow = 20;
constexpr int kOpenGetUpWindow = 10;
constexpr int kGetUpFrames = 12;
constexpr int kGetUpEngagement = 20;

constexpr int kWakeUpArmour = 500;
constexpr int kHard = 3;

// Unit groups that shake the ground whatever their flags say.
constexpr int kHeavyGroups[] = {49, 101};

// 90, 270, or 180 for a stick that leans to neither side.
int GetSideOfStick(int stick)
{
    // The borders count as leaning: 45 and 135 give 90, while 44 and 136 give 180.
    return stick >= 45 && stick <= 135 ? 90 : stick >= 225 && stick <= 315 ? 270 : 180;
}
} // namespace

void CMotionDownTataki::Enter()
{
    CMeka& unit = *m_lpMeka;
    m_nFrame = 0;
    GetVectors().m_key.Reset();
    // The bounce belongs to CMotionDown and stays pending here; the unit just loses its recoil and
    // is held for a frame.
    if (unit.GetMotion<CMotionDown>().IsBouncePending())
    {
        GetVectors().m_recoil.m_nSpeed = 0;
        unit.m_move.holdFrames = 1;
    }
    LoseControl();
    Reset();
    QueueStop();
    unit.m_motionNo = kNo;
    unit.CountStatistic(&ATTACKRESULT::downs);
}

void CMotionDownTataki::Reset()
{
    CMotion::Reset();
    StopTurning();
}

void CMotionDownTataki::Update()
{
    // Frames 0 to 5 belong to the slam; at 6 the unit goes on to lie down.
    if (m_nFrame >= kSlamFrames)
        m_lpMeka->m_nRequestedMotion = MotionNo::Down;
}

void CMotionDownTataki::GetDisplayClip(DisplayClip& clip)
{
    ShowClip(clip, ClipKind::KnockedAway);
}

void CMotionDown::Enter()
{
    CMeka& unit = *m_lpMeka;
    ClearClip();
    m_nFrame = 1;
    m_nGetUpWindow = 0;
    // A hit without reaction keeps the stun frames that the unit already has.
    if (!unit.HasFlag(ObjectFlag::HitWithoutReaction))
        unit.m_nStunFrames = m_nDownTime;
    GetVectors().m_key.Reset();
    LoseControl();
    // Has to come before Reset, which sets the vertical speed to 0: the bounce is worked out from
    // the flight velocity. Mass and gravity are saved here for Bounce to restore.
    PrepareBounce();
    m_nSavedGravityRate = unit.m_vectors.rates[VectorRate::Mass];
    m_nSavedGravity = ToWhole(GetVectors().m_gravity.m_nGravity);
    Reset();

    // A unit hit while it is already down raises no dust or shake, and its get-up window stays 0.
    // Like a slammed one, it skips Impact, the sub-state from which a bounce starts.
    const bool wasDown = unit.m_motionNo == kNo;
    if (!wasDown)
        HitGround();
    SetSubState(wasDown || unit.m_motionNo == MotionNo::Slam ? Collapse : Impact);
    QueueStop();
    unit.m_motionNo = kNo;
    if (unit.m_pCpu)
        unit.m_pCpu->Reset();
    unit.CountStatistic(&ATTACKRESULT::downs);
}

void CMotionDown::Reset()
{
    CMotion::Reset();
    CVectorManager& vectors = GetVectors();
    // Enter calls this while m_motionNo is still the former motion, so a unit that was lying or
    // standing does not start to slide, nor does one about to bounce.
    if (!IsBouncePending() && m_lpMeka->m_motionNo != kNo && m_lpMeka->m_motionNo != MotionNo::Stand)
        vectors.Slide(100);
    vectors.m_gravity.SetVelocityY(0);
    StopTurning();
    vectors.m_recoil.SetMinDeceleration();
}

void CMotionDown::ClearBounce()
{
    m_nBounce = m_nBounceSpeed = 0;
}

// It comes off the ground as it came down, mirrored.
void CMotionDown::PrepareBounce()
{
    // kNoValue is a marker and not a speed: the unit keeps the speed it came down with. Any other
    // value below one whole unit cancels the bounce.
    const bool keepsSpeed = ToWhole(m_nBounceSpeed) == kNoValue;
    if (!IsBouncePending() || (ToWhole(m_nBounceSpeed) < 1 && !keepsSpeed))
    {
        ClearBounce();
        return;
    }
    const Vector3 velocity = GetFlightVelocity();
    const int angle = Wrap(ToWhole(FixedAtan2(velocity.x, -velocity.y)) - 90, 360);
    // Flights to either side get the same elevation: a wrapped angle of 225 to the right gives 225
    // - 270 = -45, and 135 to the left gives 90 - 135 = -45. Falling straight down counts as left.
    m_nBounceElevation = velocity.x > 0 ? angle - 270 : 90 - angle;
    if (keepsSpeed)
        m_nBounceSpeed = GetLength(velocity);
    // The speed is 0 for now; only the direction matters, which Bounce reads back from the recoil
    // once Impact is over.
    GetVectors().m_recoil.Set(0, velocity.x > 0 ? kFaceRight : kFaceLeft, 0);
    m_lpMeka->m_move.holdFrames = 1;
}

void CMotionDown::Bounce()
{
    CMeka& unit = *m_lpMeka;
    CVectorManager& vectors = GetVectors();
    vectors.m_recoil.SetDeceleration(kBounceDeceleration);
    vectors.m_recoil.Set(m_nBounceSpeed, vectors.m_recoil.m_nAngle, ToFixed(m_nBounceElevation));
    vectors.m_gravity.Reset();
    // The gravity was saved in whole units, hence the conversion back.
    vectors.m_gravity.m_nGravity = ToFixed(m_nSavedGravity);
    unit.m_vectors.rates[VectorRate::Mass] = m_nSavedGravityRate;
    unit.m_nStunFrames += kBounceStun;
    // The bounce is used up, so the next landing settles unless a new one has been set by then.
    ClearBounce();
    unit.m_nRequestedMotion = MotionNo::KnockAway;
}

void CMotionDown::HitGround()
{
    CMeka& unit = *m_lpMeka;
    const bool isHeavy = unit.HasMekaFlag(MekaFlag::Heavy) || std::ranges::count(kHeavyGroups, unit.m_nMekaGroupNo) > 0;
    unit.SpawnEffect(UnitEffectMove::Dust, unit.m_nX, GetFloorHeight(), unit.m_nZ);
    RequestUnitSound(unit, isHeavy ? UnitSound::kHeavyDown : UnitSound::kDown);
    CBattleCommon::StartScreenShake(isHeavy ? 25 : 10, ShakeType::Down, isHeavy ? 8 : 4, 0);
    // The window opens only here, after a real fall.
    m_nGetUpWindow = kGetUpWindow;
}

void CMotionDown::SetSubState(int subState)
{
    CMeka& unit = *m_lpMeka;
    // Set before the switch, because some cases call SetSubState again and the inner call must
    // have the last word.
    m_nSubState = subState;
    switch (subState)
    {
    case Impact:
        // A unit whose weak point is holding is stunned instead of lying down, unless it is dead
        // or about to bounce.
        if (!IsBouncePending() && unit.m_spWeakPoint->IsHolding() && !unit.IsDead())
            unit.m_nRequestedMotion = MotionNo::Stun;
        break;
    case Settled:
        Settle();
        break;
    case FaceUpMove:
    case FaceDownMove:
        // Without such a move the unit just lies there. The next value must be the matching lying
        // state, so FaceUp has to follow FaceUpMove, and FaceDown FaceDownMove.
        if (!StartMotionMove(subState == FaceUpMove ? MotionSlot::DownFaceUp : MotionSlot::DownFaceDown))
            SetSubState(subState + 1);
        break;
    case FaceUp:
    case FaceDown:
    case CollapseFaceUp:
        QueueStop();
        break;
    case Collapse:
        SetSubState(unit.m_bAltDown ? CollapseFaceDown : CollapseFaceUp);
        break;
    case CollapseFaceDown:
        QueueStop();
        PlayClip(ClipKind::FallingFaceDown, kCollapseFrames);
        break;
    case QuickGetUp:
        GetUpQuickly();
        break;
    }
}

void CMotionDown::Settle()
{
    CMeka& unit = *m_lpMeka;
    if (unit.IsDead())
    {
        ReportBattleCondition(BattleCondition::UnitDown, unit.m_nId, kNoValue);
        ReportBattleCondition(BattleCondition::AllEnemiesDefeated, kNoValue, kNoValue);
    }
    m_nTime = kFixedOne;
    // A broken unit is stunned and does not lie down; a dead one stays down even if broken.
    if (unit.IsBroken() && !unit.IsDead())
        unit.m_nRequestedMotion = MotionNo::Stun;
    else
        SetSubState(unit.m_bAltDown ? FaceDownMove : FaceUpMove);
}

void CMotionDown::GetUpQuickly()
{
    CMeka& unit = *m_lpMeka;
    QueueStop();
    PlayClip(ClipKind::GettingUp, -1);

    CVectorNokezori& recoil = GetVectors().m_recoil;
    // A unit that still slides fast keeps its direction, and a slow one follows the stick. Lie
    // lets only 135 to 225 through, so 135 gives 90, 225 gives 270, and what lies between gives
    // 180.
    if (recoil.m_nSpeed < 2 * kFixedOne)
        recoil.m_nAngle = ToFixed(GetSideOfStick(unit.GetStick()));
    const int side = GetSideOfStick(ToDegrees(recoil.m_nAngle));
    // The clip runs one way when the unit moves to the side it faces and the other way when it
    // does not. At 180 there is no side, so the way it lies decides.
    if (side == 180 ? !unit.m_bAltDown : ToFixed(side) == GetFacingSide(unit.GetDirection()))
        RunClip(-1, 0, kGetUpFrames);
    else
        RunClip(0, -1, kGetUpFrames);

    unit.m_nStunFrames = 0;
    unit.m_combat.protection |= Protection::Evading;
    unit.SpawnBodyEffect(UnitEffectMove::QuickGetUp);
    unit.GetResults().m_nEngagedTimer = kGetUpEngagement;
    m_nSubState = unit.m_bAltDown ? RisingFaceDown : RisingFaceUp;
}

void CMotionDown::Update()
{
    CMeka& unit = *m_lpMeka;
    // Enter sets the frame to 1, so the impact lasts until frame 6.
    if (m_nSubState == Impact && m_nFrame > kImpactFrames)
    {
        if (IsBouncePending())
        {
            Bounce();
            return;
        }
        // Lying takes at least the down time: 3 frames left and a down time of 20 give 20.
        unit.m_nStunFrames = std::max(unit.m_nStunFrames, m_nDownTime);
        SetSubState(Settled);
    }
    else if (m_nSubState == CollapseFaceUp || m_nSubState == CollapseFaceDown)
    {
        if (AdvanceClip())
            SetSubState(Settled);
    }
    else if (IsLying())
    {
        Lie();
    }
    else if ((m_nSubState == RisingFaceUp || m_nSubState == RisingFaceDown) && AdvanceClip())
    {
        unit.m_nRequestedMotion = MotionNo::Stand;
        unit.EndHitReaction();
    }
}

void CMotionDown::Lie()
{
    CMeka& unit = *m_lpMeka;
    CVectorManager& vectors = GetVectors();
    if (unit.m_nStunFrames < 1)
    {
        vectors.m_recoil.m_nTargetSpeed = 0;
        // This repeats in each lying frame while the unit is dead, so the steps of
        // HandOverDefeated must bear being run again.
        if (unit.IsDead())
            HandOverDefeated();
        else if (vectors.m_nGroundLength <= vectors.m_impulse.m_nSpeed)
            WakeUpOrStay();
    }

    // The window falls from 20 to 0 and lets the player in from 10 down to 1, so a stick held too
    // early has to wait.
    const bool isOpen = m_nGetUpWindow >= 1 && m_nGetUpWindow <= kOpenGetUpWindow && !unit.IsDead() &&
                        !unit.HasFlag(ObjectFlag::GuardBroken | ObjectFlag::HitByBurst);
    if (isOpen && unit.IsPlayerControlled() && unit.GetStick() >= 135 && unit.GetStick() <= 225)
    {
        SetSubState(QuickGetUp);
        // The slide comes after GetUpQuickly, which may have turned the recoil to the stick's
        // side.
        vectors.Slide(100);
        unit.CountStatistic(&ATTACKRESULT::quickGetUps);
    }
}

void CMotionDown::HandOverDefeated()
{
    CMeka& unit = *m_lpMeka;
    if (m_opBattle)
        m_opBattle->OnDefeatedUnitDown(unit);
    // A unit that is already vanishing, or marked to go at once, keeps its state.
    if (unit.GetPhase().GetPhase() != Phase::Vanish && unit.m_nDownTimer != CMeka::kRemoveAtOnce)
        unit.m_nDownTimer = CMeka::kReadyForRemoval;
    if (!unit.IsTransient())
        return;
    if (m_lpTeam && !unit.GetRecord().HasFlag(UnitFlag::StaysTarget))
        m_lpTeam->RemoveTarget(CTeam::AllSlots, &unit);
    // A transient unit is about to go, so the others must drop it from their results and as their
    // target.
    for (CMeka& other : GetUnits())
    {
        other.GetResults().ForgetTarget(&unit);
        if (other.GetTarget() == &unit)
            other.ClearLink(Link::Target);
    }
}

// In scenes the script says when it gets up.
void CMotionDown::WakeUpOrStay()
{
    // Practice is the exception among script-driven units: there they get up by themselves.
    if (IsHudBattle() && (!m_lpMeka->IsScriptDriven() || g_battleMode == BattleMode::Practice))
        m_lpMeka->m_nRequestedMotion = MotionNo::WakeUp;
    else
        m_nSubState = StaysDown;
}

void CMotionDown::OnMoveEnd()
{
    QueueStop();
    // The end of any other move changes nothing here, and a dead unit is not woken.
    if (m_nSubState != FaceUpMove && m_nSubState != FaceDownMove)
        return;
    StopWaza();
    if (!m_lpMeka->IsDead())
        WakeUpOrStay();
}

void CMotionDown::Tick()
{
    CMotion::Tick();
    // Impact and collapse do not use up the window; it counts only while the unit lies.
    if (IsLying() && m_nGetUpWindow > 0)
        --m_nGetUpWindow;
}

void CMotionDown::GetDisplayClip(DisplayClip& clip)
{
    // Sub-states without a case, such as FaceUpMove, leave the clip as it was handed in.
    switch (m_nSubState)
    {
    case Impact:
        return ShowClip(clip, m_lpMeka->m_bAltDown ? ClipKind::FallingFaceDown : ClipKind::FallingFaceUp);
    case FaceUp:
        return ShowClip(clip, ClipKind::LyingFaceUp);
    case FaceDown:
        return ShowClip(clip, ClipKind::LyingFaceDown);
    case CollapseFaceUp:
        return ShowClip(clip, ClipKind::FallingFaceUp);
    case CollapseFaceDown:
        return ShowClip(clip, ClipKind::FallingFaceDown);
    case RisingFaceUp:
    case RisingFaceDown:
        return ShowClip(clip, ClipKind::GettingUp);
    }
}

void CMotionWakeUp::Enter()
{
    constexpr int kVoicePriority = 4;
    constexpr int kVoiceCategory = 3;

    CMeka& unit = *m_lpMeka;
    unit.m_nStunFrames = 0;
    // One wake-up in three is voiced.
    if (Rand() % 3 == 0)
        unit.RequestVoice(kVoicePriority, 0, kVoiceCategory, unit.m_nVoiceChar, -1, false);
    Reset();
    m_bHasMove = StartMotionMove(unit.m_bAltDown ? MotionSlot::WakeUpFaceDown : MotionSlot::WakeUpFaceUp);
    // Recoil and reflections of the fall end here, so that they do not carry over into standing.
    GetVectors().m_recoil.Reset();
    *unit.m_spReflect = {};
    unit.m_nReflectCount = 0;
    unit.m_motionNo = kNo;
    ReportBattleCondition(BattleCondition::UnitMotionB, unit.m_nId, kNoValue);
}

void CMotionWakeUp::Reset()
{
    CMotion::Reset();
    m_lpMeka->m_combat.protection |= Protection::Evading;
    GetVectors().m_key.Reset();
    GetVectors().m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
}

void CMotionWakeUp::Update()
{
    // Without a move there is no end to wait for, so the first Update finishes the wake-up.
    if (!m_bHasMove)
        OnMoveEnd();
}

void CMotionWakeUp::OnMoveEnd()
{
    CMeka& unit = *m_lpMeka;
    unit.EndHitReaction();
    if (g_battleMode != BattleMode::Practice)
    {
        // Heroines and partners get the full armour at any game level. Others get it from kHard
        // on, with 5 for each level up to 500: level 40 gives 200, and level 100 reaches the
        // limit.
        if (unit.IsHeroine() || unit.IsPartner())
            unit.SetArmour3(kWakeUpArmour);
        else if (GetGameLevel() >= kHard)
            unit.SetArmour3(std::min(MulDiv(unit.GetRecord().GetLevel(), 5, 1), kWakeUpArmour));
    }
    // The button is read at the very end, so a player who holds Guard while rising goes straight
    // into guarding.
    unit.ChangeMotion((unit.m_input.held & UnitButton::Guard) != 0 ? MotionNo::Guard : MotionNo::Stand);
}
