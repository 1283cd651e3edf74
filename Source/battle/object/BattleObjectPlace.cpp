// Where a battle object stands, and where it looks.
#include "battle/object/AimTarget.h"
#include "battle/object/BattleObject.h"
#include "battle/object/ContactStep.h"
#include "battle/object/VectorManager.h"
#include "battle/object/WorkOutputs.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "dressup/model/DressUpUnit.h"
#include "state/BattleScene.h"
#include "waza/event/EventKind.h"

#include <algorithm>

namespace
{

// The player's unit is drawn before the others at its depth, and while it walks about before all near ones.
constexpr int kPlayerPriority = 5;
constexpr int kWalkerPriority = 100;

// Without work the place stays as it was. The link and the reference point are taken in either
// case; only the base position waits for `takesPosition`.
void TakePlace(CBattleObject& object, CWorkObject* work, bool takesPosition)
{
    if (!work)
        return;
    const PlaceOutput& place = work->As<PlaceOutput>();
    object.SetLink(Link::Followed, place.m_object.Get());
    object.m_place.referencePoint = place.m_point;
    if (takesPosition)
        object.m_place.base = place.m_position;
}

// The offset from here is added in UseBase, on top of the base that a position event gave.
void TakeTravel(CBattleObject& object, const TravelOutput& travel)
{
    object.SetLink(Link::MoveFrom, travel.m_fromObject.Get());
    object.SetLink(Link::MoveTo, travel.m_toObject.Get());
    object.m_place.moveFromPoint = travel.m_fromPoint;
    object.m_place.moveToPoint = travel.m_toPoint;
    object.m_place.offset = travel.m_position;
}

// Where the position events put it.
Vector3 UseBase(ObjectPlace& place)
{
    // The unscattered base is noted apart, so `currentBase` holds neither the offset nor the
    // scatter of the result.
    place.currentBase = place.base;
    return place.base + place.offset + (place.scatterRadius != 0 ? place.scatter : Vector3{});
}

void SetPixels(CObject& object, const Vector3& position)
{
    object.m_nX = ToWhole(position.x);
    object.m_nY = ToWhole(position.y);
    object.m_nZ = ToWhole(position.z);
}

// Moves the angle towards base and correction by at most what TurnTowards allows for the speed.
// The base itself is left alone.
void Turn(Turning& turning, bool swapsQuarterTurns = false)
{
    turning.angle = TurnTowards(turning.angle, turning.base, turning.correction, turning.speed, swapsQuarterTurns);
}

} // namespace

// Places it at once, in pixels, without a contact check. The minimum height is applied before the
// change to fixed point, as both are in pixels here.
void CBattleObject::SetPosition(int x, int y, int z)
{
    const Vector3 position = ToFixed(Vector3{x, std::max(y, m_place.minimumHeight), z});
    // `previous` moves along, so this jump does not count in the distance that UpdatePosition
    // measures next.
    m_vectorManager->m_position = m_place.previous = position;
    SetPixels(*this, position);
    // Reads the `m_nY` that SetPixels has just written, so it has to come after it. Without a map
    // the flag keeps its value.
    if (m_opMap)
        SetFlag(ObjectFlag::Grounded, m_nY <= GetFloorHeight());
    UpdateDrawPriority();
}

void CBattleObject::UpdatePositionFromVectors()
{
    m_vectorManager->m_position = UseBase(m_place);
    SetPixels(*this, m_vectorManager->m_position);
}

void CBattleObject::UpdateDrawPriority()
{
    // Summed in 64 bits, so that large bases cannot wrap round. The sum is then saturated and
    // clamped to the band of battle objects.
    std::int64_t priority = std::int64_t{m_place.priorityBase} + GetPriorityBonus() + m_nZ;
    if (IsPlayerControlled())
        priority += (IsUnit() ? kPlayerPriority : 0) + (g_battleMode == BattleMode::FreeAction ? kWalkerPriority : 0);
    constexpr int kReach = DrawPriority::BattleObjectReach;
    const int former = m_nPriority;
    m_nPriority = DrawPriority::BattleObjects + std::clamp(Saturate(priority), -kReach, kReach);
    // The shadow follows only on a change, and keeps the distance below its owner that its
    // constructor gave it.
    if (m_shadow && m_nPriority != former)
        m_shadow->m_nPriority = m_nPriority - DrawPriority::ShadowBelowOwner;
}

void CBattleObject::PushSideways(int speed)
{
    // The sign becomes a direction: -8 is set as speed 8 to the left. Zero counts as right.
    m_vectorManager->m_impulse.Set(speed < 0 ? -speed : speed, speed < 0 ? kFaceLeft : kFaceRight, 0);
}

bool CBattleObject::IsOnScreen() const
{
    return m_opCamera && m_opCamera->IsInView(m_nX, m_nY, m_nZ, 0);
}

void CBattleObject::RunPositionEvents()
{
    // The link and the point are taken before the PositionInvalid slot is updated. The position
    // follows only when that slot has its new state, since IsPositionBlocked reads it.
    CWorkObject* const position = UpdateSlot(EventKind::Position);
    TakePlace(*this, position, false);
    UpdateSlot(EventKind::PositionInvalid);
    TakePlace(*this, position, !IsPositionBlocked());

    if (const CWorkObject* spread = UpdateSlot(EventKind::PositionSpread))
    {
        m_place.scatterRadius = spread->GetIntValue();
        m_place.scatter = DrawScatter(m_place.scatterRadius);
    }
    if (CWorkObject* travel = UpdateSlot(EventKind::Move))
        TakeTravel(*this, travel->As<TravelOutput>());
    // Taken last, so its link, point and base replace those of the Position event. A block does
    // not hold it back here.
    TakePlace(*this, UpdateSlot(EventKind::PositionSpecial), true);
}

