// Angles, slow counters, the input history and the battle's speed.
#include "battle/object/InputHistory.h"
#include "battle/object/ObjectFixture.h"

using testing::ElementsAre;

TEST(BattleMath, TurnsTheShorterWayAndNoFasterThanItsSpeed)
{
    // Angles are in fixed point with 1024 to the degree, and the speed is in tenths of a degree:
    // 50 turns by 5. From 350 to 20 the short way leads over 0, hence 355; from 10 to 300 it leads
    // back, 10 - 15 = 355. The forced turns don't stop at the base: 358 + 5 = 3 and 2 - 5 = 357.
    const struct
    {
        int angle, base, correction, speed, expected;
    } cases[] = {
        {ToFixed(350), ToFixed(20), 0, ToFixed(50), ToFixed(355)},
        {ToFixed(10), ToFixed(300), 0, ToFixed(150), ToFixed(355)},
        {ToFixed(10), ToFixed(-90), ToFixed(5), kUnlimitedTurn, ToFixed(275)},
        {0, 922, 0, 0, 0},             // 0.9 degrees are left, and it may not turn
        {0, 922, 0, ToFixed(10), 922}, // less than one step
        {ToFixed(358), 0, ToFixed(kTurnForward), ToFixed(50), ToFixed(3)},
        {ToFixed(2), 0, ToFixed(kTurnBackward), ToFixed(50), ToFixed(357)},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TurnTowards(c.angle, c.base, c.correction, c.speed), c.expected) << c.angle << " to " << c.base;
    // The last argument turns the forced direction round, so forward now goes down: 20 - 5.
    EXPECT_EQ(TurnTowards(ToFixed(20), 0, ToFixed(kTurnForward), ToFixed(50), true), ToFixed(15));
}

TEST(SlowCounter, SpreadsEachStepOverItsFactor)
{
    CSlowCounter counter;
    // Two steps of 300 at a factor of 3 make six increments of 100.
    counter.SetRange(2, 0, 600);
    counter.SetFactor(3);
    std::vector<int> values;
    while (!counter.IsAtEnd())
    {
        counter.Increment();
        values.push_back(counter.GetValue());
    }
    EXPECT_THAT(values, ElementsAre(100, 200, 300, 400, 500, 600));

    // On the way down a step that has only partly gone still counts in full. After two decrements
    // 4 of 6 parts are left, which is step 2; the third leaves exactly one step.
    counter.Decrement();
    counter.Decrement();
    EXPECT_EQ(counter.GetStep(), 2);
    counter.Decrement();
    EXPECT_EQ(counter.GetStep(), 1);
}

TEST(SlowCounter, HandsOutAFramesAmountOnce)
{
    CSlowCounter shares;
    CSlowCounter whole;
    std::vector<int> shared, lumps;
    // A frame of three ticks that takes four, then one that is cut short after its first, then one at full speed.
    for (const auto& [ticks, begins] : {std::pair{3, true}, {3, false}, {3, false}, {3, false}, {3, true}, {1, true}})
    {
        shared.push_back(shares.TakeShare(100, ticks, begins));
        lumps.push_back(whole.TakeWhole(100, ticks, begins));
    }
    // The shares of a frame add up to 100, the last one taking the remainder, and the extra fourth
    // tick gets nothing. After the frame that was cut short, TakeShare makes up the missing 67: 67
    // + 100 = 167.
    EXPECT_THAT(shared, ElementsAre(33, 33, 34, 0, 33, 167));
    // TakeWhole pays on the last tick. Of the frame that was cut short it adds just the 33 of the
    // one tick that had passed.
    EXPECT_THAT(lumps, ElementsAre(0, 0, 100, 0, 0, 133));
}

namespace
{

using namespace BattleButton;

// Each pair is what is held, and for how many frames.
CInputHistory Enter(std::initializer_list<std::pair<std::uint32_t, int>> steps)
{
    // The newest entry is still the previous frame when Push gets its arguments, so only buttons
    // that weren't down there count as newly pressed. A button held over several steps is pressed
    // once.
    CInputHistory history;
    for (const auto& [held, frames] : steps)
        for (int i = 0; i < frames; ++i)
            history.Push(held & ~history.GetHeld(0), held);
    return history;
}

} // namespace

