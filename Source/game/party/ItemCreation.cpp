/*
 * Turns rows of the item tables into inventory records, either from a given row or from a weighted
 * draw by level. A draw first picks a row number and then goes through the same creation as a
 * given row, so both share the id counter in the battle status, the slot setup and the growth by
 * level. The game mode decides which weapon table is read and whether more techniques follow the
 * common ones, so a row number has meaning only together with the mode. A missing row is turned
 * away before an id is taken, and the caller gets an empty record.
 */
#include "game/party/ItemCreation.h"

#include "base/Random.h"
#include "engine/platform/Trace.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"

#include <algorithm>

namespace
{

// Effects of the leader's equipment that make rare finds more likely, in percent.
namespace DropBonus
{
enum : int
{
    Weapon = 124,
    Costume = 125,
    Command = 126,
};
}

// Every level above the first adds a hundredth. Rounded up, so that a find of a higher level is never a mere burden.
int Grow(int value, int level)
{
    // Adding 99 before the division rounds up: 250 at level 4 is 250 * 103 = 25750, and (25750 +
    // 99) / 100 gives 258. Levels below 1 count as 1, and the 64-bit product cannot overflow for
    // large values.
    return static_cast<int>((std::int64_t{value} * (100 + std::max(level, 1) - 1) + 99) / 100);
}

// An effect starts at the lowest level of its row with no growth points. An id of 0 or less, or
// one without a row, gives the all-zero effect, which counts as none.
ItemEffect StartEffect(int id, int parameter = 0)
{
    const SkillDetailRow* row = id > 0 ? g_gameTables.skills.Find(id) : nullptr;
    return row ? ItemEffect{id, 0, row->lowest, parameter} : ItemEffect{};
}

template <std::size_t Count>
std::array<ItemEffect, Count> StartEffects(const std::array<std::int32_t, Count>& ids)
{
    std::array<ItemEffect, Count> effects{};
    std::ranges::transform(ids, effects.begin(), [](int id) { return StartEffect(id); });
    return effects;
}

template <class Item>
Item StartItem(const ItemDrawing& drawing, int row, bool isNew)
{
    Item item{};
    // The creators call this only after their row was found, so a failed creation uses up no id.
    item.id = CBattleCommon::g_battleStatus.nextItemId++;
    item.rarity = drawing.rarity;
    item.conversionValue = drawing.conversionValue;
    // The record starts zeroed, so all ten slots are closed; this opens the first ones. With
    // openSlots 3 the slots read 1, 1, 1 and then seven times 0. The clamp keeps the fill inside
    // the array.
    std::fill_n(item.slots.begin(), std::clamp(drawing.openSlots, 0, ItemRecord::kSlotCount), PowerupSlot::Empty);
    item.isNew = isNew;
    item.row = row;
    return item;
}

// A negative unlockValue means that the costume depends on no system value.
bool IsUnlocked(const CostumeRow& row)
{
    return row.unlockValue < 0 || GetSystemValue(row.unlockValue) != 0;
}

// Fallback for rows without a condition of their own, such as techniques; the overloads below win
// for weapons and costumes.
bool CanBeFound(const auto&)
{
    return true;
}

// The weapon of an add-on only once it has been given.
bool CanBeFound(const WeaponRow& row)
{
    // Rows are compared by address within the common weapon table. Rows of the challenge's own
    // table therefore match none of these and can always be found.
    for (std::size_t bit = 0; bit < kAddOnWeaponRows.size(); ++bit)
        if (&row == g_gameTables.weapons.Find(kAddOnWeaponRows[bit]))
            return CBattleCommon::g_battleStatus.addOnWeaponsGiven[bit] != 0;
    return true;
}

bool CanBeFound(const CostumeRow& row)
{
    return IsUnlocked(row);
}

// A row by the weights of the level; -1 when nothing is found there.
template <class Row>
int DrawRow(int level, int bonusEffect, int count, const Row* (*find)(int))
{
    const int bonus = CBattleCommon::g_battleStatus.GetSkillEffectValue(GetHeroineInBattle(0), -1, bonusEffect);
    std::vector<int> sums;
    int total = 0;
    for (int row = 0; row < count; ++row)
    {
        // `sums` gets an entry for every row, even one that cannot be found, so that an index into
        // it is a row number. Weights count a hundredfold to let the bonus work in percent: with a
        // bonus of 50, weight 1 counts 150 for a rare row and 100 for a common one.
        const ItemDrawing& drawing = find(row)->drawing;
        if (level >= drawing.minLevel && level <= drawing.maxLevel && CanBeFound(*find(row)))
            total += std::max(drawing.weight, 0) * (100 + (drawing.rarity > 0 ? std::max(bonus, 0) : 0));
        sums.push_back(total);
    }
    if (total == 0)
        return -1;
    // Takes the first row whose sum lies above the number drawn. Weights 3, 0, 1 without a bonus
    // give the sums 300, 300, 400: 299 picks row 0, 300 picks row 2, and row 1 can never come up.
    return static_cast<int>(std::ranges::upper_bound(sums, g_randomEngine.Between(0, total - 1)) - sums.begin());
}

// Below 0 nothing was meant.
template <class Item>
Item FindNothing(const char* table, int row)
{
    if (row >= 0)
        TraceMissingRow(table, row);
    return {};
}

const DataTable<WeaponRow>& GetWeaponTable()
{
    return g_gameMode == GameMode::Diravi ? g_gameTables.diraviWeapons : g_gameTables.weapons;
}

const CostumeRow* GetCostumeData(int row)
{
    return g_gameTables.costumes.Find(row);
}

} // namespace

