/*
 * Plays fights frame by frame and checks their course: how enemies arrive, which condition decides
 * the end, what follows the decision and how the leader is exchanged. A typical test places units
 * or queues arrivals, starts the fight, advances it with Run and then reads the battle's globals
 * and managers. Conditions are met by reports, which come from the running fight or straight from
 * the test through CheckCondition. The managers and globals are shared state, so expectations
 * depend on what was set before BeginFight and on how many frames have run since.
 */
#include "battle/mode/BattleFixture.h"

#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleStep.h"
#include "battle/rule/EncountManager.h"
#include "battle/shot/Shot.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/Camera.h"

namespace
{

class Fight : public BattleFixture
{
protected:
    // Ids under which conditions are registered and which GetDecidingId returns. They are labels
    // and not ranks: kLost is 50 but is registered with order 0, and so it beats an event of order
    // 3.
    static constexpr int kWon = 0;
    static constexpr int kLost = 50;

    static CBattleEventManager& Events() { return *m_lpBattleEventManager; }

    // Only queues an arrival; the enemy enters later, while frames run. The threshold is the
    // number of enemies still standing at which its delay begins to count, so 0 waits for an empty
    // field and 9 hardly waits at all.
    static void SendFoe(int threshold, int delay, int point = 0, bool appearsWhenEmpty = false)
    {
        m_lpEncountManager->AddEnemy(threshold, delay, Side::Enemy, 0, 1, 100, point, CEncount::OnGround,
                                     appearsWhenEmpty, true, true, -1);
    }

    // Makes the enemies vanish without a blow. The frame run afterwards lets the fight take
    // notice, which is why the victory test can read the deciding condition directly after this
    // call.
    static void RemoveFoes()
    {
        for (CMeka& unit : GetUnits())
            if (unit.GetSide() == Side::Enemy)
                unit.OnVanished();
        Run(1);
    }

    static int CountFoes() { return CBattleCommon::CountRemainingEnemies(); }

