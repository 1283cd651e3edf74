/*
 * Checks when the bars of the story screen come and go and which of their actions are refused. The
 * pointer, a pin, an open question, a popup and skip mode each have a say in whether a bar is
 * shown. The last test goes past the bars and executes the actions directly, each under a
 * condition that forbids it, and expects the game to stay in play.
 */
#include "adv/menu/bar/StoryActions.h"

#include "adv/menu/StoryFixture.h"
#include "game/party/BattleStatus.h"
#include "state/RollbackHistory.h"
#include "state/WaitHold.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/Notices.h"

using StoryBars = StoryFixture;

TEST_F(StoryBars, ComeWithThePointerAndStayWhenPinned)
{
    Play("0 move <900 710>");
    EXPECT_EQ(g_controlBar->GetY(), 720 - g_controlBar->m_nHeight);
    EXPECT_FALSE(g_quickBar->IsShown() || g_autoBar->IsShown() || g_skipBar->IsShown());
    Play("0 move <100 710>");
    // 720 is just below the screen: the control bar has gone, while the quick bar stands at the
    // left edge.
    EXPECT_EQ(g_controlBar->GetY(), 720);
    EXPECT_EQ(g_quickBar->GetX(), 0);

    Play("0 move <550 700>; 10 click <550 700>; 12 move <600 100>");
    EXPECT_EQ(g_settings.controlBarPinned, 1);
    EXPECT_TRUE(g_controlBar->IsShown());
    // A pin does not outweigh the script: when it hides the menus, the pinned bar goes too.
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    Play("");
    EXPECT_FALSE(g_controlBar->IsShown());
}

TEST_F(StoryBars, KeepStillWhileTheirQuestionIsOpen)
{
    g_rollbackHistory.emplace_back();
    // The bar is not pinned here and the pointer has left it by 12, so only the question can be
    // holding it.
    Play("0 move <740 700>; 10 click <740 700>; 12 move <600 100>");
    EXPECT_TRUE(g_checkWindow);
    EXPECT_TRUE(g_controlBar->IsShown());
}

TEST_F(StoryBars, DoNotComeUnderAPopupThatLeavesThemNothingToDo)
{
    CWaitHold popup;
    popup.Begin(WaitWord::Show);
    Play("0 move <900 710>");
    EXPECT_FALSE(g_controlBar->IsShown());
    Tap({"Tab"});
    EXPECT_EQ(GetFocus(), -1);
    popup.End();
    Play("0 move <901 710>");
    EXPECT_TRUE(g_controlBar->IsShown());
    // The popup keeps a bar from coming but does not take away one that is already there.
    popup.Begin(WaitWord::Show);
    Play("0 move <900 710>");
    EXPECT_TRUE(g_controlBar->IsShown());
}

TEST_F(StoryBars, OnlyThatOfSkipModeShowsWhileTheGameSkips)
{
    g_settings.controlBarPinned = g_settings.skipBarPinned = 1;
    g_bSkippingRead = true;
    Play("");
    EXPECT_FALSE(g_controlBar->IsShown());
    // The focus reaches the skip bar in this state; the control bar is pinned as well and still
    // gets nothing.
    g_nControllerState = ControllerState::Skip;
    Tap({"Down"});
    EXPECT_EQ(GetFocus(), SystemButton::SkipBarPin);

    g_nControllerState = ControllerState::Play; // as at a text that is new
    Play("");
    EXPECT_EQ(GetFocus(), -1);
}

TEST_F(StoryBars, RefuseWhatCannotBeDoneNow)
{
    // The inner lambda copies the name, because it is called long after this one has returned.
    const auto set = [](const char* name) { return [=] { g_stateMap.m_mapInt[name] = 1; }; };
    const auto nothing = [] {};
    const auto choose = [this] { Run("    SetChoiceEnabled(0, \"灯り\")\n    Select()\n"); };
    const struct
    {
        int button;
        std::function<void()> prepare;
    } cases[] = {
        {SystemButton::StepBack, nothing},
        {SystemButton::Backlog, nothing},
        {SystemButton::Skip, [] { g_settings.skipReadOnly = 1; }},
        {SystemButton::NextChoice, [] { g_settings.jumpReadOnly = 1; }},
        {SystemButton::NextChoice, [] { CBattleCommon::g_battleStatus.fieldMap = 0; }},
        {SystemButton::NextChoice, set(key::PanelsHidden)},
        {SystemButton::SaveMenu, set(key::SaveDisabled)},
        {SystemButton::LoadMenu, set(key::SaveDisabled)},
        {SystemButton::Auto, choose},
        {SystemButton::Skip, choose},
        {SystemButton::NextChoice, choose},
    };
    for (const auto& [button, prepare] : cases)
    {
        // What a case prepares is global and would forbid the next one too, so everything is put
        // back. A choice that has been opened is not, which is why those cases stand last.
        g_settings = DefaultSettings();
        CBattleCommon::g_battleStatus.fieldMap = -1;
        g_stateMap.m_mapInt[key::PanelsHidden] = g_stateMap.m_mapInt[key::SaveDisabled] = 0;
        prepare();
        GetSystemCommand().ExecuteAction(button);
        EXPECT_EQ(g_nControllerState, ControllerState::Play) << button;
    }
}
