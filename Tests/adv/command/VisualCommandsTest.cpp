/*
 * Shows visuals from a small made-up table and checks single pixels of the drawn screen. The
 * constructor fills the table and paints pictures whose colours tell which column is seen, so that
 * offsets, mirroring and zoom can be worked out from one value. See draws and reads a pixel, Run
 * lets animations go on, and the state map and GetLive tell what is recorded and what really
 * exists.
 */
#include "adv/command/CommandFixture.h"
#include "adv/scene/Scene.h"
#include "adv/scene/Visual.h"

namespace
{

class VisualCommands : public CommandFixture
{
protected:
    enum
    {
        // The names are the row numbers of the table below and must keep its order.
        Red,
        Wide,
        Missing
    };

    VisualCommands()
    {
        // Tone, offset, scroll rates, zoom rate; main picture, overlay and its place; size.
        LoadRows(g_gameTables.visuals, "255\t255\t255\t0\t0\t100\t100\t100\tRed.png\t\t0\t0\t320\t180\n"
                                       "255\t255\t255\t10\t0\t100\t100\t100\tWide.png\tSpot.png\t20\t30\t-1\t-1\n"
                                       "255\t255\t255\t0\t0\t100\t100\t100\tMissing.png\t\t0\t0\t320\t180\n");
        g_persistentTables.cgFlags.Resize(3);
        for (auto& number : {&g_systemData.visual.scroll, &g_systemData.visual.zoom, &g_systemData.visual.zoomCenter,
                             &g_systemData.visual.viewCenter})
            *number = {99999, 99999};
        g_systemData.visual.viewZoom = g_systemData.visual.rotation = 99999;
        g_systemData.visual.turnX = g_systemData.visual.turnY = 99999;

        AddPicture("Red.png", 320, 180, [](int, int) { return 0xFFC80000; });
        // Blue tells the column: 2 pixels a step.
        AddPicture("Wide.png", 400, 180, [](int x, int) { return 0xFF000000 | x / 2; });
        // Green on the left half, transparent on the right.
        AddPicture("Spot.png", 8, 8, [](int x, int) { return x < 4 ? 0xFF00FF00 : 0; });
    }

    static CVisual* GetLive() { return GetCurrentPlaneObjects().visual.Get(); }
};

} // namespace

TEST_F(VisualCommands, ShowPicturesWithWhatLiesOverThem)
{
    Call("ShowVisual", {Wide});
    // With the offset of 10, x = 0 shows column 10, and 10 / 2 = 5. The overlay at column 20
    // therefore begins at x = 10, and x = 15 shows column 25, which gives 12.
    EXPECT_EQ(See(0, 0), 5u); // the row begins 10 pixels further in
    EXPECT_EQ(See(309, 0), 159u);
    EXPECT_EQ(See(10, 30), 0x00FF00u);
    EXPECT_EQ(See(15, 30), 12u); // the spot is transparent there
    EXPECT_EQ(g_persistentTables.cgFlags.Get(Wide), 1);

    Call("ShowVisual", {Wide, FilterKind::MirrorX});
    // On a screen 320 wide, x = 0 now shows what was at 319: column 329, so 164. The overlay is
    // mirrored with the picture.
    EXPECT_EQ(See(0, 0), 164u);
    EXPECT_EQ(See(309, 30), 0x00FF00u);
    EXPECT_EQ(See(305, 30), 12u);
    Call("ShowVisual", {Red, FilterKind::Dark, 50});
    // The red of 0xC8 is 200, and darkened by 50 percent it is 100.
    EXPECT_NEAR(See(0, 0) >> 16, 100, 2);
    Call("ShowVisual", {Red, FilterKind::Blur, 8, 8});
    EXPECT_EQ(See(0, 0), 0xC80000u); // to the very edge

    // One has a row but no picture file, the other not even a row. Nothing is shown, yet the
    // number is still recorded.
    for (const int visual : {int{Missing}, 99})
    {
        Call("ShowVisual", {visual});
        EXPECT_FALSE(GetLive());
        EXPECT_EQ(See(0, 0), 0u);
        EXPECT_EQ(Call("GetVisual"), visual);
    }
}

