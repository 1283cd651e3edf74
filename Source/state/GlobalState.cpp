/*
 * Keeps a list of reset functions that GlobalState objects add to as they are constructed, and
 * runs it on request. Globals handed to a GlobalState are captured by value at that moment and
 * assigned back later. The large records are emptied separately, before the list runs.
 */
#include "state/GlobalState.h"

#include "engine/platform/file/MapData.h"
#include "state/Backlog.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/RollbackHistory.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <vector>

namespace
{

std::vector<std::function<void()>>& GetResets()
{
    // A local static is built on first use, so objects in other files can sign up during start-up,
    // whatever order the files are initialised in.
    static std::vector<std::function<void()>> resets;
    return resets;
}

// The globals that headers of this floor define.
const GlobalState kController(g_nControllerState, g_nWaitWord, g_wait, g_bgmWaitPosition, g_nSkipLevel, g_bSkippingRead,
                              g_bFastForward, g_pendingAction, g_nCurrentAction, g_pendingConfirmation,
                              g_checkWindowAnswer, g_gameMode, g_bStateReplay, g_bLoadReplay, g_bReplayValues,
                              g_nReplayValueIndex, g_replayStop, g_bAutoMode, g_bSkipMode, g_nAutoCounter,
                              g_bAutosaveRequested, g_bReturningToTitle, g_bQuitWithoutAsking, g_bQuitting,
                              g_bConfigStart, g_bWindowActive, g_bMenuOpen, g_bPlayOnly, g_bEditingComment,
                              g_scriptLoadPending, g_addOnBits, g_bForceFieldDraw, g_bHorizontalLocked,
                              g_bSkipKeysLocked, g_slotChoice, g_backlogJump, g_currentMenuType);
// These are inline variables of an included header, initialised before this object copies them.
const GlobalState kInput(g_inputState, g_bInputReset, g_nWheel);
const GlobalState kBattle(g_battleScene, g_nScriptObjects, g_battleMode, g_battleModeReady, g_scriptSwitches,
                          g_cpuMoveEnabled, g_cpuAttackEnabled, g_battleSpawnEnabled, g_bAutoPlay, g_leaderCharNo,
                          g_partnerCharNo, g_termRestrictGroup);
const GlobalState kHistory(g_rollbackHistory, g_backlog);

void ResetRecords()
{
    // Assigned afresh, not from copies: some are defined in other source files and might not be
    // initialised when this file's objects are built.
    g_settings = {};
    g_systemData = {};
    g_gameTables = {};
    g_persistentTables = {};
    g_stateMap.Clear();
    g_userDataFolder.clear();
}

} // namespace

GlobalState::GlobalState(std::function<void()> reset)
{
    GetResets().push_back(std::move(reset));
}

void ResetGlobalState()
{
    ResetRecords();
    // The list is kept, so a reset can be repeated. A reset function must not create a
    // GlobalState, which would grow the list during this loop.
    for (const auto& reset : GetResets())
        reset();
}
