/*
 * Checks the menu that turns items into money: checking tiles, the running total, the conversion
 * itself and its effect on the party. Tests store items, open the menu, press tiles to check them
 * and click at <350 510> to convert. What is checked belongs to the current item type and heroine
 * and is dropped when either changes.
 */
#include "menu/equip/convert/AnveltizeMenu.h"

#include "menu/equip/costume/WardrobeFixture.h"
#include "state/FieldRows.h"

#include <cstdint>

namespace
{

class AnveltizeMenu : public WardrobeFixture
{
protected:
    // The most money a party can hold; conversion stops there instead of adding the full value.
    static constexpr int kMostMoney = 999'999'999;

    static CAnveltizeMenu& Open() { return WardrobeFixture::Open<CAnveltizeMenu>(MenuType::Anveltize); }
    int GetWorth(int weapon) const { return m_items.FindWeapon(weapon).conversionValue; }
};

TEST_F(AnveltizeMenu, CheckedItemsBecomeMoneyButNotEquippedOnes)
{
    const int held = m_party.heroines[0].weapon = AddWeapon(0);
    const int first = AddWeapon(1), second = AddWeapon(2), spared = AddWeapon(3);
    // The values are read before the conversion, since the items can't be looked up afterwards.
    const int worth = GetWorth(first) + GetWorth(second);
    m_party.money = 5;
    CAnveltizeMenu& menu = Open();
    // A second press unchecks a tile, so the item pressed twice is spared. The held weapon is
    // pressed as well, but being equipped it never enters the total.
    for (const int id : {held, first, spared, second, spared})
        Press(FindTile(menu.GetList(), id));
    EXPECT_EQ(menu.GetConversionTotal(), worth);

    Play("0 click <350 510>");
    EXPECT_EQ(m_party.money, 5 + worth);
    // The ids come sorted, and the held weapon was created before the spared one.
    EXPECT_EQ(ListAllIds(), (std::vector{held, spared}));
    EXPECT_EQ(menu.GetConversionTotal(), 0);
    EXPECT_EQ(menu.GetList().GetBody()->GetEntries().size(), 2u);
}

// The records of a run tell what was found on its floors.
TEST_F(AnveltizeMenu, ConvertedItemsSetNoRecordInADungeon)
{
    // Places the party in a dungeon, where money found would count towards the run. Converted
    // money must reach the purse but neither the floor's sum nor the totals.
    m_party.fieldMap = FieldMapNo::Random;
    const int weapon = AddWeapon();
    CAnveltizeMenu& menu = Open();
    Press(FindTile(menu.GetList(), weapon));
    Play("0 click <350 510>");
    EXPECT_GT(m_party.money, 0);
    EXPECT_EQ(m_party.dungeonRuns[GameMode::Story].floorMoney, 0);
    EXPECT_EQ(m_party.dungeonTotals[GameMode::Story].GetMoney(), 0);
}

TEST_F(AnveltizeMenu, NothingIsConvertedWhileNothingIsChecked)
{
    const int weapon = AddWeapon();
    CAnveltizeMenu& menu = Open();
    // With nothing checked the convert button refuses the focus, even when the pointer moves onto
    // it from outside.
    Play("0 move <350 500>; 1 move <350 510>");
    EXPECT_FALSE(g_focus);
    Press(FindTile(menu.GetList(), weapon));
    // The pointer already rests at <350 510>, so it goes one pixel further to move at all.
    Play("0 move <351 510>");
    EXPECT_TRUE(g_focus);
}

TEST_F(AnveltizeMenu, AnotherTypeOrHeroineBeginsWithNothingChecked)
{
    const int weapon = AddWeapon();
    const int jacket = AddCostume(kJacket);
    CAnveltizeMenu& menu = Open();
    Press(FindTile(menu.GetList(), weapon));
    menu.SetItemType(ItemType::Costume);
    EXPECT_EQ(menu.GetConversionTotal(), 0);

    Press(FindTile(menu.GetList(), jacket));
    EXPECT_GT(menu.GetConversionTotal(), 0);
    // Changing the heroine empties the list of checked items too, so the click that follows
    // converts nothing and both items remain.
    Play("0 tap C");
    EXPECT_EQ(menu.GetConversionTotal(), 0);
    EXPECT_TRUE(menu.GetList().GetItemNoList().empty());
    Play("0 click <350 510>");
    EXPECT_EQ(ListAllIds().size(), 2u);
}

TEST_F(AnveltizeMenu, MoneyStopsAtItsLimit)
{
    const int weapon = AddWeapon(2);
    // One below the limit, so that any weapon worth more than 1 would exceed it.
    m_party.money = kMostMoney - 1;
    CAnveltizeMenu& menu = Open();
    Press(FindTile(menu.GetList(), weapon));
    menu.SeqCheckAnveltizeExec();
    EXPECT_EQ(m_party.money, kMostMoney);
}

TEST_F(AnveltizeMenu, RandomPressesKeepThePartysWealth)
{
    // Fills the costume shelf completely, so the menu is also tried with its longest list.
    while (m_items.GetCostumeCount() < CItemShelf<CostumeItem>::kCapacity)
        AddCostume(m_random() % 160);
    for (int i = 0; i < 60; ++i)
    {
        AddWeapon(i % 20);
        AddCommand(i % 30);
    }
    // The assignments inside the list equip the items and keep their ids at once: one weapon, one
    // command and one costume, each of which has to survive the random presses.
    const std::vector<int> equipped{m_party.heroines[0].weapon = AddWeapon(0),
                                    m_party.heroines[1].commands[0] = AddCommand(0),
                                    m_party.heroines[1].costumes[0] = m_items.GetCostume(0).id};
    // Money plus the conversion value of all items. A conversion moves value from the second part
    // to the first, so the sum stays the same after any press; 64 bits keep the addition from
    // overflowing.
    const auto measure = [&] {
        std::int64_t wealth = m_party.money;
        for (const ItemRecord& item : ListAllItems())
            wealth += item.conversionValue;
        return wealth;
    };
    const std::int64_t wealth = measure();
    const int money = m_party.money;

    for (int step = 0; step < 1000; ++step)
    {
        // A random press may have left the menu, so it is opened again before the next one.
        if (g_currentMenuType != MenuType::Anveltize)
            CMenuManager::GetInstance().SwitchMenu(MenuType::Anveltize, -1);
        PressAnything(MenuType::Anveltize);
        Wait(1);
        ASSERT_EQ(measure(), wealth) << step;
    }
    // Without this the test would also pass if the presses had never converted anything.
    EXPECT_GT(m_party.money, money);
    for (const int id : equipped)
        EXPECT_EQ(std::ranges::count(ListAllIds(), id), 1);
}

} // namespace
