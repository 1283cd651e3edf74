/*
 * Follows help pages from the event that brings them up until the player has clicked them away.
 * Each test starts with no page seen, the reverse of the base fixture, and marks or reads pages
 * from there. ReadPages plays the player, and its list of page numbers is what most checks
 * compare.
 */
#include "menu/camp/CampFixture.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

class HelpTest : public CampFixture
{
protected:
    HelpTest()
    {
        std::ranges::fill(m_party.helpSeen, 0u);
        g_mainScript.reset();
    }

    // The pages that follow each other until the player has clicked them all away.
    static std::vector<int> ReadPages()
    {
        std::vector<int> pages;
        // The limit of 10 ends the loop if a window never closes; the longer list then fails the
        // comparison.
        for (Wait(20); g_helpWindow && pages.size() < 10; Play("0 tap Enter", 25))
            pages.push_back(g_helpWindow->GetPage());
        return pages;
    }
};

TEST_F(HelpTest, ATopicIsReadToItsEndAndOnce)
{
    Open(MenuType::Status);
    EXPECT_EQ(ReadPages(), (std::vector{17, 18, 19, 16}));
    EXPECT_TRUE(m_party.IsHelpSeen(16));
    EXPECT_EQ(g_nControllerState, ControllerState::Menu);
    EXPECT_TRUE(g_focus);
    // Page 18 was read above, and 67 and -1 must open nothing either.
    for (const int page : {18, 67, -1})
        UnlockHelp(page);
    EXPECT_FALSE(g_helpWindow);
    UnlockHelp(33);
    EXPECT_EQ(ReadPages(), std::vector{33});
}

TEST_F(HelpTest, TheScriptWaitsForTheLastPage)
{
    g_nWaitWord = WaitWord::Run;
    ShowHelpPage(41, CHelpInfoWindow::Use::HoldsScript);
    Play("25 tap Enter", 30);
    // Page 41 is gone, but 42 follows it. Running the script now would let it go on beneath an
    // open page.
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    EXPECT_EQ(ReadPages(), std::vector{42});
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
}

TEST_F(HelpTest, TheMenuShowsOnlyKnownPagesAndKeepsThemOpen)
{
    // The only page seen, so Enter on the first entry opens nothing, while later presses must
    // neither replace nor close page 66.
    m_party.SetHelpSeen(66);
    Open(MenuType::Help);
    Play("0 tap Enter");
    EXPECT_FALSE(g_helpWindow);
    Play("0 tap Up; +3 tap Enter; +25 tap Up; +3 tap Enter", 25);
    ASSERT_TRUE(g_helpWindow);
    EXPECT_EQ(g_helpWindow->GetPage(), 66);

    // The party menu's first page comes while the list still closes.
    const int scroll = g_scrollBar->GetPosition();
    Play("0 tap Escape");
    EXPECT_EQ(ReadPages(), (std::vector{5, 6}));
    Open(MenuType::Help);
    EXPECT_EQ(g_scrollBar->GetPosition(), scroll);
}

} // namespace
