/*
 * Runs small fights frame by frame and checks what the gauges show: hit points, armour, excite,
 * force, money, levels and traits. The tests change a unit or the party, or call the hooks of the
 * battle display, then let frames pass, because most gauges move towards a new value and do not
 * jump to it. Objects are counted below the gauge manager to see that pieces appear and go away
 * again. Pointers that notice the end of their object are used where a gauge or unit may vanish in
 * between.
 */
#include "HudFixture.h"
#include "battle/hud/gauge/ExciteGauge.h"
#include "battle/hud/gauge/HpGauge.h"
#include "battle/hud/gauge/MainGauge.h"
#include "battle/hud/gauge/MiniGauge.h"
#include "battle/hud/gauge/MoneyGauges.h"
#include "battle/hud/gauge/RoundGauges.h"
#include "battle/script/BattleSave.h"
#include "battle/shot/Shot.h"
#include "battle/unit/ExciteGaugeData.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "game/SceneSteps.h"
#include "game/party/SkillEffect.h"
#include "waza/unit/MekaGroup.h"

namespace
{

class Gauges : public HudFixture
{
protected:
    static CMainGauge* Main(CGaugeManager::Slot slot) { return m_opGaugeManager->GetMainGauge(slot); }
    static CHpGauge& TargetsHp() { return *Main(CGaugeManager::Target)->GetHpGauge(); }
    static CExciteGauge& Excite() { return *Main(CGaugeManager::Player)->GetExciteGauge(); }
    static CForceGauge& Force() { return *Main(CGaugeManager::Player)->GetForceGauge(); }

    // The resting level is set to the same value, or the gauge would drift away from it during the
    // 70 frames. They give the display time to catch up. A failed ASSERT ends this helper but not
    // the test.
    void KeepExcite(int value)
    {
        CExciteGaugeData& data = *m_player->GetExciteGaugeData();
        data.m_nMaximum = 3 * kGaugeStock;
        data.m_nRestingLevel = value;
        data.Set(value);
        Run(70);
        ASSERT_EQ(m_player->GetExcite(), value);
    }
};

TEST_F(Gauges, AFightOpensThemAndLeavesNoneBehind)
{
    Begin();
    EXPECT_EQ(m_opGaugeManager->GetGaugeUnit(CGaugeManager::Player), m_player.Get());
    EXPECT_EQ(m_opGaugeManager->GetGaugeUnit(CGaugeManager::Target), m_foe.Get());
    EXPECT_TRUE(m_opGaugeManager->FindMiniGauge(*m_player));
    EXPECT_TRUE(m_opGaugeManager->FindMiniGauge(*m_foe));
    EXPECT_TRUE(m_opGaugeManager->IsStockExpGaugeVisible());
    Run(20);
    // A blow shortly before the end, so that the pieces it leaves have to be cleared away too.
    Damage(*m_player, kBlow);

    GetBattleHud().OnBattleReleased();
    Run(40);
    EXPECT_TRUE(Below(*m_opGaugeManager).empty());
    EXPECT_TRUE(Below(*m_opBattleInfoManager).empty());
}

TEST_F(Gauges, AWalkHasNone)
{
    AddPlayer(1000).RefreshGauge();
    Run(2);
    EXPECT_TRUE(Below(*m_opGaugeManager).empty());
}

TEST_F(Gauges, TheRightOneFollowsTheTarget)
{
    Begin();
    // Becomes empty when the gauge is deleted. The slot already gives the new gauge while the old
    // one is still sliding out, so both exist for a time.
    const CObjectPointer former(Main(CGaugeManager::Target));
    CMeka& other = AddUnit(kSmallFoe, Side::Enemy, 1100);
    m_player->SetTarget(&other);
    EXPECT_EQ(m_opGaugeManager->GetGaugeUnit(CGaugeManager::Target), &other);
    EXPECT_TRUE(former) << "it slides out first";
    Run(20);
    EXPECT_FALSE(former);
}

TEST_F(Gauges, TheDamageLayerStandsUntilTheComboIsOver)
{
    Begin();
    const int lost = Damage(*m_player, kBlow) + (Run(8), Damage(*m_player, kBlow, 1));
    ASSERT_GT(lost, 0);
    Run(10);
    // 5000 is what the foe began with. The layer still shows it although the hit points are
    // already lower.
    EXPECT_EQ(TargetsHp().GetDrainedHp(), 5000);
    EXPECT_GT(RunUntil([&] { return TargetsHp().GetDrainedHp() < 5000; }), 0);
    // Seen at the first frame in which the layer moves: it has to be between the old and the new
    // value.
    EXPECT_GT(TargetsHp().GetDrainedHp(), 5000 - lost) << "it does not jump";
    EXPECT_GT(RunUntil([&] { return TargetsHp().GetDrainedHp() == m_foe->m_combat.hp; }), 0);
    Run(1);
    // The attacker is forgotten one frame after the layer has caught up.
    EXPECT_EQ(TargetsHp().GetAttacker(), nullptr);
}

TEST_F(Gauges, AHitLeavesItsPieceAlsoWhenTheShooterHasGone)
{
    Begin();
    Run(20);
    // The signed size can be compared with a plain int.
    const auto countPieces = [] { return std::ssize(Below<CHpDamageGauge>(TargetsHp())); };
    for (const bool hasGone : {false, true})
    {
        CMeka& archer = AddUnit(kSmallFoe, Side::Player, 900);
        CBattleObjectParam param;
        param.parent = &archer;
        param.moveGroup = 0;
        param.move = AddMove("5 HitMeka 100 フラグ=1 地上/タイプ=5\n9 Change End");
        archer.m_combat.commandSlot = 0;
        CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, Side::Player), param, false);
        // The shot is already on its way and still has the archer as its parent. The hit must be
        // shown without relying on her.
        if (hasGone)
            archer.Release();
        const int hp = m_foe->m_combat.hp;
        ASSERT_GE(RunUntil([&] { return m_foe->m_combat.hp < hp; }, 20), 0);
        Run(2);
        EXPECT_EQ(countPieces(), 1) << hasGone;
        // Waits until the piece has gone, so that the second round starts from none.
        RunUntil([&] { return countPieces() == 0; });
    }
}

