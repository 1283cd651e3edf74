/*
 * Checks that screen effects are recorded in the state map, run for their time and can be restored
 * from the record. Most tests walk over the table kOperations, which holds for each effect how to
 * start it, what the record must contain and which counter shows its progress. Starting an effect
 * writes its end values to g_stateMap at once, while the counters in g_screenEffectTracks move
 * with the frames. LoadFromStateMap goes the other way, from record to counters. Scroll limits,
 * ease words and CShake are checked apart from the table.
 */
#include "ScreenFixture.h"
#include "state/StateKeys.h"
#include "ui/RadialLineManager.h"
#include "ui/SpeedLineManager.h"
#include "ui/Units.h"

namespace
{

const ScreenEffectTracks& tracks = g_screenEffectTracks;

struct Operation
{
    // The EffectWait number by which IsRunning is asked about this effect.
    int wait;
    // A plain function pointer, so the lambdas in the table cannot capture anything.
    void (*start)(CScreenEffects& effects, int ease);
    // Keys of the state map with the values expected there, which need not be the arguments of the
    // call.
    std::vector<std::pair<const char*, int>> record;
    const CCounter* track; // the first that runs
    // For effects with a type this is 1: the type comes first in the record but has no counter.
    // The filter's counter ends at 10, the second entry.
    std::size_t entry = 0; // where the record has its end
};

// Some values are converted on the way into the record. The afterimage takes level 3, 90 degrees
// and speed 50, and records 64, 16384 as a quarter of 65536, and 50 * 256 / 100 = 128.
const std::vector<Operation> kOperations = {
    {EffectWait::Filter,
     [](auto& effects, int ease) { effects.SetScreenFilter(ease, FilterType::Tint, 10, 20, 30); },
     {{"フィルタタイプ", 9}, {"フィルタパラメータ1", 10}, {"フィルタパラメータ2", 20}, {"フィルタパラメータ3", 30}},
     &tracks.filter[0],
     1},
    {EffectWait::RasterX,
     [](auto& effects, int ease) { effects.SetScreenRasterX(ease, 1, 2, 3); },
     {{"水平ラスター振幅", 1}, {"水平ラスター波長", 2}, {"水平ラスター周期", 3}},
     &tracks.rasterX.amplitude},
    {EffectWait::RasterY,
     [](auto& effects, int ease) { effects.SetScreenRasterY(ease, 1, 2, 3); },
     {{"垂直ラスター振幅", 1}, {"垂直ラスター波長", 2}, {"垂直ラスター周期", 3}},
     &tracks.rasterY.amplitude},
    {EffectWait::WaveX,
     [](auto& effects, int ease) { effects.SetScreenWaveX(ease, 1, 2, 3); },
     {{"水平波振幅", 1}, {"水平波波長", 2}, {"水平波周期", 3}},
     &tracks.waveX.amplitude},
    {EffectWait::WaveY,
     [](auto& effects, int ease) { effects.SetScreenWaveY(ease, 1, 2, 3); },
     {{"垂直波振幅", 1}, {"垂直波波長", 2}, {"垂直波周期", 3}},
     &tracks.waveY.amplitude},
    {EffectWait::NoiseX,
     [](auto& effects, int ease) { effects.SetScreenNoiseX(ease, 5, 6); },
     {{"水平ノイズ値", 5}, {"水平ノイズ率", 6}},
     &tracks.noiseX.value},
    {EffectWait::NoiseY,
     [](auto& effects, int ease) { effects.SetScreenNoiseY(ease, 5, 6); },
     {{"垂直ノイズ値", 5}, {"垂直ノイズ率", 6}},
     &tracks.noiseY.value},
    {EffectWait::Pinboke,
     [](auto& effects, int ease) { effects.SetScreenPinboke(ease, 3, 200, 8, 2); },
     {{"ピンボケタイプ", 3}, {"ピンボケ値", 200}, {"ピンボケ距離", 8}, {"ピンボケ数", 2}},
     &tracks.pinbokeValue,
     1},
    {EffectWait::ViewZoom,
     [](auto& effects, int ease) { effects.SetScreenViewZoom(ease, 512); },
     {{"視点拡大率", 512}},
     &tracks.viewZoom},
    {EffectWait::ViewCenter,
     [](auto& effects, int ease) { effects.SetScreenViewCenter(ease, 7, 8); },
     {{"視点X軸中心座標", 7}, {"視点Y軸中心座標", 8}},
     &tracks.viewCenterX},
    {EffectWait::ScreenZoom,
     [](auto& effects, int ease) { effects.SetScreenZoom(ease, 300, 400, 5, 6); },
     {{"X軸拡大率", 300}, {"Y軸拡大率", 400}, {"X軸中心座標", 5}, {"Y軸中心座標", 6}},
     &g_screenZoom.x},
    {EffectWait::Rotation,
     [](auto& effects, int ease) { effects.SetScreenRotation(ease, 16384); },
     {{"回転角度", 16384}},
     &tracks.angle},
    {EffectWait::Turn,
     [](auto& effects, int ease) { effects.SetScreenTurn(ease, 100, 200); },
     {{"X回転角度", 100}, {"Y回転角度", 200}},
     &tracks.turnX},
    {EffectWait::Afterimage,
     [](auto& effects, int ease) { effects.SetScreenAfterimage(ease, 3, 90, 50, 4); },
     {{"残像レベル", 64}, {"残像スクロール角度", 16384}, {"残像スクロール速度", 128}, {"残像ズームレベル", 4}},
     &tracks.afterimageLevel},
    {EffectWait::Mosaic,
     [](auto& effects, int ease) { effects.SetScreenMosaic(ease, 8); },
     {{"モザイクレベル", 8}},
     &tracks.mosaic},
    {EffectWait::Clip,
     [](auto& effects, int ease) { effects.SetScreenClip(ease, 8, 4, 56, 28); },
     {{"クリッピング矩形左", 8}, {"クリッピング矩形上", 4}, {"クリッピング矩形右", 56}, {"クリッピング矩形下", 28}},
     &tracks.clip[0]},
    {EffectWait::Background,
     [](auto& effects, int ease) { effects.SetScreenBackground(ease, 1, 2, 3); },
     {{"背景色赤", 1}, {"背景色緑", 2}, {"背景色青", 3}},
     &tracks.background[0]},
};

using ScreenEffects = ScreenFixture;

} // namespace

