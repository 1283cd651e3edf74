/*
 * Holds what the motion states share: creating them, running their clips, queuing moves and
 * reading common input. A clip kind becomes a file name, then an entry of the motion groups, whose
 * key times set the range of a counter; each frame the counter's value becomes the time that the
 * model shows. Moves are not started here but left as the unit's pending command, and a new motion
 * is asked for through the requested number. States therefore call these helpers from their own
 * updates and leave the switch to the unit.
 */
#include "battle/motion/Motion.h"

#include "battle/motion/DownMotions.h"
#include "battle/motion/GroundMotions.h"
#include "battle/motion/JumpMotions.h"
#include "battle/motion/MotionGuard.h"
#include "battle/motion/MotionSprite.h"
#include "battle/motion/ReactionMotions.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/Camera.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>
#include <utility>

namespace
{
// With keys scaled by 300, a clip can advance by fractions of its time unit while the counter
// stays an integer.
constexpr int kClipScale = 300; // steps of the counter to one unit of clip time
constexpr int kClimbSpeed = 2;  // pixels by which a flying unit changes its height in a frame
constexpr std::uint32_t kSideways = BattleButton::Left | BattleButton::Right;

// Indexed directly by motion number, so the order must follow MotionNo.
constexpr const char* kMotionNames[MotionNo::Count] = {
    "停止",
    "歩行",
    "ダッシュ",
    "ジャンプ",
    "着地",
    "のけぞり",
    "吹き飛び",
    "ダウン（叩き付け）",
    "ダウン",
    "起き上がり",
    "スプライトアニメ",
    "回避：前方",
    "回避：後方",
    "バックステップ",
    "サーチダッシュ",
    "緊急回避：後転",
    "緊急回避：ジャンプ",
    "ガード",
    "気絶(スタン)",
};

// Compares the number with each listed state's kNo in turn, one type per recursion. A number that
// matches none goes to the factory for evasions.
template <class State, class... Others>
std::unique_ptr<CMotion> CreateOneOf(int motion, CMeka& unit)
{
    if (motion == State::kNo)
        return std::make_unique<State>(unit);
    if constexpr (sizeof...(Others) > 0)
        return CreateOneOf<Others...>(motion, unit);
    else
        return CreateEvasionMotion(motion, unit);
}
} // namespace

const char* GetMotionName(int motion)
{
    return motion >= 0 && motion < MotionNo::Count ? kMotionNames[motion] : "";
}

std::unique_ptr<CMotion> CreateMotion(int motion, CMeka& unit)
{
    return CreateOneOf<CMotionStand, CMotionWalk, CMotionDash, CMotionJump, CMotionLanding, CMotionNokezori,
                       CMotionHukitobi, CMotionDownTataki, CMotionDown, CMotionWakeUp, CMotionSprite, CMotionGuard,
                       CMotionStun>(motion, unit);
}

CMotion::CMotion(CMeka& unit) : m_lpMeka(&unit) {}

void CMotion::Reset()
{
    ClearClip();
    m_counter.SetValue(0);
    m_lpMeka->ResetMoveValues();
    // In the air the inertia is kept, so a change of state does not break off the flight.
    if (m_lpMeka->IsGrounded())
        m_lpMeka->m_nInertia = 0;
    int& gravity = GetVectors().m_gravity.m_nGravity;
    // Only ever raised: a gravity stronger than usual survives the reset.
    if (ToWhole(gravity) < ToWhole(CVectorGravity::kUsualGravity))
        gravity = CVectorGravity::kUsualGravity;
}

void CMotion::Update()
{
    // Asked first, so a script also overrides the player's control of a unit.
    if (m_lpMeka->IsScriptDriven())
        UpdateScripted();
    else if (!m_lpMeka->IsPlayerControlled())
        UpdateCpu();
    else
        UpdatePlayer();
}

// By default a state does not move by the stick; those that do override this.
void CMotion::ApplyMoveSpeed(int)
{
    m_lpMeka->SetKeyMove(0, 0);
}

void CMotion::OnMoveEnd()
{
    StopWaza();
    Reset();
    // The end of the move would else be met again in every frame, and none would pass.
    QueueStop();
}

int CMotion::MapUnarmedClip(int kind) const
{
    if (!m_lpMeka->GetRecord().HasFlag(UnitFlag::Unarmed))
        return kind;
    switch (kind)
    {
    case ClipKind::Stand:
        return ClipKind::UnarmedStand;
    // Unarmed, both directions share a single clip, as they do for running.
    case ClipKind::Walk:
    case ClipKind::WalkBack:
        return ClipKind::UnarmedWalk;
    case ClipKind::Run:
    case ClipKind::RunBack:
        return ClipKind::UnarmedRun;
    }
    return kind;
}

// The model's own file for the kind wins; the default file fills in when there is no model or it
// names none.
std::string CMotion::GetClipName(int kind) const
{
    kind = MapUnarmedClip(kind);
    const CDressUpUnit* model = m_lpMeka->m_model.unit.get();
    if (model != nullptr && !model->GetMotionFileName(kind).empty())
        return model->GetMotionFileName(kind);
    return GetDefaultMotionFile(kind);
}

