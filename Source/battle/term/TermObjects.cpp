/*
 * Turns the selections of a term into objects and positions, as seen from a subject. ResolveObject
 * handles object kinds; the inner FindPlace handles places, passing those that just mean an object
 * on to ResolveObject and working out the others itself. A place may yield an object, a position,
 * both or neither, and the outer FindPlace merges that into the caller's position and then moves
 * it to the reference point. The public functions are thin views of these two paths, and a missing
 * object travels through them as null.
 */
#include "waza/term/TermObjects.h"

#include "battle/object/AimTarget.h"
#include "battle/object/BattleQueries.h"
#include "battle/object/VectorManager.h"
#include "battle/shot/Laser.h"
#include "battle/stage/Camera.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/Meka.h"
#include "battle/unit/MultiLock.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "waza/term/Term.h"

#include <optional>

namespace
{

// Takes null, so that chains such as the target of a parent need no check in between.
CBattleObject* GetTargetOf(const CBattleObject* object)
{
    return object ? object->GetTarget() : nullptr;
}

// The link runs both ways: for a partner this is her leader. Shots and other objects that are not
// units get null.
CBattleObject* GetPairedUnit(const CBattleObject& subject)
{
    return subject.IsUnit() ? subject.GetPartnerObject() : nullptr;
}

CBattleObject* FindNearestAlly(const CBattleObject& subject, NearestSearch::Rule sameGroup)
{
    return FindNearestObject(subject, {.side = subject.GetSide(), .sameGroup = sameGroup});
}

// The laser that the subject is, or that has made it.
CLaser* FindLaser(CBattleObject& subject)
{
    // Looks no further up than the direct parent.
    return AsLaser(&subject) ? AsLaser(&subject) : AsLaser(subject.GetParent());
}

CBattleObject* FindLaserEnd(CBattleObject& subject, bool isLast)
{
    CLaser* laser = FindLaser(subject);
    if (!laser)
        return nullptr;
    if (!isLast)
        return laser->GetAttached(0);
    // Without a tip the laser itself counts as its last part, so a laser that was found gives a
    // last part in any case.
    return laser->GetTip() ? laser->GetTip() : laser;
}

// What a new segment, or the subject as a segment, hangs on.
CBattleObject* FindPreviousSegment(CBattleObject& subject)
{
    // A laser that asks is about to get a new segment, which hangs on the present tip. Anything
    // else that is not attached has no previous segment.
    if (!subject.IsAttachedToLaser())
        return AsLaser(&subject) ? AsLaser(&subject)->GetTip() : nullptr;
    CLaser* laser = AsLaser(subject.GetParent());
    const int index = laser ? laser->IndexOfAttached(&subject) : -1;
    // The first segment hangs on the laser itself, and segment 3 on segment 2. A negative index
    // means that the parent is no laser or does not hold the subject.
    return index < 0 ? nullptr : index == 0 ? laser : laser->GetAttached(index - 1);
}

// The object kind that a place means, for the places that are simply where an object is.
std::optional<TermObject> GetObjectOfPlace(int place)
{
    switch (place)
    {
    case kPlaceLastHit:
        return kObjectLastHit;
    case kPlaceLastAttacker:
        return kObjectLastAttacker;
    case kPlaceFollowed:
        return kObjectFollowed;
    case kPlaceParentsTarget:
        return kObjectParentsTarget;
    case kPlaceTargetsTarget:
        return kObjectTargetsTarget;
    case kPlaceLastFired:
        return kObjectLastFired;
    case kPlacePartner:
        return kObjectPartner;
    case kPlacePartnersTarget:
        return kObjectPartnersTarget;
    }
    // The cast holds only while both enums number this range alike, so a change to one has to be
    // made in the other. Places outside it go through the switch above.
    if (place >= kPlaceSelf && place <= kPlacePreferredEnemy)
        return static_cast<TermObject>(place); // these have the same numbers
    return std::nullopt;
}

// A found object, and the position that goes with it; without one the caller's stays.
struct Place
{
    // The two are independent: a lock on a point has a position only, and an aim of something
    // other than a unit has an object only. Callers must test the one they need.
    CBattleObject* object = nullptr;
    std::optional<Vector3> position = std::nullopt;
};

// The position with its fractions of a pixel, unlike AtPixelsOf.
Place AtObject(CBattleObject* object)
{
    return object ? Place{object, object->GetVectors().m_position} : Place{};
}

// Goes through the whole pixel coordinates and multiplies them up again, so fractions of a pixel
// are lost.
Place AtPixelsOf(CBattleObject* object)
{
    return object ? Place{object, ToFixed(Vector3{object->GetX(), object->GetY(), object->GetZ()})} : Place{};
}

Place AtAim(CBattleObject& subject, Aim aim)
{
    const Vector3& point = subject.GetAim(aim).m_point;
    // A unit's aim point is taken at height 0. For others there is no position, and the caller's
    // stays.
    return subject.IsUnit() ? Place{&subject, ToFixed(Vector3{point.x, 0, point.z})} : Place{&subject};
}

Place AtPointer(CBattleObject& subject, bool isOnMap)
{
    Point pointer{g_inputState.mouseX, g_inputState.mouseY};
    // Without a camera the pointer stays in screen coordinates, even for the place on the map.
    if (isOnMap && m_opCamera)
    {
        const Rect& view = m_opCamera->GetViewRect();
        // Scales from the screen to the visible part of the map. With a view 1280 wide that starts
        // at 500, and a base screen 640 wide, a pointer at 320 gives 500 + 320 * 1280 / 640 =
        // 1140.
        pointer = {view.left + MulDiv(pointer.x, view.Width(), g_nBaseScreenWidth),
                   view.top + MulDiv(pointer.y, view.Height(), g_nBaseScreenHeight)};
    }
    // The pointer's y becomes the depth z, at height 0. The subject goes along as the object, so a
    // reference point is measured on its shapes.
    return {&subject, ToFixed(Vector3{pointer.x, 0, pointer.y})};
}

Place AtTargetPoint(CBattleObject* object)
{
    return object ? Place{object, object->m_place.targetPoint} : Place{};
}

// A lock on a point or a direction has a position but no object.
Place AtLock(const CBattleObject& subject, int offset)
{
    const CAimTarget* lock = FindLock(subject, offset);
    return lock ? Place{lock->GetTarget(), ToFixed(lock->m_point)} : Place{};
}

Place FindPlace(int place, CBattleObject& subject, CBattleObject* reference)
{
    // Must come before the lookup below, which would also accept this place. A unit picks its
    // enemy by its own choice; any other subject gets what ResolveObject has for the same number.
    if (const CMeka* unit = AsUnit(&subject); unit && place == kPlacePreferredEnemy)
        return AtObject(unit->ChooseNearestUnit(unit->GetSide(), false));
    if (const std::optional<TermObject> kind = GetObjectOfPlace(place))
        return AtObject(ResolveObject(*kind, subject));
    switch (place)
    {
    case kPlaceReference:
        return AtObject(reference);
    case kPlaceTouched:
        // An object that is being touched goes before one that is merely overlapped.
        if (CBattleObject* touched = subject.m_contact.touching.Find(kAnyObjectType))
            return AtObject(touched);
        return AtObject(subject.m_contact.overlapping.Find(kAnyObjectType));
    case kPlaceLastEffect:
        return {&subject, subject.m_place.firingPoint};
    case kPlaceAttackAim:
        return AtAim(subject, Aim::Attack);
    case kPlaceMoveAim:
        return AtAim(subject, Aim::General);
    case kPlaceLaserPrevious:
        return AtPixelsOf(FindPreviousSegment(subject));
    case kPlaceLaserFirst:
    case kPlaceLaserLast:
        return AtPixelsOf(FindLaserEnd(subject, place == kPlaceLaserLast));
    case kPlacePointerOnMap:
    case kPlacePointer:
        return AtPointer(subject, place == kPlacePointerOnMap);
    case kPlaceTargetPoint:
        return AtTargetPoint(&subject);
    case kPlaceParentsTargetPoint:
        return AtTargetPoint(subject.GetParent());
    case kPlaceLock:
        return AtLock(subject, 0);
    case kPlacePreviousLock:
        return AtLock(subject, -1);
    case kPlaceNextLock:
        return AtLock(subject, 1);
    }
    return {};
}

// Writes the position, if there is one, with the reference point of the selection.
Place FindPlace(const CTerm& term, int selection, CBattleObject& subject, CBattleObject* reference, Vector3& position)
{
    const Place place = FindPlace(term.GetObjectKind(selection), subject, reference);
    position = place.position.value_or(position);
    // Needs an object, because the points lie on its shapes. A lock on a bare point therefore
    // keeps its position whatever point the selection names.
    if (place.object)
        GetMekaPointPosition(position, *place.object, term.GetPoint(selection));
    return place;
}

} // namespace

