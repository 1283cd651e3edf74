/*
 * Strikes units with hits described in text and compares lost hit points, gauges, armour and combo
 * statistics with worked-out numbers. A table covers the damage rules: Arm gives her weapon a
 * skill, Begin sets up the fight, the case's prepare changes a few values, and Damage returns what
 * the blow took. Tests with several blows in a row check what lasts between them, such as combo
 * corrections and the rates of commands. There the order of the strikes is part of the expected
 * numbers.
 */
#include "HitFixture.h"
#include "battle/motion/DownMotions.h"
#include "battle/shot/Shot.h"
#include "game/party/SkillEffect.h"

#include <climits>
#include <tuple>

namespace
{
class Damages;

// One row of the table. The fields are appended to the text of the standard blow, and the skill is
// on the weapon before the fight begins, while prepare runs after that, when the units exist. It
// is no member of the fixture, which is why the fixture makes the members it uses public.
struct DamageCase
{
    const char* name;
    bool isByEnemy;
    int expected;
    std::function<void(Damages&)> prepare = {};
    std::string fields = {}; // of the hit
    int slot = 0;
    int skill = 0; // of her weapon
    int skillValue = 0;
};

// GoogleTest finds this by the type of the parameter; without it a failure would print the bytes
// of the struct.
void PrintTo(const DamageCase& one, std::ostream* out)
{
    *out << one.name;
}

// Her blow has the power 100, his 1000, of which the player's side feels 300.
class Damages : public HitFixture
{
public:
    using HitFixture::m_foe;
    using HitFixture::m_player;
    using HitFixture::m_waza;
    using HitFixture::Set;