bool CBattleObject::HasPositionEvent() const
{
    return GetActiveWork(EventKind::Position) || GetActiveWork(EventKind::PositionSpecial);
}

bool CBattleObject::IsPositionBlocked() const
{
    // No condition at all means no block; only one that is there and does not hold blocks.
    const CWorkObject* const condition = GetActiveWork(EventKind::PositionInvalid);
    return condition && !condition->Holds();
}

bool CBattleObject::IsFollowing() const
{
    return GetLink(Link::Followed) && HasPositionEvent() && !IsPositionBlocked();
}

// Updates the two position slots alone and leaves scatter and travel as RunPositionEvents set
// them. A block stops both slots here, the special one too.
void CBattleObject::TakeFollowedPlace()
{
    if (IsPositionBlocked())
        return;
    TakePlace(*this, UpdateSlot(EventKind::Position), true);
    TakePlace(*this, UpdateSlot(EventKind::PositionSpecial), true);
}

void CBattleObject::ReapplyPositionEvents()
{
    if (IsPositionBlocked())
        return;
    TakeFollowedPlace();
    UpdatePositionFromVectors();
}

// The order is: wanted place, displacement, contact, floor, then pixels and priority. A position
// event wins over a Move event, and without either it goes on from where it stands.
void CBattleObject::UpdatePosition()
{
    Vector3 start = m_vectorManager->m_position;
    Vector3 target = start;
    if (HasPositionEvent())
        target = UseBase(m_place);
    else if (CWorkObject* travel = GetActiveWork(EventKind::Move))
        target = travel->As<TravelOutput>().m_position;
    // The product is made in 64 bits and saturated, so an extreme minimum cannot wrap round and
    // lift the object.
    target.y = std::max(target.y, Saturate(std::int64_t{m_place.minimumHeight} * kFixedOne));

    // In its first frame it only takes its place.
    const bool isNew = m_move.gameFrames <= m_move.speedDivisor;
    // Start and target are equal for a new object, so the contact step sees no path from its old
    // position to this one.
    if (isNew)
        start = target;
    else
        target += m_vectorManager->m_displacement;

    target = MoveWithContact(*this, start, target);
    if (((m_contact.touching.flags | m_contact.overlapping.flags) & Contact::MapEdge) && CanReflect())
        OnWallReflect();
    // Runs after the contact step, and only for an object whose rules know the floor. The
    // comparison is in whole pixels, so a fraction above the floor is kept.
    if (m_opMap && m_contact.rules[Touch::Floor] != 0 && ToWhole(target.y) < GetFloorHeight())
        target.y = ToFixed(GetFloorHeight());

    m_vectorManager->m_position = target;
    // A new object that follows nothing keeps the pixels it was given; only its fixed-point
    // position changes.
    if (!isNew || IsFollowing())
        SetPixels(*this, target);
    // Measured only when no ticks are left, from the last place measured, and without height: 3
    // along x and 4 along z give 5, whatever y did.
    if (m_move.ticksLeft == 0)
    {
        m_place.distanceMoved = GetLength({target.x - m_place.previous.x, 0, target.z - m_place.previous.z});
        m_place.previous = target;
    }
    UpdateDrawPriority();
    OnMoved();
}

void CBattleObject::SetDirection(int angle)
{
    // Angle and base are set together. With the base left behind, the next UpdateFacing would
    // start turning back to the old direction.
    m_facing.sprite.angle = m_facing.sprite.base = WrapAngle(angle);
    if (CAimTarget& attack = GetAim(Aim::Attack); attack.GetState() == CAimTarget::State::MoveDirection)
        attack.m_nAngle = attack.m_nBaseAngle = GetDirection();
    if (m_model.unit)
        m_model.unit->SetFacing(IsFacingRight(angle));
    OnShapesChanged();
}

CAimTarget& CBattleObject::GetAim(Aim aim) const
{
    return *m_aims[static_cast<int>(aim)];
}

void CBattleObject::UpdateFacing()
{
    // A slash spins the other way round when its unit does.
    const CBattleObject* const parent = m_look.isSlash ? GetParent() : nullptr;
    const bool swapsQuarterTurns = parent && parent->IsUnit() && IsFacingRight(parent->GetDirection());
    Turn(m_facing.sprite, swapsQuarterTurns);
    if (m_model.unit)
        m_model.unit->SetFacing(IsFacingRight(GetDirection()));
    // Comes after the turn of the sprite, because UpdateAttackPose measures the attack angle
    // against the direction of this frame.
    if (m_facing.hasAttackAngle)
    {
        Turn(m_facing.attack, swapsQuarterTurns);
        UpdateAttackPose();
    }
}

void CBattleObject::UpdateVectorDirection()
{
    // The turn comes first, so the flight vector already uses the new angle.
    Turn(m_vectors.direction);
    m_vectorManager->m_waza.Set(m_vectors.speed, m_vectors.direction.angle, 0);
}
