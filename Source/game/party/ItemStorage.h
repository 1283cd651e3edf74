#pragma once

#include "game/party/ItemRecords.h"

#include <array>
#include <span>
#include <vector>

class CFile;

// Places for items of one kind, the used ones first.
template <class Item>
class CItemShelf
{
public:
    static constexpr int kCapacity = 999;

    int GetCount() const { return static_cast<int>(m_items.size()); }
    std::span<Item> GetItems() { return m_items; }
    std::span<const Item> GetItems() const { return m_items; }

    // The empty record outside the used places.
    const Item& Get(int index) const;

    // False for an empty record and on a full shelf.
    bool Add(const Item& item);
    // The last item takes the place that becomes free. False without such an item.
    bool Remove(int id);
    // Closes the gaps and answers the sum of the conversion values.
    int Remove(std::span<const int> ids);
    void Clear() { m_items.clear(); }

    // All places, used or not.
    void Save(CFile& file) const;
    void Load(CFile& file);

private:
    std::vector<Item> m_items;
};

// The item of that id on any of the shelves; null without one.
template <class Shelves>
auto FindItem(Shelves& shelves, int id) -> decltype(shelves[0].GetItems().data())
{
    for (auto& shelf : shelves)
    {
        for (auto& item : shelf.GetItems())
        {
            if (item.id == id)
                return &item;
        }
    }
    return nullptr;
}

// The party's items: weapons and techniques by heroine, techniques that anybody may use, and costumes.
//
// Records are looked up by item id; one that is not held is the empty record, all zeros. References
// last until the storage changes. Main thread only.
class ITEMSTORAGE
{
public:
    static constexpr int kHeroines = 7;

    void Clear(); // the warehouse too

    // Loading answers false, and nothing has changed, when the data are cut.
    void Save(CFile& file) const;
    bool Load(CFile& file);

    // False for an empty record and when the place for it is full. Weapons and techniques go to the
    // heroine whom their row names; techniques of nobody go to the shared ones.
    bool AddWeapon(const WeaponItem& item);
    bool AddCommand(const CommandItem& item);
    bool AddCostume(const CostumeItem& item);

    const WeaponItem& FindWeapon(int id) const;
    const CommandItem& FindCommand(int id) const;
    const CostumeItem& FindCostume(int id) const;

    const WeaponItem& GetWeapon(int heroine, int index) const;
    const CommandItem& GetCommand(int heroine, int index) const;
    const CommandItem& GetSharedCommand(int index) const;
    const CostumeItem& GetCostume(int index) const;

    int GetWeaponCount(int heroine) const;
    int GetCommandCount(int heroine) const;
    int GetSharedCommandCount() const;
    int GetCostumeCount() const;

    // False when the id is not held.
    bool RemoveWeapon(int id);
    bool RemoveCommand(int id);
    bool RemoveCostume(int id);

    // Removes all that are held and answers the sum of their conversion values.
    int RemoveWeapons(std::span<const int> ids);
    int RemoveCommands(std::span<const int> ids);
    int RemoveCostumes(std::span<const int> ids);

    // The techniques that fit one of the 21 technique slots, in the order in which they are held; those
    // of the ground and air chains include the shared ones.
    std::vector<CommandItem> ListCommands(int heroine, int slot) const;

    // Why something cannot be equipped.
    enum : int
    {
        CanEquip = 0,
        TooExpensive = 1, // the techniques cost more than the weapon carries
        LevelTooLow = 2,
        NoSuchSlot = 4,
    };
    int CanEquipWeapon(int id, int heroine) const;
    int CanEquipCommand(const CommandItem& command, int heroine, int slot) const;
    int CanEquipCostume(const CostumeItem& costume, int heroine) const;

    // Marks of what the player has not seen yet.
    bool ClearNewFlag(int id);
    bool HasNewWeapon() const;
    bool HasNewCommand() const;
    bool HasNewCostume() const;
    bool HasNewSharedCommand() const;
    bool HasNewWeaponOf(int heroine) const;
    bool HasNewCommandOf(int heroine) const;
    bool HasNewCommandOfCategory(int heroine, int category) const;
    bool HasNewCostumeFor(int heroine) const;
    bool HasNewCostumeOfType(int heroine, int mask) const;

    // Enigmatite that the next power-up slot costs; -1 when the item is not held or has all ten.
    int GetWeaponSlotCost(int id) const;
    int GetCommandSlotCost(int id) const;
    int GetCostumeSlotCost(int id) const;

    bool OpenWeaponSlot(int id);
    bool OpenCommandSlot(int id);
    bool OpenCostumeSlot(int id);

    // Puts a power-up into the first empty slot. Nothing changes, and the answer is false or -1, without
    // such a slot or when there is nothing left that it could raise. The others answer which of the five
    // effects has grown, 0 for power-ups that raise something else.
    bool InstallWeaponPowerup(int kind, int id);
    int InstallCommandPowerup(int kind, int id);
    int InstallCostumePowerup(int kind, int id);

private:
    struct Shelves
    {
        std::array<CItemShelf<WeaponItem>, kHeroines> weapons;
        std::array<CItemShelf<CommandItem>, kHeroines + 1> commands; // the last one is shared
        std::array<CItemShelf<CostumeItem>, 1> costumes;
    };

    Shelves m_shelves;
};

ITEMSTORAGE& GetItemStorage();
