/*
 * Turns the sections on the way from start to goal into walkable nodes and links. CarveSections
 * takes them by index, not by their place on the way, so a section may already hold junctions and
 * nodes made from its neighbours. Carve settles the junctions, measures distances from one node,
 * joins each junction to it and only then branches out at random, so the way through exists before
 * the extras. The functions hand on indices of nodes, because TakeNode may grow the node list and
 * move its elements. A false answer leaves the draft half carved.
 */
#include "fieldmap/floor/FloorDraft.h"

#include <algorithm>
#include <cstdlib>

namespace fieldmap
{
namespace
{

using SectionInfo = FloorDraft::SectionInfo;
constexpr int kNone = FloorDraft::kNone;
constexpr int kShortestCorridor = 2;
constexpr int kSmallestRoom = 3;
constexpr int kLongestArea = 5;
// Two areas side by side at their longest; LayRoomRow never makes a third.
constexpr int kWidestRoom = 2 * kLongestArea;

// Nodes

// The block's node, made if it has none.
int TakeNode(FloorDraft& draft, int block)
{
    // This refers into the blocks, whose number is fixed, so it stays valid when the node list
    // grows below.
    int& node = draft.blocks[block].node;
    if (node == kNone)
    {
        node = static_cast<int>(draft.nodes.size());
        draft.nodes.push_back({.block = block});
        draft.GetSectionOf(block).nodes.push_back(node);
    }
    return node;
}

// Links the node to that of the next block, and answers that one.
int Extend(FloorDraft& draft, int node, int side)
{
    // There must be a block on that side, since TakeNode does not check for kNone.
    const int next = TakeNode(draft, draft.GetNeighbour(draft.nodes[node].block, side));
    draft.nodes[node].links[side] = true;
    // Flipping the lowest bit gives the opposite side: Up 0 and Down 1, Left 2 and Right 3.
    draft.nodes[next].links[side ^ 1] = true;
    return next;
}

// Sections off the way have to be ruled out first: kNone is -1, so beside order 0 the difference
// would be 1 as well.
bool FollowEachOther(const SectionInfo& first, const SectionInfo& second)
{
    return first.order != kNone && second.order != kNone && std::abs(first.order - second.order) == 1;
}

// Junctions

void MakeJunction(FloorDraft& draft, int self, int other)
{
    std::vector<int> crossings; // block and side
    // Each place where the two sections touch, packed into one number: block 7 with side 2 gives
    // 30, and 30 / 4 and 30 % 4 give them back. The sections must share a border, or front() below
    // has nothing to read.
    for (const int block : draft.sections[self].blocks)
        for (int side = 0; side < Side::Count; ++side)
            if (const int next = draft.GetNeighbour(block, side); next != kNone && draft.blocks[next].section == other)
                crossings.push_back(block * Side::Count + side);
    Shuffle(crossings);

    const int node = TakeNode(draft, crossings.front() / Side::Count);
    // Both sections note their own end, so the one carved later finds the junction and makes no
    // second one.
    draft.sections[self].junctions[other] = node;
    draft.sections[other].junctions[self] = Extend(draft, node, crossings.front() % Side::Count);
}

// Where the ways of a section meet; kNone when nothing leads there.
int TakeFirstNode(FloorDraft& draft, int self)
{
    SectionInfo& section = draft.sections[self];
    // The start and goal blocks are the front blocks of their sections and need a node even where
    // no junction lies.
    if (self == draft.startSection || self == draft.goalSection)
        return section.seeds.emplace_back(TakeNode(draft, section.blocks.front()));
    // For a section of order 3 with junctions to 2 and 4, this is the node towards 2.
    const auto earliest = std::ranges::min_element(
        section.junctions, {}, [&](const auto& junction) { return draft.sections[junction.first].order; });
    return earliest == section.junctions.end() ? kNone : earliest->second;
}

// The next block when it is of the same section, else kNone.
int StepInside(const FloorDraft& draft, int block, int side)
{
    const int next = draft.GetNeighbour(block, side);
    return next != kNone && draft.blocks[next].section == draft.blocks[block].section ? next : kNone;
}

// Breadth first and only within the section. kNone marks a block not reached yet; nothing is
// reset, which works because CarveSections has each section searched once.
void MeasureDistances(FloorDraft& draft, int origin)
{
    std::vector<int> queue = {origin};
    draft.blocks[origin].distance = 0;
    for (std::size_t i = 0; i < queue.size(); ++i)
    {
        for (int side = 0; side < Side::Count; ++side)
        {
            const int next = StepInside(draft, queue[i], side);
            if (next == kNone || draft.blocks[next].distance != kNone)
                continue;
            draft.blocks[next].distance = draft.blocks[queue[i]].distance + 1;
            queue.push_back(next);
        }
    }
}

// How many steps to that side each lead nearer to the origin.
int CountStepsBack(const FloorDraft& draft, int block, int side)
{
    int steps = 0;
    // With distances 4, 3, 2, 3 in a line, starting on the 4, the answer is 2.
    for (int next; (next = StepInside(draft, block, side)) != kNone; block = next, ++steps)
        if (draft.blocks[next].distance != draft.blocks[block].distance - 1)
            break;
    return steps;
}

// A corridor with as few turns as come easily; each turn becomes a seed.
bool JoinToOrigin(FloorDraft& draft, SectionInfo& section, int node)
{
    const auto isAtOrigin = [&] { return draft.blocks[draft.nodes[node].block].distance == 0; };
    while (!isAtOrigin())
    {
        // The longest straight run wins, and on a tie the lower side code. Each step lowers the
        // distance by one, so the loop comes to an end.
        std::array<int, Side::Count> runs{};
        for (int side = 0; side < Side::Count; ++side)
            runs[side] = CountStepsBack(draft, draft.nodes[node].block, side);
        const auto longest = std::ranges::max_element(runs);
        // No neighbour is nearer, which means that the search never reached this block.
        if (*longest == 0)
            return false;
        for (int step = 0; step < *longest; ++step)
            node = Extend(draft, node, static_cast<int>(longest - runs.begin()));
        if (!isAtOrigin())
            section.seeds.push_back(node);
    }
    return true;
}

// Rooms

struct Room
{
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;

