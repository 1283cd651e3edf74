/*
 * Edits the events and loops of a group and measures its timeline. Windows include their last
 * frame. SetLoop() keeps the loops sorted and has MeasureLoops() work out depth and extraPlays
 * when it adds one; the played lengths and the depth query rest on these two values, so they need
 * a measured list.
 */
#include "waza/file/HeaderNames.h"
#include "waza/move/EventGroup.h"

#include <algorithm>
#include <set>

CEventObject& CEventGroup::AddEvent(int start, int end)
{
    CEventObject& event = AddEvent(CreateEventObject(GetEventType(m_kind)));
    event.frame.Set(start, end);
    event.AdjustFrames();
    return event;
}

CEventObject& CEventGroup::InsertEvent(int index, std::unique_ptr<CEventObject> event)
{
    return *m_events[InsertOrAppend(m_events, index, std::move(event))];
}

void CEventGroup::RemoveEvent(int index)
{
    EraseAt(m_events, index);
}

// Compares addresses, so an equal event elsewhere removes nothing.
void CEventGroup::RemoveEvent(const CEventObject& event)
{
    std::erase_if(m_events, [&](const auto& own) { return own.get() == &event; });
}

void CEventGroup::RemoveLoop(int index)
{
    EraseAt(m_loops, index);
}

void CEventGroup::RemoveLoop(const CLoop& loop)
{
    // Also by address; a loop that is not in the list gives the list's size as index, which is
    // outside it.
    const auto found = std::ranges::find_if(m_loops, [&](const CLoop& own) { return &own == &loop; });
    RemoveLoop(static_cast<int>(found - m_loops.begin()));
}

void CEventGroup::Clear()
{
    DeleteEvents();
    DeleteLoops();
}

void CEventGroup::SetLoop(int start, int end, int count)
{
    constexpr int kEndless = -1;
    const auto same = std::ranges::find(m_loops, CFrame{start, end}, &CLoop::window);
    if (same != m_loops.end())
    {
        if (count < 2 && count != kEndless)
            m_loops.erase(same);
        else
            same->count = count;
        return;
    }
    if (count == 0 || count == 1)
        return;

    // Inner loops stand first, so that they are asked first when both end on one frame.
    m_loops.push_back({{start, end}, count});
    // By end, then by later start: 5-9 comes before 0-9, and both before 0-19.
    std::ranges::sort(m_loops, [](const CLoop& a, const CLoop& b) {
        return a.window.end != b.window.end ? a.window.end < b.window.end : a.window.start > b.window.start;
    });
    MeasureLoops();
}

// Goes along the timeline and keeps how often the frames inside the open loops are played.
void CEventGroup::MeasureLoops()
{
    // A set gives each border once and in rising order.
    std::set<int> borders;
    for (const CLoop& loop : m_loops)
        borders.insert({loop.window.start, loop.window.end});

    // The bottom entry stands for the frames outside all loops, played once.
    std::vector<int> plays = {1};
    int depth = 1;
    for (const int frame : borders)
    {
        // Backwards, so that of loops with a common start the outer one, which ends later, opens
        // first.
        for (auto loop = m_loops.rbegin(); loop != m_loops.rend(); ++loop)
        {
            if (loop->window.start != frame)
                continue;
            const int outerPlays = plays.empty() ? 1 : plays.back();
            // With 0-19 twice and 5-9 three times inside it, the inner frames play 2 * 3 = 6
            // times. The inner loop gets 6 - 2 = 4 extra plays, the outer one 2 - 1 = 1.
            plays.push_back(outerPlays * loop->count);
            loop->depth = depth++;
            loop->extraPlays = plays.back() - outerPlays;
        }
        // Ends follow starts on the same frame, so that a loop of a single frame is opened before
        // it is closed.
        for (const CLoop& loop : m_loops)
        {
            if (loop.window.end != frame)
                continue;
            if (!plays.empty())
                plays.pop_back();
            --depth;
        }
    }
}

void CEventGroup::InsertFrames(int position, int count)
{
    for (const auto& event : m_events)
        event->InsertFrames(position, count);
    for (CLoop& loop : m_loops)
        loop.window.InsertFrames(position, count);
}

void CEventGroup::DeleteFrames(int position, int count)
{
    for (const auto& event : m_events)
        event->DeleteFrames(position, count);
    for (CLoop& loop : m_loops)
        loop.window.DeleteFrames(position, count);
    // A window that lost all its frames ends one frame before its start.
    std::erase_if(m_events, [](const auto& event) { return event->frame.end < event->frame.start; });
    std::erase_if(m_loops, [](const CLoop& loop) { return loop.window.end < loop.window.start; });
}

int CEventGroup::GetFrameLength() const
{
    int length = 0;
    for (const auto& event : m_events)
        length = std::max(length, event->frame.end + 1);
    return length;
}

int CEventGroup::GetEventFrames() const
{
    int frames = 0;
    // Events that overlap are counted in full, so the sum can exceed the length of the timeline.
    for (const auto& event : m_events)
        frames += event->GetFrameLength();
    return frames;
}

int CEventGroup::GetRepeatedFrames() const
{
    int frames = 0;
    for (const CLoop& loop : m_loops)
        frames += loop.window.GetFrameLength() * loop.extraPlays;
    return frames;
}

int CEventGroup::GetPlayedLength(const CLoop& loop) const
{
    int length = loop.window.GetFrameLength();
    for (const CLoop& inner : m_loops)
    {
        // Takes the loops one level down; the call inside covers the deeper ones. One pass of 0-19
        // with 5-9 three times in it is 20 + 5 * 3 - 5 = 30.
        if (inner.depth == loop.depth + 1 && loop.window.CompareRange(inner.window) == RangePlace::Inside)
            length += GetPlayedLength(inner) * inner.count - inner.window.GetFrameLength();
    }
    return length;
}

int CEventGroup::GetMaxLoopDepth() const
{
    int depth = 0;
    for (const CLoop& loop : m_loops)
        depth = std::max(depth, loop.depth);
    return depth;
}

int CEventGroup::CountLoopsAt(int frame) const
{
    return static_cast<int>(
        std::ranges::count_if(m_loops, [=](const CLoop& loop) { return loop.window.Holds(frame); }));
}

bool CEventGroup::HasEndlessLoop() const
{
    return std::ranges::any_of(m_loops, [](const CLoop& loop) { return loop.count < 0; });
}
