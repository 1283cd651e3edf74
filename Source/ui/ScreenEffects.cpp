/*
 * Each setter writes its target values into g_stateMap and, unless the state is being replayed,
 * starts the matching tracks in the shared ScreenEffectTracks towards them. Step then moves those
 * tracks on once a frame. The way back is LoadFromStateMap, which sets the tracks from the record.
 * The kRows table ties each effect number to its record names and its tracks, so changing,
 * loading, copying, clearing and asking whether an effect runs share one list. Shake, speed lines,
 * focus lines and the planes stand outside that table and are handled separately in each of these
 * steps.
 */
#include "ui/ScreenEffects.h"

#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/RadialLineManager.h"
#include "ui/ScreenAccess.h"
#include "ui/SpeedLineManager.h"
#include "ui/Transition.h"
#include "ui/Units.h"

#include <algorithm>
#include <cstdlib>
#include <initializer_list>
#include <map>
#include <memory>
#include <utility>
#include <variant>

namespace
{

ScreenEffectTracks& tracks = g_screenEffectTracks;
// Resetting assigns a fresh value to the same object and doesn't replace it, so the addresses that
// kRows keeps into it stay valid.
const GlobalState kState([] { tracks = ScreenEffectTracks(); });

constexpr int kOne = 256; // as large, or as strong, as it is
// Half the screen size isn't a constant, so these two only mark it in the table, and GetRecorded
// puts in the real number. They lie at the very bottom of int so that they don't collide with an
// ordinary rest value.
constexpr int kHalfWidth = INT32_MIN;
constexpr int kHalfHeight = INT32_MIN + 1;

// One recorded number of an effect, and what it moves: a track, or a plain value that changes at once.
struct Row
{
    int effect; // EffectWait
    const char* name;
    std::variant<CCounter*, int*> target;
    // A rest of kOne does a second job: it tells GetRecorded to refuse recorded values below 1.
    int rest = 0; // without a record
};

// The rows of one effect stand in the order of its operation's arguments.
const Row kRows[] = {
    {EffectWait::Filter, key::FilterType, &tracks.filterType},
    {EffectWait::Filter, key::FilterParameter1, &tracks.filter[0]},
    {EffectWait::Filter, key::FilterParameter2, &tracks.filter[1]},
    {EffectWait::Filter, key::FilterParameter3, &tracks.filter[2]},
    {EffectWait::RasterX, key::HorizontalRasterAmplitude, &tracks.rasterX.amplitude},
    {EffectWait::RasterX, key::HorizontalRasterLength, &tracks.rasterX.length},
    {EffectWait::RasterX, key::HorizontalRasterPeriod, &tracks.rasterX.period},
    {EffectWait::RasterY, key::VerticalRasterAmplitude, &tracks.rasterY.amplitude},
    {EffectWait::RasterY, key::VerticalRasterLength, &tracks.rasterY.length},
    {EffectWait::RasterY, key::VerticalRasterPeriod, &tracks.rasterY.period},
    {EffectWait::WaveX, key::HorizontalWaveAmplitude, &tracks.waveX.amplitude},
    {EffectWait::WaveX, key::HorizontalWaveLength, &tracks.waveX.length},
    {EffectWait::WaveX, key::HorizontalWavePeriod, &tracks.waveX.period},
    {EffectWait::WaveY, key::VerticalWaveAmplitude, &tracks.waveY.amplitude},
    {EffectWait::WaveY, key::VerticalWaveLength, &tracks.waveY.length},
    {EffectWait::WaveY, key::VerticalWavePeriod, &tracks.waveY.period},
    {EffectWait::NoiseX, key::HorizontalNoise, &tracks.noiseX.value},
    {EffectWait::NoiseX, key::HorizontalNoiseRate, &tracks.noiseX.rate},
    {EffectWait::NoiseY, key::VerticalNoise, &tracks.noiseY.value},
    {EffectWait::NoiseY, key::VerticalNoiseRate, &tracks.noiseY.rate},
    {EffectWait::Pinboke, key::PinbokeType, &tracks.pinbokeType},
    {EffectWait::Pinboke, key::PinbokeValue, &tracks.pinbokeValue},
    {EffectWait::Pinboke, key::PinbokeDistance, &tracks.pinbokeDistance},
    {EffectWait::Pinboke, key::PinbokeCount, &tracks.pinbokeCount},
    {EffectWait::ViewZoom, key::ViewZoom, &tracks.viewZoom, kOne},
    {EffectWait::ViewCenter, key::ViewCenterX, &tracks.viewCenterX, kHalfWidth},
    {EffectWait::ViewCenter, key::ViewCenterY, &tracks.viewCenterY, kHalfHeight},
    {EffectWait::ScreenZoom, key::ZoomX, &tracks.zoom.x, kOne},
    {EffectWait::ScreenZoom, key::ZoomY, &tracks.zoom.y, kOne},
    {EffectWait::ScreenZoom, key::CenterX, &tracks.zoom.centerX, kHalfWidth},
    {EffectWait::ScreenZoom, key::CenterY, &tracks.zoom.centerY, kHalfHeight},
    {EffectWait::Rotation, key::Angle, &tracks.angle},
    {EffectWait::Turn, key::AngleX, &tracks.turnX},
    {EffectWait::Turn, key::AngleY, &tracks.turnY},
    {EffectWait::Afterimage, key::AfterimageLevel, &tracks.afterimageLevel, kOne},
    {EffectWait::Afterimage, key::AfterimageScrollAngle, &tracks.afterimageAngle},
    {EffectWait::Afterimage, key::AfterimageScrollSpeed, &tracks.afterimageSpeed},
    {EffectWait::Afterimage, key::AfterimageZoomLevel, &tracks.afterimageZoom},
    {EffectWait::Mosaic, key::MosaicLevel, &tracks.mosaic},
    {EffectWait::Clip, key::ClipLeft, &tracks.clip[0]},
    {EffectWait::Clip, key::ClipTop, &tracks.clip[1]},
    {EffectWait::Clip, key::ClipRight, &tracks.clip[2]},
    {EffectWait::Clip, key::ClipBottom, &tracks.clip[3]},
    {EffectWait::Background, key::BackgroundRed, &tracks.background[0]},
    {EffectWait::Background, key::BackgroundGreen, &tracks.background[1]},
    {EffectWait::Background, key::BackgroundBlue, &tracks.background[2]},
};

// Without a record the row's rest value counts: on a screen 1280 wide, ViewCenterX gives 640. For
// rows resting at kOne a recorded 0 or less also gives 256, so a view zoom recorded as 0 loads as
// full size and not as nothing.
int GetRecorded(const Row& row)
{
    const int rest = row.rest == kHalfWidth    ? g_nBaseScreenWidth / 2
                     : row.rest == kHalfHeight ? g_nBaseScreenHeight / 2
                                               : row.rest;
    const int recorded = g_stateMap.GetInt(row.name, rest);
    return row.rest == kOne && recorded < 1 ? kOne : recorded;
}

// While the state is replayed nothing runs.
bool TakesEndAtOnce()
{
    // Only MoveTrack asks this. Change tests the replay alone, and under a forced skip its tracks
    // still start and are then finished by the next Step.
    return g_bStateReplay || g_nSkipLevel == SkipLevel::Forced;
}

// Records the values of an effect and runs its tracks towards them.
void Change(int effect, int ease, std::initializer_list<int> values)
{
    // Values are matched to rows by position alone: for RasterX the first goes to the amplitude,
    // the second to the length, the third to the period. The pointer isn't checked against the end
    // of the list, so a caller must pass as many values as the effect has rows. A new row needs a
    // new value in its setter.
    const int* value = values.begin();
    for (const Row& row : kRows)
    {
        if (row.effect != effect)
            continue;
        g_stateMap.m_mapInt[row.name] = *value;
        // In a replay the tracks keep their old values here, and LoadFromStateMap is what brings
        // them in line with the record.
        if (!g_bStateReplay)
        {
            if (int* const* const plain = std::get_if<int*>(&row.target))
                **plain = *value;
            else
                StartEased(*std::get<CCounter*>(row.target), ease, *value);
        }
        ++value;
    }
}

// Unlike Change, this gives the track its new value even during a replay, and it leaves the
// recording to the caller.
void MoveTrack(CCounter& track, int ease, int to)
{
    if (TakesEndAtOnce())
        track.SetValue(to);
    else
        StartEased(track, ease, to);
}

template <class Function>
void ForEachTrack(Function function)
{
    // Plain values have nothing to advance or finish, so they are passed over. The planes are
    // walked separately because their number changes at run time and the table can't hold them.
    for (const Row& row : kRows)
        if (CCounter* const* const track = std::get_if<CCounter*>(&row.target))
            function(**track);
    for (auto& [number, plane] : tracks.planes)
        for (CCounter* track : {&plane.scrollX, &plane.scrollY, &plane.x, &plane.y})
            function(*track);
}

// The line managers take their values from the record.
void StartSpeedLines(int ease)
{
    // An existing manager is used again, so its values run on from where they are. If the handle
    // is still empty after registering, nothing starts.
    if (!g_speedLineManager)
        g_speedLineManager.Set(RegisterObject(std::make_unique<CSpeedLineManager>(true)));
    if (!g_speedLineManager)
        return;
    const auto recorded = [](const char* name) { return g_stateMap.GetInt(name); };
    // The values are read back from g_stateMap, so the record has to be complete before this is
    // called. That lets SetSpeedLines and LoadFromStateMap share this one start.
    g_speedLineManager->Start(HundredthsToFrames(ease), GetEaseMode(ease),
                              {.rate = recorded(key::SpeedLineCount),
                               .angle = recorded(key::SpeedLineAngle),
                               .speed = recorded(key::SpeedLineSpeed),
                               .length = recorded(key::SpeedLineLength),
                               .thickness = recorded(key::SpeedLineWidth),
                               .brightness = recorded(key::SpeedLineBrightness),
                               .color = recorded(key::SpeedLineColor)});
}

void StartFocusLines(int ease)
{
    if (!g_radialLineManager)
        g_radialLineManager.Set(RegisterObject(std::make_unique<CRadialLineManager>(true)));
    if (!g_radialLineManager)
        return;
    const auto recorded = [](const char* name) { return g_stateMap.GetInt(name); };
    // The fade time isn't converted here, since SetFocusLines has already recorded it in frames.
    g_radialLineManager->Start(HundredthsToFrames(ease), GetEaseMode(ease),
                               {.rate = recorded(key::RadialLineCount),
                                .centerX = recorded(key::RadialLineCenterX),
                                .centerY = recorded(key::RadialLineCenterY),
                                .distance = recorded(key::RadialLineDistance),
                                .length = recorded(key::RadialLineLength),
                                .thickness = recorded(key::RadialLineWidth),
                                .brightness = recorded(key::RadialLineBrightness),
                                .fadeTime = recorded(key::RadialLineFadeTime),
                                .color = recorded(key::RadialLineColor)});
}

// Runs after the tracks have moved, so it uses this frame's period value. That value acts as a
// speed: 64 adds 4096 a frame, which makes a full turn of 65536 in 16 frames. The mask wraps the
// phase into 0 to 65535, for negative values too.
void StepPhases()
{
    for (RippleTracks* ripple : {&tracks.rasterX, &tracks.rasterY, &tracks.waveX, &tracks.waveY})
        ripple->phase = (ripple->phase + ripple->period.GetValue() * 64) & 0xFFFF;
}

} // namespace

