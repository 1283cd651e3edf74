/*
 * Steers fighters frame by frame with held buttons, requested motions or direct calls to
 * ChangeMotion, and compares motion number, position, direction and model clip with worked-out
 * figures. Where a test needs special group records or further units, it prepares them first; then
 * the player is created and the fight begun. From there Hold sets the input and Run or RunUntil
 * lets frames pass. RunUntil gives the number of frames it took, or a negative number when the
 * condition was not met in time. Many expected sums rest on the plain status record, so a changed
 * default speed shifts them.
 */
#include "DuelFixture.h"
#include "battle/cpu/Cpu.h"
#include "battle/motion/GroundMotions.h"
#include "battle/motion/JumpMotions.h"
#include "battle/motion/MotionGuard.h"
#include "battle/motion/MotionSprite.h"
#include "battle/object/AimTarget.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/Pack.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"

namespace
{
// Speeds are those of a new status record: walk 2, dash 5, jump 22 up and 10 along, gravity 30, weight 400.
class Motions : public DuelFixture
{
protected:
    static constexpr int kStart = 1000;
    static constexpr std::uint32_t kGuardButton = InputBit::Third;

    // Runs three frames so that the player has settled before the first press. Sets m_player,
    // which Shown and Clip dereference, so neither can be used before this call.
    CMeka& Begin()
    {
        m_player = &AddPlayer(kStart);
        BeginFight();
        Run(3);
        return *m_player;
    }

    // The group is made plain before Begin creates the player from it. Tests that edit the plain
    // record further call MakePlain themselves and then Begin.
    CMeka& BeginPlain()
    {
        MakePlain(kLeaderGroup);
        return Begin();
    }

    // The file name of the motion that the model shows, and that of a clip.
    std::string Shown() const { return m_player->m_model.unit->GetMotion()->GetFileName(); }
    std::string Clip(int kind) const { return m_player->m_model.unit->GetMotionFileName(kind); }

