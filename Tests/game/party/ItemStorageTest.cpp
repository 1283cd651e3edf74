/*
 * Follows weapons, commands and costumes from the table row they are made from, through the
 * per-owner arrays of the storage and the warehouse behind GetStorageData(), into save bytes and
 * back. Storage, warehouse, tables and party are shared global state, so the fixture sets up
 * tables, storage and party before a test adds anything. Creation gives an item its id, and later
 * calls find it by that id, since places in the arrays change when something is removed. An item
 * with id 0 stands for "none" throughout. CItemAccess moves items between the two places, and both
 * have to be written and read in the same order when they share a file.
 */
#include "game/SmallTables.h"

#include "Damage.h"
#include "GameFixture.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/StorageData.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <gtest/gtest.h>

#include <climits>
#include <cstddef>
#include <cstring>
#include <optional>

namespace
{

// The rows have to be loaded before a test makes an item, because creation reads them. The mode is
// set back to Story, since some tests switch to Diravi, which has rows of its own.
class Items : public GameFixture
{
protected:
    Items()
    {
        small::LoadTables();
        g_gameMode = GameMode::Story;
        g_persistentTables.Reset();
        storage.Clear();
        party.Initialize(false);
    }

    // Returns a copy taken before the item went into the storage. The id stays good for lookups,
    // but later changes such as a powerup show only in what FindWeapon returns. A refused item
    // fails the test without ending it.
    WeaponItem AddWeapon(int row, int level = 1)
    {
        const WeaponItem item = CreateWeaponItem(row, level, true);
        EXPECT_TRUE(storage.AddWeapon(item));
        return item;
    }

    CommandItem AddCommand(int row)
    {
        const CommandItem item = CreateCommandItem(row, 1, true);
        EXPECT_TRUE(storage.AddCommand(item));
        return item;
    }

    CostumeItem AddCostume(int row)
    {
        const CostumeItem item = CreateCostumeItem(row, 1, true);
        EXPECT_TRUE(storage.AddCostume(item));
        return item;
    }

    // Both references are bound before the constructor's body runs, although they stand below it,
    // so the body can already use them.
    ITEMSTORAGE& storage = GetItemStorage();
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
};

} // namespace

TEST_F(Items, AreMadeFromTheirRowsAndGrowWithTheLevel)
{
    const WeaponItem weapon = CreateWeaponItem(small::Blade, 51, true);
    EXPECT_EQ(weapon.id, 1);
    EXPECT_EQ(weapon.level, 51);
    EXPECT_EQ(weapon.capacity, 90); // 60, and half as much again
    // The capacity gains one percent for each level above the first and is not cut off: level 2
    // gives 60 * 101 / 100 = 60.6, which is expected as 61.
    EXPECT_EQ(CreateWeaponItem(small::Blade, 2, true).capacity, 61);
    EXPECT_EQ(weapon.slots[1], PowerupSlot::Empty);
    EXPECT_EQ(weapon.slots[2], PowerupSlot::Closed);
    EXPECT_EQ(weapon.effects[0].id, 23);
    EXPECT_EQ(weapon.effects[0].level, 10);
    EXPECT_EQ(CreateCostumeItem(small::Shirt, 1, false).id, 3);
    // A row outside the table, above or below, gives an item with id 0 instead of failing.
    EXPECT_EQ(CreateWeaponItem(4, 1, true).id, 0);
    EXPECT_EQ(CreateCommandItem(-1, 1, true).id, 0);
}

TEST_F(Items, GoToTheirOwners)
{
    AddWeapon(small::Hammer);
    AddCommand(small::Smash);
    AddCommand(small::Punch);
    // Hammer and Smash belong to heroine 1, so heroine 0 still has nothing. Punch has no owner and
    // is counted with the shared commands.
    EXPECT_EQ(storage.GetWeaponCount(0), 0);
    EXPECT_EQ(storage.GetWeaponCount(1), 1);
    EXPECT_EQ(storage.GetCommandCount(1), 1);
    EXPECT_EQ(storage.GetSharedCommandCount(), 1);
    // An empty item has id 0 and is refused, because a place holding id 0 counts as free.
    EXPECT_FALSE(storage.AddWeapon({}));

    g_gameMode = GameMode::Diravi; // one heroine, rows of its own
    EXPECT_EQ(GetWeaponData(0)->name, "Found");
    EXPECT_EQ(GetCommandData(GetCommandTableSize() - 1)->name, "Deep");
    AddWeapon(0);
    EXPECT_EQ(storage.GetWeaponCount(0), 1);
}

