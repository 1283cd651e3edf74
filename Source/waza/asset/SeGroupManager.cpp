/*
 * Walks, copies and edits groups of sound effects, and finds one effect by its group and its
 * number within it.
 */
#include "waza/asset/SeGroupManager.h"

#include "state/GlobalState.h"
#include "waza/asset/RecordList.h"

namespace
{
const GlobalState kState([] { m_lpSeGroupManager.reset(); });
}

CSeGroup& CSeGroup::operator=(const CSeGroup& other)
{
    // The assigned group keeps its own saveIndex and sounds.
    name = other.name;
    headerName = other.headerName;
    return *this;
}

void CSeGroup::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f("SEグループ名", name);
    f("ヘッダ名", headerName);
    f.List("SE数", sounds, sizeof(int));
}

NSBattle::CSe& CSeGroup::InsertSe(int position)
{
    return sounds[InsertNamed(sounds, position, {})];
}

NSBattle::CSe* CSeGroupManager::GetSe(int group, int number)
{
    CSeGroup* found = Get(group);
    return found ? FindRecord(found->sounds, number) : nullptr;
}
