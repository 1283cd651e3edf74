/*
 * Plays scripted moves in a duel and checks what their events do to bullets, lasers, locks,
 * crates, coins, camera and screen. Most cases write a move as text, one event a line with its
 * frames in front, and hand it to Start, which queues it on a unit and runs one frame. Further Run
 * calls carry the battle to a chosen frame, where the case reads object lists, hit points or the
 * camera. Distances, speeds and frame counts depend on each other, so a change to one may need a
 * change to the rest.
 */
#include "battle/mode/DuelFixture.h"
#include "battle/object/BattleObjectList.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/MapObject.h"
#include "battle/shot/Laser.h"
#include "battle/stage/Camera.h"
#include "battle/unit/MultiLock.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/Pack.h"
#include "ui/ScreenAccess.h"

#include <set>

namespace
{

// The leader stands at 1000 and looks to the right.
class Shots : public DuelFixture
{
protected:
    static constexpr int kMapObjectMoves = 8;
    static constexpr int kCrateHp = 150;

    Shots() : m_player(AddPlayer(1000)) { Equip(0, 0, 100); }

    static int Count(ObjectType type) { return GetObjectsOfType(type).GetCount(); }
    // Callers first assert that a laser exists, because the first entry is dereferenced at once.
    static CLaser& GetLaser() { return *static_cast<CLaser*>(GetObjectsOfType(ObjectType::Laser).GetFirst()); }

    // The reference lasts no longer than the crate, so a case that shoots it to pieces holds a
    // BattleObjectPointer instead.
    static CBattleObject& AddCrate(int id, int x)
    {
        CBattleObject& crate = *CreateMapObject(id, -1, kMapObjectMoves, 0, x, kFloor, 0, false);
        Flush();
        return crate;
    }

    static CMeka& AddFoe(int x) { return AddUnit(kSmallFoe, Side::Enemy, x); }

    // Its first frame is over afterwards.
    static void Start(CMeka& unit, const std::string& events)
    {
        unit.m_pWazaData = std::make_shared<CMekaWazaGroup>(*unit.m_pMekaGroup);
        unit.m_nWazaNo = 0;
        unit.m_nCancelState = CancelState::Closed;
        unit.m_combat.commandSlot = 0;
        // The added last event ends the move at frame 40. A case that starts another on the same
        // unit first runs past it: the one frame below and a Run(42) make 43.
        unit.m_move.command = PendingCommand::StartUnitMove(AddMove(events + "\n40 Change End"), 0);
        // The events of frame 0 have happened on return, so a case can read a new bullet straight
        // away.
        Run(1);
    }

    // From in front of her, 40 pixels above the floor.
    static std::string Fires(const std::string& move, const std::string& fields, int frame = 0)
    {
        // The frame comes first and the text holds no line break, so several results joined by
        // line breaks form one move that fires more than once. The leader's shots start 50 pixels
        // ahead of her, at 1050.
        return std::to_string(frame) + " Effect " + move +
               " タイプ1=1 発射位置=At:Self 発射位置補正：方向=Facing:Self 発射位置補正：距離=50"
               " 発射位置補正：高さ=40 ﾍﾞｸﾄﾙ：方向=Facing:Self " +
               fields;
    }

    // Pairs in the form Fires takes as its move; cases with a shot of their own build it from 0
    // and the number AddMove returns.
    static constexpr const char* kBeam = "6,0";
    static constexpr const char* kOrb = "1,0";
    static constexpr const char* kSeeker = "1,3";