TEST_F(Items, AListIsFullAtItsLastPlace)
{
    // One item is added again and again with its id raised each time, so that the refusal of
    // number 1000 comes from the full array and not from a repeated id.
    CostumeItem costume = CreateCostumeItem(small::Shirt, 1, true);
    for (int i = 0; i < 999; ++i, ++costume.id)
        ASSERT_TRUE(storage.AddCostume(costume));
    EXPECT_FALSE(storage.AddCostume(costume));
    EXPECT_EQ(storage.GetCostumeCount(), 999);
}

// Removal moves the last item into the free place, so the order is not kept: first, second, third
// becomes third, second. Whoever holds an index across a removal may find another item there; an
// id still finds the right one.
TEST_F(Items, TheLastOneFillsTheGap)
{
    const int first = AddWeapon(small::Sword).id;
    const int second = AddWeapon(small::Blade).id;
    const int third = AddWeapon(small::Sword).id;
    EXPECT_TRUE(storage.RemoveWeapon(first));
    EXPECT_FALSE(storage.RemoveWeapon(first));
    EXPECT_EQ(storage.GetWeapon(0, 0).id, third);
    EXPECT_EQ(storage.GetWeapon(0, 1).id, second);
    EXPECT_EQ(storage.GetWeapon(0, 2).id, 0);
    EXPECT_EQ(storage.FindWeapon(first).id, 0);
    EXPECT_EQ(storage.FindWeapon(-1).id, 0);
}

TEST_F(Items, SellingPaysTheConversionValues)
{
    // The last id belongs to no item. It adds nothing to the sum and does not stop the others from
    // being sold, which gives 20 + 35 = 55 over the arrays of two owners.
    const int ids[] = {AddWeapon(small::Sword).id, AddWeapon(small::Hammer).id, 12345};
    AddWeapon(small::Blade);
    EXPECT_EQ(storage.RemoveWeapons(ids), 20 + 35);
    EXPECT_EQ(storage.GetWeaponCount(0), 1);
    EXPECT_EQ(storage.GetWeaponCount(1), 0);
    EXPECT_EQ(storage.RemoveCostumes({}), 0);
}

TEST_F(Items, ASlotListsWhatFitsIt)
{
    AddCommand(small::Punch);
    AddCommand(small::AirPunch);
    AddCommand(small::Slash);
    AddCommand(small::Smash);
    // Compares rows, because the ids depend on how many items were made before.
    const auto rows = [this](int heroine, int slot) {
        std::vector<int> found;
        for (const CommandItem& item : storage.ListCommands(heroine, slot))
            found.push_back(item.row);
        return found;
    };
    EXPECT_EQ(rows(0, 4), std::vector<int>{small::Punch});
    EXPECT_EQ(rows(0, 12), std::vector<int>{small::AirPunch});
    EXPECT_EQ(rows(0, 6), std::vector<int>{small::Slash});
    EXPECT_EQ(rows(1, 6), std::vector<int>{small::Smash});
    // Slot 20 is the finisher's, as the equipping test uses it, and none of the four commands fits
    // there.
    EXPECT_EQ(rows(0, 20), std::vector<int>());
}

