/*
 * Keeps the inventory as shelves of fixed capacity: weapons by heroine, techniques by heroine with
 * one more shelf for the shared ones, and costumes on a single shelf. Adding looks up the item's
 * row to choose the shelf, while searching and removing by id go through the shelves of a kind.
 * Lookups that fail answer a shared empty record, so callers test the id and not a pointer. Saving
 * and loading walk the shelves in one common order, and loading replaces the inventory only after
 * the whole read succeeded. The equip checks combine these items with the levels and equipment in
 * the battle status.
 */
#include "game/party/ItemStorage.h"

#include "engine/platform/file/File.h"
#include "game/party/BattleStatus.h"
#include "game/party/ChallengeRows.h"
#include "game/party/ItemCreation.h"
#include "game/party/StorageData.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace
{

// The shared techniques lie on the shelf right after those of the heroines.
constexpr int kSharedShelf = ITEMSTORAGE::kHeroines;

// The places of a chain take techniques of one category, every other slot has its own.
int GetSlotCategory(int slot)
{
    // Each chain is a half-open range that ends where its single slot begins, so the single slot
    // keeps its own category.
    if (slot >= CommandSlot::Ground && slot < CommandSlot::GroundSingle)
        return CommandSlot::Ground;
    if (slot >= CommandSlot::Air && slot < CommandSlot::AirSingle)
        return CommandSlot::Air;
    return slot;
}

// Techniques that belong to everybody.
bool TakesShared(int category)
{
    return category == CommandSlot::Ground || category == CommandSlot::Air;
}

int GetCategory(const CommandItem& item)
{
    const CommandRow* row = GetCommandData(item.row);
    // An item without a row gets -1, which matches no slot from 0 up.
    return row ? row->category : -1;
}

// In the challenge one heroine uses what belongs to any of them.
int GetCommandShelf(const CommandRow& row)
{
    // Shared techniques stay shared in the challenge too, as this comes before the mode is asked.
    // An owner whose number belongs to no heroine also leads to the shared shelf.
    if (row.owner < 0)
        return kSharedShelf;
    const int owner = g_gameMode == GameMode::Diravi ? 0 : HeroineIndexFromCharNo(row.owner);
    return owner < 0 ? kSharedShelf : owner;
}

// Techniques that were everybody's when the game was saved may have an owner by now.
void GiveToOwners(auto& shelves)
{
    const std::span<const CommandItem> shared = shelves[kSharedShelf].GetItems();
    // Works on a copy because Remove changes the shelf during the loop. Add comes first, so a
    // technique whose owner's shelf is full stays with the shared ones and is not lost.
    for (const CommandItem& item : std::vector<CommandItem>(shared.begin(), shared.end()))
    {
        const CommandRow* row = GetCommandData(item.row);
        const int shelf = row ? GetCommandShelf(*row) : kSharedShelf;
        if (shelf != kSharedShelf && shelves[shelf].Add(item))
            shelves[kSharedShelf].Remove(item.id);
    }
}

// The heroine must be valid, as her number is used as an index unchecked. Without a weapon the
// empty record comes back, with capacity 0.
const WeaponItem& GetEquippedWeapon(int heroine)
{
    return GetItemStorage().FindWeapon(CBattleCommon::g_battleStatus.heroines[heroine].weapon);
}

template <class Item>
const Item& OrEmpty(const Item* item)
{
    // Static, so that the reference outlives the call.
    static constexpr Item empty{};
    return item ? *item : empty;
}

// In the order of the save slots.
void ForEachShelf(auto& shelves, auto action)
{
    // Save and Load both go through here, which keeps their order the same; changing it would make
    // existing saves unreadable.
    std::ranges::for_each(shelves.weapons, action);
    std::ranges::for_each(shelves.commands, action);
    std::ranges::for_each(shelves.costumes, action);
}

template <class Item>
bool HasNew(const CItemShelf<Item>& shelf, auto condition)
{
    return std::ranges::any_of(shelf.GetItems(), [&](const Item& item) { return item.isNew != 0 && condition(item); });
}

// What comes back from the warehouse was seen before and is no find.
template <class Item>
bool AddFind(CItemShelf<Item>& shelf, const Item& item, int kind)
{
    // Counted only once the shelf has taken the item, so a full shelf does not raise the number of
    // finds.
    if (!shelf.Add(item))
        return false;
    if (item.isNew != 0)
        CBattleCommon::g_battleStatus.CountFoundItem(kind);
    return true;
}

constexpr auto kAny = [](const ItemRecord&) { return true; };

template <class Shelves>
bool HasNewOnAny(const Shelves& shelves)
{
    return std::ranges::any_of(shelves, [](const auto& shelf) { return HasNew(shelf, kAny); });
}

} // namespace

