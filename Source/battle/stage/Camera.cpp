#include "battle/stage/Camera.h"

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Map.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"
#include "state/SystemData.h"
#include "ui/ScreenAccess.h"

#include <algorithm>
#include <utility>

namespace
{

const GlobalState kState(g_pendingCameraValue);

constexpr int kBaseZoom = 288;
constexpr int kWidestZoom = 256;
constexpr int kClosestZoom = 384;
constexpr int kCloseDistance = 340; // beyond it the camera zooms out

constexpr Point kFramingReach{250, 150}; // pixels on the screen
constexpr int kHighestFocus = 150;       // above the feet, in a fight
constexpr int kFightLowering = 50;

constexpr int kShakeDecay = ToFixed(10);
constexpr int kJoltDecay = 10;
constexpr int kRestingDistance = ToFixed(2);
constexpr int kFastestPan = ToFixed(8);

// How far above its feet the camera looks at an object.
int GetFocusHeight(const CBattleObject& object)
{
    const collision::CShapeList& body = object.m_contact.bodyShapes;
    const int height = body.GetBottom() + body.GetTop() / 2;
    return HasBattleRules() ? std::min(height, kHighestFocus) : height;
}

int GetFarthestOpponent(const CBattleObject& object)
{
    int farthest = 0;
    for (const CBattleObject& unit : GetObjectsOfType(ObjectType::Unit))
        if (unit.GetSide() != object.GetSide() && !(unit.IsDead() && unit.IsTransient()))
            farthest = std::max(farthest, GetDistance(unit.m_nX - object.m_nX, unit.m_nY - object.m_nY));
    return farthest;
}

// Half of what is seen, in map pixels.
Point GetHalfView()
{
    return {g_nBaseScreenWidth / 2 * 256 / GetZoomX(), g_nBaseScreenHeight / 2 * 256 / GetZoomY()};
}

// The zoom at which the screen shows no more than there is, on one axis.
int FitZoom(int zoom, int screen, int room)
{
    return room > 0 && screen * 256 / std::max(zoom, 1) >= room ? screen * 256 / room : zoom;
}

// It comes nearer faster than it backs away.
int ApproachZoom(int zoom, int wanted)
{
    return zoom < wanted ? std::min(zoom + (wanted - zoom + 7) / 8, wanted)
                         : std::max(zoom - (zoom - wanted + 13) / 14, wanted);
}

int KeepInside(int center, int half, int low, int high)
{
    if (center - half < low)
        return low + half;
    return center + half >= high ? high - half : center;
}

int TowardsZero(int value, int step)
{
    return value > 0 ? std::max(value - step, 0) : std::min(value + step, 0);
}

// The edges count as inside.
bool IsNear(const Rect& rect, int x, int y, int margin)
{
    return x >= rect.left - margin && x <= rect.right + margin && y >= rect.top - margin && y <= rect.bottom + margin;
}

} // namespace

CCamera::CCamera()
{
    m_nLayer = Layer::Battle;
    UpdateViewRect();
}

void CCamera::Release()
{
    if (IsReleased())
        return;
    SetScrollX(0);
    SetScrollY(0);
    SetZoomX(256);
    SetZoomY(256);
    CObject::Release();
}

int CCamera::GetX() const
{
    return GetScrollXClamped(true) + g_nBaseScreenWidth / 2;
}

int CCamera::GetY() const
{
    return GetScrollYClamped(true) + g_nBaseScreenHeight / 2;
}

void CCamera::LockObject(CBattleObject* object)
{
    if (object)
        m_offset = {ToFixed(GetX() - object->m_nX),
                    ToFixed(object->m_nZ + object->m_nY + GetY() + GetFocusHeight(*object))};
    m_locked = object;
}

CBattleObject* CCamera::GetLockedObject() const
{
    return static_cast<CBattleObject*>(m_locked.Get());
}

void CCamera::SetTargetById(int type, int id)
{
    if (ObjectType{type} == ObjectType::Unit || ObjectType{type} == ObjectType::MapObject)
        LockObject(CBattleCommon::FindBattleObjectById(type, id));
}

int CCamera::GetWantedZoom(const CBattleObject& locked) const
{
    int zoom = kBaseZoom;
    if (m_nAutoZoom >= 0)
        zoom -= Percent(std::max(GetFarthestOpponent(locked) - kCloseDistance, 0), 80);
    if (m_nZoomRequest > 0)
        zoom = MulDiv(zoom, m_nZoomRequest, 256);
    zoom = std::clamp(zoom, kWidestZoom, kClosestZoom);
    if (!m_opMap)
        return zoom;
    const Rect& valid = m_opMap->GetValidRect();
    return FitZoom(FitZoom(zoom, g_nBaseScreenWidth, valid.Width()), g_nBaseScreenHeight, valid.Height());
}

