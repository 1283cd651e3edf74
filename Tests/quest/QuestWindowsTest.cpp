/*
 * Plays keys and clicks against the quest sheet, the result and the quest menu, and compares quest
 * state, wait word and script register afterwards. ShowInformation opens g_questWindow and holds
 * the script until an answer or a key closes it; the answer goes into the quest's state and
 * m_nRegisterA. The menu opens the same sheet merely for reading, and then state, battle units and
 * wait word must stay as they were. A window needs some frames before it takes input, hence the
 * waits before the keys.
 */
#include "quest/QuestFixture.h"

#include "adv/menu/SystemCommand.h"
#include "quest/QuestMenu.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

using testing::ElementsAre;

using QuestWindowsTest = QuestFixture;

TEST_F(QuestWindowsTest, TheFirstAnswerCounts)
{
    // No button has the focus at first, so Enter alone answers nothing. Escape declines even with
    // the focus on accepting, but comes too late once Enter has answered. The last click lands
    // between the two buttons.
    constexpr int kOpen = QuestState::Appeared;
    const struct
    {
        const char* input;
        int state;
    } cases[] = {
        {"0 tap Enter", kOpen},
        {"0 tap Up; +3 tap Enter", QuestState::Accepted},
        {"0 tap Right; +3 tap Enter", QuestState::Declined},
        {"0 tap Down; +3 tap Down; +3 tap Enter", QuestState::Accepted},
        {"0 tap Left; +3 tap Escape", QuestState::Declined},
        {"0 tap Left; +3 tap Enter; +3 tap Escape", QuestState::Accepted},
        {"0 click <420 625>", QuestState::Accepted},
        {"0 click <860 650>", QuestState::Declined},
        {"0 click <640 635>", kOpen},
    };
    for (const auto& [input, state] : cases)
    {
        Quests().ShowInformation(0, true);
        // Set after the sheet is open, so that a state other than Appeared can only come from the
        // input.
        Quests().SetQuestState(0, kOpen);
        // An answer writes 1 or 0, so -1 shows that none was written.
        g_mainScript->m_nRegisterA = -1;
        Wait(12);
        Play(input, 30);
        const bool isOpen = state == kOpen;
        EXPECT_EQ(State(0), state) << input;
        EXPECT_EQ(g_mainScript->m_nRegisterA, isOpen ? -1 : state == QuestState::Accepted) << input;
        EXPECT_EQ(g_nWaitWord, isOpen ? WaitWord::ChoiceMenu : WaitWord::Stopped) << input;
        EXPECT_EQ(g_stateMap.m_mapInt.contains(key::ShownQuestId), isOpen) << input;
        EXPECT_EQ(g_stateMap.GetInt(key::MenuShown), !isOpen) << input;
    }
}

TEST_F(QuestWindowsTest, TheFourthButtonGivesAndTakesTheFocus)
{
    g_focusQuestAnswer = FocusQuestAnswer;
    Quests().ShowInformation(0, true);
    Wait(12);
    // Right puts the focus on declining and Tab takes it away from the answers, so Enter leaves
    // the quest alone. The second Tab brings it back to accepting, not to where it was.
    Tap({"Right", "Tab", "Enter"});
    ASSERT_EQ(State(0), QuestState::NotMet);
    Tap({"Tab", "Enter"});
    EXPECT_EQ(State(0), QuestState::Accepted);
}

TEST_F(QuestWindowsTest, SkipModeRestsDuringAnAnnouncement)
{
    g_settings.skipEndsAtChoice = 0;
    g_bSkipMode = true;
    g_nControllerState = ControllerState::Skip;
    Quests().ShowInformation(0, true);
    Wait(12);
    // The controller plays normally while the sheet is open and returns to skipping after the
    // answer.
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    Play("0 tap Escape", 30);
    EXPECT_EQ(g_nControllerState, ControllerState::Skip);
}

TEST_F(QuestWindowsTest, ASheetWithoutButtonsAcceptsItsQuest)
{
    m_party.battleUnits.resize(2);
    Quests().ShowInformation(1, false);
    Play("2 tap Enter", 30); // too early
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    Play("0 tap Enter", 30);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    EXPECT_EQ(State(1), QuestState::Accepted);
    // Accepting a quest through its sheet also empties the list of battle units.
    EXPECT_TRUE(m_party.battleUnits.empty());
}

