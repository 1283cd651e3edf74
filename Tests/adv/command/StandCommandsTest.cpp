/*
 * Runs the script commands for stands and checks that three things agree: the object that is
 * drawn, the record that the script's questions read, and the pixels of the picture. A replay
 * changes only the record, from which the objects can be rebuilt. An object may outlive its record
 * while it is leaving. Movements need frames to be run before their end can be checked, and a time
 * of 50 takes 30 of them at the usual effect speed.
 */
#include "adv/scene/stand/StandFixture.h"

#include "TraceNotes.h"
#include "game/SceneSteps.h"

namespace
{

// Reads the drawn side and the recorded side separately, so a test can tell when they differ. Both
// row helpers return -1 where there is nobody.
class StandCommands : public StandFixture
{
protected:
    static int GetRow(int position) { return FindStand(position) ? FindStand(position)->GetRow() : -1; }
    static int GetRecordedRow(int position)
    {
        return Call("IsStand", {position}) ? Call("GetStandNumber", {position}) : -1;
    }
    static Point GetPlace(int position) { return {FindStand(position)->GetX(), FindStand(position)->GetY()}; }
};

} // namespace

TEST_F(StandCommands, AStandSlidesInAtThePlayersEffectSpeed)
{
    // The index is the slide number. The goal (85, 170) is the position (80, 180) plus the offset
    // (5, -10); slide 5, for example, begins at 85 - 40 = 45 and 170 - 45 = 125.
    const Point starts[] = {{85, 170}, {65, 170},  {105, 170}, {85, 125},  {85, 215},
                            {45, 125}, {125, 125}, {45, 215},  {125, 215}, {85, 170}};
    // Halves the time: 100 would be 60 frames and takes 30.
    g_settings.effectSpeed = 24;
    for (int slide = 0; slide < std::ssize(starts); ++slide)
    {
        // The position must be free, because on a taken one the slide and the offset are ignored.
        Call("DelStandNow", {-1});
        Call("CreateStand", {Left, Normal, 5, -10, 100, slide, 100, 0});
        EXPECT_EQ(GetPlace(Left), starts[slide]) << slide;
        EXPECT_EQ(FindStand(Left)->GetValue(ActionTrack::Fade), 0);
        EXPECT_EQ(CountWait(), 30);
        EXPECT_EQ(GetPlace(Left), (Point{85, 170}));
        EXPECT_EQ(See(85, 150), kBodies[0]);
    }
}

TEST_F(StandCommands, OnATakenPositionOnlyTheExpressionChangesUnlessTheSceneIsHidden)
{
    Call("CreateStand", {Left, Normal, 5, 0, 100, 0, 0, 1});
    // This pointer turns false once its object is deleted, which tells a changed stand from a new
    // one.
    const CObjectPointer first = FindStand(Left);
    Call("CreateStand", {Left, Smile, 30, 0, 100, 1, 50, 0});
    EXPECT_EQ(CountWait(), 30);
    EXPECT_EQ(first, FindStand(Left));
    EXPECT_EQ(GetPlace(Left).x, 85);

    // With the scene hidden a new object takes over and stands at 80 + 30 = 110 at once. No wait
    // begins, although the final 0 asks for one.
    g_fillDraw.isOn = true;
    Call("CreateStand", {Left, Normal, 30, 0, 100, 1, 50, 0});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    EXPECT_FALSE(first);
    EXPECT_FALSE(FindStand(Left)->IsBusy());
    EXPECT_EQ(GetPlace(Left).x, 110);
    EXPECT_EQ(Call("GetStandBaseX", {Left}), 5);
}

TEST_F(StandCommands, ChangeStandLeavesItTransparent)
{
    Call("ChangeStandEx", {Left, Normal});
    EXPECT_EQ(See(80, 150), 0xFFFFFFu);
    Call("FadeStand", {Left, 0, 3, 100});
    Call("MoveStand", {Left, 0, 100, 0});
    EXPECT_EQ(See(180, 150), kBodies[0]);
    // The change makes the stand transparent again but keeps the shift, so the second fade shows
    // the new row at 80 + 100 = 180.
    Call("ChangeStandEx", {Left, Smile});
    EXPECT_EQ(See(180, 150), 0xFFFFFFu);
    Call("FadeStand", {Left, 0, 3, 100});
    EXPECT_EQ(See(180, 150), kBodies[1]);
}

