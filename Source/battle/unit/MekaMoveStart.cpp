/*
 * Takes a unit from one attack move into the next and plays the effects of a move that was cut
 * short. SelectWaza leads: it ends the running move, takes over the new record, does the
 * bookkeeping for a player's command or a computer's choice, settles force and excite, reports the
 * move and leaves a pending command to start it. The helpers rely on this order, since later ones
 * read the record, number and command slot that earlier ones have set. An Interrupted value
 * carries what has to be known about the old move past the point where the new one replaces it.
 */
#include "battle/unit/Meka.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/cpu/CpuWork.h"
#include "battle/motion/Motion.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleStep.h"
#include "battle/shot/AttackMemory.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Camera.h"
#include "battle/stage/DiraviGroups.h"
#include "battle/stage/ScreenEffectManager.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/MultiLock.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/WeakPoint.h"
#include "engine/platform/Trace.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>
#include <utility>

// The start of an attack move, and what shows that one was cut short.

namespace
{

constexpr int kZoomBackFrames = 20;
constexpr int kForcePerLevel = 100;
constexpr int kBurstCorrection = 50; // percent
constexpr int kGhostFrames = 20;

// In the dungeon-floor challenge the moves of these groups pay their excite by their own events.
constexpr int kFirstSelfPayingGroup = 11;
constexpr int kLastSelfPayingGroup = 17;

// The move that gives way.
struct Interrupted
{
    std::shared_ptr<const CMekaWazaGroup> record; // null: none ran
    int number = -1;
    // True if the old move could be cancelled freely and had a command slot.
    bool wasOpen = false;
};

// Ends the move that runs, if any, and returns what BeginOrdinaryMove must know about it. The copy
// is made before EndWaza and TakeRecord change the unit.
Interrupted EndRunningMove(CMeka& unit, const CMekaWazaGroup& next)
{
    int& gravity = unit.GetVectors().m_gravity.m_nGravity;
    if (!unit.IsInWaza())
    {
        // Without a running move, gravity that is weaker than usual is restored even in the air,
        // while stronger gravity stays until the unit stands on the ground.
        if (unit.IsGrounded() || ToWhole(gravity) < ToWhole(CVectorGravity::kUsualGravity))
            gravity = CVectorGravity::kUsualGravity;
        return {};
    }
    const bool isOpen = unit.m_nCancelState == CancelState::Free || unit.m_nCancelState == CancelState::FreeForCpu;
    const Interrupted former{unit.m_pWazaData, unit.m_nWazaNo, isOpen && unit.m_combat.commandSlot >= 0};
    if (former.record->IsBurst())
        CBattleCommon::StartCameraZoom(kZoomBackFrames, CBattleCommon::kKeepZoom, kFullScale);
    // A strong move that gives way to a finisher gets the big presentation, and this is decided
    // while the old move is still in place.
    if (former.record->IsStrong() && (next.flags & WazaFlag::Finisher) != 0)
        unit.PlayBurstPresentation();
    unit.EndWaza(false);
    // Out of a running move, a unit in the air keeps the gravity that the old move has left it
    // with.
    if (unit.IsGrounded())
        gravity = CVectorGravity::kUsualGravity;
    return former;
}

void TakeRecord(CMeka& unit, int number, std::shared_ptr<const CMekaWazaGroup> record)
{
    // Invincibility and evasion belong to the old move and end with it. Other protection bits
    // stay.
    unit.m_combat.protection &= ~(Protection::Invincible | Protection::Evading);
    unit.m_nCancelState = CancelState::Closed;
    for (const int layer : {ArmourLayer::Skill, ArmourLayer::Move, ArmourLayer::WakeUp})
        unit.m_nArmour[layer] = 0;
    unit.m_nWazaFrames = unit.m_nRecoverFrames = 0;
    unit.m_nWazaNo = number;
    unit.m_pWazaData = std::move(record);
    unit.SetFlag(ObjectFlag::HitByBurst, false);
    unit.GetVectors().m_steered = {};
    // Recoil is dropped in the air only, so on the ground the push goes on into the new move.
    if (!unit.IsGrounded())
        unit.GetVectors().m_recoil.Reset();
}

void PutPartnerBehind(const CMeka& unit)
{
    if (unit.IsPlayerControlled() && unit.m_opPartner)
        unit.m_opPartner->SetPriorityBonus(MekaPair::kBehindLeader);
}

void BeginCommand(CMeka& unit)
{
    // The waiting command is used up here, so one input starts one move.
    const int slot = unit.m_combat.commandSlot = std::exchange(unit.m_nNextCommand, -1);
    // The later steps of the ground chain keep their direction. The slot Ground itself and those
    // from GroundSingle on may turn with the stick.
    const bool continuesGroundChain = slot > CommandSlot::Ground && slot < CommandSlot::GroundSingle;
    if (unit.IsStickSideways() && !continuesGroundChain)
        unit.TurnToSide(unit.GetStick());

    CAttackResultManager& results = unit.GetResults();
    // Read before ReportMove passes this move on to the results. A place of 0 means that the move
    // opens a combo, so the old combo is reset and the HUD is told.
    const int place = results.m_attackCount.combo;
    unit.SetAttackMemory(CreateAttackMemory(slot, place));
    if (place == 0)
        results.ResetCombo(true);
    GetBattleHud().OnMoveStarted(unit, slot, place == 0);

    if (!IsChainSlot(slot))
        unit.GetInputHistory().newDirection = CInputHistory::kNoDirection;
    unit.CallPartner(SupportKind::MoveStart, slot);
    PutPartnerBehind(unit);
}

void BeginComputerMove(CMeka& unit)
{
    // A computer's move has no command, so its own number stands in as the slot, and later steps
    // such as ReportMove can read the slot in either case.
    unit.m_combat.commandSlot = unit.m_nWazaNo;
    if (CCpuWorkAttack* work = unit.m_pCpu && !unit.IsScriptDriven() ? unit.m_pCpu->GetAttackWork() : nullptr)
        work->RollCancel();
    if (!IsHudBattle())
        return;
    CAimTarget& aim = unit.GetAim(Aim::Attack);
    aim.SetObjectHorizontal(unit.GetTarget());
    aim.m_nAngleOffset = 0;
}

void PutOnSkillArmour(CMeka& unit)
{
    if (!unit.IsHeroine() && !unit.IsPartner())
        return;
    const int slot = unit.m_combat.commandSlot;
    const bool isSingle =
        unit.IsHeroine() && (slot == CommandSlot::GroundSingle || slot == CommandSlot::GroundSingle + 1);
    // TakeRecord has cleared the armour layers before this. With a MoveArmour of 10 and a
    // SingleArmour of 5, a heroine in one of the two single slots gets 15, and a partner gets 10.
    unit.SetArmour1(unit.GetSkill(SkillEffect::MoveArmour) + (isSingle ? unit.GetSkill(SkillEffect::SingleArmour) : 0));
}

void BeginBurstMove(CMeka& unit)
{
    unit.AddForce(-kGaugeStock, false);
    int& correction = unit.GetResults().m_nComboCorrection;
    const bool isRepeated =
        unit.HasFlag(ObjectFlag::BurstMode | ObjectFlag::ScreenEffectOn | ObjectFlag::BurstMoveStarted);
    // The first burst move clears the correction. A repeated one adds 50 but ends at 50 at most: 0
    // becomes 50, 50 stays 50 and -30 becomes 20.
    correction = isRepeated ? std::min(correction + kBurstCorrection, kBurstCorrection) : 0;
    if (m_opScreenEffectManager && (unit.IsManuallyControlled() || unit.IsPartner()))
        m_opScreenEffectManager->StartCutIn(unit.IsManuallyControlled() ? 0 : 1, unit.GetHeroine());
    // Set after the test above, so that a move does not count as its own repetition.
    unit.SetFlag(ObjectFlag::BurstMoveStarted);
}

// Tells whether the new move may replace the old one without the cancel effect. That holds if the
// old move was open, if the same move may repeat, or if both moves chain and the new one does not
// break the chain. former.record must not be null, which the caller checks first.
bool IsFreeCancel(const Interrupted& former, int number, std::uint32_t flags)
{
    const bool repeats = former.number == number && (flags & WazaFlag::Repeats) != 0;
    const bool chains = (former.record->flags & flags & WazaFlag::Chains) != 0 && (flags & WazaFlag::BreaksChain) == 0;
    return former.wasOpen || repeats || chains;
}

void BeginOrdinaryMove(CMeka& unit, const Interrupted& former)
{
    const CMekaWazaGroup& record = *unit.m_pWazaData;
    if (former.record && former.record->IsStrong() && !IsFreeCancel(former, unit.m_nWazaNo, record.flags))
        unit.PlayCancelEffect();
    // Both ends belong to the range, so groups 11 to 17 are left out of the payment below.
    // Finishers are left out as well.
    const bool paysItself = record.wazaGroup >= kFirstSelfPayingGroup && record.wazaGroup <= kLastSelfPayingGroup;
    if (g_gameMode == GameMode::Diravi && (record.flags & WazaFlag::Finisher) == 0 && !paysItself)
        unit.AddExcite(-unit.GetExciteCost(unit.m_nWazaNo));
}

void ReportMove(CMeka& unit)
{
    CAttackResultManager& results = unit.GetResults();
    // This comes first, so that the combo count reported below is read after the results know of
    // this move.
    results.Attack(unit.m_combat.commandSlot);
    ReportBattleCondition(BattleCondition::MoveUsed, unit.m_nId, unit.m_nWazaNo);
    ReportBattleCondition(BattleCondition::ComboReached, unit.m_nId, results.m_attacks.combo);
    ReportBattleCondition(BattleCondition::GroundHitsReached, unit.m_nId, g_battleTimers.groundHits);
}

void PrepareFall(CMeka& unit)
{
    if (unit.IsGrounded())
    {
        unit.m_vectors.rates[VectorRate::Mass] = 100;
    }
    else if (!unit.HasFlag(ObjectFlag::AirMoveStarted))
    {
        // The first move in the air ends any time without gravity. The flag lets later ones keep
        // theirs.
        unit.SetFlag(ObjectFlag::AirMoveStarted);
        unit.m_vectors.gravityOffFrames = 0;
    }
}

void ReleaseWeakPoints(const CMeka& attacker)
{
    for (CMeka& unit : GetUnits())
        unit.m_spWeakPoint->CancelIfIdle(&attacker);
}

} // namespace

