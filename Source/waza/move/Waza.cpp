/*
 * Holds a move as blocks of event groups and a list of turns that plays them. A block passes edits
 * on to all its groups, so that the kinds stay in step, and answers measurements with the largest
 * value of a group. The Fields methods list the parts of a record in a fixed order: header, names,
 * blocks, turns.
 */
#include "waza/move/Waza.h"

#include "waza/event/show/EventEffect.h"
#include "waza/file/ToolFields.h"

#include <algorithm>

namespace
{

constexpr int kEmptyBlockBytes = 8 * kEventKindCount;
constexpr int kTurnBytes = 8;

// Only these kinds are asked for assets. A kind that gains assets must be added here, or
// RegisterAnvelt passes it by.
constexpr EventKind kKindsWithAssets[] = {
    EventKind::Sprite, EventKind::Motion, EventKind::HitMeka, EventKind::HitTama,       EventKind::Status,
    EventKind::Effect, EventKind::Se,     EventKind::Voice,   EventKind::PartnerAttack, EventKind::Change,
};

} // namespace

// GetGroup() uses the kind as array index, so each group must carry the number of its own place.
CWazaBlock::CWazaBlock()
{
    for (int kind = 0; kind < kEventKindCount; ++kind)
        m_groups[kind].SetKind(static_cast<EventKind>(kind));
}

void CWazaBlock::RegisterAnvelt(CAnvelt& set) const
{
    for (const EventKind kind : kKindsWithAssets)
        GetGroup(kind).RegisterAnvelt(set);
}

void CWazaBlock::Fields(ToolFields& f)
{
    for (CEventGroup& group : m_groups)
        f(group);
}

void CWazaBlock::SetLoop(int start, int end, int count)
{
    for (CEventGroup& group : m_groups)
        group.SetLoop(start, end, count);
}

void CWazaBlock::InsertFrames(int position, int count)
{
    for (CEventGroup& group : m_groups)
        group.InsertFrames(position, count);
}

void CWazaBlock::DeleteFrames(int position, int count)
{
    for (CEventGroup& group : m_groups)
        group.DeleteFrames(position, count);
}

void CWazaBlock::Clear()
{
    for (CEventGroup& group : m_groups)
        group.Clear();
}

// Groups of 30, 45 and 0 frames give 45; a block whose groups all answer 0 gives 0.
int CWazaBlock::GetLargest(int (CEventGroup::*measure)() const) const
{
    int largest = 0;
    for (const CEventGroup& group : m_groups)
        largest = std::max(largest, (group.*measure)());
    return largest;
}

// Kinds are compared, not added up: one loop in one group and two in another give 2.
int CWazaBlock::CountLoopsAt(int frame) const
{
    int most = 0;
    for (const CEventGroup& group : m_groups)
        most = std::max(most, group.CountLoopsAt(frame));
    return most;
}

bool CWazaBlock::HasEndlessLoop() const
{
    return std::ranges::any_of(m_groups, &CEventGroup::HasEndlessLoop);
}

void CWazaTurn::Fields(ToolFields& f)
{
    f("番号", number);
    f("ループ数", loopCount);
}

const CWazaBlock* CWaza::GetBlock(int number) const
{
    return number >= 0 && number < std::ssize(blocks) ? &blocks[number] : nullptr;
}

const CWazaTurn* CWaza::GetTurn(int number) const
{
    return number >= 0 && number < std::ssize(turns) ? &turns[number] : nullptr;
}

// The turns are searched in order and the first count above 0 decides, even if a later one is
// larger. A block that no turn names is not looked at.
int CWaza::GetEffectObjectCount() const
{
    for (const CWazaTurn& turn : turns)
    {
        // The number of a marker is a turn, so looking it up among the blocks would pick an
        // unrelated one.
        const CWazaBlock* block = turn.IsLoopMarker() ? nullptr : GetBlock(turn.number);
        if (!block)
            continue;
        for (const auto& event : block->GetGroup(EventKind::Effect).GetEvents())
        {
            // The cast is unchecked: it relies on the Effect group holding CEventEffect objects.
            if (const int count = static_cast<const CEventEffect&>(*event).rememberedCount; count > 0)
                return count;
        }
    }
    return 0;
}

void CWaza::RegisterAnvelt(CAnvelt& set) const
{
    for (const CWazaBlock& block : blocks)
        block.RegisterAnvelt(set);
}

void CWaza::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f("技名", name);
    f("ヘッダ名", headerName);
    f.List("ブロック数", blocks, kEmptyBlockBytes);
    f.List("ターン数", turns, kTurnBytes);
}

void CWaza::Save(CWazaToolFile& file) const
{
    SaveRecord(file, *this);
}

bool CWaza::Load(CWazaToolFile& file)
{
    return LoadRecord(file, *this);
}
