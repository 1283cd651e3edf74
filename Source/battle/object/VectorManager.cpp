/*
 * Adds up the seven movement vectors of an object into its displacement for one tick. Own
 * movement, with inertia, and outside forces are summed first; SetDisplacement then spreads the
 * sum over the ticks of a frame and keeps it above the floor. The vectors advance only afterwards,
 * so a tick moves by the velocities they had before. Slide stands apart and turns fall and recoil
 * into a recoil along the ground.
 */
#include "battle/object/VectorManager.h"

#include "battle/object/BattleObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

// From this turn on, an object that is speeding up keeps the sluggishness that it had.
constexpr int kAboutTurn = 171;

int GetHeading(const Vector3& velocity)
{
    return ToWhole(WrapAngle(FixedAtan2(velocity.x, velocity.y) - kFaceLeft));
}

// The divisor must not be 0; both callers see to that.
Vector3 Divide(const Vector3& v, int divisor)
{
    return {MulDiv(v.x, 1, divisor), MulDiv(v.y, 1, divisor), MulDiv(v.z, 1, divisor)};
}

} // namespace

CVectorObject* CVectorManager::GetVector(int index)
{
    // The order of this list defines the index of each vector.
    CVectorObject* const vectors[kVectorCount] = {&m_waza,    &m_key,     &m_searchDash, &m_recoil,
                                                  &m_gravity, &m_impulse, &m_jump};
    return index >= 0 && index < kVectorCount ? vectors[index] : nullptr;
}

void CVectorManager::ResetVectors()
{
    for (int i = 0; i < kVectorCount; ++i)
        GetVector(i)->Reset();
}

void CVectorManager::Update(int ticks)
{
    // No ticks left means that a new move frame begins, so this keeps the last displacement of the
    // frame before.
    if (m_owner.m_move.ticksLeft == 0)
        m_previousDisplacement = m_displacement;

    m_totalVelocity = AddUpOwnMovement(ticks);
    m_totalVelocity += AddUpOutsideForces();
    SetDisplacement(ticks);

    m_waza.Update(ticks);
    m_key.Update(ticks);
    m_searchDash.Update(ticks);
    m_recoil.Update(ticks);
    m_gravity.Update(ticks);
    m_impulse.Update(ticks);
    m_jump.Update(ticks);
}

Vector3 CVectorManager::AddUpOwnMovement(int ticks)
{
    const VectorRates& rates = m_owner.m_vectors.rates;
    const Vector3 key =
        Percent(m_key.m_velocity, rates[VectorRate::Move]) + Percent(m_jump.m_velocity, rates[VectorRate::JumpPower]);
    const int inertia = Percent(m_owner.GetInertia(), rates[VectorRate::Inertia]);

    // An object that is placed anew on every tick needs the whole way of the frame each time.
    Vector3 waza = m_waza.m_velocity;
    // The sum is later divided by `ticks`; multiplying by it first leaves the full way on each
    // tick.
    if (ticks > 1 && m_owner.HasPositionEvent())
        waza = {waza.x * ticks, waza.y * ticks, waza.z * ticks};
    waza = Percent(waza, rates[VectorRate::MoveAttack]);

    // A unit's moves are not subject to its inertia.
    const bool isUnit = m_owner.IsUnit();
    // Other objects pass key and move velocity through inertia together; for a unit the move
    // velocity is added after the blend.
    m_steered = BlendVelocity(m_steered, isUnit ? key : key + waza, inertia);
    m_moveVelocity = (isUnit ? m_steered : key) + waza;

    // This rate is kept in the vector, so it compounds.
    m_searchDash.m_nSpeed = Percent(m_searchDash.m_nSpeed, rates[VectorRate::SearchDash]);
    // With a rate of 90, a velocity of 1000 becomes 900 and, if the vector leaves it alone, 810 on
    // the next call.
    m_searchDash.m_velocity = Percent(m_searchDash.m_velocity, rates[VectorRate::SearchDash]);
    return (isUnit ? m_moveVelocity : m_steered) + m_searchDash.m_velocity;
}

Vector3 CVectorManager::AddUpOutsideForces()
{
    const VectorRates& rates = m_owner.m_vectors.rates;
    Vector3 sum = Percent(m_recoil.m_velocity, rates[VectorRate::Recoil]);
    // Resetting instead of skipping makes the fall begin anew once gravity is back.
    if (m_owner.m_vectors.gravityOffFrames > 0)
        m_gravity.Reset();
    else
        sum += Percent(m_gravity.m_velocity, rates[VectorRate::Gravity]);

    sum += Percent(m_impulse.m_velocity, rates[VectorRate::PushBack]);
    // A push counts in one sum only.
    m_impulse.Reset();
    return sum;
}

