/*
 * Checks the life of an action object over time: its moves and cycles, the queue of requests,
 * skipping, copies and deletion, and also the layer and sources it is built from. Tests set
 * something going, step the game with RunFrames and read positions or track values. Direct calls
 * such as Move take effect at once, while Request calls and Delete wait for what is still running.
 * A CObjectPointer tells whether an object still lives.
 */
#include "adv/scene/action/ActionScene.h"

#include "adv/scene/PlaneObjects.h"
#include "engine/graphics/DrawMode.h"
#include "ui/Transition.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

using ActionObject = ActionScene;

// Passed as the second argument of Move, it makes the steps grow from frame to frame instead of
// staying equal.
constexpr int kAccelerating = 0x10000;

// Two frames of 3 ticks each: 8 x 8 pixels, then 4 x 4 around the origin.
std::shared_ptr<CAnime> MakeSprite()
{
    const auto picture = std::make_shared<CMemorySurface>(8, 8);
    picture->Clear(0xFFFF0000);
    const auto sprite = std::make_shared<CAnime>();
    const int anime = sprite->AddAnime("");
    for (const int size : {8, 4})
    {
        const int pattern = sprite->AddPattern();
        // Both patterns use the whole 8 x 8 picture; the second squeezes it into 4 x 4, so the
        // size that is seen tells which frame is showing.
        sprite->AddChip(pattern, picture, {-size / 2, -size / 2, size / 2, size / 2}, {0, 0, 8, 8}, 0, 256);
        // The 2 is the last tick counted from 0, which makes 3 ticks.
        sprite->AddFrame(anime, pattern, 2);
    }
    return sprite;
}

} // namespace

TEST_F(ActionObject, SpriteWithModesOfItsOwnShowsUntilItIsFadedOut)
{
    const auto picture = std::make_shared<CMemorySurface>(8, 8);
    picture->Clear(kRed);
    const auto sprite = std::make_shared<CAnime>();
    const int pattern = sprite->AddPattern();
    sprite->AddChip(pattern, picture, {0, 0, 8, 8}, {0, 0, 8, 8}, DrawMode::Alpha, 256);
    sprite->AddFrame(sprite->AddAnime(""), pattern, 2);
    CActionObject& object = Add(SpriteAnime(sprite, 0), 10, 10, 0);
    EXPECT_FALSE(FindRed().IsEmpty());
    // A fade that was never set also reads as 0 but draws opaque. Only an explicit fade to 0 hides
    // the object, even when its chips bring a draw mode of their own.
    object.Fade(0, 0, DrawMode::Normal, 0);
    EXPECT_TRUE(FindRed().IsEmpty());
}

TEST_F(ActionObject, MovesFromWhereItIs)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.Move(0, 0, 10, 20);
    EXPECT_FALSE(field.IsMoveActive());
    EXPECT_EQ(Point(field.GetX(), field.GetY()), Point(10, 20));

    // 465 is 1 + 2 + ... + 30, so the first frame moves exactly one pixel, and only the thirtieth
    // completes the way.
    field.Move(30, kAccelerating, 10 + 465, 20);
    RunFrames(1);
    EXPECT_EQ(field.GetX(), 11);
    RunFrames(28);
    EXPECT_TRUE(field.IsMoveActive());
    RunFrames(1);
    EXPECT_FALSE(field.IsMoveActive());
    EXPECT_EQ(field.GetX(), 475);

    field.SetX(-1);
    EXPECT_EQ(field.GetX(), -1);
    // 512 is two pixels a frame and 0x4000 points down, so 3 frames lead from 20 to 26 and leave x
    // alone.
    field.MoveVector(0, 0, 512, 0x4000);
    RunFrames(3);
    EXPECT_EQ(Point(field.GetX(), field.GetY()), Point(-1, 26));
    field.MoveSpeed(0, 0, 128, 0);
    field.Move(2, 0, 9, 26);
    RunFrames(5);
    EXPECT_EQ(Point(field.GetX(), field.GetY()), Point(9, 26)) << "speeds end with a move";
}

TEST_F(ActionObject, CarriesOutItsQueueInOrder)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.RequestMove(2, 0, 10, 0);
    field.RequestMove(2, 0, 20, 0);
    field.RequestFade(1, 0, DrawMode::Alpha, 200);
    // Holds the cycle back until the second move is over. The fade has no such wait before it and
    // starts together with that move.
    field.QueueWaitMove();
    field.RequestZoomCycle(8, 256, 512, 256, 512);
    field.Delete();
    RunFrames(1);
    EXPECT_EQ(field.GetX(), 5);
    EXPECT_EQ(field.GetValue(ActionTrack::Fade), 0) << "requests behind one that waits wait too";
    RunFrames(1);
    EXPECT_EQ(field.GetX(), 10);
    // The queue is read on in the same frame in which the first move ends, so no frame is lost
    // between the two.
    EXPECT_TRUE(field.IsMoveActive());
    RunFrames(1);
    EXPECT_EQ(field.GetX(), 15);
    EXPECT_EQ(field.GetValue(ActionTrack::Fade), 200);
    EXPECT_FALSE(field.IsZoomCycleActive());
    const CObjectPointer alive(&field);
    RunFrames(1);
    EXPECT_FALSE(alive) << "a cycle keeps nobody busy";
}

