#pragma once

#include "base/Geometry.h"

class CSurface;

// Puts the clip rectangle of a surface back at the end of its life. Until then, drawing stays inside the areas that it
// is limited to. Areas are in the pixels that draws take; an empty one lets nothing through.
class ClipScope
{
public:
    explicit ClipScope(CSurface& target);
    ClipScope(CSurface& target, const RectF& area) : ClipScope(target) { Limit(area); }
    ~ClipScope();
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

    // To the part of its clip rectangle that lies in `area`.
    void Limit(const RectF& area);

private:
    CSurface& m_target;
    const RectF m_saved;
};