    // Runs before each test body, so the enemy's group is already requested when a test adds or
    // queues one.
    Fight() { m_lpScriptManager->RequestUnitGroup(kSmallFoe, {}); }
};

TEST_F(Fight, ThePlayerWalksAndTheCameraFollows)
{
    CMeka& player = AddPlayer(1000);
    BeginFight();
    Run(5);
    // Read after five frames, so that whatever the camera does at the start of the fight is not
    // taken for following the player.
    const int before = m_opCamera->GetX();
    Hold(InputBit::Right);
    Run(30);
    EXPECT_EQ(player.m_nY, kFloor);
    EXPECT_GT(player.m_nX, 1100);
    EXPECT_GT(m_opCamera->GetX(), before + 100);
}

TEST_F(Fight, HitsFromTheGroundCountForOneFight)
{
    AddPlayer(1000);
    // A leftover from an earlier fight; only a reset at the start of this one can bring it back to
    // 0.
    g_battleTimers.groundHits = 7;
    BeginFight();
    EXPECT_EQ(g_battleTimers.groundHits, 0);
}

TEST_F(Fight, EnemiesArriveInWaves)
{
    AddPlayer(100);
    SendFoe(9, 0, 1);
    SendFoe(9, 10, 2);
    // Held back by its threshold of 0 while the first two enemies stand, so two arrivals are still
    // pending after 62 frames.
    SendFoe(0, 20, 3);
    // The delay of 500 outlasts the whole test, which runs 126 frames. If this one appears, it is
    // because of the flag for an empty field and not because its time has come.
    SendFoe(1, 500, 99, true);
    BeginFight();
    Run(2);
    ASSERT_EQ(CountFoes(), 1);
    EXPECT_EQ(CBattleCommon::FindBattleUnitById(10000)->m_nX, kSpawnX[1]);
    Run(60);
    EXPECT_EQ(CountFoes(), 2);
    EXPECT_EQ(m_lpEncountManager->CountPending(), 2);

    // The one that does not wait on an empty field comes first, at the first point since its own does not exist. The
    // other one's delay stands still meanwhile.
    RemoveFoes();
    Run(40);
    ASSERT_EQ(CountFoes(), 1);
    EXPECT_EQ(GetPlayerUnit()->ChooseNearestUnit(Side::Enemy, true)->m_nX, kSpawnX[0]);
    RemoveFoes();
    // Long enough for the full delay of 20, which runs only now that the field is empty again.
    Run(22);
    EXPECT_EQ(CountFoes(), 1);
    EXPECT_EQ(m_lpEncountManager->CountPending(), 0);
}

TEST_F(Fight, ItIsWonWhenNobodyIsLeftOrToCome)
{
    // Stands in for the reward screen. Show records each call, so the test sees both the value and
    // that it came just once, and isBusy lets the test decide how long the screen stays open.
    struct Rewards : BattleRewards
    {
        void Show(const BattleGains& gains) override { shown.push_back(gains.expLeader); }
        bool IsBusy() const override { return isBusy; }

        std::vector<int> shown;
        bool isBusy = true;
    } rewards;
    SetBattleRewards(&rewards);

    AddPlayer(100);
    SendFoe(9, 0);
    SendFoe(0, 5);
    // Id, order, kind, two values to compare with, and the result that the condition yields when
    // it decides.
    Events().AddCondition(kWon, 8, BattleCondition::AllEnemiesDefeated, 0, 0, 20);
    BeginFight();
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    Run(2);
    RemoveFoes();
    Run(10);
    // The field was empty while the second enemy's delay of 5 ran, yet the fight was not won,
    // because an arrival was still to come.
    EXPECT_EQ(Events().GetDecidingId(), -1);

    m_opBattle->m_gains.expLeader = 7;
    RemoveFoes();
    EXPECT_EQ(Events().GetDecidingId(), kWon);
    // The decision falls at once but the rewards wait: nothing is shown 15 frames later, and
    // exactly one call has come after 75.
    Run(15);
    EXPECT_TRUE(rewards.shown.empty());
    Run(60);
    EXPECT_THAT(rewards.shown, testing::ElementsAre(7));
    // With the rewards still busy the fight stays in this mode; the script gets control back only
    // after isBusy turns false.
    EXPECT_EQ(g_battleMode, BattleMode::Adventure);
    EXPECT_TRUE(g_bPlayOnly);

    rewards.isBusy = false;
    Run(3);
    EXPECT_EQ(g_battleMode, BattleMode::Script);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_FALSE(g_bPlayOnly);
    // The registered object is a local of this test, so it must be withdrawn before the closing
    // brace destroys it. The checks above are all EXPECT, which do not leave the test early, so
    // this line is reached even when one fails.
    SetBattleRewards(nullptr);
}

TEST_F(Fight, WhoeverRunsWhenItEndsStops)
{
    CMeka& player = AddPlayer(1000);
    CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 300);
    Events().AddCondition(kWon, 8, BattleCondition::AllEnemiesDefeated, 0, 0, 20);
    BeginFight();
    Hold(InputBit::Right);
    Run(30);
    foe.OnVanished();
    while (g_battleMode == BattleMode::Adventure)
        Run(1);
    // The key for walking right is still held from here on. That she stays within 10 of this place
    // is therefore the work of the ended fight and not of a released key.
    const int x = player.m_nX;
    ASSERT_GT(x, 1100);
    Run(60);
    EXPECT_NEAR(player.m_nX, x, 10);
}

TEST_F(Fight, TheLastEnemyTakesHisShotsAlong)
{
    AddPlayer(1000);
    CMeka* const foes[] = {&AddUnit(kSmallFoe, Side::Enemy, 300), &AddUnit(kSmallFoe, Side::Enemy, 400)};
    BeginFight();
    Run(2);
    const auto fire = [](CMeka& by) {
        CBattleObjectParam param;
        // The move lasts far longer than the few frames of the test, so a bullet that is gone was
        // removed and did not simply run out.
        param.move = AddMove("0-999 Speed 1");
        param.moveGroup = 0;
        param.position = by.GetPosition();
        param.parent = &by;
        CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, by.m_nTeamSlot), param, false);
    };
    fire(*foes[0]);
    fire(*GetPlayerUnit());
    Run(2);
    foes[0]->OnVanished();
    Run(3);
    EXPECT_EQ(GetObjectsOfType(ObjectType::Bullet).GetCount(), 2) << "the other one still fights";
    foes[1]->OnVanished();
    Run(3);
    // The one left is the player's: it was fired in the same way, but her side still stands.
    EXPECT_EQ(GetObjectsOfType(ObjectType::Bullet).GetCount(), 1);
}

