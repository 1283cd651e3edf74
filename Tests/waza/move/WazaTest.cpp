/*
 * Covers moves from the single frame window up to the groups that load and save them. Events and
 * loops lie in the groups of a block, and a move holds blocks and the turns in which they are
 * played. The byte format is pinned by a move put together by hand, whose bytes also serve as the
 * file that the tests of the group manager load through the global content pack.
 */
#include "waza/move/Waza.h"
#include "Damage.h"
#include "TempFolder.h"
#include "engine/platform/file/Pack.h"
#include "waza/ToolBytes.h"
#include "waza/event/EventVal.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/show/EventEffect.h"
#include "waza/event/show/EventSound.h"
#include "waza/move/WazaGroup.h"

#include <gtest/gtest.h>

#include <thread>

namespace
{

TEST(Frame, FollowsInsertedAndDeletedFrames)
{
    // An insertion at the very start of a window stretches it, while one before the start moves
    // it: 5 to 9 becomes 5 to 12, but 6 to 9 becomes 9 to 12.
    for (auto [window, after] : {std::pair<CFrame, CFrame>{{5, 9}, {5, 12}}, {{6, 9}, {9, 12}}, {{2, 4}, {2, 4}}})
    {
        window.InsertFrames(5, 3);
        EXPECT_EQ(window, after);
    }
    // The frames 5, 6 and 7 go. Of 6 to 9 there remain 8 and 9, which move up to 5 and 6. Of 6 to
    // 7 nothing remains, which shows as an end before the start and as the result false.
    for (auto [window, after] : {std::pair<CFrame, CFrame>{{2, 10}, {2, 7}},
                                 {{9, 12}, {6, 9}},
                                 {{2, 4}, {2, 4}},
                                 {{6, 9}, {5, 6}},
                                 {{6, 7}, {5, 4}}})
    {
        EXPECT_EQ(window.DeleteFrames(5, 3), after.end >= after.start);
        EXPECT_EQ(window, after);
    }
}

TEST(Frame, ComparesRanges)
{
    using enum RangePlace;
    for (const auto& [range, place] : {std::pair<CFrame, RangePlace>{{3, 8}, Same},
                                       {{4, 6}, Inside},
                                       {{9, 12}, Outside},
                                       {{1, 2}, Outside},
                                       {{2, 5}, Overlapping},
                                       {{1, 10}, Overlapping}})
        EXPECT_EQ((CFrame{3, 8}).CompareRange(range), place);
}

TEST(EventGroup, NestedLoopsMultiply)
{
    CEventGroup group(EventKind::Speed);
    group.AddEvent(0, 9);
    group.SetLoop(0, 9, 2);
    group.SetLoop(2, 5, 3);
    group.SetLoop(7, 8, 0);
    // The inner loop comes first, and the count of 0 has made no loop at all. The last number is
    // the count less one, times the count of the loop around it: (3 - 1) * 2 is 4.
    EXPECT_EQ(group.GetLoops(), (std::vector<CLoop>{{{2, 5}, 3, 2, 4}, {{0, 9}, 2, 1, 1}}));
    // One pass of the outer loop has 6 frames outside the inner one and 4 frames played three
    // times, which makes 18, and there are two passes.
    EXPECT_EQ(group.GetPlayedLength(), 2 * (6 + 3 * 4));
    EXPECT_EQ(group.GetPlayedLength(*group.GetLoop(1)), 6 + 3 * 4);
    EXPECT_EQ(group.GetMaxLoopDepth(), 2);
    EXPECT_EQ(group.CountLoopsAt(6), 1);

    group.SetLoop(0, 9, -1);
    EXPECT_TRUE(group.HasEndlessLoop());
    group.SetLoop(0, 9, 1);
    EXPECT_EQ(group.GetLoopCount(), 1);
}

TEST(EventGroup, DropsWhatLosesAllItsFrames)
{
    CWazaBlock block;
    block.AddEvent(EventKind::Speed, 6, 7);
    block.AddEvent(EventKind::Speed, 8, 12);
    block.SetLoop(EventKind::Speed, 5, 7, 2);
    // Takes out the frames 5 to 7. The first event and the loop lose all they have, and the second
    // event moves to 5 to 9 and becomes number 0.
    block.DeleteFrames(5, 3);
    ASSERT_EQ(block.GetEventCount(EventKind::Speed), 1);
    EXPECT_EQ(block.GetEvent(EventKind::Speed, 0)->frame, (CFrame{5, 9}));
    EXPECT_EQ(block.GetLoopCount(EventKind::Speed), 0);
    EXPECT_EQ(block.GetEvent(EventKind::Speed, 1), nullptr);
}

ToolBytes EmptyGroups(int count)
{
    // A group without events or loops is two counts of zero, four bytes each. The parentheses
    // matter: braces would make a list of bytes.
    return ToolBytes(8 * count);
}

ToolBytes EmptySlots(int count)
{
    return ToolBytes(4 * count);
}

// Worked out by hand: a speed track in a loop, a hit with only its power and one recoil, and a sound.
ToolBytes MakeBytesOfAMove()
{
    // One event with its frames and six values, then one loop from 2 to 5 with its count 3, depth
    // 1 and total 2.
    const ToolBytes speed = IntBytes({1, 0, 9, 0, 6, 0, 1, -2, 3}) + IntBytes({1, 2, 5, 3, 1, 2});
    const ToolBytes power = IntBytes({1, 0, 0, 21, 2, 0, 0, 1, 120, 0, 0, 0, 0});
    const ToolBytes direction = IntBytes({1, 0, 0, 18, 2, 2, 1, 0, 0, 0, 0, 0});
    const ToolBytes recoil = IntBytes({1, 0, 0, 0}) + ToolBytes{8, 0} +
                             IntBytes({0, 0, 0, 0, 10, 0, 100, 0, 50, 0, 0, 0, -1, 0, 0, 100, 0}) +
                             IntBytes({-999, -999, -999, -999, -999, -999}) + EmptySlots(5) + direction +
                             EmptySlots(22);
    // The slots add up to the 40 of a hit: 9 empty, the power, 12 empty, the recoil and 17 empty.
    // The zero at the end is the count of loops.
    const ToolBytes hit =
        IntBytes({1, 6, 8}) + ToolBytes{1, 0, 7, 0} + IntBytes({1, 0x200}) + ToolBytes{7, 0} +
        IntBytes({0, 0, 1, 0, 0, 0, 0, 1, 0, 100, 100, 25, 1000, 0, 0, 4, 0, 20, 0, 0, 0, 7, 30, 2, 1}) +
        EmptySlots(9) + power + EmptySlots(12) + recoil + EmptySlots(17) + IntBytes({0});
    const ToolBytes sound = IntBytes({1, 5, 5, 1, 36, 12, 100, 1, 0});
    return IntBytes({1}) + ToolBytes{0x91, 0xC5, 0, 'A', '1', 0} + IntBytes({1}) + EmptyGroups(30) + speed +
           EmptyGroups(29) + hit + EmptyGroups(12) + sound + EmptyGroups(21) + IntBytes({2, 0, 0, 0, 2});
}

TEST(Waza, HasTheBytesThatWereWorkedOutByHand)
{
    CWaza move{.name = "打", .headerName = "A1", .blocks = {{}}, .turns = {{0, 0}, {0, 2}}};
    CWazaBlock& block = move.blocks[0];
    block.AddEvent<CEventValRandom>(EventKind::Speed, 0, 9).value = {ValueBase::Zero, 6, 0, ValueBase::Previous, -2, 3};
    block.SetLoop(EventKind::Speed, 2, 5, 3);
    auto& hit = block.AddEvent<CEventHit>(EventKind::HitMeka, 6, 8);
    hit.flags = CEventHit::kGuardCrush;
    hit.hitStop = 4;
    hit.sub.Open<CEventTerm>(CEventHit::kPower).term.values = {120};
    hit.sub.Open<CEventNokezori>(CEventHit::kRecoilGround).flags = CEventNokezori::kLevelOnGround;
    for (const int slot : {CEventHit::kRecoilAir, CEventHit::kRecoilGuard, CEventHit::kRecoilDown})
        hit.sub.Remove(slot);
    block.AddEvent<CEventSe>(EventKind::Se, 5, 5).choices = {{36, 12, 100, 1}};
    // A mistake made alike in saving and loading would pass a round trip, but not a comparison
    // with bytes from elsewhere.
    EXPECT_EQ(ToBytes(move), MakeBytesOfAMove());

    CWaza loaded;
    EXPECT_TRUE(loaded.Load(*OpenTool(ToolForm::Binary, MakeBytesOfAMove())));
    EXPECT_EQ(ToBytes(loaded), MakeBytesOfAMove());
}

TEST(Waza, RemembersObjectsByTheFirstEffectThatIsPlayed)
{
    CWaza move;
    move.blocks.resize(2);
    move.blocks[0].AddEvent<CEventEffect>(EventKind::Effect, 0, 0).rememberedCount = 3;
    move.blocks[1].AddEvent(EventKind::Effect, 0, 0);
    move.blocks[1].AddEvent<CEventEffect>(EventKind::Effect, 1, 1).rememberedCount = 5;
    move.turns = {{0, 2}, {7, 0}, {1, 0}, {0, 0}};
    // The turn {0, 2} does not play block 0, or the answer would be 3, and there is no block 7.
    // Block 1 is therefore the first, and its effect with the default count is passed over in
    // favour of the next.
    EXPECT_EQ(move.GetEffectObjectCount(), 5);
}

class WazaGroups : public testing::Test
{
protected:
    // One group "A" of so many moves, and a filler row.
    void Load(int count, const ToolBytes& moves)
    {
        // The length is given because the text holds zeros. The last 0 is the filler row.
        const ToolBytes table = IntBytes({2, 1}) + TextBytes({"g\0h\0A\0", 6}) + IntBytes({count, 0});
        m_folder.Write("WazaGroup.grp", {table.begin(), table.end()});
        m_folder.Write("A.waz", {moves.begin(), moves.end()});
        g_contentPack = std::make_unique<CPack>();
        ASSERT_TRUE(g_contentPack->OpenFolder(m_folder / ""));
        ASSERT_TRUE(m_groups.Load());
    }

