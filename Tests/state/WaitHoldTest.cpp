#include "state/WaitHold.h"

#include <gtest/gtest.h>

TEST(WaitHold, TheNewestHoldShowsAndTheLastGivesTheWordBack)
{
    g_nWaitWord = WaitWord::Message;
    CWaitHold window;
    CWaitHold notice;
    window.Begin(WaitWord::Menu);
    notice.Begin(WaitWord::Show);
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    EXPECT_EQ(CWaitHold::GetWordBelow(), WaitWord::Message);
    window.End(); // the older one first
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    notice.End();
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    notice.End();
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);

    window.Begin(WaitWord::Show, CWaitHold::After::GoOn);
    notice.Begin(WaitWord::Menu);
    window.End(); // also when another one still covers it
    notice.End();
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST(WaitHold, WhoeverWroteTheWordMeanwhileWins)
{
    g_nWaitWord = WaitWord::Run;
    CWaitHold window;
    window.Begin(WaitWord::Menu);
    g_nWaitWord = WaitWord::Stopped;
    window.End();
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);

    // A load replaces the script: windows of the old scene that die later leave it alone.
    window.Begin(WaitWord::Menu);
    CWaitHold::DropAll();
    g_nWaitWord = WaitWord::Menu;
    window.End();
    EXPECT_EQ(g_nWaitWord, WaitWord::Menu);
}
