#include "waza/event/EventVal.h"

#include "waza/file/ToolFields.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"

void CEventVal::Fields(ToolFields& f)
{
    f(value);
}

void CEventValRandom::Fields(ToolFields& f)
{
    f(value);
}

void CEventTerm::Fields(ToolFields& f)
{
    f.Term("term", term);
}

void CEventWazaSelect::Fields(ToolFields& f)
{
    f("グループ番号", group);
    f("技番号", move);
}

std::string CEventWazaSelect::GetDescription() const
{
    const CWazaGroup* moves = g_wazaGroupManager ? g_wazaGroupManager->Get(group) : nullptr;
    if (!moves)
        return "ERROR:技グループ数";
    const auto named = moves->GetWaza(move);
    return named ? moves->name + " ： " + named->name : "ERROR:技数";
}