    void TearDown() override
    {
        // Both are globals and would otherwise reach into the next test.
        g_contentPack.reset();
        g_toolPaths = false;
    }

    TempFolder m_folder;
    CWazaGroupManager m_groups;
};

TEST_F(WazaGroups, KeepTheirMovesWhileAnybodyUsesThem)
{
    Load(1, MakeBytesOfAMove());
    EXPECT_EQ(m_groups.Get(1)->name, "未定");
    // Releasing what was not loaded must not push the count below zero, or the two loads below
    // would not outlast one release.
    m_groups.ReleaseGroup(0);
    m_groups.LoadGroup(7);
    EXPECT_EQ(m_groups.GetWaza(0, 0), nullptr);

    m_groups.LoadGroup(0);
    m_groups.LoadGroup(0);
    m_groups.ReleaseGroup(0);
    const auto playing = m_groups.GetWaza(0, 0);
    ASSERT_TRUE(playing);
    EXPECT_EQ(m_groups.GetWaza(0, 1), nullptr);
    // The last release empties the group, but the move being played lives on through its own
    // pointer.
    m_groups.ReleaseGroup(0);
    EXPECT_EQ(m_groups.GetWaza(0, 0), nullptr);
    EXPECT_EQ(playing->name, "打");
}

TEST_F(WazaGroups, AShortFileFillsUpWithEmptyMoves)
{
    Load(INT32_MAX, MakeBytesOfAMove());
    m_groups.LoadGroup(0);
    // The count of the table is cut to 65535. The file holds one move, and its end is no error.
    EXPECT_EQ(m_groups.GetWazaCount(0), 65535);
    EXPECT_EQ(m_groups.GetWaza(0, 65534)->headerName, "0001");
}

TEST_F(WazaGroups, ADamagedMoveEndsTheFileAndThoseBeforeItStay)
{
    // The second move claims 1000 blocks, far more than the bytes behind it can hold. That counts
    // as damage, unlike a file that merely ends.
    Load(3, MakeBytesOfAMove() + IntBytes({1}) + ToolBytes{0, 0} + IntBytes({1000}) + MakeBytesOfAMove());
    m_groups.LoadGroup(0);
    EXPECT_TRUE(m_groups.GetWaza(0, 0));
    EXPECT_EQ(m_groups.GetWaza(0, 1), nullptr);
}

TEST_F(WazaGroups, SaveTheMovesOfLoadedGroupsBesideTheTable)
{
    Load(1, MakeBytesOfAMove());
    m_groups.LoadGroup(0);
    CapturedSaves saved;
    EXPECT_TRUE(m_groups.Save());
    // The count comes first, because looking up a missing name with [] would add it.
    EXPECT_EQ(saved.files.size(), 2u);
    EXPECT_EQ(saved.files["Dat\\Waza\\A.waz"], MakeBytesOfAMove());

    g_toolPaths = true;
    m_groups.Save();
    m_groups.Save(ToolForm::Text);
    EXPECT_EQ(saved.files["..\\Source\\Tool\\Master\\Dat\\WazaGroup.grp"], IntBytes({2, 0, 0}));
    EXPECT_TRUE(saved.files.contains("Dat\\Txt\\WazaGroup.txt"));
    EXPECT_TRUE(saved.files.contains("Dat\\Txt\\Waza\\A.waz.txt"));
}

TEST_F(WazaGroups, TwoThreadsMayLoadAndRelease)
{
    Load(1, MakeBytesOfAMove());
    const auto use = [this] {
        for (int i = 0; i < 200; ++i)
        {
            m_groups.LoadGroup(0);
            EXPECT_TRUE(m_groups.GetWaza(0, 0));
            m_groups.ReleaseGroup(0);
        }
    };
    std::thread loader(use);
    // Both threads load before they ask, so the move has to be there although the other may be
    // releasing it at that moment.
    use();
    loader.join();
    EXPECT_EQ(m_groups.Get(0)->GetLoadCount(), 0);
}

} // namespace
