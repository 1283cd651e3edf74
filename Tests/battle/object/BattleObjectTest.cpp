/*
 * Checks how battle objects are built, listed, timed, healed, found, scripted, drawn and stored. A
 * typical test changes the fields of a Probe directly, lets frames pass with Run and compares
 * fields, return values or pixels. Add flushes the new object in and puts it past its first frame,
 * so it can move at the next Run. The battle mode and the screen speed are shared by all objects
 * of a test, so the order of steps inside a test matters. Drawing gives one object a picture and
 * reads single pixels of a small screen.
 */
#include "battle/object/BattleObjectList.h"
#include "battle/object/BattleQueries.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/ObjectFixture.h"
#include "battle/object/Phase.h"
#include "battle/stage/Team.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/File.h"

using testing::ElementsAre;
using BattleObject = ObjectFixture;

TEST_F(BattleObject, BeginsAsItsRecordSays)
{
    CBattleObjectParam param;
    param.position = {10, kFloor - 50, 0};
    param.turnSpeed = 5;
    param.priorityBase = 20000;
    Probe& parent = Add(param);
    // The record puts the object 50 below the floor, and the floor's touch rule lifts it back up.
    EXPECT_EQ(parent.m_nY, kFloor);
    EXPECT_TRUE(parent.IsGrounded());
    // The turn speed of 5 arrives as 50 in the sprite's facing, while the direction of movement
    // gets no limit at all.
    EXPECT_EQ(parent.m_facing.sprite.speed, 50);
    EXPECT_EQ(parent.m_vectors.direction.speed, kUnlimitedTurn);
    EXPECT_EQ(parent.m_nPriority, 50114);
    // This child is there before the test adds one, and its priority lies 20000 below the
    // parent's: 50114 - 20000 = 30114.
    EXPECT_EQ(parent.GetChildren().at(0)->m_nPriority, 30114);

    // These values must be on the parent before the child is built, because the child takes them
    // over at its creation. Of the two flags only IgnoresHitStop is handed down.
    parent.m_look.bodyScale = {150, 150};
    parent.m_move.running = {1, 2, 3, 4};
    parent.SetFlag(ObjectFlag::IgnoresHitStop | ObjectFlag::BurstMode);
    param.parent = &parent;
    param.jumpPower = 1;
    const Probe& child = Add(param);
    EXPECT_EQ(child.m_nFlags, ObjectFlag::IgnoresHitStop);
    EXPECT_EQ(child.m_look.bodyScale.x, 150);
    EXPECT_EQ(child.m_move.parents, parent.m_move.running);

    // With the floor's rule at 0 nothing lifts the object, so it keeps the height from the record.
    param.touchRules[Touch::Floor] = 0;
    EXPECT_EQ(Add(param).m_nY, kFloor - 50);
}

TEST_F(BattleObject, ListsSurviveWhatHappensDuringAWalk)
{
    std::vector<Probe*> objects;
    for (int x = 0; x < 6; ++x)
        objects.push_back(&Add(x, 0));
    std::vector<int> seen;
    for (CBattleObject& object : GetAllBattleObjects())
    {
        seen.push_back(object.m_nX);
        if (object.m_nX != 1)
            continue;
        // Object 2 is released twice to show that a second release does no harm. No flush lies
        // between the two, so the pointers in the vector still hold; the Flush inside Add comes
        // after the last use.
        for (const int i : {0, 1, 2, 2, 4})
            objects[i]->Release();
        Add(99, 0, ObjectType::Coin);
    }
    // Objects 2 and 4 were released before the walk reached them and are skipped. The walk
    // survives the release of its current object, and it doesn't visit the coin added on the way.
    EXPECT_THAT(seen, ElementsAre(0, 1, 3, 5));
    // Objects 3 and 5 and the coin are left; the coin is no effect, hence the 2 below.
    EXPECT_EQ(GetAllBattleObjects().GetCount(), 3);
    EXPECT_EQ(GetObjectsOfType(ObjectType::Effect).GetCount(), 2);
}

