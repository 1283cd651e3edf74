/*
 * Turns a speed, an angle and an elevation into a velocity for each kind of movement, and changes
 * the speed tick by tick. The virtual Recalc decides how the angles map to the axes, so whatever
 * alters speed or angles ends with it; gravity instead writes its vertical velocity directly. What
 * a frame takes away goes through slow counters that fit it to the frame's ticks.
 */
#include "battle/object/Vectors.h"

#include "battle/object/Attack.h"
#include "battle/object/BattleObject.h"
#include "battle/object/VectorManager.h"
#include "waza/event/fight/EventNokezori.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

constexpr int kMinDeceleration = 102; // a tenth of a pixel
constexpr int kDropSpeed = 10 * kFixedOne;
constexpr int kBounceElevation = 45 * kFixedOne;
constexpr int kFlightToAttackerFrames = 120; // until it has lost its speed

// Less than half a pixel a frame.
bool IsCreeping(int speed)
{
    return ToWhole(speed) == 0;
}

} // namespace

CBattleObject& CVectorObject::GetOwner() const
{
    return m_manager.GetOwner();
}

bool CVectorObject::BeginsFrame() const
{
    return GetOwner().m_move.ticksLeft == 0;
}

int CVectorObject::TakeDeceleration(int ticks)
{
    return m_slowCounter.TakeWhole(m_nDeceleration, ticks, BeginsFrame());
}

void CVectorObject::Update(int ticks)
{
    const int loss = TakeDeceleration(ticks);
    if (m_nSpeed == 0)
    {
        m_velocity = {};
        return;
    }
    const bool wasForward = m_nSpeed > 0;
    m_nSpeed += wasForward ? -loss : loss;
    // A loss larger than the speed would turn the movement round: 300 less 500 becomes 0, not
    // -200. The deceleration is cleared too, so a speed written later holds until a new one is
    // set.
    if (wasForward ? m_nSpeed <= 0 : m_nSpeed >= 0)
        m_nSpeed = m_nDeceleration = 0;
    Recalc();
}

void CVectorObject::Reset()
{
    m_nSpeed = 0;
    m_nElevation = 0;
    m_velocity = {};
}

void CVectorObject::Set(int speed, int angle, int elevation)
{
    m_nSpeed = speed;
    m_nAngle = angle;
    m_nElevation = elevation;
    Recalc();
}

void CVectorObject::Recalc()
{
    const int level = TimesCos(m_nSpeed, m_nElevation);
    m_velocity = {TimesSin(level, -m_nAngle), TimesSin(m_nSpeed, m_nElevation), TimesCos(level, -m_nAngle)};
}

void CVectorObject::CopyFrom(const CVectorObject& other)
{
    // The velocity is copied and not recalculated, because the other vector may be of a class that
    // maps its angles differently. The slow counter is not copied.
    m_velocity = other.m_velocity;
    m_nSpeed = other.m_nSpeed;
    m_nDeceleration = other.m_nDeceleration;
    m_nAngle = other.m_nAngle;
    m_nElevation = other.m_nElevation;
}

void CVectorKey::Recalc()
{
    const int degrees = ToDegrees(m_nAngle);
    // Angles within 45 degrees of 90 go left and those within 45 of 270 go right; the rest, such
    // as 0 or 180, give no sideways speed. Recalc leaves z as it was.
    const int side = degrees >= 45 && degrees <= 135 ? -1 : degrees >= 225 && degrees <= 315 ? 1 : 0;
    m_velocity.x = side * TimesCos(m_nSpeed, m_nElevation);
    m_velocity.y = TimesSin(m_nSpeed, m_nElevation);
}

void CVectorWaza::Recalc()
{
    const int angle = WrapAngle(m_nAngle);
    // Angle 0 points down and 180 up, so elevation is added on one side and subtracted on the
    // other to raise both: 90 + 30 gives 120, 270 - 30 gives 240.
    const int index = DegreesToTableAngle(-ToWhole(angle <= kHalfTurn ? angle + m_nElevation : angle - m_nElevation));
    const int pixels = ToWhole(m_nSpeed);
    m_velocity = {g_sinTable[index] * pixels, -(g_cosTable[index] * pixels), 0};
}

