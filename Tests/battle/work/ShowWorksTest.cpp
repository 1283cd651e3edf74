// Firing, afterimages, coins, and what moves do to the screen.
#include "GameFixture.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/VectorManager.h"
#include "battle/shot/ExpEffect.h"
#include "battle/shot/Laser.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/term/TermReadings.h"
#include "battle/work/MovePlayer.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "ui/RadialLineManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "ui/Shake.h"
#include "ui/SpeedLineManager.h"
#include "waza/term/TermObjects.h"

namespace
{

using testing::ElementsAre;

// The move that the constructor adds gets number 0 and does nothing before frame 999, so what is
// fired lives until a test removes it. The next move that a test adds is number 1, then 2, and
// some moves below rely on this to name themselves.
struct ShowWorks : GameFixture, MovePlayer
{
    // Move 0 is what is fired unless a test says otherwise.
    ShowWorks() { AddMove("999 Change End"); }

    // Goes through the list from its first object on, so the values come in the order in which the
    // objects were made.
    template <class Read>
    static std::vector<int> Collect(ObjectType type, Read read)
    {
        std::vector<int> values;
        for (CBattleObject& object : GetObjectsOfType(type))
            values.push_back(read(object));
        return values;
    }

    static std::vector<int> GetBulletAngles()
    {
        return Collect(ObjectType::Bullet, [](CBattleObject& o) { return ToWhole(o.m_vectors.direction.base); });
    }

    static int Count(ObjectType type) { return GetObjectsOfType(type).GetCount(); }

    // A map with one empty layer is enough for what moves do to the screen. It has to exist before
    // Play, because events of frame 0 act while Play still runs.
    static void AddMap()
    {
        MapFile map;
        map.layers.emplace_back();
        RegisterObject(std::make_unique<CMap>(std::move(map), 0));
        g_battleScene.hasManager = true;
    }
};

} // namespace

TEST_F(ShowWorks, FiresAFanOrACircle)
{
    // Three shots over 60 degrees have two gaps of 30 between them, around 270: 240, 270, 300.
    Play("1 Effect 0,0 タイプ1=1 同時発射数=3 同時発射補正=60 ﾍﾞｸﾄﾙ：方向=Fixed(270)");
    // Over a full circle the gaps are as many as the shots, 360 / 4 = 90, since otherwise the
    // first and the last would fly the same way.
    Play("1 Effect 0,0 タイプ1=1 同時発射数=4 同時発射補正=360");
    Step();
    EXPECT_THAT(GetBulletAngles(), ElementsAre(240, 270, 300, -180, -90, 0, 90));
    EXPECT_EQ(GetObjectsOfType(ObjectType::Bullet).GetFirst()->GetDirection(), ToFixed(240));
}

TEST_F(ShowWorks, FiresAtItsIntervalAndTurnsFromFiringToFiring)
{
    // An interval of 2 leaves two frames free, so it fires in frames 1, 4, 7 and so on up to 19.
    // The angle goes from 0 to 40 within five firings, 10 at a time, and stays at 40 for the two
    // after them.
    Play("1-19 Effect 0,0 タイプ1=1 発射間隔=2 最大角度=5 開始角度=0 終了角度=40");
    Step(30);
    EXPECT_THAT(GetBulletAngles(), ElementsAre(0, 10, 20, 30, 40, 40, 40));
    // The frames that a shot has lived, taken from 30, give the frame in which it was fired.
    EXPECT_THAT(Collect(ObjectType::Bullet, [](CBattleObject& o) { return 30 - o.m_move.moveFrames; }),
                ElementsAre(1, 4, 7, 10, 13, 16, 19));
}

