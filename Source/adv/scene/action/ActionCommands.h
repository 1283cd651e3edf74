#pragma once

#include "adv/scene/action/ActionGroup.h"
#include "state/StateKeys.h"

#include <array>
#include <cstddef>

// How scripts give a value, and the state map keeps it.
enum class ActionUnit
{
    Plain,
    Percent,      // 256 for one whole
    Degrees,      // 65536 for a full turn
    CentiDegrees, // hundredths of a degree, likewise
    Hundredths,   // of a second: frames
    ModeNumber,   // a DrawMode
    Axis,         // not given: the first command of a pair has 0, the second 1
};

// How a command gives the time that its change takes, before all other values.
enum class ActionTime
{
    Without,
    Even,  // hundredths of a second
    Eased, // an ease word
};

struct ActionValue
{
    key::Key key = nullptr;
    ActionUnit unit = ActionUnit::Plain;
    int argument = -1; // of the action; -1 the next one
};

// What a script command does to a script object or a stand: where its values are kept, and the action that takes them.
struct ActionCommand
{
    ActionGroup group;
    int object; // ids of the commands; -1 none
    int stand;
    ActionTime time;
    std::array<ActionValue, 7> values;  // in the order of the command
    std::array<key::Key, 3> ended = {}; // what it puts an end to

    // The next id is the same for columns in place of rows.
    constexpr bool IsPair() const { return values[0].unit == ActionUnit::Axis; }
    constexpr bool IsForObjects(int id) const { return id == object || (IsPair() && id == object + 1); }
    constexpr bool IsForStands(int id) const { return id == stand || (IsPair() && id == stand + 1); }

    // Values that stand in the script between the number of the object and the flags.
    constexpr std::size_t CountValues() const
    {
        std::size_t count = time != ActionTime::Without;
        for (const ActionValue& value : values)
            count += value.key && value.unit != ActionUnit::Axis;
        return count;
    }
};

