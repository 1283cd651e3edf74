/*
 * Checks the rules of the party on small tables with round numbers: levels and growth, equipment,
 * gauges, money, hit points, membership, special actions and saves. The tests work on the global
 * battle status, which the fixture sets up anew each time together with the tables, the game mode,
 * the script flags and the item storage. Many of them hand in numbers that are too large, negative
 * or out of range, because the status has to limit these itself. The last tests write the party to
 * a CFile in memory and load it back, whole, cut short or damaged.
 */
#include "game/SmallTables.h"

#include "Damage.h"
#include "GameFixture.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/PartyRoles.h"
#include "state/ControllerState.h"
#include "state/StateMap.h"

#include <gtest/gtest.h>

#include <tuple>

namespace
{

class Party : public GameFixture
{
protected:
    Party()
    {
        // The tables come first, because Initialize takes the heroines' starting values from them,
        // such as the 900 hit points.
        small::LoadTables();
        g_gameMode = GameMode::Story;
        g_stateMap.Clear();
        GetItemStorage().Clear();
        party.Initialize(false);
    }

    // A new item in the inventory, and its id.
    int Have(const WeaponItem& item) { return GetItemStorage().AddWeapon(item) ? item.id : 0; }
    // The result is 0 when the storage does not take the item, so a test can assert on it.
    int Have(const CommandItem& item) { return GetItemStorage().AddCommand(item) ? item.id : 0; }
    int Have(const CostumeItem& item) { return GetItemStorage().AddCostume(item) ? item.id : 0; }

    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    // A reference into the global status, so it shows the new values after Initialize or Load as
    // well.
    HeroineStatus& soriha = party.heroines[0];
};

} // namespace

TEST_F(Party, ANewGameBeginsWithOneHeroineInGoodHealth)
{
    EXPECT_EQ(party.leader, 0);
    EXPECT_EQ(party.partner, -1);
    EXPECT_EQ(GetGameLevel(), 2);
    EXPECT_TRUE(party.IsMember(0));
    EXPECT_FALSE(party.IsMember(1));
    EXPECT_EQ(soriha.hp, 900);
    // hp is the maximum. A current value of -1 means that none is recorded, and she then counts as
    // well.
    EXPECT_EQ(soriha.currentHp, -1);
    EXPECT_EQ(soriha.stats[Stat::Strength].GetValue(), 14);
    EXPECT_EQ(soriha.nextExperience, 10);
    EXPECT_EQ(soriha.weapon, -1);
}

