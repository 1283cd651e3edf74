#pragma once

#include <span>

class CObjAlgorithm;

// The commands with which a script steers a battle object, and their arguments. Frames are move frames, places
// pixels, angles degrees. -998 mostly keeps a value as it is, -999 takes it from the unit's data.
enum class AlgorithmCommand
{
    Loop = 0,           // entry, count; a negative count is for ever
    MoveTo = 1,         // x, y, MoveKind, speed, looks where it goes
    MoveBy = 2,         // the same from where it stands
    GlideTo = 3,        // frames, x, y, z
    GlideBy = 4,        //
    Jump = 5,           // power, weight, least gravity, angle, speed along the ground
    VerticalSpeed = 6,  // speed, gravity
    AimPoint = 7,       // frames, x, y, turn speed
    AimAngle = 8,       // frames, angle, turn speed
    AimObject = 9,      // frames, unit id, turn speed, only where that unit is now
    AimReset = 10,      // frames, turn speed
    BodyScale = 11,     // frames, from, to in percent
    MinimumHeight = 12, // height
    DrawMode = 13,      // mode, parameter
    Quake = 14,         // amplitude, frames, Quake::Mode
    ShadowDensity = 15, // density
    SlowRate = 16,      // percent
    UseWaza = 17,       // move record, unused, excite stocks that it costs, command slot
    StartMove = 18,     // move group, move, loop entry
    WakeUp = 19,
    KnockBack = 20,       // hold frames, stun frames, speed, deceleration and rise in tenths, mass rate
    SpriteAnime = 21,     // frames, animation, frame
    ModelMotion = 22,     // motion of the model's own list, repeats, first frame, last frame
    ModelMotionFile = 23, // group, number, repeats, first frame, last frame
    Appear = 24,          // frames
    Vanish = 25,          // frames
    Removable = 26,
    Hidden = 27, // frames; 0 for good
    Input = 28,  // frames, button bits
    WaitFrame = 29,
    Wait = 30,             // frames
    WaitIdle = 31,         // at least so many frames
    WaitStopped = 32,      // pixels a frame
    WaitLanded = 33,       // at least so many frames
    WaitGrounded = 34,     // unused
    WaitDown = 35,         // at least so many frames
    WaitHits = 36,         // count
    WaitHitsTaken = 37,    // count
    WaitPhaseIdle = 38,    //
    WaitExciteStocks = 39, // stocks
    WaitModelMotion = 40,  // frame; 0 its end
};

// How MoveTo and MoveBy get there; other numbers leave the motion alone.
namespace MoveKind
{
enum : int
{
    Stand = 0,
    Walk = 1,
    Dash = 2,
    RollThere = 5,
    BackRoll = 6,
    FrontRoll = 7,
};
}

// Makes a new entry of an object's list this command.
void BuildAlgorithm(CObjAlgorithm& algorithm, AlgorithmCommand command, std::span<const int> arguments);

// Once at start-up.
void SignUpAlgorithmCommands();
