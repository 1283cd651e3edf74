#pragma once

#include "ui/Counter.h"

#include <array>
#include <cstddef>
#include <initializer_list>
#include <utility>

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
    Fade,     // the parameter of the draw mode
    Blink,    // times the fade, while it runs
    ClipLeft, // pixels of the screen
    ClipTop,
    ClipRight,
    ClipBottom,
    Count,
};

// The eased values, and how they run together.
class ActionTracks
{
public:
    using List = std::initializer_list<ActionTrack>;

    CCounter& operator[](ActionTrack track) { return m_counters[static_cast<std::size_t>(track)]; }
    const CCounter& operator[](ActionTrack track) const { return m_counters[static_cast<std::size_t>(track)]; }

    // From where they are to new values. `mode` is the high half of an ease word.
    void Ease(int frames, int mode, std::initializer_list<std::pair<ActionTrack, int>> targets);
    // There and back for ever; a period below 1 stops the cycle.
    void StartCycle(ActionTrack track, int period, int from, int to);
    // Brings cycles that begin together to the first place where they are nearest to the values of other tracks.
    void SetInCycle(std::initializer_list<std::pair<ActionTrack, ActionTrack>> cycles);

    void Finish(List tracks);
    void FinishAll();
    void SetToZero(List tracks);

    // One frame, or to the end, as long as the first of them runs.
    void Advance(List tracks, bool isSkipping);
    // One frame of a cycle; false when it does not run.
    bool StepCycle(ActionTrack cycle);
    void Add(ActionTrack track, int value);

private:
    std::array<CCounter, static_cast<std::size_t>(ActionTrack::Count)> m_counters;
};
