/*
 * Keeps the registry of battle objects: one list of all, one for each type and an empty one for
 * numbers out of range. Add appends, so objects must come in the order of their serials; Remove
 * needs that order for its binary search. A removed object leaves a null entry, which keeps the
 * indexes of running walks valid.
 */
#include "battle/object/BattleObjectList.h"

#include "battle/object/BattleObject.h"

#include <algorithm>
#include <array>

namespace
{

struct Lists
{
    CBattleObjectList all;
    std::array<CBattleObjectList, kObjectTypeCount> byType;
    CBattleObjectList none;
};

// They stay to the very end: the object manager may be deleted after this file's variables.
Lists& GetLists()
{
    static Lists& lists = *new Lists;
    return lists;
}

} // namespace

CBattleObject* CBattleObjectList::GetFirst() const
{
    for (CBattleObject& object : *this)
        return &object;
    return nullptr;
}

CBattleObject* CBattleObjectList::FindById(int id) const
{
    for (CBattleObject& object : *this)
        if (object.m_nId == id)
            return &object;
    return nullptr;
}

void CBattleObjectList::Add(CBattleObject& object)
{
    m_entries.push_back({object.GetSerial(), &object});
    ++m_nCount;
}

void CBattleObjectList::Remove(const CBattleObject& object)
{
    const auto entry = std::ranges::lower_bound(m_entries, object.GetSerial(), {}, &Entry::serial);
    if (entry == m_entries.end() || entry->object != &object)
        return;
    entry->object = nullptr;
    --m_nCount;
    // Gaps are closed only when no walk is running and they outnumber the living: 9 entries with 4
    // objects are packed, 8 are not. This keeps removal cheap on average.
    if (m_nWalks == 0 && m_entries.size() > 2 * static_cast<std::size_t>(m_nCount))
        std::erase_if(m_entries, [](const Entry& each) { return !each.object; });
}

CBattleObjectList& GetAllBattleObjects()
{
    return GetLists().all;
}

CBattleObjectList& GetObjectsOfType(ObjectType type)
{
    const int index = static_cast<int>(type);
    return index >= 0 && index < kObjectTypeCount ? GetLists().byType[index] : GetLists().none;
}
