/*
 * Sends a partner into attacks, by the leader's call, by a hit that triggers her or by a request
 * put straight to her CPU, and checks that she strikes and comes back to her leader. BeginPair
 * arms both heroines, begins the fight and adds the partner; tests then enter commands or call
 * Start with a task number from the sample's list. Two tests look at the leader's side of it: the
 * timing of a just guard, which needs no partner, and the burst that a full weak point gives.
 */
#include "TechniqueFixture.h"
#include "battle/stage/Camera.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/WeakPoint.h"
#include "engine/graphics/DrawMode.h"
#include "game/party/SkillEffect.h"
#include "ui/ScreenEffectTracks.h"
#include "waza/unit/MekaPartnerCpuList.h"

#include <map>

namespace
{

class Partner : public TechniqueFixture
{
protected:
    // Both can do the call.
    void BeginPair(int distance)
    {
        // The partner and her weapon are entered in the party before Begin, so that the fight
        // starts with them in place. The heroine holds the weapon by its id, which is why it goes
        // into the storage first.
        const int heroine = Party().partner = HeroineIndexFromCharNo(kPartnerGroup);
        WeaponItem weapon = CreateWeaponItem(kPartnersWeapon, 1, false);
        weapon.effects[0] = {SkillEffect::PartnerCall, 0, 1, 0};
        GetItemStorage().AddWeapon(weapon);
        Party().heroines[heroine].weapon = weapon.id;
        Begin(distance, 3, SkillEffect::PartnerCall);
        m_partner.Set(&AddPartner(kStart - 100));
        Run(10);
    }

    // All that she does is to answer this trigger, with the task that the sample has for it.
    static void AnswerOnly(int trigger)
    {
        // Changes the shared list in place, so it has to be called before the hit that is meant to
        // set her off.
        for (PartnerCpuEntry& entry : g_pMekaPartnerCpuList->entries)
        {
            std::erase_if(entry.algorithms, [&](const PartnerAlgorithm& each) { return each.trigger != trigger; });
            for (PartnerAlgorithm& each : entry.algorithms)
                each.probability = 10000;
        }
    }

    void ExpectSheStrikesAndReturns() const
    {
        ASSERT_GE(RunUntil([&] { return m_partner->IsInWaza(); }, 150), 0);
        // Read when her technique starts, so that damage the leader did before is not counted as
        // hers. The ASSERTs leave this helper and not the test that calls it.
        const int hp = m_foe->m_combat.hp;
        ASSERT_GE(RunUntil([&] { return !m_partner->IsPartnerAttacking(); }), 0);
        EXPECT_LT(m_foe->m_combat.hp, hp);
        EXPECT_GE(RunUntil([&] { return std::abs(m_partner->m_nX - m_player->m_nX) < 150; }), 0);
    }

