#pragma once

#include "ui/Counter.h"

// Short ways to the scroll, zoom and filter of the screen, and to what battles do to it. Setters take effect
// at once; those of scroll, zoom and filter are recorded in the state map.

// The scroll of plane 0, kept inside the battle map. With `isLiveOnly` it is left alone while a transition, a
// snapshot or a script object hides the battle, and while the script has switched the limits off.
int GetScrollXClamped(bool isLiveOnly);
int GetScrollYClamped(bool isLiveOnly);
CCounter ClampScrollX(bool isLiveOnly);
CCounter ClampScrollY(bool isLiveOnly);
void SetScrollX(int x);
void SetScrollY(int y);
bool IsBattleScrollLimited(bool isLiveOnly);

int GetZoomX(); // 256 = as it is; at least 1
int GetZoomY();
void SetZoomX(int zoom);
void SetZoomY(int zoom);

int GetFilterType();
int GetFilterParam1();
int GetFilterParam2();
int GetFilterParam3();
void SetFilterType(int type);
void SetFilterParam1(int value);
void SetFilterParam2(int value);
void SetFilterParam3(int value);

// The battle's own shake and afterimage, beside the story's. An afterimage level below 1 is none, of the
// others the lower is the stronger.
int GetShakeLevel();       // pixels
int GetShakeParam1();      // period in frames
int GetShakeParam2();      // ShakeType
int GetScreenEffectFlag(); // angle of the shake
void SetShakeLevel(int level);
int SetShakeParam1(int value);
int SetShakeParam2(int value);
int SetScreenEffectFlag(int value);

int GetBattleAfterimageLevel();
int GetBattleAfterimageSpeed(); // pixels that the old picture grows on each side
int GetBattleAfterimageZoom();  // pixels that it moves
int GetBattleAfterimageAngle();
void SetBattleAfterimageLevel(int level);
void SetBattleAfterimageSpeed(int speed);
void SetBattleAfterimageZoom(int zoom);
int SetBattleAfterimageAngle(int angle);

void ResetBattleScreenEffects();
