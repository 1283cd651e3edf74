#pragma once

#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleScript.h"

// A walk on the battle map among the units of a script, until the player talks to somebody or steps into a talk area.
class CFreeAction final : public CBattleScript
{
public:
    CFreeAction();

    void Update() override;
    void EndBattle() override;

private:
    bool StartsTalk(const CMeka& player);

    int m_nTalkDelay = 30; // frames, so that the key that ended a talk begins no other
};

extern const BattleModeRow g_freeActionMode;
