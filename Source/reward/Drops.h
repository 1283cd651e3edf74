#pragma once

#include "game/party/ItemRecords.h"
#include "state/FieldRows.h"

#include <vector>

// Items that were found, each kind from the plainest to the rarest.
struct Drops
{
    std::vector<WeaponItem> weapons;
    std::vector<CommandItem> commands;
    std::vector<CostumeItem> costumes;

    bool IsEmpty() const { return weapons.empty() && commands.empty() && costumes.empty(); }
};

// A map's chances as a heroine's luck and equipment raise them.
DropRates BoostDropRates(const DropRates& rates, int heroine);

// One draw for each level. What is found goes into the item storage, and what that has room for into `drops`.
void RollDrops(const DropRates& rates, const std::vector<int>& levels, Drops& drops);
