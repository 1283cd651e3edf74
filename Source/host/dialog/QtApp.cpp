/*
 * Starts Qt when it is first needed and lets its events and those of the program's window run side
 * by side. In a modal dialog Qt's loop is in charge, and ModalScope fetches the window's events
 * from a timer. With ModelessScope it is the other way round: the window's idle step handles Qt's
 * events. The icon function is called once, while Qt starts, so SetDialogIcon has to come before
 * that.
 */
#include "host/dialog/QtApp.h"

#include "host/Text.h"
#include "host/dialog/DialogWindow.h"
#include "host/window/EventQueue.h"
#include "host/window/SystemEnd.h"
#include "host/window/X11Desktop.h"

#include <QApplication>
#include <QDialog>
#include <QFileInfo>
#include <QIcon>
#include <QLibraryInfo>
#include <QPixmap>
#include <QWidget>
#include <QWindow>

#include <cerrno>
#include <clocale>

namespace host
{
namespace
{

PictureView (*g_getIcon)() = nullptr;
int g_modelessDialogs = 0;

bool HasPlatform(const char* library)
{
    return QFileInfo::exists(QLibraryInfo::path(QLibraryInfo::PluginsPath) + "/platforms/" + library);
}

// Qt ends the whole program when it finds no display, so that is asked first.
const char* FindPlatform()
{
    // X11 is preferred even where Wayland is there too; only with xcb can ModalScope tie a dialog
    // to the program's window.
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
    // A platform that is already set, such as offscreen, is taken without a search. The one found
    // here is stored in the same variable, where HasScreen reads it.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
    {
        const char* platform = FindPlatform();
        if (!platform)
            return false;
        qputenv("QT_QPA_PLATFORM", platform);
    }
    // Static because QApplication keeps referring to both for as long as it lives.
    static int count = 1;
    static char* arguments[] = {program_invocation_short_name, nullptr};
    new QApplication(count, arguments); // lives as long as the program
    std::setlocale(LC_NUMERIC, "C");    // Qt takes the player's; files write numbers with a point
    if (g_getIcon)
        QApplication::setWindowIcon(ToPixmap(g_getIcon()));
    return true;
}

bool HasScreen()
{
    return qgetenv("QT_QPA_PLATFORM") != "offscreen" && StartQt();
}

QPixmap ToPixmap(const PictureView& picture)
{
    // The pitch counts pixels and QImage wants bytes: a pitch of 128 gives 512 bytes a row, even
    // if the picture is only 100 wide.
    return QPixmap::fromImage(QImage(reinterpret_cast<const uchar*>(picture.pixels), picture.width, picture.height,
                                     picture.pitch * 4, QImage::Format_ARGB32));
}

QString ToQt(const std::string& text)
{
    return QString::fromStdString(ToUtf8(text));
}

std::string FromQt(const QString& text, std::string_view unknown)
{
    return FromUtf8(text.toStdString(), unknown);
}

QWidget* GetOpenDialog()
{
    QWidget* const modal = QApplication::activeModalWidget();
    // The modal dialog goes first, as it can be open while another program has the focus.
    return modal ? modal : QApplication::activeWindow();
}

void SetDialogIcon(PictureView (*getIcon)())
{
    g_getIcon = getIcon;
}

void WaitForDialogs()
{
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

ModalScope::ModalScope(QWidget& dialog) : m_pad(dialog)
{
    // A dialog with a Qt parent already lies over that one and needs no tie to the program's
    // window.
    const unsigned long owner = dialog.parentWidget() ? 0 : GetX11Window();
    if (owner != 0 && QGuiApplication::platformName() == "xcb")
    {
        // Until then windowHandle() would be null.
        dialog.winId(); // gives it a window of the system
        dialog.windowHandle()->setTransientParent(QWindow::fromWinId(owner));
    }
    BlockInput(true);
    QObject::connect(&m_pump, &QTimer::timeout, [this] {
        // All waiting events are handled in one turn, with the pad followed after each; the call
        // after the loop serves turns in which none came.
        while (DispatchEvent())
            m_pad.Follow();
        m_pad.Follow();
        // Closes just the topmost dialog. One below it gets its turn at a later tick, as long as
        // the end is still asked for.
        if (auto* open = qobject_cast<QDialog*>(QApplication::activeModalWidget()); open && IsEndAsked())
            open->done(DialogWindow::kCancel); // and does not ask whether that is meant
    });
    m_pump.start(15);
}

ModalScope::~ModalScope()
{
    BlockInput(false);
}

ModelessScope::ModelessScope()
{
    ++g_modelessDialogs;
    SetIdleStep([] { QCoreApplication::processEvents(); });
}

ModelessScope::~ModelessScope()
{
    // The step is shared by all scopes. With a tray icon and a dialog the count is 2; closing the
    // dialog leaves 1, and the icon still gets its events.
    if (--g_modelessDialogs == 0)
        SetIdleStep({});
}

} // namespace host
