#pragma once

#include <functional>

// The program's main loop: hands out the window's events, and makes one frame whenever none is waiting.
// Main thread only.
class CMessageLoop
{
public:
    // Runs until somebody calls Quit(); false when the desktop has ended the program before that.
    bool RunMessageLoop(const std::function<void()>& idle);
    // For a program of nothing but dialogs.
    void RunMessageLoop();

    // The loop ends after the event or frame that is being handled.
    void Quit() { m_bQuit = true; }
    bool IsQuitting() const { return m_bQuit; }

private:
    bool m_bQuit = false;
};

CMessageLoop& GetMessageLoop();