template <class Item>
const Item& CItemShelf<Item>::Get(int index) const
{
    return OrEmpty(index >= 0 && index < GetCount() ? &m_items[index] : nullptr);
}

template <class Item>
bool CItemShelf<Item>::Add(const Item& item)
{
    // Id 0 marks an empty place in the save, so such an item would vanish on loading. The limit
    // matters there as well, since Save writes exactly kCapacity places and would cut off the
    // rest. Ids already on the shelf are not looked for.
    if (item.id <= 0 || GetCount() >= kCapacity)
        return false;
    m_items.push_back(item);
    return true;
}

template <class Item>
bool CItemShelf<Item>::Remove(int id)
{
    // The last item fills the gap, so the order changes: removing 5 from 3, 5, 8, 9 leaves 3, 9,
    // 8. Indexes and references taken before are no longer good.
    const auto item = std::ranges::find(m_items, id, &Item::id);
    if (item == m_items.end())
        return false;
    *item = m_items.back();
    m_items.pop_back();
    return true;
}

// Unlike the removal of a single id, this keeps the order of the rest. It answers the sum of the
// conversion values of what was removed; ids that are not here add nothing, and one listed twice
// counts once.
template <class Item>
int CItemShelf<Item>::Remove(std::span<const int> ids)
{
    int value = 0;
    std::erase_if(m_items, [&](const Item& item) {
        const bool listed = std::ranges::find(ids, item.id) != ids.end();
        value += listed ? item.conversionValue : 0;
        return listed;
    });
    return value;
}

template <class Item>
void CItemShelf<Item>::Save(CFile& file) const
{
    // Padded with zeroed records to the full capacity, so that a shelf takes the same space in the
    // file however full it is.
    std::vector<Item> places = m_items;
    places.resize(kCapacity);
    file.Write(places.data(), static_cast<std::uint32_t>(places.size() * sizeof(Item)));
}

template <class Item>
void CItemShelf<Item>::Load(CFile& file)
{
    // Reads all places and drops the empty ones. The ids that remain are reserved, so that new
    // items cannot get the same ones.
    m_items = file.ReadArray<Item>(kCapacity);
    std::erase_if(m_items, [](const Item& item) { return item.id <= 0; });
    for (const Item& item : m_items)
        ReserveItemId(item.id);
}

// The members are defined in this source file, so the three kinds have to be instantiated here for
// use elsewhere.
template class CItemShelf<WeaponItem>;
template class CItemShelf<CommandItem>;
template class CItemShelf<CostumeItem>;

ITEMSTORAGE& GetItemStorage()
{
    // Built on first use, so it is ready even for code that runs while globals are still being set
    // up.
    static ITEMSTORAGE storage;
    return storage;
}

const GlobalState kState([] { GetItemStorage().Clear(); });

void ITEMSTORAGE::Clear()
{
    // Empties the storage along with the inventory, so a caller that wants to keep the stored
    // items must not use this.
    m_shelves = {};
    GetStorageData().Clear();
}

void ITEMSTORAGE::Save(CFile& file) const
{
    ForEachShelf(m_shelves, [&file](const auto& shelf) { shelf.Save(file); });
}

bool ITEMSTORAGE::Load(CFile& file)
{
    // Read into a local set, so a failed read leaves the current inventory untouched. Items do not
    // pass through AddFind here, so loading counts no finds, even for those still marked as new.
    Shelves shelves;
    ForEachShelf(shelves, [&file](auto& shelf) { shelf.Load(file); });
    if (file.HasFailed())
        return false;
    // Has to come before GiveToOwners, which looks up the rows to find the owners.
    for (auto& shelf : shelves.commands)
        KeepChallengeRows(shelf.GetItems());
    GiveToOwners(shelves.commands);
    m_shelves = std::move(shelves);
    return true;
}

bool ITEMSTORAGE::AddWeapon(const WeaponItem& item)
{
    const WeaponRow* row = GetWeaponData(item.row);
    if (!row)
        return false;
    // In the challenge every weapon goes to heroine 0, whatever owner its row names. Elsewhere a
    // row whose owner is no heroine is refused, before the number is used as an index.
    const int owner = g_gameMode == GameMode::Diravi ? 0 : row->owner;
    return IsHeroine(owner) && AddFind(m_shelves.weapons[owner], item, ItemKind::Weapon);
}

