/*
 * Creates, replaces, finds and removes the units that stand on the field. Each is built from a
 * status, and the two party members also use a battle record under the same id. ChangeLeader and
 * ChangePartner replace a member who no longer matches the chosen heroine by dropping the old
 * status and placing a new one under the old id. Enemies enter by AddUnit; pointers in m_enemies
 * may turn empty, so other methods read the list through GetEnemies or GetAllUnits.
 */
#include "base/Format.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/script/ScriptManager.h"
#include "battle/script/ScriptMeka.h"
#include "battle/stage/Team.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/Link.h"
#include "fieldmap/object/Things.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

constexpr int kJoiningPartnerId = 319; // of one whom no script has placed

// The record that the battles of the field are fought with; null outside battle play.
::CUnit* ProvideBattleRecord(int id, int charNo)
{
    CScriptManager* scripts = GetScriptManager();
    // An existing record is returned as it is, whatever charNo says; SetPlayer deals with a
    // different character itself. Before a new one is added, script units with the same id are
    // deleted, so that the id stays unique.
    if (scripts && !CBattleCommon::FindUnit(id))
    {
        scripts->m_units.DeleteIf([=](const CScriptMeka& unit) { return unit.GetId() == id; });
        scripts->m_units.Add(std::make_unique<CScriptMeka>(id, Side::Player, -1, charNo, ::CUnit::kRelativeTension));
    }
    return CBattleCommon::FindUnit(id);
}

UnitStatusPointer AddPartyStatus(int mapNo, UnitKind kind, int unitId, GridPlace place)
{
    const UnitStatusPointer status =
        CFieldMapData::GetInstance().AddUnitStatus(mapNo, -1, kind, GetPartyHeroine(kind), -1, place, 0);
    // The caller's id is written over whatever the new status holds, since FindUnit and the battle
    // record go by it.
    if (status)
        status->m_nId = unitId;
    return status;
}

} // namespace

CUnit* CFieldMapManager::GetLeader() const
{
    return m_opPlayer.Get();
}

CUnit* CFieldMapManager::GetPartner() const
{
    return m_opPartner.Get();
}

int CFieldMapManager::GetLeaderArea() const
{
    return m_opPlayer ? m_opPlayer->GetArea()->GetId() : -1;
}

int CFieldMapManager::GetLeaderOffset() const
{
    // Counted from the area's own place: column 14 in an area placed at 12 gives 2. Without a
    // leader the answer is 0 as well.
    return m_opPlayer ? m_opPlayer->GetColumn()->column - m_opPlayer->GetArea()->GetPlace().column : 0;
}

bool CFieldMapManager::IsLeaderOnSavePoint() const
{
    return m_opPlayer && GetOccupant<CSavePoint>(m_opPlayer->GetColumn());
}

CUnit* CFieldMapManager::CreateUnit(const UnitStatusPointer& status)
{
    return status && m_opFieldMap && !m_opFieldMap->GetColumns().empty()
               ? MakeChild<CUnit>(*this, *m_opFieldMap, status)
               : nullptr;
}

void CFieldMapManager::PlaceLeader(int unitId, GridPlace place, bool keepsPlace)
{
    if (!m_opFieldMap)
        return;
    // unitId matters only for a new leader. One already there is moved, and a place without a
    // column leaves her where she is.
    if (!m_opPlayer)
    {
        // On a random floor a new leader begins at the map's start and place is ignored, unless
        // keepsPlace is set.
        const bool startsFloor = m_nMapNo == FieldMapNo::Random && !keepsPlace;
        SetPlayer(AddPartyStatus(m_nMapNo, UnitKind::Leader, unitId, startsFloor ? m_opFieldMap->GetStart() : place));
    }
    else if (Column* column = m_opFieldMap->GetColumn(place))
        WarpParty(*column);
}

void CFieldMapManager::WarpParty(Column& column)
{
    // The old area must go dark before the warp, while GetArea still answers with it.
    m_opPlayer->GetArea()->SetLit(false, true);
    m_opPlayer->WarpTo(column);
    m_opPlayer->LieDown();
    column.area->SetLit(true, true);
    if (m_opPartner)
        m_opPartner->WarpTo(column);
    m_opPlayer->CenterView(0);
    // A sighting that has ended the field rules out an encounter.
    if (!SightingCheck())
        ContactCheck();
}

