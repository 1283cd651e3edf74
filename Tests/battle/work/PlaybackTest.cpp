// How an object goes through a move, and what the kinds of events do to it.
#include "GameFixture.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/BattleQueries.h"
#include "battle/object/VectorManager.h"
#include "battle/object/WorkSlot.h"
#include "battle/work/MovePlayer.h"

namespace
{

using testing::ElementsAre;

// Run and SlowDown both work through m_lpScreenSpeed, so the fixture has to create it before a
// test calls either of them.
struct Playback : GameFixture, MovePlayer
{
    Playback() { m_lpScreenSpeed = std::make_unique<CScreenSpeed>(); }

    // Counts ticks, not frames of a move: under SlowDown(3) a move needs three of them for one of
    // its frames. The screen speed is updated before Step, so that the objects run at the rate of
    // the current tick.
    static void Run(int frames)
    {
        for (; frames > 0; --frames)
        {
            m_lpScreenSpeed->Update();
            Step();
        }
    }

    // What `read` answers now and after each further frame, for as long as the object lives.
    template <class Read>
    static std::vector<int> Watch(CBattleObject& object, int frames, Read read)
    {
        std::vector<int> values;
        // The pointer turns false once the object is gone, which ends the loop before `read` could
        // touch it. The value is taken before Run, so the first one shows what Play has already
        // done in frame 0. A list shorter than `frames` tells when the object ended.
        for (const BattleObjectPointer alive = &object; alive && std::ssize(values) < frames; Run(1))
            values.push_back(read(object));
        return values;
    }

    static std::vector<int> WatchVariable(CBattleObject& object, int frames)
    {
        return Watch(object, frames, [](const CBattleObject& o) { return o.m_move.generalValue; });
    }

    // The rate is the extra time in percent: 3 ticks give (3 - 1) * 100 = 200, and 1 tick gives 0,
    // which is normal speed.
    static void SlowDown(int ticks) { m_lpScreenSpeed->SetChannel(0, 9999, (ticks - 1) * 100, (ticks - 1) * 100); }
};

} // namespace

// With every turn of the loop `prev` is read again: 0 gives 1 and 2, then 2 gives 3 and 4, then 4
// gives 5 and 6. The loop names Variable alone, so Change still counts the frames as they pass.
// Its frame 7 is the eighth value, the first one behind the loop.
TEST_F(Playback, RepeatsFramesAndStartsTheirWorksAnew)
{
    CBattleObject& object = Play("1-2 Variable prev+1..prev+2\n"
                                 "3 Variable 50\n"
                                 "loop 1-2 3 Variable\n"
                                 "7 Change End");
    EXPECT_THAT(WatchVariable(object, 20), ElementsAre(0, 1, 2, 3, 4, 5, 6, 50));
}

// "again 1 2" plays entry 1 twice in all, not twice more. Next in the last entry finds nothing to
// go to and ends the object, so there are six values although 20 were asked for.
TEST_F(Playback, RepeatsTurnsAndEndsBehindTheLast)
{
    CBattleObject& object = Play("0 Variable 1\n0 Change Next\n"
                                 "block\n0-1 Variable 2..3\n1 Change Next\n"
                                 "again 1 2\n"
                                 "block\n0 Variable 4\n0 Change Next");
    EXPECT_THAT(WatchVariable(object, 20), ElementsAre(1, 2, 3, 2, 3, 4));
}

// Frame 1 lasts three ticks, yet `prev+5` is added once; added in each tick it would give 15. An
// event of several frames does move on with the ticks: frames 2-3 are six ticks, and 0 to 50 in
// five steps makes 10 a tick.
TEST_F(Playback, AnEventOfOneFrameActsOnceInSlowMotion)
{
    SlowDown(3);
    CBattleObject& object = Play("1 Durability prev+5\n1 Variable prev+1\n2-3 Variable 0..50");
    EXPECT_THAT(WatchVariable(object, 12), ElementsAre(0, 0, 0, 1, 1, 1, 0, 10, 20, 30, 40, 50));
    EXPECT_EQ(object.m_combat.hp, 5);
    EXPECT_EQ(object.m_combat.maxHp, 5);
}

