/*
 * Lets a recorded play read and change the party: its heroines, their equipment, the items held,
 * quests and difficulty. The two tables at the end tie each name to a function, which ReadPlayWord
 * and RunPlayOrder find and call with the rest of the request as one string. Readers turn the
 * present state into short text, while orders write to g_battleStatus, the item storage or the
 * game level at once. An order that gives an item creates it, puts it into storage and then equips
 * it by its id, the same id by which the readers look it up again.
 */
#include "app/play/PlayWords.h"

#include "battle/rule/BattleRoster.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/PartyRoles.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/MenuCharManager.h"
#include "quest/QuestManager.h"
#include "state/BattleScene.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <sstream>

namespace
{

// Needs no argument, so Moment can ask for it with an empty one. Leader 0 with partner 2 reads "0
// 2".
std::string ReadRoles(const std::string&)
{
    const BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    return std::to_string(party.leader) + " " + std::to_string(party.partner);
}

// The argument has to begin with a number, since std::stoi throws on anything else, an empty
// string included.
std::string ReadHealth(const std::string& argument)
{
    const HeroineStatus& heroine = CBattleCommon::g_battleStatus.heroines.at(std::stoi(argument));
    return std::to_string(heroine.GetHp()) + " of " + std::to_string(heroine.hp);
}

// The rows of her five costumes.
std::string ReadCostumes(const std::string& heroine)
{
    std::string rows;
    // A negative id is an empty place and becomes "-", which keeps the others in position: ids -1
    // and 7, with 7 in row 12, give "- 12".
    for (const int id : CBattleCommon::g_battleStatus.heroines.at(std::stoi(heroine)).costumes)
        rows += (rows.empty() ? "" : " ") + (id < 0 ? "-" : std::to_string(GetItemStorage().FindCostume(id).row));
    return rows;
}

std::string ReadOutfit(const std::string& argument)
{
    int number = 0;
    int slot = 0;
    // A number that is left out keeps its 0, so "3" asks for slot 0 of unit 3.
    std::istringstream(argument) >> number >> slot;
    const std::shared_ptr<CostumeUnit> unit = GetCostumeManager().FindUnit(number);
    // The cast yields null for a model of another class, so "none" stands for that as well as for
    // a missing unit.
    const auto* model = unit ? dynamic_cast<const CDressUpUnit*>(unit->model) : nullptr;
    return model ? std::to_string(model->GetSlotItem(slot)) : "none";
}

// The place is a template argument because a PlayWord holds a plain function pointer, which cannot
// carry a value along. The counts come as weapons, commands, costumes.
template <ItemPlace Place>
std::string ReadItemCounts(const std::string&)
{
    const CItemAccess& items = GetItemAccess();
    return std::to_string(items.GetWeaponCount(Place)) + " " + std::to_string(items.GetCommandCount(Place)) + " " +
           std::to_string(items.GetCostumeCount(Place));
}

// One reader for several numbers of a heroine: the member is chosen at compile time, so each
// instance still fits into a row of the table.
template <std::int32_t HeroineStatus::*value>
std::string ReadOfHeroine(const std::string& heroine)
{
    return std::to_string(CBattleCommon::g_battleStatus.heroines.at(std::stoi(heroine)).*value);
}

// "HEROINE" is her weapon, "HEROINE SLOT" a technique: its row, and its open power-up slots.
std::string ReadEquipped(const std::string& argument)
{
    int heroine = -1;
    int slot = -1;
    std::istringstream words(argument);
    // With "2" the second extraction fails and the weapon is read; with "2 1" both succeed and it
    // is the technique in slot 1.
    const bool isTechnique = static_cast<bool>(words >> heroine >> slot);
    const HeroineStatus& status = CBattleCommon::g_battleStatus.heroines.at(heroine);
    const ItemRecord& weapon = GetItemStorage().FindWeapon(status.weapon);
    const ItemRecord& item = isTechnique ? GetItemStorage().FindCommand(status.commands.at(slot)) : weapon;
    std::string text = std::to_string(item.row) + " ";
    // Open slots follow each other without a space: row 14 with open slots of 0 and 3 reads "14
    // 03". With all of them closed the space after the row remains, and a comparison has to
    // include it.
    for (const int value : item.slots)
        text += value == PowerupSlot::Closed ? "" : std::to_string(value);
    return item.id > 0 ? text : "none";
}

// Sets the count and does not add to it; without a second number it becomes 0. The word "stock"
// reads it back.
bool GiveBoosts(const std::string& argument)
{
    int heroine = -1;
    int count = 0;
    std::istringstream(argument) >> heroine >> count;
    CBattleCommon::g_battleStatus.heroines.at(heroine).libidoBoosts = count;
    return true;
}

bool RaiseLevel(const std::string& argument)
{
    int heroine = -1;
    // Asked for when the argument names no level.
    int level = 1;
    std::istringstream(argument) >> heroine >> level;
    CBattleCommon::g_battleStatus.SetHeroineLevel(heroine, level, false);
    return IsHeroine(heroine);
}

// These four do what the player would do in the camp.
bool ChoosePartner(const std::string& heroine)
{
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    // She becomes a member before she is chosen; the leader stays who it was.
    party.heroines.at(std::stoi(heroine)).isMember = 1;
    ChooseForParty(party.leader, std::stoi(heroine));
    PlayAsParty();
    return true;
}

bool GiveWeapon(const std::string& argument)
{
    int heroine = -1;
    int row = -1;
    std::istringstream(argument) >> heroine >> row;
    const WeaponItem item = CreateWeaponItem(row, 1, false);
    // Storage comes first, and if it refuses, nobody is asked to wear the weapon. ReadEquipped
    // will look for it there by this id.
    if (!GetItemStorage().AddWeapon(item) || !GetCostumeManager().SetHeroineWeapon(heroine, item.id))
        return false;
    CBattleCommon::g_battleStatus.RecalcHeroine(heroine);
    return true;
}

bool GiveTechnique(const std::string& argument)
{
    int heroine = -1;
    int slot = -1;
    int row = -1;
    int level = 1;
    // "1 0 25 3" puts row 25 at level 3 into slot 0 of heroine 1; without the last number the
    // level is 1.
    std::istringstream(argument) >> heroine >> slot >> row >> level;
    const CommandItem item = CreateCommandItem(row, level, false);
    if (!GetItemStorage().AddCommand(item))
        return false;
    CBattleCommon::g_battleStatus.SetEquipCommand(heroine, slot, item.id);
    CBattleCommon::ApplyEquipmentSet(0);
    return true;
}

bool SetDifficulty(const std::string& level)
{
    SetGameLevel(std::stoi(level));
    return true;
}

bool MarkHelpSeen(const std::string&)
{
    // Sets every bit of every element, so it does not matter which bit belongs to which help page.
    std::ranges::fill(CBattleCommon::g_battleStatus.helpSeen, ~0u);
    return true;
}

bool GiveCostume(const std::string& argument)
{
    int heroine = -1;
    int slot = -1;
    int row = -1;
    std::istringstream(argument) >> heroine >> slot >> row;
    const CostumeItem item = CreateCostumeItem(row, 1, false);
    if (!GetItemStorage().AddCostume(item))
        return false;
    // The slot counts from 0 in the list that ReadCostumes prints, so slot 2 is its third entry.
    // Her figures are recalculated only after the id is in place.
    CBattleCommon::g_battleStatus.heroines.at(heroine).costumes.at(slot) = item.id;
    CBattleCommon::g_battleStatus.RecalcHeroine(heroine);
    return true;
}

} // namespace

