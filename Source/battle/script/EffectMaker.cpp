/*
 * Makes battle objects at intervals for a script, each with its place, direction, speed and size
 * drawn by chance within set ranges. On each update the emitter first asks whether it is due, then
 * fills a parameter block step by step, has the object created and counts it off. Values relative
 * to a unit are worked out anew each time, and the last result is kept, so that an emitter goes on
 * from there when its unit has gone. The script holds it through a small wrapper that releases it
 * on destruction.
 */
#include "battle/script/EffectMaker.h"

#include "base/Random.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/shot/Laser.h"
#include "battle/shot/Shot.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"

namespace
{

constexpr int kEffectGroup = 0;
constexpr int kLaserGroup = 6;
constexpr int kLastShotGroup = 7;

constexpr int kFixedInterval = 0;
// Any mode besides these two sets no pause, so the emitter is due on every battle step.
constexpr int kRandomInterval = 1;
constexpr int kWithoutEnd = -1;

void Take(int& field, int value)
{
    if (value != kKeepValue)
        field = value;
}

void Take(Point& field, int x, int y)
{
    Take(field.x, x);
    Take(field.y, y);
}

// 0 to `count` - 1; nothing is drawn when there is no choice.
int DrawBelow(std::int64_t count)
{
    return count > 0 ? static_cast<int>(Rand() % count) : 0;
}

// Both ends are included: a reach of 10 draws 0 to 20 and gives 10 down to -10. A reach of 0 or
// less gives 0 without a draw.
int DrawAround(int reach)
{
    return reach > 0 ? reach - DrawBelow(2 * std::int64_t{reach} + 1) : 0;
}

bool IsPlayable(int moveGroup)
{
    return moveGroup >= kEffectGroup && moveGroup <= kLastShotGroup;
}

} // namespace

// Ownership passes to the registration, and the caller gets a plain pointer. A group outside 0 to
// 7 makes nothing.
CBattleObject* CreateBattleObject(const CBattleObjectParam& param)
{
    if (!IsPlayable(param.moveGroup))
        return nullptr;
    std::unique_ptr<CBattleObject> object;
    if (param.moveGroup == kEffectGroup)
        object = std::make_unique<CBattleObject>(param);
    else if (param.moveGroup == kLaserGroup)
        object = std::make_unique<CLaser>(param, Side::MapObjects);
    else
        object = std::make_unique<CTama>(param, Side::MapObjects);
    return CBattleCommon::RegisterBattleObject(std::move(object), param, true);
}

void CEffectMaker::Ranged::Set(int newValue, int newRange)
{
    Take(value, newValue);
    Take(range, newRange);
}

// The range itself is not reached: a value of 5 with a range of 3 gives 5, 6 or 7. A range of 0 or
// less gives the plain value.
int CEffectMaker::Ranged::Draw() const
{
    return value + DrawBelow(range);
}

// Spreads around `last`, to which DrawDirections has already added the base. With 90 and a range
// of 10 it gives 85 to 95; an odd range leans upwards, so 5 gives 88 to 93.
int CEffectMaker::Angle::Draw() const
{
    return ToFixed(last + (degrees.range > 0 ? DrawBelow(std::int64_t{degrees.range} + 1) - degrees.range / 2 : 0));
}

// The other constructor passes through here too, so a loaded emitter is entered in the same list
// as a new one.
CEffectMaker::CEffectMaker()
{
    m_nLayer = Layer::Battle;
    m_nId = -1;
    CBattleCommon::AddEffectMaker(*this);
}

CEffectMaker::CEffectMaker(int id, int moveGroup, int move, int count, int interval, int intervalMode) : CEffectMaker()
{
    m_nId = id;
    m_nMoveGroup = moveGroup;
    m_nMove = move;
    m_nCountLeft = count;
    m_nInterval = interval;
    m_nIntervalMode = intervalMode;
}

// Answers whether to make an object now, and sets the next pause when it does. The countdown
// stands still outside battle steps.
bool CEffectMaker::IsDue()
{
    // With a fixed interval of 3 the first call is due, the countdown then runs 2, 1, 0, and the
    // third step after it is due again. Intervals 0 and 1 both mean every step.
    if (!IsBattleStep() || m_nInterval < 0 || (m_nCountdown > 0 && --m_nCountdown > 0))
        return false;
    if (m_nIntervalMode == kFixedInterval)
        m_nCountdown = m_nInterval;
    else if (m_nIntervalMode == kRandomInterval)
        m_nCountdown = DrawBelow(m_nInterval);
    return true;
}

