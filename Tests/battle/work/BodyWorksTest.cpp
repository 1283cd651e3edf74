/*
 * Checks the works that carry out a move's timed events, by the values they give on each frame or
 * tick. Attach reads a move from text and puts its works of one kind into m_slot, and the Record
 * methods drive that slot and collect what it gives. The slot keeps its frame, so a second
 * recording goes on where the first ended. Other tests let Play create whole objects and Step run
 * them, so that several kinds of works act together.
 */
#include "GameFixture.h"
#include "base/Random.h"
#include "battle/object/BattleMath.h"
#include "battle/object/VectorManager.h"
#include "battle/object/WorkOutputs.h"
#include "battle/object/WorkSlot.h"
#include "battle/work/MovePlayer.h"

#include <set>

namespace
{

using testing::ElementsAre;

// The order of the bases matters: MovePlayer needs the object manager of GameFixture while it is
// built and while it is destroyed.
class BodyWorks : public GameFixture, public MovePlayer
{
protected:
    // The works of one kind of a move, in a slot of their own on an object that does nothing else.
    CWorkSlot& Attach(EventKind kind, const std::string& text)
    {
        m_move = g_wazaGroupManager->GetWaza(0, AddMove(text));
        m_slot.Clear();
        m_slot.Init(true, static_cast<int>(kind), &m_owner);
        for (const auto& event : m_move->blocks[0].GetGroup(kind).GetEvents())
            m_slot.AddWork(GetEventType(kind), *event);
        return m_slot;
    }

    // What the active work gives on every tick of so many frames.
    template <class Read>
    auto Record(int frames, int total, Read read)
    {
        std::vector<std::invoke_result_t<Read, CWorkObject&>> values;
        for (; frames > 0; --frames, m_slot.Advance())
        {
            for (int tick = 0; tick < total; ++tick)
            {
                // The second argument is 0 on a frame's first tick and then the number of ticks
                // left: 0, 2, 1 for a total of three. A tick without an active work adds no value,
                // so the result can be shorter than frames times total.
                if (CWorkObject* work = m_slot.Update(total, tick == 0 ? 0 : total - tick, true))
                    values.push_back(read(*work));
            }
        }
        return values;
    }

    std::vector<double> RecordValues(int frames, int total = 1)
    {
        return Record(frames, total, [](CWorkObject& work) { return work.GetValue(); });
    }

    std::vector<int> RecordTravel(int frames, int total = 1)
    {
        return Record(frames, total, [](CWorkObject& work) { return ToWhole(work.As<TravelOutput>().m_position.x); });
    }

