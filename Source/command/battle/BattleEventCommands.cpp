/*
 * Lets scripts wait for something to happen in a battle, fill the encounter list, and set and
 * query battle events. Waits go to the script battle, the rest to two global managers that may be
 * absent, in which case the commands do nothing and the queries here answer false.
 */
#include "command/battle/BattleCommands.h"

#include "battle/mode/BattleScript.h"
#include "battle/mode/FightManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/EncountManager.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"

namespace
{

using Wait = CBattleScript::Wait;
using Events = CBattleEventManager;

// Only a script battle ends such a wait.
template <Wait Kind>
void WaitForValue(int unitId, int value)
{
    CBattleScript* const battle = GetScriptBattle();
    // Only the two hit counts need a battle unit with this id from the start; for the other kinds
    // the id is passed on unchecked.
    const bool countsHits = Kind == Wait::HitsTaken || Kind == Wait::HitsDealt;
    if (!battle || (countsHits && !CBattleCommon::FindBattleUnitById(unitId)))
        return;
    // The battle learns the condition before the wait begins. Both steps come after the check
    // above, since a wait begun without a battle would have nothing to end it.
    battle->WaitFor(Kind, unitId, value);
    BeginWait(WaitWord::Show);
}

// For conditions that need no number; the value is passed as 0.
template <Wait Kind>
void WaitFor(int unitId)
{
    WaitForValue<Kind>(unitId, 0);
}

// Manager is a reference to the global pointer, not a copy of it, so each call sees the manager of
// that moment, or none.
template <auto& Manager, auto Operation, class... Arguments>
void CallManager(Arguments... arguments)
{
    if (Manager)
        (*Manager.*Operation)(arguments...);
}

// The argument serves only to deduce the parameter types. It matches void, non-const members
// alone, so a query needs a function of its own, as below.
template <auto& Manager, auto Operation, class Class, class... Arguments>
constexpr auto BindToManager(void (Class::*)(Arguments...))
{
    return CallManager<Manager, Operation, Arguments...>;
}

template <auto Operation>
constexpr auto OnEncounters = BindToManager<m_lpEncountManager, Operation>(Operation);

template <auto Operation>
constexpr auto OnEvents = BindToManager<m_lpBattleEventManager, Operation>(Operation);

bool IsBattleEventSuccess(int id)
{
    return m_lpBattleEventManager && m_lpBattleEventManager->IsSuccess(id);
}

} // namespace

void AddBattleEventCommands()
{
    AddCommands({
        {683, WaitFor<Wait::Idle>},
        {684, WaitFor<Wait::AtRest>},
        {685, WaitForValue<Wait::Slowed>},
        {686, WaitFor<Wait::Landed>},
        {687, WaitFor<Wait::Grounded>},
        {688, WaitFor<Wait::Down>},
        {689, WaitForValue<Wait::HitsTaken>},
        {690, WaitForValue<Wait::HitsDealt>},
        {691, OnEncounters<&CEncountManager::AddUnit>},
        {692, OnEncounters<&CEncountManager::AddEnemy>},
        {693, OnEncounters<&CEncountManager::AddExisting>},
        {694, OnEncounters<&CEncountManager::Clear>},
        {695, OnEvents<&Events::AddCondition>},
        {696, OnEvents<&Events::Clear>},
        {697, OnEvents<&Events::RemoveCondition>},
        {698, OnEvents<&Events::ResetCondition>},
        {699, OnEvents<&Events::AddEvent>},
        {700, GetBattleOutcome},
        {701, IsBattleEventSuccess},
    });
}
