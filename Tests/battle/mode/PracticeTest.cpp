/*
 * Starts the practice mode, changes its settings in the battle status and checks what the target,
 * the leader and the loaded groups make of it. Settings are read when a battle starts or while
 * frames run, so a test sets them, then calls StartBattle or Run, and then looks. A restart
 * replaces the units but keeps the practice object. The last tests cover the way out: what is
 * released, and what becomes of scripts and saves.
 */
#include "battle/mode/Practice.h"

#include "adv/scene/CallObject.h"
#include "adv/scene/ScriptObjectRecord.h"
#include "battle/mode/BattleFixture.h"
#include "battle/script/BattleSave.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"

#include <vector>

using CBattleCommon::g_battleStatus;

namespace
{

class Practice : public BattleFixture
{
protected:
    static constexpr int kThirdGroup = 30;

    // The mode has to be in the list before BeginBattle can start it by its number.
    Practice() { g_battleModes.push_back(g_practiceMode); }

    // The two frames let the mode set itself up; the practice object is dereferenced right after
    // them.
    static CPractice& Begin()
    {
        BeginBattle(BattleMode::Practice, -1);
        Run(2);
        return *GetPractice();
    }

    // Asks anew at each call, because a restart deletes the target and a kept reference would
    // dangle.
    static CMeka& Target() { return *GetPractice()->GetTarget(); }
    static bool IsLoaded(int group) { return FindMekaGroup(group)->GetUseCount(MekaPart::Motion) > 0; }
};

TEST_F(Practice, PutsThePlayersOppositeTheTarget)
{
    Begin();
    ASSERT_TRUE(GetPlayerUnit() && GetPartnerUnit());
    // The two stand 100 pixels apart, with kSurvivalX in the middle.
    EXPECT_EQ(GetPlayerUnit()->m_nX, kSurvivalX - 50);
    EXPECT_EQ(Target().m_nX, kSurvivalX + 50);
    EXPECT_EQ(GetPlayerUnit()->GetLink(Link::Target), &Target());
    EXPECT_EQ(GetPlayerUnit()->m_combat.hp, GetPlayerUnit()->m_combat.maxHp);
    EXPECT_EQ(g_battleStatus.statistics[PartyConfig::Practice].battles, 1u);
    EXPECT_EQ(g_battleStatus.statistics[PartyConfig::MainBattles].battles, 0u);
}

TEST_F(Practice, TheTargetIsThirtyLevelsBelowTheLeader)
{
    CPractice& practice = Begin();
    // 45 - 30 = 15 and 31 - 30 = 1; for a leader of level 20 the result would be negative, so it
    // stops at 1.
    for (const auto& [leader, target] : {std::pair{20, 1}, {31, 1}, {45, 15}})
    {
        g_battleStatus.heroines[0].level = leader;
        practice.StartBattle();
        EXPECT_EQ(Target().GetRecord().GetLevel(), target);
        EXPECT_EQ(Target().m_combat.hp, Target().GetRecord().GetMaxHp());
    }
    // Three further starts have left one record for each of leader, partner and target, so old
    // ones are replaced and do not pile up.
    EXPECT_EQ(g_unitRecords.size(), 3u);
}

TEST_F(Practice, RefillsHitPointsAsItIsSet)
{
    const struct
    {
        int mode;
        bool afterCombo;
        bool whenDown;
    } cases[] = {
        {PracticeHp::Normal, false, false}, {PracticeHp::AfterCombo, true, false}, {PracticeHp::WhenDown, false, true}};
    CPractice& practice = Begin();
    for (const auto& [mode, afterCombo, whenDown] : cases)
    {
        g_battleStatus.practiceHpMode = mode;
        practice.StartBattle();
        EXPECT_EQ(Target().m_combat.maxHp == 24000, mode == PracticeHp::AfterCombo);
        // Hit points are set to 5 before each of the two events, so that a refill by the first
        // cannot pass for one by the second.
        Target().SetHp(5);
        practice.OnComboEnd(Target());
        EXPECT_EQ(Target().m_combat.hp > 5, afterCombo) << mode;
        Target().SetHp(5);
        // The result and the refill are separate: AfterCombo also returns true here, although it
        // gives no hit points back at this moment.
        EXPECT_EQ(practice.OnDefeatedUnitDown(Target()), mode != PracticeHp::Normal);
        EXPECT_EQ(Target().m_combat.hp > 5, whenDown) << mode;
    }
}

TEST_F(Practice, AGuardingTargetHasFullGaugeAndOpenWeakPoint)
{
    g_battleStatus.practiceCpuGuard = PracticeGuard::WeakOpen;
    const CPractice& practice = Begin();
    EXPECT_EQ(Target().GetExcite(), Target().GetExciteGaugeMax());
    EXPECT_EQ(practice.GetUnitWeakPoint(Target()), 9);
    // The target is kept from acting by itself, while the player stays free.
    EXPECT_FALSE(practice.AllowUnitAction(Target()));
    EXPECT_TRUE(practice.AllowUnitAction(*GetPlayerUnit()));
}

TEST_F(Practice, AJumpingTargetJumpsAgainAndAgain)
{
    g_battleStatus.practiceCpuMode = PracticeCpu::Jumping;
    Begin();
    int jumps = 0;
    for (int frame = 0; frame < 300; ++frame)
    {
        const bool stood = Target().IsGrounded();
        Run(1);
        // Counts changes from ground to air, so a long jump counts once.
        jumps += stood && !Target().IsGrounded();
    }
    EXPECT_GE(jumps, 2);
}

TEST_F(Practice, OnlyAnAttackingTargetHurts)
{
    constexpr int kSmallEnemy = 51;
    g_battleStatus.practiceTarget = kSmallEnemy;
    CPractice& practice = Begin();
    for (const int mode : {PracticeCpu::Still, PracticeCpu::Moving, PracticeCpu::Attacking})
    {
        g_battleStatus.practiceCpuMode = mode;
        ++g_battleStatus.equipmentChanges; // loads the target's moves
        practice.SyncCharacters();
        Run(400);
        // Fetched after the frames, since the sync may have put a new unit in the leader's place.
        const auto& leader = GetPlayerUnit()->m_combat;
        EXPECT_EQ(leader.hp < leader.maxHp, mode == PracticeCpu::Attacking) << mode;
    }
}

TEST_F(Practice, ExciteComesBackOnlyWhenItIsSet)
{
    Begin();
    for (const int refills : {0, 1})
    {
        g_battleStatus.practiceExciteRefill = refills;
        GetPlayerUnit()->SetExcite(0);
        Run(2);
        // Two frames are enough for a refill from 0 to at least 10000; without the setting the
        // gauge stays below that.
        EXPECT_EQ(GetPlayerUnit()->GetExcite() >= 10000, refills == 1);
    }
}

TEST_F(Practice, ForceIsGivenAtTheStartOnlyWhenItIsSet)
{
    g_battleStatus.practiceTarget = kSmallFoe;
    CPractice& practice = Begin();
    // Set before StartBattle, which gives the force: 0 × 10000 or 1 × 10000.
    FindMekaGroup(kSmallFoe)->m_pStatusData->forceLevel = 1;
    for (const int gains : {0, 1})
    {
        g_battleStatus.practiceForceStart = gains;
        practice.StartBattle();
        EXPECT_EQ(Target().m_nForce, gains * 10000);
    }
}

TEST_F(Practice, OnlyChangesOfThoseWhoTakePartRestartIt)
{
    Begin();
    // The pointer goes empty when its unit is deleted, which is how the test sees a restart. Slot
    // 4 takes no part, slot 1 is the partner.
    const TObjectPointer<CMeka> first = &Target();
    CBattleCommon::RequestPracticeRestart(4);
    Run(2);
    EXPECT_TRUE(first);
    CBattleCommon::RequestPracticeRestart(1);
    Run(2);
    EXPECT_FALSE(first);

    const TObjectPointer<CMeka> second = &Target();
    // Two quiet frames show that the request is used up and does not restart the practice again.
    Run(2);
    EXPECT_TRUE(second);
    // A change of the leader's equipment restarts it without a request.
    g_battleStatus.SetEquipCommand(0, 0, -1);
    Run(2);
    EXPECT_FALSE(second);
}

TEST_F(Practice, GivesBackEveryGroupThatItHasLoaded)
{
    Begin();
    // Replacing the partner has to release her old group as well as load the new one.
    ChooseForBattle(1, kThirdGroup);
    Run(2);
    EXPECT_EQ(GetPartnerUnit()->m_nMekaGroupNo, kThirdGroup);
    EXPECT_TRUE(IsLoaded(kLeaderGroup));
    EXPECT_FALSE(IsLoaded(kPartnerGroup));

    EndPractice();
    Run(2);
    for (const int group : {0, kLeaderGroup, kThirdGroup})
        EXPECT_FALSE(IsLoaded(group)) << group;
    EXPECT_TRUE(g_unitRecords.empty());
    EXPECT_EQ(g_battleMode, BattleMode::Script);
    EXPECT_TRUE(m_opBattle);
}

TEST_F(Practice, ScriptsBesideTheStoryRestOnlyWhenAMenuHasOpenedIt)
{
    Begin();
    EXPECT_FALSE(g_restsCallObjects);
    // Entering while the practice already runs must not set the flag; entering after its end, as
    // below, does, and the next end clears it.
    EnterPractice(); // from its own camp
    EXPECT_FALSE(g_restsCallObjects);
    EndPractice();

    EnterPractice();
    EXPECT_TRUE(g_restsCallObjects);
    EndPractice();
    EXPECT_FALSE(g_restsCallObjects);
}

TEST_F(Practice, WhatAScriptHasMadeBesideItIsThereOnceAfterwards)
{
    Begin();
    GetObjectMap(0, 5).m_mapInt = {
        {std::string(key::Color), 0}, {std::string(key::Width), 4}, {std::string(key::Height), 4}};
    MakeScriptObject(5);
    EXPECT_EQ(g_nScriptObjects, 1);
    EndPractice();
    // Still 1: the object is neither lost with the practice nor made a second time.
    EXPECT_EQ(g_nScriptObjects, 1);
}

TEST_F(Practice, GoesOnAfterASaveThatKnowsNothingOfIt)
{
    Begin();
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    WriteBattleScriptState(file);
    // Writing the save must leave the running practice as it was.
    Run(2);
    ASSERT_TRUE(GetPlayerUnit() && GetPractice()->GetTarget());

    CFile saved(bytes);
    // Reads the same bytes back. Loading ends the practice, and its groups and unit records have
    // to go with it.
    ASSERT_TRUE(ReadBattleScriptState(saved));
    EXPECT_FALSE(GetPractice());
    EXPECT_FALSE(IsLoaded(kLeaderGroup));
    EXPECT_TRUE(g_unitRecords.empty());
}

} // namespace
