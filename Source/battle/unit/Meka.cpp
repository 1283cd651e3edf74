/*
 * Runs a unit through a battle, from its creation out of a CUnit record to its release. Update
 * carries out the move of a frame and closes a combo that is over, while OnFrameTick moves the
 * unit's timers and gauges. A hit leaves a number in m_nMotionRequest, which ApplyMotionRequest
 * turns into a reaction, and until that is cleared Update makes no free move and EndWaza does not
 * restore the movement values. In most of the state -1 stands for none, so clearing a technique
 * means setting its numbers to -1 and dropping its data.
 */
#include "battle/unit/Meka.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/motion/DownMotions.h"
#include "battle/motion/MotionGuard.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/DashEffect.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/ReflectInfo.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/WeakPoint.h"
#include "dressup/model/DressUpUnit.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "ui/ObjectManager.h"
#include "waza/event/EventKind.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"

#include <algorithm>

namespace
{
constexpr int kTargetValue = 5;           // with which the other teams know a new unit
constexpr int kEngagedFrames = 60;        // for which a combo outlasts what keeps it going
constexpr int kLongestFall = 7200;        // frames
constexpr int kGroundDeceleration = 102;  // a tenth of a pixel
constexpr int kLockOnPenaltyFadeOut = 30; // frames
constexpr int kLockOnPenaltyFadeIn = 10;

// PostMoveInertia::flags.
constexpr std::uint32_t kKeepsMomentum = 0x1;
constexpr std::uint32_t kKeepsGlide = 0x2;

// The computer turns its unit to where the third aim target points, which is nowhere until it has moved or aimed.
void AimAhead(CMeka& unit)
{
    for (const Aim aim : {Aim::General, Aim::Attack})
    {
        CAimTarget& target = unit.GetAim(aim);
        target.m_nAngle = target.m_nBaseAngle = unit.GetDirection();
    }
}

// -1 when the request leads nowhere.
int GetRequestedReaction(const CMeka& unit)
{
    switch (unit.m_nMotionRequest)
    {
    case MotionRequest::Recoil:
        return MotionNo::Recoil;
    case MotionRequest::KnockAway:
        return MotionNo::KnockAway;
    // A unit in Slam is already on its way down, so the request leads nowhere. From KnockAway, or
    // when it is down already, it goes straight to Down; from other motions it has to pass through
    // Slam first.
    case MotionRequest::Down:
        if (unit.m_motionNo == MotionNo::Slam)
            return MotionNo::None;
        return unit.m_motionNo == MotionNo::KnockAway || unit.IsDown() ? MotionNo::Down : MotionNo::Slam;
    case MotionRequest::Guard:
        return MotionNo::Guard;
    }
    return MotionNo::None;
}

// A combo lives while the engaged timer runs or a target is still open. Unless the computer
// controls the unit, an open target of its partner keeps the combo alive too, though the partner's
// own timer is not asked.
bool IsComboOver(const CMeka& unit)
{
    const CAttackResultManager& results = unit.GetResults();
    if (results.m_nEngagedTimer != 0 || results.HasOpenTargets())
        return false;
    return unit.m_nControlType == ControlType::Computer || !unit.m_opPartner ||
           !unit.m_opPartner->GetResults().HasOpenTargets();
}

// 0 to 3; -1 when the combo is not worth a word.
int DrawComboGrade(const CMeka& unit)
{
    const int score = unit.GetResults().m_damage.combo;
    const int base = unit.GetStatusData().comboGradeBase / (unit.IsHeroine() ? 1 : 2);
    const bool isMain = unit.IsMainPlayer();
    // With a comboGradeBase of 1000, a unit that is neither a heroine nor the main player has a
    // base of 500 and thresholds of 500, 1000, 1500 and 2000. A score of 1600 then gives grade 2,
    // and 700 gives grade 0 one time in three, otherwise -1.
    const std::array<int, 4> thresholds =
        isMain ? std::array{600, 1000, 2000, 3000} : std::array{base, 2 * base, 3 * base, 4 * base};
    // From the top down, so that the highest grade reached wins. Grade 0 is left to the last line
    // because it also needs luck.
    for (int grade = 3; grade > 0; --grade)
    {
        if (score >= thresholds[grade])
            return grade;
    }
    return score >= thresholds[0] && Rand() % (isMain ? 4 : 3) == 0 ? 0 : -1;
}

void PlayComboVoice(CMeka& unit)
{
    constexpr int kNaviSituation = 10;
    constexpr int kCategory = 11;
    constexpr int kPriority = 4;

    if (unit.IsUncontrollable() || unit.IsPartner() || CBattleCommon::AreEnemiesDefeated(false))
        return;
    const int grade = DrawComboGrade(unit);
    if (grade < 0)
        return;
    // Drawn apart from the unit's own voice below, so a heroine's combo may bring both, one or
    // neither.
    if (unit.IsHeroine() && Rand() % 2 == 0)
        SelectNaviVoice(Rand() % 50 + 50, kNaviSituation, 0);
    if (Rand() % 2 == 0)
        unit.RequestVoice(kPriority, 0, kCategory, unit.m_nVoiceChar, grade, false);
}

// Counts a locked weak point of a unit that is neither heroine nor partner, when it is active for
// this unit or for its partner.
bool HoldsAnEnemy(const CMeka& unit)
{
    for (const CMeka& other : GetUnits())
    {
        const CWeakPoint& weakPoint = *other.m_spWeakPoint;
        if (weakPoint.IsLocked() && !other.IsHeroine() && !other.IsPartner() &&
            (weakPoint.IsActiveFor(&unit) || weakPoint.IsActiveFor(unit.m_opPartner.Get())))
            return true;
    }
    return false;
}

// Leaves zero and negative values as they are.
void CountDown(int& frames)
{
    if (frames > 0)
        --frames;
}

void TickEngagement(CMeka& unit)
{
    int& timer = unit.GetResults().m_nEngagedTimer;
    // Topped up before the count, so the timer reads 59 after each tick of a technique, and the
    // combo lasts another 59 ticks once that stops. A value already above 60 is not cut down.
    if (timer < kEngagedFrames && (unit.IsInWaza() || unit.IsPairBursting() || HoldsAnEnemy(unit)))
        timer = kEngagedFrames;
    CountDown(timer);
}

void TickFall(CMeka& unit)
{
    // The frames are counted only in the air, because the increment stands behind the test for the
    // ground. OnLanded sets them back to zero.
    if (!unit.IsGrounded() && ++unit.m_nAirFrames > kLongestFall && !unit.CanFly())
    {
        if (unit.IsInWaza())
            unit.EndWaza(true);
        unit.ChangeMotion(MotionNo::Stand);
    }
    // Outside a technique the mass rate creeps back to 100 by one a tick, so 130 takes 30 ticks.
    int& mass = unit.m_vectors.rates[VectorRate::Mass];
    if (!unit.IsInWaza() && mass != 100)
        mass += mass < 100 ? 1 : -1;
}

// Zero means that no timer is running and stays so. From 3 the first tick leaves 2, and the second
// reaches 1 and turns it into kReadyForRemoval in the same call.
void TickDownTimer(CMeka& unit)
{
    if (unit.m_nDownTimer > 1)
        --unit.m_nDownTimer;
    if (unit.m_nDownTimer == 1)
        unit.m_nDownTimer = CMeka::kReadyForRemoval;
}

void TickLockOnPenalty(CMeka& unit)
{
    const int before = unit.GetLockOnPenalty();
    unit.m_lockOnPenalty.Increment();
    const int penalty = unit.GetLockOnPenalty();
    // The phase is set only when the value has changed, so a phase set for another reason is not
    // overwritten on each frame. The step to zero brings back Normal.
    if (penalty != before)
        unit.GetPhase().SetPhase(penalty > 0 ? Phase::Translucent : Phase::Normal, penalty);
}

// A unit that is back on its feet does not slide for ever.
void TickSlide(CMeka& unit)
{
    if (unit.m_move.gameFrames % 10 != 0 || unit.IsInWaza() || !unit.IsGrounded() || unit.IsUncontrollable())
        return;
    CVectorNokezori& recoil = unit.GetVectors().m_recoil;
    // Only a recoil without a deceleration gets the default one; a value that is already set
    // stays.
    if (recoil.m_nDeceleration == 0)
        recoil.SetDeceleration(kGroundDeceleration);
    CountDown(recoil.m_nTargetSpeed);
}

void ReleaseLinked(CObjectPointer& object)
{
    if (object)
        object->Release();
}
} // namespace