// An unknown number is traced and leaves the running move untouched, because nothing has been
// changed by then.
void CMeka::SelectWaza(int waza)
{
    if (!m_pMekaGroup->HasWaza(waza))
    {
        Trace("ERROR:技指定オーバー（%s に%4d番の技はない）", m_pMekaGroup->fileName.c_str(), waza);
        return;
    }
    const auto record = m_pMekaGroup->GetWaza(waza);
    GetCurrentMotion().OnAttackSelected();
    ClearFace();
    ApplyFace();

    const Interrupted former = EndRunningMove(*this, *record);
    TakeRecord(*this, waza, record);
    if (IsManuallyControlled())
        BeginCommand(*this);
    else
        BeginComputerMove(*this);
    // Needs the command slot from the step before and the armour layers that TakeRecord has
    // cleared.
    PutOnSkillArmour(*this);
    // Level 0 gives 100 force and level 2 gives 300. It is added before a burst move takes its
    // stock from the gauge.
    AddForce((record->attackLevel + 1) * kForcePerLevel, true);
    if (record->IsBurst())
        BeginBurstMove(*this);
    else
        BeginOrdinaryMove(*this, former);

    if (CMultiLock* locks = FindMultiLock(*this))
        locks->Reset();
    ReportMove(*this);
    if (g_gameMode == GameMode::Diravi && IsHeroine())
        ShowSlotItem(GetDiraviWazaGroupValue(record->wazaGroup));
    ResetMoveValues();
    PrepareFall(*this);
    // The move is not run here. Its number waits as a pending command, after the move values have
    // been reset.
    m_move.command = PendingCommand::StartUnitMove(record->wazaNo);
    m_nWazaGroup = std::max(record->wazaGroup, -1);
}

