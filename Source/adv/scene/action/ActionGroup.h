#pragma once

#include <array>

// What one action changes, and what is waited for. Named after the actions of CActionObject.
enum class ActionGroup
{
    Move,
    MoveX,
    MoveY,
    MoveSpeed,
    MoveSpeedX,
    MoveSpeedY,
    MoveVector,
    PolarOffset,
    ViewZoom,
    Zoom,
    ZoomX,
    ZoomY,
    ZoomCycle,
    ZoomCycleX,
    ZoomCycleY,
    Rotate,
    RotateSpeed,
    RotateCycle,
    Turn,
    TurnSpeed,
    TurnCycle,
    Shake,
    Raster,
    Wave,
    Noise,
    Stretch,
    Pinboke,
    Afterimage,
    Fade,
    Blink,
    Clip,
    Count,

    Whole = Count, // for waits: everything that makes the object busy
};

// Arguments of an action in the order in which it takes them.
using ActionArguments = std::array<int, 9>;