// In the order in which a record is put onto an object.
inline constexpr auto kActionCommands = [] {
    using enum ActionGroup;
    using enum ActionUnit;
    using enum ActionTime;
    return std::to_array<ActionCommand>({
        {Move, 303, 238, Eased, {{{key::X}, {key::Y}}}, {key::Speed, key::SpeedX, key::SpeedY}},
        {MoveSpeed, 304, -1, Eased, {{{key::SpeedX, Percent}, {key::SpeedY, Percent}}}},
        {MoveVector, 305, -1, Eased, {{{key::Speed, Percent}, {key::MoveAngle, Degrees}}}},
        {ViewZoom, 306, 239, Eased, {{{key::ViewZoom, Percent}}}},
        {Zoom, 307, 240, Eased, {{{key::ZoomX, Percent}, {key::ZoomY, Percent}}}},
        {ZoomCycle,
         308,
         241,
         Without,
         {{{key::CycleZoomFrames, Hundredths},
           {key::CycleZoomStartX, Percent, 1},
           {key::CycleZoomStartY, Percent, 3},
           {key::CycleZoomEndX, Percent, 2},
           {key::CycleZoomEndY, Percent, 4}}}},
        {Rotate, 309, 242, Eased, {{{key::Angle, Degrees}}}, {key::RotateSpeed, key::CycleRotateFrames}},
        {RotateSpeed, 310, 243, Eased, {{{key::RotateSpeed, CentiDegrees}}}, {key::CycleRotateFrames}},
        {RotateCycle,
         311,
         244,
         Without,
         {{{key::CycleRotateFrames, Hundredths}, {key::CycleRotateStart, Degrees}, {key::CycleRotateEnd, Degrees}}}},
        {Turn,
         312,
         245,
         Eased,
         {{{key::AngleX, Degrees}, {key::AngleY, Degrees}}},
         {key::RotateSpeedX, key::RotateSpeedY, key::CycleTurnFrames}},
        {TurnSpeed,
         313,
         246,
         Eased,
         {{{key::RotateSpeedX, CentiDegrees}, {key::RotateSpeedY, CentiDegrees}}},
         {key::CycleTurnFrames}},
        {TurnCycle,
         314,
         247,
         Without,
         {{{key::CycleTurnFrames, Hundredths},
           {key::CycleTurnStartX, Degrees},
           {key::CycleTurnStartY, Degrees},
           {key::CycleTurnEndX, Degrees},
           {key::CycleTurnEndY, Degrees}}}},
        {Shake, 315, 248, Even, {{{key::ShakeType}, {key::ShakeValue}, {key::ShakePeriod, Hundredths}}}},
        {Raster,
         316,
         249,
         Eased,
         {{{key::RasterType, Axis}, {key::RasterAmplitude}, {key::RasterLength}, {key::RasterPeriod}}}},
        {Wave,
         318,
         251,
         Eased,
         {{{key::RasterType, Axis}, {key::WaveAmplitude}, {key::WaveLength}, {key::WavePeriod}}}},
        {Noise, 320, 253, Eased, {{{key::RasterType, Axis}, {key::Noise}, {key::NoiseRate}}}},
        {Pinboke,
         322,
         255,
         Eased,
         {{{key::PinbokeType}, {key::PinbokeValue, Percent}, {key::PinbokeDistance}, {key::PinbokeCount}}}},
        {Afterimage,
         323,
         256,
         Eased,
         {{{key::AfterimageInterval, Hundredths},
           {key::AfterimagePriority},
           {key::AfterimageFadeTime},
           {key::AfterimageDrawMode, ModeNumber},
           {key::AfterimageDrawParameter, Percent},
           {key::AfterimageZoomX, Percent},
           {key::AfterimageZoomY, Percent}}}},
        {Fade, 324, 257, Eased, {{{key::DrawMode, ModeNumber}, {key::DrawParameter, Percent}}}},
        {Blink,
         325,
         258,
         Without,
         {{{key::BlinkTime, Hundredths}, {key::BlinkStart, Percent}, {key::BlinkEnd, Percent}}}},
        {Clip, 326, -1, Eased, {{{key::ClipLeft}, {key::ClipTop}, {key::ClipRight}, {key::ClipBottom}}}},
    });
}();

// The command must be in the table.
constexpr const ActionCommand& FindActionCommand(int id)
{
    std::size_t row = 0;
    while (!kActionCommands[row].IsForObjects(id) && !kActionCommands[row].IsForStands(id))
        ++row;
    return kActionCommands[row];
}

// What a waiting script waits for: g_wait.kind is an index.
inline constexpr ActionGroup kObjectWaits[] = {
    ActionGroup::Whole,    ActionGroup::Move,      ActionGroup::MoveSpeed, ActionGroup::MoveVector,
    ActionGroup::ViewZoom, ActionGroup::Zoom,      ActionGroup::Rotate,    ActionGroup::RotateSpeed,
    ActionGroup::Turn,     ActionGroup::TurnSpeed, ActionGroup::Shake,     ActionGroup::Raster,
    ActionGroup::Wave,     ActionGroup::Noise,     ActionGroup::Pinboke,   ActionGroup::Afterimage,
    ActionGroup::Fade,     ActionGroup::Clip,
};
inline constexpr ActionGroup kStandWaits[] = {
    ActionGroup::Whole,       ActionGroup::Move,  ActionGroup::ViewZoom,  ActionGroup::Zoom,       ActionGroup::Rotate,
    ActionGroup::RotateSpeed, ActionGroup::Turn,  ActionGroup::TurnSpeed, ActionGroup::Shake,      ActionGroup::Raster,
    ActionGroup::Wave,        ActionGroup::Noise, ActionGroup::Pinboke,   ActionGroup::Afterimage, ActionGroup::Fade,
};
inline constexpr ActionGroup kVisualWaits[] = {
    ActionGroup::Whole, ActionGroup::Zoom, ActionGroup::Pinboke, ActionGroup::Fade, ActionGroup::Fade,
};
