/*
 * Fills the work slots from a move block and steps them, touching just the kinds marked as used.
 */
#include "battle/object/EventSlots.h"

#include "waza/move/Waza.h"

static_assert(KindSet::kKindCount == kEventKindCount);

CEventSlots::CEventSlots(CBattleObject& owner)
{
    for (int kind = 0; kind < kEventKindCount; ++kind)
        m_slots[kind].Init(true, kind, &owner);
}

void CEventSlots::Build(const CWazaBlock& block)
{
    Clear();
    for (const CEventGroup& group : block.GetGroups())
    {
        for (const auto& event : group.GetEvents())
            AddEvent(group.GetKind(), *event);
        // AddEvent is what marks a kind as used, so loops without events would sit in a slot that
        // Clear and Advance pass over.
        if (group.GetEventCount() > 0)
            for (const CLoop& loop : group.GetLoops())
                (*this)[group.GetKind()].AddLoop(loop.window.start, loop.window.end, loop.count);
    }
}

void CEventSlots::Clear()
{
    m_used.ForEach([&](int kind) { m_slots[kind].Clear(); });
    m_used = {};
    m_nFrame = 0;
}

void CEventSlots::AddEvent(EventKind kind, const CEventObject& event)
{
    CWorkSlot& slot = (*this)[kind];
    if (!IsUsed(kind))
    {
        m_used.Add(static_cast<int>(kind));
        // Advance skips unused slots, so the slot has to catch up here: an event added at frame 7
        // starts it at 7.
        slot.frame = m_nFrame;
    }
    slot.AddWork(GetEventType(kind), event);
}

void CEventSlots::Advance()
{
    ++m_nFrame;
    m_used.ForEach([&](int kind) {
        if (!m_slots[kind].CheckLoops())
            m_slots[kind].Advance();
    });
}
