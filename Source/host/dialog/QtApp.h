#pragma once

#include "host/Picture.h"
#include "host/dialog/DialogPad.h"

#include <QPixmap>
#include <QString>
#include <QTimer>

#include <string>
#include <string_view>

class QWidget;

// What every dialog of this folder stands on; nobody else includes it. Main thread.
namespace host
{

// Starts Qt with the first dialog; false when there is no display to show it on.
bool StartQt();

// Qt can also draw into memory, where nobody answers.
bool HasScreen();

QPixmap ToPixmap(const PictureView& picture);
QString ToQt(const std::string& text);
std::string FromQt(const QString& text, std::string_view unknown = "?");

// The dialog that a new one lies over; null when that is the program's window.
QWidget* GetOpenDialog();

// Presses a key ("Return") where the focus is, when this dialog has the player's attention.
void PressInDialog(QWidget& dialog, const std::string& key);

// A modal dialog lies over the program's window, which goes on handling its events but takes no input. The pad leads
// through the dialog.
class ModalScope
{
public:
    explicit ModalScope(QWidget& dialog);
    ~ModalScope();

private:
    DialogPad m_pad;
    QTimer m_pump;
};

// Something of Qt stays on the desktop while the game goes on: its events are handled with the window's.
class ModelessScope
{
public:
    ModelessScope();
    ~ModelessScope();
    ModelessScope(const ModelessScope&) = delete;
    ModelessScope& operator=(const ModelessScope&) = delete;
};

} // namespace host
