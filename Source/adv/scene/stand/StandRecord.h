#pragma once

#include <functional>

class CMapData;
class CStand;
struct StandEntry;

// The stage: the stands in g_planeObjects, and the records in the state map from which they are made again.

// The kind of wait behind those of kStandWaits: it holds for as long as the stand exists.
inline constexpr int kStandExistsWait = 15;

// At a position of the current plane; null without one.
CStand* FindStand(int position);
CMapData* FindStandRecord(int position);

// Makes a stand in place of the one that is there. Null without its sprite.
CStand* PlaceStand(int plane, int position, const StandEntry& entry);

// The record names another row of the character table, with eyes and mouth free.
void RecordStandRow(CMapData& record, int row);

// Makes the stand of the current plane anew as its record describes it, with every movement at its end.
void RestoreStandFromState(int position);
// While the state is being replayed: does so for somebody who asks about a stand that is not there.
void RestoreStand(int position);
// Shows `read` the stand with its picture, if there is one. One that was needed for a replay goes afterwards.
void ReadStand(int position, const std::function<void(const CStand& stand)>& read);

// Whether the script's wait for stands of the current plane is over: g_wait.id, of all of them below 0; g_wait.kind is
// one of kStandWaits, or kStandExistsWait.
bool HasStandWaitEnded();
