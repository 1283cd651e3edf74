#pragma once

#include "host/window/Input.h"

#include <array>

class QWidget;

namespace host
{

// Lets the player go through a modal dialog with his pad: cross and stick are the arrow keys, and two buttons Enter and
// Escape (SetDialogButtons). The buttons count when they are let go, so that the game sees nothing of them afterwards;
// those that were held when the dialog opened do not count.
class DialogPad
{
public:
    explicit DialogPad(QWidget& dialog);
    ~DialogPad();
    DialogPad(const DialogPad&) = delete;
    DialogPad& operator=(const DialogPad&) = delete;

    // After each event of the program's window, and every few milliseconds.
    void Follow();

private:
    void FollowArrows(int arrow);
    void FollowButton(int button, bool isDown);

    QWidget& m_dialog;
    int m_arrow; // that is held; kNoArrow
    double m_repeatTime = 0;
    std::array<bool, 2> m_isHeld;
    std::array<bool, 2> m_wasPressedHere{};
};

} // namespace host
