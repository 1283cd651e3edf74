/*
 * Keeps two layers of who fills the two roles: the party's heroines with the characters kept for
 * battles, and the character numbers that play now. Changes of the party go into the first layer;
 * PlayAsParty copies them into the second, for both roles at once or only for those marked in
 * g_playersToCome. GetPlayer binds the fields of one role from both layers.
 */
#include "game/party/PartyRoles.h"

#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"

#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

int g_playersToCome = 0; // whose places the party takes when the battle's units are gone, a bit each
const GlobalState kState(g_playersToCome);

struct Player
{
    std::int32_t& heroine;       // of the party
    std::int32_t& keptCharacter; // -1: that heroine
    int& character;              // who plays
    std::int32_t& battleHeroine; // who that is, for saves
};

// The members are references, so an assignment through the result changes the party or the global
// number itself.
Player GetPlayer(int player)
{
    BATTLESTATUS& party = g_battleStatus;
    return player == 0 ? Player{party.leader, party.leaderCharacter, g_leaderCharNo, party.battleLeader}
                       : Player{party.partner, party.partnerCharacter, g_partnerCharNo, party.battlePartner};
}

// Bit 0 is the leader and bit 1 the partner.
constexpr int kBoth = 3;

void PlayAsParty(int players)
{
    // Taken before the loop, so the callback runs once, with both roles in place, and only if a
    // number differs.
    const auto former = std::pair(g_leaderCharNo, g_partnerCharNo);
    for (const int player : {0, 1})
    {
        const auto [heroine, kept, character, battleHeroine] = GetPlayer(player);
        // The mask is a copy, so the bits that ChooseForBattle clears in g_playersToCome do not
        // disturb the loop.
        if (players & 1 << player)
            ChooseForBattle(player, kept >= 0 ? kept : CharNoFromHeroineIndex(heroine));
    }
    if (g_onPlayersChanged && former != std::pair(g_leaderCharNo, g_partnerCharNo))
        g_onPlayersChanged();
}

} // namespace

void ChooseForParty(int leader, int partner)
{
    GetPlayer(0).heroine = leader;
    GetPlayer(1).heroine = partner;
    for (const int player : {0, 1})
        KeepForBattles(player, CharNoFromHeroineIndex(GetPlayer(player).heroine));
}

void PlayAsParty()
{
    PlayAsParty(kBoth);
}

void ChangeParty(int leader, int partner)
{
    const int heroines[] = {leader, partner};
    for (const int player : {0, 1})
    {
        std::int32_t& heroine = GetPlayer(player).heroine;
        // An unchanged role is skipped, or its kept character would be overwritten.
        if (heroine == heroines[player])
            continue;
        heroine = heroines[player];
        KeepForBattles(player, CharNoFromHeroineIndex(heroine));
        g_playersToCome |= 1 << player;
    }
}

void OnPlayersGone()
{
    PlayAsParty(g_playersToCome);
}

int GetPlayersToCome()
{
    return g_playersToCome;
}

void SetPlayersToCome(int players)
{
    g_playersToCome = players;
}

void ChooseForBattle(int player, int character)
{
    // A direct choice cancels the pending change of this role only: 3 becomes 2 for player 0.
    g_playersToCome &= ~(1 << player);
    GetPlayer(player).character = character;
    GetPlayer(player).battleHeroine = HeroineIndexFromCharNo(character);
}

void KeepForBattles(int player, int character)
{
    GetPlayer(player).keptCharacter = character;
}

int GetHeroineInBattle(int player)
{
    // The leader's number decides for both roles.
    const bool isChosen = g_leaderCharNo >= 0;
    return isChosen ? HeroineIndexFromCharNo(GetPlayer(player).character) : GetPlayer(player).heroine;
}
