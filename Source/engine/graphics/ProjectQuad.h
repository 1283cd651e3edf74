#pragma once

#include "base/Geometry.h"

#include <array>
#include <optional>

// Four corners: top left, top right, bottom right, bottom left of what is shown there.
using Quad = std::array<PointF, 4>;

// Turns about a centre, in 1/65536 of a full turn: `roll` in the plane of the screen (clockwise), `yaw`
// about the vertical axis, `pitch` about the horizontal one.
struct Rotation
{
    int roll = 0;
    int yaw = 0;
    int pitch = 0;

    bool IsNone() const { return roll == 0 && yaw == 0 && pitch == 0; }
};

struct ProjectedQuad
{
    Quad corners;
    std::array<float, 4> depth; // distance from the viewer, 1 in the plane of the screen
};

// A rectangle turned in space about `centre` and seen in perspective, the viewer standing three times
// the larger half side away. Nothing when a corner comes to lie at or behind the viewer.
std::optional<ProjectedQuad> ProjectQuad(const RectF& rect, PointF center, const Rotation& rotation);
