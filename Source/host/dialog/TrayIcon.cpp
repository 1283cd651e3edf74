/*
 * Puts an icon into the desktop's tray and posts event::TrayClicked when it is activated. The Impl
 * exists only where Qt could start and a tray is available.
 */
#include "host/dialog/TrayIcon.h"

#include "host/dialog/QtApp.h"
#include "host/window/Events.h"

#include <QIcon>
#include <QSystemTrayIcon>

namespace host
{

struct TrayIcon::Impl
{
    // Declared before the icon and so destroyed after it.
    ModelessScope scope;
    QSystemTrayIcon icon;
};

TrayIcon::TrayIcon(const PictureView& picture, const std::string& tip)
{
    if (!StartQt() || !QSystemTrayIcon::isSystemTrayAvailable())
        return;
    m_impl = std::make_unique<Impl>();
    m_impl->icon.setIcon(ToPixmap(picture));
    m_impl->icon.setToolTip(ToQt(tip));
    QObject::connect(&m_impl->icon, &QSystemTrayIcon::activated, [] { PostEvent(event::TrayClicked{}); });
    m_impl->icon.show();
}

TrayIcon::~TrayIcon() = default;

bool TrayIcon::IsShown() const
{
    return m_impl != nullptr;
}

} // namespace host
