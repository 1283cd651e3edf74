/*
 * Puts dolls on a white stage, lets frames pass and reads pixels back to see body, eyes and mouth.
 * The patch on a doll holds 4 times the eyes plus the mouth in its blue part, which GetEyes and
 * GetMouth take apart again. CountRuns turns such a value, sampled frame by frame, into runs whose
 * lengths can be compared with the timing in g_systemData.
 */
#include "adv/scene/stand/StandFixture.h"

#include "state/BattleScene.h"

#include <set>

namespace
{

using testing::ElementsAre;
using Stand = StandFixture;

// Each value with the number of frames that it lasts.
std::vector<std::pair<int, int>> CountRuns(int frames, const std::function<int()>& next)
{
    // The values 0, 0, 1 become {0, 2}, {1, 1}. The first and the last run may be cut off by the
    // edges of the sampling.
    std::vector<std::pair<int, int>> runs;
    for (; frames > 0; --frames)
    {
        const int value = next();
        if (runs.empty() || runs.back().first != value)
            runs.emplace_back(value, 0);
        ++runs.back().second;
    }
    return runs;
}

} // namespace

TEST_F(Stand, IsComposedFromItsChipsAsItsFilterSays)
{
    const struct
    {
        int filter;
        Point patch; // on the screen
    } cases[] = {{0, {65, 85}}, {FilterKind::MirrorX, {94, 85}}, {FilterKind::MirrorY, {65, 94}}};
    for (const auto& [filter, patch] : cases)
    {
        Call("DelStandNow", {Left});
        Put(Left, Other, filter);
        // This character keeps her eyes in frame 2 and her mouth at 0, so the blue part is 2 * 4 +
        // 0 = 8.
        EXPECT_EQ(See(patch.x, patch.y), 0xFF00u + 2 * kMouths) << filter;
        EXPECT_EQ(See(80, 170), filter == FilterKind::MirrorY ? 0xFFFFFF : kBodies[0]) << "it hangs from the top";
    }

    Put(Right, Normal, FilterKind::Blur, 6, 3);
    const CStand& blurred = *FindStand(Right);
    // The blur needs a margin on both sides: 40 + 2 * 6 = 52 and 100 + 2 * 3 = 106. The offset
    // moves out by the same 6 and 3.
    EXPECT_EQ((Point{blurred.m_nWidth, blurred.m_nHeight}), (Point{52, 106}));
    EXPECT_EQ(blurred.m_drawOffset, (Point{-26, -103}));
    EXPECT_EQ(blurred.m_zoomCenter, (Point{26, 106 - 180 + 130}));
    // The body begins at x = 220, so two pixels outside it only the blur can leave a colour.
    EXPECT_THAT(See(218, 150), testing::AllOf(testing::Ne(0xFFFFFF), testing::Ne(kBodies[0])));
}

TEST_F(Stand, TakesTheToneOrTheFilterOfItsVisualUnlessItHasOne)
{
    // Red 200 under a tone of 128 becomes 200 * 128 / 255 = 100, or 0x64. The negative gives 255 -
    // 200 = 55, or 0x37, with no tone on top. Mirroring leaves the tone in place, and the visual's
    // filter reaches a stand only with ForStands.
    const struct
    {
        int visual;
        int visualFilter;
        int filter;
        std::uint32_t body;
    } cases[] = {
        {1, 0, 0, 0x640000},
        {1, 0, FilterKind::MirrorX, 0x640000},
        {1, FilterKind::Negative, 0, 0x640000},
        {1, FilterKind::Negative | FilterKind::ForStands, 0, 0x37FFFF},
        {1, 0, FilterKind::Negative, 0x37FFFF},
    };
    for (const auto& [visual, visualFilter, filter, body] : cases)
    {
        Call("DelStandNow", {Left});
        Call("ShowVisual", {visual, visualFilter});
        Put(Left, Normal, filter);
        EXPECT_EQ(See(80, 150), body) << visualFilter << ' ' << filter;
    }
}

TEST_F(Stand, BlinksOnItsSchedule)
{
    using Run = std::pair<int, int>;
    g_systemData.blinkIntervalMin = g_systemData.blinkIntervalMax = 50;
    const auto watch = [] { return RunFrames(1), GetEyes(); };
    Put(Left, Normal);
    Flush();
    // Times are in hundredths of a second: 50 gives 30 frames, 5 gives 3 and 10 gives 6.
    EXPECT_THAT(CountRuns(72, watch), ElementsAre(Run{0, 29}, Run{1, 3}, Run{2, 6}, Run{3, 3}, Run{0, 30}, Run{1, 1}));

    g_systemData.doubleBlinkChance = 1000;
    // The blink under way has 2 + 6 + 3 frames to go, and 30 of rest follow, so the next count
    // starts exactly with a blink.
    RunFrames(41);
    EXPECT_THAT(CountRuns(19, watch), ElementsAre(Run{1, 3}, Run{2, 6}, Run{3, 3}, Run{0, 6}, Run{1, 1}));

    g_settings.noStandBlink = 1;
    EXPECT_THAT(CountRuns(60, watch), ElementsAre(Run{0, 60}));
}

