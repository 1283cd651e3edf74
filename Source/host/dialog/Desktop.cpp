#include "host/dialog/Desktop.h"

#include "host/Process.h"
#include "host/Text.h"
#include "host/dialog/QtApp.h"

#include <QApplication>
#include <QClipboard>

#include <strings.h>

namespace host
{

bool OpenWebAddress(const std::string& address)
{
    const bool isWeb =
        strncasecmp(address.c_str(), "http://", 7) == 0 || strncasecmp(address.c_str(), "https://", 8) == 0;
    return isWeb && StartProgram("xdg-open", {ToUtf8(address)});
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
