/*
 * Tests how the gains of a won battle reach the party, and how drops are rolled. Show stores the
 * items at once, while experience, libido and trust are counted up over the following frames,
 * pausing for levels, notices and help pages. Skipping, finishing or releasing has to hand over
 * whatever is left, exactly once and to the right game. The later tests leave the display aside
 * and check BoostDropRates and RollDrops, which work on the leader's values and the shared item
 * storage.
 */
#include "battle/rule/BattleRewards.h"
#include "menu/common/HelpInfoWindow.h"
#include "reward/Drops.h"
#include "reward/RewardFixture.h"

#include "game/party/ItemCreation.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace
{

// Levels end at 10, 40, 90 and 160, trust levels at 100 and 250.
const BattleGains kGains{.expLeader = 100, .expPartner = 40, .libido = 3500, .trust = 130, .items = {}};

// The rewards are signed up globally, so the destructor takes them out again. It runs before that
// of RewardFixture, which releases what is still on show.
class BattleResultTest : public RewardFixture
{
protected:
    BattleResultTest() { SignUpBattleRewards(); }
    ~BattleResultTest() override { SetBattleRewards(nullptr); }

    static void Win(const BattleGains& gains)
    {
        GetBattleRewards().Show(gains);
        Flush();
    }

    // Presses Decide in every frame, because a single press can fall into a stretch that takes no
    // input. After 500 frames it gives up and fails.
    static void TapAway()
    {
        for (int frame = 0; frame < 500 && GetBattleRewards().IsBusy(); ++frame)
            Press();
        EXPECT_FALSE(GetBattleRewards().IsBusy());
    }

    // Adds up the shared shelves and those of each heroine, so an item counts wherever it was put.
    static int CountItems()
    {
        const ITEMSTORAGE& items = GetItemStorage();
        int count = items.GetSharedCommandCount() + items.GetCostumeCount();
        for (int heroine = 0; heroine < kHeroineCount; ++heroine)
            count += items.GetWeaponCount(heroine) + items.GetCommandCount(heroine);
        return count;
    }
};

TEST_F(BattleResultTest, WhatWasWonArrivesOnceHoweverTheResultEnds)
{
    const struct
    {
        const char* name;
        int frames;
        std::function<void()> end;
    } ways[] = {
        {"watched", 600, TapAway},
        {"skipped", 0, TapAway},
        {"left at once", 0, ReleaseRewards},
        {"left within a count", 30, ReleaseRewards},
        {"left in the pause before a level", 70, ReleaseRewards},
        {"left when all is counted", 600, ReleaseRewards},
    };
    BattleGains gains = kGains;
    gains.items.assign(40, {.id = 0, .level = 5});
    for (const auto& way : ways)
    {
        SCOPED_TRACE(way.name);
        StartGame();
        Win(gains);
        // Counted before any frame has run: the items are already stored, and no way of ending may
        // add or lose one.
        const int items = CountItems();
        RunFrames(way.frames);
        way.end();
        RunFrames(300);

        EXPECT_GT(items, 0);
        EXPECT_EQ(CountItems(), items);
        // 100 points pass the level ends at 10, 40 and 90, which makes level 4. The partner's 40
        // reach the second end exactly, and that already counts as level 3.
        EXPECT_EQ(std::pair(m_leader.experience, m_leader.level), std::pair(100, 4));
        // Each level gained adds 60 to the base, so three levels make 1080.
        EXPECT_EQ(m_leader.stats[Stat::Stamina].base, 900 + 3 * 60);
        EXPECT_EQ(std::pair(m_partner.experience, m_partner.level), std::pair(40, 3));
        EXPECT_EQ(m_partner.stats[Stat::Stamina].base, 900 + 2 * 60);
        for (const auto& [heroine, other] : {std::pair(&m_leader, 1), std::pair(&m_partner, 0)})
        {
            // A boost costs 3000 libido: 3500 leaves 500 and one boost.
            EXPECT_EQ(std::pair(heroine->libido, heroine->libidoBoosts), std::pair(500, 1));
            // Trust is kept for each other heroine. The first level takes 100 of the 130 points.
            EXPECT_EQ(std::pair(heroine->trustExperience[other], heroine->trustLevel[other]), std::pair(30, 1));
        }
    }
}

TEST_F(BattleResultTest, NothingReachesTheGameThatFollows)
{
    BattleGains gains = kGains;
    gains.expLeader = 810; // level 10, which is announced
    Win(gains);
    RunFrames(30);
    ReleaseRewards();
    StartGame();
    RunFrames(300);
    // Released in the middle of the count, the rest went to the old game; nothing may trickle into
    // the new one, nor may the notice for level 10 appear.
    EXPECT_EQ(m_leader.experience + m_leader.libido + m_leader.trustExperience[1], 0);
    EXPECT_FALSE(m_popups.HasGetItemRare());
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST_F(BattleResultTest, TheFirstSecondCannotBeSkipped)
{
    Win(kGains);
    for (int frame = 0; frame < 59; ++frame)
        Press();
    // The count itself runs on during the first 59 presses, so a few points may have arrived. The
    // 60th press brings the rest.
    EXPECT_LT(m_leader.experience, 10);
    Press();
    EXPECT_EQ(m_leader.experience, 100);
}

TEST_F(BattleResultTest, ASecondVictoryJoinsTheCount)
{
    Win(kGains);
    RunFrames(30);
    Win(kGains);
    TapAway();
    EXPECT_EQ(m_leader.experience, 200);
    // Two victories make 7000 libido, which is two boosts and 1000 over.
    EXPECT_EQ(std::pair(m_leader.libido, m_leader.libidoBoosts), std::pair(1000, 2));
    // 260 trust less 100 for the first level leaves 160, short of the 250 for the second.
    EXPECT_EQ(m_leader.trustExperience[1], 160);
}

TEST_F(BattleResultTest, ItWaitsForANoticeAndForItsPageOfHelp)
{
    // Three levels now cost one point each, so 50 points reach level 3 with 47 over. Those 47 are
    // held back until both the notice and the help page are closed.
    LoadRows(g_gameTables.trustExperience, "1\n1\n1\n100\n");
    Win({.expLeader = 1, .expPartner = 0, .libido = 0, .trust = 50, .items = {}});
    RunFrames(600);
    EXPECT_EQ(std::pair(m_leader.trustLevel[1], m_leader.trustExperience[1]), std::pair(3, 0));
    ASSERT_TRUE(m_popups.HasGetItemRare());
    Press();
    RunFrames(200);
    ASSERT_TRUE(g_helpWindow);
    EXPECT_EQ(g_helpWindow->GetPage(), 62);
    EXPECT_EQ(m_leader.trustExperience[1], 0);
    Press();
    RunFrames(100);
    EXPECT_EQ(m_leader.trustExperience[1], 47);
}

TEST_F(BattleResultTest, WhoLeavesMeanwhileFindsThePageInTheHelp)
{
    LoadRows(g_gameTables.trustExperience, "1\n1\n1\n100\n");
    for (const int frames : {0, 600}) // 600: the notice is shown
    {
        StartGame();
        // Cleared in each round, or page 62 would still be marked from the round before.
        std::ranges::fill(m_party.helpSeen, 0u);
        Win({.expLeader = 1, .expPartner = 0, .libido = 0, .trust = 50, .items = {}});
        RunFrames(frames);
        // Finish does not wait for the notice: the remaining 47 points arrive at once, and the
        // page is marked without having been opened.
        GetBattleRewards().Finish();
        EXPECT_FALSE(GetBattleRewards().IsBusy());
        EXPECT_EQ(std::pair(m_leader.trustLevel[1], m_leader.trustExperience[1]), std::pair(3, 47));
        EXPECT_TRUE(m_party.IsHelpSeen(62));
        EXPECT_FALSE(m_party.IsHelpSeen(61));
    }
}

TEST_F(BattleResultTest, TheCountEndsAtEveryLimit)
{
    // With the boosts already at their limit of 10, further libido is dropped instead of piling
    // up.
    m_party.heroines[0].libidoBoosts = 10;
    m_party.heroines[1].experience = m_partner.nextExperience; // as an odd save may have it
    Win({.expLeader = 2000000000, .expPartner = 5, .libido = 2000000000, .trust = 2000000000, .items = {}});
    ReleaseRewards();
    EXPECT_EQ(std::pair(m_leader.level, m_leader.experience), std::pair(99, 999999999));
    EXPECT_EQ(m_leader.libido, 0);
    // The partner starts at 10 points, still on level 1, and must take her 5 without getting stuck
    // on the level she is owed.
    EXPECT_EQ(std::pair(m_partner.experience, m_partner.libidoBoosts), std::pair(15, 10));
    EXPECT_EQ(m_leader.trustLevel[1], 2);
}

TEST_F(BattleResultTest, LuckRaisesEachChanceByItsShare)
{
    // The rise is luck divided by 160: at 10 a chance grows by a sixteenth, so 2300 becomes
    // 2443.75 and is rounded down.
    const DropRates rates = BoostDropRates({400, 2300, 1300}, 0); // luck 10
    EXPECT_EQ(rates.weapon, 425);
    EXPECT_EQ(rates.command, 2443);
    EXPECT_EQ(rates.costume, 1381);
}

TEST_F(BattleResultTest, EffectsOfHerWeaponRaiseWhatSheFinds)
{
    constexpr int kLuck = 16;
    constexpr int kFindsWeapons = 121;
    // Clears the weapon's other effects, stores it, equips it by id and recalculates the heroines,
    // since the chance is taken from their calculated values.
    const auto weaponChanceWith = [&](int effect, int value) {
        WeaponItem weapon = CreateWeaponItem(0, 1, false);
        weapon.effects = {};
        weapon.effects[0] = {effect, 0, value, 0};
        GetItemStorage().AddWeapon(weapon);
        m_party.heroines[0].weapon = weapon.id;
        m_party.RecalcAllHeroines();
        return BoostDropRates({400, 2300, 1300}, 0).weapon;
    };
    EXPECT_EQ(weaponChanceWith(0, 0), 425);
    // Luck 20 raises 400 by an eighth.
    EXPECT_EQ(weaponChanceWith(kLuck, 10), 450);
    // The weapon's own 20 percent is applied on top of the luck, giving 510.
    EXPECT_EQ(weaponChanceWith(kFindsWeapons, 20), 425 * 120 / 100);
}

TEST_F(BattleResultTest, OnlyWhatIsStoredCountsAsFound)
{
    Drops drops;
    RollDrops(BoostDropRates({0, 0, 0}, 0), {5, 5}, drops);
    RollDrops({10000, 0, 0}, {1000}, drops); // no weapon is found at that level
    EXPECT_TRUE(drops.IsEmpty());

    // Leaves room for two costumes, so of three rolls at 10000 only two can be stored, and only
    // those two may be listed.
    while (GetItemStorage().GetCostumeCount() < CItemShelf<CostumeItem>::kCapacity - 2)
        GetItemStorage().AddCostume(CreateCostumeItem(small::Shirt, 1, false));
    RollDrops({0, 0, 10000}, {9, 3, 5}, drops);
    ASSERT_EQ(drops.costumes.size(), 2u);
    for (const CostumeItem& item : drops.costumes)
        EXPECT_EQ(GetItemStorage().FindCostume(item.id).id, item.id);
}

} // namespace
