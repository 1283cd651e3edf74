#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// What scripts know of a command. docs/scripts.md shows how it is written there.
struct CommandInfo
{
    enum Result : std::uint8_t
    {
        None,
        Number,
        Text,
    };

    // What it does while the state is replayed, on a way through the story that nobody sees.
    enum Replay : std::uint8_t
    {
        Acts, // writes its records; whatever reads a value from outside (ScriptValueHook) is one of these
        PassedOver,
        HandsOver, // gives the game to the player, so that a replay of the story ends in front of it
    };

    constexpr CommandInfo(int id, std::string_view name, std::string_view parameters = {}, Result result = None,
                          Replay replay = Acts)
        : id(id), name(name), parameters(parameters), result(result), replay(replay)
    {
    }
    constexpr CommandInfo(int id, std::string_view name, std::string_view parameters, Replay replay)
        : CommandInfo(id, name, parameters, None, replay)
    {
    }

    int id;
    std::string_view name;
    std::string_view parameters; // in order: `name` a number, `?name` yes or no, `$name` a text
                                 // `name=100`: scripts that leave it out pass 100, not 0
    Result result;
    Replay replay;

    // A letter for each argument: N number, yes or no; T text.
    constexpr std::string GetKinds() const
    {
        std::string kinds;
        for (std::size_t i = 0; i < parameters.size(); ++i)
        {
            if (i == 0 || parameters[i - 1] == ' ')
                kinds += parameters[i] == '$' ? 'T' : 'N';
        }
        return kinds;
    }
};