TEST_F(BattleObject, HoldCountsMoveFramesAndOnlyEffectsOutliveAHitStop)
{
    Probe& held = Add(0, 0, ObjectType::Bullet);
    held.m_move.holdFrames = 2;
    // A value of 200 slows the battle to a third of its speed, so nine frames hold three steps.
    // Two of them use up holdFrames and one is left for moveFrames, while gameFrames goes on in
    // every frame from the 100 that Add sets: 100 + 9.
    m_lpScreenSpeed->SetChannel(0, 100, 200, 200);
    Run(9);
    EXPECT_EQ(held.m_move.moveFrames, 1);
    EXPECT_EQ(held.m_move.gameFrames, 109);

    // The slow channel has to go first, or it would still stretch the steps counted below.
    m_lpScreenSpeed->Reset();
    Probe& effect = Add(0, 0);
    m_lpScreenSpeed->SetHitStop(9);
    // Eight frames end inside the hit stop of nine. The bullet stands still meanwhile, and the
    // effect gets two of its own frames.
    Run(8);
    EXPECT_EQ(held.m_move.moveFrames, 1);
    EXPECT_EQ(effect.m_move.moveFrames, 2);
}

TEST_F(BattleObject, HealsOnlyOutOfItsReserve)
{
    Probe& object = Add(0, 0);
    object.m_combat.maxHp = 100;
    object.SetHp(50);
    object.AddRecoverableHp(20);
    object.AddHp(-30);
    EXPECT_EQ(object.m_combat.recoverableHp, 20);
    // The loss of 30 left 20 HP and didn't touch the reserve. Of the 50 asked for, only the
    // reserve's 20 are paid: 20 + 20 = 40, far below the maximum of 100.
    object.AddHp(50);
    EXPECT_EQ(object.m_combat.hp, 40);
    EXPECT_EQ(object.m_combat.recoverableHp, 0);
}

TEST_F(BattleObject, FindsTheNearestAndSettlesForAnyUnit)
{
    // The order of the sides gives the slots their numbers: 1 is the player's and 2 the enemy's,
    // as passed to Add below.
    m_lpTeam = std::make_unique<CTeam>();
    for (const int side : {Side::MapObjects, Side::Player, Side::Enemy})
        m_lpTeam->AddSlot(side);
    Probe& self = Add(500, 0, ObjectType::Unit, 1);
    Add(510, 0, ObjectType::Unit, 1);
    Probe& near = Add(400, 0, ObjectType::Unit, 2);
    Probe& equal = Add(600, 0, ObjectType::Unit, 2);

    NearestSearch search{.side = Side::Player, .isOfSide = false, .isDown = NearestSearch::Yes};
    // Nobody is down yet, so the search drops that wish and takes the nearest unit of the other
    // side. Both foes are 100 away, and the one added first wins; the ally at 510 is nearer but on
    // the wrong side.
    EXPECT_EQ(FindNearestObject(self, search), &near);
    equal.isDown = true;
    EXPECT_EQ(FindNearestObject(self, search), &equal);
    // The limit itself is already too far: both foes stand at exactly 100, and the fallback obeys
    // the limit too.
    search.maxDistance = 100;
    EXPECT_EQ(FindNearestObject(self, search), nullptr);

    self.SetDirection(kFaceLeft);
    EXPECT_EQ(GetTermParameter(self, equal, std::array{1, 0}), ToFixed(100));
    // The angle is measured from the way self faces. Facing left, it has the unit at 600 behind
    // it, which gives 180, and the one at 400 straight ahead, which gives 0.
    EXPECT_EQ(GetTermParameter(self, equal, std::array{2, 1, 4}), ToFixed(180));
    EXPECT_EQ(GetTermParameter(self, near, std::array{2, 1, 4}), 0);
    // There is no bearing from an object to itself, so its own facing is the answer.
    EXPECT_EQ(GetTermParameter(self, self, std::array{2, 1, 0}), kFaceLeft);
}