CScreenEffects& GetScreenEffects()
{
    static CScreenEffects effects;
    return effects;
}

void CScreenEffects::SetScreenFilter(int ease, int type, int parameter1, int parameter2, int parameter3)
{
    // The parameters mean something else for each type, so the old ones can't be the start of the
    // new change. Going from Light at 0 to Dark would otherwise begin at black; here Dark begins
    // at 256 and darkens from there. This must come before Change, which overwrites the type that
    // is compared.
    if (type != tracks.filterType && !g_bStateReplay)
    {
        // From what leaves the frame as it is.
        const int neutral = type == FilterType::Dark ? kOne : type == FilterType::Tint ? 255 : 0;
        for (CCounter& parameter : tracks.filter)
            parameter.SetValue(neutral);
    }
    Change(EffectWait::Filter, ease, {type, parameter1, parameter2, parameter3});
}

void CScreenEffects::SetScreenShake(int frames, int type, int value, int period)
{
    constexpr int kBoth = ShakeType::Scene | ShakeType::Messages;
    // A shake that names neither the scene nor the messages moves both: Left, 0x2, becomes 0x3002.
    if (!(type & kBoth))
        type |= kBoth;
    period = std::max(period, 1);
    g_stateMap.m_mapInt[key::ShakeType] = type;
    // Only an endless shake is recorded with its strength. One that fades out is recorded as 0, so
    // a loaded scene doesn't start it again as an endless one.
    g_stateMap.m_mapInt[key::ShakeValue] = frames < 1 ? value : 0;
    g_stateMap.m_mapInt[key::ShakePeriod] = period;
    if (!g_bStateReplay)
        tracks.shake.Start(frames, type, value, period);
}

