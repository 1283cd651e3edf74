/*
 * Drives units by their computer algorithms, often small task trees written as text, and checks
 * from outside what they do: where they walk, how high they jump, which motion and task they are
 * in. Teach parses a text into the first algorithm of the foe's group and selects it, the tests
 * run some frames, and TraceTasks turns the sequence of current tasks into a string. The algorithm
 * is changed in place, so it has to be deselected before its tasks are replaced. The last two
 * tests load damaged bytes of an algorithm and let whole teams fight.
 */
#include "TechniqueFixture.h"
#include "battle/motion/Motion.h"
#include "sampledata/master/Units.h"
#include "waza/ToolBytes.h"
#include "waza/cpu/CpuEventTask.h"
#include "waza/unit/CpuEventGroup.h"

#include <map>
#include <set>

namespace
{

class Computer : public TechniqueFixture
{
protected:
    // Both switches are global, so they let every computer unit move and attack, not just the foe.
    // The default 0 is the algorithm that Teach rewrites.
    void SetFree(int algorithm = 0) const
    {
        g_cpuMoveEnabled = g_cpuAttackEnabled = true;
        m_foe->SelectCpuAlgorithm(algorithm);
    }

    // In place of the enemy's first algorithm; written as in Sample/Units/.
    CCpuEventGroup& Teach(const std::string& text) const
    {
        // The unit's current task is a pointer into this algorithm, so it has to let go before the
        // tasks are cleared. The change is made in the group's own record and lasts until the next
        // call.
        m_foe->SelectCpuAlgorithm(-1);
        auto& algorithm = const_cast<CCpuEventGroup&>(*m_foe->m_pMekaGroup->GetCpuEvent(0));
        algorithm.tasks.clear();
        // The reader asks for a file by name; the lambda ignores the name and hands over the text.
        sampledata::ReadAlgorithm(
            sampledata::ReadMasterText([&](const std::string&) { return host::ToUtf8(text); }, "tasks"), {}, algorithm);
        SetFree();
        return algorithm;
    }

