#pragma once

#include <string>

// Section [Ranking] of "Ranking.ini" in the player's folder. The game never writes it.
struct RankingSettings
{
    std::string host;        // with its port, if it needs one; empty: nothing is ever sent
    std::string accessId;    // which the server asks for
    std::string specialName; // a ranking user of this name always gets the same comment
};

RankingSettings ReadRankingSettings();
