/*
 * Creates, spawns, deletes and queries the units a script works with. A unit is a CScriptMeka
 * entry in the script manager's m_units, which may have a record with its values and, once
 * spawned, a live unit on the field. Creating adds the entry alone and Spawn places it, while the
 * HP commands work on the record and so do not ask for a live unit. The algorithm commands go past
 * the entries and pick battle objects by type and id.
 */
#include "command/battle/BattleCommands.h"

#include "battle/rule/BattleRoster.h"
#include "battle/script/ScriptManager.h"
#include "battle/script/ScriptMeka.h"
#include "battle/stage/BattleCommon.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "command/battle/CommandTargets.h"
#include "engine/platform/Trace.h"
#include "engine/script/CommandTable.h"
#include "state/DataTables.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>

namespace
{

// What Ask returns for an id without a record, so a script can tell a missing unit from one with 0
// HP.
constexpr int kUnknownUnit = -999;

// Null means that nothing was added: there is no script manager, the id is taken, or the group is
// unknown; the last two are traced. The registry owns the new entry and the pointer returned just
// refers to it.
CScriptMeka* AddScriptUnit(int id, int teamSlot, int charNo, int tensionMode)
{
    CScriptManager* const scripts = GetScriptManager();
    const int group = CBattleCommon::ResolveCharNo(charNo);
    if (!scripts)
        return nullptr;
    if (scripts->m_units.Find(id))
        TraceDetail("CreateUnit：使われているＩＤ(%d)を再度使おうとしました", id);
    else if (!FindMekaGroup(group))
        Trace("CreateUnit：メカ番号が不正です(%d)", group);
    else
        return &scripts->m_units.Add(std::make_unique<CScriptMeka>(id, teamSlot, -1, group, tensionMode));
    return nullptr;
}

void CreateUnit(int id, int teamSlot, int charNo, int tensionMode)
{
    AddScriptUnit(id, teamSlot, charNo, tensionMode);
}

void CreateAndSpawnUnit(int id, int teamSlot, int charNo, int tensionMode, int x, int y, int z, int facing)
{
    // An id that already has a battle unit ends the command silently, before AddScriptUnit could
    // trace or add anything.
    if (CBattleCommon::FindUnit(id))
        return;
    if (CScriptMeka* const unit = AddScriptUnit(id, teamSlot, charNo, tensionMode))
        unit->Spawn(x, y, z, facing);
}

// `key` is an id or a UnitKey, of which scripts do not know NoPlayers.
bool IsMeant(const CScriptMeka& unit, int key)
{
    // The id is compared before the record is looked at, so an entry without a record can be meant
    // by its id or by kAllIds, but not by a UnitKey.
    if (key == kAllIds || key == unit.GetId())
        return true;
    return key != CBattleCommon::UnitKey::NoPlayers && unit.GetRecord() &&
           CBattleCommon::MatchesUnitKey(*unit.GetRecord(), key);
}

void DeleteUnit(int key)
{
    CScriptManager* const scripts = GetScriptManager();
    // A negative key that matches nothing is no error; just a missing id of 0 or more is traced.
    if (scripts && !scripts->m_units.DeleteIf([=](const CScriptMeka& unit) { return IsMeant(unit, key); }) && key >= 0)
        Trace("DeleteMeka：存在しないＩＤ(%d)です", key);
}

void DeleteBattleUnits(int key)
{
    const CScriptManager* const scripts = GetScriptManager();
    if (!scripts)
        return;
    // kAllIds also removes unit objects that no script entry stands for. In either case the
    // entries stay in m_units, unlike with DeleteUnit.
    if (key == kAllIds)
        CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::Unit));
    for (const auto& unit : scripts->m_units)
        if (IsMeant(*unit, key) && unit->GetRecord())
            unit->GetRecord()->ReleaseLiveUnit();
}

void ApplyPlayerStatus(CUnit& record, int player)
{
    if (player == 0)
        record.ApplyAsLeader(0);
    else if (player == 1)
        record.ApplyAsPartner(0);
}