    CMeka& m_player;
};

// At 10 pixels a frame the bullet needs 25 frames from 1050 to the crate's position, well within
// the 40 that run.
TEST_F(Shots, ABulletEndsWithItsHitAndOutlivesItsMaker)
{
    CBattleObject& crate = AddCrate(1, 1300);
    BeginFight();
    Start(m_player, Fires(kOrb, "ﾍﾞｸﾄﾙ：速度=10"));
    Run(40);
    EXPECT_EQ(Count(ObjectType::Bullet), 0);
    const int left = crate.m_combat.hp;
    EXPECT_LT(left, kCrateHp);

    Start(m_player, Fires(kOrb, "ﾍﾞｸﾄﾙ：速度=10"));
    // The bullet is still on its way here, so finding it five frames later shows that it does not
    // go with its maker.
    CBattleCommon::DeleteUnitRecord(&m_player);
    Run(5);
    EXPECT_EQ(Count(ObjectType::Bullet), 1);
    Run(40);
    EXPECT_EQ(Count(ObjectType::Bullet), 0);
}

TEST_F(Shots, ACrateCutsALaserShortUnlessThatPierces)
{
    for (const bool pierces : {false, true})
    {
        SCOPED_TRACE(pierces);
        // Crates of the first pass are damaged and stand in the same places, so they have to go
        // before new ones are set up.
        CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::MapObject));
        CBattleObject& near = AddCrate(1, 1250);
        CBattleObject& far = AddCrate(2, 1450);
        BeginFight();
        Start(m_player, Fires(kBeam, pierces ? "タイプ2=1 フラグ=2" : "タイプ2=1"));
        Run(14);

        ASSERT_EQ(Count(ObjectType::Laser), 1);
        ASSERT_NE(GetLaser().GetTip(), nullptr);
        // Without the flag the beam must end no further than 1250 and spare the far crate; with
        // it, the tip lies beyond the near crate and both are hurt.
        EXPECT_EQ(GetLaser().GetTip()->m_nX > near.m_nX, pierces);
        EXPECT_LT(near.m_combat.hp, kCrateHp);
        EXPECT_EQ(far.m_combat.hp < kCrateHp, pierces);

        Run(40);
        EXPECT_EQ(Count(ObjectType::Laser), 0);
        EXPECT_EQ(Count(ObjectType::Effect), 0) << "its segments go with it";
    }
}

TEST_F(Shots, ALimitCountsOnlyThoseThatStillFly)
{
    BeginFight();
    Run(2);
    // Three shots leave at frames 0, 10 and 20 under a limit of two, each gone before the next. If
    // finished shots were counted, the third would be over the limit and vanish early.
    for (const auto& [flag, limit] : {std::pair{"0x80", "OverOwnerLimit"}, std::pair{"0x4", "OverWeaponLimit"}})
    {
        // One after the other, each for five frames.
        const std::string shot =
            "0," + std::to_string(AddMove("0-5 Change Remove if=" + std::string(limit) + ":Self\n5 Change Remove"));
        const std::string fields = std::string("記憶オブジェ数=2 フラグ=") + flag;
        Start(m_player, Fires(shot, fields) + "\n" + Fires(shot, fields, 10) + "\n" + Fires(shot, fields, 20));
        int first = 0;
        int all = 0;
        for (int frame = 0; frame < 39; ++frame, Run(1))
        {
            all += Count(ObjectType::Bullet);
            // Keeps the running total of the first nine readings, taken before the second shot
            // leaves. If one shot is seen in 5 frames, the total at the end must be 15.
            first = frame < 9 ? all : first;
        }
        EXPECT_GE(first, 4) << limit;
        EXPECT_EQ(all, 3 * first) << limit;
        Run(5);
    }
}

TEST_F(Shots, TheirModelIsReadOnce)
{
    BeginFight();
    for (int shot = 0; shot < 2; ++shot)
    {
        Start(m_player, Fires(kOrb, "ユニット名=001_SORIHA.unt"));
        const CBattleObject& orb = *GetObjectsOfType(ObjectType::Bullet).GetFirst();
        EXPECT_EQ(orb.m_model.unit->GetSlotItem(0), 128);
        CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::Bullet));
        Run(45);
        // After the reset the second pass cannot count on the pack, so its model has to come from
        // the first reading.
        g_contentPack->Reset();
    }
}

