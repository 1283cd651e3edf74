/*
 * Small helpers for the gauges and overlays: switch tests, flash colours, mirrored edges, clipped
 * drawing and body positions.
 */
#include "battle/hud/HudKit.h"

#include "battle/object/BattleObject.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "state/SystemData.h"

bool IsHudOn(int number)
{
    constexpr int kShown = 4;
    // Only this bit decides: a switch of 6 is on, one of 3 is off.
    return g_hudSwitch[number] & kShown;
}

namespace hud
{

Paint GetFlashPaint(const CBattleObject* unit, int alpha)
{
    Paint paint{DrawMode::Alpha, alpha};
    if (unit)
        unit->GetFlashColor(paint.mode, paint.param);
    return paint;
}

int Edge::At(int distance) const
{
    return isRight ? g_nBaseScreenWidth - distance : distance;
}

void DrawSpan(CAnime& sprite, CSurface& target, int pattern, Point at, int from, int to, Paint paint)
{
    const Rect& bound = sprite.Pattern(pattern).m_rcBound;
    if (from < to)
        sprite.DrawClipped(target, pattern, at.x, at.y, {from, bound.top, to, bound.bottom}, paint.mode, paint.param);
}

Point GetBodyCenter(const CBattleObject& unit)
{
    // Both heights are subtracted: a centre of 30 and a z of 20 give -50.
    return {unit.GetX(), -unit.GetCenterY() - unit.GetZ()};
}

} // namespace hud
