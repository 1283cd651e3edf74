/*
 * Strikes units with techniques written as event text and follows how they react: recoil, flight,
 * lying down, getting up, weak points, death and rewards. Strike lets one unit's technique hit,
 * and TraceMotions then lists the motions that the struck unit goes through. The Japanese keys set
 * single values of a hit, those beginning with 地上 for a target on the ground. Tests with several
 * cases wait for the unit to be idle or reset it in between, because a reaction under way changes
 * how the next hit is taken.
 */
#include "HitFixture.h"
#include "battle/motion/DownMotions.h"
#include "battle/motion/ReactionMotions.h"
#include "battle/rule/BattleEventManager.h"
#include "game/party/SkillEffect.h"

namespace
{
using Motions = std::vector<int>;
using namespace MotionNo;

class Reactions : public HitFixture
{
protected:
    // A hit that lifts: 60 degrees upwards at speed 12, slowed by a rate of 20.
    static inline const std::string kThrow = kBlow + " 地上/角度補正値=60 地上/速度=12 地上/減速率=20";

    // Holds the button for exactly one frame, so that it counts as a press and not as a hold.
    static void Press(std::uint32_t button)
    {
        Hold(button);
        Run(1);
        Hold(0);
    }
};

TEST(FlightPose, FollowsTheVelocity)
{
    // Rows of frames, velocity and degrees. After 9 frames the pose is still 0 whatever the
    // velocity; later it runs from 0 at a fast rise over 45 to 135 and 180, with 2048 and -2048
    // lying the same way from 90.
    const int diagonal[][3] = {{9, 0, 0}, {12, 5120, 0}, {12, 2048, 45}, {25, -2048, 135}, {25, -5120, 180}};
    for (const auto [frames, velocity, degrees] : diagonal)
        EXPECT_EQ(GetDiagonalPose(frames, velocity), ToFixed(degrees)) << frames << ", " << velocity;
    // Here the pose still rests at 19 frames and follows the velocity at 20; a fall of 1024 gives
    // 90.
    const int sideways[][3] = {{19, 0, 0}, {20, 3072, 0}, {20, 1024, 45}, {20, -1024, 90}};
    for (const auto [frames, velocity, degrees] : sideways)
        EXPECT_EQ(GetSidewaysPose(frames, velocity), ToFixed(degrees)) << frames << ", " << velocity;
}

TEST_F(Reactions, ARecoilWaitsForTheHitStopThenSlidesAndEnds)
{
    Begin();
    Strike(*m_player, kBlow + " ヒットストップ=8");
    EXPECT_TRUE(m_foe->IsUncontrollable());
    // The reaction waits for half of the hit-stop. The manager is updated behind these units, which so learn of each
    // change a frame later.
    EXPECT_EQ(RunUntil([&] { return m_foe->m_motionNo == MotionNo::Recoil; }), 4);
    // Three frames later the foe is still in its place, so the slide has not begun.
    Run(3);
    EXPECT_EQ(m_foe->m_nX, 1200);
    EXPECT_EQ(m_foe->m_nStunFrames, 20);
    EXPECT_EQ(RunUntil([&] { return m_foe->m_motionNo == Stand; }), 1 + 20 + 1);
    // The slide loses a pixel a frame: 10 + 9 + ... + 1 = 55, which ends at 1255.
    EXPECT_EQ(m_foe->m_nX, 1200 + 10 + 9 + 8 + 7 + 6 + 5 + 4 + 3 + 2 + 1);
}

TEST_F(Reactions, EachKindOfHitTakesItsRoad)
{
    // An empty list is a hit that leads to no change of motion. An angle below 0 gives Slam, one
    // above it KnockAway, even at speed 0. A bounce puts one more KnockAway and Down before
    // getting up.
    const struct
    {
        std::string events;
        int attackLevel;
        Motions motions;
    } cases[] = {
        {kBlow, 1, {}},
        {"0 HitMeka 100 フラグ=1", 2, {}},
        {kBlow + " 地上/タイプ=5", 2, {}},
        {kBlow + " 地上/タイプ=2", 2, {}}, // the same as in the air, which is the same as this
        {kThrow, 2, {KnockAway, Down, WakeUp, Stand}},
        {kBlow + " 地上/角度補正値=-30", 2, {Slam, Down, WakeUp, Stand}},
        {kThrow + " 地上/バウンドLV=1 地上/バウンド速度=8", 2, {KnockAway, Down, KnockAway, Down, WakeUp, Stand}},
        {kBlow + " 地上/角度補正値=60 地上/速度=0", 2, {KnockAway, Down, WakeUp, Stand}},
    };
    Begin();
    for (const auto& one : cases)
    {
        m_waza.attackLevel = one.attackLevel;
        Strike(*m_player, one.events);
        // Cases without a reaction are watched for 30 frames, the others for up to 600. The
        // pointer difference prints the index of the case that failed.
        EXPECT_EQ(TraceMotions(*m_foe, one.motions.empty() ? 30 : 600), one.motions) << &one - cases;
        EXPECT_FALSE(m_foe->IsUncontrollable());
        EXPECT_EQ(m_foe->m_combat.protection, 0u);
    }
}

TEST_F(Reactions, TheKindOfFlightFollowsItsDirection)
{
    Begin();
    const int cases[][2] = {
        {15, CMotionHukitobi::Sideways}, {45, CMotionHukitobi::Diagonal}, {80, CMotionHukitobi::Upward}};
    for (const auto [elevation, kind] : cases)
    {
        Strike(*m_player, kBlow + " 地上/角度補正値=" + std::to_string(elevation));
        Run(1);
        EXPECT_EQ(m_foe->GetMotion<CMotionHukitobi>().m_nKind, kind);
        // The foe is driven to the right and faces left, back to the one who struck it.
        EXPECT_EQ(m_foe->GetDirection(), kFaceLeft);
        RunUntil([&] { return m_foe->IsIdle(); });
    }
}

TEST_F(Reactions, ARecoilDoesNotReplaceAKnockAwayAndRepeatsShortenIt)
{
    Begin();
    // The plain blow comes second in the same technique and would bring a recoil if it could
    // replace the flight.
    Strike(*m_player, kThrow + "\n" + kBlow);
    Strike(*m_player, kThrow);
    EXPECT_TRUE(m_foe->m_motionNo == KnockAway);
    RunUntil([&] { return m_foe->IsIdle(); });

    m_foe->m_nHitRepeat = 3;
    Strike(*m_player, kBlow + " ダウン時間=40");
    // With three repeats counted, the usual 20 frames of stun shrink to 14 and the 40 of lying
    // down to 10.
    EXPECT_EQ(m_foe->m_nStunFrames, 14);
    EXPECT_EQ(m_foe->GetMotion<CMotionDown>().m_nDownTime, 10);
    Strike(*m_player, kBlow + " 地上/ヒットバック時間=900,900");
    // The 900 frames asked for are cut to 300.
    EXPECT_EQ(m_foe->m_nStunFrames, 300);
}

TEST_F(Reactions, AGuardBlocksAndCannotBeLetGoDuringItsStun)
{
    Begin();
    Hold(InputBit::Third);
    Run(10);
    EXPECT_EQ(Damage(*m_foe, kBlow), 0);
    Hold(0);
    EXPECT_FALSE(m_player->IsUncontrollable());
    // The button is already released, yet the guard stays for the 20 frames of stun, as long as a
    // recoil does. The push is the same too: 55 pixels.
    EXPECT_EQ(RunUntil([&] { return m_player->m_motionNo != Guard; }), 1 + 20 + 1);
    EXPECT_EQ(m_player->m_motionNo, Stand);
    EXPECT_EQ(m_player->m_nX, 1000 - 55);
}

TEST_F(Reactions, ThePlayerCanGetUpEarlyOnlyInTheSecondTenFrames)
{
    Begin();
    // 8 frames are too soon and 22 too late; at 12 the press skips WakeUp and leads straight to
    // Stand.
    for (const auto& [wait, isEarly] : {std::pair{8, false}, std::pair{12, true}, std::pair{22, false}})
    {
        Strike(*m_foe, kBlow + " 地上/角度補正値=-30 ダウン時間=60");
        const CMotionDown& down = m_player->GetMotion<CMotionDown>();
        // Waits until the player really lies there, since the frames of the window count from that
        // point.
        RunUntil([&] { return m_player->IsDown() && down.m_nSubState <= CMotionDown::FaceDown; });
        Run(wait);
        Press(InputBit::Up);
        EXPECT_EQ(TraceMotions(*m_player), (isEarly ? Motions{Down, Stand} : Motions{Down, WakeUp, Stand})) << wait;
        EXPECT_EQ(m_player->GetArmourSum() > 0, !isEarly) << "only getting up in the usual way gives armour";
        // Clears the armour and the rest of the reaction before the next case.
        m_player->Reset();
    }
    EXPECT_EQ(Party().statistics[PartyConfig::MainBattles].quickGetUps, 1u);
}

TEST_F(Reactions, AWallThrowsBackAsOftenAsTheHitAllows)
{
    Begin();
    // At speed 20 and 20 degrees the foe goes nearly 19 pixels a frame, so the 120 to the edge
    // take about seven frames; no slowing down keeps it from falling short.
    m_foe->SetPosition(kMapWidth - 120, kFloor, 0);
    Strike(*m_player, kBlow + " 地上/角度補正値=20 地上/速度=20 地上/減速率=0 地上/反射タイプ=3 地上/反射時停止時間=4");
    ASSERT_GE(RunUntil([&] { return m_foe->m_nReflectCount == 1; }, 30), 0);
    const int wall = m_foe->m_nX;
    EXPECT_EQ(m_foe->GetMotion<CMotionHukitobi>().m_nKind, CMotionHukitobi::SpinBackward);
    EXPECT_EQ(TraceMotions(*m_foe), (Motions{KnockAway, Down, WakeUp, Stand}));
    EXPECT_LT(m_foe->m_nX, wall - 100);
}

TEST_F(Reactions, AHeavyHitOnAnOpenWeakPointHoldsTheUnitUntilItCollapses)
{
    Begin();
    Strike(*m_foe, "0-20 WeakPoint 5000\n0-20 WeakPoint 3000", 0, 20);
    EXPECT_EQ(m_foe->m_spWeakPoint->GetAmount(), 8000);
    Strike(*m_player, kBlow + " 攻撃LV=2");
    EXPECT_TRUE(m_foe->IsBroken());
    EXPECT_EQ(m_foe->m_spWeakPoint->GetState(), CWeakPoint::State::Held);
    RunUntil([&] { return m_foe->m_motionNo == Stun; });

    Strike(*m_player, "0 HitMeka 100 フラグ=1 地上/タイプ=5 弱点攻撃=3000");
    // The second hit takes 3000 of the 8000. The remaining 5000 run out at 25 a frame, which makes
    // 200 frames, and then the unit collapses into Slam.
    EXPECT_NEAR(RunUntil([&] { return m_foe->m_motionNo != Stun; }), 5000 / 25, 3);
    EXPECT_EQ(TraceMotions(*m_foe), (Motions{Slam, Down, WakeUp, Stand}));
    EXPECT_FALSE(m_foe->m_spWeakPoint->IsLocked());
}

TEST_F(Reactions, AFullWeakPointBreaksAnEnemyButNeverAHeroine)
{
    Begin();
    Strike(*m_player, "0-20 WeakPoint 10000", 0, 20);
    Strike(*m_foe, kBlow + " 攻撃LV=2");
    // Even a full point leaves a heroine Held and not Broken, and gives the enemy no burst.
    EXPECT_EQ(m_player->m_spWeakPoint->GetState(), CWeakPoint::State::Held);
    EXPECT_FALSE(m_foe->IsBursting());

    // Reaction and hit-stop of the first half have to be gone, or the 30 frames checked below
    // could not be put down to the second blow.
    m_player->Reset();
    m_player->EndHitReaction();
    m_lpScreenSpeed->Reset();
    Strike(*m_foe, "0-20 WeakPoint 10000", 0, 20);
    Strike(*m_player, kBlow + " 攻撃LV=2");
    EXPECT_EQ(m_foe->m_spWeakPoint->GetState(), CWeakPoint::State::Broken);
    EXPECT_EQ(m_lpScreenSpeed->GetHitStopFrames(), 30);
    EXPECT_TRUE(m_player->IsBursting());
}

TEST_F(Reactions, ACommonEnemyVanishesAndPays)
{
    Begin();
    // The record outlives the unit: it is read again below, after m_foe has gone empty.
    CUnit& record = m_foe->GetRecord();
    // Both values are in hundredths: 5000 pays 50 experience and 123400 pays 1234 money.
    record.m_grownStats = {5000, 123400};
    m_lpBattleEventManager->AddCondition(1, 0, BattleCondition::UnitDefeated, m_foe->m_nId, 0, -1);
    m_foe->SetHp(100);
    Strike(*m_player, kBlow + " ヒットストップ=8");
    // The killing blow gives 6 frames of hit-stop here, not the 8 written in the hit.
    EXPECT_EQ(m_lpScreenSpeed->GetHitStopFrames(), 1 + 5);
    EXPECT_EQ(m_opBattle->m_gains.expLeader, 0) << "not before it is gone";

    EXPECT_GE(RunUntil([&] { return !m_foe; }, 10), 0);
    EXPECT_TRUE(m_lpBattleEventManager->IsSuccess(1));
    EXPECT_EQ(record.m_nKillerId, m_player->m_nId);
    EXPECT_EQ(m_opBattle->m_gains.expLeader, 50);
    EXPECT_EQ(m_opBattle->m_gains.items.size(), 1u);
    EXPECT_EQ(Party().battleUnits.at(0).unit, kSmallFoe);
    EXPECT_EQ(GetObjectsOfType(ObjectType::Coin).GetCount(), 1 + 1 + 1 + 14);
    CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::Coin));
    EXPECT_EQ(Party().money, 1234);
}

