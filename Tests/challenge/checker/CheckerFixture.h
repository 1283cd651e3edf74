#pragma once

#include "battle/mode/FightManager.h"
#include "challenge/checker/CheckerRecords.h"
#include "state/ControllerState.h"

inline CCheckerRecords& Records()
{
    return CCheckerRecords::GetInstance();
}

inline CHECKERENTRY MakeRun(int points, int versionKey = 100)
{
    CHECKERENTRY entry;
    entry.versionKey = versionKey;
    entry.scores[CheckerCategory::Total] = {points, 34};
    entry.attacker.heroine = 0;
    return entry;
}

inline int GetOwnPoints(int board, int stage = 0)
{
    Records().m_nBoard = board;
    return Records().GetOwnEntry(stage).GetTotalPoint();
}

// As the battle menu leaves a stage: to try it again, or for the camp.
inline void LeaveStage(bool isForCamp)
{
    g_gameMode = GameMode::Checker;
    g_battleMenuEndFlags = {!isForCamp, isForCamp};
}
