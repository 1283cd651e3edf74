#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/unit/Unit.h"
#include "state/ControllerState.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

// Frames that the partner lets the leader walk ahead, by heroine.
constexpr int kPartnerDelays[] = {20, 15, 15, 10, 30, 20, 25, 12};
constexpr Point kPartnerOffset{20, -5}; // behind the leader

// At speed 1, for a column or a row.
constexpr int kSlowestStepFrames = 800;
constexpr int kHurriedSteps = 3; // a frame, in auto mode

int GetStepFrames(int way, int unit, int speed)
{
    return static_cast<int>(std::int64_t{std::abs(way)} * kSlowestStepFrames / unit / std::max(speed, 1));
}

bool IsFree(const Column& column)
{
    return !column.Has(ColumnFlag::Obstacle) && column.units.empty();
}

// The first one from `start` on, round the area.
Column* FindFreeColumn(CArea& area, std::size_t start)
{
    const std::span<Column> columns = area.GetColumns();
    for (std::size_t i = 0; i < columns.size(); ++i)
        if (Column& column = columns[(start + i) % columns.size()]; IsFree(column))
            return &column;
    return nullptr;
}

} // namespace

Point CUnit::GetStandingPoint(const Column& column) const
{
    const Point point = column.GetGroundPoint();
    if (!IsPartner())
        return point;
    return {point.x + (IsFacingRight() ? -kPartnerOffset.x : kPartnerOffset.x), point.y + kPartnerOffset.y};
}

void CUnit::PutOn(Column& column)
{
    m_pColumn = &column;
    m_lpStatus->m_place = column.GetPlace();
    if (!IsPartner())
        column.units.push_back(this);
    RefreshMiniMapCell(&column);

    const Point point = GetStandingPoint(column);
    m_nX = point.x;
    m_nY = point.y;
    m_isStepping = false;
}

void CUnit::LeaveColumn()
{
    std::erase(m_pColumn->units, this);
    RefreshMiniMapCell(m_pColumn);
}

// In the middle of a step.
void CUnit::MoveOver(Column& column)
{
    CArea& former = *GetArea();
    LeaveColumn();
    m_pColumn = &column;
    if (!IsPartner())
        column.units.push_back(this);
    RefreshMiniMapCell(&column);
    if (CheckUnitFlag() && column.area != &former)
        ChangeArea(former);
}

void CUnit::ChangeArea(CArea& former)
{
    HealParty(*this);
    EnterArea();
    former.Reveal(false);
    if (CGroupRoom* room = former.GetGroupRoom(); room && room != GetArea()->GetGroupRoom())
        room->SetLit(false, true);
}

void CUnit::EnterArea()
{
    CArea& area = *GetArea();
    const bool isNew = !area.IsRevealed();
    if (isNew)
        area.Reveal(true);
    area.MarkVisited();
    area.SetLit(true, true);
    for (const Column& column : area.GetColumns())
        RefreshMiniMapCell(&column);

    CGroupRoom* room = area.GetGroupRoom();
    if (room)
        room->SetLit(true, true);
    if (room && isNew && g_fieldMapManager)
        g_fieldMapManager->CheckRoomAmbush(*room);
}

void CUnit::OpenDoorAt(const Column& column, bool isAnimated)
{
    if (CDoor* door = GetOccupant<CDoor>(&column))
        door->Open(IsFacingRight(), isAnimated);
}

void CUnit::SetDestination(Column& column)
{
    if (m_lpStatus->IsOfParty())
        m_lpStep = &column;
    if (&column == (m_route.empty() ? m_pColumn : m_route.back()))
        return;
    m_route.push_back(&column);
    m_state = State::Walking;
}

void CUnit::SwapWith(CUnit& other)
{
    SetDestination(*other.m_pColumn);
    other.SetDestination(*m_pColumn);
}

void CUnit::PushOff()
{
    Column* free = FindFreeColumn(*GetArea(), m_pColumn - GetArea()->GetColumns().data() + 1);
    const std::vector<CArea*>& areas = m_map.GetAreas();
    const std::size_t own = std::ranges::find(areas, GetArea()) - areas.begin();
    for (std::size_t i = 1; !free && i < areas.size(); ++i)
        if (CArea& area = *areas[(own + i) % areas.size()]; area.HasMask(m_lpStatus->m_nAreaMask))
            free = FindFreeColumn(area, 0);
    if (!free)
        return;
    LeaveColumn();
    PutOn(*free);
    ClearRoute();
}

Column* CUnit::GetFrontColumn() const
{
    const int side = IsFacingRight() ? Direction::Right : Direction::Left;
    return m_pColumn->Has(side) ? m_pColumn->Neighbour(side) : nullptr;
}

void CUnit::ReturnToIdle()
{
    m_state = State::Idle;
    const int heroine = m_lpStatus->m_nEnemyNo;
    m_nStartDelay = IsPartner() && heroine >= 0 && heroine < std::ssize(kPartnerDelays) ? kPartnerDelays[heroine] : 0;
}

// False while it waits for its start.
bool CUnit::BeginStep()
{
    const Column& target = *m_route.front();
    FaceColumn(target);
    KeepMotion(Motion::Walk);
    if (m_nStartDelay > 0)
    {
        --m_nStartDelay;
        return false;
    }
    const Point to = GetStandingPoint(target);
    m_trackX.Start(CounterMode::Linear, GetStepFrames(to.x - m_nX, kColumnWidth, m_nSpeed), m_nX, to.x);
    m_trackY.Start(CounterMode::Linear, GetStepFrames(to.y - m_nY, kRowHeight, m_nSpeed), m_nY, to.y);
    OpenDoorAt(target, true);
    return true;
}

void CUnit::Walk()
{
    if (m_route.empty())
        return ReturnToIdle();
    if (!m_isStepping && !(m_isStepping = BeginStep()))
        return;

    for (CCounter* track : {&m_trackX, &m_trackY})
    {
        for (int step = g_nControllerState & ControllerState::Auto ? kHurriedSteps : 1; step > 0; --step)
            track->Increment();
        if (g_nSkipLevel == SkipLevel::Forced)
            track->Finish();
    }
    m_nX = m_trackX.GetValue();
    m_nY = m_trackY.GetValue();
    if (Column* below = m_map.GetColumn({m_nX / kColumnWidth, m_nY / kRowHeight}); below && below != m_pColumn)
        MoveOver(*below);
    if (CheckUnitFlag())
        CenterView(-1);
    if (m_trackX.IsAtEnd() && m_trackY.IsAtEnd())
        Arrive();
}

// Who is after somebody chooses anew at every column; a wanderer keeps its goal until it is there.
void CUnit::Arrive()
{
    m_isStepping = false;
    m_route.pop_front();
    if (CheckUnitFlag() && GetOccupant<CSavePoint>(m_pColumn))
        PlayFieldSe(FieldSe::SavePoint);
    if (!m_route.empty())
        return;

    const CUnit* const leader = g_fieldMapManager ? g_fieldMapManager->GetLeader() : nullptr;
    if (IsPassive() && !m_lpNext && leader)
        FaceColumn(*leader->m_pColumn); // whom it has made way for
    if (m_pColumn == m_lpNext && !IsBusyWithOthers())
        Rest(m_lpStatus->GetUnitType().RestTurns);
    if (m_pColumn == m_lpNext || IsBusyWithOthers())
        m_lpNext = nullptr;
    ReturnToIdle();
}

} // namespace fieldmap
