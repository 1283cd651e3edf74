/*
 * Prepares the heroine for the floor challenge and saves the result. From the menu, Resume first
 * loads the session slot and restarts its script; otherwise the present state is used. Then the
 * weapon, the commands and the costumes are filled in, in that order for the first two, because
 * the weapon's capacity limits the commands. The helpers work directly on g_battleStatus and the
 * shared item storage.
 */
#include "challenge/floors/DiraviChallenge.h"

#include "battle/stage/DiraviGroups.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/save/SaveSlots.h"
#include "state/ControllerState.h"
#include "state/DiraviRows.h"
#include "state/FieldRows.h"
#include "state/GameData.h"
#include "state/UserFiles.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kHeroine = 0;
constexpr int kResumeMarker = 1;
constexpr int kNothing = -1;

HeroineStatus& GetHeroine()
{
    return g_battleStatus.heroines[kHeroine];
}

// Party and items come back; the script sets its scene anew.
bool Resume()
{
    CGameManager& game = GetGameManager();
    const bool isLoaded = game.LoadSlot(SaveSlot::Session);
    g_gameMode = GameMode::Diravi; // a slot that was written before battle play began names no mode
    if (!isLoaded)
    {
        // The unreadable slot is put aside here because StartDiraviChallenge ends by writing to
        // the same one.
        KeepUnreadFile(GetSlotPath(SaveSlot::Session)); // a new game takes its place
        return false;
    }
    // The scene is reset before the script is loaded and set running, so the script starts from a
    // cleared state.
    game.ResetScene({.clearRecords = true, .keepsScreen = true});
    g_campStarted = false;
    g_battleStatus.fieldMap = FieldMapNo::None;
    game.LoadScript("DiraviMode.bin", kResumeMarker);
    g_nWaitWord = WaitWord::Run;
    g_nControllerState = ControllerState::Play;
    return true;
}

// Strips the heroines after the first, so that the challenge is left with one.
void UnequipOthers()
{
    for (int heroine = kHeroine + 1; heroine < kHeroineCount; ++heroine)
    {
        HeroineStatus& status = g_battleStatus.heroines[heroine];
        status.weapon = kNothing;
        status.commands.fill(kNothing);
        status.costumes.fill(kNothing);
    }
}

// The empty record when there is none to be had.
WeaponItem EquipWeapon(const DefaultItem& fallback)
{
    ITEMSTORAGE& storage = GetItemStorage();
    // Three sources in turn: the weapon she wears, the first one listed for her, and a new one
    // made from the defaults.
    WeaponItem weapon = storage.FindWeapon(GetHeroine().weapon);
    if (weapon.id == 0)
        weapon = storage.GetWeapon(kHeroine, 0);
    // The new weapon counts only if the storage accepts it; otherwise the record is emptied again
    // and she is left with kNothing.
    if (weapon.id == 0 && !storage.AddWeapon(weapon = CreateWeaponItem(fallback.row, fallback.level, false)))
        weapon = {};
    GetHeroine().weapon = weapon.id != 0 ? weapon.id : kNothing;
    return weapon;
}

// From 0 for a slot of the two chains; -1 for the others.
int GetPlaceInChain(int slot)
{
    for (const int first : {CommandSlot::Ground, CommandSlot::Air})
        if (slot >= first && slot < first + CommandSlot::ChainLength)
            return slot - first;
    return -1;
}

// The one that is listed for the slot. A technique lives in one slot, so one that is in use gives way to any other.
CommandItem FindSpareCommand(int slot)
{
    const std::vector<CommandItem> listed = GetItemStorage().ListCommands(kHeroine, slot);
    // Looks through the whole set of equipped commands, later slots included, so that filling one
    // slot does not take a technique from another.
    const auto isSpare = [](const CommandItem& item) {
        return std::ranges::count(GetHeroine().commands, item.id) == 0;
    };
    // A place in a chain prefers the entry of the same number, which gives successive places
    // different techniques. Place 2 therefore needs at least three listed entries; with fewer the
    // result is empty and the default decides. Slots outside the chains start at entry 0.
    const int entry = std::max(GetPlaceInChain(slot), 0);
    if (entry >= std::ssize(listed))
        return {};
    if (isSpare(listed[entry]))
        return listed[entry];
    const auto other = std::ranges::find_if(listed, isSpare);
    return other != listed.end() ? *other : CommandItem{};
}

