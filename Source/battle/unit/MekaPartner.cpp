/*
 * Joins two units into a leader and a partner, and runs what they do together: supports during a
 * combo, the direct call, the burst and its support, the just guard and the slow motion of these
 * modes. Supports pass through CallPartner, which picks an algorithm, starts it on the partner's
 * m_spPartnerCpu and then does the counting and the announcing. Direct calls and burst supports go
 * through Summon, which frees the partner first and makes her charge again. Her m_nLibidoState
 * moves from Ready to Charging, with Attacking in between when a direct call takes hold. The mode
 * flags and that state also steer the tints and UpdateSpeedDivisor.
 */
#include "battle/unit/Meka.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/motion/MotionGuard.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/BattleStep.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleSounds.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/UnitStatus.h"
#include "battle/unit/WeakPoint.h"
#include "engine/graphics/DrawMode.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/SpeedLineManager.h"
#include "waza/event/EventKind.h"
#include "waza/event/fight/EventHit.h"
#include "waza/unit/MekaPartnerCpuList.h"

#include <algorithm>

namespace
{

using CBattleCommon::g_battleStatus;

constexpr int kPartnerDistance = 10; // pixels behind her leader, when they are paired
// For calls that no command of the leader has caused.
constexpr int kNoSlot = -1;
constexpr int kWeakHitsBeforeFinish = 3;
constexpr int kMostCountedAttacks = 4;
constexpr int kExcitePerPoint = 100;
constexpr int kLibidoForJustGuard = 2500;
constexpr int kBurstPromptKind = 3; // both attack buttons
constexpr int kBurstPromptLength = 100;
constexpr int kFramesBeforeBurstSupport = 2;

constexpr int kBattleSoundGroup = 36; // of the next four
constexpr int kFinisherSound = 7;
constexpr int kBurstSound = 12;
constexpr int kSupportSound = 20;
constexpr int kCallSound = 22;

struct TableSoundNo
{
    int group;
    int number;
};
constexpr TableSoundNo kJustGuardSound{0, 243};
constexpr TableSoundNo kBurstSupportSound{10, 16};

// What the navigator speaks about.
namespace Situation
{
enum : int
{
    Supports = 0,
    SupportsAgain = 1,
    Rescues = 3,
    SupportsBurst = 4,
    IsCalled = 5,
    Burst = 6,
    JustGuard = 9,
};
}
constexpr int kFinishLine = 4; // of SupportsAgain

// The colour of the map in the three modes, and at a just guard.
constexpr int kBurstTint = 0x404040;
constexpr int kCounterTint = 0xC0F8F8;
constexpr int kPartnerCallTint = 0xF8C0F8;
constexpr int kJustGuardTint = 0x0000FF;

struct GhostColors
{
    std::uint32_t from;
    std::uint32_t to;
};
constexpr GhostColors kFinisherGhost{0xFF00FF, 0x400040};
constexpr GhostColors kSupportGhost{0xFFFF00, 0x404000};

void SetHitStop(int frames)
{
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->SetHitStop(frames);
}

void SetSlowChannel(int channel, int frames, int from, int to, CBattleObject* focus = nullptr)
{
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->SetChannel(channel, frames, from, to, focus);
}

// Counter mode and the partner's run share this channel and this afterimage, so the end of either
// one clears them for both.
void EndPartnerSlowMotion()
{
    SetSlowChannel(SlowChannel::PartnerAttack, 0, 0, 0);
    GetScreenEffects().SetScreenAfterimage(0, 0, 0, 0, 0);
}

// The world slows down and the camera jumps close to the unit. False where no fight runs.
bool Spotlight(CMeka& unit, GhostColors ghost)
{
    constexpr int kFrames = 30;
    constexpr int kCloseZoom = 640;
    constexpr int kEndZoom = 512;

    // Callers take false as the sign to leave out their sound and hit stop, and StartBurstSupport
    // then summons nobody.
    if (!IsHudBattle())
        return false;
    // Passing the unit as the focus gives it a divisor of 1 in GetSpeedDivisor, so it keeps its
    // speed while the others slow down.
    SetSlowChannel(SlowChannel::Focus, kFrames, 1000, 0, &unit);
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->SetSlowFrames(kFrames);
    if (g_battleStatus.screenEffects)
        FlashAfterimage(10, 10);
    // The zoom jumps to 640 at once, and the camera zoom then leads from there to 512 in 30
    // frames.
    SetZoomX(kCloseZoom);
    SetZoomY(kCloseZoom);
    CBattleCommon::StartCameraZoom(kFrames, kCloseZoom, kEndZoom);
    FlashRadialLines(unit, 50);
    if (!unit.HasLockOnPenalty())
        SpawnGhost(unit, 100, ghost.from, ghost.to);
    return true;
}

// In the middle of a move she is free only if that move can be cancelled freely or into specials.
// Guarding, getting up, losing control or a beaten enemy side rules her out as well.
bool IsFreeToSupport(const CMeka& partner)
{
    const int state = partner.m_nCancelState;
    return (!partner.IsInWaza() || state == CancelState::Free || state == CancelState::Specials) &&
           !partner.IsUncontrollable() && !partner.IsGuarding() && partner.m_motionNo != MotionNo::WakeUp &&
           !CBattleCommon::AreEnemiesDefeated(false);
}

const PartnerAlgorithm* DrawSupport(const CMeka& leader, const CMeka& partner, int kind, int slot)
{
    if (!g_pMekaPartnerCpuList)
        return nullptr;
    // partner.m_pCpu must be there, and CallPartner has checked it before it comes here.
    const PartnerCpuEntry* entry =
        g_pMekaPartnerCpuList->Find(leader.m_nMekaGroupNo, partner.m_nMekaGroupNo, partner.m_pCpu->GetAlgorithmNo());
    return CMekaPartnerCpuList::SelectAlgorithm(entry, kind, slot);
}

void ShowSupport(CMeka& partner, int kind)
{
    // The finishing support has its own presentation and leaves SupportUsed as it is. The other
    // kinds clear the flag.
    if (kind == SupportKind::Finish)
        return partner.PlaySupportPresentation();
    partner.SpawnBodyEffect(UnitEffectMove::PartnerCall);
    partner.SetFlag(ObjectFlag::SupportUsed, false);
    SpawnGhost(partner, 20, 0x40FFFF, 0x000040);
}

// Also counts the attacks that she joins the combo with.
void AnnounceSupport(CMeka& partner, int kind)
{
    constexpr int kRescueKinds[] = {4, 5, 6, 7, 13};
    const bool joinsCombo = kind <= SupportKind::WeakHit || kind == SupportKind::Finish;
    // The value from before the increment is kept, so 0 means her first attack in the combo.
    // Rescues and the other kinds are not counted.
    const int before = joinsCombo ? partner.m_nPartnerAttacks++ : 0;
    if (kind == SupportKind::Finish)
        SelectNaviVoice(0, Situation::SupportsAgain, kFinishLine);
    else if (before > 0)
        SelectNaviVoice(0, Situation::SupportsAgain, before <= kFinishLine ? before - 1 : Rand() % kFinishLine);
    else
        SelectNaviVoice(0, std::ranges::count(kRescueKinds, kind) ? Situation::Rescues : Situation::Supports,
                        Rand() % 3);
}

// The finish needs the partner's skill and three supports on a weak point among the noted
// requests, and it is given once as long as those requests are kept. The leader must have a
// partner.
bool MayFinish(const CMeka& leader)
{
    const CAttackResultManager& results = leader.GetResults();
    return leader.m_opPartner->HasBaseSkill(SkillEffect::FinishSupport) &&
           !results.HasSupportRequest(SupportKind::Finish) &&
           results.CountSupportRequests(SupportKind::WeakHit) >= kWeakHitsBeforeFinish;
}

// She drops whatever she is doing, answers the call, and has to charge afterwards.
void Summon(CMeka& leader, int kind)
{
    CMeka& partner = *leader.m_opPartner;
    if (partner.IsInWaza())
        partner.EndWaza(false);
    // She is made idle before the call, because CallPartner turns down a busy partner for every
    // kind but Chord.
    partner.ResetState();
    partner.ChangeMotion(MotionNo::Stand);
    if (partner.m_pCpu)
        partner.m_pCpu->Reset();
    leader.CallPartner(kind, kNoSlot);

    // Charging starts whatever the call above returned. StartPartnerCall may change the state to
    // Attacking afterwards.
    partner.m_nLibidoState = LibidoState::Charging;
    partner.m_nLibidoTimer = MekaPair::kLibidoCharge;
    partner.SpawnBodyEffect(UnitEffectMove::PartnerCall);
    CBattleCommon::PlayBattleSe(nullptr, kBattleSoundGroup, kCallSound);
}

void ShowMode(CMeka& unit, int tint, bool hasAfterimage)
{
    // A screen line event of the running move takes precedence over the lines of the mode.
    if (m_opSpeedLineManager && !unit.GetActiveWork(EventKind::ScreenLine))
    {
        const int direction = unit.m_facing.attackDirection;
        // An attack direction of 0 gives lines at 90 degrees. Without one the facing is used, and
        // a facing of 0 gives 270.
        const int degrees = direction != kKeepValue ? direction + 90 : ToWhole(unit.GetAim(Aim::Facing).m_nAngle) + 270;
        const int length = 100 + Rand() % 300;
        const int thickness = 1 + Rand() % 3;
        m_opSpeedLineManager->Start(0, CounterMode::Linear,
                                    {30, DegreesToTableAngle(degrees), 32, length, thickness, 96, 0xA0A0FF});
    }
    TintMap(tint);
    if (hasAfterimage)
        GetScreenEffects().SetScreenAfterimage(0, 1, 0, 0, 0);
}

// A channel whose value has run down to 0 does not count. m_lpScreenSpeed must be set, which
// UpdateSpeedDivisor makes sure of for all the helpers below.
bool IsStrongest(int channel)
{
    return m_lpScreenSpeed->GetStrongestChannel() == channel && m_lpScreenSpeed->GetChannelValue(channel) > 0;
}

// The slow motion of a mode spares the unit that is in it, and its side.
bool IsSpared(const CMeka& unit, std::uint32_t modeFlag)
{
    if (unit.HasFlag(modeFlag) || (unit.IsPartner() && unit.m_spPartnerCpu->HasRequest()))
        return true;
    // On the side of the player the mode of the own partner is enough. For an enemy it takes any
    // enemy in the mode or, in a burst, any unit with an m_nSlowExempt above 0.
    if (unit.GetSide() != Side::Enemy)
        return unit.m_opPartner && unit.m_opPartner->HasFlag(modeFlag);
    for (const CMeka& other : GetUnits())
    {
        if ((other.GetSide() == Side::Enemy && other.HasFlag(modeFlag)) ||
            (modeFlag == ObjectFlag::BurstMode && other.m_nSlowExempt > 0))
            return true;
    }
    return false;
}

// Makes units that are not spared slower once the first slow frames are over. With a divisor of 2,
// a burst gives 2 during those frames and 4 afterwards, while the partner's channel gives 2 and
// then 3. A spared unit gets 1 at once.
int ApplyModeSlowMotion(const CMeka& unit, int divisor)
{
    const bool isSettingIn = m_lpScreenSpeed->GetSlowFrames() != 0;
    if (IsStrongest(SlowChannel::Burst))
        return IsSpared(unit, ObjectFlag::BurstMode) ? 1 : isSettingIn ? divisor : divisor + 2;
    if (!IsStrongest(SlowChannel::PartnerAttack))
        return divisor;
    if (IsSpared(unit, ObjectFlag::CounterMode))
        return 1;
    // After the first slow frames, a unit that has lost control runs at full speed, even if it is
    // not spared.
    return isSettingIn ? divisor : unit.IsUncontrollable() ? 1 : divisor + 1;
}

// Works out by how much a unit is slowed, with 1 as full speed. The unit in focus is settled
// first, then a partner who follows it, and the rest go through the rate of their move and the
// mode. The result can fall below 1, and UpdateSpeedDivisor raises it again.
int GetSpeedDivisor(const CMeka& unit)
{
    const CBattleObject* focus = m_lpScreenSpeed->GetFocusObject();
    if (focus == &unit)
        return 1;
    const CMeka* focusUnit = focus ? GetActingUnit(*focus) : nullptr;
    // A partner takes over the divisor of another unit in focus, so that the two stay in step.
    if (focusUnit && focusUnit != &unit && unit.IsPartner())
        return focusUnit->m_move.speedDivisor;

    int divisor = m_lpScreenSpeed->GetDivisor();
    const int channel = m_lpScreenSpeed->GetStrongestChannel();
    const bool followsRate =
        channel == SlowChannel::MoveEvent || channel == SlowChannel::Burst || channel == SlowChannel::PartnerAttack;
    // A rate up to 100 shortens the slowdown, so a divisor of 4 at 50 percent becomes 2. A higher
    // rate counts only when the world is slow already, so it cannot slow a unit at normal speed.
    if (followsRate && (unit.m_move.slowRate <= 100 || divisor > 1))
        divisor = Percent(divisor, unit.m_move.slowRate);
    // A heroine is not slowed while the focus lies on a unit of her side that is not a heroine.
    if (unit.IsHeroine() && focusUnit && !focusUnit->IsHeroine() && focusUnit->GetSide() == Side::Player)
        divisor = std::min(divisor, 1);
    return ApplyModeSlowMotion(unit, divisor);
}

} // namespace

