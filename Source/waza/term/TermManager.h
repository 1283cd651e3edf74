#pragma once

#include "waza/file/WazaToolFile.h"
#include "waza/term/Term.h"

#include <memory>
#include <string>
#include <vector>

// One entry of a menu.
struct TermItem
{
    // As object count: that of the items before it stays.
    static constexpr int kSameObjects = -9;

    // As jump: the path ends here.
    static constexpr int kEndWithOneValue = -1;
    static constexpr int kEndWithTwoValues = -2;
    static constexpr int kEnd = -3;

    std::string name = "（未定）";
    std::string format = "$s"; // $s the name, $v1 a value, $w1 the same in brackets unless it is 0
    std::string headerName = "001";
    int objectCount = kSameObjects; // 1 or 2 objects; -1 or -2 for places with reference points
    int jump = kEnd;                // the group that follows

    int GetValueCount() const { return jump == kEndWithOneValue ? 1 : jump == kEndWithTwoValues ? 2 : 0; }
};

// One menu.
struct TermGroup
{
    std::string name = "（未定）";
    std::string headerName = "001";
    std::vector<TermItem> items;
};

// Where a group and its items have gone since editing began; -1 for what was deleted.
struct TermRemapEntry
{
    int groupIndex = -1;
    std::vector<int> itemIndex;
};

// The term table: the menus through which the paths of all terms lead. It is loaded for each battle mode.
// Main thread.
class CTermManager
{
public:
    static constexpr const char* kTag = "Source\\CTermManager";

    std::vector<TermGroup> groups;

    // False when "Term.grp" is missing or damaged, or cannot be written.
    bool Load();
    bool Save(ToolForm form = ToolForm::Binary) const;
    void Fields(ToolFields& f);

    // Null when the table has no such item.
    const TermItem* GetItem(int group, int item) const
    {
        if (static_cast<std::size_t>(group) >= groups.size())
            return nullptr;
        const std::vector<TermItem>& items = groups[group].items;
        return static_cast<std::size_t>(item) < items.size() ? &items[item] : nullptr;
    }

    std::string GetDescription(const CTerm& term) const;
    static std::string FormatItem(const TermItem& item, const CTerm& term);

    // Editing. An index outside the list appends. `rename` names the new entry after the one in front of it;
    // `relink` keeps the jumps pointing at their groups, and refuses to delete a group that one leads to.
    void InsertGroup(int index, TermGroup group, bool rename, bool relink);
    bool DeleteGroup(int index, bool relink);
    void InsertItem(int group, int position, TermItem item, bool rename);
    void DeleteItem(int group, int position);
    void ClearGroups();

    // From BeginEdit() on the edits are remembered, and RelinkTerm() gives a term of the table as it was then the
    // numbers of the edited one. Terms are saved that way.
    void BeginEdit();
    void RelinkTerm(CTerm& term) const;

private:
    std::string DescribeObjects(const CTerm& term, int objectCount) const;
    std::string DescribeSelection(const CTerm& term, int selection, bool isPlace) const;
    int FindRemap(int groupIndex) const;
    void ShiftGroupIndices(int first, int change);
    const TermItem* RelinkPath(CTerm& term, int& objectCount) const;
    void RelinkSelections(CTerm& term, int objectCount) const;
    bool RelinkEntry(std::vector<int>& selection, std::size_t entry, int oldGroup) const;

    std::vector<TermRemapEntry> m_remap; // by the group's index when editing began
};

inline std::unique_ptr<CTermManager> g_termManager;
