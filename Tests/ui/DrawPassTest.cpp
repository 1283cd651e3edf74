/*
 * Draws small scenes of coloured boxes and reads single pixels back, to fix the order, the
 * movement and the screen effects of a draw pass. See draws a new picture before it answers, so
 * each call also moves an afterimage on and counts in m_draws. Boxes differ in layer, priority and
 * plane, and effects set through GetScreenEffects act on the scene but leave the message and
 * interface layers as they are.
 */
#include "ScreenFixture.h"
#include "ui/ObjectSlots.h"
#include "ui/ScreenEffectTracks.h"

namespace
{

constexpr std::uint32_t kRed = 0xFF0000;
constexpr std::uint32_t kGreen = 0x00FF00;
constexpr std::uint32_t kBlue = 0x0000FF;
constexpr std::uint32_t kWhite = 0xFFFFFF;
constexpr Rect kScreen{0, 0, 64, 32};

using DrawPass = ScreenFixture;

// Takes a picture of the scene while it is drawn itself.
class CCamera : public CObject
{
public:
    void Draw(CSurface& target, int x, int y) override
    {
        // This enters the manager's Draw a second time from within it. The inner pass must not
        // come back to this camera, or the recursion would have no end.
        g_objectManager->Draw(m_photo, CObjectManager::Picture::Finished);
        m_photo.BltAll(target, x + 32, y);
    }

private:
    CMemorySurface m_photo{64, 32};
};

} // namespace

TEST_F(DrawPass, HigherPriorityLiesOnTopAndOfEqualOnesTheNewer)
{
    CBox* const first = AddBox(Layer::Scene, 10, kRed, kScreen);
    AddBox(Layer::Battle, 10, kGreen, {0, 0, 32, 32});
    AddBox(Layer::SceneFront, 9, kBlue, kScreen);
    EXPECT_EQ(See(5, 5), kGreen);
    EXPECT_EQ(Pixel(40, 5), kRed);
    // The priority is changed after registration, so the order has to be found anew for the next
    // picture.
    first->m_nPriority = 11;
    EXPECT_EQ(See(5, 5), kRed);
}

TEST_F(DrawPass, TextLiesOnItsBalloonOverTheSceneAndOverTheFill)
{
    AddBox(Layer::Message, 101, kWhite, {4, 4, 8, 8});
    AddBox(Layer::Ui, 100, kBlue, {0, 0, 16, 16});
    // Even a priority of 200000 does not lift a scene object over the interface with its 100: here
    // the layer decides before the priority.
    AddBox(Layer::Scene, 200000, kRed, kScreen);
    for (const bool isFilled : {false, true})
    {
        g_fillDraw = {isFilled, kGreen};
        EXPECT_EQ(See(5, 5), kWhite);
        EXPECT_EQ(Pixel(1, 1), kBlue);
        EXPECT_EQ(Pixel(40, 5), isFilled ? kGreen : kRed);
    }
}

TEST_F(DrawPass, ScenePicturesMoveWithTheirPlane)
{
    CBox* const box = AddBox(Layer::Scene, 10, kRed, {10, 10, 12, 12});
    CBox* const slow = AddBox(Layer::Scene, 10, kGreen, {30, 10, 32, 12});
    // The rate is in percent: a scroll of 8 moves this box by 4 to the left, while the vertical -4
    // counts in full and moves it down. It ignores the plane's position of 20, because it does not
    // follow the plane.
    slow->m_scrollRate = {50, 100};
    slow->m_bFollowsPlane = false;
    CBox* const window = AddBox(Layer::Ui, 10, kBlue, {50, 10, 52, 12});
    box->AddChild(window); // children stay where they are

    GetScreenEffects().SetPlaneScroll(0, 8, -4);
    GetScreenEffects().SetPlanePosition(0, 20, 0);
    EXPECT_EQ(See(10 - 8 + 20, 14), kRed);
    EXPECT_EQ(Pixel(30 - 4, 14), kGreen);
    EXPECT_EQ(Pixel(50, 10), kBlue);
    box->m_planeOffset = {1, 1};
    // Scroll and plane offset are subtracted, the position is added: 20 - 8 - 1 = 11 and 0 + 4 - 1
    // = 3.
    EXPECT_EQ(g_objectManager->GetDrawOrigin(*box), (Point{11, 3}));
    EXPECT_EQ(g_objectManager->GetDrawOrigin(*window), (Point{0, 0}));
}

