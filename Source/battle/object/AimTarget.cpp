/*
 * Turns an aim into a point, an angle and two distances for its owner. The setters store only the
 * kind of aim and what it needs; the results are stale until Update works them out from the
 * present positions. Where there is nothing to aim by, such as a lost target, Update keeps the
 * last point and base angle. After Load the target is empty until Reattach looks it up by its id.
 */
#include "battle/object/AimTarget.h"

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/VectorManager.h"
#include "engine/platform/file/File.h"

namespace
{

constexpr int kFrontDistance = 100;
constexpr int kBehindDistance = 200;

} // namespace

CAimTarget::CAimTarget(CBattleObject* owner) : m_owner(owner) {}

// A fresh object with the same owner replaces all fields, so the angle offset and the last results
// are lost too.
void CAimTarget::Reset()
{
    *this = CAimTarget(static_cast<CBattleObject*>(m_owner.Get()));
}

// The owner, the angle offset, m_nAngle and both distances stay as they were, so they fit the new
// aim only after the next Update.
void CAimTarget::Assign(const CAimTarget& other)
{
    m_state = other.m_state;
    m_nTargetId = other.m_nTargetId;
    m_target = other.m_target;
    m_point = other.m_point;
    m_nBaseAngle = other.m_nBaseAngle;
    m_nDistance = other.m_nDistance;
}

CBattleObject* CAimTarget::GetTarget() const
{
    return static_cast<CBattleObject*>(m_target.Get());
}

void CAimTarget::SetPoint(int x, int y)
{
    m_state = State::Point;
    m_point.x = x;
    m_point.y = y;
}

int CAimTarget::SetAngle(int degrees, int distance)
{
    m_state = State::Angle;
    m_nDistance = distance;
    // The answer is the base angle as given, neither wrapped nor shifted by the offset: 90 gives
    // 92160.
    return m_nBaseAngle = ToFixed(degrees);
}

void CAimTarget::SetTarget(CBattleObject* object, State state, bool keepsId)
{
    m_state = state;
    m_target = object;
    // The object must not be null here; the callers check it. An id of -1 means that the target
    // cannot be found again by number.
    m_nTargetId = keepsId ? object->m_nId : -1;
}

void CAimTarget::SetObject(CBattleObject* object)
{
    if (!object)
        return;
    const bool isMapObject = object->GetType() == ObjectType::MapObject;
    const State state = object->IsUnit() ? State::Unit : isMapObject ? State::MapObject : State::Object;
    SetTarget(object, state, state != State::Object);
}

void CAimTarget::SetObjectHorizontal(CBattleObject* object)
{
    if (!object)
        return;
    SetObject(object);
    m_state = m_state == State::Unit        ? State::UnitLevel
              : m_state == State::MapObject ? State::MapObjectLevel
                                            : State::ObjectLevel;
}

void CAimTarget::SetFrontOfObject(CBattleObject* object)
{
    if (object)
        SetTarget(object, State::InFront, true);
}

void CAimTarget::SetBehindObject(CBattleObject* object)
{
    if (object)
        SetTarget(object, State::Behind, true);
}

int CAimTarget::Update()
{
    const auto* const owner = static_cast<const CBattleObject*>(m_owner.Get());
    if (!owner)
        return m_nAngle;

    switch (m_state)
    {
    case State::Point:
        // Standing exactly on the point gives no direction, so the last angle stays.
        if (owner->m_nX != m_point.x || owner->m_nY != m_point.y)
            m_nBaseAngle = GetAngle(owner->m_nX, owner->m_nY, m_point.x, m_point.y);
        break;
    case State::Angle:
    {
        const Vector3 way = ToWhole(FixedAngleVector(m_nBaseAngle, ToFixed(m_nDistance)));
        m_point.x = owner->m_nX + way.x;
        m_point.y = owner->GetCenterY() + way.y;
        break;
    }
    case State::MoveDirection:
        // Without speed there is no direction of movement, and the aim of the last moving frame
        // stays.
        if (const CVectorKey& key = owner->GetVectors().m_key; key.m_nSpeed != 0)
            AimAhead(*owner, key.m_nAngle);
        break;
    case State::Facing:
        AimAhead(*owner, owner->GetDirection());
        break;
    default:
        if (const CBattleObject* target = GetTarget())
            AimAtObject(*owner, *target);
        break;
    }

    const int dx = owner->m_nX - m_point.x;
    // Along the ground x and z count: 30 and 40 apart is 50. The screen distance below folds
    // height and z into one axis instead.
    m_nGroundDistance = GetDistance(dx, owner->m_nZ - m_point.z);
    m_nScreenDistance = GetDistance(dx, owner->GetCenterY() - m_point.y - owner->m_nZ);
    // The offset is added after the base is settled, so it never builds up from call to call: 350
    // with an offset of 20 gives 10.
    return m_nAngle = WrapAngle(m_nBaseAngle + ToFixed(m_nAngleOffset));
}

void CAimTarget::AimAhead(const CBattleObject& owner, int angle)
{
    m_point = owner.GetPosition() + ToWhole(FixedAngleVector(angle, ToFixed(kUsualDistance)));
    // Measured back from the point in whole pixels, so that angle and point agree.
    m_nBaseAngle = GetAngle(owner.m_nX, owner.m_nY, m_point.x, m_point.y);
}

void CAimTarget::AimAtObject(const CBattleObject& owner, const CBattleObject& target)
{
    m_point.x = target.m_nX;
    m_point.y = target.GetCenterY();
    const int side = IsFacingRight(target.GetDirection()) ? -1 : 1;
    if (m_state == State::InFront)
        m_point.x += side * kFrontDistance;
    else if (m_state == State::Behind)
        m_point.x -= side * kBehindDistance;

    // InFront and Behind are level as well. The angle then starts at the height of the point
    // itself, which leaves only left or right, while m_point keeps the target's height.
    const bool isLevel = m_state != State::Unit && m_state != State::MapObject && m_state != State::Object;
    m_nBaseAngle = GetAngle(owner.m_nX, isLevel ? m_point.y : owner.GetCenterY(), m_point.x, m_point.y);
}

void CAimTarget::Save(CFile& file) const
{
    // The file holds bare numbers, so this order and the one in Load must change together.
    for (const int value : {static_cast<int>(m_state), m_nTargetId, m_point.x, m_point.y, m_nGroundDistance,
                            m_nScreenDistance, m_nAngle, m_nBaseAngle, m_nAngleOffset, m_nDistance, m_point.z})
        file.WriteInt(value);
}

void CAimTarget::Load(CFile& file)
{
    const int state = file.ReadInt();
    // A number outside the enum fails the file and leaves m_state alone. Behind has to stay the
    // last state for this bound to hold.
    if (state < 0 || state > static_cast<int>(State::Behind))
        file.SetFailed();
    else
        m_state = static_cast<State>(state);
    for (int* value : {&m_nTargetId, &m_point.x, &m_point.y, &m_nGroundDistance, &m_nScreenDistance, &m_nAngle,
                       &m_nBaseAngle, &m_nAngleOffset, &m_nDistance, &m_point.z})
        *value = file.ReadInt();
    m_target = nullptr;
}

void CAimTarget::Reattach()
{
    if (m_state == State::Unit || m_state == State::UnitLevel)
        m_target = GetObjectsOfType(ObjectType::Unit).FindById(m_nTargetId);
    else if (m_state == State::MapObject || m_state == State::MapObjectLevel)
        m_target = GetObjectsOfType(ObjectType::MapObject).FindById(m_nTargetId);
}