TEST_F(ShowWorks, GivesWhatItFiresItsPlaceAndValues)
{
    CBattleObject& target = Play("0 Variable 0");
    CBattleObject& maker =
        Play("1 Effect 0,0 タイプ1=1 発射位置補正：方向=Fixed(270) 発射位置補正：距離=50\n"
             "+ 発射位置補正：高さ=20 16=300 ﾍﾞｸﾄﾙ：速度=6 ﾍﾞｸﾄﾙ：方向=Fixed(90) 耐久力=7 フラグ=0x20\n"
             "1 Effect 0,0 17=300",
             {.target = &target, .position = {100, 200, 0}});
    // The event waits until frame 1, so the team slot can still be set after Play.
    maker.m_nTeamSlot = 2;
    Step();
    CBattleObject& bullet = *GetObjectsOfType(ObjectType::Bullet).GetFirst();
    // The effect that is fired in the same frame does not take this link.
    EXPECT_EQ(maker.GetLink(Link::LastFired), &bullet);
    // Direction 270 is right: 50 pixels of distance turn x 100 into 150, and the height of 20
    // turns y 200 into 220.
    EXPECT_EQ(bullet.GetPosition(), (Vector3{150, 220, 0}));
    EXPECT_EQ(bullet.m_look.scale, (Point{300, 300}));
    EXPECT_EQ(bullet.m_combat.hp, 7);
    EXPECT_EQ(bullet.m_nTeamSlot, 2);
    EXPECT_EQ(bullet.GetTarget(), &target);
    EXPECT_EQ(bullet.m_contact.rules, (TouchTable{1, 0, 0, 0, 2, 0, 2}));
    // The first two effects are the objects from Play. The third was fired with 17=300, which sets
    // the width alone: 300 less the normal 256 is 44.
    EXPECT_THAT(Collect(ObjectType::Effect, [](CBattleObject& o) { return o.m_look.scale.x - o.m_look.scale.y; }),
                ElementsAre(0, 0, 44));

    // It outlives its maker.
    maker.Release();
    Step(10);
    // Ten frames at 6 pixels to the left, from 150.
    EXPECT_EQ(bullet.m_nX, 90);
}

// An angle of 180 is up, 0 is down and 270 is right, with y growing upwards.
TEST_F(ShowWorks, FiresFromAheadWhereverThatIs)
{
    for (const auto& [direction, place] :
         {std::pair{"180", Vector3{100, 250, 0}}, {"0", Vector3{100, 150, 0}}, {"270", Vector3{150, 200, 0}}})
    {
        Play("1 Effect 0,0 タイプ1=1 発射位置補正：距離=50 発射位置補正：方向=Fixed(" + std::string(direction) + ")",
             {.position = {100, 200, 0}});
        Step();
        EXPECT_EQ(GetObjectsOfType(ObjectType::Bullet).GetFirst()->GetPosition(), place) << direction;
        // The check takes the first bullet of the list, so the one of this round has to be gone
        // before the next is fired.
        CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::Bullet));
        Step();
    }
}

TEST_F(ShowWorks, AnEffectThatMakesItselfObeysItsLimit)
{
    // AddMove returns 1, so the move fires itself in each of its frames. Without the limit the
    // number of effects could double with every frame.
    Play(AddMove("0-99 Effect 0,1 生成可能数=50"));
    Step(20);
    EXPECT_EQ(Count(ObjectType::Effect), 50);
}

TEST_F(ShowWorks, AnEffectThatMakesItselfWithoutALimitLetsTheFrameEnd)
{
    // Makes a copy of itself in frame 0, which a new effect plays as soon as it is made. Without a
    // bound, one frame would go on making copies for ever. The order of these two lines matters,
    // as each text names its own number.
    const int chain = AddMove("0 Effect 0,1\n0 Change End");
    const int swarm = AddMove("0 Effect 0,2 同時発射数=2000000000");
    for (const int move : {chain, swarm})
    {
        Play("1 Effect 0," + std::to_string(move));
        Step(3);
        EXPECT_GT(Count(ObjectType::Effect), 1);
        // The chain is bounded by its depth, the swarm by the number of effects, whatever its
        // event asks for.
        EXPECT_LE(Count(ObjectType::Effect), move == chain ? 20 : 4096);
    }
}

TEST_F(ShowWorks, FiresOnlyInViewAndRemovesWhatLeavesIt)
{
    m_opCamera = RegisterObject(std::make_unique<CCamera>());
    // The rectangle has to be worked out before its right edge is read.
    m_opCamera->UpdateViewRect();
    const int edge = m_opCamera->GetViewRect().right;
    const std::string move = "1 Effect 0,0 タイプ1=1 生成可能範囲=10 削除範囲=35 ﾍﾞｸﾄﾙ：方向=Fixed(270) ﾍﾞｸﾄﾙ：速度=10";
    Play(move, {.position = {edge + 10, 0, 0}});
    Play(move, {.position = {edge + 11, 0, 0}});
    Step(3);
    // The object 10 pixels outside may still fire, the one at 11 may not.
    EXPECT_EQ(Count(ObjectType::Bullet), 1);
    Step(1);
    // The shot starts 10 pixels outside and moves 10 a frame: 30 after the third step, which is
    // within 35, and 40 after the fourth, which is not.
    EXPECT_EQ(Count(ObjectType::Bullet), 0);
}

