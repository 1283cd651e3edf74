/*
 * Places and moves objects by terms that GetPosition resolves against the owner. Start fixes what
 * a work begins from, and Update refreshes the rest, partly through sub-tracks. Results stay in
 * the members of the output bases, so a track that gives nothing leaves the former value in place.
 */
#include "battle/work/body/WorkMovement.h"

#include "battle/object/VectorManager.h"
#include "battle/stage/Map.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/Meka.h"

namespace
{

// Marks a coordinate that a move leaves alone, scaled like the positions it is compared with.
constexpr int kKeptCoordinate = ToFixed(CEventMove::kKeepCoordinate);
constexpr int Vector3::*kAxes[] = {&Vector3::x, &Vector3::y, &Vector3::z};

} // namespace

void CWorkPos::Start()
{
    m_position = GetOwner().m_place.base;
    Read();
}

bool CWorkPos::Update(int, int, int)
{
    // Only terms whose first entry lies below kPositionFixed are read again; an empty path keeps
    // the position from Start.
    if (!m_event->term.path.empty() && m_event->term.path[0] < kPositionFixed)
        Read();
    return true;
}

// Link and reference point are fetched afresh, while m_position goes in with its former value.
void CWorkPos::Read()
{
    CBattleObject& owner = GetOwner();
    m_object.Set(owner.GetLink(Link::Followed));
    m_point = owner.m_place.referencePoint;
    GetPosition(m_event->term, m_position, owner, m_object, m_point);
}

void CWorkPosInvalid::Attach(const CEventObject& played)
{
    WorkOf::Attach(played);
    // The snapshot that IsUnchanged compares with. Without a followed object it stays at its
    // default, and the first Update makes the work invalid.
    if (const CBattleObject* followed = GetOwner().GetLink(Link::Followed))
        m_move = followed->m_move.running;
}

bool CWorkPosInvalid::Update(int, int, int)
{
    const CBattleObject* followed = GetOwner().GetLink(Link::Followed);
    // The old result is part of the new one, so returning to the former move does not make it
    // valid again.
    m_isValid = m_isValid && followed && IsUnchanged(*followed);
    return true;
}

// The conditions are group, move, turn, block and all four: 0 to 4 of its own move, 5 to 9 of its parent's.
bool CWorkPosInvalid::IsUnchanged(const CBattleObject& followed) const
{
    constexpr int kConditions = 5;
    constexpr int kAllOfOwn = 4;
    const int condition = m_event->term.GetPathEntry(0);
    // An unknown condition counts as unchanged and never ends validity by itself.
    if (condition < 0 || condition >= 2 * kConditions)
        return true;
    const CMeka* unit = AsUnit(&followed);
    // A requested motion already counts as a change, before the running move differs.
    if (condition == kAllOfOwn && unit && unit->m_nMotionRequest != MotionRequest::None)
        return false;
    const MoveId& now = condition < kConditions ? followed.m_move.running : followed.m_move.parents;
    const bool isSame[kConditions] = {now.group == m_move.group, now.move == m_move.move, now.entry == m_move.entry,
                                      now.block == m_move.block, now == m_move};
    // Condition 7, for example, looks at the parent's move and, as 7 % 5 = 2, compares the entry.
    return isSame[condition % kConditions];
}

bool CWorkPosSpecial::Update(int, int, int)
{
    if (CWorkObject* work = m_sub.Update(CEventPosSpecial::kPosition, 1, 0))
    {
        const auto& place = work->As<PlaceOutput>();
        m_object = place.m_object;
        m_point = place.m_point;
        m_position = place.m_position;
    }
    // The distance counts only if the event has a direction track.
    if (m_sub.GetSlot(CEventPosSpecial::kDirection))
    {
        if (const CWorkObject* direction = m_sub.Update(CEventPosSpecial::kDirection, 1, 0))
            m_direction = WrapAngle(direction->GetIntValue());
        const Vector3 way = FixedAngleVector(m_direction, ToFixed(m_event->distance));
        m_position += {way.x, -way.y, 0};
    }
    // Comes last, so that on the ground the floor replaces any height gained from the direction.
    if (m_event->height == CEventPosSpecial::kOnGround)
        m_position.y = ToFixed(GetFloorHeight());
    else
        m_position.y += ToFixed(m_event->height);
    return true;
}

void CWorkMove::Start()
{
    CBattleObject& owner = GetOwner();
    m_fromObject.Set(owner.GetLink(Link::MoveFrom));
    m_fromPoint = owner.m_place.moveFromPoint;
    // Here it begins when the term finds nobody. Beside a position event it is an offset.
    m_start = owner.HasPositionEvent() ? owner.m_place.offset : owner.GetVectors().m_position;
    GetPosition(m_event->from, m_start, owner, m_fromObject, m_fromPoint);
    for (const auto axis : kAxes)
    {
        // A kept coordinate must not remain in the start, or the interpolation would run from the
        // mark itself.
        if (m_start.*axis == kKeptCoordinate)
            m_start.*axis = owner.m_place.offset.*axis;
    }
    // The end begins at the start, so a move whose end is not found stays where it is.
    m_position = m_end = m_start;
}

bool CWorkMove::Update(int frame, int total, int remaining)
{
    CBattleObject& owner = GetOwner();
    m_toObject.Set(owner.GetLink(Link::MoveTo));
    m_toPoint = owner.m_place.moveToPoint;
    GetPosition(m_event->to, m_end, owner, m_toObject, m_toPoint);

    // Interpolating from 0 to 1 serves as a test for the last tick. With jumpsAtEnd the position
    // stays at the start until then, though the end is still read on each tick.
    const bool isAtEnd = Interpolate(0, 1, frame, total, remaining) == 1;
    if (m_event->jumpsAtEnd && !isAtEnd)
        return true;
    for (const auto axis : kAxes)
    {
        // An axis marked as kept stays at its start value.
        if (m_end.*axis != kKeptCoordinate)
            m_position.*axis = Interpolate(m_start.*axis, m_end.*axis, frame, total, remaining);
    }
    return true;
}

bool CWorkHeight::Update(int, int total, int remaining)
{
    if (const CWorkObject* correction = m_sub.Update(CEventHeight::kHeightCorrection, total, remaining))
        m_heightCorrection = correction->GetIntValue();
    if (const CWorkObject* increment = m_sub.Update(CEventHeight::kMaxIncrement, total, remaining))
        m_maxIncrement = Truncate(increment->GetValue() * kFixedOne);
    return true;
}

void CWorkSlipHosei::Start()
{
    // Speeds become fixed-point, so 1.5 is stored as 1536; gravities are taken as they are.
    m_inertia = {.isOn = true,
                 .minSpeed = Truncate(m_event->minSpeed * kFixedOne),
                 .maxSpeed = Truncate(m_event->maxSpeed * kFixedOne),
                 .minGravity = m_event->minGravity,
                 .maxGravity = m_event->maxGravity,
                 .flags = m_event->endFlags};
}

bool CWorkParam::Update(int, int, int)
{
    m_value = GetParameter(m_event->term, GetOwner());
    return true;
}
