/*
 * Turns the tally and record of one finished hit check into what the attacker's side feels:
 * hit-stop, slow motion, zoom, shake, and the freedom to cancel into another command. Both entry
 * points run once for the whole check, however many targets it hit, so the strength comes from the
 * collected totals. Hit-stop and slow motion go through the shared m_lpScreenSpeed, which may be
 * absent, and a flag on the partner's CPU keeps her from freeing her leader repeatedly.
 */
#include "battle/work/fight/HitFeedback.h"

#include "base/Random.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Team.h"
#include "battle/unit/Damage.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitEffects.h"
#include "battle/unit/WeakPoint.h"
#include "battle/work/fight/WorkHit.h"
#include "battle/work/show/WorkScreen.h"
#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Shake.h"
#include "waza/event/show/EventScreen.h"

#include <algorithm>

namespace
{
constexpr int kLongestDefeatStop = 25; // frames
constexpr int kBreakStop = 30;
constexpr int kBigImpact = 2; // HitRecord::hitStopKind
constexpr int kCloseZoom = 640;
constexpr int kSmallestZoom = 128;
constexpr int kAllChains = 255;

// CEventHit::cancelState, beside the cancel states themselves.
constexpr int kFreeForPartner = 4;

int GetHitStop(const CMeka* owner, const CEventHit& hit, const HitRecord& record, const HitTally& tally)
{
    // The sum is made in 64 bits, so two large values cannot overflow before Saturate sees them.
    int frames = Saturate(std::int64_t{record.extraHitStop} + hit.hitStop);
    if (tally.defeated > 0)
    {
        frames = Percent(std::min(frames, 1), 150);
        // A defeatHitStop of 12 asks for 17 frames, and 30 asks for 35 but gets 25. The cap comes
        // before the percentages below, so a high rate can still carry the result past it.
        if (const int forDefeat = Saturate(std::int64_t{tally.defeatHitStop} + 5); frames < forDefeat)
            frames = std::min(forDefeat, kLongestDefeatStop);
    }
    else if (tally.alreadyDefeated > 0)
    {
        frames = Saturate(std::int64_t{frames} + 1);
    }
    frames = Percent(frames, record.hitStopRate);
    // The blows of a giant stop the battle for longer.
    if (owner != nullptr)
        frames = Percent(frames, owner->GetRecord().m_nBodyScale);
    // The minimum for a break is applied after the percentages, so a low rate or a small body
    // cannot shorten it.
    return record.weakPoint > 0 ? std::max(frames, kBreakStop) : frames;
}

// The partner goes on through the hit-stop of her leader's blows, but not through that of her own.
void ReleasePartner(CMeka& owner)
{
    if (owner.IsPartner())
        owner.SetFlag(ObjectFlag::IgnoresHitStop, false);
    else if (owner.m_opPartner)
        owner.m_opPartner->SetFlag(ObjectFlag::IgnoresHitStop);
}

void SlowDown(const CEventHit& hit, const HitRecord& record)
{
    // A slowRate of 100 or less gives no slow motion, and 250 gives a strength of 150, passed on
    // as 50 and 150. A big impact acts as a floor: below 200 it uses 100 and 200, above that the
    // event's own strength.
    const int strength = std::max(hit.slowRate, 0) - 100;
    if (record.hitStopKind == kBigImpact && strength < 200)
        m_lpScreenSpeed->SetChannel(SlowChannel::Hit, 100, 200, 0);
    else if (strength > 0)
        m_lpScreenSpeed->SetChannel(SlowChannel::Hit, strength / 3, strength, 0);
}

int DrawValue(int value, int range, int base)
{
    return Saturate(std::int64_t{value} + base + (range != 0 ? Rand() % range : 0));
}

void ZoomFrom(int frames, int from, int to)
{
    SetZoomX(from);
    SetZoomY(from);
    CBattleCommon::StartCameraZoom(frames, from, to);
}

void Zoom(const CEventHit& hit, const HitRecord& record)
{
    const CEventValRandom* zoom = hit.sub.Get<CEventValRandom>(CEventHit::kScreenZoom);
    // The fixed zoom of a big impact or a break takes the place of the event's own.
    if (record.hitStopKind == kBigImpact || record.weakPoint > 0)
    {
        ZoomFrom(10, kCloseZoom, 512);
    }
    else if (hit.zoomFrames > 0 && zoom != nullptr)
    {
        const CValRandom& track = zoom->value;
        // Read once, before ZoomFrom changes it, so that both ends can refer to the zoom as it
        // was. An end relative to the start uses `from` before the lower limit: 512 with -400
        // gives 112, which is then raised to 128.
        const int now = GetZoomX();
        const int from =
            DrawValue(track.startValue, track.startRange, track.startType == ValueBase::Previous ? now : 0);
        const int base = track.endType == ValueBase::Previous ? now : track.endType == ValueBase::Start ? from : 0;
        const int to = DrawValue(track.endValue, track.endRange, base);
        ZoomFrom(hit.zoomFrames, std::max(from, kSmallestZoom), std::max(to, kSmallestZoom));
    }
}

void Shake(CBattleObject& attacker, const CEventHit& hit, const HitRecord& record)
{
    const CEventScreenYure* shake = hit.sub.Get<CEventScreenYure>(CEventHit::kScreenShake);
    // Any nonzero hitStopKind counts here, while SlowDown and Zoom ask for kBigImpact. A break by
    // itself leaves the event's own shake in place.
    if (record.hitStopKind != 0)
    {
        CBattleCommon::StartScreenShake(60, ShakeType::Random, 8, 0);
        GetScreenEffects().SetScreenAfterimage(0, 6, 0, 0, 8);
        GetScreenEffects().SetScreenAfterimage(5, 0, 0, 0, 0);
        TintMap(0xFF0000);
    }
    else if (hit.shakeFrames > 0 && shake != nullptr)
    {
        StartShake(*shake, hit.shakeFrames, attacker);
    }
}

bool HoldsAnEnemy(const CMeka& unit)
{
    for (const CMeka& other : GetUnits())
    {
        if (!IsOfParty(other) && other.m_spWeakPoint->IsActiveFor(&unit))
            return true;
    }
    return false;
}

// The dungeon-floor challenge has cancels of its own. False when the usual ones hold.
bool ApplyDiraviCancel(CMeka& unit, int wanted)
{
    // Holding an enemy comes first and frees the unit fully. Otherwise a move from a special slot
    // is brought down to Specials, so Double with Free wanted gets Specials. True tells the caller
    // to leave the state as it was set here.
    const int slot = unit.m_combat.commandSlot;
    const bool isSpecial = slot == CommandSlot::GroundSingle || slot == CommandSlot::GroundSingle + 1 ||
                           slot == CommandSlot::Double || slot == CommandSlot::Double + 1;
    if (HoldsAnEnemy(unit))
        unit.SetCancelState(CancelState::Free);
    else if (isSpecial && wanted != CancelState::Specials)
        unit.SetCancelState(CancelState::Specials);
    else
        return false;
    return true;
}

// Once in each attack of the partner.
void FreeLeader(CMeka& partner)
{
    CMeka* leader = partner.m_opPartner.Get();
    if (leader == nullptr || !leader->IsInWaza() || partner.m_spPartnerCpu->m_bLeaderFreed)
        return;
    if (leader->IsLastComboCommand())
        leader->ReopenCommands(kAllChains);
    // A leader in the Break slot keeps her cancel state, yet the flag below is still set, so this
    // attack's one chance is used up.
    if (leader->m_combat.commandSlot != CommandSlot::Break)
        leader->SetCancelState(CancelState::Free);
    partner.m_spPartnerCpu->m_bLeaderFreed = true;
}
} // namespace