TEST_F(Fight, ConditionsCompareWhatIsReported)
{
    namespace Kind = BattleCondition;
    AddPlayer(100);
    // The two stand at 100 and 400, thus 300 apart. That is why UnitNear is met with a limit of
    // 300 and not with 299, and UnitFar is not met with 301.
    AddUnit(kSmallFoe, Side::Enemy, 400, 1);
    BeginFight();
    constexpr struct
    {
        // The condition is registered with first and second, while a and b are what is reported to
        // it. UnitHp with 2 and 30 is met by unit 2 at 30, but not by unit 2 at 31 nor by unit 3
        // at 0.
        int type, first, second, a, b;
        bool isMet;
    } kCases[] = {
        {Kind::StepsPassed, 60, 0, 59, 0, false}, {Kind::StepsPassed, 60, 0, 61, 0, true},
        {Kind::Countdown, 5, 0, 4, 0, false},     {Kind::UnitHp, 2, 30, 2, 30, true},
        {Kind::UnitHp, 2, 30, 2, 31, false},      {Kind::UnitHp, 2, 30, 3, 0, false},
        {Kind::EnemiesLeft, 2, 0, 3, 0, false},   {Kind::EnemiesLeft, 2, 0, 1, 0, true},
        {Kind::UnitNear, 1, 300, 1, 0, true},     {Kind::UnitNear, 1, 299, 1, 0, false},
        {Kind::UnitFar, 1, 301, 1, 0, false},     {Kind::UnitFar, 7, 0, 7, 0, false},
        {Kind::MoveUsed, 1, 4, 1, 5, false},      {Kind::ComboReached, 1, 4, 1, 5, true},
        {Kind::UnitInRange, 1, 0, 1, 0, true},    {Kind::UnitInRange, 1, 1, 1, 0, false},
        {Kind::Count, 0, 0, 0, 0, false},         {Kind::AllEnemiesDefeated, 0, 0, 0, 0, false},
    };
    for (const auto& [type, first, second, a, b, isMet] : kCases)
    {
        // Each case uses id 1 again, so a condition met in the case before has to go first.
        Events().Clear();
        Events().AddCondition(1, 0, type, first, second, -1);
        Events().CheckCondition(type, a, b);
        EXPECT_EQ(Events().IsSuccess(1), isMet) << type << ": " << first << ", " << second;
    }
}

TEST_F(Fight, TheLowestOrderDecides)
{
    const auto meet = [](int id) { Events().CheckCondition(BattleCondition::UnitDown, id); };
    Events().AddCondition(1, 5, BattleCondition::UnitDown, 1, 0, -1);
    Events().AddCondition(2, 6, BattleCondition::UnitDown, 2, 0, -1);
    Events().AddCondition(kLost, 0, BattleCondition::UnitDown, 3, 0, 60);
    // Succeeds once conditions 1 and 2 are both met; the places with -1 are unused. Its order of 3
    // comes before their 5 and 6, so it decides in their stead and yields 30.
    Events().AddEvent(10, 3, 30, {1, 2, -1, -1, -1, -1});
    meet(3);
    EXPECT_EQ(Events().GetDecidingId(), -1); // a scene decides nothing

    BeginFight();
    meet(1);
    // Also shows that the report of unit 3 from before the fight was not kept, since that
    // condition would yield 60.
    EXPECT_EQ(Events().GetResult(), -1);
    meet(2);
    EXPECT_EQ(Events().GetDecidingId(), 10);
    EXPECT_EQ(Events().GetResult(), 30);
    meet(3);
    EXPECT_EQ(Events().GetDecidingId(), kLost);

    Events().RemoveCondition(1);
    EXPECT_EQ(Events().GetDecidingId(), kLost);
    // The event needed condition 1, so it no longer succeeds once that is removed.
    EXPECT_FALSE(Events().IsSuccess(10));
}

