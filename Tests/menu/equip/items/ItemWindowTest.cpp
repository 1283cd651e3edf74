/*
 * Exercises the item list window with its sort and type windows, and the white flash, by reading
 * tiles back instead of looking at a picture. A list test adds items to the party first, then
 * calls Open, because the window shows what exists at that moment. Sort goes through the real
 * buttons of the list's sort window, and GetIds reports the order that results. Locks, tints,
 * checks and pixel positions are then compared with worked-out values.
 */
#include "menu/equip/WeaponFixture.h"
#include "menu/equip/items/EquipKit.h"
#include "menu/equip/items/ItemSortWindow.h"
#include "menu/equip/items/ItemTypeWindow.h"
#include "state/InputState.h"
#include "ui/widgets/ScrollBar.h"

#include <memory>
#include <utility>
#include <vector>

using testing::ElementsAre;

namespace
{

class ItemWindowTest : public WeaponFixture
{
protected:
    // The window is registered as an object and not owned by the test, so the reference holds
    // until the window is released or has closed. A slot matters for lists that equip a technique;
    // -1 stands for no slot, or for no item under the cursor.
    CItemWindow& Open(ItemType type, ItemAction action, int slot = -1, int cursorItem = -1)
    {
        const ItemListSetup setup{0, type, action, 8, 4, cursorItem, slot};
        return *RegisterObject(std::make_unique<CItemWindow>(m_owner, setup, 100, 50));
    }

    // Pressing the same button again reverses the order, so the number of calls matters as much as
    // the index.
    static void Sort(const CItemWindow& list, int order) { Press(*list.GetSortWindow()->GetButtons()[order]); }

    static std::vector<int> GetIds(const CItemWindow& list)
    {
        std::vector<int> ids;
        for (const ItemListEntry& entry : list.GetBody()->GetEntries())
            ids.push_back(entry.id);
        return ids;
    }

