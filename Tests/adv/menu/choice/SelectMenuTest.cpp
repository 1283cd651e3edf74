/*
 * Runs short scripts that offer answers and call Select, plays input against them and reads the
 * result from script flags. The scripts store the result with an offset, so that a question still
 * open can be told from one that has ended. Beyond the answers themselves the tests cover what
 * surrounds a choice: automatic saves, the backlog, rollback values and their replay, auto mode,
 * and entries that are kept when the same question comes again.
 */
#include "adv/menu/choice/SelectMenu.h"

#include "TraceNotes.h"
#include "adv/menu/StoryFixture.h"
#include "adv/menu/choice/ChoiceRecord.h"
#include "adv/scene/message/Message.h"
#include "game/party/BattleStatus.h"
#include "state/Backlog.h"
#include "state/RollbackHistory.h"
#include "ui/text/String.h"

namespace
{

// Ask clears flag 0 and the script adds 1000 to the result, so an answer of 7 is stored as 1007.
// While Select has not returned, the flag is 0 and GetAnswer gives 0 - 1000.
constexpr int kOpen = -1000;
// Compared with the argument for the disabled answer, never with a result. Like the default of -1
// it matches no index.
constexpr int kAll = -1000;

class ChoiceMenu : public StoryFixture
{
protected:
    // With the menus hidden the keys stay with the choice; tests that need the bars or the hiding
    // of the windows set this back to 1.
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
    // Counts the entries shown, not the script's indices: row 1 is the answer with index 3. A
    // choice has to be open.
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
    // The answer with index 16 is not taken, so two entries are left.
    ASSERT_EQ(g_choiceMenu->GetChildren().size(), 2u);
    // The longer text sets the width of both, as it needs more than the minimum of 100. Centred on
    // 1280, that gives (1280 - 380) / 2 = 450.
    EXPECT_EQ(GetEntry(0).m_nWidth, 380);
    EXPECT_EQ(GetEntry(0).GetX(), 450);
    // Two answers with a pitch of 60 take 120, so the first stands at 284 and the second at 344.
    EXPECT_EQ(GetEntry(0).GetY(), (720 - 32 - 120) / 2);
    EXPECT_EQ(GetEntry(1).GetY(), GetEntry(0).GetY() + 60);
}

TEST_F(ChoiceMenu, EndsWithAResult)
{
    // The first argument of Select is the index that has the focus at the start, the second allows
    // cancelling, the fourth limits the time. Down from 0 passes 3 and reaches 7, or goes straight
    // to 7 when 3 is disabled; Up from 0 goes round to 7. After a move of the mouse the same keys
    // give 3 at 20 and 7 at 150, so the times in those rows matter.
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
        // A case that ends with an open question leaves its menu behind, and the next one must not
        // find it.
        if (g_choiceMenu)
            g_choiceMenu->Release();
        Ask(arguments, disabled);
        Play(input, 20);
        EXPECT_EQ(GetAnswer(), answer) << arguments << ": " << input;
        // The state map holds the choices just as long as the question is open.
        EXPECT_EQ(g_stateMap.FindChild(key::Choices) != nullptr, answer == kOpen);
    }
}

TEST_F(ChoiceMenu, WaitsForAPressWhenNobodyCanAnswer)
{
    const TraceNotes notes;
    for (const auto& [arguments, input, answer] : {
             std::tuple{"3", "", kOpen},
             {"3", "0 wheel -1; 2 tap Escape; 4 tap Down", kOpen},
             {"3", "0 tap Enter", +ChoiceResult::Cancelled},
             {"3", "0 click <640 340>", +ChoiceResult::Cancelled}, // where an answer would be
             {"3", "0 click <100 340>", +ChoiceResult::Cancelled},
         })
    {
        // One entry without values, so that the count after the input shows whether this answer
        // was kept.
        g_rollbackHistory.resize(1);
        g_rollbackHistory.back().values.clear();
        Ask(arguments, kAll);
        EXPECT_THAT(notes.Take(), testing::ElementsAre(testing::StartsWith("Main.bin(6): no answer of this choice")));
        Play(input, 200);
        EXPECT_EQ(GetAnswer(), answer) << input;
        // The comparison gives 1 for a question that has ended and 0 for one still open: a press
        // that ends it is kept as a value, waiting is not.
        EXPECT_EQ(g_rollbackHistory.back().values.size(), answer != kOpen) << "for a replay";
    }

    // The player refuses, the time runs out, or the script has forgotten to say what there is to choose from.
    for (const auto& [arguments, input, answer] : {std::tuple{"0, 1", "0 tap Escape", +ChoiceResult::Cancelled},
                                                   {"0, 0, 0, 200", "100 wheel 0", +ChoiceResult::TimeOut}})
    {
        Ask(arguments, kAll);
        // Where the player can refuse or the time runs out there is already a way on, so a press
        // does not end the question.
        Play("0 tap Enter; 2 click <640 340>");
        EXPECT_EQ(GetAnswer(), kOpen) << arguments;
        Play(input, 30);
        EXPECT_EQ(GetAnswer(), answer) << arguments;
    }
    Run("    SetScriptFlag(0, 0)\n    SetScriptFlag(0, 1000 + Select())\n");
    Tap({"Enter"});
    EXPECT_EQ(GetAnswer(), kOpen);
    // No note for these three either: the first two end in their own way, and the last has no
    // answers at all.
    EXPECT_THAT(notes.Take(), testing::IsEmpty());
}

