/*
 * Checks how transitions look, how long they last and what they leave on the screen. The tables
 * wrap start functions with different parameters in one signature, so the same steps can be run
 * for many kinds. Reveals go from a colour to the scene, covers from the scene to a colour, and
 * cross fades from the old scene to the new one. The tests share the global state, so loops put
 * back the fill and the skip level between cases.
 */
#include "ScreenFixture.h"
#include "TempFolder.h"
#include "host/Paths.h"
#include "state/StateKeys.h"
#include "ui/Transitions.h"

namespace
{

constexpr std::uint32_t kRed = 0xC04020;
constexpr std::uint32_t kBlue = 0x2040C0;
constexpr std::uint32_t kBlack = 0;
constexpr std::uint32_t kWhite = 0xFFFFFF;
// The size of the fixture's screen. OnlyColor has the same 64 and 32 in its loops, so the three
// change together.
constexpr Rect kScreen{0, 0, 64, 32};

struct Case
{
    const char* name;
    void (*start)(int duration, bool isSkippable);
    std::uint32_t color = kBlack; // that it comes from or goes to
};

using Transition = ScreenFixture;

// The lambdas capture nothing and so convert to the plain function pointer in Case. An entry
// without a third value keeps the default black.
const Case kReveals[] = {
    {"fade 0", [](int d, bool s) { StartFadeType0(d, 30, 150, 50, 32, 16, s); }},
    {"fade 1", [](int d, bool s) { StartFadeType1(d, 0, 100, 100, 32, 16, s); }, kWhite},
    {"fade 4", [](int d, bool s) { StartFadeType4(d, 0, 100, 100, 32, 16, s); }, kWhite},
    {"mosaic 0", [](int d, bool s) { StartMosaicFadeType0(d, s); }},
    {"mosaic 1", [](int d, bool s) { StartMosaicFadeType1(d, s); }, kWhite},
    {"scroll 0", [](int d, bool s) { StartScrollFadeType0(d, 2, s); }},
    {"scroll 6", [](int d, bool s) { StartScrollFadeType6(d, 5, s); }, kWhite},
    {"curtain", [](int d, bool s) { StartCurtainFadeType0(d, s); }},
    {"rule without file", [](int d, bool s) { StartRuleFadeType1(d, 98, s); }, kWhite},
    {"turn 0", [](int d, bool s) { StartTurnFadeType0(d, 0, s); }},
    {"turn 2", [](int d, bool s) { StartTurnFadeType2(d, 3, s); }},
    {"wave 0", [](int d, bool s) { StartWaveFadeType0(d, 99, 99, s); }},
    {"wave 1", [](int d, bool s) { StartWaveFadeType1(d, 1, 1, s); }, kWhite},
};

const Case kCovers[] = {
    {"fade 2", [](int d, bool s) { StartFadeType2(d, 0, 100, 100, 32, 16, s); }},
    {"fade 3", [](int d, bool s) { StartFadeType3(d, 0, 300, 300, 32, 16, s); }, kWhite},
    {"fade 5", [](int d, bool s) { StartFadeType5(d, 0, 100, 100, 32, 16, s); }, kWhite},
    {"mosaic 2", [](int d, bool s) { StartMosaicFadeType2(d, s); }},
    {"scroll 3", [](int d, bool s) { StartScrollFadeType3(d, 0, s); }, kWhite},
    {"scroll 7", [](int d, bool s) { StartScrollFadeType7(d, 8, s); }, kWhite},
    {"curtain", [](int d, bool s) { StartCurtainFadeType2(d, s); }},
    {"rule without file", [](int d, bool s) { StartRuleFadeType3(d, 98, s); }, kWhite},
    {"turn 1", [](int d, bool s) { StartTurnFadeType1(d, 1, s); }},
    {"turn 3", [](int d, bool s) { StartTurnFadeType3(d, 2, s); }},
    {"wave 3", [](int d, bool s) { StartWaveFadeType3(d, 3, 3, s); }, kWhite},
};

const Case kCrossFades[] = {
    {"cross", [](int d, bool s) { StartCrossFade(d, 0, 200, 200, 32, 16, 0, 100, 100, 32, 16, s); }},
    {"mosaic", [](int d, bool s) { StartMosaicCrossFade(d, s); }},
    {"scroll 0", [](int d, bool s) { StartScrollCrossFadeType0(d, 1, 1, s); }},
    {"scroll 1", [](int d, bool s) { StartScrollCrossFadeType1(d, 7, 7, s); }},
    {"scroll over", [](int d, bool s) { StartScrollCrossFadeType0(d, 0, 3, s); }},
    {"rule without file", [](int d, bool s) { StartRuleCrossFade(d, 98, s); }},
    {"wave", [](int d, bool s) { StartWaveCrossFade(d, 2, 2, s); }},
};

// The colour that all pixels have, as near as eyes can tell; 0x1000000 when they differ.
std::uint32_t OnlyColor(CMemorySurface& screen, std::uint32_t expected)
{
    // Compares blue, green and red separately: for an expected red of C0, values from BE to C2
    // pass. The result for a mismatch is one above the largest 24-bit colour, so it can never
    // equal an expected one.
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 64; ++x)
            for (int shift = 0; shift < 24; shift += 8)
                if (std::abs(int(screen.GetPixel(x, y) >> shift & 255) - int(expected >> shift & 255)) > 2)
                    return 0x1000000;
    return expected;
}

} // namespace

