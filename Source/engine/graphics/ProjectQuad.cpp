/*
 * Turns the four corners of a rectangle in space, one after the other, divides each by its
 * relative distance from the viewer, and returns the places on the screen with those distances. A
 * single corner at or behind the viewer voids the whole result.
 */
#include "engine/graphics/ProjectQuad.h"

#include <algorithm>
#include <cmath>
#include <numbers>

std::optional<ProjectedQuad> ProjectQuad(const RectF& rect, PointF center, const Rotation& rotation)
{
    const auto radians = [](int angle) { return angle * (std::numbers::pi / 32768); };
    const double rollSin = std::sin(radians(rotation.roll)), rollCos = std::cos(radians(rotation.roll));
    const double yawSin = std::sin(radians(rotation.yaw)), yawCos = std::cos(radians(rotation.yaw));
    const double pitchSin = std::sin(radians(rotation.pitch)), pitchCos = std::cos(radians(rotation.pitch));
    // For 200 by 100 this is 300. With `yaw` 16384, a quarter turn, a right corner 100 from the
    // centre gets depth (100 + 300) / 300 = 1.33, a left one 0.67.
    const double distance = 3 * std::max(rect.Width() / 2, rect.Height() / 2);

    const Quad corners = {PointF{rect.left, rect.top}, PointF{rect.right, rect.top}, PointF{rect.right, rect.bottom},
                          PointF{rect.left, rect.bottom}};
    ProjectedQuad result;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        // First in the plane of the screen, then about the horizontal axis, then about the vertical one.
        const double x = corners[i].x - center.x;
        const double y = corners[i].y - center.y;
        const double rolledX = x * rollCos - y * rollSin;
        const double rolledY = x * rollSin + y * rollCos;
        const double pitchedZ = rolledY * pitchSin;
        const double turnedX = rolledX * yawCos - pitchedZ * yawSin;
        const double turnedZ = rolledX * yawSin + pitchedZ * yawCos;

        const double depth = (turnedZ + distance) / distance;
        // Written as a negation so that NaN is refused too, as 0 / 0 gives for a rectangle without
        // extent at `center`.
        if (!(depth > 0))
            return std::nullopt;
        result.corners[i] = {static_cast<float>(center.x + turnedX / depth),
                             static_cast<float>(center.y + rolledY * pitchCos / depth)};
        result.depth[i] = static_cast<float>(depth);
    }
    return result;
}