void CMeka::SetPriorityBonus(int bonus)
{
    m_nPriorityBonus = bonus;
    UpdateDrawPriority();
}

void CMeka::SetPartner(CMeka* partner)
{
    // Null clears the link of this unit and returns before any control type or priority is
    // changed.
    m_opPartner.Set(partner);
    if (!partner)
        return;
    m_bPartnerSide = false;
    SetControlType(ControlType::Player);
    SetPriorityBonus(0);

    // The link goes both ways, and m_bPartnerSide tells the two apart.
    partner->m_opPartner.Set(this);
    partner->m_bPartnerSide = true;
    partner->SetControlType(ControlType::Partner);
    partner->SetPriorityBonus(kBehindLeader);
    // The offset points against the leader's direction. Its y is applied along z, so the partner
    // stands on the same height.
    const Vector3 behind = FixedAngleVector(GetDirection() + kHalfTurn, ToFixed(kPartnerDistance));
    partner->SetPosition(m_nX + ToWhole(behind.x), m_nY, m_nZ + ToWhole(behind.y));
    GetBattleHud().OnPartnerSet(*partner);
}

// Asks the partner for a support and returns true only if she starts one. All checks come before
// the first change, so a refused call is neither counted nor announced.
bool CMeka::CallPartner(int kind, int slot)
{
    CMeka* partner = m_opPartner.Get();
    if (!IsManuallyControlled() || !partner || !partner->m_pCpu || !::IsHeroine(partner->GetHeroine()))
        return false;
    // A Chord call skips this test. Summon, which makes such calls, has stopped her beforehand.
    if (kind != SupportKind::Chord && !IsFreeToSupport(*partner))
        return false;
    const PartnerAlgorithm* support = DrawSupport(*this, *partner, kind, slot);
    if (!support || !partner->m_spPartnerCpu->Start(kind, slot, support->task, support->startFrame))
        return false;

    GetResults().AddSupportRequest(kind, slot);
    ShowSupport(*partner, kind);
    AnnounceSupport(*partner, kind);
    AddBattleGainBoosted(2);
    // AnnounceSupport has already counted this attack. The first one in a combo gives 1 point and
    // the fourth 4, and later ones stay at 4.
    AddBattleBonusPoints(std::min(partner->m_nPartnerAttacks, kMostCountedAttacks));
    return true;
}

