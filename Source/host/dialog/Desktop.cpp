/*
 * Checks an address or a file before handing it to xdg-open, and passes text between the game's
 * encoding and Qt's clipboard as long as Qt can be started.
 */
#include "host/dialog/Desktop.h"

#include "base/Sjis.h"
#include "host/Files.h"
#include "host/Paths.h"
#include "host/Process.h"
#include "host/Text.h"
#include "host/dialog/QtApp.h"

#include <QApplication>
#include <QClipboard>

#include <algorithm>
#include <strings.h>

namespace host
{

bool OpenWebAddress(const std::string& address)
{
    const bool isWeb =
        strncasecmp(address.c_str(), "http://", 7) == 0 || strncasecmp(address.c_str(), "https://", 8) == 0;
    return isWeb && StartProgram("xdg-open", {ToUtf8(address)});
}

bool OpenDocument(const std::string& path)
{
    static constexpr std::string_view kKinds[] = {"txt", "htm", "html", "pdf", "png", "jpg", "jpeg", "bmp", "gif"};
    const std::string full = GetFullPath(path); // what a link leads to
    const std::optional<FileInfo> file = GetFileInfo(full);
    // The ending is taken from the resolved path and lower-cased, so NOTES.TXT counts as txt,
    // while a link named a.txt is judged by the file it leads to.
    const bool isDocument = std::ranges::count(kKinds, sjis::ToLower(sjis::Extension(full))) > 0;
    return file && !file->isFolder && isDocument && StartProgram("xdg-open", {ToDiskPath(full)});
}

std::string GetClipboardText()
{
    return StartQt() ? FromQt(QApplication::clipboard()->text(), "") : "";
}

void SetClipboardText(const std::string& text)
{
    if (StartQt())
        QApplication::clipboard()->setText(ToQt(text));
}

} // namespace host