namespace
{

// Notes the category of each line it is told to speak, and lets a test switch the stun on by hand.
struct Speaker : CBattleObject
{
    Speaker() : CBattleObject({}, ObjectType::Unit) {}

    bool HasVoice() const override { return true; }
    bool IsUncontrollable() const override { return isStunned; }
    void Speak(const VoiceRequest& request) override { said.push_back(request.category); }

    bool isStunned = false;
    std::vector<int> said;
};

} // namespace

TEST_F(BattleObject, TheMoreImportantLineIsSpoken)
{
    Speaker& unit = *RegisterObject(std::make_unique<Speaker>());
    // Add isn't used here, so the new unit has to be flushed in by the test itself.
    Flush();
    // The first request takes the place. Two more with the same second argument are refused, and
    // the one with 2 there replaces it, so that 12 is what gets spoken. Being accepted doesn't
    // mean being spoken at once: after one frame nothing has been said.
    EXPECT_TRUE(unit.RequestVoice(1, 0, 10, 0, -1, false));
    EXPECT_FALSE(unit.RequestVoice(2, 0, 11, 0, -1, false));
    EXPECT_FALSE(unit.RequestVoice(0, 0, 10, 0, -1, false));
    EXPECT_TRUE(unit.RequestVoice(0, 2, 12, 0, -1, false));
    Run(1);
    EXPECT_THAT(unit.said, ElementsAre());
    Run(5);
    EXPECT_THAT(unit.said, ElementsAre(12));

    // The stun begins before another frame runs, so the line must be given up, and the list still
    // ends with 12.
    unit.RequestListedVoice(5, 0, 13, 0, false)->survivesStun = false;
    unit.isStunned = true;
    Run(1);
    EXPECT_THAT(unit.said, ElementsAre(12));

    // The mode is a global that the fixture sets back to Adventure for the next test.
    g_battleMode = BattleMode::FreeAction;
    EXPECT_FALSE(unit.RequestVoice(0, 0, 10, 0, -1, false));
}

TEST_F(BattleObject, AnEndlessLoopOfCommandsTakesARoundInEachFrame)
{
    constexpr int kCount = 12;
    // The comma in these lambdas does the work on its left and then returns true.
    const AlgorithmRow rows[] = {
        {CObjAlgorithm::kLoopCommand, [](CObjAlgorithm& loop) { return loop.m_object.m_nAlgorithm = -1, true; },
         nullptr},
        {kCount, [](CObjAlgorithm& count) { return ++count.m_object.m_move.generalValue, true; }, nullptr},
    };
    SignUpAlgorithms(rows);
    Probe& object = Add(0, 0);
    object.AddAlgorithm().m_nCommand = kCount;
    CObjAlgorithm& loop = object.AddAlgorithm();
    loop.m_nCommand = CObjAlgorithm::kLoopCommand;
    loop.m_arguments = {0, -1, -1};
    // Only indices 0 and 1 exist, so 2 is refused with -1. Starting at 0 runs the counting command
    // at once and stops at the loop, whose index is returned.
    EXPECT_EQ(object.StartAlgorithm(2), -1);
    EXPECT_EQ(object.StartAlgorithm(0), 1);
    Run(5);
    // One count came from the start and one from each of the five frames. If the loop didn't wait
    // for the next frame, it would never return.
    EXPECT_EQ(object.m_move.generalValue, 6);

    // Without the jump back the script runs out, and its end empties the list, so loop must not be
    // used after the next Run.
    loop.m_nCommand = CObjAlgorithm::kNoCommand;
    Run(2);
    EXPECT_FALSE(object.IsScriptDriven());
    EXPECT_TRUE(object.m_algorithms.empty());
}

