/*
 * Gives each sub-event of a composite work a slot of its own and passes the work's life cycle on
 * to them. Attach fills the list, Start or Restart sets the frames to 0, Tick advances them, and
 * Release empties the list.
 */
#include "battle/object/SubSlots.h"

#include "waza/event/SubEvents.h"

void SubSlots::Attach(const SubEvents& events, CBattleObject& owner)
{
    for (const SlotRow& row : events.GetRows())
    {
        const CEventObject* const event = events.Get(row.slot);
        if (!event)
            continue;
        auto slot = std::make_unique<CWorkSlot>();
        slot->Init(false, row.slot, &owner);
        // A slot is kept only when its work was added, because the other methods use works.front()
        // without a test.
        if (slot->AddWork(row.type, *event))
            m_slots.push_back(std::move(slot));
    }
}

void SubSlots::Start()
{
    for (const auto& slot : m_slots)
    {
        slot->works.front()->Start();
        slot->frame = 0;
    }
}

void SubSlots::Restart()
{
    for (const auto& slot : m_slots)
    {
        slot->works.front()->Restart();
        slot->frame = 0;
    }
}

void SubSlots::Tick()
{
    for (const auto& slot : m_slots)
        slot->Advance();
}

// Works are released while their slots still exist; clearing the list then destroys the slots.
void SubSlots::Release()
{
    for (const auto& slot : m_slots)
        slot->works.front()->Release();
    m_slots.clear();
}

// Searched by number, not by position: with sub-events 0 and 2 present, number 2 is second in the
// list.
CWorkSlot* SubSlots::GetSlot(int index) const
{
    for (const auto& slot : m_slots)
        if (slot->kind == index)
            return slot.get();
    return nullptr;
}

CWorkObject* SubSlots::GetWork(int index) const
{
    const CWorkSlot* const slot = GetSlot(index);
    return slot ? slot->works.front().get() : nullptr;
}

CWorkObject* SubSlots::Update(int index, int total, int remaining, bool stopsAtFirst) const
{
    CWorkSlot* const slot = GetSlot(index);
    return slot ? slot->Update(total, remaining, stopsAtFirst) : nullptr;
}

CWorkObject* SubSlots::UpdateRestart(int index, int total, int remaining) const
{
    CWorkSlot* const slot = GetSlot(index);
    return slot ? slot->UpdateRestart(total, remaining) : nullptr;
}
