#pragma once

#include <optional>
#include <vector>

// What the item windows list, and in which order. A list holds item ids; it is built anew after every change.

struct ItemRecord;

// The first three are the ItemKind of the same number.
enum class ItemType
{
    Weapon,
    Command,
    Costume,
    SharedCommand,
};

// What an item is picked for.
enum class ItemAction
{
    Equip,
    Boost,
    BoostEffect,
    OpenSlot,
    Convert,
};

struct ItemListEntry
{
    static constexpr int kNone = -1; // the choice that empties the slot

    int id = kNone;
    bool isEquippedHere = false;
    bool isNew = false;
    bool isEquippedElsewhere = false;
    bool isInInactiveSlot = false; // its wearer's weapon does not open the slot
    bool isChecked = false;        // chosen to be converted
    int equipCheck = 0;            // ITEMSTORAGE::CanEquip and so on
    int wearer = -1;               // the heroine who has it equipped
};

using ItemList = std::vector<ItemListEntry>;

// ItemKind; shared techniques are techniques.
int GetItemKind(ItemType type);
// In the inventory or the storage; the empty record when it is in neither.
const ItemRecord& FindListedItem(ItemType type, int id);
// Enigmatite that its next power-up slot costs; -1 when it has all ten or is not in the inventory.
int GetSlotCost(ItemType type, int id);
// One of its effects is below its highest level.
bool CanAnyEffectGrow(ItemType type, int id);
bool HasEmptyPowerupSlot(const ItemRecord& item);

// `slot` is the equipment slot that the list serves, -1 none. Empty for a number that names no heroine.
ItemList BuildItemList(ItemType type, ItemAction action, int heroine, int slot);

// Orders are the places of the sort buttons: 0 acquisition, then the item's values, then power-ups and kind. An unknown
// one changes nothing. Descending reverses the tie-breaks too; the none entry stays first. Stored items sort as well.
void SortItemList(ItemList& list, ItemType type, int order, bool isDescending);
// The number that a tile shows in that order, if any.
std::optional<int> GetSortValue(ItemType type, int order, int id);
