#pragma once

#include "fieldmap/FieldGrid.h"

#include <cstdint>
#include <optional>
#include <vector>

class CFile;

namespace fieldmap
{

// What a placement makes. Other numbers make nothing.
enum class PlacementKind : std::int32_t
{
    Wall = 1,
    WarpStone = 2,
    Door = 3,
    LockedDoor = 4,
    DamageFloor = 5,
    Sign = 6,
    RelayPoint = 7,
    PermanentRelayPoint = 8,
    Nothing = 10,
    SavePoint = 11,
};

// A field map as plain values: what a map file holds, or what is put together for a dungeon floor.
// docs/field.md has the layout of the file.
struct FieldMapFile
{
    struct Cell
    {
        std::int32_t unused = 0;
        std::int32_t chipX = 0; // pixels of the chip sheet
        std::int32_t chipY = 0;
    };

    struct Area
    {
        static constexpr std::uint32_t kSecret = 0x1;

        GridPlace place; // of its first column
        int type = 0;    // terrain
        int size = 1;    // blocks
        std::uint32_t flags = 0;
        int id = 0;
        std::uint32_t mask = 0; // which enemies may be there
        int group = -1;         // a floor's group room; those of files are in `groupRooms`
    };

    struct ObjectPlacement
    {
        GridPlace place;
        PlacementKind kind = PlacementKind::Nothing;
        int extra = 0;
    };

    struct Link
    {
        GridPlace from;
        GridPlace to;
        bool isOneWay = false;
        bool isSecret = false;
        int exitId = -1; // 0 or more: it leads off the map
    };

    struct TreasureSpot
    {
        GridPlace place;
        int value = 0; // levels that its item has above the map's
    };

    // False when it is of another kind, cut or damaged. Areas that do not fit the map are left out.
    bool Read(CFile& file);

    int GetColumnCount() const { return width * kCellSize / kColumnWidth; }
    int GetRowCount() const { return height * kCellSize / kRowHeight; }
    bool Fits(const Area& area) const;

    int width = 0; // cells
    int height = 0;
    std::vector<Cell> cells; // row by row
    std::vector<Area> areas;
    std::vector<ObjectPlacement> placements;
    std::vector<Link> links;
    std::vector<TreasureSpot> treasureSpots;
    std::vector<std::vector<std::int32_t>> groupRooms; // area ids

    // Dungeon floors only.
    GridPlace start;
    GridPlace exit;
};

// The file of a row of "FieldMap.dat"; nothing without the row or a good file.
std::optional<FieldMapFile> ReadFieldMapFile(int mapNo);

} // namespace fieldmap
