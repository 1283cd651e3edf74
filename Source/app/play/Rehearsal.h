#pragma once

#include <string>

// Lets the leader of a battle do all that her unit group can, one move after the other: each to its end, and each cut
// short by a hit, by a fall and by another move. Whenever she stands still again, she has to look as she did before.
//
// "" is for all moves, "38 43" for those from 38 to 43. False without a leader.
bool StartRehearsal(const std::string& moves);

bool IsRehearsing();
// "none", or what has stayed after which move.
std::string GetLeftovers();