CMeka::CMeka(const CBattleObjectParam& param, CUnit& record)
    : CBattleObject(param, ObjectType::Unit, record.m_nTeamSlot), m_record(record.shared_from_this())
{
    m_unitRecord = m_record;
    m_pAttackResult = record.m_attackResults[0].get();
    m_nId = record.m_nId;
    m_nTensionLevel = record.GetTensionOffset();
    SetLink(Link::Owner, this);
    // Has to come before the level is read from the status data, which is filled here.
    TakeMekaGroup(record.GetMekaGroupNo());
    m_nLevel = GetStatusData().strengthLevel;
    m_nReserved1 = m_nLevel * 1000;

    m_pDashEffect = std::make_unique<CDashEffect>(*this);
    // Each motion has its own object for as long as the unit lives; ChangeMotion merely leaves one
    // and enters another.
    for (int motion = 0; motion < MotionNo::Count; ++motion)
        m_pMotion[motion] = CreateMotion(motion, *this);
    m_spExcite = std::make_shared<CExciteGaugeData>(this);
    m_spWeakPoint = std::make_shared<CWeakPoint>(this);
    m_spPartnerCpu = std::make_shared<CPartnerCpu>(this);
    m_spReflect = std::make_shared<ReflectInfo>();

    m_combat.hp = record.GetHp();
    // A negative force in the record counts as none.
    m_nForce = std::max(record.GetForce(), 0);
    LoadUnitStatus();
    m_nArmour[ArmourLayer::Permanent] = m_nArmour4Max;
    record.m_nStartHp = CUnit::kNotSet;

    CreateModel();
    CreateMultiLock(*this);
}