    static constexpr int kPartnersWeapon = 10;
    static constexpr int kBlowOfFoe = 1; // its record that makes her reel
    // Empty until BeginPair has run.
    TObjectPointer<CMeka> m_partner;
};

TEST_F(Partner, SheComesWhenCalledOnceSheHasCharged)
{
    BeginPair(500);
    Enter({kAttack | kGuard});
    // -1 means that the 60 frames passed without an attack: an uncharged partner ignores the call.
    EXPECT_EQ(RunUntil([&] { return m_partner->IsPartnerAttacking(); }, 60), -1);

    // The timer counts down, so a small rest stands for a long charge and Ready follows within ten
    // frames.
    m_partner->m_nLibidoTimer = 1000;
    ASSERT_GE(RunUntil([&] { return m_partner->m_nLibidoState == LibidoState::Ready; }, 10), 0);
    Enter({kAttack | kGuard});
    EXPECT_EQ(m_partner->m_nLibidoState, LibidoState::Attacking);
    ExpectSheStrikesAndReturns();
    EXPECT_EQ(m_partner->m_nLibidoState, LibidoState::Charging);
}

TEST_F(Partner, SheChargesForALeaderWhoCanCallHerAndFasterWithTheEffect)
{
    BeginPair(500);
    // Gives what the timer loses in one frame.
    const auto charge = [&] {
        const int before = m_partner->m_nLibidoTimer;
        Run(1);
        return before - m_partner->m_nLibidoTimer;
    };
    EXPECT_EQ(charge(), CMeka::kLibidoPerPoint);

    CostumeItem gloves = CreateCostumeItem(1, 1, false);
    // Other effects of the new item are cleared first, so that the speed effect alone changes the
    // rate. Its 500 counts as percent on top: 100 + 500 = 600, six times the usual loss.
    gloves.effects = {};
    gloves.effects[0] = {SkillEffect::LibidoSpeed, 0, 500, 0};
    GetItemStorage().AddCostume(gloves);
    Party().heroines[0].costumes[0] = gloves.id;
    // The costume's effect counts after the heroines' values have been worked out again.
    Party().RecalcAllHeroines();
    EXPECT_EQ(charge(), CMeka::kLibidoPerPoint * 6);

    // This arms the leader without the call, and the timer must then stand still.
    Arm(3);
    EXPECT_EQ(charge(), 0) << "nobody can call her";
}

TEST_F(Partner, SheFollowsUpAHitOfHerLeader)
{
    BeginPair(kNear);
    AnswerOnly(SupportKind::Hit);
    Enter({kAttack});
    ExpectSheStrikesAndReturns();
}

// Each falls to somebody else's blow while she runs up to it.
TEST_F(Partner, SheStaysInSightWhenHerEnemiesFall)
{
    BeginPair(350);
    // With the foe of BeginPair there are four enemies; the three new ones get no CPU algorithm,
    // so they do not act by themselves.
    for (const int x : {-450, -300, 500})
        AddUnit(kSmallFoe, Side::Enemy, kStart + x).SelectCpuAlgorithm(-1);
    std::map<int, int> places;
    for (const CMeka& unit : GetUnits())
        places[unit.m_nId] = unit.m_nX;
    // A task number that exists in the sample; which one it is does not matter here.
    const int task = g_pMekaPartnerCpuList->entries[0].algorithms[0].task;
    int framesAway = 0;
    int blowsAtTheAir = 0;
    for (int frame = 0; frame < 800; ++frame)
    {
        // Eight requests in 800 frames. The result of Start is left unchecked, since she may still
        // be busy with the last one.
        if (frame % 100 == 0)
        {
            for (CMeka& unit : GetUnits())
                if (unit.GetSide() == Side::Enemy && !unit.IsDead())
                    unit.SetPosition(places[unit.m_nId], kFloor, 0); // where her blows have not driven it
            m_partner->m_spPartnerCpu->Start(SupportKind::WeakHit, 0, task, 0);
        }
        CMeka* target = AsUnit(m_partner->GetTarget());
        // Frames 15, 215, 415 and 615, thus 15 frames after every second request, while she is on
        // her way. That is at most one death for each of the four enemies.
        if (frame % 200 == 15 && target)
            target->SetHp(0);
        // Compared with the state after the frame, so that a technique counts once, in the frame
        // in which it starts.
        const bool wasStriking = m_partner->IsInWaza();
        Run(1);
        framesAway += !m_opCamera->IsInView(m_partner->m_nX, m_partner->m_nY, m_partner->m_nZ, 0);
        // Looked up again, because she may have changed her target during the frame.
        target = AsUnit(m_partner->GetTarget());
        const bool isInReach = target && !target->IsDead() && std::abs(target->m_nX - m_partner->m_nX) < 150;
        blowsAtTheAir += !wasStriking && m_partner->IsInWaza() && !isInReach;
    }
    EXPECT_EQ(framesAway, 0);
    EXPECT_EQ(blowsAtTheAir, 0);
    EXPECT_FALSE(m_partner->IsPartnerAttacking());
    EXPECT_LT(std::abs(m_partner->m_nX - m_player->m_nX), 200);
}

// Her leader is still locked on to somebody far away, and strikes who stands beside her.
TEST_F(Partner, SheStrikesBesideHerLeaderAndLeavesThoseOutOfSight)
{
    BeginPair(1300);
    CMeka& near = AddUnit(kSmallFoe, Side::Enemy, kStart - 250);
    near.SelectCpuAlgorithm(-1);
    // The leader's lock stays on the foe 1300 pixels away, yet the partner has to pick the one 250
    // pixels from him.
    m_player->SetTarget(m_foe.Get());
    const int task = g_pMekaPartnerCpuList->entries[0].algorithms[0].task;
    ASSERT_TRUE(m_partner->m_spPartnerCpu->Start(SupportKind::WeakHit, 0, task, 0));
    Run(2);
    EXPECT_EQ(m_partner->GetTarget(), &near);
    ASSERT_GE(RunUntil([&] { return near.m_combat.hp < near.m_combat.maxHp; }, 150), 0);

    near.SetHp(0);
    ASSERT_GE(RunUntil([&] { return !m_partner->IsPartnerAttacking(); }), 0);
    // The request is taken although the one enemy left is out of sight; she has to give it up
    // within 60 frames without running after him.
    ASSERT_TRUE(m_partner->m_spPartnerCpu->Start(SupportKind::WeakHit, 0, task, 0));
    Run(60);
    EXPECT_FALSE(m_partner->IsPartnerAttacking());
    EXPECT_LT(m_partner->m_nX, kStart + 200);
}

TEST_F(Partner, ATaskThatDoesNotExistLeavesHerWithHerLeader)
{
    BeginPair(kNear);
    // Start takes the unknown number; the request is dropped in the frames that follow.
    ASSERT_TRUE(m_partner->m_spPartnerCpu->Start(SupportKind::Hit, 0, 999, 0));
    Run(3);
    EXPECT_FALSE(m_partner->IsPartnerAttacking() || m_partner->m_spPartnerCpu->HasRequest());
}

TEST_F(Partner, SmallRequestsWaitForTheLockoutAndForHerGreatAttacks)
{
    using namespace SupportKind;
    // A second Hit is refused after 5 frames and taken after 35, so the lockout ends in between.
    // WeakHit and Chord pass even after 5. A running Chord turns WeakHit away but yields to Burst.
    const struct
    {
        int running;
        int frames;
        int next;
        bool isTaken;
    } cases[] = {{Hit, 5, Hit, false},     {Hit, 35, Hit, true},     {Hit, 5, WeakHit, true},
                 {Hit, 5, Chord, true},    {Hit, 35, Rescue, false}, {Chord, 35, WeakHit, false},
                 {Chord, 35, Burst, true}, {Finish, 35, Hit, false}};
    BeginPair(350);
    CPartnerCpu& requests = *m_partner->m_spPartnerCpu;
    const int task = g_pMekaPartnerCpuList->entries[0].algorithms[0].task;
    for (const auto& test : cases)
    {
        // Puts 950 pixels between the two, so that she is still on her way when the next request
        // comes.
        m_foe->SetPosition(kStart + 350, kFloor, 0);
        m_partner->SetPosition(kStart - 600, kFloor, 0);
        ASSERT_TRUE(requests.Start(test.running, 0, task, 0));
        Run(test.frames);
        EXPECT_EQ(requests.Start(test.next, 0, task, 0), test.isTaken) << test.running << " " << test.next;
        // Lets the lockout pass as well, or the first Start of the next case could be refused.
        Run(35);
        ASSERT_GE(RunUntil([&] { return !m_partner->IsPartnerAttacking(); }), 0);
    }
}

TEST_F(Partner, OnlyAGuardBegunJustBeforeTheBlowIsAJustGuard)
{
    Begin(kNear);
    // Plays one blow of the foe with the guard held from guardFrame on, and returns the frame at
    // which the round ended. It ends when hit points are lost, when the gauge reaches 5000, or
    // after 100 frames. Position, hit points and gauge are set anew so that rounds can be
    // compared.
    const auto meet = [&](int guardFrame) {
        m_player->SetPosition(kStart, kFloor, 0);
        m_foe->SetPosition(kStart + kNear, kFloor, 0);
        m_player->SetHp(m_player->m_combat.maxHp);
        m_player->m_spExcite->Set(0);
        m_foe->m_nPendingWaza = kBlowOfFoe;
        int frame = 0;
        for (; frame < 100 && m_player->m_combat.hp == m_player->m_combat.maxHp && m_player->GetExcite() < 5000;
             ++frame)
        {
            Hold(frame >= guardFrame ? kGuard : 0);
            Run(1);
        }
        Hold(0);
        return frame;
    };
    // The loop stops before frame 100, so this round has no guard and gives the frame in which the
    // blow lands.
    const int lands = meet(100);
    ASSERT_LT(lands, 100);
    // A guard begun 2 frames before the blow fills the gauge by a stock or more; one begun 12
    // frames before is a usual guard. Neither leaves the player reeling.
    for (const int early : {2, 12})
    {
        Run(120);
        meet(lands - early);
        EXPECT_EQ(m_player->GetExcite() >= kGaugeStock, early == 2) << early;
        EXPECT_FALSE(m_player->IsUncontrollable()) << early;
    }
}

TEST_F(Partner, AHardHitOnAWideOpenWeakPointBeginsABurst)
{
    BeginPair(200);
    AnswerOnly(SupportKind::WeakHit);
    // The foe's own technique opens its weak point, and the hard hit is entered once that is full.
    m_foe->m_nPendingWaza = 0;
    ASSERT_GE(RunUntil([&] { return m_foe->m_spWeakPoint->GetAmount() == CWeakPoint::kFull; }, 60), 0);
    Enter({InputBit::Right | kAttack});
    ASSERT_GE(RunUntil([&] { return m_player->IsBursting(); }, 60), 0);
    ASSERT_GE(RunUntil([&] { return m_partner->IsInWaza(); }, 150), 0);
    EXPECT_EQ(m_player->m_move.speedDivisor, 1);
    EXPECT_EQ(m_opMap->m_nDrawMode, DrawMode::Tint);
    EXPECT_EQ(g_screenZoom.centerX.GetValue(), g_nBaseScreenWidth / 2);
    EXPECT_GE(RunUntil([&] { return !m_player->IsBursting(); }, 1200), 0);
}

} // namespace
