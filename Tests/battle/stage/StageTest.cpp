/*
 * Puts bodies at known places on a map and checks the camera, the choice of targets, cut-ins,
 * sounds, screen effects and slash trails against worked values. The hero stands at 800 with the
 * camera locked to it, so most distances count from there. A test sets positions or requests,
 * calls the part in question or lets frames pass with Run, and then reads the state.
 */
#include "battle/object/ObjectFixture.h"

#include "TempFolder.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/Camera.h"
#include "battle/stage/CutInEffect.h"
#include "battle/stage/ScreenEffectManager.h"
#include "battle/stage/SlashEffect.h"
#include "battle/stage/Team.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/Wave.h"
#include "game/party/BattleStatus.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/formats/SoundFile.h"
#include "state/SystemData.h"
#include "ui/ScreenAccess.h"

#include <climits>

namespace
{

// On a screen of 640 by 360.
struct Stage : ObjectFixture
{
    // The hero is a member and so exists before this body runs, which lets the camera lock onto it
    // here.
    Stage()
    {
        g_nBaseScreenWidth = 640;
        g_nBaseScreenHeight = 360;
        m_opCamera = RegisterObject(std::make_unique<CCamera>());
        m_opCamera->LockObject(&hero);
    }

    void Put(const std::string& name, const std::string& bytes)
    {
        folder.Write(name, bytes);
        g_contentPack->Reset();
        g_contentPack->OpenFolder(folder / "");
    }

    CCamera& Camera() { return *m_opCamera; }