TEST_F(ActionObject, SettlesItsQueue)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.RequestMove(10, 0, 10, 0);
    field.QueueWait();
    field.RequestMove(10, 0, 20, 0);
    field.RequestMove(10, 0, 30, 0);
    // Flushing passes over the wait and starts all requests, each new move completing the one
    // before it. Only the last, from 20 to 30, is still running, and 5 of its 10 frames lead to
    // 25.
    field.FlushActionQueue();
    EXPECT_EQ(field.GetX(), 20);
    RunFrames(5);
    EXPECT_EQ(field.GetX(), 25);
    field.Delete();
    const CObjectPointer alive(&field);
    // Ends the last move as well, and with nothing left to wait for, the requested deletion
    // follows without another frame.
    field.FinishAll();
    EXPECT_FALSE(alive);
    EXPECT_EQ(field.GetX(), 30);
}

TEST_F(ActionObject, SwingsInWhereItStands)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.SetRotation(16384);
    // The cycle starts at the phase nearest to the present angle, here its far end. One frame of
    // 120 is 3 degrees of a smooth swing, (1 + cos 3°) / 2 * 16384 = 16373, within the tolerance;
    // an even pace would already be 273 away. After 60 frames the other end is reached.
    field.RotateCycle(120, 0, 16384);
    RunFrames(1);
    EXPECT_NEAR(field.GetValue(ActionTrack::Angle), 16384, 16);
    RunFrames(59);
    EXPECT_EQ(field.GetValue(ActionTrack::Angle), 0);
    // Without a period there is nothing to swing, and the value rests in the middle of both ends.
    field.RotateCycle(0, 0, 1000);
    EXPECT_EQ(field.GetValue(ActionTrack::Angle), 500);

    field.Turn(0, 0, 100, 900);
    // The point (100, 900) is as far from (100, 100) as from (900, 900), so the tie decides where
    // the cycle starts.
    field.TurnCycle(60, 100, 100, 900, 900);
    RunFrames(1);
    EXPECT_NEAR(field.GetValue(ActionTrack::TurnX), 100, 10) << "equally near to both ends: the earlier";
}

TEST_F(ActionObject, StretchesAtDoubleSpeed)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.Stretch(10, 0, 0, 100);
    RunFrames(4);
    EXPECT_TRUE(field.IsStretchActive());
    RunFrames(1);
    EXPECT_FALSE(field.IsStretchActive());
}

TEST_F(ActionObject, EndsAtOnceWhileThePlayerSkips)
{
    CActionObject& scene = AddField(0, 0, 4, 4);
    CActionObject& menu = AddField(0, 0, 4, 4, ActionAttribute::Ui);
    for (CActionObject* object : {&scene, &menu})
    {
        object->Move(60, 0, 60, 0);
        object->Shake(60, 1, 8, 4, 0);
        object->RequestMove(60, 0, 30, 0);
        object->Blink(10, 0, 256, 0);
    }
    // Skipping completes the running move and the queued one within two frames and ends the shake,
    // but a blink has no end to jump to and goes on. The object with the Ui attribute ignores the
    // skip and has moved 2 of its 60 pixels.
    g_nSkipLevel = SkipLevel::Forced;
    RunFrames(2);
    EXPECT_EQ(scene.GetX(), 30);
    EXPECT_FALSE(scene.IsBusy());
    EXPECT_TRUE(scene.IsBlinkActive());
    EXPECT_EQ(menu.GetX(), 2);
    EXPECT_TRUE(menu.IsShakeActive());
}

TEST_F(ActionObject, StandsStillWhileStopped)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.Move(2, 0, 10, 0);
    field.m_bStopped = true;
    RunFrames(5);
    EXPECT_EQ(field.GetX(), 0);
    // The 5 frames spent stopped do not count, so the move still needs both of its own.
    field.m_bStopped = false;
    RunFrames(2);
    EXPECT_EQ(field.GetX(), 10);
}

TEST_F(ActionObject, PlaysAnAnimationOnce)
{
    CActionObject& sprite = Add(SpriteAnime(MakeSprite(), 0), 20, 20, int{ActionAttribute::PlayOnce});
    // The deletion waits for the animation, since an object that plays once is busy until its end.
    sprite.Delete();
    const CObjectPointer alive(&sprite);
    EXPECT_EQ(FindRed(), Rect(16, 16, 24, 24));
    RunFrames(3);
    EXPECT_TRUE(alive);
    EXPECT_EQ(FindRed(), Rect(18, 18, 22, 22));
    // Five frames in all reach tick 5, the last of the six when counted from 0, and that already
    // counts as the end.
    RunFrames(2);
    EXPECT_FALSE(alive);
}

