#pragma once

#include "ui/Counter.h"
#include "ui/Shake.h"

#include <array>
#include <map>

// Strips of an image that slide to and fro (raster) or take their pixels from beside them (wave).
struct RippleTracks
{
    CCounter amplitude;
    CCounter period; // speed: a turn takes 1024 / period frames
    int length = 0;  // density of the ripples
    int phase = 0;   // 65536 a turn
};

struct NoiseTracks
{
    CCounter value; // pixels that a strip jumps
    CCounter rate;  // percent of the strips
};

struct ScreenZoomTracks
{
    CCounter x{256}; // 256 = as it is
    CCounter y{256};
    CCounter centerX; // screen pixels
    CCounter centerY;
};

struct PlaneTracks
{
    CCounter scrollX; // pixels of the scene at the screen's edge
    CCounter scrollY;
    CCounter x; // where the plane stands on the screen
    CCounter y;
};

// The present state of every effect on the whole screen. The game manager steps it once a frame
// (CScreenEffects::Step); the draw pass, sprites and balloons read it; only CScreenEffects writes. Centres
// have a place from the first CScreenEffects::LoadFromStateMap on.
struct ScreenEffectTracks
{
    int filterType = 0; // FilterType
    std::array<CCounter, 3> filter;
    CShake shake;
    CShake battleShake; // beside the story's; see ScreenAccess.h
    RippleTracks rasterX;
    RippleTracks rasterY;
    RippleTracks waveX;
    RippleTracks waveY;
    NoiseTracks noiseX;
    NoiseTracks noiseY;
    int pinbokeType = 0; // defocus, see Pinboke.h
    CCounter pinbokeValue;
    CCounter pinbokeDistance;
    CCounter pinbokeCount;
    CCounter viewZoom{256}; // of the viewer before the sprites; they apply it themselves
    CCounter viewCenterX;
    CCounter viewCenterY;
    ScreenZoomTracks zoom; // of the finished scene
    CCounter angle;        // 65536 a turn
    CCounter turnX;
    CCounter turnY;
    CCounter afterimageLevel{256}; // what a new frame covers of the one before: 256 all of it
    CCounter afterimageAngle;
    CCounter afterimageSpeed; // 256ths of a pixel
    CCounter afterimageZoom;  // pixels
    CCounter mosaic;
    std::array<CCounter, 4> clip;       // left, top, right, bottom; empty limits nothing
    std::array<CCounter, 3> background; // red, green, blue

    std::map<int, PlaneTracks> planes; // by number; those of a plane that is not there are at rest
};

inline ScreenEffectTracks g_screenEffectTracks;
inline ScreenZoomTracks& g_screenZoom = g_screenEffectTracks.zoom;
