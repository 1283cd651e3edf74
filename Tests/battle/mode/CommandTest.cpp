/*
 * Feeds the player's unit buttons frame by frame and checks which command slot starts, which
 * motion follows and what it costs in force or excite. Begin sets up the fight with the foe at a
 * given distance, Enter plays a list of inputs, Hold keeps buttons down, and the RunUntil calls
 * let the fight go on. RunUntil gives a negative number when its condition is not met in time, so
 * its result is compared with 0. Tests that loop over cases bring the unit to rest between them,
 * or a move still running would take part in the next case.
 */
#include "TechniqueFixture.h"
#include "game/party/SkillEffect.h"

#include <gmock/gmock.h>

namespace
{

using namespace InputBit;
using testing::ElementsAre;

class Commands : public TechniqueFixture
{
protected:
    // The commands that start while the attack button is tapped for so many frames.
    std::vector<int> Mash(int frames) const
    {
        std::vector<int> started;
        for (int frame = 0; frame < frames; ++frame)
        {
            // Only a change to another slot is recorded, so a blow that runs on adds nothing, and
            // neither does the return to no command. Even frames press and odd ones release, which
            // makes every press a new one.
            const int before = Command();
            Enter({frame % 2 == 0 ? kAttack : 0});
            if (Command() >= 0 && Command() != before)
                started.push_back(Command());
        }
        return started;
    }