TEST_F(Reactions, RewardsFollowTheLevels)
{
    Begin();
    m_foe->GetRecord().m_grownStats = {10000, 0};
    // The enemy's experience grows by a tenth a level: 259 at level 11.
    const int cases[][3] = {{3, 1, 70}, {30, 1, 10}, {1, 11, 259 * 2}};
    for (const auto [player, foe, experience] : cases)
    {
        Party().heroines[0].level = player;
        m_foe->GetRecord().m_nLevel = foe;
        m_opBattle->m_gains = {};
        m_foe->GiveDefeatRewards();
        // The player's own defeat must add nothing, so the sum stays that of the foe.
        m_player->GiveDefeatRewards();
        EXPECT_EQ(m_opBattle->m_gains.expLeader, experience);
    }
}

TEST_F(Reactions, AnEliteLiesDownFirstAndOneThatRevivesDoesSoOnce)
{
    Begin();
    m_foe->GetRecord().AddStatusEffects(UnitEffect::Revives);
    m_foe->SetHp(1);
    Strike(*m_player, kThrow);
    EXPECT_EQ(m_lpScreenSpeed->GetHitStopFrames(), 25);
    EXPECT_EQ(TraceMotions(*m_foe), (Motions{KnockAway, Down, WakeUp, Stand}));
    // It got up with 5000 hit points. The effect is then used up, so the second death ends with
    // the unit gone.
    EXPECT_EQ(m_foe->m_combat.hp, 5000);

    m_foe->SetHp(1);
    Strike(*m_player, kBlow);
    EXPECT_EQ(TraceMotions(*m_foe), (Motions{MotionNo::Recoil, Slam, Down}));
    EXPECT_FALSE(m_foe);
}

