/*
 * Looks up battle modifiers by tension level, one row a level and one column an effect. Each
 * lookup clamps its level first, so a level outside the table reads the nearest row: column 7
 * gives 50 for level 9, as for level 7.
 */
#include "battle/unit/Tension.h"

#include "battle/object/BattleMath.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"

#include <algorithm>

namespace
{
constexpr int kMapObjectDamageCut = 7;
constexpr int kFollowUpChance = 13;
constexpr int kChoiceWeight = 14;

constexpr int kHard = 3;
constexpr int kVeryHard = 4;
} // namespace

// clang-format off
const int g_tensionTable[kTensionLevels][kTensionColumns] = {
    {-20, -50, -50, -80, -2, -2, -20, -60,   0, -30, -20,   0, -40,  0, 100},
    {-15, -30, -30, -70, -2, -2, -15, -45,   0, -20, -15,   0, -30,  0, 100},
    {-10, -20, -20, -60, -1, -1, -10, -30,   0, -10, -10,   0, -20,  0, 100},
    { -5, -10, -10, -45,  0,  0,  -5, -15,   0,   0,   5,   0, -10,  0, 100},
    {  0,   0,   0, -30,  0,  0,   0,   0,   0,   0,   0,   0,   0,  0, 100},
    { 10,  10,  50, -15,  1,  0,   5,   0,  -5,  10,  50, -10,  10, 10, 100},
    { 15,  20,  70,   0,  1,  0,  10,  25, -10,  20, 100, -20,  20, 20, 100},
    { 20,  30, 100,  25,  2,  0,  15,  50, -15,  30, 150, -40,  30, 40, 100},
};
// clang-format on

int ClampTensionLevel(int level)
{
    return std::clamp(level, 0, kTensionLevels - 1);
}

int GetTensionColumn7(int level)
{
    return g_tensionTable[ClampTensionLevel(level)][kMapObjectDamageCut];
}

int GetTensionColumn13(int level)
{
    return g_tensionTable[ClampTensionLevel(level)][kFollowUpChance];
}

int ApplyTensionColumn14(int value, int level)
{
    // The column is a percentage, and it is 100 in every row, which leaves the value at its full
    // size.
    return Percent(value, g_tensionTable[ClampTensionLevel(level)][kChoiceWeight]);
}

int GetTensionBase()
{
    // Practice uses the tension set for it; elsewhere the game level serves as the base.
    return g_battleMode == BattleMode::Practice ? CBattleCommon::g_battleStatus.practiceTension : GetGameLevel();
}

int AddGameLevelBonus(int value, int gameLevel)
{
    // The bonus is added as points, not percent: 50 becomes 70 at level 3 and 90 at level 4, and
    // stays 50 at others.
    return value + (gameLevel == kHard ? 20 : gameLevel == kVeryHard ? 40 : 0);
}
