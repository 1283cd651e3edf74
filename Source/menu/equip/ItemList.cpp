/*
 * Builds the lists from which items are equipped, converted or otherwise handled, and answers
 * questions about a listed item. BuildItemList checks the heroine and picks a list function by
 * type. That function walks the storage, finds out who wears each item, drops what is out of reach
 * or does not fit, and turns the rest into entries. The check objects remember answers while one
 * list is built, so they must not outlive a change of equipment.
 */
#include "menu/equip/ItemList.h"

#include "game/party/BattleStatus.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"

#include <algorithm>
#include <map>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

// The first heroine who has it in one of these slots; -1 nobody.
int FindWearer(auto slots, int id)
{
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        if (std::ranges::count(g_battleStatus.heroines[heroine].*slots, id) > 0)
            return heroine;
    return -1;
}

// Who leaves the party takes her things along, except in the dungeon-floor challenge.
bool IsWithinReach(int wearer, bool evenInChallenge = false)
{
    // An item that nobody wears is always within reach. With `evenInChallenge` the rule about
    // party members holds in the challenge as well.
    return wearer < 0 || g_battleStatus.IsMember(wearer) || (!evenInChallenge && g_gameMode == GameMode::Diravi);
}

ItemListEntry MakeEntry(const ItemRecord& item, int wearer, int heroine, int equipCheck)
{
    // Without a wearer (-1) both equipped flags are false, since `heroine` is a real index here.
    return {.id = item.id,
            .isEquippedHere = wearer == heroine,
            .isNew = item.isNew != 0,
            .isEquippedElsewhere = wearer >= 0 && wearer != heroine,
            .equipCheck = equipCheck,
            .wearer = wearer};
}

// The wearer must be a real heroine who has this command in a slot. Its position there is compared
// with what her current weapon opens.
bool IsInInactiveCommandSlot(int wearer, int id)
{
    const HeroineStatus& status = g_battleStatus.heroines[wearer];
    const auto slot = static_cast<int>(std::ranges::find(status.commands, id) - status.commands.begin());
    return !OpensCommandSlot(GetItemStorage().FindWeapon(status.weapon), slot);
}

// The inventory's checks search it for each of her techniques, which is too slow for a thousand entries. These two
// answer the same, but search once for each length of the chains, or for each cost.
class WeaponCheck
{
public:
    explicit WeaponCheck(int heroine) : m_heroine(heroine) {}

    int operator()(const WeaponItem& weapon)
    {
        // Comes first, so a weapon above her level costs no search.
        if (g_battleStatus.heroines[m_heroine].level < weapon.level)
            return ITEMSTORAGE::LevelTooLow;
        // The cost of her commands depends on the weapon only through these two numbers; the
        // capacity is compared anew each time. If two weapons with equal slots give a cost of 40,
        // one with capacity 45 can be equipped and one with 35 is too expensive, after a single
        // search.
        const auto [load, isFirst] = m_loads.try_emplace({weapon.commandSlots, weapon.subSlots});
        if (isFirst)
            load->second = g_battleStatus.GetEquippedCommandCost(m_heroine, weapon.id);
        return load->second > weapon.capacity ? ITEMSTORAGE::TooExpensive : ITEMSTORAGE::CanEquip;
    }

private:
    const int m_heroine;
    std::map<std::pair<int, int>, int> m_loads;
};

class CommandCheck
{
public:
    CommandCheck(int heroine, int slot) : m_heroine(heroine), m_slot(slot) {}

    int operator()(const CommandItem& command)
    {
        const auto [answer, isFirst] = m_answers.try_emplace(command.cost);
        // Heroine and slot are fixed for the object, which leaves the cost as the only key.
        if (isFirst)
            answer->second = GetItemStorage().CanEquipCommand(command, m_heroine, m_slot);
        return answer->second;
    }

private:
    const int m_heroine;
    const int m_slot;
    std::map<int, int> m_answers;
};

ItemList ListWeapons(int heroine)
{
    const ITEMSTORAGE& items = GetItemStorage();
    WeaponCheck check(heroine);
    ItemList list;
    for (int i = 0; i < items.GetWeaponCount(heroine); ++i)
    {
        const WeaponItem& weapon = items.GetWeapon(heroine, i);
        // Weapons are stored by heroine, so only she herself is looked at as wearer.
        const int wearer = weapon.id == g_battleStatus.heroines[heroine].weapon ? heroine : -1;
        list.push_back(MakeEntry(weapon, wearer, heroine, check(weapon)));
    }
    return list;
}

void AddCommand(ItemList& list, const CommandItem& command, int heroine, int equipCheck)
{
    const int wearer = FindWearer(&HeroineStatus::commands, command.id);
    if (!IsWithinReach(wearer))
        return;
    list.push_back(MakeEntry(command, wearer, heroine, equipCheck));
    // The wearer is tested first, because -1 must not be used as an index.
    list.back().isInInactiveSlot = wearer >= 0 && IsInInactiveCommandSlot(wearer, command.id);
}

