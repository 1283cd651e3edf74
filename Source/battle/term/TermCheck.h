#pragma once

class CBattleObject;
struct CTerm;
struct CTermChange;

// Terms as conditions. Main thread.

// Only Yes counts as true.
enum class TermAnswer
{
    No = 0,
    Restricted = 1, // the path leaves the group that g_termRestrictGroup allows
    Yes = 2,
    NoObject1 = 3, // these two stay when the term is inverted
    NoObject2 = 4,
};

// Walks the term's path through the term table and runs the check of each group on the way. A path that leaves the
// table answers No.
TermAnswer Check(const CTerm& term, CBattleObject& subject);

// Stops at the first term that decides, so later ones draw no random numbers.
bool Check(const CTermChange& list, CBattleObject& subject);

// Queues the list's action as the object's pending command.
void Apply(const CTermChange& list, CBattleObject& subject);
