// The works that drive a unit's multi-lock, and what the object does with them.
#include "battle/object/SubSlots.h"
#include "battle/object/WorkOutputs.h"
#include "battle/unit/Meka.h"
#include "battle/unit/MultiLock.h"
#include "battle/work/KindRows.h"
#include "battle/work/Works.h"
#include "game/party/SkillEffect.h"
#include "waza/event/fight/EventMultiLock.h"

namespace
{

// Finds the object a lock starts from, which StartLock then hands to the unit's multi-lock.
class CWorkMultiLockStart : public CompositeWorkOf<CEventMultiLockStart>
{
public:
    bool Update(int, int total, int remaining) override
    {
        // Waits for the last tick, so the place is looked up once a frame even when the frame is
        // stretched over several ticks.
        if (remaining != 0)
            return true;
        if (CWorkObject* middle = m_sub.Update(CEventMultiLockStart::kStartObject, total, 0))
            m_startObject = middle->As<PlaceOutput>().m_object;
        return true;
    }

    // Keeps its earlier value when the event has no start object, and is empty until one is found.
    BattleObjectPointer m_startObject;
};

// Adds at most one lock in a frame, and pays for it.
class CWorkMultiLock : public CompositeWorkOf<CEventMultiLock>
{
public:
    bool Update(int, int total, int remaining) override
    {
        if (remaining != 0)
            return true;
        CMultiLock* locks = FindMultiLock(GetOwner());
        // Without a multi-lock, or with type None, the work reports false and costs nothing.
        if (!locks || m_event->type == CEventMultiLock::Type::None)
            return false;
        // The cost is taken only once a lock has really been added. A frame that finds no target
        // is free, and the work still reports true.
        if (AddLock(*locks, total))
            GetActingUnit(GetOwner())->AddExcite(-m_event->exciteCost);
        return true;
    }

private:
    bool AddLock(CMultiLock& locks, int total) const;
};

// Where the event names nothing that can be locked, the next target in the area is.
bool CWorkMultiLock::AddLock(CMultiLock& locks, int total) const
{
    using Event = CEventMultiLock;
    constexpr int kDirectionDistance = 100;
    const bool locksAgain = m_event->flags & Event::kLocksAgain;
    // An object that is already locked falls through to the search at the end, unless kLocksAgain
    // is set. A filled direction or position slot is final: if its work gives nothing, no lock is
    // added in this frame.
    if (m_event->type == Event::Type::Object)
    {
        if (CWorkObject* place = m_sub.Update(Event::kObject, total, 0))
        {
            CBattleObject* object = place->As<PlaceOutput>().m_object.Get();
            if (locksAgain || !locks.IsLocked(object))
                return locks.AddLockObject(object, false);
        }
    }
    else if (m_event->type == Event::Type::Direction && m_sub.GetSlot(Event::kDirection))
    {
        const CWorkObject* direction = m_sub.Update(Event::kDirection, total, 0);
        return direction && locks.AddLockDirection(SwapUpAndDown(direction->GetIntValue()), kDirectionDistance);
    }
    else if (m_event->type == Event::Type::Position && m_sub.GetSlot(Event::kPosition))
    {
        CWorkObject* place = m_sub.Update(Event::kPosition, total, 0);
        const Vector3 point = place ? ToWhole(place->As<PlaceOutput>().m_position) : Vector3{};
        return place && locks.AddLockPoint(point.x, point.y);
    }
    // Also reached by a direction or position event whose slot is empty.
    return locks.AddLockObject(locks.FindNextTarget(locksAgain, m_event->flags & Event::kCycles, true), false);
}

using CWorkMultiLockDraw = WorkOf<CEventMultiLockDraw>;

// On every tick of its window, so the area only begins to grow after that.
void StartLock(CBattleObject& object, CWorkObject& work)
{
    CMultiLock* locks = FindMultiLock(object);
    if (!locks)
        return;
    const auto& start = work.As<CWorkMultiLockStart>();
    // The skill counts for heroines only, and a negative bonus is treated as 0. A maxRange of 200
    // with a bonus of 30 becomes 130 percent, which is 260.
    const int bonus = object.IsHeroine() ? GetActingUnit(object)->GetSkill(SkillEffect::LockCount) : 0;
    locks->m_startObject = start.m_startObject;
    locks->m_nGrowthRate = start.GetEvent().speed;
    locks->SetRange(Percent(start.GetEvent().maxRange, 100 + std::max(bonus, 0)));
    // Comes last, so that the lock begins with the start object, growth and range of this event
    // and not with those of an earlier one.
    locks->BeginLock();
}

void SetCurrentLock(CBattleObject& object, CWorkObject& work)
{
    if (CMultiLock* locks = FindMultiLock(object))
        locks->m_nCurrent = work.GetIntValue();
}

// No value means that the object has no multi-lock, which keeps that case apart from index 0.
BaseValue GetCurrentLock(const CBattleObject& object)
{
    const CMultiLock* locks = FindMultiLock(object);
    return locks ? BaseValue(locks->m_nCurrent) : std::nullopt;
}

// Both flags are overwritten each time, so an event that draws neither hides what an earlier one
// showed.
void ShowLocks(CBattleObject& object, CWorkObject& work)
{
    CMultiLock* locks = FindMultiLock(object);
    if (!locks)
        return;
    const CEventMultiLockDraw& event = work.As<CWorkMultiLockDraw>().GetEvent();
    locks->m_bAreaVisible = event.drawsArea;
    locks->m_bCursorsVisible = event.drawsCursors;
}

constexpr WorkRow kWorks[] = {
    {EventType::MultiLockStart, MakeWork<CWorkMultiLockStart>},
    {EventType::MultiLock, MakeWork<CWorkMultiLock>},
    {EventType::MultiLockDraw, MakeWork<CWorkMultiLockDraw>},
};

// The handlers cast the work to the class that kWorks makes for the type of the same name, so the
// two tables have to stay in step. MultiLock has no handler because its work adds the lock itself
// in Update. MultiLockIndex needs no class of its own, as its handler reads just an int value.
constexpr KindRow kKinds[] = {
    {EventKind::MultiLockStart, Pass::Frame, StartLock},
    {EventKind::MultiLock, Pass::Frame},
    {EventKind::MultiLockIndex, Pass::Frame, SetCurrentLock, GetCurrentLock},
    {EventKind::MultiLockDraw, Pass::Frame, ShowLocks},
};

} // namespace

void SignUpMultiLock()
{
    SignUpWorkRows(kWorks);
    SignUpKindRows(kKinds);
}
