/*
 * Gives plain access to the scroll, zoom and filter tracks and to a second set of values for
 * battles. Setters of the first kind write twice, into the live track and into the state map; the
 * battle values live in a variable of this file and are not recorded. The clamp functions work out
 * a scroll inside the battle map from the present scroll, zoom and map limits, and leave the
 * stored scroll as it is.
 */
#include "ui/ScreenAccess.h"

#include "engine/platform/file/MapData.h"
#include "state/BattleScene.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"
#include "ui/ScreenEffectTracks.h"
#include "ui/Transition.h"

#include <algorithm>
#include <cstdint>

namespace
{

struct BattleValues
{
    int shakeLevel = 0;
    int shakePeriod = 0;
    int shakeType = 0;
    int shakeAngle = 0;
    int afterimageLevel = 0;
    int afterimageSpeed = 0;
    int afterimageZoom = 0;
    int afterimageAngle = 0;
};

BattleValues battle;

// The scroll that shows no more of the battle map than there is, on one axis. A map that is smaller than the
// view stands at its start.
int ClampScroll(bool isLiveOnly, int scroll, int screen, int zoom, int mapStart, int mapEnd)
{
    // Without a map there are no limits to keep; with `isLiveOnly` they also lapse while something
    // else covers the battle.
    if (!g_battleScene.hasMap || (isLiveOnly && !IsBattleScrollLimited(true)))
        return scroll;
    // Half of what is seen of the map: 800 pixels at zoom 512 show 400, so half is 200. A scroll
    // of -300 with the map starting at 0 puts the centre at 100, and the result is 0 + 200 - 400 =
    // -200. The zoom must not be 0; GetZoomX and GetZoomY see to that.
    const int half = static_cast<int>(std::int64_t{screen / 2} * 256 / zoom);
    const int center = scroll + screen / 2;
    if (center - half < mapStart)
        return mapStart + half - screen / 2;
    if (center + half >= mapEnd)
        return mapEnd - half - screen / 2;
    return scroll;
}

// A clamped scroll is at rest, a free one runs on as it does.
CCounter ClampTrack(const CCounter& track, int clamped)
{
    return clamped == track.GetValue() ? track : CCounter(clamped);
}

void SetRecorded(CCounter& track, const char* name, int value)
{
    track.SetValue(value);
    g_stateMap.m_mapInt[name] = value;
}

} // namespace

int GetScrollXClamped(bool isLiveOnly)
{
    // Reading planes[0] creates that plane, at rest, when it is not there yet.
    return ClampScroll(isLiveOnly, g_screenEffectTracks.planes[0].scrollX.GetValue(), g_nBaseScreenWidth, GetZoomX(),
                       g_battleScene.view.left, g_battleScene.view.right);
}

int GetScrollYClamped(bool isLiveOnly)
{
    return ClampScroll(isLiveOnly, g_screenEffectTracks.planes[0].scrollY.GetValue(), g_nBaseScreenHeight, GetZoomY(),
                       g_battleScene.view.top, g_battleScene.view.bottom);
}

CCounter ClampScrollX(bool isLiveOnly)
{
    return ClampTrack(g_screenEffectTracks.planes[0].scrollX, GetScrollXClamped(isLiveOnly));
}

CCounter ClampScrollY(bool isLiveOnly)
{
    return ClampTrack(g_screenEffectTracks.planes[0].scrollY, GetScrollYClamped(isLiveOnly));
}

void SetScrollX(int x)
{
    g_screenEffectTracks.planes[0].scrollX.SetValue(x);
    GetCurrentPlaneVariables().m_mapInt[key::ScrollX] = x;
}

void SetScrollY(int y)
{
    g_screenEffectTracks.planes[0].scrollY.SetValue(y);
    GetCurrentPlaneVariables().m_mapInt[key::ScrollY] = y;
}

bool IsBattleScrollLimited(bool isLiveOnly)
{
    // g_snap turns null by itself when its object is released, so the limit comes back without a
    // call.
    return g_battleScene.hasManager && g_battleScene.hasMap && !g_activeTransition && !g_snap &&
           !HasAnyScriptObject() && !(isLiveOnly && g_battleScene.isScrollFree);
}

int GetZoomX()
{
    return std::max(g_screenZoom.x.GetValue(), 1);
}

int GetZoomY()
{
    return std::max(g_screenZoom.y.GetValue(), 1);
}

// About the recorded centre, which the track does not hold in a new game.
void SetZoomX(int zoom)
{
    SetRecorded(g_screenZoom.x, key::ZoomX, zoom);
    // Falls back to the middle of the screen when no centre is recorded.
    g_screenZoom.centerX.SetValue(g_stateMap.GetInt(key::CenterX, g_nBaseScreenWidth / 2));
}

void SetZoomY(int zoom)
{
    SetRecorded(g_screenZoom.y, key::ZoomY, zoom);
    g_screenZoom.centerY.SetValue(g_stateMap.GetInt(key::CenterY, g_nBaseScreenHeight / 2));
}

int GetFilterType()
{
    return g_screenEffectTracks.filterType;
}

int GetFilterParam1()
{
    return g_screenEffectTracks.filter[0].GetValue();
}

int GetFilterParam2()
{
    return g_screenEffectTracks.filter[1].GetValue();
}

int GetFilterParam3()
{
    return g_screenEffectTracks.filter[2].GetValue();
}

void SetFilterType(int type)
{
    g_screenEffectTracks.filterType = type;
    g_stateMap.m_mapInt[key::FilterType] = type;
}

void SetFilterParam1(int value)
{
    // The scene picture reads this as a strength or as the red of a colour, depending on the
    // filter type.
    SetRecorded(g_screenEffectTracks.filter[0], key::FilterParameter1, value);
}

void SetFilterParam2(int value)
{
    SetRecorded(g_screenEffectTracks.filter[1], key::FilterParameter2, value);
}

void SetFilterParam3(int value)
{
    SetRecorded(g_screenEffectTracks.filter[2], key::FilterParameter3, value);
}

int GetShakeLevel()
{
    return battle.shakeLevel;
}

int GetShakeParam1()
{
    return battle.shakePeriod;
}

int GetShakeParam2()
{
    return battle.shakeType;
}

int GetScreenEffectFlag()
{
    return battle.shakeAngle;
}

void SetShakeLevel(int level)
{
    battle.shakeLevel = level;
}

int SetShakeParam1(int value)
{
    // Hands back the value just stored, as the other battle setters with a result do.
    return battle.shakePeriod = value;
}

int SetShakeParam2(int value)
{
    return battle.shakeType = value;
}

int SetScreenEffectFlag(int value)
{
    return battle.shakeAngle = value;
}

int GetBattleAfterimageLevel()
{
    return battle.afterimageLevel;
}

int GetBattleAfterimageSpeed()
{
    return battle.afterimageSpeed;
}

int GetBattleAfterimageZoom()
{
    return battle.afterimageZoom;
}

int GetBattleAfterimageAngle()
{
    return battle.afterimageAngle;
}

void SetBattleAfterimageLevel(int level)
{
    battle.afterimageLevel = level;
}

void SetBattleAfterimageSpeed(int speed)
{
    battle.afterimageSpeed = speed;
}

void SetBattleAfterimageZoom(int zoom)
{
    battle.afterimageZoom = zoom;
}

int SetBattleAfterimageAngle(int angle)
{
    return battle.afterimageAngle = angle;
}

void ResetBattleScreenEffects()
{
    // The right side is built in full before it is assigned, so the old angle survives while the
    // rest falls back to 0, which means no shake and no afterimage.
    battle = {.afterimageAngle = battle.afterimageAngle};
}
