/*
 * Lets a script wait for something to happen to the units on the battle map. The script sets one
 * condition with WaitFor; Update tests it once a frame through IsWaitOver and, when it holds,
 * clears it and lets the script run on. The answers come from the present state of the units,
 * apart from the hit count and the airborne flag that WaitFor starts afresh.
 */
#include "battle/mode/BattleScript.h"

#include "battle/motion/DownMotions.h"
#include "battle/rule/BattleRoster.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"

namespace
{

int CountHits(const CMeka& unit, CBattleScript::Wait kind)
{
    const CAttackResultManager& results = unit.GetResults();
    return kind == CBattleScript::Wait::HitsTaken ? results.m_hitsReceived.total : results.m_hits.total;
}

} // namespace

CBattleScript::CBattleScript()
{
    g_cpuMoveEnabled = g_cpuAttackEnabled = false;
    RequestScrollReset();
}

void CBattleScript::Update()
{
    CBattleManager::Update();
    if (m_wait == Wait::None || !IsWaitOver())
        return;
    m_wait = Wait::None;
    // Any other wait word is left as it is.
    if (g_nWaitWord == WaitWord::Stopped || g_nWaitWord == WaitWord::Show)
        g_nWaitWord = WaitWord::Run;
}

void CBattleScript::WaitFor(Wait kind, int unitId, int value)
{
    CMeka* unit = CBattleCommon::FindBattleUnitById(unitId);
    m_wait = kind;
    m_waitUnit = unit;
    // Without a unit, Idle waits for everybody; the other kinds are over at the next Update.
    m_waitsForAll = !unit && kind == Wait::Idle;
    m_nWaitValue = value;
    m_nHitsBefore = unit ? CountHits(*unit, kind) : 0;
    m_hasLeftGround = false;
}

bool CBattleScript::IsIdle()
{
    for (const ObjectType type : {ObjectType::Unit, ObjectType::MapObject})
        for (const CBattleObject& object : GetObjectsOfType(type))
            if (object.m_nAlgorithm >= 0)
                return false;
    return true;
}

bool CBattleScript::IsWaitOver()
{
    if (m_waitsForAll)
        return IsIdle();
    if (!m_waitUnit)
        return true;
    const auto& unit = static_cast<const CMeka&>(*m_waitUnit);
    switch (m_wait)
    {
    case Wait::Idle:
        return unit.m_nAlgorithm < 0;
    case Wait::AtRest:
        return unit.IsIdle();
    case Wait::Slowed:
        return unit.m_place.distanceMoved <= std::int64_t{m_nWaitValue} * kFixedOne;
    case Wait::Landed:
        // Remembered from frame to frame, so a unit that stands on the ground when the wait begins
        // does not count as landed.
        m_hasLeftGround |= !unit.IsGrounded();
        return m_hasLeftGround && unit.IsGrounded();
    case Wait::Grounded:
        return unit.IsGrounded();
    case Wait::Down:
        return unit.IsDown() && unit.GetMotion<CMotionDown>().m_nSubState == CMotionDown::StaysDown;
    default:
        // With 3 hits before and a value of 2, the wait is over once the total reaches 5.
        return CountHits(unit, m_wait) - m_nHitsBefore >= m_nWaitValue;
    }
}

CBattleScript* GetScriptBattle()
{
    return dynamic_cast<CBattleScript*>(m_opBattle.Get());
}