TEST_F(ChoiceMenu, APressShowsTheRestOfTheTextFirst)
{
    Run("    灯台の灯りが、桟橋のむこうの海に、ゆっくりと、ゆっくりと、のびていく夜のことだった。@k\n"
        "    SetChoiceEnabled(0, \"一\", 1)\n"
        "    SetScriptFlag(0, 1000 + Select())\n");
    // The text must still be appearing after the run, or the first press would have nothing to
    // complete.
    ASSERT_FALSE(g_messageText->IsComplete());
    Tap({"Enter"});
    EXPECT_TRUE(g_messageText->IsComplete());
    EXPECT_EQ(GetScriptFlag(0), 0);
    Tap({"Enter"});
    EXPECT_EQ(GetAnswer(), ChoiceResult::Cancelled);
}

// As a script does that goes round until something has happened, in every way of reading.
TEST_F(ChoiceMenu, WhatNobodyCanAnswerIsSavedOnceHoweverOftenItIsAsked)
{
    // Both are on to show that neither of them passes the question without a press.
    g_bAutoMode = g_bSkipMode = true;
    Run("    var round = 0\n"
        "    while 1\n"
        "        round++\n"
        "        SetScriptFlag(0, round)\n"
        "        SetBackToChoice(1)\n"
        "        @m32どちらへ行こう。@k\n"
        "        SetChoiceEnabled(0, \"一\", 1)\n"
        "        Select(0, 0, 1)\n");
    Play("0 press Enter; 300 release Enter", 30);
    // The first round waits, the press ends it, and the second round waits although the key stays
    // down for 300.
    EXPECT_EQ(GetScriptFlag(0), 2) << "one press is one round";
    for (int i = 0; i < 30; ++i)
        Play("0 click <640 340>", 30);
    // Round 2 and 30 clicks more.
    EXPECT_EQ(GetScriptFlag(0), 32);
    // The slot of the first save; the rounds since then have written no other.
    EXPECT_EQ(g_settings.lastSavedSlot, 99);
    EXPECT_EQ(g_rollbackHistory.size(), 1u);

    // Now the state differs from the saved one, so the next round saves again, while the second
    // click adds no further save.
    ++CBattleCommon::g_battleStatus.money;
    Play("0 click <640 340>; 60 click <640 340>", 30);
    EXPECT_EQ(g_settings.lastSavedSlot, 100);

    // The keys lead to the menus, whose buttons take the press.
    g_stateMap.m_mapInt[key::MenuShown] = 1;
    for (const char* key : {"Right", "Tab"})
    {
        Tap({key});
        EXPECT_TRUE(g_focus) << key;
        Tap({"Escape"});
        EXPECT_FALSE(g_focus) << key;
    }
    Tap({"Down", "Enter"});
    // 32 and the two clicks make 34. Enter went to the focused button and started no new round.
    EXPECT_EQ(GetScriptFlag(0), 34);
}

TEST_F(ChoiceMenu, TheSameQuestionWaitsWhenItHasAnAnswerAtLast)
{
    Run("    for round = 0 to 1\n"
        "        SetChoiceEnabled(0, \"一\", round == 0)\n"
        "        SetScriptFlag(round, 10 + Select(0, 0, 1))\n");
    Tap({"Enter"});
    Play("40 wheel 0");
    EXPECT_EQ(GetScriptFlag(0), 10 + ChoiceResult::Cancelled);
    // The press of the first round must not answer the second, which has an answer to wait for.
    EXPECT_EQ(GetScriptFlag(1), 0);
    // The question is saved again, because its answer can now be chosen.
    EXPECT_EQ(g_settings.lastSavedSlot, 100);
    Tap({"Enter"});
    EXPECT_EQ(GetScriptFlag(1), 10);
}

