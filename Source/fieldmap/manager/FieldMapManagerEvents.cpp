/*
 * Decides what comes of the leader's steps and actions by comparing them with the scripts'
 * EVENTENTRY list. A match ends the field through EndField; a chest, a warp stone or a damage
 * floor switches m_pfnStep to a step of its own, which leads back to SeqField. Events fired
 * earlier wait in CFieldMapData, and ArrivalCheck pops them before it searches the list.
 * m_opTalkTarget, m_opSign and m_opTreasure carry the addressed object from one method to the
 * next. CheckEventPlaces only traces entries that the map cannot satisfy.
 */
#include "base/Format.h"
#include "battle/unit/Unit.h"
#include "engine/platform/Trace.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/manager/Treasure.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/Link.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "state/InputState.h"
#include "ui/Transitions.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <set>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

constexpr int kLeaveFadeTime = 50;

// Null without one.
template <class Test>
const EVENTENTRY* FindEventIf(Test test)
{
    // The first match in the order of the list wins, and the result points at the entry itself,
    // not at a copy.
    for (const auto& [order, entry] : CFieldMapData::GetInstance().GetEvents())
        if (test(entry))
            return &entry;
    return nullptr;
}

} // namespace

// Covers the events that follow from where the leader stands and whom or what she has addressed.
// Exits, collapses and defeats fall to the default; TakeExit, SeqDamageFloor and FireDefeatEvents
// look for those.
bool CFieldMapManager::IsEventSource(const EVENTENTRY& entry) const
{
    switch (entry.Kind)
    {
    case EventKind::InArea:
        return m_opPlayer && GetLeaderArea() == entry.Key;
    case EventKind::OnColumn:
        return m_opPlayer && m_opPlayer->GetColumn()->GetPlace() == GridPlace{entry.Key, entry.Key2};
    case EventKind::Talk:
        return m_opTalkTarget && m_opTalkTarget->GetStatus().m_nEnemyNo == entry.Key;
    case EventKind::Sign:
        return m_opSign && m_opSign->GetArea()->GetId() == entry.Key;
    default:
        return false;
    }
}

void CFieldMapManager::TraceMissing(const std::string& what) const
{
    const FIELDMAPINFO* info = GetFieldTables().maps.Find(m_nMapNo);
    Trace("%s has no %s", info ? info->MapFile.c_str() : "the floor", what.c_str());
}

void CFieldMapManager::CheckPlace(GridPlace place, const std::string& whose) const
{
    if (m_opFieldMap && !m_opFieldMap->GetColumn(place))
        TraceMissing(Format("column %d in row %d for %s", place.column, place.row, whose.c_str()));
}

// Scripts wait for the usual exits on each map; one without any is left in another way.
void CFieldMapManager::CheckEventPlaces() const
{
    std::set<int> exits;
    for (const Column* column : m_opFieldMap->GetColumns())
        for (const CLink* link : column->links)
            if (link->IsExit())
                exits.insert(link->GetExitId());
    // With exit links 1 and 2, an event for exit 5 is traced, while one for the relay points' exit
    // passes because its id is added here. Without exit links the set stays empty and no exit is
    // traced.
    if (!exits.empty())
        exits.insert(CRelayPoint::kExitId);

    for (const auto& [order, entry] : CFieldMapData::GetInstance().GetEvents())
    {
        const std::string event = Format("event %d", entry.EventId);
        const bool isOfArea = entry.Kind == EventKind::InArea || entry.Kind == EventKind::Sign;
        if (isOfArea && !m_opFieldMap->FindArea(entry.Key))
            TraceMissing(Format("area %d for %s", entry.Key, event.c_str()));
        else if (entry.Kind == EventKind::Exit && !exits.empty() && !exits.contains(entry.Key))
            TraceMissing(Format("exit %d for %s", entry.Key, event.c_str()));
        else if (entry.Kind == EventKind::OnColumn)
            CheckPlace({entry.Key, entry.Key2}, event);
    }
}

// False when there is nothing to do here.
bool CFieldMapManager::Interact()
{
    // What lies on the leader's own column comes first, then an enemy on it, then the column in
    // front.
    Column& column = *m_opPlayer->GetColumn();
    if (UseOccupant(column))
        return true;
    const auto enemy = std::ranges::find_if(
        column.units, [](const CUnit* unit) { return !unit->CheckUnitFlag() && !unit->IsPassive(); });
    if (enemy == column.units.end())
        return AddressFront();
    StartEncounter(**enemy);
    return true;
}