    CMeka* m_player = nullptr;
};

TEST_F(Motions, TheStickStartsADashOrAJumpInTheFrameOfThePress)
{
    // A jump moves nothing sideways in its first frame, because the unit leaves the ground some
    // frames later; a dash covers its 5 pixels at once. Down alone starts nothing, while down with
    // left still dashes.
    const struct
    {
        std::uint32_t held;
        int motion;
        int moved;
    } cases[] = {
        {InputBit::Right, MotionNo::Dash, 5},
        {InputBit::Left | InputBit::Down, MotionNo::Dash, -5},
        {InputBit::Down, MotionNo::Stand, 0},
        {InputBit::Up, MotionNo::Jump, 0},
        {InputBit::Up | InputBit::Left, MotionNo::Jump, 0},
        {kGuardButton, MotionNo::Guard, 0},
    };
    CMeka& player = BeginPlain();
    for (const auto& one : cases)
    {
        // The player is not put back between the cases, so the way is measured from where the
        // previous one ended.
        const int x = player.m_nX;
        Hold(one.held);
        Run(1);
        EXPECT_EQ(player.m_motionNo, one.motion) << one.held;
        EXPECT_EQ(player.m_nX - x, one.moved) << one.held;
        Hold(0);
        ASSERT_GE(RunUntil([&] { return player.IsIdle(); }), 0);
        Run(2);
    }
}

TEST_F(Motions, ADashRunsAtItsSpeedAndStopsWhenTheStickIsLetGo)
{
    CMeka& player = BeginPlain();
    Hold(InputBit::Left);
    Run(40);
    // 40 frames of 5 pixels: 1000 - 200 = 800. The same place is expected again after the stop, so
    // letting go adds no slide.
    EXPECT_EQ(player.m_nX, kStart - 40 * 5);
    EXPECT_EQ(player.GetDirection(), kFaceLeft);
    EXPECT_EQ(Shown(), Clip(ClipKind::Run));

    Hold(0);
    // The frame that stops the move does not count; then more than ten.
    EXPECT_EQ(RunUntil([&] { return player.m_motionNo == MotionNo::Stand; }), 1 + 11 + 1);
    EXPECT_EQ(player.m_nX, kStart - 40 * 5);
    EXPECT_EQ(Shown(), Clip(ClipKind::Stand));
}

TEST_F(Motions, TheSamplesBodyMovesTurnHerAtOnceAndLeadBackToStanding)
{
    CMeka& player = Begin();
    const int speed = player.GetStatusData().dashSpeed;
    Hold(InputBit::Left);
    Run(1);
    EXPECT_EQ(player.GetDirection(), kFaceLeft);
    // With the frame above this makes 20 at the speed read from the record, as this test keeps the
    // sample's own moves and numbers.
    Run(19);
    EXPECT_EQ(player.m_nX, kStart - 20 * speed);
    Hold(0);
    EXPECT_EQ(TraceMotions(player), (std::vector<int>{MotionNo::Dash, MotionNo::Stand}));

    Hold(kGuardButton);
    Run(5);
    Hold(0);
    Run(2);
    // Standing after a guard is at first a substate of its own; ten frames later the usual stand
    // clip has to be back.
    EXPECT_EQ(player.GetMotion<CMotionStand>().m_nSubState, CMotionStand::AfterGuard);
    Run(10);
    EXPECT_EQ(Shown(), Clip(ClipKind::Stand));
}

// 22 pixels in the frame of the take-off and in the next; then a fiftieth of max(100 × v / 22, 30, or 60 when falling)
// less in each frame. In whole pixels that adds up to 230, and to 45 frames.
TEST_F(Motions, AJumpHasTheHeightAndTheTimeOfItsRules)
{
    CMeka& player = BeginPlain();
    Hold(InputBit::Up);
    EXPECT_EQ(RunUntil([&] { return !player.IsGrounded(); }), 1 + 6 + 1);
    Hold(0);
    int top = 0;
    // The first RunUntil has already run the frame of the take-off, hence the added 1 when the
    // frames are compared with 45.
    const int frames = RunUntil([&] {
        top = std::max(top, player.m_nY - kFloor);
        return player.IsGrounded();
    });
    // At v = 22 the loss is 100 / 50 = 2, so the third frame rises 20. Once v is below 6.6, 100 ×
    // v / 22 is under 30 and the loss stays at 30 / 50 = 0.6 a frame; when falling the floor of 60
    // makes it at least 1.2.
    EXPECT_EQ(top, 230);
    EXPECT_EQ(frames + 1, 45);
    EXPECT_EQ(player.m_nX, kStart);
    EXPECT_EQ(player.m_nY, kFloor);
    EXPECT_EQ(TraceMotions(player), (std::vector<int>{MotionNo::Landing, MotionNo::Stand}));
    EXPECT_EQ(Party().statistics[PartyConfig::MainBattles].landings, 1u);
}

TEST_F(Motions, ALandingTurnsItToOneOfTheSides)
{
    MakePlain(kSmallFoe);
    CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 1500);
    BeginPlain();
    // Lifted after BeginPlain, whose frames would otherwise use up part of the fall. Without a CPU
    // and a control type nobody steers it, so the turn from 200 degrees to a side comes from the
    // landing.
    foe.SetPosition(1500, kFloor + 50, 0);
    foe.SetDirection(ToFixed(200));
    foe.m_pCpu.reset();
    foe.m_nControlType = ControlType::Unset;
    ASSERT_GE(RunUntil([&] { return foe.IsGrounded(); }), 0);
    EXPECT_EQ(foe.GetDirection(), kFaceRight);
}

TEST_F(Motions, WithoutAModelItHasTheBodyOfItsSpriteAndStaysOnTheMap)
{
    int sprite = 0;
    // Looked up by file name, so that the test does not depend on the order of the sprite groups.
    while (g_spriteGroupManager->Get(sprite)->fileName != "BattleThings.spm")
        ++sprite;
    g_spriteGroupManager->LoadSprite(sprite);
    MakePlain(kSmallFoe).spriteGroup = sprite;
    // The name has to be empty before AddUnit, or the foe would get its model. It is put back at
    // the end because the group record is shared; the checks in between are EXPECTs, which do not
    // leave the test early.
    const std::string model = std::exchange(FindMekaGroup(kSmallFoe)->unitName, "");
    CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 400);
    BeginPlain();
    EXPECT_EQ(foe.m_contact.bodyShapes.GetWidth(), 84);
    foe.GetAim(Aim::General).SetAngle(90);
    foe.m_nRequestedMotion = MotionNo::Dash;
    Run(120);
    // Angle 90 runs to the left. 120 frames of 5 pixels would lead from 400 far past the edge, but
    // the left side of the body, half of 84 from its centre, stops at 160, so the centre stops at
    // 202.
    EXPECT_EQ(foe.m_nX, 160 + 42);
    FindMekaGroup(kSmallFoe)->unitName = model;
}

