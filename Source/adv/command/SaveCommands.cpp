#include "adv/command/SaveCommands.h"

#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/GameManager.h"
#include "game/save/SaveSlots.h"
#include "state/Backlog.h"
#include "state/ControllerState.h"
#include "state/RollbackHistory.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace
{

// A new game begins.
void ResetPlayState()
{
    GetGameManager().ForgetGame();
}

void Save(int slot)
{
    GetGameManager().SaveSlot(slot);
}

void Load(int slot)
{
    if (!GetGameManager().LoadSlot(slot))
        return;
    g_nCurrentAction = slot;
    g_pendingAction = PendingAction::Load;
    g_nControllerState = ControllerState::Loading;
    g_nWaitWord = WaitWord::Stopped;
}

// Now, or as soon as the next message waits for the player.
void AutoSave(bool isNow)
{
    if (g_stateMap.GetInt(key::SaveDisabled))
        return;
    if (!isNow)
        g_bAutosaveRequested = true;
    else if (!g_bStateReplay)
        GetGameManager().AutoSave();
    else if (!g_bReplayValues)
        KeepPassedSave();
}

// Goes on where the last game was killed, or else where the player saved last. `onlyIfAllowed`: only when he wants
// the game to begin there.
void Continue(bool onlyIfAllowed)
{
    if (HasCrashBackup())
        g_nCurrentAction = CurrentAction::CrashBackup;
    else if (const int slot = onlyIfAllowed && !g_settings.continueFromLastSlot ? -1 : FindLastSlot(); slot >= 0)
        g_nCurrentAction = slot;
    else
        return;
    g_pendingAction = PendingAction::Load;
    g_nControllerState = ControllerState::PendingAction;
    g_nWaitWord = WaitWord::Stopped;
}

int HasSaveData()
{
    return ScriptValueHook(FindLastSlot() >= 0);
}

// `isNow`: this very moment is one to go back to, and `message` tells the player where that is. Otherwise the end of
// the next message is.
void SetBackToChoice(bool isNow, std::string message)
{
    if (g_stateMap.GetInt(key::SaveDisabled))
        return;
    if (!isNow)
    {
        g_stateMap.m_mapInt[key::AddChoicePoint] = 1;
        return;
    }
    // Points with nothing to read between them are one: the step back from the second would end there again.
    const int id = g_stateMap.GetInt(key::QuickJumpId);
    const bool isAtPoint = g_stateMap.GetInt(key::AtHistoryPoint, -1) == id;
    if (isAtPoint && !g_rollbackHistory.empty())
        g_rollbackHistory.pop_back();
    // An answer's line leads to the first command behind its choice. That may be this one, which is the new point.
    RedirectNewestLine({id, isAtPoint ? 0 : g_stateMap.GetInt(key::QuickJumpCounter)}, {id + 1, 0});
    GetGameManager().PushHistoryMark();
    CMapData& point = g_rollbackHistory.back().scene;
    point.m_mapString[key::BackToChoiceMessage] = std::move(message);
    point.m_mapInt[key::AtHistoryPoint] = g_stateMap.m_mapInt[key::AtHistoryPoint] = point.GetInt(key::QuickJumpId);
}

} // namespace

void AddSaveCommands()
{
    AddCommands({
        {1, ResetPlayState},
        {22, Save},
        {23, Load},
        {24, AutoSave},
        {25, Continue},
        {26, HasSaveData},
        {29, SetBackToChoice},
    });
}