    bool Beats(const Room& other) const
    {
        // The larger area wins, and of equal areas the narrower: 3 wide and 4 high beats 4 wide
        // and 3 high. On a full tie the earlier find stays.
        return std::pair(width * height, -width) > std::pair(other.width * other.height, -other.width);
    }
};

// Of the rectangles that stand on a row with these heights of free blocks.
void FindLargestUnder(const std::vector<int>& heights, Point origin, Point least, Room& best)
{
    // Columns whose heights rise from left to right; one leaves as soon as a lower or equal one
    // follows. Heights 2, 3, 1 give a room 1 wide and 3 high, then 2 by 2, and at the end 3 wide
    // and 1 high.
    std::vector<int> rising;
    for (int x = 0; x <= std::ssize(heights); ++x)
    {
        // The extra round past the last column empties the list. Its test must come first, as
        // there is no heights[x] then.
        while (!rising.empty() && (x == std::ssize(heights) || heights[rising.back()] >= heights[x]))
        {
            const int height = heights[rising.back()];
            rising.pop_back();
            const int left = rising.empty() ? 0 : rising.back() + 1;
            const Room room{origin.x + left, origin.y - height + 1, x - left, height};
            if (room.width >= least.x && room.height >= least.y && room.Beats(best))
                best = room;
        }
        rising.push_back(x);
    }
}

// The largest rectangle around the block that lies in its section and in no other room; empty without one.
Room FindRoom(const FloorDraft& draft, int center, Point least)
{
    // The window is just narrow enough that a room of the least size must cover the center. For
    // column 10 and a least width of 4 it spans columns 7 to 13, and 4 columns in a row there
    // include column 10.
    const int left = std::max(draft.GetColumn(center) - least.x + 1, 0);
    const int right = std::min(draft.GetColumn(center) + least.x, draft.params.Columns);
    const int top = std::max(draft.GetRow(center) - least.y + 1, 0);
    const int bottom = std::min(draft.GetRow(center) + least.y, draft.params.Rows);

    Room best;
    std::vector<int> heights(right - left);
    for (int row = top; row < bottom; ++row)
    {
        for (int column = left; column < right; ++column)
        {
            const FloorDraft::Block& block = draft.blocks[draft.FindBlock(column, row)];
            // Corridor nodes do not stand in the way and become part of the room.
            const bool isFree = block.section == draft.blocks[center].section &&
                                (block.node == kNone || draft.nodes[block.node].room == kNone);
            heights[column - left] = isFree ? heights[column - left] + 1 : 0;
        }
        FindLargestUnder(heights, {left, row}, least, best);
    }
    return best;
}

// One or two areas; answers the length of the first, which may be planned longer than the room is wide.
int LayRoomRow(FloorDraft& draft, const Room& room, int row, bool linksAreas)
{
    // Keeps both areas within 5 blocks in a room of up to 10. With a width of 8, the draw of 1 to
    // 5 is raised to at least 3, which leaves 5 or less for the second.
    const int split = std::max(1 + RandomBelow(kLongestArea), room.width - kLongestArea);
    for (int x = 0; x < room.width; ++x)
    {
        const int node = TakeNode(draft, draft.FindBlock(room.left + x, row));
        draft.nodes[node].room = draft.roomCount;
        draft.nodes[node].areaLength = x == 0 ? split : x == split ? room.width - split : 0;
        if (x > 0 && (x != split || linksAreas))
            Extend(draft, node, Side::Left);
    }
    return split;
}

// One way up for each pair of areas that lie over each other.
void LinkRoomRows(FloorDraft& draft, const Room& room, int row, int splitAbove, int split)
{
    // With a width of 8 and splits at 3 and 5, the ranges are 0 to 2, 3 to 4 and 5 to 7, and each
    // lies under one area and over one other. Equal splits leave the middle range empty.
    const int borders[] = {0, std::min(splitAbove, split), std::max(splitAbove, split), room.width};
    for (std::size_t i = 1; i < std::size(borders); ++i)
    {
        if (borders[i] <= borders[i - 1])
            continue;
        if (const int x = borders[i - 1] + RandomBelow(borders[i] - borders[i - 1]); x < room.width)
            Extend(draft, draft.blocks[draft.FindBlock(room.left + x, row)].node, Side::Up);
    }
}

// One row, chosen at random, links its two areas directly. The room count is raised last, because
// the rows mark their nodes with it as the number of this room.
void LayRoom(FloorDraft& draft, const Room& room)
{
    const int linkedRow = RandomBelow(room.height);
    int splitAbove = 0;
    for (int y = 0; y < room.height; ++y)
    {
        const int split = LayRoomRow(draft, room, room.top + y, y == linkedRow);
        if (y > 0)
            LinkRoomRows(draft, room, room.top + y, splitAbove, split);
        splitAbove = split;
    }
    ++draft.roomCount;
}

// The size drawn is only the least; FindRoom may answer more. A least width of 6 searches up to 11
// columns, so a room can exceed the widest one allowed, and that try is lost. The node must not be
// in a room yet, or every try fails.
bool OpenRoom(FloorDraft& draft, int node)
{
    for (int tries = 0; tries < draft.params.CarveTries; ++tries)
    {
        const int width = kSmallestRoom + RandomBelow(draft.params.RoomExtraWidth);
        const int height = kSmallestRoom + RandomBelow(draft.params.RoomExtraHeight);
        const Room room = FindRoom(draft, draft.nodes[node].block, {width, height});
        if (room.width == 0 || room.width > kWidestRoom)
            continue;
        LayRoom(draft, room);
        return true;
    }
    return false;
}

// Corridors

// It ends where it meets another one, and stays within the sections that follow each other.
void RunCorridor(FloorDraft& draft, int node, int side, int length)
{
    for (int step = 0; step < length; ++step)
    {
        const int block = draft.nodes[node].block;
        const int next = draft.GetNeighbour(block, side);
        if (next == kNone || (draft.blocks[next].section != draft.blocks[block].section &&
                              !FollowEachOther(draft.GetSectionOf(block), draft.GetSectionOf(next))))
            return;
        // Must be asked before Extend, which makes both the node and the link. Along links that
        // exist already the corridor runs on without ending.
        const bool meets = draft.blocks[next].node != kNone && !draft.nodes[node].links[side];
        node = Extend(draft, node, side);
        if (meets)
            return;
    }
}

void BranchOut(FloorDraft& draft, SectionInfo& section)
{
    const FLOORPARAMS& params = draft.params;
    // Rounded down: 40 percent of 37 blocks are 14 nodes. Nodes that corridors from other sections
    // left here count too.
    const int wanted = params.CoveragePercent * static_cast<int>(section.blocks.size()) / 100;
    for (int step = 0; step < params.CarveTries && std::ssize(section.nodes) < wanted; ++step)
    {
        Shuffle(section.seeds);
        const int seed = section.seeds.front();
        if (draft.nodes[seed].room == kNone && RandomBelow(100) < params.RoomPercent)
            OpenRoom(draft, seed);
        // A direction that is listed twice is drawn twice as often.
        const int side = params.CorridorDirections[RandomBelow(std::ssize(params.CorridorDirections))];
        RunCorridor(draft, seed, side, kShortestCorridor + RandomBelow(params.CorridorExtraLength));
        // The last node made, so later corridors can start where this one led. If nothing new was
        // made, an older node is added once more and is then more likely to be drawn.
        if (const int newest = static_cast<int>(draft.nodes.size()) - 1; newest != seed)
            section.seeds.push_back(newest);
    }
}

bool Carve(FloorDraft& draft, int self)
{
    SectionInfo& section = draft.sections[self];
    // Has to be complete before TakeFirstNode, which compares the junctions.
    for (const int other : section.neighbours)
        if (FollowEachOther(section, draft.sections[other]) && !section.junctions.contains(other))
            MakeJunction(draft, self, other);

    const int first = TakeFirstNode(draft, self);
    if (first == kNone)
        return false;
    MeasureDistances(draft, draft.nodes[first].block);
    for (const auto& [other, junction] : section.junctions)
        if (!JoinToOrigin(draft, section, junction))
            return false;

    // Happens when the junctions were joined without a turn, in a section that is neither start
    // nor goal. BranchOut needs at least one seed.
    if (section.seeds.empty())
        section.seeds.push_back(section.nodes[RandomBelow(std::ssize(section.nodes))]);
    BranchOut(draft, section);
    // Unlike the rooms of BranchOut, a goal room that finds no space makes the whole draft fail.
    return !draft.params.GoalRoomFlag || self != draft.goalSection || OpenRoom(draft, first);
}

} // namespace

// Gives up at the first section that fails. Sections without an order get no nodes at all.
bool CarveSections(FloorDraft& draft)
{
    for (int index = 0; index < std::ssize(draft.sections); ++index)
        if (draft.sections[index].order != kNone && !Carve(draft, index))
            return false;
    return true;
}

} // namespace fieldmap