bool CFieldMapManager::UseOccupant(Column& column)
{
    if (CTreasure* treasure = GetOccupant<CTreasure>(&column); treasure && !treasure->IsOpened())
    {
        m_opTreasure = treasure;
        treasure->Open();
        m_opPlayer->PlayPickUpMotion();
        m_pfnStep = &CFieldMapManager::SeqItemGet;
        return true;
    }
    // The hint does not count as use. The method goes on to relay points and signs, and a false
    // result sends Interact on to enemies and the front column.
    if (GetOccupant<CSavePoint>(&column))
        ShowInfoMessage(m_nMapNo == FieldMapNo::Random ? "ここでは、メニューからアイテム倉庫をひらけます"
                                                       : "ここでは、メニューからセーブできます");
    CRelayPoint* relay = GetOccupant<CRelayPoint>(&column);
    return relay ? UseRelayPoint(*relay) : ReadSign(column);
}

// Puts a warp stone on it, or takes that back.
bool CFieldMapManager::UseRelayPoint(CRelayPoint& point)
{
    CFieldMapData& data = CFieldMapData::GetInstance();
    // The position in m_relayPoints is the number under which the stone is stored, so the third
    // point has number 2. Another order of the list would tie stored stones to other points.
    const int number =
        std::ranges::find(m_relayPoints, &point, &TObjectPointer<CRelayPoint>::Get) - m_relayPoints.begin();
    if (point.GetState() == CRelayPoint::State::Empty)
    {
        data.AddRelayStone(m_nMapNo, number);
        PlayFieldSe(FieldSe::PutWarpStone);
        point.Activate(false);
        return true;
    }
    // Only a placed stone that the data can give up is taken back; otherwise false lets Interact
    // look further.
    if (point.GetState() != CRelayPoint::State::Placed || !data.RemoveRelayStone(m_nMapNo, number))
        return false;
    PlayFieldSe(FieldSe::TakeWarpStone);
    point.Deactivate();
    return true;
}

bool CFieldMapManager::ReadSign(const Column& column)
{
    CSign* sign = GetOccupant<CSign>(&column);
    if (!sign)
        return false;
    // Must be set before ArrivalCheck, where IsEventSource reads it. The argument false says that
    // no step was taken, so a damage floor does not hurt her again. True as the result means that
    // a sign was there, not that a script answered.
    m_opSign = sign;
    ArrivalCheck(false);
    return true;
}

bool CFieldMapManager::AddressFront()
{
    const Column* front = m_opPlayer->GetFrontColumn();
    if (!front)
        return false;
    if (front->units.empty() && front->Has(ColumnFlag::Wall))
        return Refuse("岩で通れません。まわり道をしてください");
    if (front->units.empty())
        return ReadSign(*front);
    if (front->area != m_opPlayer->GetArea())
        return false;

    // The checks above leave at least one unit here, in the leader's own area; only the first is
    // addressed.
    CUnit& unit = *front->units.front();
    if (!unit.IsPassive())
    {
        StartEncounter(unit);
        return true;
    }
    m_opTalkTarget = &unit;
    unit.FaceColumn(*m_opPlayer->GetColumn());
    ArrivalCheck(false);
    return true;
}

bool CFieldMapManager::EndAtScriptEvent()
{
    const EVENTENTRY* entry = FindEventIf([this](const EVENTENTRY& each) { return IsEventSource(each); });
    if (entry)
        EndField(entry->EventId);
    return entry;
}

// What has fired already, then the scripts' events, then what lies on the column.
void CFieldMapManager::ArrivalCheck(bool isRealStep)
{
    // A result that is already set is kept, and nothing more is looked at.
    if (m_nResultEvent != FieldResult::None)
        return;
    CFieldMapData& data = CFieldMapData::GetInstance();
    // One fired event is delivered per call; a negative number means that none is waiting.
    if (const int fired = data.PopFiredEvent(); fired >= 0)
        return EndField(fired);
    if (EndAtScriptEvent())
        return;

    const Column* column = m_opPlayer->GetColumn();
    if (CWarpStone* stone = GetOccupant<CWarpStone>(column))
    {
        // The key that brought her here may still be down. While latched it does not close the
        // find; SeqItemGet lifts the latch once no direction is held.
        m_isDirectionLatched = true;
        data.TakeWarpStone(m_nMapNo, column->area->GetId());
        // With no chest set, SeqItemGet skips the payment; the stone has already been taken above.
        m_opTreasure = nullptr;
        stone->Release();
        RefreshMiniMapCell(column);
        m_opPlayer->PlayPickUpMotion();
        m_pfnStep = &CFieldMapManager::SeqItemGet;
    }
    else if (CDamageFloor* floor = GetOccupant<CDamageFloor>(column);
             floor && isRealStep && !g_battleStatus.HasCurrentSkillEffect(-1, FieldSkill::SafeSteps))
    {
        floor->Trigger();
        m_opPlayer->TakeFloorDamage();
        m_pfnStep = &CFieldMapManager::SeqDamageFloor;
    }
}

