/*
 * Creates weapons, commands and costumes from table rows, puts them into the inventory or the
 * warehouse and checks what lookup, equipping, upgrades, selling, moving and saving make of them.
 * Items are values with a running id: tests keep the id and ask the storage again after a change,
 * since their own copy stays as it was. An item of id 0 stands for none, and failed lookups and
 * creations return it. Storage, party and game mode are global, so the fixture resets them before
 * each test.
 */
#include "state/SampleGame.h"

#include "engine/platform/File.h"
#include "game/BattleStatus.h"
#include "game/ItemAccess.h"
#include "game/ItemCreation.h"
#include "game/ItemStorage.h"
#include "game/StorageData.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"

#include <gtest/gtest.h>

namespace
{

class Items : public testing::Test
{
protected:
    Items()
    {
        g_gameMode = GameMode::Story;
        g_persistentTables.Reset();
        storage.Clear();
        party.Initialize(false);
    }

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

    SampleGame game;
    ITEMSTORAGE& storage = GetItemStorage();
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
};

constexpr int GroundCommand = 0;  // anybody's
constexpr int AirCommand = 8;     // anybody's
constexpr int SorihaSingle = 14;  // hers, slot 6
constexpr int MiruseSingle = 20;  // hers, slot 6

} // namespace

TEST_F(Items, AreMadeFromTheirRowsAndGrowWithTheLevel)
{
    // Level 51 adds half to the capacity of the row: 32 + 16 = 48. The second slot is open and
    // empty, the third still closed.
    const WeaponItem weapon = CreateWeaponItem(2, 51, true); // capacity 32
    EXPECT_EQ(weapon.id, 1);
    EXPECT_EQ(weapon.level, 51);
    EXPECT_EQ(weapon.capacity, 48);
    EXPECT_EQ(weapon.slots[1], PowerupSlot::Empty);
    EXPECT_EQ(weapon.slots[2], PowerupSlot::Closed);
    EXPECT_EQ(weapon.effects[0].id, 14);
    EXPECT_EQ(weapon.effects[0].level, 1);
    EXPECT_EQ(CreateCostumeItem(0, 1, false).id, 2);
    EXPECT_EQ(CreateWeaponItem(66, 1, true).id, 0);
    EXPECT_EQ(CreateCommandItem(-1, 1, true).id, 0);
}

TEST_F(Items, GoToTheirOwners)
{
    AddWeapon(18);
    AddCommand(MiruseSingle);
    AddCommand(GroundCommand);
    EXPECT_EQ(storage.GetWeaponCount(0), 0);
    EXPECT_EQ(storage.GetWeaponCount(1), 1);
    EXPECT_EQ(storage.GetCommandCount(1), 1);
    EXPECT_EQ(storage.GetSharedCommandCount(), 1);
    EXPECT_FALSE(storage.AddWeapon({}));

    // Tables follow the game mode at the moment of the call, so the mode must be set before an
    // item is created or its row looked up.
    g_gameMode = GameMode::Diravi; // one heroine, rows of its own
    EXPECT_EQ(GetWeaponData(0)->name, "ひろった剣");
    EXPECT_EQ(GetCommandData(GetCommandTableSize() - 1)->name, "白い一閃");
    AddWeapon(3);
    EXPECT_EQ(storage.GetWeaponCount(0), 1);
}

TEST_F(Items, AListIsFullAtItsLastPlace)
{
    CostumeItem costume = CreateCostumeItem(0, 1, true);
    for (int i = 0; i < 999; ++i, ++costume.id)
        ASSERT_TRUE(storage.AddCostume(costume));
    EXPECT_FALSE(storage.AddCostume(costume));
    EXPECT_EQ(storage.GetCostumeCount(), 999);
}

// Removing does not keep the order: with first, second and third in places 0 to 2, third moves to
// place 0 and second stays at 1.
TEST_F(Items, TheLastOneFillsTheGap)
{
    const int first = AddWeapon(0).id;
    const int second = AddWeapon(1).id;
    const int third = AddWeapon(2).id;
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
    const int ids[] = {AddWeapon(0).id, AddWeapon(18).id, 12345};
    AddWeapon(1);
    EXPECT_EQ(storage.RemoveWeapons(ids), 20 + g_gameTables.weapons.Find(18)->drawing.conversionValue);
    EXPECT_EQ(storage.GetWeaponCount(0), 1);
    EXPECT_EQ(storage.GetWeaponCount(1), 0);
    EXPECT_EQ(storage.RemoveCostumes({}), 0);
}

