/*
 * Checks the small effects that lie over the game: experience plates, notices of rare items, item
 * lists and title cards. Each is a registered object that runs by frames and removes itself, so
 * most tests count frames until its pointer becomes empty. Plates hold experience that is not yet
 * paid, and notices and cards hold the script through g_nWaitWord. Both have to be handed back
 * once, whichever way the effect ends.
 */
#include "game/party/ItemCreation.h"
#include "menu/common/popup/GetItemEffect.h"
#include "menu/common/popup/PlaceTimeEffect.h"
#include "reward/RewardFixture.h"
#include "reward/effect/BattleInEffect.h"
#include "reward/effect/ChapterCards.h"
#include "reward/result/ResultGetItemWindow.h"
#include "state/StateMap.h"

#include <functional>
#include <memory>
#include <utility>

namespace
{

class PopupTest : public RewardFixture
{
protected:
    // The registry takes over the object. The pointer returned does not keep it alive but turns
    // empty when it is gone, which CountFrames relies on.
    template <class Effect, class... Arguments>
    static TObjectPointer<Effect> Show(Arguments... arguments)
    {
        const TObjectPointer<Effect> effect(RegisterObject(std::make_unique<Effect>(arguments...)));
        Flush();
        return effect;
    }

    static int CountFrames(const auto& effect)
    {
        int frames = 0;
        for (; effect && frames < 2000; ++frames)
            RunFrames(1);
        return frames;
    }
};

TEST_F(PopupTest, PlatesHandOverTheirExperienceOnceHoweverTheyEnd)
{
    const std::function<void()> ends[] = {
        [] {},
        [&] { m_popups.FinishAll(); },
        [&] { m_popups.CloseAll(); },
        [&] { m_popups.ShowExperienceTimed(-1); },
        [] { ReleaseRewards(); },
    };
    // Letting it run, finishing, closing, opening new plates and releasing must all come to the
    // same sum.
    for (const auto& end : ends)
    {
        for (const int frames : {0, 80, 130}) // sliding in, counting, in the flash of a level
        {
            SCOPED_TRACE(testing::Message() << "end " << &end - ends << " after " << frames);
            StartGame();
            m_popups.ShowExperienceTimed(-1);
            m_popups.SetPendingExperience(99);
            RunFrames(frames);
            EXPECT_FALSE(m_popups.IsExperienceIdle());
            end();
            RunFrames(600);
            EXPECT_TRUE(m_popups.IsExperienceIdle());
            // Releasing once more before the check would bring out any experience that was still
            // held and pay it a second time.
            ReleaseRewards();
            // The partner gets half, rounded up: 99 gives her 50.
            EXPECT_EQ(std::pair(m_leader.experience, m_partner.experience), std::pair(99, 50));
            EXPECT_EQ(m_leader.stats[Stat::Stamina].base, 900 + 3 * 60);
        }
    }
}

TEST_F(PopupTest, PlatesAndScriptWaitForTheLastNotice)
{
    m_popups.ShowExperienceTimed(-1);
    m_popups.SetPendingExperience(5);
    m_popups.ShowGetItemRare("a", "b", "c", -1);
    m_popups.ShowGetItemRare("d", "e", "f\ng", 9);
    RunFrames(20);
    Press(); // too early
    RunFrames(200);
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    // The plates were ordered first, yet they pay nothing while a notice is open.
    EXPECT_EQ(m_leader.experience, 0);
    // Cancel closes a notice just as Decide does.
    Press(InputBit::Cancel);
    RunFrames(200);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_EQ(m_leader.experience, 5);
}

TEST_F(PopupTest, ItemsAreShownOneByOne)
{
    const auto list = Show<CGetItemEffect>(320);
    for (int line = 0; line < 3; ++line)
        list->AddLine(CreateCommandItem(small::Punch, 1, true));
    // The waits add up: the first line comes in frame 40, the second in frame 60.
    for (const auto& [frames, lines] : {std::pair(39, 0), {1, 1}, {19, 1}, {1, 2}})
    {
        RunFrames(frames);
        EXPECT_EQ(list->GetShownLineCount(), lines);
    }
    list->Close();
    // Closing early shows the remaining lines at once, before the list fades for 30 frames.
    EXPECT_EQ(list->GetShownLineCount(), 3);
    EXPECT_EQ(CountFrames(list), 30);
}

TEST_F(PopupTest, TheResultListsSixteenLinesAtMost)
{
    const auto list = Show<CBattleResultGetItemWindow>(0);
    WeaponItem nameless{};
    // No weapon has this row, so there is no name to list and the line is left out.
    nameless.row = 99;
    list->AddLine(nameless);
    EXPECT_EQ(list->GetLineCount(), 0);
    for (int line = 0; line < 20; ++line)
        list->AddLine(CreateWeaponItem(small::Sword, 1, true));
    EXPECT_EQ(list->GetLineCount(), 16);
}

TEST_F(PopupTest, EffectsEndByThemselves)
{
    // The sums follow the phases of each effect, so a change to one phase shows up as its
    // difference.
    EXPECT_EQ(CountFrames(Show<CPlaceTimeEffect>(-1, 99)), 15 + 30 + 120 + 300 + 120);
    EXPECT_EQ(CountFrames(Show<CChapterEndEffect>(1)), 30 + 60 + 30 + 30 + 300 + 30 + 30);
    EXPECT_NEAR(CountFrames(Show<CBattleInEffect>()), 30 + 15, 1);
    const int title = CountFrames(Show<CChapterStartEffect>(1));
    EXPECT_EQ(title, 30 + 60 + 36 + 240 + 60 + 30);
    g_nSkipLevel = SkipLevel::Forced;
    // Forced skipping runs the card four times as fast: 114 frames instead of 456.
    EXPECT_EQ(CountFrames(Show<CChapterStartEffect>(1)), title / 4);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST_F(PopupTest, ASkippedCardLetsTheScriptGoOnOnce)
{
    const auto card = Show<CChapterStartEffect>(1);
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    card->Close();
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    // Stands for the next command's wait. The card is still there for one more frame and must not
    // overwrite it when it goes.
    g_nWaitWord = WaitWord::Message;
    EXPECT_EQ(CountFrames(card), 1);
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
}

} // namespace
