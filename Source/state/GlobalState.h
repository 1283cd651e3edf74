#pragma once

#include <functional>

// Puts every global of the game back to what it is at the start of the program, so that tests do not depend on their
// order. Devices, caches and the object manager are their owner's to end first; what has signed up stays signed up.
void ResetGlobalState();

// Stands beside globals, in their file, and makes them a part of that reset:
//
//     BattleState g_battle;
//     const GlobalState kState(g_battle); // back to the value that it has on this line
//     const GlobalState kItems([] { GetItemStorage().Clear(); });
class GlobalState
{
public:
    explicit GlobalState(std::function<void()> reset);

    template <class... Globals>
    explicit GlobalState(Globals&... globals)
        : GlobalState([&globals..., ... first = globals] { ((globals = first), ...); })
    {
    }
};