CMeka::~CMeka() = default;

// Number, group, status and the technique group of the running move are set together, so that they
// cannot disagree.
void CMeka::TakeMekaGroup(int group)
{
    m_nMekaGroupNo = group;
    m_pMekaGroup = FindMekaGroup(group);
    m_statusData = CopyGroupStatus(group);
    m_move.running.group = m_statusData->wazaGroup;
}

void CMeka::Release()
{
    // A second call does nothing, so the record does not take the unit back twice.
    if (IsReleased())
        return;
    m_record->TakeBack(*this);
    GetResults().ResetCombo(true);
    // The results of other units may still hold this one as a target.
    for (CMeka& unit : GetUnits())
        unit.GetResults().ForgetTarget(this);
    ReleaseLinked(m_opChargeEffect);
    ReleaseLinked(m_opMultiLock);
    if (m_nLibidoState == LibidoState::Attacking)
        EndLibidoRun();
    *m_spReflect = {};
    CBattleObject::Release();
}

void CMeka::Reset()
{
    // Must come before ResetState, which wipes the command slot and the technique data that
    // EndWaza still reads.
    if (IsInWaza())
        EndWaza(true);
    ResetState();
    ChangeMotion(MotionNo::Stand);
    if (m_opBattle)
        m_opBattle->OnUnitReset(*this);
    ReleaseLinked(m_opChargeEffect);
    m_nChargeState = ChargeState::None;
}

void CMeka::ResetState()
{
    CBattleObject::ResetState();
    SetLink(Link::Owner, this);
    // Comes after the base reset, so that the aims follow the direction the unit has then.
    AimAhead(*this);
    SetFlag(ObjectFlag::BurstMoveStarted | ObjectFlag::ScreenEffectOn | ObjectFlag::DefeatCounted |
                ObjectFlag::BurstMode | ObjectFlag::CounterMode,
            false);
    m_lockOnPenalty.SetValue(0);
    m_ownedObjects.clear();

    // Zero is a valid motion number, so none has to be -1.
    m_nRequestedMotion = m_nPendingWaza = m_nNextCommand = -1;
    m_nBufferedBits = m_nBufferedDir = 0;
    m_commandBuffer.clear();
    m_nCounterAngle = 0;

    m_nWazaNo = m_nWazaGroup = m_nWazaFrames = m_nAnimKey = m_combat.commandSlot = -1;
    m_pWazaData.reset();
    m_nCancelState = CancelState::Free;
    m_nChargeState = ChargeState::None;
    m_nInertia = m_nFlyHeight = m_nAirFrames = 0;

    m_nMotionRequest = MotionRequest::None;
    m_nStunFrames = m_nHitRepeat = m_nSlowExempt = m_nReflectCount = m_nDownTimer = 0;
    m_bAltDown = false;
    *m_spReflect = {};
    GetMotion<CMotionDown>().ClearBounce();
    GetMotion<CMotionGuard>().m_nGuardLock = 0;

    // The layers that moves and skills fill are emptied, and the permanent one is full again.
    m_nArmour = {0, 0, 0, m_nArmour4Max};
    m_nArmour4Delay = 0;
    m_spExcite->ResetTimers();
    ClearFace();

    CAttackResultManager& results = GetResults();
    results.EndCombo();
    results.ResetCombo(true);
    results.ResetTotals();
    results.ClearReceivedSequence();
    results.ClearReceived();
}