    CObject& m_owner = *RegisterObject(std::make_unique<CObject>());
};

TEST_F(ItemWindowTest, SortButtonsToggleAndSharedTechniquesOpenInTheSameOrder)
{
    const int dear = AddCommand(small::Punch);
    const int cheap = AddCommand(small::AirPunch);
    CItemWindow& list = Open(ItemType::Command, ItemAction::Boost, -1, dear);
    constexpr int kByCost = 3;

    Sort(list, kByCost);
    EXPECT_THAT(GetIds(list), ElementsAre(cheap, dear));
    EXPECT_EQ(list.GetBody()->GetCursor(), 1) << "it stays on its item";
    Sort(list, kByCost);
    EXPECT_THAT(GetIds(list), ElementsAre(dear, cheap));
    // This third press returns to the ascending order, which the next list has to open with.
    Sort(list, kByCost);

    EXPECT_THAT(GetIds(Open(ItemType::SharedCommand, ItemAction::Convert)), ElementsAre(cheap, dear));
    // Both technique lists share the middle entry, so sorting one of them sorts the other, while
    // the entries beside it stay at 0.
    EXPECT_THAT(m_party.itemSortOrder, ElementsAre(0, kByCost, 0));
}

TEST_F(ItemWindowTest, PowerupOrderPutsMostClosedThenMostEmptySlotsFirst)
{
    // A slot holds 0 while closed and 1 when open but empty; higher values are filled. Of ten
    // slots, the last weapon has nine closed and the others eight each. That tie is broken by the
    // empty ones: {1, 1} has two and {4, 1} has one.
    const int filled = AddWeapon(small::Sword, 1, [](WeaponItem& item) { item.slots = {4, 1}; });
    const int empty = AddWeapon(small::Sword, 1, [](WeaponItem& item) { item.slots = {1, 1}; });
    const int closed = AddWeapon(small::Sword, 1, [](WeaponItem& item) { item.slots = {4}; });
    CItemWindow& list = Open(ItemType::Weapon, ItemAction::Boost);
    Sort(list, 3);
    EXPECT_THAT(GetIds(list), ElementsAre(closed, empty, filled));
}

TEST_F(ItemWindowTest, LocksWhatCannotServeTheAction)
{
    m_party.heroines[0].weapon = AddWeapon(small::Sword);
    m_party.heroines[1].weapon = AddWeapon(small::Hammer);
    const int own = m_party.heroines[0].commands[0] = AddCommand(small::Punch);
    const int resting = m_party.heroines[0].commands[4] = AddCommand(small::Punch); // the sword has two places
    const int others = m_party.heroines[1].commands[0] = AddCommand(small::Punch);
    // With all slots filled there is no room for a boost and no slot left to open, so the lock
    // depends on the action.
    const int full = AddCommand(small::Slash, [](CommandItem& item) { item.slots.fill(3); });
    // The slots still have room here; it is the effect at level 50 that cannot grow further.
    const int grown = AddCommand(small::Slash, [](CommandItem& item) { item.effects[0].level = 50; });

    const struct
    {
        ItemAction action;
        int item;
        int lock;
    } cases[] = {
        {ItemAction::Equip, own, ButtonLock::Equipped},
        {ItemAction::Equip, others, ButtonLock::Equipped},
        {ItemAction::Equip, resting, ButtonLock::None},
        {ItemAction::Boost, own, ButtonLock::None},
        {ItemAction::Boost, full, ButtonLock::NoSlots},
        {ItemAction::BoostEffect, full, ButtonLock::NoSlots},
        {ItemAction::BoostEffect, own, ButtonLock::NothingToBoost},
        {ItemAction::BoostEffect, grown, ButtonLock::NothingToBoost},
        {ItemAction::OpenSlot, full, ButtonLock::SlotsAtMost},
        {ItemAction::OpenSlot, grown, ButtonLock::None},
    };
    for (const auto& test : cases)
    {
        // Equip lists serve slot 1 while the heroine's own technique is in slot 0, so that
        // technique counts as equipped elsewhere and is locked.
        CItemWindow& list = Open(ItemType::Command, test.action, test.action == ItemAction::Equip ? 1 : -1);
        // The pointer difference prints the index of the failing row.
        EXPECT_EQ(GetTile(list, test.item).m_nLock, test.lock) << &test - cases;
        list.Release();
    }
    // Converting is stricter than equipping: a technique in a place that the weapon does not reach
    // is still locked here.
    EXPECT_EQ(GetTile(Open(ItemType::SharedCommand, ItemAction::Convert), resting).m_nLock, ButtonLock::Equipped);
    EXPECT_EQ(GetTile(Open(ItemType::Weapon, ItemAction::Equip), m_party.heroines[0].weapon).m_nLock, ButtonLock::None);
}

TEST_F(ItemWindowTest, TintsExactlyWhatTheInventoryRefuses)
{
    m_party.heroines[0].weapon = AddWeapon(small::Sword);
    for (int slot = 0; slot < 4; ++slot)
        m_party.heroines[0].commands[slot] = AddCommand(small::Punch); // 7 each
    // Only the techniques within the weapon's places are charged. Three places cost 3 * 7 = 21, so
    // a capacity of 20 is refused and 21 is enough; four places cost 28. The last weapon has
    // capacity to spare and is refused for its level 2.
    const auto chain = [this](int places, int capacity, int level) {
        return AddWeapon(small::Sword, level, [=](WeaponItem& item) {
            item.commandSlots = places;
            item.capacity = capacity;
        });
    };
    const std::pair<int, bool> weapons[] = {
        {chain(3, 20, 1), true}, {chain(3, 21, 1), false}, {chain(4, 21, 1), true}, {chain(2, 99, 2), true}};
    const CItemWindow& weaponList = Open(ItemType::Weapon, ItemAction::Equip);
    for (const auto& [id, isRefused] : weapons)
        EXPECT_EQ(GetTile(weaponList, id).m_bTinted, isRefused) << id;

    // The sword reaches two places. Slot 1 is being replaced, so its 7 is given back and only slot
    // 0 still counts: 7 + 13 = 20 fits, 7 + 14 = 21 does not.
    const int fits = AddCommand(small::Punch, [](CommandItem& item) { item.cost = 13; });
    const int tooDear = AddCommand(small::Punch, [](CommandItem& item) { item.cost = 14; });
    const CItemWindow& commandList = Open(ItemType::Command, ItemAction::Equip, 1);
    EXPECT_FALSE(GetTile(commandList, fits).m_bTinted);
    EXPECT_TRUE(GetTile(commandList, tooDear).m_bTinted);
}

TEST_F(ItemWindowTest, ChecksByPressAndDragOutlastSorting)
{
    const int ids[] = {AddWeapon(small::Sword, 3), AddWeapon(small::Sword, 2), AddWeapon(small::Sword, 1)};
    CItemWindow& list = Open(ItemType::Weapon, ItemAction::Convert);
    Play("0 wheel 0");

    // Tiles start 16 pixels inside the window and are 60 apart, so x = 140, 200 and 260 hit the
    // first three. The third is reached after the button was released and must stay unchecked.
    Play("0 move <140 110>; +2 mouse press left; +3 move <200 110>; +3 mouse release left; +3 move <260 110>");
    EXPECT_THAT(list.GetItemNoList(), ElementsAre(ids[0], ids[1]));
    // The checks belong to the items and not to the places, and the result is listed in the order
    // shown. The second tile is still ids[1] after the sort, so the click below clears that one.
    Sort(list, 1);
    EXPECT_THAT(list.GetItemNoList(), ElementsAre(ids[1], ids[0]));
    Play("0 click <200 110>");
    EXPECT_THAT(list.GetItemNoList(), ElementsAre(ids[0]));
}

TEST_F(ItemWindowTest, TilesAndScrollBarFollowTheWindowAndTheCursorIsScrolledIntoView)
{
    int last = 0;
    // Eight tiles to a row make ten full rows and one tile in the eleventh, so the last item lies
    // below the first view.
    for (int i = 0; i < 81; ++i)
        last = AddWeapon(small::Sword);
    CItemWindow& list = Open(ItemType::Weapon, ItemAction::Equip, -1, last);
    list.SetX(300);
    const CItemWindowBody& body = *list.GetBody();
    // Tile 8 opens the second row, which gives both the left margin of 16 and the row height of
    // 77.
    EXPECT_EQ(body.GetButton(8)->GetX(), 316);
    EXPECT_EQ(body.GetButton(8)->GetY(), body.GetY() + 77);
    EXPECT_EQ(g_scrollBar->GetX() + g_scrollBar->m_nWidth, 300 + 8 * 60 + 52);
    EXPECT_FALSE(body.GetButton(81)->m_bEnabled);
    EXPECT_EQ(list.GetItemNo(81), -1);
    EXPECT_FALSE(list.IsEmptyEntry(81));

    list.TakeFocus();
    RunFrames(20);
    ASSERT_EQ(g_focus.Get(), body.GetButton(80));
    // The point lies 20 pixels above the lower edge of the body, so the tile is hit only if the
    // list was scrolled down to it.
    EXPECT_TRUE(g_focus->HitTestPixel(320, body.GetY() + body.m_nHeight - 20));

    // The pointer reads as null once the window is gone, which allows the check after Close.
    const CObjectPointer closed(&list);
    list.Close();
    RunFrames(30);
    EXPECT_FALSE(closed);
    EXPECT_FALSE(g_scrollBar);
}

TEST_F(ItemWindowTest, ThirdTypeButtonIsTheSharedTechniques)
{
    struct Owner final : ItemTypeOwner
    {
        void SetItemType(ItemType type) override { types.push_back(type); }
        std::vector<ItemType> types;
    } owner;
    auto& window = *RegisterObject(std::make_unique<CItemTypeWindow>(owner, 0, ItemType::Weapon));
    for (const auto& button : window.GetButtons())
        Press(*button);
    EXPECT_THAT(owner.types,
                ElementsAre(ItemType::Weapon, ItemType::Command, ItemType::SharedCommand, ItemType::Costume));
    window.SelectType(ItemType::Costume);
    EXPECT_FALSE(window.GetButtons()[0]->m_bSelected);
    EXPECT_TRUE(window.GetButtons()[3]->m_bSelected);
}

TEST(WhiteFlashTest, IsWhiteAtTheFifteenthFrameAndOverAtTheThirtieth)
{
    WhiteFlash flash;
    EXPECT_FALSE(flash.Step());
    flash.Start();
    for (int frame = 1; frame <= 30; ++frame)
    {
        EXPECT_TRUE(flash.IsRunning()) << frame;
        // Step reports the white frame once, halfway through. IsRunning is asked before each step,
        // so the thirtieth step is the one that ends the flash.
        EXPECT_EQ(flash.Step(), frame == 15) << frame;
    }
    EXPECT_FALSE(flash.IsRunning());
}

} // namespace
