/*
 * Checks what happens when moving bodies meet the floor, each other, map objects and the edge of
 * the map. Bodies are 40 wide, so two of them touch when their centres are 40 apart, and angles
 * run from 0 for down over 90 for left and 180 for up to 270 for right. Run moves the objects,
 * then resolves the pairs that touched, so a push shows one frame later. Tests that want a clean
 * stop set the PushBack rate to 0, and loops release their objects to clear the ground for the
 * next case.
 */
#include "battle/object/ContactStep.h"
#include "battle/object/ObjectFixture.h"

using Contacts = ObjectFixture;

TEST_F(Contacts, FallsOntoTheFloorWithAndWithoutABody)
{
    for (const int mode : {BattleMode::Script, BattleMode::Adventure})
    {
        g_battleMode = mode;
        // The mode moves the starting point, so that the two objects don't meet.
        Probe& object = AddBody(300 + 200 * mode, kFloor, 1);
        object.GetVectors().m_gravity.m_nGravity = CVectorGravity::kUsualGravity;
        // At a mass rate of 100 gravity takes half a pixel a frame off the speed, so a throw at 9
        // is back after about 36 frames. Ten frames are well inside the flight and sixty well past
        // it.
        object.GetVectors().m_gravity.SetVelocityY(ToFixed(9));
        Run(10);
        EXPECT_FALSE(object.IsGrounded());
        EXPECT_GT(object.m_nY, kFloor + 60);
        Run(50);
        EXPECT_TRUE(object.IsGrounded());
        EXPECT_EQ(object.m_nY, kFloor);
        EXPECT_EQ(object.takeOffs, 1);
        EXPECT_EQ(object.landings, 1);
    }
}

TEST_F(Contacts, LandsWhenItsMinimumHeightIsTheFloor)
{
    Probe& object = AddBody(300, kFloor + 30, 1);
    // The minimum height cuts the step short exactly at the floor, so the object never tries to go
    // below it. The landing has to be noticed all the same, and only once, although the steps go
    // on for eight frames.
    object.m_place.minimumHeight = kFloor;
    Fly(object, 7, 0);
    Run(8);
    EXPECT_EQ(object.landings, 1);
}

TEST_F(Contacts, StopsAtAnEnemyButGoesOnRising)
{
    Probe& runner = AddBody(300, kFloor, 1);
    Probe& foe = AddBody(350, kFloor, 2);
    foe.m_vectors.rates[VectorRate::PushBack] = 0;
    runner.m_vectors.rates[VectorRate::PushBack] = 0;
    // 28 pixels at 45 degrees are about 20 to the right and 20 up. The gap between the bodies is
    // 50 - 40 = 10, so x stops at 310 while y takes its full step.
    Fly(runner, 28, 225);
    Run(1);
    EXPECT_EQ(runner.GetPosition(), (Vector3{310, kFloor + 20, 0}));
    EXPECT_TRUE(runner.IsTouching(Contact::Object, ObjectType::Unit));
    EXPECT_FALSE(runner.IsTouching(Contact::Object, ObjectType::MapObject));
    EXPECT_EQ(runner.GetTouchPartner(kAnyObjectType), &foe);
}

TEST_F(Contacts, PassesThroughWhatItHasNoQuarrelWith)
{
    // Unhindered, ten steps of 20 take the runner from 300 to 500, right through the other at 400,
    // which must not have been pushed either.
    const auto passes = [&](auto prepare) {
        Probe& runner = AddBody(300, kFloor, 1);
        Probe& other = AddBody(400, kFloor, 2);
        prepare(other);
        Fly(runner, 20, 270);
        Run(10);
        const bool hasPassed = runner.m_nX == 500 && other.m_nX == 400;
        runner.Release();
        other.Release();
        return hasPassed;
    };
    EXPECT_FALSE(passes([](Probe&) {}));
    EXPECT_TRUE(passes([](Probe& other) { other.m_nTeamSlot = 1; }));
    // The runner still has its own rules; the empty table of the other one is enough to let it
    // pass.
    EXPECT_TRUE(passes([](Probe& other) { other.ResetTouchTable(); }));
    EXPECT_TRUE(passes([](Probe&) { g_battleMode = BattleMode::FreeAction; }));
    // The mode is still FreeAction from the case before, and the switch brings contact back in
    // spite of it. The order of these two cases matters.
    EXPECT_FALSE(passes([](Probe&) { g_scriptSwitches.contact = 1; }));
}

TEST_F(Contacts, StandsOnAMapObject)
{
    Probe& crate = AddBody(300, kFloor, 0, ObjectType::MapObject);
    crate.m_vectors.rates[VectorRate::PushBack] = 0;
    Probe& object = AddBody(310, kFloor + 150, 1);
    object.m_vectors.rates[VectorRate::PushBack] = 0;
    object.m_contact.rules[Touch::Push + Touch::MapObject] = 1;
    Fly(object, 9, 0);
    // Twelve steps of 9 would go 108 down, but the crate's top is only 50 below the start.
    Run(12);
    EXPECT_EQ(object.m_nY, kFloor + 100);
    EXPECT_TRUE(object.IsGrounded());
}

