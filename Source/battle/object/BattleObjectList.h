#pragma once

#include "battle/object/ObjectTypes.h"

#include <cstddef>
#include <cstdint>
#include <vector>

class CBattleObject;

// Living battle objects in the order of their creation. Objects enter and leave by themselves.
//
//     for (CBattleObject& object : GetAllBattleObjects()) ...
//     for (CMeka& unit : GetObjectsAs<CMeka>(ObjectType::Unit)) ...
//
// Anything may happen during a walk: it leaves out what is released before its turn, and what is made after it began.
class CBattleObjectList
{
public:
    struct End
    {
    };

    template <class T>
    class Walk
    {
    public:
        explicit Walk(const CBattleObjectList& list) : m_list(list), m_end(list.m_entries.size())
        {
            ++list.m_nWalks;
            SkipGaps();
        }
        Walk(const Walk&) = delete;
        ~Walk() { --m_list.m_nWalks; }

        T& operator*() const { return *static_cast<T*>(m_list.m_entries[m_index].object); }
        bool operator!=(End) const { return m_index < m_end; }
        void operator++()
        {
            ++m_index;
            SkipGaps();
        }

    private:
        void SkipGaps()
        {
            while (m_index < m_end && !m_list.m_entries[m_index].object)
                ++m_index;
        }

        const CBattleObjectList& m_list;
        std::size_t m_index = 0;
        std::size_t m_end;
    };

    template <class T>
    struct View
    {
        const CBattleObjectList& list;

        Walk<T> begin() const { return Walk<T>(list); }
        End end() const { return {}; }
    };

    Walk<CBattleObject> begin() const { return Walk<CBattleObject>(*this); }
    End end() const { return {}; }

    int GetCount() const { return m_nCount; }
    // Null when there is none.
    CBattleObject* GetFirst() const;
    CBattleObject* FindById(int id) const;

    void Add(CBattleObject& object);
    // Nothing for an object that is not in it.
    void Remove(const CBattleObject& object);

private:
    struct Entry
    {
        std::uint64_t serial;
        CBattleObject* object; // null after it has left
    };

    std::vector<Entry> m_entries;
    int m_nCount = 0;
    mutable int m_nWalks = 0;
};

CBattleObjectList& GetAllBattleObjects();
// An empty list for a number that is no type.
CBattleObjectList& GetObjectsOfType(ObjectType type);

// T is the class of that type.
template <class T>
CBattleObjectList::View<T> GetObjectsAs(ObjectType type)
{
    return {GetObjectsOfType(type)};
}
