#pragma once

#include "base/Geometry.h"
#include "ui/ObjectPointer.h"

#include <cstdint>
#include <vector>

// The measures of a field map, and the nodes of the graph that everybody walks on.

namespace fieldmap
{

class CArea;
class CFieldMapObject;
class CLink;
class CUnit;

// Pixels. The floor picture is made of cells; the walk graph has columns and rows; areas and terrain come in blocks.
constexpr int kCellSize = 20;
constexpr int kColumnWidth = 40;
constexpr int kRowHeight = 200;
constexpr int kBlockSize = 200;
constexpr int kGroundLine = 160; // below the top of a row

constexpr int kCellsOfBlock = kBlockSize / kCellSize;
constexpr int kColumnsOfBlock = kBlockSize / kColumnWidth;

constexpr int kFullAlpha = 256;

// A column and a row; -1 is nowhere.
struct GridPlace
{
    int column = -1;
    int row = -1;

    bool operator==(const GridPlace&) const = default;
};

// Sets of them are bits; a column's flags hold those in which it leads on.
namespace Direction
{
enum : int
{
    Left = 0x1,
    Right = 0x2,
    Up = 0x4,
    Down = 0x8,

    Sideways = Left | Right,
    UpOrDown = Up | Down,
};
}

constexpr int GetOpposite(int direction)
{
    return direction & (Direction::Left | Direction::Up) ? direction << 1 : direction >> 1;
}

// Sideways before up and down; 0 for the same place.
constexpr int GetDirection(GridPlace from, GridPlace to)
{
    return from.column < to.column   ? Direction::Right
           : from.row < to.row       ? Direction::Down
           : from.column > to.column ? Direction::Left
           : from.row > to.row       ? Direction::Up
                                     : 0;
}

namespace ColumnFlag
{
enum : int
{
    First = 0x10, // of its area
    Last = 0x20,
    Wall = 0x40,
    Door = 0x80,
    RelayPoint = 0x100,
    DamageFloor = 0x200,
    Sign = 0x400,
    SavePoint = 0x800,

    Obstacle = Wall | Door,
    AnyObject = Obstacle | RelayPoint | DamageFloor | Sign | SavePoint,
};
}

// One node of the walk graph. Its area owns it; it lasts as long as the map.
struct Column
{
    CArea* area = nullptr;
    std::vector<CLink*> links; // that can be taken from here
    Column* up = nullptr;
    Column* down = nullptr;
    Column* left = nullptr;
    Column* right = nullptr;
    std::vector<CUnit*> units; // in the order of their arrival; never the partner
    TObjectPointer<CFieldMapObject> occupant;
    int column = 0;
    int row = 0;
    int distance = -1; // of the last search
    int flags = 0;     // Direction, ColumnFlag

    bool Has(int bits) const { return (flags & bits) != 0; }
    GridPlace GetPlace() const { return {column, row}; }
    // Where things stand on it.
    Point GetGroundPoint() const { return {column * kColumnWidth + kColumnWidth / 2, row * kRowHeight + kGroundLine}; }

    // By one Direction.
    Column*& Neighbour(int direction)
    {
        return direction == Direction::Left    ? left
               : direction == Direction::Right ? right
               : direction == Direction::Up    ? up
                                               : down;
    }
};

} // namespace fieldmap