void CScreenEffects::SetScreenRasterX(int ease, int amplitude, int length, int period)
{
    Change(EffectWait::RasterX, ease, {amplitude, length, period});
}

void CScreenEffects::SetScreenRasterY(int ease, int amplitude, int length, int period)
{
    Change(EffectWait::RasterY, ease, {amplitude, length, period});
}

void CScreenEffects::SetScreenWaveX(int ease, int amplitude, int length, int period)
{
    Change(EffectWait::WaveX, ease, {amplitude, length, period});
}

void CScreenEffects::SetScreenWaveY(int ease, int amplitude, int length, int period)
{
    Change(EffectWait::WaveY, ease, {amplitude, length, period});
}

void CScreenEffects::SetScreenNoiseX(int ease, int value, int rate)
{
    Change(EffectWait::NoiseX, ease, {value, rate});
}

void CScreenEffects::SetScreenNoiseY(int ease, int value, int rate)
{
    Change(EffectWait::NoiseY, ease, {value, rate});
}

void CScreenEffects::SetScreenPinboke(int ease, int type, int value, int distance, int count)
{
    Change(EffectWait::Pinboke, ease, {type, value, distance, count});
}

void CScreenEffects::SetScreenViewZoom(int ease, int zoom)
{
    Change(EffectWait::ViewZoom, ease, {zoom});
}