void CVectorGravity::Update(int ticks)
{
    const CBattleObject& owner = GetOwner();
    if (owner.m_vectors.gravityOffFrames > 0)
    {
        m_velocity.y = 0;
        return;
    }
    // The usual gravity of 102400 gives 512, half a pixel, for a frame at mass 100. With mass 0 or
    // less nothing is pulled.
    const int pull = m_gravityCounter.TakeWhole(m_nGravity / 200, ticks, BeginsFrame());
    if (const int mass = owner.m_vectors.rates[VectorRate::Mass]; mass > 0)
        m_velocity.y = Saturate(std::int64_t{m_velocity.y} - Percent(pull, mass));
    if (m_velocity.y < 0 && owner.IsGrounded())
        m_velocity.y = 0;
}

void CVectorNokezori::Update(int ticks)
{
    if (m_nHoldFrames > 0)
    {
        --m_nHoldFrames;
    }
    else
    {
        const int change = TakeDeceleration(ticks);
        const int target = ToFixed(m_nTargetSpeed);
        if (m_nSpeed > target)
            m_nSpeed = std::max(m_nSpeed - change, target);
        else if (m_nSpeed < target)
            m_nSpeed = std::min(m_nSpeed + change, target);
    }
    // When the speed has just reached 0, the old velocity still calls for one more Recalc.
    if (m_nSpeed != 0 || m_velocity != Vector3{})
        Recalc();
}

void CVectorNokezori::Start(const Recoil& recoil)
{
    const CEventNokezori& event = *recoil.event;
    if (event.speed != CEventNokezori::kNoKnockBack)
        Set(ToFixed(event.speed), recoil.direction, 0);
    if (event.deceleration != CEventNokezori::kKeep)
        SetDeceleration(Percent(kFixedOne, event.deceleration));
}

void CVectorNokezori::SetMinDeceleration()
{
    if (m_nDeceleration <= -kMinDeceleration || m_nDeceleration >= kMinDeceleration)
        return;
    m_nDeceleration = m_nDeceleration < 0 ? -kMinDeceleration : kMinDeceleration;
    m_nTargetSpeed = 0;
}

void CVectorNokezori::ApplyKnockBack(const KnockBack& knockBack, int comboCount)
{
    const int kind = knockBack.kind;
    if (kind >= KnockBack::Reverse && kind <= KnockBack::Drop)
        TurnBack(kind);

    if (kind == KnockBack::Drop)
    {
        m_nSpeed = kDropSpeed;
        m_nTargetSpeed = 0;
        m_nDeceleration = kMinDeceleration;
        m_nHoldFrames = 0;
    }
    else
    {
        LimitSpeed(knockBack, comboCount);
    }

    const CBattleObject* attacker = knockBack.attacker;
    if (attacker && attacker->IsShot())
        attacker = attacker->GetOwnerUnit();
    const bool canReturn = kind >= KnockBack::Reverse && kind <= KnockBack::Level;
    // Comes after the turn and the limits because the flight time needs the new elevation and
    // speed, and it replaces the hold frames set there.
    if ((knockBack.flags & KnockBack::ToAttacker) && canReturn && attacker && attacker->IsUnit())
        FlyToAttacker(*attacker);
    Recalc();
}

void CVectorNokezori::TurnBack(int kind)
{
    m_nAngle = WrapAngle(m_nAngle + kHalfTurn);
    // A plain reversal keeps the exact opposite angle and the elevation; the other kinds snap to a
    // side and replace the elevation.
    if (kind == KnockBack::Reverse)
        return;
    m_nAngle = GetFacingSide(m_nAngle);
    m_nElevation = kind == KnockBack::Upwards ? kBounceElevation : kind == KnockBack::Downwards ? -kBounceElevation : 0;
}

