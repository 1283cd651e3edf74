/*
 * Measures what item effects are worth by doing the same thing twice, once with a plain weapon and
 * once with one whose effect has the value 50, and comparing the results. Each measurement first
 * puts the hit points, armour, force or gains that it reads into a known state, so that only the
 * weapon differs between the two runs. A last test enters a technique as a command and compares
 * the armour it gives with the item's own effect.
 */
#include "HitFixture.h"
#include "TechniqueFixture.h"
#include "battle/unit/PartyInBattle.h"
#include "game/party/SkillEffect.h"

#include <algorithm>
#include <functional>

namespace
{

class ItemEffects : public HitFixture
{
protected:
    // Starts 1000 below the maximum, so that the maximum never limits the healing; the recoverable
    // part does. The blow is struck for its side effect, and its damage is ignored.
    int HealByHit(int recoverable)
    {
        m_player->SetHp(4000);
        m_player->m_combat.recoverableHp = recoverable;
        Damage(*m_player, kBlow);
        return m_player->m_combat.hp - 4000;
    }
    // All the armour sits in the last layer, so whatever is missing from the sum was worn off by
    // this one blow.
    int WearArmour()
    {
        m_foe->m_nArmour = {0, 0, 0, 1000};
        Damage(*m_player, kBlow);
        return 1000 - m_foe->GetArmourSum();
    }
    int StartWithForce()
    {
        Set(*m_player, StatusParam::ForceStocks, 1);
        // Cleared so that what LoadUnitStatus grants at the start is not mixed with force from an
        // earlier run.
        m_player->m_nForce = 0;
        m_player->LoadUnitStatus();
        return m_player->m_nForce;
    }
    int HealByWinning()
    {
        m_player->SetHp(4000);
        m_player->m_combat.recoverableHp = 1000;
        m_opBattle->SettleUnitRecords();
        return m_player->m_combat.hp - 4000;
    }
    // Takes the gain as a pointer to a member, so one helper serves them all. It always adds 100,
    // so a bonus of 50 percent shows as 50 more.
    static int Earn(int BattleGains::*gain, void (*add)(int))
    {
        m_opBattle->m_gains = {};
        add(100);
        return m_opBattle->m_gains.*gain;
    }
};

TEST_F(ItemEffects, AreWorthWhatTheirTextsSay)
{
    const struct
    {
        int effect;
        std::function<int()> measure;
        int gain;
    } cases[] = {
        {SkillEffect::HealOnHit, [&] { return HealByHit(1000); }, 50},
        {SkillEffect::HealOnHit, [&] { return HealByHit(20); }, 20}, // no more than she can regain
        {SkillEffect::HealAfterBattle, [&] { return HealByWinning(); }, 50},
        {SkillEffect::ArmourDamage, [&] { return WearArmour(); }, 50},
        {SkillEffect::ForceAtStart, [&] { return StartWithForce(); }, 50},
        {SkillEffect::PartnerExperience, [] { return Earn(&BattleGains::expPartner, AddBattleGainWithTrust); }, 50},
        {SkillEffect::Libido, [] { return Earn(&BattleGains::libido, AddBattleGainBoosted); }, 50},
    };
    Begin();
    for (const auto& [effect, measure, gain] : cases)
    {
        Arm(2);
        const int without = measure();
        // Replaces the plain weapon instead of joining it, so effects of earlier cases do not add
        // up.
        Arm(2, effect, 50);
        EXPECT_EQ(measure() - without, gain) << effect;
    }
}

// The power of her blow is 100, that of his 300.
TEST_F(ItemEffects, RaiseHerStats)
{
    // The effects that raise a stat are numbered from here in the order of the stats, hence kFirst
    // + stat below.
    constexpr int kFirst = 10;
    const auto strikeWith = [&](int attackType) {
        m_waza.attackType = attackType;
        return Damage(*m_player, kBlow);
    };
    const auto sufferBlow = [&] {
        // The record is shared with strikeWith, which leaves it at 1 after the case for Ore.
        m_waza.attackType = 0;
        RunUntil([&] { return m_player->IsIdle() && m_foe->IsIdle(); });
        Run(60); // or the blow before would protect her
        return Damage(*m_foe, kBlow);
    };
    const struct
    {
        int stat;
        std::function<int()> measure;
        int gain;
    } cases[] = {
        {Stat::Stamina, [&] { return m_player->m_combat.maxHp; }, 50},
        {Stat::Healing, [&] { return m_player->GetStatusParam(StatusParam::Recovery); }, 50},
        {Stat::Strength, [&] { return strikeWith(0); }, 50},
        {Stat::Ore, [&] { return strikeWith(1); }, 50},
        {Stat::Defence, [&] { return sufferBlow(); }, -300 * 25 / 100},
        {Stat::Evasion, [&] { return m_player->GetStatusParam(StatusParam::Evasion); }, 50},
    };
    Begin();
    const auto measureWith = [&](int effect, const auto& measure) {
        Arm(2, effect, 50);
        // Carries the stats of the newly armed heroine over to the unit; only then is the new
        // maximum known to which the next line fills her up.
        m_player->GetRecord().ApplyAsLeader(0);
        m_player->SetHp(m_player->m_combat.maxHp);
        return measure();
    };
    for (const auto& [stat, measure, gain] : cases)
    {
        const int without = measureWith(0, measure);
        EXPECT_EQ(measureWith(kFirst + stat, measure) - without, gain) << stat;
    }
}

using Techniques = TechniqueFixture;

TEST_F(Techniques, AnAbilityArmoursHerWhileItRuns)
{
    constexpr int kLighthouseEye = 18;
    constexpr int kArmourRow = 103;
    Begin(kFar);
    const CommandItem technique = CreateCommandItem(kLighthouseEye, 1, false);
    // The storage has to accept the item first, because the slot below refers to it by its id
    // alone.
    ASSERT_TRUE(GetItemStorage().AddCommand(technique));
    Party().SetEquipCommand(0, CommandSlot::Ability, technique.id);
    Enter({kSecond});
    ASSERT_EQ(Command(), CommandSlot::Ability);
    const auto armour = std::ranges::find(technique.effects, kArmourRow, &ItemEffect::id);
    ASSERT_NE(armour, technique.effects.end());
    EXPECT_EQ(m_player->m_nArmour[ArmourLayer::Skill], armour->level);
    // Without this the comparison above would also hold for an effect of level 0, that is, without
    // any armour.
    EXPECT_GT(armour->level, 0);
}

} // namespace