    // The names of the tasks that it goes through in so many frames; "-" for none.
    std::string TraceTasks(int frames) const
    {
        std::string names;
        // Starting from null makes each call name the task already running, while having no task
        // at the start adds nothing. A task that ends and gives way to none adds "-", so "D-W"
        // means D, a pause, then W.
        const CCpuEventTask* last = nullptr;
        for (; frames > 0; --frames)
        {
            Run(1);
            if (const CCpuEventTask* task = m_foe->m_pCpu->GetCurrentTask(); std::exchange(last, task) != task)
                names += task ? task->name : "-";
        }
        return names;
    }
};

TEST_F(Computer, AnEnemyApproachesAttacksAndGivesWay)
{
    Begin(600);
    SetFree();
    ASSERT_GE(RunUntil([&] { return m_player->m_combat.hp < m_player->m_combat.maxHp; }, 1500), 0);
    EXPECT_LT(m_foe->m_nX - m_player->m_nX, 250);

    int x = m_foe->m_nX;
    const auto walksAway = [&] {
        // The exchange stores the new place and returns the old one, which gives the step since
        // the last frame. Step and distance have the same sign only when the foe moves away, on
        // whichever side of the player it is.
        const int step = m_foe->m_nX - std::exchange(x, m_foe->m_nX);
        return m_foe->m_motionNo == MotionNo::Walk && step * (m_foe->m_nX - m_player->m_nX) > 0;
    };
    EXPECT_GE(RunUntil(walksAway, 1500), 0);
}

TEST_F(Computer, AWarnedEnemyRollsAwayFromTheBlow)
{
    Begin(kNear);
    Teach("task W move 行動タイプ=8 移動タイプ=0\n"
          "on タイプ=1\n"
          "task D move 行動タイプ=4 移動タイプ=5 角度補正=180");
    EXPECT_EQ(TraceTasks(20), "W");
    // W runs as long as nobody attacks. The blow wakes D, whose correction of 180 turns the roll
    // away from the player, and after it the foe goes back to W.
    Enter({kAttack, 0, 0, 0});
    EXPECT_EQ(m_foe->m_motionNo, MotionNo::BackRolling);
    EXPECT_EQ(TraceTasks(50), "D-W");
    EXPECT_EQ(m_foe->m_combat.hp, m_foe->m_combat.maxHp);
    EXPECT_GT(m_foe->m_nX, kStart + kNear + 100);
}

TEST_F(Computer, JumpsAndHoversAreThoseOfTheTask)
{
    Begin(300);
    // Returns the greatest height above the floor within 300 frames. The foe is put back on its
    // place and into its stand first, so that no jump starts from the end of the last one.
    const auto rise = [&](const std::string& text) {
        m_foe->SetPosition(kStart + 300, kFloor, 0);
        m_foe->ChangeMotion(MotionNo::Stand);
        Run(5);
        Teach("task A move 確率=10000 移動タイプ=0 " + text);
        int height = 0;
        for (int frame = 0; frame < 300; ++frame)
        {
            Run(1);
            height = std::max(height, m_foe->m_nY - kFloor);
        }
        return height;
    };
    const int own = rise("ジャンプタイプ=2");
    const int high = rise("ジャンプタイプ=2 ジャンプ力=33");
    const int heavy = rise("ジャンプタイプ=2 ジャンプ力=33 重さ=800");
    EXPECT_GT(own, 50);
    EXPECT_GT(high, own * 5 / 4);
    EXPECT_GT(heavy, 20);
    EXPECT_LT(heavy, high * 3 / 4);
    // The first jump is repeated to show that the strength and weight of a task do not stay with
    // the unit afterwards.
    EXPECT_EQ(rise("ジャンプタイプ=2"), own);

    EXPECT_NEAR(rise("ジャンプタイプ=3 ジャンプ力=60"), 60, 12);
    // The two kinds of hover measure from different levels. The first rises 60 above the floor;
    // the second adds its 50 to the raised minimum height at the player's place, 100 + 50 = 150.
    m_player->m_place.minimumHeight = kFloor + 100;
    EXPECT_NEAR(rise("ジャンプタイプ=4 ジャンプ力=50"), 150, 12);
}

TEST_F(Computer, ItLooksAheadOrAtItsTarget)
{
    // The player stands to the left, so a course without correction goes left and one with 180
    // goes right. With 視点タイプ=0 the foe looks where it goes, with 1 it keeps looking left at the
    // player even while backing off.
    const struct
    {
        const char* text;
        bool goesRight;
        bool looksRight;
    } kCases[] = {
        {"移動タイプ=1 視点タイプ=0", false, false},
        {"移動タイプ=2 視点タイプ=0", false, false},
        {"移動タイプ=1 視点タイプ=0 角度補正=180", true, true},
        {"移動タイプ=2 視点タイプ=0 角度補正=180", true, true},
        {"移動タイプ=1 視点タイプ=1 角度補正=180", true, false},
        {"移動タイプ=2 視点タイプ=1 角度補正=180", true, false},
        {"移動タイプ=2 視点タイプ=1", false, false},
    };
    Begin(500);
    for (const auto& [text, goesRight, looksRight] : kCases)
    {
        m_foe->SetPosition(kStart + 500, kFloor, 0);
        m_foe->ChangeMotion(MotionNo::Stand);
        Teach(std::string("task A move 確率=10000 ") + text);
        // A few frames are left for turning round, since after them the direction must be right in
        // every single frame.
        Run(3);
        for (int frame = 0; frame < 30; ++frame)
        {
            Run(1);
            ASSERT_EQ(IsFacingRight(m_foe->GetDirection()), looksRight) << text << ", " << frame;
        }
        EXPECT_EQ(m_foe->m_nX > kStart + 500, goesRight) << text;
    }
}

TEST_F(Computer, ACourseToNobodyIsAStand)
{
    Begin(500);
    for (const char* gait : {"移動タイプ=1", "移動タイプ=2"})
    {
        Teach(std::string("task A move 行動タイプ=8 ") + gait);
        Run(20);
        EXPECT_LT(m_foe->m_nX, kStart + 500) << gait;
        // Released in the first pass, so the second gait is tried with nobody there from the
        // start. Its check of the place then holds because of the way walked before.
        if (m_player)
            m_player->Release();
        Run(30);
        const int x = m_foe->m_nX;
        Run(60);
        EXPECT_EQ(m_foe->m_nX, x) << gait;
        EXPECT_EQ(m_foe->m_motionNo, MotionNo::Stand) << gait;
    }
}

TEST_F(Computer, ItSetsOutTowardsWhoeverComes)
{
    Begin(500);
    m_player->Release();
    Run(1);
    for (const char* flags : {"15", "14"}) // its course follows the target, or is set once
    {
        Teach(std::string("task A move 行動タイプ=8 移動タイプ=1 フラグ=") + flags);
        Run(20);
        const int x = m_foe->m_nX;
        // The newcomer appears 700 to the right of where the foe has got to, so only a step to the
        // right can be an answer to it.
        const TObjectPointer<CMeka> comer(&AddUnit(kLeaderGroup, Side::Player, x + 700));
        Run(60);
        EXPECT_GT(m_foe->m_nX, x + 20) << flags;
        comer->Release();
        m_foe->TurnToSide(90);
    }
}

TEST_F(Computer, ARollGoesByItsCorrectionAndByWhereTheUnitLooks)
{
    // A correction of 0 rolls towards the player and 90 already counts as backwards. The foe is
    // made to face the player on either side, so the result must not depend on left or right.
    for (const auto& [correction, motion] : {std::pair{"0", MotionNo::FrontRolling}, {"90", MotionNo::BackRolling}})
    {
        for (const int distance : {500, -500}) // the player is on its left, then on its right
        {
            for (const char* follows : {"0", "1"})
            {
                Begin(distance);
                m_foe->SetDirection(distance > 0 ? kFaceLeft : kFaceRight);
                Teach(std::string("task A move 行動タイプ=8 移動タイプ=5 視点タイプ=0 フラグ=") + follows +
                      " 角度補正=" + correction);
                EXPECT_GE(RunUntil([&] { return m_foe->m_motionNo == motion; }, 60), 0)
                    << correction << " " << distance << " " << follows;
                m_foe->SelectCpuAlgorithm(-1); // the next one is taught something else
            }
        }
    }
}

TEST_F(Computer, ARollIsNotBegunAgainWhenItsTargetGoes)
{
    Begin(500);
    Teach("task A move 行動タイプ=8 移動タイプ=5 視点タイプ=0");
    const auto rolls = [&] {
        const int motion = m_foe->m_motionNo;
        // The frame count is what tells the same roll from a new one: two frames after the player
        // has gone, a roll begun again could not have reached frame 5.
        return (motion == MotionNo::FrontRolling || motion == MotionNo::BackRolling) &&
               m_foe->GetCurrentMotion().m_nFrame >= 5;
    };
    ASSERT_GE(RunUntil(rolls, 60), 0);
    m_player->Release();
    Run(2);
    EXPECT_TRUE(rolls());
}

TEST_F(Computer, AFallenPlayerStaysTheTargetOfItsEnemy)
{
    Begin(500);
    Teach("task A move 行動タイプ=8 移動タイプ=1");
    Run(5);
    m_player->SetHp(0);
    Run(5);
    EXPECT_EQ(m_foe->GetTarget(), m_player.Get());
}

TEST_F(Computer, TasksFollowEachOtherByTheirRules)
{
    // A task that can start only once, since it wants its unit to stand; and the end of one after five frames.
    const std::string first = "task A move 確率=10000 移動タイプ=1 自分条件=1 最小HP=100\n";
    const std::string ends = "on 終了フレーム=4\n";
    const std::string endless = " move 移動タイプ=0 ";
    const std::string never = endless + "サイズ=10,10 ";
    const std::string other = "task Z" + endless + "行動タイプ=0\n";
    // One ">" marks a child of the task above and ">>" a child of that child. In the third case A
    // ends after its five frames, B follows, and C follows B, hence "ABC". Tasks built from
    // "never" have an area of 10 by 10 while the player is 300 away, so they cannot start. Z is
    // reached only by a jump to its name.
    const std::pair<std::string, std::string> cases[] = {
        {"task A" + endless + "確率=10000\ntask B" + endless + "確率=10000 優先度=3", "B"},
        {"task A" + never + "確率=10000\ntask B" + endless + "確率=10000 CPULV=99\ntask C" + endless + "行動タイプ=8",
         "C"},
        {first + ends + "> B" + endless + "\n" + ends + ">> C" + endless, "ABC"},
        {first + ends + "> B" + endless + "選択タイプ=0\n> C" + endless, "AC"},
        {first + "on 終了フレーム=4 ジャンプタイプ=1\n> B" + endless, "A-"},
        {first + "on 終了フレーム=4 ジャンプタイプ=2 ジャンプ位置=Task.Z\n" + other, "AZ"},
        {first + ends + "> B jump ジャンプ位置=Task.Z\n" + other, "ABZ"},
        {first + "+ フラグ#2=1 サイズ#2=280,200\non タイプ=3\n> B" + endless, "AB"},
        {first + ends + "> B attack 技番号=0\n>> C" + endless, "ABC"},
        // A child that cannot start: skipped, the end, another task, and tried again until it is skipped.
        {first + ends + "> B" + never + "失敗時タイプ=2\n>> C" + endless, "A-C"},
        {first + ends + "> B" + never + "失敗時タイプ=3\n>> C" + endless, "A-"},
        {first + ends + "> B" + never + "失敗時タイプ=4,Task.Z\n" + other, "A-Z"},
        {first + ends + "> B" + never + "失敗時タイプ=0,10\n>> C" + endless, "A-C"},
        {first + ends + "> B" + never + "失敗時タイプ=1,10\n>> C" + endless, "A-"},
    };
    Begin(300);
    for (const auto& [text, expected] : cases)
    {
        m_foe->SetPosition(kStart + 300, kFloor, 0);
        m_foe->SetHp(m_foe->m_combat.maxHp);
        m_foe->ChangeMotion(MotionNo::Stand);
        Teach(text);
        Run(1);
        // The first task asks for 最小HP=100, so after its start in the frame above it cannot be
        // chosen again and disturb the order that is expected.
        m_foe->SetHp(m_foe->m_combat.maxHp / 2);
        EXPECT_EQ(TraceTasks(80), expected) << text;
    }
}

TEST_F(Computer, TreesThatLeadNowhereLeaveItStanding)
{
    // Among them are two jumps that point at each other, which would never end if they were
    // followed without limit, and jumps, techniques and types with numbers that do not exist.
    const char* const cases[] = {
        "",
        "task A move 確率=0\ntask B move 行動タイプ=8 確率=0",
        "task A attack 確率=10000 技番号=999\ntask B attack 確率=10000 技番号=-5",
        "task A attack 行動タイプ=8 技番号=999",
        "task A jump 確率=10000 ジャンプ位置=Task.B\ntask B jump 確率=10000 ジャンプ位置=Task.A",
        "task A jump 確率=10000 ジャンプ位置=77\n> B move サイズ=1,1 失敗時タイプ=4,-3",
        "task A move 確率=10000 移動タイプ=99 ジャンプタイプ=99\non タイプ=99\non 終了フレーム=2 ジャンプタイプ=2 "
        "ジャンプ位置=9",
    };
    Begin(300);
    for (const char* text : cases)
    {
        Teach(text);
        Run(40);
        ASSERT_TRUE(m_foe) << text;
        EXPECT_EQ(m_foe->m_motionNo, MotionNo::Stand) << text;
        EXPECT_EQ(m_foe->m_nX, kStart + 300) << text;
        EXPECT_FALSE(m_foe->IsInWaza()) << text;
    }
}

TEST_F(Computer, ADamagedAlgorithmIsHarmless)
{
    Begin(300);
    auto& algorithm = const_cast<CCpuEventGroup&>(*m_foe->m_pMekaGroup->GetCpuEvent(0));
    // Saved once before the loop, so each round damages a fresh copy and the changes do not add
    // up.
    const ToolBytes whole = WriteTool(ToolForm::Binary, [&](CWazaToolFile& file) { SaveRecord(file, algorithm); });
    for (int round = 0; round < 100; ++round)
    {
        ToolBytes bytes = whole;
        for (int i = 0; i < 20; ++i)
            bytes[g_randomEngine() % bytes.size()] = static_cast<std::uint8_t>(g_randomEngine());
        m_foe->SelectCpuAlgorithm(-1);
        LoadRecord(*OpenTool(ToolForm::Binary, bytes), algorithm);
        SetFree();
        m_player->SetHp(m_player->m_combat.maxHp);
        Run(20);
        ASSERT_TRUE(m_foe) << round;
    }
}

TEST_F(Computer, TwoTeamsFightToTheEnd)
{
    constexpr int kGroups[] = {28, 29, 30, 31, 32, 33, 34, 51, 53, 55, 57, 59};
    constexpr int kLongestInOneState = 400; // frames
    constexpr int kHp = 40;

    BeginFight(true);
    g_cpuAttackEnabled = true;
    std::set<int> winners;
    for (std::uint32_t seed = 0; seed < 100; ++seed)
    {
        // Units are picked with one generator while the algorithms' test above draws from the
        // other, so both are seeded; a seed named in a failure then repeats its fight alone.
        SeedRand(seed);
        g_randomEngine.Seed(seed);
        for (int i = 0; i < 4; ++i)
        {
            // The sides alternate along the ground: players at 1000 and 1260, enemies at 1130 and
            // 1390.
            const int side = i % 2 == 0 ? Side::Player : Side::Enemy;
            AddUnit(kGroups[Rand() % std::size(kGroups)], side, 1000 + 130 * i).SetHp(kHp);
        }

        // Since which frame each has had its place, motion, move and task.
        std::map<int, std::pair<std::tuple<int, int, int, const void*>, int>> since;
        std::set<int> sides;
        int frame = 0;
        do
        {
            Run(1);
            sides.clear();
            for (const CMeka& unit : GetUnits())
            {
                if (!unit.IsDead())
                    sides.insert(unit.GetSide());
                const std::tuple now(unit.m_nX, unit.m_motionNo, unit.m_nWazaNo,
                                     static_cast<const void*>(unit.m_pCpu->GetCurrentTask()));
                auto& [state, first] = since[unit.m_nId];
                // Any change of place, motion, move or task restarts the count, so only a unit
                // frozen in all four for 400 frames fails.
                if (std::exchange(state, now) != now)
                    first = frame;
                ASSERT_LT(frame - first, kLongestInOneState) << "seed " << seed << ", motion " << unit.m_motionNo;
            }
            ASSERT_LT(++frame, 6000) << "seed " << seed;
        } while (sides.size() > 1);
        // When the last of both sides fall in the same frame the set is empty and adds no winner.
        // Over all seeds each side has to win at least once.
        winners.merge(sides);

        for (CMeka& unit : GetUnits())
            unit.Release();
        Flush();
    }
    EXPECT_EQ(winners.size(), 2u);
}

} // namespace
