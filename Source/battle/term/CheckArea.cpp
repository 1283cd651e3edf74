/*
 * Turns an area of the computer's checks into one rectangle placed at the object, and tells
 * whether the middle of a target's body lies in it. IsInArea goes the whole way: FitToTarget
 * settles the size, BuildShapeOfSize places and turns the rectangle, and IsInside tests the point.
 * BuildShape knows no target and takes the range as it stands.
 */
#include "battle/term/CheckArea.h"

#include "battle/object/BattleObject.h"
#include "battle/object/VectorManager.h"
#include "battle/term/TermReadings.h"
#include "waza/term/CpuCheckCollision.h"

#include <algorithm>
#include <cstdlib>

namespace
{

Point FitToTarget(const CCpuCheckCollision& area, const CBattleObject& object, const CBattleObject& target)
{
    Point size = area.range;
    // The rectangle starts at the base offset, so only the rest has to be covered: a target 300
    // pixels away with base 100 gives 201. A target nearer than the base gives 0, for which
    // IsInArea says false.
    if (size.x == CCpuCheckCollision::kReachesTarget)
        size.x = std::max(std::abs(object.m_nX - target.m_nX) - area.base.x + 1, 0);
    if (size.y == CCpuCheckCollision::kReachesTarget)
        size.y = std::max(2 * (std::abs(object.GetCenterY() - target.GetCenterY()) - area.base.y + 1), 0);
    return size;
}

collision::CShapeList BuildShapeOfSize(const CCpuCheckCollision& area, Point size, CBattleObject& object,
                                       CBattleObject* reference)
{
    const Vector3 place = object.GetVectors().m_position;
    const Point middle{place.x / kFixedOne, (place.y + ToFixed(object.m_contact.bodyHeight / 2) - place.z) / kFixedOne};
    if (area.flags & CCpuCheckCollision::kAroundSelf)
        return {middle, {2 * size.x, size.y}, 0};

    const int direction = ToDegrees(GetDirection(area.direction, object, reference));
    // The correction changes sign past 180 degrees, so that it mirrors with the direction: with a
    // correction of 30, direction 90 gives 150 degrees below and direction 270 gives 30.
    const int turned = direction <= 180 ? direction + area.correction : direction - area.correction;
    const int angle = DegreesToTableAngle(270 - turned);
    const int side = object.GetDirection() <= kHalfTurn ? -1 : 1;
    // Moves the centre by half the range along the angle, so that the near edge stays at the base.
    const auto along = [reach = size.x / 2](int start, int share) {
        return Saturate(static_cast<std::int64_t>(start + static_cast<double>(reach) * share / kFixedOne));
    };
    return {{along(middle.x + side * area.base.x, g_cosTable[angle]), along(middle.y + area.base.y, g_sinTable[angle])},
            size,
            angle};
}

} // namespace

collision::CShapeList BuildShape(const CCpuCheckCollision& area, CBattleObject& object, CBattleObject* reference)
{
    return BuildShapeOfSize(area, area.range, object, reference);
}

bool IsInside(const collision::CShapeList& shape, const CBattleObject& target)
{
    return shape.IsHitPoint(target.m_nX, target.GetCenterY(), target.m_nZ);
}

bool IsInArea(const CCpuCheckCollision& area, CBattleObject& object, const CBattleObject& target)
{
    const Point size = FitToTarget(area, object, target);
    return size.x != 0 && size.y != 0 && IsInside(BuildShapeOfSize(area, size, object, nullptr), target);
}