TEST_F(Gauges, AHealIsShownBeforeTheBarCatchesUp)
{
    Begin();
    m_foe->SetHp(1000);
    // SetHp moves the layer along at once, where a blow would leave it standing.
    EXPECT_EQ(TargetsHp().GetDrainedHp(), 1000) << "what a script sets is no damage";
    m_foe->AddRecoverableHp(500);
    m_foe->AddHp(500);
    Run(3);
    // Three frames after the heal the bar still stands at the old value; it reaches 1500 later.
    EXPECT_EQ(TargetsHp().GetHealedHp(), 1000);
    EXPECT_GT(RunUntil([&] { return TargetsHp().GetHealedHp() == 1500; }), 0);
}

TEST_F(Gauges, EachFurtherBarHasAnIcon)
{
    Begin();
    // A bar holds 2000 and the current one has no icon: 4001 needs three bars and so shows two
    // icons, 4000 fills exactly two and shows one. The last pair goes up again, so icons must also
    // come back.
    for (const auto& [hp, icons] : {std::pair{5000, 2}, {4001, 2}, {4000, 1}, {2000, 0}, {1, 0}, {2001, 1}})
    {
        m_foe->SetHp(hp);
        Run(30);
        EXPECT_EQ(std::ssize(Below<CHpRestGauge>(TargetsHp())), icons) << hp;
    }
}

TEST_F(Gauges, LostArmourFliesOffAndIsGone)
{
    Begin();
    m_foe->SetArmour4(100);
    Run(1);
    // Counted after a frame with full armour, so the difference is only what the loss adds.
    const std::size_t before = Below(TargetsHp()).size();
    m_foe->SetArmour4(50);
    GetBattleHud().OnArmourHit(*m_foe);
    EXPECT_EQ(Below(TargetsHp()).size(), before + 12) << "one for each pixel";
    Run(40);
    EXPECT_EQ(Below(TargetsHp()).size(), before);
}

TEST_F(Gauges, StocksComeAndGo)
{
    Begin();
    // The full bar stands for the last stock of the maximum.
    for (const auto& [value, stocks] : {std::pair{9999, 0}, {25000, 2}, {30000, 2}, {29999, 2}, {10000, 1}, {0, 0}})
    {
        // Stocks are 10000 each and the maximum is three. At 30000 three stock objects exist, but
        // two are counted as shown, and at 29999 only two exist.
        KeepExcite(value);
        EXPECT_EQ(Excite().GetShownValue(), value);
        EXPECT_EQ(Excite().CountShownStocks(), stocks) << value;
        EXPECT_EQ(std::ssize(Below(Excite())), value / kGaugeStock) << value;
    }
}