void CCamera::UpdateZoom(bool immediate)
{
    if (!HasBattleRules() || !m_locked)
        return;
    int zoom = GetWantedZoom(*GetLockedObject());
    if (!immediate)
        zoom = IsBattleStep() ? ApproachZoom(GetZoomX(), zoom) : GetZoomX();
    SetZoomX(zoom);
    SetZoomY(zoom);
    m_nZoomRequest = 0;
}

// Half the way to a target in front; with its back to the target, the object has some more room ahead.
Point CCamera::GetFramingOffset(const CBattleObject& locked) const
{
    const CBattleObject* target = locked.GetTarget();
    if (!m_bFraming || !target)
        return {};
    const Point way{target->m_nX - locked.m_nX, locked.m_nY + locked.m_nZ - (target->m_nY + target->m_nZ)};
    const bool isBehind = IsFacingRight(locked.GetDirection()) ? way.x <= 0 : way.x >= 0;
    const int half = FixedLength(way.x, way.y) / 2;
    const int angle = FixedAtan2(isBehind ? -way.x : way.x, way.y);
    const auto limited = [](int length, int reach) {
        const int limit = reach * 256 / GetZoomX();
        return ToFixed(std::clamp(ToWhole(length), -limit, limit));
    };
    return {limited(TimesCos(isBehind ? half / 4 : half, angle), kFramingReach.x),
            limited(TimesSin(half, angle), kFramingReach.y)};
}

Point CCamera::TakeShake()
{
    const int angle = m_nShakeAngle + ToFixed(90);
    const Point shake{TimesCos(m_nShakeAmplitude, angle), TimesSin(m_nShakeAmplitude, angle) - ToFixed(m_nJolt)};
    m_nShakeAmplitude = TowardsZero(m_nShakeAmplitude, kShakeDecay);
    m_nJolt = TowardsZero(m_nJolt, kJoltDecay);
    return shake;
}

void CCamera::MoveOffset(Point wanted)
{
    const Point way{wanted.x - m_offset.x, wanted.y - m_offset.y};
    const int length = GetDistance(way.x, way.y);
    if (length <= kRestingDistance)
        return;
    const int step = std::min(length, kFastestPan);
    const int angle = FixedAtan2(way.x, way.y);
    m_offset = {m_offset.x + TimesCos(step, angle), m_offset.y + TimesSin(step, angle)};
}

void CCamera::UpdatePosition(bool immediate)
{
    const CBattleObject* locked = GetLockedObject();
    if (!locked)
        return;
    const Point framing = GetFramingOffset(*locked);
    const Point shake = TakeShake();
    const Point wanted{framing.x + shake.x, framing.y + shake.y};
    if (immediate)
        m_offset = wanted;
    else
        MoveOffset(wanted);

    Point center{locked->m_nX + ToWhole(m_offset.x),
                 ToWhole(m_offset.y) - GetFocusHeight(*locked) - locked->m_nY - locked->m_nZ};
    if (HasBattleRules())
        center.y += kFightLowering;
    if (m_opMap)
    {
        const Rect& valid = m_opMap->GetValidRect();
        const Point half = GetHalfView();
        center = {KeepInside(center.x, half.x, valid.left, valid.right),
                  KeepInside(center.y, half.y, valid.top, valid.bottom)};
    }
    SetScrollX(center.x - g_nBaseScreenWidth / 2);
    SetScrollY(center.y - g_nBaseScreenHeight / 2);
}

void CCamera::UpdateNow()
{
    UpdateZoom(true);
    UpdatePosition(true);
}

void CCamera::UpdateViewRect()
{
    const Point half = GetHalfView();
    m_view = Rect{-half.x, -half.y, half.x, half.y}.Shifted(GetX(), GetY());
}

bool CCamera::IsInView(int x, int y, int height, int margin) const
{
    return IsNear(m_view, x, -y - height, margin);
}

bool CCamera::IsInsideFirstRange(int x, int y, int height, int margin) const
{
    return !m_opMap || m_opMap->GetRanges().empty() || IsNear(m_opMap->GetRanges().front(), x, y - height, margin);
}

void CCamera::ResetTracking()
{
    m_nZoomRequest = 0;
    m_nShakeAngle = 0;
    m_nShakeAmplitude = 0;
    m_nJolt = 0;
}

void CCamera::SaveTarget(CFile& file) const
{
    const CBattleObject* locked = GetLockedObject();
    file.WriteInt(locked ? static_cast<int>(locked->GetType()) : -1);
    file.WriteInt(locked ? locked->m_nId : -1);
}

CCamera::SavedTarget CCamera::ReadTarget(CFile& file)
{
    return {file.ReadInt(), file.ReadInt()};
}
