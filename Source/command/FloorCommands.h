#pragma once

// The floor select of the dungeon, and what its scripts need to know of the floors.
void AddFloorCommands();
