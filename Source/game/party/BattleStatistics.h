#pragma once

#include <cstddef>
#include <cstdint>

// What battles count: one block each for main battles, practice and the checker challenge. Kept in the
// settings file, so every place is fixed. Words without a name belong to counters nobody shows.
struct ATTACKRESULT
{
    std::uint64_t steps; // battle steps with the player's unit alive
    std::uint32_t battles;
    std::uint32_t unused3[3];
    std::uint64_t attacks;
    std::uint64_t combos;
    std::uint64_t hits;
    std::uint64_t attacksThatHit;
    std::uint64_t finishingHits;
    std::uint32_t unused16;
    std::uint32_t mostComboHits;
    std::uint64_t damage;
    std::uint64_t finishingDamage;
    std::uint32_t mostComboDamage;
    std::uint32_t largestHit;
    std::uint32_t longestChain; // attacks in one combo
    std::uint32_t unused25;
    std::uint64_t defeatedUnits;
    std::uint32_t mostDefeatedInCombo;
    std::uint32_t defeatsDealt;
    std::uint32_t combosByLength[14]; // 1 to 13 attacks, then all longer ones
    std::uint64_t dashDistance;       // in tenths of three pixels, like the height
    std::uint32_t greatestHeight;
    std::uint32_t armourBlocks;
    std::uint32_t unused48[6];
    std::uint32_t groundAttacks;
    std::uint32_t airAttacks;
    std::uint32_t plainAttacks;
    std::uint32_t specialAttacks;

    // Battle steps by what the player's unit did.
    std::uint64_t movingSteps;
    std::uint64_t recoilSteps;
    std::uint64_t dashingSteps;
    std::uint64_t otherSteps;
    std::uint32_t longestStreaks[2];

    std::uint32_t anveltFinishes;
    std::uint32_t leaderHpAtStart;
    std::uint32_t leaderHpAtEnd;
    std::uint32_t lockOns;
    std::uint32_t quickGetUps;
    std::uint32_t landings;
    std::uint32_t hitsReceived;
    std::uint32_t mostHitsReceived; // in one sequence
    std::uint32_t damageReceived;
    std::uint32_t mostDamageReceived;
    std::uint32_t defeatsSuffered;
    std::uint32_t timesDefeated;
    std::uint32_t timesDefeatedByObject;
    std::uint32_t unused81[14];
    std::uint32_t recoils;
    std::uint32_t knockAways;
    std::uint32_t downs;
    std::uint32_t unused98[14];
    std::uint32_t timesDefeatedByItself;
    std::uint32_t bursts;
    std::uint32_t unused114;
    std::uint32_t supportRequests;
    std::uint32_t mostSupportRequests; // in one combo
    std::uint32_t unused117[127];
};

static_assert(sizeof(ATTACKRESULT) == 976);
static_assert(offsetof(ATTACKRESULT, battles) == 4 * 2);
static_assert(offsetof(ATTACKRESULT, mostComboHits) == 4 * 17);
static_assert(offsetof(ATTACKRESULT, defeatedUnits) == 4 * 26);
static_assert(offsetof(ATTACKRESULT, groundAttacks) == 4 * 54);
static_assert(offsetof(ATTACKRESULT, movingSteps) == 4 * 58);
static_assert(offsetof(ATTACKRESULT, lockOns) == 4 * 71);
static_assert(offsetof(ATTACKRESULT, hitsReceived) == 4 * 74);
static_assert(offsetof(ATTACKRESULT, recoils) == 4 * 95);
static_assert(offsetof(ATTACKRESULT, timesDefeatedByItself) == 4 * 112);
static_assert(offsetof(ATTACKRESULT, mostSupportRequests) == 4 * 116);

// By unit group: how its units fared against the player, and as the player's.
struct GroupStatistics
{
    std::uint64_t timesDefeated;
    std::uint64_t defeatsSuffered;
    std::uint64_t hitsReceived;
    std::uint32_t mostHitsReceived;
    std::uint32_t unused28;
    std::uint64_t damageReceived;
    std::uint32_t mostDamageReceived;
    std::uint32_t hitsDealt;
    std::uint32_t mostHitsDealt;
    std::uint32_t damageDealt;
    std::uint32_t mostDamageDealt;
    std::uint32_t unused60[3];
    std::uint32_t mostComboHits;
    std::uint32_t mostComboDamage;
    std::uint32_t longestChain;
    std::uint32_t unused84;
    std::uint64_t defeatedUnits;
    std::uint64_t defeatsDealt;
    std::uint32_t unused104[16];
};

static_assert(sizeof(GroupStatistics) == 168);
static_assert(offsetof(GroupStatistics, damageReceived) == 32);
static_assert(offsetof(GroupStatistics, mostDamageReceived) == 40);
static_assert(offsetof(GroupStatistics, mostComboHits) == 72);
static_assert(offsetof(GroupStatistics, defeatedUnits) == 88);

// By move.
struct MoveStatistics
{
    std::uint64_t uses;
    std::uint64_t hits;
    std::uint32_t mostHits; // in one use, like the next maxima
    std::uint32_t unused20;
    std::uint64_t damage;
    std::uint32_t mostDamage;
    std::uint32_t largestHit;
    std::uint32_t defeatedUnits;
    std::uint32_t mostDefeatedUnits;
    std::uint32_t unused48;
    std::uint32_t usesByPlace[14]; // as the 1st to 13th attack of a combo, then all later ones
    std::uint32_t usesThatHit;
    std::uint32_t groundUses;
    std::uint32_t airUses;
    std::uint32_t unused120[22];
};

static_assert(sizeof(MoveStatistics) == 208);
static_assert(offsetof(MoveStatistics, damage) == 24);
static_assert(offsetof(MoveStatistics, usesByPlace) == 4 * 13);
static_assert(offsetof(MoveStatistics, usesThatHit) == 4 * 27);

// By battle map.
struct MapStatistics
{
    std::uint64_t battles;
    std::uint64_t steps;
};
