#pragma once

#include "fieldmap/floor/FloorParams.h"
#include "fieldmap/map/FieldMapFile.h"

#include <array>
#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

// What the stages of the floor assembly share; others only need FloorAssembly.h.
namespace fieldmap
{

// Of a block. These are the codes of FLOORPARAMS::CorridorDirections.
namespace Side
{
enum : int
{
    Up = 0,
    Down = 1,
    Left = 2,
    Right = 3,
    Count = 4,
};
}

// The half of a block that shows its neighbours' theme.
enum class Corner
{
    None,
    LowerRight,
    LowerLeft,
    UpperRight,
    UpperLeft,
};

// One try at a floor: a grid of blocks, grouped into sections, with a node on each block that can be walked on. All
// three are named by their index, so the same random numbers give the same floor.
struct FloorDraft
{
    static constexpr int kNone = -1;

    // Newest first: a small section then absorbs other small ones before those that have grown already.
    using SectionOrder = std::greater<int>;

    struct Block
    {
        int section = kNone;
        int node = kNone;
        int distance = kNone; // of the last search
        Corner corner = Corner::None;
        int cornerTheme = 0;
    };

    struct SectionInfo
    {
        int theme = kNone;
        int order = kNone; // on the way from start to goal; only such sections are carved
        std::uint32_t zoneMask = 0;
        std::vector<int> blocks; // from the middle of the grid outwards
        std::set<int, SectionOrder> neighbours;
        std::vector<int> nodes;
        std::vector<int> seeds;                     // nodes at which corridors begin
        std::map<int, int, SectionOrder> junctions; // neighbour -> the node on this side
    };

    struct Node
    {
        int block = 0;
        std::array<bool, Side::Count> links{};
        int areaLength = 0; // 0: it continues the area on its left
        int room = kNone;
        PlacementKind object = PlacementKind::Nothing;
    };

    explicit FloorDraft(const FLOORPARAMS& floorParams);

    int GetColumn(int block) const { return block % params.Columns; }
    int GetRow(int block) const { return block / params.Columns; }
    // kNone outside the grid, as in the next.
    int FindBlock(int column, int row) const;
    int GetNeighbour(int block, int side) const;
    SectionInfo& GetSectionOf(int block) { return sections[blocks[block].section]; }
    const SectionInfo& GetSectionOf(int block) const { return sections[blocks[block].section]; }
    int GetTheme(int block) const { return GetSectionOf(block).theme; }
    // The column in the middle of the block.
    GridPlace GetPlace(int block) const;

    int GetStartBlock() const { return sections[startSection].blocks.front(); }
    int GetGoalBlock() const { return sections[goalSection].blocks.front(); }

    const FLOORPARAMS& params;
    std::vector<Block> blocks; // row by row
    std::vector<SectionInfo> sections;
    std::vector<Node> nodes;
    int startSection = kNone;
    int goalSection = kNone;
    int roomCount = 0;
    std::vector<FieldMapFile::ObjectPlacement> placements;
    std::vector<FieldMapFile::TreasureSpot> treasureSpots;
};

// The stages, in their order. After one that answers false the draft is of no use.
void GrowSections(FloorDraft& draft); // FloorSections.cpp
void MergeSections(FloorDraft& draft);
bool ChainSections(FloorDraft& draft);
bool CarveSections(FloorDraft& draft); // FloorCarving.cpp
bool ChooseZones(FloorDraft& draft);   // FloorZones.cpp
void SlantZoneBorders(FloorDraft& draft);

// From the engine's generator. 0, and nothing is drawn, when there is no such number.
int RandomBelow(int limit);
// With the small generator.
void Shuffle(std::vector<int>& values);

} // namespace fieldmap
