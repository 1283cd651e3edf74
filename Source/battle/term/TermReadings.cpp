/*
 * Reads a term as a position, a direction, an angle or a parameter. The first path entry picks the
 * mode and, for angles, the second picks the source; selections 0 and 1 give the objects, and the
 * term's values give offsets and spread. GetPosition carries the followed object and its point
 * from one call to the next, through the caller's variables. GetDirection hands the mode for an
 * object's angle to GetAngle, and where nothing is found the results fall back to 0.
 */
#include "battle/term/TermReadings.h"

#include "base/Random.h"
#include "battle/object/AimTarget.h"
#include "battle/object/BattleObject.h"
#include "battle/object/BattleQueries.h"
#include "battle/object/InputHistory.h"
#include "battle/object/VectorManager.h"
#include "battle/shot/Laser.h"
#include "battle/unit/MultiLock.h"
#include "waza/term/Term.h"
#include "waza/term/TermObjects.h"

namespace
{

int GetLaserAngle(const CBattleObject& segment, const CBattleObject& subject, bool isWave)
{
    // The laser is the subject's parent while the segment may be another object, so its index is
    // looked up in that laser. The type test has to precede the cast below.
    const CBattleObject* parent = subject.GetParent();
    if (!segment.IsAttachedToLaser() || !parent || parent->GetType() != ObjectType::Laser)
        return 0;
    const auto& laser = static_cast<const CLaser&>(*parent);
    const int index = laser.IndexOfAttached(&segment);
    return ToFixed(isWave ? laser.WaveAngle(index) : laser.SpiralAngle(index));
}

// Its way, mirrored at the floor or the wall that it has just run into.
int GetReboundAngle(const CBattleObject& object)
{
    const int movement = object.GetVectors().m_nDirection;
    // The floor goes before the wall. Movement at 45 degrees, down and left, gives 540 - 45 = 495,
    // which is 135: up and left.
    if (object.IsTouching(Contact::Floor, kAnyObjectType))
        return ToFixed(540) - movement;
    // Left at 90 becomes 720 - 90 = 630, which is 270: right. The added full turns keep the result
    // positive, so it may exceed 360 degrees. Without contact it is 0.
    return object.IsTouching(Contact::Wall | Contact::MapEdge, kAnyObjectType) ? ToFixed(720) - movement : 0;
}

int GetLockAngle(const CBattleObject& subject, int offset)
{
    const CAimTarget* lock = FindLock(subject, offset);
    return lock ? SwapUpAndDown(lock->m_nAngle) : 0;
}

int GetSourceAngle(int source, const CBattleObject& object, const CBattleObject& subject)
{
    const Vector3& step = object.GetVectors().m_displacement;
    const CInputHistory& input = object.GetInputHistory();
    switch (source)
    {
    case kAngleFacing:
        return object.GetDirection();
    case kAngleMovement:
        // Without a sideways step there is no ground direction to go by, so the sprite's base
        // angle stands in.
        return step.x != 0 ? object.GetVectors().m_nGroundDirection : object.m_facing.sprite.base;
    case kAngleStep:
        // Height and depth are joined into one upright leg, as the angle is flat. An object that
        // does not move has no such angle.
        return step != Vector3{} ? GetFixedAngle(0, 0, step.x, step.z - step.y) : object.m_facing.sprite.base;
    case kAngleVector:
        return object.m_vectors.direction.angle;
    case kAngleNewInput:
        // A direction below 0 means that there was no input. Inputs are in whole degrees, the
        // fallback is already times 1024.
        return input.newDirection >= 0 ? ToFixed(input.newDirection) : object.GetDirection();
    case kAngleLastInput:
        return input.lastDirection >= 0 ? ToFixed(input.lastDirection) : object.GetAim(Aim::Attack).m_nAngle;
    case kAngleLaserWave:
    case kAngleLaserSpiral:
        return GetLaserAngle(object, subject, source == kAngleLaserWave);
    case kAngleWall: // the map has only level floors and upright walls
        return object.IsTouching(Contact::Floor, kAnyObjectType) ? kFaceLeft : 0;
    case kAngleRebound:
        return GetReboundAngle(object);
    case kAngleLock:
        // Locks are those of the subject, whichever object the term selects.
        return GetLockAngle(subject, 0);
    case kAnglePreviousLock:
        return GetLockAngle(subject, -1);
    case kAngleNextLock:
        return GetLockAngle(subject, 1);
    }
    return 0;
}

// Up to half the width to either side.
int DrawSpread(int width)
{
    // -1 would divide by zero, and 0 needs no draw, so the random sequence does not advance. A
    // width of 10 gives -5 to 5; an odd one leans upwards, as 5 gives -2 to 3.
    return width == 0 || width == -1 ? 0 : Rand() % (width + 1) - width / 2;
}

// On the screen. With only one of the two, the way that one faces.
int GetDirectionBetween(const CTerm& term, CBattleObject& subject, CBattleObject* reference)
{
    Vector3 from;
    Vector3 to;
    const CBattleObject* first = FindObject(term, 0, subject, from, reference);
    const CBattleObject* second = FindObject(term, 1, subject, to, reference);
    if (first && second)
        return GetFixedAngle(from.x, to.z + to.y, to.x, from.z + from.y);
    const CBattleObject* found = first ? first : second;
    return found && (found->IsUnit() || found->IsShot()) ? found->GetDirection() : 0;
}

} // namespace

