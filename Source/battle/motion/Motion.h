#pragma once

#include "battle/motion/MotionNo.h"
#include "battle/object/SlowCounter.h"

#include <memory>
#include <string>
#include <vector>

class CDressUpMotion;
class CMeka;
class CMotionData;
class CVectorManager;
struct DisplayClip;
struct Vector3;

// One of the nineteen things that a unit's body does between attacks. The current one decides each frame which clip or
// move shows, which vectors run and what comes next. It asks for the next motion through the unit's
// m_nRequestedMotion; only the end of its move changes the motion at once.
//
// The unit owns all nineteen for its whole life. Each subclass names its number as kNo.
class CMotion
{
public:
    explicit CMotion(CMeka& unit);
    virtual ~CMotion() = default;
    CMotion(const CMotion&) = delete;
    CMotion& operator=(const CMotion&) = delete;

    // Sets the unit's m_motionNo.
    virtual void Enter() {}
    // Prepares the state's movement.
    virtual void Reset();
    virtual void Leave() {}

    // Once a frame; calls one of the three below by who steers the unit.
    virtual void Update();
    virtual void UpdatePlayer() {}
    virtual void UpdateCpu() {}
    virtual void UpdateScripted() {}

    // The direction to move in, in degrees. Not under script control.
    virtual void ApplyMoveSpeed(int degrees);
    // An attack move is about to start.
    virtual void OnAttackSelected() {}
    // The running move has ended, or could not start.
    virtual void OnMoveEnd();
    // Changes `clip` when the state shows one of its own.
    virtual void GetDisplayClip(DisplayClip&) {}
    // Every move frame, current or not.
    virtual void Tick() { ++m_nFrame; }

    int m_nFrame = 0; // in this state or sub-state

protected:
    // Over `frames`, or its own length when that is negative.
    void PlayClip(int kind, int frames);
    // Only takes the clip's keys.
    void LoadClipKeys(int kind);
    // The clock runs from one of the keys to another; -1 is the last.
    void RunClip(int fromKey, int toKey, int steps);
    // True when it had already reached its end.
    bool AdvanceClip();
    void TakeClipTime();
    void ClearClip();
    void ShowClip(DisplayClip& clip, int kind) const;
    // Rising or falling.
    int GetAirClip() const;
    std::string GetClipName(int kind) const;

    // Queues the move of a MotionSlot; false when the unit group has none.
    bool StartMotionMove(int slot);
    // A negative group is the unit's own. False when there is no such move.
    bool QueueMove(int group, int move);
    void QueueStop();
    // Ends an attack move, if one runs.
    void StopWaza();

    void CheckJumpOrFly();
    void CheckGuardInput();
    void EndEvasion();
    void PayEvasionCancel();
    void PayStock();

    // The camera returns to a player's unit.
    void FollowWithCamera();
    // Walking and dashing begin towards the first aim target.
    void AimKeyVector();
    // It keeps its facing until the next motion or move.
    void StopTurning();
    // The states that a hit starts: nothing cancels them, and the camera looks.
    void LoseControl();
    // Knock-back and fall together, times 1024.
    Vector3 GetFlightVelocity() const;
    // Its slow motion follows the unit's, or that and `extraTicks`.
    void PaceClip(int extraTicks);
    bool IsStopRequested() const;
    CVectorManager& GetVectors() const;

    CMeka* const m_lpMeka;
    bool m_bFirst = true; // the evasion has not been cleaned up yet
    std::vector<int> m_keyList;
    CSlowCounter m_counter; // clip time times 300
    int m_nTime = 1024;     // that the model shows, times 1024
    bool m_bLoop = false;

private:
    // Null for a clip without a file.
    const CMotionData* FindClip(int kind) const;
    int MapUnarmedClip(int kind) const;
    int GetKey(int index) const;

    // The clip that was looked for last.
    mutable std::string m_foundName;
    mutable int m_nFoundGroup = -1;
    mutable int m_nFoundItem = -1;
};

// The state of a MotionNo.
std::unique_ptr<CMotion> CreateMotion(int motion, CMeka& unit);
// The same for the six evasions.
std::unique_ptr<CMotion> CreateEvasionMotion(int motion, CMeka& unit);
