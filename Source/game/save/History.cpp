#include "game/save/History.h"

#include "engine/platform/file/File.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "game/party/BattleStatus.h"
#include "game/save/SaveParts.h"
#include "state/Backlog.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <utility>

RestorePoints g_restorePoints;
const GlobalState kState(g_restorePoints);

namespace
{

std::vector<std::uint8_t> WriteGameData()
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    WriteParts(file, g_slotParts);
    return bytes;
}

bool ReadGameData(const std::vector<std::uint8_t>& bytes)
{
    CFile file;
    file.OpenMemory(bytes);
    if (!ReadParts(file, g_slotParts))
        return false;
    CBattleCommon::g_battleStatus.RecalcAllHeroines();
    return true;
}

} // namespace

HISTORYENTRY TakeGame()
{
    CollectParts(g_slotParts);
    StoreStory();
    HISTORYENTRY game;
    game.scene = g_stateMap;
    game.backlog = PackBacklog(g_backlog);
    game.gameData = CPackedBlock::Pack(WriteGameData());
    return game;
}

bool RestoreGame(const HISTORYENTRY& game)
{
    CFile file;
    BacklogRecords backlog;
    std::vector<std::uint8_t> gameData;
    if (!file.OpenMemory(game.backlog) || !ReadBacklog(file, backlog) || !file.OpenMemory(game.gameData) ||
        !file.ReadCompressedVector(gameData))
        return false;

    CollectParts(g_slotParts);
    StoreStory();
    const std::vector<std::uint8_t> formerData = WriteGameData();
    GetGameManager().ReleaseScene();
    CMapData formerScene = std::exchange(g_stateMap, game.scene);
    if (!ReadGameData(gameData))
    {
        g_stateMap = std::move(formerScene);
        ReadGameData(formerData);
        GetGameManager().RebuildScene();
        return false;
    }
    g_mainScript->LoadGlobals(g_stateMap);
    g_backlog = std::move(backlog);
    return true;
}

void CGameManager::ReleaseScene()
{
    ResetScene({.fadeSounds = true, .releaseField = true, .keepsScreen = true});
    g_objectManager->FlushDeadObjects();
    CWaitHold::DropAll();
}

void CGameManager::PushHistoryMark()
{
    ++g_stateMap.m_mapInt[key::QuickJumpId];
    g_stateMap.m_mapInt[key::QuickJumpCounter] = 0;
    PushHistory(TakeGame());
}

void CGameManager::ClearHistory()
{
    g_rollbackHistory.clear();
    g_restorePoints = {};
}

void PushHistory(HISTORYENTRY entry)
{
    g_rollbackHistory.push_back(std::move(entry));
    while (std::ssize(g_rollbackHistory) > std::max(g_settings.historySize, 1))
        g_rollbackHistory.pop_front();
}

bool CanGoBackTo(const JumpPoint& place)
{
    return std::ranges::any_of(
        g_rollbackHistory, [&](const HISTORYENTRY& entry) { return entry.scene.GetInt(key::QuickJumpId) == place.id; });
}

void TakeSessionSnapshot()
{
    g_restorePoints.setupScreen = TakeGame();
}

void TakeBattleSessionSnapshot(int mode, int argument)
{
    g_restorePoints.battleStart = TakeGame();
    g_restorePoints.battleStart->scene.m_mapInt[key::BattleMode] = mode;
    g_restorePoints.battleStart->scene.m_mapInt[key::BattleArgument] = argument;
}