TEST_F(Items, ASlotListsWhatFitsIt)
{
    AddCommand(GroundCommand);
    AddCommand(AirCommand);
    AddCommand(SorihaSingle);
    AddCommand(MiruseSingle);
    // Slot 6 exists for both heroines, yet each list holds only her own command. Slot 20 stays
    // empty because none of the four commands fits it.
    const auto rows = [this](int heroine, int slot) {
        std::vector<int> found;
        for (const CommandItem& item : storage.ListCommands(heroine, slot))
            found.push_back(item.row);
        return found;
    };
    EXPECT_EQ(rows(0, 4), std::vector{GroundCommand});
    EXPECT_EQ(rows(0, 12), std::vector{AirCommand});
    EXPECT_EQ(rows(0, 6), std::vector{SorihaSingle});
    EXPECT_EQ(rows(1, 6), std::vector{MiruseSingle});
    EXPECT_EQ(rows(0, 20), std::vector<int>());
}

TEST_F(Items, EquippingAsksForLevelAndCapacity)
{
    HeroineStatus& soriha = party.heroines[0];
    const WeaponItem weapon = AddWeapon(0); // capacity 20, two ground places, one in the air
    const WeaponItem strong = AddWeapon(1, 10);
    EXPECT_EQ(storage.CanEquipWeapon(strong.id, 0), ITEMSTORAGE::LevelTooLow);
    EXPECT_EQ(storage.CanEquipWeapon(weapon.id, 0), ITEMSTORAGE::CanEquip);
    soriha.weapon = weapon.id;

    const CommandItem heavy = AddCommand(7);    // costs 7
    const CommandItem closing = AddCommand(19); // hers, costs 12
    party.SetEquipCommand(0, 0, heavy.id);
    party.SetEquipCommand(0, 5, heavy.id); // closed, so it costs nothing
    EXPECT_EQ(party.GetEquippedCommandCost(0, weapon.id), 7);
    // 7 + 12 = 19 fits the capacity of 20. With that in place, a second heavy would make 26, but
    // put into slot 0 it replaces itself and the sum stays at 19.
    EXPECT_EQ(storage.CanEquipCommand(closing, 0, 20), ITEMSTORAGE::CanEquip);
    party.SetEquipCommand(0, 20, closing.id);
    EXPECT_EQ(storage.CanEquipCommand(heavy, 0, 1), ITEMSTORAGE::TooExpensive);
    EXPECT_EQ(storage.CanEquipCommand(heavy, 0, 0), ITEMSTORAGE::CanEquip); // takes its own place
    EXPECT_EQ(storage.CanEquipCommand(heavy, 0, 21), ITEMSTORAGE::NoSuchSlot);
    EXPECT_EQ(party.GetWeaponSlotCount(0, true), 2);
    EXPECT_EQ(party.GetWeaponSlotCount(7, true), 6);
}

TEST_F(Items, PowerupSlotsOpenInOrderAndCostMoreEachTime)
{
    const int weapon = AddWeapon(0, 3).id; // one slot open
    const int command = AddCommand(GroundCommand).id;
    const int costume = AddCostume(0).id;
    // Level 3 times 2 squared times 10 gives 120. With six slots open the squared factor is 8, so
    // the price is 3 * 64 * 10 = 1920.
    EXPECT_EQ(storage.GetWeaponSlotCost(weapon), 3 * 2 * 2 * 10);
    EXPECT_EQ(storage.GetCommandSlotCost(command), 400);
    EXPECT_EQ(storage.GetCostumeSlotCost(costume), 40);
    for (int slot = 2; slot <= 6; ++slot)
        ASSERT_TRUE(storage.OpenWeaponSlot(weapon));
    EXPECT_EQ(storage.GetWeaponSlotCost(weapon), 3 * 8 * 8 * 10);
    for (int slot = 7; slot <= 10; ++slot)
        ASSERT_TRUE(storage.OpenWeaponSlot(weapon));
    // Ten slots are the limit. A price of -1 means that nothing can be opened, here as well as for
    // an unknown id.
    EXPECT_EQ(storage.GetWeaponSlotCost(weapon), -1);
    EXPECT_FALSE(storage.OpenWeaponSlot(weapon));
    EXPECT_EQ(storage.GetWeaponSlotCost(999), -1);
}

