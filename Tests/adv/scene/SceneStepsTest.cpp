/*
 * Checks that a scene can be torn down and made again from its records alone, and that a cleared
 * scene leaves nothing to the next one. The fixture fills the global lists of reset and rebuild
 * steps, which ResetScene and RebuildScene work through. Script commands build a scene, and the
 * tests then compare pixels and the level of a flat tune before and after.
 */
#include "adv/scene/SceneSteps.h"

#include "adv/command/CommandFixture.h"
#include "game/GameManager.h"

namespace
{

class SceneSteps : public CommandFixture
{
protected:
    SceneSteps()
    {
        g_sceneResetSteps = {{"", CoverScene}, {"", FadeOutMusic}, {"", ReleasePlanes}, {"", ClearSceneRecords}};
        g_sceneRebuildSteps = {{"", RebuildPlanes}, {"", RebuildVisuals}, {"", RebuildMusic}, {"", RebuildFill}};

        LoadRows(g_gameTables.visuals, "255\t255\t255\t0\t0\t100\t100\t100\tStripes.png\t\t0\t0\t0\t0\n"
                                       "255\t255\t255\t0\t0\t50\t50\t100\tFrame.png\t\t0\t0\t0\t0\n");
        LoadRows(g_gameTables.bgms, "Tune\tTune\t0\t100\n");
        // Red and green change with the place, so a shifted or zoomed picture is noticed, but blue
        // is 80 everywhere. The tests below use this to recognize the unfiltered picture at full
        // brightness.
        AddPicture("Stripes.png", 500, 300,
                   [](int x, int y) { return 0xFF000000 | (x / 7 % 32) << 19 | (y / 5 % 32) << 11 | 80; });
        AddPicture("Frame.png", 320, 180, [](int x, int y) { return x > 40 && x < 280 && y > 30 ? 0 : 0xFFE0C080; });
        AddFlat("Tune.wav", 3 * kSecond, 8000);
    }

    ~SceneSteps() override
    {
        // The step lists are global and would otherwise stay filled for later tests.
        g_sceneResetSteps.clear();
        g_sceneRebuildSteps.clear();
    }

    std::vector<std::uint32_t> SeeAll()
    {
        See(0, 0);
        std::vector<std::uint32_t> pixels;
        m_screen.CopyFromPixels(pixels);
        return pixels;
    }
};

} // namespace

TEST_F(SceneSteps, MakeTheSameSceneAgainFromItsRecords)
{
    Call("PlayBGM", {0, 60, -30, 100, 0});
    Call("ShowVisual", {0, FilterKind::Sepia, 40});
    Call("ScrollPlane", {0, 60, 40});
    Call("ZoomVisual", {0, 130, 120, 100, 80});
    Call("PinbokeVisual", {0, 2, 40, 3, 1});
    // The selected plane is part of the records too: it ends as plane 2, which GetPlane must still
    // answer after the rebuild.
    Call("SelectPlane", {1});
    Call("ShowVisual", {1});
    Call("MovePlane", {0, 12, -6});
    Call("SelectPlane", {2});
    Call("ShowVisual", {1, FilterKind::Negative});
    Call("HidePlane", {2});
    Call("ZoomScreen", {0, 110, 110, 30, 20});
    Call("FilterScreen9", {0, 255, 220, 180});
    Call("RotateScreen", {0, 5});
    Run(1);
    const std::vector<std::uint32_t> before = SeeAll();
    const int heard = Run(1);
    EXPECT_GT(heard, 3000);

    GetGameManager().ResetScene({.fadeSounds = true, .keepsScreen = true});
    Run(1);
    EXPECT_EQ(See(160, 90), 0u);
    GetGameManager().RebuildScene();
    Run(32); // picture and sound come in half a second
    EXPECT_EQ(SeeAll(), before);
    EXPECT_EQ(Run(1), heard);
    EXPECT_EQ(Call("GetPlane"), 2);

    // A covered scene comes back covered.
    Call("FadeOut129", {0});
    GetGameManager().ResetScene({.keepsScreen = true});
    // The fill is switched off by hand, so that a white screen can only come from the rebuild and
    // not from a fill left standing.
    g_fillDraw.isOn = false;
    GetGameManager().RebuildScene();
    for (int frame = 0; frame < 32; ++frame)
        EXPECT_EQ(See(160, 90), 0xFFFFFFu);
}

TEST_F(SceneSteps, OnlyAPictureThatWasShownComesBack)
{
    // A zoom leaves values for a picture that was never shown; they must not be enough to create
    // one.
    Call("ZoomVisual", {0, 130, 120, 100, 80});
    EXPECT_EQ(Call("GetVisual"), 0);
    GetGameManager().ResetScene({.keepsScreen = true});
    GetGameManager().RebuildScene();
    EXPECT_FALSE(GetCurrentPlaneObjects().visual);
}

TEST_F(SceneSteps, TheEndIsSeenAndHeard)
{
    Call("PlayBGM", {0, 100, 0, 100, 0});
    Call("ShowVisual", {0});
    Call("FilterScreen1", {0, 50});
    const std::uint32_t color = See(160, 90);
    Call("ClearScene", {100, 0});
    EXPECT_EQ(TakeWait(), WaitWord::Effect);
    EXPECT_EQ(See(160, 90), color);
    // The record of the picture is gone at once, while the old scene stays visible and audible for
    // its fade. That takes 60 frames here, so after 29 the tune of 8000 is near 4000 and the color
    // near half.
    EXPECT_FALSE(HasVisualCg(0));
    const int half = Run(29);
    EXPECT_NEAR(half, 4000, 400);
    EXPECT_NEAR(See(160, 90) & 255, (color & 255) / 2, 3);
    Run(31);
    EXPECT_EQ(See(160, 90), 0u);
    EXPECT_EQ(Run(1), 0);
    EXPECT_EQ(Call("GetBGM"), -1);

    Call("ShowVisual", {0});
    Call("FadeIn126", {0});
    EXPECT_EQ(See(160, 90) & 255, 80u); // the filter has gone with the old scene
}

TEST_F(SceneSteps, NothingOfTheOldSceneComesBackWithTheNextOne)
{
    g_stateMap.m_mapInt[key::WindowType] = 0;
    g_stateMap.m_mapString[key::Message] = "灯台";
    Call("ShowVisual", {0});
    Call("HidePlane", {0});
    Call("ClearScene", {0, 1});
    EXPECT_FALSE(g_stateMap.m_mapInt.contains(key::WindowType));
    EXPECT_EQ(g_stateMap.GetString(key::Message), "");
    Call("ShowVisual", {0});
    // ClearScene leaves the screen covered, so the new picture needs a fade in before it can be
    // seen.
    Call("FadeIn126", {0});
    Run(1);
    EXPECT_EQ(See(160, 90) & 255, 80u);

    // A load that shows what was hidden before it.
    Call("HidePlane", {0});
    Run(1);
    GetGameManager().ResetScene({.keepsScreen = true});
    // Written between reset and rebuild, as a load would do it: the rebuild has to follow the
    // record and not the hidden state of before.
    GetPlaneVariables(0).m_mapInt[key::Shown] = 1;
    GetGameManager().RebuildScene();
    Run(32);
    EXPECT_EQ(See(160, 90) & 255, 80u);
}
