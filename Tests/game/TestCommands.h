#pragma once

#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/StateMap.h"

#include <string>
#include <vector>

// Commands for the scripts of this floor's tests; the real ones live on higher floors. They are bound
// once for the whole program.

inline std::vector<std::string> g_said;

inline void AddTestCommands()
{
    static const bool isBound = [] {
        AddCommands({{5,
                      +[](int frames, int mode) {
                          g_wait.frames = frames;
                          BeginWait(WaitWord::Time, mode);
                      }},
                     {76, SetScriptFlag},
                     {77, GetScriptFlag},
                     {96, +[](std::string text) { g_said.push_back(std::move(text)); }}});
        return true;
    }();
    static_cast<void>(isBound);
}
