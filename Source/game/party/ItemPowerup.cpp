// Power-ups: what their slots cost, and what goes into them.

#include "base/Random.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"

#include <algorithm>

namespace
{

namespace Powerup
{
// The kind is written into the slot itself, so it must stay clear of the values for closed and
// empty, 0 and 1.
enum : int
{
    CommandEffect = 2,
    CommandAttack = 3,
    WeaponCapacity = 4,
    CostumeValues = 5,
    CostumeEffect = 6,
    WeaponEffect = 7,
    CommandCost = 8,
};
}

// Twenty power-ups would make full points. Ten slots bring an effect that starts at 0 to 50 at
// most.
constexpr int kPointsPerPowerup = 5;
constexpr int kMaxPoints = 100;

auto FindSlot(auto& item, std::int32_t state)
{
    return std::ranges::find(item.slots, state);
}

// Number of the first closed slot, from 1; 0 when there is none.
int GetFirstClosedSlot(const ItemRecord* item)
{
    if (!item)
        return 0;
    const auto slot = FindSlot(*item, PowerupSlot::Closed);
    return slot == item->slots.end() ? 0 : static_cast<int>(slot - item->slots.begin()) + 1;
}

// Opens the same slot that the cost methods price, the first closed one. No payment is taken here,
// so the price has to be asked for before opening, as afterwards it is that of the next slot.
bool OpenSlot(ItemRecord* item)
{
    if (GetFirstClosedSlot(item) == 0)
        return false;
    *FindSlot(*item, PowerupSlot::Closed) = PowerupSlot::Empty;
    return true;
}

bool HasEmptySlot(const ItemRecord* item)
{
    return item && FindSlot(*item, PowerupSlot::Empty) != item->slots.end();
}

// Needs an empty slot, as the search result is used unchecked; callers ask HasEmptySlot first. It
// comes last in each installation, so that the heroines are recalculated with the new values.
void Fill(ItemRecord& item, int kind)
{
    *FindSlot(item, PowerupSlot::Empty) = kind;
    CBattleCommon::g_battleStatus.RecalcAllHeroines();
}

// Only for effects that passed CanGrow, since the row is used unchecked. The level follows the
// points but rises by at least 1: from 10 in a range of 10 to 50, the first 5 points give 10 + 40
// * 5 / 100 = 12. In a range of 1 to 5 the points alone would still give 1, so the level becomes
// 2.
void Grow(ItemEffect& effect)
{
    const SkillDetailRow& row = *g_gameTables.skills.Find(effect.id);
    effect.points = std::min(effect.points + kPointsPerPowerup, kMaxPoints);
    const int byPoints = row.lowest + (row.highest - row.lowest) * effect.points / kMaxPoints;
    effect.level = std::min(std::max(effect.level + 1, byPoints), row.highest);
}

// Raises one effect that can still grow, and answers which; -1 without one.
int GrowAny(std::span<ItemEffect> effects)
{
    // Effects at their highest level and empty places are left out before the draw, so a power-up
    // is not wasted on them.
    std::vector<int> candidates;
    for (int i = 0; i < static_cast<int>(effects.size()); ++i)
    {
        if (CanGrow(effects[i]))
            candidates.push_back(i);
    }
    if (candidates.empty())
        return -1;
    const int chosen = candidates[g_randomEngine.Between(0, static_cast<int>(candidates.size()) - 1)];
    Grow(effects[chosen]);
    return chosen;
}

int Percent(int value, int percent, int least)
{
    return std::max(value * percent / 100, least);
}

} // namespace

