#pragma once

// What a unit's body does between attacks. Saves and scripts hold the numbers.
namespace MotionNo
{
enum : int
{
    Stop = -999, // only as a request: computer or script control ends a walk, a dash or a guard
    None = -1,
    Stand = 0,
    Walk = 1,
    Dash = 2,
    Jump = 3,
    Landing = 4,
    Recoil = 5,
    KnockAway = 6,
    Slam = 7,
    Down = 8,
    WakeUp = 9,
    Sprite = 10,
    FrontRolling = 11,
    BackRolling = 12,
    BackStep = 13,
    SearchDash = 14,
    BackRollingEx = 15,
    JumpEx = 16,
    Guard = 17,
    Stun = 18,
    Count = 19,
};
}

// The label of a motion number; empty outside the list.
const char* GetMotionName(int motion);

// A unit's standard clips: the number is the place in its model's list of motion files.
namespace ClipKind
{
enum : int
{
    Stand = 0,
    Walk = 2,
    WalkBack = 3,
    Run = 5,
    RunBack = 8,
    TakeOff = 12,
    JumpForward = 13,
    Rising = 14,
    JumpBackward = 15,
    Falling = 16,
    Landing = 17,
    Recoil = 18,
    KnockedAway = 22,
    KnockedSideways = 23,
    KnockedUp = 24,
    LyingFaceUp = 26,
    FallingFaceUp = 27,
    LyingFaceDown = 29,
    FallingFaceDown = 30,
    GettingUp = 32,
    Guard = 34,
    UnarmedStand = 36,
    UnarmedWalk = 37,
    UnarmedRun = 38,
};
}
