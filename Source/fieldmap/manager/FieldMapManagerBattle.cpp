/*
 * Takes the field into a battle and back out of it by switching m_pfnStep from step to step.
 * StartEncounter remembers the enemy, SeqEncounter counts down, and BattleIn fills m_battleList,
 * ends the field and starts the battle effect. SelectBattleMap and RebuildBattleList share the
 * same countdown, which is negative once the encounter has run out. EndBattle empties the list,
 * fires the events of the defeated, removes them and may open a room that CheckRoomAmbush has
 * blocked. Separately, ApplyDefeatPenalty takes equipment or money and waits for its message to
 * close.
 */
#include "battle/object/BattleObjectParam.h"
#include "battle/rule/MapChange.h"
#include "battle/script/EffectMaker.h"
#include "battle/stage/Camera.h"
#include "fieldmap/battle/FieldMapBattle.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/manager/FieldScene.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Terrain.h"
#include "fieldmap/overlay/AchievementGauge.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "reward/effect/BattleInEffect.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "ui/ScreenEffects.h"
#include "ui/Shake.h"
#include "ui/widgets/MessageBox.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

// Frames.
constexpr int kEncounterFrames = 30;
constexpr int kAmbushFrames = 150;
constexpr int kPauseAfterBattle = 30;
constexpr int kCalmAfterBattle = 180; // the enemies rest

constexpr int kDefeatVolume = 64;

// Answers for a single enemy. AllDefeated depends on the whole list and falls to the default here;
// FireDefeatEvents decides it itself.
bool IsDefeatOf(const EVENTENTRY& entry, const UnitStatus& enemy)
{
    switch (entry.Kind)
    {
    case EventKind::UniqueDefeated:
        // A negative number means no unique unit; without the first test an entry with a negative
        // Key could match ordinary enemies.
        return enemy.GetUniqueUnit() >= 0 && enemy.GetUniqueUnit() == entry.Key;
    case EventKind::EnemyDefeated:
        return enemy.m_nEnemyNo == entry.Key;
    case EventKind::SpecialDefeated:
        return enemy.IsSpecial();
    case EventKind::UnitGroupDefeated:
        return enemy.m_nUnitGroupNo == entry.Key;
    default:
        return false;
    }
}

bool IsInRoom(const CFieldMap& map, GridPlace place, const CGroupRoom& room)
{
    const Column* column = map.GetColumn(place);
    return column && column->area->GetGroupRoom() == &room;
}

// Both answer what the player is told; nothing when nothing is lost.
std::string LoseEquipment()
{
    ITEMSTORAGE& storage = GetItemStorage();
    HeroineStatus& heroine = g_battleStatus.heroines[0]; // the only one in the challenge
    // The exchange empties the slot and hands the old number to the storage in one go. The
    // recalculation has to wait until all slots are -1.
    storage.RemoveWeapon(std::exchange(heroine.weapon, -1));
    for (std::int32_t& command : heroine.commands)
        storage.RemoveCommand(std::exchange(command, -1));
    for (std::int32_t& costume : heroine.costumes)
        storage.RemoveCostume(std::exchange(costume, -1));
    g_battleStatus.RecalcAllHeroines();
    return "装備品をすべて失いました";
}

std::string LoseMoney(int mapNo)
{
    // The loss is capped by the money there is: a cost of 50 with 30 in hand takes 30 and leaves
    // 0. Below 1 the text stays empty, which ApplyDefeatPenalty takes as no message.
    const int loss = std::min(GetDefeatCost(mapNo), g_battleStatus.money);
    if (loss < 1)
        return {};
    g_battleStatus.money -= loss;
    return "エニグマタイトを" + std::to_string(loss) + "個失いました";
}

} // namespace

void CFieldMapManager::StartEncounter(CUnit& enemy)
{
    m_nEncounterCountdown = kEncounterFrames;
    m_opEncounterEnemy = &enemy;
    enemy.SetDestination(*m_opPlayer->GetColumn());
    m_pfnStep = &CFieldMapManager::SeqEncounter;
}

void CFieldMapManager::SeqEncounter()
{
    // Once the pointer has become empty there is nobody to fight and the field goes on. Starting
    // from 30, the 31st call with the menu closed reaches -1 and begins the battle; an open menu
    // stops the count.
    if (!m_opEncounterEnemy)
        m_pfnStep = &CFieldMapManager::SeqField;
    else if (!g_bMenuOpen && --m_nEncounterCountdown < 0)
        BattleIn();
}

