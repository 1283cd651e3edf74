/*
 * Manages the optional sub-events of a composite event, held by slot number. A static table tells
 * which slots may be filled and with what type, and must outlive the object, which keeps only a
 * pointer to it. Fields walks the slots in order, creating or removing events to match the flags
 * it reads.
 */
#include "waza/event/SubEvents.h"

#include "waza/file/ToolFields.h"

#include <algorithm>
#include <cassert>

SubEvents::SubEvents(const SlotTable& table) : m_table(&table), m_events(table.count)
{
    for (const SlotRow& row : table.rows)
    {
        if (row.flags & SlotRow::kDefault)
            m_events[row.slot] = CreateEventObject(row.type);
    }
}

SubEvents::SubEvents(const SubEvents& other) : m_table(other.m_table)
{
    for (const auto& event : other.m_events)
        m_events.push_back(event ? event->Clone() : nullptr);
}

SubEvents& SubEvents::operator=(const SubEvents& other)
{
    // The copy is complete before anything here changes, so assigning an object to itself works
    // and a failed clone leaves the old events in place.
    m_events = std::move(SubEvents(other).m_events);
    m_table = other.m_table;
    return *this;
}

const SlotRow* SubEvents::FindRow(int slot) const
{
    const auto row = std::ranges::find(m_table->rows, slot, &SlotRow::slot);
    return row != m_table->rows.end() ? &*row : nullptr;
}

EventType SubEvents::GetType(int slot) const
{
    const SlotRow* row = FindRow(slot);
    return row ? row->type : EventType::None;
}

CEventObject& SubEvents::OpenSlot(int slot)
{
    assert(FindRow(slot));
    // The row's type must have a class, since the new event is dereferenced without a null test.
    if (!m_events[slot])
        m_events[slot] = CreateEventObject(GetType(slot));
    return *m_events[slot];
}

void SubEvents::SetWindow(int slot, CFrame window)
{
    if (Get(slot))
        m_events[slot]->frame = window;
}

void SubEvents::RegisterAnvelt(int slot, CAnvelt& set) const
{
    if (const CEventObject* event = Get(slot))
        event->RegisterAnvelt(set);
}

void SubEvents::FitWindows(CFrame window)
{
    for (const auto& event : m_events)
    {
        if (!event)
            continue;
        // Set before AdjustFrames, which fits the nested windows to the event's new length.
        event->frame = window;
        event->AdjustFrames();
    }
}

std::string SubEvents::GetDescription(int slot) const
{
    const CEventObject* event = Get(slot);
    return event ? event->GetDescription() : std::string();
}

void SubEvents::Fields(ToolFields& f)
{
    f.BeginSection();
    for (int slot = 0; slot < GetCount(); ++slot)
    {
        // With AllBut(0) only slot 0 is walked. The mask has 64 bits, so slot numbers must stay
        // below 64. An unsaved slot still gets its NextLine.
        if (!(m_table->unsaved >> slot & 1))
            SlotFields(f, slot);
        f.NextLine();
    }
    f.EndSection();
}

void SubEvents::SlotFields(ToolFields& f, int slot)
{
    int isPresent = m_events[slot] != nullptr;
    f("フラグ", isPresent);
    // Empty before and after, so there is nothing to walk or remove.
    if (!isPresent && !m_events[slot])
        return;
    const SlotRow* row = FindRow(slot);
    if (!row)
        return;
    if (isPresent)
        OpenSlot(slot).Walk(f);
    else if (!(row->flags & SlotRow::kKeeps))
        Remove(slot);
}