// Goes through ShowClip to share its cached search. A clip that is not found leaves the fresh
// DisplayClip's group negative, which yields null.
const CMotionData* CMotion::FindClip(int kind) const
{
    DisplayClip clip;
    ShowClip(clip, kind);
    return clip.group >= 0 ? g_motionGroupManager->FindEntry(clip.group, clip.item) : nullptr;
}

// Leaves `clip` untouched when nothing is found, so the caller's display stands. A failed search
// is remembered too and is not repeated each frame for the same name.
void CMotion::ShowClip(DisplayClip& clip, int kind) const
{
    // The table is searched only when the name changes.
    if (std::string name = GetClipName(kind); name != m_foundName)
    {
        m_nFoundGroup = m_nFoundItem = -1;
        if (g_motionGroupManager)
            g_motionGroupManager->FindOrLoadMotion(name, m_nFoundGroup, m_nFoundItem);
        m_foundName = std::move(name);
    }
    if (m_nFoundGroup >= 0 && g_motionGroupManager)
        clip = {m_nFoundGroup, m_nFoundItem, 0, m_nTime};
}

int CMotion::GetAirClip() const
{
    // Anything below 1 counts as falling, so the standstill at the top of the arc already shows
    // the fall.
    return GetVectors().m_gravity.m_velocity.y < 1 ? ClipKind::Falling : ClipKind::Rising;
}

void CMotion::LoadClipKeys(int kind)
{
    const CMotionData* clip = FindClip(kind);
    const std::shared_ptr<const CDressUpMotion> motion = clip != nullptr ? clip->GetMotion() : nullptr;
    // Without a motion the list is empty; GetKey then answers 0 and the clip's own length is 0.
    m_keyList = motion ? motion->GetKeyTimes() : std::vector<int>();
}

void CMotion::PlayClip(int kind, int frames)
{
    if (const CMotionData* clip = FindClip(kind))
        m_lpMeka->SetModelMotion(clip->CreateDressUpMotion());
    // The keys must be in place before RunClip, which looks up both ends. With keys 0, 8 and 20
    // and negative `frames`, the clip takes 20 - 0 = 20 steps.
    LoadClipKeys(kind);
    RunClip(0, -1, frames >= 0 ? frames : GetKey(-1) - GetKey(0));
    m_nFrame = 0;
}

int CMotion::GetKey(int index) const
{
    if (m_keyList.empty())
        return 0;
    // Any index outside the list means the last key: with 0, 8 and 20, both -1 and 7 give 20.
    return index < 0 || index >= std::ssize(m_keyList) ? m_keyList.back() : m_keyList[index];
}

// Key 20 becomes the counter value 20 * 300 = 6000. The time is taken at once, so the first frame
// shows the starting pose and not that of the previous clip.
void CMotion::RunClip(int fromKey, int toKey, int steps)
{
    m_counter.Start(CounterMode::Linear, steps, MulDiv(GetKey(fromKey), kClipScale, 1),
                    MulDiv(GetKey(toKey), kClipScale, 1));
    TakeClipTime();
}

void CMotion::PaceClip(int extraTicks)
{
    // The lower bound of 1 keeps a factor of zero or less from reaching the counter.
    m_counter.SetFactor(std::max(m_lpMeka->m_move.ticksPerFrame + extraTicks, 1));
}

// Takes the time before counting on, so the final pose is shown before the end is reported. A
// looping clip also returns true at the end of each round and then starts over.
bool CMotion::AdvanceClip()
{
    PaceClip(0);
    TakeClipTime();
    if (!m_counter.IsAtEnd())
    {
        m_counter.Increment();
        return false;
    }
    if (m_bLoop)
        m_counter.Reset();
    return true;
}

void CMotion::TakeClipTime()
{
    // Turns the counter into fixed point: 6000 * 1024 / 300 = 20480, which is 20 times 1024.
    m_nTime = MulDiv(m_counter.GetValue(), kFixedOne, kClipScale);
}

void CMotion::ClearClip()
{
    m_keyList.clear();
    m_nTime = kFixedOne;
    m_bLoop = false;
}

bool CMotion::StartMotionMove(int slot)
{
    const bool isUnarmed = m_lpMeka->GetRecord().HasFlag(UnitFlag::Unarmed);
    // An unarmed unit looks in a different slot, so it may lack a move that it has when armed. The
    // false from QueueMove then tells the state to use a clip.
    const MekaMotionSlot move = m_lpMeka->m_pMekaGroup->GetMotionSlot(isUnarmed ? GetUnarmedMotionSlot(slot) : slot);
    return QueueMove(move.group, move.waza);
}