void ApplyHitResults(CBattleObject& attacker, const CEventHit& hit, const HitRecord& record, const HitTally& tally)
{
    CMeka* owner = GetActingUnit(attacker);
    const int frames = GetHitStop(owner, hit, record, tally);
    // Raises the hit-stop but does not cut it: with 12 frames left, a new hit worth 8 changes
    // nothing.
    if (m_lpScreenSpeed && m_lpScreenSpeed->GetHitStopFrames() < frames)
        m_lpScreenSpeed->SetHitStop(frames);
    if (owner != nullptr && owner->GetSide() != Side::Enemy)
        ReleasePartner(*owner);

    // A break starts the burst in place of slow motion and the defeating sound. When the partner
    // made it, the burst goes to her leader, and without a leader there is none.
    if (record.weakPoint > 0)
    {
        if (CMeka* leader = owner != nullptr && owner->IsPartner() ? owner->m_opPartner.Get() : owner)
            leader->StartBurst();
    }
    else if (tally.received > 0)
    {
        if (owner != nullptr && owner->IsManuallyControlled() && m_lpScreenSpeed)
            SlowDown(hit, record);
        if (tally.defeated > 0 || tally.alreadyDefeated > 0)
            RequestUnitSound(attacker, UnitSound::kDefeatingHit);
    }
    // Zoom and shake need an acting unit, whereas the hit-stop above also works for an attacker
    // without one.
    if (owner == nullptr)
        return;
    Zoom(hit, record);
    Shake(attacker, hit, record);
}

void ApplyCancelState(CBattleObject& attacker, const CEventHit& hit)
{
    CMeka* unit = GetActingUnit(attacker);
    // Something the unit sent out, such as a shot, counts only while the unit is still in a move.
    // A late hit must not change the state of a unit that has finished.
    if (unit == nullptr || (!attacker.IsUnit() && !unit->IsInWaza()))
        return;
    const int wanted = hit.cancelState;
    const bool opens = wanted == CancelState::Free || wanted == kFreeForPartner || wanted == CancelState::Specials;
    // Leaving here also skips FreeLeader below.
    if (unit->IsHeroine() && opens &&
        (unit->m_combat.commandSlot == CommandSlot::Break ||
         (g_gameMode == GameMode::Diravi && ApplyDiraviCancel(*unit, wanted))))
        return;

    if (wanted == CancelState::Free || (wanted == kFreeForPartner && unit->IsPartner()))
        unit->SetCancelState(CancelState::Free);
    else if (wanted == CancelState::Specials ||
             (wanted == CancelState::FreeForCpu && unit->m_nCancelState != CancelState::Free))
        unit->SetCancelState(wanted);
    // Reached whatever state the event names, so a partner's hit can free her leader even when her
    // own state stays the same.
    if (unit->IsPartner())
        FreeLeader(*unit);
}