bool ITEMSTORAGE::AddCommand(const CommandItem& item)
{
    const CommandRow* row = GetCommandData(item.row);
    return row && AddFind(m_shelves.commands[GetCommandShelf(*row)], item, ItemKind::Command);
}

bool ITEMSTORAGE::AddCostume(const CostumeItem& item)
{
    // Costumes have no owner, so the row is not looked up here; who may wear one is asked later
    // through IsCostumeAvailable.
    return AddFind(m_shelves.costumes[0], item, ItemKind::Costume);
}

const WeaponItem& ITEMSTORAGE::FindWeapon(int id) const
{
    return OrEmpty(FindItem(m_shelves.weapons, id));
}

const CommandItem& ITEMSTORAGE::FindCommand(int id) const
{
    return OrEmpty(FindItem(m_shelves.commands, id));
}

const CostumeItem& ITEMSTORAGE::FindCostume(int id) const
{
    return OrEmpty(FindItem(m_shelves.costumes, id));
}

const WeaponItem& ITEMSTORAGE::GetWeapon(int heroine, int index) const
{
    // The number is checked before it indexes the shelves; an index past the end of a shelf is
    // caught by Get.
    if (!IsHeroine(heroine))
        return OrEmpty<WeaponItem>(nullptr);
    return m_shelves.weapons[heroine].Get(index);
}

const CommandItem& ITEMSTORAGE::GetCommand(int heroine, int index) const
{
    if (!IsHeroine(heroine))
        return OrEmpty<CommandItem>(nullptr);
    return m_shelves.commands[heroine].Get(index);
}

const CommandItem& ITEMSTORAGE::GetSharedCommand(int index) const
{
    return m_shelves.commands[kSharedShelf].Get(index);
}

const CostumeItem& ITEMSTORAGE::GetCostume(int index) const
{
    return m_shelves.costumes[0].Get(index);
}

int ITEMSTORAGE::GetWeaponCount(int heroine) const
{
    return IsHeroine(heroine) ? m_shelves.weapons[heroine].GetCount() : 0;
}

int ITEMSTORAGE::GetCommandCount(int heroine) const
{
    return IsHeroine(heroine) ? m_shelves.commands[heroine].GetCount() : 0;
}

int ITEMSTORAGE::GetSharedCommandCount() const
{
    return m_shelves.commands[kSharedShelf].GetCount();
}

int ITEMSTORAGE::GetCostumeCount() const
{
    return m_shelves.costumes[0].GetCount();
}

bool ITEMSTORAGE::RemoveWeapon(int id)
{
    // Stops at the first shelf that had the id, which is enough because an id belongs to one item.
    return std::ranges::any_of(m_shelves.weapons, [id](auto& shelf) { return shelf.Remove(id); });
}

bool ITEMSTORAGE::RemoveCommand(int id)
{
    return std::ranges::any_of(m_shelves.commands, [id](auto& shelf) { return shelf.Remove(id); });
}

bool ITEMSTORAGE::RemoveCostume(int id)
{
    return m_shelves.costumes[0].Remove(id);
}

// The ids may be spread over several shelves, so each shelf gets the whole list. The sum is only
// returned; crediting it is up to the caller.
int ITEMSTORAGE::RemoveWeapons(std::span<const int> ids)
{
    int value = 0;
    for (auto& shelf : m_shelves.weapons)
        value += shelf.Remove(ids);
    return value;
}

int ITEMSTORAGE::RemoveCommands(std::span<const int> ids)
{
    int value = 0;
    for (auto& shelf : m_shelves.commands)
        value += shelf.Remove(ids);
    return value;
}

int ITEMSTORAGE::RemoveCostumes(std::span<const int> ids)
{
    return m_shelves.costumes[0].Remove(ids);
}

// The heroine's own techniques come first, then the shared ones if the slot belongs to a chain.
// These are copies: they stay valid when the inventory changes, but changes to them do not reach
// it.
std::vector<CommandItem> ITEMSTORAGE::ListCommands(int heroine, int slot) const
{
    const int category = GetSlotCategory(slot);
    const auto fits = [category](const CommandItem& item) { return GetCategory(item) == category; };
    std::vector<CommandItem> commands;
    if (IsHeroine(heroine))
        std::ranges::copy_if(m_shelves.commands[heroine].GetItems(), std::back_inserter(commands), fits);
    if (TakesShared(category))
        std::ranges::copy_if(m_shelves.commands[kSharedShelf].GetItems(), std::back_inserter(commands), fits);
    return commands;
}

