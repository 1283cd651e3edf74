#pragma once

#include "waza/event/EventObject.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// A slot that can hold a sub-event.
struct SlotRow
{
    enum Flag : unsigned
    {
        kDefault = 1, // a new event has it
        kKeeps = 2,   // it stays when a file has none there
    };

    int slot;
    EventType type;
    const char* name;
    unsigned flags = 0;
};

// The slots of an event class. Most slots of the file never hold anything and have no row here.
struct SlotTable
{
    int count;
    std::span<const SlotRow> rows;
    std::uint64_t unsaved = 0; // one bit for each slot that has no present flag in the file

    static constexpr std::uint64_t AllBut(int slot) { return ~(std::uint64_t{1} << slot); }
};

// The sub-events of a composite event, each of the type that its slot fixes. Copies are deep.
class SubEvents
{
public:
    explicit SubEvents(const SlotTable& table); // with its default sub-events
    SubEvents(const SubEvents& other);
    SubEvents& operator=(const SubEvents& other);

    int GetCount() const { return m_table->count; }
    std::span<const SlotRow> GetRows() const { return m_table->rows; }
    EventType GetType(int slot) const; // None for a slot that never holds an event

    // Null for an empty slot. `Event` is the class of the slot's type.
    template <class Event = CEventObject>
    const Event* Get(int slot) const
    {
        return slot >= 0 && slot < GetCount() ? static_cast<const Event*>(m_events[slot].get()) : nullptr;
    }

    // The event of a slot that has a row; a new one when it is empty.
    template <class Event = CEventObject>
    Event& Open(int slot)
    {
        return dynamic_cast<Event&>(OpenSlot(slot));
    }
    void Remove(int slot) { m_events.at(slot).reset(); }

    // Both do nothing for an empty slot.
    void SetWindow(int slot, CFrame window);
    void RegisterAnvelt(int slot, CAnvelt& set) const;

    // Gives every sub-event that window, and lets it fit its own.
    void FitWindows(CFrame window);

    std::string GetDescription(int slot) const; // empty for an empty slot
    void Fields(ToolFields& f);

private:
    const SlotRow* FindRow(int slot) const;
    CEventObject& OpenSlot(int slot);
    void SlotFields(ToolFields& f, int slot);

    const SlotTable* m_table;
    std::vector<std::unique_ptr<CEventObject>> m_events; // by slot
};