void CEffectMaker::Update()
{
    // IsDue stands first, so the pause runs on even when the group cannot be played; the count is
    // then left alone.
    if (!IsDue() || !IsPlayable(m_nMoveGroup))
        return;
    CBattleObjectParam param;
    param.moveGroup = m_nMoveGroup;
    param.move = m_nMove;
    // Only a script's battle in story mode, without limited scrolling, ties the object to the
    // unit; elsewhere it has no parent from here.
    if (g_gameMode == GameMode::Story && g_battleMode == BattleMode::Script && !IsBattleScrollLimited(true))
        param.parent = m_target.Get();
    DrawPosition(param);
    DrawDirections(param);
    DrawFlight(param);

    if (CBattleObject* object = CreateBattleObject(param))
    {
        object->m_look.scale = DrawScale();
        object->m_look.bodyScale = m_bodyRate;
        object->SetQuake(m_nQuakeFrames, m_nQuakeMode, m_nQuakeAmplitude, 1, 0);
    }
    // A try counts even if no object came of it. A count of 3 makes three tries, and 0 makes one
    // just as 1 does.
    if (m_nCountLeft != kWithoutEnd && --m_nCountLeft <= 0)
        Release();
}

// Leaves the spread out of m_lastPosition, so chance does not add up from one object to the next.
void CEffectMaker::DrawPosition(CBattleObjectParam& param)
{
    const Vector3 own{m_nX, m_nY, m_nZ};
    if (m_nPositionBase == Absolute)
        m_lastPosition = own;
    else if (m_target)
    {
        m_lastPosition = m_target->GetPosition() + own;
        if (m_nTargetPoint >= 0)
            m_lastPosition.x += m_target->GetFrameShapes(m_target->m_nPattern, m_nTargetPoint, true).GetLeft();
    }
    param.position = m_lastPosition;
    // The first spread goes both ways in x and z, the second only one way in y: a spread of 20 and
    // 10 gives x and z up to 20 to either side and adds 0 to 9 to y.
    param.position.x += DrawAround(m_spread.x);
    param.position.z += DrawAround(m_spread.x);
    param.position.y += DrawBelow(m_spread.y);
}

void CEffectMaker::DrawDirections(CBattleObjectParam& param)
{
    if (m_direction.base == Absolute)
        m_direction.last = m_direction.degrees.value;
    else if (m_target)
        m_direction.last = ToWhole(m_target->GetDirection()) + m_direction.degrees.value;
    // Must be drawn before the vector, which may count from this result. If 90 is drawn as 93, a
    // vector of 180 from the direction starts at 273.
    param.direction = m_direction.Draw();

    Angle& vector = m_vectorDirection;
    if (vector.base == Absolute)
        vector.last = vector.degrees.value;
    else if (vector.base == OfDirection)
        vector.last = ToWhole(param.direction) + vector.degrees.value;
    else if (m_target)
        vector.last = ToWhole(m_target->GetVectors().m_nGroundDirection) + vector.degrees.value;
    param.vectorDirection = vector.Draw();
}

void CEffectMaker::DrawFlight(CBattleObjectParam& param) const
{
    // Speed and jump power become fixed-point numbers here, while mass and least height stay
    // whole.
    param.speed = ToFixed(m_speed.Draw());
    param.jumpPower = ToFixed(m_jumpPower.Draw());
    param.mass = m_mass.Draw();
    param.minimumHeight = m_minimumHeight.Draw();
    param.drawMode = m_nMadeDrawMode;
    param.drawParam = m_drawParameter.Draw();
    param.shadowDensity = m_nShadowDensity;
    param.slowRate = m_nSlowRate;
}

Point CEffectMaker::DrawScale()
{
    if (m_nScaleBase == Absolute)
        m_lastScale = m_scale;
    else if (m_target)
        m_lastScale = {m_target->m_look.drawScale.x + m_scale.x, m_target->m_look.drawScale.y + m_scale.y};
    // Chance only enlarges: 256 with a range of 64 gives 256 to 319. Unless the axes go apart, one
    // draw serves both and the shape keeps its proportions.
    const int wider = DrawBelow(m_scaleRange.x);
    const int higher = m_nScalesApart ? DrawBelow(m_scaleRange.y) : wider;
    return {m_lastScale.x + wider, m_lastScale.y + higher};
}

// In the order of a save.
template <class Visit>
void CEffectMaker::ForEachField(Visit visit)
{
    // The fold visits the fields from left to right. Save and Load share this one list, so a field
    // added, removed or moved changes the layout of the block for both.
    const auto each = [&](auto&... fields) { (visit(fields), ...); };
    each(m_nX, m_nY, m_nZ, m_nCountdown, m_nId, m_nMoveGroup, m_nMove, m_nCountLeft, m_nInterval, m_nIntervalMode);
    each(m_nTargetId, m_nPositionBase, m_lastPosition.x, m_lastPosition.y, m_lastPosition.z, m_nTargetPoint);
    each(m_spread.x, m_spread.y, m_lastScale.x, m_lastScale.y, m_bodyRate.x, m_bodyRate.y);
    each(m_nScaleBase, m_nScalesApart, m_scale.x, m_scale.y, m_scaleRange.x, m_scaleRange.y);
    each(m_direction.last, m_direction.base, m_direction.degrees.value, m_direction.degrees.range);
    for (Ranged* ranged : {&m_speed, &m_jumpPower, &m_mass, &m_minimumHeight})
        each(ranged->value, ranged->range);
    each(m_nMadeDrawMode, m_drawParameter.value, m_drawParameter.range);
    each(m_nQuakeMode, m_nQuakeFrames, m_nQuakeAmplitude, m_nShadowDensity, m_nSlowRate);
    each(m_vectorDirection.last, m_vectorDirection.base, m_vectorDirection.degrees.value,
         m_vectorDirection.degrees.range);
}

