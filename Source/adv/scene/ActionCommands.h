#pragma once

#include "adv/scene/ActionGroup.h"
#include "state/StateKeys.h"

#include <array>
#include <cstddef>

// How scripts give a value, and the state map keeps it.
enum class ActionUnit
{
    Plain,
    Percent,       // 256 for one whole
    Degrees,       // 65536 for a full turn
    CentiDegrees,  // hundredths of a degree, likewise
    Frames,        // hundredths of a second
    DrawMode,      // row of the draw modes that scripts know
    Axis,          // not given: the first command of a pair has 0, the second 1
};

struct ActionValue
{
    key::Key key = nullptr;
    ActionUnit unit = ActionUnit::Plain;
    int argument = -1; // of the action; -1 the next one
};

// What a script command does to script objects and stands: where its values are kept, and which action takes them.
struct ActionCommand
{
    ActionGroup group;
    int object; // ids of the commands; -1 none
    int stand;
    bool isEased; // a time comes first
    std::array<ActionValue, 7> values; // in the order of the command
    std::array<key::Key, 3> ended = {}; // records that it puts an end to

    constexpr std::size_t CountValues() const
    {
        std::size_t count = isEased;
        for (const ActionValue& value : values)
            count += value.key && value.unit != ActionUnit::Axis;
        return count;
    }
    // It shares its row with the next id, which moves columns instead of rows.
    constexpr bool IsPair() const { return values[0].unit == ActionUnit::Axis; }
};

// In the order in which a record is put onto an object.
inline constexpr ActionCommand kActionCommands[] = {
    {ActionGroup::Move, 303, 238, true, {{{key::X}, {key::Y}}}, {key::Speed, key::SpeedX, key::SpeedY}},
    {ActionGroup::MoveSpeed, 304, -1, true, {{{key::SpeedX, ActionUnit::Percent}, {key::SpeedY, ActionUnit::Percent}}}},
    {ActionGroup::MoveVector, 305, -1, true,
     {{{key::Speed, ActionUnit::Percent}, {key::MoveAngle, ActionUnit::Degrees}}}},
    {ActionGroup::ViewZoom, 306, 239, true, {{{key::ViewZoom, ActionUnit::Percent}}}},
    {ActionGroup::Zoom, 307, 240, true, {{{key::ZoomX, ActionUnit::Percent}, {key::ZoomY, ActionUnit::Percent}}}},
    {ActionGroup::ZoomCycle, 308, 241, false,
     {{{key::CycleZoomFrames, ActionUnit::Frames},
       {key::CycleZoomStartX, ActionUnit::Percent, 1},
       {key::CycleZoomStartY, ActionUnit::Percent, 3},
       {key::CycleZoomEndX, ActionUnit::Percent, 2},
       {key::CycleZoomEndY, ActionUnit::Percent, 4}}}},
    {ActionGroup::Rotate, 309, 242, true, {{{key::Angle, ActionUnit::Degrees}}},
     {key::RotateSpeed, key::CycleRotateFrames}},
    {ActionGroup::RotateSpeed, 310, 243, true, {{{key::RotateSpeed, ActionUnit::CentiDegrees}}},
     {key::CycleRotateFrames}},
    {ActionGroup::RotateCycle, 311, 244, false,
     {{{key::CycleRotateFrames, ActionUnit::Frames},
       {key::CycleRotateStart, ActionUnit::Degrees},
       {key::CycleRotateEnd, ActionUnit::Degrees}}}},
    {ActionGroup::Turn, 312, 245, true, {{{key::AngleX, ActionUnit::Degrees}, {key::AngleY, ActionUnit::Degrees}}},
     {key::RotateSpeedX, key::RotateSpeedY, key::CycleTurnFrames}},
    {ActionGroup::TurnSpeed, 313, 246, true,
     {{{key::RotateSpeedX, ActionUnit::CentiDegrees}, {key::RotateSpeedY, ActionUnit::CentiDegrees}}},
     {key::CycleTurnFrames}},
    {ActionGroup::TurnCycle, 314, 247, false,
     {{{key::CycleTurnFrames, ActionUnit::Frames},
       {key::CycleTurnStartX, ActionUnit::Degrees},
       {key::CycleTurnStartY, ActionUnit::Degrees},
       {key::CycleTurnEndX, ActionUnit::Degrees},
       {key::CycleTurnEndY, ActionUnit::Degrees}}}},
    {ActionGroup::Shake, 315, 248, true,
     {{{key::ShakeType}, {key::ShakeValue}, {key::ShakePeriod, ActionUnit::Frames}}}},
    {ActionGroup::Raster, 316, 249, true,
     {{{key::RasterType, ActionUnit::Axis}, {key::RasterAmplitude}, {key::RasterLength}, {key::RasterPeriod}}}},
    {ActionGroup::Wave, 318, 251, true,
     {{{key::RasterType, ActionUnit::Axis}, {key::WaveAmplitude}, {key::WaveLength}, {key::WavePeriod}}}},
    {ActionGroup::Noise, 320, 253, true, {{{key::RasterType, ActionUnit::Axis}, {key::Noise}, {key::NoiseRate}}}},
    {ActionGroup::Pinboke, 322, 255, true,
     {{{key::PinbokeType}, {key::PinbokeValue, ActionUnit::Percent}, {key::PinbokeDistance}, {key::PinbokeCount}}}},
    {ActionGroup::Afterimage, 323, 256, true,
     {{{key::AfterimageInterval, ActionUnit::Frames},
       {key::AfterimagePriority},
       {key::AfterimageFadeTime},
       {key::AfterimageDrawMode, ActionUnit::DrawMode},
       {key::AfterimageDrawParameter, ActionUnit::Percent},
       {key::AfterimageZoomX, ActionUnit::Percent},
       {key::AfterimageZoomY, ActionUnit::Percent}}}},
    {ActionGroup::Fade, 324, 257, true,
     {{{key::DrawMode, ActionUnit::DrawMode}, {key::DrawParameter, ActionUnit::Percent}}}},
    {ActionGroup::Blink, 325, 258, false,
     {{{key::BlinkTime, ActionUnit::Frames},
       {key::BlinkStart, ActionUnit::Percent},
       {key::BlinkEnd, ActionUnit::Percent}}}},
    {ActionGroup::Clip, 326, -1, true, {{{key::ClipLeft}, {key::ClipTop}, {key::ClipRight}, {key::ClipBottom}}}},
};

