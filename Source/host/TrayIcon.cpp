/*
 * Puts a picture with a tip into the desktop's tray through Qt and turns its activation into a
 * TrayClicked event. Without a display or a tray m_impl stays null, which is what IsShown reports.
 */
#include "host/TrayIcon.h"

#include "host/Events.h"
#include "host/QtApp.h"
#include "host/Text.h"

#include <QIcon>
#include <QPixmap>
#include <QSystemTrayIcon>

namespace host
{

struct TrayIcon::Impl
{
    // Built before the icon and destroyed after it, so Qt's events are handled during the icon's
    // whole life.
    ModelessScope scope;
    QSystemTrayIcon icon;
};

TrayIcon::TrayIcon(const PictureView& picture, const std::string& tip)
{
    if (!StartQt() || !QSystemTrayIcon::isSystemTrayAvailable())
        return;
    m_impl = std::make_unique<Impl>();
    // QImage only points at the caller's pixels; the pixmap made from it holds its own copy. Qt
    // counts the pitch in bytes, hence the 4.
    const QImage image(reinterpret_cast<const uchar*>(picture.pixels), picture.width, picture.height, picture.pitch * 4,
                       QImage::Format_ARGB32);
    m_impl->icon.setIcon(QPixmap::fromImage(image));
    m_impl->icon.setToolTip(QString::fromStdString(ToUtf8(tip)));
    QObject::connect(&m_impl->icon, &QSystemTrayIcon::activated, [] { PostEvent(event::TrayClicked{}); });
    m_impl->icon.show();
}

TrayIcon::~TrayIcon() = default;

bool TrayIcon::IsShown() const
{
    return m_impl != nullptr;
}

} // namespace host