TEST_F(Stand, MovesItsLipsWhileItsVoiceIsLoud)
{
    Put(Left, Smile);
    Flush();
    EXPECT_EQ(GetMouth(), 1);
    Speak();
    const auto watch = [] { return Run(1), GetMouth(); };
    const auto runs = CountRuns(57, watch);
    ASSERT_GT(runs.size(), 15u);
    // The first and the last run may be cut short, so only those between must last 3 frames.
    for (std::size_t i = 1; i + 1 < runs.size(); ++i)
    {
        EXPECT_EQ(std::abs(runs[i].first - runs[i - 1].first), 1);
        EXPECT_EQ(runs[i].second, 3);
    }
    // Now at frame 70. The pause lasts from 60 to 90, so the 15 frames watched lie inside it.
    Run(13);
    EXPECT_THAT(CountRuns(15, watch), ElementsAre(std::pair{0, 15})) << "shut in the pause";
    EXPECT_GT(CountRuns(50, watch).size(), 10u);
    // Now at frame 142 of 150. The end margin of 200 milliseconds began at 138, while the voice
    // still exists.
    Run(7);
    ASSERT_TRUE(g_currentVoice);
    EXPECT_THAT(CountRuns(30, watch), ElementsAre(std::pair{1, 30})) << "at rest before the end";

    Speak();
    // Comes after Speak, which sets the speaker to 3.
    g_stateMap.m_mapBinary[key::VoiceCharacters] = {5};
    EXPECT_EQ(CountRuns(30, watch).size(), 1u) << "somebody else speaks";
    Speak();
    g_settings.noStandLipsync = 1;
    EXPECT_EQ(CountRuns(30, watch).size(), 1u);
}

TEST_F(Stand, HoldsItsMouthOnceTheNextVoiceHasPlayedForSoLong)
{
    Put(Left, Normal);
    Call("LipsynchStand", {Left, 3, 50});
    EXPECT_EQ(FindStandRecord(Left)->GetInt(key::MouthNumber), 3);
    Run(100);
    EXPECT_EQ(GetMouth(), 0);
    Speak();
    // 450 milliseconds, short of the 500 that the command asks for; the 7 frames below go past
    // them.
    Run(27);
    EXPECT_EQ(FindStand(Left)->m_nMouthOverride, -1);
    Run(7);
    EXPECT_EQ(GetMouth(), 3);

    Call("LipsynchStand", {Left, 2, 1000});
    Run(5);
    EXPECT_EQ(GetMouth(), 3);
    StopCurrentVoice();
    Run(2);
    EXPECT_EQ(GetMouth(), 2) << "the voice has ended before that";

    Call("LipsynchStand", {Left, 1, 0});
    Run(1);
    EXPECT_EQ(GetMouth(), 1);
}

TEST_F(Stand, DissolvesIntoItsNextExpressionWithoutShowingWhatIsBehind)
{
    Put(Left, Normal);
    Flush();
    FindStand(Left)->Setup(Smile, 20);
    EXPECT_EQ(SeeAll()[150 * 320 + 80] & 0xFFFFFF, kBodies[0]);
    Run(9);
    // See takes a frame of its own, so this is step 10 of 20: half of 0xC8 from each body, and no
    // white from behind.
    EXPECT_EQ(See(80, 150), 0x640064u);
    Run(9);
    EXPECT_TRUE(FindStand(Left)->IsBusy());
    EXPECT_EQ(See(80, 150), kBodies[1]);
    EXPECT_FALSE(FindStand(Left)->IsBusy());

    g_nSkipLevel = SkipLevel::Forced;
    FindStand(Left)->Setup(Normal, 20);
    EXPECT_FALSE(FindStand(Left)->IsBusy());
    EXPECT_EQ(See(80, 150), kBodies[0]);
}

TEST_F(Stand, TheNearerOneStandsInFront)
{
    Put(Left, Normal);
    // Moved by -160 from 240 it stands at 80, right on the other one, so the pixel shows which is
    // drawn last.
    Call("CreateStand", {Right, Smile, -160, 0, 100, 0, 0, 1});
    EXPECT_EQ(FindStand(Right)->m_nPriority, 134439);
    EXPECT_EQ(See(80, 150), kBodies[1]);
    Call("ViewStand", {Left, 0, 99});
    EXPECT_EQ(See(80, 150), kBodies[0]);
}

TEST_F(Stand, GoesOnBeforeABattleAndStaysWhereItIs)
{
    g_battleScene.hasManager = true;
    Put(Left, Normal);
    EXPECT_EQ(FindStand(Left)->m_nLayer, Layer::SceneFront);
    EXPECT_EQ(FindStand(Left)->m_scrollRate, Point{});
}
