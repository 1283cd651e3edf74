/*
 * Checks which items a list offers for an action, heroine and slot, what it notes about each
 * entry, and how it is sorted. The first fixture stores three bare costumes with chosen numbers;
 * the second loads the small tables and creates items from their rows. Both go through
 * BuildItemList and then SortItemList, and mostly compare the ids that come out, where -1 is the
 * entry for wearing nothing. Storage, party and game mode are global and are read anew by each
 * build.
 */
#include "menu/equip/ItemList.h"

#include "GameFixture.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"

using CBattleCommon::g_battleStatus;
using testing::ElementsAre;

namespace
{

class ItemListTest : public GameFixture
{
protected:
    ItemListTest()
    {
        // Costumes 7 and 9 share level 5 and differ in toughness, so that sorting by level has a
        // tie to break.
        Add(7, 5, 10);
        Add(8, 2, 30);
        Add(9, 5, 5);
    }

    static void Add(int id, int level, int toughness)
    {
        CostumeItem item{};
        item.id = id;
        item.level = level;
        item.toughness = toughness;
        EXPECT_TRUE(GetItemStorage().AddCostume(item));
    }

    static ItemList Build() { return BuildItemList(ItemType::Costume, ItemAction::Convert, 0, -1); }

    // Takes the list by value, so one built list can be sorted in several ways without one order
    // influencing the next.
    static std::vector<int> Sorted(ItemList list, int order, bool isDescending)
    {
        SortItemList(list, ItemType::Costume, order, isDescending);
        std::vector<int> ids;
        for (const ItemListEntry& entry : list)
            ids.push_back(entry.id);
        return ids;
    }
};

TEST_F(ItemListTest, DescendingReversesTieBreaksAndKeepsNoneFirst)
{
    ItemList list = Build();
    // A default entry has id -1 and stands for no item. It is appended last, so finding it first
    // shows that sorting moved it.
    list.emplace_back();
    // By level, 8 comes first with 2, then the tie 9, 7. Descending gives 7, 9, 8, the exact
    // reverse, so the tie break turns round as well while -1 keeps its place.
    EXPECT_THAT(Sorted(list, 1, false), ElementsAre(-1, 8, 9, 7));
    EXPECT_THAT(Sorted(list, 1, true), ElementsAre(-1, 7, 9, 8));
    EXPECT_THAT(Sorted(list, 2, false), ElementsAre(-1, 9, 7, 8));
    EXPECT_THAT(Sorted(list, 0, true), ElementsAre(-1, 9, 8, 7));
    // Order 6 sorts nothing: the entries stay as built, and -1 remains at the end.
    EXPECT_THAT(Sorted(list, 6, true), ElementsAre(7, 8, 9, -1));
    EXPECT_EQ(GetSortValue(ItemType::Costume, 2, 8), 30);
    // Costumes have no value for order 4, so the result is empty and not zero.
    EXPECT_FALSE(GetSortValue(ItemType::Costume, 4, 8));
}

TEST_F(ItemListTest, WhoLeavesThePartyTakesHerCostumesExceptInTheChallenge)
{
    // Costume 8 is listed and marked as worn elsewhere while heroine 3 is a member. When she
    // leaves it disappears, and in Diravi mode it returns although she is still no member.
    g_battleStatus.heroines[3].costumes[0] = 8;
    g_battleStatus.heroines[3].isMember = 1;
    ASSERT_EQ(Build().size(), 3u);
    EXPECT_TRUE(Build()[1].isEquippedElsewhere);
    g_battleStatus.heroines[3].isMember = 0;
    EXPECT_THAT(Sorted(Build(), 0, false), ElementsAre(7, 9));
    g_gameMode = GameMode::Diravi;
    EXPECT_THAT(Sorted(Build(), 0, false), ElementsAre(7, 8, 9));
}

class PartyItemLists : public GameFixture
{
protected:
    PartyItemLists()
    {
        small::LoadTables();
        g_gameMode = GameMode::Story;
        g_battleStatus.Initialize(false);
        // Removes whatever is in storage after the party's start, so that the lists hold the
        // test's own items alone.
        GetItemStorage().Clear();
        g_battleStatus.heroines[0].isMember = 1;
    }

    // The member pointer picks the shelf, so one helper serves weapons, commands and costumes. The
    // id belongs to the item before it is stored and can be returned afterwards.
    template <class Item>
    static int Add(bool (ITEMSTORAGE::*add)(const Item&), const Item& item)
    {
        EXPECT_TRUE((GetItemStorage().*add)(item));
        return item.id;
    }
    static int Weapon(int row, int level) { return Add(&ITEMSTORAGE::AddWeapon, CreateWeaponItem(row, level, true)); }
    static int Command(int row) { return Add(&ITEMSTORAGE::AddCommand, CreateCommandItem(row, 1, true)); }
    static int Costume(int row) { return Add(&ITEMSTORAGE::AddCostume, CreateCostumeItem(row, 1, true)); }

