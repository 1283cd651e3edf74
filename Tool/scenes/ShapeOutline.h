#pragma once

#include "engine/collision/Shape.h"
#include "engine/graphics/Surface.h"

namespace scenes
{

// The outline of a shape as hit tests see it from the front.
void DrawShape(CSurface& target, const collision::CShape& shape, std::uint32_t color);

} // namespace scenes