void CScreenEffects::SetScreenViewCenter(int ease, int x, int y)
{
    Change(EffectWait::ViewCenter, ease, {x, y});
}

void CScreenEffects::SetScreenZoom(int ease, int zoomX, int zoomY, int centerX, int centerY)
{
    Change(EffectWait::ScreenZoom, ease, {zoomX, zoomY, centerX, centerY});
}

void CScreenEffects::SetScreenRotation(int ease, int angle)
{
    g_stateMap.m_mapInt[key::Angle] = angle;
    // MoveTrack is used in place of Change because the angle must also reach the track while the
    // state is replayed.
    MoveTrack(tracks.angle, ease, angle);
}

void CScreenEffects::SetScreenTurn(int ease, int angleX, int angleY)
{
    g_stateMap.m_mapInt[key::AngleX] = angleX;
    g_stateMap.m_mapInt[key::AngleY] = angleY;
    // Both angles get the same ease, which lets IsRunning ask the first one only.
    MoveTrack(tracks.turnX, ease, angleX);
    MoveTrack(tracks.turnY, ease, angleY);
}

int CScreenEffects::SetScreenAfterimage(int ease, int level, int angle, int speed, int zoom)
{
    // The level becomes a share of 256: level 0 or below gives 256, level 1 gives 128, level 3
    // gives 64. This share, not the level passed in, is what is recorded and returned.
    const int cover = level > 0 ? kOne / (level + 1) : kOne;
    Change(EffectWait::Afterimage, ease, {cover, FromDegrees(angle), FromPercent(speed), zoom});
    return cover;
}

void CScreenEffects::SetScreenMosaic(int ease, int level)
{
    Change(EffectWait::Mosaic, ease, {level});
}

void CScreenEffects::SetScreenClip(int ease, int left, int top, int right, int bottom)
{
    auto& clip = tracks.clip;
    // An empty rectangle, such as the resting one of four zeros, stands for no clipping. Easing
    // from it would start with nothing in view, so the track first opens to the whole screen and
    // then closes to the wanted edges.
    if (clip[0].GetValue() >= clip[2].GetValue() || clip[1].GetValue() >= clip[3].GetValue())
    {
        // It closes in from the edges of the screen.
        clip[0].SetValue(0);
        clip[1].SetValue(0);
        clip[2].SetValue(g_nBaseScreenWidth);
        clip[3].SetValue(g_nBaseScreenHeight);
    }
    Change(EffectWait::Clip, ease, {left, top, right, bottom});
}

void CScreenEffects::SetScreenBackground(int ease, int red, int green, int blue)
{
    Change(EffectWait::Background, ease, {red, green, blue});
}

