/*
 * Turns an encounter on the field into a fight and gives back afterwards what it took. The
 * constructor chooses the map, creates the leader and the partner, places the near enemies and
 * hands the distant ones to the encounter manager as late arrivals; then the fight begins and its
 * end conditions are set. Groups and records are noted in lists as they are taken, and Release
 * works through these. The list of late enemies runs parallel to the encounters of the manager, so
 * both are filled and cleared together.
 */
#include "fieldmap/battle/FieldMapBattle.h"

#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/EncountManager.h"
#include "battle/rule/MapChange.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/BattleAssets.h"
#include "battle/stage/DiraviGroups.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/UnitStatus.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaLoader.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

constexpr int kLookingLeft = 90;
constexpr int kLookingRight = 270;

// From the middle of the map.
constexpr int kLeaderPlace = -200;
constexpr int kPartnerPlace = -300;
constexpr int kEnemyPitch = 200;
constexpr int kRightMargin = 100;

constexpr int kFramesOfColumn = 60; // that a late enemy needs
constexpr int kCrowd = 12;          // it waits while more are fighting
constexpr int kAny = -999;
constexpr int kEndDelay = 60;

constexpr std::uint32_t kSpecialEffect = 0x80000000;

// Only the kinds Blue and Special are marked; a unique enemy of another kind keeps its ordinary
// look and flags.
void MarkAsNamed(::CUnit& record, const UNIQUEUNITINFO& unique)
{
    if (unique.UniqueKind != UNIQUEUNITINFO::Kind::Blue && unique.UniqueKind != UNIQUEUNITINFO::Kind::Special)
        return;
    const bool isBlue = unique.UniqueKind == UNIQUEUNITINFO::Kind::Blue;
    record.m_nEffects |= isBlue ? std::uint32_t{UnitEffect::Any} : kSpecialEffect;
    record.m_nFlags |= UnitFlag::Elite;
    record.m_blink = {.color = isBlue ? 0x0080FFu : 0xFFFFFFu, .period = 8, .phase = 0, .low = 0, .high = 256};
}

} // namespace

const BattleModeRow g_fieldMapBattleMode{
    BattleMode::FieldMap, [](int) -> std::unique_ptr<CBattleManager> { return std::make_unique<CFieldMapBattle>(); }};

CFieldMapBattle::CFieldMapBattle()
{
    CFieldMapManager* field = g_fieldMapManager.Get();
    if (field && field->GetBattleList().empty())
        field->RebuildBattleList(); // the game was loaded between the meeting and the fight
    if (field)
        field->SelectBattleMap();
    // Without a field manager, or when its choice brought no map, the fight takes place on map 0.
    if (!m_opMap)
        ChangeMap(0, {.showsLoading = true, .setsMapFlag = true});
    ChooseStatisticsTarget(PartyConfig::MainBattles);
    CBattleCommon::ApplyEquipmentSet(0);
    CBattleCommon::RenewWeapon(0, true);

    // On a map 2000 wide the middle is 1000: the leader stands at 800, the partner at 700 and the
    // first enemy at 1200.
    const int middle = m_opMap ? m_opMap->m_nWidth / 2 : 0;
    if (CMeka* leader = SpawnPlayer(field ? field->GetLeader() : nullptr, 0, middle + kLeaderPlace))
    {
        leader->GetRecord().m_nFlags |= UnitFlag::Transient;
        if (leader->m_model.unit)
            LoadDiraviUnitGroup(leader->m_model.unit->GetFileName());
    }
    SpawnPlayer(field ? field->GetPartner() : nullptr, 1, middle + kPartnerPlace);
    // Must come before the enemies are added: the first encounter has to get index 0, as its
    // figure does in m_encounterMap.
    m_lpEncountManager->Clear();
    if (field)
        SpawnEnemies(middle + kEnemyPitch);
    BeginFight();
    AddConditions();
}

// Gives null when the figure, its battle record or the character number is missing; the fight is
// then set up without this unit. A record that was found also proves that `figure` is not null,
// which the partner's branch relies on.
CMeka* CFieldMapBattle::SpawnPlayer(const CUnit* figure, int player, int x)
{
    ::CUnit* record = figure ? figure->FindBattleRecord() : nullptr;
    const int charNo = player == 0 ? g_leaderCharNo : g_partnerCharNo;
    if (!record || charNo < 0)
        return nullptr;
    const MekaAssets assets{MekaAssets::kAllMotions, MekaAssets::kFirst,
                            player == 0 ? MekaAssets::kEquipment : MekaAssets::kAsPartner};
    m_lpScriptManager->RequestUnitGroup(charNo, assets);
    // The live unit is created further down in this same call, so its data cannot be left to
    // arrive later.
    m_lpMekaLoader->LoadNow(charNo);
    // Noted before the unit exists, so that Release gives the group back even if the creation
    // fails.
    m_playerGroups.push_back({charNo, assets});
    // The record may still belong to another character than the one who now leads or follows; it
    // is changed over before a unit is made from it.
    if (record->GetMekaGroupNo() != charNo)
        ChangePlayer(*record, charNo);

    CMeka* unit = record->CreateLiveUnit(x, GetFloorHeight(), 0, kLookingRight);
    if (!unit)
        return nullptr;
    m_players.push_back(record);
    if (player == 0)
    {
        record->ApplyAsLeader(0);
        ApplyToUnit(unit);
    }
    else
    {
        record->ApplyAsPartner(0);
        if (unit->m_model.unit)
            GetCostumeManager().ApplyCostume(*unit->m_model.unit, figure->GetStatus().m_nEnemyNo);
    }
    return unit;
}

