#pragma once

#include "engine/platform/file/DataTable.h"
#include "state/FieldRows.h"

// The tables of the field map. One that is missing or damaged is empty.
struct FieldTables
{
    DataTable<FIELDMAPINFO> maps;
    DataTable<UNIQUEUNITINFO> uniqueUnits;
    DataTable<UNITTYPEINFO> unitTypes;
    DataTable<POPINFO> pops;
    DataTable<ESBGMINFO> floorBgms;
    DataTable<ESENEMYINFO> floorEnemies;
    DataTable<ESBOSSINFO> floorBosses;
};

// Read at the first call. Rows stay where they are from then on. Main thread only.
FieldTables& GetFieldTables();

// The dungeon floor of the story or of the challenge; at least 1.
int GetFloorNo();
void SetFloorNo(int floor);
// Since the party has entered it.
std::int32_t& GetFloorFrames();
int GetBossRowCount();

// By the number of a field map. The level is 0 without such a map.
int GetMapLevel(int mapNo);
DropRates GetDropRates(int mapNo);
// Enigmatite that it costs to give up an exploration, and to be defeated on it.
int GetQuitCost(int mapNo);
int GetDefeatCost(int mapNo);

// Music for the current floor; -1 when none fits.
int PickFloorBgm();
