#include "fieldmap/floor/FloorDraft.h"

#include <algorithm>
#include <numeric>

namespace fieldmap
{
namespace
{

using SectionInfo = FloorDraft::SectionInfo;
constexpr int kNone = FloorDraft::kNone;
constexpr int kChainTries = 1000;

// A section begins as one block. It takes the one below as well when a rectangle of a drawn size around it has room on
// all four sides.
bool GrowsDownwards(const FloorDraft& draft, int block)
{
    const auto hasRoom = [](int place, int size, int limit) {
        const int first = place - size / 2;
        return std::max(first, 0) < place && std::min(first + size, limit) > place + 1;
    };
    const int width = 2 + RandomBelow(3);
    const int height = 2 + RandomBelow(3);
    return hasRoom(draft.GetColumn(block), width, draft.params.Columns) &&
           hasRoom(draft.GetRow(block), height, draft.params.Rows);
}

// The newest section takes the block when it is free, and meets those around it either way.
void Claim(FloorDraft& draft, int block)
{
    const int self = static_cast<int>(draft.sections.size()) - 1;
    if (draft.blocks[block].section == kNone)
    {
        draft.blocks[block].section = self;
        draft.sections[self].blocks.push_back(block);
    }
    if (draft.blocks[block].section != self)
        return;
    for (int side = 0; side < Side::Count; ++side)
    {
        const int beside = draft.GetNeighbour(block, side);
        const int other = beside == kNone ? kNone : draft.blocks[beside].section;
        if (other == kNone || other == self)
            continue;
        draft.sections[self].neighbours.insert(other);
        draft.sections[other].neighbours.insert(self);
    }
}

// The other one is left without blocks.
void Absorb(FloorDraft& draft, int self, int other)
{
    SectionInfo& section = draft.sections[self];
    const SectionInfo absorbed = std::exchange(draft.sections[other], {});
    section.blocks.insert(section.blocks.end(), absorbed.blocks.begin(), absorbed.blocks.end());
    for (const int third : absorbed.neighbours)
    {
        draft.sections[third].neighbours.erase(other);
        if (third == self)
            continue;
        draft.sections[third].neighbours.insert(self);
        section.neighbours.insert(third);
    }
}

// Start and goal are the first blocks of their sections: in the corners of a floor they would lie behind the gauges.
void SortFromTheMiddle(const FloorDraft& draft, std::vector<int>& blocks)
{
    std::ranges::sort(blocks, {}, [&](int block) {
        const int x = 2 * draft.GetColumn(block) + 1 - draft.params.Columns;
        const int y = 2 * draft.GetRow(block) + 1 - draft.params.Rows;
        return std::pair(x * x + y * y, block);
    });
}

void DropEmptySections(FloorDraft& draft)
{
    std::vector<int> newIndex;
    int count = 0;
    for (const SectionInfo& section : draft.sections)
        newIndex.push_back(section.blocks.empty() ? kNone : count++);
    std::erase_if(draft.sections, [](const SectionInfo& section) { return section.blocks.empty(); });

    for (int index = 0; index < count; ++index)
    {
        SectionInfo& section = draft.sections[index];
        SortFromTheMiddle(draft, section.blocks);
        for (const int block : section.blocks)
            draft.blocks[block].section = index;
        for (const int neighbour : std::exchange(section.neighbours, {}))
            section.neighbours.insert(newIndex[neighbour]);
    }
}

// From any section through ones that it has not been in, numbering them. It ends in a dead end or with `length` of
// them.
std::vector<int> Walk(FloorDraft& draft, int length)
{
    for (SectionInfo& section : draft.sections)
        section.order = kNone;

    std::vector<int> way;
    for (int current = RandomBelow(std::ssize(draft.sections)); current != kNone;)
    {
        SectionInfo& section = draft.sections[current];
        section.order = static_cast<int>(way.size());
        way.push_back(current);
        if (std::ssize(way) >= length)
            break;
        std::vector<int> choices(section.neighbours.begin(), section.neighbours.end());
        Shuffle(choices);
        const auto next = std::ranges::find_if(choices, [&](int n) { return draft.sections[n].order == kNone; });
        current = next == choices.end() ? kNone : *next;
    }
    return way;
}

// Sections beside the way become its dead ends.
void AddBranches(FloorDraft& draft, const std::vector<int>& way)
{
    for (int order = 1; order < std::ssize(way); ++order)
        for (const int neighbour : draft.sections[way[order]].neighbours)
            if (draft.sections[neighbour].order == kNone)
                draft.sections[neighbour].order = order + 1;
}

} // namespace

void GrowSections(FloorDraft& draft)
{
    std::vector<int> blocks(draft.blocks.size());
    std::iota(blocks.begin(), blocks.end(), 0);
    Shuffle(blocks);
    for (const int block : blocks)
    {
        if (draft.blocks[block].section != kNone)
            continue;
        draft.sections.emplace_back();
        Claim(draft, block);
        if (GrowsDownwards(draft, block))
            Claim(draft, draft.GetNeighbour(block, Side::Down));
    }
}

void MergeSections(FloorDraft& draft)
{
    for (int index = 0; index < std::ssize(draft.sections); ++index)
    {
        const SectionInfo& section = draft.sections[index];
        while (std::ssize(section.blocks) < draft.params.MinSectionSize && !section.neighbours.empty())
            Absorb(draft, index, *section.neighbours.begin());
    }
    DropEmptySections(draft);
}

bool ChainSections(FloorDraft& draft)
{
    const int count = static_cast<int>(draft.sections.size());
    const int minimum = count / 2;
    for (int tries = 0; tries < kChainTries; ++tries)
    {
        int target = 3 * count / 4;
        std::vector<int> way = Walk(draft, target);
        while (std::ssize(way) < target && --target > minimum)
            way = Walk(draft, target);
        if (way.size() < 2 || draft.sections[way.back()].order < minimum)
            continue;
        draft.startSection = way.front();
        draft.goalSection = way.back();
        AddBranches(draft, way);
        return true;
    }
    return false;
}

} // namespace fieldmap
