/*
 * Lets scripts create objects and effects in a battle and shape them. An effect is made under an
 * id of the script's choosing and kept in the script manager's list; the setters then find its
 * maker by that id. CreateEffect must therefore come before the setters, which do nothing for an
 * unknown id.
 */
#include "command/battle/BattleCommands.h"

#include "battle/script/EffectMaker.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/BattleCommon.h"
#include "command/battle/CommandTargets.h"
#include "engine/platform/Trace.h"
#include "engine/script/CommandTable.h"

#include <algorithm>

namespace
{

using Maker = CEffectMaker;

// Three things can be missing on the way, the manager, the effect or its maker, and each ends in
// null, which On turns into no action.
Maker* Find(int id)
{
    const CScriptManager* const scripts = GetScriptManager();
    const CScriptEffect* const effect = scripts ? scripts->FindScriptEffect(id) : nullptr;
    return effect ? effect->GetMaker() : nullptr;
}

template <auto Operation>
constexpr auto OnMaker = On<Find, Operation>;

// Loading and releasing take the same two numbers, so the table passes the one to run as Change.
template <auto Change>
void ChangeMoveAssets(int group, int move)
{
    if (CScriptManager* const scripts = GetScriptManager())
        (scripts->*Change)(group, move);
}

// Degrees, pixels a frame and percent.
void CreateFreeObject(int moveGroup, int move, int x, int y, int z, int direction, int speed, int bodyScale,
                      int jumpPower, int mass)
{
    if (!GetScriptManager())
        return;
    CBattleObjectParam param;
    param.moveGroup = moveGroup;
    param.move = move;
    param.position = {x, y, z};
    // One angle sets both the facing and the direction of movement. Angle, speed and jump power
    // are converted to fixed point, whereas the mass is passed as it is.
    param.direction = param.vectorDirection = ToFixed(direction);
    param.speed = ToFixed(speed);
    param.jumpPower = ToFixed(jumpPower);
    param.mass = mass;
    // Creation can give null, and then nothing is left to adjust.
    if (CBattleObject* const object = CreateBattleObject(param))
    {
        // Raises hit points of 0 or less to 1 and leaves higher ones alone.
        object->m_combat.hp = std::max(object->m_combat.hp, 1);
        // One percentage serves both axes, so the proportions stay.
        object->m_look.bodyScale = {bodyScale, bodyScale};
    }
}

void CreateEffect(int id, int moveGroup, int move, int count, int interval, int intervalMode)
{
    CScriptManager* const scripts = GetScriptManager();
    // An id in use is not replaced: the old effect stays, the new one is dropped, and a trace
    // tells of it. To reuse an id, delete its effect first.
    if (scripts && scripts->m_effects.Find(id))
        TraceDetail("CreateEffect：使われているＩＤ(%d)を再度使おうとしました", id);
    else if (scripts)
        scripts->m_effects.Add(std::make_unique<CScriptEffect>(id, moveGroup, move, count, interval, intervalMode));
}

void DeleteEffect(int id)
{
    CScriptManager* const scripts = GetScriptManager();
    // The special id is tested before the search, so it clears the whole list and is never
    // reported as unknown. An empty list is no error here, unlike a single id that finds nothing.
    if (scripts && id == kAllIds)
        scripts->m_effects.Clear();
    else if (scripts && !scripts->m_effects.DeleteIf([=](const CScriptEffect& effect) { return effect.GetId() == id; }))
        Trace("DeleteEffect：存在しないＩＤ(%d)です", id);
}

} // namespace

void AddEffectCommands()
{
    AddCommands({
        {656, ChangeMoveAssets<&CScriptManager::LoadMoveAssets>},
        {657, ChangeMoveAssets<&CScriptManager::ReleaseMoveAssets>},
        {658, CreateFreeObject},
        {659, CBattleCommon::DeleteProjectilesAndEffects},
        {660, CreateEffect},
        {661, DeleteEffect},
        {662, OnMaker<&Maker::SetPosition>},
        {663, OnMaker<&Maker::SetTarget>},
        {664, OnMaker<&Maker::SetSpread>},
        {665, OnMaker<&Maker::SetScale>},
        {666, OnMaker<&Maker::SetRelativeScale>},
        {667, OnMaker<&Maker::SetScaleRandom>},
        {668, OnMaker<&Maker::SetScaleRandomXY>},
        {669, OnMaker<&Maker::SetBodyRate>},
        {670, OnMaker<&Maker::SetDirection>},
        {671, OnMaker<&Maker::SetRelativeDirection>},
        {672, OnMaker<&Maker::SetVectorDirection>},
        {673, OnMaker<&Maker::SetRelativeVectorDirection>},
        {674, OnMaker<&Maker::SetVectorDirectionFromDirection>},
        {675, OnMaker<&Maker::SetSpeed>},
        {676, OnMaker<&Maker::SetJumpPower>},
        {677, OnMaker<&Maker::SetMass>},
        {678, OnMaker<&Maker::SetMinimumHeight>},
        {679, OnMaker<&Maker::SetDraw>},
        {680, OnMaker<&Maker::SetQuake>},
        {681, OnMaker<&Maker::SetShadowDensity>},
        {682, OnMaker<&Maker::SetSlowRate>},
    });
}