    static std::vector<int> Ids(ItemType type, ItemAction action, int heroine, int slot, int order = -1)
    {
        ItemList list = BuildItemList(type, action, heroine, slot);
        SortItemList(list, type, order, false);
        std::vector<int> ids;
        for (const ItemListEntry& entry : list)
            ids.push_back(entry.id);
        return ids;
    }
};

TEST_F(PartyItemLists, WeaponsAreHerOwnAndKnowWhyTheyAreRefused)
{
    const int blade = Weapon(small::Blade, 1);
    const int sword = Weapon(small::Sword, 20);
    Weapon(small::Hammer, 1);
    g_battleStatus.heroines[0].weapon = blade;
    // The hammer is left out because it is not hers, whereas the sword of level 20 stays in the
    // list with the reason why she can't take it yet.
    const ItemList list = BuildItemList(ItemType::Weapon, ItemAction::Equip, 0, -1);
    ASSERT_EQ(list.size(), 2u);
    EXPECT_TRUE(list[0].isEquippedHere);
    EXPECT_FALSE(list[1].isEquippedHere);
    EXPECT_EQ(list[1].equipCheck, ITEMSTORAGE::LevelTooLow);
    EXPECT_THAT(Ids(ItemType::Weapon, ItemAction::Equip, 0, -1, 1), ElementsAre(blade, sword));
    EXPECT_THAT(Ids(ItemType::Weapon, ItemAction::Equip, 0, -1, 2), ElementsAre(sword, blade));
    EXPECT_THAT(Ids(ItemType::Weapon, ItemAction::Equip, 0, -1, 4), ElementsAre(sword, blade));
}

TEST_F(PartyItemLists, TechniquesDependOnSlotAndPurpose)
{
    const int finish = Command(small::Finish);
    const int slash = Command(small::Slash);
    const int punch = Command(small::Punch);
    // Lists for a slot begin with -1 to empty it, even if no technique fits, as for slot 7. Lists
    // without a slot, as for Convert and Boost, have no such entry.
    EXPECT_THAT(Ids(ItemType::Command, ItemAction::Equip, 0, 7), ElementsAre(-1));
    EXPECT_THAT(Ids(ItemType::Command, ItemAction::Equip, 0, 6), ElementsAre(-1, slash));
    EXPECT_THAT(Ids(ItemType::Command, ItemAction::Equip, 0, 3), ElementsAre(-1, punch));
    // Punch is missing here because it counts as a shared command, which Convert lists under a
    // type of its own; Boost shows both sorts together.
    EXPECT_THAT(Ids(ItemType::Command, ItemAction::Convert, 0, -1), ElementsAre(finish, slash));
    EXPECT_THAT(Ids(ItemType::Command, ItemAction::Boost, 0, -1, 3), ElementsAre(slash, punch, finish));

    // The sword opens two places of the ground chain.
    HeroineStatus& status = g_battleStatus.heroines[0];
    status.weapon = Weapon(small::Sword, 1);
    for (const int slot : {1, 2})
    {
        // Clears the slots so that punch sits in one place per pass. With the sword, slot 1 is
        // open and slot 2 is not, and only the latter may be reported as inactive.
        status.commands.fill(-1);
        status.commands[slot] = punch;
        const ItemList list = BuildItemList(ItemType::SharedCommand, ItemAction::Convert, 0, -1);
        ASSERT_EQ(list.size(), 1u);
        EXPECT_EQ(list[0].isInInactiveSlot, slot == 2);
    }
}

TEST_F(PartyItemLists, CostumesFitSlotAndWearer)
{
    const int shirt = Costume(small::Shirt);
    const int coat = Costume(small::Coat);
    const int hat = Costume(small::Hat);
    // The coat fits slots 0 and 1, the shirt only the first of them. The hat needs an accessory
    // slot, and slot 5 takes nothing, which leaves -1 alone.
    EXPECT_THAT(Ids(ItemType::Costume, ItemAction::Equip, 0, 0), ElementsAre(-1, shirt, coat));
    EXPECT_THAT(Ids(ItemType::Costume, ItemAction::Equip, 0, 1), ElementsAre(-1, coat));
    EXPECT_THAT(Ids(ItemType::Costume, ItemAction::Equip, 0, 4), ElementsAre(-1, hat));
    EXPECT_THAT(Ids(ItemType::Costume, ItemAction::Equip, 0, 5), ElementsAre(-1));
    EXPECT_THAT(Ids(ItemType::Costume, ItemAction::Boost, 1, -1), ElementsAre(shirt, coat));
}

} // namespace
