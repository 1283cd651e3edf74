#pragma once

#include "host/Picture.h"

#include <memory>
#include <string>

namespace host
{

// A tray icon, on the desktop's panel. A click on it arrives as
// event::TrayClicked. Main thread.
class TrayIcon
{
public:
    // Some desktops have no place for it; then it is not shown.
    TrayIcon(const PictureView& picture, const std::string& tip);
    ~TrayIcon();

    bool IsShown() const;

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace host