void CMeka::ResetMoveValues()
{
    ResetScaleY();
    ResetDirection();
    ResetFollowing();
    ResetCoordinateMove();
    ResetVector();
    ResetVectorRates();
    ResetPostMoveInertia();
    ResetQuake();
    ResetDrawMode();
    ResetTouchTable();
    ResetAttackState();
}

void CMeka::ResetTouchTable()
{
    // Rule 1 also ends its sideways way for the frame.
    int rule = IsUncontrollable() ? 1 : 3;
    // A technique overrides the choice above: 3 when it has an attack type, otherwise 2. EndWaza
    // drops the data, so the next reset goes by the unit's state again.
    if (m_pWazaData)
        rule = m_pWazaData->attackType != 0 ? 3 : 2;
    // Comes first, or it could overwrite the three entries set below.
    CBattleObject::ResetTouchTable();
    for (const int entry : {Touch::EnemyUnit, Touch::MapObject, Touch::MapEdge})
        m_contact.rules[entry] = rule;
}

void CMeka::ResetAirActions()
{
    m_nAirActions = 0;
    m_nAirActionMax = 1;
}

// A number out of range is ignored. Asking for the motion that is already playing leaves it and
// enters it again, so it starts anew.
void CMeka::ChangeMotion(int motion)
{
    if (motion < 0 || motion >= MotionNo::Count)
        return;
    GetCurrentMotion().Leave();
    m_pMotion[motion]->Enter();
}

void CMeka::ApplyMotionRequest()
{
    if (m_nMotionRequest == MotionRequest::None)
        return;
    // While the screen speed holds reactions back, the request stays set and is tried again on a
    // later call. A guard does not wait.
    if (m_nMotionRequest != MotionRequest::Guard && m_lpScreenSpeed && m_lpScreenSpeed->GetReactionDelay() != 0)
        return;

    // The request is still set here, so EndWaza skips RestoreMoveValues and the reaction starts
    // from the movement as it was.
    if (IsInWaza())
        EndWaza(true);
    if (const int motion = GetRequestedReaction(*this); motion != MotionNo::None)
    {
        if (HasLockOnPenalty())
            m_lockOnPenalty.StartTo(CounterMode::Linear, kLockOnPenaltyFadeOut, 0);
        // What it had meant to do before the hit would end the reaction in its first frame.
        if (m_nRequestedMotion >= 0)
            m_nRequestedMotion = MotionNo::None;
        m_nPendingWaza = -1;
        ChangeMotion(motion);
        // When this fails the method ends at once, and the request is not cleared.
        if (!ExecPendingCommand())
            return;
        Refresh();
        if (!m_move.command)
        {
            UpdateSlot(EventKind::Effect, false);
            RunChangeEvents();
        }
    }
    // Cleared last, because EndWaza above depends on it. A request that leads to no reaction is
    // dropped here too, after it has ended the technique.
    m_nMotionRequest = MotionRequest::None;
}

void CMeka::Update()
{
    bool isHeld = IsHeld();
    SetFlag(ObjectFlag::Active, false);
    // FrameBegun stays set when Update returns early below, so a later call goes on with the same
    // frame instead of beginning it twice.
    if (!HasFlag(ObjectFlag::FrameBegun) && !BeginFrame(isHeld))
        return;

    RunPositionEvents();
    isHeld = isHeld || IsStoppedBySpeed(*this);
    SetFlag(ObjectFlag::Active, !isHeld);
    if (HasPositionEvent())
    {
        const CBattleObject* followed = GetLink(Link::Followed);
        // A unit that runs before the one it follows moves only once that one has moved; until
        // then the frame is left open.
        if ((followed != nullptr && RunsAfter(*followed)) || !UpdateFollowing(isHeld, IsDirectionFirst()))
            return;
    }
    else if (m_nMotionRequest == MotionRequest::None)
    {
        UpdateFree(isHeld, IsDirectionFirst());
    }
    // The unit may have been released during its own move, and nothing below may run for it then.
    if (IsReleased())
        return;
    RunScreenEffectEvents();
    m_pDashEffect->Update();

    if (IsComboOver(*this))
    {
        EndCombo();
        // A unit under a player's control keeps what ResetCombo would clear.
        if (!IsPlayerControlled())
            GetResults().ResetCombo(true);
    }
    // A move still at frame zero is lifted to one, after the dash effect has read the count.
    m_move.gameFrames = std::max(m_move.gameFrames, 1);
    for (const int condition : {BattleCondition::UnitNear, BattleCondition::UnitFar, BattleCondition::UnitInRange})
        ReportBattleCondition(condition, m_nId);

    // The warning holds for one frame and has to be given again in the next.
    m_bAttackWarning = false;
    SetFlag(ObjectFlag::FrameBegun, false);
}

