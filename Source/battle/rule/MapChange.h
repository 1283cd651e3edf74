#pragma once

// Which map of the map table the battle is fought on. Main thread only.

class CMap;

struct MapChange
{
    int range = 0; // which of the map's ranges limits the battle
    bool withDecorations = true;
    bool withMapObjects = true;
    bool showsLoading = false;
    bool setsMapFlag = false;
};

// Loads the map with its assets and makes the camera; for the current map only its map objects are made anew. Null, and
// nothing has changed, for a number that the table does not have.
CMap* ChangeMap(int map, const MapChange& change = {});
// No map and no camera any more.
void ReleaseMapAnvelt();

// Those that are placed on the main layer.
void CreateMapObjects();
