/*
 * Turns a map's chances into items in the storage. BoostDropRates raises the rates for one
 * heroine; RollDrops then draws once per level, repeating a draw whose kind had nothing to give,
 * and gathers the finds before Store sorts them and adds them. Only items that the storage
 * accepted reach the caller's lists.
 */
#include "reward/Drops.h"

#include "base/Random.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int kWholeChance = 10000;
constexpr int kChancePerLuck = 25;
constexpr int kMostDraws = 1000; // more means that no item fits

// Skill effects, in percent.
constexpr int kFindsWeapons = 121;
constexpr int kFindsCostumes = 122;
constexpr int kFindsCommands = 123;

// An id of 0 stands for no item.
template <class Item>
bool Keep(std::vector<Item>& items, const Item& item)
{
    if (item.id != 0)
        items.push_back(item);
    return item.id != 0;
}

// False when a kind was drawn that had no item to give.
bool DrawOnce(const DropRates& rates, int level, Drops& found)
{
    // The rates lie end to end from 0, and the rest up to 10000 is no find. With 500 for weapons
    // and 300 for commands, a draw of 600 is a command.
    std::int64_t draw = g_battleRandom() % kWholeChance;
    if ((draw -= rates.weapon) < 0)
        return Keep(found.weapons, CreateRandomWeapon(level));
    if ((draw -= rates.command) < 0)
        return Keep(found.commands, CreateRandomCommand(level));
    if ((draw -= rates.costume) < 0)
        return Keep(found.costumes, CreateRandomCostume(level));
    // Drawing nothing is a valid result and is not repeated.
    return true;
}

// Techniques have their cost where the others have their level.
template <class Item>
void Store(std::vector<Item>& found, std::int32_t Item::*level, bool (ITEMSTORAGE::*add)(const Item&),
           std::vector<Item>& stored)
{
    const auto order = [level](const Item& item) { return std::pair(item.rarity, item.*level); };
    std::ranges::stable_sort(found, {}, order);
    for (const Item& item : found)
        if ((GetItemStorage().*add)(item))
            stored.push_back(item);
    // The list may already hold items from earlier rolls, so it is sorted again as a whole.
    std::ranges::stable_sort(stored, {}, order);
}

} // namespace

DropRates BoostDropRates(const DropRates& rates, int heroine)
{
    const std::int64_t sum = std::int64_t{rates.weapon} + rates.command + rates.costume;
    // A sum of 0 would be divided by below.
    if (sum < 1 || !IsHeroine(heroine))
        return rates;
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    const int luck = party.heroines[heroine].stats[Stat::Luck].GetValue();
    const auto boost = [&](std::int64_t rate, int effect) {
        // Luck adds 25 per point in total, shared out by rate. With a sum of 1000 and a luck of
        // 10, a rate of 500 becomes 625; a skill effect of 20 percent then makes it 750.
        const std::int64_t lucky = rate + rate * luck * kChancePerLuck / sum;
        return static_cast<std::int32_t>(lucky * (party.GetSkillEffectValue(heroine, -1, effect) + 100) / 100);
    };
    return {boost(rates.weapon, kFindsWeapons), boost(rates.command, kFindsCommands),
            boost(rates.costume, kFindsCostumes)};
}

void RollDrops(const DropRates& rates, const std::vector<int>& levels, Drops& drops)
{
    Drops found;
    for (const int level : levels)
    {
        // The limit ends the search when no item fits the level.
        for (int draws = 0; draws < kMostDraws && !DrawOnce(rates, level, found); ++draws)
        {
        }
    }
    Store(found.weapons, &WeaponItem::level, &ITEMSTORAGE::AddWeapon, drops.weapons);
    Store(found.commands, &CommandItem::cost, &ITEMSTORAGE::AddCommand, drops.commands);
    Store(found.costumes, &CostumeItem::level, &ITEMSTORAGE::AddCostume, drops.costumes);
}
