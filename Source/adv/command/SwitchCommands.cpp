#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "engine/platform/MapData.h"
#include "engine/script/CommandTable.h"
#include "engine/script/Script.h"
#include "game/ConfigFile.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace
{

// Forbids something; `message` tells the player why.
template <const char* const& Key, const char* const& MessageKey>
void Disable(std::string message)
{
    g_stateMap.m_mapString[MessageKey] = std::move(message);
    g_stateMap.m_mapInt[Key] = 1;
}

// Values that the player keeps from game to game.

template <CNumberTable PersistentTables::*Table>
void SetValue(int number, int value, bool write)
{
    if ((g_persistentTables.*Table).Set(number, value) && write)
        SaveConfigFile();
}

template <CNumberTable PersistentTables::*Table>
int GetValue(int number)
{
    return ScriptValueHook((g_persistentTables.*Table).Get(number));
}

} // namespace

void AddSwitchCommands()
{
    using Tables = PersistentTables;
    AddCommands({
        {12, SetSwitch<key::MenuShown, 1>},
        {13, SetSwitch<key::MenuShown, 0>},
        {14, SetSwitch<key::SaveDisabled, 0>},
        {15, Disable<key::SaveDisabled, key::SaveDisabledMessage>},
        {16, SetSwitch<key::TitleDisabled, 0>},
        {17, Disable<key::TitleDisabled, key::TitleDisabledMessage>},
        {76, SetScriptFlag},
        {77, GetScriptFlag},
        {78, SetValue<&Tables::systemValues>},
        {79, GetValue<&Tables::systemValues>},
        {80, SetValue<&Tables::cgFlags>},
        {81, GetValue<&Tables::cgFlags>},
        {82, SetValue<&Tables::bgmFlags>},
        {83, GetValue<&Tables::bgmFlags>},
        {84, SetValue<&Tables::sceneFlags>},
        {85, GetValue<&Tables::sceneFlags>},
        {86, SetValue<&Tables::eventFlags>},
        {87, GetValue<&Tables::eventFlags>},
    });
}
