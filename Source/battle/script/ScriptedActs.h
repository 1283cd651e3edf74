#pragma once

// What scripts do to objects and models both at once and through a list of commands.

class CBattleObject;
class CDressUpUnit;
class CMeka;

// `speed` in tenths of a pixel a frame; `massRate` is the percent of gravity that pulls it down again.
void ThrowUp(CBattleObject& object, int speed, int massRate);

// Gives the model a motion of its own body plan, by the numbers in the file's name. False, and nothing has changed,
// without that file.
bool SetMotionFile(CDressUpUnit& model, int group, int number, bool loops);
// The unit plays the motion that its model has now; negative `repeats` is for ever, last frame 0 the end.
void PlayModelMotion(CMeka& unit, int repeats, int firstFrame, int lastFrame);
