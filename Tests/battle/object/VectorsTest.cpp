/*
 * Checks how an object's separate velocities are set, slowed and added up to one displacement, and
 * how aim targets find an angle and a point. Values are in fixed point with 1024 to the pixel or
 * degree, and heights grow upwards. Most tests set one part of the manager, call Update for a
 * single tick and compare exact numbers, so rounding is tested along with the rest. The test of
 * slow motion and those of aiming go further and use whole objects, with Run, release and storage.
 */
#include "battle/object/AimTarget.h"
#include "battle/object/ObjectFixture.h"
#include "engine/platform/file/File.h"

using testing::ElementsAre;

namespace
{

// The object must be declared before the reference to its vectors, since members are initialised
// in that order.
struct Vectors : ObjectFixture
{
    Probe& object = Add(800, 0);
    CVectorManager& vectors = object.GetVectors();
};

using Aiming = Vectors;

} // namespace

TEST_F(Vectors, EachKindReadsItsAnglesInItsOwnWay)
{
    CVectorObject plain(vectors);
    // A plain vector takes the angle on the ground, where 0 leads along z and not downwards.
    plain.Set(1024, 0, 0);
    EXPECT_EQ(plain.m_velocity, (Vector3{0, 0, 1024}));
    plain.Set(1024, kFaceLeft, 0);
    EXPECT_EQ(plain.m_velocity, (Vector3{-1024, 0, 0}));

    // The key vector knows just the two sides. 300 is close enough to 270 to give the full speed
    // to the right, without any slant; 170 is nearly straight up and gives none.
    vectors.m_key.Set(4096, ToFixed(300), 0);
    EXPECT_EQ(vectors.m_key.m_velocity, (Vector3{4096, 0, 0}));
    vectors.m_key.Set(4096, ToFixed(170), 0);
    EXPECT_EQ(vectors.m_key.m_velocity, Vector3{});

    // The elevation leads upwards on both sides.
    for (const int side : {kFaceLeft, kFaceRight})
    {
        vectors.m_waza.Set(4096, side, ToFixed(90));
        EXPECT_EQ(vectors.m_waza.m_velocity, (Vector3{0, 4096, 0}));
    }
}

TEST_F(Vectors, ASpeedDiesDownToNothing)
{
    vectors.m_key.Set(100, kFaceRight, 0);
    vectors.m_key.SetDeceleration(30);
    std::vector<int> speeds;
    for (int i = 0; i < 4; ++i)
    {
        vectors.m_key.Update(1);
        speeds.push_back(vectors.m_key.m_nSpeed);
    }
    // The last step would lead to 10 - 30 = -20. It stops at 0 instead, so the object never starts
    // to move backwards, and the deceleration is cleared with it.
    EXPECT_THAT(speeds, ElementsAre(70, 40, 10, 0));
    EXPECT_EQ(vectors.m_key.m_nDeceleration, 0);
}

TEST_F(Vectors, GravityGoesByTheMassRate)
{
    vectors.m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
    // The full rate adds 512 a frame, half a pixel. A negative rate counts as 0 and doesn't make
    // the object rise.
    for (const auto& [rate, fall] : {std::pair{100, -512}, {50, -256}, {0, 0}, {-50, 0}})
    {
        // Without this the fall of one case would be added to the next.
        vectors.m_gravity.Reset();
        object.m_vectors.rates[VectorRate::Mass] = rate;
        vectors.Update(1);
        EXPECT_EQ(vectors.m_gravity.m_velocity.y, fall) << rate;
    }
    // The fall speed is already there, yet the frame without gravity must not move the object down
    // at all.
    vectors.m_gravity.SetVelocityY(-5000);
    object.m_vectors.gravityOffFrames = 1;
    vectors.Update(1);
    EXPECT_EQ(vectors.m_displacement.y, 0);
}

TEST_F(Vectors, RatesImpulseAndMinimumHeightShapeTheDisplacement)
{
    vectors.m_searchDash.Set(ToFixed(16), kFaceRight, 0);
    object.m_vectors.rates[VectorRate::SearchDash] = 50;
    object.PushSideways(ToFixed(-3));
    vectors.m_gravity.SetVelocityY(ToFixed(-50));
    object.m_place.minimumHeight = -20;
    vectors.Update(1);
    // The rate halves the dash from 16 to 8 and the impulse takes 3 off: 5. The fall of 50 is cut
    // at the minimum height, 20 below the object.
    EXPECT_EQ(vectors.m_displacement, ToFixed(Vector3{5, -20, 0}));
    vectors.Update(1);
    // The impulse lasted one frame, and the dash's 8 has been halved once more.
    EXPECT_EQ(vectors.m_displacement.x, ToFixed(4));
}

