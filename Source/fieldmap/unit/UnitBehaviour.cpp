/*
 * Decides where a unit goes on its turn and how it reacts to the sight of the leader. ThinkMove
 * deals with fear and waiting first, then has ChooseNext pick a goal in m_lpNext, from which
 * TakePathStep finds the next column, m_lpStep. LookAround starts and ends a chase by setting the
 * target and turn counters that later choices read. A follower takes its leader's column as its
 * goal and copies its speed, and ChooseFollowStep flattens chains of followers.
 */
#include "base/Random.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/unit/Unit.h"
#include "game/party/BattleStatus.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

using Chase = UNITTYPEINFO::Chase;
using Wander = UNITTYPEINFO::Wander;

constexpr int kLevelsToBeWeaker = 10; // more than so many
constexpr int kTurnsUntilBored = 120;
constexpr int kRushTurns = 10;
constexpr int kRoamAreas = 3;
constexpr int kMostFollowers[] = {1, 1, 2, 3, 4}; // by difficulty

// One is drawn for each long roam; 0 is anywhere.
constexpr int kRoamsUpAndDown[] = {Direction::UpOrDown, Direction::UpOrDown, Direction::Up,
                                   Direction::Down,     Direction::Sideways, 0};
constexpr int kRoamsSideways[] = {Direction::Sideways, Direction::Sideways, Direction::Right,
                                  Direction::Left,     Direction::UpOrDown, 0};

int DrawRoamDirections(Wander mode)
{
    if (mode == Wander::Roam)
        return 0;
    // One draw serves both tables, so they must keep the same length. An entry listed twice comes
    // up twice as often: UpOrDown in two of six draws for RoamUpAndDown.
    const auto draw = g_randomEngine() % std::size(kRoamsSideways);
    return mode == Wander::RoamUpAndDown ? kRoamsUpAndDown[draw] : kRoamsSideways[draw];
}

// Within one pair of directions; 0 when it is level.
int GetDirectionTo(const Column& from, const Column& to, int directions)
{
    return directions == Direction::Sideways ? GetDirection({from.column, 0}, {to.column, 0})
                                             : GetDirection({0, from.row}, {0, to.row});
}

// Closes the gap in rows first. On the same row it swerves up or down at random if both ways are
// open; otherwise it goes sideways, at random when the target is in the same column.
int ChooseRushDirection(const Column& from, const Column& to)
{
    const int vertical = GetDirectionTo(from, to, Direction::UpOrDown);
    if (from.Has(vertical))
        return vertical;
    if (vertical == 0 && from.Has(Direction::Up) && from.Has(Direction::Down))
        return g_randomEngine() % 2 ? Direction::Up : Direction::Down;
    const int side = GetDirectionTo(from, to, Direction::Sideways);
    return side != 0 ? side : g_randomEngine() % 2 ? Direction::Left : Direction::Right;
}

} // namespace

bool CUnit::IsStationary() const
{
    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    return (IsChasing() && (type.ChaseMode == Chase::GoHome || type.ChaseMode == Chase::Stand)) || m_nWaitTurns > 0 ||
           type.WanderMode == Wander::GoHome || type.WanderMode == Wander::Stay;
}

// With the leader at level 30, a unit of level 19 is weaker and one of level 20 is not.
bool CUnit::IsWeakerThanLeader() const
{
    if (m_map.GetMapNo() == FieldMapNo::Random && m_lpStatus->IsSpecial())
        return false;
    return m_lpStatus->m_nLevel < GetLeaderLevel() - kLevelsToBeWeaker;
}

bool CUnit::IsHostile() const
{
    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    return (m_lpNext ? type.ChaseBalloon : type.WanderBalloon) != 0 && !IsPassive() && !IsWeakerThanLeader();
}

void CUnit::Rest(int turns)
{
    m_nWaitTurns = m_nWaitLength = turns;
}

bool CUnit::ThinkMove()
{
    if (!m_route.empty())
        return false;

    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    const CUnit* leader = g_fieldMapManager ? g_fieldMapManager->GetLeader() : nullptr;
    const bool showsMood = (IsChasing() ? type.ChaseBalloon : type.WanderBalloon) == 1;
    // This comes before the countdown, so the wait of a frightened unit stands still meanwhile.
    if (showsMood && leader && leader->GetArea() == GetArea() && !IsPassive() && IsWeakerThanLeader())
    {
        ShowBalloon(BalloonKind::Afraid);
        return false;
    }
    if (m_nWaitTurns > 0)
    {
        CountDownWait();
        return false;
    }

    if (!m_lpNext)
        ChooseNext();
    if (showsMood && m_nRushTurns <= 0 && !m_opLeaderUnit)
        ShowBalloon(IsChasing() ? BalloonKind::Chasing : BalloonKind::Strolling);
    return TakePathStep();
}

