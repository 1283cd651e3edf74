#pragma once

#include "waza/unit/Loadout.h"

// Makes unit groups ready for battle, and gives them up again. Main thread.

// What the party has equipped now.
Loadout TakeLoadout();

namespace CBattleCommon
{

// `charNo` is a unit group, kLeader or kPartner; a group that does not exist is ignored. Each load wants its release
// with the same `assets` and the same `viaLoader`. With `waitForLoader` a direct load begins when the unit loader is
// not at work on the group.
void LoadMechaGroupForBattle(int charNo, const MekaAssets& assets, bool viaLoader, bool waitForLoader = false);
void ReleaseMechaGroupForBattle(int charNo, const MekaAssets& assets, bool viaLoader);

} // namespace CBattleCommon
