/*
 * Creates event objects from their type number through a table of maker functions. Several types
 * share a class, and some of those differ only in the term or window they start with, which their
 * maker sets. The table is indexed directly by EventType, so its rows must keep the order of that
 * enum.
 */
#include "waza/event/EventVal.h"
#include "waza/event/body/EventAngleEx.h"
#include "waza/event/body/EventChange.h"
#include "waza/event/body/EventMovement.h"
#include "waza/event/body/EventSprite.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/fight/EventInput.h"
#include "waza/event/fight/EventMultiLock.h"
#include "waza/event/fight/EventUnitState.h"
#include "waza/event/show/EventBlink.h"
#include "waza/event/show/EventCamera.h"
#include "waza/event/show/EventEffect.h"
#include "waza/event/show/EventScreen.h"
#include "waza/event/show/EventSound.h"
#include "waza/event/show/EventWazaSelect.h"

#include <iterator>

namespace
{

using Maker = std::unique_ptr<CEventObject> (*)();

// Gives each class a function of the same signature, so that all of them fit into one table of
// plain function pointers.
template <class Event>
std::unique_ptr<CEventObject> Make()
{
    return std::make_unique<Event>();
}

// The group and first item are template arguments because a Maker takes no parameters and can't
// carry state. Each combination becomes its own function, and the second item starts at 0.
template <int Group, int FirstItem>
std::unique_ptr<CEventObject> MakeTerm()
{
    return std::make_unique<CEventTerm>(CTerm(Group, {FirstItem, 0}));
}

std::unique_ptr<CEventObject> MakeAttackPower()
{
    // Builds on the plain term maker and then replaces the default window, which the other term
    // types keep.
    auto event = MakeTerm<kTermAttackPower, kPowerByStatus>();
    event->frame.Set(100, 0);
    return event;
}

// By type.
constexpr Maker kMakers[] = {
    Make<CEventVal>,       // Val
    Make<CEventVal>,       // ValDouble
    Make<CEventValRandom>, // ValRandom
    Make<CEventValRandom>, // ValRandomDouble
    Make<CEventValRandom>, // ValNoSlow
    Make<CEventValRandom>, // ValNoSlowDouble
    Make<CEventWazaSelect>,
    MakeTerm<kTermPosition, kPositionFollowObject>, // Pos
    MakeTerm<kTermMoveChange, 2>,                   // PosInvalid
    Make<CEventPosSpecial>,
    Make<CEventMove>,
    Make<CEventHeight>,
    MakeTerm<kTermDirection, kDirectionOfObject>, // Angle
    MakeTerm<kTermDirection, kDirectionOfObject>, // VectorAngle
    Make<CEventAngleEx>,
    MakeTerm<kTermParameter, 0>, // Param
    Make<CEventSlipHosei>,
    Make<CEventSprite>,
    Make<CEventMotion>,
    Make<CEventSpriteYure>,
    Make<CEventSpriteAttr>,
    Make<CEventFace>,
    Make<CEventMultiLockStart>,
    Make<CEventMultiLock>,
    Make<CEventMultiLockDraw>,
    Make<CEventHit>,
    Make<CEventEscape>,
    Make<CEventCpuButton>,
    Make<CEventEffect>,
    Make<CEventBlink>,
    Make<CEventSlashEffect>,
    nullptr, // Unused
    Make<CEventTouch>,
    Make<CEventSe>,
    Make<CEventVoice>,
    Make<CEventScreenYure>,
    Make<CEventScreenAttr>,
    Make<CEventScreenEffect>,
    Make<CEventScreenLine>,
    Make<CEventRadialLine>,
    Make<CEventBlur>,
    Make<CEventCamera>,
    MakeAttackPower, // At
    Make<CEventNokezori>,
    Make<CEventChange>,
    Make<CEventStatus>,
    Make<CEventVal>, // WeakPoint
    Make<CEventPrecedeInput>,
    Make<CEventPartnerAttack>,
    Make<CEventChangeWeapon>,
    Make<CEventWazaToolParam>,
};
// Catches a missing or surplus row when a type is added, but not two rows in the wrong order:
// swapped makers still compile and create the wrong class.
static_assert(std::size(kMakers) == kEventTypeCount);

} // namespace

std::unique_ptr<CEventObject> CreateEventObject(EventType type)
{
    const int row = static_cast<int>(type);
    // The range test comes first because None is -1 and would index before the table. The null
    // test covers Unused, row 31. Type 12, Angle, for example, reaches row 12 and yields a term
    // that starts as the direction of an object.
    return row >= 0 && row < kEventTypeCount && kMakers[row] ? kMakers[row]() : nullptr;
}