// Traces one load against a capacity of 20. Punch costs 7 in slot 0, and the finisher adds 12 in
// slot 20, which makes 19. A second Punch in slot 1 would make 26 and is refused, while in slot 0
// it replaces itself: 19 - 7 + 7 = 19.
TEST_F(Items, EquippingAsksForLevelAndCapacity)
{
    HeroineStatus& soriha = party.heroines[0];
    const WeaponItem weapon = AddWeapon(small::Sword); // carries 20, opens two places on the ground
    const WeaponItem strong = AddWeapon(small::Blade, 10);
    EXPECT_EQ(storage.CanEquipWeapon(strong.id, 0), ITEMSTORAGE::LevelTooLow);
    EXPECT_EQ(storage.CanEquipWeapon(weapon.id, 0), ITEMSTORAGE::CanEquip);
    soriha.weapon = weapon.id;

    const CommandItem heavy = AddCommand(small::Punch);    // costs 7
    const CommandItem closing = AddCommand(small::Finish); // costs 12
    party.SetEquipCommand(0, 0, heavy.id);
    // SetEquipCommand stores the id without asking whether the slot is open. The cost is therefore
    // summed over open slots, and CanEquipCommand has to be asked beforehand.
    party.SetEquipCommand(0, 5, heavy.id); // closed, so it costs nothing
    EXPECT_EQ(party.GetEquippedCommandCost(0, weapon.id), 7);
    EXPECT_EQ(storage.CanEquipCommand(closing, 0, 20), ITEMSTORAGE::CanEquip);
    party.SetEquipCommand(0, 20, closing.id);
    EXPECT_EQ(storage.CanEquipCommand(heavy, 0, 1), ITEMSTORAGE::TooExpensive);
    EXPECT_EQ(storage.CanEquipCommand(heavy, 0, 0), ITEMSTORAGE::CanEquip); // takes its own place
    EXPECT_EQ(storage.CanEquipCommand(heavy, 0, 21), ITEMSTORAGE::NoSuchSlot);
    EXPECT_EQ(party.GetWeaponSlotCount(0, true), 2);
    EXPECT_EQ(party.GetWeaponSlotCount(7, true), 6);

    // Put away, it has the same load.
    EXPECT_EQ(party.GetEquippedCommandCost(0, weapon.id), 19);
    // The second argument names the place that the item is taken from, so this carries the weapon
    // out of the inventory into the warehouse. The cost has to look in both places, or the
    // equipped weapon would seem to be gone.
    ASSERT_TRUE(GetItemAccess().MoveWeapon(weapon.id, ItemPlace::Inventory));
    EXPECT_EQ(party.GetEquippedCommandCost(0, weapon.id), 19);
}

TEST_F(Items, PowerupSlotsOpenInOrderAndCostMoreEachTime)
{
    const int weapon = AddWeapon(small::Sword, 3).id; // one slot open
    const int command = AddCommand(small::Punch).id;
    const int costume = AddCostume(small::Coat).id;
    // The price is level * factor * factor * 10, here 3 * 2 * 2 * 10 = 120 for the second slot.
    // The factor is not simply the slot's number: for the seventh slot, below, it is 8, which
    // gives 1920.
    EXPECT_EQ(storage.GetWeaponSlotCost(weapon), 3 * 2 * 2 * 10);
    EXPECT_EQ(storage.GetCommandSlotCost(command), 400);
    EXPECT_EQ(storage.GetCostumeSlotCost(costume), 40);
    for (int slot = 2; slot <= 6; ++slot)
        ASSERT_TRUE(storage.OpenWeaponSlot(weapon));
    EXPECT_EQ(storage.GetWeaponSlotCost(weapon), 3 * 8 * 8 * 10);
    for (int slot = 7; slot <= 10; ++slot)
        ASSERT_TRUE(storage.OpenWeaponSlot(weapon));
    // With ten slots open there is no next one, and the price is -1. An unknown id gives the same
    // answer, so a caller has to check for it before taking money.
    EXPECT_EQ(storage.GetWeaponSlotCost(weapon), -1);
    EXPECT_FALSE(storage.OpenWeaponSlot(weapon));
    EXPECT_EQ(storage.GetWeaponSlotCost(999), -1);
}