// Takes the kind as a plain number, and one that is not listed gives null.
CBattleObject* ResolveObject(int kind, CBattleObject& subject)
{
    switch (kind)
    {
    case kObjectSelf:
        return &subject;
    case kObjectTarget: // a partner has her leader's
        // A partner without a leader falls back on her own target.
        return GetTargetOf(subject.IsPartner() && GetPairedUnit(subject) ? GetPairedUnit(subject) : &subject);
    case kObjectParent:
        return subject.GetParent();
    case kObjectOwner:
        return subject.GetOwnerUnit();
    case kObjectNearestAlly:
        return FindNearestAlly(subject, NearestSearch::Any);
    case kObjectNearestAllyOfSameGroup:
        return FindNearestAlly(subject, NearestSearch::Yes);
    case kObjectNearestAllyOfOtherGroup:
        return FindNearestAlly(subject, NearestSearch::No);
    case kObjectNearestEnemy:
        // The side is the subject's, and isOfSide turns the test round to those who are not of it.
        // Units that are down are passed over.
        return FindNearestObject(subject, {.side = subject.GetSide(), .isOfSide = false, .isDown = NearestSearch::No});
    case kObjectLastHit:
        return subject.GetLink(Link::LastHit);
    case kObjectLastAttacker:
        return subject.GetLink(Link::LastAttacker);
    case kObjectFollowed:
        return subject.GetLink(Link::Followed);
    case kObjectParentsTarget:
        return GetTargetOf(subject.GetParent());
    case kObjectTargetsTarget:
        // Starts from the subject's own target, even for a partner, where kObjectTarget would take
        // the leader's.
        return GetTargetOf(subject.GetTarget());
    case kObjectLaserFirst:
    case kObjectLaserLast:
        return FindLaserEnd(subject, kind == kObjectLaserLast);
    case kObjectLastFired:
        return subject.GetLink(Link::LastFired);
    case kObjectPartner:
        return GetPairedUnit(subject);
    case kObjectPartnersTarget:
        return GetTargetOf(GetPairedUnit(subject));
    case kObjectLock:
        // Null for a lock on a point or a direction; FindPosition still gets its position.
        return AtLock(subject, 0).object;
    case kObjectPreviousLock:
        return AtLock(subject, -1).object;
    case kObjectNextLock:
        return AtLock(subject, 1).object;
    }
    return nullptr;
}

