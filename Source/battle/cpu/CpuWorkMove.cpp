/*
 * Turns a movement event into orders for the unit: an aim for its course, another for its look, a
 * requested motion, a flying height and a speed rate. Start gives these orders, Update renews the
 * aims that follow somebody and then runs the frame events, and Finish or Abort asks the unit to
 * stop and puts the rate back. While the work runs, the steering bends the heading around walls
 * and straightens it again once the way is free.
 */
#include "battle/cpu/CpuWork.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/cpu/CpuConditions.h"
#include "battle/motion/JumpMotions.h"
#include "battle/object/AimTarget.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "waza/cpu/CpuEventTask.h"

#include <algorithm>
#include <utility>

namespace
{

using Event = CCpuEventMove;
using MoveType = Event::MoveType;
using JumpType = Event::JumpType;

constexpr int kJitter = 30; // degrees

// Steering.
constexpr std::uint8_t kWalls = 0x5;
// These make the search look closer, but kWalls alone can block a line, so Outside by itself does
// not turn the unit.
constexpr std::uint8_t kObstacles = kWalls | MapAttribute::Outside;
constexpr std::uint32_t kContactsThatHoldCourse = 0x1A;
constexpr int kShortestProbe = 200;
// A probe of 300 drops to 200 on meeting a wall and needs five calls without one to grow back.
constexpr int kProbeLoss = 100;
constexpr int kProbeGrowth = 20;
constexpr int kSearchStep = 15; // degrees
constexpr int kStraightening = 3;

// 90 or 270.
int GetSideOf(const CBattleObject& target, const CMeka& unit)
{
    return ToDegrees(GetAngle(unit.m_nX, 0, target.m_nX, 0));
}

bool IsForward(int degrees)
{
    return Wrap(degrees, 360) < 90;
}

} // namespace

CCpuWorkMove::CCpuWorkMove(CCpu& cpu, const CCpuEventTask& task)
    : CCpuWork(cpu, task), m_event(static_cast<const Event&>(*task.event))
{
}

void CCpuWorkMove::Reset()
{
    CCpuWork::Reset();
    m_nProbeLength = kLongestProbe;
}

void CCpuWorkMove::Start()
{
    CCpuWork::Start();
    CBattleObject* target = FindEventTarget(m_event, m_unit);

    CAimTarget& course = m_unit.GetAim(Aim::General);
    if (m_event.moveAim == Event::MoveAim::Target)
        AimAt(course, target, m_event.flags & Event::kMoveAimFollows);
    else if (m_event.moveAim == Event::MoveAim::Random)
        course.SetAngle(Rand() % 360);
    // Must be known before RequestMotion, for GetMoveType turns a walk or dash to nobody into
    // standing.
    m_hasNobody = m_event.moveAim == Event::MoveAim::Target && !target;
    m_cpu.m_nMoveSpeedRate = m_event.speedRate;
    m_unit.m_nInertia = m_event.inertia;
    // The drawn sign is kept, since a roll or a jump chooses forward or backward by the same
    // correction.
    course.m_nAngleOffset = m_nHeadingCorrection = DrawSign(m_event.angleCorrection, Event::kRandomMoveSide);

    // The motion goes first: a jump takes it over as the one to return to and then puts its own in
    // its place.
    RequestMotion(target);
    ApplyJumpType();

    CAimTarget& view = m_unit.GetAim(Aim::Attack);
    const int viewCorrection = DrawSign(m_event.viewCorrection, Event::kRandomViewSide);
    if (m_event.viewAim == Event::ViewAim::Reset)
        view.SetMoveDirection();
    else if (m_event.viewAim == Event::ViewAim::Target)
        AimAt(view, m_unit.GetTarget(), m_event.flags & Event::kViewAimFollows);
    view.m_nAngleOffset = viewCorrection;
}

// Without a target it keeps its direction.
void CCpuWorkMove::AimAt(CAimTarget& aim, CBattleObject* target, bool follows) const
{
    if (!target)
    {
        aim.Reset();
        aim.SetAngle(ToWhole(m_unit.GetDirection()));
    }
    else if (follows)
    {
        aim.SetObjectHorizontal(target);
    }
    else
    {
        // A snapshot of the side: the direction stays as it is when the target later passes by.
        aim.SetAngle(GetSideOf(*target, m_unit));
    }
}

