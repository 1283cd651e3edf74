/*
 * Hands out waiting events first and calls the idle function only when there is none, until Quit()
 * or the desktop ends the loop.
 */
#include "engine/platform/window/MessageLoop.h"

#include "host/dialog/DialogWindow.h"
#include "host/window/Events.h"
#include "host/window/SystemEnd.h"

#include <utility>

bool CMessageLoop::RunMessageLoop(const std::function<void()>& idle)
{
    while (!m_bQuit && !host::IsEndAsked())
    {
        if (!host::DispatchEvent())
            idle();
    }
    // Clears the flag, so that the shared loop can run again.
    return std::exchange(m_bQuit, false);
}

void CMessageLoop::RunMessageLoop()
{
    RunMessageLoop(host::WaitForDialogs);
}

CMessageLoop& GetMessageLoop()
{
    static CMessageLoop loop;
    return loop;
}