// Those of the leader's area, and with a delay those of her room. After a load nobody knows any more who has met her;
// that only counts on dungeon floors, where no fight is saved.
bool CFieldMapManager::JoinsBattle(CUnit& enemy) const
{
    const bool isRandom = m_nMapNo == FieldMapNo::Random;
    const bool isSpecial = m_opEncounterEnemy && m_opEncounterEnemy->GetStatus().IsSpecial();
    if (m_opEncounterEnemy == &enemy)
        return true;
    // On a random floor special and ordinary enemies do not fight together. Without a met enemy
    // isSpecial is false, which keeps the special ones out.
    if (enemy.IsPassive() || (isRandom && enemy.GetStatus().IsSpecial() != isSpecial))
        return false;
    const CArea& area = *m_opPlayer->GetArea();
    if (enemy.GetArea() == &area)
        return true;
    if (!area.GetGroupRoom() || enemy.GetArea()->GetGroupRoom() != area.GetGroupRoom())
        return false;

    const int distance = m_opFieldMap->FindPath(nullptr, *enemy.GetColumn(), m_opPlayer->GetColumn(), false, false,
                                                CFieldMap::kAnyDistance, SearchMode::Walk);
    // A negative distance means that no walkable path leads to the leader. Such an enemy stays
    // out, except in a special fight on a random floor, where it joins with kNoWay.
    if (distance < 0 && !(isRandom && isSpecial))
        return false;
    enemy.m_nBattleDistance = distance < 0 ? kNoWay : distance;
    return true;
}

void CFieldMapManager::MakeBattleList()
{
    m_battleList.clear();
    // The condition assigns as well as tests: each enemy gets its flag set or cleared, and
    // EndBattle reads it later.
    for (CUnit* enemy : GetEnemies())
        if ((enemy->m_bInBattle = JoinsBattle(*enemy)))
            m_battleList.push_back(enemy);
    // Nearest first; the stable sort leaves equal distances in the order of GetEnemies.
    std::ranges::stable_sort(m_battleList, {},
                             [](const TObjectPointer<CUnit>& enemy) { return enemy->m_nBattleDistance; });
}

void CFieldMapManager::BattleIn()
{
    CPopupEffectManager::GetInstance().ReleaseAll();
    g_objectManager->FlushDeadObjects();

    // JoinsBattle reads m_opEncounterEnemy, so the list must be made before the pointer is
    // cleared.
    MakeBattleList();
    m_opEncounterEnemy = nullptr;

    EndField(FieldResult::None);
    m_opBattleIn = RegisterObject(std::make_unique<CBattleInEffect>());
    PlayFieldSe(FieldSe::Encount);
    m_pfnStep = &CFieldMapManager::SeqBattleWait;
}

void CFieldMapManager::SelectBattleMap()
{
    if (m_nEncounterCountdown >= 0 || !m_opPlayer)
        return;
    if (const Terrain* terrain = FindTerrain(m_opPlayer->GetArea()->GetType()))
        ChangeMap(terrain->battleMap, {.showsLoading = true, .setsMapFlag = true});
    m_pfnStep = &CFieldMapManager::SeqBattleWait;
}

void CFieldMapManager::RebuildBattleList()
{
    if (!m_opPlayer)
        return;
    MakeBattleList();
    if (m_battleList.empty())
        return;

    // The same value that SeqEncounter leaves when it runs out, so SelectBattleMap lets this
    // battle through too.
    m_nEncounterCountdown = -1;
    if (m_opCamera)
        m_opCamera->UpdateNow();
    CloseAchievementGauge(false);
    m_opMiniMap->Hide();
}

void CFieldMapManager::EndBattle()
{
    if (!m_opPlayer)
        return;
    m_nInputPause = kPauseAfterBattle;
    m_nMovePause = kCalmAfterBattle;

    std::vector<CUnit*> defeated;
    // The member is emptied first and the loop runs over the old list. Entries still flagged
    // m_bInBattle count as defeated; the others stay on the map and lose their distance.
    for (const TObjectPointer<CUnit>& enemy : std::exchange(m_battleList, {}))
    {
        if (enemy && enemy->m_bInBattle)
            defeated.push_back(enemy.Get());
        else if (enemy)
            enemy->m_nBattleDistance = -1;
    }
    // Events come before removal: AllDefeated compares the defeated with the enemies the data
    // still lists, and the tests read each unit's status.
    FireDefeatEvents(defeated);
    for (CUnit* enemy : defeated)
    {
        ShowDefeat(*enemy);
        CFieldMapData::GetInstance().RemoveUnitStatus(m_nMapNo, enemy->GetStatus().m_nId);
        RemoveUnit(*enemy);
    }
    GetScreenEffects().SetScreenShake(50, ShakeType::Random, 6, 1);
    g_objectManager->FlushDeadObjects();

    if (m_opPlayer->GetStatus().m_nLevel != GetLeaderLevel())
        RefreshLevelLabels();
    if (m_nMapNo == FieldMapNo::Random)
        OpenClearedRoom();
}