TEST_F(Transition, RunsFromOnePictureToTheOther)
{
    CBox* place = AddBox(Layer::Scene, 1, kRed, kScreen);
    // Swaps the red scene for a blue one after the transition has started. A cross fade must still
    // show red in its first frame, although only the blue box is left.
    const auto change = [&] {
        place->Release();
        place = AddBox(Layer::Scene, 1, kBlue, kScreen);
    };
    const auto run = [&](const Case& entry, std::uint32_t from, std::uint32_t to) {
        SCOPED_TRACE(entry.name);
        entry.start(1000, false);
        change();
        See(0, 0);
        EXPECT_EQ(OnlyColor(m_screen, from), from);
        // A length of 1000 makes 600 frames. The one in the middle is drawn without a check of its
        // colours; after 599 the transition must still be active and all but done, and the next
        // frame ends it.
        RunFrames(300);
        See(0, 0);
        RunFrames(299);
        ASSERT_TRUE(g_activeTransition);
        See(0, 0);
        EXPECT_EQ(OnlyColor(m_screen, to), to);
        RunFrame();
        EXPECT_FALSE(g_activeTransition);
        EXPECT_EQ(See(1, 1), to);
        // Puts the red scene back for the next case. The fill has to be cleared by hand, because a
        // finished cover leaves it on.
        place->Release();
        place = AddBox(Layer::Scene, 1, kRed, kScreen);
        g_fillDraw = {};
        See(0, 0);
    };
    for (const Case& entry : kReveals)
        run(entry, entry.color, kBlue);
    for (const Case& entry : kCovers)
        run(entry, kBlue, entry.color);
    for (const Case& entry : kCrossFades)
        run(entry, kRed, kBlue);
}

TEST_F(Transition, CoverLeavesTheScreenCoveredHoweverItEnds)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    for (const Case& entry : kCovers)
    {
        SCOPED_TRACE(entry.name);
        g_fillDraw = {};
        entry.start(100, false);
        // Released after 20 of its 60 frames, a cover must still leave its full colour behind.
        RunFrames(20);
        g_activeTransition->Release();
        EXPECT_FALSE(g_activeTransition);
        EXPECT_EQ(See(9, 9), entry.color);

        // Without clearing the fill, the colour left by the run before would satisfy the check
        // below.
        g_fillDraw = {};
        // With no length the transition is over before the start function returns.
        entry.start(0, false);
        EXPECT_FALSE(g_activeTransition);
        EXPECT_EQ(See(9, 9), entry.color);

        g_fillDraw = {};
        // Forced skipping ends only what may be skipped: the first start stays active, the second
        // leaves no active transition.
        g_nSkipLevel = SkipLevel::Forced;
        entry.start(100, false);
        EXPECT_TRUE(g_activeTransition);
        entry.start(100, true);
        EXPECT_FALSE(g_activeTransition);
        g_nSkipLevel = SkipLevel::None;
    }
}

