/*
 * Puts the inventory and the storage behind one interface: the caller names the place, and the
 * call goes on to ITEMSTORAGE or CStorageData. A transfer finds the record in its source, compares
 * the target's count with its capacity and then hands the add and remove methods of both stores to
 * one shared template. A record with id 0 stands for an item that was not found.
 */
#include "game/party/ItemAccess.h"

#include "game/party/ItemStorage.h"
#include "game/party/StorageData.h"

namespace
{

// The move of all three kinds: nothing leaves its place before the other one has taken it.
template <class Item>
bool Move(const Item& found, ItemPlace source, bool isTargetFull, bool (ITEMSTORAGE::*takeOut)(int),
          bool (ITEMSTORAGE::*putIn)(const Item&), bool (CStorageData::*remove)(const Item&),
          bool (CStorageData::*store)(const Item&))
{
    // A copy, because found may refer to a record in the very list that the calls below change.
    const Item item = found;
    if (isTargetFull || item.id == 0)
        return false;
    // The order of the && keeps the item from getting lost: when the target refuses it, the second
    // call is not made and the source still has it.
    if (source == ItemPlace::Inventory)
        return (GetStorageData().*store)(item) && (GetItemStorage().*takeOut)(item.id);
    return (GetItemStorage().*putIn)(item) && (GetStorageData().*remove)(item);
}

ItemPlace Other(ItemPlace place)
{
    return place == ItemPlace::Inventory ? ItemPlace::Storage : ItemPlace::Inventory;
}

} // namespace

CItemAccess& GetItemAccess()
{
    static CItemAccess access;
    return access;
}

const WeaponItem& CItemAccess::GetWeapon(int heroine, int index, ItemPlace place) const
{
    return place == ItemPlace::Storage ? GetStorageData().GetWeapon(index) : GetItemStorage().GetWeapon(heroine, index);
}

const CommandItem& CItemAccess::GetCommand(int heroine, int index, ItemPlace place) const
{
    if (place == ItemPlace::Storage)
        return GetStorageData().GetCommand(index);
    const ITEMSTORAGE& inventory = GetItemStorage();
    const int own = inventory.GetCommandCount(heroine);
    // Both lists share one run of indexes, the heroine's own first. With 3 of her own, index 3 is
    // the first shared technique and index 5 the third.
    return index < own ? inventory.GetCommand(heroine, index) : inventory.GetSharedCommand(index - own);
}

const CostumeItem& CItemAccess::GetCostume(int index, ItemPlace place) const
{
    return place == ItemPlace::Storage ? GetStorageData().GetCostume(index) : GetItemStorage().GetCostume(index);
}

const WeaponItem& CItemAccess::FindWeapon(int id, ItemPlace place) const
{
    // Asking the storage for id 0 makes an inventory search miss there and go on to the inventory.
    // A place that is neither of the two searches both, and the storage wins.
    const WeaponItem& stored = GetStorageData().FindWeapon(place == ItemPlace::Inventory ? 0 : id);
    return place == ItemPlace::Storage || stored.id != 0 ? stored : GetItemStorage().FindWeapon(id);
}

const CommandItem& CItemAccess::FindCommand(int id, ItemPlace place) const
{
    const CommandItem& stored = GetStorageData().FindCommand(place == ItemPlace::Inventory ? 0 : id);
    return place == ItemPlace::Storage || stored.id != 0 ? stored : GetItemStorage().FindCommand(id);
}

const CostumeItem& CItemAccess::FindCostume(int id, ItemPlace place) const
{
    const CostumeItem& stored = GetStorageData().FindCostume(place == ItemPlace::Inventory ? 0 : id);
    return place == ItemPlace::Storage || stored.id != 0 ? stored : GetItemStorage().FindCostume(id);
}

int CItemAccess::GetWeaponCapacity(ItemPlace place) const
{
    return place == ItemPlace::Storage ? 100 : 999;
}

int CItemAccess::GetCommandCapacity(ItemPlace place) const
{
    // Twice 999, as GetCommandCount adds up two lists for the inventory; a move checks only their
    // sum, not each list.
    return place == ItemPlace::Storage ? 100 : 2 * 999;
}

int CItemAccess::GetCostumeCapacity(ItemPlace place) const
{
    return place == ItemPlace::Storage ? 500 : 999;
}

int CItemAccess::GetWeaponCount(ItemPlace place) const
{
    return place == ItemPlace::Storage ? static_cast<int>(GetStorageData().ListWeapons().size())
                                       : GetItemStorage().GetWeaponCount(0);
}

int CItemAccess::GetCommandCount(ItemPlace place) const
{
    return place == ItemPlace::Storage ? static_cast<int>(GetStorageData().ListCommands().size())
                                       : GetItemStorage().GetCommandCount(0) + GetItemStorage().GetSharedCommandCount();
}

int CItemAccess::GetCostumeCount(ItemPlace place) const
{
    return place == ItemPlace::Storage ? static_cast<int>(GetStorageData().ListCostumes().size())
                                       : GetItemStorage().GetCostumeCount();
}

bool CItemAccess::MoveWeapon(int id, ItemPlace source)
{
    const ItemPlace target = Other(source);
    // A target at its capacity is full: with 99 weapons in the storage one more may go in, with
    // 100 the move answers false and changes nothing.
    return Move(FindWeapon(id, source), source, GetWeaponCount(target) >= GetWeaponCapacity(target),
                &ITEMSTORAGE::RemoveWeapon, &ITEMSTORAGE::AddWeapon, &CStorageData::RemoveWeapon,
                &CStorageData::AddWeapon);
}

bool CItemAccess::MoveCommand(int id, ItemPlace source)
{
    const ItemPlace target = Other(source);
    return Move(FindCommand(id, source), source, GetCommandCount(target) >= GetCommandCapacity(target),
                &ITEMSTORAGE::RemoveCommand, &ITEMSTORAGE::AddCommand, &CStorageData::RemoveCommand,
                &CStorageData::AddCommand);
}

bool CItemAccess::MoveCostume(int id, ItemPlace source)
{
    const ItemPlace target = Other(source);
    return Move(FindCostume(id, source), source, GetCostumeCount(target) >= GetCostumeCapacity(target),
                &ITEMSTORAGE::RemoveCostume, &ITEMSTORAGE::AddCostume, &CStorageData::RemoveCostume,
                &CStorageData::AddCostume);
}

std::vector<CommandItem> CItemAccess::ListCommands(int heroine, int slot, ItemPlace place) const
{
    // The heroine and the slot matter only for the inventory; the storage lists the same
    // techniques whatever they are.
    return place == ItemPlace::Storage ? GetStorageData().ListCommands() : GetItemStorage().ListCommands(heroine, slot);
}
