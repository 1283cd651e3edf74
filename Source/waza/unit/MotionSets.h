#pragma once

#include "waza/asset/Anvelt.h"
#include "waza/unit/Loadout.h"

class CMekaGroup;

// What a unit group needs to stand, walk, dash, jump, be hit, lie and get up: the moves of its motion slots, and where
// a slot is empty, the motions of its model or the frames of its sprite. For saving the group, whose Status and Motion
// parts are loaded.
std::array<CAnvelt, MekaAssets::kMotionSets> MakeMotionSets(const CMekaGroup& group);
