// The orders of item lists.

#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "menu/common/ItemText.h"
#include "menu/equip/ItemList.h"

#include <algorithm>
#include <array>

namespace
{

// Both counts include the order by kind, which comes last: 4 for weapons, 5 for the others.
constexpr int kWeaponOrders = 5;
constexpr int kOrders = 6;

// Fetched once for each entry: looking an id up is a search.
struct SortKeys
{
    std::array<int, kOrders> byOrder; // 0 for the order by kind
    std::array<int, 6> kind;          // breaks ties; ends with the id
};

// A shorter initialiser list leaves the rest of an array at 0. So under the order by kind the
// first keys are equal for all entries, and `kind` alone decides.
SortKeys GetKeys(ItemType type, int id)
{
    const CItemAccess& items = GetItemAccess();
    if (type == ItemType::Weapon)
    {
        const WeaponItem& item = items.FindWeapon(id, ItemPlace::Either);
        return {{id, item.level, item.capacity, GetPowerUpSortKey(item)},
                {item.row, item.level, item.capacity, item.commandSlots, item.subSlots, id}};
    }
    if (type == ItemType::Costume)
    {
        const CostumeItem& item = items.FindCostume(id, ItemPlace::Either);
        return {{id, item.level, item.toughness, item.extremeness, GetPowerUpSortKey(item)},
                {item.row, item.level, item.toughness, item.extremeness, id}};
    }
    // Stands in for a command whose row is not found; static, so that `row` can refer to it.
    static const CommandRow kNoRow;
    const CommandItem& item = items.FindCommand(id, ItemPlace::Either);
    const CommandRow* found = GetCommandData(item.row);
    const CommandRow& row = found ? *found : kNoRow;
    return {{id, row.category, item.attack, item.cost, GetPowerUpSortKey(item)},
            {row.owner, row.category, row.move, item.attack, id}};
}

} // namespace

void SortItemList(ItemList& list, ItemType type, int order, bool isDescending)
{
    // Order 5 is a valid index even for weapons, but they have no such order. Above 5, isLess
    // would read past the array.
    if (order < 0 || order >= (type == ItemType::Weapon ? kWeaponOrders : kOrders))
        return;
    std::vector<std::pair<SortKeys, ItemListEntry>> keyed;
    keyed.reserve(list.size());
    for (const ItemListEntry& entry : list)
        keyed.emplace_back(GetKeys(type, entry.id), entry);

    const auto isLess = [order](const SortKeys& a, const SortKeys& b) {
        return a.byOrder[order] != b.byOrder[order] ? a.byOrder[order] < b.byOrder[order] : a.kind < b.kind;
    };
    std::ranges::stable_sort(keyed, [&](const auto& a, const auto& b) {
        // The none entry goes before any item in both directions. Two none entries answer false,
        // as a strict ordering must.
        if (a.second.id < 0 || b.second.id < 0)
            return b.second.id >= 0;
        // Swapping the arguments, not negating the result, keeps equal entries equal.
        return isDescending ? isLess(b.first, a.first) : isLess(a.first, b.first);
    });
    std::ranges::transform(keyed, list.begin(), [](const auto& item) { return item.second; });
}

std::optional<int> GetSortValue(ItemType type, int order, int id)
{
    // Weapons show orders 1 and 2, costumes 1 to 3. Commands begin at 2, because their order 1 is
    // the category.
    const int first = type == ItemType::Weapon || type == ItemType::Costume ? 1 : 2;
    const int last = type == ItemType::Weapon ? 2 : 3;
    if (order < first || order > last)
        return std::nullopt;
    return GetKeys(type, id).byOrder[order];
}