TEST_F(Contacts, AJumpOfAnyLengthEndsAtTheEdgeOfTheMap)
{
    // A fighter leaves some room, so that the camera shows all of her.
    for (const auto& [type, room] : {std::pair{ObjectType::Unit, 3 * 40}, {ObjectType::Bullet, 0}})
    {
        Probe& object = AddBody(300, kFloor, 1, type);
        // In fixed point this speed is 1,024,000,000, which still fits a 32-bit integer. About
        // 707,000 pixels go each way; the edge cuts only the horizontal part.
        Fly(object, 1'000'000, 225);
        Run(1);
        EXPECT_EQ(object.m_nX, kMapWidth - 20 - room);
        EXPECT_GT(object.m_nY, 700'000);
        EXPECT_TRUE(object.IsTouching(Contact::MapEdge, kAnyObjectType));
    }
}

TEST_F(Contacts, ABodyWhoseFileGivesItNoWidthMayGoToTheEdgeOfTheMap)
{
    for (const int width : {-2, 0})
    {
        Probe& object = AddBody(300, kFloor, 1);
        object.m_contact.bodyShapes.SetRotatableRect(0, 50, width, 100, 0);
        // Has to follow a change of the shapes, as in AddBody, or the object would go on with the
        // old body.
        object.OnShapesChanged();
        EXPECT_EQ(GetSideLimits(object), m_opMap->GetValidRect()) << width;
        Fly(object, 10, 270);
        Run(3);
        EXPECT_EQ(object.m_nX, 330);
        object.Release();
    }
}

TEST_F(Contacts, WhoeverBeginsCloseToTheEdgeOfTheMapStaysOnIt)
{
    // Both start closer to the edge than the 140 pixels a unit is normally kept away. They aren't
    // thrown back to that limit, can't go further out, and walk inwards freely: 20 frames of 10
    // pixels.
    for (const auto& [x, angle, inwards] : {std::tuple{25, 90, 270}, {kMapWidth - 25, 270, 90}})
    {
        Probe& object = AddBody(x, kFloor, 1);
        Fly(object, 10, angle);
        Run(20);
        EXPECT_EQ(object.m_nX, x);
        Fly(object, 10, inwards);
        Run(20);
        EXPECT_EQ(std::abs(object.m_nX - x), 200);
        object.Release();
    }
}

TEST_F(Contacts, PushesPairsApartInTheNextFrame)
{
    // At a distance of 35 the bodies overlap by 5. Two units share this, rounded up to 3 each; a
    // bullet doesn't give way, so the unit takes all 5. What the edge denies the first goes to the
    // second: of 10 pixels, 1 and 9.
    const struct
    {
        int first, second;
        ObjectType secondType;
        int firstAfter, secondAfter;
    } cases[] = {
        {300, 335, ObjectType::Unit, 297, 338},
        {335, 300, ObjectType::Unit, 338, 297},
        {300, 335, ObjectType::Bullet, 295, 335},
        {141, 171, ObjectType::Unit, 140, 180}, // the edge leaves the first one pixel
        {30, 60, ObjectType::Unit, 30, 70},     // and nothing to whoever stands closer to it
    };
    for (const auto& c : cases)
    {
        Probe& first = AddBody(c.first, kFloor, 1);
        Probe& second = AddBody(c.second, kFloor, 2, c.secondType);
        // The first frame only finds the pair; the push it resolves to is carried out in the
        // second.
        Run(1);
        EXPECT_EQ(first.m_nX, c.first);
        Run(1);
        EXPECT_EQ(first.m_nX, c.firstAfter);
        EXPECT_EQ(second.m_nX, c.secondAfter);
        first.Release();
        second.Release();
    }
}

TEST_F(Contacts, BlockedStepsPushAndAPairWithoutItsObjectDoesNot)
{
    Probe& first = AddBody(300, kFloor, 1);
    Probe& second = AddBody(500, kFloor, 2);
    Probe& gone = AddBody(700, kFloor, 2);
    // The same registry that Run resolves after each frame. Filled by hand, it needs no real
    // contact: the bodies are 200 apart.
    CContactPairRegistry& pairs = CBattleCommon::GetHitPairRegistry();
    pairs.AddCount(first, second, 3);
    pairs.AddCount(first, gone, 50);
    pairs.AddCount(first, second, 1);
    pairs.AddPair(first, second);
    // Released but not yet flushed when Resolve meets its pair. The count of 50 must be dropped,
    // so that the first body moves just 2 pixels, as much as the second.
    gone.Release();
    pairs.Resolve();
    Run(3);
    EXPECT_EQ(first.m_nX, 298);
    EXPECT_EQ(second.m_nX, 502);
}
