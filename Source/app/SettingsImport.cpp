/*
 * Looks for settings files of other games in the folders beside this game's user data folder and
 * takes over the one the player picks. The search keeps path, title and date of each usable file;
 * once the player has confirmed a choice, that file is opened anew and its settings block is read.
 */
#include "app/SettingsImport.h"

#include "app/InportDialog.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "host/Paths.h"
#include "host/dialog/Dialogs.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <cstdio>

namespace
{

// The settings are read as one block of sizeof(Settings) bytes, so a file that starts with another
// number is passed over.
constexpr int kVersion = 110;

struct OtherGame
{
    std::string path;
    std::string title;
    std::string date;
};

std::string FormatDate(const host::LocalTime& time)
{
    char text[64];
    std::snprintf(text, sizeof text, "%04d/%02d/%02d %02d:%02d:%02d", time.year, time.month, time.day, time.hour,
                  time.minute, time.second);
    return text;
}

std::vector<OtherGame> FindOtherGames()
{
    const std::string own = host::GetFullPath(g_userDataFolder + "Save\\Config.dat");
    // The data folder ends in a separator, which is cut off first so that the last path part is
    // the folder's own name and what is left is its parent.
    const std::string parent = WithSeparator(GetFolderOf(g_userDataFolder.substr(0, g_userDataFolder.size() - 1)));
    std::vector<OtherGame> games;
    for (const host::FileInfo& folder : host::ListFolder(parent).value_or(std::vector<host::FileInfo>()))
    {
        const std::string path = parent + folder.name + "\\Save\\Config.dat";
        CFile file;
        // Comparing full paths keeps this game out of its own list. The version has to be read
        // before the title, which follows it in the file.
        if (folder.isFolder && !folder.name.starts_with('.') && host::GetFullPath(path) != own && file.Open(path) &&
            file.ReadInt() == kVersion)
            games.push_back({path, file.GetString(), FormatDate(file.GetLastWriteTime())});
    }
    return games;
}

// The result points into games, so that list must outlive it. A No leads back to the list; a
// negative choice ends with nullptr.
const OtherGame* Choose(const std::vector<OtherGame>& games)
{
    std::vector<CInportDialog::Entry> entries;
    for (const OtherGame& game : games)
        entries.push_back({game.title, game.date});
    for (;;)
    {
        const int chosen = CInportDialog(entries).Choose();
        if (chosen < 0)
            return nullptr;
        if (host::MessageBox(games[chosen].title + "のコンフィグデータをインポートしますか？", g_systemData.title,
                             host::Buttons::YesNo) == host::Answer::Yes)
            return &games[chosen];
    }
}

bool Import(const OtherGame& game)
{
    CFile file;
    // Reading goes into a copy, so a file that turns out unreadable leaves g_settings as it was.
    Settings settings = g_settings;
    if (!file.Open(game.path) || file.ReadInt() != kVersion || file.SkipString() == 0 ||
        !file.ReadCompressed(&settings, sizeof settings))
        return false;
    ImportSettings(settings);
    return true;
}

} // namespace

// True only says that other games were found: it is also the result when the player declines or
// the reading fails.
bool ImportSettings()
{
    const std::vector<OtherGame> games = FindOtherGames();
    if (games.empty())
        return false;
    if (host::MessageBox("インポート可能な他のゲームの設定ファイルが見つかりました\n"
                         "他のゲームで設定したコンフィグデータを引き継げます\n"
                         "一覧を表示してインポートしますか？\n\n"
                         "※ボイスなどの一部設定は引き継がれません",
                         g_systemData.title, host::Buttons::YesNo) != host::Answer::Yes)
        return true;
    if (const OtherGame* game = Choose(games); game && !Import(*game))
        host::MessageBox("インポート元のデータの読み込みに失敗しました");
    return true;
}