TEST_F(Items, PowerupsRaiseWhatTheyNameAndAreRefusedWhenNothingCanGrow)
{
    const int weapon = AddWeapon(8).id; // capacity 68, two open slots
    EXPECT_TRUE(storage.InstallWeaponPowerup(4, weapon));
    EXPECT_EQ(storage.FindWeapon(weapon).capacity, 71);
    EXPECT_TRUE(storage.InstallWeaponPowerup(7, weapon));
    // The division drops the rest: 950 / 100 is 9, so 10 becomes 19. The formula for the command
    // below likewise gives 5 + 2 = 7.
    EXPECT_EQ(storage.FindWeapon(weapon).effects[0].level, 19); // 10 + 190 * 5 / 100
    EXPECT_FALSE(storage.InstallWeaponPowerup(7, weapon)); // both open slots are used

    // An effect at its end takes neither slot nor stock.
    const int costume = AddCostume(0).id;
    // FindCostume gives a const reference into the storage itself, so the cast changes the stored
    // costume and not a copy. 20 is as far as this effect goes.
    const_cast<CostumeItem&>(storage.FindCostume(costume)).effects[0].level = 20;
    EXPECT_EQ(storage.InstallCostumePowerup(6, costume), -1);
    EXPECT_EQ(storage.FindCostume(costume).slots[0], PowerupSlot::Empty);
    EXPECT_EQ(storage.InstallCostumePowerup(5, costume), 0);
    EXPECT_EQ(storage.FindCostume(costume).toughness, 5);
    EXPECT_EQ(storage.InstallCostumePowerup(5, costume), -1); // no slot left

    const int command = AddCommand(SorihaSingle).id; // attack 60, cost 6
    storage.OpenCommandSlot(command);
    storage.OpenCommandSlot(command);
    EXPECT_EQ(storage.InstallCommandPowerup(3, command), 0);
    EXPECT_EQ(storage.InstallCommandPowerup(8, command), 0);
    EXPECT_EQ(storage.InstallCommandPowerup(2, command), 0);
    EXPECT_EQ(storage.FindCommand(command).attack, 63);
    EXPECT_EQ(storage.FindCommand(command).cost, 5);
    EXPECT_EQ(storage.FindCommand(command).effects[0].level, 7); // 5 + 45 * 5 / 100
}

TEST_F(Items, NewMarksTellWhereToLook)
{
    const int hat = AddCostume(112).id; // a hat
    AddCommand(GroundCommand);
    // Marks are told apart by type and owner: the hat is new among type 4 but not type 1, and a
    // shared command does not count as one of hers.
    EXPECT_TRUE(storage.HasNewCostumeOfType(0, 4));
    EXPECT_FALSE(storage.HasNewCostumeOfType(0, 1));
    EXPECT_TRUE(storage.HasNewSharedCommand());
    EXPECT_FALSE(storage.HasNewCommandOf(0));
    EXPECT_TRUE(storage.ClearNewFlag(hat));
    EXPECT_FALSE(storage.HasNewCostumeFor(0));
    EXPECT_FALSE(storage.ClearNewFlag(4711));
}

TEST_F(Items, FindsComeFromTheRowsOfTheirLevel)
{
    // Rows without weight must not come up in these draws, nor rows whose range of levels leaves
    // out 5. At level 1000 no row fits and the empty item comes back.
    for (int i = 0; i < 200; ++i)
    {
        const ItemDrawing& weapon = GetWeaponData(CreateRandomWeapon(5).row)->drawing;
        ASSERT_GT(weapon.weight, 0);
        ASSERT_LE(weapon.minLevel, 5);
        ASSERT_GE(weapon.maxLevel, 5);
    }
    EXPECT_EQ(CreateRandomWeapon(1000).id, 0);
    EXPECT_NE(CreateRandomCommand(10).id, 0);
    EXPECT_NE(CreateRandomCostume(10).id, 0);
}

