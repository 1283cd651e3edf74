#pragma once

#include <string>
#include <utility>

namespace fieldmap
{

constexpr int kTerrainCount = 40;

// What flies up when an area is revealed.
enum class BurstKind
{
    Forest,
    Grass,
    Rock,
    Sand,
    Ruins, // sand with a sound of its own
};

// What the type of an area or of a block of the floor stands for.
struct Terrain
{
    const char* name; // in the files of its frame and its edges
    int battleMap;
    BurstKind burst = BurstKind::Sand;
    bool hasFrame = true;

    // Empty without one.
    std::string GetFrameSprite() const;
    std::string GetEdgeSprite() const;
};

// Null for a type that is none.
const Terrain* FindTerrain(int type);

// Types 17 to 20 have no block of their own, so those behind them stand four blocks earlier.
constexpr int kFirstTypeWithoutBlock = 17;
constexpr int kTypesWithoutBlock = 4;

// The chip sheet holds a block for each look of the floor, five in a row; some types share one. The tool that paints
// the sheet asks here, too.
constexpr int GetChipBlock(int type)
{
    constexpr std::pair<int, int> kShared[] = {{12, 6},  {17, 10}, {18, 10}, {19, 10}, {20, 10}, {34, 10},
                                               {35, 10}, {36, 26}, {37, 2},  {38, 29}, {39, 0}};
    for (const auto& [shared, block] : kShared)
        if (type == shared)
            return block;
    return type < kFirstTypeWithoutBlock ? type : type - kTypesWithoutBlock;
}

// The first type that looks like the block in which that chip lies.
int GetTerrainOfChip(int chipX, int chipY);

} // namespace fieldmap