// Whom it goes to can fall on the way. Then it takes the next one; when nobody is left, it stands, and a partner
// goes back to her leader.
bool CCpuWorkMove::KeepAims()
{
    CBattleObject* seen = m_unit.GetTarget();
    CAimTarget& view = m_unit.GetAim(Aim::Attack);
    if (m_event.viewAim == Event::ViewAim::Target && (m_event.flags & Event::kViewAimFollows) != 0 && seen)
        view.SetObjectHorizontal(seen);

    CAimTarget& course = m_unit.GetAim(Aim::General);
    const CBattleObject* goal = course.GetTarget();
    const bool follows = (m_event.flags & Event::kMoveAimFollows) != 0;
    // A follower keeps a living goal, except that a partner looks anew in each update. A fixed
    // course is kept as long as somebody was there when it was set, even if that one falls.
    const bool isKept = follows ? goal && !goal->IsDead() && !m_unit.IsPartner() : !m_hasNobody;
    if (m_event.moveAim != Event::MoveAim::Target || isKept)
        return true;
    CBattleObject* next = FindEventTarget(m_event, m_unit);
    if (!next && m_unit.IsPartner())
    {
        Abort();
        return false;
    }
    if (next)
        AimAt(course, next, follows);
    const bool hadNobody = std::exchange(m_hasNobody, !next);
    // On foot it stops or sets out. A roll that has begun is not begun again.
    const bool goesOnFoot = m_event.moveType == MoveType::Walk || m_event.moveType == MoveType::Dash;
    if (goesOnFoot && hadNobody != m_hasNobody)
        RequestMotion(next);
    return true;
}

MoveType CCpuWorkMove::GetMoveType() const
{
    const MoveType type = m_event.moveType;
    return m_hasNobody && (type == MoveType::Walk || type == MoveType::Dash) ? MoveType::Stand : type;
}

int CCpuWorkMove::DrawSign(int degrees, unsigned flag) const
{
    return (m_event.flags & flag) != 0 && Rand() % 2 != 0 ? -degrees : degrees;
}

void CCpuWorkMove::RequestMotion(const CBattleObject* target)
{
    int& request = m_unit.m_nRequestedMotion;
    switch (GetMoveType())
    {
    case MoveType::Stand:
        // A jump is left to run its course, and a unit that stands needs no new order.
        if (m_unit.m_motionNo != MotionNo::Stand && m_unit.m_motionNo != MotionNo::Jump)
            request = MotionNo::Stand;
        break;
    case MoveType::Walk:
        request = MotionNo::Walk;
        break;
    case MoveType::Dash:
        request = MotionNo::Dash;
        break;
    case MoveType::Unchanged:
        break;
    case MoveType::Evade:
        m_unit.RequestEvasion(EvasionInput::GuardWithDirection);
        break;
    case MoveType::Roll:
        RequestRoll(target);
        break;
    case MoveType::Guard:
        request = MotionNo::Guard;
        break;
    }
}

void CCpuWorkMove::RequestRoll(const CBattleObject* target)
{
    // Compares the way it goes with the way it looks. Looking at 90 with the target on that side
    // and no view correction, a heading correction of 0 gives a front roll and one of 180 a back
    // roll.
    int way = m_nHeadingCorrection;
    if (m_event.viewAim == Event::ViewAim::Reset)
    {
        CAimTarget& course = m_unit.GetAim(Aim::General);
        // The course has only just been set, so it is updated before its base angle is read.
        course.Update();
        way += ToWhole(m_unit.GetDirection()) - ToWhole(course.m_nBaseAngle);
    }
    else if (m_event.viewAim == Event::ViewAim::Target && target)
        way += ToWhole(m_unit.GetDirection()) - GetSideOf(*target, m_unit) - m_event.viewCorrection;
    else
        return;
    m_unit.m_nRequestedMotion = IsForward(way) ? MotionNo::FrontRolling : MotionNo::BackRolling;
}

// A work begins on the ground, which is what "unchanged" keeps.
void CCpuWorkMove::ApplyJumpType()
{
    const JumpType type = m_event.jumpType;
    // Without a jumpPower a hover changes nothing here; the height over a target is worked out in
    // Update.
    const bool hasHeight = m_event.jumpPower != Event::kOpen;
    if (type == JumpType::Ground || type == JumpType::Unchanged)
        m_unit.m_nFlyHeight = 0;
    else if (type == JumpType::Jump && m_unit.IsGrounded())
        RequestJump();
    else if (type == JumpType::Hover && hasHeight)
        m_unit.m_nFlyHeight = m_event.jumpPower;
    else if (type == JumpType::HoverOverTarget && hasHeight)
        m_nHoverOffset = m_event.jumpPower;
}

void CCpuWorkMove::RequestJump()
{
    if (m_unit.IsInWaza())
    {
        const int state = m_unit.m_nCancelState;
        if (state != CancelState::Free && state != CancelState::FreeForCpu && state != CancelState::Specials)
            return;
        m_unit.EndWaza(true);
    }
    CMotionJump& jump = m_unit.GetMotion<CMotionJump>();
    jump.m_nReturnMotion = m_unit.m_nRequestedMotion;
    jump.OrderJump(m_event.jumpPower, m_event.weight);
    m_unit.m_nRequestedMotion = MotionNo::Jump;

    const MoveType type = GetMoveType();
    if (type == MoveType::Stand)
        jump.m_nForcedDirKind = CMotionJump::Vertical;
    else if (type == MoveType::Walk || type == MoveType::Dash || type == MoveType::Roll)
        jump.m_nForcedDirKind = IsForward(m_nHeadingCorrection) ? CMotionJump::Forward : CMotionJump::Backward;
    m_unit.m_nFlyHeight = 0;
}