TEST_F(Items, AllArraysComeBackAndTheirIdsAreNotGivenAgain)
{
    AddWeapon(18);
    AddCommand(GroundCommand);
    const int last = AddCostume(3).id;
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    storage.Save(file);
    // The arrays are written whole, filled or not: the last part is 999 costumes of 152 bytes,
    // though only one is held. The size therefore does not depend on what the player owns.
    EXPECT_EQ(bytes.size(), 643356u + 1034964u + 147852u + 151848u);

    storage.Clear();
    party.Initialize(false);
    file.Rewind();
    ASSERT_TRUE(storage.Load(file));
    EXPECT_EQ(storage.GetWeapon(1, 0).row, 18);
    EXPECT_EQ(storage.GetCostume(0).id, last);
    // The counter has to move past the loaded ids; a repeated id would make lookups by id
    // ambiguous.
    EXPECT_GT(CreateCostumeItem(0, 1, true).id, last);

    // One byte short is enough to refuse the whole, and no costume may be left over from the
    // attempt.
    bytes.pop_back();
    CFile cut(bytes);
    storage.Clear();
    EXPECT_FALSE(storage.Load(cut));
    EXPECT_EQ(storage.GetCostumeCount(), 0);
}

TEST_F(Items, TheWarehouseTakesAndGivesBack)
{
    CItemAccess& access = GetItemAccess();
    const int first = AddCostume(0).id;
    const int second = AddCostume(1).id;
    const int third = AddCostume(2).id;
    // The place names where the item is taken from, so this moves out of the inventory into the
    // warehouse.
    for (const int id : {first, second, third})
        ASSERT_TRUE(access.MoveCostume(id, ItemPlace::Inventory));
    EXPECT_EQ(access.GetCostumeCount(ItemPlace::Inventory), 0);
    EXPECT_EQ(access.FindCostume(second, ItemPlace::Inventory).id, 0);
    EXPECT_EQ(access.FindCostume(second, ItemPlace::Either).id, second);

    ASSERT_TRUE(access.MoveCostume(first, ItemPlace::Storage));
    // Unlike the inventory, the warehouse closes the gap in order: second and third both move up
    // by one.
    EXPECT_EQ(access.GetCostume(0, ItemPlace::Storage).id, second);
    EXPECT_EQ(access.GetCostume(1, ItemPlace::Storage).id, third);
    EXPECT_FALSE(access.MoveCostume(first, ItemPlace::Storage)); // no longer there

    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    GetStorageData().Write(file);
    EXPECT_EQ(bytes.size(), 12u + 2 * 152);
    storage.Clear();
    EXPECT_EQ(access.GetCostumeCount(ItemPlace::Storage), 0); // a new game starts with an empty one
    file.Rewind();
    ASSERT_TRUE(GetStorageData().Read(file));
    EXPECT_EQ(access.GetCostume(1, ItemPlace::Storage).id, third);

    // This is the highest byte of the last count, which becomes more than two billion. A refused
    // read must leave what the warehouse held, so there are still 2.
    bytes[11] = 0x7F; // a count beyond all bytes
    file.Rewind();
    EXPECT_FALSE(GetStorageData().Read(file));
    EXPECT_EQ(access.GetCostumeCount(ItemPlace::Storage), 2);
}

TEST_F(Items, AFullPlaceLosesNothing)
{
    CItemAccess& access = GetItemAccess();
    const int mine = AddWeapon(0).id;
    // 100 weapons fill the warehouse. The refused move must leave the weapon where it was.
    for (int i = 0; i < 100; ++i)
        GetStorageData().AddWeapon(CreateWeaponItem(1, 1, true));
    EXPECT_FALSE(access.MoveWeapon(mine, ItemPlace::Inventory));
    EXPECT_EQ(access.FindWeapon(mine, ItemPlace::Inventory).id, mine);
    // Also frees the place that the hammer takes below.
    EXPECT_TRUE(access.MoveWeapon(access.GetWeapon(0, 0, ItemPlace::Storage).id, ItemPlace::Storage));

    // Room by the count that the screens show, but the owner's own array is full.
    for (int i = 0; i < 999; ++i)
        ASSERT_TRUE(storage.AddWeapon(CreateWeaponItem(18, 1, true)));
    const WeaponItem hammer = CreateWeaponItem(18, 1, true);
    GetStorageData().AddWeapon(hammer);
    // Row 18 belongs to heroine 1, whose 999 places are now taken. The move must fail without
    // losing the hammer, which is still found in the warehouse.
    EXPECT_FALSE(access.MoveWeapon(hammer.id, ItemPlace::Storage));
    EXPECT_EQ(access.FindWeapon(hammer.id, ItemPlace::Storage).id, hammer.id);
}
