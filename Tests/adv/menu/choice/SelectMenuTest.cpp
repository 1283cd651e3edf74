#include "adv/menu/choice/SelectMenu.h"

#include "TraceNotes.h"
#include "adv/menu/StoryFixture.h"
#include "adv/menu/choice/ChoiceRecord.h"
#include "state/Backlog.h"
#include "state/RollbackHistory.h"

namespace
{

constexpr int kOpen = -1000;
constexpr int kAll = -1000;

class ChoiceMenu : public StoryFixture
{
protected:
    ChoiceMenu() { g_stateMap.m_mapInt[key::MenuShown] = 0; }

    // Three answers with gaps between their indices.
    void Ask(const std::string& arguments, int disabled = -1)
    {
        std::string lines = "    SetScriptFlag(0, 0)\n";
        for (const int index : {0, 3, 7})
            lines += "    SetChoiceEnabled(" + std::to_string(index) + ", \"答え" + std::to_string(index) + "\", " +
                     std::to_string(index == disabled || disabled == kAll) + ")\n";
        Run(lines + "    SetScriptFlag(0, 1000 + Select(" + arguments + "))\n");
    }

    static int GetAnswer() { return GetScriptFlag(0) - 1000; }
    static CSelectMenu& GetEntry(int row) { return static_cast<CSelectMenu&>(*g_choiceMenu->GetChildren().at(row)); }
};

} // namespace

TEST_F(ChoiceMenu, StacksItsAnswersInTheMiddle)
{
    g_systemData.choice.minWidth = 100;
    g_systemData.choice.pitch = 60;
    Run("    SetChoiceEnabled(2, \"はい\")\n"
        "    SetChoiceEnabled(9, \"一二三四五六七八九十一二三四五\")\n"
        "    SetChoiceEnabled(16, \"出ない\")\n"
        "    Select()\n");
    ASSERT_EQ(g_choiceMenu->GetChildren().size(), 2u);
    EXPECT_EQ(GetEntry(0).m_nWidth, 380);
    EXPECT_EQ(GetEntry(0).GetX(), 450);
    EXPECT_EQ(GetEntry(0).GetY(), (720 - 32 - 120) / 2);
    EXPECT_EQ(GetEntry(1).GetY(), GetEntry(0).GetY() + 60);
}

TEST_F(ChoiceMenu, EndsWithAResult)
{
    const struct
    {
        const char* arguments;
        int disabled;
        const char* input;
        int answer;
    } cases[] = {
        {"0", -1, "0 tap Down; 2 tap Down; 4 tap Enter", 7},
        {"0", -1, "0 tap Up; 2 tap Enter", 7},
        {"3", -1, "0 tap Enter", 3},
        {"3", -1, "0 move <10 10>; 1 move <12 10>; 150 tap Down; 152 tap Enter", 7}, // the mouse rests beside them
        {"3", -1, "0 move <10 10>; 1 move <12 10>; 20 tap Down; 22 tap Enter", 3},
        {"5", -1, "0 tap Enter", 0}, // no such answer
        {"0", 3, "0 tap Down; 2 tap Enter", 7},
        {"0", 0, "0 tap Enter", 3}, // the default is disabled
        {"0, 1", -1, "0 tap Escape", ChoiceResult::Cancelled},
        {"0, 0", -1, "0 tap Escape", kOpen},
        {"0, 0, 0, 100", -1, "", ChoiceResult::TimeOut},
        {"0, 0, 0, 200", -1, "", kOpen},
        {"0", -1, "0 click <640 340>", 3},
        {"0", 3, "0 click <640 340>", kOpen},
        {"0", -1, "0 click <100 340>", kOpen},
    };
    for (const auto& [arguments, disabled, input, answer] : cases)
    {
        if (g_choiceMenu)
            g_choiceMenu->Release();
        Ask(arguments, disabled);
        Play(input, 20);
        EXPECT_EQ(GetAnswer(), answer) << arguments << ": " << input;
        EXPECT_EQ(g_stateMap.FindChild(key::Choices) != nullptr, answer == kOpen);
    }
}

TEST_F(ChoiceMenu, EndsByItselfWhenNobodyCouldAnswer)
{
    const TraceNotes notes;
    g_rollbackHistory.emplace_back();
    g_stateMap.m_mapInt[key::AtHistoryPoint] = 3;
    Ask("3", kAll);
    EXPECT_EQ(GetAnswer(), ChoiceResult::Cancelled);
    EXPECT_THAT(g_rollbackHistory.back().values, testing::ElementsAre(ChoiceResult::Cancelled)); // for a replay
    EXPECT_EQ(g_stateMap.GetInt(key::AtHistoryPoint), 3) << "the next step back leads behind this point";
    EXPECT_THAT(notes.Take(), testing::ElementsAre(testing::StartsWith("Main.bin(6): no answer of this choice")));

    // The player refuses, the time runs out, or the script has forgotten to say what there is to choose from.
    g_stateMap.m_mapInt[key::AtHistoryPoint] = 3;
    for (const auto& [arguments, input, answer] : {std::tuple{"0, 1", "0 tap Escape", +ChoiceResult::Cancelled},
                                                   {"0, 0, 0, 200", "100 wheel 0", +ChoiceResult::TimeOut}})
    {
        Ask(arguments, kAll);
        EXPECT_EQ(GetAnswer(), kOpen) << arguments;
        Play(input, 30);
        EXPECT_EQ(GetAnswer(), answer) << arguments;
        EXPECT_FALSE(g_stateMap.m_mapInt.contains(key::AtHistoryPoint));
    }
    Run("    SetScriptFlag(0, 0)\n    SetScriptFlag(0, 1000 + Select())\n");
    EXPECT_EQ(GetAnswer(), kOpen);
    EXPECT_THAT(notes.Take(), testing::IsEmpty());
}

