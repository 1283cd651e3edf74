/*
 * Holds a set of flags and one optional correction sub-event, and leaves the slot handling to
 * SubEvents.
 */
#include "waza/event/body/EventAngleEx.h"

#include "waza/file/ToolFields.h"

namespace
{

constexpr SlotRow kRows[] = {{CEventAngleEx::kCorrection, EventType::ValNoSlowDouble, "方向補正", SlotRow::kDefault}};
// Two slots but one row: both are walked, yet the slot without a row never holds an event.
constexpr SlotTable kSlots{2, kRows};

} // namespace

CEventAngleEx::CEventAngleEx() : sub(kSlots) {}

void CEventAngleEx::Fields(ToolFields& f)
{
    f("フラグ", flags);
    f.Slots(sub);
}

std::string CEventAngleEx::GetDescription() const
{
    return sub.GetDescription(kCorrection) + (flags & kElevation ? " (仰角化)" : "");
}
