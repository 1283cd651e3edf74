#pragma once

#include "game/party/ItemRecords.h"
#include "state/DataTables.h"

#include <array>

// New items from the rows of the item tables. Every item gets an id of its own; the empty record
// (id 0) says that there is no such row, or that nothing was drawn.

WeaponItem CreateWeaponItem(int row, int level, bool isNew);
CommandItem CreateCommandItem(int row, int level, bool isNew);
CostumeItem CreateCostumeItem(int row, int level, bool isNew);

// By the bit of the add-on that brings the weapon.
inline constexpr std::array<int, 9> kAddOnWeaponRows = {8, 64, 18, 27, 36, 45, 54, 5, 65};

// An id that came with a save is never given again.
void ReserveItemId(int id);

// Drawn by the rows' weights among those that are found at this level. The leader's equipment makes
// rare ones more likely.
WeaponItem CreateRandomWeapon(int level);
CommandItem CreateRandomCommand(int level);
CostumeItem CreateRandomCostume(int level);

// The row that an item of the running game mode is made from; null without one. In the dungeon-floor
// challenge weapons have a table of their own, and its techniques follow the common ones.
const WeaponRow* GetWeaponData(int row);
const CommandRow* GetCommandData(int row);
int GetCommandTableSize();

// Whether the costume exists and the heroine may have it.
bool IsCostumeAvailable(int row, int heroine);

// Whether an effect is one that can still be raised.
bool CanGrow(const ItemEffect& effect);