TEST_F(ChoiceMenu, TheSameQuestionWaitsWhenItHasAnAnswerAtLast)
{
    g_stateMap.m_mapInt[key::AtHistoryPoint] = 3;
    Run("    for round = 0 to 1\n"
        "        SetChoiceEnabled(0, \"一\", round == 0)\n"
        "        SetScriptFlag(round, 10 + Select())\n");
    EXPECT_EQ(GetScriptFlag(0), 10 + ChoiceResult::Cancelled);
    EXPECT_EQ(GetScriptFlag(1), 0);
    EXPECT_EQ(g_stateMap.GetInt(key::AtHistoryPoint), 3);
    Tap({"Enter"});
    EXPECT_EQ(GetScriptFlag(1), 10);
    EXPECT_FALSE(g_stateMap.m_mapInt.contains(key::AtHistoryPoint));
}

TEST_F(ChoiceMenu, CannotBeCancelledWhereThatKeyHidesTheWindows)
{
    g_stateMap.m_mapInt[key::MenuShown] = 1;
    Ask("0, 1", 3);
    Play("0 tap Escape", 30);
    EXPECT_EQ(g_nControllerState, ControllerState::WindowsHidden);
    EXPECT_TRUE(GetEntry(0).IsHidden());

    Play("0 tap Escape", 30);
    EXPECT_EQ(GetAnswer(), kOpen);
    EXPECT_TRUE(GetEntry(0).IsIdle());
    EXPECT_TRUE(GetEntry(1).IsHidden()); // still disabled
}

TEST_F(ChoiceMenu, AutoModeWaitsUntilItIsAnswered)
{
    g_bAutoMode = true;
    Ask("3");
    CMenuManager::GetInstance().OpenMenu(MenuType::Help);
    Play("20 tap Escape", 40);
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    Tap({"Enter"});
    EXPECT_EQ(GetAnswer(), 3);
    EXPECT_EQ(g_nControllerState, ControllerState::Auto);
}

TEST_F(ChoiceMenu, LeavesALineInTheBacklogAndAPointToGoBackTo)
{
    g_stateMap.m_mapInt[key::QuickJumpId] = 4;
    Ask("3, 0, 1");
    EXPECT_EQ(g_settings.lastSavedSlot, 99);
    Tap({"Enter"});
    ASSERT_EQ(g_backlog.size(), 1u);
    EXPECT_STREQ(g_backlog[0].text, "【選択肢】@n　答え0@n＞答え3@n　答え7@n");
    EXPECT_EQ(g_backlog[0].jumpId, 5);
    ASSERT_EQ(g_rollbackHistory.size(), 1u);
    EXPECT_EQ(g_rollbackHistory[0].scene.GetInt(key::WaitState), WaitWord::ChoiceMenu);

    // One that is not recorded is a value of that point, and a replay gets it without asking.
    Ask("7");
    Tap({"Enter"});
    g_bReplayValues = true;
    g_nReplayValueIndex = 0;
    Ask("0");
    EXPECT_EQ(GetAnswer(), 7);
    EXPECT_FALSE(g_choiceMenu);
}

TEST_F(ChoiceMenu, TheSameQuestionKeepsItsEntries)
{
    Run("    for round = 0 to 2\n"
        "        SetChoiceEnabled(0, \"一\", round == 1)\n"
        "        SetChoiceEnabled(1, \"二\" + round / 2)\n"
        "        SetScriptFlag(round, 1 + Select())\n");
    const CObjectPointer first = &GetEntry(0);
    Play("0 tap Enter", 30);
    ASSERT_TRUE(first);
    EXPECT_TRUE(GetEntry(0).IsHidden());
    Tap({"Down", "Enter"});
    EXPECT_EQ(GetScriptFlag(1), 2);
    EXPECT_FALSE(first); // another text
}

// The player refuses, the mouse beside them, and the first answer is gone when the question comes again.
TEST_F(ChoiceMenu, AMouseThatRestsBesideThemLeadsToNoDisabledAnswer)
{
    Run("    for round = 0 to 1\n"
        "        SetChoiceEnabled(0, \"一\", round)\n"
        "        SetChoiceEnabled(1, \"二\")\n"
        "        SetScriptFlag(round, 10 + Select(0, 1))\n");
    Play("0 move <10 10>; 1 move <12 10>; 20 tap Escape; 200 tap Enter; 202 tap Enter", 30);
    EXPECT_EQ(GetScriptFlag(0), 10 + ChoiceResult::Cancelled);
    EXPECT_EQ(GetScriptFlag(1), 11);
}

TEST_F(ChoiceMenu, AnswersComeOneAfterTheOther)
{
    g_settings.menuSpeed = 0;
    CSelectMenu entry(15, "灯り", 0, 0, 100, false);
    int frames = 0;
    for (; !entry.IsFading(); ++frames)
        entry.Update();
    EXPECT_EQ(frames, 60);
}
