/*
 * Runs the control part of a unit's frame: it takes input, aims, chooses a motion and plays the
 * current move. CMeka::BeginFrame drives the helpers in a fixed order, and the false that Act or
 * PlayMove hands up to it ends the frame because the unit is gone. Buttons travel through m_input
 * and the input history, while wishes for a motion or a move wait in m_nRequestedMotion and
 * m_nPendingWaza until Act carries them out. The control type decides whether the player's, the
 * partner's or the computer's routine steers, and scripted units take a path of their own. The
 * other methods change controller, group, target or charge.
 */
#include "battle/unit/Meka.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/motion/MotionGuard.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "state/InputState.h"
#include "waza/event/EventKind.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>
#include <cstdlib>

namespace
{
constexpr int kGuardWindow = 4;      // frames
constexpr int kBehindPenalty = 250;  // pixels by which a target behind the player counts as further away
constexpr int kHoverBand = 10;       // pixels above its height in which a hovering unit stays where it is
constexpr int kPartnerBraking = 204; // a fifth of a pixel

void ReadController(CMeka& unit)
{
    // Once the battle is decided the masks are emptied, so the rest of the frame runs as if
    // nothing were held.
    if (m_opBattle && m_opBattle->IsDecided())
    {
        unit.m_input.pressed = unit.m_input.held = 0;
        return;
    }
    // Source 0 reads the first entry; any other value reads the second.
    const int player = unit.m_nInputSource == 0 ? 0 : 1;
    unit.m_input.pressed = g_inputState.trigger[player];
    unit.m_input.held = g_inputState.held[player];
}

void TakeInput(CMeka& unit)
{
    ReadController(unit);
    // In a running frame fresh input counts, so whatever a freeze has gathered is dropped.
    unit.m_nBufferedBits = unit.m_nBufferedDir = 0;
    unit.m_commandBuffer.clear();

    ObjectInput& input = unit.m_input;
    // A pre-input that has just ended is merged into the buttons once. Setting both fields to -1
    // keeps the next frame from merging it again.
    if (input.preInput < 0 && input.previousPreInput >= 1)
    {
        input.pressed |= input.previousPreInput;
        input.held |= input.previousPreInput;
        input.preInput = input.previousPreInput = -1;
    }
}

void BufferInput(CMeka& unit)
{
    ReadController(unit);
    ObjectInput& input = unit.m_input;
    // Zero masks do not overwrite the buffer, so a tap in one frozen frame outlasts the empty
    // frames after it. Presses of 1, 0 and 4 leave 4: the last one wins, they are not combined.
    if (input.pressed != 0)
        unit.m_nBufferedBits = input.pressed;
    if (input.held != 0)
        unit.m_nBufferedDir = input.held;
    // The history must get the true buttons before the buffered ones replace them, or one press
    // would be recorded again in every frozen frame.
    unit.GetInputHistory().Push(input.pressed, input.held);
    input.pressed = unit.m_nBufferedBits;
    input.held = unit.m_nBufferedDir;
    unit.BufferCommand();
}

// What was pressed during the hit-stop is still in the input, unless something is pressed in this last frame, too.
void TakeInputAfterHitStop(CMeka& unit)
{
    unit.TakeBufferedCommand();
    // The whole input is saved, so without a new press the directions held during the freeze also
    // win over those held now.
    const ObjectInput former = unit.m_input;
    ReadController(unit);
    if (unit.m_input.pressed == 0)
        unit.m_input = former;
}

// False when a hit-stop or a pause freezes the unit in this frame.
bool TakeInputBySpeed(CMeka& unit)
{
    switch (m_lpScreenSpeed ? m_lpScreenSpeed->GetObjectSpeedState(unit) : SpeedState::Running)
    {
    case SpeedState::Running:
        if (unit.IsManuallyControlled())
            TakeInput(unit);
        return true;
    case SpeedState::HitStopEnds:
        if (unit.IsManuallyControlled())
            TakeInputAfterHitStop(unit);
        // Cleared as a hit-stop ends, so the exemption does not carry over to the next one.
        unit.SetFlag(ObjectFlag::IgnoresHitStop, false);
        return true;
    case SpeedState::HitStop:
    case SpeedState::Paused:
        break;
    }
    unit.UpdateSlot(EventKind::PartnerAttack);
    if (unit.IsManuallyControlled())
        BufferInput(unit);
    return false;
}

void StepLook(CMeka& unit)
{
    // Saved before this frame can change the running move. BeginFrame calls this ahead of the
    // freeze test, so flash, quake and visuals go on during a hit-stop.
    unit.m_move.previous = unit.m_move.running;
    if (unit.m_look.flashFrames > 0)
        --unit.m_look.flashFrames;
    unit.m_look.quakeOffset = unit.m_look.quake.Step();
    if (unit.GetPhase().GetPhase() == Phase::YellowBlink)
        unit.SetQuake(30, Quake::Random, 5, 1, 0);
    unit.ShowModeVisuals();
}

void SpawnPhaseSparks(CMeka& unit)
{
    const Phase phase = unit.GetPhase().GetPhase();
    if (phase == Phase::RedPulse && Rand() % 10 == 0)
        unit.SpawnEffect(UnitEffectMove::RedSparks, unit.m_nX, unit.m_nY, unit.m_nZ);
    else if (phase == Phase::BluePulse && Rand() % 5 == 0)
        unit.SpawnBodyEffect(UnitEffectMove::BlueSparks);
}

// Before the frame's buttons are pushed into the history.
void OpenGuardWindow(CMeka& unit)
{
    // The window opens only in the frame in which the button goes down. ControlAsPlayer pushes the
    // buttons later; if it had done so already, both tests would see the same press and the window
    // would never open.
    if ((unit.m_input.held & UnitButton::Guard) == 0 || (unit.GetInputHistory().GetHeld(0) & UnitButton::Guard) != 0)
        return;
    unit.m_nGuardWindow = kGuardWindow;
    // With skill values of 2 and 1 the window is 4 + 2 = 6 frames, or 7 while a move is running.
    if (unit.IsHeroine())
        unit.m_nGuardWindow += unit.GetSkill(SkillEffect::JustGuardWindow) +
                               (unit.IsInWaza() ? unit.GetSkill(SkillEffect::JustGuardInMove) : 0);
}

void AimAsPlayer(CMeka& unit)
{
    CAimTarget& general = unit.GetAim(Aim::General);
    CAimTarget& facing = unit.GetAim(Aim::Facing);
    CAimTarget& attack = unit.GetAim(Aim::Attack);
    // A negative stick value means that no direction is held; the aim then follows the unit's own
    // direction.
    general.SetAngle(unit.GetStick() >= 0 ? unit.GetStick() : ToDegrees(unit.GetDirection()));
    if (CBattleObject* target = unit.GetTarget())
    {
        facing.SetObject(target);
        attack.SetObjectHorizontal(target);
    }
    else
    {
        facing.SetFacing();
        attack.SetMoveDirection();
    }
    general.Update();
    facing.Update();
    attack.Update();
    g_pendingCameraValue = facing.m_nGroundDistance;
}

void AimAsComputer(CMeka& unit)
{
    CAimTarget& facing = unit.GetAim(Aim::Facing);
    // The general and attack aims are updated but keep the goal they were given, for a partner by
    // FollowLeader, StartFollowing and StopFollowing.
    unit.GetAim(Aim::General).Update();
    if (CBattleObject* target = unit.GetTarget())
        facing.SetObjectHorizontal(target);
    else
        facing.SetFacing();
    facing.Update();
    unit.GetAim(Aim::Attack).Update();
}

void FaceAttackAim(CMeka& unit)
{
    unit.m_facing.sprite.base = GetFacingSide(unit.GetAim(Aim::Attack).m_nAngle);
}

void CallForRescue(CMeka& unit)
{
    const CMeka* partner = unit.m_opPartner.Get();
    // This is tested in each frame under player control. The request check keeps a unit that stays
    // broken from calling again while a call is still open.
    if (partner == nullptr || !unit.IsBroken() || partner->m_spPartnerCpu->HasRequest() || partner->IsUncontrollable())
        return;
    if (CBattleCommon::g_battleStatus.CanUseSpecial(SkillEffect::RescueSupport) ||
        partner->HasBaseSkill(SkillEffect::RescueSupport))
        unit.CallPartner(SupportKind::Rescue, -1);
}

void ControlAsPlayer(CMeka& unit)
{
    CInputHistory& history = unit.GetInputHistory();
    history.Push(unit.m_input.pressed, unit.m_input.held);

    int distance = 0;
    CBattleObject* target = unit.GetTarget();
    // During a move the target is kept. Otherwise it is chosen anew in each frame, and an enemy
    // 100 pixels behind counts as 350 away, so it loses to one 300 pixels in front.
    if (!unit.IsInWaza() && m_lpTeam)
        target = m_lpTeam->FindNearestWeighted(unit, distance, -1, kBehindPenalty, false);
    unit.SetTarget(target);
    AimAsPlayer(unit);

    unit.GetCurrentMotion().Update();
    // Cleared after the motion's update, so the motion can still use the direction, but the calls
    // below find none.
    if ((unit.m_input.held & UnitButton::Guard) != 0)
        history.newDirection = CInputHistory::kNoDirection;
    unit.TryPartnerCall();
    CallForRescue(unit);
    unit.CheckBurstSupport();
}

void RunController(CMeka& unit)
{
    unit.UpdateSlot(EventKind::CpuButton);
    if (!g_bAutoPlay && unit.m_pCpu && unit.m_pCpu->HasAlgorithm())
        unit.m_pCpu->Update();
}

// The motion in which a partner follows her leader; -1 keeps the present one.
int ChooseFollowMotion(const CMeka& unit, const CMeka& leader)
{
    const CAimTarget& aim = unit.GetAim(Aim::General);
    // The distance goes to the aim point that FollowLeader has just set in front of or behind the
    // leader, not to the leader.
    const int distance = aim.m_nGroundDistance;
    const bool isInView = !m_opCamera || m_opCamera->IsInsideFirstRange(aim.m_point.x, -aim.m_point.y, 0, -10);
    const bool isApart = std::abs(leader.m_nX - unit.m_nX) >= 50;

    if (leader.IsBroken())
        return isInView && distance >= 50 ? MotionNo::Dash : MotionNo::Guard;
    if (distance <= 10)
        return MotionNo::Stand;
    if (distance <= 50)
        return isInView ? MotionNo::Walk : MotionNo::Stand;
    // From 51 to 69 pixels a partner in view keeps her motion: at 60 a walking one walks on and a
    // dashing one dashes on. Without this gap she would switch back and forth around a single
    // border. Out of view she moves only if the leader is at least 50 pixels away sideways.
    if (distance < 70)
        return isInView ? MotionNo::None : isApart ? MotionNo::Walk : MotionNo::Stand;
    return isInView || isApart ? MotionNo::Dash : MotionNo::Stand;
}

void StopFollowing(CMeka& unit, CMeka& leader)
{
    // She turns to the leader, but beside a broken one she turns to whatever her facing aim is on.
    unit.GetAim(Aim::Attack).SetObjectHorizontal(leader.IsBroken() ? unit.GetAim(Aim::Facing).GetTarget() : &leader);
    unit.ChangeMotion(MotionNo::Stand);
    CVectorManager& vectors = unit.GetVectors();
    // Movement left over from the dash or walk is wiped, or she would slide on while standing.
    vectors.m_steered = {};
    vectors.m_key.Reset();
    vectors.m_searchDash.Reset();
}

void StartFollowing(CMeka& unit, int motion)
{
    unit.GetAim(Aim::Attack).SetMoveDirection();
    unit.ChangeMotion(motion);
    // The motion is already changed here. A request still waiting would be applied by Act later in
    // this frame and undo it.
    unit.m_nRequestedMotion = MotionNo::None;
    CVectorKey& key = unit.GetVectors().m_key;
    key.m_nSpeed = ToFixed(unit.GetMotionSpeed());
    key.SetDeceleration(0);
    key.Recalc();
}

void FollowLeader(CMeka& unit)
{
    CMeka* leader = unit.m_opPartner.Get();
    const bool isPinned = unit.m_motionNo == MotionNo::Guard && unit.GetMotion<CMotionGuard>().m_nGuardLock > 0;
    // Each motion runs for more than 5 frames before a new choice, which keeps her from flickering
    // between two of them.
    if (leader == nullptr || unit.m_bPartnerAttacking || !unit.IsGrounded() || unit.IsInWaza() ||
        unit.IsUncontrollable() || isPinned || unit.GetCurrentMotion().m_nFrame <= 5)
        return;

    CAimTarget& aim = unit.GetAim(Aim::General);
    if (leader->IsBroken())
        aim.SetBehindObject(leader);
    else
        aim.SetFrontOfObject(leader);
    // Updated at once because ChooseFollowMotion reads its distance and point.
    aim.Update();

    const int motion = ChooseFollowMotion(unit, *leader);
    if (motion != MotionNo::None && motion != unit.m_motionNo)
    {
        // She leaves her guard as a unit that lets go of the button does.
        if (unit.m_motionNo == MotionNo::Guard)
            unit.SetCancelState(CancelState::Free);
        if (motion == MotionNo::Stand)
            StopFollowing(unit, *leader);
        else
            StartFollowing(unit, motion);
    }

    FaceAttackAim(unit);
    CVectorNokezori& recoil = unit.GetVectors().m_recoil;
    // Recoil that brakes too weakly is raised to the minimum with its sign kept: -100 becomes
    // -204, 0 becomes 204 and -300 stays. Ending the hold lets the braking start at once.
    if (std::abs(recoil.m_nDeceleration) < kPartnerBraking)
    {
        recoil.SetDeceleration(recoil.m_nDeceleration < 0 ? -kPartnerBraking : kPartnerBraking);
        recoil.m_nHoldFrames = 0;
    }
}

void ControlAsPartner(CMeka& unit)
{
    if (unit.m_bPartnerAttacking)
        RunController(unit);
    const CMeka* leader = unit.m_opPartner.Get();
    // The prompt survives only while the leader is in the Break slot and the partner is not
    // attacking.
    if (leader == nullptr || leader->m_combat.commandSlot != CommandSlot::Break || unit.m_bPartnerAttacking)
    {
        unit.m_bPartnerPrompt = false;
        unit.m_nPartnerPromptKind = -1;
    }
    AimAsComputer(unit);
    unit.m_spPartnerCpu->Update();
    // FollowLeader returns early during an attack and would leave the sprite's side as it was, so
    // it is set here.
    if (unit.m_bPartnerAttacking)
        FaceAttackAim(unit);
    FollowLeader(unit);
    unit.GetCurrentMotion().Update();
}

void ControlAsComputer(CMeka& unit)
{
    RunController(unit);
    AimAsComputer(unit);
    FaceAttackAim(unit);
    unit.GetCurrentMotion().Update();
}

// False when the unit is gone.
bool ControlByScript(CMeka& unit)
{
    const bool fights = g_scriptSwitches.event == 1 && m_lpTeam;
    if (fights)
    {
        int distance = 0;
        CBattleObject* target = unit.IsInWaza() ? unit.GetTarget() : m_lpTeam->FindNearest(unit, distance, -1);
        // A target that the team does not list for this unit's slot is dropped, even one kept from
        // a running move.
        unit.SetTarget(m_lpTeam->HasTarget(unit.m_nTeamSlot, target) ? target : nullptr);
        AimAsComputer(unit);
    }
    if (unit.m_nAlgorithm >= 0)
        unit.StepAlgorithm();
    // The algorithm's step can release the unit, so this test must come before the aim and the
    // motion are touched again.
    if (unit.IsReleased())
        return false;
    if (fights)
        g_pendingCameraValue = unit.GetAim(Aim::Facing).m_nGroundDistance;
    unit.GetCurrentMotion().Update();
    return true;
}

bool HasExpressions(int group)
{
    return (group >= 28 && group <= 35) || group == 38 || group == 39 || group == 43;
}

// The later rule wins.
void ChooseExpression(CMeka& unit)
{
    constexpr int kCalmGroup = 33;

    unit.ClearFace();
    if (g_battleMode == BattleMode::FreeAction || !HasExpressions(unit.m_nMekaGroupNo))
        return;
    if (CBattleCommon::AreEnemiesDefeated(false))
        unit.SetFace(4096, 8, 0);
    if (!unit.IsPartner() && unit.IsInPinch())
        unit.SetFace(7, 3, 2);
    if (unit.IsPairBursting() && unit.m_nMekaGroupNo != kCalmGroup)
        unit.SetFace(4099, 8, 1);

    const CMeka* other = unit.m_opPartner.Get();
    // A partner without a leader is treated as if the leader were dead, while a leader without a
    // partner gets no face from this rule.
    if (other != nullptr ? other->IsDead() : unit.IsPartner())
        unit.SetFace(4100, 1, 2);
    else if (other != nullptr && other->IsBroken())
        unit.SetFace(unit.IsInWaza() ? 4099 : 4100, 1, 1);
}

void Control(CMeka& unit)
{
    if (unit.m_nControlType == ControlType::Player)
        ControlAsPlayer(unit);
    else if (unit.m_nControlType == ControlType::Partner)
        ControlAsPartner(unit);
    else if (unit.m_nControlType == ControlType::Computer)
        ControlAsComputer(unit);
    ChooseExpression(unit);
}

// Outside a fight nobody jumps, dodges or guards.
void KeepWalking(CMeka& unit)
{
    int& request = unit.m_nRequestedMotion;
    // Everything numbered from FrontRolling to Guard is caught, so a motion added inside that
    // range would be swallowed, too.
    if (request != MotionNo::Jump && (request < MotionNo::FrontRolling || request > MotionNo::Guard))
        return;
    const int stick = unit.GetStick();
    // The request turns into a dash, unless the unit stands without a direction held, dashes
    // already, or the stick is at exactly 0 or 180 degrees.
    const bool stays = (unit.m_motionNo == MotionNo::Stand && stick < 0) || unit.m_motionNo == MotionNo::Dash ||
                       stick == 0 || stick == 180;
    request = stays ? MotionNo::None : MotionNo::Dash;
}

void Hover(CMeka& unit)
{
    // The greater height counts, scaled by the Float rate: 40 and 60 at 50 percent give 30.
    const int height =
        Percent(std::max(unit.GetRecord().m_nFlight, unit.m_nFlyHeight), unit.m_vectors.rates[VectorRate::Float]);
    if (height <= 0 || unit.IsInWaza() || unit.IsUncontrollable())
        return;
    CVectorGravity& gravity = unit.GetVectors().m_gravity;
    int& mass = unit.m_vectors.rates[VectorRate::Mass];
    const int above = unit.m_nY - GetFloorHeight();
    // For a height of 30, a unit more than 40 pixels up gets its normal mass back and sinks, one
    // from 30 to 40 has its vertical speed stopped, and one below 30 is driven upwards. Scripted
    // units are not lifted.
    if (above > height + kHoverBand)
    {
        mass = 100;
    }
    else if (above >= height)
    {
        gravity.SetVelocityY(0);
    }
    else if (!unit.IsScriptDriven())
    {
        gravity.SetVelocityY(kFixedOne);
        mass = -100;
    }
}

// False when the unit is gone.
bool Act(CMeka& unit)
{
    if (!unit.IsScriptDriven())
        Control(unit);
    else if (!ControlByScript(unit))
        return false;

    // Has to filter the request before it is carried out below.
    if (g_battleMode == BattleMode::FreeAction)
        KeepWalking(unit);
    if (unit.m_nRequestedMotion >= 0)
    {
        unit.ChangeMotion(unit.m_nRequestedMotion);
        unit.m_nRequestedMotion = MotionNo::None;
    }
    if (!unit.IsScriptDriven())
    {
        const int steering = unit.m_pCpu ? unit.m_pCpu->GetSteering() : 0;
        // The computer's steering is an offset in degrees: an aim of 350 with 20 added wraps round
        // to 10.
        unit.GetCurrentMotion().ApplyMoveSpeed(Wrap(ToWhole(unit.GetAim(Aim::General).m_nAngle) + steering, 360));
    }
    if (unit.m_nPendingWaza >= 0)
    {
        unit.SelectWaza(unit.m_nPendingWaza);
        unit.m_nPendingWaza = -1;
    }
    Hover(unit);
    return true;
}

// A pending command takes the place of the tick. False when the unit is gone.
bool PlayMove(CMeka& unit, bool& isHeld)
{
    if (!isHeld)
    {
        if (unit.IsFollowing() && !unit.m_move.command)
            unit.UpdateSlot(EventKind::Effect, false);
        unit.RunChangeEvents();
    }
    if (unit.m_move.command)
    {
        isHeld = false;
        return unit.ExecPendingCommand();
    }
    unit.AdvanceMoveClock();
    isHeld = isHeld || unit.IsHeld();
    return !unit.IsReleased();
}
} // namespace