TEST_F(Motions, AClipThatTheTableDoesNotListIsLoadedAndAMissingOneChangesNothing)
{
    CMeka& player = BeginPlain();
    // Renames the table entry, so that a search for the clip's file name finds nothing. A failed
    // ASSERT in here leaves the lambda and not the test.
    const auto strikeOff = [&](int kind) {
        int group = -1;
        int number = -1;
        ASSERT_TRUE(g_motionGroupManager->FindMotion(Clip(kind), &group, &number));
        g_motionGroupManager->FindEntry(group, number)->fileName = "unlisted.mot";
    };
    strikeOff(ClipKind::Run);
    Hold(InputBit::Right);
    Run(20);
    EXPECT_EQ(Shown(), Clip(ClipKind::Run));
    // A time that moves on shows that the loaded clip plays and is not merely set.
    const double time = player.m_model.unit->GetMotionTime();
    Run(1);
    EXPECT_NE(player.m_model.unit->GetMotionTime(), time);

    Hold(0);
    ASSERT_GE(RunUntil([&] { return player.IsIdle(); }), 0);
    const std::string before = Shown();
    // With the pack reset as well, the guard clip can come neither from the table nor from there.
    // The motion still has to change to Guard, while the model keeps the clip it showed before.
    g_contentPack->Reset();
    strikeOff(ClipKind::Guard);
    Hold(kGuardButton);
    Run(5);
    EXPECT_EQ(player.m_motionNo, MotionNo::Guard);
    EXPECT_EQ(Shown(), before);
}

TEST_F(Motions, AJumpForwardIsATenthFasterAndOneBackwardATenthSlower)
{
    CMeka& player = BeginPlain();
    // The plain jump goes 10 along: a tenth more is 11, a tenth less is 9, and that one runs to
    // the left.
    for (const auto& [side, speed] : {std::pair{InputBit::Right, 11}, std::pair{InputBit::Left, -9}})
    {
        const int x = player.m_nX;
        Hold(InputBit::Up);
        Run(3); // the direction can still change
        Hold(InputBit::Up | side);
        RunUntil([&] { return !player.IsGrounded(); });
        Hold(0);
        // Over 45 frames the forward jump covers about 11 × 45 = 495 pixels, and the check below
        // allows 45 / 3 = 15 either way.
        const int frames = 1 + RunUntil([&] { return player.IsGrounded(); });
        // Speed and angle of the arc are whole numbers in each frame.
        EXPECT_NEAR(player.m_nX - x, speed * frames, frames / 3);
        EXPECT_NEAR(frames, 45, 1);
        EXPECT_EQ(player.GetDirection(), kFaceRight);
        RunUntil([&] { return player.IsIdle(); });
    }
}

TEST_F(Motions, AGuardLastsWhileTheButtonIsHeldAndIsNotRestarted)
{
    CMeka& player = BeginPlain();
    Hold(kGuardButton);
    Run(1);
    EXPECT_TRUE(player.IsJustGuardWindow());
    EXPECT_EQ(Shown(), Clip(ClipKind::Guard));
    Run(30);
    EXPECT_FALSE(player.IsJustGuardWindow());
    // Asking for the guard that is already under way must leave m_nGuardStart at 0 instead of
    // starting it over.
    player.ChangeMotion(MotionNo::Guard);
    EXPECT_EQ(player.GetMotion<CMotionGuard>().m_nGuardStart, 0);

    Hold(0);
    Run(1);
    EXPECT_EQ(player.m_motionNo, MotionNo::Stand);
    EXPECT_EQ(player.m_nCancelState, CancelState::Free);
    EXPECT_EQ(Shown(), Clip(ClipKind::Stand)) << "without a move for letting go";
}

TEST_F(Motions, SheWalksWhenThatIsRequested)
{
    CMeka& player = BeginPlain();
    Hold(InputBit::Left);
    Run(1);
    player.ChangeMotion(MotionNo::Walk);
    Run(30);
    // One frame of dash and 30 of walking at 2: 1000 - 5 - 60 = 935. The stick stays held
    // throughout, because letting go ends the walk.
    EXPECT_EQ(player.m_nX, kStart - 5 - 30 * 2);
    EXPECT_EQ(player.GetDirection(), kFaceLeft);
    EXPECT_EQ(Shown(), Clip(ClipKind::Walk));
    Hold(0);
    Run(1);
    EXPECT_EQ(player.m_motionNo, MotionNo::Stand);
}

TEST_F(Motions, WalkMovesTakeTurns)
{
    MakePlain(kLeaderGroup);
    const int first = AddMove("0-3 Variable 1\n3 Change End");
    const int second = AddMove("0-3 Variable 2\n3 Change End");
    FindMekaGroup(kLeaderGroup)->m_motionSlots[MotionSlot::Walk1] = {0, first};
    FindMekaGroup(kLeaderGroup)->m_motionSlots[MotionSlot::Walk2] = {0, second};
    CMeka& player = Begin();
    Hold(InputBit::Right);
    Run(1);
    player.ChangeMotion(MotionNo::Walk);
    Run(1);
    for (int step = 0; step < 3; ++step)
    {
        const int before = player.m_move.generalValue;
        Run(4);
        // The moves write 1 and 2, so 3 - before is the other of the two. A value that stayed as
        // it was cannot fulfil this.
        EXPECT_EQ(player.m_move.generalValue, 3 - before);
    }
}

