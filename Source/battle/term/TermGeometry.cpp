/*
 * Measures one geometric fact about one or two objects and loads it into the run as a number for a
 * later step to compare. CheckGeometry is the entry: three items go to CheckBetweenPlaces, which
 * works on the positions of two places, while the rest read one object, and the angle items fetch
 * a second in LoadAngleOff. A missing object ends the check with NoObject1 or NoObject2 before
 * anything is loaded. Lengths, speeds and angles are loaded as whole numbers, without the factor
 * of 1024.
 */
#include "battle/object/BattleMath.h"
#include "battle/object/BattleObject.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/Map.h"
#include "battle/term/TermReadings.h"
#include "battle/term/TermRun.h"

#include <algorithm>
#include <optional>

namespace
{

// As in the term table.
enum Item
{
    // The values count up from 0 in this order, so an item put in between shifts all later ones
    // against the term table.
    kChangeX,
    kChangeY,
    kChangeZ,
    kHeight,
    kHeightOver,
    kSpeed,
    kFallSpeed,
    kGap,
    kSightGap,
    kFacingAngle,
    kAttackAngle,
    kVectorAngle,
    kScale,
    kScaleX,
    kScaleY,
    kMoved,
};

// An object's hit shapes as a box around a place, in pixels.
struct Body
{
    Point center;
    Point halfSize;

    // The size comes from the hit shapes but the middle from the position, wherever the shapes lie
    // around it. Halving drops an odd pixel: a width of 45 gives 22.
    Body(const CBattleObject& object, const Vector3& position)
        : center{ToWhole(position.x), ToWhole(position.y)}, halfSize{object.GetHitShapes().GetWidth() / 2,
                                                                     object.GetHitShapes().GetHeight() / 2}
    {
    }
};

// Where the first of two segments crosses the second.
std::optional<PointF> Intersect(Point a, Point b, Point c, Point d)
{
    const auto cross = [](Point from, Point to, Point otherFrom, Point otherTo) {
        return (1.0 * to.x - from.x) * (1.0 * otherTo.y - otherFrom.y) -
               (1.0 * to.y - from.y) * (1.0 * otherTo.x - otherFrom.x);
    };
    const double denominator = cross(a, b, c, d);
    // Zero for parallel segments, and for one without length, as when both centers coincide.
    if (denominator == 0)
        return std::nullopt;
    // The share of the way from a to b. For (0,0) to (100,0) against (20,-30) to (20,30), this is
    // 1200 / 6000 = 0.2 and the other share 3000 / 6000 = 0.5, so they cross at (20,0).
    const double along = cross(a, c, c, d) / denominator;
    const double alongOther = cross(a, c, a, b) / denominator;
    constexpr double kTolerance = 0.00001;
    if (std::min(along, alongOther) < -kTolerance || std::max(along, alongOther) > 1 + kTolerance)
        return std::nullopt;
    return PointF{static_cast<float>(a.x + along * (b.x - a.x)), static_cast<float>(a.y + along * (b.y - a.y))};
}

// Where the line to `other` leaves the body, through one of the two edges that face it.
std::optional<PointF> FindExit(const Body& body, Point other)
{
    const auto [x, y] = body.center;
    const auto [width, height] = body.halfSize;
    const int edgeX = other.x < x ? x - width : x + width;
    const int edgeY = other.y < y ? y - height : y + height;
    // The upright edge is tried first, then the level one. If the other center lies inside this
    // box, the line ends before either edge and there is no exit.
    const auto exit = Intersect(body.center, other, {edgeX, y - height}, {edgeX, y + height});
    return exit ? exit : Intersect(body.center, other, {x - width, edgeY}, {x + width, edgeY});
}

TermAnswer LoadSightGap(TermRun& run, const Body& first, const Body& second)
{
    const auto from = FindExit(first, second.center);
    const auto to = FindExit(second, first.center);
    // -1 stands for no line of sight between edges. The percent base is passed on here, as Load
    // would otherwise set it to 0.
    if (!from || !to)
        return run.Load(-1, run.percentBase);
    return run.Load(GetDistance(Truncate(to->x - from->x), Truncate(to->y - from->y)));
}

TermAnswer CheckBetweenPlaces(TermRun& run, int item)
{
    Vector3 firstPlace;
    Vector3 secondPlace;
    const CBattleObject* firstObject = FindObject(run.term, 0, run.subject, firstPlace);
    if (!firstObject)
        return TermAnswer::NoObject1;
    const CBattleObject* secondObject = FindObject(run.term, 1, run.subject, secondPlace);
    if (!secondObject)
        return TermAnswer::NoObject2;
    if (item == kHeightOver)
        return run.Load(ToWhole(firstPlace.y) - ToWhole(secondPlace.y));

    const Body first(*firstObject, firstPlace);
    const Body second(*secondObject, secondPlace);
    if (item == kSightGap)
        return LoadSightGap(run, first, second);
    // Sideways only, so a body straight above another has a gap of 0. Centers 200 apart with half
    // widths 30 and 20 give 150; overlapping bodies give 0 instead of a negative number.
    return run.Load(
        std::max(GetDistance(first.center.x - second.center.x, 0) - first.halfSize.x - second.halfSize.x, 0));
}

// How far one of the object's own angles is from the direction to the second object.
TermAnswer LoadAngleOff(TermRun& run, const CBattleObject& object, int ownAngle)
{
    const CBattleObject* other = GetObject(run.term, 1, run.subject);
    if (!other)
        return TermAnswer::NoObject2;
    // Swapped so that up and down mean the same as in the object's own angles, with which it is
    // compared.
    const int towards = SwapUpAndDown(GetAngle(object.GetX(), object.GetY(), other->GetX(), other->GetY()));
    return run.Load(GetAngleDifference(ToWhole(towards), ToWhole(ownAngle)));
}

} // namespace

TermAnswer CheckGeometry(TermRun& run, int item)
{
    // These must go first: their selections are read as places, whereas GetObject below reads the
    // same numbers as object kinds.
    if (item == kHeightOver || item == kGap || item == kSightGap)
        return CheckBetweenPlaces(run, item);
    const CBattleObject* object = GetObject(run.term, 0, run.subject);
    if (!object)
        return TermAnswer::NoObject1;

    const CVectorManager& vectors = object->GetVectors();
    const Vector3 change = ToWhole(vectors.m_totalVelocity - vectors.m_previousDisplacement);
    switch (item)
    {
    case kChangeX:
        return run.Load(change.x);
    case kChangeY:
        return run.Load(change.y);
    case kChangeZ:
        return run.Load(change.z);
    case kHeight:
        return run.Load(object->GetY() - GetFloorHeight());
    case kSpeed:
        // The length gets a minus sign when the vertical part is below 0: a length of 4096 is
        // loaded as 4 or as -4.
        return run.Load(ToWhole(vectors.m_totalVelocity.y < 0 ? -vectors.m_nLength : vectors.m_nLength));
    case kFallSpeed:
        return run.Load(ToWhole(vectors.m_gravity.m_velocity.y));
    case kFacingAngle:
        return LoadAngleOff(run, *object, object->GetDirection());
    case kAttackAngle:
        return LoadAngleOff(run, *object, object->m_facing.attack.angle);
    case kVectorAngle:
        return LoadAngleOff(run, *object, object->m_vectors.direction.angle);
    case kScale:
    case kScaleX:
        return run.Load(object->m_look.scale.x);
    case kScaleY:
        return run.Load(object->m_look.scale.y);
    case kMoved:
        return run.Load(ToWhole(object->m_place.distanceMoved));
    }
    return TermAnswer::No;
}