TEST_F(Items, PowerupsRaiseWhatTheyNameAndAreRefusedWhenNothingCanGrow)
{
    const int weapon = AddWeapon(small::Blade).id; // carries 60, two open slots, effect 10 to 50
    EXPECT_TRUE(storage.InstallWeaponPowerup(4, weapon));
    // The first powerup adds 3 to the capacity of 60 and uses one of the two open slots.
    EXPECT_EQ(storage.FindWeapon(weapon).capacity, 63);
    EXPECT_TRUE(storage.InstallWeaponPowerup(7, weapon));
    EXPECT_EQ(storage.FindWeapon(weapon).effects[0].level, 12); // 10 + 40 * 5 / 100
    EXPECT_FALSE(storage.InstallWeaponPowerup(7, weapon));      // both slots are used

    const int command = AddCommand(small::Slash).id; // attack 60, cost 6, three open slots
    // For commands and costumes 0 means that the powerup was installed and -1 that it was refused,
    // unlike the plain true and false for weapons. The values checked below show that all three
    // took effect.
    EXPECT_EQ(storage.InstallCommandPowerup(3, command), 0);
    EXPECT_EQ(storage.InstallCommandPowerup(8, command), 0);
    EXPECT_EQ(storage.InstallCommandPowerup(2, command), 0);
    EXPECT_EQ(storage.FindCommand(command).attack, 63);
    EXPECT_EQ(storage.FindCommand(command).cost, 5);
    EXPECT_EQ(storage.FindCommand(command).effects[0].level, 12);

    // An effect at its end takes neither slot nor stock.
    const int coat = AddCostume(small::Coat).id;
    EXPECT_EQ(storage.InstallCostumePowerup(6, coat), -1);
    EXPECT_EQ(storage.FindCostume(coat).slots[0], PowerupSlot::Empty);
    EXPECT_EQ(storage.InstallCostumePowerup(5, coat), 0);
    EXPECT_EQ(storage.FindCostume(coat).toughness, 9);
    EXPECT_EQ(storage.InstallCostumePowerup(5, coat), -1);
}

TEST_F(Items, NewMarksTellWhereToLook)
{
    const int hat = AddCostume(small::Hat).id; // hers alone
    AddCommand(small::Punch);
    // A mark is looked up by heroine and by type of costume, so the same hat answers no for
    // another type and for another heroine.
    EXPECT_TRUE(storage.HasNewCostumeOfType(0, 4));
    EXPECT_FALSE(storage.HasNewCostumeOfType(0, 1));
    EXPECT_FALSE(storage.HasNewCostumeOfType(1, 4));
    EXPECT_TRUE(storage.HasNewSharedCommand());
    // A new shared command does not count as new for a single heroine; it has a question of its
    // own.
    EXPECT_FALSE(storage.HasNewCommandOf(0));
    // The id alone is enough to clear a mark, whatever kind of item it belongs to. An unknown id
    // is reported with false.
    EXPECT_TRUE(storage.ClearNewFlag(hat));
    EXPECT_FALSE(storage.HasNewCostumeFor(0));
    EXPECT_FALSE(storage.ClearNewFlag(4711));
}

TEST_F(Items, FindsComeFromTheRowsOfTheirLevel)
{
    // The rows are drawn at random, so one draw proves little. A hundred of them make it likely
    // that a row outside its levels would show up.
    for (int i = 0; i < 100; ++i)
    {
        ASSERT_NE(CreateRandomWeapon(4).row, small::Blade);     // only from level 5 on
        ASSERT_NE(CreateRandomWeapon(50).row, small::Sword);    // only up to 30
        ASSERT_NE(CreateRandomWeapon(50).row, small::Heirloom); // never found
        ASSERT_NE(CreateRandomCostume(50).row, small::LockedHat);
    }
    // No weapon row reaches level 100, and the draw gives an empty item instead of the nearest
    // row.
    EXPECT_EQ(CreateRandomWeapon(100).id, 0);
    EXPECT_NE(CreateRandomCommand(10).id, 0);
}

TEST_F(Items, AllArraysComeBackAndTheirIdsAreNotGivenAgain)
{
    AddWeapon(small::Hammer);
    AddCommand(small::Punch);
    const int last = AddCostume(small::Hat).id;
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    storage.Save(file);
    // The arrays are written whole, however few items they hold. With 999 places each, that is 7 *
    // 999 * 92 for weapons, 7 * 999 * 148 for the heroines' commands, 999 * 148 for the shared
    // ones and 999 * 152 for costumes. Changing a record's size would make existing saves
    // unreadable.
    EXPECT_EQ(bytes.size(), 643356u + 1034964u + 147852u + 151848u);

    storage.Clear();
    party.Initialize(false);
    file.Rewind();
    ASSERT_TRUE(storage.Load(file));
    EXPECT_EQ(storage.GetWeapon(1, 0).row, small::Hammer);
    EXPECT_EQ(storage.GetCostume(0).id, last);
    // Loading has to carry the counter of ids past those it has read, or a new item could share
    // its id with a loaded one.
    EXPECT_GT(CreateCostumeItem(small::Hat, 1, true).id, last);

    // One missing byte is enough to refuse the whole load, and no costume is left behind from it.
    bytes.pop_back();
    CFile cut(bytes);
    storage.Clear();
    EXPECT_FALSE(storage.Load(cut));
    EXPECT_EQ(storage.GetCostumeCount(), 0);
}