void CFieldMapManager::SetPlayer(const UnitStatusPointer& status)
{
    if (!status)
        return;
    if (m_opPlayer)
        m_opPlayer->Release();
    m_opPlayer = CreateUnit(status);
    if (!m_opPlayer)
        return;

    // ProvideBattleRecord keeps an old record, so one of another character is changed here, before
    // RefreshLeader applies it.
    if (::CUnit* record = ProvideBattleRecord(status->m_nId, g_leaderCharNo);
        record && g_leaderCharNo >= 0 && record->GetMekaGroupNo() != g_leaderCharNo)
        ChangePlayer(*record, g_leaderCharNo);
    RefreshLeader();
    // Negative means that no place is recorded yet. ContactCheck writes later ones at relay
    // points.
    if (g_battleStatus.column < 0)
    {
        g_battleStatus.column = status->m_place.column;
        g_battleStatus.row = status->m_place.row;
    }
    m_opPlayer->CenterView(0);
    ApplyFieldSkills();
}

// Menus, scripts and fights may have changed her.
void CFieldMapManager::RefreshLeader()
{
    ::CUnit* record = m_opPlayer->FindBattleRecord();
    if (!record)
        return;
    record->ApplyAsLeader(0);
    TakeHp(*record);
    // The number indexes the heroines, so it is checked first. A force of -1 becomes 0, one of 3
    // stays 3.
    if (IsHeroine(record->m_nHeroine))
        record->SetForce(std::max(g_battleStatus.heroines[record->m_nHeroine].assignment.force, 0));
}

void CFieldMapManager::ApplyFieldSkills()
{
    const bool maps = g_battleStatus.HasCurrentSkillEffect(-1, FieldSkill::Mapping);
    const bool hears = g_battleStatus.HasCurrentSkillEffect(-1, FieldSkill::HearsSecrets);
    for (const Column* column : m_opFieldMap->GetColumns())
    {
        if (maps && !column->area->IsSecret())
            m_opMiniMap->QueueCell(*column, true);
        for (CLink* link : column->links)
            if (hears)
                link->StartHint();
    }
}

void CFieldMapManager::SetPartner(int unitId)
{
    // This cannot loop: ChangePartner calls back only with g_partnerCharNo at 0 or above, and this
    // branch needs it below 0.
    if (g_partnerCharNo < 0)
        ChangePartner();
    else if (m_opPlayer)
    {
        const UnitStatusPointer status =
            AddPartyStatus(m_nMapNo, UnitKind::Partner, unitId, m_opPlayer->GetColumn()->GetPlace());
        if (status)
            status->m_nFacing = m_opPlayer->IsFacingRight();
        SetPartner(status);
    }
}

void CFieldMapManager::SetPartner(const UnitStatusPointer& status)
{
    if (!status)
        return;
    if (g_partnerCharNo < 0)
        return CFieldMapData::GetInstance().RemovePartyStatus(UnitKind::Partner);
    if (m_opPartner)
        m_opPartner->Release();
    m_opPartner = CreateUnit(status);
    ProvideBattleRecord(status->m_nId, g_partnerCharNo);
}

void CFieldMapManager::ChangeLeader()
{
    const int heroine = GetPartyHeroine(UnitKind::Leader);
    // For a party member m_nEnemyNo is compared with the heroine's number; if it already fits,
    // nothing is rebuilt.
    if (!m_opPlayer || !IsHeroine(heroine) || m_opPlayer->GetStatus().m_nEnemyNo == heroine)
        return;
    // Id and place are read while the old status still exists. The new leader takes over both, and
    // the argument true keeps her from being sent to the start of a random floor.
    const int id = m_opPlayer->GetStatus().m_nId;
    const GridPlace place = m_opPlayer->GetColumn()->GetPlace();
    CFieldMapData::GetInstance().RemoveUnitStatus(m_nMapNo, id);
    PlaceLeader(id, place, true);
    if (m_opGaugeManager)
        m_opGaugeManager->RefreshMainGauge(); // for her face
}