TEST_F(StandCommands, WhoeverMakesTheGameIsToldOfAPlaceOrRowThatThereIsNot)
{
    const TraceNotes notes;
    Call("CreateStandEx", {99, Normal, 0, 50, 0});
    Call("ChangeStandEx", {Left, 99});
    EXPECT_THAT(notes.Take(), testing::ElementsAre("Tables/StandPosition.tsv has no row 99", //
                                                   "Tables/Character.tsv has no row 99"));
}

TEST_F(StandCommands, TwoChangePlacesAndAnExitTakesOneAway)
{
    Put(Left, Normal);
    Put(Right, Other);
    Call("ChangeStandPosition", {Left, Right, 50, 0});
    EXPECT_EQ(CountWait(), 30);
    EXPECT_EQ((Point{GetRow(Left), GetRow(Right)}), (Point{Other, Normal}));
    EXPECT_EQ((Point{GetRecordedRow(Left), GetRecordedRow(Right)}), (Point{Other, Normal}));
    EXPECT_EQ((Point{GetPlace(Left).x, GetPlace(Right).x}), (Point{80, 240}));

    // Leaving drops the record at once, while the drawn stand stays for 30 frames: still there
    // after 20, gone after 40.
    Call("ChangeStandPosition", {Left, Exit, 50, 1});
    const CObjectPointer leaving = FindStand(Exit);
    Call("ChangeStandPosition", {Right, Exit, 50, 1});
    // Takes the position just given up, which shows that leaving is bound to the object and not to
    // the position.
    Put(Right, Smile);
    EXPECT_EQ((Point{GetRecordedRow(Left), GetRecordedRow(Exit)}), (Point{-1, -1}));
    Run(20);
    EXPECT_TRUE(leaving);
    Run(20);
    EXPECT_FALSE(leaving);
    EXPECT_EQ(GetRow(Exit), -1);
    EXPECT_EQ(GetRow(Right), Smile) << "who came meanwhile does not leave with the others";

    // Who waits at an exit comes on from there.
    Call("CreateStandEx", {Exit, Other, 1, 50, 0});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    Call("ChangeStandPosition", {Exit, Left, 50, 0});
    EXPECT_EQ(CountWait(), 30);
    EXPECT_EQ(See(80, 150), kBodies[0]);
}

TEST_F(StandCommands, WhoLeavesHasNoRecordAndIsWaitedForUntilSheIsGone)
{
    Put(Left, Normal);
    Put(Right, Other);
    Call("DelStand", {-1, 1, 50, 0});
    EXPECT_EQ((Point{GetRecordedRow(Left), GetRecordedRow(Right)}), (Point{-1, -1}));
    EXPECT_EQ(CountWait(), 30);

    Put(Left, Normal);
    CObjectPointer leaving = FindStand(Left);
    Call("DelStand", {Left, 0, 50, 1});
    // The position now finds the newcomer while the one before is still leaving; releasing the
    // planes removes the latter without waiting for its remaining frames.
    Put(Left, Other);
    EXPECT_TRUE(leaving);
    EXPECT_EQ(GetRow(Left), Other);
    ReleasePlanes({});
    EXPECT_FALSE(leaving);

    Call("ShowVisual", {0});
    Put(Left, Normal);
    leaving = FindStand(Left);
    Call("MoveStand", {Left, 50, 10, 0});
    Call("DelStandNow", {Left, 1});
    Run(20);
    EXPECT_TRUE(leaving);
    Run(20);
    EXPECT_FALSE(leaving);
}

