/*
 * Loads objects on the queue's own thread, or on the thread that needs one first. Add pushes onto
 * a list without taking the lock; whoever holds m_mutex next moves these requests into m_requests
 * with TakeAdded. Take removes a request and marks its target Loading under the lock, so that one
 * thread alone gets the job. Carry then runs it outside the lock, stores Ready or Failed and wakes
 * those who wait.
 */
#include "engine/platform/thread/LoadQueue.h"

#include "engine/platform/Trace.h"
#include "engine/platform/thread/LoadsBesideGame.h"

#include <algorithm>
#include <cassert>
#include <exception>
#include <utility>

namespace
{

// What this thread is loading right now.
thread_local const Loadable* t_loading = nullptr;

// For what the next frame does again: whoever plays goes on without it, since the worker may have lost the processor
// while it holds the lock, on a busy one for seconds.
std::unique_lock<std::mutex> LockForFrame(std::mutex& mutex)
{
    return g_loadsBesideGame ? std::unique_lock(mutex, std::try_to_lock) : std::unique_lock(mutex);
}

} // namespace

void Loadable::FinishPendingLoad() const
{
    // A load that uses its own object must not wait for itself: its request is already taken, and
    // the state would stay Loading for good.
    if (t_loading != this)
        m_loadQueue->Finish(*this);
}

bool Loadable::TryFinishLoad() const
{
    return IsLoaded() || HasLoadFailed() || t_loading == this || m_loadQueue->TryFinish(*this);
}

bool Loadable::CancelLoad()
{
    return !IsLoaded() && !HasLoadFailed() && t_loading != this && m_loadQueue->Cancel(*this);
}

void Loadable::PrioritizeLoad()
{
    if (GetLoadState() == LoadState::Queued)
        m_loadQueue->Prioritize(*this);
}

bool Loadable::IsLoadAbandoned()
{
    return t_loading && t_loading->m_loadQueue->m_isEnding;
}

void LoadQueueBase::Abandon()
{
    // Set before Stop, so that a load still running can learn of it through IsLoadAbandoned and
    // give up early.
    m_isEnding = true;
    Stop();
    TakeAdded();
    for (const Request& request : m_requests)
    {
        if (const std::shared_ptr<Loadable> target = request.target.lock())
            target->SetLoadState(LoadState::Failed);
    }
}

void LoadQueueBase::Add(Loadable& target, std::function<bool()> load)
{
    // The queue keeps a weak pointer, so the target must already belong to a shared_ptr. If its
    // owners drop it before its turn, the load is skipped.
    assert(!target.weak_from_this().expired());
    target.m_loadQueue = this;
    // Must precede the push: from then on another thread may take the request and set Loading.
    target.SetLoadState(LoadState::Queued);
    auto* const added = new Added{{target.weak_from_this(), std::move(load)}, m_added};
    // A failed exchange writes the current head into added->next, so the loop needs no body.
    while (!m_added.compare_exchange_weak(added->next, added))
    {
    }
}

// Under the lock, before anybody looks at the list.
void LoadQueueBase::TakeAdded()
{
    Requests requests;
    // The list has the newest first. Adding A, B, C leaves C, B, A, and push_front turns that
    // round before it goes behind the older requests.
    for (Added* next = m_added.exchange(nullptr); next;)
    {
        const std::unique_ptr<Added> added(next);
        next = added->next;
        requests.push_front(std::move(added->request));
    }
    m_requests.splice(m_requests.end(), requests);
}

void LoadQueueBase::StartIfPending()
{
    const auto lock = LockForFrame(m_mutex);
    if (!lock || m_running)
        return;
    TakeAdded();
    if (m_requests.empty())
        return;
    m_running = true;
    Resume();
}

void LoadQueueBase::Flush()
{
    if (!g_loadsBesideGame)
    {
        Suspend();
        const std::lock_guard guard(m_mutex);
        // Lets the next StartIfPending resume the thread.
        m_running = false;
    }
    while (LoadNext())
    {
    }
}