TEST_F(ShowWorks, ALaserKeepsItsChainAtTheLengthThatItsEventAsksFor)
{
    // Frames 0 to 4 add three segments each until the chain has seven: 3, 6, 7, 7, 7. Frame 5 cuts
    // it to two, and the limit of 0 in frame 6 lets go of the rest.
    const int beam = AddMove("0-4 Effect 0,0 タイプ2=2 同時発射数=3 最大発射数=7\n"
                             "5 Effect 0,0 タイプ2=2 最大発射数=2\n"
                             "6 Effect 0,0 タイプ2=2 生成可能数=0\n"
                             "0-9 LaserAmplitude 30\n0-9 LaserPeriod 90");
    Play("1 Effect 0," + std::to_string(beam) + " タイプ2=1 ｽﾌﾟﾗｲﾄ：方向=Fixed(100)");
    std::vector<int> lengths;
    for (int i = 0; i < 7; ++i)
    {
        Step();
        lengths.push_back(static_cast<CLaser*>(GetObjectsOfType(ObjectType::Laser).GetFirst())->GetAttachedCount());
    }
    EXPECT_THAT(lengths, ElementsAre(3, 6, 7, 7, 7, 2, 0));
    EXPECT_EQ(Count(ObjectType::Effect), 3); // those that it lets go of stay

    const CLaser& laser = *static_cast<CLaser*>(GetObjectsOfType(ObjectType::Laser).GetFirst());
    // The segments swing by 30 around the beam's angle of 100 and are a quarter of a wave apart:
    // -30, 0, +30.
    EXPECT_THAT((std::array{laser.WaveAngle(0), laser.WaveAngle(1), laser.WaveAngle(2)}), ElementsAre(70, 100, 130));
    // The spiral turns by the amplitude for each segment: 100 - 2 * 30 = 40.
    EXPECT_EQ(laser.SpiralAngle(2), 40);
}

TEST_F(ShowWorks, AShotAnswersForTheUnitBehindIt)
{
    struct Archer : CBattleObject
    {
        Archer() : CBattleObject({}, ObjectType::Unit) {}
        int GetCommandButton() const override { return 4; }
        bool IsPlayerControlled() const override { return true; }
    };
    Archer& unit = *RegisterObject(std::make_unique<Archer>());
    unit.m_combat.commandSlot = 3;
    unit.m_combat.charge = 60;

    CBattleObjectParam param;
    param.parent = &unit;
    CTama bullet(param, 1);
    const CLaser show(param, 1);
    // Changes the parent for the splinter alone; the bullet and the laser have been built with the
    // unit.
    param.parent = &bullet;
    const CTama splinter(param, 1);
    EXPECT_EQ(bullet.GetCommandButton(), 4);
    // The button is answered only by a shot that the unit itself has fired. The owner, the command
    // slot and the charge are passed on through the bullet.
    EXPECT_EQ(splinter.GetCommandButton(), -1);
    EXPECT_EQ(splinter.GetOwnerUnit(), &unit);
    EXPECT_EQ(splinter.m_combat.commandSlot, 3);
    EXPECT_EQ(splinter.GetChargeValue(), 60);
    // The laser has no command slot, yet it still asks its unit who controls it.
    EXPECT_EQ(show.m_combat.commandSlot, -1);
    EXPECT_TRUE(show.IsPlayerControlled());

    unit.Release();
    // With the unit gone, the shots fall back to default answers instead of asking it.
    EXPECT_FALSE(splinter.IsPlayerControlled());
    EXPECT_EQ(splinter.GetChargeValue(), 0);
}