TEST_F(Shots, CorrectionsTurnOverWithTheMirroredSpriteOfTheirUnit)
{
    BeginFight();
    Run(2);
    for (const std::uint32_t flags : {0u, DrawMode::MirrorX})
    {
        m_player.m_look.spriteFlags = flags;
        Start(m_player, "0 DirectionCorrection 20\n" +
                            Fires(kOrb, "フラグ=0x10 ﾍﾞｸﾄﾙ：方向補正=30 ﾍﾞｸﾄﾙ：速度=1 発射方向：全体補正=5"));
        const CBattleObject& shot = *GetObjectsOfType(ObjectType::Bullet).GetFirst();
        EXPECT_EQ(m_player.m_facing.sprite.correction, ToFixed(flags ? -20 : 20));
        // The unit's 20, the shot's 30 and the overall 5 make 55. Facing right is 270 degrees, so
        // the shot leaves at 325, or at 215 when the mirrored sprite turns the sum over.
        EXPECT_EQ(ToDegrees(shot.m_vectors.direction.angle), flags ? 270 - 55 : 270 + 55);
        CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::Bullet));
        Run(45);
    }
}

TEST_F(Shots, AShotHasItsDurabilityAgainstOtherShots)
{
    CMeka& foe = AddFoe(1600);
    BeginFight();
    const auto bullet = [](int power) {
        return "0," + std::to_string(AddMove("0-99 Sprite 1,0,0\n0 Touch 0\n0-99 HitTama " + std::to_string(power)));
    };
    // At 90 degrees the foe faces left, towards the leader.
    foe.TurnToSide(90);
    Run(10);
    Start(foe, Fires(bullet(0), "ﾍﾞｸﾄﾙ：速度=10 耐久力=70"));
    CBattleObject& theirs = *GetObjectsOfType(ObjectType::Bullet).GetFirst();
    // Against shots a technique counts a hundredth.
    Start(m_player, Fires(bullet(3000), "ﾍﾞｸﾄﾙ：速度=10"));
    // The bullets start near 1550 and 1050 and close in by 20 pixels a frame, so they meet after
    // some 25 frames.
    Run(35);
    // A hundredth of 3000 is 30, which leaves 40 of the 70.
    EXPECT_EQ(theirs.m_combat.hp, 40);
}

TEST_F(Shots, ACrateBreaksAndTellsTheBattle)
{
    const BattleObjectPointer crate(&AddCrate(7, 1200));
    AddCrate(8, 2000);
    BeginFight();
    CBattleEventManager& events = *m_lpBattleEventManager;
    events.AddCondition(0, 0, BattleCondition::MapObjectHp, 7, 50, -1);
    events.AddCondition(1, 0, BattleCondition::MapObjectDestroyedBy, 7, kLeaderUnitId, -1);
    events.AddCondition(2, 0, BattleCondition::MapObjectsLeft, 1, 0, -1);
    events.AddCondition(3, 0, BattleCondition::MapObjectDestroyed, 8, 0, -1);

    int shots = 0;
    // The pointer turns false once the crate is gone, which ends the loop; the limit of 20 ends it
    // if the shots do no harm.
    for (; crate && shots < 20; ++shots)
    {
        // The percentage is cut to a whole number: 76 of 150 hit points give 50 and meet the
        // condition, 77 give 51 and do not.
        EXPECT_EQ(events.IsSuccess(0), crate->m_combat.hp * 100 / kCrateHp <= 50);
        EXPECT_FALSE(events.IsSuccess(1) || events.IsSuccess(2));
        Start(m_player, Fires(kOrb, "ﾍﾞｸﾄﾙ：速度=10"));
        Run(42);
    }
    EXPECT_FALSE(crate);
    EXPECT_GT(shots, 1);
    // Crate 8 is still there, which meets the condition of one crate left but not the one on its
    // own destruction.
    EXPECT_TRUE(events.IsSuccess(1) && events.IsSuccess(2));
    EXPECT_FALSE(events.IsSuccess(3));
}