void CEffectMaker::Save(CFile& file)
{
    ForEachField([&](int value) { file.WriteInt(value); });
}

void CEffectMaker::Load(CFile& file)
{
    ForEachField([&](int& value) { value = file.ReadInt(); });
}

// An emitter without a unit id keeps the base it was loaded with. If the id finds no unit, the
// loaded last position serves on.
void CEffectMaker::FindTarget()
{
    if (m_nTargetId < 0)
        return;
    m_target = CBattleCommon::FindBattleUnitById(m_nTargetId);
    m_nPositionBase = OfTarget;
}

void CEffectMaker::SetPosition(int x, int y, int z)
{
    // SetTarget makes the base that of a unit, so the pointer and the base have to be set after
    // this call. The id of -1 also keeps FindTarget from looking for a unit after a load.
    SetTarget(-1, kKeepValue, x, y, z);
    m_target = nullptr;
    m_nPositionBase = Absolute;
}

void CEffectMaker::SetTarget(int id, int point, int dx, int dy, int dz)
{
    Take(m_nTargetId, id);
    // When the id finds no unit, the one held so far stays.
    if (CMeka* unit = CBattleCommon::FindBattleUnitById(m_nTargetId))
        m_target = unit;
    m_nPositionBase = OfTarget;
    Take(m_nTargetPoint, point);
    Take(m_nX, dx);
    Take(m_nY, dy);
    Take(m_nZ, dz);
}

void CEffectMaker::SetSpread(int along, int up)
{
    Take(m_spread, along, up);
}

void CEffectMaker::SetScale(int x, int y)
{
    m_nScaleBase = Absolute;
    Take(m_scale, x, y);
}

void CEffectMaker::SetRelativeScale(int x, int y)
{
    if (m_nId < 0)
        return;
    m_nScaleBase = OfTarget;
    Take(m_scale, x, y);
}

void CEffectMaker::SetScaleRandom(int range)
{
    // While the axes go together only the x range is used, so the y range can stay as it was.
    m_nScalesApart = false;
    m_scaleRange.x = range;
}

void CEffectMaker::SetScaleRandomXY(int x, int y)
{
    m_nScalesApart = true;
    Take(m_scaleRange, x, y);
}

void CEffectMaker::SetBodyRate(int x, int y)
{
    Take(m_bodyRate, x, y);
}

void CEffectMaker::SetDirection(int degrees, int range)
{
    m_direction.base = Absolute;
    m_direction.degrees.Set(degrees, range);
}

void CEffectMaker::SetRelativeDirection(int degrees, int range)
{
    if (m_nId < 0)
        return;
    m_direction.base = OfTarget;
    m_direction.degrees.Set(degrees, range);
}

void CEffectMaker::SetVectorDirection(int degrees, int range)
{
    m_vectorDirection.base = Absolute;
    m_vectorDirection.degrees.Set(degrees, range);
}

void CEffectMaker::SetRelativeVectorDirection(int degrees, int range)
{
    m_vectorDirection.base = OfTarget;
    m_vectorDirection.degrees.Set(degrees, range);
}

void CEffectMaker::SetVectorDirectionFromDirection(int degrees, int range)
{
    m_vectorDirection.base = OfDirection;
    m_vectorDirection.degrees.Set(degrees, range);
}

void CEffectMaker::SetDraw(int mode, int parameter, int range)
{
    m_nMadeDrawMode = mode;
    m_drawParameter.Set(parameter, range);
}

void CEffectMaker::SetQuake(int amplitude, int frames, int mode)
{
    m_nQuakeMode = mode;
    Take(m_nQuakeFrames, frames);
    Take(m_nQuakeAmplitude, amplitude);
}

CScriptEffect::CScriptEffect(int id, int moveGroup, int move, int count, int interval, int intervalMode)
    : m_nId(id),
      m_maker(RegisterObject(std::make_unique<CEffectMaker>(id, moveGroup, move, count, interval, intervalMode)))
{
}

CScriptEffect::~CScriptEffect()
{
    // The object list owns the emitter, so it is asked to go rather than deleted here.
    if (m_maker)
        m_maker->Release();
}

void CScriptEffect::Save(CFile& file) const
{
    file.WriteInt(m_nId);
    // Tells Load whether the emitter's fields follow; an entry whose emitter has gone still keeps
    // its id.
    file.WriteInt(m_maker ? 1 : 0);
    if (m_maker)
        m_maker->Save(file);
}

void CScriptEffect::Load(CFile& file)
{
    m_nId = file.ReadInt();
    if (file.ReadInt() != 1)
        return;
    m_maker = RegisterObject(std::make_unique<CEffectMaker>());
    m_maker->Load(file);
}