TEST_F(StandCommands, EachActionIsWaitedForByItsOwnWaitOnly)
{
    const struct
    {
        const char* command;
        // Only the middle arguments: position and time go before them, 0 and 1 behind, where the 1
        // makes the command begin its own wait.
        std::vector<ScriptValue> values;
        const char* wait;
    } cases[] = {
        {"MoveStand", {10, 10}, "WaitMoveStand"},
        {"ViewStand", {50}, "WaitViewStand"},
        {"ZoomStand", {50, 50}, "WaitZoomStand"},
        {"RotateStand", {90}, "WaitRotateStand"},
        {"RotateSpeedStand", {100}, "WaitRotateSpeedStand"},
        {"TurnStand", {10, 10}, "WaitTurnStand"},
        {"TurnSpeedStand", {10, 10}, "WaitTurnSpeedStand"},
        {"ShakeStand", {4, 5, 5}, "WaitShakeStand"},
        {"RasterYStand", {4, 5, 5}, "WaitRasterStand"},
        {"WaveXStand", {4, 5, 5}, "WaitWaveStand"},
        {"NoiseXStand", {4, 50}, "WaitNoiseStand"},
        {"PinbokeStand", {0, 50, 4, 1}, "WaitPinbokeStand"},
        {"AfterimageStand", {5, 0, 20, 3, 50, 100, 100}, "WaitAfterimageStand"},
        {"FadeStand", {3, 50}, "WaitFadeStand"},
    };
    for (const auto& action : cases)
    {
        Call("DelStandNow", {Left});
        Put(Left, Normal);
        std::vector<ScriptValue> arguments{Left, 50};
        arguments.insert(arguments.end(), action.values.begin(), action.values.end());
        arguments.insert(arguments.end(), {0, 1});
        Call(action.command, arguments);
        // Each wait command below overwrites the current wait, so the action's own is kept for the
        // count at the end.
        const WaitDetails own = g_wait;
        for (const auto& other : cases)
        {
            Call(other.wait, {-1});
            // Both loops go by reference over one array, so equal addresses mean the same action;
            // with copies no pair would match.
            EXPECT_EQ(HasStandWaitEnded(), &other != &action) << action.command << ' ' << other.wait;
        }
        g_wait = own;
        EXPECT_EQ(CountWait(), 30) << action.command;
    }
}

TEST_F(StandCommands, QueuedMovesCountFromThePositionAndKeepTheirOrder)
{
    Put(Right, Normal);
    // The final 1 queues, so the move starts after the fade: the place is unchanged after 30
    // frames and is (240 - 40, 180 + 5) after 62. The queued wait does not hold the script.
    Call("FadeStand", {Right, 50, 3, 50, 1});
    Call("WaitFadeStand", {Right, 1});
    Call("MoveStand", {Right, 50, -40, 5, 1});
    EXPECT_EQ(TakeWait(), WaitWord::Run);
    Run(30);
    EXPECT_EQ(GetPlace(Right), (Point{240, 180}));
    Run(32);
    EXPECT_EQ(GetPlace(Right), (Point{200, 185}));
}

TEST_F(StandCommands, RecordsBringBackTheEndOfEveryMovement)
{
    const auto play = [] {
        Call("CreateStand", {Left, Smile, 10, -5, 120, 5, 50, 1, FilterKind::Sepia | FilterKind::MirrorX, 80});
        Call("MoveStand", {Left, 50, 30, -20, 1});
        Call("ZoomStand", {Left, 50, 120, 90});
        Call("RotateStand", {Left, 50, 20});
        Call("FadeStand", {Left, 50, 3, 70});
        Call("LipsynchStand", {Left, 3, 0});
        Call("SelectPlane", {1});
        Call("CreateStandEx", {Left, Other, 1, 50, 1});
        Call("ChangeStandPosition", {Left, Right, 50, 1});
        Call("TurnStand", {Right, 50, 30, 10});
        Call("PinbokeStand", {Right, 50, 2, 40, 3, 1});
        Call("SelectPlane", {0});
    };
    // Copied before the first run, so each round starts from the same records instead of adding to
    // those of the round before.
    const CMapData empty = g_stateMap;
    play();
    Run(100);
    const std::vector<std::uint32_t> end = SeeAll();

    for (const bool isReplay : {false, true})
    {
        DeleteAllStands();
        g_stateMap = empty;
        g_bStateReplay = isReplay;
        play();
        EXPECT_EQ(!FindStand(Left), isReplay);
        g_bStateReplay = false;
        Run(10);
        // After 10 frames the movements are unfinished, or in a replay nothing is drawn, so the
        // final picture below can only come from the rebuilding.
        EXPECT_NE(SeeAll(), end);
        RebuildStands();
        EXPECT_EQ(SeeAll(), end) << isReplay;
    }
}

