/*
 * Remembers a surface's clip rectangle, narrows it on request and finally restores it.
 */
#include "engine/graphics/ClipScope.h"

#include "engine/graphics/Surface.h"

ClipScope::ClipScope(CSurface& target) : m_target(target), m_saved(target.GetClipRect()) {}

ClipScope::~ClipScope()
{
    m_target.SetClipRect(m_saved);
}

void ClipScope::Limit(const RectF& area)
{
    // Half surfaces clip in stored pixels: an edge at 100 becomes 50.
    const float stored = m_target.IsHalf() ? 2 : 1;
    m_target.SetClipRect(m_target.GetClipRect().Intersected(
        {area.left / stored, area.top / stored, area.right / stored, area.bottom / stored}));
}
