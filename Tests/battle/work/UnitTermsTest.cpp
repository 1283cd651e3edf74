/*
 * Asks terms written as text about a small staged fight and compares the answers, then drives the
 * multi-lock with moves that are written as text too. Read turns text into a term, which Ask
 * answers with yes or no and Find with an object, both as seen by the player. Cast registers a
 * shot of hers that runs the given commands, and the locks these make land in her m_locks, where
 * the later tests read them. Run moves the frames on in between, so its counts decide which
 * commands have acted when a test looks.
 */
#include "battle/mode/BattleFixture.h"
#include "battle/object/AimTarget.h"
#include "battle/object/InputHistory.h"
#include "battle/shot/Shot.h"
#include "battle/term/TermCheck.h"
#include "battle/term/TermReadings.h"
#include "battle/unit/MultiLock.h"
#include "host/Text.h"
#include "sampledata/master/Terms.h"

namespace
{

using enum TermAnswer;

// The player between two enemies, 150 pixels to her right and 300 to her left.
class UnitTerms : public BattleFixture
{
protected:
    static CTerm Read(const std::string& text, int startGroup = kTermRoot)
    {
        return sampledata::ReadTerm({"test", {}}, text, startGroup, {});
    }
    TermAnswer Ask(const std::string& text) const { return Check(Read(text), m_player); }
    // The object is written as what IsSelf is asked about; GetObject then takes it out of the term
    // instead of having the condition checked.
    CBattleObject* Find(const std::string& object) const { return GetObject(Read("IsSelf:" + object), 0, m_player); }

    // A bullet of hers, which acts on her multi-lock.
    CBattleObject& Cast(const std::string& text)
    {
        CBattleObjectParam param;
        param.parent = &m_player;
        param.moveGroup = 0;
        param.move = AddMove(host::ToUtf8(text));
        return *CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, Side::Player), param, false);
    }

    std::vector<CBattleObject*> GetLocked() const
    {
        std::vector<CBattleObject*> targets;
        // GetLock gives null past the last lock, which ends the loop. One target can come up
        // several times, in the order of locking.
        for (int index = 0; const CAimTarget* lock = m_locks.GetLock(index); ++index)
            targets.push_back(lock->GetTarget());
        return targets;
    }

    CMeka& m_player = AddPlayer(1000);
    CMeka& m_far = AddUnit(kSmallFoe, Side::Enemy, 700);
    CMeka& m_near = AddUnit(kSmallFoe, Side::Enemy, 1150);
    // Members are initialised in the order they stand, so this must stay below m_player, through
    // whom it is found.
    CMultiLock& m_locks = *FindMultiLock(m_player);
};

TEST_F(UnitTerms, ATargetPointGivesTheOwnerItsObjectOrTakesHisTargetAway)
{
    // No frame is run before the check: a command at frame 0 acts while the shot is being
    // registered.
    Cast("0 TargetPoint 位置=Follow:NearestEnemy フラグ=2");
    EXPECT_EQ(m_player.GetTarget(), &m_far); // the shot is at the left edge

    // Nothing has been hit, so LastHit gives no object: her target is cleared, and the shot's own
    // target point falls to 100 above its position.
    const CBattleObject& shot = Cast("0 TargetPoint 位置=Follow:LastHit フラグ=2");
    EXPECT_EQ(m_player.GetTarget(), nullptr);
    EXPECT_EQ(ToWhole(shot.m_place.targetPoint), shot.GetPosition() + (Vector3{0, 100, 0}));
}

TEST_F(UnitTerms, TheNearestEnemyIsOneWhoStandsIfThereIsAny)
{
    EXPECT_EQ(Find("NearestAlly"), nullptr);
    EXPECT_EQ(Find("NearestEnemy"), &m_near);
    // While both stand, 150 pixels beat 300. One who is down is passed over for a farther one who
    // stands, and once both are down the distance decides again.
    m_near.m_motionNo = MotionNo::Down;
    EXPECT_EQ(Find("NearestEnemy"), &m_far);
    m_far.m_motionNo = MotionNo::Down;
    EXPECT_EQ(Find("NearestEnemy"), &m_near);
    EXPECT_EQ(Ask("Down:NearestEnemy"), Yes);
    EXPECT_EQ(Ask("Standing:NearestEnemy"), No);
    EXPECT_EQ(Ask("EnemiesLeft.Is(2)"), Yes);
}

TEST_F(UnitTerms, APartnerHasHerLeadersTarget)
{
    CMeka& partner = AddPartner(900);
    m_player.m_opPartner.Set(&partner);
    partner.m_opPartner.Set(&m_player);
    // This flag makes her the follower: her Target is then the leader's m_near, although her own
    // link says m_far. PartnersTarget still reads that link.
    partner.m_bPartnerSide = true;
    m_player.SetLink(Link::Target, &m_near);
    partner.SetLink(Link::Target, &m_far);
    EXPECT_EQ(GetObject(Read("IsSelf:Target"), 0, partner), &m_near);
    EXPECT_EQ(Find("PartnersTarget"), &m_far);
    EXPECT_EQ(Ask("Heroine:Self"), Yes);
    EXPECT_EQ(Ask("Ally:Partner"), Yes);
    EXPECT_EQ(Ask("Ally:Target"), No);
}

