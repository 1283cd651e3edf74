/*
 * Drives the numbered algorithm commands of the battle scripts through the same command calls a
 * script would make, and checks how long they take and what they leave behind. A test sets up a
 * fresh scene, queues command lines on one unit or map object, starts the list, and runs frames
 * until the list or the script's wait is over. The unit's m_nAlgorithm turning negative marks the
 * end of its list, while g_nWaitWord tells whether the script itself still waits. The commands
 * have to be added before AlgoStart, and the checks read the live object right after the last
 * frame that was run.
 */
#include "command/BattleCommandFixture.h"

#include "battle/motion/DownMotions.h"
#include "battle/motion/MotionSprite.h"
#include "battle/object/AimTarget.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/unit/AttackResultManager.h"

namespace
{

using Unit = const CMeka&;

// A heroine who stands at 1000 and looks to the left, and somebody else at 1600.
class AlgorithmCommands : public BattleCommandFixture
{
protected:
    static constexpr int kHer = kLeaderUnitId;
    static constexpr int kOther = 2;
    static constexpr int kLong = 400; // frames

    // The number of an AlgorithmCommand, and its arguments.
    using Line = std::vector<int>;

    // Deletes the units of the previous case before it spawns new ones, so a caller must take the
    // reference from this call and not go on with one from an earlier scene. The three frames let
    // the spawned units settle before a list starts.
    static CMeka& SetScene()
    {
        Call("DeleteUnit", {kAll});
        Spawn(kOther, 1600);
        CMeka& unit = Spawn(kHer, 1000, kLeaderGroup, Side::Player);
        Call("ApplyPlayerStatus", {kHer, 0});
        Run(3);
        return unit;
    }

    // The first number of a line picks the command, and its slot is then reused for the unit id:
    // {1, 900, kKeep, 1, 8, 1} becomes Meka_AddAlgo1(kHer, 900, kKeep, 1, 8, 1). A line therefore
    // needs at least its number, since an empty one would be indexed out of bounds.
    static void Start(const std::vector<Line>& lines)
    {
        for (const Line& line : lines)
        {
            std::vector<ScriptValue> arguments(line.begin(), line.end());
            arguments[0] = kHer;
            Call("Meka_AddAlgo" + std::to_string(line[0]), arguments);
        }
        // The first argument names a unit and the second a map object, with -1 for the one that is
        // not meant; the map object test passes them the other way round.
        Call("AlgoStart", {kHer, -1});
    }

