/*
 * Copies event groups, looks up their events and loops by index, and passes their fields through a
 * ToolFields, which serves reading and writing alike.
 */
#include "waza/move/EventGroup.h"

#include "waza/file/ToolFields.h"

namespace
{

constexpr int kSmallestEventBytes = 12;
constexpr int kLoopBytes = 20;

} // namespace

// The group owns its events, so each is cloned; copy assignment comes through here too.
CEventGroup::CEventGroup(const CEventGroup& other) : m_loops(other.m_loops), m_kind(other.m_kind)
{
    for (const auto& event : other.m_events)
        m_events.push_back(event->Clone());
}

const CEventObject* CEventGroup::GetEvent(int index) const
{
    return index >= 0 && index < GetEventCount() ? m_events[index].get() : nullptr;
}

CEventObject* CEventGroup::GetEvent(int index)
{
    return index >= 0 && index < GetEventCount() ? m_events[index].get() : nullptr;
}

const CLoop* CEventGroup::GetLoop(int index) const
{
    return index >= 0 && index < GetLoopCount() ? &m_loops[index] : nullptr;
}

void CEventGroup::RegisterAnvelt(CAnvelt& set) const
{
    for (const auto& event : m_events)
        event->RegisterAnvelt(set);
}

void CEventGroup::Fields(ToolFields& f)
{
    const int count = f.Count("イベント数", m_events.size(), kSmallestEventBytes);
    f.BeginSection();
    f.Items(m_events, count, [&](std::unique_ptr<CEventObject>& event) {
        // An empty slot needs an object before it can be walked. Its class follows from m_kind,
        // which must therefore be set before reading.
        if (!event)
            event = CreateEventObject(GetEventType(m_kind));
        event->Walk(f);
        f.NextLine();
    });
    f.EndSection();
    f.List("ループ数", m_loops, kLoopBytes);
}
