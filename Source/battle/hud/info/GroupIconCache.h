#pragma once

#include "base/Geometry.h"
#include "battle/hud/HudKit.h"

#include <map>
#include <memory>

// The icons of unit groups, "ICON_" and the group's name, each loaded once and with its pictures.
class CGroupIconCache
{
public:
    // A group without name or file gets none.
    void Add(int group);
    bool Has(int group) const { return m_icons.contains(group); }
    // A pattern that the icon does not have is its first.
    void Draw(CSurface& target, int group, int pattern, Point at, hud::Paint paint) const;
    // Wherever its origin lies.
    void DrawCentered(CSurface& target, int group, int pattern, Point center) const;

private:
    std::map<int, std::shared_ptr<CAnime>> m_icons;
};
