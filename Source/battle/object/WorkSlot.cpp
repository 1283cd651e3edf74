/*
 * Steps a list of works through the frames of a move, and keeps them alive when one of them clears
 * its slot from inside its own call. Update starts and updates the works whose window holds the
 * frame; at a frame's end CheckLoops can put the frame back and Advance moves it on. Slots share
 * one count of running calls and the lists of what was retired meanwhile, which the last WorkCall
 * empties.
 */
#include "battle/object/WorkSlot.h"

#include "battle/object/WorkTable.h"
#include "waza/event/EventObject.h"

#include <algorithm>
#include <utility>

namespace
{

int g_nWorkCalls = 0;
// What was cleared during them.
std::vector<std::unique_ptr<CWorkObject>> g_retiredWorks;
std::vector<std::shared_ptr<const void>> g_retiredData;

} // namespace

WorkCall::WorkCall()
{
    ++g_nWorkCalls;
}

WorkCall::~WorkCall()
{
    if (--g_nWorkCalls > 0 || (g_retiredWorks.empty() && g_retiredData.empty()))
        return;
    // Both lists are emptied before the first Release, so a WorkCall nested in it finds nothing to
    // release twice. The data is declared first and thus outlives the works that play it.
    const auto data = std::exchange(g_retiredData, {});
    for (const auto& work : std::exchange(g_retiredWorks, {}))
        work->Release();
}

void WorkCall::Keep(std::shared_ptr<const void> data)
{
    if (g_nWorkCalls > 0 && data)
        g_retiredData.push_back(std::move(data));
}

void CWorkObject::Attach(const CEventObject& played)
{
    event = &played;
    m_nFirstFrame = played.frame.start;
    m_nLastFrame = played.frame.end;
}

int CWorkObject::GetIntValue() const
{
    return static_cast<int>(std::clamp<double>(GetValue(), INT32_MIN, INT32_MAX));
}

CBattleObject& CWorkObject::GetOwner() const
{
    return *slot->owner;
}

int CWorkObject::Interpolate(int from, int to, int frame, int total, int remaining) const
{
    const std::int64_t ticks = total;
    // With a window of 10 to 12 and 2 ticks a frame, the second tick of frame 11 is number 3 of 5,
    // so 0 to 100 gives 60.
    const std::int64_t elapsed =
        ticks * (std::int64_t{frame} - m_nFirstFrame) + (remaining > 0 ? total - remaining : 0);
    const std::int64_t last = ticks * (std::int64_t{m_nLastFrame} - m_nFirstFrame + 1) - 1;
    if (elapsed >= last || last <= 0 || m_nFirstFrame == m_nLastFrame)
        return to;
    return static_cast<int>(from + (std::int64_t{to} - from) * elapsed / last);
}

bool CWorkLoop::Check(int& frame)
{
    if (frame != end)
        return false;
    if (remaining == 0)
    {
        // Refilled so that the loop can play again if an outer one returns to it. A count of 3
        // jumps twice and passes the third time.
        remaining = count - 1;
        return false;
    }
    if (remaining > 0)
        --remaining;
    frame = start;
    return true;
}

void CWorkSlot::Init(bool isOwn, int slotKind, CBattleObject* slotOwner)
{
    m_isOwn = isOwn;
    kind = slotKind;
    owner = slotOwner;
    active = -1;
    frame = 0;
}

CWorkObject* CWorkSlot::AddWork(EventType type, const CEventObject& event)
{
    std::unique_ptr<CWorkObject> made = CreateWorkObject(type);
    if (!made)
        return nullptr;
    CWorkObject* const work = works.emplace_back(std::move(made)).get();
    work->slot = this;
    work->Attach(event);
    return work;
}

void CWorkSlot::ClearWorks()
{
    active = -1;
    // Tells an Update that is running on this slot that its list is gone. Its work may still be on
    // the call stack, so during a call works are retired, not deleted.
    ++m_nClears;
    for (std::unique_ptr<CWorkObject>& work : works)
    {
        if (g_nWorkCalls > 0)
            g_retiredWorks.push_back(std::move(work));
        else
            work->Release();
    }
    works.clear();
}

void CWorkSlot::Clear()
{
    ClearWorks();
    ClearLoops();
}

void CWorkSlot::GiveBaseValue(CWorkObject& work) const
{
    // In other slots the kind may be the number of a sub-event, which the cast below would
    // misread.
    if (!m_isOwn)
        return;
    if (const std::optional<double> value = GetBaseValue(static_cast<EventKind>(kind), *owner))
        work.SetBaseValue(*value);
}

CWorkObject* CWorkSlot::Update(int total, int remaining, bool stopsAtFirst)
{
    const WorkCall call;
    const unsigned clears = m_nClears;
    active = -1;
    for (int i = 0; i < std::ssize(works); ++i)
    {
        CWorkObject& work = *works[i];
        if (!work.IsInWindow(frame))
            continue;
        if (!work.started)
        {
            GiveBaseValue(work);
            work.Start();
            work.started = true;
        }
        else if (remaining > 0 && !work.IsSpan())
        {
            continue;
        }

        // Start may have cleared the slot, so the count is compared before Update and again after
        // it. Until `call` ends the retired work stays alive, but its index no longer means
        // anything.
        const bool isActive = clears == m_nClears && work.Update(frame, total, remaining);
        if (clears != m_nClears)
            return nullptr;
        if (isActive)
            active = i;
        if (isActive && stopsAtFirst)
            break;
    }
    return GetActiveWork();
}

CWorkObject* CWorkSlot::UpdateRestart(int total, int remaining)
{
    active = -1;
    for (int i = 0; i < std::ssize(works) && active < 0; ++i)
    {
        CWorkObject& work = *works[i];
        if (!work.IsInWindow(frame))
        {
            work.started = false;
            continue;
        }
        if (!work.started)
        {
            GiveBaseValue(work);
            work.Restart();
            work.started = true;
        }
        if (work.UpdateForward(frame, total, remaining))
            active = i;
    }
    return GetActiveWork();
}

bool CWorkSlot::CheckLoops()
{
    for (CWorkLoop& loop : loops)
    {
        // A loop that has used up its plays answers false, so a later one with the same end can
        // still jump. Works that overlap the range start anew, even if they began before it.
        if (!loop.Check(frame))
            continue;
        for (const auto& work : works)
            if (work->GetFirstFrame() <= loop.end && work->GetLastFrame() >= loop.start)
                work->started = false;
        return true;
    }
    return false;
}

void CWorkSlot::Advance()
{
    // Tick belongs to the frame that ends, so it comes before the step.
    for (const auto& work : works)
        if (work->IsInWindow(frame))
            work->Tick();
    ++frame;
}

CWorkObject* CWorkSlot::FindWorkInWindow() const
{
    for (const auto& work : works)
        if (work->IsInWindow(frame))
            return work.get();
    return nullptr;
}

std::vector<CWorkObject*> CWorkSlot::GetWorksInWindow() const
{
    std::vector<CWorkObject*> found;
    for (const auto& work : works)
        if (work->IsInWindow(frame))
            found.push_back(work.get());
    return found;
}

int CWorkSlot::IndexOf(const CWorkObject& work) const
{
    const auto found = std::ranges::find(works, &work, &std::unique_ptr<CWorkObject>::get);
    return found == works.end() ? -1 : static_cast<int>(found - works.begin());
}
