#pragma once

struct SceneReset;

// The floor select of the dungeon, and what its scripts need to know of the floors.
void AddFloorCommands();

void ReleaseFloorSelect(const SceneReset& reset);
