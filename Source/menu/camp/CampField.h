#pragma once

// What the camp asks of the field map. Main thread only.

bool HasFieldMap();
bool IsOnGeneratedFloor();
// The player walks on it, and the script waits for that.
bool IsFieldAwaited();
// The map that is shown becomes the party's location. Nothing without one.
void TakeLocationFromField();
// False without a field map.
bool IsOnSavePoint();
// The script waits for the field, and has said what happens when the player gives up the exploration.
bool CanEndExploration();
// The menus close, and the script gets that event. Nothing without a field map.
void EndExploration();
// The chests of all maps are full again.
void RefillTreasures();
