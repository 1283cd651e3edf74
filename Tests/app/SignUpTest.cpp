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

namespace
{

class SignUpTest : public testing::Test
{
protected:
    SignUpTest() { [[maybe_unused]] static const bool isSignedUp = (SignUp(), true); }
};

TEST_F(SignUpTest, EveryCommandHasItsFunction)
{
    int count = 0;
    for (const auto list : kCommandLists)
    {
        for (const CommandInfo& command : list)
        {
            EXPECT_NE(FindCommand(command.id), nullptr) << command.name;
            ++count;
        }
    }
    EXPECT_EQ(count, 787);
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
    for (int question = PendingConfirmation::SaveFromStory; question <= PendingConfirmation::ScriptQuestion;
         question *= 2)
        EXPECT_EQ(std::ranges::count(g_confirmedSteps, question, &ConfirmedStep::confirmation), 1) << question;
    for (int action = PendingAction::Load; action <= PendingAction::EnterPractice; ++action)
        EXPECT_EQ(std::ranges::count(g_pendingActionSteps, action, &PendingActionStep::action), 1) << action;
}

} // namespace
