#pragma once

#include "battle/motion/Motion.h"
#include "battle/object/BattleMath.h"

// Reads the direction during the take-off, then hands the flight to the jump vector.
class CMotionJump : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Jump;

    // The first four are moves; each of the last four is the clip for a unit group without that move.
    enum Kind : int
    {
        BeforeJump = 0,
        Vertical = 1,
        Forward = 2,
        Backward = 3,
        TakeOffClip = 4,
        VerticalClip = 5,
        ForwardClip = 6,
        BackwardClip = 7,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void ApplyMoveSpeed(int degrees) override;
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;

    void SetJumpPower(int power) { m_nJumpPower = power; }
    // For the jump that is entered next; kNoValue is the unit group's own.
    void OrderJump(int power, int weight) { m_ordered = {power, weight}; }
    void ReadJumpDirection();
    void SetJumpVector(int kind, int degrees);
    void StartJumpKind(int kind);

    int m_nReturnMotion = -1; // for computer control
    int m_nJumpPower = 0;     // pixels a frame, times 1024
    int m_nJumpSpeedX = -1;   // the same; negative until it is worked out
    int m_nMinGravity = 0;
    int m_nJumpWeight = 0;
    int m_nJumpKind = BeforeJump;
    int m_nDirKind = Vertical;
    int m_nForcedDirKind = -1; // taken once in place of the input

private:
    void TakeOff(int kind);

    struct Order
    {
        int power = kNoValue; // pixels a frame
        int weight = kNoValue;
    };

    int m_nInputWindow = 0;
    Order m_ordered;
};

// Entered directly when the unit touches the ground; returns to the motion that it came from.
class CMotionLanding : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Landing;

    enum SubState : int
    {
        Move = 0,
        Clip = 2,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void ApplyMoveSpeed(int degrees) override;
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void SetSubState(int subState);

    int m_nReturnMotion = MotionNo::Stand;
    int m_nSubState = Move;

private:
    void HitGround();
    int GetNextMotion() const;
};
