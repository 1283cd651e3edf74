/*
 * Plays a sample move in a battle and checks where its object is whenever a block ends. The
 * fixture loads the group first, AddWisp starts the object at a fixed place, and RunBlock steps
 * the battle until the object's running id changes, calling `look` for values that matter only
 * along the way. One test goes through the whole course, and another compares the same blocks at
 * normal speed and in slow motion. The last plays a few motion events of its own and reads the
 * time within the motion.
 */
#include "battle/mode/BattleFixture.h"
#include "battle/object/ScreenSpeed.h"
#include "waza/asset/MotionGroupManager.h"

namespace
{

// The flame of Sample/Moves/Tour.txt.
class SampleMove : public BattleFixture
{
protected:
    static constexpr int kTour = 49;
    static constexpr int kStartX = 1000;

    SampleMove() { g_wazaGroupManager->LoadGroup(kTour); }

    static CBattleObject& AddWisp()
    {
        CBattleObjectParam param;
        param.moveGroup = kTour;
        param.move = 0;
        param.position = {kStartX, kFloor, 0};
        param.direction = kFaceRight;
        // The first round of blocks takes 30 of this, which the test reads as 70.
        param.hp = 100;
        CBattleObject* wisp = CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
        Flush();
        return *wisp;
    }

    // Runs frames while the block lasts, and looks at the object after each.
    static void RunBlock(
        const CBattleObject& wisp, const std::function<void()>& look = [] {})
    {
        // A copy, not a reference: `running` changes in place, and the loop ends when it differs
        // from the block it began with.
        const MoveId block = wisp.m_move.running;
        for (int frames = 0; wisp.m_move.running == block; ++frames)
        {
            // Stops a block that does not end. The assertion leaves only this function, so the
            // test goes on to its next line, though it has failed.
            ASSERT_LT(frames, 1000);
            // Looks before running, so it sees the state in which the block begins but not the one
            // after its last frame, when the next block is already running.
            look();
            Run(1);
        }
    }
};

TEST_F(SampleMove, RunsJumpsTurnsShakesAndLooksForCompanyWhenItIsWeak)
{
    AddUnit(kSmallFoe, Side::Enemy, 1900);
    // Added second on purpose: it is 300 pixels away and the other 900, so taking the first foe of
    // the list would pick the wrong one.
    CMeka& nearest = AddUnit(kSmallFoe, Side::Enemy, 700);
    CBattleObject& wisp = AddWisp();

    RunBlock(wisp);
    EXPECT_NEAR(wisp.GetX(), kStartX + 40 * 6 - 30, 12);

    int top = kFloor;
    RunBlock(wisp, [&] { top = std::max(top, wisp.GetY()); });
    EXPECT_NEAR(top - kFloor, 12 * 12, 12);
    EXPECT_EQ(wisp.GetY(), kFloor);

    RunBlock(wisp);
    EXPECT_EQ(wisp.GetDirection(), kFaceLeft);

    // The shake swings to both sides, hence the absolute value.
    int widest = 0;
    EXPECT_EQ(wisp.m_nAlpha, 0xFF3C3C);
    RunBlock(wisp, [&] { widest = std::max(widest, std::abs(wisp.m_look.quakeOffset.x)); });
    EXPECT_NEAR(widest, 7, 1);
    EXPECT_EQ(wisp.m_combat.hp, 70);
    // The move has started over from its first block. It now faces left, so the next four blocks
    // take it back to where it began, and then move 1 takes over.
    EXPECT_EQ(wisp.m_move.running, (MoveId{kTour, 0, 0, 0}));

    for (int block = 0; block < 4; ++block)
        RunBlock(wisp);
    EXPECT_NEAR(wisp.GetX(), kStartX, 12);
    EXPECT_EQ(wisp.m_move.running.move, 1);

    RunBlock(wisp);
    // The foe is moved after it was chosen, to show that the object keeps following it and does
    // not just take its place once.
    nearest.SetPosition(650, kFloor, 0);
    Run(2);
    EXPECT_EQ(wisp.GetLink(Link::Followed), &nearest);
    EXPECT_EQ(wisp.GetPosition(), (Vector3{650, nearest.GetCenterY() + 70, 0}));
}

TEST_F(SampleMove, SlowMotionKeepsItsPath)
{
    // Where it is when each of the first three blocks ends, and how high it gets.
    const auto play = [](int slowRate, int& ticks) {
        CBattleObject& wisp = AddWisp();
        wisp.m_move.slowRate = slowRate;
        // The first element is the greatest height; the x at the end of each block is added behind
        // it.
        std::vector<int> path = {kFloor};
        for (int block = 0; block < 3; ++block)
        {
            RunBlock(wisp, [&] {
                // Both plays renew this channel before each tick, so they differ only in the
                // slowRate of the object: at 0 the channel does not slow it.
                m_lpScreenSpeed->SetChannel(SlowChannel::MoveEvent, 100, 200, 200);
                path[0] = std::max(path[0], wisp.GetY());
                ++ticks;
            });
            path.push_back(wisp.GetX());
        }
        // The first object must be out of the battle before the second play begins.
        wisp.Release();
        return path;
    };
    int quickTicks = 0;
    int slowTicks = 0;
    const std::vector<int> quick = play(0, quickTicks);
    const std::vector<int> slow = play(100, slowTicks);
    // A rate of 200 makes about three ticks of one frame. The test asks for more than two and a
    // half times as many, so 100 quick ticks would need over 250 slow ones.
    EXPECT_GT(slowTicks, 5 * quickTicks / 2);
    for (std::size_t i = 0; i < quick.size(); ++i)
        EXPECT_NEAR(slow[i], quick[i], 12) << i;
}

TEST_F(SampleMove, TheKeysOfAMotionGlideIntoEachOther)
{
    const std::vector<sampledata::MotionSource> motions = sampledata::ReadMotions(sampledata::Sources("Sample"));
    const auto swing = std::ranges::find(motions, "Swing", &sampledata::MotionSource::name);
    int group = 0;
    int number = 0;
    ASSERT_TRUE(g_motionGroupManager->FindMotion(swing->fileName, &group, &number));
    // Writes one line of a move, for instance "0-2 Motion 3,4,0" for group 3, motion 4 and key 0.
    const auto key = [&](const char* frames, int index) {
        return std::string(frames) + " Motion " + std::to_string(group) + ',' + std::to_string(number) + ',' +
               std::to_string(index) + '\n';
    };

    // Its keys lie at 1, 7, 10 and 12.
    const CBattleObject& object = *Play(key("0-2", 0) + key("3-4", 1) + key("5-6", 3) + key("7", 99));
    // Key 0 is followed by key 1, so its three frames glide from 1 towards 7 in steps of 2: 1, 3,
    // 5. Key 1 is followed by key 3, which is not its neighbour, so it stays at 7. Key 3 stays at
    // 12, and the index 99, which does not exist, shows the first key again.
    std::vector<int> times;
    for (int frame = 0; frame < 8; ++frame, Run(1))
        times.push_back(ToWhole(object.m_model.time));
    EXPECT_THAT(times, testing::ElementsAre(1, 3, 5, 7, 7, 12, 12, 1));
}

} // namespace