ItemList ListCommands(ItemAction action, int heroine, int slot)
{
    const ITEMSTORAGE& items = GetItemStorage();
    ItemList list;
    if (action == ItemAction::Equip)
    {
        CommandCheck check(heroine, slot);
        // The list for equipping begins with a default entry that no item stands behind. Without a
        // slot it remains the only one.
        list.emplace_back();
        if (slot >= 0)
            for (const CommandItem& command : items.ListCommands(heroine, slot))
                AddCommand(list, command, heroine, check(command));
        return list;
    }
    // Outside of equipping there is no slot to check against, so every entry is marked as
    // equippable.
    for (int i = 0; i < items.GetCommandCount(heroine); ++i)
        AddCommand(list, items.GetCommand(heroine, i), heroine, ITEMSTORAGE::CanEquip);
    // Shared commands are left out when converting.
    if (action != ItemAction::Convert)
        for (int i = 0; i < items.GetSharedCommandCount(); ++i)
            AddCommand(list, items.GetSharedCommand(i), heroine, ITEMSTORAGE::CanEquip);
    return list;
}

// Takes no action into account: there is no default entry in front, and each command is checked
// against the slot.
ItemList ListSharedCommands(int heroine, int slot)
{
    const ITEMSTORAGE& items = GetItemStorage();
    CommandCheck check(heroine, slot);
    ItemList list;
    for (int i = 0; i < items.GetSharedCommandCount(); ++i)
    {
        const CommandItem& command = items.GetSharedCommand(i);
        AddCommand(list, command, heroine, check(command));
    }
    return list;
}

// Slot 0 takes the lowest type bit, slot 1 the next, and slots 2 to 4 any of the six above: a mask
// of 0x04 fits slots 2, 3 and 4 only. A negative slot takes everything, even a costume without a
// table row.
bool FitsSlot(const CostumeItem& costume, int slot)
{
    constexpr int kMasks[HeroineStatus::kCostumeSlots] = {0x1, 0x2, 0xFC, 0xFC, 0xFC};
    const CostumeRow* row = g_gameTables.costumes.Find(costume.row);
    // The upper bound has to be tested before kMasks is indexed.
    return slot < 0 || (row && slot < HeroineStatus::kCostumeSlots && (row->typeMask & kMasks[slot]) != 0);
}

ItemList ListCostumes(ItemAction action, int heroine, int slot)
{
    const ITEMSTORAGE& items = GetItemStorage();
    // As with commands, equipping starts with one default entry.
    ItemList list(action == ItemAction::Equip ? 1 : 0);
    for (int i = 0; i < items.GetCostumeCount(); ++i)
    {
        const CostumeItem& costume = items.GetCostume(i);
        const int wearer = FindWearer(&HeroineStatus::costumes, costume.id);
        // Converting asks only for reach. Otherwise the costume must also suit the heroine and the
        // slot. In the challenge, what a heroine outside the party wears is listed for a given
        // slot, but not when the slot is negative.
        const bool isListed = action == ItemAction::Convert
                                  ? IsWithinReach(wearer)
                                  : IsWithinReach(wearer, slot < 0) && IsCostumeAvailable(costume.row, heroine) &&
                                        FitsSlot(costume, slot);
        if (isListed)
            list.push_back(MakeEntry(costume, wearer, heroine, items.CanEquipCostume(costume, heroine)));
    }
    return list;
}

} // namespace

int GetItemKind(ItemType type)
{
    // Relies on the other types having the same numbers in ItemType and ItemKind.
    return type == ItemType::SharedCommand ? ItemKind::Command : static_cast<int>(type);
}

const ItemRecord& FindListedItem(ItemType type, int id)
{
    const CItemAccess& items = GetItemAccess();
    if (type == ItemType::Weapon)
        return items.FindWeapon(id, ItemPlace::Either);
    if (type == ItemType::Costume)
        return items.FindCostume(id, ItemPlace::Either);
    // Reached by both command types, as are the last cases of the functions below.
    return items.FindCommand(id, ItemPlace::Either);
}

int GetSlotCost(ItemType type, int id)
{
    const ITEMSTORAGE& items = GetItemStorage();
    return type == ItemType::Weapon    ? items.GetWeaponSlotCost(id)
           : type == ItemType::Costume ? items.GetCostumeSlotCost(id)
                                       : items.GetCommandSlotCost(id);
}

bool CanAnyEffectGrow(ItemType type, int id)
{
    const ITEMSTORAGE& items = GetItemStorage();
    if (type == ItemType::Weapon)
        return std::ranges::any_of(items.FindWeapon(id).effects, CanGrow);
    return std::ranges::any_of(
        type == ItemType::Costume ? items.FindCostume(id).effects : items.FindCommand(id).effects, CanGrow);
}

bool HasEmptyPowerupSlot(const ItemRecord& item)
{
    return std::ranges::count(item.slots, PowerupSlot::Empty) > 0;
}

ItemList BuildItemList(ItemType type, ItemAction action, int heroine, int slot)
{
    // The list functions use the heroine as an index without a check of their own.
    if (!IsHeroine(heroine))
        return {};
    switch (type)
    {
    case ItemType::Weapon:
        return ListWeapons(heroine);
    case ItemType::Command:
        return ListCommands(action, heroine, slot);
    case ItemType::Costume:
        return ListCostumes(action, heroine, slot);
    case ItemType::SharedCommand:
        return ListSharedCommands(heroine, slot);
    }
    return {};
}
