#pragma once

#include <array>

// Every eased value of an action object but its shaking. Positions are 256ths of a pixel, speeds the same a
// frame; angles 65536ths of a turn; zooms and strengths have 256 for one whole.
enum class ActionTrack
{
    X,
    Y,
    SpeedX,
    SpeedY,
    VectorSpeed,
    VectorAngle,
    PolarRadius, // pixels
    PolarAngle,
    ViewZoom, // distance from the viewer: a larger value shows the picture smaller
    ZoomX,
    ZoomY,
    CycleZoomX, // times the zoom, while it runs
    CycleZoomY,
    Angle,
    AngleSpeed,
    CycleAngle,
    TurnX, // about the upright axis
    TurnSpeedX,
    CycleTurnX,
    TurnY, // about the level axis
    TurnSpeedY,
    CycleTurnY,
    RasterAmplitude, // pixels
    RasterPeriod,
    WaveAmplitude,
    WavePeriod,
    Noise,
    NoiseRate,
    Stretch,
    PinbokeValue,
    PinbokeDistance,
    PinbokeCount,
    AfterimageParam,
    AfterimageZoomX,
    AfterimageZoomY,
    Fade, // the parameter of the draw mode
    Blink, // times the fade, while it runs
    ClipLeft, // pixels of the screen
    ClipTop,
    ClipRight,
    ClipBottom,
    Count,
};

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
