/*
 * Draws a shape's outline in one colour by choosing line or frame calls from its kind. Depth plays
 * no part, so flat shapes and their solid counterparts share a case.
 */
#include "scenes/ShapeOutline.h"

#include "engine/collision/Shapes.h"

#include <cmath>

namespace scenes
{

using namespace collision;

void DrawShape(CSurface& target, const CShape& shape, std::uint32_t color)
{
    const auto line = [&](float x1, float y1, float x2, float y2) { target.DrawLine(x1, y1, x2, y2, color); };
    const auto x = static_cast<float>(shape.GetCenterX());
    const auto y = static_cast<float>(shape.GetCenterY());
    switch (shape.GetKind())
    {
    case ShapeKind::Dot:
        line(x - 3, y, x + 3, y);
        line(x, y - 3, x, y + 3);
        break;
    case ShapeKind::LineSegment:
        line(float(shape.GetLeft()), float(shape.GetTop()), float(shape.GetRight()), float(shape.GetBottom()));
        break;
    case ShapeKind::Rect:
    case ShapeKind::Box:
        // A Rect ends one past its last pixel, while the shape's right and bottom are drawn as
        // part of it: -15 to 15 becomes a frame 31 pixels wide.
        target.FrameRect(
            {float(shape.GetLeft()), float(shape.GetTop()), float(shape.GetRight()) + 1, float(shape.GetBottom()) + 1},
            color);
        break;
    case ShapeKind::Circle:
    case ShapeKind::Sphere:
    {
        const float radius = static_cast<float>(shape.GetWidth()) / 2;
        constexpr int kSides = 24;
        for (int i = 0; i < kSides; ++i)
        {
            // Each side spans 15 degrees, and side 23 ends at the full turn where side 0 began,
            // which closes the outline.
            const float from = static_cast<float>(i) * 6.2831853f / kSides;
            const float to = static_cast<float>(i + 1) * 6.2831853f / kSides;
            line(x + radius * std::cos(from), y + radius * std::sin(from), x + radius * std::cos(to),
                 y + radius * std::sin(to));
        }
        break;
    }
    case ShapeKind::RotatableRect:
    case ShapeKind::RotatableBox:
    {
        // The cast is unchecked; only the kind vouches for it, so a kind added to this case must
        // derive from CRotatableRect.
        const auto& rect = static_cast<const CRotatableRect&>(shape);
        for (int corner = 0; corner < 4; ++corner)
        {
            const std::array<int, 3> from = rect.Corner(corner);
            // The remainder leads from corner 3 back to corner 0. The third number of a corner is
            // left out.
            const std::array<int, 3> to = rect.Corner((corner + 1) % 4);
            line(float(from[0]), float(from[1]), float(to[0]), float(to[1]));
        }
        break;
    }
    }
}

} // namespace scenes