// Dropping the goal makes the unit choose afresh after the pause, so one that has just spotted the
// leader does not stroll on to its old goal. In a wait of 130 turns, Bored shows from turn 121 on,
// when 9 are left, and the last turn closes it.
void CUnit::CountDownWait()
{
    m_lpNext = nullptr;
    if (--m_nWaitTurns == 0)
        CloseBalloon();
    else if (m_nWaitLength - m_nWaitTurns > kTurnsUntilBored)
        ShowBalloon(BalloonKind::Bored);
}

// The order is the precedence, and a chase whose target is gone falls through to wandering. A unit
// that follows itself must be released first: ChooseFollowStep would cut the tie and then use the
// empty pointer.
void CUnit::ChooseNext()
{
    if (m_opLeaderUnit == this)
        JoinLeader(nullptr);

    if (m_nRushTurns > 0)
        ChooseRushStep();
    else if (m_opLeaderUnit)
        ChooseFollowStep();
    else if (IsChasing() && m_opChaseTarget)
        ChooseChaseStep(*m_opChaseTarget);
    else
        ChooseWanderStep();
}

// Nobody follows a follower.
void CUnit::ChooseFollowStep()
{
    // If A follows B and B follows C, A moves over to C when C can lead; otherwise B leaves C. If
    // C is A itself, B lets go, which breaks the circle. The lines below use the leader that
    // results.
    if (CUnit* third = m_opLeaderUnit->GetFollowed())
        third != this && third->CanLead() ? JoinLeader(third) : m_opLeaderUnit->JoinLeader(nullptr);
    m_lpNext = m_opLeaderUnit->m_pColumn;
    m_nSpeed = m_opLeaderUnit->m_nSpeed;
}

void CUnit::ChooseChaseStep(CUnit& target)
{
    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    m_nSpeed = type.ChaseSpeed;
    switch (type.ChaseMode)
    {
    case Chase::GoHome:
        m_lpNext = m_lpHome;
        break;
    case Chase::Pursue:
        m_lpNext = target.m_pColumn;
        break;
    case Chase::ByRows:
        m_lpNext = ChooseSideStep(*target.m_pColumn, Direction::UpOrDown);
        break;
    case Chase::ByColumns:
        m_lpNext = ChooseSideStep(*target.m_pColumn, Direction::Sideways);
        break;
    // No goal is set here, so this turn passes without a step and the rush starts with the next
    // choice.
    case Chase::Rush:
        m_nRushTurns = kRushTurns;
        break;
    default:
        m_lpNext = m_pColumn;
        break;
    }
}

// It keeps a direction for some turns.
Column* CUnit::ChooseSideStep(Column& target, int directions)
{
    // The draw gives 4 to 11, and the direction serves that many calls, this one included: after a
    // 4 the timer runs 3, 2, 1, and the next call draws again. Without a path the direction is 0.
    if (--m_nSideTimer < 1)
    {
        int distance = 0;
        m_nSideTimer = 4 + g_randomEngine() % 8;
        m_nSideDir = m_map.NextStepToward(distance, *m_pColumn, target, false)
                         ? GetDirectionTo(*m_pColumn, target, directions)
                         : 0;
    }
    Column* next = CFieldMap::GetNeighbour(*m_pColumn, m_nSideDir);
    return next && !next->Has(ColumnFlag::Wall) ? next : m_pColumn;
}

// Objects stop it.
void CUnit::ChooseRushStep()
{
    --m_nRushTurns;
    m_nSpeed = m_lpStatus->GetUnitType().ChaseSpeed;
    ShowBalloon(BalloonKind::Angry);
    Column* next =
        m_opChaseTarget ? m_pColumn->Neighbour(ChooseRushDirection(*m_pColumn, *m_opChaseTarget->m_pColumn)) : nullptr;
    m_lpNext = next && !next->Has(ColumnFlag::AnyObject) ? next : m_pColumn;
}

void CUnit::ChooseWanderStep()
{
    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    m_nSpeed = type.WanderSpeed;
    switch (type.WanderMode)
    {
    case Wander::InHomeArea:
        m_lpNext = GetArea() == m_lpHome->area ? &PickColumnOfArea() : m_lpHome;
        break;
    case Wander::Roam:
    case Wander::RoamUpAndDown:
    case Wander::RoamSideways:
        m_lpNext = ChooseRoamColumn();
        break;
    default:
        m_lpNext = type.WanderMode == Wander::GoHome ? m_lpHome : m_pColumn;
        // The step of this turn is still taken: with RestTurns at 3, a unit on its way home takes
        // a step, waits three turns and chooses again.
        Rest(type.RestTurns);
        break;
    }
}

