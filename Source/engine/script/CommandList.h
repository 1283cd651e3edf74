#pragma once

#include "engine/script/GameCommandList.h"
#include "engine/script/StoryCommandList.h"

#include <span>

// Every command that a script can call. Header only, so that the script assembler needs nothing else.
inline constexpr std::span<const CommandInfo> kCommandLists[] = {kStoryCommands, kGameCommands};

constexpr const CommandInfo* FindCommandInfo(int id)
{
    for (const auto list : kCommandLists)
    {
        for (const CommandInfo& command : list)
        {
            if (command.id == id)
                return &command;
        }
    }
    return nullptr;
}
