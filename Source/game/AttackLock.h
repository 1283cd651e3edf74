#pragma once

struct InputState;

// The button that strikes in a fight cancels everywhere else. Whoever goes on striking when the fight is decided does
// not mean the result, nor the menu behind it: nobody hears the button until it has rested for a moment, or until the
// next fight begins. Nobody strikes on for more than `strikingFrames`: who still taps the button then means what he
// sees.
void LockAttackButton(int strikingFrames = 240);
void UnlockAttackButton();

// Whoever walks again has seen the result: the button is heard at once, unless he has never stopped striking.
void EaseAttackLock();

// Takes the strokes that are not meant out of the frame's input. Once each frame, also without a lock.
void IgnoreLateStrikes(InputState& state);