int ITEMSTORAGE::GetWeaponSlotCost(int id) const
{
    // Indexed by slot number from 1, with steeper steps from the seventh on. At level 12 the
    // fourth slot costs 12 * 4 * 4 * 10 = 1920 and the eighth 12 * 12 * 12 * 10 = 17280. The
    // result is -1 both for an unknown id and when no slot is closed.
    static constexpr int kBases[ItemRecord::kSlotCount + 1] = {0, 1, 2, 3, 4, 5, 6, 8, 12, 16, 20};
    const WeaponItem* item = FindItem(m_shelves.weapons, id);
    const int slot = GetFirstClosedSlot(item);
    return slot == 0 ? -1 : item->level * kBases[slot] * kBases[slot] * 10;
}

int ITEMSTORAGE::GetCommandSlotCost(int id) const
{
    const int slot = GetFirstClosedSlot(FindItem(m_shelves.commands, id));
    // Techniques have no level, so only the slot number counts: the fourth costs 1600.
    return slot == 0 ? -1 : slot * slot * 100;
}

int ITEMSTORAGE::GetCostumeSlotCost(int id) const
{
    const CostumeItem* item = FindItem(m_shelves.costumes, id);
    const int slot = GetFirstClosedSlot(item);
    return slot == 0 ? -1 : item->level * slot * slot * 10;
}

bool ITEMSTORAGE::OpenWeaponSlot(int id)
{
    return OpenSlot(FindItem(m_shelves.weapons, id));
}

bool ITEMSTORAGE::OpenCommandSlot(int id)
{
    return OpenSlot(FindItem(m_shelves.commands, id));
}

bool ITEMSTORAGE::OpenCostumeSlot(int id)
{
    return OpenSlot(FindItem(m_shelves.costumes, id));
}

bool ITEMSTORAGE::InstallWeaponPowerup(int kind, int id)
{
    WeaponItem* item = FindItem(m_shelves.weapons, id);
    if (!HasEmptySlot(item))
        return false;
    if (kind == Powerup::WeaponEffect && GrowAny(item->effects) < 0)
        return false;
    const WeaponRow* row = GetWeaponData(item->row);
    // The gain is taken from the table row and not from the current capacity, so repeated
    // power-ups add the same amount. A row value of 60 adds 3; 30 would add 1 and is lifted to 2.
    if (kind == Powerup::WeaponCapacity)
        item->capacity += Percent(row ? row->capacity : 0, 5, 2);
    Fill(*item, kind);
    return true;
}

// Answers the index of the effect that grew, 0 for the other kinds, and -1 when nothing was
// installed. Both refusals come before any change, so a failed call leaves the item and its slot
// as they were.
int ITEMSTORAGE::InstallCommandPowerup(int kind, int id)
{
    CommandItem* item = FindItem(m_shelves.commands, id);
    if (!HasEmptySlot(item))
        return -1;
    int grown = 0;
    // Keeps the cost from falling below 0.
    if (kind == Powerup::CommandCost && item->cost <= 0)
        return -1;
    if (kind == Powerup::CommandEffect && (grown = GrowAny(item->effects)) < 0)
        return -1;
    const CommandRow* row = GetCommandData(item->row);
    if (kind == Powerup::CommandAttack)
        item->attack += Percent(row ? row->attack : 0, 5, 1);
    else if (kind == Powerup::CommandCost)
        --item->cost;
    Fill(*item, kind);
    return grown;
}

int ITEMSTORAGE::InstallCostumePowerup(int kind, int id)
{
    CostumeItem* item = FindItem(m_shelves.costumes, id);
    if (!HasEmptySlot(item))
        return -1;
    int grown = 0;
    if (kind == Powerup::CostumeEffect && (grown = GrowAny(item->effects)) < 0)
        return -1;
    const CostumeRow* row = g_gameTables.costumes.Find(item->row);
    if (kind == Powerup::CostumeValues)
    {
        // Both values rise by 7 percent of their row values, at least 1: a row toughness of 90
        // adds 6 each time.
        item->toughness += Percent(row ? row->toughness : 0, 7, 1);
        item->extremeness += Percent(row ? row->extremeness : 0, 7, 1);
    }
    Fill(*item, kind);
    return grown;
}