TEST_F(Gauges, OnlyThePlayersShortageFlashes)
{
    Begin();
    // The foe's shortage must not reach the gauges, which belong to the player.
    GetBattleHud().OnExciteShortage(*m_foe);
    GetBattleHud().OnForceShortage(*m_foe);
    EXPECT_FALSE(Excite().IsFlashing());
    EXPECT_FALSE(Force().IsFlashing());

    m_player->m_nForceStocks = 0;
    GetBattleHud().OnForceShortage(*m_player);
    EXPECT_FALSE(Force().IsFlashing()) << "she has no such gauge";
    m_player->m_nForceStocks = 1;
    GetBattleHud().OnForceShortage(*m_player);
    EXPECT_FALSE(Excite().IsFlashing());
    EXPECT_TRUE(Force().IsFlashing());

    GetBattleHud().OnExciteShortage(*m_player);
    Run(20);
    GetBattleHud().OnEvasionShortage(*m_player);
    // 20 frames have passed and 10 are left, so the flash lasts 30. Had the evasion started it
    // anew, it would take longer.
    EXPECT_EQ(RunUntil([] { return !Excite().IsFlashing(); }), 10) << "an evasion lets the flash run out";
}

// A skill fills it at each beginning, so the walk before does not show it empty.
TEST_F(Gauges, BetweenTwoFightsForceIsWhatTheNextOneBeginsWith)
{
    Begin();
    Arm(2, SkillEffect::ForceAtStart, 4000);
    m_player->GetRecord().m_pStatus->SetParam(StatusLayer::Base, StatusParam::ForceStocks, 1);
    // Keeps giving the force after the unit has been released, when it has to come from the
    // record.
    const GaugeSubject subject(m_player.Get());
    m_player->GetRecord().SetForce(1000);
    EXPECT_EQ(subject.GetForce(), 1000);
    m_player->Release();
    Run(2);
    // The 1000 on record and the 4000 that the skill adds at the start of the next fight.
    EXPECT_EQ(subject.GetForce(), 5000);
}

TEST_F(Gauges, AMenuHidesThemAlsoThoseThatOpenMeanwhile)
{
    Begin();
    Run(20);
    // Taken after the gauges have slid in, as the place to which they must return.
    const int exciteY = Excite().GetY();
    HideBattleHud();
    // Opens a new target gauge while all are hidden; it must be hidden as well and appear with the
    // others.
    m_player->SetTarget(&AddUnit(kSmallFoe, Side::Enemy, 1100));
    Run(20);
    EXPECT_EQ(Main(CGaugeManager::Player)->m_nAlpha, 0);
    EXPECT_EQ(Main(CGaugeManager::Target)->m_nAlpha, 0);
    EXPECT_EQ(Excite().GetY(), exciteY + hud::kSlideWay);

    ShowBattleHud();
    Run(20);
    EXPECT_EQ(Main(CGaugeManager::Player)->m_nAlpha, hud::kFullAlpha);
    EXPECT_EQ(Main(CGaugeManager::Target)->m_nAlpha, hud::kFullAlpha);
    EXPECT_EQ(Excite().GetY(), exciteY);
}

TEST_F(Gauges, TheFourthButtonTogglesTheSmallExciteGauge)
{
    Begin();
    // The excite gauge within the small gauge over the player, not the large one, which has to
    // stay as it is.
    const CExciteGauge& small = *Below<CExciteGauge>(*m_opGaugeManager->FindMiniGauge(*m_player)).at(0);
    const bool wasShown = small.IsShown();
    Hold(InputBit::Fourth);
    Run(2);
    EXPECT_NE(small.IsShown(), wasShown);
    EXPECT_TRUE(Excite().IsShown());
}

// All seven have the same build and the same moves.
TEST_F(Gauges, TheSmallOneLeavesHerFaceFree)
{
    constexpr int kHead = 3; // the column of the model; the joint is the neck
    constexpr int kBrowsAboveNeck = 30;
    constexpr int kGaugeHeight = 13;
    Begin();
    const CObjectPointer small(m_opGaugeManager->FindMiniGauge(*m_player));
    // The least room between gauge and brows in so many frames, and until her move has ended.
    const auto measure = [&](int frames) {
        // The starting value is also the most that can be returned; what matters is whether the
        // room falls below zero.
        float room = kGaugeHeight;
        // Goes on past the given frames until the move is over, so a long move is measured to its
        // end.
        for (; frames > 0 || m_player->IsInWaza(); --frames)
        {
            Run(1);
            const float neck = m_player->m_model.unit->GetPart(kHead)->GetPosition().y - m_player->GetY();
            // Heights grow downwards and are taken relative to the unit. With the neck at -80 and
            // the gauge at -130, the room is -80 - 30 + 130 - 13 = 7. Below zero the gauge covers
            // the brows.
            room = std::min(room, neck - kBrowsAboveNeck - small->GetY() - kGaugeHeight);
        }
        return room;
    };
    constexpr std::uint32_t kHeld[] = {0, InputBit::Right, InputBit::Third, InputBit::Up};
    for (const std::uint32_t held : kHeld)
    {
        Hold(held);
        EXPECT_GE(measure(40), 0) << "with the buttons " << held;
        // Lets go of the button and waits until she stands again, so that each button is tried
        // from the same pose.
        Hold(0);
        measure(40);
    }
    const CMekaGroup& group = *m_player->m_pMekaGroup;
    for (int move = 0; move < group.GetWazaCount(); ++move)
    {
        // The numbering of moves has gaps.
        if (!group.HasWaza(move))
            continue;
        m_player->m_nPendingWaza = move;
        EXPECT_GE(measure(20), 0) << "in move " << move;
    }
}