TEST(InputHistory, KeepsTheLastDirection)
{
    // Up wins over Down when both are held. Directions are degrees with 0 for down and 180 for up,
    // so down and right together are 315.
    CInputHistory history = Enter({{Up | Down, 1}});
    EXPECT_EQ(history.direction, 180);
    history = Enter({{Down | Right, 2}});
    EXPECT_EQ(history.GetKeypadDigit(), 3);
    history.Push(0, 0);
    // Letting go clears the current direction to -1, but the other two keep the last real one.
    EXPECT_EQ(history.direction, -1);
    EXPECT_EQ(history.newDirection, 315);
    EXPECT_EQ(history.lastDirection, 315);
}

TEST(InputHistory, FindsButtonsThatWentDownTogether)
{
    // The second button may follow the first by two frames but not by three. With A too old, B and
    // C still form a pair of their own; when all three are close enough, AB comes before BC.
    EXPECT_EQ(Enter({{A, 2}, {A | B, 1}}).GetButtonPair(), ButtonPair::AB);
    EXPECT_EQ(Enter({{A, 3}, {A | B, 1}}).GetButtonPair(), ButtonPair::None);
    EXPECT_EQ(Enter({{A, 3}, {A | B | C, 1}}).GetButtonPair(), ButtonPair::BC);
    EXPECT_EQ(Enter({{A, 1}, {A | B | C, 1}}).GetButtonPair(), ButtonPair::AB);
    // A and C make no pair, and neither do two buttons when the first was let go before the second
    // went down.
    EXPECT_EQ(Enter({{A, 1}, {A | C, 1}}).GetButtonPair(), ButtonPair::None);
    EXPECT_EQ(Enter({{A, 1}, {B, 1}}).GetButtonPair(), ButtonPair::None);
}

TEST(InputHistory, FindsDoubleTaps)
{
    const struct
    {
        int tap, pause;
        bool isDouble;
    } cases[] = {{1, 1, true}, {11, 10, true}, {12, 1, false}, {1, 11, false}, {0, 5, false}};
    for (const auto& c : cases)
        EXPECT_EQ(Enter({{0, 60}, {Left, c.tap}, {0, c.pause}, {Left, 1}}).doubleTap, c.isDouble)
            << c.tap << " " << c.pause;
    EXPECT_FALSE(Enter({{Right, 2}, {0, 2}, {Left, 1}}).doubleTap);

    // The second press and the frames since fill 2 + 7 = 9 frames, which is within ten. One more
    // idle frame makes it too old. The last two cases fail on a long pause and on a long first
    // tap.
    EXPECT_TRUE(Enter({{Down, 3}, {0, 4}, {Down, 2}, {0, 7}}).WasDoubleTapped(Down, 10));
    EXPECT_FALSE(Enter({{Down, 3}, {0, 4}, {Down, 2}, {0, 8}}).WasDoubleTapped(Down, 10));
    EXPECT_FALSE(Enter({{Down, 3}, {0, 21}, {Down, 1}}).WasDoubleTapped(Down, 10));
    EXPECT_FALSE(Enter({{Down, 30}, {0, 2}, {Down, 1}}).WasDoubleTapped(Down, 10));
}

namespace
{

struct ScreenSpeed : ObjectFixture
{
    // Updates the speed first and reads afterwards, so the first value belongs to the first frame
    // after the call. The objects themselves don't move here.
    template <class Read>
    static auto Watch(int frames, Read read)
    {
        std::vector<decltype(read())> seen;
        for (; frames > 0; --frames)
        {
            m_lpScreenSpeed->Update();
            seen.push_back(read());
        }
        return seen;
    }

    // Bound once the base class has made the screen speed, so a test must not replace that object.
    CScreenSpeed& speed = *m_lpScreenSpeed;
};

} // namespace