void CScreenEffects::SetSpeedLines(int ease, int count, int angle, int speed, int length, int width, int brightness,
                                   int color)
{
    // Brightness is held between 0 and 256 before it is recorded, so a load needs no check of its
    // own.
    const int light = std::clamp(FromPercent(brightness), 0, kOne);
    const std::pair<const char*, int> record[] = {
        {key::SpeedLineCount, count},   {key::SpeedLineAngle, angle}, {key::SpeedLineSpeed, speed},
        {key::SpeedLineLength, length}, {key::SpeedLineWidth, width}, {key::SpeedLineBrightness, light},
        {key::SpeedLineColor, color},
    };
    // The record comes first because StartSpeedLines takes all its numbers from it.
    for (const auto& [name, value] : record)
        g_stateMap.m_mapInt[name] = value;
    if (!g_bStateReplay)
        StartSpeedLines(ease);
}

void CScreenEffects::SetFocusLines(int ease, int count, int centerX, int centerY, int distance, int length, int width,
                                   int brightness, int fadeTime, int color)
{
    const int light = std::clamp(FromPercent(brightness), 0, kOne);
    // The fade time goes into the record as frames, while the argument is in hundredths of a
    // second. Writing it unconverted would make StartFocusLines hand on the wrong unit.
    const std::pair<const char*, int> record[] = {
        {key::RadialLineCount, count},      {key::RadialLineCenterX, centerX},
        {key::RadialLineCenterY, centerY},  {key::RadialLineDistance, distance},
        {key::RadialLineLength, length},    {key::RadialLineWidth, width},
        {key::RadialLineBrightness, light}, {key::RadialLineFadeTime, HundredthsToFrames(fadeTime)},
        {key::RadialLineColor, color},
    };
    for (const auto& [name, value] : record)
        g_stateMap.m_mapInt[name] = value;
    if (!g_bStateReplay)
        StartFocusLines(ease);
}

void CScreenEffects::SetPlaneScroll(int ease, int x, int y)
{
    CMapData& plane = GetCurrentPlaneVariables();
    plane.m_mapInt[key::ScrollX] = x;
    plane.m_mapInt[key::ScrollY] = y;
    // Tracks are kept by plane number, so a change goes on for its plane after another one has
    // become current. The entry is made on first use.
    PlaneTracks& track = tracks.planes[GetCurrentPlane()];
    MoveTrack(track.scrollX, ease, x);
    MoveTrack(track.scrollY, ease, y);
}

void CScreenEffects::SetPlanePosition(int ease, int x, int y)
{
    CMapData& plane = GetCurrentPlaneVariables();
    plane.m_mapInt[key::X] = x;
    plane.m_mapInt[key::Y] = y;
    // The position stays a mere record during a replay, whereas the scroll above also moves its
    // tracks.
    if (g_bStateReplay)
        return;
    PlaneTracks& track = tracks.planes[GetCurrentPlane()];
    MoveTrack(track.x, ease, x);
    MoveTrack(track.y, ease, y);
}

void CScreenEffects::Step()
{
    const bool isSkipping = g_nSkipLevel == SkipLevel::Forced;
    // Tracks go first, because StepPhases reads the period values they produce.
    ForEachTrack([&](CCounter& track) { isSkipping ? track.Finish() : track.Increment(); });
    StepPhases();
    tracks.shake.Step();
    // The battle shake is started anew each frame from the current settings. This doesn't break
    // its swing, because a start with an unchanged type and a strength above zero keeps the
    // countdown. A level of 0 stills it.
    tracks.battleShake.Start(0, GetShakeParam2(), GetShakeLevel(), GetShakeParam1(), GetScreenEffectFlag());
    tracks.battleShake.Step();
}

// An endless shake goes on after this, and neither the battle shake nor the line managers are
// touched.
void CScreenEffects::FinishAll()
{
    ForEachTrack([](CCounter& track) { track.Finish(); });
    tracks.shake.Finish();
}