int ITEMSTORAGE::CanEquipWeapon(int id, int heroine) const
{
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    const WeaponItem& weapon = FindWeapon(id);
    if (!IsHeroine(heroine) || party.heroines[heroine].level < weapon.level)
        return LevelTooLow;
    // The cost is asked for with the new weapon's id, not that of the weapon she carries now.
    // Techniques that use up the capacity exactly still fit.
    return party.GetEquippedCommandCost(heroine, id) > weapon.capacity ? TooExpensive : CanEquip;
}

int ITEMSTORAGE::CanEquipCommand(const CommandItem& command, int heroine, int slot) const
{
    if (!IsHeroine(heroine) || slot < 0 || slot >= CommandSlot::Count)
        return NoSuchSlot;
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    const WeaponItem& weapon = GetEquippedWeapon(heroine);
    // The technique now in the slot makes room for the new one, but its cost is taken off only if
    // the weapon opens that slot. With capacity 20, a total of 18 and 6 in the slot, the others
    // cost 12: a new cost of 8 fits, 9 is too expensive.
    const int others = party.GetEquippedCommandCost(heroine, weapon.id) -
                       (OpensCommandSlot(weapon, slot) ? FindCommand(party.heroines[heroine].commands[slot]).cost : 0);
    return weapon.capacity < others + command.cost ? TooExpensive : CanEquip;
}

int ITEMSTORAGE::CanEquipCostume(const CostumeItem& costume, int heroine) const
{
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    // The heroine is checked first, because her number then indexes the party.
    return !IsHeroine(heroine) || party.heroines[heroine].level < costume.level ? LevelTooLow : CanEquip;
}

bool ITEMSTORAGE::ClearNewFlag(int id)
{
    // All kinds draw their ids from one counter, so the first hit is the item meant. The answer
    // says whether it was found, not whether it was still new.
    ItemRecord* item = FindItem(m_shelves.weapons, id);
    if (!item)
        item = FindItem(m_shelves.commands, id);
    if (!item)
        item = FindItem(m_shelves.costumes, id);
    if (item)
        item->isNew = 0;
    return item != nullptr;
}

bool ITEMSTORAGE::HasNewWeapon() const
{
    return HasNewOnAny(m_shelves.weapons);
}

bool ITEMSTORAGE::HasNewCommand() const
{
    // Covers the shared shelf as well as those of the heroines.
    return HasNewOnAny(m_shelves.commands);
}

bool ITEMSTORAGE::HasNewCostume() const
{
    return HasNewOnAny(m_shelves.costumes);
}

bool ITEMSTORAGE::HasNewSharedCommand() const
{
    return HasNew(m_shelves.commands[kSharedShelf], kAny);
}

bool ITEMSTORAGE::HasNewWeaponOf(int heroine) const
{
    return IsHeroine(heroine) && HasNew(m_shelves.weapons[heroine], kAny);
}

bool ITEMSTORAGE::HasNewCommandOf(int heroine) const
{
    return IsHeroine(heroine) && HasNew(m_shelves.commands[heroine], kAny);
}

// Takes a category and not a slot: a later place of a chain must first be turned into the category
// of that chain, as ListCommands does.
bool ITEMSTORAGE::HasNewCommandOfCategory(int heroine, int category) const
{
    const auto fits = [category](const CommandItem& item) { return GetCategory(item) == category; };
    return IsHeroine(heroine) && (HasNew(m_shelves.commands[heroine], fits) ||
                                  (TakesShared(category) && HasNew(m_shelves.commands[kSharedShelf], fits)));
}

bool ITEMSTORAGE::HasNewCostumeFor(int heroine) const
{
    // All heroines share the one shelf, so the same new costume can count for several of them.
    return HasNew(m_shelves.costumes[0],
                  [heroine](const CostumeItem& item) { return IsCostumeAvailable(item.row, heroine); });
}

bool ITEMSTORAGE::HasNewCostumeOfType(int heroine, int mask) const
{
    return HasNew(m_shelves.costumes[0], [heroine, mask](const CostumeItem& item) {
        // IsCostumeAvailable also makes sure that the row exists, so it must stay in front of the
        // unchecked lookup. One common bit is enough: typeMask 6 fits mask 2.
        return IsCostumeAvailable(item.row, heroine) && (g_gameTables.costumes.Find(item.row)->typeMask & mask) != 0;
    });
}