TEST_F(StandCommands, QuestionsHaveTheSameAnswersInAReplay)
{
    // X and Y are the upper left corner: 240 + 7 - 40 / 2 = 227 and 180 - 3 - 100 = 77. The screen
    // values are larger by the position: 227 + 240 = 467 and 77 + 180 = 257.
    const std::pair<const char*, int> answers[] = {
        {"GetStandNumber", Smile},  {"GetStandX", 227},         {"GetStandY", 77},       {"GetStandScreenX", 467},
        {"GetStandScreenY", 257},   {"GetStandPositionX", 240}, {"GetStandBaseX", 7},    {"GetStandBaseY", -3},
        {"GetStandPositionY", 180}, {"GetStandWidth", 40},      {"GetStandHeight", 100}, {"GetCharacterId", 3},
    };
    Call("ShowVisual", {1});
    Run(2);
    for (const bool isReplay : {false, true})
    {
        Call("DelStandNow", {-1});
        g_bStateReplay = isReplay;
        Call("CreateStand", {Right, Normal, 7, -3, 100});
        // The area from (20, 50) to (21, 51) is one pixel, hence the four bytes expected below.
        // Each round uses another object number, so the second cannot pass on the image of the
        // first.
        Call("CreateObjectCaptureStand", {isReplay, Right, 20, 50, 21, 51});
        Call("CreateStandEx", {Right, Smile});
        for (const auto& [question, answer] : answers)
            EXPECT_EQ(Call(question, {Right}), answer) << question << isReplay;
        EXPECT_EQ(!FindStand(Right), isReplay);
        EXPECT_THAT(GetObjectMap(0, isReplay).m_mapBinary[key::ImageData], testing::ElementsAre(0, 0, 0x64, 0xFF));
        ReleasePlanes({});
    }
}

TEST_F(StandCommands, WhatTheTablesLackHarmsNothing)
{
    // A row that cannot be drawn is still recorded, but waits for it end at once or do not begin.
    for (const int row : {+Broken, -1, 99})
    {
        Call("CreateStandEx", {Left, row, 1, 50, 0});
        EXPECT_EQ(CountWait(), 0);
        EXPECT_FALSE(FindStand(Left));
        EXPECT_EQ(GetRecordedRow(Left), row);
        Call("MoveStand", {Left, 50, 9, 9, 0, 1});
        EXPECT_EQ(TakeWait(), WaitWord::Run);
        EXPECT_EQ(Call("GetStandX", {Left}), 0);
    }
    EXPECT_EQ(Call("GetCharacterId", {99}), -1);

    Put(Right, Normal);
    Call("CreateStand", {77, Other, 30, 120, 100, 0, 0, 1});
    // The tables have no position 77, so the offset counts from (0, 0).
    EXPECT_EQ(GetPlace(77), (Point{30, 120}));
    // Changing places needs both positions in the tables; otherwise neither the objects nor the
    // records move.
    Call("ChangeStandPosition", {77, Right, 0, 1});
    Call("ChangeStandPosition", {Right, -5, 0, 1});
    EXPECT_EQ((Point{GetRecordedRow(77), GetRecordedRow(Right)}), (Point{Other, Normal}));
    EXPECT_EQ((Point{GetRow(77), GetRow(Right)}), (Point{Other, Normal}));

    Put(Right, Broken);
    EXPECT_FALSE(FindStand(Right));
}
