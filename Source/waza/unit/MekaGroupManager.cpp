/*
 * Finds unit groups in the table by move group or by address, and supports editing it. Searches
 * give the first match or -1, and a new group derives its file name from a neighbour.
 */
#include "waza/unit/MekaGroupManager.h"

#include "engine/platform/file/Pack.h"
#include "state/GlobalState.h"

namespace
{
const GlobalState kState([] { g_mekaGroupManager.reset(); });
}

int CMekaGroupManager::FindByWazaGroup(int wazaGroup) const
{
    for (int i = 0; i < GetCount(); ++i)
    {
        if (const auto& status = Get(i)->m_pStatusData; status && status->wazaGroup == wazaGroup)
            return i;
    }
    return -1;
}

int CMekaGroupManager::IndexOf(const CMekaGroup* group) const
{
    const auto found = std::ranges::find(m_records, group, &std::unique_ptr<CMekaGroup>::get);
    return found == m_records.end() ? -1 : static_cast<int>(found - m_records.begin());
}

void CMekaGroupManager::FreeDeferredWaza()
{
    for (const auto& group : m_records)
        group->FreeDeferredWaza();
}

CMekaGroup& CMekaGroupManager::InsertGroup(int position)
{
    CMekaGroup& group = Insert(position, std::make_unique<CMekaGroup>(), &CMekaGroup::headerName);
    const int index = IndexOf(&group);
    // The neighbour is the group before, or the one behind when the new group stands first. A
    // group alone in the table has none and keeps its empty file name.
    if (const CMekaGroup* neighbour = Get(index > 0 ? index - 1 : 1))
    {
        group.fileName = IncrementTrailingNumber(neighbour->fileName, 1);
        // Without a trailing number the name comes back unchanged, so "abc" becomes "abc2".
        if (group.fileName == neighbour->fileName)
            group.fileName += "2";
    }
    return group;
}

bool CMekaGroupManager::HasAllStatusFiles() const
{
    return std::ranges::all_of(m_records, [](const auto& group) {
        return g_contentPack && g_contentPack->Exists(group->GetPartEntryName(MekaPart::Status));
    });
}

CMekaGroup* FindMekaGroup(int group)
{
    return g_mekaGroupManager ? g_mekaGroupManager->Get(group) : nullptr;
}
