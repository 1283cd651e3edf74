#pragma once

#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "engine/script/Script.h"
#include "state/ControllerState.h"

#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Runs a command as the main script would, also while the state is replayed, and answers its result. Arguments that
// are left out are 0.
inline int Call(std::string_view name, std::vector<ScriptValue> arguments = {})
{
    for (const auto list : kCommandLists)
    {
        for (const CommandInfo& command : list)
        {
            if (command.name != name)
                continue;
            if (g_bStateReplay && command.replay != CommandInfo::Acts)
                return 0;
            return FindCommand(command.id)->run(*g_mainScript, ScriptArgs(std::move(arguments))).GetInt();
        }
    }
    throw std::logic_error("no command " + std::string(name));
}