Column& CUnit::PickColumnOfArea() const
{
    const std::span<Column> columns = GetArea()->GetColumns();
    return columns[g_randomEngine() % columns.size()];
}

Column* CUnit::ChooseRoamColumn()
{
    Column* column = nullptr;
    // The timer counts choices of a goal, not turns: after each long roam come 60 to 179 goals
    // within the current area.
    if (m_nRoamTimer >= 1)
    {
        --m_nRoamTimer;
        column = &PickColumnOfArea();
    }
    else
    {
        column = m_map.PickRandomColumn(*m_pColumn, kRoamAreas, kRoamAreas,
                                        DrawRoamDirections(m_lpStatus->GetUnitType().WanderMode));
        m_nRoamTimer = 60 + Rand() % 120;
    }
    return !column ? m_pColumn : column->area->HasMask(m_lpStatus->m_nAreaMask) ? column : m_lpHome;
}

// False, and it has no goal any more, when it is there or cannot get on.
bool CUnit::TakePathStep()
{
    const bool isAway = m_lpNext && m_lpNext != m_pColumn;
    Column* step = isAway ? m_map.NextStepToward(m_nPathDistance, *m_pColumn, *m_lpNext, false) : nullptr;
    // It turns even if the column proves to be taken, so a held-up follower faces the one in its
    // way.
    if (step)
        FaceColumn(*step);
    if (!step || IsTakenByGroup(*step))
    {
        m_lpNext = nullptr;
        m_lpStep = m_pColumn;
        return false;
    }
    m_lpStep = step;
    return true;
}

bool CUnit::IsTakenByGroup(const Column& column) const
{
    const CUnit* followed = GetFollowed();
    return followed && std::ranges::any_of(column.units, [=](const CUnit* unit) {
               return unit == followed || unit->GetFollowed() == followed;
           });
}

void CUnit::LookAround(CUnit& leader)
{
    if (m_opLeaderUnit)
        return;
    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    const int sides = m_lpStatus->m_nFlags & FieldFlag::SeesBehind ? SearchMode::Left | SearchMode::Right
                      : IsFacingRight()                            ? SearchMode::Right
                                                                   : SearchMode::Left;
    // Chase turns are spent only while the leader is out of reach, and Spot does not refill them
    // for a target it already has. With 3 left, the third look without success ends the chase.
    if (m_map.IsUnitInReach(*this, leader, type.SearchRange, sides))
        Spot(leader);
    else if (IsChasing() && --m_nChaseTurns == 0)
        GiveUp();
}

void CUnit::Spot(CUnit& leader)
{
    FaceColumn(*leader.m_pColumn);
    if (m_opChaseTarget == &leader)
        return;
    const UNITTYPEINFO& type = m_lpStatus->GetUnitType();
    m_opChaseTarget = &leader;
    m_nChaseTurns = type.ChaseTurns;
    Rest(type.SpotPauseTurns);
    if (IsPassive())
        return;
    PlayFieldSe(FieldSe::EnemyActive, this);
    ShowBalloon(BalloonKind::Surprise);
}

void CUnit::GiveUp()
{
    // Without a target, the next sighting counts as new in Spot. The rush must end too, as
    // ChooseNext puts it before everything else.
    m_opChaseTarget = nullptr;
    m_bGaveUp |= !IsPassive();
    m_nRushTurns = 0;
    Rest(m_lpStatus->GetUnitType().RestTurns);
}

bool CUnit::CanFollow() const
{
    return m_lpStatus->GetUnitType().FollowsOthers && !IsPassive() && !IsChasing() && !m_opLeaderUnit;
}

bool CUnit::CanLead() const
{
    return !m_opLeaderUnit && !m_lpStatus->IsOfParty() && !IsPassive() &&
           m_nFollowerCount < kMostFollowers[GetGameLevel()];
}

void CUnit::JoinLeader(CUnit* leader)
{
    SetFollowed(leader);
    if (!leader)
        return;
    m_opChaseTarget = nullptr;
    m_nChaseTurns = m_nRushTurns = m_nWaitTurns = 0;
    CloseBalloon();
}

void CUnit::SetFollowed(CUnit* leader)
{
    // Joining the same leader again leaves its count unchanged. CanLead relies on this count to
    // limit the group.
    if (m_opLeaderUnit)
        --m_opLeaderUnit->m_nFollowerCount;
    m_opLeaderUnit = leader;
    if (leader)
        ++leader->m_nFollowerCount;
}

} // namespace fieldmap
