/*
 * Checks that questions to the global state map leave it unchanged, and that a reset for a new
 * game keeps only the script's position. Has functions and GetScriptFlag only look, while
 * GetStandMap and GetPlaneVisualMap make the record they return. Each test clears the map first.
 */
#include "state/StateMap.h"

#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

TEST(StateMap, AskingForARecordDoesNotMakeIt)
{
    g_stateMap.Clear();
    EXPECT_FALSE(HasStand(1, 2));
    EXPECT_FALSE(HasVisualCg(0));
    EXPECT_EQ(GetScriptFlag(7), 0);
    EXPECT_TRUE(g_stateMap.m_mapChild.empty());

    GetStandMap(1, 2).m_mapInt[key::X] = 40;
    // Selects the plane that GetPlaneVisualMap works on, so the picture below belongs to plane 3.
    g_stateMap.m_mapInt[key::CurrentPlane] = 3;
    GetPlaneVisualMap().m_mapInt[key::Number] = 5;
    EXPECT_FALSE(HasVisualCg(3)) << "a question about a picture is none";
    // The entry itself counts and not its value, so even 0 makes the picture exist.
    GetPlaneVisualMap().m_mapInt[key::Filter] = 0;
    EXPECT_TRUE(HasStand(1, 2));
    EXPECT_FALSE(HasStand(1, 3));
    EXPECT_FALSE(HasStand(2, 2));
    EXPECT_TRUE(HasVisualCg(3));
}

TEST(StateMap, ANewGameKeepsOnlyWhereTheScriptStands)
{
    g_systemData.baseWidth = 1280;
    g_stateMap.Clear();
    g_stateMap.m_mapString[key::ScriptFileName] = "Start";
    g_stateMap.m_mapString[key::Message] = "old";
    g_stateMap.m_mapInt[key::ScriptLabel] = 12;
    SetScriptFlag(7, 1);
    ResetStateMap();
    EXPECT_EQ(g_stateMap.GetString(key::ScriptFileName), "Start");
    EXPECT_EQ(g_stateMap.GetInt(key::ScriptLabel), 12);
    EXPECT_EQ(g_stateMap.GetString(key::Message), "");
    EXPECT_EQ(GetScriptFlag(7), 0);
    EXPECT_EQ(g_stateMap.GetInt(key::BgmNumber), -1);
    // Half of the base width, 1280 / 2.
    EXPECT_EQ(g_stateMap.GetInt(key::CenterX), 640);
    EXPECT_EQ(GetCurrentPlaneVariables().GetInt(key::Shown), 1);
}
