/*
 * Checks the overlays that tell about hits, combos, targets and coming waves. Battle tests set
 * options or switches, deal damage through the fixture, let frames pass and then read the objects
 * found by Overlays, or the globals g_comboInfoList and g_comboTurn. The look of a damage value
 * and the border of the radar are plain calculations, tested without a battle.
 */
#include "HudFixture.h"
#include "battle/hud/info/CheckerStartEffect.h"
#include "battle/hud/info/ComboInfo.h"
#include "battle/hud/info/ComboInfoList.h"
#include "battle/hud/info/ComboTurn.h"
#include "battle/hud/info/DamageValue.h"
#include "battle/hud/info/EncountIcon.h"
#include "battle/hud/info/LockCursor.h"
#include "battle/hud/info/RadarMap.h"
#include "battle/rule/EncountManager.h"
#include "battle/shot/AttackMemory.h"

namespace
{

using Info = HudFixture;

TEST(DamageValueLook, GrowsWithTheDamageUpToALimit)
{
    using Look = CDamageValue::Look;
    // A negative damage counts as 0, whose look is not the smallest: its 30 and 180 lie above the
    // 16 and 140 of damage 1.
    EXPECT_EQ(CDamageValue::GetLook(-3), (Look{0, 30, 180}));
    EXPECT_EQ(CDamageValue::GetLook(1), (Look{1, 16, 140}));
    EXPECT_EQ(CDamageValue::GetLook(200), (Look{200, 41, 240}));
    EXPECT_EQ(CDamageValue::GetLook(999999999), (Look{99999, 64, 650}));
}

TEST_F(Info, AHitPopsAValueThatGoesByItself)
{
    Begin();
    Damage(*m_player, kBlow);
    EXPECT_EQ(Overlays<CDamageValue>().size(), 1u);
    EXPECT_GT(RunUntil([] { return Overlays<CDamageValue>().empty(); }), 30);

    Party().showsDamage = 0;
    // The hit must really deal damage, or the empty list below would prove nothing about the
    // setting.
    ASSERT_GT(Damage(*m_player, kBlow), 0);
    EXPECT_TRUE(Overlays<CDamageValue>().empty());
}

TEST_F(Info, TheComboPopupNeedsItsSwitch)
{
    Begin();
    Party().comboDisplayUnlocked = 1;
    // The display is unlocked, so the switch alone can hold the popup back.
    g_hudSwitch[HudSwitch::ComboPopup] = 0;
    GetBattleHud().OnComboGrown(*m_player);
    EXPECT_TRUE(Overlays<CComboInfo>().empty());
}

TEST_F(Info, TheComboPopupCountsThenTellsTheDamageAndGoes)
{
    Begin();
    Party().comboDisplayUnlocked = 1;
    TurnOn({HudSwitch::ComboPopup, HudSwitch::ComboDamage});
    int dealt = 0;
    for (const int slot : {0, 1, 6})
    {
        dealt += Damage(*m_player, kBlow, slot);
        // The frames between the hits let the popup take each one in; the three must end up in one
        // popup, not in three.
        Run(2);
    }
    ASSERT_EQ(Overlays<CComboInfo>().size(), 1u);
    // A tracking pointer, because the popup is destroyed during the test and the last check waits
    // for this pointer to turn null.
    const TObjectPointer<CComboInfo> popup(Overlays<CComboInfo>()[0]);
    EXPECT_EQ(popup->GetHits()->GetValue(), 3);
    // Damage has no number of its own while hits are still being counted; it appears later with
    // the sum of the three hits.
    EXPECT_EQ(popup->GetDamage(), nullptr);

    ASSERT_GT(RunUntil([&] { return popup->GetDamage() != nullptr; }), 0);
    EXPECT_EQ(popup->GetDamage()->GetValue(), dealt);
    EXPECT_EQ(popup->GetHits()->GetValue(), 3);
    EXPECT_GT(RunUntil([&] { return !popup; }), 30);
}

TEST_F(Info, AMenuTakesPopupsAwayForGood)
{
    Begin();
    Party().comboDisplayUnlocked = 1;
    TurnOn({HudSwitch::ComboPopup});
    Damage(*m_player, kBlow);
    GetBattleHud().OnComboGrown(*m_player);
    m_opBattleInfoManager->ShowCheckerStart();
    Run(3);
    ASSERT_FALSE(Overlays<CComboInfo>().empty());

    HideBattleHud();
    // The list is only hidden and comes back with the HUD, unlike the popups, which must be gone
    // after it is shown again.
    EXPECT_FALSE(g_comboInfoList->m_bVisible);
    Run(70);
    ShowBattleHud();
    EXPECT_TRUE(g_comboInfoList->m_bVisible);
    EXPECT_TRUE(Overlays<CComboInfo>().empty());
    EXPECT_TRUE(Overlays<CDamageValue>().empty());
    EXPECT_TRUE(Overlays<CCheckerStartEffect>().empty());
    EXPECT_EQ(Overlays<CRadarMap>().size(), 1u);
}

TEST_F(Info, TheTableHasARowForEachCommandAndTheTotal)
{
    // Set before Begin, so the list is built as a table from the start; tests that change the mode
    // later call Setup themselves.
    Party().comboDisplayMode = CComboInfoList::Table;
    Begin();
    const int first = Damage(*m_player, kBlow, 0);
    const int second = Damage(*m_player, kBlow, 6);
    Run(1);
    const auto& lines = g_comboInfoList->GetLines();
    // A row's index is its command slot, so slot 6 stands in lines[6] even though slots between
    // had no hit, and the total comes last.
    ASSERT_EQ(std::ssize(lines), CommandSlot::Count + 1);
    EXPECT_EQ(lines[0]->GetDamage(), first);
    EXPECT_EQ(lines[1]->GetHits(), 0);
    EXPECT_EQ(lines[6]->GetDamage(), second);
    EXPECT_EQ(lines.back()->GetHits(), 2);
    EXPECT_EQ(lines.back()->GetDamage(), first + second);
}

TEST_F(Info, ARowIsFaintUntilItsCommandRunsOrHasHit)
{
    Begin();
    for (const int mode : {CComboInfoList::Table, CComboInfoList::Rolling})
    {
        // The rows may be made while the move runs already.
        Strike(*m_player, "", 6, 20);
        Party().comboDisplayMode = mode;
        g_comboInfoList->Setup();
        for (const int slot : {0, 6})
            g_comboInfoList->AddEntry(*m_player, CreateAttackMemory(slot, slot));
        const auto& lines = g_comboInfoList->GetLines();
        const bool isTable = mode == CComboInfoList::Table;
        // The table finds slots 0 and 6 at those indices with the total at the end. The rolling
        // list has the total in front and then the entries in the order added, so they stand at 1
        // and 2.
        const CComboInfoParts& other = *lines[isTable ? 0 : 1];
        const CComboInfoParts& running = *lines[isTable ? 6 : 2];
        const CComboInfoParts& total = *(isTable ? lines.back() : lines.front());
        EXPECT_EQ(running.GetAlpha(), 256) << mode;
        EXPECT_EQ(other.GetAlpha(), 96) << mode;
        EXPECT_EQ(total.GetAlpha(), 128) << mode;
        // No frame runs before the next check, so the row must turn faint at once when the move
        // ends.
        m_player->EndWaza(false);
        EXPECT_EQ(running.GetAlpha(), 96) << mode;
        EXPECT_EQ(total.GetAlpha(), 128) << mode;
        Damage(*m_player, kBlow, 6);
        EXPECT_EQ(running.GetAlpha(), 256) << mode << ": any hit of the command counts";
        EXPECT_EQ(other.GetAlpha(), 96) << mode;
        // Without this the hit on slot 6 would carry over into the second mode, and its row would
        // stay at 256 after EndWaza.
        m_player->GetResults().ResetCombo(true);
    }
}

TEST_F(Info, TheRollingListKeepsOnlyAttacksThatStillFly)
{
    Begin();
    Party().comboDisplayMode = CComboInfoList::Rolling;
    g_comboInfoList->Setup();
    // An attack with holders still flies, one with 0 is over. Each brings 100 damage from before
    // it enters the list.
    const auto add = [&](int serial, int holders) {
        const auto log = CreateAttackMemory(0, serial);
        log->holders = holders;
        log->AddHit(100);
        g_comboInfoList->AddEntry(*m_player, log);
        return log;
    };
    const auto flying = add(0, 1);
    add(1, 0);
    const auto& lines = g_comboInfoList->GetLines();
    ASSERT_EQ(lines.size(), 3u);
    // The rows are the total, the flying attack and the finished one. When the last is dropped,
    // the flying one must move down to this place.
    const int bottom = lines[2]->m_nTargetY;
    EXPECT_LT(lines[1]->m_nTargetY, bottom);

    g_comboInfoList->Update();
    // The memory now holds 100 and 30, but the row must show 30, not 130.
    flying->AddHit(30);
    Run(2);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[1]->m_nTargetY, bottom);
    EXPECT_EQ(lines[1]->GetDamage(), 30) << "what it did in the last combo does not count";
    EXPECT_EQ(GetAttackMemories(), std::vector{flying});
}

