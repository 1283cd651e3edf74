#pragma once

class CBattleObject;
class CFile;
class CMapLayer;
struct MapPlacement;

// Null when the map has no sprite for it.
CBattleObject* CreateDecoration(const CMapLayer& layer, const MapPlacement& placement);
// `entry` of the map's list, or -1. Null when its move does not start.
CBattleObject* CreateMapObject(int id, int entry, int moveGroup, int move, int x, int y, int z, bool isMesh);
// A map object from its saved record; the file has failed when that is damaged.
void LoadMapObject(CFile& file);
