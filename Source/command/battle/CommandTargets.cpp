/*
 * Finds battle units and their records by id for script commands, with null where the script
 * manager or the unit is missing.
 */
#include "command/battle/CommandTargets.h"

#include "battle/script/ScriptManager.h"
#include "battle/script/ScriptMeka.h"

CScriptMeka* FindScriptUnit(int id)
{
    const CScriptManager* const scripts = GetScriptManager();
    return scripts ? scripts->FindBattleUnitById(id) : nullptr;
}

CUnit* FindScriptRecord(int id)
{
    const CScriptMeka* const unit = FindScriptUnit(id);
    return unit ? unit->GetRecord() : nullptr;
}