TEST_F(QuestWindowsTest, AResultTakesThePlaceOfAnOpenWindow)
{
    Quests().ShowInformation(0, false);
    Quests().ShowResult(0);
    // No frame is run between the two calls: the open window is gone as soon as ShowResult
    // returns.
    EXPECT_FALSE(g_questWindow);
    EXPECT_EQ(State(0), QuestState::Finished);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
}

TEST_F(QuestWindowsTest, TheResultOutlastsCancelAndEndsWithDecide)
{
    Quests().ShowResult(0);
    Wait(31);
    Play("0 tap Escape; +5 tap Escape; +5 tap Escape", 100);
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    EXPECT_TRUE(g_stateMap.GetInt(key::ExperienceShown));
    Play("0 tap Enter", 55);
    // The experience display is switched off first; the script goes on only some frames later,
    // between the 55th and the 65th.
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    EXPECT_FALSE(g_stateMap.GetInt(key::ExperienceShown));
    RunFrames(10);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

class QuestMenuTest : public QuestFixture
{
protected:
    QuestMenuTest() { g_menuMakers.push_back(CQuestMenu::GetMaker()); }

    // The reference is good only as long as the menu stays open. A menu of another type makes the
    // cast throw.
    static CQuestMenu& Open()
    {
        CMenuManager::GetInstance().OpenMenu(MenuType::Quest, -1);
        Wait(20);
        return dynamic_cast<CQuestMenu&>(*GetMenuObject(MenuType::Quest));
    }
};

TEST_F(QuestMenuTest, FiltersGoByStateAndId)
{
    for (const auto& [id, state] : {std::pair(0, 5), {2, 1}, {3, 2}, {11, 4}, {12, 6}, {40, 3}, {41, 7}, {46, 9}})
        Quests().SetQuestState(id, state);
    CQuestMenu& menu = Open();
    // Quest 20 was never given a state: opening the menu lets it appear, but state 1 is listed
    // under no filter, not even the last.
    EXPECT_EQ(State(20), QuestState::Appeared);
    EXPECT_THAT(menu.GetListedQuests(), ElementsAre(0, 12));

    // The first two filters go by state and leave out quest 46 with its 9. The next two go by id
    // and together make up the last list.
    const std::vector<int> listed[] = {{3, 11, 40, 41}, {0, 3, 11, 41}, {12, 40, 46}, {0, 3, 11, 12, 40, 41, 46}};
    for (const std::vector<int>& quests : listed)
    {
        Tap({"Down", "Enter"});
        EXPECT_EQ(menu.GetListedQuests(), quests);
    }
    // A number past the five filters gives an empty list.
    menu.SetFilter(5);
    EXPECT_THAT(menu.GetListedQuests(), ElementsAre());
}

TEST_F(QuestMenuTest, ButtonsAreHitWhereTheyHaveScrolledTo)
{
    for (int id = 0; id < 20; ++id)
        Quests().SetQuestState(id, QuestState::Accepted);
    Open();
    EXPECT_EQ(g_scrollBar->GetTotal(), 50 + 64 * 20);
    g_scrollBar->SetPosition(128);
    Play("0 move <700 60>");
    ASSERT_TRUE(g_focus);
    // Scrolled by 128, or two rows of 64, the pointer at height 60 hits the third button. GetY
    // counts from the top of the list, not of the screen.
    EXPECT_EQ(g_focus->GetY(), 50 + 128);
}

TEST_F(QuestMenuTest, ReadingAQuestChangesNothingEvenWhenTheMenuGoesFirst)
{
    Quests().SetQuestState(0, QuestState::Finished);
    m_party.battleUnits.resize(2);
    Open().SetFilter(CQuestMenu::All);
    Tap({"Right", "Enter"});
    ASSERT_TRUE(g_questWindow);
    Play("0 tap Escape", 30);
    EXPECT_EQ(g_currentMenuType, MenuType::Quest);

    Tap({"Enter"});
    ASSERT_TRUE(g_questWindow);
    // The second Escape follows so soon that the menu closes while the sheet is still going away.
    Play("0 tap Escape; +3 tap Escape", 40);
    EXPECT_EQ(g_currentMenuType, MenuType::None);
    EXPECT_EQ(State(0), QuestState::Finished);
    EXPECT_EQ(m_party.battleUnits.size(), 2u);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
}

} // namespace
