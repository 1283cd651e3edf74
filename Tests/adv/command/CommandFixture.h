#pragma once

#include "adv/scene/SceneSounds.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/MapData.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

// Calls commands as the main script does, in a game whose screen is 1280 x 720 and whose sounds are flat.
class CommandFixture : public SceneSounds
{
protected:
    CommandFixture()
    {
        g_nBaseScreenWidth = 1280;
        g_nBaseScreenHeight = 720;
        g_settings.effectSpeed = 16;
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(1 << 24);
        ResetStateMap();
        g_mainScript = std::make_unique<CScript>();
        g_nWaitWord = WaitWord::Run;
        g_wait = {};
    }

    ~CommandFixture() override
    {
        g_objectManager.reset();
        g_surfaceManager.reset();
        g_mainScript.reset();
        g_stateMap.Clear();
        g_bStateReplay = false;
        g_nWaitWord = WaitWord::Run;
    }

    // A script may leave the last arguments out; here they are then 0.
    static int Call(std::string_view name, std::vector<ScriptValue> arguments = {})
    {
        for (const auto list : kCommandLists)
            for (const CommandInfo& command : list)
                if (command.name == name)
                    return FindCommand(command.id)->run(*g_mainScript, ScriptArgs(std::move(arguments))).GetInt();
        throw std::logic_error("no command " + std::string(name));
    }

    // The wait that the last commands began; the script runs again.
    static int TakeWait() { return std::exchange(g_nWaitWord, WaitWord::Run); }

    static int Recorded(const char* name, int missing = -999) { return g_stateMap.GetInt(name, missing); }
};
