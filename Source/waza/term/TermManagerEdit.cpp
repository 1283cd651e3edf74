/*
 * Keeps saved terms valid while the table of groups and items is edited. BeginEdit records a map
 * from each old group and item number to its present one, and the insertions and deletions that
 * follow shift both that map and the jumps between groups. Afterwards RelinkTerm walks a term's
 * path by its old numbers and writes the new ones. A term must be relinked just once per edit,
 * since a second pass would take its new numbers for old ones.
 */
#include "engine/platform/Trace.h"
#include "waza/file/HeaderNames.h"
#include "waza/term/TermManager.h"

#include <numeric>

namespace
{

constexpr int kDeleted = -1;

constexpr auto kHeaderNameOf = [](auto& entry) -> std::string& { return entry.headerName; };

// The new index of an item; kDeleted, which is reported, when it has none.
int RemapItem(const TermRemapEntry& remap, int item)
{
    // A negative item counts as deleted too, so it never indexes the vector.
    const int index = item >= 0 && item < std::ssize(remap.itemIndex) ? remap.itemIndex[item] : kDeleted;
    if (index == kDeleted)
        TraceDetail("指定していたアイテム情報が消えてる");
    return index;
}

// Follows an insertion (+1) or a deletion (-1) at a position.
void ShiftIndex(int& index, int position, int change)
{
    // A deletion at 2 turns 2 into -1 and 3 into 2, while 1 stays; an insertion at 2 turns 2 into
    // 3. An index that is already -1 lies below every valid position and stays deleted.
    if (index == position && change < 0)
        index = kDeleted;
    else if (index >= position)
        index += change;
}

} // namespace

void CTermManager::BeginEdit()
{
    m_remap.clear();
    for (const TermGroup& group : groups)
    {
        // The entry's place in m_remap remains the old group number; only groupIndex follows the
        // edits.
        TermRemapEntry entry{static_cast<int>(m_remap.size()), std::vector<int>(group.items.size())};
        std::iota(entry.itemIndex.begin(), entry.itemIndex.end(), 0);
        m_remap.push_back(std::move(entry));
    }
}

void CTermManager::ClearGroups()
{
    groups.clear();
    m_remap.clear();
}

// The remap entry of a group of the edited table; -1 for a new group.
int CTermManager::FindRemap(int groupIndex) const
{
    // Searches by present number and answers the old one. Deleted groups all hold -1, so callers
    // must not ask for a negative number.
    const auto found = std::ranges::find(m_remap, groupIndex, &TermRemapEntry::groupIndex);
    return found != m_remap.end() ? static_cast<int>(found - m_remap.begin()) : -1;
}

void CTermManager::ShiftGroupIndices(int first, int change)
{
    for (TermGroup& group : groups)
    {
        for (TermItem& item : group.items)
            ShiftIndex(item.jump, first, change);
    }
    for (TermRemapEntry& entry : m_remap)
        ShiftIndex(entry.groupIndex, first, change);
}

void CTermManager::InsertGroup(int index, TermGroup group, bool rename, bool relink)
{
    // Shifting comes before the insertion, so the jumps inside the new group are left as they were
    // given. An appended group moves no other number and needs no shift.
    if (relink && index >= 0 && index < std::ssize(groups))
        ShiftGroupIndices(index, 1);
    index = InsertOrAppend(groups, index, std::move(group));
    if (rename && index > 0)
        groups[index].name = IncrementTrailingNumber(groups[index - 1].name, 1);
    GiveHeaderName(groups, index, rename, kHeaderNameOf);
}

bool CTermManager::DeleteGroup(int index, bool relink)
{
    // Has to come before the search below, where -1 would match items without a jump.
    if (index < 0)
        return true;
    if (relink)
    {
        for (int g = 0; g < std::ssize(groups); ++g)
        {
            const std::vector<TermItem>& items = groups[g].items;
            // A jump from inside the group itself counts as a use as well. The refusal comes
            // before anything is changed.
            const auto user = std::ranges::find(items, index, &TermItem::jump);
            if (user == items.end())
                continue;
            TraceDetail("このグループを指定している場所が残っています\n（%d:%s > %d:%s）", g + 1,
                        groups[g].name.c_str(), static_cast<int>(user - items.begin()) + 1, user->name.c_str());
            return false;
        }
        // No jump equals the index any more, so this only lowers the later ones; in the map, the
        // entry of the deleted group becomes kDeleted.
        ShiftGroupIndices(index, -1);
    }
    EraseAt(groups, index);
    return true;
}

