/*
 * Searches the walk graph: ways between columns, random places, areas within reach and whether one
 * unit sees another. The column searches run breadth first and note their progress in the
 * `distance` of the columns themselves. That state is shared by the whole map, so each search
 * wipes the last one's, no search may run inside another, and even the const methods write to the
 * columns.
 */
#include "base/Random.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/unit/Unit.h"

#include <algorithm>
#include <array>
#include <deque>

namespace fieldmap
{
namespace
{

constexpr int kSideStepColumns = 2;

// In the order in which every search tries them.
std::array<Column*, 4> GetNeighbours(const Column& column)
{
    // Among ways of equal length this order decides which one is found.
    return {column.up, column.down, column.left, column.right};
}

// With only one side in `mode`: the column lies on the other side of `middle`.
bool IsOffSide(const Column& column, const Column& middle, int mode)
{
    const int sides = mode & (SearchMode::Left | SearchMode::Right);
    // With both sides or none in `mode` neither test holds, and a column straight above or below
    // `middle` is never off side.
    return (sides == SearchMode::Left && column.column > middle.column) ||
           (sides == SearchMode::Right && column.column < middle.column);
}

bool BlocksSight(const Column& column)
{
    const CDoor* door = GetOccupant<CDoor>(&column);
    return column.Has(ColumnFlag::Wall) || (door && !door->IsOpen());
}

bool IsSearched(const Column& column, const Column& target, bool passesLocks, int mode)
{
    // The target is tested like any other column, so one that cannot be entered is not found. The
    // start is not tested.
    return !IsOffSide(column, target, mode) &&
           !(mode & SearchMode::Walk && !CFieldMap::CanEnter(column, passesLocks)) &&
           !(mode & (SearchMode::Left | SearchMode::Right) && BlocksSight(column));
}

// From a column of the last search back to its start.
void WalkBack(Column* column, std::vector<Column*>& path)
{
    while (column->distance > 0)
    {
        const auto neighbours = GetNeighbours(*column);
        // Columns that were not reached have -1 and cannot match, as the wanted distance is at
        // least 0. From distance 2 this adds a column of 1 and then the start.
        const auto before = std::ranges::find_if(
            neighbours, [=](const Column* other) { return other && other->distance == column->distance - 1; });
        if (before == neighbours.end())
            return; // it was reached over a one-way link
        path.push_back(column = *before);
    }
}

int GetDirectionsTo(const Column& from, const Column& to)
{
    return (to.column < from.column ? Direction::Left : 0) | (to.column > from.column ? Direction::Right : 0) |
           (to.row < from.row ? Direction::Up : 0) | (to.row > from.row ? Direction::Down : 0);
}

void ForgetDistances(const std::vector<Column*>& columns)
{
    // -1 means not reached yet; the searches skip any column with 0 or more.
    for (Column* column : columns)
        column->distance = -1;
}

} // namespace

Column* CFieldMap::GetNeighbour(Column& column, int direction)
{
    const bool isOneDirection = direction == Direction::Left || direction == Direction::Right ||
                                direction == Direction::Up || direction == Direction::Down;
    return isOneDirection ? column.Neighbour(direction) : nullptr;
}

Column* CFieldMap::FindSideStep(Column& column, int direction)
{
    std::pair<int, Column*> sides[] = {{Direction::Left, &column}, {Direction::Right, &column}};
    for (int distance = 0; distance < kSideStepColumns; ++distance)
    {
        for (auto& [side, reached] : sides)
        {
            // Both sides move on by one column each round, so the nearer way wins, and the left
            // one on a tie. With a way up two columns to the right, the second round finds it and
            // returns the column next to the start.
            reached = reached && reached->Has(side) ? reached->Neighbour(side) : nullptr;
            if (reached && reached->Has(direction))
                return column.Neighbour(side);
        }
    }
    return nullptr;
}

bool CFieldMap::CanEnter(const Column& column, bool passesLocks)
{
    // Without the Obstacle flag neither wall nor door is looked at, so whatever blocks the way has
    // to set it.
    if (!column.Has(ColumnFlag::Obstacle))
        return true;
    const CDoor* door = GetOccupant<CDoor>(&column);
    return !column.Has(ColumnFlag::Wall) && (passesLocks || !door || !door->IsLocked());
}

int CFieldMap::FindPath(std::vector<Column*>* path, Column& target, Column* start, bool passesLocks,
                        bool isFirstStepOnly, int maxDistance, int mode) const
{
    // Without a start the target counts as reached, so callers get 0 here and not -1.
    if (!start || start == &target)
    {
        if (path)
            path->push_back(&target);
        return 0;
    }

    ForgetDistances(m_columns);
    start->distance = 0;
    // The limit is for the column that is left, not for the one that is entered: with maxDistance
    // 3 a target 4 steps away is still found.
    for (std::deque<Column*> queue{start}; !queue.empty() && queue.front()->distance <= maxDistance; queue.pop_front())
    {
        Column* const column = queue.front();
        for (Column* next : GetNeighbours(*column))
        {
            if (!next || next->distance >= 0 || !IsSearched(*next, target, passesLocks, mode))
                continue;
            next->distance = column->distance + 1;
            queue.push_back(next);
            if (next != &target)
                continue;
            if (path)
                path->push_back(column);
            if (path && !isFirstStepOnly)
                WalkBack(column, *path);
            return target.distance;
        }
    }
    return -1;
}

Column* CFieldMap::NextStepToward(int& distance, Column& from, Column& to, bool passesLocks) const
{
    std::vector<Column*> path;
    // Searching backwards makes the column before `from` the next step. For A, B, C in a row and a
    // way from A to C, the search starts at C, finds A over B, and gives B with distance 2. If
    // both are the same, the path holds that column itself.
    distance = FindPath(&path, from, &to, passesLocks, true, kAnyDistance, SearchMode::Walk);
    return path.empty() ? nullptr : path.front();
}

Column* CFieldMap::PickRandomColumn(Column& start, int searchLimit, int pickLimit, int directions) const
{
    ForgetDistances(m_columns);
    start.distance = 0;
    std::vector<Column*> candidates;
    for (std::deque<Column*> queue{&start}; !queue.empty(); queue.pop_front())
    {
        const Column& column = *queue.front();
        for (Column* next : GetNeighbours(column))
        {
            if (!next || next->distance >= 0 || !CanEnter(*next, false))
                continue;
            // Distance counts area changes here, not steps: the start's area costs 0 and the next
            // one 1. A column that is too dear keeps its -1, so a cheaper way may still reach it.
            const int cost = column.distance + (next->area != column.area ? 1 : 0);
            if (cost > searchLimit)
                continue;
            next->distance = cost;
            queue.push_back(next);
            // The start has distance 0 from the beginning and so never becomes a candidate.
            if (cost <= pickLimit && (directions == 0 || directions & GetDirectionsTo(start, *next)))
                candidates.push_back(next);
        }
    }
    return candidates.empty() ? nullptr : candidates[g_randomEngine() % candidates.size()];
}

int CFieldMap::CountAreaSteps(CArea& from, const CArea& to, int limit, std::vector<CUnit*>* units) const
{
    const auto countColumns = [](CArea& area) { return static_cast<int>(area.GetColumns().size()); };
    std::map<const CArea*, int> costs{{&from, countColumns(from)}};
    // An area found early in a round can pass on its own neighbours in that same round, so `limit`
    // does not strictly bound the number of areas crossed. The first cost found for an area stays.
    for (int round = 0; round < std::min<int>(limit, m_areas.size()); ++round)
        for (const CArea* area : m_areas)
            if (const auto known = costs.find(area); known != costs.end())
                for (CArea* next : area->GetNeighbours())
                    costs.try_emplace(next, known->second + countColumns(*next));

    for (CArea* area : m_areas)
        if (units && costs.contains(area))
            for (const Column& column : area->GetColumns())
                units->insert(units->end(), column.units.begin(), column.units.end());
    // Both ends are counted: from an area of 4 columns to a neighbour with 6 the result is 10.
    return costs.contains(&to) ? costs[&to] : -1;
}

// Beyond its own area a unit sees as many columns as `mode` is worth as a number, whatever its range.
bool CFieldMap::IsUnitInReach(CUnit& unit, const CUnit& target, int range, int mode) const
{
    Column& own = *unit.GetColumn();
    Column& other = *target.GetColumn();
    if (range <= 0 || IsOffSide(other, own, mode))
        return false;
    // Within one area only the columns between the two count; walls and doors are not asked about.
    if (own.area == other.area)
        return std::abs(own.column - other.column) <= range;
    if (!(unit.GetStatus().m_nFlags & FieldFlag::SeesOtherAreas))
        return false;

    const auto isNear = [&](Column& column) {
        return FindPath(nullptr, own, &column, false, true, mode, SearchMode::Walk) >= 0;
    };
    if (mode & (SearchMode::Left | SearchMode::Right) && unit.CanFollow())
    {
        std::vector<CUnit*> units;
        // Called for its list of units; the count is not used. A range shorter than a block gives
        // a limit of 0, which leaves just the units of the own area.
        CountAreaSteps(*own.area, *other.area, range / kColumnsOfBlock, &units);
        for (CUnit* candidate : units)
            if (candidate->CanLead() && !isNear(*candidate->GetColumn()))
                unit.JoinLeader(candidate);
    }
    return isNear(other);
}

} // namespace fieldmap
