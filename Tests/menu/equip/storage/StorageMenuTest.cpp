/*
 * Drives the storage menu through its real tiles and buttons and compares the inventory with the
 * storage after each move. Open builds the menu, List reads the ids that the grid shows on its
 * current side, and m_stored gives direct access to what has been put away. Screen clicks switch
 * the side, the kind of item or the order, and need frames afterwards where windows have to
 * change. The last test presses at random and checks that the set of items never changes.
 */
#include "menu/equip/storage/StorageMenu.h"

#include "menu/equip/costume/WardrobeFixture.h"
#include "menu/equip/storage/StorageWindows.h"

#include <set>

namespace
{

class StorageMenu : public WardrobeFixture
{
protected:
    static CStorageMenu& Open() { return WardrobeFixture::Open<CStorageMenu>(MenuType::Storage); }

    static std::vector<int> List(const CStorageMenu& menu)
    {
        std::vector<int> ids;
        for (const ItemListEntry& entry : menu.GetGrid()->GetEntries())
            ids.push_back(entry.id);
        return ids;
    }

    // Brings the stored weapons to 100, the number at which the storage takes no more. Weapons
    // already there are counted, so it can be called at any point of a test.
    void FillStoredWeapons()
    {
        while (m_stored.ListWeapons().size() < 100)
            m_stored.AddWeapon(CreateWeaponItem(0, 1, false));
    }

    CStorageData& m_stored = GetStorageData();
};

TEST_F(StorageMenu, AnItemGoesAndComesBackWhileTheDetailFollowsTheTile)
{
    const int first = AddWeapon(), second = AddWeapon();
    const CStorageMenu& menu = Open();
    // The pressed item leaves the grid and the next one moves up to tile 0. The detail therefore
    // shows the second weapon, and -1 once the grid is empty.
    Press(menu.GetGrid()->GetButton(0));
    EXPECT_EQ(m_stored.FindWeapon(first).id, first);
    EXPECT_EQ(menu.GetDetailItem(), second);
    Press(menu.GetGrid()->GetButton(0));
    EXPECT_EQ(menu.GetDetailItem(), -1);

    // This click turns the grid to the storage side, where the same press takes an item back.
    Play("0 click <1090 84>", 30);
    EXPECT_EQ(List(menu), (std::vector{first, second}));
    Press(menu.GetGrid()->GetButton(1));
    EXPECT_EQ(m_items.FindWeapon(second).id, second);
    EXPECT_EQ(List(menu), std::vector{first});
}

TEST_F(StorageMenu, NeitherEquippedItemsMoveNorAnyIntoAFullPlace)
{
    const int held = m_party.heroines[0].weapon = AddWeapon();
    const int spare = AddWeapon();
    const CStorageMenu& menu = Open();
    EXPECT_FALSE(menu.GetGrid()->GetButton(0)->m_bEnabled);
    // The equipped weapon is selected directly, past its disabled button, and must still be in the
    // list at the end.
    menu.GetGrid()->SelectItem(0);
    FillStoredWeapons();
    Press(menu.GetGrid()->GetButton(1));
    EXPECT_EQ(List(menu), (std::vector{held, spare}));
    EXPECT_EQ(m_stored.ListWeapons().size(), 100u);
}

TEST_F(StorageMenu, ASecondPressTurnsTheOrderRound)
{
    const int middle = AddCostume(kJacket, 5), high = AddCostume(kJacket, 9), low = AddCostume(kJacket, 2);
    const CStorageMenu& menu = Open();
    Play("0 click <1220 110>", 30);
    // Before any press the costumes stand in the order in which they were added.
    EXPECT_EQ(List(menu), (std::vector{middle, high, low}));
    Play("0 click <130 52>");
    EXPECT_EQ(List(menu), (std::vector{low, middle, high}));
    Play("0 click <130 52>");
    EXPECT_EQ(List(menu), (std::vector{high, middle, low}));
}

TEST_F(StorageMenu, ItEndsWhenItsWindowsHaveClosed)
{
    AddWeapon();
    Focus(Open().GetGrid()->GetButton(0));
    CMenuManager::GetInstance().CloseAll();
    Wait(30);
    EXPECT_FALSE(GetMenuObject(MenuType::Storage));
}

// The inventory is full of costumes and the storage of weapons, so both refusals come again and again.
TEST_F(StorageMenu, RandomPressesLoseAndDoubleNothing)
{
    while (m_items.GetCostumeCount() < CItemShelf<CostumeItem>::kCapacity)
        AddCostume(m_random() % 160);
    FillStoredWeapons();
    for (int i = 0; i < 20; ++i)
    {
        AddWeapon(i % 8);
        AddCommand(i);
        m_stored.AddCostume(CreateCostumeItem(i, 1, false));
    }
    const int held = m_party.heroines[0].weapon = AddWeapon();
    // Taken after the last item was created, since each step compares against it. A lost id and a
    // doubled one both make the lists differ.
    const std::vector<int> ids = ListAllIds();

    Open();
    // Gathers the different totals of stored costumes and techniques. More than five of them prove
    // that the presses really moved things, without which the checks in the loop would pass idly.
    std::set<std::size_t> storedCounts;
    for (int step = 0; step < 1000; ++step)
    {
        PressAnything(MenuType::Storage);
        Wait(1);
        ASSERT_EQ(ListAllIds(), ids) << step;
        ASSERT_LE(m_stored.ListWeapons().size(), 100u);
        storedCounts.insert(m_stored.ListCostumes().size() + m_stored.ListCommands().size());
    }
    EXPECT_GT(storedCounts.size(), 5u);
    EXPECT_EQ(m_items.FindWeapon(held).id, held);
}

} // namespace
