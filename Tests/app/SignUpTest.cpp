// Lower floors cannot know whether anybody has signed up for what they declare. Here all floors meet.

#include "app/SignUp.h"

#include "adv/menu/MenuTable.h"
#include "battle/mode/BattleModes.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "game/PendingActions.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <sstream>
#include <string>

namespace
{

// The static calls SignUp once in the process, although GoogleTest builds a new fixture for each
// test. The tables are global, and the tests below expect exactly one row for an entry.
class SignUpTest : public testing::Test
{
protected:
    SignUpTest() { [[maybe_unused]] static const bool isSignedUp = (SignUp(), true); }
};

TEST_F(SignUpTest, EveryCommandHasItsFunction)
{
    for (const auto list : kCommandLists)
        for (const CommandInfo& command : list)
            EXPECT_NE(FindCommand(command.id), nullptr) << command.name;
}

// A command as docs/commands.md writes it: Wait(time, mode). What "not given" stands for is left out.
std::string GetWords(const CommandInfo& command)
{
    // With the parameters "$time ?mode=2" the command Wait becomes Wait(time, mode = 2). If the
    // value after the sign equals notGiven, only the name stays, and without parameters the
    // brackets are empty.
    const std::string notGiven = std::to_string(kOmittedParameter);
    std::string words = std::string(command.name) + '(';
    std::istringstream parameters{std::string(command.parameters)};
    for (std::string parameter; parameters >> parameter;)
    {
        const std::size_t begin = parameter.find_first_not_of("$?");
        const std::size_t end = parameter.find('=');
        // The first parameter follows the bracket and gets no comma. Without a default, end is
        // npos, and substr then takes the rest of the word.
        words += (words.back() == '(' ? "" : ", ") + parameter.substr(begin, end - begin);
        if (end != std::string::npos && parameter.substr(end + 1) != notGiven)
            words += " = " + parameter.substr(end + 1);
    }
    return words + ')';
}

// In a sentence that says what it does. Nothing writes that page but us.
TEST_F(SignUpTest, EveryCommandStandsInItsPage)
{
    std::ifstream file("docs/commands.md");
    const std::string page{std::istreambuf_iterator<char>(file), {}};
    // A file that cannot be opened reads as an empty page. Stopping here gives one failure instead
    // of one for each command. The path is relative, so the test has to run from the folder that
    // holds docs.
    ASSERT_FALSE(page.empty());
    for (const auto list : kCommandLists)
        for (const CommandInfo& command : list)
            EXPECT_NE(page.find('`' + GetWords(command) + '`'), page.npos)
                << "docs/commands.md lacks `" << GetWords(command) << '`';
}

// Its result would be missing among the values that a replay gets.
TEST_F(SignUpTest, WhatAReplayPassesOverAnswersNothing)
{
    for (const auto list : kCommandLists)
        for (const CommandInfo& command : list)
            EXPECT_TRUE(command.replay != CommandInfo::PassedOver || command.result == CommandInfo::None)
                << command.name;
}

TEST_F(SignUpTest, EveryMenuHasOneMaker)
{
    for (int type = 0; type < MenuType::Count; ++type)
    {
        // Fails for a missing maker as well as for a doubled one, and ends the test there, because
        // the next line needs the row to exist.
        ASSERT_EQ(std::ranges::count(g_menuMakers, type, &MenuMaker::type), 1) << type;
        EXPECT_NE(FindMenuMaker(type)->make, nullptr) << type;
    }
}

TEST_F(SignUpTest, EveryBattleModeHasOneManager)
{
    for (const int mode : {BattleMode::Script, BattleMode::Adventure, BattleMode::Practice, BattleMode::FreeAction,
                           BattleMode::FieldMap, BattleMode::Checker})
        EXPECT_EQ(std::ranges::count(g_battleModes, mode, &BattleModeRow::mode), 1) << mode;
}

TEST_F(SignUpTest, WhatThePlayerConfirmsIsCarriedOut)
{
    // Confirmations are single bits, so doubling goes from one to the next; the actions below are
    // plain consecutive numbers. A new value inside either range is checked without a change here,
    // but one added past the last needs the bound moved.
    for (int question = PendingConfirmation::SaveFromStory; question <= PendingConfirmation::ScriptQuestion;
         question *= 2)
        EXPECT_EQ(std::ranges::count(g_confirmedSteps, question, &ConfirmedStep::confirmation), 1) << question;
    for (int action = PendingAction::Load; action <= PendingAction::EnterPractice; ++action)
        EXPECT_EQ(std::ranges::count(g_pendingActionSteps, action, &PendingActionStep::action), 1) << action;
}

} // namespace
