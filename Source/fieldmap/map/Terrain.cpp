/*
 * Holds the table of terrains and translates between types, file names and chips. An area's type
 * is the index into kTerrains, which FindTerrain checks before handing out an entry.
 * GetTerrainOfChip goes the other way, from a place on the chip sheet to a type, and has to agree
 * with GetChipBlock in the header.
 */
#include "fieldmap/map/Terrain.h"

#include "fieldmap/FieldGrid.h"

namespace fieldmap
{
namespace
{

// The position is the type, so an entry may not be moved or inserted in between. Omitted values
// fall back to a sand burst and a frame; the sea names its burst just to reach the last value.
constexpr Terrain kTerrains[kTerrainCount] = {
    {"Forest", 25, BurstKind::Forest},    // 0
    {"Cave", 34, BurstKind::Rock},        // 1
    {"Passage", 4},                       // 2
    {"FactoryArea", 19},                  // 3
    {"Beach", 7},                         // 4
    {"Sea", 0, BurstKind::Sand, false},   // 5
    {"GrassField", 32, BurstKind::Grass}, // 6
    {"Jungle", 26, BurstKind::Forest},    // 7
    {"Haikyo", 38, BurstKind::Ruins},     // 8
    {"Stone", 22, BurstKind::Rock},       // 9
    {"Town", 8},                          // 10
    {"Labo", 9},                          // 11
    {"GrassField", 48},                   // 12
    {"GrassPlain2", 33},                  // 13
    {"Kougai", 37},                       // 14
    {"Labo2", 12},                        // 15
    {"Stone2", 23, BurstKind::Rock},      // 16
    {"Town", 17},                         // 17
    {"Town", 29},                         // 18
    {"Town", 15},                         // 19
    {"Town", 18},                         // 20
    {"Kenchikcyu", 40},                   // 21
    {"CountryTown", 45},                  // 22
    {"BossRoad_A", 53},                   // 23
    {"BossRoad_B", 54},                   // 24
    {"SeaCave01", 49},                    // 25
    {"SeaCave02", 50},                    // 26
    {"CaveBush01", 51},                   // 27
    {"CaveBush02", 52},                   // 28
    {"Bridge", 35},                       // 29
    {"PortTown", 31},                     // 30
    {"JungleCrystal", 28},                // 31
    {"Campus", 6},                        // 32
    {"LastBoss", 55},                     // 33
    {"Town", 47},                         // 34
    {"Town", 41},                         // 35
    {"PortTown", 29},                     // 36
    {"Passage", 3},                       // 37
    {"LastBoss", 56},                     // 38
    {"Forest", 46, BurstKind::Forest},    // 39
};

// Has to match the sheet's layout, or chips below the first row get the wrong type.
constexpr int kBlocksOfSheetRow = 5;

} // namespace

std::string Terrain::GetFrameSprite() const
{
    // Callers have to expect the empty name, whereas an edge name is built for a terrain without a
    // frame too.
    return hasFrame ? std::string("FieldMapAreaFrame") + name + ".spm" : std::string();
}

std::string Terrain::GetEdgeSprite() const
{
    return std::string("FieldMapAreaEdge") + name + ".spm";
}

const Terrain* FindTerrain(int type)
{
    // The entry lives as long as the program, so the pointer can be kept.
    return type >= 0 && type < kTerrainCount ? &kTerrains[type] : nullptr;
}

int GetTerrainOfChip(int chipX, int chipY)
{
    // Dividing first drops the position within the block: the third block of the fourth row gives
    // 3 * 5 + 2 = 17.
    const int block = chipY / kBlockSize * kBlocksOfSheetRow + chipX / kBlockSize;
    // Undoes the gap of types 17 to 20: block 17 becomes type 21, while block 10 stays type 10.
    return block >= kFirstTypeWithoutBlock ? block + kTypesWithoutBlock : block;
}

} // namespace fieldmap