TEST_F(Playback, CommandsKeepWhatTheyAreToldTo)
{
    // The move has the entries 0 and 1, so GoToEntry(2) below points behind the last one and ends
    // the object.
    const int other = AddMove("0 Variable 7\nblock\n0 Variable 8");
    const struct
    {
        PendingCommand command;
        bool survives;
        // What `running` names after the command. kKeepValue stands for the present group or move,
        // and a command that ends the object leaves the old numbers in place.
        int move, entry;
    } cases[] = {
        {PendingCommand::StartMove(kKeepValue, other), true, other, 0},
        {PendingCommand::StartMove(0, kKeepValue, 1), true, other, 1},
        {PendingCommand::StartMove(0, -1), true, -1, -1},
        {PendingCommand::StartUnitMove(999), true, other, 0},
        {PendingCommand::ChangeMekaGroup(-1), true, other, 0},
        {PendingCommand::StartMove(0, 999), false, other, 0},
        {PendingCommand::StartMove(999, 0), false, other, 0},
        {PendingCommand::GoToEntry(2), false, other, 0},
        {PendingCommand::Remove(), false, other, 0},
    };
    for (const auto& c : cases)
    {
        CBattleObject& object = *Play(other);
        // The command is set directly and carried out by ExecPendingCommand, without a Step that
        // could change the entry by itself.
        object.m_move.command = c.command;
        EXPECT_EQ(object.ExecPendingCommand(), c.survives);
        EXPECT_EQ(object.IsReleased(), !c.survives);
        EXPECT_EQ(object.m_move.running.move, c.move);
        EXPECT_EQ(object.m_move.running.entry, c.entry);
    }
}

// The group loses its moves while the object is still in its first block. Reaching the 9 of the
// second block shows that the object does not need the group to keep what it plays.
TEST_F(Playback, GoesOnWithAMoveWhoseGroupIsReleased)
{
    CBattleObject& object = Play("0-3 Variable 0..3\n3 Change Next\nblock\n0 Variable 9\n0 Change End");
    g_wazaGroupManager->Get(0)->ClearMoves();
    EXPECT_THAT(WatchVariable(object, 9), ElementsAre(0, 1, 2, 3, 9));
}

TEST_F(Playback, AWorkMayEndItsOwnMove)
{
    struct Ender : CWorkObject
    {
        bool Update(int, int, int) override
        {
            // Stops the move from inside the update of one of its own works. `released` is a
            // member and is read after this call, so the work must still exist when StopWaza
            // returns.
            GetOwner().StopWaza();
            return *released == false;
        }
        void Release() override { *released = true; }

        bool* released = nullptr;
    };
    CBattleObject& object = Play("0-9 Variable 1");
    bool released = false;
    CWorkSlot& slot = object.GetSlot(EventKind::Variable);
    auto ender = std::make_unique<Ender>();
    ender->slot = &slot;
    ender->released = &released;
    // Put in front of the work that the move has started, so that it is updated first and that
    // other work is gone as well when the slot looks for its next one.
    slot.works.insert(slot.works.begin(), std::move(ender));
    {
        // While a WorkCall is in scope, works that were taken out are kept. UpdateSlot already
        // returns null, but Release runs only when this block is left.
        const WorkCall call;
        EXPECT_EQ(object.UpdateSlot(EventKind::Variable), nullptr);
        EXPECT_FALSE(released);
    }
    EXPECT_TRUE(released);
}

// The follower is made first and so comes before its leader, whose place in the same frame is not
// known yet. The count of 6 shows that waiting neither loses a frame nor runs one twice.
TEST_F(Playback, AFollowerWaitsForWhatItFollows)
{
    CBattleObject& follower = Play("0-99 Position Follow:Target");
    CBattleObject& leader = Play("0-99 Speed 10\n0-99 VectorDirection Fixed(270)");
    follower.SetLink(Link::Target, &leader);
    Run(6);
    EXPECT_GT(leader.m_nX, 0);
    // It takes its place before it knows that it has to wait, and again afterwards.
    EXPECT_EQ(follower.m_nX, leader.m_nX);
    EXPECT_EQ(follower.m_move.moveFrames, 6);

    leader.SetPosition(500, 0, 0);
    // Brings the follower to the new place at once, with no frame run in between.
    CBattleCommon::RefreshFollowers(leader);
    EXPECT_EQ(follower.m_nX, 500);
}

TEST_F(Playback, FollowersInACircleGetThroughTheirFrame)
{
    CBattleObject& first = Play("0-99 Position Follow:Target");
    CBattleObject& second = Play("0-99 Position Follow:Target", {.target = &first});
    // Closes the circle, which is possible only now that both exist. If each waited for the other,
    // the frame would not end; each has to count exactly three frames, and RefreshFollowers has to
    // return as well.
    first.SetLink(Link::Target, &second);
    Run(3);
    CBattleCommon::RefreshFollowers(first);
    EXPECT_EQ(first.m_move.moveFrames, 3);
    EXPECT_EQ(second.m_move.moveFrames, 3);
}

