/*
 * Answers the CCpu queries with constants and leaves the other calls empty, so nothing here reads
 * state.
 */
#include "battle/cpu/Cpu.h"

#include "battle/motion/MotionNo.h"

void CCpu::Update() {}

void CCpu::Reset() {}

int CCpu::GetMoveSpeedRate() const
{
    return 100;
}

int CCpu::GetSteering() const
{
    return 0;
}

int CCpu::GetNextMotion()
{
    return MotionNo::Stand;
}

bool CCpu::HoldsStill() const
{
    return false;
}

void CCpu::QueryMoveWork() {}
