#pragma once

#include "engine/platform/file/DataTable.h"
#include "state/DataTables.h"
#include "state/SystemData.h"

#include <memory>
#include <string>

class CPack;

// The archive "Config.pac" with the archives that go before it: the game's definition, its tables, and
// the scripts of the menus. There from LoadGameData on.
extern std::unique_ptr<CPack> g_settingsPack;

enum class DefinitionError
{
    None,
    NoDefinition, // neither archive nor folder, or no definition in it
    NoPackList,
};

// Finds the game's definition, as the game and its settings tool do: `pack` ends up holding "Config.pac",
// or the folder "Config", behind the first content archive that brings a definition of its own.
DefinitionError OpenDefinition(CPack& pack, const std::string& systemFile, SystemData& system,
                               DataTable<PackRow>& packs);

// Reads the definition and all tables into g_systemData and g_gameTables. When any of it is missing or
// damaged the answer is false, and what was loaded before stays.
bool LoadGameData(const std::string& systemFile);

// The definition that was read last.
extern std::string g_systemFile;

// A table of the settings archive, for screens that read theirs when they open. False, and `table` is as
// it was, when it is missing or damaged.
template <class Row>
bool LoadTableFile(const std::string& name, DataTable<Row>& table)
{
    return table.Load(g_settingsPack.get(), name);
}
