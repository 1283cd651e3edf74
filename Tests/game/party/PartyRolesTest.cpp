/*
 * Checks who plays in battle: the party's own choice, a script's choice for one battle, and one
 * that is kept. ChooseForParty takes heroine indices, while the battle calls take character
 * numbers, and PlayAsParty turns the party's choice into the current players.
 */
#include "game/party/PartyRoles.h"

#include "GameFixture.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"

#include <gtest/gtest.h>

#include <utility>

namespace
{

class PartyRoles : public GameFixture
{
protected:
    PartyRoles()
    {
        small::LoadTables();
        CBattleCommon::g_battleStatus.Initialize(false);
    }

    static auto GetPlayers() { return std::pair(GetHeroineInBattle(0), GetHeroineInBattle(1)); }
};

TEST_F(PartyRoles, AScriptsChoiceLastsUntilThePartyPlaysAgain)
{
    ChooseForParty(3, 1);
    PlayAsParty();
    EXPECT_EQ(std::pair(g_leaderCharNo, g_partnerCharNo), std::pair(30, 29));
    EXPECT_EQ(GetPlayers(), std::pair(3, 1));

    ChooseForBattle(0, 34);
    ChooseForBattle(1, -1);
    EXPECT_EQ(GetPlayers(), std::pair(6, -1));
    // An unknown number leaves the role empty, but the party's own leader is untouched, so
    // PlayAsParty can bring her back.
    ChooseForBattle(0, 51); // nobody of the party
    EXPECT_EQ(GetPlayers(), std::pair(-1, -1));
    EXPECT_EQ(CBattleCommon::g_battleStatus.leader, 3);
    PlayAsParty();
    EXPECT_EQ(GetPlayers(), std::pair(3, 1));

    KeepForBattles(0, 34);
    PlayAsParty();
    EXPECT_EQ(GetPlayers(), std::pair(6, 1));
}

TEST_F(PartyRoles, TheFieldHearsOfNewPlayersOnly)
{
    static int calls;
    // The counter is static and needs setting back.
    calls = 0;
    g_onPlayersChanged = [] { ++calls; };
    ChooseForParty(0, 2);
    PlayAsParty();
    EXPECT_EQ(calls, 1);
    ChooseForParty(0, 2);
    PlayAsParty();
    EXPECT_EQ(calls, 1);
    g_onPlayersChanged = nullptr;
}

} // namespace
