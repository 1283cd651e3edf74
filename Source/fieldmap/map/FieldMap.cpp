/*
 * Turns a plan of plain values into the walk graph of a field map, and draws its floor. Build
 * makes the areas first, because they bring the columns that fill the grid, and links find their
 * ends only through that grid. Edges and group rooms follow, and the revealed areas are shown
 * last, when the graph is complete. The grid and the lists hold bare pointers into the areas.
 */
#include "fieldmap/map/FieldMap.h"

#include "fieldmap/map/Area.h"
#include "fieldmap/map/Edge.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Link.h"
#include "fieldmap/state/FieldMapData.h"
#include "state/BattleScene.h"
#include "ui/ScreenAccess.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

// Works one way only; a two-way link needs a second call with the ends swapped. With direction 0
// the link and the areas are still joined, but no step between the columns is made.
void Connect(Column& from, Column& to, int direction, CLink* link)
{
    from.links.push_back(link);
    from.area->AddNeighbour(*to.area);
    if (direction == 0)
        return;
    from.Neighbour(direction) = &to;
    from.flags |= direction;
}

} // namespace

CFieldMap::CFieldMap()
{
    m_nLayer = Layer::Scene;
    m_nPriority = DrawPriority::FieldFloor;
    m_nId = FieldMapNo::None;
    m_scrollRate = {0, 0}; // the cache scrolls by itself
}

bool CFieldMap::Load(int mapNo)
{
    std::optional<FieldMapFile> plan = ReadFieldMapFile(mapNo);
    if (plan)
        Build(mapNo, std::move(*plan));
    return plan.has_value();
}

void CFieldMap::Build(int mapNo, FieldMapFile plan)
{
    // Must come first, since the helpers below read sizes and records from m_plan.
    m_plan = std::move(plan);
    m_nId = mapNo;
    m_nWidth = m_plan.width * kCellSize;
    m_nHeight = m_plan.height * kCellSize;
    m_grid.assign(m_plan.GetColumnCount() * m_plan.GetRowCount(), nullptr);
    CFieldMapData::GetInstance().InitMapState(mapNo, m_plan);

    for (const FieldMapFile::Area& area : m_plan.areas)
        AddArea(area);
    for (const FieldMapFile::Link& link : m_plan.links)
        link.exitId >= 0 ? AddExitLink(link) : AddLink(link);
    MakeChild<CEdge>(*this, m_plan);
    JoinGroupRooms();

    for (CArea* area : m_areas)
        if (area->IsRevealed())
            area->Reveal(false);
}

void CFieldMap::AddArea(const FieldMapFile::Area& record)
{
    // Keeps the grid index below in range, also for plans that did not come through
    // FieldMapFile::Read.
    if (!m_plan.Fits(record))
        return;
    // Areas of the same id share their state.
    const CArea* first = FindArea(record.id);
    // Ids 5, 7, 5, 9 get the indexes 0, 1, 0, 3: a shared id still takes a place in m_areas, so
    // indexes can have gaps.
    const int stateIndex = first ? first->GetStateIndex() : static_cast<int>(m_areas.size());
    CArea* area = MakeChild<CArea>(*this, *this, record, stateIndex);
    m_areas.push_back(area);
    m_areasById.emplace(record.id, area);
    for (Column& column : area->GetColumns())
    {
        // Where areas overlap, the later one takes the grid place, but both columns stay in
        // m_columns.
        m_grid[column.row * m_plan.GetColumnCount() + column.column] = &column;
        m_columns.push_back(&column);
    }
    if (record.group >= 0)
        GetGroupRoom(record.group).AddArea(*area);
}

void CFieldMap::AddLink(FieldMapFile::Link record)
{
    Column* from = GetColumn(record.from);
    Column* to = GetColumn(record.to);
    if (!from || !to)
        return;
    CLink* link = MakeChild<CLink>(*this, record, *from, to);
    const int direction = GetDirection(record.from, record.to);
    Connect(*from, *to, direction, link);
    if (!record.isOneWay)
        Connect(*to, *from, GetOpposite(direction), link);
}

void CFieldMap::AddExitLink(FieldMapFile::Link record)
{
    // Either end may be the one off the map; the swap puts the one with a column into `from`.
    if (!GetColumn(record.from))
        std::swap(record.from, record.to);
    Column* owner = GetColumn(record.from);
    if (!owner)
        return;
    owner->links.push_back(MakeChild<CLink>(*this, record, *owner, nullptr));
    // No neighbour is set, so a direction flag alone does not prove that there is a column that
    // way.
    owner->flags |= GetDirection(record.from, record.to);
}

CGroupRoom& CFieldMap::GetGroupRoom(int number)
{
    CGroupRoom*& room = m_groupRooms[number];
    if (!room)
        room = MakeChild<CGroupRoom>(*this);
    return *room;
}

void CFieldMap::JoinGroupRooms()
{
    for (int number = 0; number < std::ssize(m_plan.groupRooms); ++number)
        for (const int id : m_plan.groupRooms[number])
            for (auto [area, end] = m_areasById.equal_range(id); area != end; ++area)
                GetGroupRoom(number).AddArea(*area->second);
}

Column* CFieldMap::GetColumn(GridPlace place) const
{
    const int columns = m_plan.GetColumnCount();
    const bool isInside =
        place.column >= 0 && place.column < columns && place.row >= 0 && place.row < m_plan.GetRowCount();
    return isInside ? m_grid[place.row * columns + place.column] : nullptr;
}

CArea* CFieldMap::FindArea(int id) const
{
    // lower_bound gives the area that was added first, which a multimap's find does not promise.
    const auto first = m_areasById.lower_bound(id);
    return first == m_areasById.end() || first->first != id ? nullptr : first->second;
}

// A map that is smaller than the screen stands in its upper left corner.
Point CFieldMap::ClampScroll(Point scroll) const
{
    const Point half = GetScreenCenter();
    // The outer max wins on a small map: with half.x 320 and a width of 500 the result is 320, not
    // 180.
    return {std::max(std::min(scroll.x, m_nWidth - half.x), half.x),
            std::max(std::min(scroll.y, m_nHeight - half.y), half.y)};
}

void CFieldMap::Draw(CSurface& target, int x, int y)
{
    if (HasAnyScriptObject() || IsFieldCovered())
        return;
    m_nX = GetScrollXClamped(true);
    m_nY = GetScrollYClamped(true);
    const Point center = GetScreenCenter();
    m_floor.Draw(target, m_plan, {m_nX, m_nY}, {center.x + x, center.y + y});
}

} // namespace fieldmap