TEST_F(Fight, ComputerUnitsMayAttackAfterASecond)
{
    AddPlayer(100);
    BeginFight(true);
    // The checks at 58 and 61 frames enclose the second, at 60 frames each, with a little room on
    // both sides.
    Run(58);
    EXPECT_FALSE(g_cpuAttackEnabled);
    Run(3);
    EXPECT_TRUE(g_cpuAttackEnabled);
}

TEST_F(Fight, AnotherLeaderTakesTheField)
{
    AddPlayer(100);
    GetPlayerUnit()->GetRecord().m_nCommandSet = 0;
    CBattleCommon::SetLeaderCharacter(30);
    Run(2);
    ASSERT_TRUE(GetPlayerUnit());
    EXPECT_EQ(GetPlayerUnit()->m_nMekaGroupNo, 30);
    // The former leader's group must be given up, not just joined by the new one.
    EXPECT_EQ(m_lpScriptManager->GetGroupCount(kLeaderGroup), 0);
    EXPECT_EQ(m_lpScriptManager->GetGroupCount(30), 1);
}

TEST_F(Fight, AnotherLeaderHasHerOwnHitPoints)
{
    AddPlayer(100);
    CUnit& record = GetPlayerUnit()->GetRecord();
    record.m_nCommandSet = 0;
    const auto choose = [&record](int character) {
        // A value that none of the leaders should have, so that hit points left over from the one
        // before would show.
        record.SetHp(7);
        CBattleCommon::SetLeaderCharacter(character);
        return record.GetHp();
    };
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    party.SetHp(3, 120, 60);
    EXPECT_EQ(choose(CharNoFromHeroineIndex(3)), 120);
    EXPECT_EQ(record.GetRecoverableHp(), 60);
    EXPECT_EQ(choose(CharNoFromHeroineIndex(1)), party.heroines[1].hp);
    // Stored first because the order in which the arguments of EXPECT_EQ are evaluated is not
    // fixed, and the maximum must be read after the change of leader.
    const int strangersHp = choose(kSmallFoe);
    EXPECT_EQ(strangersHp, record.GetMaxHp()) << "a stranger begins well";
}

TEST_F(Fight, ThePartyRemembersItsLeaderExceptInOneGameMode)
{
    CBattleCommon::SetLeaderCharacter(30);
    // The mode in which a change reaches g_leaderCharNo but not the party's own record, which
    // keeps 30.
    g_gameMode = -999;
    CBattleCommon::SetLeaderCharacter(31);
    EXPECT_EQ(g_leaderCharNo, 31);
    EXPECT_EQ(CBattleCommon::g_battleStatus.leaderCharacter, 30);
}

TEST_F(Fight, ThePlayersFirstLineWeighsHerOpponents)
{
    constexpr int kEven = 17, kEasy = 18, kHard = 19;
    CMeka& player = AddPlayer(1000);
    CBattleCommon::g_battleStatus.heroines[player.GetHeroine()].level = 40;
    BeginFight();
    // Replaces all enemies, so each call weighs only its own. Against her level 40 a single enemy
    // is easy up to 20 and hard from 60. Three of level 50 are hard although 50 lies between these
    // bounds, so their number counts as well.
    const auto lineAgainst = [&](int count, int level) {
        CBattleCommon::DeleteUnitRecords(CBattleCommon::UnitKey::Enemies);
        for (int i = 0; i < count; ++i)
            AddUnit(kSmallFoe, Side::Enemy, 1500).GetRecord().m_nLevel = level;
        // Emptied so that a line chosen by an earlier call cannot be read as this one's answer.
        player.m_voiceRequest = {};
        m_opBattle->PlayBattleStartVoices();
        return player.m_voiceRequest.category;
    };
    EXPECT_EQ(lineAgainst(0, 0), kEven);
    EXPECT_EQ(lineAgainst(1, 20), kEasy);
    EXPECT_EQ(lineAgainst(1, 21), kEven);
    EXPECT_EQ(lineAgainst(1, 59), kEven);
    EXPECT_EQ(lineAgainst(1, 60), kHard);
    EXPECT_EQ(lineAgainst(3, 50), kHard);
}

} // namespace