TEST_F(ShowWorks, AfterimagesComeOnMultiplesOfTheirPeriodFadeAndGo)
{
    // The event starts in frame 4, but copies come in frames that are multiples of 3: 6, 9 and 12.
    // Counted from its start it would leave four copies by frame 13.
    CBattleObject& object = Play("4-13 Blink タイプ=1 時間=3 アニメフレーム=8 設定フラグ=2\n0-99 Speed 10\n"
                                 "0-99 VectorDirection Fixed(270)");
    Step(13);
    // Three frames at 10 pixels each put the copies 30 apart. The oldest is furthest behind and,
    // as the next check shows, the faintest.
    EXPECT_THAT(Collect(ObjectType::Parts, [&](CBattleObject& o) { return object.m_nX - o.m_nX; }),
                ElementsAre(80, 50, 20));
    EXPECT_THAT(Collect(ObjectType::Parts, [](CBattleObject& o) { return o.m_nAlpha; }), ElementsAre(31, 100, 169));
    const CBattleObject& oldest = *GetObjectsOfType(ObjectType::Parts).GetFirst();
    EXPECT_EQ(oldest.m_nDrawMode, DrawMode::Add);
    EXPECT_EQ(oldest.m_look.drawScale.x, 480);
    Step(8);
    EXPECT_EQ(Count(ObjectType::Parts), 0);
}

TEST_F(ShowWorks, AnAfterimageOfATintedObjectFadesInColor)
{
    Play("0-9 SpriteAttr 属性タイプ=11 開始属性R=255 終了属性R=255\n1 Blink 時間=0 アニメフレーム=2 設定フラグ=1");
    Step();
    const CBattleObject& copy = *GetObjectsOfType(ObjectType::Parts).GetFirst();
    EXPECT_EQ(copy.m_nDrawMode, DrawMode::Tint);
    // In Tint mode m_nAlpha holds a color, so fading has to darken red, green and blue one by one
    // instead of lowering a single number.
    EXPECT_EQ(copy.m_nAlpha, 0xFF0000);
    Step(2);
    EXPECT_EQ(copy.m_nAlpha, 0x080808);
}

TEST_F(ShowWorks, OfOverlappingAfterimageEventsOnlyTheFirstActs)
{
    // A time of 0 leaves a copy in every frame. Both events cover frame 2, and just the first acts
    // there, so frames 1 and 2 give added copies and frame 3 a normal one.
    Play("1-2 Blink タイプ=1 時間=0\n2-3 Blink 時間=0");
    Step(4);
    EXPECT_THAT(Collect(ObjectType::Parts, [](CBattleObject& o) { return o.m_nDrawMode == DrawMode::Add; }),
                ElementsAre(1, 1, 0));
}

TEST_F(ShowWorks, ASegmentFindsTheOthersOfItsLaser)
{
    const int beam = AddMove("0-2 Effect 0,0 タイプ2=2\n"
                             "0-9 LaserAmplitude 15");
    Play("1 Effect 0," + std::to_string(beam) + " タイプ2=1 ｽﾌﾟﾗｲﾄ：方向=Fixed(100)");
    // One segment is fired in each of frames 0 to 2.
    Step(3);
    CLaser& laser = *static_cast<CLaser*>(GetObjectsOfType(ObjectType::Laser).GetFirst());
    ASSERT_EQ(laser.GetAttachedCount(), 3);
    const auto find = [](TermPlace place, CBattleObject& subject) {
        return FindObject(CTerm(kTermPosition, {kPositionAtObject}, {}, {place}), 0, subject);
    };
    CBattleObject& middle = *laser.GetAttached(1);
    EXPECT_EQ(find(kPlaceLaserFirst, middle), laser.GetAttached(0));
    EXPECT_EQ(find(kPlaceLaserLast, middle), laser.GetAttached(2));
    EXPECT_EQ(find(kPlaceLaserPrevious, middle), laser.GetAttached(0));
    // Going back from segment to segment ends at the laser itself, and the one before the laser is
    // its tip, so the places form a ring.
    EXPECT_EQ(find(kPlaceLaserPrevious, *laser.GetAttached(0)), &laser);
    EXPECT_EQ(find(kPlaceLaserPrevious, laser), laser.GetTip());
    // The middle segment has index 1: 100 - 1 * 15 = 85.
    EXPECT_EQ(GetDirection(CTerm(kTermDirection, {kDirectionOfObject, kAngleLaserSpiral}), middle), ToFixed(85));

    // The segment outlives the chain and can still be asked about. It no longer finds a previous
    // one, while the empty laser counts as its own last.
    laser.ClearAttached();
    EXPECT_EQ(find(kPlaceLaserFirst, laser), nullptr);
    EXPECT_EQ(find(kPlaceLaserLast, laser), &laser);
    EXPECT_EQ(find(kPlaceLaserPrevious, middle), nullptr);
}