    Probe& hero = AddBody(800, kFloor, Side::Player);
    TempFolder folder;
};

TEST_F(Stage, TheCameraStaysInsideTheMap)
{
    g_battleMode = BattleMode::Script;
    // Half the screen is 320, so the center comes no nearer than that to either edge. The last x
    // is 1048575, far beyond the map.
    for (const auto& [x, center] : {std::pair{800, 800}, {100, 320}, {INT_MAX / 2048, kMapWidth - 320}})
    {
        hero.SetPosition(x, kFloor, 0);
        Camera().UpdateNow();
        EXPECT_EQ(Camera().GetX(), center);
    }
}

TEST_F(Stage, TheCameraLeansTowardsTheTargetByDegrees)
{
    hero.SetDirection(kFaceRight);
    Camera().UpdateNow();
    hero.SetLink(Link::Target, &AddBody(1000, kFloor, Side::Enemy));
    Camera().UpdatePosition(false);
    // The goal is 900, midway between hero and target; the first update covers about 8 of these
    // 100 pixels.
    EXPECT_NEAR(Camera().GetX(), 808, 1);
    for (int i = 0; i < 30; ++i)
        Camera().UpdatePosition(false);
    EXPECT_NEAR(Camera().GetX(), 900, 3);
}

TEST_F(Stage, TheCameraBacksAwayFromFarOpponents)
{
    m_lpTeam = std::make_unique<CTeam>();
    for (const int side : {Side::MapObjects, Side::Player, Side::Enemy})
        m_lpTeam->AddSlot(side);
    Probe& foe = AddBody(0, kFloor, Side::Enemy);
    Camera().m_nAutoZoom = 0;
    // The zoom falls from 288 at a distance of 340 to its floor of 256. A request is scaled by 288
    // / 256, so 300 gives 337; INT_MAX, whose product with 288 does not fit in an int, stops at
    // 384. -1 counts as no request.
    constexpr struct
    {
        int distance, request, zoom;
    } kCases[] = {{340, 0, 288}, {360, 0, 272}, {700, 0, 256}, {100, 300, 337}, {100, INT_MAX, 384}, {100, -1, 288}};
    for (const auto& [distance, request, zoom] : kCases)
    {
        foe.SetPosition(800 + distance, kFloor, 0);
        Camera().m_nZoomRequest = request;
        Camera().UpdateZoom(true);
        EXPECT_EQ(GetZoomX(), zoom) << distance << ", " << request;
    }
}

TEST_F(Stage, EmptyRangesAndZoomZeroDoNoHarm)
{
    const auto screen = g_surfaceManager->Create(640, 360, SurfaceType::Plain);
    for (const Rect& view : {Rect{0, 0, 0, 0}, {500, 400, 100, 50}, {0, 0, 1, 1}, {0, 0, INT_MAX, INT_MAX}})
    {
        SetBattleViewRect(view.left, view.top, view.right, view.bottom);
        // Set again for each view, because the updates below raise the zoom to 256 or more.
        SetZoomX(0);
        SetZoomY(0);
        Camera().UpdateViewRect();
        Camera().UpdatePosition(true);
        Camera().UpdateNow();
        g_objectManager->DrawScreen(*screen);
        EXPECT_GE(GetZoomX(), 256);
    }
}

TEST_F(Stage, ATargetOfLowValueMustBeNear)
{
    CTeam team;
    for (const int side : {Side::MapObjects, Side::Player})
        team.AddSlot(side);
    Probe& crate = AddBody(500, kFloor, Side::MapObjects, ObjectType::MapObject);
    Probe& foe = AddBody(1200, kFloor, Side::Enemy);
    // A value of -70 is still enough for the crate, which is 300 away and nearer than the foe at
    // 400; -71 is not. Side 7 has no slot, so that entry has no effect.
    team.AddTarget(Side::Player, &foe, 100);
    team.AddTarget(Side::Player, &crate, -70);
    team.AddTarget(7, &crate, 100);

    int distance = 0;
    EXPECT_EQ(team.FindNearest(hero, distance, -1), &crate);
    hero.SetDirection(kFaceRight);
    EXPECT_EQ(team.FindNearestWeighted(hero, distance, -1, 101, false), &foe);
    team.SetTarget(Side::Player, &crate, -71);
    // The limit is exclusive: the foe at exactly 400 is out. When nothing is found, distance holds
    // the limit, even the -1 that stands for none.
    EXPECT_EQ(team.FindNearest(hero, distance, 400), nullptr);
    EXPECT_EQ(distance, 400);

    foe.Release();
    EXPECT_EQ(team.FindNearest(hero, distance, -1), nullptr);
    EXPECT_EQ(distance, -1);
}

TEST_F(Stage, TheChosenTargetHasTheBestValueForItsDistance)
{
    Probe& near = AddBody(900, kFloor, Side::Enemy);
    Probe& far = AddBody(1800, kFloor, Side::Enemy);
    const auto choose = [&](std::vector<std::pair<CBattleObject*, int>> targets) {
        CTeam team;
        for (const int side : {Side::MapObjects, Side::Player})
            team.AddSlot(side);
        for (const auto& [target, value] : targets)
            team.AddTarget(Side::Player, target, value);
        const CBattleObject* const chosen = team.ChooseTarget(hero);
        // The choice is also stored as the hero's target, and a null choice clears the one before.
        EXPECT_EQ(hero.GetTarget(), chosen);
        return chosen;
    };
    constexpr int kSure = 1'000'000; // the higher, the less is left to chance
    // The far target is 900 pixels farther away, which costs it more than 8 points and less than
    // 10.
    EXPECT_EQ(choose({{&far, kSure + 8}, {&near, kSure}}), &near);
    EXPECT_EQ(choose({{&near, kSure}, {&far, kSure + 10}}), &far);
    EXPECT_EQ(choose({{&near, 0}}), nullptr);
    EXPECT_EQ(choose({{&far, 0}, {&near, -5}}), &far);
    EXPECT_EQ(choose({}), nullptr);
}

TEST_F(Stage, ACutInRunsThroughItsPhasesUnlessItIsClosed)
{
    const TObjectPointer<CCutInEffect> whole = RegisterObject(std::make_unique<CCutInEffect>(0, 0));
    const TObjectPointer<CCutInEffect> closed = RegisterObject(std::make_unique<CCutInEffect>(6, 1));
    Flush();
    closed->Close();
    Run(5);
    EXPECT_TRUE(closed);
    Run(1);
    EXPECT_FALSE(closed);
    // The phases add up to 73 frames. Six have already run and one is left for the next Run, hence
    // 7 less. Closing then takes six frames, as it did for the other cut-in.
    Run(4 + 5 + 10 + 14 + 40 - 7);
    EXPECT_FALSE(whole->IsClosing());
    Run(1);
    EXPECT_TRUE(whole->IsClosing());
    Run(6);
    EXPECT_FALSE(whole);
}

TEST_F(Stage, TheQuietestSoundGivesWay)
{
    g_soundMixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::RealTime);
    CBattleCommon::g_battleStatus.seChannelLimit = 2;
    Camera().UpdateNow();
    const auto play = [&](int x, bool isLooping = false) -> TObjectPointer<CBattleSE> {
        return RegisterObject(std::make_unique<CBattleSE>(BattleSeRequest{
            .source = &Add(x, kFloor), .isLooping = isLooping, .volume = 32, .wave = std::make_shared<CWave>()}));
    };
    // With equal volumes the distance from 800 decides. 3000 is too far to be heard, 1600 is
    // quieter than the two sounds that fill the limit, and 1200 is louder than the one at 1500,
    // which goes. The looping sound gets in without pushing either out.
    EXPECT_FALSE(play(3000));
    const auto far = play(1500);
    const auto near = play(900);
    EXPECT_FALSE(play(1600));
    EXPECT_TRUE(play(1600, true));
    EXPECT_TRUE(far);
    EXPECT_TRUE(play(1200));
    EXPECT_TRUE(near && !far);
    CBattleSE::ReleaseAll();
    Flush();
    g_soundMixer.reset();
}

