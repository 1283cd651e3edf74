/*
 * Finds, creates and deletes unit records, counts the enemies that remain, and brings a player's
 * equipment into the command slots. Lookups and deletions share one search over g_unitRecords and
 * differ in the test they pass. Moves go from an equipment set through GetEquippedMoves to
 * FillCommandSlots. Where assets follow too, they are exchanged before the slots are filled,
 * because the old slots tell which moves to release.
 */
#include "battle/rule/BattleRoster.h"

#include "battle/rule/EncountManager.h"
#include "battle/stage/BattleAssets.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFirstFreeUnitId = 10000;

// Only the unit group 0 has levels of its moves, and always plays them at the highest.
constexpr int kLevelledGroup = 0;
constexpr int kHighestMoveLevel = 2;

template <class Test>
CUnit* FindRecord(Test test)
{
    const auto found = std::ranges::find_if(g_unitRecords, [&](const auto& record) { return test(*record); });
    return found == g_unitRecords.end() ? nullptr : found->get();
}

// Searches from the start again after each deletion, as Delete may change the list that an
// iterator would point into. The loop ends when nothing matches any more, so a deleted record must
// no longer be found.
template <class Test>
void DeleteRecords(Test test)
{
    while (CUnit* record = FindRecord(test))
        record->Delete();
}

using EquippedMoves = std::array<CommandSlotRecord, kCommandSlotCount>;

// Without a set each slot gets move -1 at level 0. The level hangs on the leader, even when the
// set belongs to the partner: move 3 with a stored level of 2 becomes {3, 2} under a leader of
// group 0 and {3, 0} under another one.
EquippedMoves GetEquippedMoves(const EquipmentSet* set)
{
    EquippedMoves moves;
    for (int slot = 0; slot < kCommandSlotCount; ++slot)
    {
        const int move = set ? set->moves[slot] : -1;
        const bool hasLevel =
            g_leaderCharNo == kLevelledGroup && move >= 0 && move < std::ssize(g_battleStatus.weaponLevels);
        moves[slot] = {move, hasLevel ? g_battleStatus.weaponLevels[move] : 0};
    }
    return moves;
}

void FillCommandSlots(int player, const EquippedMoves& moves)
{
    for (int slot = 0; slot < kCommandSlotCount; ++slot)
        CBattleCommon::SetCommandSlotItem(player, slot, moves[slot].move, moves[slot].level);
}

// The new ones first, so that what both need stays loaded.
void ExchangeMoveAssets(CMekaGroup& group, int player, const EquippedMoves& moves)
{
    // Two passes over all slots, not one exchange per slot. When a slot goes from move 5 to 7, the
    // first pass loads 7 and the second releases 5. A slot whose move and level stay the same is
    // left alone in both.
    for (const bool isLoading : {true, false})
    {
        for (int slot = 0; slot < kCommandSlotCount; ++slot)
        {
            const CommandSlotRecord& before = *CBattleCommon::FindCommandSlot(player, slot);
            const CommandSlotRecord& after = moves[slot];
            if (before.move == after.move && before.level == after.level)
                continue;
            if (isLoading && after.move >= 0)
                group.LoadWazaAnvelt(after.move, after.level);
            else if (!isLoading && before.move >= 0)
                group.ReleaseWazaAnvelt(before.move, before.level);
        }
    }
}

} // namespace

void DeleteTemporaryUnitRecords()
{
    DeleteRecords([](const CUnit& record) { return record.HasFlag(UnitFlag::Temporary); });
}

