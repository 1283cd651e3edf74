#pragma once

// The commands with which scripts set up, direct and end battles. Outside battle play, and for an id or a number that
// names nothing, they do nothing.

void AddBattleSessionCommands();
void AddMapObjectCommands();
void AddUnitCommands();
void AddUnitGroupCommands();
void AddUnitOperationCommands();
void AddEffectCommands();
void AddBattleEventCommands();
void AddModelCommands();
void AddHudCommands();

// All of them.
void AddBattleCommands();
