#pragma once

#include <span>

class CMapData;
class CScriptObjectGroup;

// Object groups as the state map records them.

// The kind of g_wait that command 381 begins.
inline constexpr int kGroupFadeWait = 16;

// Of the current plane; null without one.
CScriptObjectGroup* FindObjectGroup(int number);

// The record's entries for the values of a command that tunes a group, in the group's units.
CMapData RecordGroupSetting(int command, std::span<const int> values);
// Hands a group those of its settings that stand in `values`, but for the draw mode.
void ApplyGroupSettings(CScriptObjectGroup& group, const CMapData& values);

// Makes the group of the current plane from its record, in place of the one that is there. It is empty.
CScriptObjectGroup& MakeObjectGroup(int number);
// The same for a scene that comes back: its sprites are on their way already.
void RestoreObjectGroup(int number);

// Whether the script's wait for groups of the current plane is over: g_wait.id, of all of them below 0.
bool HasGroupWaitEnded();
