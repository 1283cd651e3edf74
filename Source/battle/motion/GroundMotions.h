#pragma once

#include "battle/motion/Motion.h"

// The state of rest, to which all others lead back. Turns the player's stick into dashes, jumps and guards.
class CMotionStand : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Stand;

    enum SubState : int
    {
        IdleMove = 0,
        Loop = 1,
        GetUp = 2,
        AfterGuard = 3,
        AfterRecoil = 4,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void UpdatePlayer() override;
    void UpdateCpu() override { Animate(); }
    void UpdateScripted() override { Animate(); }
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void SetSubState(int subState);

    int m_nSubState = IdleMove;
    // How the next Enter begins; -1 for as usual.
    int m_nNextSubState = -1;
    int m_nAfterKnockAway = -1;

private:
    void Animate();
};

// For the computer, scripts and the partner; the player dashes.
class CMotionWalk : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Walk;

    enum SubState : int
    {
        Move = 0,
        Loop = 1,
    };

    explicit CMotionWalk(CMeka& unit);

    void Enter() override;
    void Reset() override;
    void UpdatePlayer() override;
    void UpdateCpu() override;
    void UpdateScripted() override { UpdateCpu(); }
    void ApplyMoveSpeed(int degrees) override;
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void SetSubState(int subState);

    int m_nSubState = Move;

private:
    bool StartStep();

    bool m_bFixedWalk;     // always the first of the two steps
    int m_nWalkToggle = 0; // the next one
};

class CMotionDash : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Dash;

    enum SubState : int
    {
        PlainStart = 0, // plain: the unit group has no move for it
        Start = 1,
        PlainRun = 2,
        Forward = 3,
        Backward = 4,
        PlainStop = 5,
        Stop = 6,
        FreeRun = 7, // hurrying outside a fight
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void UpdatePlayer() override;
    void UpdateCpu() override;
    void UpdateScripted() override;
    void ApplyMoveSpeed(int degrees) override;
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void SetSubState(int subState);

    int m_nSubState = PlainStart;
    bool m_bDashing = false; // computer control clears it when it has arrived

private:
    void BeginSubState();
    void StartRunClip(bool keepsUnarmed);
    void SteerByPlayer();
    void CheckStartDone();
    bool CheckRestart();
    void CheckRelease();
    void CheckStopRequest();
    void CheckForward(int degrees);
    void CheckGravity(int frames);
    void FaceAim();
    void FaceAimWhileRunning();
};