TEST_F(Gauges, TheyOutliveTheirUnits)
{
    Begin();
    const auto screen = g_surfaceManager->Create(1280, 720, 0);
    // Leaves damage pieces in the gauges, which then also have to do without their units.
    Damage(*m_player, kBlow);
    const CObjectPointer small(m_opGaugeManager->FindMiniGauge(*m_foe));
    m_foe->Release();
    m_player->Release();
    for (int frame = 0; frame < 80; ++frame)
    {
        Run(1);
        // Drawing is tested as well as running, since both could reach for a unit that has gone.
        DrawHud(*screen);
    }
    EXPECT_FALSE(small);
}

TEST_F(Gauges, AbsurdValuesMakeNoFloodOfObjects)
{
    Begin();
    const auto screen = g_surfaceManager->Create(1280, 720, 0);
    // Jumps from one extreme to the other and back, so both huge gains and huge losses are shown.
    for (const int value : {999999999, 0, 999999999, 1})
    {
        for (CMeka* unit : {m_player.Get(), m_foe.Get()})
        {
            unit->m_combat.maxHp = value;
            // At least one hit point, so the units stay alive when the value is 0.
            unit->m_combat.hp = std::max(value, 1);
            unit->m_combat.recoverableHp = value;
            unit->GetExciteGaugeData()->m_nMaximum = unit->GetExciteGaugeData()->m_nCurrent = value;
            unit->SetArmour4(value);
            // The fields were set directly, so the display has to be told of the change.
            GetBattleHud().OnHpChanged(*unit);
            GetBattleHud().OnArmourHit(*unit);
        }
        Party().money = value;
        for (int frame = 0; frame < 70; ++frame)
        {
            Run(1);
            DrawHud(*screen);
        }
        EXPECT_LT(Below(*m_opGaugeManager).size(), 500u) << value;
    }
}

TEST_F(Gauges, MoneyIsCountedUpToEightDigits)
{
    Begin();
    const CStockExpGauge& panel = *Below<CStockExpGauge>(*m_opGaugeManager).at(0);
    Party().money = 1000;
    Run(5);
    EXPECT_GT(panel.GetShownAmount(), 0);
    // After five frames the count is under way: neither still at 0 nor already at 1000.
    EXPECT_LT(panel.GetShownAmount(), 1000);
    // What is shown stays between 0 and 99999999, whatever the party owns.
    for (const auto& [money, shown] : {std::pair{1000, 1000}, {123456789, 99999999}, {-5, 0}})
    {
        Party().money = money;
        Run(32);
        EXPECT_EQ(panel.GetShownAmount(), shown);
    }
}

TEST_F(Gauges, TheCellsCountPieceByPieceAndLoseAtOnce)
{
    Party().money = 0;
    m_opGaugeManager->OpenAnveltGauge(300, -1, false, false);
    Party().money = 12;
    const int frames = RunUntil([] { return CAnveltGauge::GetShownAmount() == 12; });
    // Twelve cells take at least twelve frames, so no frame adds more than one on average. The
    // loss of ten must take less than a quarter of that time.
    EXPECT_GE(frames, 12);
    Party().money = 2;
    EXPECT_LT(RunUntil([] { return CAnveltGauge::GetShownAmount() == 2; }), frames / 4);

    m_opGaugeManager->OpenAnveltGauge(300, -1, true, true);
    Run(30);
    // Opening the gauge a second time must not leave two of them.
    EXPECT_EQ(Below<CAnveltGauge>(*m_opGaugeManager).size(), 1u);
}