void CCpuWorkMove::Update()
{
    if (!KeepAims())
        return;
    CBattleObject* target = m_unit.GetTarget();
    // Follows the target's height: 120 above the floor with an offset of 40 gives 160.
    if (m_event.jumpType == JumpType::HoverOverTarget && target)
        m_unit.m_nFlyHeight = target->m_nY - GetFloorHeight() + m_nHoverOffset;
    // In about one update of ten, a turn of -30 to 30 is added. The turns add up, as each starts
    // from the offset that the last one left.
    if ((m_event.flags & Event::kJitters) != 0 && Rand() % 10 == 0)
        m_unit.GetAim(Aim::General).m_nAngleOffset += kJitter - Rand() % (2 * kJitter + 1);
    if (m_event.flags & Event::kPassesMapLimits)
        m_unit.m_contact.rules[Touch::MapEdge] = 0;
    if (m_event.flags & Event::kPassesEnemies)
        m_unit.m_contact.rules[Touch::EnemyUnit] = 0;

    // When the work is over, the look goes back to following the unit's target, or keeps its
    // direction without one.
    if (!GoesOn())
        AimAt(m_unit.GetAim(Aim::Attack), target, true);
    ++m_nFrames;
}

void CCpuWorkMove::Finish()
{
    CCpuWork::Finish();
    Stop();
}

void CCpuWorkMove::Abort()
{
    CCpuWork::Abort();
    Stop();
}

void CCpuWorkMove::Stop()
{
    m_cpu.RerollSide();
    m_unit.m_nRequestedMotion = MotionNo::Stop;
    // The rate lives in the controller and would otherwise outlast this work.
    m_cpu.m_nMoveSpeedRate = 100;
}

int CCpuWorkMove::NextMotion() const
{
    switch (GetMoveType())
    {
    case MoveType::Stand:
        return MotionNo::Stand;
    case MoveType::Walk:
        return m_unit.IsGrounded() || m_unit.CanFly() ? MotionNo::Walk : MotionNo::Dash;
    case MoveType::Dash:
        return MotionNo::Dash;
    default:
        return MotionNo::None;
    }
}

int CCpuWorkMove::GetSteering()
{
    // While ticks are left the last answer stands, and neither probe nor steering changes.
    if (m_unit.m_move.ticksLeft > 0)
        return m_nSteering;
    if ((m_event.flags & Event::kAvoidsWalls) != 0 && m_opMap && SteerAroundWall())
        return m_nSteering;
    if (m_nProbeLength < kLongestProbe)
        m_nProbeLength += kProbeGrowth;
    // Straightens by at most 3 a call and stops at 0: 7 becomes 4, 1, then 0. Touching a map
    // object or one of the listed contacts puts this off.
    if (!m_unit.IsTouching(Contact::Object, ObjectType::MapObject) &&
        !m_unit.IsTouching(kContactsThatHoldCourse, kAnyObjectType))
        m_nSteering -= std::clamp(m_nSteering, -kStraightening, kStraightening);
    return m_nSteering;
}

// False when no wall is in its way.
bool CCpuWorkMove::SteerAroundWall()
{
    const CAimTarget& course = m_unit.GetAim(Aim::General);
    const int x = m_unit.m_nX;
    const int z = m_unit.m_nZ;
    // The probes run along X at the unit's own depth, so just the X part of a heading counts.
    const auto reach = [x](int degrees, int length) { return x + FixedAngleVector(ToFixed(degrees), length).x; };
    const auto meetsObstacle = [&](int end) { return (m_opMap->GetLineAttributes(x, z, end, z) & kObstacles) != 0; };
    const auto isBlocked = [&](int degrees) {
        return m_opMap->IsLineBlocked(x, z, reach(degrees, m_nProbeLength), z, kWalls);
    };

    // With a free line over the full distance of the course no detour is needed, so the steering
    // drops to 0 at once.
    if (!meetsObstacle(reach(ToWhole(course.m_nAngle), course.m_nDistance)))
    {
        m_nSteering = 0;
        return false;
    }
    const int heading = ToWhole(course.m_nAngle) + m_nSteering;
    if (!meetsObstacle(reach(heading, m_nProbeLength)) || !isBlocked(heading))
        return false;
    // Tries 15, -15, 30, -30 and so on to -180, so the smallest free turn wins. If all are
    // blocked, the steering stays as it was.
    for (int turn = kSearchStep; std::abs(turn) <= 180; turn = turn > 0 ? -turn : kSearchStep - turn)
    {
        if (!isBlocked(heading + turn))
        {
            m_nSteering += turn;
            break;
        }
    }
    // A shorter probe reaches fewer walls, which leaves the next search more free directions.
    m_nProbeLength = std::max(m_nProbeLength - kProbeLoss, kShortestProbe);
    return true;
}
