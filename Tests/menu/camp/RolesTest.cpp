/*
 * Plays the choice of leader and partner through the character menu and checks which roles stand
 * afterwards. Both tests register the menu's maker, open the menu and call DecideChar directly,
 * then read the current menu type and the shared party.
 */
#include "menu/battle/BattleCharMenu.h"
#include "menu/camp/CampFixture.h"

#include <utility>
#include <vector>

namespace
{

using RolesTest = CampFixture;

TEST_F(RolesTest, WhatWasDecidedBeforeLeavingHolds)
{
    const struct
    {
        // After {3, 3} the partner is still -1 and the menu still open; {3, 0} names two different
        // heroines and ends it.
        std::vector<int> decided;
        bool isOver;
        std::pair<int, int> roles;
    } cases[] = {{{}, false, {0, 1}}, {{3}, false, {3, -1}}, {{3, 3}, false, {3, -1}}, {{3, 0}, true, {3, 0}}};
    g_menuMakers.push_back(CBattleCharMenu::GetMaker());
    Join({1, 3});
    for (const auto& [decided, isOver, roles] : cases)
    {
        // Resets the roles that the previous case left in the shared party.
        m_party.leader = 0;
        m_party.partner = 1;
        Open(MenuType::BattleCharacter);
        for (const int heroine : decided)
            Get<CBattleCharMenu>(MenuType::BattleCharacter).DecideChar(heroine);
        EXPECT_EQ(g_currentMenuType, isOver ? MenuType::Party : MenuType::BattleCharacter);
        Open(MenuType::Party);
        EXPECT_EQ(std::pair(m_party.leader, m_party.partner), roles);
        EXPECT_FALSE(GetMenuObject(MenuType::BattleCharacter));
    }
}

TEST_F(RolesTest, WhoIsAloneIsNotAskedForAPartner)
{
    g_menuMakers.push_back(CBattleCharMenu::GetMaker());
    Open(MenuType::BattleCharacter);
    Get<CBattleCharMenu>(MenuType::BattleCharacter).DecideChar(0);
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
    EXPECT_EQ(m_party.leader, 0);
}

} // namespace