// Update calls this on each frame that finds no combo going on, not once for each combo, so what
// is done here must bear repeating.
void CMeka::EndCombo()
{
    // The grade is drawn from the combo damage, so the voice has to come before the results end
    // the combo.
    PlayComboVoice(*this);
    if (m_opBattle)
        m_opBattle->OnComboEnd(*this);
    // Without a hit in the combo there is nothing to report, which keeps an idle unit quiet.
    if (GetResults().m_attackCount.combo > 0)
        ReportBattleCondition(BattleCondition::ComboEnded, m_nId);
    GetResults().EndCombo();
    GetBattleHud().OnComboEnded(*this);

    if (!IsPlayerControlled() && m_pCpu && m_lpTeam)
        m_lpTeam->ChooseTarget(*this);
    SetFlag(ObjectFlag::ScreenEffectOn | ObjectFlag::BurstMoveStarted, false);
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->SetChannel(SlowChannel::UnitEffect, 0, 0, 0);
    // The leader's combo gives the partner its uses and attacks back; the end of the partner's own
    // combo does not.
    if (m_opPartner && !IsPartner())
    {
        m_opPartner->m_spPartnerCpu->ClearUses();
        m_opPartner->m_nPartnerAttacks = 0;
    }
    if (g_battleMode == BattleMode::Practice && CBattleCommon::g_battleStatus.practiceForceStart != 0)
        AddForce(kGaugeStock, false);
    FadeSpeedLines();
}

void CMeka::OnFrameTick()
{
    constexpr int kBurstGhostPeriod = 15;

    TickEngagement(*this);
    CountDown(m_nStunFrames);
    CountDown(m_spReflect->cooldown);
    TickFall(*this);
    TickDownTimer(*this);
    TickLockOnPenalty(*this);
    TickSlide(*this);
    m_spExcite->Tick();
    m_spWeakPoint->Tick();
    CountDown(m_nRecoverFrames);
    CountDown(m_nSlowExempt);
    if (m_move.gameFrames % kBurstGhostPeriod == 0 && IsPairBursting())
        SpawnGhost(*this, 10, 0x4040FF, 0x000040);
    CountDown(m_nGuardWindow);
    TickGauges();
    // Motions that are not playing tick as well, so their own timers run on.
    for (const std::unique_ptr<CMotion>& motion : m_pMotion)
        motion->Tick();
    // -1 means that no technique is running, and the count must not climb out of it.
    if (m_nWazaFrames >= 0)
        ++m_nWazaFrames;
    // Comes last, so that the battle sees the timers as they stand after this tick.
    if (m_opBattle)
        m_opBattle->OnUnitFrame(*this);
}

void CMeka::OnLanded()
{
    if (m_model.unit)
        m_model.unit->SetLayer(0);
    m_nAirFrames = 0;
    // A guard goes on through the landing and only ends its slide. A unit that is out of control
    // falls into Down instead of landing on its feet.
    if (IsGuarding())
        GetMotion<CMotionGuard>().EndGuardSlide();
    else
        ChangeMotion(IsUncontrollable() ? MotionNo::Down : MotionNo::Landing);

    CVectorManager& vectors = GetVectors();
    vectors.m_recoil.m_nTargetSpeed = 0;
    // A technique that goes on after the landing keeps its own gravity and facing.
    if (!IsInWaza())
    {
        vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
        SnapFacing();
    }
    m_vectors.rates[VectorRate::Mass] = 100;
    vectors.m_searchDash.Reset();
    m_nAirActions = 0;
    SetFlag(ObjectFlag::AirMoveStarted, false);
}

