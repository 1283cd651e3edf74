#pragma once

#include "battle/object/WorkSlot.h"

#include <array>
#include <bit>
#include <cstdint>

class CWazaBlock;
enum class EventKind;

// Some of the event kinds.
class KindSet
{
public:
    static constexpr int kKindCount = 95;

    void Add(int kind) { m_words[kind / 64] |= std::uint64_t{1} << kind % 64; }
    bool Has(int kind) const { return m_words[kind / 64] >> kind % 64 & 1; }
    KindSet operator|(const KindSet& other) const
    {
        return {m_words[0] | other.m_words[0], m_words[1] | other.m_words[1]};
    }
    KindSet operator&(const KindSet& other) const
    {
        return {m_words[0] & other.m_words[0], m_words[1] & other.m_words[1]};
    }

    // In ascending order.
    template <class Visit>
    void ForEach(Visit visit) const
    {
        for (int word = 0; word < 2; ++word)
            for (std::uint64_t rest = m_words[word]; rest != 0; rest &= rest - 1)
                visit(word * 64 + std::countr_zero(rest));
    }

    KindSet() = default;

private:
    KindSet(std::uint64_t low, std::uint64_t high) : m_words{low, high} {}

    std::uint64_t m_words[2] = {};
};

// The work slots of a battle object, one for each event kind, and the loops of its move. A block uses few kinds, and
// only those cost time.
class CEventSlots
{
public:
    explicit CEventSlots(CBattleObject& owner);

    // The works and loops of a block, at frame 0. The block outlives them.
    void Build(const CWazaBlock& block);
    void Clear();
    // One more work beside those of the block, for an event that outlives it. Its window counts in the slot's frames.
    void AddEvent(EventKind kind, const CEventObject& event);

    // Ends a move frame: each slot follows one of its loops or moves on.
    void Advance();

    CWorkSlot& operator[](EventKind kind) { return m_slots[static_cast<int>(kind)]; }
    const KindSet& GetUsedKinds() const { return m_used; }
    bool IsUsed(EventKind kind) const { return m_used.Has(static_cast<int>(kind)); }

    // Over the entries of the move.
    std::vector<CWorkLoop> m_entryLoops;

private:
    KindSet m_used;
    int m_nFrame = 0; // of the slots that are not used
    std::array<CWorkSlot, KindSet::kKindCount> m_slots;
};
