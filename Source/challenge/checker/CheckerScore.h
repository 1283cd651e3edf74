#pragma once

// Turns what the last checker battle has counted into values, ranks and points. Holds nothing and changes nothing.
class CCheckerScore
{
public:
    static int GetTime(); // frames
    static int GetHp();   // percent that were left
    static int GetKilledNum();
    static int GetMaxComboDamage();
    static int GetMaxChainNum();
    static int GetMaxComboKilledNum();
    static int GetAnveltActFinishNum();
    static int GetTotalPoint();
    // One of these by its CheckerCategory.
    static int GetValue(int category);

    // 0 to 60, by the stage's row of "CheckerResultRank.dat": the threshold earns 60, and every step away from it ten
    // less. Without a row or a step it is 0, and so is the time of a leader who has fallen.
    static int GetRank(int stage, int category, int value);
};