CommandItem ChooseCommand(int slot, const DefaultItem& fallback)
{
    // A default is made only when no spare was found and the table names a row for the slot; a
    // negative row means none.
    if (const CommandItem spare = FindSpareCommand(slot); spare.id != 0 || fallback.row < 0)
        return spare;
    const CommandItem made = CreateCommandItem(fallback.row, fallback.level, false);
    return GetItemStorage().AddCommand(made) ? made : CommandItem{};
}

// Slot by slot, as far as the weapon carries them. The last place of each chain stays empty.
void EquipCommands(const WeaponItem& weapon, const DiraviDefaultItemRow& defaults)
{
    // What is left for the slots to come. With a capacity of 10 and costs of 4 and 5, a third
    // command of cost 3 no longer fits, though a later one of cost 1 still does.
    int capacity = weapon.capacity;
    for (int slot = 0; slot < CommandSlot::Count; ++slot)
    {
        const bool isUsable = GetPlaceInChain(slot) != CommandSlot::ChainLength - 1;
        CommandItem command = GetItemStorage().FindCommand(GetHeroine().commands[slot]);
        // An equipped command is kept if its slot may be used, the storage still has it and its
        // cost fits what is left.
        if (!isUsable || command.id == 0 || command.cost > capacity)
        {
            // Cleared before a replacement is sought, so the slot stays empty if the `continue`
            // below is taken.
            g_battleStatus.SetEquipCommand(kHeroine, slot, kNothing);
            command = isUsable ? ChooseCommand(slot, defaults.commands[slot]) : CommandItem{};
            if (command.id == 0 || command.cost > capacity || !OpensCommandSlot(weapon, slot))
                continue;
            g_battleStatus.SetEquipCommand(kHeroine, slot, command.id);
        }
        capacity -= command.cost;
    }
}

void EquipCostumes(const DiraviDefaultItemRow& defaults)
{
    ITEMSTORAGE& storage = GetItemStorage();
    for (int slot = 0; slot < HeroineStatus::kCostumeSlots; ++slot)
    {
        // A reference into the battle status, so the assignment below equips the costume at once.
        std::int32_t& worn = GetHeroine().costumes[slot];
        // A costume that the storage knows is kept. For the rest a default is made, without a
        // search through the others she owns.
        if (storage.FindCostume(worn).id != 0)
            continue;
        const CostumeItem made = CreateCostumeItem(defaults.costumes[slot].row, defaults.costumes[slot].level, false);
        worn = storage.AddCostume(made) ? made.id : kNothing;
    }
}

DiraviDefaultItemRow ReadDefaults()
{
    DataTable<DiraviDefaultItemRow> table;
    LoadTableFile("DiraviDefaultItem.dat", table);
    // Returned by value, since the table ends with this function. Without row 0 the caller gets a
    // default-constructed row.
    return table.Find(0) ? *table.Find(0) : DiraviDefaultItemRow{};
}

} // namespace

void StartDiraviChallenge(bool fromMenu)
{
    // When there is no game to take up, the items of whatever was played before are removed, so
    // that none of them is equipped below.
    if (fromMenu && !Resume())
        GetItemStorage().Clear();
    UnequipOthers();
    LoadDiraviWazaGroups();

    const DiraviDefaultItemRow defaults = ReadDefaults();
    EquipCommands(EquipWeapon(defaults.weapon), defaults);
    EquipCostumes(defaults);
    // The status is recalculated once the equipment is settled and before the save, so the slot
    // holds values that match it.
    g_battleStatus.RecalcAllHeroines();
    GetGameManager().SaveSlot(SaveSlot::Session);
}
