/*
 * Passes window events from whoever posts them to the input state and then to one target, in the
 * order they were posted. The lock guards the list of events alone; target and source are set and
 * read without it, so they belong to the thread that dispatches.
 */
#include "host/EventQueue.h"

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
    std::function<bool()> source;
};

Queue& GetQueue()
{
    // Created at first use, so it exists even for a call made while other globals are still being
    // set up.
    static Queue queue;
    return queue;
}

bool Take(WindowEvent& event)
{
    Queue& queue = GetQueue();
    const std::lock_guard guard(queue.lock);
    if (queue.events.empty())
        return false;
    event = std::move(queue.events.front());
    queue.events.pop_front();
    return true;
}

} // namespace

void SetEventTarget(std::function<void(const WindowEvent&)> target)
{
    GetQueue().target = std::move(target);
}

void SetEventSource(std::function<bool()> source)
{
    GetQueue().source = std::move(source);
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
    // The source runs without the lock held and may therefore call PostEvent() itself. If it
    // answers true but has posted nothing, the result is still false.
    if (!Take(event) && !(queue.source && queue.source() && Take(event)))
        return false;
    ApplyToInput(event);
    // A copy, so that the target may replace itself through SetEventTarget() while it runs.
    if (const auto target = queue.target)
        target(event);
    return true;
}

} // namespace host