TEST_F(DrawPass, PlanesLieBehindEachOtherAndCanBeHidden)
{
    AddBox(Layer::Scene, 200, kRed, kScreen);
    CBox* const upper = AddBox(Layer::Scene, 100, kGreen, kScreen);
    CBox* const label = AddBox(Layer::Ui, 100, kBlue, {0, 0, 4, 4});
    upper->m_nPlane = label->m_nPlane = 3;
    EXPECT_EQ(See(20, 20), kRed); // without the plane it is an object of plane 0
    g_objectManager->CreatePlane(3);
    EXPECT_EQ(See(20, 20), kGreen);

    // Hiding takes only the scene objects of the plane out of the picture. The label with the same
    // plane number stays, and the hidden box is still updated.
    g_objectManager->HidePlane(3, false);
    EXPECT_TRUE(g_objectManager->IsPlaneShown(3));
    EXPECT_EQ(See(20, 20), kRed);
    EXPECT_EQ(Pixel(1, 1), kBlue);
    RunFrame();
    EXPECT_EQ(upper->m_updates, 1);

    g_objectManager->DeletePlane(3);
    g_objectManager->ShowPlane(3, false); // the last order counts
    EXPECT_EQ(See(20, 20), kGreen);
    // Afterwards plane 3 is gone but plane 0 is still shown. The green box counts as plane 0
    // again, where red has the higher priority.
    g_objectManager->DeletePlane(0);
    EXPECT_EQ(See(20, 20), kRed);
    EXPECT_TRUE(g_objectManager->IsPlaneShown(0));
    EXPECT_FALSE(g_objectManager->HasPlane(3));
}

TEST_F(DrawPass, WhatAPictureCoversIsNotDrawn)
{
    CBox* const hidden = AddBox(Layer::Scene, 1, kRed, kScreen);
    CBox* const cover = AddBox(Layer::Scene, 2, kGreen, kScreen);
    CBox* const front = AddBox(Layer::Scene, 3, kBlue, {0, 0, 4, 4});
    See(0, 0);
    EXPECT_EQ(hidden->m_draws, 0);
    EXPECT_EQ(front->m_draws, 1);

    // The cover saves the drawing of what is below only while it is opaque, unclipped and fills
    // the screen. At a zoom of 200 it would be just 64 * 200 / 256 = 50 pixels wide.
    cover->m_nDrawMode = DrawMode::Alpha;
    See(0, 0);
    EXPECT_EQ(hidden->m_draws, 1);
    cover->m_nDrawMode = 0;
    SetZoomX(200);
    See(0, 0);
    EXPECT_EQ(hidden->m_draws, 2);
    SetZoomX(256);
    cover->m_clip = {0, 0, 10, 10};
    EXPECT_EQ(See(20, 20), kRed);
    EXPECT_EQ(Pixel(9, 9), kGreen);
}

TEST_F(DrawPass, ZoomedOutSceneShowsWhatLiesBesideTheScreen)
{
    AddBox(Layer::Scene, 1, kRed, {-32, -16, 96, 48});
    AddBox(Layer::Scene, 2, kGreen, {-32, -16, -28, -12});
    AddBox(Layer::Scene, 2, kBlue, {92, 44, 96, 48});
    // 256 is full size, so 128 halves the scene around (32, 16). Pixel 0 shows column 32 - 32 * 2
    // = -32 and pixel 63 shows 32 + 31 * 2 = 94, both outside of the unzoomed screen.
    GetScreenEffects().SetScreenZoom(0, 128, 128, 32, 16);
    EXPECT_EQ(See(0, 0), kGreen);
    EXPECT_EQ(Pixel(63, 31), kBlue);
    for (const Point corner : {Point{0, 31}, Point{63, 0}, Point{32, 16}})
        EXPECT_EQ(Pixel(corner.x, corner.y), kRed);

    GetScreenEffects().SetScreenZoom(0, 512, 512, 0, 0);
    AddBox(Layer::Scene, 3, kWhite, {31, 15, 32, 16});
    EXPECT_EQ(See(62, 30), kWhite);
    EXPECT_EQ(Pixel(61, 30), kRed);
}