// Reads the selection's number as an object kind, where FindObject reads it as a place. The two
// agree just for the range shared by both enums.
CBattleObject* GetObject(const CTerm& term, int selection, CBattleObject& subject)
{
    return ResolveObject(term.GetObjectKind(selection), subject);
}

CBattleObject* FindObject(const CTerm& term, int selection, CBattleObject& subject, Vector3& position,
                          CBattleObject* reference)
{
    return FindPlace(term, selection, subject, reference, position).object;
}

// No reference is passed on, so kPlaceReference gives null here.
CBattleObject* FindObject(const CTerm& term, int selection, CBattleObject& subject)
{
    return FindPlace(term.GetObjectKind(selection), subject, nullptr).object;
}

bool FindPosition(const CTerm& term, int selection, CBattleObject& subject, Vector3& position)
{
    // Judges by the position and not by the object, so a lock on a point counts as found.
    return FindPlace(term, selection, subject, nullptr, position).position.has_value();
}

void GetMekaPointPosition(Vector3& position, const CBattleObject& object, int point)
{
    // The points from 1 on lie on the shapes of these channels; the next four at and below the body's middle.
    constexpr int kChannels[] = {5, 6, 7, 8, 14, 15, 16, 17, 18, 19, 20, 21, 5};
    // With 13 channels, points 1 to 13 lie on shapes and 14 to 17 on the body's height. A channel
    // added to the list moves the latter up.
    constexpr int kMiddle = std::ssize(kChannels) + 1;
    constexpr int kStepsDown = 3;
    constexpr int kStep = 100;
    // Point 0, or one out of range, leaves the position at the object's place.
    if (point < 1 || point > kMiddle + kStepsDown)
        return;
    if (point >= kMiddle)
    {
        // For a body 300 high, points 14 to 17 add 150, 50, -50 and -150.
        position.y += ToFixed(object.m_contact.bodyHeight / 2 - kStep * (point - kMiddle));
        return;
    }
    const collision::CShapeList shapes = object.GetFrameShapes(object.m_nPattern, kChannels[point - 1], true);
    // The point is the lower left corner of the shapes, or the lower right one when the sprite is
    // mirrored.
    position.x += ToFixed(object.IsSpriteMirrored() ? shapes.GetRight() : shapes.GetLeft());
    position.y += ToFixed(shapes.GetBottom());
}