std::size_t LoadQueueBase::GetCount()
{
    const std::lock_guard guard(m_mutex);
    TakeAdded();
    return m_requests.size();
}

void LoadQueueBase::Main()
{
    if (LoadNext())
        return;
    // Looks again under the lock, since a request may have come after LoadNext found none.
    const std::lock_guard guard(m_mutex);
    TakeAdded();
    if (m_requests.empty())
    {
        m_running = false;
        Suspend();
    }
}

bool LoadQueueBase::LoadNext()
{
    std::unique_lock lock(m_mutex);
    TakeAdded();
    if (m_requests.empty())
        return false;
    const Job job = Take(m_requests.begin());
    lock.unlock();
    Carry(job);
    return true;
}

void LoadQueueBase::Finish(const Loadable& target)
{
    std::unique_lock lock(m_mutex);
    TakeAdded();
    const auto request = Find(target);
    // No request means that another thread has taken it or that it is done. The wait below returns
    // at once unless the state is Loading.
    const Job job = request != m_requests.end() ? Take(request) : Job();
    lock.unlock();
    if (job.target)
        Carry(job);
    else
        target.m_loadState.wait(LoadState::Loading);
}

bool LoadQueueBase::TryFinish(const Loadable& target)
{
    std::unique_lock lock(m_mutex, std::try_to_lock);
    if (!lock)
        return false;
    TakeAdded();
    const auto request = Find(target);
    // False while another thread is loading the target, so the caller can ask again later.
    if (request == m_requests.end())
        return target.GetLoadState() != LoadState::Loading;
    const Job job = Take(request);
    lock.unlock();
    Carry(job);
    return true;
}

bool LoadQueueBase::Cancel(Loadable& target)
{
    std::unique_lock lock(m_mutex);
    TakeAdded();
    const auto request = Find(target);
    if (request == m_requests.end())
    {
        // Too late to cancel. Waiting for the running load means that it no longer touches the
        // target once this returns.
        lock.unlock();
        target.m_loadState.wait(LoadState::Loading);
        return false;
    }
    m_requests.erase(request);
    target.SetLoadState(LoadState::Failed);
    return true;
}

void LoadQueueBase::Prioritize(const Loadable& target)
{
    const auto lock = LockForFrame(m_mutex);
    if (!lock)
        return;
    TakeAdded();
    const auto request = Find(target);
    if (request != m_requests.end())
        m_requests.splice(m_requests.begin(), m_requests, request);
}

LoadQueueBase::Requests::iterator LoadQueueBase::Find(const Loadable& target)
{
    // Compares owners instead of addresses, which also works for requests whose target has
    // expired.
    const std::weak_ptr<const Loadable> wanted = target.weak_from_this();
    return std::find_if(m_requests.begin(), m_requests.end(), [&wanted](const Request& request) {
        return !request.target.owner_before(wanted) && !wanted.owner_before(request.target);
    });
}

LoadQueueBase::Job LoadQueueBase::Take(Requests::iterator request)
{
    // Needs the lock. The strong pointer in the job keeps the target alive until its load is over.
    Job job{request->target.lock(), std::move(request->load)};
    m_requests.erase(request);
    if (job.target)
        job.target->SetLoadState(LoadState::Loading);
    return job;
}

void LoadQueueBase::Carry(const Job& job)
{
    if (!job.target)
        return;
    // Loads can nest when one finishes another object on the same thread, so the outer target is
    // put back afterwards.
    const Loadable* outer = std::exchange(t_loading, job.target.get());
    bool loaded = false;
    try
    {
        loaded = job.load();
    }
    catch (const std::exception& error)
    {
        Trace("%s", error.what());
    }
    t_loading = outer;

    job.target->SetLoadState(loaded ? LoadState::Ready : LoadState::Failed);
    job.target->m_loadState.notify_all();
}