    CBattleObject& m_owner = Play("0 Variable 0");
    std::shared_ptr<const CWaza> m_move;
    CWorkSlot m_slot;
};

TEST_F(BodyWorks, TracksRunTickByTickOrFrameByFrame)
{
    // Four frames make three steps, so the values are thirds of 100 cut to whole numbers. Frames
    // outside the window give none.
    Attach(EventKind::Variable, "2-5 Variable 0..100");
    EXPECT_THAT(RecordValues(7), ElementsAre(0, 33, 66, 100));
    // Six ticks make five steps of -20, while the speed below changes only from frame to frame and
    // keeps its fraction.
    Attach(EventKind::Variable, "0-2 Variable 0..-100");
    EXPECT_THAT(RecordValues(3, 2), ElementsAre(0, -20, -40, -60, -80, -100));
    Attach(EventKind::Speed, "0-2 Speed 0..5");
    EXPECT_THAT(RecordValues(3, 2), ElementsAre(0, 0, 2.5, 2.5, 5, 5));
    // A track of one frame gives just its end, and only once in the three ticks.
    Attach(EventKind::Variable, "0 Variable 3..9");
    EXPECT_THAT(RecordValues(1, 3), ElementsAre(9));
}

TEST_F(BodyWorks, TracksCountFromWhatTheObjectHas)
{
    // prev is what the object has, start the first value of the track itself: 20 + 5 = 25, then 25
    // - 15 = 10. A stored speed of 512 is 0.5, which leads to 1.5 and 4.5.
    m_owner.m_move.generalValue = 20;
    Attach(EventKind::Variable, "0-1 Variable prev+5..start-15");
    EXPECT_THAT(RecordValues(2), ElementsAre(25, 10));
    m_owner.m_vectors.speed = 512;
    Attach(EventKind::Speed, "0-1 Speed prev+1..start+3");
    EXPECT_THAT(RecordValues(2), ElementsAre(1.5, 4.5));
}

TEST_F(BodyWorks, LongTracksDoNotOverflow)
{
    // Halfway through, 2000000000 * 50000 is far more than 32 bits hold, although the result fits
    // again.
    Attach(EventKind::Variable, "0-100000 Variable 0..2000000000").frame = 50000;
    EXPECT_THAT(RecordValues(1), ElementsAre(1000000000));
}

TEST_F(BodyWorks, RandomRangesOnlyAddAndARestartDrawsNothing)
{
    std::set<double> drawn;
    for (int i = 0; i < 100; ++i)
    {
        // The sign of the range is ignored: it allows four values from 10 up, without 14. The end
        // repeats the drawn start, so both frames agree.
        Attach(EventKind::Inertia, "0-1 Inertia 10~-4..start");
        const std::vector<double> values = RecordValues(2);
        EXPECT_EQ(values[0], values[1]);
        drawn.insert(values[0]);
    }
    EXPECT_THAT(drawn, ElementsAre(10, 11, 12, 13));

    SeedRand(5);
    const int next = Rand();
    // The same seed gives the same next number, unless the restart uses one up. The restart yields
    // the plain end value 30 and reports its range of 40 undrawn.
    SeedRand(5);
    const CWorkObject* work = Attach(EventKind::Inertia, "0-9 Inertia 1~2..30~40").UpdateRestart(0, 0);
    EXPECT_EQ(work->GetValue(), 30);
    EXPECT_EQ(work->GetRange(), 40);
    EXPECT_EQ(Rand(), next);
}

TEST_F(BodyWorks, AnElevationTurnsWithTheObjectButItsMarksDoNot)
{
    const auto getAngle = [this](const std::string& event, int facing) {
        Attach(EventKind::VectorCorrection, "0-1 VectorCorrection " + event);
        return ToWhole(m_slot.Update(1, 0, true)->As<CorrectionOutput>().GetAngle(ToFixed(facing)));
    };
    // With フラグ=1 the angle changes sign for an object facing -90, but not for one facing 179.
    // Without it, 270 changes nothing, though it is the same direction as -90. The mark -9998
    // stays as it is in either case.
    EXPECT_EQ(getAngle("10 フラグ=1", 179), 10);
    EXPECT_EQ(getAngle("10 フラグ=1", -90), -10);
    EXPECT_EQ(getAngle("10", 270), 10);
    EXPECT_EQ(getAngle("-9998 フラグ=1", 270), -9998);
}

TEST_F(BodyWorks, ADirectionWithoutATermGoesByTheLastOne)
{
    CBattleObject& object = Play("0 Direction Fixed(45)\n0 Change Next\nblock\n0-9 Direction Keep");
    Step();
    // Turns the object away from the 45 of the first block. Keep goes by the last direction term,
    // not by the object, and so brings 45 back.
    object.SetDirection(0);
    Step(2);
    EXPECT_EQ(object.m_move.running.block, 1);
    EXPECT_EQ(object.GetDirection(), ToFixed(45));
}

TEST_F(BodyWorks, ADirectionWithoutATermOrALastOneIsDown)
{
    m_owner.SetDirection(ToFixed(45));
    Attach(EventKind::Direction, "0-9 Direction Keep:level");
    EXPECT_EQ(m_slot.Update(1, 0, true)->GetIntValue(), 0);
}

TEST_F(BodyWorks, AttributesRunInStrengthOrInColor)
{
    const auto value = [](CWorkObject& work) { return work.As<AttrOutput>().GetAttrValue(); };
    Attach(EventKind::SpriteAttr, "0-2 SpriteAttr 9,1,-64");
    // -64 lowers the full 256 to 192, and the window climbs back. Colors run channel by channel:
    // three steps of 85 take red from 0xFF to 0 and blue the other way.
    EXPECT_THAT(Record(3, 1, value), ElementsAre(192, 224, 256));
    EXPECT_EQ(m_slot.works[0]->As<AttrOutput>().GetAttrFlags(), 0x100u);
    Attach(EventKind::SpriteAttr, "0-3 SpriteAttr 11 開始属性R=255 終了属性B=255");
    EXPECT_THAT(Record(4, 1, value), ElementsAre(0xFF0000, 0xAA0055, 0x5500AA, 0x0000FF));
    EXPECT_EQ(Attach(EventKind::SpriteAttr, "0 SpriteAttr 40").works[0]->As<AttrOutput>().GetAttrFlags(), 0u);
}

TEST_F(BodyWorks, ShakesSwingOrCircle)
{
    const auto offset = [](CWorkObject& work) { return work.As<ShakeOutput>().m_offset; };
    // Type 1 swings sideways and takes 8 frames from one side to the other, so the peaks are at 4,
    // 12 and 20. For type 5 the last number is a full circle. A length of 0 gives no offset.
    Attach(EventKind::SpriteYure, "0-99 SpriteYure ゆれタイプ=1,10,10,8");
    const std::vector<Point> swing = Record(21, 1, offset);
    EXPECT_EQ(swing[0], (Point{0, 0}));
    EXPECT_EQ(swing[4], (Point{10, 0}));
    EXPECT_EQ(swing[12], (Point{-10, 0}));
    EXPECT_EQ(swing[20], (Point{10, 0}));

    Attach(EventKind::SpriteYure, "0-99 SpriteYure ゆれタイプ=5,10,10,4");
    EXPECT_THAT(Record(5, 1, offset),
                ElementsAre(Point{-10, 0}, Point{0, -10}, Point{10, 0}, Point{0, 10}, Point{-10, 0}));
    Attach(EventKind::SpriteYure, "0-99 SpriteYure ゆれタイプ=0,10,10,0");
    EXPECT_THAT(Record(1, 1, offset), ElementsAre(Point{}));
}

TEST_F(BodyWorks, ATravelTakesItsWholeWindowAtAnySpeed)
{
    // Eight ticks make seven steps of 10. Type 1 waits at the start and jumps on the last tick.
    // The mark -998 takes the object's own offset, here 7.
    Attach(EventKind::Move, "0-3 Move from=Fixed(10,0) to=Fixed(80,0)");
    EXPECT_THAT(RecordTravel(4, 2), ElementsAre(10, 20, 30, 40, 50, 60, 70, 80));
    Attach(EventKind::Move, "0-1 Move from=Fixed(10,0) to=Fixed(80,0) 移動タイプ=1");
    EXPECT_THAT(RecordTravel(2, 2), ElementsAre(10, 10, 10, 80));
    m_owner.m_place.offset.x = ToFixed(7);
    Attach(EventKind::Move, "0-1 Move from=Fixed(-998,0) to=Fixed(-998,50)");
    EXPECT_THAT(RecordTravel(2), ElementsAre(7, 7));
}

TEST_F(BodyWorks, ATravelKeepsItsLastEndWhenThatIsGone)
{
    Attach(EventKind::Move, "0-3 Move from=Fixed(10,0) to=Beside(50,0):Target");
    EXPECT_THAT(RecordTravel(4), ElementsAre(10, 10, 10, 10)) << "there never was a target";

    CBattleObject& target = Play("0 Variable 0", {.position = {50, 0, 0}});
    m_owner.SetLink(Link::Target, &target);
    Attach(EventKind::Move, "0-3 Move from=Fixed(10,0) to=Beside(50,0):Target");
    // 50 beside a target at 50 is 100, so each step is 30. After the release the same slot goes on
    // towards that 100.
    EXPECT_THAT(RecordTravel(2), ElementsAre(10, 40));
    target.Release();
    EXPECT_THAT(RecordTravel(2), ElementsAre(70, 100));
}

TEST_F(BodyWorks, ATravelFromNobodyBeginsWhereTheObjectIs)
{
    m_owner.SetPosition(300, 0, 0);
    // With no target to start beside, the way begins at the object's 300 and covers 20 a frame.
    Attach(EventKind::Move, "0-3 Move from=Beside(50,0):Target to=Fixed(360,0)");
    EXPECT_THAT(RecordTravel(4), ElementsAre(300, 320, 340, 360));
}

TEST_F(BodyWorks, APositionIsFollowedOrTakenOnce)
{
    CBattleObject& runner = Play("0-99 VectorDirection Fixed(270)\n0-99 Speed 5");
    const CBattleObject& follower = Play("0-99 Position Follow:Parent", {.parent = &runner});
    const CBattleObject& mark = Play("0-99 Position Beside(30,4):Parent", {.parent = &runner});
    const CBattleObject& above =
        Play("0-99 PositionSpecial 位置=Follow:Parent 方向=Fixed(-90) 高さ=50 幅=20", {.parent = &runner});
    Step(10);
    EXPECT_GT(runner.GetX(), 40);
    EXPECT_EQ(follower.GetPosition(), runner.GetPosition());
    // Taken once, when the runner stood at 0, and kept, while the two that follow still move with
    // it.
    EXPECT_EQ(mark.GetPosition(), (Vector3{30, 0, 4}));
    EXPECT_EQ(above.GetPosition(), (runner.GetPosition() + Vector3{20, 50, 0}));
}

TEST_F(BodyWorks, AFollowerLetsGoForGoodWhenTheOtherChangesItsMove)
{
    const int first = AddMove("0-99 VectorDirection Fixed(270)\n0-99 Speed 5");
    const int second = AddMove("0-99 Speed 5");
    CBattleObject& runner = *Play(first);
    const CBattleObject& follower =
        Play("0-99 Position Follow:Parent\n0-99 PositionInvalid MoveChanged", {.parent = &runner, .followed = &runner});
    Step(5);
    const int x = follower.GetX();
    EXPECT_EQ(x, runner.GetX());
    // Going back to the first move must not make the follower take hold again.
    for (const int move : {second, first})
    {
        runner.m_move.command = PendingCommand::StartMove(0, move);
        Step(5);
        EXPECT_EQ(follower.GetX(), x);
    }
}

TEST_F(BodyWorks, MovesThatLeadNowhereNeitherCrashNorHang)
{
    const char* const moves[] = {
        "0 Change To(0)",
        "0-9 Change Move(0,77)",
        "0-9 Change Move(77,0)",
        "0-9 Sprite 900,900,900\n0-9 Motion 900,900,900\n0-9 Face 900",
        "0-9 Position Follow:Self\n0-9 Direction Keep\n0-9 Change Next\nagain 0 1000",
        "0-9 Position Follow:LastFired.Muzzle\n0-9 VectorDirection Between:Lock:LaserLast\nloop 0 forever",
    };
    for (const char* move : moves)
        Play(AddMove(move));

    const int follows = AddMove("0-99 Position Follow:Target");
    CBattleObject& one = *Play(follows);
    // Each follows the other, so finding a position must not chase the links in a circle. 30
    // frames after 30 steps show that the move still ran on.
    one.SetLink(Link::Target, Play(follows, {.target = &one}));
    Step(30);
    EXPECT_EQ(one.m_move.moveFrames, 30);
}

TEST(Degrees, TurnTheShortWay)
{
    // -350 is the same direction as 10, hence 20. At exactly 180 the turn counts as positive.
    // Digits count from 0 at the ones, so digit 1 of 4072 is 7.
    EXPECT_EQ(GetAngleDifference(350, -350), 20);
    EXPECT_EQ(GetTurnSign(350, 10), 1);
    EXPECT_EQ(GetTurnSign(10, 350), -1);
    EXPECT_EQ(GetTurnSign(0, 180), 1);
    EXPECT_EQ(GetDecimalDigit(4072, 1, false), 7);
    EXPECT_EQ(GetDecimalDigit(-5, 1, false), 0);
    EXPECT_EQ(GetDecimalDigit(4072, 6, false), -1);
}

} // namespace
