#pragma once

#include "battle/motion/Motion.h"

// The six evasions. Each starts one move of the unit group, which carries the unit; the state only opens the inputs
// while that move's dodge windows are open. An evasion may cut an attack short, mostly for a stock of excite.
class CMotionEvasion : public CMotion
{
public:
    CMotionEvasion(CMeka& unit, int motionNo, int motionSlot);

    void Enter() override;
    void Reset() override;
    void Leave() override { EndEvasion(); }
    void Update() override;
    void UpdatePlayer() override;
    void ApplyMoveSpeed(int) override {}
    void OnAttackSelected() override { EndEvasion(); }
    void OnMoveEnd() override;

protected:
    // Only while an attack runs.
    virtual void CancelAttack();
    // Between that and Reset.
    virtual void Prepare() {}
    // For Reset, while no attack runs.
    virtual void ResetVectors();
    // The move is over, and the unit is about to stand.
    virtual void CleanUp() { EndEvasion(); }

    void StopFalling();
    void AcceptInput(int attackWindow);
    bool IsWindowOpen(int window) const;

private:
    const int m_motionNo;
    const int m_motionSlot;
    bool m_hasMove = false;
};

class CMotionFrontRolling : public CMotionEvasion
{
public:
    static constexpr int kNo = MotionNo::FrontRolling;
    explicit CMotionFrontRolling(CMeka& unit);

private:
    void CancelAttack() override { PayEvasionCancel(); }
    void CleanUp() override {}
};

class CMotionBackRolling : public CMotionEvasion
{
public:
    static constexpr int kNo = MotionNo::BackRolling;
    explicit CMotionBackRolling(CMeka& unit);

private:
    void CancelAttack() override;
};

class CMotionBackStep : public CMotionEvasion
{
public:
    static constexpr int kNo = MotionNo::BackStep;
    explicit CMotionBackStep(CMeka& unit);

    void UpdatePlayer() override;
};

class CMotionBackRollingEx : public CMotionEvasion
{
public:
    static constexpr int kNo = MotionNo::BackRollingEx;
    explicit CMotionBackRollingEx(CMeka& unit);
};

class CMotionJumpEx : public CMotionEvasion
{
public:
    static constexpr int kNo = MotionNo::JumpEx;
    explicit CMotionJumpEx(CMeka& unit);

    void UpdatePlayer() override;

private:
    void CancelAttack() override;
    void ResetVectors() override;
};

// Straight ahead, or in the air towards the target. This one is carried by the search-dash vector.
class CMotionSearchDash : public CMotionEvasion
{
public:
    static constexpr int kNo = MotionNo::SearchDash;
    explicit CMotionSearchDash(CMeka& unit);

    void UpdatePlayer() override;
    void UpdateCpu() override;
    void UpdateScripted() override { UpdateCpu(); }
    void ApplyMoveSpeed(int degrees) override;

private:
    void Prepare() override;
    void ResetVectors() override;
    void CleanUp() override;
    void AimDash();
};