TEST_F(Reactions, ATransientEnemyPaysAtOnceAndStaysLying)
{
    Begin();
    m_foe->GetRecord().m_nFlags |= UnitFlag::Transient;
    m_foe->SetHp(1);
    Strike(*m_player, kThrow);
    // Paid straight after the blow, with the unit still there.
    EXPECT_EQ(m_opBattle->m_gains.expLeader, 1);
    Run(300);
    ASSERT_TRUE(m_foe);
    EXPECT_EQ(m_player->GetTarget(), nullptr);
    Strike(*m_player, kBlow);
    // Still 1: a blow at the one lying there does not count as a hit, and the player no longer
    // targets it.
    EXPECT_EQ(m_player->GetResults().m_hits.total, 1);
}

// With the sample's own techniques and enemy, and with their shapes.
TEST_F(Reactions, TheLeaderChainsThreeBlowsUntilTheEnemyFalls)
{
    Arm(3);
    for (int slot = 0; slot < 3; ++slot)
        Equip(slot, slot, 30);
    CMeka& player = AddPlayer(1000);
    const TObjectPointer<CMeka> foe(&AddUnit(kSmallFoe, Side::Enemy, 1090));
    BeginFight();
    Run(2);
    foe->SetHp(150);

    const auto chain = [&] {
        // The foe may be deleted in the middle of a chain, so the pointer is asked before each
        // blow.
        for (int blow = 1; blow <= 3 && foe; ++blow)
        {
            // Remembered before the press, so that the wait ends with a new hit and not with an
            // old one.
            const int hits = player.GetResults().m_hits.total;
            Press(InputBit::Cancel);
            ASSERT_GE(RunUntil([&] { return player.GetResults().m_hits.total > hits; }, 40), 0) << blow;
            EXPECT_EQ(player.m_combat.commandSlot, blow - 1);
            EXPECT_GT(m_lpScreenSpeed->GetHitStopFrames(), 0);
            Run(10);
        }
    };
    chain();
    // 30 × (114 + 10) / 100 each.
    EXPECT_EQ(foe->m_combat.hp, 150 - 3 * 37);
    EXPECT_EQ(TraceMotions(*foe), (Motions{KnockAway, Down, WakeUp, Stand}));

    // The chain has thrown the foe away, so it is put back at the first distance of 90. It has 150
    // - 111 = 39 left: one blow of 37 leaves 2, and the second kills it.
    foe->SetPosition(player.m_nX + 90, kFloor, 0);
    chain();
    Run(10);
    EXPECT_FALSE(foe);
}
} // namespace