TEST_F(Stage, TheMapsObjectsComeBackWhenTheLastScreenEffectStops)
{
    CBattleCommon::g_battleStatus.screenEffects = 1;
    CScreenEffectManager& effects = *RegisterObject(std::make_unique<CScreenEffectManager>());
    effects.StartSpeed(0, 10);
    effects.StartSpeed(100, 20);
    effects.StartExplosion(5);
    Run(10);
    effects.StopSpeed();
    effects.StopSpeed();
    // No flame was started, so this must not count against the explosion, which alone still hides
    // the map's objects.
    effects.StopFlame();
    Run(10);
    EXPECT_EQ(m_opMap->GetObjectAlpha(), 0);
    effects.StopExplosion();
    Run(10);
    EXPECT_EQ(m_opMap->GetObjectAlpha(), 256);

    CBattleCommon::g_battleStatus.screenEffects = 0;
    effects.StartFlame(0, 0, 1, 1);
    EXPECT_EQ(effects.GetActiveCount(), 0);
}

TEST_F(Stage, ASlashTrailCoversWhatTheBladeSweptAndFades)
{
    const std::vector<std::uint32_t> ramp(16, 0xFFFFFFFF);
    Put("ramp.png", sampledata::ToPng({ramp.data(), 16, 1, 16}, sampledata::PngKind::ColorAlpha));
    CSpmSlashEffect& trail = *RegisterObject(std::make_unique<CSpmSlashEffect>("ramp.png", 4));
    trail.Show();
    const auto isLit = [&](int x, int y) {
        const auto screen = g_surfaceManager->Create(300, 300, SurfaceType::Plain);
        screen->Clear(0xFF000000);
        trail.Draw(*screen, 0, 0);
        return (screen->GetPixel(x, y) & 0xFFFFFF) != 0;
    };

    // A quarter turn from above to the right, with the outer half of the blade.
    trail.AddBlade(100, 200, 100, 100, 50);
    Flush();
    Run(1);
    trail.AddBlade(100, 200, 200, 200, 50);
    // From the hilt at (100, 200) the three points lie about 78, 21 and 127 away, and the trail
    // covers 50 to 100. The straight line between the two tips is only 71 away at its middle, so
    // the first point is lit only if the trail follows the arc.
    EXPECT_TRUE(isLit(155, 145));
    EXPECT_FALSE(isLit(115, 185));
    EXPECT_FALSE(isLit(190, 110));
    collision::CShapeList shapes;
    trail.GetShapes(shapes);
    EXPECT_NEAR(shapes.GetRight(), 200, 8);

    Run(5);
    EXPECT_FALSE(isLit(155, 145));
    // Nothing is checked after this: coordinates this large only have to be taken without a crash.
    trail.AddBlade(-2000000, 0, 2000000, 90000, 0);
}

} // namespace