void CMeka::OnLeftFloor()
{
    if (m_model.unit)
        m_model.unit->SetLayer(1);
    // The dust belongs to the floor, so it takes the floor's height and not the unit's.
    SpawnEffect(UnitEffectMove::Dust, m_nX, GetFloorHeight(), m_nZ);
}

void CMeka::OnMoved()
{
    ATTACKRESULT* statistics = IsPlayerControlled() ? CBattleCommon::GetActiveStatistics() : nullptr;
    if (statistics == nullptr)
        return;
    // Distances are scaled by 10 / 3 before the fraction is cut off, so 30 pixels count as 100 and
    // 0.9 still counts as 3. The height below uses the same scale.
    if (m_motionNo == MotionNo::Dash)
        statistics->dashDistance += std::max(ToWhole(MulDiv(m_place.distanceMoved, 10, 3)), 0);
    const int height = std::max(ToWhole(MulDiv(GetVectors().m_position.y, 10, 3)), 0);
    statistics->greatestHeight = std::max<std::uint32_t>(statistics->greatestHeight, height);
}

void CMeka::CountStatistic(std::uint32_t ATTACKRESULT::*word) const
{
    if (ATTACKRESULT* statistics = IsPlayerControlled() ? CBattleCommon::GetActiveStatistics() : nullptr)
        ++(statistics->*word);
}

// A move that cannot be played counts as one that has ended, so the motion goes on to whatever
// follows it.
bool CMeka::OnMoveFailed()
{
    GetCurrentMotion().OnMoveEnd();
    return true;
}

// As if the technique had come to its end, or the unit would wait for that for ever.
void CMeka::OnWazaStopped()
{
    if (!IsInWaza())
        return;
    // The technique is cleared first, so that the motion no longer finds it when it is told of the
    // end.
    EndWaza(true);
    GetCurrentMotion().OnMoveEnd();
}

void CMeka::OnOwnObjectRemoved()
{
    // A pointer to a removed object reads as empty, so one pass drops whatever has gone since the
    // last call.
    std::erase_if(m_ownedObjects, [](const CObjectPointer& object) { return !object; });
    GetResults().PurgeReleasedTargets();
}

void CMeka::RestartLockOnPenalty()
{
    m_lockOnPenalty.Start(CounterMode::Linear, kLockOnPenaltyFadeIn, 0, GetLockOnPenalty());
}

void CMeka::RefreshGauge()
{
    GetBattleHud().RefreshUnit(*this);
}

void CMeka::EndWaza(bool keepFacing)
{
    // Needs the command slot, which is set to -1 further down.
    GetResults().CloseAttack(m_combat.commandSlot);

    // A reference into the input history: setting it to kNoDirection below uses the direction up,
    // whether or not the unit has turned.
    int& wanted = GetInputHistory().newDirection;
    const bool mayTurn = !m_pWazaData || (m_pWazaData->flags & WazaFlag::KeepsFacing) == 0;
    // 0 and 180 name no side to turn to, so the unit keeps its facing for them.
    if (mayTurn && keepFacing && IsManuallyControlled() && wanted > 0 && wanted != 180)
        TurnToSide(wanted);
    wanted = CInputHistory::kNoDirection;

    m_nWazaNo = m_nWazaGroup = m_nWazaFrames = m_combat.commandSlot = -1;
    m_pWazaData.reset();
    m_nArmour[ArmourLayer::Skill] = m_nArmour[ArmourLayer::Move] = 0;
    m_look.shadowDensity = kFullScale;
    m_nCancelState = CancelState::Free;
    ReleaseLockTargets(*this);
    for (CMeka& unit : GetUnits())
        unit.m_spWeakPoint->CancelIfIdle(this);

    CVectorManager& vectors = GetVectors();
    if (IsGrounded())
    {
        vectors.m_searchDash.Reset();
        // On the ground only an upward speed is taken away: 5 becomes 0, while -3 stays.
        vectors.m_gravity.SetVelocityY(std::min(vectors.m_gravity.m_velocity.y, 0));
    }
    // Puts the shapes of the current frame back on the model, in case the technique had set
    // others.
    if (m_model.unit && m_contact.frameShapes.IsValid())
        m_model.unit->SetCollisionShapes(ShapeChannel::Body, m_contact.frameShapes);
    // With a reaction pending, the movement is left for that reaction to deal with.
    if (m_nMotionRequest == MotionRequest::None)
        RestoreMoveValues();
    ShowSlotItem(-1);

    if (IsPartner())
    {
        m_spPartnerCpu->m_bLeaderFreed = false;
        m_spPartnerCpu->Reset();
    }
    ReleaseSlashTrails();
}

