#pragma once

#include <array>
#include <memory>
#include <string>

// Services that every part of a battle uses, as far as they need no unit; the others are in
// battle/rule/BattleRoster.h. Main thread only.

class CBattleObject;
class CObject;
struct ATTACKRESULT;
struct CBattleObjectParam;

// One of the 21 places of a player's techniques, as the running battle knows it.
struct CommandSlotRecord
{
    int move = 0; // entry of the unit group's move records; -1 none
    int level = 0;
    int isEquipment = 0;
    int category = 0;
};

constexpr int kPlayerCount = 2; // leader and partner
constexpr int kCommandSlotCount = 21;

namespace CBattleCommon
{

// Character numbers that stand for whoever plays the role.
constexpr int kLeader = -1;
constexpr int kPartner = -2;

int ResolveCharNo(int charNo);
// -1 for a player other than 0 and 1.
int GetPlayerCharNo(int player);

// Null outside the table.
const CommandSlotRecord* FindCommandSlot(int player, int slot);
void SetCommandSlotItem(int player, int slot, int move, int level);
// Every slot as at the start of the program.
void ResetCommandSlots();

// Hands a new object to the battle and starts the move that the record names. With `immediate` it is updated in this
// very frame, and its move starts then; otherwise the move starts now. Null when the object is gone at once.
CBattleObject* RegisterBattleObject(std::unique_ptr<CBattleObject> object, const CBattleObjectParam& param,
                                    bool immediate);

// By ObjectType.
constexpr int kAllObjectTypes = -999;
void DeleteObjectsOfType(int type);
void DeleteProjectilesAndEffects();
// An emitter is no battle object, but it is deleted with the effects.
void AddEffectMaker(CObject& maker);

// The first object of that ObjectType with the id; null without one.
CBattleObject* FindBattleObjectById(int type, int id);

// Battle objects without the map's decorations. Effects are only made while there are fewer than the limit.
constexpr int kDynamicObjectLimit = 300;
int GetDynamicObjectCount();

// The block that the running battle counts into: PartyConfig::MainBattles, Practice or Checker; -1 none yet.
inline int g_statisticsTarget = -1;
// The battle counts what the player does.
bool IsAttackResultActive();
// The block, as long as it does; else null.
ATTACKRESULT* GetActiveStatistics();

// The keys of a BattleMode, beside those that the player has assigned.
void SetDefaultKeyMap(int mode);

int BitLength(unsigned int value);

} // namespace CBattleCommon