TEST_F(Playback, TurnsAsFarInAFrameAtAnySpeed)
{
    for (const int ticks : {1, 4})
    {
        SlowDown(ticks);
        // One tick passes at the new rate before the object is made, so that it runs its whole
        // move at that rate.
        Run(1);
        CBattleObject& object = Play("0-99 Direction Fixed(170)\n0-99 DirectionSpeed 80");
        Run(2 * ticks);
        const int before = object.GetDirection();
        Run(5 * ticks);
        // DirectionSpeed counts tenths of a degree: 80 is 8 degrees a frame, so 40 in five frames,
        // however many ticks these take. Starting from 170 the angle passes 180 on its way and
        // must not jump there, or the difference would be off by a full turn.
        EXPECT_EQ(object.GetDirection() - before, ToFixed(40)) << ticks;
    }
}

TEST_F(Playback, SomeKindsHoldOnlyWhileTheirEventRuns)
{
    CBattleObject& object = Play("0-1 Invincible 1\n0-1 WeaponHurtArea 1\n0-1 DodgeWindow 3\n0-1 AttackDirection 5\n"
                                 "0-1 AttackAngle Fixed(40)\n0-1 ShadowDensity 99\n0-1 RateRecoil 7");
    Run(1);
    EXPECT_EQ(object.m_combat.protection, Protection::Invincible);
    EXPECT_TRUE(object.HasFlag(ObjectFlag::WeaponHurts));
    EXPECT_THAT(object.m_combat.dodgeWindows, ElementsAre(3, 3, 3));
    EXPECT_EQ(object.m_facing.attackDirection, 5);
    EXPECT_EQ(object.m_facing.attack.angle, ToFixed(40));
    // Frame 2 lies behind all these events. The first five kinds take their value back; the shadow
    // density and the recoil rate keep it, which is what the last two checks are for.
    Run(1);
    EXPECT_EQ(object.m_combat.protection, 0u);
    EXPECT_FALSE(object.HasFlag(ObjectFlag::WeaponHurts));
    EXPECT_THAT(object.m_combat.dodgeWindows, ElementsAre(-1, -1, -1));
    EXPECT_EQ(object.m_facing.attackDirection, kKeepValue);
    EXPECT_FALSE(object.m_facing.hasAttackAngle);
    EXPECT_EQ(object.m_look.shadowDensity, 99);
    EXPECT_EQ(object.m_vectors.rates[VectorRate::Recoil], 7);
}

TEST_F(Playback, JumpsAndFallsByItsMass)
{
    // The speed falls by 1 in every frame: 3, 2, 1, 0, -1, -2, -3 gives the heights 3, 5, 6, 6, 5,
    // 3, 0. From there MinimumHeight stops the fall.
    CBattleObject& object = Play("1 JumpPower 3\n1 Mass 200\n0-99 MinimumHeight 0");
    object.SetFlag(ObjectFlag::Grounded, false);
    object.m_move.gameFrames = 9;
    EXPECT_THAT(Watch(object, 10, [](const CBattleObject& o) { return o.m_nY; }),
                ElementsAre(0, 3, 5, 6, 6, 5, 3, 0, 0, 0));
}

TEST_F(Playback, AHomingJumpRisesTowardsItsTargetByDegrees)
{
    CBattleObject& target = Play("0 Variable 0", {.position = {400, 300, 0}});
    // The largest increase of 200 is in hundredths of a pixel, so the power grows by 2 a frame
    // although the target is 300 pixels up.
    CBattleObject& object = Play("0-9 Speed 10\n0-9 HomingJump 最大増分=200", {.target = &target});
    EXPECT_THAT(Watch(object, 3, [](const CBattleObject& o) { return o.m_vectors.homingJumpPower; }),
                ElementsAre(ToFixed(2), ToFixed(4), ToFixed(6)));
}

// The first move lets its event run out; in the second the event would last until frame 99, but
// its object ends in frame 3. Both must free the other object at the same time: one of the last
// three ticks is still stopped, and it gets the remaining two. The stopper itself runs on
// throughout.
TEST_F(Playback, AScreenStopEndsWithItsEventOrItsObject)
{
    for (const char* move : {"0-3 ScreenStop 1", "0-99 ScreenStop 1\n3 Change End"})
    {
        CBattleObject& stopper = Play(move);
        CBattleObject& other =
            *RegisterObject(std::make_unique<CBattleObject>(CBattleObjectParam{}, ObjectType::Bullet));
        Run(3);
        EXPECT_EQ(stopper.m_move.moveFrames, 3);
        EXPECT_EQ(other.m_move.moveFrames, 0);
        Run(3);
        EXPECT_EQ(other.m_move.moveFrames, 2) << move;
    }
}
