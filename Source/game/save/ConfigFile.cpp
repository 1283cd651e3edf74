/*
 * Loads and saves one file made of a version, a title, the settings, the persistent tables and the
 * registered parts. Until LoadConfigFile has run, PackConfig yields nothing and so nothing is
 * written. Saving packs the state on the calling thread; the bytes are written at once, or by
 * WriteDueConfigFile on another thread after g_isDue was set. At most one such write runs, held in
 * g_writing, so an older state cannot land on a newer one.
 */
#include "game/save/ConfigFile.h"

#include "engine/platform/file/File.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "game/save/ProgressFiles.h"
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
#include <chrono>
#include <future>
#include <utility>

namespace
{

constexpr int kVersion = 110;

bool g_wasLoaded = false;
bool g_isDue = false;
std::future<void> g_writing; // beside the game
const GlobalState kState([] {
    g_wasLoaded = g_isDue = false;
    g_writing = {}; // ends with it
});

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
    // Reading, upgrading and checking work on a copy, so a block that cannot be read leaves
    // g_settings alone.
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
    // With 80 stored values and 100 places the last 20 keep their defaults; with 120 stored the
    // surplus is ignored.
    const std::size_t count = std::min(stored.size(), table.GetValues().size());
    std::copy_n(stored.begin(), count, table.GetValues().begin());
    return true;
}

bool ReadConfig(CFile& file)
{
    if (file.ReadInt() != kVersion || file.GetString() != g_systemData.title || !ReadSettings(file))
        return false;
    const auto tables = g_persistentTables.List();
    // The tables have no names in the file: the order of List() is part of the format and must
    // match PackConfig.
    if (!std::ranges::all_of(tables, [&file](CNumberTable* table) { return ReadTable(file, *table); }))
        return false;
    for (int color = 0; color < g_gameTables.characterColors.GetCount(); ++color)
        ApplyCharColor(color); // a character may have had another one when the file was written
    return ReadParts(file, g_settingsParts);
}

// Empty when it cannot be written, or when there is nothing to write yet.
std::vector<std::uint8_t> PackConfig()
{
    std::vector<std::uint8_t> bytes;
    if (!g_wasLoaded)
        return bytes;
    CFile file(bytes);
    file.WriteInt(kVersion);
    file.WriteString(g_systemData.title);
    file.WriteCompressed(&g_settings, sizeof g_settings);
    for (const CNumberTable* table : g_persistentTables.List())
        file.WriteCompressed(table->GetValues().data(), static_cast<std::uint32_t>(table->GetValues().size_bytes()));
    WriteParts(file, g_settingsParts);
    // A partly filled buffer is dropped, so callers need only test for empty.
    if (file.HasFailed())
        bytes.clear();
    return bytes;
}

} // namespace

bool LoadConfigFile()
{
    // Set before the file is looked for, so that a first start without one can save as well.
    g_wasLoaded = true;
    SetDefaults();
    if (!host::GetFileInfo(GetConfigPath()))
        return false;

    CFile file;
    if (file.Open(GetConfigPath()) && ReadConfig(file))
        return true;
    file.Close();
    // ReadConfig may have applied settings or tables before it failed, hence the defaults a second
    // time.
    SetDefaults();
    KeepUnreadFile(GetConfigPath());
    return false;
}

bool SaveConfigFile()
{
    // This write contains whatever was still due.
    g_isDue = false;
    if (g_writing.valid())
        g_writing.get(); // or the older state would come last
    const std::vector<std::uint8_t> bytes = PackConfig();
    return !bytes.empty() && WriteProgressFile(GetConfigPath(), bytes);
}

void SaveConfigFileSoon()
{
    if (g_loadsBesideGame)
        g_isDue = true;
    else
        SaveConfigFile();
}

void WriteDueConfigFile()
{
    // A wait of zero seconds only asks. While the last write runs, g_isDue stays set and a later
    // frame tries again, so several changes end up in one write.
    if (!g_isDue || (g_writing.valid() && g_writing.wait_for(std::chrono::seconds(0)) == std::future_status::timeout))
        return;
    g_isDue = false;
    if (std::vector<std::uint8_t> bytes = PackConfig(); !bytes.empty())
        g_writing = std::async(std::launch::async,
                               [path = GetConfigPath(), bytes = std::move(bytes)] { WriteProgressFile(path, bytes); });
}

void MarkAsKnown(CNumberTable& flags, int number)
{
    if (flags.Get(number) == 0 && flags.Set(number, 1))
        SaveConfigFileSoon();
}