    // The frames until her list is through.
    static int Finish(int limit = kLong)
    {
        int frames = 0;
        // The end is tested before a frame is run, so a list that is already through gives 0. A
        // list that never ends gives the limit, which the callers keep above the most frames they
        // accept.
        for (; frames < limit && CBattleCommon::FindBattleUnitById(kHer)->m_nAlgorithm >= 0; ++frames)
            Run(1);
        return frames;
    }
};

// The aim is kept apart from the way the body faces. In "turn slowly" the aim is already at 180
// while the body, turning 3 degrees at a time from 90, has only come to 90 + 11 * 3 = 123.
int AimOf(Unit unit)
{
    return ToDegrees(unit.GetAim(Aim::Attack).m_nAngle);
}

bool LiesForGood(Unit unit)
{
    // IsDown has to come first: the motion is read as a CMotionDown only when she is down.
    return unit.IsDown() && unit.GetMotion<CMotionDown>().m_nSubState == CMotionDown::StaysDown;
}

TEST_F(AlgorithmCommands, EachTakesItsTimeAndHasItsResult)
{
    constexpr int kOwn = -999;
    // Shared by "knocked down" and "up again", so that the second starts from the very fall whose
    // end the first one checks.
    const Line knockAway{20, 0, 30, 60, 2, 120, 100};
    // Both frame bounds are inclusive and leave some slack for starting and stopping. "slide
    // standing" covers 40 at a speed of 4, which is 10 frames, and may take 9 to 12. Rows whose
    // command is over at once often end with {30, n}, which waits n frames, so that the value is
    // checked after it has been in use for a while.
    const struct
    {
        const char* name;
        std::vector<Line> lines;
        int fewestFrames;
        int mostFrames;
        // Asked on the frame in which the list ends, not when the effect does. "vanish" is through
        // after one frame and still finds Phase::Vanish, whereas "appear" adds {38} and takes
        // about its 20 frames to reach the normal phase. A plain function pointer allows only
        // lambdas without captures.
        bool (*holds)(Unit);
    } kCases[] = {
        {"walk", {{1, 900, kKeep, 1, 8, 1}}, 19, 22, [](Unit u) { return u.m_nX == 900; }},
        {"dash by",
         {{2, 200, kKeep, 2, 10, 1}},
         19,
         24,
         [](Unit u) { return u.m_nX == 1200 && IsFacingRight(u.GetDirection()); }},
        {"walk backwards",
         {{8, 0, 90, -1}, {2, 50, kKeep, 1, 8, 0}},
         9,
         13,
         [](Unit u) { return u.m_nX == 1050 && !IsFacingRight(u.GetDirection()); }},
        {"slide standing", {{2, -40, kKeep, 0, 4, 0}}, 9, 12, [](Unit u) { return u.m_nX == 960; }},
        {"roll there", {{1, 900, kKeep, 5, 20, 0}}, 3, 30, [](Unit u) { return std::abs(u.m_nX - 900) < 20; }},
        {"roll that falls short", {{1, 100, kKeep, 5, 20, 0}}, 10, 90, [](Unit u) { return u.m_nX > 500; }},
        {"roll back", {{1, kKeep, kKeep, 6, kOwn, 0}}, 10, 90, [](Unit u) { return u.m_nX > 1030; }},
        {"roll ahead", {{1, 500, kKeep, 7, kOwn, 0}}, 10, 90, [](Unit u) { return u.m_nX < 970; }},
        {"glide to", {{3, 10, 1100, kKeep, 30}}, 10, 10, [](Unit u) { return u.m_nX == 1100 && u.m_nZ == 30; }},
        {"glide at once", {{4, 0, -70, kKeep, kKeep}}, 1, 1, [](Unit u) { return u.m_nX == 930; }},
        {"jump",
         {{5, 20, kOwn, kOwn, 0, 0}, {30, 15}},
         15,
         18,
         [](Unit u) { return u.m_nX == 1000 && u.m_nY > kFloor + 80; }},
        {"leap and land",
         {{5, 20, kOwn, kOwn, 270, 5}, {33, 0}},
         20,
         120,
         [](Unit u) { return u.m_nX > 1080 && u.IsGrounded(); }},
        {"rise", {{6, 3, kKeep}, {30, 10}}, 10, 12, [](Unit u) { return u.m_nY > kFloor + 20; }},
        {"aim at a point",
         {{7, 30, 1500, kFloor, -1}},
         30,
         31,
         [](Unit u) { return ToDegrees(u.GetDirection()) == 270; }},
        {"turn slowly",
         {{8, 10, 180, 3}},
         10,
         11,
         [](Unit u) { return AimOf(u) == 180 && ToDegrees(u.GetDirection()) == 90 + 11 * 3; }},
        {"aim at a unit", {{9, 5, kOther, -1, 0}}, 5, 6, [](Unit u) { return IsFacingRight(u.GetDirection()); }},
        {"aim at nobody", {{9, 50, 77, -1, 0}, {29}}, 1, 1, [](Unit u) { return !IsFacingRight(u.GetDirection()); }},
        {"aim ahead",
         {{10, 0, -1}, {2, 50, kKeep, 1, 8, 0}},
         9,
         13,
         [](Unit u) { return IsFacingRight(u.GetDirection()); }},
        {"grow",
         {{11, 10, 100, 150}},
         10,
         11,
         [](Unit u) {
             return u.m_look.bodyScale == Point{150, 150};
         }},
        {"least height", {{12, kFloor + 40}, {30, 3}}, 3, 5, [](Unit u) { return u.m_nY == kFloor + 40; }},
        {"draw mode",
         {{13, 128, 60}, {13, kKeep, 90}, {30, 3}},
         3,
         5,
         [](Unit u) { return u.m_nDrawMode == 128 && u.m_nAlpha == 90; }},
        {"quake",
         {{14, 6, 20, 2}},
         1,
         1,
         [](Unit u) {
             // The list is through after one frame although the quake is to last 20, so the
             // command sets the quake going and does not wait for it.
             return u.m_look.quake.amplitude == 6 && u.m_look.quake.duration == 20 && u.m_look.quake.mode == 2;
         }},
        {"shadow", {{15, 33}, {30, 3}}, 3, 5, [](Unit u) { return u.m_look.shadowDensity == 33; }},
        {"slow rate", {{16, 40}, {30, 3}}, 3, 5, [](Unit u) { return u.m_move.slowRate == 40; }},
        {"technique", {{17, 1, 0, 0}, {29}}, 2, 2, [](Unit u) { return u.m_nWazaNo == 1; }},
        {"technique to its end", {{17, 1, 0, 0}, {31, 0}}, 10, 200, [](Unit u) { return u.IsIdle(); }},
        {"excite", {{17, -1, 0, -1}, {39, 1}}, 2, 2, [](Unit u) { return u.GetExciteStocks() >= 1; }},
        {"recoil",
         {{20, 0, 30, 80, 4, 0, 0}, {30, 3}, {32, 1}},
         12,
         30,
         [](Unit u) { return u.m_nX > 1050 && u.m_motionNo == MotionNo::Recoil; }},
        {"knocked down", {knockAway, {35, 0}}, 30, 300, [](Unit u) { return u.m_nX > 1050 && LiesForGood(u); }},
        {"up again",
         {knockAway, {35, 0}, {19}, {31, 0}},
         40,
         390,
         [](Unit u) { return u.m_motionNo == MotionNo::Stand; }},
        {"sprite frame", {{21, 8, 2, 1}}, 8, 10, [](Unit u) { return u.m_motionNo == MotionNo::Sprite; }},
        {"motion to a frame",
         {{23, 1100, 0, 1, 2, 0}, {40, 7}},
         4,
         7,
         [](Unit u) { return u.m_motionNo == MotionNo::Sprite; }},
        {"motion twice",
         {{23, 1100, 0, 2, 0, 10}, {40, 0}},
         18,
         24,
         [](Unit u) { return u.GetMotion<CMotionSprite>().m_nRepeat >= 1; }},
        {"no motion to wait for", {{40, 50}}, 1, 1, [](Unit u) { return u.m_motionNo == MotionNo::Stand; }},
        {"appear", {{24, 20}, {38}}, 19, 24, [](Unit u) { return u.GetPhase().IsNormal(); }},
        {"vanish", {{25, 20}}, 1, 1, [](Unit u) { return u.GetPhase().GetPhase() == Phase::Vanish; }},
        {"hidden for a while", {{27, 12}}, 12, 13, [](Unit u) { return u.m_look.isVisible; }},
        {"hidden for good", {{27, 0}, {30, 5}}, 5, 7, [](Unit u) { return !u.m_look.isVisible; }},
        {"wait", {{30, 25}}, 25, 26, [](Unit u) { return u.m_nX == 1000; }},
        {"idle, but not before", {{31, 25}}, 25, 26, [](Unit u) { return u.IsIdle(); }},
    };
    for (const auto& [name, lines, fewestFrames, mostFrames, holds] : kCases)
    {
        Unit unit = SetScene();
        Start(lines);
        // The limit of 400 lies above the largest bound in the table, 390, so a list that hangs
        // fails the upper bound in any row.
        const int frames = Finish();
        EXPECT_GE(frames, fewestFrames) << name;
        EXPECT_LE(frames, mostFrames) << name;
        EXPECT_TRUE(holds(unit)) << name << ": at " << unit.m_nX << ", " << unit.m_nY << " in motion "
                                 << unit.m_motionNo << ", facing " << ToDegrees(unit.GetDirection());
    }
}

TEST_F(AlgorithmCommands, ListsEndAtEverySpeed)
{
    constexpr int kOwn = -999;
    // Serves as the default upper bound, and doubled as the point where a run is given up.
    constexpr int kSome = 60; // move frames
    const struct
    {
        const char* name;
        std::vector<Line> lines;
        // Compared exactly, so a last step must not overshoot. From 1000 to 900 at a speed of 8
        // there are 12 full steps and 4 left over.
        int goal;
        int height = 0; // at which she begins
        int fewestFrames = 1;
        int mostFrames = kSome;
    } kCases[] = {
        {"glide to", {{3, 30, 1100, kKeep, kKeep}}, 1100, 0, 30, 30},
        {"glide by", {{4, 30, -70, kKeep, kKeep}}, 930, 0, 30, 30},
        {"walk", {{1, 900, kKeep, 1, 8, 1}}, 900, 0, 15},
        {"walk below a goal in the air", {{1, 900, kFloor + 300, 1, 8, 1}}, 900, 0, 15},
        {"walk above a goal on the ground", {{1, 960, kFloor, 1, 8, 1}}, 960, 200},
        {"walk, begun in the air", {{1, 900, kKeep, 1, 8, 1}}, 900, 200, 15},
        {"dash, begun in the air", {{2, 200, kKeep, 2, 10, 1}}, 1200, 200, 15},
        {"walk at her own speed, begun in the air", {{1, 900, kKeep, 1, kOwn, 1}}, 900, 200},
        {"walk, begun in a slide", {{20, 0, 10, 80, 4, 0, 0}, {1, 900, kKeep, 1, 8, 1}}, 900},
        {"slide at the speed of one who stands", {{1, 900, kKeep, 0, kOwn, 1}}, 900},
        {"walk without a speed", {{1, 900, kKeep, 1, 0, 1}}, 900},
    };
    for (const int ticks : {1, 3})
    {
        // The rates are 0 for one tick and 200 for three, and the frame bounds are multiplied by
        // the same ticks: a 30 frame glide must then take exactly 90.
        m_lpScreenSpeed->SetChannel(SlowChannel::Script, 99999, (ticks - 1) * 100, (ticks - 1) * 100);
        for (const auto& [name, lines, goal, height, fewestFrames, mostFrames] : kCases)
        {
            CMeka& unit = SetScene();
            // Comes after the frames that SetScene runs and before the list starts, so that the
            // list finds her at this height.
            unit.SetPosition(1000, kFloor + height, 0);
            Start(lines);
            const int frames = Finish(2 * kSome * ticks);
            EXPECT_GE(frames, fewestFrames * ticks) << name << ", " << ticks;
            EXPECT_LE(frames, mostFrames * ticks) << name << ", " << ticks;
            EXPECT_EQ(unit.m_nX, goal) << name << ", " << ticks;
        }
    }
}

TEST_F(AlgorithmCommands, AnAimFollowsItsUnitUnlessItIsTakenOnce)
{
    for (const int isOnce : {0, 1})
    {
        Unit unit = SetScene();
        Start({{9, 10, kOther, -1, isOnce}});
        // She has to take her aim at 1600 before the other unit moves. It then goes to 400, on her
        // other side, so an aim that follows ends facing left and one taken once still faces
        // right.
        Run(3);
        Call("Meka_Place", {kOther, 400, kFloor, 0});
        Finish();
        EXPECT_EQ(IsFacingRight(unit.GetDirection()), isOnce == 1);
    }
}

TEST_F(AlgorithmCommands, ButtonsAreHeldForTheirTime)
{
    Unit unit = SetScene();
    Start({{28, 5, 0x200}});
    Run(3);
    EXPECT_EQ(unit.m_input.held, 0x200u);
    // Three frames have been run already, so the list ends on the sixth, one after the five for
    // which the button is held.
    EXPECT_EQ(Finish(), 3);
    EXPECT_EQ(unit.m_input.held, 0u);
}

TEST_F(AlgorithmCommands, AMapObjectGlidesAndChangesItsMove)
{
    const int move = AddMove("99 Change End");
    Call("CreateMapObj", {5, 8, 0, 900, kFloor, 0, 0});
    Call("EntryMapObj", {5});
    Call("MapObj_AddAlgo4", {5, 10, 50, 0, 0});
    Call("MapObj_AddAlgo18", {5, 0, move, 0});
    Call("AlgoStart", {-1, 5});
    Call("BattleRequest1", {-1});
    // The glide takes 10 frames; the rest of the margin is for the change of move and for the
    // script to go on.
    EXPECT_NEAR(RunWhileWaiting(), 12, 2);
    const CBattleObject& object = *CBattleCommon::FindMapObject2ById(5);
    EXPECT_EQ(object.m_nX, 950);
    EXPECT_EQ(std::pair(object.m_move.running.group, object.m_move.running.move), std::pair(0, move));
}

TEST_F(AlgorithmCommands, HitsCountFromTheStartOfTheWait)
{
    for (const bool areTaken : {false, true})
    {
        CAttackResultManager& results = SetScene().GetResults();
        auto& counted = areTaken ? results.m_hitsReceived : results.m_hits;
        auto& other = areTaken ? results.m_hits : results.m_hitsReceived;
        const auto isOverAt = [&](int hits) {
            for (int frame = 0; frame < 2; ++frame)
            {
                counted.combo = counted.total = hits;
                // The opposite counter stands far above both goals, so a wait that looked at the
                // wrong one would end at once.
                other.combo = other.total = 100;
                Run(1);
            }
            return std::pair(CBattleCommon::FindBattleUnitById(kHer)->m_nAlgorithm < 0, g_nWaitWord == WaitWord::Run);
        };
        // Hits made before the start must not count. From 5, the list's 2 hits are reached at 7
        // and the script's 3 at 8, which also shows that the two waits end independently.
        counted.combo = counted.total = 5;
        Start({{areTaken ? 37 : 36, 2}});
        Call(areTaken ? "BattleRequest7" : "BattleRequest8", {kHer, 3});
        EXPECT_EQ(isOverAt(6), std::pair(false, false));
        EXPECT_EQ(isOverAt(7), std::pair(true, false));
        EXPECT_EQ(isOverAt(8), std::pair(true, true));
    }
}

TEST_F(AlgorithmCommands, TheScriptWaitsForEachMomentOfAFall)
{
    const struct
    {
        const char* request;
        bool (*holds)(Unit);
    } kCases[] = {
        {"BattleRequest3", [](Unit u) { return u.m_place.distanceMoved <= 2 * kFixedOne; }},
        {"BattleRequest4", [](Unit u) { return u.IsGrounded() && !LiesForGood(u); }},
        {"BattleRequest5", [](Unit u) { return u.IsGrounded() && !LiesForGood(u); }},
        {"BattleRequest6", LiesForGood},
    };
    for (const auto& [request, holds] : kCases)
    {
        Unit unit = SetScene();
        Start({{20, 0, 30, 60, 2, 120, 100}});
        Run(4);
        // If the moment had already come, the wait would prove nothing.
        ASSERT_FALSE(holds(unit)) << request;
        Call(request, {kHer, 2});
        // RunWhileWaiting returns its limit when the script still waits, so reaching kLong means
        // that the request never ended.
        EXPECT_LT(RunWhileWaiting(kLong), kLong) << request;
        EXPECT_TRUE(holds(unit)) << request;
    }
}

} // namespace
