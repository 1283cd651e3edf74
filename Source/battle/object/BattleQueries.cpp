/*
 * Picks the nearest object that fits a search, turns a path of numbers into a value of one object
 * or of a pair, and places followers anew once their leader has moved. Both term functions read
 * their entries through Path. GetTermParameter works out distances and bearings between two
 * objects itself, and for everything else subtracts two results of GetTermValue.
 */
#include "battle/object/BattleQueries.h"

#include "battle/object/AimTarget.h"
#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/VectorManager.h"

#include <algorithm>

namespace
{

// The entries of a path, as the term table has them.
enum Kind
{
    kPlace = 1,
    kAngle = 2,
    kScale = 3,
};

// The first two need a second object, so GetTermParameter handles them and GetPlaceValue gives 0.
enum PlaceItem
{
    kDistance = 0,
    kCenterDistance = 1,
    kChangeX = 2,
    kChangeY = 3,
    kChangeZ = 4,
    kHeight = 5,
    kCenterHeight = 6,
    kSpeed = 7, // negative while it falls
    kFallSpeed = 8,
};

enum AngleGroup
{
    kOfVectors = 0,
    kOfSprite = 1,
    kOfFacingAim = 2,
};

// Index 0 is the motion along the ground and 1 to 6 stand for GetVector(0) to GetVector(5), which
// leaves 7 for the bearing of another object.
constexpr int kVectorBearing = 7;
constexpr int kAimBearing = 4;

struct Path
{
    // A missing entry reads as -1, so the path {1} names no place and yields 0.
    explicit Path(std::span<const int> path)
        : kind(At(path, 0)), group(At(path, 1)), index(At(path, 2)), isSpeed(At(path, 3) == 1)
    {
    }

    static int At(std::span<const int> path, std::size_t step) { return step < path.size() ? path[step] : -1; }

    int kind;
    int group;
    int index;
    bool isSpeed; // of a vector, instead of its angle
};

int GetPlaceValue(const CBattleObject& object, int item)
{
    const CVectorManager& vectors = object.GetVectors();
    // How much the displacement itself has changed since the last one: from 3072 to 5120 along x
    // gives 2048.
    const Vector3 change = vectors.m_displacement - vectors.m_previousDisplacement;
    switch (item)
    {
    case kChangeX:
        return change.x;
    case kChangeY:
        return change.y;
    case kChangeZ:
        return change.z;
    case kHeight:
        return ToFixed(object.m_nY);
    case kCenterHeight:
        return ToFixed(object.GetCenterY());
    case kSpeed:
        // A length has no sign, so the direction along y supplies it; level motion counts as
        // positive.
        return vectors.m_displacement.y < 0 ? -vectors.m_nLength : vectors.m_nLength;
    case kFallSpeed:
        return vectors.m_gravity.m_velocity.y;
    default:
        return 0;
    }
}

int GetVectorValue(CVectorManager& vectors, int index, bool isSpeed)
{
    if (index == 0)
        return isSpeed ? vectors.m_nGroundLength : vectors.m_nGroundDirection;
    const CVectorObject* const vector = index < kVectorBearing ? vectors.GetVector(index - 1) : nullptr;
    return !vector ? 0 : isSpeed ? vector->m_nSpeed : vector->m_nAngle;
}

int GetAimValue(const CAimTarget& aim, int index)
{
    switch (index)
    {
    case 0:
    case 1:
        return aim.m_nAngle;
    case 2:
        return ToFixed(aim.m_nGroundDistance);
    case 3:
        return ToFixed(aim.m_nScreenDistance);
    default:
        return 0;
    }
}

int GetAngleValue(const CBattleObject& object, const Path& path)
{
    switch (path.group)
    {
    case kOfVectors:
        return GetVectorValue(object.GetVectors(), path.index, path.isSpeed);
    case kOfSprite:
        // Index 0 is the direction of the object itself, while 1 to 3 read its attack aim.
        return path.index == 0 ? object.GetDirection() : GetAimValue(object.GetAim(Aim::Attack), path.index);
    case kOfFacingAim:
        return GetAimValue(object.GetAim(Aim::Facing), path.index);
    default:
        return 0;
    }
}

// How far `other` lies off a direction of `object`: 0 to 180 degrees.
int GetBearing(const CBattleObject& object, const CBattleObject& other, int direction)
{
    // Both angles are cut to whole degrees first. With the other at 350 and a direction of 10 the
    // difference is 340, and the shorter way round gives 20.
    const int degrees =
        Wrap(ToWhole(GetAngle(object.m_nX, object.m_nY, other.m_nX, other.m_nY)) - ToWhole(direction), 360);
    return ToFixed(std::min(degrees, 360 - degrees));
}

bool Passes(int rule, bool holds)
{
    return rule == NearestSearch::No ? !holds : rule != NearestSearch::Yes || holds;
}

void PlaceFollowersOf(const CBattleObject& object, std::vector<const CBattleObject*>& placed)
{
    for (CBattleObject& follower : GetAllBattleObjects())
    {
        // Whoever is in the list is not placed again, so objects that follow each other in a
        // circle do not recurse forever. A follower without a position event is passed over, and
        // the search does not go on through it.
        if (follower.GetLink(Link::Followed) != &object || !follower.HasPositionEvent() ||
            std::ranges::count(placed, &follower) > 0)
            continue;
        placed.push_back(&follower);
        follower.ReapplyPositionEvents();
        PlaceFollowersOf(follower, placed);
    }
}

} // namespace

