#pragma once

#include "battle/rule/BattleManager.h"

// A scene on the battle map that the script directs. It never ends by itself; it tells the script when what that waits
// for has happened.
class CBattleScript : public CBattleManager
{
public:
    // By the numbers of the scripts' requests.
    enum class Wait
    {
        None = 0,
        Idle = 1,      // it has done all its commands; without a unit, all units and map objects have
        AtRest = 2,    // it stands
        Slowed = 3,    // to `value` pixels a frame
        Landed = 4,    // it has left the ground and come back
        Grounded = 5,  //
        Down = 6,      // it lies, and stays there
        HitsTaken = 7, // `value` more
        HitsDealt = 8,
    };

    CBattleScript();

    void Update() override;

    // In place of the former wait. When it is over, or the unit is gone, the wait word becomes Run.
    void WaitFor(Wait kind, int unitId, int value = 0);
    // No unit and no map object runs a command.
    static bool IsIdle();

private:
    bool IsWaitOver();

    Wait m_wait = Wait::None;
    CObjectPointer m_waitUnit;
    bool m_waitsForAll = false;
    int m_nWaitValue = 0;
    int m_nHitsBefore = 0;
    bool m_hasLeftGround = false;
};

// The running manager when it is one; else null.
CBattleScript* GetScriptBattle();
