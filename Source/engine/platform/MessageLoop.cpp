/*
 * Dispatches host events and calls idle whenever there was none, until m_bQuit is set.
 */
#include "engine/platform/MessageLoop.h"

#include "host/DialogWindow.h"
#include "host/Events.h"

void CMessageLoop::RunMessageLoop(const std::function<void()>& idle)
{
    while (!m_bQuit)
    {
        if (!host::DispatchEvent())
            idle();
    }
    // Cleared at the end, not at the start, so a quit set beforehand still counts.
    m_bQuit = false;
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
