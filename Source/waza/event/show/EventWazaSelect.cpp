/*
 * Holds a group and move number, registers that move with a CAnvelt, and shows both names joined
 * by a full-width colon.
 */
#include "waza/event/show/EventWazaSelect.h"

#include "waza/asset/Anvelt.h"
#include "waza/file/ToolFields.h"
#include "waza/move/WazaGroup.h"

void CEventWazaSelect::Fields(ToolFields& f)
{
    f("グループ番号", group);
    f("技番号", move);
}

void CEventWazaSelect::RegisterAnvelt(CAnvelt& set) const
{
    set.AddWaza(group, move);
}

std::string CEventWazaSelect::GetDescription() const
{
    return GetWazaGroupName(group) + " ： " + GetWazaName(group, move);
}
