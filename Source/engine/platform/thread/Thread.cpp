#include "engine/platform/thread/Thread.h"

#include "host/Threads.h"

#include <chrono>

std::unique_ptr<CCriticalSectionBase> CCriticalSectionBase::Create(bool threadSafe)
{
    if (threadSafe)
        return std::make_unique<CCriticalSection>();
    return std::make_unique<CCriticalSectionDummy>();
}

void CEvent::Set()
{
    const std::lock_guard guard(m_mutex);
    m_signalled = true;
    m_changed.notify_all();
}

void CEvent::Reset()
{
    const std::lock_guard guard(m_mutex);
    m_signalled = false;
}

bool CEvent::IsSet() const
{
    const std::lock_guard guard(m_mutex);
    return m_signalled;
}

void CEvent::Wait() const
{
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_signalled; });
}

bool CEvent::Wait(int milliseconds) const
{
    std::unique_lock lock(m_mutex);
    return m_changed.wait_for(lock, std::chrono::milliseconds(milliseconds), [this] { return m_signalled; });
}

CThread::CThread(ThreadPriority priority)
{
    Create(priority);
}

void CThread::Create(ThreadPriority priority)
{
    Stop();
    m_suspended = true;
    m_quit = false;
    m_ended = false;
    m_thread = std::thread([this, priority] { Run(priority); });
}

void CThread::Run(ThreadPriority priority)
{
    if (priority == ThreadPriority::Idle)
        host::LowerThreadPriority();

    std::unique_lock lock(m_mutex);
    while (!m_quit)
    {
        if (m_suspended)
        {
            m_parked = true;
            m_changed.notify_all();
            m_changed.wait(lock, [this] { return !m_suspended || m_quit; });
            m_parked = false;
            continue;
        }
        lock.unlock();
        Main();
        lock.lock();
    }
    m_ended = true;
    m_changed.notify_all();
}

void CThread::Suspend()
{
    std::unique_lock lock(m_mutex);
    m_suspended = true;
    if (std::this_thread::get_id() != m_thread.get_id())
        m_changed.wait(lock, [this] { return m_parked || m_ended; });
}

void CThread::AskToSuspend()
{
    const std::lock_guard guard(m_mutex);
    m_suspended = true;
}

bool CThread::IsParked() const
{
    const std::lock_guard guard(m_mutex);
    return m_parked || m_ended;
}

void CThread::Resume()
{
    const std::lock_guard guard(m_mutex);
    m_suspended = false;
    m_changed.notify_all();
}

void CThread::Wait()
{
    Resume();
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_ended; });
}

void CThread::Close()
{
    const std::lock_guard guard(m_mutex);
    m_quit = true;
    m_changed.notify_all();
}

void CThread::Stop()
{
    Close();
    if (m_thread.joinable())
        m_thread.join();
}

bool CThread::HasEnded() const
{
    const std::lock_guard guard(m_mutex);
    return m_ended;
}
