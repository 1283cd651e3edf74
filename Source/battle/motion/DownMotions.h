#pragma once

#include "battle/motion/Motion.h"

// The few frames in which a unit is slammed to the ground.
class CMotionDownTataki : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Slam;

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void GetDisplayClip(DisplayClip& clip) override;
};

// On the ground: bouncing, lying, getting up early. Hands a dead unit over for removal.
class CMotionDown : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Down;

    enum SubState : int
    {
        Impact = 0, // a bounce may follow
        Settled = 1,
        FaceUpMove = 2,
        FaceUp = 3,
        FaceDownMove = 4,
        FaceDown = 5,
        Collapse = 6,
        CollapseFaceUp = 7,
        CollapseFaceDown = 8,
        QuickGetUp = 9,
        RisingFaceUp = 10,
        RisingFaceDown = 11,
        StaysDown = 12,
    };

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;
    void Tick() override;
    void SetSubState(int subState);

    bool IsBouncePending() const { return m_nBounce > 0; }
    void ClearBounce();

    int m_nSubState = Impact;

    // The hit sets them before it asks for this motion.
    int m_nDownTime = 0;
    int m_nBounce = 0;
    int m_nBounceSpeed = 0; // pixels times 1024; -999 pixels: that of the impact

private:
    void PrepareBounce();
    void Bounce();
    void HitGround();
    void Settle();
    void GetUpQuickly();
    void Lie();
    void HandOverDefeated();
    bool IsLying() const { return m_nSubState >= FaceUpMove && m_nSubState <= FaceDown; }
    void WakeUpOrStay();

    int m_nBounceElevation = 0; // degrees
    int m_nSavedGravityRate = 100;
    int m_nSavedGravity = 100;
    int m_nGetUpWindow = 0;
};

// Gets up, and cannot be hit meanwhile.
class CMotionWakeUp : public CMotion
{
public:
    static constexpr int kNo = MotionNo::WakeUp;

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void OnMoveEnd() override;

private:
    bool m_bHasMove = false;
};