// Runs on the unit that was hit and calls the partner of the attacker.
void CMeka::CallPartnerOnHit(const CEventHit& hit, CMeka* attacker, int slot, int kind)
{
    if (!attacker || !attacker->IsManuallyControlled() || !attacker->m_opPartner ||
        (hit.flags & CEventHit::kCallsPartner) == 0)
        return;
    const bool isPlainHit = kind == ReactionKind::Hit;
    // The order of the cases matters. A burst or a weak point makes it a WeakHit, a plain hit
    // before the weak point is over makes it a Hit, and only after that can the finish come.
    if (attacker->IsBursting() || ReactionKind::IsOnWeakPoint(kind) || (isPlainHit && m_spWeakPoint->IsHolding()))
        attacker->CallPartner(SupportKind::WeakHit, slot);
    else if (isPlainHit && !m_spWeakPoint->IsOver())
        attacker->CallPartner(SupportKind::Hit, slot);
    else if (isPlainHit && MayFinish(*attacker))
        attacker->CallPartner(SupportKind::Finish, slot);
}

void CMeka::EndCpuAction()
{
    if (!IsPartner())
        return;
    m_bPartnerAttacking = false;
    // A request that still waits keeps its kind, since it has yet to be carried out.
    if (!m_spPartnerCpu->HasRequest())
        m_spPartnerCpu->m_nKind = SupportKind::None;
    SetFlag(ObjectFlag::SupportUsed, false);
    SetPriorityBonus(kBehindLeader);
    EndLibidoRun();
}