void CVectorNokezori::LimitSpeed(const KnockBack& knockBack, int comboCount)
{
    m_nSpeed = Percent(m_nSpeed, knockBack.rate);
    if (knockBack.flags & KnockBack::ByCombo)
        m_nSpeed = MulDiv(m_nSpeed, comboCount + 4, 4);
    if (knockBack.minSpeed != kNoValue)
    {
        m_nSpeed = std::max(m_nSpeed, ToFixed(knockBack.minSpeed));
        m_nTargetSpeed = knockBack.minSpeed;
    }
    // Applied after the minimum, so the maximum wins a conflict: a minimum of 8 and a maximum of 6
    // give a target of 6.
    if (knockBack.maxSpeed != kNoValue)
    {
        m_nSpeed = std::min(m_nSpeed, ToFixed(knockBack.maxSpeed));
        m_nTargetSpeed = std::min(m_nTargetSpeed, knockBack.maxSpeed);
    }
    if (knockBack.deceleration != kNoValue)
        m_nDeceleration = ToFixed(knockBack.deceleration);
    if (knockBack.holdFrames != kNoValue)
        m_nHoldFrames = knockBack.holdFrames;
}

void CVectorNokezori::FlyToAttacker(const CBattleObject& attacker)
{
    if (!IsCreeping(m_nSpeed))
    {
        const int distance = FixedLength(attacker.m_nX - GetOwner().m_nX, 0);
        // Distance over horizontal speed: 200 pixels at 10 a frame without elevation hold for 20
        // frames.
        m_nHoldFrames = ToWhole(MulDiv(distance, kFixedOne, TimesCos(m_nSpeed, m_nElevation)));
    }
    m_nTargetSpeed = 0;
    m_nDeceleration = m_nSpeed / kFlightToAttackerFrames;
}

void CVectorJump::Reset()
{
    CVectorWaza::Reset();
    m_nVerticalSpeed = 0;
    m_nInitialSpeed = 0;
    m_nWeight = 100;
    m_nMinGravity = 50;
}

void CVectorJump::Update(int ticks)
{
    const CBattleObject& owner = GetOwner();
    // This also keeps 0 out of the division by the initial speed below.
    if (IsCreeping(m_nInitialSpeed) || owner.IsGrounded())
    {
        CVectorWaza::Update(ticks);
        return;
    }
    // Outside an attack the arc does all the falling.
    if (!owner.IsInWaza())
        m_manager.m_gravity.SetVelocityY(0);

    const int leastPull = ToFixed(m_nMinGravity) * (m_nVerticalSpeed < 1 ? 2 : 1);
    // The pull shrinks with the rising speed, by default down to half, and is full again in the
    // fall. With weight, mass and move speed at 100, a frame takes 512 at first, 256 near the top,
    // then 512.
    const int pull = std::max(MulDiv(m_nVerticalSpeed, ToFixed(100), m_nInitialSpeed), leastPull);
    const int moveSpeed = owner.GetMoveSpeedRate();
    const int share = m_weightCounter.TakeShare(m_nWeight / 2, ticks, BeginsFrame());
    const int weight = Percent(std::max(Percent(share, owner.m_vectors.rates[VectorRate::Mass]), 0), moveSpeed);
    m_nVerticalSpeed -= MulDiv(pull, weight, 100 * 100);

    // The rate scales the velocity here and the weight above, while the stored speeds stay
    // unscaled, so a slowed jump takes longer along the same arc.
    const double scale = moveSpeed / 100.0 / kFixedOne;
    SetComponents(m_nHorizontalSpeed * scale, m_nVerticalSpeed * scale);
    Recalc();
}

void CVectorJump::SetComponents(double horizontal, double vertical)
{
    m_nSpeed = Truncate(std::hypot(horizontal, vertical) * kFixedOne);
    m_nElevation = Truncate(std::atan2(vertical, horizontal) * 180 / std::numbers::pi * kFixedOne);
}
