#pragma once

#include "game/save/SaveParts.h"

struct SceneReset;

// How battles take part in saving, loading and a new game. Main thread only.

// The script's battle: map, camera, units, effects, and the encounters and conditions that wait for a fight. A fight
// itself is not saved. Reading makes the objects; when the block is damaged it answers false and leaves no battle.
void WriteBattleScriptState(CFile& file);
bool ReadBattleScriptState(CFile& file);

// The last part of a slot, since its units need the party.
extern const SavePart g_battlePart;

// Steps of the scene's end and return.
void ReleaseBattleScene(const SceneReset& reset);
void RebuildBattle();

// What a new game needs beside a new party.
void ApplyBattleSettings(bool isFurtherRound);

namespace CBattleCommon
{
// The options that follow from the switches of the battle's displays.
void ApplyUnlockState();
} // namespace CBattleCommon