bool CMeka::BeginFrame(bool& isHeld)
{
    StepLook(*this);
    // A frozen unit ends its frame here, without control, move clock or the FrameBegun flag.
    if (!TakeInputBySpeed(*this))
        return !IsReleased();
    UpdateSpeedDivisor();
    if (!RemoveIfDefeated())
        return false;
    SpawnPhaseSparks(*this);
    // Must stay ahead of Act, in which the history takes this frame's buttons.
    if (IsManuallyControlled())
        OpenGuardWindow(*this);

    // A pending motion request skips both control and move, yet the frame still counts as begun.
    // It is tested again below in case Act has raised one.
    if (m_nMotionRequest == MotionRequest::None && !Act(*this))
        return false;
    if (m_nMotionRequest == MotionRequest::None && !PlayMove(*this, isHeld))
        return false;
    SetFlag(ObjectFlag::FrameBegun);
    return true;
}

void CMeka::SetControlType(int type)
{
    const bool isShow = g_bAutoPlay || g_battleMode == BattleMode::Script;
    if (isShow && (type == ControlType::Player || type == ControlType::Partner))
        type = ControlType::Computer;
    SelectWazaInfo(isShow ? 0 : 1);
    m_nControlType = type;

    // Read before the old CPU is destroyed so that the new one can go on with the same algorithm.
    // No CPU or a negative number gives 0.
    const int algorithm = m_pCpu ? std::max(m_pCpu->GetAlgorithmNo(), 0) : 0;
    m_pCpu.reset();
    if (type == ControlType::Partner || type == ControlType::Computer)
        RenewCpu(algorithm);
}

