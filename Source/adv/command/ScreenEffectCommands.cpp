/*
 * Starts the effects of the screen and its planes, and lets the script wait for them. Most
 * commands are instances of RunEffect: the script's numbers go to a start function, which converts
 * units where needed and calls CScreenEffects, and a final flag says whether to wait. A separate
 * wait command uses the same EffectWait kind as the command that starts its effect, so a script
 * may start one now and wait later. Shaking and the plain afterimage have functions of their own,
 * one for an extra condition, the other for its return value.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ScreenEffects.h"
#include "ui/Units.h"

#include <algorithm>
#include <tuple>

namespace
{

// The kind is a template argument so that each wait becomes a function without parameters, fit for
// the command table.
template <int Kind>
void Wait()
{
    BeginWait(WaitWord::Effect, Kind);
}

// An effect that takes the command's numbers as they are: an operation of the screen effects, or one of the
// functions below, which bring them into the effect's units.
template <int Kind, auto Start>
void RunEffect(ArgumentsOf<Start> numbers, bool wait)
{
    // The command's parameters follow from those of Start, with the flag added: StartViewZoom
    // makes a command of time, zoom and wait. A member function needs its object as first
    // argument, and std::tie passes the screen effects by reference, so the call changes the real
    // ones and not a copy.
    if constexpr (std::is_member_function_pointer_v<decltype(Start)>)
        std::apply(Start, std::tuple_cat(std::tie(GetScreenEffects()), numbers));
    else
        std::apply(Start, numbers);
    if (wait)
        Wait<Kind>();
}

template <int Type>
void StartTone(int time, int value)
{
    // These filters have one strength, so the two other parameters are 0. StartColor fills all
    // three with a colour.
    GetScreenEffects().SetScreenFilter(time, Type, FromPercent(value), 0, 0);
}

template <int Type>
void StartColor(int time, int red, int green, int blue)
{
    GetScreenEffects().SetScreenFilter(time, Type, red, green, blue);
}

void ShakeScreenEx(int time, int type, int value, int period, bool wait)
{
    // Time and period come in hundredths of a second. A negative period counts as 0, and the
    // result is at least one frame, so periods of 0 and -5 both end up as 1.
    GetScreenEffects().SetScreenShake(HundredthsToFrames(time), type, value,
                                      std::max(1, HundredthsToFrames(std::max(0, period))));
    // During forced skipping the shake is still started, but the script does not stop for it.
    if (wait && g_nSkipLevel != SkipLevel::Forced)
        Wait<EffectWait::Shake>();
}

void StartPinboke(int time, int type, int value, int distance, int count)
{
    // Only the value is a percentage; distance and count go on unchanged.
    GetScreenEffects().SetScreenPinboke(time, type, FromPercent(value), distance, count);
}

void StartViewZoom(int time, int zoom)
{
    GetScreenEffects().SetScreenViewZoom(time, FromPercent(zoom));
}

void StartZoom(int time, int x, int y, int centerX, int centerY)
{
    // Here x and y are percentages of zoom for the two axes, not a position. The centre is passed
    // on as it came.
    GetScreenEffects().SetScreenZoom(time, FromPercent(x), FromPercent(y), centerX, centerY);
}

void StartPlaneScroll(int time, int x, int y)
{
    GetScreenEffects().SetPlaneScroll(time, x, y);
    // The hook may be empty, so it is tested first. When set, it runs after the new scroll has
    // been handed over.
    if (g_freeBattleCamera)
        g_freeBattleCamera();
}

void StartRotation(int time, int angle)
{
    GetScreenEffects().SetScreenRotation(time, FromDegrees(angle));
}

void StartTurn(int time, int x, int y)
{
    GetScreenEffects().SetScreenTurn(time, FromDegrees(x), FromDegrees(y));
}

int AfterimageScreen(int time, int level, bool wait)
{
    // The command hands this result back to the script, which RunEffect could not do because it
    // returns nothing.
    const int recorded = GetScreenEffects().SetScreenAfterimage(time, level, 0, 0, 0);
    if (wait)
        Wait<EffectWait::Afterimage>();
    return recorded;
}

// The three afterimage commands share one call and one wait kind. They differ in what they fill in
// beside the level: nothing, angle and speed, or zoom, with 0 for the rest.
void StartAfterimageScroll(int time, int level, int angle, int speed)
{
    GetScreenEffects().SetScreenAfterimage(time, level, angle, speed, 0);
}

void StartAfterimageZoom(int time, int level, int zoom)
{
    GetScreenEffects().SetScreenAfterimage(time, level, 0, 0, zoom);
}

void StartSpeedLines(int time, int count, int angle, int speed, int length, int width, int brightness, int red,
                     int green, int blue)
{
    // The angle is converted from degrees and the three colour parts become one packed value; the
    // other numbers pass through.
    GetScreenEffects().SetSpeedLines(time, count, FromDegrees(angle), speed, length, width, brightness,
                                     PackColor(red, green, blue));
}

void StartFocusLines(int time, int count, int centerX, int centerY, int distance, int length, int width, int brightness,
                     int fadeTime, int red, int green, int blue)
{
    GetScreenEffects().SetFocusLines(time, count, centerX, centerY, distance, length, width, brightness, fadeTime,
                                     PackColor(red, green, blue));
}

int GetScrollX()
{
    // The value comes from the current plane's variables, so it changes with the plane that is
    // selected.
    return GetCurrentPlaneVariables().GetInt(key::ScrollX);
}

int GetScrollY()
{
    return GetCurrentPlaneVariables().GetInt(key::ScrollY);
}

} // namespace

void AddScreenEffectCommands()
{
    using namespace EffectWait;
    using Effects = CScreenEffects;
    // The kind in a row must belong to the effect that its function starts, or the wait flag would
    // watch a different one. Commands 182 to 185 share Filter because all four set the one screen
    // filter, so command 208 serves them all.
    AddCommands({
        {182, RunEffect<Filter, StartTone<FilterType::Dark>>},
        {183, RunEffect<Filter, StartTone<FilterType::Light>>},
        {184, RunEffect<Filter, StartColor<FilterType::Tint>>},
        {185, RunEffect<Filter, StartColor<FilterType::AddColor>>},
        {186, ShakeScreenEx},
        {187, RunEffect<RasterX, &Effects::SetScreenRasterX>},
        {188, RunEffect<RasterY, &Effects::SetScreenRasterY>},
        {189, RunEffect<WaveX, &Effects::SetScreenWaveX>},
        {190, RunEffect<WaveY, &Effects::SetScreenWaveY>},
        {191, RunEffect<NoiseX, &Effects::SetScreenNoiseX>},
        {192, RunEffect<NoiseY, &Effects::SetScreenNoiseY>},
        {193, RunEffect<Pinboke, StartPinboke>},
        {194, RunEffect<ViewZoom, StartViewZoom>},
        {195, RunEffect<ViewCenter, &Effects::SetScreenViewCenter>},
        {196, RunEffect<ScreenZoom, StartZoom>},
        {197, RunEffect<Rotation, StartRotation>},
        {198, RunEffect<Turn, StartTurn>},
        {199, AfterimageScreen},
        {200, RunEffect<Afterimage, StartAfterimageScroll>},
        {201, RunEffect<Afterimage, StartAfterimageZoom>},
        {202, RunEffect<PlaneScroll, StartPlaneScroll>},
        {203, RunEffect<Mosaic, &Effects::SetScreenMosaic>},
        {204, RunEffect<SpeedLines, StartSpeedLines>},
        {205, RunEffect<RadialLines, StartFocusLines>},
        {206, RunEffect<Clip, &Effects::SetScreenClip>},
        {207, RunEffect<Background, &Effects::SetScreenBackground>},
        {208, Wait<Filter>},
        {209, Wait<Shake>},
        {210, Wait<RasterX>},
        {211, Wait<RasterY>},
        {212, Wait<WaveX>},
        {213, Wait<WaveY>},
        {214, Wait<NoiseX>},
        {215, Wait<NoiseY>},
        {216, Wait<Pinboke>},
        {217, Wait<ViewZoom>},
        {218, Wait<ViewCenter>},
        {219, Wait<ScreenZoom>},
        {220, Wait<Rotation>},
        {221, Wait<Turn>},
        {223, Wait<PlaneScroll>},
        {224, Wait<Mosaic>},
        {225, Wait<SpeedLines>},
        {226, Wait<RadialLines>},
        {227, Wait<Clip>},
        {228, Wait<Background>},
        {229, GetScrollX},
        {230, GetScrollY},
    });
}
