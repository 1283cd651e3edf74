#pragma once

#include "adv/scene/action/ActionGroup.h"

#include <span>

class CActionObject;
class CMapData;
enum class ActionUnit;

// How script commands change the pictures of a scene: first the record in the state map, then the live object.
//
//     const ActionOrder order = RecordAction(GetObjectMap(plane, number), 303, values);
//     if (g_bStateReplay)
//         return;
//     StartAction(*object, order, isQueued);

// An action in the object's units.
struct ActionOrder
{
    ActionGroup group;
    ActionArguments arguments;
};

// A script's value in the object's units.
int ConvertActionValue(ActionUnit unit, int value);

// Takes down what a command of kActionCommands orders. `values` are its arguments between the number of the object
// and the flags. Those for stands last as long as the player's effect speed says.
ActionOrder RecordAction(CMapData& record, int command, std::span<const int> values);

// In its turn, or now: then all that was queued is settled first.
void StartAction(CActionObject& object, const ActionOrder& order, bool isQueued);

// Brings an object at once into the state that its record describes, endless shakes and cycles included. Keys that
// are not in the record change nothing. A stand's X and Y count from its position: it takes its place afterwards.
void ApplyRecord(CActionObject& object, const CMapData& record);

// Whether a wait for one of these kinds goes on: kObjectWaits, kStandWaits, kVisualWaits. Others never hold.
bool HoldsWait(const CActionObject& object, std::span<const ActionGroup> waits, int kind);
