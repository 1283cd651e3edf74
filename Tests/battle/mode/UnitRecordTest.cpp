/*
 * Checks the record behind a unit: how its numbers come about, how they pass to a live unit and
 * back, and how they survive a save. Values are built from a base, a difficulty layer and timed
 * modifiers. An enemy gets them from its group, level and difficulty, the leader from the party.
 * Changes to party or equipment are carried over by ApplyAsLeader and ApplyToUnit, so these calls
 * come before the checks.
 */
#include "DuelFixture.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Tension.h"
#include "dressup/model/DressUpUnit.h"
#include "game/party/SkillEffect.h"

#include <climits>

namespace
{
class UnitRecord : public DuelFixture
{
protected:
    static CUnit& AddRecord(int group = kSmallFoe, int tensionMode = CUnit::kRelativeTension)
    {
        return *CUnit::Create(CBattleCommon::NextFreeUnitId(), Side::Enemy, -1, group, tensionMode);
    }
};

TEST(UnitStatus, BasesBecomeValuesByTheRuleOfTheirParameter)
{
    // Attack adds its base to 100 before the difficulty scales it: (100 + 14) * 50 / 100 is 57.
    // Defence takes half its base from 100, so 100 gives 50; weapon defence stops at 5, counter
    // defence at 0. Hit points stay between 1 and INT_MAX, and evasion stops at 100. Trust and
    // force stocks add the layer instead: 3 + 2 is 5, and a stock base of -1 counts as 0.
    const struct
    {
        int parameter;
        int base;
        int layer; // of the difficulty
        int expected;
    } cases[] = {
        {StatusParam::WeaponAttack, -5, 100, 200},
        {StatusParam::WeaponAttack, 14, 50, 57},
        {StatusParam::MoveSpeed, -1, 100, 100},
        {StatusParam::WeaponDefence, 100, 100, 50},
        {StatusParam::WeaponDefence, 200, 100, 5},
        {StatusParam::CounterDefence, 300, 100, 0},
        {StatusParam::MaxHp, 1000, 40, 400},
        {StatusParam::MaxHp, -1, 100, 1},
        {StatusParam::MaxHp, INT_MAX, 300, INT_MAX},
        {StatusParam::Evasion, 150, 100, 100},
        {StatusParam::Trust, 3, 2, 5},
        {StatusParam::ForceStocks, -1, -2, -2},
    };
    for (const auto& one : cases)
    {
        CUnitStatus status(nullptr);
        status.SetParam(StatusLayer::Base, one.parameter, one.base);
        status.SetParam(StatusLayer::Difficulty, one.parameter, one.layer);
        EXPECT_EQ(status.GetFinal(one.parameter), one.expected) << one.parameter << " from " << one.base;
    }
}

TEST(UnitStatus, GrowthStopsAtTheLargestNumber)
{
    // The results fit a gain of a twenty-fifth of the power, cut to a whole number, for each level
    // above the first. 100 gains 4 a level, so 108 at level 3, while 24 gains nothing at any
    // level. A level below 1 takes nothing away.
    EXPECT_EQ(ScaledAttackPower(100, 3), 108);
    EXPECT_EQ(ScaledAttackPower(100, -7), 100);
    EXPECT_EQ(ScaledAttackPower(24, INT_MAX), 24);
    EXPECT_EQ(ScaledAttackPower(100, INT_MAX), INT_MAX);
}

TEST_F(UnitRecord, ModifiersApplyInOrderAndEnd)
{
    MakePlain(kSmallFoe);
    CUnit& record = AddRecord();
    const auto add = [&](int mode, int value, int priority, int frames, int stacking,
                         int insert = ModifierInsert::Always) {
        record.m_pStatus->AddModifier(StatusParam::MoveSpeed,
                                      {.source = {},
                                       .endCount = frames,
                                       .mode = mode,
                                       .value = value,
                                       .current = value,
                                       .priority = priority,
                                       .stacking = stacking},
                                      insert);
    };
    // Each call uses up one frame, so the number of calls is part of what is tested.
    const auto next = [&] {
        record.Update();
        return record.m_pStatus->GetFinal(StatusParam::MoveSpeed);
    };

    // With 3 frames it lasts for four updates; those with 0 last for one.
    add(StatusModifier::Accumulates, 10, 1, 3, StatusModifier::Stacks);
    // Neither this one nor the next is taken in: KeepOld finds its like already there and Never
    // refuses. Otherwise the sum would be 120 or 127.
    add(StatusModifier::Accumulates, 10, 1, 3, StatusModifier::Stacks, ModifierInsert::KeepOld);
    add(StatusModifier::Accumulates, 7, 1, 3, StatusModifier::Stacks, ModifierInsert::Never);
    EXPECT_EQ(next(), 110);
    add(StatusModifier::Sets, 150, 2, 0, StatusModifier::Stacks);
    EXPECT_EQ(next(), 150) << "a later one that sets replaces the sum";
    // Priority 0 puts it before the others, and hiding them leaves 100 + 5. The hidden 10 goes on
    // ageing, shows once more as 110 and is over in the fifth update.
    add(StatusModifier::Accumulates, 5, 0, 0, StatusModifier::HidesLater);
    EXPECT_EQ(next(), 105);
    EXPECT_EQ(next(), 110);
    EXPECT_EQ(next(), 100);
}

TEST_F(UnitRecord, AnEnemyHasItsLevelAndTheDifficulty)
{
    MekaStatusData& data = MakePlain(kSmallFoe);
    data.baseHp = 120;
    data.hpPerLevel = 15;
    data.strengthLevel = 10;
    data.forceLevel = 10;
    data.experience = 1000;
    data.defence = 500;

    const int expected[][3] = {{0, 108, 0}, {1, 189, 1}, {2, 270, 1}};
    // Level 10 gives 120 + 10 * 15 = 270 hit points, of which the three difficulties leave 40, 70
    // and 100 percent.
    for (const auto [difficulty, hp, stocks] : expected)
    {
        SetGameLevel(difficulty);
        const CUnit& record = AddRecord();
        EXPECT_EQ(record.GetHp(), hp);
        EXPECT_EQ(record.GetQvGaugeCount(), stocks);
    }
    // Made under difficulty 2, which the loop has left set.
    CUnit& record = AddRecord();
    record.m_nLevel = 3;
    EXPECT_EQ(record.GetGrownStat(CUnit::Experience), 12);
    EXPECT_EQ(record.GetExciteStart(), 700);
}

TEST_F(UnitRecord, TensionFollowsTheDifficultyOnlyInTheMiddleModes)
{
    MakePlain(kSmallFoe);
    BeginFight();
    // Columns are mode, difficulty and level. Modes 8, 13, 15 and 18 fit the mode less 11 plus the
    // difficulty, held between 0 and 7: 15 at difficulty 2 gives 6, 18 at 3 would be 10 and stops
    // at 7. Mode 3 is the level itself; 19 and -4 give 0.
    const int cases[][3] = {{15, 2, 6}, {18, 3, 7}, {19, 2, 0}, {-4, 4, 0}, {3, 4, 3}, {13, 2, 4}, {8, 1, 0}};
    for (const auto [mode, difficulty, level] : cases)
    {
        SetGameLevel(difficulty);
        CUnit& record = AddRecord(kSmallFoe, mode);
        EXPECT_EQ(record.GetTensionLevel(), level) << mode;
        EXPECT_EQ(record.CreateLiveUnit(1000, kFloor, 0, 90)->GetCpuLevel(), level) << mode;
    }
    // Levels outside 0 to 7 must still get an answer.
    EXPECT_EQ(GetTensionColumn7(-3), -60);
    EXPECT_EQ(GetTensionColumn13(12), 40);
}

// From the first row of Tables/CharStatus.tsv: 900 + 63 a level, 14 + 0.80, 10 + 0.58, 12 + 0.70.
TEST_F(UnitRecord, TheLeaderHasThePartysValuesAtEachLevel)
{
    // Level 10 is nine steps up: 900 + 9 * 63 is 1467, and 14 + 7.2 is cut to 21 and added to 100.
    // For defence 12 + 6.3 is cut to 18, and half of it taken from 100 leaves 91.
    const struct
    {
        int level;
        int hp;
        int weaponAttack;
        int abilityAttack;
        int weaponDefence;
    } cases[] = {{1, 900, 114, 110, 94}, {10, 1467, 121, 115, 91}, {50, 3987, 153, 138, 77}};

    CMeka& player = AddPlayer(1000);
    for (const auto& one : cases)
    {
        Party().SetHeroineLevel(0, one.level, true);
        ApplyToUnit(nullptr);
        EXPECT_EQ(player.m_combat.maxHp, one.hp);
        EXPECT_EQ(player.m_combat.hp, one.hp);
        EXPECT_EQ(player.GetStatusParam(StatusParam::WeaponAttack), one.weaponAttack);
        EXPECT_EQ(player.GetStatusParam(StatusParam::AbilityAttack), one.abilityAttack);
        EXPECT_EQ(player.GetStatusParam(StatusParam::WeaponDefence), one.weaponDefence);
    }
}

TEST_F(UnitRecord, WhoeverIsChosenFightsAsHerself)
{
    Party().SetHeroineLevel(1, 10, true); // of kPartnerGroup
    CMeka& player = AddPlayer(1000);
    CUnit& record = player.GetRecord();
    // The choice comes first, because ApplyAsLeader takes it over into the record. The result
    // tells whose values are in force: the heroine's index, or -1 for none, and the largest hit
    // points.
    const auto choose = [&](int group) {
        ChooseForBattle(0, group);
        record.ApplyAsLeader(0);
        ApplyToUnit(nullptr);
        return std::pair(record.m_nHeroine, record.GetMaxHp());
    };
    const int strangersHp = AddRecord(kLeaderGroup).GetMaxHp();
    Party().SetHp(1, 500, 60);
    EXPECT_EQ(choose(kPartnerGroup), std::pair(1, Party().heroines[1].hp));
    EXPECT_EQ(std::pair(record.GetHp(), record.GetRecoverableHp()), std::pair(500, 60));
    EXPECT_EQ(choose(kSmallFoe), std::pair(-1, strangersHp)); // of the record's own group
    EXPECT_EQ(choose(kLeaderGroup), std::pair(0, Party().heroines[0].hp));
    EXPECT_EQ(record.GetHp(), Party().heroines[0].hp);
}

TEST_F(UnitRecord, WhoReplacesThePartnerIsThePartner)
{
    CMeka& player = AddPlayer(1000);
    CMeka& partner = AddPartner(900);
    // A leader would bring these 500 along, as the case above shows; a partner must not.
    Party().SetHp(3, 500, 0);
    ChooseForBattle(1, CharNoFromHeroineIndex(3));
    partner.GetRecord().SetMechaGroup(CharNoFromHeroineIndex(3));
    EXPECT_EQ(GetPlayerUnit(), &player);
    EXPECT_EQ(GetPartnerUnit(), &partner);
    EXPECT_EQ(partner.GetHeroine(), 3);
    EXPECT_EQ(partner.GetRecord().GetHp(), Party().heroines[3].hp) << "a partner begins with all her hit points";
}

TEST_F(UnitRecord, TheLeaderWearsAndFeelsHerEquipment)
{
    Arm(2, SkillEffect::ExtraForceStock, 1, 2);
    CostumeItem coat = CreateCostumeItem(1, 1, false);
    coat.toughness = 20;
    coat.extremeness = 30;
    // With no effects on the coat, the extra stock can be put down to the weapon.
    coat.effects = {};
    GetItemStorage().AddCostume(coat);
    Party().heroines[0].costumes[0] = coat.id;
    // The totals have to include the coat before the unit is made from them.
    Party().RecalcAllHeroines();

    CMeka& player = AddPlayer(1000);
    EXPECT_EQ(player.m_model.unit->GetSlotItem(9), GetWeaponData(2)->dressUpItem);
    EXPECT_EQ(player.m_model.unit->GetSlotItem(2), g_gameTables.costumes.Find(1)->dressUpItem);
    // The coat's 20 joins the 12 of level 1, and half of 32 taken from 100 leaves 84.
    EXPECT_EQ(player.GetStatusParam(StatusParam::WeaponDefence), 100 - (12 + 20) / 2);
    EXPECT_EQ(player.m_nDefence, 30 * 20);
    EXPECT_EQ(player.m_nForceStocks, 1);

    Arm(2);
    player.GetRecord().ApplyAsLeader(0);
    EXPECT_EQ(player.m_nForceStocks, 0) << "the effect goes with the weapon";
}

TEST_F(UnitRecord, HealingComesOutOfTheReserveAndTheUnitWritesBack)
{
    MakePlain(kSmallFoe).forceLevel = 1;
    CUnit& record = AddRecord();
    CMeka* unit = record.CreateLiveUnit(1000, kFloor, 0, 90);
    record.SetHp(1);
    record.SetRecoverableHp(200);
    // One hit point is far less than a percent here, yet shows as 1 and not as 0.
    EXPECT_EQ(record.GetHpPercent(), 1);
    // The reserve of 200 limits the 500 asked for, so 1 becomes 201.
    record.AddHp(500);
    EXPECT_EQ(record.GetHp(), 201);
    EXPECT_EQ(unit->m_combat.hp, 201);
    EXPECT_EQ(record.GetRecoverableHp(), 0);

    unit->SetHp(77);
    unit->AddForce(600, false);
    // Empties when the record replaces its unit. Hit points and force of the old unit have to pass
    // through the record to reach the new one.
    const TObjectPointer<CMeka> first(unit);
    unit = record.CreateLiveUnit(1200, kFloor, 0, 90);
    EXPECT_FALSE(first) << "one record, one unit";
    EXPECT_EQ(unit->m_combat.hp, 77);
    EXPECT_EQ(unit->m_nForce, 1200) << "an enemy gains double";
}

TEST_F(UnitRecord, ComesBackFromASaveAndRefusesADamagedOne)
{
    CUnit& record = AddRecord();
    record.InitFromEnemyTable(4, 7);
    record.AddStatusEffects(UnitEffect::Large | UnitEffect::Tiny);
    record.ApplyStatusEffects();
    EXPECT_EQ(record.m_nBodyScale, 50);
    std::vector<std::uint8_t> bytes;
    {
        CFile file(bytes);
        record.Save(file);
    }
    // The name is the one part of varying length. A field added to the save has to be added to
    // this sum.
    EXPECT_EQ(bytes.size(), 17 + 17 * 4 + record.m_name.size() + 1 + 12 + 2 + 576 + 4);

    const auto load = [](const std::vector<std::uint8_t>& data) {
        CFile file;
        file.OpenMemory(data);
        // It starts from a different group, so a matching name and hit points must have come out
        // of the save.
        CUnit& loaded = AddRecord(kLeaderGroup);
        loaded.Load(file);
        return file.HasFailed() ? nullptr : &loaded;
    };
    const CUnit* loaded = load(bytes);
    ASSERT_NE(loaded, nullptr);
    EXPECT_EQ(loaded->GetMaxHp(), record.GetMaxHp());
    EXPECT_EQ(loaded->GetName(), record.GetName());
    EXPECT_EQ(loaded->m_blink.period, 8);

    // The damaged forms come last, because the second one alters the bytes that the good load
    // needs.
    EXPECT_EQ(load({bytes.begin(), bytes.end() - 5}), nullptr);
    bytes[17 + 2 * 4 + 1] = 0x7F; // its unit group
    EXPECT_EQ(load(bytes), nullptr);
}

TEST_F(UnitRecord, ALoadedUnitStandsInTheBodyOfItsModel)
{
    CUnit& record = AddRecord();
    const int width = record.CreateLiveUnit(1200, kFloor, 0, 90)->m_contact.frameShapes.GetWidth();
    ASSERT_GT(width, 0);
    std::vector<std::uint8_t> bytes;
    {
        CFile file(bytes);
        record.Save(file);
    }
    FindMekaGroup(kSmallFoe)->unitName = "missing.unt"; // its model is in the save
    CFile file(bytes);
    CUnit& loaded = AddRecord();
    loaded.Load(file);
    ASSERT_FALSE(file.HasFailed());
    EXPECT_EQ(loaded.GetLiveUnit()->m_contact.frameShapes.GetWidth(), width);
}

TEST_F(UnitRecord, PulsesWithAnyOfTheHighFlags)
{
    CUnit& record = AddRecord();
    const CMeka& unit = *record.CreateLiveUnit(1200, kFloor, 0, 90);
    record.m_blink = {.color = 0xFFFFFF, .period = 8, .phase = 0, .low = 0, .high = 256};
    // The low 21 bits cause no pulse together, while each of the top three does so alone.
    for (const auto& [effects, pulses] :
         {std::pair{0u, false}, {0x1FFFFFu, false}, {0x20000000u, true}, {0x40000000u, true}, {0x80000000u, true}})
    {
        record.m_nEffects = effects;
        record.m_blink.phase = 3;
        record.Update();
        ColorPulse pulse;
        EXPECT_EQ(unit.GetColorPulse(pulse), pulses) << effects;
        // The phase is put back to 3 for each row, and an update moves it on while the unit
        // pulses.
        EXPECT_EQ(record.m_blink.phase, pulses ? 4 : 3) << effects;
    }
}

TEST_F(UnitRecord, WhatDoesNotExistDoesNoHarm)
{
    // A record can be made for an unknown group; it just yields no live unit.
    EXPECT_EQ(AddRecord(5000).CreateLiveUnit(0, 0, 0, 90), nullptr);

    MakePlain(kSmallFoe);
    CUnit& record = AddRecord();
    // An unknown row leaves the earlier values in place.
    record.InitFromEnemyTable(9999, 3);
    EXPECT_EQ(record.GetMaxHp(), 5000);
    // Growth at this level goes beyond an int, so hit points must stop at INT_MAX, and neither the
    // percentage nor the starting gauge may turn negative.
    record.InitFromEnemyTable(0, INT_MAX);
    EXPECT_EQ(record.GetMaxHp(), INT_MAX);
    EXPECT_EQ(record.GetHpPercent(), 100);
    EXPECT_GT(record.GetExciteStart(), 0);

    const UnitHandle handle(&record);
    const TObjectPointer<CMeka> unit(record.CreateLiveUnit(1000, kFloor, 0, 90));
    record.Delete();
    EXPECT_FALSE(handle);
    EXPECT_FALSE(unit);
    // Frames must still run after the unit has gone.
    Run(2);
}

TEST_F(UnitRecord, AUnitBeyondTheLimitIsNotMade)
{
    MakePlain(kSmallFoe);
    FindMekaGroup(kSmallFoe)->unitName.clear();
    // The limit is inclusive: counts 0 to kMaxUnits make kMaxUnits + 1 units, and the next one is
    // refused.
    for (int count = 0; count <= CMeka::kMaxUnits; ++count)
        ASSERT_NE(CUnit::Create(count, Side::Enemy, -1, kSmallFoe, 0)->CreateLiveUnit(1000, kFloor, 0, 90), nullptr);
    CUnit& record = AddRecord();
    EXPECT_EQ(record.CreateLiveUnit(1000, kFloor, 0, 90), nullptr);
    EXPECT_EQ(record.GetLiveUnit(), nullptr);
    EXPECT_EQ(record.GetHp(), 5000);
}

TEST_F(UnitRecord, TheExciteGaugeDriftsToItsRestingLevel)
{
    Arm(2, SkillEffect::Trust, 3);
    CMeka& player = AddPlayer(1000);
    BeginFight();
    Run(1);
    ASSERT_EQ(player.GetExciteGaugeMax(), 30000);
    // The resting level is 40 * 250 = 10000, and a fight starts at three quarters of it, 7500.
    EXPECT_EQ(player.GetExcite(), 40 * 250 * 3 / 4);

    player.AddExcite(-2500);
    // After a loss the gauge holds still for these 119 frames and then gains 20 a frame. That
    // makes 5200 after ten, and the missing 4800 take 240 of the next 300.
    Run(119);
    EXPECT_EQ(player.GetExcite(), 5000);
    Run(10);
    EXPECT_EQ(player.GetExcite(), 5000 + 10 * (100 * 40 / 200));
    Run(300);
    EXPECT_EQ(player.GetExcite(), 10000);

    // The way down waits longer: 300 frames bring one step of 10. The 45 left are no multiple of
    // 10, so ending on exactly 10000 shows that the last step does not overshoot.
    player.AddExcite(55);
    Run(300);
    EXPECT_EQ(player.GetExcite(), 10045);
    Run(20);
    EXPECT_EQ(player.GetExcite(), 10000);
}
} // namespace
