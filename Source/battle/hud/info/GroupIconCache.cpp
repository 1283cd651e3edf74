/*
 * Loads the icons of unit groups on request and draws them by group number; a group without an
 * entry draws nothing.
 */
#include "battle/hud/info/GroupIconCache.h"

#include "engine/graphics/sprite/Anime.h"
#include "ui/LoadSprite.h"
#include "waza/unit/MekaGroupManager.h"

void CGroupIconCache::Add(int group)
{
    const CMekaGroup* data = FindMekaGroup(group);
    if (!data || data->fileName.empty() || Has(group))
        return;
    // A sprite without patterns is not stored, so Has stays false and a later Add tries again.
    if (auto icon = LoadSpriteWithPictures("ICON_" + data->fileName + ".spm"); icon->GetPatternCount() > 0)
        m_icons[group] = std::move(icon);
}

void CGroupIconCache::Draw(CSurface& target, int group, int pattern, Point at, hud::Paint paint) const
{
    if (const auto entry = m_icons.find(group); entry != m_icons.end())
        entry->second->Draw(target, entry->second->HasPattern(pattern) ? pattern : 0, at.x, at.y, paint.mode,
                            paint.param);
}

void CGroupIconCache::DrawCentered(CSurface& target, int group, int pattern, Point center) const
{
    const auto icon = m_icons.find(group);
    if (icon == m_icons.end())
        return;
    // A bound from -10 to 30 has its middle at 10, so the origin goes 10 left of the wanted
    // centre.
    const Rect bound = icon->second->GetDestRect(icon->second->HasPattern(pattern) ? pattern : 0, 0, 0);
    Draw(target, group, pattern, {center.x - (bound.left + bound.right) / 2, center.y - (bound.top + bound.bottom) / 2},
         {});
}
