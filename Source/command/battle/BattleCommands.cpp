/*
 * Adds all nine groups of battle commands to the script table in one call.
 */
#include "command/battle/BattleCommands.h"

void AddBattleCommands()
{
    AddBattleSessionCommands();
    AddMapObjectCommands();
    AddUnitCommands();
    AddUnitGroupCommands();
    AddUnitOperationCommands();
    AddEffectCommands();
    AddBattleEventCommands();
    AddHudCommands();
    AddModelCommands();
}