TEST_F(ScreenSpeed, APauseTakesOverFromAHitStop)
{
    using enum SpeedState;
    const auto state = [&] { return speed.GetState(); };
    speed.SetHitStop(3);
    EXPECT_THAT(Watch(4, state), ElementsAre(HitStop, HitStop, HitStopEnds, Running));

    // The hit stop still gets its first frame; the pause then takes the place of its closing one.
    speed.SetHitStop(2);
    speed.Pause();
    EXPECT_THAT(Watch(3, state), ElementsAre(HitStop, Paused, Paused));

    Probe& stopper = Add(0, 0);
    Probe& slash = Add(0, 0);
    Probe& other = Add(0, 0);
    stopper.SetFlag(ObjectFlag::StopsScreen);
    slash.SetFlag(ObjectFlag::StopsScreen);
    slash.m_look.isSlash = true;
    // Both objects carry the flag, but a slash goes by its parent, which doesn't have it, and so
    // stands still.
    slash.SetLink(Link::Parent, &other);
    EXPECT_EQ(speed.GetObjectSpeedState(stopper), Running);
    EXPECT_EQ(speed.GetObjectSpeedState(slash), Paused);

    speed.Resume();
    EXPECT_THAT(Watch(1, state), ElementsAre(Running));
    // Resuming takes the flag away, so the object can't go on through the next pause unless it is
    // set again.
    EXPECT_FALSE(stopper.HasFlag(ObjectFlag::StopsScreen));
}

TEST_F(ScreenSpeed, TheStrongestChannelSetsThePace)
{
    Probe& focus = Add(0, 0);
    Probe& other = Add(0, 0);
    speed.SetChannel(2, 100, 90, 90);
    // 250 gives a divisor of 3, one battle step in three frames, and outweighs the 90. The object
    // named with the channel keeps its full speed.
    speed.SetChannel(3, 100, 250, 250, &focus);
    EXPECT_THAT(Watch(6, IsBattleStep), ElementsAre(false, false, true, false, false, true));
    EXPECT_EQ(speed.GetObjectDivisor(focus), 1);
    EXPECT_EQ(speed.GetObjectDivisor(other), 3);
    // The object's own rate of 200 doubles the divisor it gets from the screen: 2 * 3 = 6.
    other.m_move.slowRate = 200;
    EXPECT_EQ(speed.GetObjectDivisor(other), 6);

    speed.SetSlowFrames(3);
    // The slow frames lead back to the channel's divisor in stages instead of jumping to 3.
    EXPECT_THAT(Watch(4, [&] { return speed.GetDivisor(); }), ElementsAre(1, 1, 2, 3));
}

TEST_F(ScreenSpeed, ABurstSparesItsOwnSide)
{
    Probe& unit = Add(0, 0, ObjectType::Unit);
    Probe& shot = Add(0, 0, ObjectType::Bullet);
    Probe& foe = Add(0, 0, ObjectType::Unit);
    unit.SetFlag(ObjectFlag::BurstMode);
    shot.SetLink(Link::Owner, &unit);
    speed.SetChannel(SlowChannel::Burst, 100, 100, 100);
    speed.Update();
    // The shot has no flag of its own; it is spared because its owner is in burst mode.
    EXPECT_EQ(speed.GetObjectDivisor(shot), 1);
    EXPECT_EQ(speed.GetObjectDivisor(foe), 3);
    EXPECT_EQ(speed.GetCappedFactor(), 2);
}

TEST_F(ScreenSpeed, MostChannelsWaitForTheEndOfAHitStop)
{
    speed.SetChannel(0, 10, 100, 0);
    speed.SetChannel(7, 10, 100, 0);
    speed.SetHitStop(25);
    EXPECT_EQ(speed.GetReactionDelay(), 10);
    Watch(4, IsBattleStep);
    // Both channels should sink from 100 to 0 in ten frames. Channel 0 waits for the hit stop,
    // while channel 7 has already lost 4 * 10.
    EXPECT_EQ(speed.GetChannelValue(0), 100);
    EXPECT_EQ(speed.GetChannelValue(7), 60);
}
