/*
 * Takes snapshots of the running game and brings them back: the state map, the packed backlog and
 * the data of the slot parts. TakeGame and RestoreGame do this for both the rollback history and
 * the two restore points. PushHistoryMark numbers the entries by raising QuickJumpId, and
 * AtHistoryPoint holds the number of the point at which the game stands. After a successful step
 * back or return to a restore point, the controller state becomes Loading.
 */
#include "game/save/History.h"

#include "engine/platform/file/File.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/SceneState.h"
#include "game/party/BattleStatus.h"
#include "game/save/LastSave.h"
#include "game/save/SaveParts.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
#include "ui/MouseCursor.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <utility>

RestorePoints g_restorePoints;

namespace
{

const GlobalState kState(g_restorePoints);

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

int GetPointId(const HISTORYENTRY& entry)
{
    return entry.scene.GetInt(key::QuickJumpId);
}

// How many points lie before what the player sees.
std::ptrdiff_t CountPointsBehind()
{
    const bool isAtPoint = g_stateMap.GetInt(key::AtHistoryPoint, -1) == g_stateMap.GetInt(key::QuickJumpId);
    // The comparison counts as 1 or 0: of 5 entries, 4 lie behind a game that stands at the newest
    // point, otherwise 5.
    return std::ssize(g_rollbackHistory) - isAtPoint;
}

// The entry ends with a choice: its answer makes another one, with a line of its own in the backlog.
bool IsAnswered(const HISTORYENTRY& entry)
{
    return entry.scene.GetInt(key::WaitState) & (WaitWord::ChoiceMenu | WaitWord::ChoiceButtons);
}

} // namespace

HISTORYENTRY TakeGame()
{
    // Whatever these two bring up to date must be there before the map is copied and the parts are
    // written.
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
    // Everything is unpacked into locals before the game is touched, so a damaged entry is refused
    // with the scene intact.
    if (!file.OpenMemory(game.backlog) || !ReadBacklog(file, backlog) || !file.OpenMemory(game.gameData) ||
        !file.ReadCompressedVector(gameData))
        return false;

    CollectParts(g_slotParts);
    StoreStory();
    // The way back if the parts cannot be read; it has to be taken before the scene is released.
    const std::vector<std::uint8_t> formerData = WriteGameData();
    GetGameManager().ReleaseScene();
    CMapData formerScene = std::exchange(g_stateMap, game.scene);
    if (!ReadGameData(gameData))
    {
        // The former map and data must both be back before the scene, already released, is rebuilt
        // from them.
        g_stateMap = std::move(formerScene);
        ReadGameData(formerData);
        GetGameManager().RebuildScene();
        return false;
    }
    g_mainScript->LoadGlobals(g_stateMap);
    // Replaced only now, so a failed restore needs no repair of the backlog.
    g_backlog = std::move(backlog);
    return true;
}

void CGameManager::ReleaseScene()
{
    ResetScene({.fadeSounds = true, .releaseField = true, .keepsScreen = true});
    g_objectManager->FlushDeadObjects();
    CWaitHold::DropAll();
    // The script is gone that has asked for a save, or hidden the pointer.
    g_bAutosaveRequested = false;
    if (g_mouseCursor)
        g_mouseCursor->Show();
}

void CGameManager::PushHistoryMark()
{
    // Raised before the snapshot, so the entry carries its own number.
    ++g_stateMap.m_mapInt[key::QuickJumpId];
    g_stateMap.m_mapInt[key::QuickJumpCounter] = 0;
    g_rollbackHistory.push_back(TakeGame());
    // A history size of zero or less still keeps the entry just added.
    while (std::ssize(g_rollbackHistory) > std::max(g_settings.historySize, 1))
        g_rollbackHistory.pop_front();
}

void CGameManager::ClearHistory()
{
    g_rollbackHistory.clear();
    g_restorePoints = {};
    g_lastSave = {};
}

bool CanGoBackTo(const JumpPoint& place)
{
    return std::ranges::count(g_rollbackHistory, place.id, GetPointId) > 0;
}

bool CanGoBackOneStep()
{
    return CountPointsBehind() > 0;
}

bool GoBackOneStep()
{
    const std::ptrdiff_t points = CountPointsBehind();
    // With 5 entries and the game at the last one, points is 4: index 3 is restored and index 4
    // erased below. Without a point, or if restoring fails, the game that was left is tried
    // instead.
    if (points <= 0 || !RestoreGame(g_rollbackHistory[points - 1]))
        return ReturnToLeftGame();
    g_rollbackHistory.erase(g_rollbackHistory.begin() + points, g_rollbackHistory.end());
    HISTORYENTRY& entry = g_rollbackHistory.back();
    const int id = GetPointId(entry);
    std::int32_t& at = g_stateMap.m_mapInt[key::AtHistoryPoint];
    if (IsAnswered(entry))
    {
        std::erase_if(g_backlog, [=](const BACKLOGRECORD& line) { return line.jumpId >= id; });
        // Say points 1 to 4 remain and 4 is answered. It is popped, leaving 3 entries, and at goes
        // from 3 to 4, equal to QuickJumpId. CountPointsBehind then gives 2, so the next step
        // leads to point 2; with at left at 3 it would lead to point 3.
        if (at == id - 1)
            at = id; // the first thing behind the point before
        g_rollbackHistory.pop_back();
    }
    else
    {
        entry.values.clear();
        // The entry stays and the game now stands at it, so the next step back goes to the one
        // before.
        at = id;
    }
    ForgetLeftGame();
    g_nControllerState = ControllerState::Loading;
    return true;
}

void ForgetAttempt(CMapData& scene, std::deque<HISTORYENTRY>& history)
{
    std::int32_t& id = scene.m_mapInt[key::QuickJumpId];
    // With the scene at 7 and history entries 5 to 9, this drops 8 and 9. Entry 7 is still there,
    // so the number becomes 8 and the next mark gets 9. Without an entry 7 the number stays.
    std::erase_if(history, [&](const HISTORYENTRY& entry) { return GetPointId(entry) > id; });
    if (std::ranges::count(history, id, GetPointId) > 0) // whose values are those of the lost attempt, too
    {
        ++id;
        scene.m_mapInt[key::QuickJumpCounter] = 0;
    }
}

bool GoToRestorePoint()
{
    const std::optional<HISTORYENTRY>& point =
        g_nCurrentAction == CurrentAction::BattleStart ? g_restorePoints.battleStart : g_restorePoints.setupScreen;
    if (!point || !RestoreGame(*point))
        return false;
    ForgetAttempt(g_stateMap, g_rollbackHistory);
    g_nControllerState = ControllerState::Loading;
    return true;
}

void ForgetNewerRestorePoints()
{
    // A point at the same place as the present game is kept; only later ones go.
    for (std::optional<HISTORYENTRY>* const point : {&g_restorePoints.battleStart, &g_restorePoints.setupScreen})
        if (*point && GetPlace((*point)->scene) > GetPlace(g_stateMap))
            point->reset();
}

void TakeSessionSnapshot()
{
    g_restorePoints.setupScreen = TakeGame();
}

void TakeBattleSessionSnapshot(int mode, int argument)
{
    g_restorePoints.battleStart = TakeGame();
    // Both values go into the snapshot's map alone; the running game's map is not changed.
    g_restorePoints.battleStart->scene.m_mapInt[key::BattleMode] = mode;
    g_restorePoints.battleStart->scene.m_mapInt[key::BattleArgument] = argument;
    RememberGainsBeforeFight();
}