TEST_F(Vectors, InertiaTakesATurnInSmallSteps)
{
    const Vector3 right{8192, 0, 0};
    const Vector3 up{0, 8192, 0};
    // With an inertia of 0 the new velocity holds at once.
    EXPECT_EQ(vectors.BlendVelocity(right, up, 0), up);
    EXPECT_EQ(vectors.BlendVelocity(right, up, 10), (Vector3{7373, 819, 0})); // a tenth of the way
    EXPECT_EQ(vectors.BlendVelocity(right, up, -2), up);                      // no steps at all count as one
}

TEST_F(Vectors, AFlatFallSlidesFurthest)
{
    vectors.m_gravity.SetVelocityY(ToFixed(-10));
    // A fall straight down leaves nothing to slide on, even at the full rate. It also clears the
    // fall speed, which the flat slides of the loop below rely on.
    vectors.Slide(100);
    EXPECT_EQ(vectors.m_recoil.m_nSpeed, 0);
    EXPECT_EQ(vectors.m_gravity.m_velocity.y, 0);

    for (const int side : {kFaceLeft, kFaceRight})
    {
        vectors.m_recoil.Set(ToFixed(10), side, 0);
        vectors.Slide(50);
        EXPECT_EQ(vectors.m_recoil.m_velocity.x, ToFixed(side == kFaceLeft ? -5 : 5));
    }

    // At 60 degrees downwards a third of the rate is left.
    vectors.m_gravity.SetVelocityY(ToFixed(-1000));
    vectors.m_recoil.Set(ToFixed(577), kFaceRight, 0);
    vectors.Slide(10);
    // The whole speed counts, not just its horizontal part: the root of 1000² + 577² is about
    // 1154.5. Ten percent of it, and a third of that, are about 38.48 pixels, or 39,407 in fixed
    // point.
    EXPECT_EQ(vectors.m_recoil.m_nSpeed, 39'407);
}

TEST_F(Vectors, AReboundFliesBackToTheAttacker)
{
    const Probe& attacker = Add(600, 0, ObjectType::Unit);
    CVectorNokezori& recoil = vectors.m_recoil;
    recoil.Set(ToFixed(30), ToFixed(250), ToFixed(20));
    recoil.ApplyKnockBack(
        {.kind = KnockBack::Level, .flags = KnockBack::ToAttacker, .maxSpeed = 10, .attacker = &attacker}, 0);
    // The attacker at 600 is to the left, so the old angle to the right is dropped, the elevation
    // goes and the speed is capped at 10.
    EXPECT_EQ(recoil.m_velocity, (Vector3{ToFixed(-10), 0, 0}));
    // Holding the speed for 200 / 10 = 20 frames brings the object just to the attacker.
    EXPECT_EQ(recoil.m_nHoldFrames, 20);

    // Straight up it would never get there.
    recoil.Set(ToFixed(30), kFaceLeft, ToFixed(90));
    recoil.ApplyKnockBack({.kind = KnockBack::Reverse, .flags = KnockBack::ToAttacker, .attacker = &attacker}, 0);
    // The horizontal speed is 0 here, so the distance can't be divided by it, and no frames are
    // held.
    EXPECT_EQ(recoil.m_nHoldFrames, 0);
}

TEST_F(Vectors, AFastJumpSlowsDownAndFallsHarder)
{
    CVectorJump& jump = vectors.m_jump;
    jump.m_nAngle = kFaceRight;
    jump.m_nVerticalSpeed = jump.m_nInitialSpeed = ToFixed(40);
    jump.Update(1);
    // The speed falls by half a pixel while the jump is fast. Close to the top, where it has
    // nearly run out, it loses only half as much, and once it points downwards the full 512 apply
    // again.
    EXPECT_EQ(jump.m_nVerticalSpeed, ToFixed(40) - 512);
    jump.m_nVerticalSpeed = 1;
    jump.Update(1);
    EXPECT_EQ(jump.m_nVerticalSpeed, 1 - 256);
    jump.Update(1);
    EXPECT_EQ(jump.m_nVerticalSpeed, 1 - 256 - 512);
}

TEST_F(Vectors, SlowMotionKeepsThePath)
{
    // Throws an object with the battle slowed to one step in the given number of frames, and
    // returns its position at the end of each of its own frames. At normal speed ticksLeft is then
    // 0, in slow motion 1.
    const auto throwOne = [&](int ticks) {
        m_lpScreenSpeed->SetChannel(0, 1000, (ticks - 1) * 100, (ticks - 1) * 100);
        CBattleObjectParam param;
        param.position = {100, 0, 0};
        param.speed = ToFixed(7);
        param.vectorDegrees = 250;
        param.jumpPower = ToFixed(6);
        param.mass = 100;
        Probe& thrown = Add(param);
        std::vector<Vector3> path;
        while (thrown.m_move.moveFrames < 30)
        {
            Run(1);
            if (thrown.m_move.ticksLeft == (ticks > 1 ? 1 : 0) && thrown.m_move.moveFrames > 0)
                path.push_back(thrown.GetVectors().m_position);
        }
        // The two runs may differ in how many entries they collect at the end, so both are cut to
        // the same length.
        path.resize(25);
        return path;
    };
    const std::vector<Vector3> usual = throwOne(1);
    // Makes sure that the object really flies; two paths that stand still would be equal as well.
    // About 6.6 pixels a frame for 25 frames lead from 100 to 264.
    EXPECT_GT(usual.back().x, ToFixed(250));
    // Positions must match exactly, so no remainder may be lost when a frame's way is split into
    // three ticks.
    EXPECT_EQ(throwOne(3), usual);
}

TEST_F(Aiming, FollowsItsObjectAndWrapsItsAngle)
{
    Probe& other = Add(500, 0, ObjectType::Unit);
    other.SetDirection(kFaceLeft);
    other.m_contact.bodyHeight = 800;
    CAimTarget& aim = object.GetAim(Aim::General);

    aim.SetAngle(90, 100);
    aim.m_nAngleOffset = -100;
    // 90 - 100 = -10 wraps to 350, and 350 * 1024 = 358400. The offset turns only the angle; the
    // point stays 100 to the left of 800.
    EXPECT_EQ(aim.Update(), 358400);
    EXPECT_EQ(aim.m_point.x, 700);

    aim.Reset();
    aim.SetObjectHorizontal(&other);
    EXPECT_EQ(aim.Update(), kFaceLeft);
    EXPECT_EQ(aim.m_nGroundDistance, 300);
    // The screen distance goes to the middle of the body, 400 up: with 300 across that makes 500.
    // Angle and ground distance leave the height out.
    EXPECT_NEAR(aim.m_nScreenDistance, 500, 2);
    aim.SetFrontOfObject(&other);
    aim.Update();
    // In front means the side of the one who aims, although the target faces the other way: 100
    // pixels before it, and 200 beyond it for the point behind.
    EXPECT_EQ(aim.m_point.x, 600);
    aim.SetBehindObject(&other);
    aim.Update();
    EXPECT_EQ(aim.m_point.x, 300);

    other.Release();
    object.SetPosition(0, 0, 0);
    // Seen from 0 the last point at 300 would be to the right. The left shows that the angle is
    // kept once the target is gone.
    EXPECT_EQ(aim.Update(), kFaceLeft);
}

TEST_F(Aiming, FindsAUnitAgainAfterALoad)
{
    Probe& unit = Add(500, 0, ObjectType::Unit);
    Probe& effect = Add(500, 0);
    // Both get the same number, so the number alone can't tell which of them was meant.
    unit.m_nId = effect.m_nId = 7;
    for (Probe* target : {&unit, &effect})
    {
        CAimTarget aim(&object);
        aim.SetObject(target);
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        aim.Save(file);
        EXPECT_EQ(bytes.size(), 44u);
        // Saving has left the file at its end.
        file.Rewind();
        aim.Load(file);
        // A stored aim can't hold a pointer, so the target is looked up again in a step of its
        // own. Only the unit is found; the aim at the effect must end empty and not take the unit
        // with the same number.
        aim.Reattach();
        EXPECT_EQ(aim.GetTarget(), target == &unit ? &unit : nullptr);
    }
}
