#pragma once

#include "battle/object/WorkSlot.h"

class SubEvents;

// The private slots in which a composite work plays its sub-events, one for each that is present. Their frames count
// from the start of the work. A composite work passes Attach, Start, Tick and Release on to them.
class SubSlots
{
public:
    void Attach(const SubEvents& events, CBattleObject& owner);
    // Starts every work, at frame 0. The first update of a slot starts its work once more.
    void Start();
    void Restart();
    void Tick();
    void Release();

    // Null for a sub-event that is absent.
    CWorkSlot* GetSlot(int index) const;
    CWorkObject* GetWork(int index) const;
    // The active work; null also for a sub-event that is absent.
    CWorkObject* Update(int index, int total, int remaining, bool stopsAtFirst = true) const;
    CWorkObject* UpdateRestart(int index, int total, int remaining) const;

    // Those that are present; CWorkSlot::kind is the number of the sub-event.
    const std::vector<std::unique_ptr<CWorkSlot>>& GetSlots() const { return m_slots; }

private:
    std::vector<std::unique_ptr<CWorkSlot>> m_slots;
};

// A work whose event has its sub-events in a member `sub`.
template <class Event, class Base = CWorkObject>
class CompositeWorkOf : public WorkOf<Event, Base>
{
public:
    void Attach(const CEventObject& played) override
    {
        WorkOf<Event, Base>::Attach(played);
        m_sub.Attach(this->m_event->sub, this->GetOwner());
    }
    void Release() override { m_sub.Release(); }
    void Start() override { m_sub.Start(); }
    void Tick() override { m_sub.Tick(); }

protected:
    SubSlots m_sub;
};