void CFieldMapBattle::SpawnEnemies(int x)
{
    for (const TObjectPointer<CUnit>& figure : g_fieldMapManager->GetBattleList())
    {
        if (!figure)
            continue;
        const UnitStatus& status = figure->GetStatus();
        const MekaAssets assets{MekaAssets::kAllMotions, MekaAssets::kFirst, status.m_nEnemyParam};
        CBattleCommon::LoadMechaGroupForBattle(status.m_nUnitGroupNo, assets, false, true);
        // Latecomers are noted here too: their group is loaded now, although they appear only
        // later.
        m_loadedGroups.push_back({status.m_nUnitGroupNo, assets});

        // A positive distance means a late arrival: 3 columns become 3 * 60 = 180 frames. kNoWay
        // stands for no distance at all and becomes a delay of 0; multiplied by 60 it would
        // overflow.
        if (const int distance = figure->m_nBattleDistance; distance > 0)
        {
            m_lpEncountManager->AddEnemy(kCrowd, distance == kNoWay ? 0 : distance * kFramesOfColumn, Side::Enemy,
                                         status.m_nEnemyNo, status.m_nLevel, 100, kAny, CEncount::OnGround, false, true,
                                         true, -1);
            // One figure for each encounter, in the same order: SpareLatecomers pairs the two
            // lists by index.
            m_encounterMap.push_back(figure);
            continue;
        }
        SpawnEnemy(*figure, x);
        // The place moves on only while the next one keeps clear of the right margin. With a width
        // of 2000 and a start at 1200, enemies stand at 1200, 1400, 1600 and 1800; further ones
        // share 1800, since 2000 is not below 1900.
        if (m_opMap && x + kEnemyPitch < m_opMap->m_nWidth - kRightMargin)
            x += kEnemyPitch;
    }
}

// Its hit points, status and priority come with the start of the fight.
void CFieldMapBattle::SpawnEnemy(const CUnit& figure, int x)
{
    const UnitStatus& status = figure.GetStatus();
    ::CUnit* record = CBattleCommon::CreateUnitRecord(CBattleCommon::NextFreeUnitId(), Side::Enemy, -1,
                                                      status.m_nUnitGroupNo, ::CUnit::kRelativeTension);
    // Noted before the live unit is made, so that the record is deleted in Release whether or not
    // that succeeds.
    m_spawnedRecords.push_back(record);
    record->InitFromEnemyTable(status.m_nEnemyNo, status.m_nLevel);
    if (const UNIQUEUNITINFO* unique = status.GetUniqueInfo())
        MarkAsNamed(*record, *unique);
    if (CMeka* unit = record->CreateLiveUnit(x, GetFloorHeight(), 0, kLookingLeft))
    {
        record->m_pStatus->RecalcAll();
        // The players are created before the enemies, so there can be a target to lock on to here.
        LockUnitOn(*unit, GetPlayerUnit());
    }
}

// With nobody to fight it is won at once.
void CFieldMapBattle::AddConditions()
{
    const CMeka* player = GetPlayerUnit();
    CBattleEventManager& conditions = *m_lpBattleEventManager;
    conditions.Clear();
    conditions.AddCondition(FieldOutcome::Won, 8, BattleCondition::AllEnemiesDefeated, kAny, kAny, kEndDelay);
    // Without a player unit the condition watches the id -1.
    conditions.AddCondition(FieldOutcome::Lost, 0, BattleCondition::UnitDown, player ? player->GetRecord().m_nId : -1,
                            kAny, kEndDelay);
    conditions.AddCondition(FieldOutcome::Removed, 1, BattleCondition::UnitRemoved, 0, kAny, -1);
    // The condition is checked by hand because no enemy is left whose defeat could bring it about.
    if (CBattleCommon::AreEnemiesDefeated(false))
        conditions.CheckCondition(BattleCondition::AllEnemiesDefeated);
}

int CFieldMapBattle::Decide()
{
    // A result below 0 means that the fight is still undecided, and latecomers may yet arrive.
    if (m_lpBattleEventManager->GetResult() >= 0)
        SpareLatecomers();
    return CFightManager::Decide();
}

// Who has not arrived stays on the field. This cannot wait for the result, which forgets all encounters.
void CFieldMapBattle::SpareLatecomers()
{
    const std::vector<CEncount>& encounters = m_lpEncountManager->GetEncounters();
    // Only encounters that are not done are spared; enemies that have come keep their mark. A
    // figure may have vanished from the field in the meantime, hence the test of the pointer.
    for (std::size_t i = 0; i < std::min(encounters.size(), m_encounterMap.size()); ++i)
        if (!encounters[i].isDone && m_encounterMap[i])
            m_encounterMap[i]->m_bInBattle = false;
    // With both lists empty, a further call finds nothing to do.
    m_encounterMap.clear();
    m_lpEncountManager->Clear();
}

// A second call does nothing. Units and records go before the groups that were loaded for them,
// and the base class comes last because the steps above still use its managers.
void CFieldMapBattle::Release()
{
    if (IsReleased())
        return;
    for (const UnitHandle& record : m_spawnedRecords)
        if (record)
            record->Delete();
    ReleaseDiraviUnitGroup();
    for (const UnitHandle& record : m_players)
        if (record)
            record->ReleaseLiveUnit();
    for (const HeldGroup& group : m_playerGroups)
        if (m_lpScriptManager)
            m_lpScriptManager->ReleaseUnitGroup(group.charNo, group.assets);
    DeleteTemporaryUnitRecords();
    for (const HeldGroup& group : m_loadedGroups)
        CBattleCommon::ReleaseMechaGroupForBattle(group.charNo, group.assets, false);
    CFightManager::Release();
}

} // namespace fieldmap