void CFieldMapManager::FireDefeatEvents(const std::vector<CUnit*>& defeated) const
{
    CFieldMapData& data = CFieldMapData::GetInstance();
    for (const auto& [order, entry] : data.GetEvents())
    {
        // One firing for each match: three defeated enemies with number 12 fire an entry with Key
        // 12 three times. SpecialDefeated is cut down to one, and AllDefeated fires once when the
        // defeated are at least as many as the enemies listed for the map.
        auto times = std::ranges::count_if(
            defeated, [&entry = entry](const CUnit* enemy) { return IsDefeatOf(entry, enemy->GetStatus()); });
        if (entry.Kind == EventKind::SpecialDefeated)
            times = times > 0;
        else if (entry.Kind == EventKind::AllDefeated)
            times = defeated.size() >= data.GetUnits(m_nMapNo, UnitKind::Enemy).size();
        for (; times > 0; --times)
            data.FireEvent(entry.EventId);
    }
}

// The effect is a battle's, for which up is positive.
void CFieldMapManager::ShowDefeat(const CUnit& enemy)
{
    for (const FieldSe sound : {FieldSe::DefeatImpact, FieldSe::DefeatSparks})
        if (CSe* playing = PlayFieldSe(sound))
            playing->SetBaseVolume(kDefeatVolume);
    if (!g_battleModeReady)
        return;
    const Point center = GetScreenCenter();
    CBattleObjectParam param;
    param.moveGroup = kDefeatEffectGroup;
    param.move = kDefeatEffectMove;
    // With the centre at (320, 240), a unit at (-100, 40) gives x = 220 and y = -40 - 240 = -280.
    param.position = {enemy.GetX() + center.x, -enemy.GetY() - center.y, 0};
    CreateBattleObject(param);
}

void CFieldMapManager::OpenClearedRoom() const
{
    CGroupRoom* room = m_opPlayer->GetArea()->GetGroupRoom();
    // Passive units do not keep the room closed.
    const auto isInRoom = [=](const CUnit* enemy) {
        return !enemy->IsPassive() && enemy->GetArea()->GetGroupRoom() == room;
    };
    if (room && std::ranges::none_of(GetEnemies(), isInRoom))
        room->SetExitsBlocked(false);
}

void CFieldMapManager::CheckRoomAmbush(CGroupRoom& room)
{
    if (m_nMapNo != FieldMapNo::Random || !m_opPlayer)
        return;
    const CFieldMap& map = *m_opFieldMap;
    if (IsInRoom(map, map.GetStart(), room) || IsInRoom(map, map.GetExit(), room))
        return;
    const std::vector<UnitStatusPointer> ambush = CFieldMapData::GetInstance().SpawnRoomAmbush(map, room);
    if (ambush.empty())
        return;

    // Runs before AddUnit, so the enemies already there go idle and the new ones are left alone.
    for (CUnit* enemy : GetEnemies())
        enemy->ReturnToIdle();
    room.SetExitsBlocked(true);
    for (const UnitStatusPointer& status : ambush)
        AddUnit(status);
    m_opPlayer->ShowBalloon(BalloonKind::Surprise);
    m_nAmbushCountdown = kAmbushFrames;
    m_pfnStep = &CFieldMapManager::SeqRoomAmbush;
}

void CFieldMapManager::SeqRoomAmbush()
{
    if (--m_nAmbushCountdown >= 0)
        return;
    m_opPlayer->CloseBalloon();
    m_pfnStep = &CFieldMapManager::SeqField;
}

void CFieldMapManager::ApplyDefeatPenalty()
{
    if (!m_opFieldMap)
        return;
    // Set before the text is known: with nothing lost, SeqPenaltyMessage still runs and ends at
    // once if no message box is open.
    m_pfnStep = &CFieldMapManager::SeqPenaltyMessage;
    const std::string text = g_gameMode == GameMode::Diravi ? LoseEquipment() : LoseMoney(m_nMapNo);
    if (text.empty())
        return;
    g_messageBox = RegisterObject(std::make_unique<CMessageBox>(text));
    m_penaltyHold.Begin(WaitWord::MessageBox, CWaitHold::After::GoOn);
}

void CFieldMapManager::SeqPenaltyMessage()
{
    if (g_messageBox)
        return;
    m_penaltyHold.End();
    m_pfnStep = nullptr;
}

} // namespace fieldmap
