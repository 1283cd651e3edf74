/*
 * Passes window events from whoever posts them to the input state and then to the window.
 * PostEvent appends under the lock; DispatchEvent takes one event at a time, asking the source for
 * more when the queue is empty and running the idle step when that brings nothing. The lock guards
 * the list of events alone, so the callbacks and the block count belong to one thread.
 */
#include "host/window/EventQueue.h"

#include <deque>
#include <mutex>

namespace host
{
namespace
{

struct Queue
{
    std::mutex lock;
    std::deque<WindowEvent> events;
    std::function<void(const WindowEvent&)> target;
    std::function<void()> source;
    std::function<void()> idleStep;
    int blocks = 0; // modal dialogs that are open
};

Queue& GetQueue()
{
    static Queue queue;
    return queue;
}

bool Take(WindowEvent& event)
{
    Queue& queue = GetQueue();
    // Released before the event is handled, so that handlers and the source can call PostEvent
    // without a deadlock.
    const std::lock_guard guard(queue.lock);
    if (queue.events.empty())
        return false;
    event = std::move(queue.events.front());
    queue.events.pop_front();
    return true;
}

template <class... T>
bool IsOneOf(const WindowEvent& event)
{
    return (std::holds_alternative<T>(event) || ...);
}

// What the player does to the window; releases always count.
bool IsInput(const WindowEvent& event)
{
    return IsOneOf<event::KeyPressed, event::MousePressed, event::MouseWheel, event::TextTyped, event::TextComposing,
                   event::CloseRequested>(event);
}

} // namespace

void SetEventTarget(std::function<void(const WindowEvent&)> target)
{
    GetQueue().target = std::move(target);
}

void SetEventSource(std::function<void()> source)
{
    GetQueue().source = std::move(source);
}

void SetIdleStep(std::function<void()> step)
{
    GetQueue().idleStep = std::move(step);
}

void BlockInput(bool blocked)
{
    // A count, not a flag: after two dialogs open and one closes, 1 is left and input stays
    // blocked. Each true needs its false.
    GetQueue().blocks += blocked ? 1 : -1;
}

bool IsInputBlocked()
{
    return GetQueue().blocks > 0;
}

void PostEvent(WindowEvent event)
{
    Queue& queue = GetQueue();
    const std::lock_guard guard(queue.lock);
    queue.events.push_back(std::move(event));
}

bool DispatchEvent()
{
    Queue& queue = GetQueue();
    WindowEvent event;
    if (!Take(event))
    {
        if (queue.source)
            queue.source();
        if (!Take(event))
        {
            // A copy, as the step may replace itself through SetIdleStep while it runs; the target
            // below is copied likewise.
            if (const auto step = queue.idleStep; step && !IsInputBlocked())
                step();
            return false;
        }
    }
    // A swallowed event still returns true, so that a loop over DispatchEvent goes on to the
    // events behind it.
    if (IsInputBlocked() && IsInput(event))
        return true;
    ApplyToInput(event);
    if (const auto target = queue.target)
        target(event);
    return true;
}

} // namespace host
