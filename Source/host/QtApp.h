#pragma once

#include <QTimer>

class QWidget;

// What every dialog of this folder stands on; nobody else includes it. Main thread.
namespace host
{

// Starts Qt with the first dialog; false when there is no display to show it on.
bool StartQt();

// A modal dialog lies over the program's window, which goes on handling its events but takes no input.
class ModalScope
{
public:
    explicit ModalScope(QWidget& dialog);
    ~ModalScope();

private:
    QTimer m_pump;
};

// Something of Qt stays on the desktop while the game goes on: its events are handled with the window's.
class ModelessScope
{
public:
    ModelessScope();
    ~ModelessScope();
};

} // namespace host
