/*
 * Asks the servers from the game's definition for a text about the newest version and hands an
 * update over to a separate program. The first line of that text is the version; of the others,
 * those ending in ".txt" lead to the release notes and the rest go into a list in the temporary
 * folder. RunUpdate does all this and returns an Outcome, from which RunUpdateCheck decides
 * whether the program is started or a failure is shown. The result is kept, so that main can later
 * tell a start given up for an update from a failed one.
 */
#include "app/UpdateCheck.h"

#include "app/UpdateDialogs.h"
#include "app/VersionString.h"
#include "engine/platform/WinInetHttp.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "host/Paths.h"
#include "host/Process.h"
#include "host/dialog/Dialogs.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cstring>

namespace
{

bool g_hasStartedUpdate = false;

constexpr const char* kCaption = "自動アップデート";
constexpr const char* kUpdateProgram = "\\Novamend.exe";
constexpr const char* kFileList = "\\__NovamendFileList.tmp";

enum class Outcome
{
    NothingToDo, // no newer version, or the player does not want it
    Wanted,
    Failed, // and the player has been told
};

// Tells the player and yields the outcome in one step, so that RunUpdate can leave with "return
// Fail(...)".
Outcome Fail(const char* reason)
{
    host::MessageBox(reason, kCaption);
    return Outcome::Failed;
}

bool HasUpdates()
{
    return g_systemData.offerUpdates &&
           std::ranges::any_of(g_systemData.updateUrls, [](const std::string& url) { return !url.empty(); });
}

std::string ReadText(CWinInetHttp& http, const std::string& url)
{
    std::string text;
    if (!http.Open(url))
        return text;
    char part[1024];
    // Zero or a negative count ends the reading, and what has arrived until then is returned. Of
    // each part only what stands before a zero byte is taken.
    for (int count; (count = http.Read(part, sizeof part)) > 0;)
        text.append(part, strnlen(part, count));
    return text;
}

// The first server that has something to say.
std::string ReadNews(CWinInetHttp& http)
{
    // A server that cannot be reached counts like one with an empty answer: the next address gets
    // its turn.
    for (const std::string& url : g_systemData.updateUrls)
        if (std::string text = url.empty() ? "" : ReadText(http, url); !text.empty())
            return text;
    return {};
}

// Takes the first line out of the text, with all that ends it.
std::string TakeLine(std::string& text)
{
    const std::string line = text.substr(0, text.find_first_of("\r\n"));
    // Swallows blank lines too: "1.3\r\n\r\nabc" gives "1.3" and leaves "abc". Without any line
    // break the whole text is the line and nothing is left, so a loop over the lines comes to an
    // end.
    text.erase(0, text.find_first_not_of("\r\n", line.size()));
    return line;
}

// The folder is everybody's: what lies there under the name may be somebody else's, or lead elsewhere.
bool WriteFileList(const std::string& list)
{
    const std::string path = host::GetTempFolder() + kFileList;
    host::RemoveFile(path);
    CFile file;
    // Closing counts as well, since a write may fail only then. A list written in part is a
    // failure.
    return file.Open(path, host::OpenMode::WriteNew) &&
           file.Write(list.data(), static_cast<std::uint32_t>(list.size())) == list.size() && file.Close();
}

Outcome RunUpdate()
{
    CWinInetHttp http("Vostrel_Novamend for " + g_systemData.titleId + " (" + g_systemData.version + ") @Checker");
    std::string news = ReadNews(http);
    const CVersionString newest(TakeLine(news));
    // An empty answer from all servers ends here too, because an empty text is no valid version.
    if (!newest.IsValid())
        return Fail("ネットワーク接続時にエラーが発生しました");
    if (!IsOlderVersion(CVersionString(g_systemData.version), newest))
        return Outcome::NothingToDo;

    std::string files;
    std::string releaseNotes;
    while (!news.empty())
    {
        const std::string line = TakeLine(news);
        if (!line.ends_with(".txt"))
            files += line + "\r\n";
        else if (releaseNotes.empty())
            releaseNotes = ReadText(http, line);
    }
    // Written before the player is asked, so the offer appears only when the list is in place.
    if (!WriteFileList(files))
        return Fail("一時ファイル作成時にエラーが発生しました\nTMP環境変数をご確認ください");
    return ShowUpdate(releaseNotes) ? Outcome::Wanted : Outcome::NothingToDo;
}

bool StartUpdateProgram()
{
    // "-n" and the path of the game form a single argument, without a space between them.
    return host::StartProgram(host::ToDiskPath(GetProgramFolder() + kUpdateProgram),
                              {"-n" + host::ToDiskPath(host::GetProgramPath())});
}

} // namespace

bool AskUpdateCheck()
{
    return HasUpdates() && !g_settings.autoUpdate &&
           host::MessageBox(g_systemData.updateQuestion, g_systemData.title, host::Buttons::YesNo,
                            host::Icon::Information) == host::Answer::Yes;
}

bool RunUpdateCheck()
{
    const Outcome outcome = HasUpdates() ? RunUpdate() : Outcome::NothingToDo;
    if (outcome == Outcome::NothingToDo)
        return false;
    // The program starts only when the player wanted it. A failed check and a program that would
    // not start both lead to the failure dialog, after which false lets the game go on as usual.
    g_hasStartedUpdate = outcome == Outcome::Wanted && StartUpdateProgram();
    if (!g_hasStartedUpdate)
        ShowUpdateFailure();
    return g_hasStartedUpdate;
}

bool HasStartedUpdate()
{
    return g_hasStartedUpdate;
}
