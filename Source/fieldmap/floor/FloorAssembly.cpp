/*
 * Makes random floors by trial and error. A draft of blocks and nodes is grown, cut into areas,
 * filled with objects and checked for ways that lead everywhere; when a step fails, the draft is
 * thrown away and a new one begins. A draft that succeeds is translated into cells, areas and
 * links, from which the field map is built. The area length of the nodes ties the two halves
 * together: the leftmost node of an area holds its length, and those that continue it hold 0.
 */
#include "fieldmap/floor/FloorAssembly.h"

#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "fieldmap/floor/FloorDraft.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/Terrain.h"
#include "fieldmap/state/FieldMapData.h"
#include "state/FieldRows.h"

#include <algorithm>
#include <numeric>

namespace fieldmap
{
namespace
{

using Node = FloorDraft::Node;
constexpr int kNone = FloorDraft::kNone;
constexpr int kTriesOfParams = 500;
constexpr int kDrawsOfParams = 20;
constexpr int kSheetTop = 20; // pixels above the first block

// Areas

int DrawAreaLength(const FLOORPARAMS& params)
{
    // Starts with the longest length and goes down until one is accepted; 1 is taken without
    // regard to its percentage. With {100, 50, 30}, length 3 comes in 30 % of cases, length 2 in
    // 70 % * 50 % = 35 %, and length 1 in the other 35 %. The list must not be empty.
    int length = static_cast<int>(params.AreaLengthPercents.size());
    while (RandomBelow(100) >= params.AreaLengthPercents[length - 1] && length > 1)
        --length;
    return length;
}

// An area keeps to one theme and one room, and never touches both the start section and the goal
// section. The loop counts through block numbers, so it relies on the blocks of a row being
// numbered one after another.
bool CanContinue(const FloorDraft& draft, const Node& first, const Node& node)
{
    const auto touches = [&](int section) {
        for (int block = first.block; block <= node.block; ++block)
            if (draft.blocks[block].section == section)
                return true;
        return false;
    };
    return draft.GetTheme(node.block) == draft.GetTheme(first.block) && node.room == first.room &&
           !(touches(draft.startSection) && touches(draft.goalSection));
}

void CutRow(FloorDraft& draft, int row)
{
    Node* first = nullptr;
    int planned = 0;
    for (int column = 0; column < draft.params.Columns; ++column)
    {
        const int index = draft.blocks[draft.FindBlock(column, row)].node;
        Node* node = index == kNone ? nullptr : &draft.nodes[index];
        if (node && first && first->areaLength < planned && CanContinue(draft, *first, *node))
        {
            ++first->areaLength;
            node->areaLength = 0;
        }
        else if ((first = node))
        {
            // A node in a room already carries the length that is planned for it, and this has to
            // be read before the next line overwrites it. Elsewhere the length is drawn. If 3 is
            // planned in a row of five like nodes, the first three get 3, 0, 0, and the fourth
            // starts anew.
            planned = node->room != kNone ? node->areaLength : DrawAreaLength(draft.params);
            node->areaLength = 1;
        }
    }
}

// Objects

// All nodes, to be drawn one by one.
class CCandidates
{
public:
    explicit CCandidates(FloorDraft& draft) : m_draft(draft), m_nodes(draft.nodes.size())
    {
        std::iota(m_nodes.begin(), m_nodes.end(), 0);
    }