TEST_F(Info, ATrialWantsItsMovesInOrder)
{
    using enum CComboTurn::Outcome;
    using State = CComboTurnParts::State;
    // The trial wants 0, 1, 6. A further move after completion changes nothing. In 0, 6, 6 the
    // second move is wrong, and the plate of 6 is marked as missed while that of 1 keeps waiting.
    // In 8, 1, 6 no plate belongs to 8, so none is marked, and the right moves after it no longer
    // count.
    const struct
    {
        std::vector<int> played;
        CComboTurn::Outcome outcome;
        std::vector<State> plates;
    } kCases[] = {
        {{0, 1}, Running, {State::Matched, State::Matched, State::Waiting}},
        {{0, 1, 6}, Completed, {State::Completed, State::Completed, State::Completed}},
        {{0, 1, 6, 8}, Completed, {State::Completed, State::Completed, State::Completed}},
        {{0, 6, 6}, Failed, {State::Matched, State::Waiting, State::Missed}},
        {{8, 1, 6}, Failed, {State::Waiting, State::Waiting, State::Waiting}},
    };
    Begin();
    g_comboTurn = std::make_unique<CComboTurn>();
    for (const auto& [played, outcome, plates] : kCases)
    {
        // One trial object serves all cases, and three plates are expected each time. Adding moves
        // after a check must therefore start afresh, even after the first case, which is still
        // running.
        for (const int slot : {0, 1, 6})
            g_comboTurn->AddMove(slot);
        for (int i = 0; i < std::ssize(played); ++i)
            g_comboTurn->Check(i, played[i]);
        EXPECT_EQ(g_comboTurn->GetOutcome(), outcome);
        std::vector<State> states;
        for (const auto& plate : g_comboTurn->GetParts())
            states.push_back(plate->GetState());
        EXPECT_EQ(states, plates);
    }
}