TEST_F(VisualCommands, KeepTheScreenAsItIs)
{
    Call("ShowVisual", {Red});
    See(0, 0);
    Call("ShowVisual", {-1});
    EXPECT_EQ(See(0, 0), 0xC80000u);
    g_fillDraw = {true, 0x0000FF};
    // The blue fill becomes the picture that is kept, so it can be switched off without a visible
    // change.
    Call("ShowVisual", {-1});
    EXPECT_FALSE(g_fillDraw.isOn);
    EXPECT_EQ(See(0, 0), 0x0000FFu);
}

TEST_F(VisualCommands, ChangeWhatIsThereAndWaitForIt)
{
    Call("ZoomVisual", {50, 200, 200, CActionObject::kMiddle, 0, 1}); // no visual, no wait
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    // 256 stands for 100 percent, so 200 percent is 512, recorded even without a visual.
    EXPECT_EQ(GetPlaneVisualMap().GetInt(key::ZoomX), 512);

    Call("ShowVisual", {Wide});
    See(0, 0);
    Call("ZoomVisual", {50, 200, 200, 10, 0, 1});
    EXPECT_EQ(TakeWait(), WaitWord::Visual);
    int frames = 0;
    for (; !HasVisualWaitEnded(); ++frames)
        Run(1);
    EXPECT_EQ(frames, 30);
    EXPECT_EQ(See(0, 0), 5u); // the centre stays
    // Column 10 stays at x = 0. At double size x = 200 is 100 columns further, column 110, which
    // gives 55.
    EXPECT_EQ(See(200, 0), 55u);

    Call("ShowVisual", {Red});
    Call("FlashVisual", {0, 50, 0});
    EXPECT_NEAR(See(0, 0) & 255, 128, 2);
    Call("FadeVisual", {50, 0, 1}); // from the plain picture, not from the flash
    // One of 30 frames has passed, so 200 has lost about a thirtieth. From the flash it would have
    // started near 228.
    EXPECT_NEAR(See(0, 0) >> 16, 194, 4);
    Run(30);
    EXPECT_EQ(See(0, 0), 0u);
    EXPECT_TRUE(HasVisualWaitEnded());
}

TEST_F(VisualCommands, AnswerWhileTheStateIsReplayed)
{
    g_bStateReplay = true;
    Call("ShowVisual", {Red});
    EXPECT_EQ(Call("GetVisualWidth"), 320);
    EXPECT_FALSE(GetLive());
    Call("ShowVisual", {Wide}); // the table does not know its size
    EXPECT_EQ(Call("GetVisualWidth"), 400);
    EXPECT_FALSE(GetLive());
    Call("DelVisual");
    EXPECT_EQ(Call("GetVisualWidth"), 0);
    // Red is row 0 and was shown above, but a replay does not mark it.
    EXPECT_FALSE(HasVisualCg(0));
}

TEST_F(VisualCommands, KnowWhetherTheyCoverTheScreen)
{
    Call("ShowVisual", {Wide});
    EXPECT_TRUE(GetLive()->CoversScreen({0, 0}));
    // 400 - 320 leaves 80 columns to spare; at -81 the right edge is bare. The heights are equal,
    // so even one pixel down uncovers a row.
    EXPECT_TRUE(GetLive()->CoversScreen({-80, 0}));
    EXPECT_FALSE(GetLive()->CoversScreen({-81, 0}));
    EXPECT_FALSE(GetLive()->CoversScreen({0, 1}));
    Call("ZoomVisual", {0, 50, 50, 0, 0});
    EXPECT_FALSE(GetLive()->CoversScreen({0, 0}));
}

TEST_F(VisualCommands, SaveSlotsShowASmallPicture)
{
    // Found by the name of the overlay, Spot, and not by that of Wide. Its 4 by 2 pixels are
    // stretched over the whole screen.
    AddPicture("T_Spot.bmp", 4, 2, [](int x, int) { return x < 2 ? 0xFF102030 : 0xFF405060; });
    Call("ShowVisual", {Wide});
    Run(1);
    GetLive()->SetThumbnailMode(true);
    EXPECT_EQ(See(5, 5), 0x102030u);
    EXPECT_EQ(See(300, 170), 0x405060u);
    Call("ShowVisual", {Red}); // has none
    GetLive()->SetThumbnailMode(true);
    EXPECT_EQ(See(5, 5), 0u);
}