TEST_F(Shots, WhoLivesHasMoreThanNoHitPointsLeft)
{
    CMeka& foe = AddFoe(1400);
    CBattleObject& crate = AddCrate(7, 1200);
    BeginFight();
    foe.m_combat.maxHp = crate.m_combat.maxHp = 1000;
    foe.SetHp(1);
    crate.SetHp(200);
    CBattleEventManager& events = *m_lpBattleEventManager;
    events.AddCondition(0, 0, BattleCondition::UnitHp, foe.m_nId, 0, -1);
    events.AddCondition(1, 0, BattleCondition::MapObjectHp, 7, 0, -1);
    crate.m_combat.maxHp = 100'000;
    Start(m_player, Fires(kOrb, "ﾍﾞｸﾄﾙ：速度=10"));
    Run(42);
    ASSERT_LT(crate.m_combat.hp, 200);
    ASSERT_FALSE(crate.IsDead());
    // Cut to whole percents, 1 of 1000 and less than 200 of 100000 are both 0, the limit in both
    // conditions. Neither may count as met while its target lives.
    EXPECT_FALSE(events.IsSuccess(0));
    EXPECT_FALSE(events.IsSuccess(1));
}

TEST_F(Shots, InASceneACrateFlashesButStaysWhole)
{
    CBattleObject& crate = AddCrate(1, 1200);
    // No BeginFight has run, which is what makes this a scene: the hit sets the flash but takes no
    // hit points.
    Start(m_player, "0 HitMeka 100 フラグ=1");
    EXPECT_EQ(crate.m_combat.hp, kCrateHp);
    EXPECT_GT(crate.m_look.flashFrames, 0);
}

TEST_F(Shots, ASavedCrateKeepsItsDamageAndADamagedRecordMakesNone)
{
    CBattleObject& crate = AddCrate(7, 1200);
    Run(3);
    crate.m_combat.hp = 20;
    std::vector<std::uint8_t> bytes;
    CFile out(bytes);
    crate.Save(out);
    // The original has to go first, or the count of zero and the search for id 7 would find it
    // instead of a loaded crate.
    crate.Release();

    // One missing byte at the end is enough for a refusal, and no half-loaded crate may stay
    // behind.
    std::vector<std::uint8_t> cut(bytes.begin(), bytes.end() - 1);
    CFile damaged(cut);
    LoadMapObject(damaged);
    EXPECT_TRUE(damaged.HasFailed());
    EXPECT_EQ(Count(ObjectType::MapObject), 0);

    CFile in(bytes);
    LoadMapObject(in);
    Flush();
    Run(5);
    const CBattleObject* const loaded = CBattleCommon::FindMapObject2ById(7);
    ASSERT_NE(loaded, nullptr);
    EXPECT_EQ(loaded->m_combat.hp, 20);
    EXPECT_EQ(loaded->m_nX, 1200);
    EXPECT_GE(loaded->m_nPattern, 0);
}

TEST_F(Shots, ADecorationDriftsAndWrapsAtItsLayer)
{
    CMapObject gull(0, {.driftSpeed = 300}, {10, 10}, LoadAnimeShared("BattleThings.spm"), {});
    std::vector<int> offsets;
    for (int frame = 0; frame < 5; ++frame)
    {
        gull.Update();
        offsets.push_back(gull.GetDrift().x);
    }
    // Each update moves it 300 to the left. The fourth would reach -1200 but gives -200, so the
    // wrap adds 1000.
    EXPECT_THAT(offsets, testing::ElementsAre(-300, -600, -900, -200, -500));
    gull.Release();
}

TEST_F(Shots, EachLockGetsASeekerOfItsOwn)
{
    // These stand 200, 300 and 380 pixels away, within the maximum of 480; the next foe, at 500,
    // is outside it.
    const std::set<CBattleObject*> inRange{&AddFoe(1200), &AddFoe(700), &AddFoe(1380)};
    AddFoe(1500);
    BeginFight();
    Start(m_player, "0 MultiLockStart 速度=600 最大値=480\n1-14 MultiLock ロックタイプ=4 ロック時減少量=0\n" +
                        Fires(kSeeker, "フラグ=0x200 同時発射数=8 標的設定=Follow:Lock", 15));
    // Start has run frame 0, so these fifteen end with frame 15, in which the seekers leave.
    Run(15);
    const CMultiLock& locks = *FindMultiLock(m_player);
    EXPECT_EQ(locks.GetCount(), 3);
    EXPECT_EQ(Count(ObjectType::Bullet), 3);
    std::set<CBattleObject*> targets;
    for (const CBattleObject& seeker : GetObjectsOfType(ObjectType::Bullet))
        targets.insert(seeker.GetTarget());
    // A set drops repeats, so two seekers after the same foe would leave fewer than three targets.
    EXPECT_EQ(targets, inRange);

    Run(40);
    EXPECT_EQ(locks.GetCount(), 0) << "they end with the move";
}