void SetHpPercent(CUnit& record, int percent)
{
    ChangeHp(record, Percent(record.GetMaxHp(), percent));
}

void SetMaxHp(CUnit& record, int hp)
{
    record.SetBaseMaxHp(hp);
    // The limit is read back from the record, since the effective maximum can differ from the base
    // just set. With a base of 500, an effective 600 and 800 HP, the HP drops to 600.
    if (record.GetHp() > record.GetMaxHp())
        record.SetHp(record.GetMaxHp());
}

void SetMaxHpPercent(CUnit& record, int percent)
{
    SetMaxHp(record, CScriptBattleObject::PercentToHp(percent));
}

// Whoever lives has at least 1.
int GetHpPercent(const CUnit& record)
{
    const int hp = record.GetHp();
    // A maximum of 0 is caught before the division. With 3 of 1000 HP, MulDiv gives 0 and the
    // result is raised to 1; with 0 HP it stays 0.
    return record.GetMaxHp() == 0 ? 0 : std::max(MulDiv(hp, 100, record.GetMaxHp()), hp > 0 ? 1 : 0);
}

template <auto Get>
int Ask(int id)
{
    const CUnit* const record = FindScriptRecord(id);
    // std::invoke accepts both kinds of Get that the table passes: member functions such as
    // CUnit::GetHp and the free GetHpPercent.
    return record ? std::invoke(Get, *record) : kUnknownUnit;
}

bool UnitRecordExists(int id)
{
    return CBattleCommon::FindUnit(id) != nullptr;
}

bool IsSpawned(const CScriptMeka& unit)
{
    return unit.GetUnit() != nullptr;
}

template <std::int32_t EnemyUnitInfoRow::*Column>
int GetEnemyInfo(int number)
{
    const EnemyUnitInfoRow* const row = FindEnemy(number);
    return row ? row->*Column : 0;
}

template <class Act>
void ForEachObject(ObjectType type, int id, Act act)
{
    for (CBattleObject& object : GetObjectsOfType(type))
        if (id == kAllIds || (id >= 0 && object.m_nId == id))
            act(object);
}

void AlgoStart(int unitId, int mapObjectId)
{
    const auto start = [](CBattleObject& object) {
        // Algorithm 0 exists only if the list has an entry, so objects without one are passed
        // over, which matters when kAllIds reaches them all.
        if (!object.m_algorithms.empty())
            object.StartAlgorithm(0);
    };
    ForEachObject(ObjectType::Unit, unitId, start);
    ForEachObject(ObjectType::MapObject, mapObjectId, start);
}

void ClearUnitAlgorithms(int id)
{
    ForEachObject(ObjectType::Unit, id, [](CBattleObject& unit) { unit.ClearAlgorithms(); });
}

} // namespace

void AddUnitCommands()
{
    AddCommands({
        {530, CreateUnit},
        {531, DeleteUnit},
        {532, On<FindScriptUnit, &CScriptMeka::Spawn>},
        {533, On<FindScriptRecord, &CUnit::ApplyAsLeader>},
        {534, On<FindScriptRecord, ApplyPlayerStatus>},
        {535, On<FindScriptRecord, ChangeHp>},
        {536, On<FindScriptRecord, SetHpPercent>},
        {537, On<FindScriptRecord, SetMaxHp>},
        {538, On<FindScriptRecord, SetMaxHpPercent>},
        {539, Ask<&CUnit::GetHp>},
        {540, Ask<GetHpPercent>},
        {541, Ask<&CUnit::GetMaxHp>},
        {542, UnitRecordExists},
        {556, CreateAndSpawnUnit},
        {557, DeleteBattleUnits},
        {558, On<FindScriptUnit, IsSpawned>},
        {611, GetEnemyInfo<&EnemyUnitInfoRow::unitGroup>},
        {612, GetEnemyInfo<&EnemyUnitInfoRow::variant>},
        {613, AlgoStart},
        {614, ClearUnitAlgorithms},
    });
}