bool CScreenEffects::IsRunning(int effectWait) const
{
    switch (effectWait)
    {
    case EffectWait::Transition:
        return bool(g_activeTransition);
    case EffectWait::Shake:
        return !tracks.shake.IsAtEnd();
    case EffectWait::PlaneScroll:
        // Both directions are started together with one ease, so x answers for y as well. Asking
        // about a plane without tracks adds an entry for it.
        return !tracks.planes[GetCurrentPlane()].scrollX.IsAtEnd();
    case EffectWait::PlanePosition:
        return !tracks.planes[GetCurrentPlane()].x.IsAtEnd();
    }
    // The first row that has a track speaks for the whole effect, since one call starts them all
    // with the same ease. Plain values are skipped because they never run. An effect number
    // without such a row answers false, so a wait for it ends at once.
    const auto first = std::find_if(std::begin(kRows), std::end(kRows), [&](const Row& row) {
        return row.effect == effectWait && std::holds_alternative<CCounter*>(row.target);
    });
    return first != std::end(kRows) && !std::get<CCounter*>(first->target)->IsAtEnd();
}

void CScreenEffects::ClearRecords()
{
    for (const Row& row : kRows)
        g_stateMap.m_mapInt.erase(row.name);
    // For the shake and the lines only the entry that LoadFromStateMap decides by is removed;
    // their other numbers stay recorded.
    for (const char* name : {key::ShakeValue, key::SpeedLineCount, key::RadialLineCount})
        g_stateMap.m_mapInt.erase(name);
    // The managers have to be released here, because loading only ever starts lines and has no
    // step that ends them.
    if (g_speedLineManager)
        g_speedLineManager->Release();
    if (g_radialLineManager)
        g_radialLineManager->Release();
    // With the records gone, each row falls back to its rest value. The planes' records weren't
    // erased, so scroll and position return to what they say.
    LoadFromStateMap(false);
}

void CScreenEffects::CopyRecords(const CMapData& state)
{
    for (const Row& row : kRows)
    {
        // An entry the other state lacks is erased here too, so that its rest value applies and no
        // older value survives. The planes below are replaced as a whole, or left alone if the
        // other state has none. The tracks don't change until LoadFromStateMap is called.
        if (const auto recorded = state.m_mapInt.find(row.name); recorded != state.m_mapInt.end())
            g_stateMap.m_mapInt[row.name] = recorded->second;
        else
            g_stateMap.m_mapInt.erase(row.name);
    }
    if (const CMapData* const planes = state.FindChild(key::Planes))
        g_stateMap.m_mapChild[key::Planes] = *planes;
}

void CScreenEffects::LoadFromStateMap(bool keepRunning)
{
    // A track on its way from 100 to 256 goes on if 256 is recorded and keepRunning is set. If 180
    // is recorded, or keepRunning is not set, it jumps to the recorded value.
    const auto load = [&](CCounter& track, int recorded) {
        if (!keepRunning || track.GetTo() != recorded)
            track.SetValue(recorded);
    };
    for (const Row& row : kRows)
    {
        if (int* const* const plain = std::get_if<int*>(&row.target))
            **plain = GetRecorded(row);
        else
            load(*std::get<CCounter*>(row.target), GetRecorded(row));
    }

    // Built afresh so that planes without a record lose their tracks.
    std::map<int, PlaneTracks> planes;
    if (const CMapData* const records = g_stateMap.FindChild(key::Planes))
    {
        for (const auto& [name, record] : records->m_mapChild)
        {
            const int number = std::atoi(name.c_str());
            // The present tracks are copied in before loading; otherwise load would compare
            // against a new track, and a running change would be cut off.
            PlaneTracks& plane = planes[number] = tracks.planes[number];
            load(plane.scrollX, record.GetInt(key::ScrollX));
            load(plane.scrollY, record.GetInt(key::ScrollY));
            load(plane.x, record.GetInt(key::X));
            load(plane.y, record.GetInt(key::Y));
        }
    }
    tracks.planes = std::move(planes);

    const int shakeValue = g_stateMap.GetInt(key::ShakeValue);
    // A fading shake is recorded as 0, so with keepRunning a 0 must not stop it. Without
    // keepRunning the same 0 ends whatever shakes.
    if (!keepRunning || shakeValue != 0)
        tracks.shake.Start(0, g_stateMap.GetInt(key::ShakeType), shakeValue, g_stateMap.GetInt(key::ShakePeriod));
    // Lines that already exist are left to finish their own change when keepRunning is set.
    if (g_stateMap.GetInt(key::SpeedLineCount) > 0 && !(keepRunning && g_speedLineManager))
        StartSpeedLines(0);
    if (g_stateMap.GetInt(key::RadialLineCount) > 0 && !(keepRunning && g_radialLineManager))
        StartFocusLines(0);
}
