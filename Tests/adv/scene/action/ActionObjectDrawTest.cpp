/*
 * Checks where and how strongly an action object appears on the screen, and where it can be hit.
 * Most tests place a red field, change one property, and compare the bounds that FindRed reports
 * or the red share of single pixels. FindRed also draws the scene, so it has to come before a look
 * at m_screen. Zoom, fade and blink count 256 as the whole.
 */
#include "adv/scene/action/ActionScene.h"

#include "engine/graphics/DrawMode.h"

#include <climits>

namespace
{

using ActionObjectDraw = ActionScene;

} // namespace

TEST_F(ActionObjectDraw, ZoomsAboutItsCenter)
{
    CActionObject& field = AddField(20, 10, 10, 10);
    EXPECT_EQ(FindRed(), Rect(20, 10, 30, 20));
    // 512 doubles the width of 10 about the center at 25, giving 15 to 35. With the center at 0
    // the left edge stays at 20 instead.
    field.Zoom(0, 0, 512, 256);
    EXPECT_EQ(FindRed(), Rect(15, 10, 35, 20));
    field.SetCenterX(0);
    EXPECT_EQ(FindRed(), Rect(20, 10, 40, 20));
    // The cycle starts at 128, so 512 * 128 / 256 = 256 brings back the plain width of 10.
    field.ZoomCycleX(4, 128, 256);
    EXPECT_EQ(FindRed(), Rect(20, 10, 30, 20)) << "a cycle multiplies";
    field.ZoomCycleX(0, 0, 0);
    // 0x4000 is a quarter turn, which swaps the 20 x 10 sides. Rotated edges may round by a pixel.
    field.Rotate(0, 0, 0x4000);
    field.SetRotationCenterX(CActionObject::kMiddle);
    EXPECT_NEAR(FindRed().Width(), 10, 1);
    EXPECT_NEAR(FindRed().Height(), 20, 1);
}

TEST_F(ActionObjectDraw, IsSeenFromAViewpoint)
{
    g_screenEffectTracks.viewCenterX.SetValue(0);
    g_screenEffectTracks.viewCenterY.SetValue(0);
    CActionObject& field = AddField(20, 10, 10, 10);
    field.ViewZoom(0, 0, 512);
    EXPECT_EQ(FindRed(), Rect(10, 5, 15, 10)) << "half as large, and half as far from the viewpoint";
    g_screenEffectTracks.viewZoom.SetValue(512);
    EXPECT_EQ(FindRed(), Rect(20, 10, 30, 20));
    field.Release();
    // The view zoom is still 512 here, yet an object in front of the scene keeps its size and
    // place.
    AddField(20, 10, 10, 10, ActionAttribute::SceneFront);
    EXPECT_EQ(FindRed(), Rect(20, 10, 30, 20));
}

TEST_F(ActionObjectDraw, IsRepeatedOverTheScreen)
{
    // Halved about its center, the red part covers 15 to 25 and returns every 20 pixels. The
    // samples at 2, 7, 12 and 17 therefore read "#..#".
    CActionObject& field = AddField(10, 5, 20, 4);
    field.Zoom(0, 0, 128, 256); // 10 red pixels, 10 that are free
    field.m_bTileX = true;
    FindRed();
    std::string row;
    for (int x = 0; x < kWidth; x += 5)
        row += m_screen.GetPixel(x + 2, 6) == kRed ? '#' : '.';
    EXPECT_EQ(row, "#..##..##..##");
}

TEST_F(ActionObjectDraw, KeepsABlurredPictureInItsPlace)
{
    CActionObject& plain = AddField(20, 20, 8, 8);
    const Rect rect = plain.GetDestRect(0, 0, false);
    plain.Release();
    // The blur needs a margin of 2 pixels at the sides and 1 above and below, so the rectangle
    // grows without shifting the center. Doubling then doubles the margin too: 12 x 10 becomes 24
    // x 20 about (24, 24).
    CActionObject& blurred = AddField(20, 20, 8, 8, 0, {FilterKind::Blur, 2, 1});
    EXPECT_EQ(blurred.GetDestRect(0, 0, false), Rect(rect.left - 2, rect.top - 1, rect.right + 2, rect.bottom + 1));
    FindRed();
    EXPECT_EQ(m_screen.GetPixel(24, 24), kRed);
    blurred.Zoom(0, 0, 512, 512);
    EXPECT_EQ(blurred.GetDestRect(0, 0, false), Rect(12, 14, 36, 34)) << "the edge grows with it";
}