TEST_F(UnitTerms, WhatAUnitHasFiredAsksItsButtonsAndGauges)
{
    CBattleObject& bullet = Cast("0 Variable 0");
    m_player.m_input = {.pressed = 0, .held = BattleButton::Boost};
    // A quarter full, so Excite is at 25 percent and the room left at 75. The bullet is asked, but
    // the answers come from the player who fired it.
    m_player.SetExcite(m_player.GetExciteGaugeMax() / 4);
    for (const auto& [text, answer] : {std::pair{"BoostHeld", Yes},
                                       {"BoostPressed", No},
                                       {"BoostNotHeld", No},
                                       {"NotHeld", Yes},
                                       {"Excite.PercentIs(25)", Yes},
                                       {"ExciteRoom.PercentIs(75)", Yes},
                                       {"IndexInOwner.Is(-1)", Yes}})
        EXPECT_EQ(Check(Read(text), bullet), answer) << text;

    // Two objects against a limit of one are too many. The first in the list is the oldest, so
    // that is m_far and not the bullet.
    m_player.m_ownedObjects = {&m_far, &bullet};
    m_player.m_nOwnedLimit = 1;
    EXPECT_EQ(Check(Read("OverOwnerLimit"), bullet), Yes);
    EXPECT_EQ(Check(Read("OldestOfOwner"), bullet), No);
}

using MultiLock = UnitTerms;

TEST_F(MultiLock, LocksEachTargetOnceAsTheAreaReachesItAndPays)
{
    m_player.SetExcite(10000);
    // The area grows from 100: after 12 frames it holds nobody, after 22 the enemy at 150, after
    // 42 also the one at 300. Each lock costs 3000, so two bring 10000 down to 4000.
    Cast("0 MultiLockStart 100,400 開始OBJ=none\n1-99 MultiLock 4 ロック時減少量=3000");
    Run(12);
    EXPECT_EQ(Ask("LockCount.Is(0)"), Yes);
    Run(10);
    EXPECT_THAT(GetLocked(), testing::ElementsAre(&m_near));
    EXPECT_EQ(Ask("Unlocked.Is(1)"), Yes);
    EXPECT_EQ(Ask("UnlockedInRange.Is(0)"), Yes);
    EXPECT_EQ(Ask("RangeFull"), No);
    Run(20);
    EXPECT_THAT(GetLocked(), testing::ElementsAre(&m_near, &m_far));
    EXPECT_EQ(Ask("RangeFull"), Yes);
    EXPECT_EQ(m_player.GetExcite(), 4000);

    EXPECT_EQ(Find("Lock"), &m_near);
    EXPECT_EQ(Find("NextLock"), &m_far);
    // The first lock is the current one, and looking back from it does not go round to the last.
    EXPECT_EQ(Find("PreviousLock"), nullptr);
}

TEST_F(MultiLock, CyclesUpToEightLocksAndLetsGoAfterElevenFrames)
{
    CBattleObject& caster = Cast("0 MultiLockStart 1000,400 開始OBJ=none\n9-99 MultiLock 4,2");
    Run(30);
    EXPECT_THAT(GetLocked(), testing::ElementsAre(&m_near, &m_far, &m_near, &m_far, &m_near, &m_far, &m_near, &m_far));
    // The caster goes first, for its MultiLock command would act until frame 99. After the release
    // the range is 0 while the eight locks stay for ten more frames; the eleventh clears them.
    caster.Release();
    m_locks.ReleaseLocks();
    Run(10);
    EXPECT_EQ(m_locks.GetCount(), 8);
    EXPECT_EQ(m_locks.GetRange(), 0);
    Run(1);
    EXPECT_EQ(m_locks.GetCount(), 0);
}

TEST_F(MultiLock, UpIsUpForLocksAndForWhatIsFiredAtThem)
{
    m_near.SetPosition(m_player.m_nX, m_player.m_nY + 300, 0);
    CBattleObject& caster = Cast("0 MultiLockStart 1000,400 開始OBJ=none\n12 MultiLock 4 ロック時減少量=0");
    Run(14);
    ASSERT_THAT(GetLocked(), testing::ElementsAre(&m_near));
    // 180 points to greater y in both halves of this test: here to a target 300 above her, below
    // for Fixed(180), whose lock lies 100 above her centre.
    EXPECT_EQ(ToDegrees(GetDirection(Read("Lock:Self", kTermDirection), caster)), 180);

    Cast("0 MultiLockStart 1000,400 開始OBJ=none\n5 MultiLock 2 方向=Fixed(180) ロック時減少量=0");
    Run(8);
    ASSERT_EQ(m_locks.GetCount(), 1);
    EXPECT_EQ(m_locks.GetLock(0)->m_point.y, m_player.GetCenterY() + 100);
}

TEST_F(MultiLock, ATargetOnTheRimCanBeLockedButIsNotFound)
{
    // The near enemy is exactly 150 away. The search wants a distance below the range, while
    // adding a lock also takes one equal to it; 300 is refused by both.
    m_locks.SetRange(150);
    m_locks.BeginLock();
    Run(20);
    EXPECT_EQ(m_locks.FindNearestTarget(false, true), nullptr);
    EXPECT_TRUE(m_locks.AddLockObject(&m_near, false));
    EXPECT_FALSE(m_locks.AddLockObject(&m_far, false));
}

} // namespace
