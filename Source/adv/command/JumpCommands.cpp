#include "adv/command/JumpCommands.h"

// Ways from script to script.

#include "adv/command/MessageCommands.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "engine/script/LookaheadThread.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"

#include <utility>

namespace
{

// What the callers need to go on stands in the state map, so a saved game returns to them too.
CMapData& GetCallRecord(int number)
{
    return g_stateMap.m_mapChild[key::ScriptCall].m_mapChild[std::to_string(number)];
}

CMapData& PushCall()
{
    CMapData& record = GetCallRecord(++g_stateMap.m_mapInt[key::ScriptCallCounter]);
    record.Clear();
    record.m_mapInt[key::Bank] = g_stateMap.GetInt(key::Bank);
    record.m_mapInt[key::Label] = g_mainScript->m_nCurrentLabel;
    return record;
}

// Newest first, as they come back.
void PopCall()
{
    std::int32_t& counter = g_stateMap.m_mapInt[key::ScriptCallCounter];
    g_stateMap.m_mapChild[key::ScriptCall].m_mapChild.erase(std::to_string(counter));
    --counter;
}

bool StartScript(const std::string& file, int marker, const CallParameters& values)
{
    if (!GetGameManager().LoadScript(file, marker))
        return false;
    g_mainScript->SetCallParameters(marker, values);
    return true;
}

// The lines behind a way to another script were not written to follow it. What begins anew by itself does so now,
// and any other game goes back to its title; a replay ends in front of it, and the game then finds out by itself.
void EndWithoutScript(const std::string& file)
{
    if (std::exchange(g_bStateReplay, false))
        return g_mainScript->RetryCommand();
    Trace("スクリプト(%s)の読み込みに失敗しました", file.c_str());
    g_mainScript->End();
    if (!g_systemData.restart)
        RequestAction(PendingAction::ToTitle);
}

void Jump(std::string file, int marker, CallParameters values)
{
    if (!StartScript(file, marker, values))
        EndWithoutScript(file);
}

void JumpToEvent(int event, CallParameters values)
{
    if (const EventRow* const row = g_gameTables.events.Find(event))
        Jump(row->script, row->marker, values);
    else
    {
        TraceMissingRow("Event", event);
        EndWithoutScript(std::to_string(event));
    }
}

void JumpToMarker(int marker, CallParameters values)
{
    GetGameManager().JumpToBank(marker);
    g_mainScript->SetCallParameters(marker, values);
}

void CallLabel(int marker, CallParameters values)
{
    CMapData& record = PushCall();
    g_mainScript->SaveCallStack(record);
    g_mainScript->SavePosition(record);
    JumpToMarker(marker, values);
}

// Without a caller the script simply goes on.
void Return()
{
    const int number = g_stateMap.GetInt(key::ScriptCallCounter);
    if (number <= 0)
        return;
    const CMapData record = GetCallRecord(number);
    const std::string file = record.GetString(key::FileName);
    const int marker = record.GetInt(key::Bank);
    if (file.empty())
    {
        GetGameManager().JumpToBank(marker);
    }
    else if (!GetGameManager().LoadScript(file, marker))
    {
        if (!g_bStateReplay)
            PopCall();
        return EndWithoutScript(file);
    }
    g_mainScript->JumpToLabel(record.GetInt(key::Label));
    if (file.empty())
        g_mainScript->LoadCallStack(record); // the script's variables stay as the called part left them
    else
        g_mainScript->LoadState(record);
    g_mainScript->LoadPosition(record);
    PopCall();
    g_mainScript->RunIsolated();
    if (g_lookahead)
        g_lookahead->JumpToLabel(g_mainScript->GetStoryLabel());
}

} // namespace

void CallScript(std::string file, int marker, CallParameters values)
{
    CMapData& record = PushCall();
    record.m_mapString[key::FileName] = g_stateMap.GetString(key::ScriptFileName);
    g_mainScript->SaveState(record);
    g_mainScript->SavePosition(record);
    if (!StartScript(file, marker, values))
        PopCall(); // the caller goes on, and nobody returns to it
}

void AddJumpCommands()
{
    AddCommands({
        {63, Jump},
        {64, JumpToEvent},
        {65, JumpToMarker},
        {66, CallScript},
        {67, CallLabel},
        {68, Return},
    });
}
