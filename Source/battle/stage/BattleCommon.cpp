/*
 * Keeps the command slots of both players, the list of effect makers and the choice of statistics
 * block, and offers the battle's common services on top of them. New objects come in through
 * RegisterBattleObject, which gives them their first move, and the delete functions release them
 * again by type. The statistics functions only give out a block while the battle counts, and the
 * key tables supply fixed keys for each battle mode.
 */
#include "battle/stage/BattleCommon.h"

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "game/FixedKeys.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"

#include <bit>
#include <utility>
#include <vector>

namespace
{

using PlayerSlots = std::array<CommandSlotRecord, kCommandSlotCount>;

constexpr PlayerSlots MakeEmptySlots()
{
    // One category for each slot: slots 0 to 5 share category 0, slots 8 to 13 share 3, and slot
    // 20 has 10.
    constexpr int kCategories[kCommandSlotCount] = {0, 0, 0, 0, 0, 0, 1, 2, 3, 3, 3, 3, 3, 3, 4, 5, 6, 7, 8, 9, 10};
    PlayerSlots slots;
    for (int slot = 0; slot < kCommandSlotCount; ++slot)
        slots[slot] = {-1, 0, slot < CommandSlot::Ability, kCategories[slot]};
    return slots;
}

std::array<PlayerSlots, kPlayerCount> g_commandSlots{MakeEmptySlots(), MakeEmptySlots()};
std::vector<CObjectPointer> g_effectMakers;
const GlobalState kState(g_commandSlots, g_effectMakers, CBattleCommon::g_statisticsTarget);

void ReleaseEffectMakers()
{
    // The list is emptied before the first release, so a maker that is added meanwhile cannot
    // disturb the loop.
    for (const CObjectPointer& maker : std::exchange(g_effectMakers, {}))
        if (maker)
            maker->Release();
}

// Bits 0 to 7 are the directions, clockwise from up, the next ones the buttons.
using namespace host::key;

// A column is one input, and the rows give further keys for it: bit 8 answers to Enter, PadEnter
// and Space.
constexpr FixedKeys kStoryKeys{{
    {Pad8, Pad9, Pad6, Pad3, Pad2, Pad1, Pad4, Pad7, Enter, Escape, None, Tab},
    {None, None, None, None, None, None, None, None, PadEnter, Backspace},
    {None, None, None, None, None, None, None, None, Space},
}};

// Beside the directions only bit 11 has keys here: LeftShift, Space and Pad5.
constexpr FixedKeys kFightKeys{{
    {Pad8, Pad9, Pad6, Pad3, Pad2, Pad1, Pad4, Pad7, None, None, None, LeftShift},
    {None, None, None, None, None, None, None, None, None, None, None, Space},
    {None, None, None, None, None, None, None, None, None, None, None, Pad5},
}};

} // namespace

namespace CBattleCommon
{

int ResolveCharNo(int charNo)
{
    // A number that stands for no role is returned as it is.
    return charNo == kLeader ? g_leaderCharNo : charNo == kPartner ? g_partnerCharNo : charNo;
}

int GetPlayerCharNo(int player)
{
    return player == 0 ? g_leaderCharNo : player == 1 ? g_partnerCharNo : -1;
}

const CommandSlotRecord* FindCommandSlot(int player, int slot)
{
    const bool isInside = player >= 0 && player < kPlayerCount && slot >= 0 && slot < kCommandSlotCount;
    return isInside ? &g_commandSlots[player][slot] : nullptr;
}

void SetCommandSlotItem(int player, int slot, int move, int level)
{
    if (!FindCommandSlot(player, slot))
        return;
    // The equipment mark and the category belong to the slot itself and stay as MakeEmptySlots set
    // them.
    g_commandSlots[player][slot].move = move;
    g_commandSlots[player][slot].level = level;
}

void ResetCommandSlots()
{
    g_commandSlots.fill(MakeEmptySlots());
}

CBattleObject* RegisterBattleObject(std::unique_ptr<CBattleObject> object, const CBattleObjectParam& param,
                                    bool immediate)
{
    // The command has to be set before the object is handed over, since its first update or the
    // call below carries it out.
    object->m_move.command = PendingCommand::StartMove(param.moveGroup, param.move, param.loopEntry);
    if (immediate)
        return g_objectManager->AddObjectNow(std::move(object));
    CBattleObject* registered = RegisterObject(std::move(object));
    if (!registered || !registered->ExecPendingCommand())
        return nullptr;
    registered->Refresh();
    // The first step of the move may already have ended the object, and the caller must not get
    // one that is released.
    return registered->IsReleased() ? nullptr : registered;
}

// What goes may leave something else behind, which goes as well.
void DeleteObjectsOfType(int type)
{
    if (ObjectType{type} == ObjectType::Scenery)
        return; // the map's own
    const CBattleObjectList& list =
        type == kAllObjectTypes ? GetAllBattleObjects() : GetObjectsOfType(ObjectType{type});
    // Asking for the first object each time, instead of walking the list, stays valid when a
    // release removes others or adds new ones. The loop relies on Release taking the object off
    // the list.
    while (CBattleObject* object = list.GetFirst())
        object->Release();
    if (ObjectType{type} == ObjectType::Effect)
        ReleaseEffectMakers();
}

void AddEffectMaker(CObject& maker)
{
    // Makers that have ended by themselves are dropped here, which keeps the list from growing
    // through a long battle.
    std::erase_if(g_effectMakers, [](const CObjectPointer& each) { return !each; });
    g_effectMakers.emplace_back(&maker);
}

void DeleteProjectilesAndEffects()
{
    // Effects come last, so that those left behind by released shots go too.
    for (const ObjectType type : {ObjectType::Bullet, ObjectType::Laser, ObjectType::Effect})
        DeleteObjectsOfType(static_cast<int>(type));
}

CBattleObject* FindBattleObjectById(int type, int id)
{
    return GetObjectsOfType(ObjectType{type}).FindById(id);
}

int GetDynamicObjectCount()
{
    // With 320 objects, 50 of them scenery, the count is 270 and still below the limit of 300.
    return GetAllBattleObjects().GetCount() - GetObjectsOfType(ObjectType::Scenery).GetCount();
}

bool IsAttackResultActive()
{
    return IsHudBattle() && g_statisticsTarget >= 0 && !g_bAutoPlay;
}

ATTACKRESULT* GetActiveStatistics()
{
    // The test also keeps a target of -1 from being used as an index.
    return IsAttackResultActive() ? &g_battleStatus.statistics[g_statisticsTarget] : nullptr;
}

void SetDefaultKeyMap(int mode)
{
    // Any other mode leaves the fixed keys as they are.
    if (mode >= BattleMode::Script && mode <= BattleMode::Checker)
        SetFixedKeys(mode == BattleMode::Script ? kStoryKeys : kFightKeys);
}

int BitLength(unsigned int value)
{
    // The position of the highest set bit, counted from 1: 5 gives 3, and 0 gives 0.
    return std::bit_width(value);
}

} // namespace CBattleCommon
