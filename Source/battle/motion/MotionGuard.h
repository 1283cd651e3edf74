#pragma once

#include "battle/motion/Motion.h"

// Lasts while the guard button is held, or until computer control stops it.
class CMotionGuard : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Guard;

    enum SubState : int
    {
        Clip = 0,
        Move = 1,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void UpdatePlayer() override;
    void UpdateCpu() override;
    void UpdateScripted() override { UpdateCpu(); }
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void Tick() override;
    void SetSubState(int subState);
    // The unit lands while it guards.
    void EndGuardSlide();

    int m_nSubState = Clip;
    int m_nGuardLock = 0;  // frames for which a guarded hit keeps it from letting go
    int m_nGuardStart = 0; // counts down from the beginning of the guard

private:
    void LetGo();
};