    void Levels(int player, int foe)
    {
        Party().heroines[0].level = player;
        m_foe->GetRecord().m_nLevel = foe;
        m_foe->m_nRecoverFrames = 100; // or her lead would lay his weak point open
    }
    void Guard(CMeka& unit)
    {
        if (&unit == m_player.Get())
            Hold(InputBit::Third);
        unit.ChangeMotion(MotionNo::Guard);
        Run(10);
    }
    void Lay(CMeka& unit)
    {
        // The time is set before the motion starts and is much longer than the ten frames below,
        // so the unit still lies when the blow comes.
        unit.GetMotion<CMotionDown>().m_nDownTime = 100;
        unit.ChangeMotion(MotionNo::Down);
        Run(10);
    }
    void MakeElite(CMeka& unit) { unit.GetRecord().m_nFlags |= UnitFlag::Elite; }
    void UseBurstMove()
    {
        m_waza.category = 1;
        m_waza.attackType = 1;
    }
    void Retype(std::uint32_t groupFlags)
    {
        // The flags belong to the group's data, so the unit is put into the same group again to
        // take them over. The 0x5 of the cases sets bits 0 and 2, which is why the skill for type
        // 2 works and that for type 1 does not.
        FindMekaGroup(kSmallFoe)->m_pStatusData->groupFlags = groupFlags;
        m_foe->ChangeMekaGroup(kSmallFoe, MotionNo::None, false);
    }
};

using D = Damages;
using P = DamageCase;
namespace Param = StatusParam;
namespace Skill = SkillEffect;

// Products are written out where rounding matters, since each step drops its fraction: 95 * 90 /
// 100 / 10 is 85, then 8. Three levels above give 8 percent each, 124, and 59 levels stop at 300;
// against an elite it is 2 percent each. Four levels below take 4 points and then 8 percent, and
// 40 levels take 40 points but no more than 25 percent. A defence of 9800 would let 2 through, but
// a twentieth, 5, is kept. A threshold of 300 swallows a blow of 300, while 299 lets all of it
// pass.
const DamageCase kCases[] = {
    {"Plain", false, 100},
    {"PowerOfTheHit", false, 250, {}, "攻撃力=Status(250)"},
    {"Defence", false, 75, [](D& d) { d.m_foe->m_nDefence = 2500; }},
    {"DefenceLetsATwentiethThrough", false, 5, [](D& d) { d.m_foe->m_nDefence = 9800; }},
    {"ComboCorrection", false, 60, [](D& d) { d.m_player->GetResults().m_nComboCorrection = 40; }},
    {"AtLeastOne", false, 1, [](D& d) { d.m_player->GetResults().m_nComboCorrection = 400; }},
    {"NoMinimum", false, 0, [](D& d) { d.m_player->GetResults().m_nComboCorrection = 400; }, "攻撃最小=0"},
    {"WeaponAttack", false, 160, [](D& d) { D::Set(*d.m_player, Param::WeaponAttack, 50); }},
    {"WeaponDefence", false, 70, [](D& d) { D::Set(*d.m_foe, Param::WeaponDefence, 60); }},
    {"AbilitiesPassAnEnemysDefence", false, 130,
     [](D& d) {
         d.m_waza.attackType = 1;
         D::Set(*d.m_player, Param::AbilityAttack, 20);
         D::Set(*d.m_foe, Param::AbilityDefence, 60);
     }},
    {"BurstOnAnElite", false, 75, [](D& d) { d.UseBurstMove(), d.MakeElite(*d.m_foe); }},
    {"ThreeLevelsAbove", false, 124, [](D& d) { d.Levels(4, 1); }},
    {"FarAbove", false, 300, [](D& d) { d.Levels(60, 1); }},
    {"AboveAnElite", false, 106, [](D& d) { d.Levels(4, 1), d.MakeElite(*d.m_foe); }},
    {"FourLevelsBelow", false, (100 - 4) * 92 / 100, [](D& d) { d.Levels(1, 5); }},
    {"FarBelow", false, (100 - 40) * 75 / 100, [](D& d) { d.Levels(1, 41); }},
    {"Guts", false, 100 - 24, [](D& d) { D::Set(*d.m_foe, Param::Guts, 40), d.m_foe->SetHp(1000); }},
    {"Lying", false, 25, [](D& d) { d.Lay(*d.m_foe); }},
    {"LyingWithSkill", false, 60, [](D& d) { d.Lay(*d.m_foe); }, "ダウン攻撃力=40", 0, Skill::DownDamage, 50},
    {"BrokenInABurst", false, 150 * 80 / 100,
     [](D& d) {
         // The attack value of 50 counts in full, giving 150, but the defence value of 40 takes
         // away only a fifth, which leaves 120.
         d.m_foe->SetFlag(ObjectFlag::GuardBroken);
         d.m_player->SetFlag(ObjectFlag::BurstMode);
         D::Set(*d.m_player, Param::CounterAttack, 50);
         D::Set(*d.m_foe, Param::CounterDefence, 40);
     }},
    {"BrokenWeakPoint", false, 130,
     [](D& d) {
         // The weak point is not just filled but started with the break reaction, since the skill
         // counts only for one that is broken; its 30 percent make 130.
         d.m_foe->m_spWeakPoint->SetAmount(9000);
         d.m_foe->m_spWeakPoint->Start(nullptr, 0, ReactionKind::Break, MotionRequest::Recoil);
     },
     "", 0, Skill::BrokenWeakPointDamage, 30},
    {"Charge", false, 120, [](D& d) { d.m_player->m_combat.charge = 40; }, "", 0, Skill::ChargeDamage, 50},
    {"KindOfEnemy", false, 135, [](D& d) { d.Retype(0x5); }, "", 0, Skill::FirstTypeDamage + 2, 35},
    {"OtherKindOfEnemy", false, 100, [](D& d) { d.Retype(0x5); }, "", 0, Skill::FirstTypeDamage + 1, 35},
    {"ChainSkill", false, 110, {}, "", 1, Skill::ChainDamage, 10},
    {"ChainSkillInTheAir", false, 110, {}, "", 8, Skill::ChainDamage, 10},
    {"AirSkill", false, 110, {}, "", 14, Skill::AirDamage, 10},
    {"SkillOfAnotherSlot", false, 100, {}, "", 6, Skill::ChainDamage, 10},
    {"SingleSkill", false, 110, {}, "", 6, Skill::SingleDamage, 10},
    {"DoubleSkill", false, 110, {}, "", 16, Skill::DoubleDamage, 10},
    {"BurstSkill", false, 110, {}, "", 20, Skill::BurstDamage, 10},
    {"SecondAbilitySkill", false, 110, {}, "", 19, Skill::SecondAbilityDamage, 10},
    {"EmptySlot", false, 1, {}, "", 7},
    {"GuardedLight", false, 0, [](D& d) { d.Guard(*d.m_foe); }},
    {"GuardedHeavy", false, 25, [](D& d) { d.Guard(*d.m_foe); }, "攻撃LV=2"},
    {"GuardedFromAbove", false, 140 * 20 / 100, [](D& d) { d.Levels(6, 1), d.Guard(*d.m_foe); }},
    {"GuardedHeavyFromBelow", false, 95 * 90 / 100 / 10, [](D& d) { d.Levels(1, 6), d.Guard(*d.m_foe); }, "攻撃LV=2"},
    {"GuardCrushed", false, 100, [](D& d) { d.Guard(*d.m_foe); }, "フラグ=0x201"},
    {"ShareOfOwnHitPoints", false, 500, {}, "攻撃力=OwnHp(10)"},

    {"OnThePlayer", true, 300},
    {"EasyDifficulty", true, 210, [](D&) { SetGameLevel(1); }},
    {"EnemysLevel", true, 1081 * 30 / 100 * 110 / 100, [](D& d) { d.Levels(1, 3); }},
    {"HerLevel", true, 300 - 9, [](D& d) { d.Levels(10, 1); }},
    {"EnemysWeaponAttack", true, 195, [](D& d) { D::Set(*d.m_foe, Param::WeaponAttack, 0); }},
    {"HerAbilityDefence", true, 300 * 150 / 100 * 80 / 100,
     [](D& d) {
         // As above, the defence counts by half: 300 grows to 450, and 40 takes off 20 percent,
         // leaving 360.
         d.m_waza.attackType = 1;
         D::Set(*d.m_foe, Param::AbilityAttack, 50);
         D::Set(*d.m_player, Param::AbilityDefence, 40);
     }},
    {"EnemysBurst", true, 1800, [](D& d) { d.UseBurstMove(); }},
    {"HerThreshold", true, 0, {}, "", 0, Skill::DamageThreshold, 300},
    {"AboveHerThreshold", true, 300, {}, "", 0, Skill::DamageThreshold, 299},
    {"Graze", true, 1, {}, "", 0, Skill::Graze, 100},
    {"HerDownDefence", true, 75 * 40 / 100, [](D& d) { d.Lay(*d.m_player); }, "", 0, Skill::DownDefence, 60},
    {"HerBrokenDefence", true, 240, [](D& d) { d.m_player->SetFlag(ObjectFlag::GuardBroken); }, "", 0,
     Skill::BrokenDefence, 20},
};

class DamageTable : public Damages, public testing::WithParamInterface<DamageCase>
{
};

TEST_P(DamageTable, IsWhatTheRulesGive)
{
    const DamageCase& one = GetParam();
    // Arm has to come before Begin, and prepare after it, because it changes the units that Begin
    // has set up.
    Arm(2, one.skill, one.skillValue);
    Begin();
    if (one.prepare)
        one.prepare(*this);
    EXPECT_EQ(Damage(one.isByEnemy ? *m_foe : *m_player, kBlow + " " + one.fields, one.slot), one.expected);
}

// The names become part of the test names, so they must be unique and made of letters and digits
// only.
INSTANTIATE_TEST_SUITE_P(Hits, DamageTable, testing::ValuesIn(kCases),
                         [](const auto& info) { return info.param.name; });

TEST_F(Damages, AnyNumberFromATableGivesAResultInRange)
{
    Begin();
    // The extreme numbers go into the power, the corrections, the times and the speeds all at
    // once, so a sum or product that overflows shows as damage outside 1 to 5000 or as a gauge out
    // of its range.
    for (const int number : {INT_MIN, -1, 0, INT_MAX})
    {
        const std::string text = std::to_string(number);
        std::string fields = " 攻撃力=Status(" + text + ")";
        for (const char* label : {"技補正値", "攻撃補正", "装甲攻撃力", "弱点攻撃", "ダウン時間", "地上/速度",
                                  "地上/角度補正値", "地上/バウンド速度", "地上/減速率"})
            fields += std::string(" ") + label + "=" + text;
        m_waza.baseAttack = number;
        for (const int level : {0, INT_MAX})
        {
            m_foe->GetRecord().m_nLevel = level;
            for (CMeka* unit : {m_foe.Get(), m_player.Get()})
            {
                for (CMeka* each : {m_foe.Get(), m_player.Get()})
                {
                    // Both units and the hit stop start afresh for each strike; otherwise a foe
                    // already beaten, or a reaction still going on, would decide the result.
                    each->Reset();
                    each->SetHp(5000);
                }
                m_lpScreenSpeed->Reset();
                const int damage = Damage(*unit, kBlow + fields);
                EXPECT_GE(damage, 1) << number;
                EXPECT_LE(damage, 5000) << number;
                EXPECT_GE(unit->GetExcite(), 0);
                EXPECT_LE(unit->GetExcite(), unit->GetExciteGaugeMax());
            }
        }
    }
}

TEST_F(Damages, ArmourHoldsLayerByLayerAndThenBreaks)
{
    Begin();
    m_foe->m_nArmour4Max = 150;
    // The blow of 100 empties the first layer of 30 and takes the other 70 from the last, 150 - 70
    // = 80. Only 10 reach the hit points, and the foe does not even recoil.
    m_foe->m_nArmour = {30, 0, 0, 150};
    EXPECT_EQ(Damage(*m_player, kBlow), 10);
    EXPECT_EQ(m_foe->m_nArmour, (std::array{0, 0, 0, 80}));
    Run(20);
    EXPECT_EQ(m_foe->m_motionNo, MotionNo::Stand);
    EXPECT_EQ(m_foe->GetArmourSum(), 80) << "it grows back only after a while";

    // The damage loses all the armour, not just the share that has hit it.
    EXPECT_EQ(Damage(*m_player, kBlow + " 装甲攻撃力=200"), 100 - 80);
    EXPECT_EQ(m_foe->GetArmourSum(), 0);
    EXPECT_EQ(TraceMotions(*m_foe), (std::vector<int>{MotionNo::Recoil, MotionNo::Stand}));
    // After 300 frames the armour comes back by one point a frame, so the last 50 frames give 50.
    Run(300 + 50);
    EXPECT_EQ(m_foe->GetArmourSum(), 50);
}

TEST_F(Damages, LongCombosGetWeakerAndEndAfterAPause)
{
    Begin();
    const std::string blow = kBlow + " 初段補正=20 攻撃補正=5 攻撃終了補正=10";
    // The first hit counts in full. Later ones lose 20 once, and 5 and 10 for each hit before
    // them: 65, then 50, together 215.
    EXPECT_EQ(Damage(*m_player, blow), 100);
    EXPECT_EQ(Damage(*m_player, blow, 1), 100 - 20 - 5 - 10);
    EXPECT_EQ(Damage(*m_player, blow, 1), 100 - 20 - 10 - 20);
    const CAttackResultManager& results = m_player->GetResults();
    EXPECT_EQ(results.m_hits.combo, 3);
    EXPECT_EQ(results.m_damage.combo, 215);
    EXPECT_FALSE(results.GetPermissionFlag(1));

    RunUntil([&] { return !m_player->IsInWaza(); });
    EXPECT_EQ(m_foe->m_nHitRepeat, 1) << "for the attack that came twice";
    EXPECT_NEAR(RunUntil([&] { return results.m_attackCount.combo == 0; }), 30, 1);
    EXPECT_TRUE(results.GetPermissionFlag(1));

    const ATTACKRESULT& all = Party().statistics[PartyConfig::MainBattles];
    EXPECT_EQ(all.hits, 3u);
    EXPECT_EQ(all.mostComboDamage, 215u);
    EXPECT_EQ(all.largestHit, 100u);
    // The index is the length less one, so the combo of three hits is counted at 2.
    EXPECT_EQ(all.combosByLength[2], 1u);
    EXPECT_EQ(Party().tables[PartyConfig::MainBattles].groups.at(kSmallFoe).damageReceived, 215u);
    EXPECT_EQ(Damage(*m_player, kBlow), 100);
}

TEST_F(Damages, OnlyTheBurstTechniqueCountsAsAFinish)
{
    Begin();
    // All three kills count as defeated units, whichever slot they come from, even -1; only the
    // one by the burst slot is also a finish.
    for (const int slot : {0, -1, int{CommandSlot::Break}})
        m_player->GetResults().OnKill(slot, *m_foe);
    const ATTACKRESULT& all = Party().statistics[PartyConfig::MainBattles];
    EXPECT_EQ(all.defeatedUnits, 3u);
    EXPECT_EQ(all.anveltFinishes, 1u);
}

TEST_F(Damages, AKindOfCommandThatIsUsedAgainLosesItsRate)
{
    Begin();
    CAttackResultManager& results = m_player->GetResults();
    // Each use takes 30 off the rate, but it does not fall below 25: 70, 40, and then 25 instead
    // of 10. One blow of another kind gives 10 back, which makes the 35 below.
    for (const int rate : {70, 40, 25})
    {
        Strike(*m_player, kBlow, 8);
        m_player->EndWaza(false);
        EXPECT_EQ(results.GetCorrectionRate(8), rate);
    }
    Strike(*m_player, kBlow, 0);
    m_player->EndWaza(false);
    EXPECT_EQ(results.GetCorrectionRate(0), 70);
    EXPECT_EQ(results.GetCorrectionRate(3), 100);
    EXPECT_EQ(results.GetCorrectionRate(8), 35);

    results.Attack(21);
    results.CloseAttack(-1);
    // Four strikes have landed by now, and the pair of calls above must not add a fifth.
    EXPECT_EQ(results.m_attackCount.combo, 4);
}

TEST_F(Damages, GaugesMoveOnBothSides)
{
    Arm(2, Skill::ExtraForceStock, 1);
    Begin();
    Set(*m_player, Param::Recovery, 40);
    m_player->SetExcite(5000);
    Strike(*m_player, kBlow);
    EXPECT_EQ(m_player->GetExcite(), 5000 + 10) << "the first hit of a combo gains the least";
    Strike(*m_player, kBlow, 1);
    // The gain grows with the length of the combo, from 10 to 330. The third hit would bring 660
    // but repeats slot 1, so it gives half.
    EXPECT_EQ(m_player->GetExcite(), 5010 + 33 * 10);
    Strike(*m_player, kBlow, 1);
    EXPECT_EQ(m_player->GetExcite(), 5340 + 66 * 10 / 2);
    EXPECT_EQ(m_player->m_nForce, 1 + 11 + 22);

    // The foe has to be out of its recoil before it can strike back.
    RunUntil([&] { return m_foe->IsIdle(); });
    m_player->SetExcite(5000);
    Strike(*m_foe, kBlow);
    // Being hit for 300 costs her ten times as much excite but adds four thirds of it, 400, to her
    // force. With a recovery of 40, 120 of the 300 can be regained.
    EXPECT_EQ(m_player->GetExcite(), 5000 - 300 * 10);
    EXPECT_EQ(m_player->m_nForce, 34 + 300 * 4 / 3);
    EXPECT_EQ(m_player->m_combat.recoverableHp, 120);
}

TEST_F(Damages, AShotWhoseUnitIsGoneDoesNoHarm)
{
    Begin();
    AddUnit(kSmallFoe, Side::Enemy, 2000); // or the shot would go with the last enemy
    // An empty move is enough to put the foe into a move without a hit of its own; the shot is
    // then registered with the foe as its parent.
    Strike(*m_foe, "0 Variable 0");
    CBattleObjectParam param;
    param.parent = m_foe.Get();
    param.moveGroup = 0;
    param.move = AddMove("5 HitMeka 100 フラグ=1 地上/ヒットバック時間=20\n9 Change End");
    CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, Side::Enemy), param, false);
    // The unit goes while the shot is still on its way. It hits all the same and moves her, but
    // takes only a single point.
    m_foe->GetRecord().Delete();
    Run(60);
    EXPECT_EQ(m_player->m_combat.hp, 5000 - 1) << "nobody lends it his power";
    EXPECT_GE(RunUntil([&] { return m_player->IsIdle(); }), 0);
}

