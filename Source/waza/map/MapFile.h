#pragma once

#include "base/Geometry.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

class CFile;

constexpr int kMapCellSize = 16; // pixels each way

struct MapCell
{
    int image = -1; // entry of the map's chip images; a cell without one is transparent
    int sourceX = 0;
    int sourceY = 0;
    std::uint32_t groundValue = 0;
    std::uint8_t attributes = 0;
};

// Something that stands on a layer: a decoration, or the map object that the map table has for its number.
struct MapPlacement
{
    int animation = 0; // entry of the map's sprites
    int number = 0;    // animation of that sprite
    int x = 0;
    int y = 0;
};

// How a layer and its decorations move.
struct MapLayerMotion
{
    int scrollRateX = 100; // percent of the screen's scroll
    int scrollRateY = 100;
    int zoomRate = 100; // percent of the screen's zoom
    int driftSpeed = 0; // of the decorations, in hundredths of a pixel a frame
    int driftAngle = 0; // 65536 a turn
};

struct MapLayerData
{
    int kind = 0; // 0 the main layer, higher ones lie behind it, negative ones in front of the fighters
    bool isHidden = false;
    int columns = 0;
    int rows = 0;
    std::vector<MapCell> cells; // row by row; empty in a hidden layer other than the main one
    MapLayerMotion motion;
    std::vector<MapPlacement> placements;

    // Null outside the grid.
    const MapCell* FindCell(int column, int row) const;
};

// A battle map as its file (*.map) holds it. Coordinates are pixels from its top left corner.
struct MapFile
{
    std::vector<MapLayerData> layers;
    std::vector<Rect> ranges; // a battle is kept inside one of them
    std::vector<Point> spawnPoints;
    std::vector<Point> survivalPoints;
    std::vector<std::string> images;
    std::vector<std::string> animations;
    int groundLine = 0;

    // False for a file of another kind, for a count that the file cannot hold, and for more layers or placements than
    // any map has. What is missing at the end of a file reads as empty.
    bool Load(CFile& file);
    void Save(CFile& file) const;
};