TEST_F(BattleObject, PhasesEndOrLastAsTheyShould)
{
    Probe& object = Add(0, 0);
    CBattleObjectPhase& phase = object.GetPhase();
    // A phase with the value 0 doesn't begin at all.
    phase.SetPhase(Phase::Translucent, 0);
    EXPECT_TRUE(phase.IsNormal());

    // The 50 is no duration: after 100 frames the object is still translucent.
    phase.SetPhase(Phase::Translucent, 50);
    Run(100);
    EXPECT_EQ(phase.GetLook().mode, DrawMode::Alpha);
    EXPECT_EQ(object.m_look.shadowDensity, 96);

    phase.SetPhase(Phase::Vanish, 20);
    // The phase lasts 29 frames here, and the object stays visible and protected until the last
    // one. Only then does it disappear and the phase return to normal.
    Run(28);
    EXPECT_TRUE(object.m_look.isVisible);
    EXPECT_EQ(object.m_combat.protection, Protection::Vanishing);
    Run(1);
    EXPECT_FALSE(object.m_look.isVisible);
    EXPECT_TRUE(phase.IsNormal());

    phase.SetPhase(Phase::Appear, 3);
    EXPECT_TRUE(object.m_look.isVisible);
    EXPECT_EQ(phase.GetLook().mode, DrawMode::AddColor);
    Run(3);
    EXPECT_TRUE(phase.IsNormal());
    EXPECT_EQ(object.m_look.shadowDensity, 255);

    // Unlike the phases above, this one doesn't go back to normal when it ends in its ninth frame,
    // so a caller has to ask IsFinished.
    phase.SetPhase(Phase::FadeAway, 4, 6);
    Run(8);
    EXPECT_FALSE(phase.IsFinished());
    Run(1);
    EXPECT_TRUE(phase.IsFinished());
    EXPECT_EQ(phase.GetPhase(), Phase::FadeAway);
}

TEST_F(BattleObject, ComesBackFromItsRecordAndRefusesADamagedOne)
{
    Probe& object = Add(700, kFloor + 40);
    object.m_nId = 5;
    object.m_combat.hp = 77;
    object.SetDirection(kFaceRight);
    object.SetQuake(30, Quake::Up, 8, 4, 0);
    object.GetPhase().SetPhase(Phase::Translucent, 40);
    Run(10);
    object.AddAlgorithm().m_arguments = {1, 2, 3};

    const auto save = [](const CBattleObject& saved) {
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        saved.Save(file);
        return bytes;
    };
    const auto load = [](CBattleObject& loaded, std::span<const std::uint8_t> bytes) {
        CFile file;
        file.OpenMemory(bytes);
        loaded.Load(file);
        return !file.HasFailed();
    };
    // A plain object without algorithms has this fixed size; a change in what is saved shows up
    // here first.
    EXPECT_EQ(save(Add(0, 0)).size(), 405u);
    const std::vector<std::uint8_t> bytes = save(object);
    Probe& copy = Add(0, 0);
    ASSERT_TRUE(load(copy, bytes));
    // Saving the copy again compares everything that is stored, without naming the fields one by
    // one.
    EXPECT_EQ(save(copy), bytes);
    EXPECT_EQ(copy.m_look.quake.framesLeft, 30);
    EXPECT_EQ(copy.GetPhase().GetLook().mode, DrawMode::Alpha);
    // A frame has to pass first, to show that the loaded object doesn't turn back to another
    // direction when it moves.
    Run(1);
    EXPECT_EQ(copy.GetDirection(), kFaceRight);

    // Each record shorter than the full one must be refused. Then the same object, with whatever
    // the failed load left in it, gets the full record with byte i inverted. That answer isn't
    // checked, since a changed byte may still be a valid value; the object only has to live
    // through two frames.
    for (std::size_t i = 0; i < bytes.size(); ++i)
    {
        Probe& victim = Add(0, 0);
        EXPECT_FALSE(load(victim, std::span(bytes).first(i))) << i;
        std::vector<std::uint8_t> damaged = bytes;
        damaged[i] ^= 0xFF;
        load(victim, damaged);
        Run(2);
        victim.Release();
    }
}