TEST_F(Transition, CrossFadeLeavesTheFillForTheScene)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    for (const Case& entry : kCrossFades)
    {
        SCOPED_TRACE(entry.name);
        // The old picture includes the white fill. The start switches the fill off, yet white is
        // still seen because it belongs to the picture being faded out; after the release the red
        // scene appears.
        g_fillDraw = {true, kWhite};
        entry.start(100, false);
        EXPECT_FALSE(g_fillDraw.isOn);
        EXPECT_EQ(See(9, 9), kWhite);
        g_activeTransition->Release();
        EXPECT_EQ(See(9, 9), kRed);
    }
    // The story keeps the screen covered.
    g_stateMap.m_mapInt[key::FillDrawn] = 1;
    g_fillDraw = {true, kWhite};
    kCrossFades[0].start(100, false);
    EXPECT_TRUE(g_fillDraw.isOn);
}

TEST_F(Transition, TakesAsLongAsThePlayerLikes)
{
    AddBox(Layer::Scene, 1, kRed, kScreen);
    const auto countFrames = [&] {
        StartCurtainFadeType0(100, false);
        int frames = 0;
        for (; g_activeTransition; ++frames)
            RunFrame();
        // No Flush comes between the start and the first RunFrame here, and the loop then needs
        // one frame more than the length, 61 for 60. That one is taken off.
        return frames - 1;
    };
    EXPECT_EQ(countFrames(), 60);
    // This setting halves the time, from 60 frames to 30. EffectSpeedFixed below makes the
    // transition ignore it.
    g_settings.effectSpeed = 24;
    EXPECT_EQ(countFrames(), 30);
    g_stateMap.m_mapInt[key::EffectSpeedFixed] = 1;
    EXPECT_EQ(countFrames(), 60);
}

TEST_F(Transition, BrightPartsOfTheRuleChangeFirst)
{
    // The file has 8 bytes of header, with the width at byte 0 and the height at byte 4, then one
    // byte for each pixel. The left half is 255, the right half 0.
    std::vector<std::uint8_t> rule(8 + kWidth * kHeight, 0);
    rule[0] = kWidth;
    rule[4] = kHeight;
    for (int y = 0; y < kHeight; ++y)
        std::fill_n(rule.begin() + 8 + y * kWidth, kWidth / 2, 255);
    const TempFolder folder;
    folder.Write("Rule03.fil", std::string(rule.begin(), rule.end()));
    g_contentPack->OpenFolder(host::FromDiskPath(folder / ""));

    AddBox(Layer::Scene, 1, kRed, kScreen);
    // The parameter hides the vector of the same name. Number 2 reads Rule03.fil, so the file
    // names count from one.
    const auto look = [&](int rule) { // at the left and right side, before the middle of the way
        StartRuleFadeType0(100, rule, false);
        RunFrames(26);
        See(0, 0);
        return std::pair(Pixel(5, 5), Pixel(60, 5));
    };
    const auto [left, right] = look(2);
    // The red byte decides this comparison: above 90 of the final C0 means that the left side is
    // at least three quarters there, while the right has not begun.
    EXPECT_GT(left, 0x900000u);
    EXPECT_EQ(right, kBlack);
    for (const int option : {0x10000, 0x40000})
    {
        // Either option swaps the sides, so the left pixel is now the late one and the right must
        // equal what the left was before.
        const auto [late, early] = look(2 | option);
        EXPECT_EQ(late, kBlack) << option;
        EXPECT_EQ(early, left) << option;
    }

    g_activeTransition->Release();
    StartRuleFadeType3(100, 2, false);
    RunFrames(26);
    // This cover goes to white, so the left side is nearly white while the right still shows the
    // scene.
    EXPECT_GT(See(5, 5), 0xF00000u);
    EXPECT_EQ(Pixel(60, 5), kRed);
}