// Rows behind the common techniques move along when the common part grows. With 3 common ones then
// and 5 now, row 2 stays, while row 3 becomes 3 + 5 - 3 = 5. Without a stored count 59 is assumed
// for this script, so 58 stays and 59 becomes 5. A negative count changes nothing, and INT_MAX
// stays as it is, since adding 2 would overflow.
TEST_F(Items, SavesFollowATableOfTechniquesThatHasGrown)
{
    const struct
    {
        std::optional<int> common; // how many there were
        int saved;
        int now;
        const char* script = "DiraviMode.bin";
    } cases[] = {
        {3, 2, 2},   {3, 3, 5},
        {5, 5, 5},   {{}, 58, 58},
        {{}, 59, 5}, {{}, 59, 59, "Journey.bin"}, // a story's own table may have been longer
        {-1, 3, 3},  {3, INT_MAX, INT_MAX},
    };
    g_gameMode = GameMode::Diravi; // whose own technique stands behind the five common ones
    for (const auto& [common, saved, now, script] : cases)
    {
        g_stateMap.Clear();
        g_stateMap.m_mapString[key::ScriptFileName] = script;
        if (common)
            g_stateMap.m_mapInt["汎用技データ数"] = *common;
        // This empties the warehouse as well, so place 0 there holds the item of this round when
        // it is checked at the end.
        storage.Clear();
        CommandItem item = CreateCommandItem(small::Punch, 1, true);
        ASSERT_TRUE(storage.AddCommand(item));
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        storage.Save(file);
        const std::int32_t row = saved;
        // The shared commands follow the weapons and the seven heroines' command arrays, so this
        // is the first shared record. Its row is replaced in the saved bytes, as the storage holds
        // an item made from a valid row.
        std::memcpy(&bytes[643356 + 7 * 147852 + offsetof(ItemRecord, row)], &row, sizeof row);
        // The comma expression sets the row first and then passes the item, so the warehouse is
        // given the old row directly.
        GetStorageData().AddCommand((item.row = saved, item));
        GetStorageData().Write(file);
        file.Rewind();
        ASSERT_TRUE(storage.Load(file));
        ASSERT_TRUE(GetStorageData().Read(file));
        EXPECT_EQ(storage.FindCommand(item.id).row, now) << saved;
        EXPECT_EQ(GetStorageData().GetCommand(0).row, now) << saved;
    }
}

// The row decides at loading where a command goes, not the array it was saved in. Punch now names
// character 29, who is heroine 1, and moves to her array; AirPunch still has no owner and closes
// up to shared place 0.
TEST_F(Items, WhatWasEverybodysGoesToTheOwnerThatItHasGot)
{
    const int punch = AddCommand(small::Punch).id;
    const int airPunch = AddCommand(small::AirPunch).id;
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    storage.Save(file);
    file.Rewind();
    LoadRows(g_gameTables.commands, "Punch\t0\t29\t70\t7\t20\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n"
                                    "AirPunch\t8\t-1\t71\t3\t20\t0\t0\t0\t0\t0\t1\t0\t8\t100\t1\t99\n");
    ASSERT_TRUE(storage.Load(file));
    EXPECT_EQ(storage.GetCommand(1, 0).id, punch);
    EXPECT_EQ(storage.GetSharedCommand(0).id, airPunch);
    EXPECT_EQ(storage.GetSharedCommandCount(), 1);
}

// Checks no values: it passes if the calls get through whatever the damaged bytes contain. A
// refused read is a good answer too. What is read goes through equipping, slot prices and
// powerups, because those use the rows and levels of a record.
TEST_F(Items, RecordsOfADamagedSaveCanBeUsed)
{
    AddWeapon(small::Blade);
    AddCostume(small::Shirt);
    GetStorageData().AddWeapon(CreateWeaponItem(small::Sword, 1, true));
    GetStorageData().AddCommand(CreateCommandItem(small::Slash, 1, true));
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    GetStorageData().Write(file);
    ReadDamaged(bytes, [this](std::vector<std::uint8_t> damaged) {
        CFile other(damaged);
        if (!GetStorageData().Read(other))
            return;
        for (const WeaponItem& item : GetStorageData().ListWeapons())
        {
            party.heroines[0].weapon = item.id;
            storage.AddWeapon(item);
            storage.GetWeaponSlotCost(item.id);
            storage.OpenWeaponSlot(item.id);
            storage.InstallWeaponPowerup(7, item.id);
        }
        for (const CommandItem& item : GetStorageData().ListCommands())
        {
            storage.AddCommand(item);
            party.SetEquipCommand(0, 6, item.id);
            storage.ListCommands(0, 6);
        }
        // Empties storage and warehouse, so that the records of one damaged copy do not pile up on
        // those of the next.
        storage.Clear();
    });
}

