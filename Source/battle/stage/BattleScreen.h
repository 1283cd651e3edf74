#pragma once

#include "ui/ObjectPointer.h"

// What moves do to the whole screen of a battle. Main thread only.

class CRadialLineManager;
class CSpeedLineManager;

// The battle's own lines; there while battles are played (InitBattleMode).
inline TObjectPointer<CSpeedLineManager> m_opSpeedLineManager;
inline TObjectPointer<CRadialLineManager> m_opRadialLineManager;

// Battle steps until the screen effects, the speed lines and the radial lines end; 0 for as long as nobody stops them.
inline int g_screenEffectFrames = 0;
inline int g_speedLineFrames = 0;
inline int g_radialLineFrames = 0;

// A battle with a map is on the screen and runs: nothing of the story covers it, and it is not suspended.
bool IsBattleSceneLive();

namespace CBattleCommon
{

constexpr int kKeepZoom = -998;

// Asks the camera for a zoom that runs from one value to another (256 = 1.0) over so many battle steps.
void StartCameraZoom(int frames, int from, int to);
// A shake that dies down. `type`: a ShakeType; the angle is for those that have a direction.
void StartScreenShake(int frames, int type, int level, double degrees);

} // namespace CBattleCommon

// The screen leaves a growing afterimage, which fades over so many frames.
void FlashAfterimage(int strength, int frames);
// The map in a colour, 0xRRGGBB, for this frame.
void TintMap(int color);

// The three countdowns above, in a battle step without hit-stop.
void CountDownScreenEffects();
// In every battle step.
void StepCameraZoom();
// In every frame.
void StepScreenShake();

// No zoom, shake, filter, lines or screen effect any more, and the map in its own colours.
void ClearScreenEffects();
// No shake and no afterimage; whoever wants them sets them anew in every frame.
void ResetFrameEffects();
// The map in its own colours, and no filter over the screen.
void ResetScreenColors();
