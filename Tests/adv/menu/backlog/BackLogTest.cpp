/*
 * Fills the backlog, opens it with the wheel and looks at the buttons it has put on the screen.
 * The tests check how lines are stacked, how wheel and focus scroll them, and from which lines the
 * player may jump back. Entries are added oldest first while Find returns them newest first, so
 * index 0 is the last one added.
 */
#include "adv/menu/backlog/BackLog.h"

#include "adv/menu/StoryFixture.h"
#include "adv/menu/backlog/BackLogManager.h"
#include "state/Backlog.h"
#include "state/RollbackHistory.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

class BackLog : public StoryFixture
{
protected:
    BackLog()
    {
        g_menuMakers = {CBackLogManager::GetMaker()};
        g_backlogPictureHeight = 72;
    }

    static void Open()
    {
        Play("0 wheel 1", 20);
        // A failure here ends only Open; the test that called it goes on.
        ASSERT_EQ(g_nControllerState, ControllerState::Menu);
    }

    // The newest first.
    static std::vector<CButton*> Find(int kind)
    {
        std::vector<CButton*> buttons;
        // The list can hold empty places, so each pointer is tested before its kind is asked for.
        std::ranges::copy_if(g_buttonList, std::back_inserter(buttons),
                             [=](const CButton* button) { return button && button->GetKind() == kind; });
        return buttons;
    }
};

} // namespace

TEST_F(BackLog, StacksItsLinesFromTheLowerEdge)
{
    AddBacklogEntry(28, 0, {}, "顔");
    AddBacklogEntry(28, -1, {}, "@vSoriha_001声");
    AddBacklogEntry(-1, -1, {}, "地の文");
    Open();
    const std::vector<CButton*> lines = Find(ButtonKind::BacklogLine);
    const std::vector<CButton*> voices = Find(ButtonKind::BacklogVoice);
    const int padding = 2 * g_systemData.backlog.padding;
    ASSERT_EQ(lines.size(), 3u);
    ASSERT_EQ(voices.size(), 2u);
    // The newest line ends at the lower edge of the screen and is one text row of 26 high, plus
    // its padding above and below.
    EXPECT_EQ(lines[0]->GetY(), 720 - 26 - padding);
    // Here the picture height of 72 set by the fixture decides, not the text.
    EXPECT_EQ(lines[2]->m_nHeight, 72 + padding);
    EXPECT_EQ(lines[2]->GetY() + lines[2]->m_nHeight, lines[1]->GetY());
    EXPECT_EQ(voices[1]->GetY(), lines[2]->GetY());
    // Three lines fit on the screen, so there is nothing to scroll.
    EXPECT_EQ(g_scrollBar->GetLastPosition(), 0);
    EXPECT_EQ(g_focus, lines[0]);

    Play("0 tap Escape", 20);
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    EXPECT_FALSE(GetMenuObject(MenuType::Backlog) || g_scrollBar);
}

TEST_F(BackLog, ScrollsWithTheWheelAndTheFocus)
{
    for (int line = 0; line < 40; ++line)
        AddBacklogEntry(28, 0, {}, "灯り");
    Open();
    const CButton* const newest = Find(ButtonKind::BacklogLine).front();
    const CButton* const oldest = Find(ButtonKind::BacklogVoice).back();
    const int y = newest->GetY();
    Play("0 wheel 2");
    // Two notches of 40 each; the lines move down as older ones come into view.
    EXPECT_EQ(newest->GetY(), y + 80);
    Tap({"Home"});
    EXPECT_EQ(oldest->GetY(), 0);
    EXPECT_EQ(g_focus->GetY(), 0);
    Tap({"Up"}); // round to the other end
    EXPECT_EQ(newest->GetY(), y);
}

TEST_F(BackLog, LeadsBackOnlyWhereTheHistoryReaches)
{
    // The only point to go back to has the id 2. Of the entries below, lines[2] has -1, lines[1]
    // has 1 and lines[0] has 2.
    g_rollbackHistory.emplace_back().scene.m_mapInt[key::QuickJumpId] = 2;
    for (const int id : {-1, 1, 2})
        AddBacklogEntry(-1, -1, {id, 9}, "灯り");
    Open();
    const std::vector<CButton*> lines = Find(ButtonKind::BacklogLine);
    const auto asks = [&](int line) {
        GetSystemCommand().ExecuteAction(lines[line]->m_nId);
        return g_pendingConfirmation == PendingConfirmation::BacklogLine;
    };
    // The refusals come first: a confirmation once pending stays so, and a later refusal could not
    // be told from it.
    EXPECT_FALSE(asks(2));
    EXPECT_FALSE(asks(1));
    g_systemData.backlog.jump = -1;
    EXPECT_FALSE(asks(0));
    g_systemData.backlog.jump = 0;
    EXPECT_TRUE(asks(0));
    EXPECT_EQ(g_backlogJump.counter, 9);
}
