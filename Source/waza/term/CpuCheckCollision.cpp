/*
 * Lists the area's direction, flags, place, size and angle for ToolFields.
 */
#include "waza/term/CpuCheckCollision.h"

#include "waza/file/ToolFields.h"

void CCpuCheckCollision::Fields(ToolFields& f)
{
    f.Term("direction", direction);
    f("フラグ", flags);
    f("座標", base);
    f("サイズ", range);
    f("角度", correction);
}