// Answers the two buttons B and C with a direct call and returns true only if it was started. It
// takes a heroine as leader and a living partner who is Ready and has the skill.
bool CMeka::TryPartnerCall()
{
    const CMeka* partner = m_opPartner.Get();
    if (!partner || !IsHeroine() || GetInputHistory().GetButtonPair() != ButtonPair::BC || !IsBattleSceneLive() ||
        partner->IsDead())
        return false;
    if (partner->HasBaseSkill(SkillEffect::PartnerCall) && partner->m_nLibidoState == LibidoState::Ready)
    {
        StartPartnerCall();
        return true;
    }
    // Who is at work already has been called a moment ago, or has asked for these buttons herself.
    if (!partner->IsPartnerAttacking() && partner->m_nLibidoState != LibidoState::Attacking)
        GetBattleHud().OnCallRefused(*this);
    return false;
}

void CMeka::StartPartnerCall()
{
    if (!m_opPartner)
        return;
    SetHitStop(30);
    Summon(*this, SupportKind::Chord);
    // Summon has set Charging. Only a call that has really left her a request makes it Attacking,
    // and EndLibidoRun later turns that back.
    if (m_opPartner->m_spPartnerCpu->HasRequest())
        m_opPartner->m_nLibidoState = LibidoState::Attacking;
    SelectNaviVoice(0, Situation::IsCalled, Rand() % 4);

    if (const int healed = GetSkill(SkillEffect::HealOnPartnerCall); healed > 0)
        AddHp(healed);
    // A skill value of 5 adds 500 excite.
    AddExcite(GetSkill(SkillEffect::ExciteOnPartnerCall) * kExcitePerPoint);
    if (const int force = GetSkill(SkillEffect::ForceOnPartnerCall); force != 0)
        AddForce(force, true);
}

