#pragma once

#include <array>
#include <string>

class ToolFields;

// The places where a unit group can replace the animation of a motion state by a move.
namespace MotionSlot
{
enum : int
{
    Stand = 0,
    Walk1 = 1,
    Walk2 = 2,
    DashStart = 3,
    Dash = 4,
    BackDash = 5,
    DashEnd = 6,
    Guard = 7,
    GuardEnd = 8,
    Recoil = 9,
    RecoilEnd = 10,
    KnockAway = 11,
    KnockAwaySide = 12,
    KnockAwayUp = 13,
    KnockAwayDown = 14,
    DownFaceUp = 15,
    DownFaceDown = 16,
    Stun = 17,
    WakeUpFaceUp = 18,
    WakeUpFaceDown = 19,
    JumpStart = 20,
    Jump = 21,
    JumpForward = 22,
    JumpBack = 23,
    Landing = 24,
    FrontRolling = 25,
    BackRolling = 26,
    BackStep = 27,
    BackRollingEx = 28,
    JumpEx = 29,
    SearchDash = 30,
    UnarmedStand = 31,
    UnarmedWalk = 32,
    UnarmedDash = 33,
    Count = 34,
};
} // namespace MotionSlot

// The move of one slot.
struct MekaMotionSlot
{
    void Fields(ToolFields& f);
    bool IsEmpty() const { return waza < 0; }

    int group = -1; // negative: the unit's own move group
    int waza = -1;
};

// Two moves that take turns, step by step, in place of the two walking slots.
struct MekaWalkMotion
{
    void Fields(ToolFields& f);

    std::string name;
    std::string headerName;
    int group = -1;
    std::array<int, 2> waza = {-1, -1};
};

// The slot that a unit without weapon reads in place of `slot`.
int GetUnarmedMotionSlot(int slot);

// Empty for a number outside.
const char* GetMotionSlotName(int slot);

// The motion file for a model that has none of its own of this motion type; empty for none.
inline constexpr int kMotionTypes = 39;
const char* GetDefaultMotionFile(int type);
