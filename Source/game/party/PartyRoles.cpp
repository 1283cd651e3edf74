#include "game/party/PartyRoles.h"

#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"

#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

bool g_isPartyNext = false;
const GlobalState kState(g_isPartyNext);

struct Player
{
    std::int32_t& heroine;       // of the party
    std::int32_t& keptCharacter; // -1: that heroine
    int& character;              // who plays
    std::int32_t& battleHeroine; // who that is, for saves
};

Player GetPlayer(int player)
{
    BATTLESTATUS& party = g_battleStatus;
    return player == 0 ? Player{party.leader, party.leaderCharacter, g_leaderCharNo, party.battleLeader}
                       : Player{party.partner, party.partnerCharacter, g_partnerCharNo, party.battlePartner};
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
    const auto former = std::pair(g_leaderCharNo, g_partnerCharNo);
    for (const int player : {0, 1})
    {
        const auto [heroine, kept, character, battleHeroine] = GetPlayer(player);
        ChooseForBattle(player, kept >= 0 ? kept : CharNoFromHeroineIndex(heroine));
    }
    if (g_onPlayersChanged && former != std::pair(g_leaderCharNo, g_partnerCharNo))
        g_onPlayersChanged();
}

void PlayAsPartyNext()
{
    g_isPartyNext = true;
}

void OnPlayersGone()
{
    if (g_isPartyNext)
        PlayAsParty();
}

void ChooseForBattle(int player, int character)
{
    g_isPartyNext = false;
    GetPlayer(player).character = character;
    GetPlayer(player).battleHeroine = HeroineIndexFromCharNo(character);
}

void KeepForBattles(int player, int character)
{
    GetPlayer(player).keptCharacter = character;
}

int GetHeroineInBattle(int player)
{
    const bool isChosen = g_leaderCharNo >= 0;
    return isChosen ? HeroineIndexFromCharNo(GetPlayer(player).character) : GetPlayer(player).heroine;
}