void CVectorManager::SetDisplacement(int ticks)
{
    Vector3& way = m_displacement;
    if (m_owner.IsFollowing())
    {
        // Divided afresh on each tick, so a change of velocity acts at once; TakeShare reads its
        // amount only when a frame begins.
        way = Divide(m_totalVelocity, std::max(ticks, 1));
    }
    else
    {
        const bool beginsFrame = m_owner.m_move.ticksLeft == 0;
        way = {m_axisCounters[0].TakeShare(m_totalVelocity.x, ticks, beginsFrame),
               m_axisCounters[1].TakeShare(m_totalVelocity.y, ticks, beginsFrame),
               m_axisCounters[2].TakeShare(m_totalVelocity.z, ticks, beginsFrame)};
    }
    const std::int64_t floor = std::int64_t{m_owner.m_place.minimumHeight} * kFixedOne;
    // An object that is below it already is lifted by its movement step.
    const std::int64_t height = std::max<std::int64_t>(m_position.y, floor);
    // Cuts the fall off at the floor: from 5 above it, a way of -8 becomes -5. The 64-bit sums
    // keep large heights from overflowing.
    if (height + way.y < floor)
        way.y = Saturate(floor - height);

    m_nGroundLength = GetLength({way.x, 0, way.z});
    m_nLength = way.y == 0 ? m_nGroundLength : GetLength(way);
    // An object that does not move keeps its last directions.
    if (m_nGroundLength > 0)
        m_nGroundDirection = FixedAtan2(way.x, way.z) - kFaceLeft;
    if (m_nLength > 0)
        m_nDirection = FixedAtan2(way.x, -way.y) - kFaceLeft;
}

Vector3 CVectorManager::BlendVelocity(const Vector3& current, const Vector3& target, int inertia)
{
    if (inertia == 0)
    {
        m_nLastTurn = 0;
        return target;
    }

    int turn = GetHeading(current) - GetHeading(target);
    if (turn < 0)
        turn += 360;
    if (turn > 180)
        turn -= 180;
    const int currentLength = GetLength(current);
    const int targetLength = GetLength(target);
    // When slowing down, the new turn is taken at any size; when speeding up, only if it differs
    // from the last by less than kAboutTurn.
    if (currentLength >= targetLength || std::abs(turn - m_nLastTurn) < kAboutTurn)
        m_nLastTurn = turn;

    // A turn of 90 with inertia 10 gives 10 steps, so a tenth of the difference is made up. A turn
    // of 0 reaches the target at once. The test for 0 guards the division when a negative inertia
    // brings the share to -1.
    const int steps = Percent(m_nLastTurn, inertia) + 1;
    const Vector3 blend = current + Divide(target - current, steps == 0 ? 1 : steps);
    const int length = GetLength(blend);
    const int limit = std::max(currentLength, targetLength);
    if (length / kFixedOne <= limit / kFixedOne)
        return blend;
    // Shifting both factors before they are multiplied keeps the product small, at the cost of
    // their low bits.
    const auto shorten = [&](int part) { return (limit >> 5) * (MulDiv(part, kFixedOne, length) >> 5); };
    return {shorten(blend.x), shorten(blend.y), shorten(blend.z)};
}

void CVectorManager::Slide(int rate)
{
    const Vector3 velocity = m_gravity.m_velocity + m_recoil.m_velocity;
    const double across = static_cast<double>(velocity.x) / kFixedOne;
    const double down = static_cast<double>(velocity.y) / kFixedOne;
    const double speed = std::hypot(across, down);
    m_gravity.Reset();
    if (rate == 0)
    {
        m_recoil.Reset();
        return;
    }
    // The side is read from the recoil before it is reset.
    m_recoil.m_nAngle = m_recoil.m_velocity.x < 1 ? kFaceLeft : kFaceRight;
    m_recoil.Reset();
    if (speed <= 0)
        return;

    // 0 for a fall straight down, 90 for a level flight.
    const int heading = Wrap(RoundHalfAway(std::atan2(-std::abs(down), across) * 180 / std::numbers::pi), 360);
    // 5 across and 5 down make a heading of 315 and a flatness of 45, so with a rate of 80 the
    // slide gets 0.4 of the speed. Heading 0 is level too, but its distance from 270 would come
    // out as 270.
    const int flatness = heading == 0 ? 90 : std::abs(heading - 270);
    m_recoil.m_nSpeed = Truncate(flatness / 90.0 * rate / 100 * speed * kFixedOne);
    // A target of 0 is set before Recalc, which has to come after the new speeds.
    m_recoil.m_nTargetSpeed = 0;
    m_recoil.Recalc();
}