TEST_F(Shots, CoinsFlyToThePlayerAndPayWhatWasDropped)
{
    CMeka& foe = AddFoe(1300);
    BeginFight();
    Run(2);
    const int before = CBattleCommon::g_battleStatus.money;
    foe.DropMoney(1243, m_player, 1300, kFloor + 50, 0);
    Run(30);
    // Seven coins are under way after 30 frames and have paid nothing yet; the money comes with
    // their arrival.
    EXPECT_EQ(Count(ObjectType::Coin), 1 + 1 + 2 + 3);
    EXPECT_EQ(CBattleCommon::g_battleStatus.money, before);
    Run(200);
    EXPECT_EQ(Count(ObjectType::Coin), 0);
    EXPECT_EQ(CBattleCommon::g_battleStatus.money, before + 1243);
}

TEST_F(Shots, OnlyAHeroinesMoveShiftsTheCamera)
{
    CMeka& foe = AddFoe(1300);
    BeginFight();
    Run(2);
    const std::string shift = "0-9 Camera フラグ=1 方向=Fixed(-1) 距離=80 高さ=30";
    Start(foe, shift);
    EXPECT_EQ(m_opCamera->m_nJolt, 0);
    Start(m_player, shift);
    // The direction of -1 degree is held wrapped, as 359.
    EXPECT_EQ(m_opCamera->m_nShakeAngle, ToFixed(359));
    EXPECT_GT(m_opCamera->m_nJolt, 0);
    Run(30);
    EXPECT_EQ(m_opCamera->m_nJolt, 0);
}

TEST_F(Shots, AMoveShakesBlursAndTintsTheScreenForAsLongAsItsEventsLast)
{
    BeginFight();
    Run(2);
    Start(m_player, "0-9 ScreenYure 開始ゆれタイプ=9,9\n0-9 Blur 開始ブラー=4,0,0,4\n0-9 Camera フラグ=1\n"
                    "0-9 ScreenAttr 属性タイプ=0x10000000 開始属性値=110 終了属性=110");
    // Read together, so that the four values must be changed at once in frame 3 and back at rest
    // once frame 9 is over.
    const auto screen = [] {
        return std::tuple(GetShakeLevel(), GetBattleAfterimageLevel(), m_opMap->m_nAlpha, m_opCamera->m_bFraming);
    };
    Run(3);
    EXPECT_EQ(screen(), std::tuple(9, 64, 110, false));
    Run(10);
    EXPECT_EQ(screen(), std::tuple(0, 256, 256, true));
}

TEST_F(Shots, AMovesTracksReachItsUnit)
{
    BeginFight();
    Run(2);
    Start(m_player, "0-9 Armour 3\n0-9 DodgeWindow 5\n20 CancelFlag 1");
    EXPECT_EQ(m_player.m_nArmour[ArmourLayer::Move], 300);
    EXPECT_EQ(m_player.m_combat.dodgeWindows.back(), 5);
    // Thirteen frames are over now, past the dodge window but before the cancel event of frame 20;
    // the ten after these pass that too.
    Run(12);
    EXPECT_EQ(m_player.m_combat.dodgeWindows.back(), -1);
    EXPECT_EQ(m_player.m_nCancelState, CancelState::Closed);
    Run(10);
    EXPECT_EQ(m_player.m_nCancelState, 1);
}

TEST_F(Shots, ABulletGivesItsUnitTheArmourOfItsMove)
{
    BeginFight();
    Run(2);
    // The armour event stands in the bullet's own move, yet its 2 reaches the firing unit, as 200.
    Start(m_player, Fires("0," + std::to_string(AddMove("0-9 Armour 2")), ""));
    Run(2);
    EXPECT_EQ(m_player.m_nArmour[ArmourLayer::Move], 200);
}

} // namespace
