#pragma once

#include "waza/file/GroupTable.h"
#include "waza/unit/MekaGroup.h"

// The unit-group table. Its list changes only when it is loaded; the groups load their parts on demand.
class CMekaGroupManager : public GroupTable<CMekaGroup>
{
public:
    CMekaGroupManager() : GroupTable(kMekaGroupPaths, "Source\\CMekaGroupManager") {}

    // The first group whose own move group this is, among those whose status is loaded; -1 or null without one.
    int FindByWazaGroup(int wazaGroup) const;
    CMekaGroup* FindGroupByWazaGroup(int wazaGroup) { return Get(FindByWazaGroup(wazaGroup)); }
    int IndexOf(const CMekaGroup* group) const; // -1 when it is not in the table

    // At the end of a battle: the move records that were released while it ran.
    void FreeDeferredWaza();

    // Editing. A group is appended when there is no such place; its names count on from its neighbour's.
    CMekaGroup& InsertGroup(int position);
    bool HasAllStatusFiles() const;
};

// Lives from the start of the program to its end.
inline std::unique_ptr<CMekaGroupManager> g_mekaGroupManager;

// Null for a number outside the table, and without a table.
CMekaGroup* FindMekaGroup(int group);
