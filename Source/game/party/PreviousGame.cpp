/*
 * Sets a flag in the party's state only when a settings file in a neighbouring folder opens and
 * then yields, in this order, the expected version and title.
 */
#include "game/party/PreviousGame.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "game/party/BattleStatus.h"

namespace
{

constexpr char kPreviousGame[] = "Duskmere";
constexpr int kPreviousSettingsVersion = 110;

} // namespace

void DetectPreviousGameSave()
{
    CFile file;
    if (file.Open(GetProgramFolder() + "\\..\\" + kPreviousGame + "\\Save\\Config.dat") &&
        file.ReadInt() == kPreviousSettingsVersion && file.GetString() == kPreviousGame)
        CBattleCommon::g_battleStatus.previousGameFound = 1;
}