CBattleObject* FindNearestObject(const CBattleObject& searcher, const NearestSearch& search)
{
    CBattleObject* nearest = nullptr;
    int shortest = 0;
    for (CBattleObject& object : GetObjectsOfType(search.type))
    {
        if (&object == &searcher || (object.GetSide() == search.side) != search.isOfSide ||
            !Passes(search.sameGroup, object.m_move.running.group == searcher.m_move.running.group) ||
            (object.IsUnit() && !Passes(search.isDown, object.IsDown())))
            continue;
        // Depth is left out of the distance.
        const int distance = FixedLength(object.m_nX - searcher.m_nX, object.m_nY - searcher.m_nY);
        if (!nearest || distance < shortest)
        {
            nearest = &object;
            shortest = distance;
        }
    }
    // Only the nearest is held against the limit: if it is too far, so are the rest. With a limit
    // of 100, an object exactly 100 pixels away is refused.
    if (nearest && (search.maxDistance < 0 || ToWhole(shortest) < search.maxDistance))
        return nearest;
    if (search.isDown == NearestSearch::Any)
        return nullptr;
    // Also reached when the nearest one was too far. The second search no longer asks who is down,
    // so it cannot widen again.
    NearestSearch wider = search;
    wider.isDown = NearestSearch::Any;
    return FindNearestObject(searcher, wider);
}

int GetTermValue(const CBattleObject& object, std::span<const int> entries)
{
    const Path path(entries);
    switch (path.kind)
    {
    case kPlace:
        return GetPlaceValue(object, path.group);
    case kAngle:
        return GetAngleValue(object, path);
    case kScale:
        return ToFixed(object.m_look.drawScale.x);
    default:
        return 0;
    }
}

int GetTermParameter(const CBattleObject& object, const CBattleObject& other, std::span<const int> entries)
{
    if (&other == &object)
        return GetTermValue(object, entries);

    const Path path(entries);
    const int dx = other.m_nX - object.m_nX;
    if (path.kind == kPlace && path.group == kDistance)
        return FixedLength(dx, other.m_nY - object.m_nY);
    // Depth is added to the height here, unlike in the plain distance above.
    if (path.kind == kPlace && path.group == kCenterDistance)
        return FixedLength(dx, other.GetCenterY() + other.m_nZ - object.GetCenterY() - object.m_nZ);
    if (path.kind == kAngle)
    {
        if ((path.group == kOfVectors && path.index == kVectorBearing) ||
            (path.group == kOfSprite && path.index == kAimBearing))
            return GetBearing(object, other, object.GetDirection() + object.m_facing.rotation);
        if (path.group == kOfFacingAim && path.index == kAimBearing)
            return GetBearing(object, other, object.GetAim(Aim::Facing).m_nAngle);
    }
    // The value of the object minus that of the other: heights of 50 and 20 pixels give 30720.
    // Angles are not wrapped, so 350 and 10 degrees differ by 340.
    return GetTermValue(object, entries) - GetTermValue(other, entries);
}

void CBattleCommon::RefreshFollowers(const CBattleObject& object)
{
    std::vector<const CBattleObject*> placed{&object};
    PlaceFollowersOf(object, placed);
}
