#pragma once

#include "base/Geometry.h"

// Layout counts whole pixels; surfaces take fractions.
constexpr RectF ToFloat(const Rect& rect)
{
    return {float(rect.left), float(rect.top), float(rect.right), float(rect.bottom)};
}
