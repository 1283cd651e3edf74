#pragma once

#include "waza/cpu/CpuEvent.h"

class CAimTarget;
class CBattleObject;
class CCpu;
class CCpuEventTask;
class CMeka;
struct CCpuEventFrame;

// Runs one task of a controller, which owns it: acts on the unit, runs the task's frame events, and tells the
// controller by a request when it is over.
class CCpuWork
{
public:
    CCpuWork(CCpu& cpu, const CCpuEventTask& task);
    virtual ~CCpuWork() = default;

    virtual void Start();
    // Once a move frame.
    virtual void Update();

    // A child of the task follows.
    virtual void Finish();
    // The branch ends here.
    virtual void Abort();

protected:
    virtual void Reset() { m_nFrames = 0; }
    // The frame events, then the end conditions. False when the work is over.
    bool GoesOn();
    // A top-level task takes over, when it can start.
    bool JumpTo(int topTask, bool abortsThis);

    CCpu& m_cpu;
    CMeka& m_unit;
    const CCpuEventTask& m_task;
    int m_nFrames = 0;

private:
    // Up to the first that acts.
    void RunFrameEvents();
    // True when it has acted.
    bool RunFrameEvent(const CCpuEventFrame& item);
    bool WinsDraw(const CCpuEventFrame& item) const;
    bool Jump(const CCpuEventFrame& item);
    bool Answer(const CCpuEventFrame& item, int actionType);
};

// Lets the unit stand, walk, dash, jump, dodge or guard, and keeps it on course.
class CCpuWorkMove : public CCpuWork
{
public:
    CCpuWorkMove(CCpu& cpu, const CCpuEventTask& task);

    void Start() override;
    void Update() override;
    void Finish() override;
    void Abort() override;

    // What follows the move of the stand state; negative: no change.
    int NextMotion() const;
    // Degrees to add to the heading, which lead it around walls.
    int GetSteering();

private:
    static constexpr int kLongestProbe = 300; // pixels

    void Reset() override;
    void Stop();
    void AimAt(CAimTarget& aim, CBattleObject* target, bool follows) const;
    // False when the work is over.
    bool KeepAims();
    CCpuEventMove::MoveType GetMoveType() const;
    int DrawSign(int degrees, unsigned flag) const;
    void RequestMotion(const CBattleObject* target);
    void RequestRoll(const CBattleObject* target);
    void ApplyJumpType();
    void RequestJump();
    bool SteerAroundWall();

    const CCpuEventMove& m_event;
    int m_nHeadingCorrection = 0;
    int m_nSteering = 0;
    int m_nHoverOffset = 0;
    int m_nProbeLength = kLongestProbe;
    bool m_hasNobody = false; // to go to
};

// Starts a move.
class CCpuWorkAttack : public CCpuWork
{
public:
    using CCpuWork::CCpuWork;

    void Start() override;
    void Finish() override;
    void Abort() override;

    // Whether the task's frame events may cut this move short; drawn when it starts.
    void RollCancel();

private:
    void Reset() override;
};

// Goes on with another top-level task.
class CCpuWorkJumpGroup : public CCpuWork
{
public:
    using CCpuWork::CCpuWork;

    void Start() override;
    void Update() override;

private:
    bool TryJump();
};
