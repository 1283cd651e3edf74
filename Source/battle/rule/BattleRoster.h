#pragma once

// Who takes part in a battle: unit records, the two players with their equipment, and the unit groups that must be
// loaded for them. Main thread only.

class CBattleObject;
class CMeka;
class CUnit;

// Records that scripts keep for the two players.
constexpr int kLeaderUnitId = 99999;
constexpr int kPartnerUnitId = 100000;

// Deletes them with their units.
void DeleteTemporaryUnitRecords();

namespace CBattleCommon
{

// The battle owns the record until one of the functions below deletes it.
CUnit* CreateUnitRecord(int id, int teamSlot, int commandSet, int group, int tensionMode);
// A temporary record with its unit on the field; null when no unit came of it.
CMeka* CreateUnitRecordAt(int teamSlot, int commandSet, int group, int tensionMode, int x, int y, int z, int angle);
int NextFreeUnitId();

// Null without one.
CUnit* FindUnit(int id);
// By player slot; command set -1 is any.
CUnit* FindUnitRecord(int slot, int commandSet);
CMeka* FindBattleUnitById(int id);
CBattleObject* FindMapObject2ById(int id);

// Keys that mean several records; any other key is an id.
namespace UnitKey
{
enum : int
{
    All = -999,
    Enemies = -4,
    Allies = -3, // on the player's side, without the players themselves
    NoPlayers = -2,
    Players = -1,
};
}

bool MatchesUnitKey(const CUnit& record, int key);
void DeleteUnitRecords(int key);
// The record of that unit; all with null.
void DeleteUnitRecord(const CMeka* unit);

// Shots, map objects, effects, units and coins; the records stay.
void DeleteFightObjects();

// Units that are not on the player's side; a transient one counts only while it lives.
int CountRemainingEnemies();
// None is left or still to come. With `ignoreOne` the one that is falling now does not count.
bool AreEnemiesDefeated(bool ignoreOne);

int GetUnitLevel(const CMeka* unit);
void SelectWazaInfoForAll(int index);

// The command slots of a player (0 or 1) follow the equipment; with `load` the assets of the moves do, too.
void RenewWeapon(int player, bool load);
void ApplyEquipmentSet(int player);
// As the leader plays her moves.
void ResetWeaponLevels();
// `move` -1 empties the slot.
void SetEquipSlot(int player, int slot, int move);

} // namespace CBattleCommon
