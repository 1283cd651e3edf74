#pragma once

#include "game/party/ItemRecords.h"

#include <vector>

// Where an item lies.
enum class ItemPlace
{
    Inventory = 0, // ITEMSTORAGE
    Storage = 1,   // CStorageData
    Either = 2,    // for looking up an id: the storage first
};

// One way to the items of both places, for the screens that list and move them. Holds nothing itself.
//
// An id that is not there gives the empty record. References last until that place changes. Main
// thread only.
class CItemAccess
{
public:
    // By place in the list. In the inventory a heroine's techniques are followed by the shared ones; the
    // storage knows no heroines.
    const WeaponItem& GetWeapon(int heroine, int index, ItemPlace place) const;
    const CommandItem& GetCommand(int heroine, int index, ItemPlace place) const;
    const CostumeItem& GetCostume(int index, ItemPlace place) const;

    const WeaponItem& FindWeapon(int id, ItemPlace place) const;
    const CommandItem& FindCommand(int id, ItemPlace place) const;
    const CostumeItem& FindCostume(int id, ItemPlace place) const;

    // What the screens count: in the inventory the weapons of heroine 0, her and the shared techniques,
    // and all costumes.
    int GetWeaponCapacity(ItemPlace place) const;
    int GetCommandCapacity(ItemPlace place) const;
    int GetCostumeCapacity(ItemPlace place) const;
    int GetWeaponCount(ItemPlace place) const;
    int GetCommandCount(ItemPlace place) const;
    int GetCostumeCount(ItemPlace place) const;

    // To the other place. False, and nothing has changed, when it is full or `source` lacks the item.
    bool MoveWeapon(int id, ItemPlace source);
    bool MoveCommand(int id, ItemPlace source);
    bool MoveCostume(int id, ItemPlace source);

    // Techniques for an equipment slot; the storage lists all of its own.
    std::vector<CommandItem> ListCommands(int heroine, int slot, ItemPlace place) const;
};

CItemAccess& GetItemAccess();