TEST_F(Gauges, TheCellsBeginWithWhatALoadedGameOwns)
{
    Party().money = 500;
    // Called before the gauge opens, so that it starts at 500 and does not count up from what was
    // shown before. Later gains are counted piece by piece again.
    CAnveltGauge::SkipCounting();
    m_opGaugeManager->OpenAnveltGauge(300, -1, false, false);
    EXPECT_EQ(CAnveltGauge::GetShownAmount(), 500);
    Party().money = 503;
    EXPECT_GE(RunUntil([] { return CAnveltGauge::GetShownAmount() == 503; }), 3);
}

TEST_F(Gauges, TheCellsOfAStoryGoWithItsScene)
{
    // Ends the fight first, so the gauge opened next belongs to a story scene. Releasing that
    // scene with its field must take the gauge manager with it.
    ReleaseBattleMode();
    GetGaugeManager().OpenAnveltGauge(300, -1, false, false);
    ReleaseBattleScene({.releaseField = true});
    EXPECT_FALSE(m_opGaugeManager);
}

TEST_F(Gauges, AnEnemysTraitsAreListedWithoutItsSize)
{
    Begin();
    const auto list = [&](std::uint32_t effects) {
        // Sets the bits in the record and opens the gauge anew, because the traits are read from
        // there.
        m_foe->GetRecord().m_nEffects = effects;
        m_opGaugeManager->OpenMainGaugeAt(CGaugeManager::Target, m_foe->GetRecord(), false);
        return Main(CGaugeManager::Target)->GetTraits();
    };
    EXPECT_TRUE(list(UnitEffect::Large | UnitEffect::Tiny).empty());
    // With every bit set there is not room for all: the list ends at seven, and the last icon
    // stands for the rest.
    const auto all = list(~0u);
    ASSERT_EQ(all.size(), 7u);
    EXPECT_EQ(all.back().frame, CMainGauge::TraitIcon::kMore);
    EXPECT_GT(all[1].y, all[0].y);
}

TEST_F(Gauges, ExperienceBringsEveryLevelThatItPaysFor)
{
    // A negative amount and a heroine who does not exist must both change nothing.
    m_opGaugeManager->AddExperience(0, -5);
    m_opGaugeManager->AddExperience(99, 1000);
    EXPECT_EQ(Party().heroines[0].level, 1);
    m_opGaugeManager->AddExperience(0, 100000);
    EXPECT_GT(Party().heroines[0].level, 2);
    EXPECT_EQ(Party().heroines[1].level, 1);
}

// The camp opens over practice, whose fighters stay where they are: a level bought there gives what it costs.
TEST_F(Gauges, OnlyRealFightsRaiseExperienceAndShareIt)
{
    // Effect 117 at 50 percent turns 4 points into 6 for the leader. Effect 118 gives the partner
    // 2 and leaves the leader her 4. In practice neither has any effect.
    constexpr struct
    {
        int mode;
        int effect;
        int leader;
        int partner;
    } Cases[] = {
        {BattleMode::Adventure, 117, 6, 0}, // more of it
        {BattleMode::Adventure, 118, 4, 2}, // the partner has a share
        {BattleMode::Practice, 117, 4, 0},
        {BattleMode::Practice, 118, 4, 0},
    };
    Begin();
    AddPartner(900);
    for (const auto& [mode, effect, leader, partner] : Cases)
    {
        // Uses the same slot in each round, so the effect of the round before is replaced and does
        // not add up.
        Arm(1, effect, 50);
        Party().heroines[0].experience = Party().heroines[1].experience = 0;
        g_battleMode = mode;
        m_opGaugeManager->AddExperience(0, 4);
        EXPECT_EQ(Party().heroines[0].experience, leader) << mode << ' ' << effect;
        EXPECT_EQ(Party().heroines[1].experience, partner) << mode << ' ' << effect;
    }
}

TEST(GaugeLevel, HasTwoDigitsAndTellsTheGapByItsColor)
{
    EXPECT_EQ(FormatLevel(9), "Lv.09");
    EXPECT_EQ(FormatLevel(10), "Lv.10");
    EXPECT_EQ(FormatLevel(120), "Lv.120");
    EXPECT_EQ(GetLevelColor(0), 0xFFFFFFu);
    // Each level of difference takes 0x10 from two of the colours: two levels turn FF into DF. A
    // positive gap shades towards red, a negative one towards blue, and neither goes below 0x40,
    // however large the gap.
    EXPECT_EQ(GetLevelColor(2), 0xFFDFDFu);
    EXPECT_EQ(GetLevelColor(-2), 0xDFDFFFu);
    EXPECT_EQ(GetLevelColor(999999999), 0xFF4040u);
}

} // namespace