void CTermManager::InsertItem(int group, int position, TermItem item, bool rename)
{
    if (group < 0 || group >= std::ssize(groups))
        return;
    std::vector<TermItem>& items = groups[group].items;
    position = InsertOrAppend(items, position, std::move(item));
    // Old items 0, 1, 2 map to 0, 2, 3 after an insertion at 1. The new item gets no element,
    // because no old number leads to it.
    if (const int remap = FindRemap(group); remap >= 0)
    {
        for (int& index : m_remap[remap].itemIndex)
            ShiftIndex(index, position, 1);
    }
    if (rename && position > 0)
    {
        items[position].name = IncrementTrailingNumber(items[position - 1].name, 1);
        items[position].format = items[position - 1].format;
    }
    GiveHeaderName(items, position, rename, kHeaderNameOf);
}

void CTermManager::DeleteItem(int group, int position)
{
    if (!GetItem(group, position))
        return;
    EraseAt(groups[group].items, position);
    // The map keeps its length, as it is indexed by old item numbers; the element of the deleted
    // item becomes -1.
    if (const int remap = FindRemap(group); remap >= 0)
    {
        for (int& index : m_remap[remap].itemIndex)
            ShiftIndex(index, position, -1);
    }
}

void CTermManager::RelinkTerm(CTerm& term) const
{
    if (term.m_nStartGroupIndex < 0 || term.m_nStartGroupIndex >= std::ssize(m_remap))
        return;
    int objectCount = TermItem::kSameObjects;
    // The path goes first, because its last item decides how many values the term keeps and its
    // object count how the selections are read.
    const TermItem* last = RelinkPath(term, objectCount);
    term.values.resize(last ? last->GetValueCount() : 0);
    RelinkSelections(term, objectCount);
}

// Answers the last item on the new path, and the object count that holds there.
const TermItem* CTermManager::RelinkPath(CTerm& term, int& objectCount) const
{
    int remap = term.m_nStartGroupIndex;
    if (m_remap[remap].groupIndex == kDeleted)
    {
        TraceDetail("指定していたグループ情報が消えてる");
        return nullptr;
    }
    term.m_nStartGroupIndex = m_remap[remap].groupIndex;

    const TermItem* item = nullptr;
    int walked = 0;
    // Each step reads an old entry with the old group's map. A deleted item writes -1, finds no
    // item and so ends the walk.
    while (remap >= 0 && term.GetPathEntry(walked) != CTerm::kUnset)
    {
        int& entry = term.path[walked++];
        entry = RemapItem(m_remap[remap], entry);
        item = GetItem(m_remap[remap].groupIndex, entry);
        if (item && item->objectCount != TermItem::kSameObjects)
            objectCount = item->objectCount;
        // The jump already holds a present group number, so it is turned back into an old one for
        // the next step. A jump into a new group has none and ends the walk.
        remap = item && item->jump >= 0 ? FindRemap(item->jump) : -1;
    }
    // Entries behind the last one walked belonged to a branch that can no longer be reached.
    term.path.resize(walked);
    return item;
}

void CTermManager::RelinkSelections(CTerm& term, int objectCount) const
{
    // The sign picks the menu and the size the number of selections: -2 looks up both among the
    // places, 1 looks up the first among the objects and clears the second. Anything outside -2 to
    // 2 clears both.
    const int used = objectCount >= -2 && objectCount <= 2 ? std::abs(objectCount) : 0;
    std::vector<int>* const selections[] = {&term.object1Selection, &term.object2Selection};
    for (int i = 0; i < 2; ++i)
    {
        if (i >= used)
            selections[i]->clear();
        else if (RelinkEntry(*selections[i], 0, objectCount > 0 ? kTermObjects : kTermPlaces))
            RelinkEntry(*selections[i], 1, kTermPoints);
    }
}

// False, and the selection ends in front of the entry, when what it named is gone.
bool CTermManager::RelinkEntry(std::vector<int>& selection, std::size_t entry, int oldGroup) const
{
    // A missing entry is filled with 0, the first item of the old menu.
    selection.resize(std::max(selection.size(), entry + 1));
    const bool hasMenu = oldGroup < std::ssize(m_remap) && m_remap[oldGroup].groupIndex != kDeleted;
    if (!hasMenu)
        TraceDetail("ちょ、おま…オブジェクトリストが存在しない");
    selection[entry] = hasMenu ? RemapItem(m_remap[oldGroup], selection[entry]) : kDeleted;
    if (selection[entry] != kDeleted)
        return true;
    // If entry 0 is gone the selection becomes empty; if entry 1 is gone, entry 0 stays.
    selection.resize(entry);
    return false;
}
