#pragma once

struct MapStatistics;

// What a battle counts down and up. Main thread only.
struct BattleTimers
{
    // Frames until all units leave that mode; 0 none runs.
    int counterMode = 0;
    int burstMode = 0;

    int countdown = 0;  // battle steps; reported as a condition while it runs
    int groundHits = 0; // that the player has dealt while standing

    // Steps for which the player's unit has kept at it, for the statistics.
    int moveStreak = 0;
    int airStreak = 0;
};

inline BattleTimers g_battleTimers;

// One frame of the battle's clock: hit-stop and slow motion, and all that happens once in a battle step.
void UpdateBattleClock();
// Back to full speed; the units leave their counter and burst modes.
void ResetBattleSpeed();

// Where the running battle counts for its map; null when it does not.
MapStatistics* FindMapStatistics();