TEST_F(Party, ExperienceRaisesTheLevelAndEachLevelIsWorthItsGrowth)
{
    party.AddExp(0, 89); // levels 1 to 3 end at 10, 40 and 90
    EXPECT_EQ(soriha.level, 3);
    EXPECT_EQ(soriha.levelExperience, 40);
    EXPECT_EQ(soriha.nextExperience, 90);
    // AddExp raises the level, but each call of AddGrowth pays out the growth of one level. Half a
    // point gives 0 the first time and a whole 1 the second; the stamina makes 900 + 60 + 60 =
    // 1020.
    EXPECT_EQ(party.AddGrowth(0), (std::array{60, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(party.AddGrowth(0), (std::array{60, 1, 1, 0, 0, 0, 0}));
    EXPECT_EQ(soriha.hp, 1020);

    // The sum is cut to 999999999. The experience table ends with level 98, so level 99 has no end
    // and its next threshold is the largest int.
    party.AddExp(0, 2000000000);
    EXPECT_EQ(soriha.experience, 999999999);
    EXPECT_EQ(soriha.level, 99);
    EXPECT_EQ(soriha.nextExperience, 2147483647);

    HeroineStatus& miruse = party.heroines[1];
    party.SetHeroineLevel(1, 10, false);
    // Heroines are numbered 0 to 6, so 7 has to be ignored.
    party.SetHeroineLevel(7, 10, false);
    EXPECT_EQ(miruse.level, 10);
    EXPECT_EQ(miruse.hp, 900 + 9 * 60);
    // Experience is set to the start of level 10, which is the end of level 9: 10 * 9 * 9 = 810.
    EXPECT_EQ(miruse.experience, 810);
    party.SetHeroineLevel(1, 5, false); // never down
    EXPECT_EQ(miruse.level, 10);
    soriha.trustLevel[1] = miruse.trustLevel[0] = soriha.trustLevel[2] = 3;
    soriha.trustExperience[1] = miruse.trustExperience[0] = 200;
    // With true the level may also fall. Her growth is worked out again from level 1, and her
    // trust is cleared on both sides, while trust between other heroines stays.
    party.SetHeroineLevel(1, 5, true);
    EXPECT_EQ(miruse.hp, 900 + 4 * 60);
    EXPECT_EQ(miruse.trustLevel[0], 0);
    EXPECT_EQ(soriha.trustLevel[1], 0); // it is mutual
    EXPECT_EQ(soriha.trustExperience[1], 0);
    EXPECT_EQ(soriha.trustLevel[2], 3);
}

TEST_F(Party, EquipmentChangesHerValuesAndSkills)
{
    soriha.weapon = Have(CreateWeaponItem(small::Sword, 1, true));       // stamina + 50
    soriha.costumes[0] = Have(CreateCostumeItem(small::Shirt, 1, true)); // healing + 1
    // The items were written straight into the fields, so the derived values follow only after
    // this call.
    party.RecalcHeroine(0);
    EXPECT_EQ(soriha.hp, 950);
    EXPECT_EQ(soriha.stats[Stat::Healing].GetValue(), 11);
    EXPECT_EQ(soriha.defenceBonus, 4);
    EXPECT_EQ(soriha.excite, 2);
    EXPECT_EQ(party.GetSkills(0).size(), 2u);
    EXPECT_EQ(party.GetSkillEffectValue(0, -1, 10), 50);
    EXPECT_FALSE(party.HasSkillEffect(0, -1, 23));

    // Modifiers below zero come off the end, and may leave less than nothing.
    HeroineStat stat{2, -5, 3, 4, 0};
    EXPECT_EQ(stat.GetValue(), 4 + 2 + 3 - 5);
    stat = {-20, -5, 3, 4, 0};
    // 4 + 3 - 20 is held at 0 before the -5 comes off. A plain sum would give -18.
    EXPECT_EQ(stat.GetValue(), -5);
}

TEST_F(Party, ATechniqueBringsItsAttackEffectsAndMove)
{
    const int id = Have(CreateCommandItem(small::Slash, 1, true));
    const int changes = party.equipmentChanges;
    // Slash belongs to category 6 and owner 28, which is why its attack of 60 and its move 72 turn
    // up at index 6 of set 28. Equipping it also takes away its mark as new.
    party.SetEquipCommand(0, CommandSlot::GroundSingle, id);
    EXPECT_GT(party.equipmentChanges, changes);
    EXPECT_EQ(party.ResolveEquipSet(0, 6), 6);
    EXPECT_EQ(party.ResolveEquipSet(0, 7), -1);
    EXPECT_EQ(party.GetEquipSetRecord(0, 6).attack, 60);
    EXPECT_EQ(party.FindEquipmentSet(28)->moves[6], 72);
    EXPECT_EQ(party.FindEquipmentSet(28)->moves[7], -1);
    EXPECT_TRUE(party.HasCurrentSkillEffect(6, 23));
    EXPECT_FALSE(party.HasCurrentSkillEffect(-1, 23));
    EXPECT_FALSE(GetItemStorage().HasNewCommand());

    party.RemoveEquippedCommand(id);
    EXPECT_EQ(party.GetEquipSetRecord(0, 6).attack, 0);
    // There is no heroine 9; the answer is an empty record.
    EXPECT_EQ(party.GetEquipSetRecord(9, 6).attack, 0);
    party.SetEquipCommand(0, 21, id);
    EXPECT_EQ(party.FindEquipmentSet(27), nullptr);
}

TEST_F(Party, AFullGaugeCountsAndKeepsTheRest)
{
    // A gauge holds 3000, so 7000 fills it twice and leaves 1000.
    party.AddGauge(0, 7000);
    EXPECT_EQ(soriha.tensionLevel, 2);
    EXPECT_EQ(soriha.libido, 1000);
    party.AddGauge(0, -5000);
    EXPECT_EQ(soriha.libido, 0);
    party.AddGauge(kAllHeroines, 2000000000);
    EXPECT_EQ(party.heroines[6].tensionLevel, 10);
    EXPECT_EQ(party.heroines[6].libido, 0);
    party.AddGauge(6, 2900); // it goes on filling: each time, a fight brings a boost
    EXPECT_EQ(party.heroines[6].libido, 2900);
    // 2900 + 200 fills the gauge again, but at level 10 the remaining 100 is dropped.
    party.AddGauge(6, 200);
    EXPECT_EQ(party.heroines[6].libido, 0);
    EXPECT_EQ(party.heroines[6].tensionLevel, 10);
    party.AddGauge(kAllHeroines, BATTLESTATUS::kClearGauge);
    EXPECT_EQ(soriha.tensionLevel, 0);
}

TEST_F(Party, MoneyAndReserveStayWithinTheirLimits)
{
    party.AddMoney(0, 999999990);
    // The plain sum of 2999999990 would not fit an int, so the limit must take effect before it
    // can overflow.
    party.AddMoney(0, 2000000000);
    EXPECT_EQ(party.money, 999999999);
    party.AddMoney(0, -2000000000);
    EXPECT_EQ(party.money, 0);

    party.SetHp(0, 800, 150);
    party.TransferReserve(0, 70);
    EXPECT_EQ(soriha.GetHp(), 870);
    // 80 of the reserve are left, but only 30 are missing up to the maximum of 900.
    party.TransferReserve(0, 70);
    EXPECT_EQ(soriha.GetHp(), 900);
}

TEST_F(Party, WhoIsWellStaysWellAndAWoundStaysAWound)
{
    const auto grow = [&] { party.SetHeroineLevel(0, soriha.level + 1, false); }; // 60 more hit points
    const auto getHp = [&] { return std::tuple(soriha.GetHp(), soriha.GetRecoverableHp(), soriha.hp); };
    party.SetHp(0, 900, 0);
    grow();
    EXPECT_EQ(getHp(), std::tuple(960, 0, 960));
    party.SetHp(0, 800, 60);
    grow();
    // The maximum grows by 60, but a wounded heroine keeps her 800 and the 60 she can recover.
    EXPECT_EQ(getHp(), std::tuple(800, 60, 1020));

    party.SaveAssignments(0);
    party.ClearAssignment(0);
    EXPECT_EQ(getHp(), std::tuple(1020, 0, 1020));
    party.RestoreAssignments(0);
    EXPECT_EQ(getHp(), std::tuple(800, 60, 1020));

    soriha.stats[Stat::Stamina].bonus = -300; // clothes that are only tried on
    party.RecalcHeroine(0);
    // The maximum falls to 1020 - 300 = 720 and limits what is reported. The stored 800 and 60
    // must stay untouched, since they return once the bonus is gone.
    EXPECT_EQ(getHp(), std::tuple(720, 0, 720));
    soriha.stats[Stat::Stamina].bonus = 0;
    party.RecalcHeroine(0);
    EXPECT_EQ(getHp(), std::tuple(800, 60, 1020));
}

// They knew the current hit points only from the assignment.
TEST_F(Party, ASaveOfAnEarlierVersionTellsHowSheIs)
{
    // At the time of saving the maximum is 900. So 500 is a wound and stays, while 900 and -1 both
    // mean that she is well and rises to 960 with level 2.
    for (const auto& [kept, hp] : {std::pair(500, 500), {900, 960}, {-1, 960}})
    {
        // Clears the current hit points, so that the save carries them only in the assignment.
        party.Initialize(false);
        soriha.assignment = {kept, 3000, 40};
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        party.Save(file);
        file.Rewind();
        ASSERT_TRUE(party.Load(file));
        party.SetHeroineLevel(0, 2, false);
        EXPECT_EQ(soriha.GetHp(), hp) << kept;
        EXPECT_EQ(soriha.assignment.force, 3000);
    }
}

TEST_F(Party, TheDungeonChallengeCountsWhatIsFound)
{
    party.AddMoney(0, 50); // of the story
    g_gameMode = GameMode::Diravi;
    DUNGEONRUNSTATE& run = party.dungeonRuns[GameMode::Diravi];
    const DUNGEONTOTALS& totals = party.dungeonTotals[GameMode::Diravi];
    party.AddMoney(0, 2000000000);
    party.AddMoney(0, -500); // spent
    ASSERT_TRUE(Have(CreateCostumeItem(0, 1, true)));
    ASSERT_TRUE(Have(CreateCostumeItem(0, 1, false))); // an old one
    // A new run begins. The totals must keep what the first run brought.
    run = {};
    party.AddMoney(0, 2000000000);
    EXPECT_EQ(run.floorMoney, 2000000000);
    EXPECT_EQ(totals.mostMoney, 2000000000);
    // Finds count in full, though the purse itself stops at 999999999. The total goes beyond a
    // 32-bit int, so it needs a wider type. Neither the 50 of the story nor the 500 spent changes
    // it.
    EXPECT_EQ(totals.GetMoney(), 4000000000);
    EXPECT_EQ(totals.costumes, 1);
    EXPECT_EQ(totals.mostCostumes, 1);
    EXPECT_EQ(totals.weapons, 0);
}

TEST_F(Party, WhoBelongsToIt)
{
    party.heroines[6].isMember = 1;
    EXPECT_FALSE(party.IsMember(6)); // only a visitor so far
    // Heroine 6 needs this flag besides isMember, and in the Diravi mode even both do not make her
    // a member.
    SetScriptFlag(237, 1);
    EXPECT_TRUE(party.IsMember(6));
    g_gameMode = GameMode::Diravi;
    EXPECT_FALSE(party.IsMember(6));
    EXPECT_TRUE(party.IsMember(0));
    EXPECT_EQ(HeroineIndexFromCharNo(63), 0);
    g_gameMode = GameMode::Story;
    EXPECT_EQ(HeroineIndexFromCharNo(63), -1);
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        EXPECT_EQ(HeroineIndexFromCharNo(CharNoFromHeroineIndex(heroine)), heroine);
        EXPECT_EQ(HeroineOrderA(HeroineOrderB(heroine)), heroine);
    }
    // The number is not simply the index plus 28, so code has to go through these functions to
    // convert it.
    EXPECT_EQ(CharNoFromHeroineIndex(2), 32);
    EXPECT_EQ(HeroineIndexFromCharNo(27), -1);
    EXPECT_EQ(HeroineIndexFromCharNo(35), -1);
}

TEST_F(Party, SpecialActionsAskForTrustOrAFlag)
{
    ChooseForParty(0, 3);
    PlayAsParty();
    soriha.trustLevel[3] = 3;
    EXPECT_TRUE(party.CanUseSpecial(5));
    EXPECT_FALSE(party.CanUseSpecial(138));
    soriha.trustLevel[3] = 12;
    EXPECT_EQ(party.GetPairAffinity(0, 3), 6);
    EXPECT_TRUE(party.CanUseSpecial(138));
    // The trust table has two rows, for levels 0 and 1. Level 1 reads 250, while level 12 gets the
    // largest int, which is never reached.
    EXPECT_EQ(party.GetTrustExpThreshold(0, 3), 2147483647); // beyond the table
    soriha.trustLevel[3] = 1;
    EXPECT_EQ(party.GetTrustExpThreshold(0, 3), 250);

    // Trust decides about 5 and 138, but action 9 stays closed until script flag 264 is set.
    EXPECT_FALSE(party.CanUseSpecial(9));
    SetScriptFlag(264, 1);
    EXPECT_TRUE(party.CanUseSpecial(9));
    ChooseForBattle(0, CharNoFromHeroineIndex(3));
    ChooseForBattle(1, CharNoFromHeroineIndex(0)); // then the leader counts
    EXPECT_TRUE(party.CanUseSpecial(9));
}

TEST_F(Party, ASaveComesBackAndDamagedNumbersDoNotIndexAnything)
{
    party.AddExp(0, 50);
    party.AddMoney(0, 4321);
    party.defeatedUnits.push_back({51, 0, -1});
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    party.Save(file);
    party.Initialize(false);
    // Set after Initialize and before Load, so that the 1 can only remain if Load leaves the field
    // alone.
    party.previousGameFound = 1; // it was not there yet
    file.Rewind();
    ASSERT_TRUE(party.Load(file));
    EXPECT_EQ(party.previousGameFound, 1);
    EXPECT_EQ(party.money, 4321);
    EXPECT_EQ(soriha.level, 3);
    EXPECT_EQ(party.defeatedUnits.size(), 1u);

    // Cut short, it changes nothing.
    bytes.resize(bytes.size() - 8);
    CFile cut(bytes);
    // Makes the money differ from the save: 4321 afterwards would mean that the failed Load had
    // already copied something.
    party.AddMoney(0, 1);
    EXPECT_FALSE(party.Load(cut));
    EXPECT_EQ(party.money, 4322);

    // Save writes these numbers as they are, and Load has to bring them into range: no partner,
    // level 1 and the threshold of 10 that belongs to it.
    party.difficulty = 77;
    party.partner = 9;
    soriha.level = -4;
    std::vector<std::uint8_t> damaged;
    CFile other(damaged);
    party.Save(other);
    other.Rewind();
    ASSERT_TRUE(party.Load(other));
    EXPECT_EQ(GetGameLevel(), 4);
    EXPECT_EQ(party.partner, -1);
    EXPECT_EQ(soriha.level, 1);
    EXPECT_EQ(soriha.nextExperience, 10);
}

TEST_F(Party, NoNumberOfASaveLeadsOutsideATable)
{
    // Only the part that is saved as one block, taken as raw bytes.
    const PartySave& save = party;
    const auto* begin = reinterpret_cast<const std::uint8_t*>(&save);
    ReadDamaged(std::vector<std::uint8_t>(begin, begin + sizeof save), [this](std::vector<std::uint8_t> damaged) {
        // Load expects the full size, so only the contents of the block are damaged here, not its
        // length.
        damaged.resize(sizeof(PartySave));
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        file.WriteCompressed(damaged.data(), sizeof(PartySave));
        file.WriteInt(0);
        file.WriteInt(0);
        file.Rewind();
        ASSERT_TRUE(party.Load(file));
        // These calls use the loaded numbers as indices and amounts. No results are compared; it
        // is enough that nothing reads or writes outside a table.
        party.RecalcAllHeroines();
        party.AddExp(party.leader, 100);
        party.AddGauge(kAllHeroines, 100);
        party.AddMoney(0, 100);
        party.GetTrustExpThreshold(party.leader, party.partner);
        party.CanUseSpecial(9);
    });
}
