#pragma once

#include "battle/motion/Motion.h"

// Reels on the spot until the hit-stun is over.
class CMotionNokezori : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Recoil;

    enum SubState : int
    {
        Clip = 0,
        Move = 1,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void SetSubState(int subState);

    int m_nSubState = Clip;

private:
    void Recover();

    int m_nSavedStun = 0; // in the frame before
};

// Knocked through the air, in a pose that follows the flight.
class CMotionHukitobi : public CMotion
{
public:
    static constexpr int kNo = MotionNo::KnockAway;

    // Move files hold the numbers. Each move is followed by the clip for a unit group without it.
    enum Kind : int
    {
        NoKind = -1,
        DiagonalMove = 0,
        Diagonal = 1,
        SidewaysMove = 2,
        Sideways = 3,
        UpwardMove = 4,
        Upward = 5,
        DownwardMove = 6,
        Downward = 7,
        SpinForward = 8,
        SpinBackward = 9,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void GetDisplayClip(DisplayClip& clip) override;
    // Degrees times 1024, in place of the pose that follows the flight.
    void SetForcedPose(int pose, bool isForced);

    int m_nKind = NoKind;
    int m_nForcedKind = NoKind; // taken once
    int m_nPose = 0;

private:
    int ChooseKind();
    void FaceByVelocity();
    void StartKind(int kind);
    int GetClipKind() const;
    void ShowPose(int pose);
    void AnimateUpward();
    void Spin();
    bool CanRecover() const;

    int m_nRecoverSubState = 0;
    bool m_bForcedPose = false;
    int m_nForcedPose = 0;
};

// Stands dazed while its weak point holds it.
class CMotionStun : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Stun;

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void OnMoveEnd() override { QueueStop(); }
};

// Poses of a flight, in degrees times 1024, by the frames that it has lasted and its velocity.
int GetDiagonalPose(int frames, int velocityY);
int GetSidewaysPose(int frames, int velocityX);
