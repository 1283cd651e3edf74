/*
 * Does the arithmetic of frame windows, whose start and end both belong to them, and names the
 * fields of windows and loops.
 */
#include "waza/move/Frame.h"

#include "waza/file/ToolFields.h"

#include <algorithm>

RangePlace CFrame::CompareRange(int first, int last) const
{
    if (first == start && last == end)
        return RangePlace::Same;
    if (first >= start && last <= end)
        return RangePlace::Inside;
    return last < start || first > end ? RangePlace::Outside : RangePlace::Overlapping;
}

int CFrame::InsertFrames(int position, int count)
{
    // Inserting at the start itself widens the window: 2 frames at 5 turn 5-9 into 5-11, at 4 into
    // 7-11.
    if (position < start)
        start += count;
    if (position <= end)
        end += count;
    return end;
}

bool CFrame::DeleteFrames(int position, int count)
{
    const int last = position + count - 1;
    const int kept = std::max(position - start, 0) + std::max(end - last, 0);
    // A cut behind the window would count too many frames as kept, hence the limit. Cutting 3 at 4
    // from 5-9 keeps 3 and gives 4-6.
    const int length = std::min(kept, GetFrameLength());
    if (start > position)
        start -= std::min(start - position, count);
    end = start + length - 1;
    return end >= start;
}

void CFrame::Fields(ToolFields& f)
{
    f("開始frame", start);
    f("終了frame", end);
}

void CLoop::Fields(ToolFields& f)
{
    f(window);
    f("ループカウント", count);
    f("深さ", depth);
    f("ALLカウント", extraPlays);
}
