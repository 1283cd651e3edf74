#pragma once

#include <string>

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

// Of the block of the chip sheet in which that chip lies.
int GetTerrainOfChip(int chipX, int chipY);

} // namespace fieldmap