// What a waiting script waits for: g_wait.kind is an index.
inline constexpr ActionGroup kObjectWaits[] = {
    ActionGroup::Whole,     ActionGroup::Move,       ActionGroup::MoveSpeed, ActionGroup::MoveVector,
    ActionGroup::ViewZoom,  ActionGroup::Zoom,       ActionGroup::Rotate,    ActionGroup::RotateSpeed,
    ActionGroup::Turn,      ActionGroup::TurnSpeed,  ActionGroup::Shake,     ActionGroup::Raster,
    ActionGroup::Wave,      ActionGroup::Noise,      ActionGroup::Pinboke,   ActionGroup::Afterimage,
    ActionGroup::Fade,      ActionGroup::Clip,
};
inline constexpr ActionGroup kStandWaits[] = {
    ActionGroup::Whole,       ActionGroup::Move,       ActionGroup::ViewZoom, ActionGroup::Zoom,
    ActionGroup::Rotate,      ActionGroup::RotateSpeed, ActionGroup::Turn,    ActionGroup::TurnSpeed,
    ActionGroup::Shake,       ActionGroup::Raster,     ActionGroup::Wave,     ActionGroup::Noise,
    ActionGroup::Pinboke,     ActionGroup::Afterimage, ActionGroup::Fade,
};
inline constexpr ActionGroup kVisualWaits[] = {
    ActionGroup::Whole, ActionGroup::Zoom, ActionGroup::Pinboke, ActionGroup::Fade, ActionGroup::Fade,
};