void CMeka::PlayCancelEffect()
{
    if (!IsHudBattle())
        return;
    m_spExcite->Hold();
    m_look.shadowDensity = 0;
    PutPartnerBehind(*this);
    if (IsPlayerControlled())
    {
        // No slowdown is added during a burst, which has a slow channel of its own, or out of a
        // search dash.
        if (m_lpScreenSpeed && !IsBursting() && m_motionNo != MotionNo::SearchDash)
            m_lpScreenSpeed->SetChannel(SlowChannel::MoveEvent, 20, 500, 0);
        if (CBattleCommon::g_battleStatus.screenEffects)
            FlashAfterimage(10, 50);
    }
    if (!HasLockOnPenalty())
        SpawnGhost(*this, kGhostFrames, 0x40FF40, 0x004000);
    SetQuake(50, Quake::Random, 5, 2, 0);
    SpawnBodyEffect(UnitEffectMove::Cancel);
    if (IsPlayerControlled() && m_opPartner && m_opPartner->m_spPartnerCpu->m_bLeaderFreed)
        RequestVoice(3, 0, VoiceCategory::Relieved, m_nVoiceChar, -1, false);
    ReleaseWeakPoints(*this);
}

void CMeka::PlayEvasionCancelEffect()
{
    if (!IsHudBattle())
        return;
    m_look.shadowDensity = 0;
    SetDirection(WrapAngle(GetDirection()));
    PutPartnerBehind(*this);
    // Slow motion, afterimage and the cancel effect appear only if the evasion cuts a move short.
    // The ghost, the held excite and the reopened commands come in either case.
    if (IsInWaza())
    {
        GetResults().m_nEngagedTimer = 30;
        if (m_lpScreenSpeed && IsPlayerControlled())
            m_lpScreenSpeed->SetChannel(SlowChannel::Focus, 30, 500, 0, this);
        if (CBattleCommon::g_battleStatus.screenEffects)
            FlashAfterimage(6, 50);
        SpawnBodyEffect(UnitEffectMove::Cancel);
    }
    // In counter mode the ghost appears even under the lock-on penalty.
    if (HasFlag(ObjectFlag::CounterMode) || !HasLockOnPenalty())
        SpawnGhost(*this, kGhostFrames, 0xFF4040, 0x000040);
    m_spExcite->Hold();
    if (IsManuallyControlled() && m_opCamera && m_opCamera->GetLockedObject() != this)
        m_opCamera->LockObject(this);
    // One evasion in eight, on average, is commented on.
    if (Rand() % 8 == 0)
        RequestVoice(5, 5, VoiceCategory::Dodges, m_nVoiceChar, -1, true);
    ReopenCommands(Chains::All);
    ReleaseWeakPoints(*this);
}