TEST_F(ScreenEffects, AreRecordedAndRunForTheirTime)
{
    for (const Operation& operation : kOperations)
    {
        SCOPED_TRACE(operation.record[0].first);
        operation.start(GetScreenEffects(), 50);
        // The record holds the end values before the first frame has run. The -1 makes a missing
        // key fail.
        for (const auto& [name, value] : operation.record)
            EXPECT_EQ(g_stateMap.GetInt(name, -1), value) << name;
        // 50 hundredths of a second are 30 frames, so the effect must still run after 29.
        RunFrames(29);
        EXPECT_TRUE(GetScreenEffects().IsRunning(operation.wait));
        RunFrame();
        EXPECT_FALSE(GetScreenEffects().IsRunning(operation.wait));
        EXPECT_EQ(operation.track->GetValue(), operation.record[operation.entry].second);
    }
}

TEST_F(ScreenEffects, ReplayOnlyRecordsThem)
{
    g_bStateReplay = true;
    for (const Operation& operation : kOperations)
    {
        SCOPED_TRACE(operation.record[0].first);
        const int before = operation.track->GetValue();
        operation.start(GetScreenEffects(), 50);
        EXPECT_FALSE(GetScreenEffects().IsRunning(operation.wait));
        EXPECT_EQ(g_stateMap.GetInt(operation.record[0].first, -1), operation.record[0].second);
        // Rotation and turn have no other way to show the end value in a replay: their counters
        // jump to it, while the others stay where they were.
        const bool takesEnd = operation.wait == EffectWait::Rotation || operation.wait == EffectWait::Turn;
        EXPECT_EQ(operation.track->GetValue(), takesEnd ? operation.record[0].second : before);
    }
    GetScreenEffects().SetSpeedLines(0, 40, 0, 90, 900, 8, 100, 0xFFFFFF);
    EXPECT_FALSE(g_speedLineManager);
}

