/*
 * Checks the costume menu from choosing a card to wearing, boosting and buying slots. The menu
 * moves between an overview of cards, a change list for one slot and a power-up list, and the
 * helpers press their buttons and wait until the next window is ready. Results are read from the
 * party and storage that the menu writes to, so defence, money and boosts are checked along with
 * the screen. The last test presses at random and compares quantities that no action may alter.
 */
#include "menu/equip/costume/CostumeMenu.h"

#include "menu/common/popup/PopupEffectManager.h"
#include "menu/equip/costume/CostumeChangeWindow.h"
#include "menu/equip/costume/CostumeEquipSet.h"
#include "menu/equip/costume/CostumeInfoWindow.h"
#include "menu/equip/costume/CostumePowerupWindow.h"
#include "menu/equip/costume/CostumeWindow.h"
#include "menu/equip/costume/WardrobeFixture.h"
#include "ui/ObjectSlots.h"

#include <array>
#include <set>

namespace
{

using Worn = std::array<std::int32_t, HeroineStatus::kCostumeSlots>;
using enum CostumeScreen::Mode;

class CostumeMenu : public WardrobeFixture
{
protected:
    static CCostumeMenu& Open() { return WardrobeFixture::Open<CCostumeMenu>(MenuType::Costume); }

    // Opens the change list by pressing the slot's card in the overview. The list exists only
    // after the wait, and the returned reference belongs to the change window, so it should be
    // used while that window is open.
    static const CItemWindow& OpenSlot(CCostumeMenu& menu, int slot)
    {
        Press(menu.GetOverview()->FindCard(slot));
        Wait(20);
        return *menu.GetChangeWindow()->GetList();
    }

    static void Wear(CCostumeMenu& menu, int slot, int item)
    {
        Press(FindTile(OpenSlot(menu, slot), item));
        Wait(10);
    }

    // Presses the costume in the power-up list, answers, and taps the result away.
    static void Buy(CCostumeMenu& menu, int item, bool isYes = true)
    {
        Press(FindTile(*menu.GetPowerupWindow()->GetList(), item));
        Wait(20);
        // Left moves the choice to yes before Enter confirms; Escape declines. The long wait lets
        // the result appear before its popup is released.
        Play(isYes ? "0 tap Left; +3 tap Enter" : "0 tap Escape", 60);
        CPopupEffectManager::GetInstance().ReleaseAll();
        Wait(3);
    }