TEST_F(Items, TheWarehouseTakesAndGivesBack)
{
    CItemAccess& access = GetItemAccess();
    const int first = AddCostume(small::Shirt).id;
    const int second = AddCostume(small::Coat).id;
    const int third = AddCostume(small::Hat).id;
    // The place names the source, so the three leave the inventory.
    for (const int id : {first, second, third})
        ASSERT_TRUE(access.MoveCostume(id, ItemPlace::Inventory));
    EXPECT_EQ(access.GetCostumeCount(ItemPlace::Inventory), 0);
    EXPECT_EQ(access.FindCostume(second, ItemPlace::Inventory).id, 0);
    EXPECT_EQ(access.FindCostume(second, ItemPlace::Either).id, second);

    ASSERT_TRUE(access.MoveCostume(first, ItemPlace::Storage));
    // The warehouse closes the gap and keeps its order: second, third. The storage would have put
    // the last item first.
    EXPECT_EQ(access.GetCostume(0, ItemPlace::Storage).id, second);
    EXPECT_EQ(access.GetCostume(1, ItemPlace::Storage).id, third);
    EXPECT_FALSE(access.MoveCostume(first, ItemPlace::Storage)); // no longer there

    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    GetStorageData().Write(file);
    // Three counts of four bytes come first, then only the records that exist: 12 + 2 * 152 = 316
    // bytes.
    EXPECT_EQ(bytes.size(), 12u + 2 * 152);
    storage.Clear();
    EXPECT_EQ(access.GetCostumeCount(ItemPlace::Storage), 0); // a new game starts with an empty one
    file.Rewind();
    ASSERT_TRUE(GetStorageData().Read(file));
    EXPECT_EQ(access.GetCostume(1, ItemPlace::Storage).id, third);

    // Byte 11 is the highest of the third count, which turns 2 into 0x7F000002. The count has to
    // be checked against the bytes that are left before anything is replaced, so the two costumes
    // read earlier remain.
    bytes[11] = 0x7F; // a count beyond all bytes
    file.Rewind();
    EXPECT_FALSE(GetStorageData().Read(file));
    EXPECT_EQ(access.GetCostumeCount(ItemPlace::Storage), 2);
}

// A move may take the item from its old place only once the new place has accepted it. Both
// directions are tried: a warehouse with its 100 weapons, and heroine 1's array with its 999. In
// both cases the item is still found where it was.
TEST_F(Items, AFullPlaceLosesNothing)
{
    CItemAccess& access = GetItemAccess();
    const int mine = AddWeapon(small::Sword).id;
    for (int i = 0; i < 100; ++i)
        GetStorageData().AddWeapon(CreateWeaponItem(small::Blade, 1, true));
    EXPECT_FALSE(access.MoveWeapon(mine, ItemPlace::Inventory));
    EXPECT_EQ(access.FindWeapon(mine, ItemPlace::Inventory).id, mine);
    // Taking one Blade out leaves 99 in the warehouse, which makes room for the hammer added
    // below.
    EXPECT_TRUE(access.MoveWeapon(access.GetWeapon(0, 0, ItemPlace::Storage).id, ItemPlace::Storage));

    // Room by the count that the screens show, but the owner's own array is full.
    for (int i = 0; i < 999; ++i)
        ASSERT_TRUE(storage.AddWeapon(CreateWeaponItem(small::Hammer, 1, true)));
    const WeaponItem hammer = CreateWeaponItem(small::Hammer, 1, true);
    GetStorageData().AddWeapon(hammer);
    EXPECT_FALSE(access.MoveWeapon(hammer.id, ItemPlace::Storage));
    EXPECT_EQ(access.FindWeapon(hammer.id, ItemPlace::Storage).id, hammer.id);
}