// Lambdas without a capture turn into the function pointers that a row needs. Without its window
// "help" says "none", but "selected" says -1 without its bar.
const std::vector<PlayWord> g_partyPlayWords = {
    {"money", [](const std::string&) { return std::to_string(CBattleCommon::g_battleStatus.money); }},
    {"roles", ReadRoles},
    {"health", ReadHealth},
    {"wears", ReadCostumes},
    {"outfit", ReadOutfit},
    {"held", ReadItemCounts<ItemPlace::Inventory>},
    {"stored", ReadItemCounts<ItemPlace::Storage>},
    {"level", ReadOfHeroine<&HeroineStatus::level>},
    {"experience", ReadOfHeroine<&HeroineStatus::experience>},
    {"stock", ReadOfHeroine<&HeroineStatus::libidoBoosts>},
    {"mood", ReadOfHeroine<&HeroineStatus::libido>},
    {"equipped", ReadEquipped},
    {"difficulty", [](const std::string&) { return std::to_string(GetGameLevel()); }},
    {"quest",
     [](const std::string& id) { return std::to_string(CQuestManager::GetInstance().GetQuestState(std::stoi(id))); }},
    {"help", [](const std::string&) { return g_helpWindow ? std::to_string(g_helpWindow->GetPage()) : "none"; }},
    {"selected",
     [](const std::string&) { return std::to_string(g_characterBar ? g_characterBar->GetSelected() : -1); }},
};

// "level" and "difficulty" are words as well; orders are searched in tables of their own, so the
// names do not collide.
const std::vector<PlayOrder> g_partyPlayOrders = {
    {"boosts", GiveBoosts},   {"partner", ChoosePartner}, {"weapon", GiveWeapon}, {"technique", GiveTechnique},
    {"costume", GiveCostume}, {"veteran", MarkHelpSeen},  {"level", RaiseLevel},  {"difficulty", SetDifficulty},
};
