/*
 * Puts the manager of a battle mode in charge and picks the statistics block its results count
 * into. CreateBattleManager finds the mode's row in g_battleModes, calls its make and hands the
 * new manager to the object manager. The constructors of the adventure and checker fights call
 * ChooseStatisticsTarget, so that runs while make is still at work, before m_opBattle points to
 * the new manager.
 */
#include "battle/mode/BattleModes.h"

#include "battle/mode/BattleScript.h"
#include "battle/mode/FightManager.h"
#include "battle/rule/BattleStep.h"
#include "battle/stage/BattleCommon.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "ui/ObjectManager.h"
#include "waza/map/MapGroupManager.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

template <class Manager>
std::unique_ptr<CBattleManager> Make(int)
{
    return std::make_unique<Manager>();
}

template <class T>
void Grow(std::vector<T>& table, std::size_t size)
{
    // Tables only grow, so entries from earlier battles stay: with a size of 8, 5 entries become
    // 8, but 10 stay 10.
    table.resize(std::max(table.size(), size));
}

} // namespace

std::vector<BattleModeRow> g_battleModes;

const BattleModeRow g_scriptBattleMode{BattleMode::Script, Make<CBattleScript>};
const BattleModeRow g_adventureBattleMode{BattleMode::Adventure, Make<CAdvBattle>};
const BattleModeRow g_checkerBattleMode{BattleMode::Checker, Make<CCheckerBattle>};

CBattleManager* CreateBattleManager(int mode, int argument)
{
    if (!g_battleModeReady)
        return nullptr;
    if (m_opBattle)
        m_opBattle->Release();
    // Set before make runs, as the constructor of a fight already begins it.
    g_battleMode = mode;
    CBattleCommon::SetDefaultKeyMap(mode);
    const auto row = std::ranges::find(g_battleModes, mode, &BattleModeRow::mode);
    if (row == g_battleModes.end())
        return nullptr;
    m_opBattle = g_objectManager->AddObjectNow(row->make(argument));
    g_battleScene.hasManager = bool(m_opBattle);
    g_bPlayOnly = m_opBattle && mode != BattleMode::Script;
    return m_opBattle.Get();
}

void ChooseStatisticsTarget(int block)
{
    CBattleCommon::g_statisticsTarget = block;
    BATTLESTATUS::BattleTables& tables = g_battleStatus.tables[block];
    Grow(tables.groups, g_mekaGroupManager->GetCount());
    Grow(tables.moves, g_battleStatus.weaponLevels.size());
    Grow(tables.maps, m_lpMapGroupManager->GetCount());

    // Counted at the start, so a battle that is broken off counts too.
    ++g_battleStatus.statistics[block].battles;
    if (MapStatistics* map = FindMapStatistics())
        ++map->battles;
    g_battleStatus.ResetBattleRecords();
}