void CMeka::RestoreMoveValues()
{
    m_vectors.postMoveInertia.isOn = false;
    // A copy: entering the stand state resets them.
    const PostMoveInertia inertia = m_vectors.postMoveInertia;
    CVectorManager& vectors = GetVectors();
    CVectorKey& glide = vectors.m_searchDash;
    if ((inertia.flags & kKeepsGlide) == 0)
        glide.Reset();
    m_vectors.rates[VectorRate::SearchDash] = 100;

    const bool keepsMomentum = (inertia.flags & kKeepsMomentum) != 0;
    // Has to come before the glide is set below, since entering the stand state would wipe it.
    if (keepsMomentum && m_motionNo == MotionNo::Jump)
        ChangeMotion(MotionNo::Stand);
    int& mass = m_vectors.rates[VectorRate::Mass];
    // With limits of 80 and 120, a mass of 60 becomes 80 and one of 150 becomes 120.
    mass = std::min(std::max(mass, inertia.minGravity), inertia.maxGravity);
    if (keepsMomentum)
    {
        if (IsGrounded())
            glide.SetDeceleration(kGroundDeceleration);
        // The ground speed is carried into the glide within the limits of the technique: with 4 to
        // 10, a speed of 2 goes on as 4.
        const int speed = std::min(std::max(vectors.m_nGroundLength, inertia.minSpeed), inertia.maxSpeed);
        glide.Set(speed, WrapAngle(vectors.m_waza.m_nAngle), 0);
    }

    // Only now, because the glide above takes its angle from this vector.
    vectors.m_waza.Reset();
    m_vectors.speed = 0;
    // Small deviations are kept; only a gravity at least one whole unit below the usual is set
    // back.
    if (vectors.m_gravity.m_nGravity <= CVectorGravity::kUsualGravity - kFixedOne)
        vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
}

CMeka* CreateMeka(CUnit& record, int x, int y, int z, int facing)
{
    const int group = record.GetMekaGroupNo();
    if (FindMekaGroup(group) == nullptr || GetObjectsOfType(ObjectType::Unit).GetCount() > CMeka::kMaxUnits)
        return nullptr;
    // The group is loaded before the unit is built, because the constructor already creates its
    // model.
    if (m_lpMekaLoader)
        m_lpMekaLoader->LoadNow(group);

    CBattleObjectParam param;
    param.position = {x, y, z};
    CMeka* unit = RegisterObject(std::make_unique<CMeka>(param, record));
    if (unit == nullptr)
        return nullptr;
    // The slot is asked first, so a record with a slot becomes a player's unit even if it is
    // marked as a partner.
    unit->SetControlType(record.m_nSlot >= 0 ? ControlType::Player
                         : record.m_bPartner ? ControlType::Partner
                                             : ControlType::Computer);
    // The unit needs a running move before it can be turned and refreshed, so the stand motion is
    // entered and its command carried out first.
    unit->ChangeMotion(MotionNo::Stand);
    if (!unit->ExecPendingCommand())
        return nullptr;
    unit->SetDirection(WrapAngle(ToFixed(facing)));
    unit->GetVectors().m_nGroundDirection = unit->GetDirection();
    // The aims have to be set again, because the unit has only now been given its facing.
    AimAhead(*unit);
    unit->Refresh();

    if (const int height = unit->GetStatusData().floatHeight; height > 0)
    {
        // The height is kept in the record as well as in the unit, and the position is raised by
        // the same amount.
        record.m_nFlight = unit->m_nFlyHeight = height;
        unit->SetPosition(unit->m_nX, unit->m_nY + height, unit->m_nZ);
    }
    if (!record.m_bPartner && m_lpTeam)
    {
        for (int slot = 0; slot < m_lpTeam->GetSlotCount(); ++slot)
        {
            // A unit is no target for its own team: from slot 1 of three, it is made known to
            // slots 0 and 2. Partners are not entered at all.
            if (slot != record.m_nTeamSlot)
                m_lpTeam->AddTarget(slot, unit, kTargetValue);
        }
    }
    return unit;
}