TEST_F(ScreenEffects, ComeBackFromTheirRecord)
{
    for (const Operation& operation : kOperations)
        operation.start(GetScreenEffects(), 0);
    std::vector<int> values;
    for (const Operation& operation : kOperations)
        values.push_back(operation.track->GetValue());
    GetScreenEffects().SetPlaneScroll(0, 11, 12);
    GetScreenEffects().SetPlanePosition(0, 13, 14);

    // The copy has to be made before the map is cleared, as it is the only source for the second
    // load.
    const CMapData saved = g_stateMap;
    g_stateMap.Clear();
    GetScreenEffects().LoadFromStateMap(false);
    // An empty record means the neutral state: full size, centred, no filter. For the afterimage
    // that is 256, not 0.
    EXPECT_EQ(GetZoomX(), 256);
    EXPECT_EQ(g_screenZoom.centerX.GetValue(), kWidth / 2);
    EXPECT_EQ(tracks.afterimageLevel.GetValue(), 256);
    EXPECT_EQ(GetFilterType(), 0);

    g_stateMap = saved;
    GetScreenEffects().LoadFromStateMap(false);
    for (std::size_t i = 0; i < values.size(); ++i)
        EXPECT_EQ(kOperations[i].track->GetValue(), values[i]) << kOperations[i].record[0].first;
    // The wave length is a plain number beside the counter and has to come back too.
    EXPECT_EQ(tracks.rasterX.length, 2);
    EXPECT_EQ(tracks.planes.at(0).scrollX.GetValue(), 11);
    EXPECT_EQ(tracks.planes.at(0).y.GetValue(), 14);
}

TEST_F(ScreenEffects, RunningChangesGoOnWhenAPictureBringsItsOwnRecord)
{
    GetScreenEffects().SetScreenMosaic(100, 60);
    GetScreenEffects().SetScreenZoom(100, 512, 512, 0, 0);
    RunFrames(30);
    g_stateMap.m_mapInt[key::ZoomX] = 0; // no size at all counts as none
    GetScreenEffects().LoadFromStateMap(true);
    // 100 hundredths are 60 frames. After 30 of them the mosaic is halfway from 0 to 60, and the
    // load must not disturb it.
    EXPECT_EQ(tracks.mosaic.GetValue(), 30);
    EXPECT_EQ(GetZoomX(), 256);
    // The vertical zoom is halfway from 256 to 512. The horizontal one would be too, but the 0 in
    // the record sets it to 256.
    EXPECT_EQ(GetZoomY(), 384);
}

TEST_F(ScreenEffects, EndAtOnceWhileThePlayerSkips)
{
    // 0xFFFF hundredths are over ten minutes, so whatever has ended after the one frame below was
    // ended by the skipping.
    for (const Operation& operation : kOperations)
        operation.start(GetScreenEffects(), 0xFFFF);
    GetScreenEffects().SetScreenShake(0, ShakeType::Random, 8, 4);
    GetScreenEffects().SetPlanePosition(0xFFFF, 9, 9);
    g_nSkipLevel = SkipLevel::Forced;
    RunFrame();
    // Every number between these two has to belong to an effect or be reported as not running.
    for (int wait = EffectWait::Transition; wait <= EffectWait::PlanePosition; ++wait)
        EXPECT_FALSE(GetScreenEffects().IsRunning(wait)) << wait;
    // Skipping does not stop an endless shake.
    EXPECT_EQ(tracks.shake.GetStrength(), 8);
}

TEST_F(ScreenEffects, EndlessShakeIsRecordedAndAPassingOneNot)
{
    GetScreenEffects().SetScreenShake(0, ShakeType::Left, 8, 0);
    // A time of 0 means endless. The period of 0 is recorded as 1.
    EXPECT_EQ(g_stateMap.GetInt(key::ShakeType), ShakeType::Left + 0x3000);
    EXPECT_EQ(g_stateMap.GetInt(key::ShakePeriod), 1);
    EXPECT_EQ(g_stateMap.GetInt(key::ShakeValue), 8);
    GetScreenEffects().SetScreenShake(50, 1, 6, 1);
    // Recording 0 also wipes out the endless shake from before, so a load does not bring it back.
    EXPECT_EQ(g_stateMap.GetInt(key::ShakeValue), 0);
    // With a period of 1 the time of 50 lasts 50 frames, not the 30 that hundredths of a second
    // would give.
    RunFrames(49);
    EXPECT_TRUE(GetScreenEffects().IsRunning(EffectWait::Shake));
    RunFrame();
    EXPECT_FALSE(GetScreenEffects().IsRunning(EffectWait::Shake));
}