void CMeka::RenewCpu(int algorithm)
{
    m_pCpu = std::make_unique<CCpu>(*this);
    if (m_pMekaGroup->GetCpuEventCount() > 0)
        m_pCpu->SetAlgorithmNo(algorithm);
}

void CMeka::SelectWazaInfo(int index)
{
    if (index == 0 || index == 1)
        m_pAttackResult = m_record->m_attackResults[index].get();
}

void CMeka::SelectCpuAlgorithm(int algorithm)
{
    if (m_pCpu)
        m_pCpu->SetAlgorithmNo(algorithm);
}

void CMeka::ChangeMekaGroup(int group, int requestedMotion, bool endsMove)
{
    if (FindMekaGroup(group) == nullptr)
        return;
    // The move has to end while the group it was started from is still in place.
    if (endsMove && IsInWaza())
        EndWaza(true);
    TakeMekaGroup(group);
    m_nRequestedMotion = requestedMotion;
    // Uses the new group's status data, so it follows TakeMekaGroup. Current armour is cut but not
    // refilled: 500 stays 500 under a limit of 600 and becomes 300 under one of 300.
    m_nArmour4Max = MulDiv(GetStatusData().armour, 100, 1);
    m_nArmour[ArmourLayer::Permanent] = std::min(m_nArmour[ArmourLayer::Permanent], m_nArmour4Max);
    if (m_nControlType == ControlType::Computer)
        RenewCpu(0);
}