void CMeka::EndLibidoRun()
{
    // Without this test, the end of an ordinary support would also stop the slow motion of a
    // counter mode.
    if (m_nLibidoState != LibidoState::Attacking)
        return;
    m_nLibidoState = LibidoState::Charging;
    EndPartnerSlowMotion();
}

void CMeka::StartBurst()
{
    constexpr int kShortestBurst = 300; // frames
    constexpr int kBurstPerEvasion = 9;

    FlashRadialLines(*this, 50);
    FlashAfterimage(10, 50);
    SetSlowChannel(SlowChannel::Burst, 100, 300, 300);
    RequestSe(this, kBattleSoundGroup, kBurstSound, true);
    GetResults().m_nEngagedTimer = 50;
    SetFlag(ObjectFlag::BurstMode);
    // An evasion of 20 gives 300 + 20 * 9 = 480 frames.
    g_battleTimers.burstMode = kShortestBurst + GetStatusParam(StatusParam::Evasion) * kBurstPerEvasion;
    CountStatistic(&ATTACKRESULT::bursts);
    SelectNaviVoice(0, Situation::Burst, Rand() % 4);
    CallPartner(SupportKind::WeakHit, kNoSlot);
}

void CMeka::EndBurst()
{
    // The fade from 300 to 0 may begin only out of a burst, or each call would slow the world
    // anew.
    if (!IsBursting())
        return;
    SetFlag(ObjectFlag::BurstMode, false);
    SetSlowChannel(SlowChannel::Burst, 50, 300, 0);
}

void CMeka::EndCounter()
{
    if (!HasFlag(ObjectFlag::CounterMode))
        return;
    SetFlag(ObjectFlag::CounterMode, false);
    EndPartnerSlowMotion();
}

bool CMeka::CanCallBurstSupport() const
{
    // At least one of the two must have the heroine number 0.
    if (!IsManuallyControlled() || !m_opPartner || (GetHeroine() != 0 && m_opPartner->GetHeroine() != 0))
        return false;
    // The move has to be in its third frame at least. After that, either a special or an effect
    // tied to the current command slot allows the support.
    return m_nWazaFrames > kFramesBeforeBurstSupport &&
           (g_battleStatus.CanUseSpecial(SkillEffect::BurstSupport) ||
            g_battleStatus.HasCurrentSkillEffect(m_combat.commandSlot, SkillEffect::BurstSupport));
}

