/*
 * Runs a worker thread that calls Main() in a loop and parks or ends between two calls; the events
 * and the choice of lock kind are here too. Run() and the controlling methods meet in one Control
 * block, whose flags are used under its mutex. Requests to suspend or quit only set flags, and the
 * worker acts on them once Main() has returned.
 */
#include "engine/platform/thread/Thread.h"

#include "host/Threads.h"

#include <chrono>

namespace
{

// Lets go of the lock first: who wakes up takes the processor and wants it, and an idle thread may have to wait seconds
// for its next turn.
void TellOthers(std::condition_variable& changed, std::unique_lock<std::mutex>& lock)
{
    lock.unlock();
    changed.notify_all();
    lock.lock();
}

} // namespace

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
    // The thread starts while the derived class is still being built. A new Control begins
    // suspended, so Main() is not called before Resume().
    Create(priority);
}

void CThread::Create(ThreadPriority priority)
{
    Stop();
    // A new block each time: a worker that Stop() detached may still read the old one, where
    // isQuitting must stay set.
    m_control = std::make_shared<Control>();
    m_thread = std::thread([this, priority, control = m_control] { Run(this, priority, *control); });
}

void CThread::Run(CThread* owner, ThreadPriority priority, Control& control)
{
    if (priority == ThreadPriority::Idle)
        host::LowerThreadPriority();

    std::unique_lock lock(control.mutex);
    while (!control.isQuitting)
    {
        if (control.isSuspended)
        {
            control.isParked = true;
            TellOthers(control.changed, lock);
            // Quitting ends this wait too, and the loop condition then leaves without another call
            // of Main().
            control.changed.wait(lock, [&] { return !control.isSuspended || control.isQuitting; });
            continue;
        }
        // Cleared under the same lock that saw isSuspended false, so Suspend() cannot take a
        // worker for parked that is about to enter Main().
        control.isParked = false;
        lock.unlock();
        owner->Main();
        lock.lock();
    }
    control.hasEnded = true;
    TellOthers(control.changed, lock);
}

void CThread::Suspend()
{
    std::unique_lock lock(m_control->mutex);
    m_control->isSuspended = true;
    if (std::this_thread::get_id() != m_thread.get_id())
        m_control->changed.wait(lock, [this] { return m_control->isParked || m_control->hasEnded; });
}

void CThread::AskToSuspend()
{
    const std::lock_guard guard(m_control->mutex);
    m_control->isSuspended = true;
}

bool CThread::IsParked() const
{
    const std::lock_guard guard(m_control->mutex);
    return m_control->isParked || m_control->hasEnded;
}

void CThread::Resume()
{
    const std::lock_guard guard(m_control->mutex);
    m_control->isSuspended = false;
    m_control->changed.notify_all();
}

void CThread::Wait()
{
    // A parked worker would never reach its end.
    Resume();
    std::unique_lock lock(m_control->mutex);
    m_control->changed.wait(lock, [this] { return m_control->hasEnded; });
}

void CThread::Close()
{
    const std::lock_guard guard(m_control->mutex);
    m_control->isQuitting = true;
    m_control->changed.notify_all();
}

void CThread::Stop()
{
    if (!m_thread.joinable())
        return;
    Close();
    // Once isQuitting is set, a parked worker cannot enter Main() again. It may wake up later on
    // its own, since its lambda holds the Control. One that is not parked may be using the owner,
    // so it is joined.
    if (IsParked())
        m_thread.detach();
    else
        m_thread.join();
}

bool CThread::HasEnded() const
{
    const std::lock_guard guard(m_control->mutex);
    return m_control->hasEnded;
}