void CMeka::SetTarget(CBattleObject* target)
{
    SetLink(Link::Target, target);
    // The link changes in any case, but an object without a gauge leaves the last shown target on
    // the HUD.
    const bool hasGauge = target == nullptr || target->IsUnit() || target->GetType() == ObjectType::MapObject;
    if (IsHeroine() && hasGauge && m_shownTarget.Get() != target)
    {
        m_shownTarget.Set(target);
        GetBattleHud().OnTargetChanged(*this, target);
    }
}

bool CMeka::RequestGuard()
{
    if (!IsInWaza())
        m_nRequestedMotion = MotionNo::Guard;
    return false;
}

void CMeka::SetKeyMove(int speed, int degrees)
{
    CVectorKey& key = GetVectors().m_key;
    // Without move input the speed drops to 0 and the former angle is kept.
    key.m_nSpeed = HasMoveInput() ? ToFixed(speed) : 0;
    if (key.m_nSpeed != 0)
        key.m_nAngle = ToFixed(degrees);
    key.Recalc();
}

void CMeka::SetChargeState(int state)
{
    const int now = m_nChargeState;
    // The way is None, Charging, Charged, Released. Charging may be released early, Released may
    // charge again, and None can be set from anywhere. Other steps are ignored and leave the
    // effect alone.
    const bool isAllowed =
        state == ChargeState::None ||
        (state == ChargeState::Charging && (now == ChargeState::None || now == ChargeState::Released)) ||
        (state == ChargeState::Charged && now == ChargeState::Charging) ||
        (state == ChargeState::Released && (now == ChargeState::Charging || now == ChargeState::Charged));
    if (!isAllowed || HasMekaFlag(MekaFlag::NoCharge))
        return;
    if (m_opChargeEffect)
        m_opChargeEffect->Release();
    m_nChargeState = state;
}
