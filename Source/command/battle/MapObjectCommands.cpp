/*
 * Lets a script create, adopt, delete and steer battle map objects through commands 515 to 529.
 * The script manager's m_mapObjects holds one entry per adopted id, and the steering commands
 * resolve their id there, so they have nothing to act on until EntryMapObj has run for it. Some
 * change the entry at once, others hand it an algorithm command.
 */
#include "command/battle/BattleCommands.h"

#include "battle/rule/BattleRoster.h"
#include "battle/rule/MapObject.h"
#include "battle/script/ScriptManager.h"
#include "command/battle/CommandTargets.h"
#include "engine/platform/Trace.h"
#include "engine/script/CommandTable.h"

namespace
{

using Command = AlgorithmCommand;

CScriptMapObject* Find(int id)
{
    const CScriptManager* const scripts = GetScriptManager();
    return scripts ? scripts->FindScriptMapObject(id) : nullptr;
}

void CreateMapObj(int id, int moveGroup, int move, int x, int y, int z, bool isMesh)
{
    // An id that an object already holds is refused with a trace; without a script manager nothing
    // is made and nothing is reported.
    if (CBattleCommon::FindMapObject2ById(id))
        TraceDetail("CreateMapObj：指定番号(%d)のＯＢＪは存在しています", id);
    else if (GetScriptManager())
        CreateMapObject(id, -1, moveGroup, move, x, y, z, isMesh);
}

void EntryMapObj(int id)
{
    CScriptManager* const scripts = GetScriptManager();
    if (!scripts)
        return;
    // The registry is asked before the battle, which keeps it to one entry per id. Only an object
    // that already exists gets an entry.
    if (scripts->m_mapObjects.Find(id))
        TraceDetail("EntryMapObj：使われているＩＤ(%d)を再度使おうとしました", id);
    else if (!CBattleCommon::FindMapObject2ById(id))
        Trace("EntryMapObj：指定番号(%d)のＯＢＪは存在しません", id);
    else
        scripts->m_mapObjects.Add(std::make_unique<CScriptMapObject>(id));
}

template <bool DeletesObject>
void DeleteEntry(int id)
{
    CScriptManager* const scripts = GetScriptManager();
    if (!scripts)
        return;
    // With DeletesObject the object is released inside the predicate, while the entry leading to
    // it still exists. An entry whose object is gone is still removed, just without a release.
    const bool wasFound = scripts->m_mapObjects.DeleteIf([=](const CScriptMapObject& entry) {
        const bool isMeant = id == kAllIds || entry.GetId() == id;
        if (DeletesObject && isMeant && entry.GetObject())
            entry.GetObject()->Release();
        return isMeant;
    });
    // Clearing everything is no error on an empty registry, so just a specific id that was not
    // found is reported.
    if (!wasFound && id != kAllIds)
        Trace("%s：存在しないＩＤ(%d)です", DeletesObject ? "DeleteMapObj" : "DeleteEntryMapObj", id);
}

void UseWaza(CScriptMapObject& object, int move)
{
    // The script supplies the move alone; the command's second parameter is fixed at 0.
    object.AddCommand(Command::UseWaza, std::array{move, 0});
}

} // namespace

void AddMapObjectCommands()
{
    AddCommands({
        {515, CreateMapObj},
        {516, EntryMapObj},
        {517, DeleteEntry<false>},
        {518, DeleteEntry<true>},
        {519, On<Find, &CScriptMapObject::SetLockTarget>},
        {520, On<Find, &CScriptMapObject::SetScriptControlled>},
        {521, On<Find, &CScriptMapObject::SetObjectFlag>},
        {522, On<Find, &CScriptMapObject::GetHpPercent>},
        {523, LineUp<Find, Command::GlideTo, 4>},
        {524, LineUp<Find, Command::GlideBy, 4>},
        {525, On<Find, UseWaza>},
        {526, LineUp<Find, Command::StartMove, 3>},
        {527, LineUp<Find, Command::Wait, 1>},
        {528, LineUp<Find, Command::DrawMode, 2>},
        {529, LineUp<Find, Command::Quake, 3>},
    });
}
