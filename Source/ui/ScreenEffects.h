#pragma once

#include "ui/ScreenEffectTracks.h"

class CMapData;

// Numbers of the colour filters.
namespace FilterType
{
enum : int
{
    None = 0,
    Dark = 1,      // 256 leaves the frame, 0 is black
    Light = 2,     // 0 leaves the frame, 256 is white
    Tint = 9,      // times red, green, blue
    AddColor = 10, // lightened by red, green, blue
};
}

// Starts the effects on the whole screen, and records them in the state map, from which a loaded scene takes
// them again.
//
// `ease` is an ease word (see Units.h). A change runs from the present value. While the state is being
// replayed nothing runs: only the record is written, and rotation, turn and scroll take their new value.
// The last arguments of all operations are in the units of ScreenEffectTracks. Main thread only.
class CScreenEffects
{
public:
    void SetScreenFilter(int ease, int type, int parameter1, int parameter2, int parameter3);
    // `frames` below 1 shakes until the next call. See ShakeType.
    void SetScreenShake(int frames, int type, int value, int period);
    void SetScreenRasterX(int ease, int amplitude, int length, int period);
    void SetScreenRasterY(int ease, int amplitude, int length, int period);
    void SetScreenWaveX(int ease, int amplitude, int length, int period);
    void SetScreenWaveY(int ease, int amplitude, int length, int period);
    void SetScreenNoiseX(int ease, int value, int rate);
    void SetScreenNoiseY(int ease, int value, int rate);
    void SetScreenPinboke(int ease, int type, int value, int distance, int count);
    void SetScreenViewZoom(int ease, int zoom);
    void SetScreenViewCenter(int ease, int x, int y);
    void SetScreenZoom(int ease, int zoomX, int zoomY, int centerX, int centerY);
    void SetScreenRotation(int ease, int angle);
    void SetScreenTurn(int ease, int angleX, int angleY);
    // Level 0 is none, each further one keeps the frames longer; angle in degrees, speed in percent of a
    // pixel a frame. Answers the recorded level.
    int SetScreenAfterimage(int ease, int level, int angle, int speed, int zoom);
    void SetScreenMosaic(int ease, int level);
    // Brightness in percent, colour 0xRRGGBB, fade time in hundredths of a second.
    void SetSpeedLines(int ease, int count, int angle, int speed, int length, int width, int brightness, int color);
    void SetFocusLines(int ease, int count, int centerX, int centerY, int distance, int length, int width,
                       int brightness, int fadeTime, int color);
    void SetScreenClip(int ease, int left, int top, int right, int bottom);
    void SetScreenBackground(int ease, int red, int green, int blue);

    // Of the current plane.
    void SetPlaneScroll(int ease, int x, int y);
    void SetPlanePosition(int ease, int x, int y);

    // Once a frame, before the objects are updated. While the player skips, every change ends at once.
    void Step();
    void FinishAll();
    // Whether a change runs: an EffectWait. The lines never count.
    bool IsRunning(int effectWait) const;

    // No effects any more, neither seen nor recorded.
    void ClearRecords();

    // Records what another state map holds of the effects, the planes' scroll and place among them.
    void CopyRecords(const CMapData& state);

    // Everything at rest as recorded. With `keepRunning`, changes that run towards the recorded value go on.
    void LoadFromStateMap(bool keepRunning);
};

CScreenEffects& GetScreenEffects();