bool CMotion::QueueMove(int group, int move)
{
    if (group < 0)
        group = m_lpMeka->GetStatusData().wazaGroup;
    // A move that does not exist would take the unit off the field.
    if (!g_wazaGroupManager || !g_wazaGroupManager->GetWaza(group, move))
        return false;
    // There is a single pending command, so a later QueueMove or QueueStop replaces this one.
    m_lpMeka->m_move.command = PendingCommand::StartUnitMove(move, group);
    return true;
}

// Queues the empty move, -1 in both places, which leaves the display to the state's own clip.
void CMotion::QueueStop()
{
    m_lpMeka->m_move.command = PendingCommand::StartMove(-1, -1);
}

void CMotion::StopWaza()
{
    if (m_lpMeka->IsInWaza())
        m_lpMeka->EndWaza(true);
}

void CMotion::CheckJumpOrFly()
{
    CMeka& unit = *m_lpMeka;
    if (unit.IsInWaza())
        return;
    const int stick = unit.GetStick();
    // The stick counts in degrees from down: 0 is down, 180 up, and negative is neutral. Up covers
    // 45 degrees to either side, 135 to 225.
    const bool isUp = stick >= 135 && stick <= 225;
    if (unit.IsGrounded() && isUp)
        unit.m_nRequestedMotion = MotionNo::Jump;
    // Flying units also change height, 2 pixels a frame, with down reaching from 315 through 0 to
    // 45. A flyer on the ground that holds up does both: it asks for the jump and climbs.
    if (!unit.CanFly() || unit.GetStatusData().floatHeight < 1)
        return;
    if (isUp)
        unit.m_nFlyHeight += kClimbSpeed;
    else if (stick >= 0 && (stick <= 45 || stick >= 315))
        unit.m_nFlyHeight -= kClimbSpeed;
}

void CMotion::CheckGuardInput()
{
    CMeka& unit = *m_lpMeka;
    const bool isPressed = (unit.m_input.pressed & UnitButton::Guard) != 0;
    if (!isPressed && (unit.m_input.held & UnitButton::Guard) == 0)
        return;
    // A fresh press evades only with the stick exactly sideways; at 135 it guards. A button held
    // on from earlier evades only out of a running move with left or right held, and otherwise
    // guards.
    if (isPressed && (unit.GetStick() == 90 || unit.GetStick() == 270))
        unit.RequestEvasion(EvasionInput::GuardWithDirection);
    else if (!isPressed && unit.IsInWaza() && (unit.m_input.held & kSideways) != 0)
        unit.RequestEvasion(EvasionInput::FromMove);
    else
        unit.RequestGuard();
}

void CMotion::EndEvasion()
{
    // Clears the flag as it tests it, so a second call does nothing until m_bFirst is set again.
    if (!std::exchange(m_bFirst, false))
        return;
    if (m_lpMeka->m_vectors.postMoveInertia.isOn)
        m_lpMeka->RestoreMoveValues();
    else
        GetVectors().m_jump.Reset();
}

void CMotion::PayEvasionCancel()
{
    CMeka& unit = *m_lpMeka;
    if (!unit.IsInWaza())
        return;
    const bool isFree = unit.m_nCancelState == CancelState::Free || unit.m_nCancelState == CancelState::FreeForCpu;
    // The cancel state and the dodge window decide only about the effect; the move ends and the
    // stock is paid in either case.
    if (unit.m_combat.dodgeWindows[2] < 0 || !isFree)
        unit.PlayEvasionCancelEffect();
    StopWaza();
    PayStock();
}

void CMotion::PayStock()
{
    m_lpMeka->AddExcite(-kGaugeStock);
}

void CMotion::FollowWithCamera()
{
    // Locks only when the camera is on something else, so calling this repeatedly does not restart
    // the lock.
    if (m_lpMeka->IsManuallyControlled() && m_opCamera && m_opCamera->GetLockedObject() != m_lpMeka)
        m_opCamera->LockObject(m_lpMeka);
}

void CMotion::LoseControl()
{
    m_lpMeka->SetCancelState(CancelState::Closed);
    FollowWithCamera();
    m_lpMeka->SetChargeState(ChargeState::Released);
}

void CMotion::AimKeyVector()
{
    CVectorManager& vectors = GetVectors();
    vectors.m_nGroundLength = vectors.m_nLength = 0;
    // Keeps the speed and replaces the angle; the lengths are cleared because the way covered so
    // far belongs to the old direction.
    vectors.m_key.Set(vectors.m_key.m_nSpeed, m_lpMeka->GetAim(Aim::General).m_nAngle, 0);
}

void CMotion::StopTurning()
{
    m_lpMeka->m_vectors.direction.speed = 0;
    m_lpMeka->m_facing.sprite.SetSpeed(0);
}

bool CMotion::IsStopRequested() const
{
    return m_lpMeka->m_nRequestedMotion == MotionNo::Stop;
}

CVectorManager& CMotion::GetVectors() const
{
    return m_lpMeka->GetVectors();
}

Vector3 CMotion::GetFlightVelocity() const
{
    return GetVectors().m_recoil.m_velocity + GetVectors().m_gravity.m_velocity;
}
