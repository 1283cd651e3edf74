#include "game/save/ConfigFile.h"

#include "engine/platform/file/File.h"
#include "game/save/SaveParts.h"
#include "host/Files.h"
#include "host/dialog/Dialogs.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <algorithm>

namespace
{

constexpr int kVersion = 110;

bool g_wasLoaded = false;
const GlobalState kState(g_wasLoaded);

std::string GetConfigPath()
{
    return g_userDataFolder + "Save\\Config.dat";
}

void SetDefaults()
{
    g_settings = DefaultSettings();
    g_persistentTables.Reset();
    StartPartsAnew(g_settingsParts);
}

bool ReadSettings(CFile& file)
{
    Settings settings = g_settings;
    if (!file.ReadCompressed(&settings, sizeof settings))
    {
        host::MessageBox("設定ファイルのバージョンが違います。初期化されます。");
        return false;
    }
    UpgradeSettingsRevision(settings);
    CheckSettings(settings);
    g_settings = settings;
    return true;
}

// A table that has grown since keeps its defaults behind the stored values.
bool ReadTable(CFile& file, CNumberTable& table)
{
    std::vector<std::int32_t> stored;
    if (!file.ReadCompressedVector(stored))
        return false;
    const std::size_t count = std::min(stored.size(), table.GetValues().size());
    std::copy_n(stored.begin(), count, table.GetValues().begin());
    return true;
}

bool ReadConfig(CFile& file)
{
    if (file.ReadInt() != kVersion || file.GetString() != g_systemData.title || !ReadSettings(file))
        return false;
    const auto tables = g_persistentTables.List();
    if (!std::ranges::all_of(tables, [&file](CNumberTable* table) { return ReadTable(file, *table); }))
        return false;
    for (int color = 0; color < g_gameTables.characterColors.GetCount(); ++color)
        ApplyCharColor(color); // a character may have had another one when the file was written
    return ReadParts(file, g_settingsParts);
}

} // namespace

bool LoadConfigFile()
{
    g_wasLoaded = true;
    SetDefaults();
    if (!host::GetFileInfo(GetConfigPath()))
        return false;

    CFile file;
    if (file.Open(GetConfigPath()) && ReadConfig(file))
        return true;
    file.Close();
    SetDefaults();
    KeepUnreadFile(GetConfigPath());
    return false;
}

bool SaveConfigFile()
{
    if (!g_wasLoaded)
        return false;
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteInt(kVersion);
    file.WriteString(g_systemData.title);
    file.WriteCompressed(&g_settings, sizeof g_settings);
    for (const CNumberTable* table : g_persistentTables.List())
        file.WriteCompressed(table->GetValues().data(), static_cast<std::uint32_t>(table->GetValues().size_bytes()));
    WriteParts(file, g_settingsParts);
    return !file.HasFailed() && WriteFileSafely(GetConfigPath(), bytes);
}

void MarkAsKnown(CNumberTable& flags, int number)
{
    if (flags.Get(number) == 0 && flags.Set(number, 1))
        SaveConfigFile();
}
