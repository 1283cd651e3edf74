/*
 * Keeps the functions bound to script commands in a table indexed by id. AddCommands() checks each
 * against the command list before it stores it, and FindCommand() looks it up for the caller.
 */
#include "engine/script/CommandTable.h"

#include "engine/script/CommandList.h"

#include <stdexcept>
#include <vector>

namespace
{

std::vector<ScriptCommand>& GetTable() // by id
{
    static std::vector<ScriptCommand> table;
    return table;
}

void CheckArguments(const CommandInfo& info, const CommandFunction& function)
{
    // An empty function, such as a missing preload, has nothing to check.
    if (function && function.GetKinds() != info.GetKinds())
        throw std::logic_error("command " + std::string(info.name) + " takes " + info.GetKinds() + ", its function " +
                               function.GetKinds());
}

} // namespace

void AddCommands(std::initializer_list<ScriptCommand> family)
{
    std::vector<ScriptCommand>& table = GetTable();
    for (const ScriptCommand& command : family)
    {
        const CommandInfo* info = FindCommandInfo(command.id);
        if (!info)
            throw std::logic_error("command " + std::to_string(command.id) + " has no name");
        CheckArguments(*info, command.run);
        CheckArguments(*info, command.preload);

        const auto index = static_cast<std::size_t>(command.id);
        // Growing can move the entries, so pointers from FindCommand() don't outlast a later
        // AddCommands(). Skipped ids stay without a run function and count as unbound.
        if (index >= table.size())
            table.resize(index + 1);
        if (table[index].run)
            throw std::logic_error("command " + std::string(info->name) + " is bound twice");
        table[index] = command;
        table[index].replay = info->replay;
    }
}

const ScriptCommand* FindCommand(int id)
{
    const std::vector<ScriptCommand>& table = GetTable();
    // A negative id becomes a huge index and gives null.
    const auto index = static_cast<std::size_t>(id);
    return index < table.size() && table[index].run ? &table[index] : nullptr;
}
