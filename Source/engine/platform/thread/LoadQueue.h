#pragma once

#include "engine/platform/thread/Thread.h"

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <type_traits>

class LoadQueueBase;

enum class LoadState
{
    Ready = 0,
    Queued = 1,
    Loading = 2,
    Failed = 3,
};

// Base of what can be loaded in the background. Its users call FinishLoad() before they touch what the
// load fills; that costs nothing once it is there. Inside the load itself it returns at once.
class Loadable : public std::enable_shared_from_this<Loadable>
{
public:
    LoadState GetLoadState() const { return m_loadState.load(std::memory_order_acquire); }
    bool IsLoaded() const { return GetLoadState() == LoadState::Ready; }
    bool HasLoadFailed() const { return GetLoadState() == LoadState::Failed; }

    // Returns when the load is over: one that still waits is done here and now, on the calling thread.
    void FinishLoad() const
    {
        if (const LoadState state = GetLoadState(); state == LoadState::Queued || state == LoadState::Loading)
            FinishPendingLoad();
    }

    // The same without waiting: false while the worker is at it, or about to be.
    bool TryFinishLoad() const;

    // Takes a load that still waits out of the queue, which leaves it failed; true when there was one. One
    // that is under way is waited for.
    bool CancelLoad();

    // The next one of its queue.
    void PrioritizeLoad();

    // Inside a load: its queue ends, and nobody wants the result any more. Long loads ask now and then, since the end
    // of the game waits for them, and a busy processor leaves their thread hardly any time.
    static bool IsLoadAbandoned();

protected:
    Loadable() = default;
    ~Loadable() = default;

    void SetLoadState(LoadState state) { m_loadState = state; }

private:
    friend class LoadQueueBase;

    void FinishPendingLoad() const;

    std::atomic<LoadState> m_loadState = LoadState::Ready;
    LoadQueueBase* m_loadQueue = nullptr;
};

// What all load queues share; see LoadQueue below.
class LoadQueueBase : private CThread
{
public:
    // Lets the worker go on when there is something to load. Called once a frame, so that a frame that asks
    // for many things is over before the first is read.
    void StartIfPending();

    // Loads everything that waits, here and now. What the worker has begun is over then, too, but whoever plays does
    // not wait for that (g_loadsBesideGame): there the worker goes on.
    void Flush();

    // Requests that wait.
    std::size_t GetCount();

protected:
    LoadQueueBase() : CThread(ThreadPriority::Idle) {}

    // Ends the worker; what still waits has failed. For the destructor of the queue itself.
    void Abandon();

    void Add(Loadable& target, std::function<bool()> load);

private:
    friend class Loadable;

    struct Request
    {
        std::weak_ptr<Loadable> target;
        std::function<bool()> load;
    };

    // A request that somebody carries out.
    struct Job
    {
        std::shared_ptr<Loadable> target; // null when nobody wanted it any more
        std::function<bool()> load;
    };

    using Requests = std::list<Request>;

    // Asked for, and not in the list yet.
    struct Added
    {
        Request request;
        Added* next;
    };

    void Main() override;
    bool LoadNext(); // false when nothing waits

    void Finish(const Loadable& target);
    bool TryFinish(const Loadable& target);
    bool Cancel(Loadable& target);
    void Prioritize(const Loadable& target);

    void TakeAdded();
    Requests::iterator Find(const Loadable& target);
    Job Take(Requests::iterator request);
    void Carry(const Job& job);

    // Never held while something loads or ends. But the worker may lose the processor while it holds it, on a busy one
    // for seconds, so whoever plays asks for loads and finishes them without waiting for it.
    std::mutex m_mutex;
    Requests m_requests;                   // next one first
    std::atomic<Added*> m_added = nullptr; // newest first
    bool m_running = false;
    std::atomic<bool> m_isEnding = false;
};

// Loads things on a thread of its own that only takes time nobody else wants.
//
// `load` reads and decodes into memory and answers whether it worked; it must not touch the drawing device.
// The queue does not keep its targets alive: what everybody has let go of is not loaded any more. What
// still waits when the queue ends has failed. Any thread may add.
template <class T>
class LoadQueue final : public LoadQueueBase
{
    static_assert(std::is_base_of_v<Loadable, T>);

public:
    ~LoadQueue() override { this->Abandon(); }

    // `target` is held by a shared pointer.
    void Add(T& target, std::function<bool(T&)> load)
    {
        LoadQueueBase::Add(target, [&target, load = std::move(load)] { return load(target); });
    }
};