void CFieldMapManager::ChangePartner()
{
    if (m_opPartner && m_opPartner->GetStatus().m_nEnemyNo == GetPartyHeroine(UnitKind::Partner))
        return;
    // Read before RemovePartyStatus, so that a new partner keeps the old one's id.
    const int id = m_opPartner ? m_opPartner->GetStatus().m_nId : kJoiningPartnerId;
    CFieldMapData::GetInstance().RemovePartyStatus(UnitKind::Partner);
    if (g_partnerCharNo >= 0)
        SetPartner(id);
}

// A game that is being restored into the field still needs their records.
void CFieldMapManager::ReleaseParty()
{
    if (g_nCurrentAction == CurrentAction::IntoField)
        return;
    for (const TObjectPointer<CUnit>& unit : {m_opPartner, m_opPlayer})
        if (unit)
            CFieldMapData::GetInstance().RemoveUnitStatus(m_nMapNo, unit->GetStatus().m_nId);
}

void CFieldMapManager::AddUnit(const UnitStatusPointer& status)
{
    // Removed units leave empty pointers in the list, and they are dropped here before a new one
    // is added.
    std::erase(m_enemies, TObjectPointer<CUnit>());
    // A default GridPlace means that none was given, so there is nothing to check. A place without
    // a column is only traced; the unit is still requested from CreateUnit.
    if (status && status->m_place != GridPlace())
        CheckPlace(status->m_place, Format("enemy %d", status->m_nEnemyNo));
    if (CUnit* unit = status && status->GetUnitInfo() ? CreateUnit(status) : nullptr)
        m_enemies.push_back(unit);
}

void CFieldMapManager::RemoveUnit(CUnit& unit)
{
    // The entry in m_enemies is not erased here. The loops that call this run over vectors of
    // their own, so the release does not disturb them.
    unit.Release();
}

void CFieldMapManager::RemoveHostileUnits()
{
    for (CUnit* enemy : GetEnemies())
        if (!enemy->IsPassive())
            RemoveUnit(*enemy);
}

void CFieldMapManager::RemoveAllUnits()
{
    for (CUnit* unit : GetAllUnits())
        RemoveUnit(*unit);
}

std::vector<CUnit*> CFieldMapManager::GetEnemies() const
{
    std::vector<CUnit*> enemies;
    for (const TObjectPointer<CUnit>& enemy : m_enemies)
        if (enemy)
            enemies.push_back(enemy.Get());
    return enemies;
}

// The party first.
std::vector<CUnit*> CFieldMapManager::GetAllUnits() const
{
    std::vector<CUnit*> units = GetEnemies();
    // Each goes to the front, so the partner is inserted first and the leader last: with enemies A
    // and B the result is leader, partner, A, B.
    for (CUnit* member : {GetPartner(), GetLeader()})
        if (member)
            units.insert(units.begin(), member);
    return units;
}

CUnit* CFieldMapManager::FindUnit(int id) const
{
    const std::vector<CUnit*> units = GetAllUnits();
    const auto found = std::ranges::find(units, id, [](const CUnit* unit) { return unit->GetStatus().m_nId; });
    return found == units.end() ? nullptr : *found;
}

void CFieldMapManager::SetUnitFacing(int id, int degrees)
{
    // There are only two facings: 90 degrees gives false, 180 and 270 give true.
    if (CUnit* unit = FindUnit(id))
        unit->SetFacing(degrees >= 180);
}

void CFieldMapManager::RefreshLevelLabels() const
{
    for (CUnit* enemy : GetEnemies())
        enemy->RefreshLevelLabel();
}

void CFieldMapManager::StoreUnitStates() const
{
    if (!m_opFieldMap)
        return;
    // Cleared first so that units which are gone leave no old state behind.
    g_stateMap.m_mapChild[key::FieldUnits].Clear();
    for (const CUnit* unit : GetAllUnits())
        unit->StoreState();
    for (CArea* area : m_opFieldMap->GetAreas())
        area->StoreLight();
}

void CFieldMapManager::RestoreUnitStates()
{
    if (!m_opFieldMap)
        return;
    // Only units and areas that exist already get their state back, so they must be created before
    // this runs.
    for (CUnit* unit : GetAllUnits())
        unit->RestoreState();
    for (CArea* area : m_opFieldMap->GetAreas())
        area->RestoreLight();
}

} // namespace fieldmap
