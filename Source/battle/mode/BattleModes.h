#pragma once

#include <memory>
#include <vector>

class CBattleManager;

// How the manager of a BattleMode is made. The program lists the modes of all floors once at start-up.
struct BattleModeRow
{
    int mode;
    std::unique_ptr<CBattleManager> (*make)(int argument);
};

extern std::vector<BattleModeRow> g_battleModes;

// The rows of this floor.
extern const BattleModeRow g_scriptBattleMode;
extern const BattleModeRow g_adventureBattleMode;
extern const BattleModeRow g_checkerBattleMode;

// Releases the running manager and makes that of the mode, which is updated in this very frame. Null for a mode
// without a row, and outside battle play.
CBattleManager* CreateBattleManager(int mode, int argument);

// The running battle counts into a block of the party's statistics (PartyConfig::MainBattles and so on) from now on.
void ChooseStatisticsTarget(int block);