TEST_F(Damages, InASceneAHitMovesButDoesNotHurt)
{
    Begin();
    // The blow still asks for the recoil in this mode, so a scene can show it, but takes nothing.
    // With the event switch on it hurts as usual.
    g_battleMode = BattleMode::Script;
    EXPECT_EQ(Damage(*m_player, kBlow), 0);
    EXPECT_EQ(m_foe->m_nMotionRequest, MotionRequest::Recoil);
    g_scriptSwitches.event = 1;
    EXPECT_EQ(Damage(*m_player, kBlow), 100);
}

TEST_F(Damages, APartnerStrikesWithTheFirstFilledPlaceOfHerChain)
{
    Begin();
    CMeka& partner = AddPartner(1000);
    Set(partner, StatusParam::WeaponAttack, 90);
    CommandItem technique = CreateCommandItem(0, 1, false);
    technique.attack = 100;
    ASSERT_TRUE(GetItemStorage().AddCommand(technique));
    // Each row names the place asked for, the only filled one, and whether the strong technique is
    // found. The search goes on from 0 to 3 and from 8 to 10, but not from the ground chain to 8,
    // nor from 6 to 7.
    for (const auto& [asked, filled, isStrong] :
         {std::tuple(0, 0, true), {0, 3, true}, {8, 10, true}, {0, 8, false}, {6, 7, false}})
    {
        // All places are emptied first, so the technique of the round before cannot be found in
        // its old place.
        Party().heroines[1].commands.fill(-1);
        Party().SetEquipCommand(1, filled, technique.id);
        m_waza.partnerEquipNo = asked;
        const int hp = m_foe->m_combat.hp;
        Strike(partner, kBlow);
        // A blow without the technique takes next to nothing, so a loss above 10 shows that it was
        // used.
        EXPECT_EQ(hp - m_foe->m_combat.hp > 10, isStrong) << asked << ' ' << filled;
        Run(60);
    }
}

} // namespace