TEST_F(ShowWorks, AShotLetsItsUnitSpeakUnlessThatHasLostControl)
{
    struct Speaker : CBattleObject
    {
        Speaker() : CBattleObject({}, ObjectType::Unit) {}
        bool HasVoice() const override { return true; }
        bool IsUncontrollable() const override { return isStunned; }
        bool isStunned = true;
    };
    Speaker unit;
    g_battleMode = BattleMode::Adventure;
    const auto fire = [&](const std::string& move) {
        CBattleObjectParam param;
        param.parent = &unit;
        param.moveGroup = 0;
        param.move = AddMove(move);
        // The shot plays frame 0 while it is registered, so its voice request has arrived before
        // it is released right here.
        CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, 1), param, false)->Release();
    };

    fire("0 Voice 11");
    EXPECT_EQ(unit.m_voiceRequest.category, -1);
    unit.isStunned = false;
    fire("0 Voice 12 優先度=3");
    EXPECT_EQ(unit.m_voiceRequest.category, 12);
    EXPECT_FALSE(unit.m_voiceRequest.survivesStun);
    EXPECT_FALSE(unit.m_voiceRequest.loops);
    // A lower number is the higher priority: 4 cannot replace the running 3, but 2 can.
    fire("0 Voice 13 優先度=4");
    EXPECT_EQ(unit.m_voiceRequest.category, 12);
    // An event of several frames asks for a looping voice; those of a single frame do not.
    fire("0-9 Voice 14 優先度=2");
    EXPECT_EQ(unit.m_voiceRequest.category, 14);
    EXPECT_TRUE(unit.m_voiceRequest.loops);
}

TEST_F(ShowWorks, ACoinPaysOnce)
{
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    party.moneyStatistics = PartySave::kCountMoney;
    const auto collect = [](bool pays, int size) {
        CExpEffect& coin = *RegisterObject(std::make_unique<CExpEffect>(CBattleObjectParam{}));
        coin.SetCoin(pays, size);
        coin.Release();
        // The second Release must not pay again.
        coin.Release();
    };
    collect(true, 1);
    collect(false, 0);
    g_gameMode = GameMode::Checker;
    collect(true, 0);
    g_gameMode = GameMode::Diravi;
    collect(true, 2);
    // The two payments of 20 and 200 make up the whole sum, so the coin that does not pay and the
    // one collected in Checker mode add nothing.
    EXPECT_EQ(party.money, 220);
    EXPECT_EQ(party.moneyCounts[0].total, 200);
    EXPECT_EQ(party.moneyCounts[1].mostRunning, 20);
}

TEST_F(ShowWorks, OnlyAStrongerShakeOrBlurTakesOver)
{
    AddMap();
    ResetFrameEffects();
    Play("0 ScreenYure ゆれタイプ=7,0,9,4 direction=Fixed(0)\n0 Blur 開始ブラー=0,0,0,4,3,2 direction=Fixed(90)");
    // Both the shake of 9 and the blur of 4 are as strong as those already set. Equal is not
    // stronger, so the values of the first object stay.
    Play("0 ScreenYure ゆれタイプ=1,0,9,2\n0 Blur 開始ブラー=0,0,0,4,9,9");
    EXPECT_EQ(GetShakeLevel(), 9);
    EXPECT_EQ(GetShakeParam1(), 4);
    EXPECT_EQ(GetShakeParam2(), ShakeType::Angle | ShakeType::Scene);
    EXPECT_EQ(GetScreenEffectFlag(), 16384);
    EXPECT_EQ(GetBattleAfterimageLevel(), 64);
    EXPECT_EQ(GetBattleAfterimageSpeed(), 3);
    EXPECT_EQ(GetBattleAfterimageZoom(), 2);
    // Direction 90 is left, half a turn on the screen, where 65536 is a full one.
    EXPECT_EQ(GetBattleAfterimageAngle(), 32768);
}