    // Refers to heroine 0's real slots: assigning to it dresses her at once, without the menu.
    Worn& m_worn = m_party.heroines[0].costumes;
};

TEST_F(CostumeMenu, ACostumeTakesOffWhatCoversItsParts)
{
    const int jacket = AddCostume(kJacket), trousers = AddCostume(kTrousers), dress = AddCostume(kOnePiece);
    const int hat = AddCostume(kHat), otherHat = AddCostume(kHat + 1), scarf = AddCostume(kScarf);
    // A dress covers upper and lower body, so putting it into slot 1 also removes the jacket from
    // slot 0, and a jacket in slot 0 removes the dress from slot 1. Hats exclude each other in any
    // accessory slot, and the same hat just moves from slot 2 to 3. Emptying slot 0 or 1 takes off
    // a dress held by the other one.
    const struct
    {
        Worn before;
        int slot;
        int item;
        Worn after;
    } cases[] = {
        {{jacket, trousers, hat, -1, -1}, 1, dress, {-1, dress, hat, -1, -1}},
        {{-1, dress, -1, -1, -1}, 0, jacket, {jacket, -1, -1, -1, -1}},
        {{-1, -1, hat, scarf, -1}, 4, otherHat, {-1, -1, -1, scarf, otherHat}},
        {{-1, -1, hat, -1, -1}, 3, hat, {-1, -1, -1, hat, -1}},
        {{jacket, trousers, -1, -1, -1}, 0, -1, {-1, trousers, -1, -1, -1}},
        {{dress, -1, hat, -1, -1}, 1, -1, {-1, -1, hat, -1, -1}},
        {{-1, dress, hat, -1, -1}, 0, -1, {-1, -1, hat, -1, -1}},
    };
    for (const auto& [before, slot, item, after] : cases)
    {
        m_worn = before;
        CCostumeEquipSet set(0);
        set.SetSlot(slot, item);
        // SetSlot works on the set's own copy; the party stays as it was until Store writes all
        // slots back.
        EXPECT_EQ(m_worn, before);
        set.Store();
        EXPECT_EQ(m_worn, after);
    }
}

TEST_F(CostumeMenu, AccessoryCardsComeWithLevels10And20)
{
    // The pairs give the last card that exists: slot 2 at level 9, slot 3 from 10, slot 4 from 20.
    // At level 99 there is still no slot 5.
    for (const auto& [level, lastSlot] : {std::pair{9, 2}, {10, 3}, {20, 4}, {99, 4}})
    {
        m_party.heroines[0].level = level;
        const CCostumeWindow& overview = *Open().GetOverview();
        EXPECT_TRUE(overview.FindCard(lastSlot)) << level;
        EXPECT_FALSE(overview.FindCard(lastSlot + 1)) << level;
    }
}

TEST_F(CostumeMenu, AOnePieceIsWornOnBothCardsAndCountsOnce)
{
    const int dress = AddCostume(kOnePiece, 1, 17);
    CCostumeMenu& menu = Open();
    EXPECT_TRUE(menu.GetOverview()->FindCard(1)->HasNewMark());
    // The dress fits the cards of slots 0 and 1, so an accessory card has nothing new to announce.
    EXPECT_FALSE(menu.GetOverview()->FindCard(2)->HasNewMark());
    Wear(menu, 1, dress);
    ASSERT_EQ(menu.GetMode(), Overview);
    EXPECT_EQ(menu.GetOverview()->FindCard(0)->GetItemNo(), dress);
    EXPECT_EQ(menu.GetOverview()->FindCard(1)->GetItemNo(), dress);
    EXPECT_FALSE(menu.GetOverview()->FindCard(1)->HasNewMark());
    // Both cards show the dress, yet its toughness of 17 must count once and not as 34.
    EXPECT_EQ(m_party.heroines[0].defenceBonus, 17);
    EXPECT_EQ(g_focus.Get(), menu.GetOverview()->FindCard(1));

    const CItemWindow& list = OpenSlot(menu, 0); // the other card takes it off, too
    EXPECT_EQ(list.GetItemNo(list.GetBody()->GetCursor()), dress);
    // Button 0 is the entry for nothing, so pressing it takes the dress off both cards.
    Press(list.GetBody()->GetButton(0));
    Wait(10);
    EXPECT_EQ(m_worn, (Worn{-1, -1, -1, -1, -1}));
}

TEST_F(CostumeMenu, ThePreviewShowsTheDifference)
{
    m_worn = {AddCostume(kJacket, 1, 10), AddCostume(kTrousers, 1, 7), -1, -1, -1};
    const int dress = AddCostume(kOnePiece, 1, 20);
    CCostumeMenu& menu = Open();
    const CItemWindow& list = OpenSlot(menu, 0);
    const auto& change = menu.GetChangeWindow()->GetTotals()->GetChange();
    Focus(FindTile(list, dress));
    // The dress would replace the jacket and the trousers: 20 - (10 + 7) = 3. The entry for
    // nothing empties slot 0 alone and costs the jacket's 10.
    EXPECT_EQ(change.value().toughness, 3);
    Focus(list.GetBody()->GetButton(0));
    EXPECT_EQ(change.value().toughness, -10);
    GetSystemCommand().ClearFocus();
    // Without a focused tile there is nothing to compare, so the change is empty and not zero.
    EXPECT_FALSE(change);
}

TEST_F(CostumeMenu, TooHighALevelIsRefusedAndTheListStays)
{
    // A costume of level 2, one above the heroine's own level.
    const int jacket = AddCostume(kJacket, 2);
    CCostumeMenu& menu = Open();
    Wear(menu, 0, jacket);
    EXPECT_EQ(m_worn[0], -1);
    EXPECT_EQ(menu.GetMode(), Change);
    // Escape goes back one step, from the list to the overview, and does not close the menu.
    Play("0 tap Escape");
    EXPECT_EQ(g_currentMenuType, MenuType::Costume);
    EXPECT_EQ(menu.GetMode(), Overview);
}

TEST_F(CostumeMenu, ItStaysWithTheChosenHeroineAcrossAChange)
{
    const int jacket = AddCostume(kJacket);
    CCostumeMenu& menu = Open();
    // Switches to heroine 1. Wearing a costume rebuilds the screen's state, which must not fall
    // back to heroine 0.
    Play("0 tap C");
    Wear(menu, 0, jacket);
    EXPECT_EQ(m_party.heroines[1].costumes[0], jacket);
    EXPECT_EQ(m_worn[0], -1);
    EXPECT_EQ(menu.GetCharNo(), 1);
    EXPECT_EQ(g_characterBar->GetSelected(), 1);
}

TEST_F(CostumeMenu, TheLastBoostRaisesWhatSheWearsAndEndsTheScreen)
{
    const int jacket = m_worn[0] = AddCostume(kJacket);
    CCostumeMenu& menu = Open();
    // With no boost in stock the power-up list refuses to open.
    menu.EnterPowerupMode(BoostKind::CostumeValues);
    EXPECT_EQ(menu.GetMode(), Overview);

    m_party.heroines[3].libidoBoosts = 1;
    menu.EnterPowerupMode(BoostKind::CostumeValues);
    Wait(20);
    // Declining must use up no boost and leave the list open for the next choice.
    Buy(menu, jacket, false);
    ASSERT_EQ(menu.GetMode(), Powerup);
    EXPECT_EQ(m_party.heroines[3].libidoBoosts, 1);

    Buy(menu, jacket);
    EXPECT_EQ(m_party.heroines[3].libidoBoosts, 0);
    // One boost raises the toughness from 10 to 11. The jacket is worn, so the defence bonus has
    // to follow at once, without dressing her again.
    EXPECT_EQ(m_items.FindCostume(jacket).toughness, 11);
    EXPECT_EQ(m_party.heroines[0].defenceBonus, 11);
    // The stock is now empty, which ends the power-up list.
    EXPECT_EQ(menu.GetMode(), Overview);
}

TEST_F(CostumeMenu, BuyingSlotsGoesOnWhileAnyMoneyIsLeft)
{
    const int jacket = AddCostume(kJacket);
    // Enough for one slot with 1 left over. That remainder keeps the list open, although it is too
    // little for a further slot.
    m_party.money = m_items.GetCostumeSlotCost(jacket) + 1;
    CCostumeMenu& menu = Open();
    menu.EnterPowerupMode(BoostKind::CostumeSlot);
    Wait(20);
    Buy(menu, jacket);
    EXPECT_EQ(m_party.money, 1);
    ASSERT_EQ(menu.GetMode(), Powerup);
    Press(FindTile(*menu.GetPowerupWindow()->GetList(), jacket));
    // A slot that can't be paid for brings up no question, so nothing can be confirmed by mistake.
    EXPECT_FALSE(g_checkWindow);
    EXPECT_EQ(m_party.money, 1);
}

TEST_F(CostumeMenu, RandomPressesLoseAndDoubleNothing)
{
    // The second jacket has level 50, so that refusals for level occur among the random presses as
    // well.
    for (const int row : {kJacket, kJacket + 1, kTrousers, kOnePiece, kOnePiece + 1, kHat, kHat + 1, kScarf})
        AddCostume(row, row == kJacket + 1 ? 50 : 1);
    m_party.heroines[0].level = 20;
    m_party.heroines[3].libidoBoosts = m_party.heroines[4].libidoBoosts = 6;
    m_party.money = 100'000;

    // What all costumes' closed slots would cost falls by what is paid, and every boost is in stock or in a slot.
    const auto measure = [&] {
        std::int64_t owed = 0;
        int boosts = m_party.heroines[3].libidoBoosts + m_party.heroines[4].libidoBoosts;
        // Prices are found by opening slots one after another until the cost is negative. This
        // happens on a copy, so that measuring opens nothing in the real storage.
        ITEMSTORAGE copy = m_items;
        for (const ItemRecord& item : ListAllItems())
        {
            boosts += std::ranges::count_if(item.slots, [](int slot) { return slot > PowerupSlot::Empty; });
            for (int cost; (cost = copy.GetCostumeSlotCost(item.id)) >= 0; copy.OpenCostumeSlot(item.id))
                owed += cost;
        }
        // Paying a price lowers money and the sum owed by the same amount, so their difference
        // stays equal. A boost that is used leaves the stock and fills a slot, which keeps the
        // count.
        return std::tuple(ListAllIds(), m_party.money - owed, boosts);
    };
    const auto atFirst = measure();

    CCostumeMenu& menu = Open();
    std::set<Worn> outfits;
    for (int step = 0; step < 2000; ++step)
    {
        // While a question is open it is answered first, with yes in three of four cases;
        // otherwise one step in eight goes back.
        if (g_checkWindow)
            Play(m_random() % 4 ? "0 tap Left; +2 tap Enter" : "0 tap Escape", 1);
        else if (m_random() % 8 == 0)
            menu.StepBack();
        else
            PressAnything(MenuType::Costume);
        Wait(1 + m_random() % 3);
        CPopupEffectManager::GetInstance().ReleaseAll();

        ASSERT_EQ(measure(), atFirst) << step;
        ASSERT_GE(m_party.money, 0);
        std::set<int> worn;
        for (const HeroineStatus& status : m_party.heroines)
        {
            int covered = 0;
            for (const int id : status.costumes)
            {
                // The insertion fails if an id was seen before, in another slot or on another
                // heroine: no costume may be worn twice.
                ASSERT_TRUE(id < 0 || worn.insert(id).second) << step;
                // Collects the body parts covered so far; two costumes of one heroine may not
                // share any of them.
                ASSERT_FALSE(covered & GetBodyParts(id)) << step;
                covered |= GetBodyParts(id);
            }
        }
        outfits.insert(m_worn);
    }
    // These three checks make sure that the random presses did change outfits, spend money and use
    // boosts.
    EXPECT_GT(outfits.size(), 5u);
    EXPECT_LT(m_party.money, 100'000);
    EXPECT_LT(m_party.heroines[3].libidoBoosts, 6);
}

} // namespace