namespace CBattleCommon
{

CUnit* CreateUnitRecord(int id, int teamSlot, int commandSet, int group, int tensionMode)
{
    return CUnit::Create(id, teamSlot, commandSet, group, tensionMode);
}

CMeka* CreateUnitRecordAt(int teamSlot, int commandSet, int group, int tensionMode, int x, int y, int z, int angle)
{
    CUnit* record = CreateUnitRecord(NextFreeUnitId(), teamSlot, commandSet, group, tensionMode);
    CMeka* unit = record->CreateLiveUnit(x, y, z, angle);
    // Set even when no unit came of it, so that DeleteTemporaryUnitRecords still finds the record.
    record->m_nFlags |= UnitFlag::Temporary;
    return unit;
}

// Takes the lowest free number from 10000 up, so the id of a deleted record can come back. With
// 10000 and 10001 in use it gives 10002.
int NextFreeUnitId()
{
    int id = kFirstFreeUnitId;
    while (FindUnit(id))
        ++id;
    return id;
}

CUnit* FindUnit(int id)
{
    return FindRecord([=](const CUnit& record) { return record.m_nId == id; });
}

CUnit* FindUnitRecord(int slot, int commandSet)
{
    return FindRecord([=](const CUnit& record) {
        return record.m_nSlot == slot && (commandSet == -1 || record.m_nCommandSet == commandSet);
    });
}

CMeka* FindBattleUnitById(int id)
{
    return AsUnit(GetObjectsOfType(ObjectType::Unit).FindById(id));
}

CBattleObject* FindMapObject2ById(int id)
{
    return GetObjectsOfType(ObjectType::MapObject).FindById(id);
}

// A record with a slot of 0 or more is a player, and that is settled before the side is looked at.
// So the keys for enemies and allies leave the players out whatever side they are on. A number
// that is no key is compared with the id.
bool MatchesUnitKey(const CUnit& record, int key)
{
    const bool isPlayer = record.m_nSlot >= 0;
    switch (key)
    {
    case UnitKey::All:
        return true;
    case UnitKey::Enemies:
        return !isPlayer && record.GetSide() == Side::Enemy;
    case UnitKey::Allies:
        return !isPlayer && record.GetSide() == Side::Player;
    case UnitKey::NoPlayers:
        return !isPlayer;
    case UnitKey::Players:
        return isPlayer;
    default:
        return record.m_nId == key;
    }
}

void DeleteUnitRecords(int key)
{
    DeleteRecords([=](const CUnit& record) { return MatchesUnitKey(record, key); });
}

void DeleteUnitRecord(const CMeka* unit)
{
    DeleteRecords([=](const CUnit& record) { return !unit || record.GetLiveUnit() == unit; });
}

void DeleteFightObjects()
{
    for (const ObjectType type : {ObjectType::Bullet, ObjectType::Laser, ObjectType::MapObject, ObjectType::Effect,
                                  ObjectType::Unit, ObjectType::Coin})
        DeleteObjectsOfType(static_cast<int>(type));
    for (const std::shared_ptr<CUnit>& record : g_unitRecords)
        record->ReleaseLiveUnit(); // also whoever lies there beaten
}

int CountRemainingEnemies()
{
    int count = 0;
    // A dead unit without the transient flag goes on counting while it is in the list. Two living
    // enemies and a dead transient one make 2, but 3 if the dead one lacks the flag.
    for (const CMeka& unit : GetUnits())
        count += unit.GetSide() != Side::Player && !(unit.IsDead() && unit.GetRecord().HasFlag(UnitFlag::Transient));
    return count;
}

// Those that are still on their way in a field battle stay on the field map.
bool AreEnemiesDefeated(bool ignoreOne)
{
    if (CountRemainingEnemies() > (ignoreOne ? 1 : 0))
        return false;
    return g_battleMode == BattleMode::FieldMap || !m_lpEncountManager || m_lpEncountManager->CountPending() == 0;
}

int GetUnitLevel(const CMeka* unit)
{
    if (!unit)
        return 0;
    const CUnit& record = unit->GetRecord();
    // A heroine's level is kept in the party's status, that of others in the record.
    return IsHeroine(record.m_nHeroine) ? g_battleStatus.heroines[record.m_nHeroine].level : record.GetLevel();
}

void SelectWazaInfoForAll(int index)
{
    for (CMeka& unit : GetUnits())
        unit.SelectWazaInfo(index);
}

void RenewWeapon(int player, bool load)
{
    // Slot 0 stands for all: a player without it has no command slots to fill.
    if (!FindCommandSlot(player, 0))
        return;
    const int character = GetPlayerCharNo(player);
    const EquippedMoves moves = GetEquippedMoves(g_battleStatus.FindEquipmentSet(character));
    // Must come before FillCommandSlots, which overwrites the old moves that the exchange compares
    // with.
    if (CMekaGroup* group = FindMekaGroup(character); group && load)
        ExchangeMoveAssets(*group, player, moves);
    FillCommandSlots(player, moves);
}

void ResetWeaponLevels()
{
    g_battleStatus.weaponLevels.fill(g_leaderCharNo == kLevelledGroup ? kHighestMoveLevel : 0);
}

void ApplyEquipmentSet(int player)
{
    const EquipmentSet* set = g_battleStatus.FindEquipmentSet(GetPlayerCharNo(player));
    // Without a set the slots keep what they have, while RenewWeapon would empty them.
    if (!set)
        return;
    // GetEquippedMoves reads these levels, so they have to be reset before it builds the slots.
    ResetWeaponLevels();
    FillCommandSlots(player, GetEquippedMoves(set));
}

// Writes to the equipment; RenewWeapon or ApplyEquipmentSet then carries it into the command
// slots.
void SetEquipSlot(int player, int slot, int move)
{
    g_battleStatus.SetEquipmentMove(GetPlayerCharNo(player), slot, move);
}

} // namespace CBattleCommon