TEST_F(ActionObject, LeavesCopiesThatFadeAway)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.MoveSpeed(0, 0, 256, 0);
    // Every 4th frame, gone after 6 frames.
    field.Afterimage(0, 0, 4, 0, 10, DrawMode::Alpha, 128, 256, 256);
    RunFrames(3);
    EXPECT_FALSE(field.HasChildren());
    RunFrames(1);
    ASSERT_TRUE(field.HasChildren());
    const CActionObject& copy = static_cast<const CActionObject&>(*field.GetChildren()[0]);
    // The copy keeps the place where it was made and lies one priority below its parent. Its
    // strength falls from 128 to 0 in 6 frames, so after 3 it is 64.
    EXPECT_EQ(copy.GetX(), 4);
    EXPECT_EQ(copy.m_nPriority, field.m_nPriority - 1);
    RunFrames(3);
    EXPECT_EQ(copy.GetX(), 4);
    EXPECT_EQ(copy.GetValue(ActionTrack::Fade), 64);

    // The next copy would be due in the following frame. Eight frames outlast the copy that
    // exists, so no children may be left.
    g_fillDraw.isOn = true;
    RunFrames(8);
    g_fillDraw.isOn = false;
    EXPECT_FALSE(field.HasChildren()) << "none while the screen is covered";
}

TEST_F(ActionObject, BelongsToALayer)
{
    struct Row
    {
        int attributes;
        std::uint32_t layer;
        int scrollRate;
        bool followsPlane;
    };
    // Bits combine: 0x02 alone means Message, but with 0x80 it becomes Ui, which neither scrolls
    // nor follows a plane. In the same way 0x40 turns the Afterimage of 0x20 into SceneFront.
    const Row rows[] = {
        {0, Layer::Scene, 100, true},         {0x02, Layer::Message, 100, true},    {0x82, Layer::Ui, 0, false},
        {0x60, Layer::SceneFront, 100, true}, {0x20, Layer::Afterimage, 100, true}, {0x4000, Layer::Battle, 100, true},
        {0x08, Layer::Scene, 0, true},        {0x800, Layer::Scene, 100, false},
    };
    for (const Row& row : rows)
    {
        const CActionObject object(nullptr, 0, row.attributes);
        EXPECT_EQ(object.m_nLayer, row.layer) << row.attributes;
        EXPECT_EQ(object.m_scrollRate.x, row.scrollRate) << row.attributes;
        EXPECT_EQ(object.m_bFollowsPlane, row.followsPlane) << row.attributes;
    }
}

TEST_F(ActionObject, ScrollsWithTheVisualOfItsPlane)
{
    constexpr int attributes = ActionAttribute::NoScroll | ActionAttribute::WithVisual;
    EXPECT_EQ(CActionObject(nullptr, 0, attributes).m_scrollRate, Point(0, 0)) << "there is none yet";
    CActionObject& visual = AddField(0, 0, 4, 4);
    visual.m_scrollRate = {50, 80};
    visual.m_planeOffset = {7, 0};
    // The qualified call uses the base class's Set to put a finished object in as the visual.
    // Followers take its scroll rate and offset when they are built, so this has to come first.
    GetCurrentPlaneObjects().visual.CObjectPointer::Set(&visual);
    const CActionObject follower(nullptr, 0, attributes);
    EXPECT_EQ(follower.m_scrollRate, Point(50, 80));
    EXPECT_EQ(follower.m_planeOffset, Point(7, 0));
    EXPECT_EQ(CActionObject(nullptr, 0, attributes | ActionAttribute::NoPlane).m_scrollRate, Point(0, 0));
}

TEST_F(ActionObject, IsNotThereWithoutItsSource)
{
    // Besides files that are not there, a source also fails for an animation index the sprite
    // lacks, as MakeSprite has only animation 0, and for a field with an empty side.
    const ActionSource sources[] = {PictureFile{"Missing.png"}, SpriteAnime("Missing.spm", 0),
                                    SpriteAnime(MakeSprite(), 1), FontText("Missing.fnt", "a", 0),
                                    ColorField{0, 10, 0}};
    for (const ActionSource& source : sources)
        EXPECT_EQ(RegisterObject(std::make_unique<CActionObject>(nullptr, 0, source, 0, 0, 0)), nullptr)
            << source.index();
}

TEST_F(ActionObject, FillsUpPixelsThatAreMissing)
{
    // Three pixels for a 2 x 2 picture: the fourth becomes opaque black. The red bounds still span
    // the whole square, because the other three touch every side.
    Add(PicturePixels{{kRed, kRed, kRed}, 2, 2}, 5, 5, 0);
    EXPECT_EQ(FindRed(), Rect(5, 5, 7, 7));
    EXPECT_EQ(m_screen.GetPixel(6, 6), 0xFF000000);
}