    void Jump() const
    {
        // The stick has to stay up until the unit is well off the floor. The empty frame
        // afterwards lets go of it, so that Up is not mixed into the inputs of the case.
        Hold(Up);
        RunUntil([&] { return m_player->m_nY > kFloor + 60; });
        Enter({0});
    }
};

TEST_F(Commands, ButtonStickAndGroundChooseTheSlot)
{
    // Each air slot is the ground slot plus 8: 0 and 8, 6 and 14, 7 and 15. A direction tapped
    // twice before the button gives 16 or 17 where a single one gives 6 or 7.
    const struct
    {
        bool isInAir;
        std::initializer_list<std::uint32_t> inputs;
        int slot;
    } cases[] = {
        {false, {kAttack}, 0},
        {false, {Left | kAttack}, 6},
        {false, {Down | kAttack}, 7},
        {false, {Left, 0, Left, Left | kAttack}, 16},
        {false, {Down, 0, Down, Down | kAttack}, 17},
        {false, {kSecond}, 18},
        {false, {Down | kSecond}, 19},
        {true, {kAttack}, 8},
        {true, {Left | kAttack}, 14},
        {true, {Down | kAttack}, 15},
    };
    Begin(kFar);
    for (const auto& test : cases)
    {
        if (test.isInAir)
            Jump();
        Enter(test.inputs);
        EXPECT_EQ(Command(), test.slot);
        RunUntilAtRest();
    }
}

TEST_F(Commands, AChainGoesThroughThePlacesThatTheWeaponOpens)
{
    Begin(kNear, 2);
    const std::vector<int> started = Mash(90);
    // Taking the first three of fewer elements would be undefined, so the size is asserted first.
    // With 2 passed to Begin the chain turns back after place 1, while in the next test, without
    // it, place 2 is reached.
    ASSERT_GE(started.size(), 3u);
    EXPECT_THAT(std::span(started).first(3), ElementsAre(0, 1, 0));
    EXPECT_LT(m_foe->m_combat.hp, m_foe->m_combat.maxHp);
}

TEST_F(Commands, AnEmptyPlaceOfTheChainIsPassedOver)
{
    Begin(kNear);
    // The -1 leaves place 1 without a technique, so the second blow has to come from place 2.
    CBattleCommon::SetCommandSlotItem(0, 1, -1, 0);
    EXPECT_THAT(Mash(24), ElementsAre(0, 2));
}

TEST_F(Commands, APressDuringTheHitStopStartsTheNextBlowAfterIt)
{
    Begin(kNear);
    Enter({kAttack});
    ASSERT_GE(RunUntil([&] { return m_foe->m_combat.hp < m_foe->m_combat.maxHp; }, 20), 0);
    // The released frame makes the attack a new press. The press is only remembered at first: slot
    // 0 goes on during the stop, and slot 1 must follow within six frames.
    Enter({0, kAttack});
    EXPECT_EQ(Command(), 0);
    EXPECT_GE(RunUntil([&] { return Command() == 1; }, 6), 0);
}

TEST_F(Commands, OfThePressesDuringAHitStopTheMostUrgentOneCounts)
{
    Begin(kNear);
    Enter({kAttack});
    ASSERT_GE(RunUntil([&] { return m_foe->m_combat.hp < m_foe->m_combat.maxHp; }, 20), 0);
    // The list below takes 14 frames, so the stop is set to 20 to hold all of it. The plain attack
    // comes last and would continue the chain, yet the older double tap wins with slot 16.
    m_lpScreenSpeed->SetHitStop(20);
    Enter({0, Right, 0, Right, Right | kAttack, 0, 0, 0, 0, 0, 0, 0, 0, kAttack});
    EXPECT_EQ(Command(), 0);
    ASSERT_GE(RunUntil([&] { return Command() != 0; }, 20), 0);
    EXPECT_EQ(Command(), 16);
}

TEST_F(Commands, ABlowThatMissesCannotBeCutShort)
{
    Begin(kFar);
    EXPECT_THAT(Mash(12), ElementsAre(0));
}

TEST_F(Commands, WithoutExciteADoubleTapGivesTheSingleTechnique)
{
    Begin(kFar);
    // Half a stock does not pay for the double technique, so the inputs that would otherwise give
    // slot 16 fall back to slot 6.
    m_player->m_spExcite->Set(kGaugeStock / 2);
    Enter({Right, 0, Right, Right | kAttack});
    EXPECT_EQ(Command(), 6);
}

TEST_F(Commands, BothAttackButtonsSpendAStockOfForceOnTheBurstMove)
{
    Begin(kNear, 3, SkillEffect::ExtraForceStock);
    ASSERT_EQ(m_player->m_nForceStocks, 1);
    m_player->m_nForce = kGaugeStock - 1000;
    Enter({kAttack | kSecond});
    EXPECT_NE(Command(), CommandSlot::Break);
    RunUntilAtRest();

    m_player->m_nForce = kGaugeStock;
    // The second button comes one frame after the first and still makes a pair. The gauge holds
    // exactly one stock here, whereas 1000 less was refused above.
    Enter({kAttack, kAttack | kSecond});
    EXPECT_EQ(Command(), CommandSlot::Break);
    EXPECT_LT(m_player->m_nForce, 1000);
}

TEST_F(Commands, BothAttackButtonsCountInEveryFrameOfAHitStopAndSpendOneStock)
{
    constexpr int kStocks = 3;
    Begin(kNear, 3, SkillEffect::ExtraForceStock);
    // The sign says which button is late: with 2 the attack is down from frame 0 and the second
    // button from frame 2, with -2 it is the other way round. Each offset is tried 0 to 11 frames
    // after the hit.
    for (const int apart : {-2, -1, 0, 1, 2})
    {
        for (int wait = 0; wait < 12; ++wait)
        {
            m_player->SetPosition(kStart, kFloor, 0);
            m_player->TurnToSide(270);
            m_foe->SetPosition(kStart + kNear, kFloor, 0);
            m_foe->SetHp(m_foe->m_combat.maxHp);
            m_player->m_nForceStocks = kStocks;
            Enter({kAttack});
            ASSERT_GE(RunUntil([&] { return m_foe->m_combat.hp < m_foe->m_combat.maxHp; }, 20), 0);
            Run(wait);
            // Filled only now, so that nothing the blow or the wait does to the gauge counts. At
            // least two of the three stocks must be left, which shows that the pair is not paid
            // for twice.
            m_player->m_nForce = kStocks * kGaugeStock;
            for (int frame = 0; frame < 8; ++frame)
            {
                Hold((frame >= std::max(apart, 0) ? kSecond : 0) | (frame >= std::max(-apart, 0) ? kAttack : 0));
                Run(1);
            }
            EXPECT_EQ(Command(), CommandSlot::Break) << apart << " " << wait;
            EXPECT_GE(m_player->m_nForce, (kStocks - 1) * kGaugeStock) << apart << " " << wait;
            Hold(0);
            RunUntilAtRest();
            ASSERT_GE(RunUntil([&] { return m_foe->m_motionNo == MotionNo::Stand; }), 0);
        }
    }
}

TEST_F(Commands, TheBurstMoveDoesNotMakeAHeldGuardButtonANewPress)
{
    Begin(kFar, 3, SkillEffect::ExtraForceStock);
    m_player->m_nForce = kGaugeStock;
    Enter({kAttack, kGuard, kGuard, kGuard, kGuard, kGuard, kGuard, kGuard | kAttack | kSecond});
    ASSERT_EQ(Command(), CommandSlot::Break);
    ASSERT_EQ(m_player->m_nGuardWindow, 0);
    Enter({kGuard});
    EXPECT_EQ(m_player->m_nGuardWindow, 0);
}

TEST_F(Commands, EvasionsCarryTheUnitTheirWayAndEndStanding)
{
    const struct
    {
        std::initializer_list<std::uint32_t> inputs;
        int motion;
        int way;
    } cases[] = {
        {{Right | kGuard}, MotionNo::SearchDash, 1},
        {{kGuard, kGuard, kGuard, kGuard | Left}, MotionNo::BackRolling, -1},
        {{kGuard, kGuard | Right, kGuard, kGuard | Right}, MotionNo::FrontRolling, 1},
    };
    Begin(kFar);
    for (const auto& test : cases)
    {
        // The distance is multiplied by the way, so one comparison serves both directions: a roll
        // from 500 to 350 gives -150 * -1 = 150. Even after rolling back to the left the unit must
        // face right.
        const int x = m_player->m_nX;
        Enter(test.inputs);
        EXPECT_EQ(m_player->m_motionNo, test.motion);
        RunUntilAtRest();
        EXPECT_GT((m_player->m_nX - x) * test.way, 100) << test.motion;
        EXPECT_TRUE(IsFacingRight(m_player->GetDirection()));
    }
}

TEST_F(Commands, ADashIsFasterWithTheEffectForItsPlace)
{
    const auto dash = [&](bool isInAir, int effect) {
        Arm(3, effect, 20);
        if (isInAir)
            Jump();
        Enter({Right | kGuard});
        EXPECT_EQ(m_player->m_motionNo, MotionNo::SearchDash);
        const CVectorKey& key = m_player->GetVectors().m_searchDash;
        const int speed = key.m_nSpeed + key.m_nDeceleration; // it has braked for one frame
        RunUntilAtRest();
        return speed;
    };
    Begin(kFar);
    // Each place is tried with its own effect and with that of the other place. The value 20 makes
    // a speed of 50 into 60, and the wrong effect must leave it at 50.
    for (const auto& [isInAir, effect, other] :
         {std::tuple{false, SkillEffect::SearchDashSpeed, SkillEffect::AirSearchDashSpeed},
          {true, SkillEffect::AirSearchDashSpeed, SkillEffect::SearchDashSpeed}})
    {
        const int usual = dash(isInAir, 0);
        EXPECT_GT(usual, 0);
        EXPECT_EQ(dash(isInAir, effect), usual * 120 / 100) << effect;
        EXPECT_EQ(dash(isInAir, other), usual) << effect;
    }
}

TEST_F(Commands, AnEvasionOutOfAMoveCostsAStockOfExcite)
{
    Begin(kFar);
    for (const int excite : {kGaugeStock - 500, kGaugeStock + 500})
    {
        Enter({kAttack});
        // The evasion has to come while the move can be cancelled, because only then does it cost
        // excite. With 500 too little the dash is refused and the gauge keeps its amount; with 500
        // to spare about 500 remain.
        ASSERT_GE(RunUntil([&] { return m_player->m_nCancelState == CancelState::Free; }), 0);
        m_player->m_spExcite->Set(excite);
        Enter({Right | kGuard});
        const bool canPay = excite >= kGaugeStock;
        EXPECT_EQ(m_player->m_motionNo == MotionNo::SearchDash, canPay);
        EXPECT_NEAR(m_player->GetExcite(), canPay ? 500 : excite, 100);
        RunUntilAtRest();
    }
}

TEST_F(Commands, AnEvasionWithoutAMoveIsOverAtOnce)
{
    Begin(kFar);
    m_player->m_pMekaGroup->m_motionSlots[MotionSlot::SearchDash] = {};
    Enter({Right | kGuard, 0, 0});
    EXPECT_EQ(m_player->m_motionNo, MotionNo::Stand);
}

// Whatever the sample's moves ask for exists, and each of them ends.
TEST_F(Commands, EveryTechniqueOfTheSampleDoesItsWork)
{
    Begin(kNear);
    g_wazaGroupManager->LoadGroup(m_player->m_pMekaGroup->GetWaza(56)->wazaGroup); // none of the dungeon's is equipped
    for (int record = 0; record < m_player->m_pMekaGroup->GetWazaCount(); ++record)
    {
        m_player->SetPosition(kStart, kFloor, 0);
        m_player->TurnToSide(270);
        m_foe->SetPosition(kStart + kNear, kFloor, 0);
        m_foe->SetHp(m_foe->m_combat.maxHp);
        m_player->m_nNextCommand = 0;
        // The record is set directly as the pending move, so techniques that no button reaches are
        // run as well.
        m_player->m_nPendingWaza = record;
        RunUntilAtRest();
        // The attack level tells which records are meant to strike. The foe must lose hit points
        // with those and keep them all with the others, so the check works in both directions.
        const bool strikes = m_player->m_pMekaGroup->GetWaza(record)->attackLevel > 0;
        ASSERT_GE(RunUntil([&] { return !m_player->IsInWaza() && m_foe->m_motionNo == MotionNo::Stand; }), 0) << record;
        EXPECT_EQ(m_foe->m_combat.hp < m_foe->m_combat.maxHp, strikes) << record;
    }
}

} // namespace