TEST_F(ActionObjectDraw, DefocusesWithCopiesBesideIt)
{
    CActionObject& field = AddField(20, 20, 4, 4);
    field.Pinboke(0, 0, 3, 128, 8, 2); // horizontal
    FindRed();
    const auto red = [&](int x) { return m_screen.GetPixel(x, 21) >> 16 & 0xFF; };
    EXPECT_EQ(red(21), 255u);
    // A distance of 8 in 2 copies puts them 4 and 8 pixels away. Each has 128 / 256 of the
    // strength before it: 255, 128, 64.
    EXPECT_NEAR(red(25), 128, 1);
    EXPECT_NEAR(red(29), 64, 1);
    EXPECT_EQ(red(33), 0u);
    field.Pinboke(0, 0, -1, 128, 8, 2);
    EXPECT_EQ(FindRed(), Rect(20, 20, 24, 24)) << "there is no such type";
    field.Pinboke(0, 0, 3, 128, 8, INT_MAX);
    FindRed();
    EXPECT_GT(red(21), 250u) << "scripts can ask for any number";
}

TEST_F(ActionObjectDraw, IsNotSeenAtTheEndOfAllNumbers)
{
    // The left edge lands on 42 - INT_MAX, only 43 above the lowest int. Arithmetic that wraps
    // around could bring the field back into view.
    AddField(20, 20, 4, 4).m_planeOffset.x = 22 - INT_MAX;
    EXPECT_TRUE(FindRed().IsEmpty());
}

TEST_F(ActionObjectDraw, ShowsAPart)
{
    CActionObject& field = AddField(20, 20, 10, 10);
    field.Clip(4, 0, 20, 20, 22, 30, false);
    // The right edge goes from 30 to 22 in 4 frames, 2 pixels each, so it is at 26 halfway.
    RunFrames(2);
    EXPECT_EQ(FindRed(), Rect(20, 20, 26, 30)) << "it closes from the whole picture";
    RunFrames(2);
    EXPECT_EQ(FindRed(), Rect(20, 20, 22, 30));
}

TEST_F(ActionObjectDraw, FadesAndBlinks)
{
    CActionObject& field = AddField(20, 20, 10, 10);
    EXPECT_EQ(FindRed().Width(), 10) << "opaque as long as nothing was said";
    const auto red = [&] {
        FindRed();
        return m_screen.GetPixel(21, 21) >> 16 & 0xFF;
    };
    field.Fade(0, 0, DrawMode::Alpha, 128);
    EXPECT_NEAR(red(), 128, 1);
    // Blink multiplies the fade: it sets in at half strength, 128 * 128 / 256 = 64, and a frame
    // later is at its peak of 256, which leaves the 128 of the fade.
    field.Blink(4, 0, 256, 1);
    EXPECT_NEAR(red(), 64, 1);
    RunFrames(1);
    EXPECT_NEAR(red(), 128, 1);
    field.Blink(0, 0, 0, 0);
    EXPECT_NEAR(red(), 128, 1);
    field.Hide();
    EXPECT_EQ(red(), 0u);
}

TEST_F(ActionObjectDraw, IsHitWhereItIsSeen)
{
    // Doubling about the center at 22 gives 18 to 26, and the scroll of 5 moves that to 13 to 21.
    // The solid half ends at 17, or begins there when mirrored.
    g_screenEffectTracks.planes[0].scrollX.SetValue(5);
    // Left half solid, right half transparent.
    CActionObject& picture = Add(PicturePixels{{kRed, kRed, 0, 0}, 4, 1}, 20, 20, 0);
    picture.Zoom(0, 0, 512, 512);
    struct Row
    {
        int x;
        bool hitsRect;
        bool hitsPixel;
        bool hitsMirrored;
    };
    // Drawn from 13 to 21.
    const Row rows[] = {{12, false, false, false}, {13, true, true, false}, {16, true, true, false},
                        {17, true, false, true},   {20, true, false, true}, {21, false, false, false}};
    for (const Row& row : rows)
    {
        picture.m_bHitsDrawnPixels = false;
        EXPECT_EQ(picture.HitTestPixel(row.x, 20), row.hitsRect) << row.x;
        picture.m_bHitsDrawnPixels = true;
        EXPECT_EQ(picture.HitTestPixel(row.x, 20), row.hitsPixel) << row.x;
        picture.m_nMirror = DrawMode::MirrorX;
        EXPECT_EQ(picture.HitTestPixel(row.x, 20), row.hitsMirrored) << row.x;
        picture.m_nMirror = 0;
    }
}