TEST_F(ScreenEffects, FiltersStartFromThePictureAsItIs)
{
    const int neutral[][2] = {
        {FilterType::Dark, 256}, {FilterType::Light, 0}, {FilterType::Tint, 255}, {FilterType::AddColor, 0}};
    for (const auto& [type, value] : neutral)
    {
        GetScreenEffects().SetScreenFilter(100, type, 100, 100, 100);
        // No frame has run yet, so this is the start value. It is the one at which the type
        // changes nothing, not the 100 that was asked for.
        EXPECT_EQ(GetFilterParam1(), value) << type;
    }
}

TEST(Units, EaseWords)
{
    const struct
    {
        int word;
        int frames;
        // The upper half of the word is the mode, the lower half the time: 0x20010 is mode 2 with
        // 16 hundredths, or 9.6 frames, cut to 9. A linear time of 1 is raised to one frame, the
        // same time with mode 1 gives 0. Mode 3 is read as 0.
        int mode;
    } cases[] = {{1, 1, 0}, {5, 3, 0}, {0x10005, 3, 1}, {0x20010, 9, 2}, {0x10001, 0, 1}, {0x30064, 60, 0}, {0, 0, 0}};
    for (const auto& [word, frames, mode] : cases)
    {
        EXPECT_EQ(HundredthsToFrames(word), frames) << word;
        EXPECT_EQ(GetEaseMode(word), mode) << word;
    }
}

TEST_F(ScreenEffects, ScrollStopsAtTheEdgeOfTheBattleMap)
{
    g_nBaseScreenWidth = 1280;
    SetZoomX(512);
    const auto scroll = [](int x) {
        SetScrollX(x);
        return GetScrollXClamped(true);
    };
    EXPECT_EQ(scroll(-500), -500);
    g_battleScene = {.hasManager = true, .hasMap = true, .view = {0, 0, 2000, 720}};
    // At double size 640 of the 1280 columns are visible and 320 are cut off at each side. A
    // scroll of -320 therefore puts the left edge of the map at the left edge of the screen.
    EXPECT_EQ(scroll(-500), -320);
    EXPECT_EQ(ClampScrollX(true).GetValue(), -320);
    EXPECT_EQ(scroll(100), 100);
    // Likewise at the right: the visible part ends at 1040 + 320 + 640 = 2000.
    EXPECT_EQ(scroll(5000), 2000 - 320 - 640);

    g_battleScene.isScrollFree = true;
    EXPECT_EQ(scroll(-500), -500);
    // The free scroll counts only for callers that pass true.
    EXPECT_EQ(GetScrollXClamped(false), -320);
    g_battleScene.view.right = 300; // narrower than the view
    // The right limit would be 300 - 960 = -660, beyond the left one. The left edge wins.
    EXPECT_EQ(GetScrollXClamped(false), -320);
}

TEST(Shake, SwingsFromSideToSide)
{
    CShake shake;
    shake.Start(0, ShakeType::Right, 10, 8);
    std::vector<int> places;
    for (int i = 0; i < 21; ++i)
    {
        shake.Step();
        places.push_back(shake.GetOffset().x);
        EXPECT_EQ(shake.GetOffset().y, 0);
    }
    EXPECT_EQ(places[0], 0);
    // The first step shows the middle. Full strength comes half a period later, and from one side
    // to the other takes 8 steps.
    EXPECT_EQ(places[4], 10);
    EXPECT_EQ(places[12], -10);
    EXPECT_EQ(places[20], 10);

    // Every type stays within its strength, whatever the period.
    for (int type = 1; type <= 0x800; type *= 2)
        for (const int period : {1, 2, 7})
        {
            // The same object is started again without a reset, so nothing of the last type or
            // period may remain.
            shake.Start(0, type, 100, period, 12345);
            for (int i = 0; i < 20; ++i)
            {
                shake.Step();
                EXPECT_LE(std::max(std::abs(shake.GetOffset().x), std::abs(shake.GetOffset().y)), 100);
            }
        }
}
