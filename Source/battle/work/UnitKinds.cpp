// The kinds of events that reach the unit which an object is or acts for.
#include "battle/object/VectorManager.h"
#include "battle/object/WorkOutputs.h"
#include "battle/object/WorkSlot.h"
#include "battle/rule/BattleRoster.h"
#include "battle/unit/Meka.h"
#include "battle/unit/UnitStatus.h"
#include "battle/unit/WeakPoint.h"
#include "battle/work/KindRows.h"
#include "battle/work/Works.h"
#include "game/party/SkillEffect.h"
#include "waza/event/body/EventMovement.h"

#include <algorithm>
#include <utility>

namespace
{

using Kind = EventKind;
using Object = CBattleObject;
using Work = CWorkObject;

constexpr int kTargetAhead = 100; // pixels; where a unit without a target aims
// One point of an armour event is worth this much in m_nArmour.
constexpr int kArmourUnit = 100;
// Caps guard points at 20, thus at 2000 of armour.
constexpr int kMostGuardPoints = 20;
constexpr int kWeakPointPerLevel = 200;

// Values of the cancel event beside the cancel states.
constexpr int kFreesPlayerToo = 2;
constexpr int kHoldsCancel = 3;

// The object takes the found point, and the flags decide whether the object, its acting unit or
// both also take the found object as target.
void ApplyTargetPoint(Object& object, Work& work)
{
    const PlaceOutput& place = work.As<PlaceOutput>();
    // The cast is unchecked, so works of this kind have to be played from a CEventPosSpecial.
    const std::uint16_t flags = static_cast<const CEventPosSpecial&>(*work.event).flags;
    object.m_place.targetPoint = place.m_position;
    if (flags & CEventPosSpecial::kSetsOwnTarget)
        object.SetLink(Link::Target, place.m_object.Get());

    CMeka* const unit = GetActingUnit(object);
    if (!unit || !(flags & CEventPosSpecial::kSetsOwnersTarget))
        return;
    // The found object may be null here. The point set above is then replaced by one 100 pixels
    // ahead of the object, in the direction it faces.
    unit->SetTarget(place.m_object.Get());
    if (!place.m_object)
        object.m_place.targetPoint =
            object.GetVectors().m_position + FixedAngleVector(object.GetDirection(), ToFixed(kTargetAhead));
}

// The more evasion a unit has, the earlier in the event its first two windows open.
void ApplyDodgeWindows(Object& object, Work& work)
{
    auto& windows = object.m_combat.dodgeWindows;
    windows.fill(work.GetIntValue());
    const CMeka* const unit = AsUnit(&object);
    if (!unit)
        return;
    // Both end frames count. For frames 0 to 19 and an evasion of 10, the shares are 10 and 20
    // percent of 20 frames, so the first window opens at frame 18 and the second at 16. With no
    // evasion these two stay at -1 for the whole event, while the other windows hold the value
    // throughout.
    const int length = work.GetLastFrame() - work.GetFirstFrame() + 1;
    for (int window = 0; window < 2; ++window)
    {
        const int share = (window + 1) * unit->GetStatusParam(StatusParam::Evasion);
        if (work.slot->frame < work.GetFirstFrame() + length - Percent(length, share))
            windows[window] = -1;
    }
}

// Adds only the difference from what this object gave before, so a call on every frame does not
// pile armour up. Going from 3 points to 5 adds 500 - 300 = 200.
void SetArmour(Object& object, int points)
{
    const int armour = points * kArmourUnit;
    object.AddArmour(armour - std::exchange(object.m_combat.armour, armour));
}

// Turns armour back into the points that SetArmour takes; the division drops what is below a full
// point, so 250 gives 2. No value when nobody acts for the object.
BaseValue GetUnitsArmour(const Object& object)
{
    const CMeka* const unit = GetActingUnit(object);
    return unit ? BaseValue(unit->m_nArmour[ArmourLayer::Move] / kArmourUnit) : std::nullopt;
}

// The works have added their values up.
void ExposeWeakPoint(Object& object)
{
    CMeka* const unit = AsUnit(&object);
    if (!unit)
        return;
    // A reference: the additions below stay in the unit's total, which is why ClearWeakPoint has
    // to reset it before the next sum.
    int& amount = unit->m_combat.weakPoint;
    if (const CMeka* player = GetPlayerUnit())
    {
        // A player at level 12 adds 3 * 200 = 600 against a unit at level 9; a lower player adds
        // nothing and takes nothing away. The bonus comes before the skill, so the skill raises it
        // too: with a skill of 20, 600 becomes 720.
        if (!unit->IsHeroine() && !unit->IsPartner() && unit->m_nRecoverFrames < 1)
            amount += kWeakPointPerLevel *
                      std::max(CBattleCommon::GetUnitLevel(player) - CBattleCommon::GetUnitLevel(unit), 0);
        if (amount > 0)
            amount = Percent(amount, 100 + std::max(player->GetSkill(SkillEffect::WeakPointExposure), 0));
    }
    // For an uncontrollable unit the total is still worked out, but its weak point data is left as
    // it was.
    if (!unit->IsUncontrollable())
        unit->GetWeakPointData()->SetAmount(amount);
}

// Stands among the conditions of the table, yet is there for its side effect: it empties the total
// and then lets the kind go ahead.
bool ClearWeakPoint(Object& object)
{
    object.m_combat.weakPoint = 0;
    return true;
}

// Settles the change in cost with the acting unit. A cost that goes from 0 to 30 takes 30 from its
// excite, and one that falls back to 0 returns them. Objects that are neither unit nor shot only
// record the cost.
void ApplyExciteCost(Object& object, Work& work)
{
    const int former = std::exchange(object.m_combat.exciteCost, work.GetIntValue());
    if (CMeka* unit = object.IsUnit() || object.IsShot() ? GetActingUnit(object) : nullptr)
        unit->AddExcite(former - object.m_combat.exciteCost);
}

BaseValue GetUnitsExciteCost(const Object& object)
{
    const Object* const unit = object.GetOwnerUnit();
    return unit ? BaseValue(unit->m_combat.exciteCost) : std::nullopt;
}

bool IsUnit(Object& object)
{
    return object.IsUnit();
}

void ApplyCancelFlag(Object& object, Work& work)
{
    // Dereferenced without a check, which relies on IsUnit being the condition in this kind's row.
    CMeka& unit = *AsUnit(&object);
    const int value = work.GetIntValue();
    // Written on every call, so any value but 3 ends a hold. Values 2 and 3 are no cancel states
    // and must not reach SetCancelState; 2 only turns FreeForCpu into Free.
    unit.m_bCancelHold = value == kHoldsCancel;
    if (value == kFreesPlayerToo && unit.m_nCancelState == CancelState::FreeForCpu)
        unit.SetCancelState(CancelState::Free);
    else if (value != kFreesPlayerToo && value != kHoldsCancel)
        unit.SetCancelState(value);
}

// Only the player's unit and its present target pass; without a player nobody does.
bool MayMoveCamera(Object& object)
{
    const CMeka* const player = GetPlayerUnit();
    return player && (player == &object || player->GetTarget() == &object);
}

// Armour and GuardPoints both write m_combat.armour through SetArmour, so the condition of
// GuardPoints makes it yield while an Armour work is active. Functions that dereference AsUnit
// need IsUnit in their row.
const KindRow kKinds[] = {
    {Kind::TargetPoint, Pass::Screen, ApplyTargetPoint},
    {Kind::DodgeWindow, Pass::Frame, ApplyDodgeWindows,
     [](const Object& o) -> BaseValue { return o.m_combat.dodgeWindows.back(); },
     [](Object& o) { o.m_combat.dodgeWindows.fill(-1); }},
    {Kind::Armour, Pass::Frame, [](Object& o, Work& w) { SetArmour(o, w.GetIntValue()); }, GetUnitsArmour},
    {Kind::GuardPoints, Pass::Frame,
     [](Object& o, Work& w) { SetArmour(o, std::min(w.GetIntValue(), kMostGuardPoints)); },
     [](const Object& o) { return o.GetOwnerUnit() ? BaseValue(0) : std::nullopt; }, nullptr,
     [](Object& o) { return !o.GetActiveWork(Kind::Armour); }},
    {Kind::WeakPoint, Pass::Frame, [](Object& o, Work&) { ExposeWeakPoint(o); },
     [](const Object& o) -> BaseValue { return o.m_combat.weakPoint; }, ExposeWeakPoint, ClearWeakPoint, false},
    {Kind::ChangeWeapon, Pass::Frame, [](Object& o, Work& w) { AsUnit(&o)->ShowSlotItem(w.GetIntValue()); }, nullptr,
     nullptr, IsUnit},
    {Kind::ExciteCost, Pass::Frame, ApplyExciteCost, GetUnitsExciteCost},
    {Kind::CancelFlag, Pass::Frame, ApplyCancelFlag,
     [](const Object& o) -> BaseValue { return AsUnit(&o)->m_nCancelState; },
     [](Object& o) { AsUnit(&o)->m_bCancelHold = false; }, IsUnit},
    {Kind::Camera, Pass::ScreenEffect, nullptr, nullptr, nullptr, MayMoveCamera},
};

} // namespace

void SignUpUnitKinds()
{
    SignUpKindRows(kKinds);
}