namespace
{

// A green square of 20 pixels that stands on its origin, on a white screen whose row 50 is the floor.
struct Drawing : ObjectFixture
{
    Drawing()
    {
        std::shared_ptr<CSurface> picture = g_surfaceManager->Create(20, 20, SurfaceType::Plain);
        picture->Clear(0xFF00FF00);
        object.m_anime = std::make_shared<CAnime>();
        const int pattern = object.m_anime->AddPattern();
        // The target rectangle is relative to the origin: ten pixels to either side and 20
        // upwards, so the lower edge lies on the object's position.
        object.m_anime->AddChip(pattern, picture, {-10, -20, 10, 0}, {0, 0, 20, 20}, DrawMode::Alpha, 256);
        object.m_anime->AddFrame(object.m_anime->AddAnime("square"), pattern, 0);
    }

    // Draws the shadow first and the object over it, then returns the colour without alpha.
    // Heights grow upwards and rows downwards: an object at height h above the floor has its
    // origin in row 50 - h. Refresh must come first, so that changes made by the test reach the
    // picture.
    std::uint32_t PixelAt(int x, int y)
    {
        object.Refresh();
        const std::shared_ptr<CSurface> screen = g_surfaceManager->Create(100, 100, SurfaceType::Plain);
        screen->Clear(0xFFFFFFFF);
        object.DrawShadow(*screen, 0, kFloor + 50);
        object.Draw(*screen, 0, kFloor + 50);
        return screen->GetPixel(x, y) & 0xFFFFFF;
    }

    // Initialised before the constructor's body runs, which already needs it.
    Probe& object = Add(50, kFloor);
};

} // namespace

TEST_F(Drawing, ScalesFlashesAndMarksAMissingFrame)
{
    // At normal size the square covers columns 40 to 59 and rows 30 to 49. Doubled around its
    // origin it covers 30 to 69 and 10 to 49, which takes in (65, 15).
    EXPECT_EQ(PixelAt(50, 35), 0x00FF00u);
    EXPECT_EQ(PixelAt(65, 15), 0xFFFFFFu);
    object.m_look.bodyScale = {200, 200};
    EXPECT_EQ(PixelAt(65, 15), 0x00FF00u);

    object.SetFlash(Flash::AddBlue, 1);
    EXPECT_EQ(PixelAt(50, 35), 0x00FFFFu);
    Run(1);
    EXPECT_EQ(PixelAt(50, 35), 0x00FF00u);

    // The animation has only frame 0. A missing frame is marked in red, but not as a filled
    // square: (50, 35) stays white. Hiding the object removes the mark as well.
    object.m_look.frame = 1;
    EXPECT_EQ(PixelAt(40, 40), 0xFF0000u);
    EXPECT_EQ(PixelAt(50, 35), 0xFFFFFFu);
    object.Hide();
    EXPECT_EQ(PixelAt(40, 40), 0xFFFFFFu);
}

TEST_F(Drawing, AShadowStaysOnTheFloorAndFadesWithHeight)
{
    // At a height of 80 the origin is in row -30, so the square is off the screen and just the
    // shadow can darken row 45. White has 255 in its blue byte, and what is missing from that is
    // the darkness.
    const auto darkness = [&](int density, int height) {
        object.m_look.shadowDensity = density;
        object.SetPosition(50, kFloor + height, 0);
        return 255 - static_cast<int>(PixelAt(50, 45) & 0xFF);
    };
    EXPECT_NEAR(darkness(200, 80), 160, 2);
    // Half the density leaves less than half the darkness at the same height, 64 against 160.
    EXPECT_NEAR(darkness(100, 80), 64, 2);
    EXPECT_NEAR(darkness(60, 200), 0, 0);
}
