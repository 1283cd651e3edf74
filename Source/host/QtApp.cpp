#include "host/QtApp.h"

#include "host/EventQueue.h"
#include "host/X11Desktop.h"

#include <QApplication>
#include <QFileInfo>
#include <QLibraryInfo>
#include <QWidget>
#include <QWindow>

#include <clocale>

namespace host
{
namespace
{

bool HasPlatform(const char* library)
{
    return QFileInfo::exists(QLibraryInfo::path(QLibraryInfo::PluginsPath) + "/platforms/" + library);
}

// Qt ends the whole program when it finds no display, so that is asked first.
const char* FindPlatform()
{
    if (HasPlatform("libqxcb.so") && x11::IsThere())
        return "xcb";
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY") && HasPlatform("libqwayland-generic.so"))
        return "wayland";
    return nullptr;
}

} // namespace

bool StartQt()
{
    if (qApp)
        return true;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
    {
        const char* platform = FindPlatform();
        if (!platform)
            return false;
        qputenv("QT_QPA_PLATFORM", platform);
    }
    static int count = 1;
    static char name[] = "Emberquill";
    static char* arguments[] = {name, nullptr};
    new QApplication(count, arguments); // lives as long as the program
    std::setlocale(LC_NUMERIC, "C"); // Qt takes the player's; files write numbers with a point
    return true;
}

ModalScope::ModalScope(QWidget& dialog)
{
    if (const unsigned long owner = GetX11Window(); owner != 0 && QGuiApplication::platformName() == "xcb")
    {
        dialog.winId(); // gives it a window of the system
        dialog.windowHandle()->setTransientParent(QWindow::fromWinId(owner));
    }
    BlockInput(true);
    QObject::connect(&m_pump, &QTimer::timeout, [] {
        while (DispatchEvent())
            ;
    });
    m_pump.start(15);
}

ModalScope::~ModalScope()
{
    BlockInput(false);
}

ModelessScope::ModelessScope()
{
    SetIdleStep([] { QCoreApplication::processEvents(); });
}

ModelessScope::~ModelessScope()
{
    SetIdleStep({});
}

} // namespace host
