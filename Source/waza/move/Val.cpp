/*
 * Describes value runs as text and lists their fields for ToolFields. CVal borrows the description
 * of CValRandom with both ranges 0, so the wording is kept in one place.
 */
#include "waza/move/Val.h"

#include "base/Format.h"
#include "waza/file/ToolFields.h"

#include <cstdlib>

namespace
{

// The sign stands before the padding: -5 on 前 gives "前-   5", and 0 leaves the base alone.
std::string DescribeOffset(const char* base, int value)
{
    return value == 0 ? base : Format("%s%c%4lld", base, value < 0 ? '-' : '+', std::llabs(value));
}

// Start cannot be the base of the start itself, so with isStart it yields no text. A range of 0
// drops the bracket.
std::string DescribeEnd(ValueBase type, int value, int range, bool isStart)
{
    std::string text;
    if (type == ValueBase::Zero)
        text = Format("%4d", value);
    else if (type == ValueBase::Previous)
        text = DescribeOffset("前", value);
    else if (type == ValueBase::Start && !isStart)
        text = DescribeOffset("開始値", value);
    return range == 0 ? text : text + Format("(±%4d)", range);
}

} // namespace

std::string CVal::GetDescription(int frameLength) const
{
    return CValRandom{startType, startValue, 0, endType, endValue, 0}.GetDescription(frameLength);
}

void CVal::Fields(ToolFields& f)
{
    f("開始タイプ", startType);
    f("開始値", startValue);
    f("終了タイプ", endType);
    f("終了値", endValue);
}

// A window of one frame has no room for a run, so only the end is described.
std::string CValRandom::GetDescription(int frameLength) const
{
    const std::string end = DescribeEnd(endType, endValue, endRange, false);
    return frameLength > 1 ? DescribeEnd(startType, startValue, startRange, true) + " ⇒ " + end : end;
}

void CValRandom::Fields(ToolFields& f)
{
    f("開始タイプ", startType);
    f("開始値", startValue);
    f("開始値(ランダム)", startRange);
    f("終了タイプ", endType);
    f("終了値", endValue);
    f("終了値(ランダム)", endRange);
}
