#include "game/party/ChallengeRows.h"

#include "engine/platform/file/MapData.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace
{

constexpr const char* kCommonCommands = "汎用技データ数"; // part of every save, as the names of state/StateKeys.h
constexpr int kFirstCommonCommands = 59;                  // of runs that were saved without it
constexpr int kUnknown = -1;

// A story's own table may have been longer, and it has no techniques of the floors.
int GetFormerCount()
{
    const bool isRun = g_stateMap.GetString(key::ScriptFileName).starts_with("DiraviMode");
    return g_stateMap.GetInt(kCommonCommands, isRun ? kFirstCommonCommands : kUnknown);
}

} // namespace

void NoteCommonCommands()
{
    g_stateMap.m_mapInt[kCommonCommands] = g_gameTables.commands.GetCount();
}

void KeepChallengeRows(std::span<CommandItem> saved)
{
    const int former = GetFormerCount();
    for (CommandItem& item : saved)
        if (former >= 0 && item.row >= former && item.row - former < g_gameTables.diraviCommands.GetCount())
            item.row += g_gameTables.commands.GetCount() - former;
}
