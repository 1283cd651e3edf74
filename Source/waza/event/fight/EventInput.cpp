/*
 * Connects the events for buttons, warnings, contact and partner attacks to the tool's fields and
 * describes most of them in words. Bit masks and keys become text through the name tables below,
 * whose order must match the enums in the header. The warning event also opens a direction term
 * when it is built.
 */
#include "waza/event/fight/EventInput.h"

#include "waza/event/EventVal.h"
#include "waza/event/NameOf.h"
#include "waza/file/ToolFields.h"
#include "waza/term/TermObjects.h"

namespace
{

constexpr SlotRow kEscapeRows[] = {
    {CEventEscape::kDirection, EventType::Angle, "回避方向", SlotRow::kDefault | SlotRow::kKeeps},
};
constexpr SlotTable kEscapeSlots{5, kEscapeRows, SlotTable::AllBut(CEventEscape::kDirection)};

// The first name belongs to bit 0x1, the second to 0x2. Later names start with a blank that sets
// them apart when several are joined.
constexpr const char* kButtonNames[] = {"攻撃BTN", " ﾌﾞｰｽﾄBTN"};
constexpr const char* kDangerNames[] = {"短打撃", " 突進", " 単射撃", " 連射撃"};
constexpr const char* kKeyNames[] = {"ボタンA", "ボタンB", "ボタンC", "ボタンAB", "ボタンBC"};

} // namespace

void CEventCpuButton::Fields(ToolFields& f)
{
    f(area);
    f("範囲内ボタン", buttonsInside);
    f("範囲外ボタン", buttonsOutside);
}

std::string CEventCpuButton::GetDescription() const
{
    return "押(" + NamesOfBits(kButtonNames, buttonsInside) + ") 離(" + NamesOfBits(kButtonNames, buttonsOutside) + ")";
}

CEventEscape::CEventEscape() : sub(kEscapeSlots)
{
    CTerm& direction = sub.Open<CEventTerm>(kDirection).term;
    // Replaces the whole term, so angleCorrection has to be set afterwards or it would be lost.
    direction = CTerm(kTermDirection, {kDirectionBetween, 0}, {}, {kPlaceReference}, {kPlaceSelf});
    direction.angleCorrection = 1;
}

void CEventEscape::Fields(ToolFields& f)
{
    f(area);
    f("フラグ", dangers);
    f("プライオリティ", priority);
    f("回避角度", angle);
    f.Slots(sub);
}

std::string CEventEscape::GetDescription() const
{
    return NamesOfBits(kDangerNames, dangers);
}

void CEventTouch::Fields(ToolFields& f)
{
    f("接触タイプ", rules);
}

void CEventPrecedeInput::Fields(ToolFields& f)
{
    f.Lenient("指定キー", key);
}

std::string CEventPrecedeInput::GetDescription() const
{
    return NameOf(kKeyNames, key);
}

void CEventPartnerAttack::Fields(ToolFields& f)
{
    f.Lenient("指定キー", key);
    f.TermList(change);
}

std::string CEventPartnerAttack::GetDescription() const
{
    // An empty list has no front element, so it must be caught first; it shows as Error after the
    // key's name.
    return NameOf(kKeyNames, key) + (change.terms.empty() ? "Error" : change.terms.front().GetDescription());
}