void CMeka::CheckBurstSupport()
{
    // CanCallBurstSupport also checks that there is a partner, so it has to stand before
    // m_opPartner is used.
    if (m_combat.commandSlot != CommandSlot::Break || IsDead() || !CanCallBurstSupport() || !IsBattleSceneLive() ||
        m_opPartner->m_nLibidoState != LibidoState::Ready)
        return;
    CMeka& partner = *m_opPartner;
    const bool isAnswered = GetInputHistory().GetButtonPair() == ButtonPair::AB;
    // The prompt stays up as long as the buttons are not pressed, and its position starts from 0
    // again on each check. An answer takes it down in the same pass.
    partner.m_bPartnerPrompt = !isAnswered;
    partner.m_nPartnerPromptKind = isAnswered ? -1 : kBurstPromptKind;
    partner.m_nPartnerPromptLen = kBurstPromptLength;
    partner.m_nPartnerPromptPos = 0;
    if (!isAnswered)
        return;
    RequestSe(&partner, kBurstSupportSound.group, kBurstSupportSound.number, true);
    StartBurstSupport();
}

void CMeka::StartBurstSupport()
{
    if (!m_opPartner || !Spotlight(*this, kSupportGhost))
        return;
    SetHitStop(10);
    // This also puts the partner into Charging, so CheckBurstSupport cannot call her a second time
    // until she is Ready.
    Summon(*this, SupportKind::Burst);
    SelectNaviVoice(0, Situation::SupportsBurst, Rand() % 3);
}

void CMeka::PlayBurstPresentation()
{
    if (Spotlight(*this, kFinisherGhost))
        CBattleCommon::PlayBattleSe(nullptr, kBattleSoundGroup, kFinisherSound);
}

void CMeka::PlaySupportPresentation()
{
    if (!Spotlight(*this, kSupportGhost))
        return;
    SetHitStop(10);
    CBattleCommon::PlayBattleSe(nullptr, kBattleSoundGroup, kSupportSound);
}

// The modes do not exclude each other. If several are on, the tint of the partner's call is set
// last, after that of the counter and that of the burst.
void CMeka::ShowModeVisuals()
{
    if (IsBursting())
        ShowMode(*this, kBurstTint, false);
    if (HasFlag(ObjectFlag::CounterMode))
        ShowMode(*this, kCounterTint, true);
    if (m_nLibidoState == LibidoState::Attacking)
        ShowMode(*this, kPartnerCallTint, true);
}

void CMeka::JustGuard(int guardValue)
{
    RequestSe(this, kJustGuardSound.group, kJustGuardSound.number, true);
    // One full stock, and 100 more for each point of the skill.
    if (IsHeroine())
        AddExcite(kGaugeStock + GetSkill(SkillEffect::ExciteOnJustGuard) * kExcitePerPoint);
    SetHitStop(10);
    GetMotion<CMotionGuard>().m_nGuardLock = 0;
    TintMap(kJustGuardTint);
    SetFlash(Flash::AddPaleBlue, 15);
    SpawnGhost(*this, 20, 0xFF4040, 0x000040);
    m_nGuardWindow = 0;

    CMeka* partner = m_opPartner.Get();
    // The partner answers a guard value above 1, and not while SupportUsed is set. Without an
    // answer the unit speaks for itself.
    const bool isAnswered =
        IsHeroine() && partner && !partner->HasFlag(ObjectFlag::SupportUsed) && guardValue > 1 &&
        (g_battleStatus.CanUseSpecial(SkillEffect::GuardSupport) || HasSkill(SkillEffect::GuardSupport));
    if (isAnswered)
    {
        SelectNaviVoice(0, Situation::JustGuard, Rand() % 4);
        CallPartner(SupportKind::JustGuard, CommandSlot::Double);
        // This must come after CallPartner, as ShowSupport clears the flag there. EndCpuAction
        // clears it again when she is done.
        partner->SetFlag(ObjectFlag::SupportUsed);
    }
    else
    {
        RequestVoice(3, 0, VoiceCategory::JustGuard, m_nVoiceChar, -1, false);
    }

    if (const int healed = IsHeroine() ? GetBaseSkill(SkillEffect::HealOnJustGuard) : 0; healed > 0)
        AddHp(healed);
    // A just guard shortens her charge by 2500 but not below 0, so 4000 becomes 1500 and 1000
    // becomes 0.
    if (IsHeroine() && partner)
        partner->m_nLibidoTimer = std::max(partner->m_nLibidoTimer - kLibidoForJustGuard, 0);
    AddForce(100, true);
}

void CMeka::UpdateSpeedDivisor()
{
    // The divisor is at least 1, whatever the rates have made of it, and it is 1 where no screen
    // speed exists.
    m_move.speedDivisor = m_lpScreenSpeed ? std::max(GetSpeedDivisor(*this), 1) : 1;
}
