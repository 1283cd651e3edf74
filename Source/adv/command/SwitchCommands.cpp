#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/gallery/GalleryActions.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "engine/script/Script.h"
#include "game/save/ConfigFile.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/SystemSounds.h"

namespace
{

// Forbids something; `message` tells the player why.
template <const char* const& Key, const char* const& MessageKey>
void Disable(std::string message)
{
    g_stateMap.m_mapString[MessageKey] = std::move(message);
    g_stateMap.m_mapInt[Key] = 1;
}

// The script goes on when the menu has closed. `line`: what the system voice says to it.
void OpenMenu(int type, int argument, int line)
{
    PlaySystemVoice(line);
    CMenuManager::GetInstance().m_bOpenedByScript = true;
    CMenuManager::GetInstance().OpenMenu(type, argument);
    g_nWaitWord = WaitWord::Menu;
}

// Afterwards the flag tells whether the player has saved; below 0 nobody asks.
void OpenSaveMenu(int flag)
{
    if (flag >= 0)
        SetScriptFlag(flag, 0);
    OpenMenu(MenuType::Save, flag, SystemVoiceLine::SaveMenu);
}

void OpenLoadMenu()
{
    OpenMenu(MenuType::Load, -1, SystemVoiceLine::LoadMenu);
}

void OpenConfigMenu()
{
    OpenMenu(MenuType::Settings, -1, SystemVoiceLine::SettingsMenu);
}

// The result comes when they have closed: -1 when the player has left them.
int OpenGalleries(int kind, int tabs)
{
    OpenExtraMode(kind, tabs);
    return 0;
}

// Values that the player keeps from game to game.

template <CNumberTable PersistentTables::*Table>
void SetValue(int number, int value, bool write)
{
    if ((g_persistentTables.*Table).Set(number, value) && write)
        SaveConfigFileSoon();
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
        {18, OpenSaveMenu},
        {19, OpenLoadMenu},
        {20, OpenConfigMenu},
        {21, OpenGalleries},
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
        {288, SetSwitch<key::FaceHidden, 0>},
        {289, SetSwitch<key::FaceHidden, 1>},
    });
}