TEST_F(ChoiceMenu, CannotBeCancelledWhereThatKeyHidesTheWindows)
{
    g_stateMap.m_mapInt[key::MenuShown] = 1;
    Ask("0, 1", 3);
    Play("0 tap Escape", 30);
    // The second argument allows cancelling, yet Escape hides the windows first, and pressing it
    // again only brings them back.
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
    // Back from the menu the game stays in play and not in auto mode, as the question is still
    // open; the answer brings auto mode back.
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    Tap({"Enter"});
    EXPECT_EQ(GetAnswer(), 3);
    EXPECT_EQ(g_nControllerState, ControllerState::Auto);
}

TEST_F(ChoiceMenu, LeavesALineInTheBacklogAndAPointToGoBackTo)
{
    g_stateMap.m_mapInt[key::QuickJumpId] = 4;
    Ask("3, 0, 1");
    // The third argument asks for a record of the choice, and with it comes the save.
    EXPECT_EQ(g_settings.lastSavedSlot, 99);
    Tap({"Enter"});
    ASSERT_EQ(g_backlog.size(), 1u);
    EXPECT_STREQ(g_backlog[0].text, "【選択肢】@n　答え0@n＞答え3@n　答え7@n");
    // The record counts the id up from 4, and the line in the backlog carries the new one.
    EXPECT_EQ(g_backlog[0].jumpId, 5);
    ASSERT_EQ(g_rollbackHistory.size(), 1u);
    EXPECT_EQ(g_rollbackHistory[0].scene.GetInt(key::WaitState), WaitWord::ChoiceMenu);

    // One that is not recorded is a value of that point, and a replay gets it without asking.
    Ask("7");
    Tap({"Enter"});
    g_bReplayValues = true;
    g_nReplayValueIndex = 0;
    Ask("0");
    // The question starts at 0 this time, so 7 can only be the value kept from the answer before.
    EXPECT_EQ(GetAnswer(), 7);
    EXPECT_FALSE(g_choiceMenu);
}

TEST_F(ChoiceMenu, TheSameQuestionKeepsItsEntries)
{
    // The division drops the remainder: the second text ends in 0 in the rounds 0 and 1 and in 1
    // in round 2. Only the last round therefore asks something else.
    Run("    for round = 0 to 2\n"
        "        SetChoiceEnabled(0, \"一\", round == 1)\n"
        "        SetChoiceEnabled(1, \"二\" + round / 2)\n"
        "        SetScriptFlag(round, 1 + Select())\n");
    const CObjectPointer first = &GetEntry(0);
    Play("0 tap Enter", 30);
    ASSERT_TRUE(first);
    // The entry has been kept and is merely disabled, as round 1 wants it.
    EXPECT_TRUE(GetEntry(0).IsHidden());
    Tap({"Down", "Enter"});
    // The second answer has index 1, and the script adds 1.
    EXPECT_EQ(GetScriptFlag(1), 2);
    EXPECT_FALSE(first); // another text
}

// The player refuses, the mouse beside them, and the first answer is gone when the question comes again.
TEST_F(ChoiceMenu, AMouseThatRestsBesideThemLeadsToNoDisabledAnswer)
{
    // The round is also the third argument, so the first answer is open in round 0 and disabled in
    // round 1.
    Run("    for round = 0 to 1\n"
        "        SetChoiceEnabled(0, \"一\", round)\n"
        "        SetChoiceEnabled(1, \"二\")\n"
        "        SetScriptFlag(round, 10 + Select(0, 1))\n");
    Play("0 move <10 10>; 1 move <12 10>; 20 tap Escape; 200 tap Enter; 202 tap Enter", 30);
    EXPECT_EQ(GetScriptFlag(0), 10 + ChoiceResult::Cancelled);
    // 10 + 1, the second answer. 10 would mean that the disabled one had been taken.
    EXPECT_EQ(GetScriptFlag(1), 11);
}

TEST_F(ChoiceMenu, AnswersComeOneAfterTheOther)
{
    g_settings.menuSpeed = 0;
    CSelectMenu entry(15, "灯り", 0, 0, 100, false);
    int frames = 0;
    // Counts the updates before the fade begins. An entry that never began to fade would keep the
    // loop running for good.
    for (; !entry.IsFading(); ++frames)
        entry.Update();
    EXPECT_EQ(frames, 60);
}