TEST_F(Info, OneLockCursorStaysWithTheTarget)
{
    Begin();
    TurnOn({HudSwitch::LockCursor});
    CMeka& other = AddUnit(kSmallFoe, Side::Enemy, 1100);
    // The target changes while the first enemy is still there, so a cursor left behind on it would
    // be counted below.
    m_player->SetTarget(&other);
    Run(40);
    EXPECT_EQ(Overlays<CLockCursor>().size(), 1u);
    // Both enemies go, so that no other target is left for the cursor to move to.
    m_foe->Release();
    other.Release();
    Run(40);
    EXPECT_TRUE(Overlays<CLockCursor>().empty());
}

TEST_F(Info, ComingWavesStandInARowWithTheirTimes)
{
    Begin();
    const auto add = [](int delay, bool isDisplayed) {
        m_lpEncountManager->AddUnit(0, delay, Side::Enemy, kSmallFoe, 0, 100, 0, 0, -1, false, isDisplayed);
    };
    // At 60 frames a second this is 75 seconds, shown as 1:15 even after one frame has run.
    add(75 * 60, true);
    add(60, false);
    add(999999999, true);
    Run(1);
    const CEncountIcon& icons = *Overlays<CEncountIcon>().at(0);
    const auto waves = icons.ListWaves();
    ASSERT_EQ(waves.size(), 2u);
    EXPECT_EQ(std::tuple(waves[0].place, waves[0].minutes, waves[0].seconds), std::tuple(0, 1, 15));
    // The hidden wave takes no place, so the third one stands at 1, and its huge delay is cut to
    // 99 minutes.
    EXPECT_EQ(std::pair(waves[1].place, waves[1].minutes), std::pair(1, 99));

    for (int i = 0; i < 20; ++i)
        add(60, true);
    // There are 22 displayed waves by now, but the row ends at 12.
    EXPECT_EQ(icons.ListWaves().size(), 12u);
}

TEST(RadarBorder, PutsIconsWhereTheLineFromThePlayerLeavesTheScreen)
{
    // The view is twice as large as the screen.
    const Rect view{1000, 0, 3560, 1440};
    const Point screen{1280, 720};
    // On the screen the player is at ((2280 - 1000) / 2, 1000 / 2) = (640, 500), where the lines
    // to the targets begin.
    const Point player{2280, 1000};
    RadarBorder border(view, screen, player, 0);
    EXPECT_EQ(border.Place({5000, 1000}), (Point{1230, 500}));
    // The same border object remembers the icon placed before, so this one moves up by 30 instead
    // of covering it.
    EXPECT_EQ(border.Place({6000, 1000}), (Point{1230, 470})) << "stacked";
    // The target lies at (-540, 100) on the screen. The line reaches the left margin of 50
    // halfway, after 590 of 1180, and has then risen by 200 of 400, from 500 to 300.
    EXPECT_EQ(border.Place({-80, 200}), (Point{50, 300}));
    EXPECT_EQ(border.Place({2280, -900}), (Point{640, 50}));
    // A target inside the view needs no icon.
    EXPECT_EQ(border.Place(player), std::nullopt);
    // Height 1500 would be 750 on the screen, which is held at 720.
    EXPECT_EQ(RadarBorder(view, screen, {2280, 1500}, 0).Place({232, 1500}), (Point{50, 720})) << "a low floor";
    // The last argument moves the right margin outwards, from 1230 to 1430.
    EXPECT_EQ(RadarBorder(view, screen, player, 200).Place({50000, 1000}), (Point{1430, 500}));
}

} // namespace
