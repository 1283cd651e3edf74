#pragma once

#include "waza/asset/Anvelt.h"
#include "waza/file/GroupTable.h"

// Which placements of a map file become map objects that act, and with which move.
struct MapObjectEntry
{
    int animeListNo = 0;
    int wazaGroup = 8;
    int wazaNo = 0;
    int isMesh = 1;
};

// One battle map of the table. Copies leave the save index behind.
struct CMapGroup
{
    static constexpr const char* kTag = "Source\\CMapGroup";

    CMapGroup() = default;
    CMapGroup(const CMapGroup& other) { *this = other; }
    CMapGroup& operator=(const CMapGroup& other);

    // What is saved as the asset set is made anew from the moves of the objects.
    void SaveData(CWazaToolFile& file);
    void LoadData(CWazaToolFile& file);

    // The first entry for a placement; -1 without one.
    int FindObjectEntry(int animeListNo) const;

    // Editing. An entry is appended when there is no such place.
    MapObjectEntry& InsertObject(int position) { return objects[InsertOrAppend(objects, position, {})]; }
    bool DeleteObject(int position) { return EraseAt(objects, position); }

    std::string name = "未定";
    std::string headerName = "0001";
    std::string fileName; // without ".map"
    int saveIndex = -1;
    int saveFlag = 0;
    std::vector<MapObjectEntry> objects;
    CAnvelt assets;

private:
    bool Fields(ToolFields& f); // false when the row is a filler
};

// The battle map table; battle/rule/MapChange.h makes one of its maps the current one. Main thread.
class CMapGroupManager : public GroupTable<CMapGroup>
{
public:
    CMapGroupManager() : GroupTable(kMapGroupPaths, "Source\\CMapGroupManager") {}

    // Gives back the assets of a map, and tells the engineer when they were not loaded.
    void ReleaseAssets(int map);

    int m_nCurrentMap = -1;
    bool m_bMapFlag = false; // the scripts' own; saved with the battle
};

// Lives from the start of battle play to its end.
inline std::unique_ptr<CMapGroupManager> m_lpMapGroupManager;