const WeaponRow* GetWeaponData(int row)
{
    return GetWeaponTable().Find(row);
}

const CommandRow* GetCommandData(int row)
{
    // In the challenge, rows from `common` on are shifted into its own table: with 200 common
    // techniques, row 203 is its row 3. GetCommandTableSize counts in the same way, so a draw
    // covers both tables.
    const int common = g_gameTables.commands.GetCount();
    if (row < common || g_gameMode != GameMode::Diravi)
        return g_gameTables.commands.Find(row);
    return g_gameTables.diraviCommands.Find(row - common);
}

int GetCommandTableSize()
{
    return g_gameTables.commands.GetCount() +
           (g_gameMode == GameMode::Diravi ? g_gameTables.diraviCommands.GetCount() : 0);
}

bool IsCostumeAvailable(int row, int heroine)
{
    const CostumeRow* costume = GetCostumeData(row);
    // The heroine is checked before her number is used as a shift count; bit n of `wearers` stands
    // for heroine n.
    return costume && IsHeroine(heroine) && (costume->wearers >> heroine & 1) != 0 && IsUnlocked(*costume);
}

bool CanGrow(const ItemEffect& effect)
{
    const SkillDetailRow* row = effect.id > 0 ? g_gameTables.skills.Find(effect.id) : nullptr;
    return row && effect.level < row->highest;
}

void ReserveItemId(int id)
{
    std::int32_t& next = CBattleCommon::g_battleStatus.nextItemId;
    // The counter only moves forward: at 10, id 14 sets it to 15, while id 9 leaves it. The
    // largest integer is left out because adding 1 would overflow.
    if (id >= next && id < std::numeric_limits<std::int32_t>::max())
        next = id + 1;
}

WeaponItem CreateWeaponItem(int row, int level, bool isNew)
{
    const WeaponRow* data = GetWeaponData(row);
    if (!data)
        return FindNothing<WeaponItem>("Weapon", row);
    WeaponItem item = StartItem<WeaponItem>(data->drawing, row, isNew);
    item.level = level;
    item.capacity = Grow(data->capacity, level);
    item.commandSlots = data->commandSlots;
    item.subSlots = data->subSlots;
    item.effects = {StartEffect(data->effect, data->effectParameter)};
    return item;
}

CommandItem CreateCommandItem(int row, int level, bool isNew)
{
    const CommandRow* data = GetCommandData(row);
    if (!data)
        return FindNothing<CommandItem>("Command", row);
    CommandItem item = StartItem<CommandItem>(data->drawing, row, isNew);
    item.cost = data->cost;
    // A technique's record has no level, so the level shows only in its attack and cannot be read
    // back later.
    item.attack = Grow(data->attack, level);
    item.effects = StartEffects(data->effects);
    return item;
}

CostumeItem CreateCostumeItem(int row, int level, bool isNew)
{
    const CostumeRow* data = GetCostumeData(row);
    if (!data)
        return FindNothing<CostumeItem>("Costume", row);
    CostumeItem item = StartItem<CostumeItem>(data->drawing, row, isNew);
    item.level = level;
    item.toughness = Grow(data->toughness, level);
    item.extremeness = Grow(data->extremeness, level);
    item.effects = StartEffects(data->effects);
    return item;
}

WeaponItem CreateRandomWeapon(int level)
{
    const int row = DrawRow(level, DropBonus::Weapon, GetWeaponTable().GetCount(), GetWeaponData);
    return CreateWeaponItem(row, level, true);
}

CommandItem CreateRandomCommand(int level)
{
    const int row = DrawRow(level, DropBonus::Command, GetCommandTableSize(), GetCommandData);
    return CreateCommandItem(row, level, true);
}

CostumeItem CreateRandomCostume(int level)
{
    const int row = DrawRow(level, DropBonus::Costume, g_gameTables.costumes.GetCount(), GetCostumeData);
    return CreateCostumeItem(row, level, true);
}