TEST_F(Motions, AMotionMoveThatDoesNotExistIsLeftOut)
{
    MakePlain(kLeaderGroup);
    FindMekaGroup(kLeaderGroup)->m_motionSlots.fill({0, 9999});
    // Goes empty when the unit is deleted, so a lost player ends the waiting below and fails the
    // ASSERT_TRUE instead of being dereferenced.
    const TObjectPointer<CMeka> player(&Begin());
    // The plus signs turn the input bits into plain integers, as a braced list in a range-for
    // needs one common element type.
    for (const std::uint32_t held : {+InputBit::Right, +InputBit::Up, kGuardButton})
    {
        Hold(held);
        Run(20);
        Hold(0);
        ASSERT_GE(RunUntil([&] { return !player || player->IsIdle(); }), 0);
        ASSERT_TRUE(player);
    }
    player->ChangeMotion(MotionNo::WakeUp);
    Run(1);
    EXPECT_EQ(player->m_motionNo, MotionNo::Stand);
}

TEST_F(Motions, OutsideAFightSheStrollsAndNeitherJumpsNorGuards)
{
    MakePlain(kLeaderGroup).dashSpeed = 10;
    CMeka& player = Begin();
    g_battleMode = BattleMode::FreeAction;
    Hold(InputBit::Up);
    Run(2);
    Hold(kGuardButton);
    Run(2);
    EXPECT_EQ(player.m_motionNo, MotionNo::Stand);

    Hold(InputBit::Up | InputBit::Right);
    Run(2);
    EXPECT_EQ(player.m_nX, kStart + 2 * 12);
    Hold(InputBit::Right | kGuardButton);
    Run(2);
    // With a dash speed of 10 she strolls 12 a frame, and 36 with the guard button held: 1000 + 24
    // + 72 = 1096.
    EXPECT_EQ(player.m_nX, kStart + 2 * 12 + 2 * 36);
    EXPECT_EQ(player.m_model.unit->GetSlotItem(9), -1);
}

TEST_F(Motions, AStoppedDashOfTheComputerComesToAStand)
{
    MakePlain(kSmallFoe);
    CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 1500);
    BeginPlain();
    foe.GetAim(Aim::General).SetAngle(270);
    // The foe does not follow the held input, so its motion is requested directly; angle 270 runs
    // to the right, here to 1500 + 100.
    foe.m_nRequestedMotion = MotionNo::Dash;
    Run(20);
    EXPECT_EQ(foe.m_nX, 1500 + 20 * 5);
    foe.m_nRequestedMotion = MotionNo::Stop;
    EXPECT_EQ(TraceMotions(foe, 30), (std::vector<int>{MotionNo::Dash, MotionNo::Stand}));
}

TEST_F(Motions, AFlyingUnitRisesToItsHeightAndStays)
{
    MakePlain(kSmallFoe).floatHeight = 30;
    CMeka& foe = AddUnit(kSmallFoe, Side::Enemy, 1500);
    EXPECT_EQ(foe.m_nY, kFloor + 30);
    BeginPlain();
    foe.m_nFlyHeight = 80;
    Run(200);
    EXPECT_GE(foe.m_nY, kFloor + 80);
    // It may end up to 10 pixels above the height asked for, but not below it.
    EXPECT_LE(foe.m_nY, kFloor + 90);
}

TEST_F(Motions, ASpriteAnimationRepeatsUpToItsLimit)
{
    CMeka& unit = AddUnit(kSmallFoe, Side::Enemy, 1500);
    // Taken once for both rounds, so this relies on the unit keeping the same motion object
    // through ChangeMotion.
    CMotionSprite& sprite = unit.GetMotion<CMotionSprite>();
    // Frames 4 to 10 make a pass of seven. Without a limit (-1), 25 frames are 3 × 7 + 4: three
    // repeats, and the fourth frame of the next pass shows 7. With a limit of 1 the animation
    // stays on its last frame, 10.
    for (const auto& [limit, time, repeats] : {std::array{1, 10, 1}, std::array{-1, 7, 3}})
    {
        unit.ChangeMotion(CMeka::MOTION_SPRITE);
        sprite.m_bPlaying = true;
        sprite.m_nStartFrame = 4;
        sprite.SetEndFrame(10);
        sprite.m_nRepeatLimit = limit;
        Run(25);
        EXPECT_EQ(sprite.m_nSpriteTime, ToFixed(time));
        EXPECT_EQ(sprite.m_nRepeat, repeats);
        EXPECT_EQ(unit.m_model.unit->GetMotionTime(), time);
    }
}
} // namespace
