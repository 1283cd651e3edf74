#pragma once

class CMapData;

// The story as it stands: the game's property map, saved with every slot. Script commands write their
// effect here first and touch live objects after; a loaded scene is built from nothing else.
//
// Reading a missing integer gives 0. The names stand in state/StateKeys.h, the records of one kind are
// child maps by number and are reached through the functions below. Main thread only.
extern CMapData g_stateMap;

// Number of the plane that commands work on.
int GetCurrentPlane();

// Records, made when they are missing.
CMapData& GetPlaneVisualMap(); // visual of the current plane
CMapData& GetPlaneVariables(int plane);
CMapData& GetCurrentPlaneVariables();
CMapData& GetStandMap(int plane, int position);
CMapData& GetObjectMap(int plane, int number);
CMapData& GetObjectGroupMap(int plane, int number);

// Whether a record exists.
bool HasVisualCg(int plane);
bool HasStand(int plane, int position);
bool HasObject(int plane, int number);
bool HasObjectGroup(int plane, int number);
bool HasCallObject(int number);

// The texts that the script offers in a choice menu. It may disable some; with all of them disabled, and no other end
// than an answer, nobody can answer.
inline constexpr int kMaxChoices = 16;
bool IsChoiceDisabled(int index);
bool IsChoiceWithoutAnswer();

// Numbered flags of the story; one that was never set is 0.
int GetScriptFlag(int number);
void SetScriptFlag(int number, int value);

// A new game: everything but the script's position and the system file is forgotten, then the values
// that do not start at 0 are written.
void ResetStateMap();
