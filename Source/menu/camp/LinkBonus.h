#pragma once

#include <optional>
#include <string>

// What the player is told of a present.
struct LinkBonusNotice
{
    std::string title;
    std::string secondLine;
    std::string text;
    int heroine = -1;
};

// Gives the next present that is due, each once in a game: enigmatite to a player of the previous game, then the
// weapons of the add-ons, then their accessories. One whose heroine is not in the party, or that the inventory has no
// room for, waits.
std::optional<LinkBonusNotice> GrantNextLinkBonus();