// The enemies look for the leader. True when a named one in her area has ended the field.
bool CFieldMapManager::SightingCheck()
{
    CFieldMapData& data = CFieldMapData::GetInstance();
    bool hasFired = false;
    for (CUnit* enemy : GetEnemies())
    {
        // Comes before the filter, so ordinary enemies and those in other areas look around too.
        enemy->LookAround(*m_opPlayer);
        const int unique = enemy->GetStatus().GetUniqueUnit();
        if (unique < 0 || enemy->GetArea() != m_opPlayer->GetArea())
            continue;
        for (const auto& [order, entry] : data.GetSightings())
        {
            if (entry.Key != unique)
                continue;
            data.FireEvent(entry.EventId);
            hasFired = true;
        }
    }
    for (const TObjectPointer<CRelayPoint>& point : m_relayPoints)
        if (point)
            point->RefreshStandMark();

    // An earlier result wins over the sighting: it is handed to EndField again, and the fired
    // event is not popped.
    if (hasFired)
        EndField(m_nResultEvent == FieldResult::None ? data.PopFiredEvent() : m_nResultEvent);
    return hasFired;
}

// True when an enemy has caught the leader.
bool CFieldMapManager::ContactCheck()
{
    const Column& column = *m_opPlayer->GetColumn();
    // Comes before the search for enemies, so the place is recorded even when a fight starts at
    // once.
    if (GetOccupant<CRelayPoint>(&column))
    {
        g_battleStatus.column = column.column;
        g_battleStatus.row = column.row;
    }
    m_battleList.clear();
    for (CUnit* enemy : GetEnemies())
    {
        if (enemy->GetColumn() != &column || !enemy->IsHostile())
            continue;
        // One enemy is enough; JoinsBattle finds the others when the countdown is over.
        StartEncounter(*enemy);
        return true;
    }
    return false;
}

// True when there is an exit that way, whether a script waits for it or not.
bool CFieldMapManager::TryExitLink(const Column& column, int direction)
{
    const auto exit = std::ranges::find_if(column.links, [&](const CLink* link) {
        return link->IsExit() && link->DirectionFrom(*column.area) == direction;
    });
    if (exit != column.links.end())
        TakeExit((*exit)->GetExitId());
    return exit != column.links.end();
}

bool CFieldMapManager::TakeExit(int exitId)
{
    const EVENTENTRY* entry =
        FindEventIf([=](const EVENTENTRY& each) { return each.Kind == EventKind::Exit && each.Key == exitId; });
    if (entry)
        EndField(entry->EventId);
    return entry != nullptr;
}

void CFieldMapManager::LeaveRandomMap()
{
    PlayFieldSe(FieldSe::WarpOut);
    for (CUnit* member : {GetLeader(), GetPartner()})
        if (member)
            member->FadeOut();
    const Point center = GetScreenCenter();
    StartFadeType2(kLeaveFadeTime, 0, 100, 100, center.x, center.y, false);
    EndField(FieldResult::FloorLeft);
}

// She bends down, the chest pays, and she holds the find up until the player goes on.
void CFieldMapManager::SeqItemGet()
{
    const InputState& input = g_inputState;
    if (!input.IsHeld(InputBit::Directions))
        m_isDirectionLatched = false;
    if (m_opPlayer->IsReaching())
        return;
    // Pays once: the pointer is cleared and the call ends, so later calls reach the waiting part
    // below.
    if (m_opTreasure)
    {
        PayTreasure(m_nMapNo, m_opTreasure->GetValue());
        m_opTreasure->MarkEmpty();
        m_opTreasure = nullptr;
        return;
    }

    const bool goesOn = input.IsTriggered(InputBit::Decide | InputBit::Cancel) || input.LeftClick() ||
                        input.RightClick() || input.MiddleClick() ||
                        (input.IsHeld(InputBit::Directions) && !m_isDirectionLatched);
    // A press before the motion has ended is not remembered, but a direction still held at its end
    // counts.
    if (!m_opPlayer->HasMotionEnded() || !goesOn)
        return;
    m_opPlayer->ReturnToIdle();
    m_pfnStep = &CFieldMapManager::SeqPopupClose;
}

void CFieldMapManager::SeqPopupClose()
{
    CPopupEffectManager::GetInstance().CloseGetItem();
    m_pfnStep = &CFieldMapManager::SeqField;
}

void CFieldMapManager::SeqDamageFloor()
{
    if (m_opPlayer->IsHurt())
        return;
    // The global CUnit is the battle's record and carries the HP, unlike the CUnit of this
    // namespace.
    const ::CUnit* record = m_opPlayer->FindBattleRecord();
    const EVENTENTRY* entry = FindEventIf([](const EVENTENTRY& each) { return each.Kind == EventKind::Collapse; });
    // The field ends only when the leader has no HP left and a Collapse event exists. Without such
    // an event it goes on, even at 0 HP.
    if (record && record->GetHp() < 1 && entry)
        EndField(entry->EventId);
    else
        m_pfnStep = &CFieldMapManager::SeqField;
}

} // namespace fieldmap