    // The next one that is vacant and, if need be, lies in a straight passage; null when they have run out.
    Node* Draw(bool needsPassage)
    {
        // The comparison covers every side: just these two may be linked, so crossings and dead
        // ends are refused.
        constexpr std::array<bool, Side::Count> kPassage = {false, false, true, true};
        while (!m_nodes.empty())
        {
            const auto drawn = m_nodes.begin() + RandomBelow(std::ssize(m_nodes));
            Node& node = m_draft.nodes[*drawn];
            // The node leaves the list whether it fits or not. This ends the loop and keeps a node
            // from being drawn twice, but one refused as no passage is also lost to later objects
            // that need none.
            m_nodes.erase(drawn);
            if (node.block != m_draft.GetStartBlock() && node.block != m_draft.GetGoalBlock() &&
                node.object == PlacementKind::Nothing && (!needsPassage || node.links == kPassage))
                return &node;
        }
        return nullptr;
    }

private:
    FloorDraft& m_draft;
    std::vector<int> m_nodes;
};

bool BelongsOnFloors(PlacementKind kind)
{
    // Besides WarpStone, this refuses the kinds from RelayPoint up to Nothing, both included.
    return kind != PlacementKind::WarpStone && (kind < PlacementKind::RelayPoint || kind > PlacementKind::Nothing);
}

bool BarsTheWay(PlacementKind kind)
{
    return kind == PlacementKind::Wall || kind == PlacementKind::Door || kind == PlacementKind::LockedDoor;
}

bool PlaceObjects(FloorDraft& draft)
{
    CCandidates candidates(draft);
    for (const auto& [number, count] : draft.params.ObjectCounts)
    {
        const PlacementKind kind{number};
        for (int placed = 0; placed < count && BelongsOnFloors(kind); ++placed)
        {
            Node* node = candidates.Draw(BarsTheWay(kind));
            // Too few fitting nodes make the whole draft fail, rather than leave objects out.
            if (!node)
                return false;
            node->object = kind;
            draft.placements.push_back({draft.GetPlace(node->block), kind, 0});
        }
    }
    return true;
}

// Runs after PlaceObjects, so that spots avoid nodes with objects. The spots are not marked in the
// nodes; drawing without return is what keeps two of them apart.
bool PlaceTreasureSpots(FloorDraft& draft)
{
    CCandidates candidates(draft);
    while (std::ssize(draft.treasureSpots) < draft.params.TreasureSpotCount)
    {
        const Node* node = candidates.Draw(false);
        if (!node)
            return false;
        draft.treasureSpots.push_back({draft.GetPlace(node->block), 0});
    }
    return true;
}

// Searches from the start block through the links. A wall is reached but not passed, while doors
// count as open. If a wall cuts 3 of 12 nodes off, the queue ends with 9 and the draft is refused.
bool CanReachAll(const FloorDraft& draft)
{
    std::vector<int> queue = {draft.GetStartBlock()};
    std::vector<char> isReached(draft.blocks.size());
    isReached[queue.front()] = true;
    // The queue grows inside the loop, hence the index instead of iterators.
    for (std::size_t i = 0; i < queue.size(); ++i)
    {
        const Node& node = draft.nodes[draft.blocks[queue[i]].node];
        for (int side = 0; side < Side::Count && node.object != PlacementKind::Wall; ++side)
            if (const int next = draft.GetNeighbour(node.block, side);
                node.links[side] && !std::exchange(isReached[next], true))
                queue.push_back(next);
    }
    return queue.size() == draft.nodes.size();
}

bool TryAssembly(FloorDraft& draft, bool isSingleRoom)
{
    GrowSections(draft);
    MergeSections(draft);
    if (!ChainSections(draft) || !CarveSections(draft) || !ChooseZones(draft))
        return false;
    for (int row = 0; row < draft.params.Rows; ++row)
        CutRow(draft, row);
    // Comes after the cutting, because CutRow would take the length of nodes in a room from the
    // node instead of drawing it.
    if (isSingleRoom)
        for (Node& node : draft.nodes)
            node.room = draft.roomCount;
    SlantZoneBorders(draft);
    return PlaceObjects(draft) && PlaceTreasureSpots(draft) && CanReachAll(draft);
}

// From blocks and nodes to cells, areas and links

// A sheet that is missing has the width 0, and nothing is drawn of it.
Point FindPicture(int theme, int sheetWidth)
{
    const int picture = GetChipBlock(theme);
    // At least one block wide, so that the division below never has a divisor of 0. On a sheet 400
    // wide, picture 5 lies at x = 1000 % 400 = 200 and y = 5 / 2 * 200 + 20 = 420.
    const int width = std::max(sheetWidth, kBlockSize);
    return {picture * kBlockSize % width, picture / (width / kBlockSize) * kBlockSize + kSheetTop};
}

// Each pair of opposite corners splits the block without gap or overlap. Cells on the dividing
// diagonal go to UpperLeft or UpperRight, which thus have 55 of the 100 cells.
bool IsInCorner(Corner corner, int x, int y)
{
    return (corner == Corner::LowerRight && x + y >= kCellsOfBlock) ||
           (corner == Corner::UpperLeft && x + y < kCellsOfBlock) || (corner == Corner::LowerLeft && x < y) ||
           (corner == Corner::UpperRight && x >= y);
}

void FillCells(const FloorDraft& draft, int sheetWidth, FieldMapFile& plan)
{
    plan.width = draft.params.Columns * kCellsOfBlock;
    plan.height = draft.params.Rows * kCellsOfBlock;
    plan.cells.resize(plan.width * plan.height);
    for (int block = 0; block < std::ssize(draft.blocks); ++block)
    {
        const Corner corner = draft.blocks[block].corner;
        const Point own = FindPicture(draft.GetTheme(block), sheetWidth);
        const Point other = FindPicture(draft.blocks[block].cornerTheme, sheetWidth);
        // The block's upper left cell. With 4 columns the plan is 40 cells wide, and the block in
        // row 1, column 2 begins at (40 + 2) * 10 = 420, which is cell row 10, column 20.
        FieldMapFile::Cell* row =
            &plan.cells[(draft.GetRow(block) * plan.width + draft.GetColumn(block)) * kCellsOfBlock];
        for (int y = 0; y < kCellsOfBlock; ++y)
        {
            for (int x = 0; x < kCellsOfBlock; ++x)
            {
                const Point& picture = IsInCorner(corner, x, y) ? other : own;
                row[y * plan.width + x] = {0, picture.x + x * kCellSize, picture.y + y * kCellSize};
            }
        }
    }
}

void AddLinks(const FloorDraft& draft, const Node& node, FieldMapFile& plan)
{
    constexpr int kHalfBlock = kColumnsOfBlock / 2;
    for (int side = 0; side < Side::Count; ++side)
    {
        if (!node.links[side])
            continue;
        const Node& next = draft.nodes[draft.blocks[draft.GetNeighbour(node.block, side)].node];
        // A length of 0 means that a node continues the area on its left, so the border between
        // the two needs no link.
        if ((side == Side::Left && node.areaLength == 0) || (side == Side::Right && next.areaLength == 0))
            continue; // within one area
        FieldMapFile::Link link{draft.GetPlace(node.block), draft.GetPlace(next.block)};
        // Links sideways join the outermost columns of both blocks: from the middle columns 7 and
        // 12 they become 9 and 10, which lie side by side. Links up and down stay where they are.
        const int toEdge = side == Side::Left ? -kHalfBlock : side == Side::Right ? kHalfBlock : 0;
        link.from.column += toEdge;
        link.to.column -= toEdge;
        plan.links.push_back(link);
    }
}

FieldMapFile MakePlan(const FloorDraft& draft, int sheetWidth)
{
    FieldMapFile plan;
    FillCells(draft, sheetWidth, plan);
    // The index of an area's first node serves as its id, so ids are unique but have gaps.
    for (int id = 0; id < std::ssize(draft.nodes); ++id)
    {
        const Node& node = draft.nodes[id];
        if (node.areaLength > 0)
            plan.areas.push_back({.place = {draft.GetColumn(node.block) * kColumnsOfBlock, draft.GetRow(node.block)},
                                  .type = draft.GetTheme(node.block),
                                  .size = node.areaLength,
                                  .id = id,
                                  .mask = draft.GetSectionOf(node.block).zoneMask,
                                  .group = node.room});
        AddLinks(draft, node, plan);
    }
    plan.placements = draft.placements;
    plan.treasureSpots = draft.treasureSpots;
    plan.start = draft.GetPlace(draft.GetStartBlock());
    plan.exit = draft.GetPlace(draft.GetGoalBlock());
    --plan.exit.column; // beside the ways up and down
    return plan;
}

} // namespace

std::optional<Floor> AssembleFloor(FLOORPARAMS params, int sheetWidth)
{
    const bool isSingleRoom = RandomBelow(100) < params.SingleRoomPercent;
    if (isSingleRoom)
    {
        // The whole floor is to be one room, so no others may be carved out of it.
        params.RoomPercent = 0;
        params.GoalRoomFlag = false;
    }
    // Each try gets a fresh draft of the same parameters, since a failed one is left half
    // finished.
    for (int tries = 0; tries < kTriesOfParams; ++tries)
        if (FloorDraft draft(params); TryAssembly(draft, isSingleRoom))
            return Floor{params, MakePlan(draft, sheetWidth)};
    return std::nullopt;
}

std::optional<Floor> AssembleCurrentFloor(int sheetWidth)
{
    std::optional<Floor> floor;
    // Some parameters may not allow a floor at all, so new ones are drawn after 500 failures, up
    // to 20 * 500 = 10000 tries in total.
    for (int draws = 0; draws < kDrawsOfParams && !floor; ++draws)
        floor = AssembleFloor(CFieldMapData::MakeFloorParams(), sheetWidth);
    return floor;
}

bool CFieldMap::CreateRandomMap()
{
    const std::shared_ptr<CSurface> sheet = LoadSurfaceByName("FieldMapChip.png", SurfaceType::Texture);
    std::optional<Floor> floor = AssembleCurrentFloor(sheet ? sheet->GetWidth() : 0);
    // Nothing of the map has been changed up to here.
    if (!floor)
        return false;
    SetFloorParams(std::move(floor->params));
    Build(FieldMapNo::Random, std::move(floor->plan));
    return true;
}

} // namespace fieldmap