void GetPosition(const CTerm& term, Vector3& position, CBattleObject& subject, BattleObjectPointer& followed,
                 int& point)
{
    const int mode = term.GetPathEntry(0);
    if (mode == kPositionKeepFollowing && followed)
    {
        // The point comes from the caller, not from this term: it was stored when following began.
        position = ToFixed(followed->GetPosition());
        GetMekaPointPosition(position, *followed, point);
    }
    else if (mode == kPositionFollowObject)
    {
        point = term.GetPoint(0);
        // Also writes the position for now. If nothing is found, following ends.
        followed.Set(FindObject(term, 0, subject, position));
    }
    else if (mode >= kPositionFixed && mode <= kPositionBesideObject)
    {
        followed.Set(nullptr);
        point = 0;
        if (mode == kPositionFixed)
            position = {};
        else if (!FindPosition(term, 0, subject, position))
            return;
        // The values shift x and depth, not height. For a fixed position they count from the
        // origin: 100 and 50 give 102400 and 51200.
        if (mode != kPositionAtObject)
            position += ToFixed(Vector3{term.GetValue(0), 0, term.GetValue(1)});
    }
}

int GetAngle(const CTerm& term, CBattleObject& subject)
{
    int angle = 0;
    if (const CBattleObject* object = GetObject(term, 0, subject))
    {
        angle = GetSourceAngle(term.GetPathEntry(1), *object, subject);
        // The offset turns with a mirrored sprite; the spread does not, being random to both
        // sides.
        angle += ToFixed(object->IsSpriteMirrored() ? -term.GetValue(0) : term.GetValue(0)) +
                 ToFixed(DrawSpread(term.GetValue(1)));
    }
    // Snapped last, so offset and spread can still change the side: 170 + 20 = 190 gives right.
    // Without an object, 0 gives left.
    return term.angleCorrection ? SnapHorizontal(angle) : angle;
}

int GetDirection(const CTerm& term, CBattleObject& subject, CBattleObject* reference)
{
    const int mode = term.GetPathEntry(0);
    const int angle = mode == kDirectionBetween    ? GetDirectionBetween(term, subject, reference)
                      : mode == kDirectionOfObject ? GetAngle(term, subject)
                      : mode == kDirectionFixed    ? ToFixed(term.GetValue(0))
                                                   : 0;
    // An angle from GetAngle may already be snapped, and snapping it again changes nothing.
    return term.angleCorrection ? SnapHorizontal(angle) : angle;
}

bool IsSelfSelection(const CTerm& term, CBattleObject& subject)
{
    const int source = term.GetPathEntry(1);
    // Compares the object found, so any kind that leads back to the subject counts.
    return term.GetPathEntry(0) == kDirectionOfObject && (source == kAngleMovement || source == kAngleStep) &&
           GetObject(term, 0, subject) == &subject;
}

int GetParameter(const CTerm& term, CBattleObject& subject)
{
    constexpr int kPlainNumber = 0;
    const CBattleObject* first = GetObject(term, 0, subject);
    // Comes before the plain number too, which is therefore 0 if selection 0 finds nothing.
    if (!first)
        return 0;
    if (term.GetPathEntry(0) == kPlainNumber)
        return ToFixed(term.GetValue(0));
    const CBattleObject* second = GetObject(term, 1, subject);
    return second ? GetTermParameter(*first, *second, term.path) : 0;
}

int SnapHorizontal(int angle)
{
    // Straight down, at 0, counts as left, and straight up, at 180, as right.
    return WrapAngle(angle) < kHalfTurn ? kFaceLeft : kFaceRight;
}