TEST_F(DrawPass, SceneCanBeTakenWhileTheFrameIsDrawn)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    AddBox(Layer::Ui, 1, kGreen, {0, 0, 8, 8});
    RegisterObject(std::make_unique<CCamera>())->m_nPriority = 2;
    GetScreenEffects().SetScreenFilter(0, FilterType::Dark, 128, 0, 0);
    const std::uint32_t darkRed = See(10, 10);
    EXPECT_NE(darkRed, kRed);
    EXPECT_EQ(Pixel(1, 1), kGreen);
    // Pixel (1, 1) of the photo lands here. It has the filter once, and the green box of the
    // interface is not in it.
    EXPECT_EQ(Pixel(33, 1), darkRed);

    // For a picture that becomes part of the scene the filter would count twice.
    CMemorySurface plain(kWidth, kHeight);
    g_objectManager->Draw(plain, CObjectManager::Picture::Plain);
    EXPECT_EQ(plain.GetPixel(1, 1) & 0xFFFFFF, kRed);
}

TEST_F(DrawPass, SnapshotStandsInForTheScene)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    CBox* const snap = AddBox(Layer::Snapshot, 0, kGreen, kScreen);
    EXPECT_EQ(See(5, 5), kRed);
    g_snap = snap;
    GetScreenEffects().SetScreenFilter(0, FilterType::Dark, 0, 0, 0);
    GetScreenEffects().SetPlaneScroll(0, 30, 30);
    g_objectManager->HidePlane(0, true);
    EXPECT_EQ(See(5, 5), kGreen);
    snap->Release();
    g_objectManager->ShowPlane(0, true);
    // With the snapshot released the effects count again, and Dark at 0 leaves the scene black.
    EXPECT_EQ(See(5, 5), 0u);
}

TEST_F(DrawPass, AfterimageFadesTheLastPictureOut)
{
    CBox* const box = AddBox(Layer::Scene, 1, kWhite, {0, 0, 8, 8});
    EXPECT_EQ(GetScreenEffects().SetScreenAfterimage(0, 3, 0, 400, 0), 64);
    See(0, 0);
    box->SetX(40);
    EXPECT_EQ(See(2, 2), 0u); // the trail moves on by 4 pixels a frame
    const std::uint32_t first = Pixel(5, 2);
    EXPECT_GT(first, 0x808080u);
    // The trail covers columns 4 to 11 in the second picture and 8 to 15 in the third, where it
    // has faded once more.
    EXPECT_LT(See(9, 2), first);

    SetBattleAfterimageLevel(0); // none
    GetScreenEffects().SetScreenAfterimage(0, 0, 0, 0, 0);
    See(0, 0);
    EXPECT_EQ(See(13, 2), 0u);
}

TEST_F(DrawPass, ShakenSceneLeavesNoGap)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    CBox* const still = AddBox(Layer::Scene, 2, kBlue, {30, 0, 32, 32});
    still->m_bShakes = false;
    AddBox(Layer::Message, 3, kGreen, {50, 0, 52, 4});
    GetScreenEffects().SetScreenShake(0, ShakeType::Right | ShakeType::Scene, 6, 2);
    RunFrames(2);
    EXPECT_EQ(g_screenEffectTracks.shake.GetOffset().x, 6);
    // A scene moved by 6 pixels would leave six columns bare at one side, so both edges are
    // probed.
    for (const int x : {0, 5, 6, 63})
        EXPECT_EQ(See(x, 10), kRed) << x;
    EXPECT_EQ(Pixel(30, 10), kBlue);
    EXPECT_EQ(Pixel(50, 1), kGreen);
}

TEST_F(DrawPass, MosaicMixesWhatLiesInABlock)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    AddBox(Layer::Scene, 2, kBlue, {28, 0, 64, 32});
    GetScreenEffects().SetScreenMosaic(0, 8);
    // The block from 24 to 31 holds four red and four blue columns, so both colours come out at
    // about half of 255.
    const std::uint32_t mixed = See(24, 0);
    EXPECT_NEAR(mixed >> 16, 128, 4);
    EXPECT_NEAR(mixed & 255, 128, 4);
    for (int x = 24; x < 32; ++x)
        EXPECT_EQ(Pixel(x, 31), mixed) << x;
    EXPECT_EQ(Pixel(23, 9), kRed);
    EXPECT_EQ(Pixel(32, 9), kBlue);
}