TEST_F(ShowWorks, ColorsTheMapOrTheScreen)
{
    AddMap();
    Play("0-2 ScreenAttr 属性タイプ=0x10000000 開始属性値=0 終了属性=256\n"
         "0-2 ScreenAttr 属性タイプ=0x10000006,50,1,2,3,0\n"
         "0-2 ScreenAttr 属性タイプ=2,0,200,100,0\n"
         "0-2 ScreenAttr 属性タイプ=5,99");
    // Checked before the first Step, because frame 0 has already been played; 1, 2 and 3 are
    // packed into one color.
    EXPECT_EQ(m_opMap->m_fill.color, 0x010203u);
    Step();
    EXPECT_EQ(m_opMap->m_nDrawMode, DrawMode::Dark);
    // Frame 1 is half way between the 0 of frame 0 and the 256 of frame 2.
    EXPECT_EQ(m_opMap->m_nAlpha, 128);
    EXPECT_EQ(m_opMap->m_fill.mode, DrawMode::Add);
    EXPECT_EQ(GetFilterType(), FilterType::Tint);
    EXPECT_EQ(GetFilterParam2(), 50);
    Step();
    EXPECT_EQ(m_opMap->m_nDrawMode, DrawMode::Normal);
    EXPECT_EQ(m_opMap->m_fill.mode, 0u);
}

TEST_F(ShowWorks, LinesPointAtTheirObjectAndAreKeptGoing)
{
    m_opRadialLineManager = RegisterObject(std::make_unique<CRadialLineManager>(false));
    m_opSpeedLineManager = RegisterObject(std::make_unique<CSpeedLineManager>(false));
    Play("0 RadialLine フレーム数=0 座標=Follow:Self 持続カウンタ=5\n"
         "1 RadialLine フレーム数=0 座標=Keep 長さ=77\n"
         "0-1 ScreenLine 角度=Fixed(-90) 角度補正=10\n"
         "0 ScreenEffect タイプ=3 持続カウンタ=9",
         {.position = {300, -200, 0}});
    // The counters stand two above what the events ask for: 5 gives 7, and 9 gives 11 below.
    EXPECT_EQ(g_radialLineFrames, 7);
    EXPECT_EQ(g_screenEffectFrames, 11);
    EXPECT_EQ(m_opSpeedLineManager->GetAngle().GetValue(), 260 + 350 * 65536 / 360);

    CountDownScreenEffects();
    Step();
    // The line event also covers frame 1, so it has filled its counter again after the countdown.
    EXPECT_EQ(g_speedLineFrames, 32);
    const RadialLineValues lines = m_opRadialLineManager->GetValues();
    // Keep leaves the center where frame 0 put it, while the new length is taken over. The y
    // changes its sign, as it grows downwards on the screen.
    EXPECT_EQ((Point{lines.centerX, lines.centerY}), (Point{300, 200}));
    EXPECT_EQ(lines.length, 77);
}

TEST_F(ShowWorks, RadialLinesRunAroundTheirPlaceOnTheScreen)
{
    m_opRadialLineManager = RegisterObject(std::make_unique<CRadialLineManager>(false));
    // The target and the firing object stand apart, so a center taken from the wrong one would
    // show. Beside adds 40 to the right and 30 upwards, which makes y smaller on the screen: 200 -
    // 30 = 170. Fixed is already a place on the screen and is not converted.
    CBattleObject& target = Play("0 Variable 0", {.position = {300, -200, 0}});
    for (const auto& [place, center] : {std::pair{"Follow:Target", Point{300, 200}},
                                        {"At:Target", Point{300, 200}},
                                        {"Beside(40,30):Target", Point{340, 170}},
                                        {"Fixed(640,360)", Point{640, 360}}})
    {
        Play(std::string("0 RadialLine フレーム数=0 座標=") + place, {.target = &target, .position = {900, -90, 0}});
        Step();
        const RadialLineValues lines = m_opRadialLineManager->GetValues();
        EXPECT_EQ((Point{lines.centerX, lines.centerY}), center) << place;
    }
}
