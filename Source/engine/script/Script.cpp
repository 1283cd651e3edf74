/*
 * Carries out the commands of running scripts and keeps the story's history in step with them. A
 * call is answered with 0 while its script is isolated or a replay passes over it; otherwise the
 * function from the command table runs. What commands read from outside goes through a hook, which
 * stores it with the newest moment of the history and, in a replay, hands it back in the same
 * order.
 */
#include "engine/script/Script.h"

#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "engine/script/LookaheadThread.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/RollbackHistory.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <tuple>

namespace
{

// A section can start others, each with a budget of its own and further down the stack.
constexpr int kMaxInnerSections = 256;
int g_innerSections = -1; // that the outermost one has started; -1 while none runs
const GlobalState kState(g_innerSections);

} // namespace

void LeaveHistory()
{
    ++g_stateMap.m_mapInt[key::QuickJumpId];
    g_stateMap.m_mapInt[key::QuickJumpCounter] = 0;
    g_stateMap.m_mapInt.erase(key::AtHistoryPoint);
}

ScriptValue CScript::CallBuiltin(int id, const ScriptArgs& args)
{
    if (m_bIsolated)
        return 0;
    const bool isMain = this == g_mainScript.get();
    // A command that was put off comes through here again. Taking the flag lets the jump counter
    // count it once, at its first call.
    m_bComesAgain = std::exchange(m_bRetry, false);
    if (isMain && !m_bComesAgain)
        ++g_stateMap.m_mapInt[key::QuickJumpCounter];
    if (isMain && g_lookahead)
        g_lookahead->Sync(GetStoryLabel());

    const ScriptCommand* const command = FindCommand(id);
    if (!command)
        return 0;
    const bool isPassage = isMain && command->replay == CommandInfo::HandsOver;
    if (g_bStateReplay && command->replay != CommandInfo::Acts)
    {
        if (isPassage)
        {
            // The replay ends here, yet the command does not run in this call. It comes again,
            // finds the flag down, leaves the history and then runs for real.
            g_bStateReplay = false;
            RetryCommand(); // when the scene is there
        }
        return 0;
    }
    if (isPassage)
        LeaveHistory(); // the game goes to the player
    return command->run(*this, args);
}

void CScript::RunIsolated()
{
    if (IsInFunction())
        return;
    CMapData state;
    SaveState(state);
    m_bIsolated = true;
    ExecuteAside();
    m_bIsolated = false;
    LoadState(state);
}

void CScript::RunSection(int marker)
{
    if (!JumpToMarker(marker))
        return;
    ClearStacks();
    RefillBudget();
    // These waits are global, so one that the section sets would hold up the main script too. They
    // are put back after each run.
    const auto waiting = std::tuple(g_nWaitWord, g_wait, g_bgmWaitPosition);
    const bool isOutermost = g_innerSections++ < 0;
    bool goesOn = true;
    // The count covers sections started anywhere below the outermost one, not the depth: number
    // 256 still runs, number 257 does not, and loops that are already open stop as well.
    while (goesOn && g_innerSections <= kMaxInnerSections)
    {
        goesOn = Execute() && !m_bRetry && g_nControllerState != ControllerState::Loading; // another game by now
        if (g_nWaitWord != std::get<0>(waiting))
            CountSkippedWait();
        std::tie(g_nWaitWord, g_wait, g_bgmWaitPosition) = waiting;
    }
    if (isOutermost)
        g_innerSections = -1;
}

int ScriptValueHook(int value)
{
    if (!g_bKeepsScriptValues)
        return value;
    if (g_bReplayValues)
    {
        if (g_rollbackHistory.empty() || g_nReplayValueIndex >= std::ssize(g_rollbackHistory.back().values))
            return 0;
        return g_rollbackHistory.back().values[g_nReplayValueIndex++];
    }
    if (!g_rollbackHistory.empty())
        g_rollbackHistory.back().values.push_back(value);
    return value;
}

bool IsReadCheckDisabled()
{
    return g_stateMap.GetInt(key::ReadCheckDisabled) != 0 || g_mainScript->IsLabelRead(g_mainScript->m_nCurrentLabel);
}
