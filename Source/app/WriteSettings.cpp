/*
 * Reads the settings and writes them back, once folders, definition and save parts are ready; a
 * settings file that cannot be read does not stop it.
 */
#include "app/WriteSettings.h"

#include "app/SaveLists.h"
#include "engine/platform/Paths.h"
#include "game/ConfigFile.h"
#include "host/Paths.h"
#include "state/GameData.h"
#include "state/UserFiles.h"

bool WriteSettings()
{
    host::SetWorkingFolder(GetProgramFolder());
    if (!LoadGameData("System.dat"))
        return false;
    g_userDataFolder = FindUserDataFolder();
    SignUpSaveParts();
    LoadConfigFile();
    return SaveConfigFile();
}
